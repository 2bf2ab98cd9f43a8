#pragma once

#include <cstdint>
#include <limits>
#include <memory>

#include "values/numbers.h"

namespace oldpack {

inline constexpr int32_t kSecondsPerMinute = 60;
inline constexpr int32_t kMinutesPerHour = 60;
inline constexpr int32_t kSecondsPerHour = 3600;
inline constexpr int32_t kSecondsPerDay = 86400;

/// What a text that is no time reads as.
inline constexpr int32_t kNoTime = std::numeric_limits<int32_t>::min();

/// The seconds of a time of so many hours, minutes and seconds, wrapped to 32 bits.
[[nodiscard]] constexpr int32_t SecondsOfTime(int64_t hours, int64_t minutes, int64_t seconds) {
    return static_cast<int32_t>(hours * kSecondsPerHour + minutes * kSecondsPerMinute + seconds);
}

/// A time in seconds since midnight, in storage that belongs to someone else. It may be negative or exceed a
/// day, and converts to and from numbers as a long does.
class VHourInMem : public VLongInMem {
public:
    explicit VHourInMem(int32_t& seconds) : VLongInMem(seconds) {}
    VHourInMem(const VHourInMem&) = delete;

    void SetNow();
    /// Rounds half away from zero.
    void FromRoundedReal(double seconds);

    /// The parts of a negative time are negative.
    [[nodiscard]] int32_t GetHours() const { return Get() / kSecondsPerHour; }
    [[nodiscard]] int16_t GetMinutes() const;
    [[nodiscard]] int16_t GetSeconds() const;
    /// Each setter of a part keeps the other two, and leaves the null flag alone.
    void SetHours(int16_t hours);
    void SetMinutes(int16_t minutes);
    void SetSeconds(int16_t seconds);

    /// The form 0000-00-00T13:05:09.
    void ToISOText(VString& target) const;
    void FromISOText(const VString& source);

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kHour; }
    bool IsNumeric() const override { return false; }
    bool GetBoolean() const override { return false; }
    void GetString(VString& target, const VValue* format = nullptr) const override;
    void CopyValueInto(VValue& target) const override { target.FromHour(Get()); }
    void FromBoolean(bool /*flag*/) override {}
    /// Reads the text as a number of seconds.
    void FromString(const VString& source) override;
    void FromValue(const VValue& source) override;
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const override;

private:
    void SetKeepingNull(int32_t seconds);
};

/// A time that carries its own seconds.
class VHour final : public VHourInMem {
public:
    explicit VHour(int32_t seconds = 0) : VHourInMem(seconds_), seconds_(seconds) {}
    VHour(const VHour& other) : VHour() { *this = other; }
    VHour& operator=(const VHour& other) {
        VValue::operator=(other);
        seconds_ = other.seconds_;
        return *this;
    }

    /// Has the host read the text as a time. The result is never null.
    void FromString(const VString& source) override;

private:
    int32_t seconds_;
};

}  // namespace oldpack
