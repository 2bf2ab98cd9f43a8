#include "host/system/system.h"

#include <gtest/gtest.h>

#include <set>

#include "core/framework.h"
#include "values/arrays/string_array.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

TEST(System, ReadsTheLocale) {
    VSystem system;
    system.ReadLocaleSettings(MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_US));
    EXPECT_EQ(system.Locale().morning_designator, L" AM");
    EXPECT_EQ(system.GetFirstDayOfWeek(), 0);

    system.ReadLocaleSettings(MAKELANGID(LANG_FRENCH, SUBLANG_FRENCH));
    EXPECT_EQ(system.Locale().decimal_separator, L',');
    EXPECT_EQ(system.Locale().thousands_separator, L' ');
    EXPECT_EQ(system.Locale().long_date_order, DateOrder::kDayMonthYear);
    EXPECT_EQ(system.GetFirstDayOfWeek(), 1);
}

TEST(System, NamesDaysMonthsAndBooleans) {
    VText name;
    VSystem::GetDayName(0, NameLength::kFull, name);
    EXPECT_EQ(name, L"Sunday");
    VSystem::GetDayName(7, NameLength::kFull, name);
    EXPECT_EQ(name, L"");
    VSystem::GetMonthName(12, NameLength::kAbbreviated, name);
    EXPECT_EQ(name, L"Dec");
    gSystem->GetBooleanWord(name, true);
    EXPECT_EQ(name, L"True");
}

TEST(System, CountsClicksThatAreCloseInPlaceAndTime) {
    VSystem system;
    const uint32_t just_before_wrapping = UINT32_MAX - 4;
    EXPECT_EQ(system.CountClick({10, 10}, just_before_wrapping), 1u);
    EXPECT_EQ(system.CountClick({500, 10}, 0, /*is_mouse_up=*/true), 0u);
    EXPECT_EQ(system.CountClick({11, 10}, 5), 2u);
    EXPECT_EQ(system.CountClick({11, 10}, 5 + VSystem::GetDoubleClickTime()), 1u);
    EXPECT_EQ(system.CountClick({200, 10}, 6 + VSystem::GetDoubleClickTime()), 1u);
}

TEST(System, RandomNumbersExcludeTheUpperBound) {
    std::set<int32_t> seen;
    for (int i = 0; i < 500; ++i) seen.insert(VSystem::GetRandomInRange(1, 6));
    EXPECT_EQ(seen, (std::set{1, 2, 3, 4, 5}));
    EXPECT_EQ(VSystem::GetRandomInRange(5, 5), 5);
}

TEST(System, ComputesWithDatesAndTimes) {
    EXPECT_EQ(VSystem::GetLocalSeconds({1972, 3, 1, 0, 0, 0, 1, 0}), 790u * kSecondsPerDay + 1);

    VDate date({1, 3, 2024});
    VHour time(SecondsOfTime(0, 30, 0));
    VSystem::LocalToUniversal(date, time, kSecondsPerHour);
    EXPECT_EQ(date.GetDate(), (DateRecord{29, 2, 2024}));
    EXPECT_EQ(time.Get(), SecondsOfTime(23, 30, 0));

    VDate empty;
    VSystem::AddTime(empty, time, 1);
    EXPECT_EQ(empty.GetDate(), DateRecord());
}

TEST(System, TheOffsetLeadsFromLocalToUniversalTime) {
    SYSTEMTIME now;
    ::GetSystemTime(&now);
    const uint32_t universal = VSystem::GetLocalSeconds(
        {now.wYear, now.wMonth, now.wDay, 0, now.wHour, now.wMinute, now.wSecond, 0});
    EXPECT_NEAR(VSystem::GetLocalSeconds() - static_cast<double>(VSystem::GetUTCOffset()), universal, 2);
}

TEST(System, ListsEachFontOnceWithItsRecord) {
    const VArrayString& all = gSystem->GetFontNameList(true);
    std::set<std::wstring> names;
    for (int32_t i = 1; i <= all.GetCount(); ++i) EXPECT_TRUE(names.insert(all.GetText(i).ToWide()).second);
    EXPECT_TRUE(names.contains(L"Tahoma"));
    EXPECT_GT(gSystem->GetFontNameList(false).FindString(VText(L"Tahoma")), 0);
    ASSERT_NE(gSystem->FindFontRecord(L"TAHOMA", false), nullptr);
    EXPECT_STREQ(gSystem->FindFontRecord(L"TAHOMA", false)->elfLogFont.lfFaceName, L"Tahoma");
}

TEST(System, AnUnknownFontGetsABareRecordOnRequest) {
    VSystem system;
    const std::wstring long_name(100, L'x');
    EXPECT_EQ(system.FindFontRecord(long_name, false), nullptr);
    const ENUMLOGFONTW* record = system.FindFontRecord(long_name, true);
    EXPECT_EQ(record->elfLogFont.lfFaceName, long_name.substr(0, LF_FACESIZE - 1));
    EXPECT_EQ(system.FindFontRecord(long_name, false), record);
}

TEST(System, AFontNumberLeadsBackToItsName) {
    VText name;
    VSystem::GetFontName(VSystem::GetFontNumber(L"Courier New"), name, true);
    EXPECT_EQ(name, L"Courier New");
}

}  // namespace
