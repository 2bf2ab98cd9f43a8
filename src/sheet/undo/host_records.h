// Undo of what the host keeps behind bound cells and the positions of the linked range.
#pragma once

#include <optional>
#include <string>

#include "core/value.h"
#include "model/host_refusals.h"
#include "sheet/links/list_order.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/row_records.h"
#include "sheet/undo/content_records.h"

/// Passes a value, or none, on to the host, and records that. False when the host does not take it, of which
/// `StHostRefusals` hears too, unless there was nothing to clear.
///
/// A command that writes into several cells gives the `records` of their rows, so that each value gets into
/// the one that stood in the cell's row when the command began.
bool StoreInHost(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VValue> value,
                 tsMakeCurrent make_current, tsRowRecords* records = nullptr);

/// A value that has been replaced in the host. Undo and Redo write only while the host still holds what the
/// step left there, in the same variable, record or element; else they leave the host alone, and a
/// `StHostRefusals` hears of it.
class tsUndoHostValue final : public tsUndo {
public:
    tsUndoHostValue(tsTessera& sheet, tsCellPosition cell, tsMakeCurrent make_current);

    /// To be asked before the new value is stored, and given back afterwards.
    [[nodiscard]] tsListOrder GetListOrder(tsTessera& sheet, tsRecordFinder& finder) const;
    /// To be called once the new value is stored. False when that went to another place than the old value
    /// came from, as a method of the host may have moved on: such a step cannot be undone. While the host
    /// does not tell what it holds now, the step goes by what it has told before.
    [[nodiscard]] bool NoteStored(tsTessera& sheet, std::unique_ptr<VValue> entered, tsListOrder& order,
                                  tsRecordFinder& finder);
    [[nodiscard]] const tsKnownRecord& GetRecord() const { return known_; }

    void Follow(tsTessera&, const tsSheetChange& change) override {
        cell_ = PositionAfter(cell_, change).value_or(kNoCell);
    }
    tsCellPosition* GetPlainCell() override { return &cell_; }
    void Undo(tsTessera& sheet) override { MoveTo(sheet, kBefore); }
    void Redo(tsTessera& sheet) override { MoveTo(sheet, kAfter); }
    tsReach GetReach() const override { return tsReach(tsAspect::kContents, tsRange::OfCell(cell_)); }
    bool AwaitsHost() const override { return awaits_host_; }

private:
    enum Side { kBefore, kAfter };

    /// Its record, or what else holds the value, and what that is now. Nothing while the host does not show
    /// it.
    [[nodiscard]] std::optional<tsRecordFinder::Found> Find(tsTessera& sheet);
    /// The entered value as the record's field holds it.
    [[nodiscard]] std::unique_ptr<VValue> AsHeld(tsTessera& sheet, const VValue& entered) const;
    /// Once a linked record has been saved. What then stands in its place is the record, whatever a method
    /// has made of it, or another, if the host has sorted the list.
    void FollowRecord(tsTessera& sheet, tsHostState in_place, tsListOrder& order, tsRecordFinder& finder);
    /// For the lists that show the record of a bound cell too.
    void NoteChangeInCell(const tsHostState& former);
    /// Whether a bound cell's record is without the entry: the host drops what nobody has saved when another
    /// record becomes current.
    [[nodiscard]] bool HasDropped(const tsHostState& present) const;
    void MoveTo(tsTessera& sheet, Side side);
    /// Leaves the host alone for now.
    void AwaitHost(tsTessera& sheet, Side side);
    /// Makes its cell the current one, and finds it again: a method of the host hears of that, and may sort
    /// the list.
    [[nodiscard]] std::optional<tsRecordFinder::Found> GoTo(tsTessera& sheet, tsRecordFinder::Found found);
    [[nodiscard]] bool Store(tsTessera& sheet, int32_t record, std::unique_ptr<VValue> value) const;
    /// In which a record shows, or would once the list has its present rows again. Nothing if there is no
    /// list any more: to read a record may run a method of the host.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(const tsTessera& sheet, int32_t column,
                                                         int32_t record) const;

    tsCellPosition cell_;
    tsMakeCurrent make_current_;
    tsKnownRecord known_;  ///< As the step last left it. Without a value that the host has not told.
    std::shared_ptr<const VValue> other_value_;
    std::optional<uint32_t> last_change_;  ///< See `tsRecordChanges`.
    Side held_ = kBefore;                  ///< What the step last left in the host.
    bool awaits_host_ = false;
};
