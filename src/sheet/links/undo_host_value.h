#pragma once

#include "sheet/links/known_record.h"
#include "sheet/undo/content_records.h"

/// A value that has been replaced in the host. Undo and Redo write only while the same variable, record or
/// element still holds what the step has left there.
class tsUndoHostValue final : public tsUndo {
public:
    /// `record` is as the edit has left it, and `former` what it held before.
    tsUndoHostValue(tsCellPosition cell, tsMakeCurrent make_current, tsKnownRecord record,
                    std::shared_ptr<const VValue> former)
        : tsUndo(tsUndoAction::kCellValue),
          cell_(cell),
          make_current_(make_current),
          record_(std::move(record)),
          other_value_(std::move(former)) {}

    enum class Outcome : uint8_t {
        kDone,
        kOvertaken,  ///< The host holds something newer.
        kWaits,      ///< The record is in doubt, or does not show now, or the host refuses.
    };
    /// Exchanges the value that the step has left in the host for the other one.
    [[nodiscard]] Outcome Run(tsTessera& sheet);

    void Follow(tsTessera&, const tsSheetChange& change) override {
        cell_ = PositionAfter(cell_, change).value_or(kNoCell);
    }
    tsCellPosition* GetPlainCell() override { return &cell_; }
    void Undo(tsTessera& sheet) override { MoveTo(sheet, /*undone=*/true); }
    void Redo(tsTessera& sheet) override { MoveTo(sheet, /*undone=*/false); }
    tsReach GetReach() const override { return tsReach(tsAspect::kContents, tsRange::OfCell(cell_)); }
    bool AwaitsHost() const override { return awaits_host_; }

private:
    void MoveTo(tsTessera& sheet, bool undone);
    /// In which it shows, or would once the list has its present rows again.
    [[nodiscard]] tsCellPosition CellOf(const tsTessera& sheet, const tsKnownRecord& record) const;
    [[nodiscard]] bool Store(tsTessera& sheet, const tsKnownRecord& record) const;

    tsCellPosition cell_;
    tsMakeCurrent make_current_;
    tsKnownRecord record_;  ///< As the step last left it.
    std::shared_ptr<const VValue> other_value_;
    bool is_undone_ = false;
    bool awaits_host_ = false;
};
