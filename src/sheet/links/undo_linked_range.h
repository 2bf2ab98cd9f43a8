#pragma once

#include <memory>

#include "sheet/undo/undo.h"

class tsLinkedRange;

/// The linked range, which is about to lose or move columns, or to end. Once others have been linked, those
/// stay.
class tsUndoLinkedRange final : public tsUndo {
public:
    explicit tsUndoLinkedRange(tsTessera& sheet);
    /// After columns have moved, and formulas with them.
    void NoteMoved(const tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    std::shared_ptr<tsLinkedRange> range_;  ///< Null for none.
    uint32_t revision_;
};
