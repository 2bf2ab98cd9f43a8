/*
 * Does calendar arithmetic on a day, month and year record by turning it into a running day number
 * and back. DayNumber and DateOfDayNumber are the two directions, and folding, adding and weekdays
 * rest on them. Normalising and adding go through seconds since 1 January of year 0:
 * GetSecondsAfter computes them, SetFromSeconds reduces them to days and SetFromDayNumber rewrites
 * the record. None of these three touches the null flag, so the methods that load a value set it
 * themselves.
 */
#include "values/date.h"

#include <array>
#include <cstdio>
#include <cstring>
#include <tuple>

#include "values/host_services.h"
#include "values/hour.h"
#include "values/iso_text.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr int64_t kMonthsPerYear = 12;
constexpr int64_t kDaysPerWeek = 7;
constexpr int64_t kFebruary = 2;

// The calculations count years from 1 March, which puts the leap day last.
constexpr int64_t kMarch = 3;
// The number of the day before 1 March of year 0, so that day 1 of that March gets 1721119.
constexpr int64_t kDayNumberBeforeMarchOfYear0 = 1721118;
constexpr int64_t kDaysPer400Years = 146097;

// Rounds down for a positive divisor, where plain division rounds towards zero: -1 / 4 gives -1,
// not 0. Months and years before the origin depend on this.
constexpr int64_t FloorDivide(int64_t number, int64_t divisor) {
    return number / divisor - (number % divisor < 0 ? 1 : 0);
}

constexpr int64_t DaysBeforeYear(int64_t year) {
    return 365 * year + FloorDivide(year, 4) - FloorDivide(year, 100) + FloorDivide(year, 400);
}

/// From 1 March on, the lengths of the months repeat every five months, or 153 days.
constexpr int64_t DaysBeforeMonth(int64_t months_since_march) {
    // Gives 0, 31, 61 and 92 for March to June. The 2 places the rounding so that the 31-day
    // months fall where the calendar has them.
    return (153 * months_since_march + 2) / 5;
}

/// Days and months outside their ranges run on into the neighbouring months and years.
constexpr int64_t DayNumber(int64_t day, int64_t month, int64_t year) {
    // Month 13 of 2023 and month 1 of 2024 both give 24286 here, which is how a month out of range
    // carries into the year.
    const int64_t months = year * kMonthsPerYear + month - kMarch;
    const int64_t march_year = FloorDivide(months, kMonthsPerYear);
    return kDayNumberBeforeMarchOfYear0 + DaysBeforeYear(march_year) +
           DaysBeforeMonth(months - march_year * kMonthsPerYear) + day;
}

constexpr int64_t kOriginDayNumber = DayNumber(1, 1, 0);
constexpr int64_t kSomeSunday = DayNumber(2, 1, 2000);
static_assert(kOriginDayNumber == 1721059);

constexpr DateRecord DateOfDayNumber(int64_t day_number) {
    const int64_t days = day_number - kDayNumberBeforeMarchOfYear0 - 1;
    // The estimate by the mean length of a year is at most one too small.
    int64_t year = FloorDivide(days * 400, kDaysPer400Years);
    // 1 March of year 1 has days = 365. The estimate is 146000 / 146097 = 0, but year 1 starts at
    // exactly 365, so the year goes up to 1.
    if (DaysBeforeYear(year + 1) <= days) ++year;

    const int64_t day_of_year = days - DaysBeforeYear(year);
    // The inverse of DaysBeforeMonth: day 30 gives 152 / 153 = 0, still March, and day 31 gives
    // 157 / 153 = 1, April.
    const int64_t months_since_march = (5 * day_of_year + 2) / 153;
    // Runs from 2 for March to 13 for February. The values 12 and 13 are January and February,
    // which belong to the next calendar year.
    const int64_t months_since_january = months_since_march + kMarch - 1;
    return {.day = static_cast<int16_t>(day_of_year - DaysBeforeMonth(months_since_march) + 1),
            .month = static_cast<int16_t>(months_since_january % kMonthsPerYear + 1),
            .year = static_cast<int16_t>(year + months_since_january / kMonthsPerYear)};
}

// December needs no special case, because DayNumber reads month 13 as the next January.
constexpr int64_t DaysInMonth(int64_t month, int64_t year) {
    return DayNumber(1, month + 1, year) - DayNumber(1, month, year);
}
static_assert(DaysInMonth(kFebruary, 1900) == 28 && DaysInMonth(kFebruary, 2000) == 29);

}  // namespace

void VDateInMem::SetToday() {
    *date_ = GetLocalDateAndTime().date;
    SetNull(false);
}

bool VDateInMem::IsValid() const {
    const auto [day, month, year] = *date_;
    return year >= 1 && month >= 1 && month <= kMonthsPerYear && day >= 1 && day <= DaysInMonth(month, year);
}

void VDateInMem::Normalize() {
    // The trip through seconds does the folding: 30 February 2023 comes back as 2 March 2023.
    SetFromSeconds(GetSeconds());
}

void VDateInMem::AddToDate(int32_t years, int32_t months, int32_t days) {
    // The day is not clipped to the length of the new month: 31 January 2023 plus one month is 31
    // February, which becomes 3 March.
    SetFromSeconds(GetSecondsAfter(years, months, days));
}

int32_t VDateInMem::GetDayOfWeek() const {
    if (*date_ == DateRecord{}) return 0;
    const int64_t days = GetDayNumber() - kSomeSunday;
    // A remainder that is never negative. 1 January 2000 lies at -1 from the Sunday, and -1 + 7
    // gives 6.
    return static_cast<int32_t>(days - FloorDivide(days, kDaysPerWeek) * kDaysPerWeek);
}

