#pragma once

#include <cstdint>
#include <memory>

#include "values/value.h"

namespace oldpack {

/// A date of the proleptic Gregorian calendar, in a record that belongs to someone else.
///
/// `FromDate`, `FromValue` and `FromString` normalise what they store; constructors, streams and raw reads
/// keep a record as it is.
class VDateInMem : public VValueSingle {
public:
    explicit VDateInMem(DateRecord& date) : date_(&date) {}
    VDateInMem(const VDateInMem&) = delete;
    VDateInMem& operator=(const VDateInMem&) = delete;

    // Calendar.

    void SetToday();
    /// Whether the record names a day that exists, in year 1 or later.
    [[nodiscard]] bool IsValid() const;
    /// Folds day 0, day 32, month 13 and the like into a real date. The empty date becomes 1 January of year
    /// 0.
    void Normalize();
    void AddToDate(int32_t years, int32_t months, int32_t days);
    /// 0 for Sunday to 6 for Saturday.
    [[nodiscard]] int32_t GetDayOfWeek() const;
    /// A running count of days, in which 1 January 2000 is 2451544.
    [[nodiscard]] int32_t GetDayNumber() const;
    void SetFromDayNumber(int32_t day_number);
    /// Seconds since 1 January of year 0; 0 for the empty date.
    [[nodiscard]] int64_t GetSeconds() const { return GetSecondsAfter(0, 0, 0); }
    /// Seconds since 1 January of year 0, for the day that lies so much later than this one.
    [[nodiscard]] int64_t GetSecondsAfter(int32_t years, int32_t months, int32_t days) const;
    /// The day in which that second falls. Leaves the null flag alone.
    void SetFromSeconds(int64_t seconds);
    void SetFromSecondsSinceYear(int64_t seconds, int16_t year);
    [[nodiscard]] int64_t GetSecondsBetween(const VDateInMem& other) const;
    /// By year, month, then day, as stored.
    [[nodiscard]] int32_t CompareToDate(DateRecord other) const;

    /// The form 2024-03-05T00:00:00. A text that names no valid day gives the empty date.
    void ToISOText(VString& target) const;
    void FromISOText(const VString& source);

    // The value interface.

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kDate; }
    bool IsComparable() const override { return true; }
    void Clear() override;

    DateRecord GetDate() const override { return *date_; }
    void GetString(VString& target, const VValue* format = nullptr) const override;
    void CopyValueInto(VValue& target) const override { target.FromDate(*date_); }
    void FromDate(DateRecord date) override;
    void FromString(const VString& source) override;
    void FromValue(const VValue& source) override;
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

    using VValue::LoadFromPtr;
    const uint8_t* LoadFromPtr(const uint8_t* source) override;
    uint8_t* WriteToPtr(uint8_t* target) const override;
    uint32_t GetDataSize() const override { return sizeof(DateRecord); }
    /// On a stream the year comes first.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

private:
    DateRecord* date_;
};

/// A date that carries its own record.
class VDate final : public VDateInMem {
public:
    /// The empty date, which is not null.
    VDate() : VDateInMem(record_) {}
    explicit VDate(DateRecord date) : VDateInMem(record_), record_(date) {}
    VDate(const VDate& other) : VDate() { *this = other; }
    VDate& operator=(const VDate& other) {
        VValue::operator=(other);
        record_ = other.record_;
        return *this;
    }

private:
    DateRecord record_;
};

}  // namespace oldpack
