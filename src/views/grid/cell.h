#pragma once

#include <forward_list>
#include <unordered_map>

#include "core/object.h"
#include "views/grid/cell_position.h"

namespace oldpack {

class VCellView;
class VFrame;
class VView;

/// The data objects of rows and columns have a position too, with one of these marks in place of the
/// coordinate that they lack.
inline constexpr int32_t kHeaderMark = -1;  ///< The row of a column's data, the column of a row's.
inline constexpr int32_t kFooterMark = -2;  ///< The row of a column's footer data.

/// The base of everything that a grid stores: cells, and the data objects of rows and columns.
///
/// It knows the views that the grid has placed over it, which go along with it, and go when it is deleted. A
/// copy has none.
class VCell : public VObject {
public:
    VCell() = default;
    VCell(const VCell&) : VObject() {}
    VCell& operator=(const VCell&) { return *this; }
    ~VCell() override;

    /// True when the object holds nothing worth keeping. Here: when no view is attached.
    [[nodiscard]] virtual bool IsDisposable() const { return !HasAttachedViews(); }

    /// Called after the object was put into the grid.
    virtual void AttachToView(VCellView& /*grid*/, VCellPosition /*position*/) {}
    /// Called when the object is about to leave that place.
    virtual void DetachFromView(VCellView& /*grid*/, VCellPosition /*position*/) {}
    /// Called after `DetachFromView` when the object is about to be deleted.
    virtual void PrepareDispose(VCellView& /*grid*/, VCellPosition /*position*/) {}

    [[nodiscard]] bool HasAttachedViews() const { return has_attached_views_; }
    [[nodiscard]] const std::forward_list<VFrame*>& GetAttachedViews() const;
    /// The attached view whose parent is `pane_part`, or null.
    [[nodiscard]] VFrame* FindAttachedView(const VView* pane_part) const;

private:
    friend class VAttachedViews;

    void Attach(VFrame& view);
    void Detach(VFrame& view);

    /// The views attached to each object. Few of the millions of cells have any, so these are listed apart.
    static std::unordered_map<const VCell*, std::forward_list<VFrame*>> attached_views_;
    bool has_attached_views_ = false;
};

}  // namespace oldpack
