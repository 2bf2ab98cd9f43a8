/*
 * Formats numbers, texts, booleans, dates and times as a cell would show them and compares the
 * resulting text. Both helpers called Shown run a value through tsValueFormatter, one with a
 * custom format for numbers, texts and booleans alike, the other with built-in format numbers. The
 * harder cases concern a format whose point or comma means something else in the user's country.
 * Such tests switch the locale and the host's marks together, and a ScopeExit returns to the US
 * settings that the other tests expect. The last test covers the text offered for editing, where
 * typed digits must survive.
 */
#include "model/styles/display_format.h"

#include <gtest/gtest.h>

#include "core/scope_exit.h"
#include "devhost/formats/date_time_format.h"
#include "devhost/formats/display_format.h"
#include "host/system/system.h"
#include "model/styles/document_lists.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/intl/intl_root.h"

namespace {

/// The value under one custom format, which serves numbers, texts and booleans.
std::wstring Shown(const VValue& value, const wchar_t* format) {
    tsCustomFormatList list;
    const uint16_t id = list.GetOrAdd(format);
    VText text;
    tsValueFormatter({id, id, id}, list).FormatCellValue(value, text);
    return text.ToWide();
}

std::wstring Shown(const VValue& value, const tsStyleFormats& formats) {
    // The old content shows that the formatter replaces the text even when the result is empty, as
    // for a missing date.
    VText text = L"stale";
    tsValueFormatter(formats, tsCustomFormatList()).FormatCellValue(value, text);
    return text.ToWide();
}

TEST(DisplayFormat, NumbersAreRoundedHalfAwayFromZero) {
    EXPECT_EQ(Shown(VReal(1.25), L"0.0"), L"1.3");
    EXPECT_EQ(Shown(VReal(-1.25), L"0.0"), L"-1.3");
    EXPECT_EQ(Shown(VReal(1.005), L"0.00"), L"1.01") << "though its real is just below";
    EXPECT_EQ(Shown(VReal(123456789012345), L"0.000"), L"123456789012345.000");
    // A number that rounds to zero loses its minus sign.
    EXPECT_EQ(Shown(VReal(-0.01), L"0.0"), L"0.0");
    EXPECT_EQ(Shown(VReal(1e15), L"#,##0.00"), L"1,000,000,000,000,000.00");
    EXPECT_EQ(Shown(VReal(-0.0), L""), L"0");
    EXPECT_EQ(Shown(VReal(490154203237518), L""), L"490154203237518");
    EXPECT_EQ(Shown(VReal(490154203237510), L""), L"490154203237510") << "or exported devices lose theirs";
    EXPECT_EQ(Shown(VReal(1234567890123.45), L"0.00"), L"1234567890123.45");
    EXPECT_EQ(Shown(VReal(0.1 + 0.2), L""), L"0.3");
    EXPECT_EQ(Shown(VReal(100.1 - 90.12), L""), L"9.98") << "and not 9.97999999999999";
    EXPECT_EQ(Shown(VReal(1234.5), L"#.##0,00 \u20AC"), L"1,234.50 \u20AC") << "from Germany";
    EXPECT_EQ(Shown(VReal(1234.5), L"# ##0,00"), L"1,234.50") << "from France";
    EXPECT_EQ(Shown(VReal(12), L"0.000,00 \u20AC"), L"0,012.00 \u20AC") << "not 12 thousand";
}

// The host, too, reads and writes numbers and dates as its user does. Else an edited date would become
// another.
TEST(DisplayFormat, BuiltInFormatsFollowTheUsersCountry) {
    // The system's locale and the host's own marks are separate settings, and the tests need them
    // to agree.
    const auto settle_in = [](LCID country, devhost::NumberMarks marks, devhost::DateStyle dates) {
        gSystem->ReadLocaleSettings(country);
        devhost::UserNumberMarks() = marks;
        devhost::UserDateStyle() = dates;
    };
    settle_in(MAKELANGID(LANG_GERMAN, SUBLANG_GERMAN), {',', '.'}, {"dmy", '.'});
    const ScopeExit back([&] { settle_in(MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_US), {}, {}); });
    const DateRecord march = {.day = 5, .month = 3, .year = 2024};
    // With day 5 and month 3 a swap would still be a valid date, so reading the shown text back is
    // what reveals it.
    EXPECT_EQ(VText(Shown(VDate(march), tsStyleFormats())).GetDate(), march);
    // The real nearest to 2.675 lies just below it, yet the result is rounded up as the decimal
    // number would be.
    EXPECT_EQ(Shown(VReal(2.675), {.numeric = 3}), L"2,68");
    EXPECT_EQ(Shown(VReal(-1234567.5), {.numeric = 9}), L"(1.234.567,50)");
    EXPECT_EQ(Shown(VReal(2.675), L"0,00 EUR"), L"2,68 EUR");
    // Formats of a document from the US. With the point as an ordinary character, 16.1% would show as 1.6%.
    EXPECT_EQ(Shown(VReal(16.12), L"0.0%"), L"16,1%");
    EXPECT_EQ(Shown(VReal(-1234.5), L"$#,##0.00;($#,##0.00)"), L"($1.234,50)");
    // A point before exactly three places ending in 0 groups thousands here, so 1234.5 is rounded
    // to 1.235. In the next formats with a point, the optional places after it make it the decimal
    // sign.
    EXPECT_EQ(Shown(VReal(1234.5), L"#.##0"), L"1.235");
    EXPECT_EQ(Shown(VReal(12), L"#,##0"), L"12");
    EXPECT_EQ(Shown(VReal(12.5), L"0.###"), L"12,5") << "not 0.13";
    EXPECT_EQ(Shown(VReal(1.459), L"0.0##"), L"1,459");
    EXPECT_EQ(Shown(VReal(1.459), L"0.00#"), L"1,459");
    EXPECT_EQ(Shown(VReal(12.5), L"#'##0.00"), L"12,50") << "from Switzerland";
    EXPECT_EQ(Shown(VReal(1234.5), L"# ##0,00"), L"1 234,50") << "as somebody there wants it";
    EXPECT_EQ(Shown(VReal(123456), L"000.000"), L"123.456") << "by their own mark";
    EXPECT_EQ(Shown(VReal(1250), L"0.000 kg"), L"1.250 kg");
    EXPECT_EQ(Shown(VReal(12), L"0,000.00"), L"0.012,00") << "not 12 thousand";
    EXPECT_EQ(Shown(VReal(12), L"00.00"), L"12,00") << "not 0.12";
    // Two points with two digits between them fit neither reading, so they stay as characters
    // between the digits.
    EXPECT_EQ(Shown(VReal(120304), L"00.00.00"), L"12.03.04") << "a code";

