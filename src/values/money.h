#pragma once

#include <cstdint>
#include <memory>

#include "values/big_long.h"

namespace oldpack {

/// An amount with four decimal places, kept as a count of ten-thousandths. The constructor and `FromLong`
/// take whole amounts; the other setters, the text and comparisons deal in the count.
class VMoney final : public VValueSingle {
public:
    static constexpr int32_t kScale = 10000;

    VMoney() = default;
    explicit VMoney(const VBigLongInMem& amount) { count_.Assign(amount * VLong12(kScale)); }

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kMoney; }
    bool IsComparable() const override { return true; }
    bool IsNumeric() const override { return true; }
    uint32_t GetDataSize() const override { return count_.GetDataSize(); }

    void GetString(VString& target, const VValue* format = nullptr) const override {
        count_.GetString(target, format);
    }
    void FromLong(int32_t amount) override { count_.FromLong8(int64_t{amount} * kScale); }
    void FromLong8(int64_t count) override { count_.FromLong8(count); }
    void FromReal(double count) override;
    void FromString(const VString& source) override { count_.FromString(source); }
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

private:
    VLong12 count_;
};

}  // namespace oldpack
