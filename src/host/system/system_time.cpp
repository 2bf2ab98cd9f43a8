#include <chrono>
#include <ctime>

#include "abi/ticks.h"
#include "host/system/system.h"
#include "values/date.h"
#include "values/hour.h"

namespace oldpack {
namespace {

constexpr int kCalendarBaseYear = 1900;
constexpr int64_t kUnitsPerSecond = 10'000'000;

int64_t UnitsOf(FILETIME time) {
    return int64_t{time.dwHighDateTime} << 32 | time.dwLowDateTime;
}

void Store(int year, int month, int day, int32_t seconds, VDateInMem& date, VHourInMem& time) {
    date.FromDate({static_cast<int16_t>(day), static_cast<int16_t>(month), static_cast<int16_t>(year)});
    time.Set(seconds);
}

}  // namespace

uint32_t VSystem::GetTicks() {
    return TicksOf(::GetTickCount64());
}

uint32_t VSystem::GetDoubleClickTime() {
    return mac::GetDblTime();
}

uint32_t VSystem::GetCaretBlinkTime() {
    return mac::GetCaretTime();
}

LocalDateTime VSystem::GetDateTime() {
    SYSTEMTIME now;
    ::GetLocalTime(&now);
    return {now.wYear, now.wMonth,  now.wDay,    now.wDayOfWeek,
            now.wHour, now.wMinute, now.wSecond, now.wMilliseconds};
}

void VSystem::GetLocalDateAndTime(VDateInMem& date, VHourInMem& time) {
    const LocalDateTime now = GetDateTime();
    Store(now.year, now.month, now.day, SecondsOfTime(now.hour, now.minute, now.second), date, time);
}

uint32_t VSystem::GetLocalSeconds(const LocalDateTime& local) {
    const std::chrono::sys_days day = std::chrono::year(local.year) / local.month / local.day;
    return static_cast<uint32_t>(int64_t{day.time_since_epoch().count()} * kSecondsPerDay +
                                 SecondsOfTime(local.hour, local.minute, local.second));
}

FILETIME VSystem::GetFileTimeNow() {
    FILETIME now;
    ::GetSystemTimeAsFileTime(&now);
    return now;
}

int32_t VSystem::GetUTCOffset() {
    // Unlike the C library's conversion of universal time, this counts daylight saving time.
    const FILETIME universal = GetFileTimeNow();
    FILETIME local;
    ::FileTimeToLocalFileTime(&universal, &local);
    return static_cast<int32_t>((UnitsOf(local) - UnitsOf(universal)) / kUnitsPerSecond);
}

void VSystem::AddTime(VDateInMem& date, VHourInMem& time, int32_t seconds) {
    const DateRecord start = date.GetDate();
    std::tm fields = {};
    fields.tm_year = start.year - kCalendarBaseYear;
    fields.tm_mon = start.month - 1;
    fields.tm_mday = start.day;
    fields.tm_sec = time.Get();
    // Universal time both ways, so that no change of daylight saving time comes in between.
    const std::time_t moment = _mkgmtime(&fields);
    const std::time_t moved = moment + seconds;
    if (moment == -1 || gmtime_s(&fields, &moved) != 0) return;
    Store(fields.tm_year + kCalendarBaseYear, fields.tm_mon + 1, fields.tm_mday,
          SecondsOfTime(fields.tm_hour, fields.tm_min, fields.tm_sec), date, time);
}

void VSystem::LocalToUniversal(VDateInMem& date, VHourInMem& time, int32_t offset) {
    AddTime(date, time, -offset);
}

void VSystem::UniversalToLocal(VDateInMem& date, VHourInMem& time, int32_t offset) {
    AddTime(date, time, offset);
}

}  // namespace oldpack
