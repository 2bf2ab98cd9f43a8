#pragma once

#include <memory>

#include "sheet/undo/undo.h"

class tsLinkedRange;

/// The linked range, which is about to lose columns or to end. Once others have been linked, those stay.
class tsUndoLinkedRange final : public tsUndo {
public:
    explicit tsUndoLinkedRange(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    std::shared_ptr<tsLinkedRange> range_;  ///< Null for none.
    uint32_t revision_;
};
