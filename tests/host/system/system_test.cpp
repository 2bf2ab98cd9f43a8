/*
 * Checks what VSystem learns from Windows or works out itself: locale, character classes, clicks,
 * dates, screens, serial ports and fonts. Where the machine decides the result, a test compares
 * two ways of getting it or allows a small tolerance. Tests that would change the state of a
 * VSystem make one of their own, while the shared gSystem is only asked.
 */
#include "host/system/system.h"

#include <gtest/gtest.h>

#include <set>

#include "core/framework.h"
#include "files/fs/file.h"
#include "graphics/geometry/rect.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

TEST(System, ReadsTheLocale) {
    VSystem system;
    system.ReadLocaleSettings(MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_US));
    // The designator brings its own leading space, so it can be appended directly to a time.
    EXPECT_EQ(system.Locale().morning_designator, L" AM");
    // Days count from Sunday as 0, which makes the French Monday below 1.
    EXPECT_EQ(system.GetFirstDayOfWeek(), 0);

    system.ReadLocaleSettings(MAKELANGID(LANG_FRENCH, SUBLANG_FRENCH));
    EXPECT_EQ(system.Locale().decimal_separator, L',');
    // A plain space is expected here, not a no-break one.
    EXPECT_EQ(system.Locale().thousands_separator, L' ');
    EXPECT_EQ(system.Locale().date_order, DateOrder::kDayMonthYear);
    EXPECT_EQ(system.GetFirstDayOfWeek(), 1);

    // Writes 2026-12-31, but "31 december 2026".
    system.ReadLocaleSettings(MAKELANGID(LANG_SWEDISH, SUBLANG_SWEDISH));
    EXPECT_EQ(system.Locale().date_order, DateOrder::kYearMonthDay);

    // Has a mark of direction before the separator.
    system.ReadLocaleSettings(MAKELANGID(LANG_ARABIC, SUBLANG_ARABIC_EGYPT));
    EXPECT_EQ(system.Locale().date_separator, L'/');
}

TEST(System, NamesDaysMonthsAndBooleans) {
    VText name;
    VSystem::GetDayName(0, NameLength::kFull, name);
    EXPECT_EQ(name, L"Sunday");
    VSystem::GetDayName(7, NameLength::kFull, name);
    // Days run from 0 to 6. A number beyond them must clear the name, or "Sunday" would remain.
    EXPECT_EQ(name, L"");
    VSystem::GetMonthName(12, NameLength::kAbbreviated, name);
    EXPECT_EQ(name, L"Dec");
    gSystem->GetBooleanWord(name, true);
    EXPECT_EQ(name, L"True");
}

TEST(System, SortsCharactersIntoClasses) {
    // Each position of the string is a class number: "110101" puts '5' into classes 0, 1, 3 and 5.
    const std::pair<uint8_t, const char*> cases[] = {
        {'\t', "100000"}, {127, "000000"},  {'5', "110101"},
        {'_', "111110"},  {0x8E, "111000"}, {0xC9, "100000"},
    };
    for (const auto& [character, classes] : cases) {
        std::string answers;
        for (int number = 0; number < 6; ++number)
            answers += VSystem::IsCharOfClass(character, static_cast<MacCharClass>(number)) ? '1' : '0';
        EXPECT_EQ(answers, classes) << int{character};
    }
}

TEST(System, CountsClicksThatAreCloseInPlaceAndTime) {
    VSystem system;
    // The counter runs over between the clicks. The unsigned difference from UINT32_MAX - 4 to 5
    // is still only 10.
    const uint32_t just_before_wrapping = UINT32_MAX - 4;
    EXPECT_EQ(system.CountClick({10, 10}, just_before_wrapping), 1u);
    // A release answers 0 and must not disturb the series, though it is far away: the next click
    // still counts as the second.
    EXPECT_EQ(system.CountClick({500, 10}, 0, /*is_mouse_up=*/true), 0u);
    EXPECT_EQ(system.CountClick({11, 10}, 5), 2u);
    // Exactly the double-click time has passed, which is already too late.
    EXPECT_EQ(system.CountClick({11, 10}, 5 + VSystem::GetDoubleClickTime()), 1u);
    // In time, but 189 away from the last click, so a new series starts.
    EXPECT_EQ(system.CountClick({200, 10}, 6 + VSystem::GetDoubleClickTime()), 1u);
}

TEST(System, RandomNumbersExcludeTheUpperBound) {
    std::set<int32_t> seen;
    // With 500 draws from five numbers, missing one of them is practically impossible.
    for (int i = 0; i < 500; ++i) seen.insert(VSystem::GetRandomInRange(1, 6));
    EXPECT_EQ(seen, (std::set{1, 2, 3, 4, 5}));
    // An empty range answers its lower bound.
    EXPECT_EQ(VSystem::GetRandomInRange(5, 5), 5);
}

TEST(System, ComputesWithDatesAndTimes) {
    // Two years of 365 days, 31 days of January and 29 of February make 790 days since 1970. The
    // last second comes from the seventh field.
    EXPECT_EQ(VSystem::GetLocalSeconds({1972, 3, 1, 0, 0, 0, 1, 0}), 790u * kSecondsPerDay + 1);

    VDate date({1, 3, 2024});
    VHour time(SecondsOfTime(0, 30, 0));
    VSystem::LocalToUniversal(date, time, kSecondsPerHour);
    // Half past midnight less one hour is 23:30 on the day before, which is 29 February in a leap
    // year. Date and time must change together.
    EXPECT_EQ(date.GetDate(), (DateRecord{29, 2, 2024}));
    EXPECT_EQ(time.Get(), SecondsOfTime(23, 30, 0));

    VSystem::UniversalToLocal(date, time, kSecondsPerHour);
    EXPECT_EQ(date.GetDate(), (DateRecord{1, 3, 2024}));

    VDate empty;
    VSystem::AddTime(empty, time, 1);
    // An empty date stays empty and is not counted on from some first day.
    EXPECT_EQ(empty.GetDate(), DateRecord());
}

