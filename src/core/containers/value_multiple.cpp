/*
 * Counts the items of a tree by recursion into the child values, and makes item references that
 * are already placed.
 */
#include "core/containers/value_multiple.h"

namespace oldpack {

int32_t VValueMultiple::GetTotalCount() const {
    int32_t total = GetCount();
    for (const VChildListElement& child : children_) total += child.value->GetTotalCount();
    return total;
}

std::unique_ptr<VItemRef> VValueMultiple::MakeItemRef(int32_t position, SeekMode mode) {
    std::unique_ptr<VItemRef> ref = NewItemRef();
    // A null from NewItemRef is passed on to the caller.
    if (ref) ref->Seek(position, mode);
    return ref;
}

}  // namespace oldpack
