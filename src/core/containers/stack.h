/*
 * A stack kept in a vector whose back is the top, with aliases for several element types.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "core/object.h"

namespace oldpack {

/// Last in, first out.
template <class T>
class VStack : public VObject {
public:
    [[nodiscard]] bool IsEmpty() const { return items_.empty(); }
    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(items_.size()); }

    /// Answers the element, now on top.
    T& Push(T item) { return items_.emplace_back(std::move(item)); }

    /// An empty stack answers `T{}`.
    T Pop() {
        if (items_.empty()) return T{};
        // Moving the element out first lets move-only types such as unique_ptr be popped; pop_back
        // then destroys the emptied slot.
        T item = std::move(items_.back());
        items_.pop_back();
        return item;
    }

    // Destroys the elements: a VObjectStack deletes its objects, while a VPtrStack leaves alone
    // what its pointers point to.
    void Clear() { items_.clear(); }

private:
    std::vector<T> items_;
};

using VObjectStack = VStack<std::unique_ptr<VObject>>;
using VPtrStack = VStack<void*>;
using VByteStack = VStack<uint8_t>;
using VWordStack = VStack<uint16_t>;
using VLongStack = VStack<int32_t>;
using VRealStack = VStack<double>;

}  // namespace oldpack