    // Where neither a point nor a comma stands between thousands, it is no mere character: 12 showed as .12
    settle_in(MAKELANGID(LANG_FRENCH, SUBLANG_FRENCH), {',', ' '}, {"dmy", '/'});
    EXPECT_EQ(Shown(VReal(12), L"#.##0"), L"12");
    // The same format groups thousands in the German case above, where the point is the user's own
    // mark. Here it is not, so it must be the decimal sign.
    EXPECT_EQ(Shown(VReal(12.5), L"0.000"), L"12,500") << "not 0.013";
    EXPECT_EQ(Shown(VReal(12.5), L"#.##0,00"), L"12,50");
    EXPECT_EQ(Shown(VReal(1234.5), L"#,##0.00"), L"1 234,50");
    EXPECT_EQ(Shown(VReal(1234567), L"#\u202F##0"), L"1 234 567") << "copied from elsewhere";

    settle_in(MAKELANGID(LANG_GERMAN, SUBLANG_GERMAN_SWISS), {'.', '\xD5'}, {"dmy", '.'});
    EXPECT_EQ(Shown(VReal(1234567), L"#'##0"), L"1\u2019234\u2019567") << "as it is typed there";
    EXPECT_EQ(Shown(VReal(12.5), L"#'##0.00"), L"12.50");
}

