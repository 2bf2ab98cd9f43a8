#pragma once

#include <memory>

#include "sheet/undo/undo.h"

class tsLinkedRange;

/// The linked range, which is about to lose columns or to end. The records after it in its group bring back
/// its rows and columns, so that it finds the sheet as it left it. Once others have been linked, those stay.
class tsUndoLinkedRange final : public tsUndoSwap {
public:
    explicit tsUndoLinkedRange(tsTessera& sheet);
    tsReach GetReach() const override { return tsReach(tsAspect::kContents); }
    /// What has been written since where the range was will lie beneath it.
    bool Spares(const tsChangedPlaces&) override { return true; }
    void Follow(tsTessera&, const tsSheetChange& change) override;

private:
    void Swap(tsTessera& sheet) override;

    std::shared_ptr<tsLinkedRange> range_;  ///< Null for none.
    uint32_t revision_;
};