TEST(System, TheOffsetLeadsFromLocalToUniversalTime) {
    SYSTEMTIME now;
    ::GetSystemTime(&now);
    const uint32_t universal = VSystem::GetLocalSeconds(
        {now.wYear, now.wMonth, now.wDay, 0, now.wHour, now.wMinute, now.wSecond, 0});
    // Local time less the offset is universal time. The tolerance of 2 seconds covers the time
    // that passes between the readings.
    EXPECT_NEAR(VSystem::GetLocalSeconds() - static_cast<double>(VSystem::GetUTCOffset()), universal, 2);

    VDate date;
    VHour time;
    VSystem::GetLocalDateAndTime(date, time);
    const auto [day, month, year] = date.GetDate();
    // Braces do not allow narrowing, so the parts are cast. Note that a DateRecord starts with the
    // day and this record with the year.
    const auto as_word = [](auto number) { return static_cast<uint16_t>(number); };
    const int32_t seconds = time.Get();
    EXPECT_NEAR(VSystem::GetLocalSeconds({as_word(year), as_word(month), as_word(day), 0, 0, 0, 0, 0}) +
                    static_cast<double>(seconds),
                VSystem::GetLocalSeconds(), 2);
}

TEST(System, FindsTheScreenAndTheRoomForAWindow) {
    const RECT everywhere = VSystem::GetBestScreen({-10, -10, 10, 10}).bounds;
    // The right edge of the bounds lies one beyond the screen width.
    EXPECT_EQ(everywhere.right, VSystem::GetScreenWidth() + 1);
    EXPECT_FALSE(VSystem::GetScreenAt({-30000, -30000}));

    const VRect client = gSystem->GetMainClientRect();
    const VRect zoomed = gSystem->GetZoomRect({1, 2, 3, 4});
    // The results fit a margin of 5 on each side besides the given insets: 1 + 5 = 6, 1 + 3 + 10 =
    // 14 and 2 + 4 + 10 = 16.
    EXPECT_EQ(zoomed.left, 6);
    EXPECT_EQ(zoomed.width, client.width - 14);
    EXPECT_EQ(zoomed.height, client.height - 16);
}

TEST(System, KnowsTheProgramAndItsPorts) {
    EXPECT_EQ(VSystem::GetApplicationFile()->GetName(), L"host_tests");
    VArrayLong numbers;
    VArrayString names;
    EXPECT_TRUE(VSystem::ListSerialPorts(numbers, names));
    // A machine may have no ports, so only the pairing of numbers and names is checked.
    EXPECT_EQ(numbers.GetCount(), names.GetCount());
}

TEST(System, TheHookTitlesADialog) {
    // A plain hidden window is enough, since the hook is called directly and only has to set a
    // title.
    const HWND dialog =
        ::CreateWindowW(L"STATIC", L"", WS_POPUP, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr);
    const char* structure[7] = {};  // The title follows six other words.
    structure[6] = "Title";
    VSystem::DialogTitleHook(dialog, WM_INITDIALOG, 0, reinterpret_cast<LPARAM>(structure));
    wchar_t title[9] = {};
    ::GetWindowTextW(dialog, title, 9);
    EXPECT_STREQ(title, L"Title");
    ::DestroyWindow(dialog);
}

TEST(System, ListsEachFontOnceWithItsRecord) {
    const VArrayString& all = gSystem->GetFontNameList(true);
    std::set<std::wstring> names;
    // Insertion fails for a name that is already in the set, so a font listed twice is noticed.
    for (int32_t i = 1; i <= all.GetCount(); ++i) EXPECT_TRUE(names.insert(all.GetText(i).ToWide()).second);
    EXPECT_TRUE(names.contains(L"Tahoma"));
    EXPECT_GT(gSystem->GetFontNameList(false).FindString(VText(L"Tahoma")), 0);
    // The search ignores case, but the record keeps the font's own spelling.
    ASSERT_NE(gSystem->FindFontRecord(L"TAHOMA", false), nullptr);
    EXPECT_STREQ(gSystem->FindFontRecord(L"TAHOMA", false)->elfLogFont.lfFaceName, L"Tahoma");
}

TEST(System, AnUnknownFontGetsABareRecordOnRequest) {
    // A VSystem of its own, because the made-up font stays in its records.
    VSystem system;
    const std::wstring long_name(100, L'x');
    EXPECT_EQ(system.FindFontRecord(long_name, false), nullptr);
    const ENUMLOGFONTW* record = system.FindFontRecord(long_name, true);
    // A face name has room for LF_FACESIZE - 1 characters and the final null, so 31 of the 100
    // remain.
    EXPECT_EQ(record->elfLogFont.lfFaceName, long_name.substr(0, LF_FACESIZE - 1));
    // The record is kept and found again by the full name, even without a request to make one.
    EXPECT_EQ(system.FindFontRecord(long_name, false), record);
}

TEST(System, AFontNumberLeadsBackToItsName) {
    VText name;
    // Only the way there and back is checked, as the number itself is not fixed.
    VSystem::GetFontName(VSystem::GetFontNumber(L"Courier New"), name, true);
    EXPECT_EQ(name, L"Courier New");
}

}  // namespace
