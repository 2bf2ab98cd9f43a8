#include "core/containers/item_ref.h"

#include <algorithm>

#include "core/containers/value_multiple.h"

namespace oldpack {

std::unique_ptr<VItemRef> VItemRef::Clone() const {
    std::unique_ptr<VItemRef> clone = value_.NewItemRef();
    if (!clone) return nullptr;
    clone->position_ = position_;
    clone->level_ = level_;
    clone->at_edge_ = at_edge_;
    if (child_) clone->child_ = child_->Clone();
    return clone;
}

bool VItemRef::IsLast() const {
    return position_ == value_.GetCount();
}

int16_t VItemRef::GetListKind() const {
    return Deepest().value_.list_kind_;
}

VValueMultiple* VItemRef::GetChildValue() const {
    for (const auto& child : value_.children_) {
        if (child.position == position_) return child.value;
    }
    return nullptr;
}

void VItemRef::AttachChildValue(VValueMultiple& child) {
    Deepest().value_.children_.push_back({Deepest().position_, &child});
}

VItemRef& VItemRef::Seek(int32_t n, SeekMode mode) {
    at_edge_ = false;
    switch (mode) {
        case SeekMode::kFlatPosition: GoToFlatPosition(n); break;
        case SeekMode::kPosition: GoToPosition(n); break;
        case SeekMode::kNext: GoToNext(); break;
        case SeekMode::kPrevious: GoToPrevious(); break;
        case SeekMode::kNextSiblingOrClimb: StepOrClimb(mode, SeekMode::kNextSibling); break;
        case SeekMode::kPreviousSiblingOrClimb: StepOrClimb(mode, SeekMode::kPreviousSibling); break;
        case SeekMode::kAscend: Ascend(); break;
        case SeekMode::kTop:
            child_.reset();
            position_ = 1;
            break;
        default: SeekAtDeepest(n, mode); break;
    }
    return *this;
}

void VItemRef::SeekAtDeepest(int32_t n, SeekMode mode) {
    if (child_) {
        child_->Seek(n, mode);
        return;
    }
    switch (mode) {
        case SeekMode::kDeepestFlatPosition: GoToFlatPosition(n); break;
        case SeekMode::kDeepestPosition: GoToPosition(n); break;
        case SeekMode::kNextSibling: GoToPosition(position_ + 1); break;
        case SeekMode::kPreviousSibling:
            at_edge_ = position_ <= 1;
            position_ = std::max(position_ - 1, 1);
            break;
        case SeekMode::kDescend: Descend(); break;
        case SeekMode::kDescendToLast: DescendToLast(); break;
        case SeekMode::kFirstSibling: position_ = 1; break;
        case SeekMode::kLastSibling: position_ = value_.GetCount(); break;
        default: break;
    }
}

void VItemRef::GoToPosition(int32_t position) {
    child_.reset();
    position_ = std::min(std::max(position, 1), value_.GetCount());
    at_edge_ = position_ != position || position_ == 0;
}

void VItemRef::GoToFlatPosition(int32_t flat_position) {
    int32_t position = flat_position;
    int32_t within_child = 0;
    for (const auto& child : value_.children_) {
        if (child.position >= position) break;
        const int32_t subtree = child.value->GetTotalCount();
        if (position <= child.position + subtree) {
            within_child = position - child.position;
            position = child.position;
            break;
        }
        position -= subtree;
    }

    GoToPosition(position);
    if (at_edge_ || within_child == 0) return;
    Descend();
    at_edge_ = false;
    if (child_) child_->Seek(within_child, SeekMode::kFlatPosition);
}

void VItemRef::GoToNext() {
    if (child_) {
        child_->SeekTop(SeekMode::kNext);
    } else {
        Descend();
    }
    if (child_ && !child_->IsAtEdge()) return;
    GoToPosition(position_ + 1);
}

void VItemRef::GoToPrevious() {
    if (child_) {
        if (child_->SeekTop(SeekMode::kPrevious).IsAtEdge()) child_.reset();
    } else if (!SeekTop(SeekMode::kPreviousSibling).at_edge_) {
        DescendToLast();
        at_edge_ = false;
    }
}

void VItemRef::StepOrClimb(SeekMode mode, SeekMode step) {
    if (child_ && child_->child_) {
        child_->SeekTop(mode);
    } else if (!child_ || child_->SeekTop(step).at_edge_) {
        child_.reset();
        SeekTop(step);
    }
}

void VItemRef::Descend() {
    VValueMultiple* value = GetChildValue();
    child_ = value ? value->MakeItemRef(1) : nullptr;
    at_edge_ = !child_;
    if (child_) child_->level_ = static_cast<int16_t>(level_ + 1);
}

void VItemRef::DescendToLast() {
    Descend();
    if (!child_) return;
    child_->SeekTop(SeekMode::kLastSibling).SeekTop(SeekMode::kDescendToLast);
    child_->at_edge_ = false;
}

void VItemRef::Ascend() {
    if (!child_) {
        at_edge_ = true;
    } else if (child_->child_) {
        child_->SeekTop(SeekMode::kAscend);
    } else {
        child_.reset();
    }
}

}  // namespace oldpack
