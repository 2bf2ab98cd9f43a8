#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/containers/item_ref.h"
#include "core/value.h"

namespace oldpack {

/// The base of every value that holds several items: lists and arrays. As a value it is opaque: it has no
/// kind, no order and no clone. An item may carry another multiple value as its child, which makes a tree.
class VValueMultiple : public VValue {
public:
    static constexpr int16_t kDefaultListKind = -1;

    std::unique_ptr<VValue> Clone() const override { return nullptr; }
    ValueKind GetKind() const override { return ValueKind::kEmpty; }
    bool IsComparable() const override { return false; }
    int32_t CompareTo(const VValue&, CaseMode = CaseMode::kIgnore) const override { return kNotComparable; }

    [[nodiscard]] virtual int32_t GetCount() const = 0;
    /// The number of items in the whole tree.
    [[nodiscard]] int32_t GetTotalCount() const;

    /// A reference that is not yet placed; null from a value that makes none.
    [[nodiscard]] virtual std::unique_ptr<VItemRef> NewItemRef() { return nullptr; }
    /// A new reference after `Seek(position, mode)`.
    [[nodiscard]] std::unique_ptr<VItemRef> MakeItemRef(int32_t position,
                                                        SeekMode mode = SeekMode::kFlatPosition);

protected:
    VValueMultiple() = default;
    explicit VValueMultiple(int16_t list_kind) : list_kind_(list_kind) {}
    /// Child values are not copied.
    VValueMultiple(const VValueMultiple& other) noexcept : VValue(other), list_kind_(other.list_kind_) {}
    VValueMultiple& operator=(const VValueMultiple&) noexcept { return *this; }

private:
    friend class VItemRef;

    struct VChildListElement {
        int32_t position;
        VValueMultiple* value;  ///< Not owned.
    };

    int16_t list_kind_ = kDefaultListKind;
    std::vector<VChildListElement> children_;
};

}  // namespace oldpack
