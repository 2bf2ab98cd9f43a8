/*
 * Treats a time as one signed count of seconds, from which hours, minutes and seconds are computed
 * on demand. Changing a part reads the other two, rebuilds the count with SecondsOfTime and stores
 * it through SetKeepingNull. Nothing is wrapped at midnight.
 */
#include "values/hour.h"

#include <cmath>

#include "values/host_services.h"
#include "values/iso_text.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr int16_t kHostFormatWithSeconds = 1;

}  // namespace

void VHourInMem::SetNow() {
    Set(GetLocalDateAndTime().seconds);
}

void VHourInMem::FromRoundedReal(double seconds) {
    FromReal(std::round(seconds));
}

int16_t VHourInMem::GetMinutes() const {
    // 47109 seconds are 785 whole minutes, which leaves 5 past the hour. For -90 seconds the
    // minutes are -1 and the seconds -30.
    return static_cast<int16_t>(Get() / kSecondsPerMinute % kMinutesPerHour);
}

int16_t VHourInMem::GetSeconds() const {
    return static_cast<int16_t>(Get() % kSecondsPerMinute);
}

void VHourInMem::SetHours(int16_t hours) {
    SetKeepingNull(SecondsOfTime(hours, GetMinutes(), GetSeconds()));
}

void VHourInMem::SetMinutes(int16_t minutes) {
    // A value out of range carries over: 90 minutes set on 01:00:00 give 02:30:00.
    SetKeepingNull(SecondsOfTime(GetHours(), minutes, GetSeconds()));
}

void VHourInMem::SetSeconds(int16_t seconds) {
    SetKeepingNull(SecondsOfTime(GetHours(), GetMinutes(), seconds));
}

void VHourInMem::SetKeepingNull(int32_t seconds) {
    // Saved first, so that nothing Set does to the flag lasts.
    const bool null = IsNull();
    Set(seconds);
    SetNull(null);
}

void VHourInMem::ToISOText(VString& target) const {
    target.FromHourFormatted(Get(), kHostFormatWithSeconds);
    target.InsertString(L"0000-00-00T", 1);
}

void VHourInMem::FromISOText(const VString& source) {
    SetNull(source.IsNull());
    if (IsNull()) return;
    // The parts are not checked against their ranges, so 75 minutes would count as an hour and a
    // quarter.
    Set(SecondsOfTime(kIsoHours.ReadFrom(source), kIsoMinutes.ReadFrom(source),
                      kIsoSeconds.ReadFrom(source)));
}

std::unique_ptr<VValue> VHourInMem::Clone() const {
    return std::make_unique<VHour>(Get());
}

void VHourInMem::GetString(VString& target, const VValue* format) const {
    target.FromHourFormatted(Get(), format ? static_cast<int16_t>(format->GetLong()) : int16_t{0});
}

void VHourInMem::FromString(const VString& source) {
    SetNull(source.IsNull());
    if (!IsNull()) FromReal(source.GetReal());
}

void VHourInMem::FromValue(const VValue& source) {
    // Read before Set, as the source may be this very object.
    const bool null = source.IsNull();
    Set(source.GetHour());
    SetNull(null);
}

int32_t VHourInMem::CompareTo(const VValue& other, CaseMode /*mode*/) const {
    return CompareOrdered(Get(), other.GetHour());
}

void VHour::FromString(const VString& source) {
    // Without an engine the result is 0, the same as midnight.
    Set(HostTextToTime(source));
}

}  // namespace oldpack
