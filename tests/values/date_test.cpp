/*
 * Compares calendar arithmetic with std::chrono day by day, then covers what that walk cannot
 * reach: impossible dates, stored order, text forms and times of day. Dates are records of day,
 * month and year that may hold impossible values until they are normalised. Times are plain counts
 * of seconds whose parts can be replaced one by one.
 */
#include "values/date.h"

#include <gtest/gtest.h>

#include <chrono>

#include "values/hour.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

TEST(Date, AgreesWithTheStandardCalendarOnEveryDay) {
    using namespace std::chrono;
    const sys_days origin = year(0) / 1 / 1;
    // Walks 2400 years, six full leap-year cycles of 400 years. The count of seconds exceeds 32
    // bits long before the end, hence the 64-bit factor.
    for (sys_days day = year(1) / 1 / 1; day < sys_days(year(2401) / 1 / 1); day += days(1)) {
        const year_month_day expected(day);
        const int64_t seconds = (day - origin).count() * int64_t{kSecondsPerDay};
        VDate date;
        // The 5 extra seconds must vanish, since a date keeps whole days.
        date.SetFromSeconds(seconds + 5);
        const auto [d, m, y] = date.GetDate();
        ASSERT_TRUE(year(y) / m / d == expected) << seconds;
        ASSERT_TRUE(date.IsValid());
        ASSERT_EQ(date.GetSeconds(), seconds);
        ASSERT_EQ(date.GetDayOfWeek(), static_cast<int32_t>(weekday(day).c_encoding()));
    }
    // The Julian date of that midnight is 2451544.5; the half is dropped.
    EXPECT_EQ(VDate({1, 1, 2000}).GetDayNumber(), 2451544);
}

TEST(Date, IsNormalisedWhenAssigned) {
    const std::pair<DateRecord, DateRecord> cases[] = {
        {{0, 3, 2001}, {28, 2, 2001}}, {{0, 1, 2001}, {31, 12, 2000}}, {{32, 1, 2001}, {1, 2, 2001}},
        {{1, 13, 2001}, {1, 1, 2002}}, {{29, 2, 1900}, {1, 3, 1900}},  {{1, -1, 2001}, {1, 11, 2000}},
        {{0, 0, 0}, {1, 1, 0}},        {{31, 12, -1}, {1, 1, -1}},     {{-1, 3, 2000}, {28, 2, 2000}},
    };
    for (const auto& [given, expected] : cases) {
        // The constructor keeps the record as given, while FromDate carries it over. Month -1 of
        // 2001 is two months before January, so November 2000, and day -1 of March 2000 is two
        // days before the 1st, so 28 February.
        VDate date(given);
        EXPECT_FALSE(date.IsValid());
        date.FromDate(given);
        EXPECT_EQ(date.GetDate(), expected) << given.day << '.' << given.month << '.' << given.year;
    }
    VDate date({31, 1, 2023});
    // One year and one month lead to 31 February 2024, two days past the 29th, hence 2 March.
    date.AddToDate(1, 1, 0);
    EXPECT_EQ(date.GetDate(), (DateRecord{2, 3, 2024}));
    date.AddToDate(0, 0, 40000);
    EXPECT_EQ(date.GetDate(), (DateRecord{7, 9, 2133}));
}

TEST(Date, ComparesAsStoredAndCopiesItsOwnRecord) {
    VDate date({32, 1, 2001});
    const VDate copy = date;
    // The stored month decides: 1 comes before 2, although both records mean the same day.
    EXPECT_EQ(date.CompareTo(VDate({1, 2, 2001})), -1);
    date.Normalize();
    // A copy sharing the record would have been normalised too and compare as 0.
    EXPECT_EQ(date.CompareTo(copy), 1);
    EXPECT_EQ(date.GetSecondsBetween(copy), 0);
    date.FromString(VText(L"2/29/2023"));
    EXPECT_EQ(date.GetDate(), (DateRecord{1, 3, 2023}));
    date.Clear();
    EXPECT_EQ(date.GetDate(), DateRecord{});
}

TEST(Date, HasAnIsoText) {
    VText text;
    VDate({5, 3, 2024}).ToISOText(text);
    EXPECT_EQ(text.View(), L"2024-03-05T00:00:00");
    VDate date;
    date.FromISOText(text);
    EXPECT_EQ(date.GetDate(), (DateRecord{5, 3, 2024}));
    // Unlike FromString above, ISO text with an impossible day is not carried over to March but
    // empties the date.
    date.FromISOText(VText(L"2024-02-30T00:00:00"));
    EXPECT_EQ(date.GetDate(), DateRecord{});
}

TEST(Hour, HasPartsAndAnIsoText) {
    VHour time(3725);
    // 3725 is 1:02:05, so minute 10 gives 3600 + 600 + 5 = 4205.
    time.SetMinutes(10);
    EXPECT_EQ(time.Get(), 4205);
    time.SetHours(0);
    time.SetSeconds(59);
    EXPECT_EQ(time.Get(), 659);
    time.Set(4205);
    VText text;
    time.ToISOText(text);
    EXPECT_EQ(text.View(), L"0000-00-00T01:10:05");
    VHour read;
    read.FromISOText(text);
    EXPECT_EQ(read.Get(), 4205);

    // Halves round away from zero, so 2.5 gives 3 and not the even 2.
    for (const auto& [real, seconds] : {std::pair(2.5, 3), {-2.5, -3}, {2.49, 2}}) {
        time.FromRoundedReal(real);
        EXPECT_EQ(time.Get(), seconds);
    }
    time.FromValue(VText(L"0:01:30"));
    EXPECT_EQ(time.Get(), 90);
}

TEST(Hour, OnlyTheOwningFormHasTheHostReadATime) {
    VHour time;
    time.FromString(VText(L"1:30 PM"));
    EXPECT_EQ(time.Get(), 48600);

    int32_t seconds = 0;
    // This form writes straight into the caller's variable and reads the text as a number,
    // dropping the fraction.
    VHourInMem(seconds).FromString(VText(L"90.7"));
    EXPECT_EQ(seconds, 90);
}

}  // namespace
}  // namespace oldpack
