/*
 * Copies, sets and compares amounts as raw counts, without applying `kScale`.
 */
#include "values/money.h"

#include "values/rounding.h"

namespace oldpack {

std::unique_ptr<VValue> VMoney::Clone() const {
    auto clone = std::make_unique<VMoney>();
    clone->count_.Assign(count_);
    return clone;
}

void VMoney::FromReal(double count) {
    FromLong8(Truncate<int64_t>(count));
}

int32_t VMoney::CompareTo(const VValue& other, CaseMode mode) const {
    const bool is_money = other.GetKind() == ValueKind::kMoney;
    // Any other value is compared with the count itself, so 5 equals an amount of 0.0005.
    return count_.CompareTo(is_money ? static_cast<const VMoney&>(other).count_ : other, mode);
}

}  // namespace oldpack
