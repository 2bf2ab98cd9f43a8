#pragma once

#include <unordered_map>

#include "views/grid/cell.h"

namespace oldpack {

/// Links the views placed over a grid's cells and data objects to those objects, both ways, so that
/// nothing has to search the cells for a view.
class VAttachedViews {
public:
    struct Attachment {
        VCell* object;
        VCellPosition place;  ///< `kNoCell` while the object is out of the grid.
    };

    [[nodiscard]] const std::unordered_map<VFrame*, Attachment>& GetAll() const { return attachments_; }
    /// `kNoCell` for a view that is not attached.
    [[nodiscard]] VCellPosition GetPlace(const VFrame* view) const;

    void Add(VFrame& view, VCell& object, VCellPosition place);
    /// Answers where the view was attached.
    VCellPosition Remove(VFrame& view);
    /// Unlinks every view and deletes none.
    void Clear();

    void SetPlace(const VCell& object, VCellPosition place);
    /// Moves the places from line `from` on.
    void Shift(Axis axis, int32_t from, int32_t distance);

private:
    std::unordered_map<VFrame*, Attachment> attachments_;
};

}  // namespace oldpack
