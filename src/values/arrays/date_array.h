#pragma once

#include <cstdint>
#include <memory>

#include "abi/date_record.h"
#include "values/arrays/array_of.h"

namespace oldpack {

/// Dates, kept as given and streamed day first. Changing an element never sorts the array.
class VArrayDate final : public VArrayOf<DateRecord> {
public:
    explicit VArrayDate(int32_t count = 0) : VArrayOf(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kDateArray; }
    int32_t FindValue(const VValue& value, VArraySearch search = {}) const override;

private:
    DateRecord DateAt(int32_t index) const override;
    void TextAt(int32_t index, VString& target, const VValue* format) const override;
    void ValueAt(int32_t index, VValue& target) const override { target.FromDate(DateAt(index)); }
    int32_t CompareAt(int32_t index, const VValue& other, CaseMode mode) const override;
    void SetDateAt(int32_t index, DateRecord date) override;
    void SetTextAt(int32_t index, const VString& source) override;
    void SetValueAt(int32_t index, const VValue& source) override { SetDateAt(index, source.GetDate()); }

    int32_t CompareElements(int32_t slot_a, int32_t slot_b) const override;
    int64_t GetLeastStreamSize(int64_t count) const override { return count * int64_t{sizeof(DateRecord)}; }
    void LoadElements(VStream& stream) override;
    void SaveElements(VStream& stream) const override;
};

}  // namespace oldpack