int32_t VDateInMem::GetDayNumber() const {
    return static_cast<int32_t>(DayNumber(date_->day, date_->month, date_->year));
}

void VDateInMem::SetFromDayNumber(int32_t day_number) {
    *date_ = DateOfDayNumber(day_number);
}

int64_t VDateInMem::GetSecondsAfter(int32_t years, int32_t months, int32_t days) const {
    // The sums are widened first, so large offsets cannot overflow 32 bits.
    const int64_t day = int64_t{date_->day} + days;
    int64_t month = int64_t{date_->month} + months;
    int64_t year = int64_t{date_->year} + years;
    // Catches the empty date before the carry below, which would turn its month 0 into December of
    // year -1.
    if (day == 0 && month == 0 && year == 0) return 0;
    // Counting months from 0 makes month 12 stay in its year, while 13 carries 1 and 0 carries -1.
    // The sign of the year is tested only after this carry.
    const int64_t carry = FloorDivide(month - 1, kMonthsPerYear);
    month -= carry * kMonthsPerYear;
    year += carry;

    // The years before 0 mirror those after it.
    const bool mirrored = year < 0;
    const int64_t distance = DayNumber(day, month, mirrored ? -(year + 1) : year) - kOriginDayNumber;
    return (mirrored ? -distance : distance) * kSecondsPerDay;
}

void VDateInMem::SetFromSeconds(int64_t seconds) {
    SetFromDayNumber(static_cast<int32_t>(seconds / kSecondsPerDay + kOriginDayNumber));
}

void VDateInMem::SetFromSecondsSinceYear(int64_t seconds, int16_t year) {
    *date_ = {.day = 1, .month = 1, .year = year};
    // The record already holds 1 January of the given year, so GetSeconds supplies the base: 86400
    // more seconds give 2 January.
    SetFromSeconds(GetSeconds() + seconds);
}

int64_t VDateInMem::GetSecondsBetween(const VDateInMem& other) const {
    return GetSeconds() - other.GetSeconds();
}

int32_t VDateInMem::CompareToDate(DateRecord other) const {
    // Nothing is folded first, so 30 February 2023 and 2 March 2023 differ although they share a
    // day number.
    return CompareOrdered(std::tuple(date_->year, date_->month, date_->day),
                          std::tuple(other.year, other.month, other.day));
}

void VDateInMem::ToISOText(VString& target) const {
    // Sized for the longest text that three 16-bit numbers can give, with its terminator.
    std::array<char, sizeof "-32768--32768--32768T00:00:00"> text;
    std::snprintf(text.data(), text.size(), "%04d-%02d-%02dT00:00:00", date_->year, date_->month, date_->day);
    target.FromAnsiCString(text.data());
}

void VDateInMem::FromISOText(const VString& source) {
    SetNull(source.IsNull());
    if (IsNull()) return;
    *date_ = {.day = static_cast<int16_t>(kIsoDay.ReadFrom(source)),
              .month = static_cast<int16_t>(kIsoMonth.ReadFrom(source)),
              .year = static_cast<int16_t>(kIsoYear.ReadFrom(source))};
    // An impossible day is rejected here, not folded: 2023-02-30 gives the empty date.
    if (!IsValid()) *date_ = {};
}

std::unique_ptr<VValue> VDateInMem::Clone() const {
    return std::make_unique<VDate>(*date_);
}

void VDateInMem::Clear() {
    *date_ = {};
    SetNull(false);
}

void VDateInMem::GetString(VString& target, const VValue* format) const {
    target.FromDateFormatted(*date_, format ? static_cast<int16_t>(format->GetLong()) : int16_t{0});
}

void VDateInMem::FromDate(DateRecord date) {
    *date_ = date;
    SetNull(false);
    Normalize();
}

void VDateInMem::FromString(const VString& source) {
    SetNull(source.IsNull());
    if (!IsNull()) FromDate(source.GetDate());
}

void VDateInMem::FromValue(const VValue& source) {
    *date_ = source.GetDate();
    SetNull(source.IsNull());
    // A null source keeps its record unfolded, so an empty date stays empty and does not become 1
    // January of year 0.
    if (!IsNull()) Normalize();
}

int32_t VDateInMem::CompareTo(const VValue& other, CaseMode /*mode*/) const {
    return CompareToDate(other.GetDate());
}

const uint8_t* VDateInMem::LoadFromPtr(const uint8_t* source) {
    // Copies the record in its memory layout, without folding and with no need for an aligned
    // source.
    std::memcpy(date_, source, sizeof(DateRecord));
    SetNull(false);
    return source + sizeof(DateRecord);
}

uint8_t* VDateInMem::WriteToPtr(uint8_t* target) const {
    std::memcpy(target, date_, sizeof(DateRecord));
    return target + sizeof(DateRecord);
}

VError VDateInMem::LoadFromStream(VStream& stream, OSType /*format*/) {
    stream.GetWord(date_->year);
    stream.GetWord(date_->month);
    return stream.GetWord(date_->day);
}

VError VDateInMem::SaveToStream(VStream& stream, OSType format) const {
    // LoadFromStream starts at the year, so whatever SaveKind writes must have been read before it
    // is called.
    SaveKind(stream, format);
    stream.PutWord(date_->year);
    stream.PutWord(date_->month);
    return stream.PutWord(date_->day);
}

}  // namespace oldpack
