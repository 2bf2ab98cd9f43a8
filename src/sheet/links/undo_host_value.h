#pragma once

#include "sheet/links/known_record.h"
#include "sheet/sheet_types.h"
#include "sheet/undo/undo.h"

/// A value that has been replaced in the host. It comes back only while the same variable, record or element
/// still holds what the edit has left there.
class tsUndoHostValue final : public tsUndo {
public:
    /// `record` is as the edit has left it, and `former` what it held before.
    tsUndoHostValue(tsCellPosition cell, tsMakeCurrent make_current, tsKnownRecord record,
                    std::shared_ptr<const VValue> former)
        : tsUndo(tsUndoAction::kCellValue),
          cell_(cell),
          make_current_(make_current),
          record_(std::move(record)),
          former_(std::move(former)) {}

    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    /// Which shows the value that the edit has left there.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(tsTessera& sheet) const;

    tsCellPosition cell_;
    tsMakeCurrent make_current_;
    tsKnownRecord record_;  ///< As the edit has left it.
    std::shared_ptr<const VValue> former_;
};
