#pragma once

#include <memory>

#include "sheet/links/moved_columns.h"
#include "sheet/undo/undo.h"

class tsLinkedRange;

/// The linked range, which is about to lose or move columns, or to end. Once others have been linked, those
/// stay.
class tsUndoLinkedRange final : public tsUndo {
public:
    explicit tsUndoLinkedRange(tsTessera& sheet);
    /// For formulas that have followed columns to other places: what they were.
    void NoteMoved(const tsTessera& sheet, tsFormerFormulas formulas);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    void PutBackFormulas(tsTessera& sheet);

    std::shared_ptr<tsLinkedRange> range_;  ///< Null for none.
    uint32_t revision_;
    tsFormerFormulas formulas_;
};
