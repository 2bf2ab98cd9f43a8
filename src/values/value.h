#pragma once

#include <memory>

#include "core/value.h"

namespace oldpack {

/// The base of every value that holds one datum.
class VValueSingle : public VValue {};

/// No value at all. Always null.
class VEmpty : public VValueSingle {
public:
    VEmpty() { VValue::SetNull(true); }

    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VEmpty>(); }
    ValueKind GetKind() const override { return ValueKind::kEmpty; }
    bool IsComparable() const override { return false; }
    void SetNull(bool /*null*/) override {}
    int32_t CompareTo(const VValue&, CaseMode = CaseMode::kIgnore) const override { return kNotComparable; }

    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;
};

/// A new value of that kind holding zero (a time: -1; a string: an empty `VStr<255>`; an array: nothing).
/// Blobs, pictures, money, long8 values, pointers and unknown kinds give a `VEmpty`.
[[nodiscard]] std::unique_ptr<VValue> NewValueOfKind(ValueKind kind);

/// The kind of an array's elements; `kEmpty` when `array_kind` is no array.
[[nodiscard]] ValueKind GetArrayElementKind(ValueKind array_kind);

/// The kind of an array of such elements; `kEmpty` when there is none.
[[nodiscard]] ValueKind GetArrayKind(ValueKind element_kind);

}  // namespace oldpack
