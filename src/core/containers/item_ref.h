#pragma once

#include <cstdint>
#include <memory>

#include "core/object.h"

namespace oldpack {

class VValueMultiple;

/// The moves of a VItemRef. "Deepest" is the level to which the reference has descended.
enum class SeekMode : int16_t {
    kFlatPosition = 0,  ///< To the n-th item of the tree, each item counted before those of its child value.
    kPosition = 1,      ///< To the n-th item of the top level.
    kDeepestFlatPosition = 2,
    kDeepestPosition = 3,
    kNext = 4,  ///< In depth-first order.
    kPrevious = 5,
    kNextSibling = 6,
    kPreviousSibling = 7,
    kNextSiblingOrClimb = 8,  ///< At the end of a child value, on to the parent's next sibling.
    kPreviousSiblingOrClimb = 9,
    kDescend = 10,        ///< To the first item of the current item's child value.
    kDescendToLast = 11,  ///< To the last item of the current item's subtree.
    kAscend = 12,
    kTop = 13,  ///< To the first item of the top level.
    kFirstSibling = 14,
    kLastSibling = 15,
};

/// Names one item in a tree of multiple values, by position: it is not told when the values change.
///
/// A move that cannot be made stops at the nearest bound, and IsAtEdge() says so.
class VItemRef : public VObject {
public:
    /// A reference that is not yet placed. The value must outlive it.
    explicit VItemRef(VValueMultiple& value) : value_(value) {}

    [[nodiscard]] std::unique_ptr<VItemRef> Clone() const;

    /// Only the modes that go to a position use `n`.
    VItemRef& Seek(int32_t n, SeekMode mode);
    VItemRef& SeekTop(SeekMode mode) { return Seek(0, mode); }

    // About this reference's own level.
    [[nodiscard]] VValueMultiple& GetList() const { return value_; }
    [[nodiscard]] int32_t GetPosition() const { return position_; }
    [[nodiscard]] bool IsFirst() const { return position_ == 1; }
    [[nodiscard]] bool IsLast() const;
    [[nodiscard]] VValueMultiple* GetChildValue() const;

    // About the deepest level.
    [[nodiscard]] const VItemRef& Deepest() const { return child_ ? child_->Deepest() : *this; }
    /// 1 at the top.
    [[nodiscard]] int16_t GetLevel() const { return Deepest().level_; }
    [[nodiscard]] int16_t GetListKind() const;
    [[nodiscard]] bool HasChild() const { return Deepest().GetChildValue() != nullptr; }
    [[nodiscard]] bool IsAtEdge() const { return Deepest().at_edge_; }
    /// Hangs a value, which stays the caller's, under the current item. Attach in the order of the items.
    void AttachChildValue(VValueMultiple& child);

private:
    void SeekAtDeepest(int32_t n, SeekMode mode);
    void GoToPosition(int32_t position);
    void GoToFlatPosition(int32_t flat_position);
    void GoToNext();
    void GoToPrevious();
    void StepOrClimb(SeekMode mode, SeekMode step);
    void Descend();
    void DescendToLast();
    void Ascend();

    VValueMultiple& value_;
    std::unique_ptr<VItemRef> child_;
    int32_t position_ = 0;
    int16_t level_ = 1;
    bool at_edge_ = true;
};

}  // namespace oldpack