TEST(DisplayFormat, CharactersThatTheHostLacksStayInTheirPlaces) {
    EXPECT_EQ(Shown(VReal(2.5), L"0.00 z\u0142"), L"2.50 z\u0142");
    // Each # takes one character, the signs between them are inserted, and what is left of the
    // text follows at the end.
    EXPECT_EQ(Shown(VText(L"\u0446\u0435\u043D\u0430"), L"#-#\u20BD"), L"\u0446-\u0435\u20BD\u043D\u0430");
    const std::wstring longer_than_the_host_takes(300, L'a');
    // Too long a text is shown whole but unformatted, without the dash.
    EXPECT_EQ(Shown(VText(longer_than_the_host_takes), L"#-#"), longer_than_the_host_takes);

    gIntlRoot->SetDefault(MAKELANGID(LANG_JAPANESE, SUBLANG_DEFAULT));
    const ScopeExit back([] { gIntlRoot->SetDefault(kUserLanguage); });
    // 200 characters of two bytes make 400 bytes, so the limit is met although the count of
    // characters is lower than above.
    const std::wstring of_two_bytes_each(200, L'\u3042');
    EXPECT_EQ(Shown(VText(of_two_bytes_each), L"#-#"), of_two_bytes_each);
}

TEST(DisplayFormat, TheSignChoosesTheColour) {
    VText text;
    const auto sign_of = [&](const VValue& value) {
        return tsValueFormatter({}, tsCustomFormatList()).FormatCellValue(value, text);
    };
    EXPECT_EQ(sign_of(VLong(-3)), tsSignClass::kNegative);
    EXPECT_EQ(sign_of(VReal(0)), tsSignClass::kZero);
    // A text counts as positive even if it reads as a negative number.
    EXPECT_EQ(sign_of(VText(L"-3")), tsSignClass::kPositive);
}

// The word for true stands before the semicolon and the word for false after it. An empty word
// shows nothing, while a format without a semicolon is passed over for the usual words.
TEST(DisplayFormat, ABooleanFormatHasTwoWords) {
    EXPECT_EQ(Shown(VBoolean(true), L";no"), L"");
    EXPECT_EQ(Shown(VBoolean(false), L";no"), L"no");
    EXPECT_EQ(Shown(VBoolean(true), L"yes"), TextOf(VBoolean(true)).ToWide());
}

TEST(DisplayFormat, DatesAndTimes) {
    const VDate date({.day = 5, .month = 3, .year = 2024});
    EXPECT_EQ(Shown(date, {.date_time = kFormatDayName}), L"Tuesday");
    EXPECT_EQ(Shown(VDate(), {.date_time = kFormatDayName}), L"") << "a record's missing date is no Sunday";
    EXPECT_EQ(Shown(date, {.date_time = kFormatYear}), L"2024");
    // A date by itself has no time to show.
    EXPECT_EQ(Shown(date, {.date_time = kFormatFirstTime}), L"");
    // 3661 seconds are 3600 + 60 + 1, one of each unit, so a misplaced unit would be noticed.
    EXPECT_EQ(Shown(VReal(3661), {.date_time = kFormatFirstTime, .real_as_time = true}), L"01:01:01");

    const std::wstring both = Shown(VLong8(date.GetSeconds() + 3661), tsStyleFormats());
    EXPECT_TRUE(both.starts_with(Shown(date, {.date_time = kFormatShortDate}))) << both;
    EXPECT_TRUE(both.ends_with(L"01:01:01")) << both;
    EXPECT_EQ(Shown(VLong8(date.GetSeconds() + 3661), {.forced_text = tsFlag::kOn}), L"03/05/2024 1:01:01");
    // Between two of them lie hours. They were shown as 1/9/0000.
    EXPECT_EQ(Shown(VLong8(400 * kSecondsPerDay + 3661), tsStyleFormats()), L"9601:01:01");
    EXPECT_EQ(Shown(VLong8(-3661), tsStyleFormats()), L"-01:01:01");
}

TEST(DisplayFormat, EditingLosesNoTypedDigit) {
    for (const wchar_t* typed :
         {L"356938035643809", L"1234567890.12345", L"9007199254740991", L"1E+20", L"-0.5"})
        EXPECT_EQ(TextToEdit(VReal(VText(typed).GetReal())).View(), typed);
    // These sums are 0.30000000000000004 and 0.7999999999999999 as reals, so their last digits
    // must be dropped, though a typed sixteenth digit is kept.
    EXPECT_EQ(TextToEdit(VReal(0.1 + 0.2)).View(), L"0.3");
    EXPECT_EQ(TextToEdit(VReal(0.7 + 0.1)).View(), L"0.8");
}

}  // namespace
