/*
 * Checks the ways between texts and typed values: numbers, dates, times and booleans written as
 * text, and texts read back or sorted into a kind. GetLong, GetReal and their like make a number
 * of whatever digits they find, while GetNumberForm, ParseDate and NewValueFromText take a text
 * only if its whole form fits. What a point or comma means comes from the LocaleSettings passed to
 * functions such as ParseReal; the VText methods that take none are expected to read 1,234.5 and
 * month/day/year.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"
#include "values/strings/text_parsing.h"

namespace oldpack {
namespace {

using enum NumberFormat;

const LocaleSettings kGerman = {.decimal_separator = L',',
                                .thousands_separator = L'.',
                                .date_separator = L'.',
                                .morning_designator = L"",
                                .evening_designator = L"",
                                .date_order = DateOrder::kDayMonthYear};

TEST(StringFromNumber, WritesIntegers) {
    const struct {
        int64_t number;
        NumberFormat format;
        const wchar_t* as_long;
        const wchar_t* as_long8;
    } cases[] = {
        {INT32_MIN, kDecimal, L"-2147483648", L"-2147483648"},
        {INT64_MIN, kDecimal, L"0", L"-9223372036854775808"},
        {FourCC("TESS"), kFourCC, L"TESS", L"TESS"},
        {0, kHex, L"0", L""},
        {0x1000001AB, kHex, L"1AB", L"1AB"},
        {0x1234, kHex2, L"34", L"34"},
        {-1, kHex16, L"00000000FFFFFFFF", L"00000000FFFFFFFF"},
        {1500, kExponent, L"1.500000E+03", L"1.500000E+03"},
    };
    for (const auto& [number, format, as_long, as_long8] : cases) {
        SCOPED_TRACE(number);
        VText text;
        // The cast keeps the low 32 bits, which are all zero in INT64_MIN, hence its 0 here.
        // Hexadecimal is cut to those bits in both widths: 0x1000001AB gives 1AB, and -1 gives
        // only eight F after the zeros that fill kHex16.
        text.FromLongFormatted(static_cast<int32_t>(number), format);
        EXPECT_EQ(text.View(), as_long);
        text.FromLong8(number, format);
        EXPECT_EQ(text.View(), as_long8);
    }
    VText text;
    text.FromULong(UINT32_MAX);
    EXPECT_EQ(text.View(), L"4294967295");
    text.Clear();
    text.AppendULong8(UINT64_MAX);
    // The code's four bytes are read as Mac text, where 0x8E is é, and the three 0x20 stay as
    // blanks.
    text.AppendULong(0x8E202020, kFourCC);
    EXPECT_EQ(text.View(), L"18446744073709551615é   ");
}

TEST(StringFromNumber, WritesReals) {
    const struct {
        double number;
        NumberFormat format;
        int32_t precision;
        const wchar_t* text;
    } cases[] = {
        {0.1 + 0.2, kGeneral, -1, L"0.3"},
        {1e14, kGeneral, -1, L"1E+14"},
        {-1.5e-7, kGeneral, -1, L"-1.5E-07"},
        {-0.0, kGeneral, -1, L"0"},
        {2.5, kFixed, 2, L"2.50"},
        {7.9, kDecimal, -1, L"7"},
        {-0.5, kDecimal, -1, L"0"},
        {-1e19, kDecimal, -1, L"-10000000000000000000"},
        {NAN, kFixed, 2, L"NaN"},
        {-INFINITY, kGeneral, -1, L"-∞"},
    };
    // General format rounds away the error of 0.1 + 0.2, which is 0.30000000000000004. Decimal
    // format cuts toward zero, 7.9 to 7, and writes -0.5 as 0 without a sign; it is not bound to
    // 64 bits, as -1e19 shows.
    for (const auto& [number, format, precision, expected] : cases) {
        VText text;
        text.FromReal(number, format, precision);
        EXPECT_EQ(text.View(), expected);
    }
    VText longest;
    longest.FromReal(std::numeric_limits<double>::lowest(), kFixed, INT32_MAX);
    // A sign, the 309 digits before the point, the point, and 255 decimals, to which the huge
    // precision is cut.
    EXPECT_EQ(longest.GetLength(), 1 + 309 + 1 + 255);
}

TEST(StringToNumber, SkipsWhatIsNoPartOfANumber) {
    const struct {
        const wchar_t* text;
        int32_t as_long;
        int64_t as_long8;
        double as_real;
    } cases[] = {
        {L"", 0, 0, 0},
        {L"12.7", 12, 12, 12.7},
        {L"$1,234", 1234, 1234, 1234},
        {L"-3e2", -300, -32, -300},
        {L"1.5E2", 150, 1, 150},
        {L"300e-2", 3, 3002, 3},
        {L"0-5", -5, -5, -5},
        {L"5-", 5, 5, -5},
        {L"4294967297", 1, 4294967297, 4294967297},
        {L"0e99999999999", 0, 99999999999, 0},
        {L"1e999", INT32_MIN, 1999, INFINITY},
        {L"1e-999", 0, 1999, 0},
        {L"0.3", 0, 0, 0.3},
        {L"1.7976931348623157E+308", INT32_MIN, 1, std::numeric_limits<double>::max()},
    };
    // The three readers differ on an exponent. GetLong and GetReal apply it, 1.5E2 being 150, but
    // GetLong8 stops at the point, giving 1, and without one runs on over the e: -3e2 becomes -32.
    // A minus may follow a zero, as in 0-5; after 5 it turns only the real negative. Beyond 32
    // bits, plain digits keep their low bits, 4294967297 giving 1, whereas 1e999 gives INT32_MIN.
    for (const auto& [text, as_long, as_long8, as_real] : cases) {
        SCOPED_TRACE(testing::Message() << text);
        EXPECT_EQ(VText(text).GetLong(), as_long);
        EXPECT_EQ(VText(text).GetLong8(), as_long8);
        EXPECT_EQ(VText(text).GetReal(), as_real);
    }
    EXPECT_EQ(ParseReal(L"1.234,5", kGerman), 1234.5);
}

TEST(StringToNumber, ReadsCodesAndHexadecimal) {
    EXPECT_EQ(VText(L"ST").GetOSType(), FourCC("ST  "));
    EXPECT_EQ(VText(L"#1a-F").GetHexLong(), 0x1AFu);

    std::array<uint8_t, 4> bytes = {};
    // Digits pair up into the bytes 0A, FF and 70: the odd last 7 becomes the high half. The
    // fourth byte keeps the zero it was given above, so FromHexBytes writes 0AFF7000.
    EXPECT_EQ(VText(L"0aFF7").ToHexBytes(bytes), 3);
    VText text;
    text.FromHexBytes(bytes);
    EXPECT_EQ(text.View(), L"0AFF7000");
}

TEST(StringToDate, NeedsThreeFieldsInTheUsersOrder) {
    EXPECT_EQ(VText(L"12/31/99").GetDate(), (DateRecord{31, 12, 1999}));
    EXPECT_EQ(VText(L"2/1/29").GetDate(), (DateRecord{1, 2, 2029}));
    EXPECT_EQ(ParseDate(L"1.2.2003", kGerman), (DateRecord{1, 2, 2003}));
    // GetDate reports a text it cannot read as an empty DateRecord. The year 67560 must be refused
    // before it is narrowed: in 16 bits it would become 67560 - 65536 = 2024, and pass.
    for (const wchar_t* text : {L"", L"12/31", L"1/2/2003/", L"/1/2", L"0/1/2003", L"1/-2/2003", L"1/1/67560",
                                L"1/ 2/2003", L" 1/2/2003"}) {
        EXPECT_EQ(VText(text).GetDate(), DateRecord{}) << text;
    }
}

// Czech, Croatian, Hungarian and others write them so. As texts, pasted dates would sort and count wrongly.
TEST(StringToDate, MayHaveBlanksAndALastPoint) {
    for (const wchar_t* text : {L"5. 3. 2024", L"5.\u00A03.\u00A02024", L"05.03.2024."}) {
        EXPECT_EQ(ParseDate(text, kGerman), (DateRecord{5, 3, 2024})) << text;
    }
    EXPECT_EQ(ParseDate(L"2024. 03. 05.", {.date_separator = L'.', .date_order = DateOrder::kYearMonthDay}),
              (DateRecord{5, 3, 2024}));
    // A blank may follow a point but not replace one, and with a one-digit year the looser forms
    // are refused, so that numbered headings stay texts.
    for (const wchar_t* heading :
         {L"1. 2. 3", L"1.2.3.", L"5 3.2024", L"1 5.3.2024", L"5.3.2024..", L"5. 3. 2024 "})
        EXPECT_EQ(ParseDate(heading, kGerman), std::nullopt) << heading;
}

// Windows writes Arabic dates so, and other programs copy them.
TEST(StringToDate, MayHaveMarksOfDirection) {
    EXPECT_EQ(VText(L"12\u200F/31\u200F/99").GetDate(), (DateRecord{31, 12, 1999}));
}

TEST(StringToTime, ReadsBothClocks) {
    const std::pair<const wchar_t*, int32_t> cases[] = {
        {L"10:30 PM", 81000},   {L"12:30 PM", 45000},   {L"12:15  am", 900},    {L"7 PM", 68400},
        {L"-1:00:05", -3605},   {L"30:", 108000},       {L"7", kNoTime},        {L"10:75", kNoTime},
        {L":30", kNoTime},      {L"1:2:3:", kNoTime},   {L" PM", kNoTime},      {L"99999999999:00", kNoTime},
        {L"14:00 PM", kNoTime}, {L"PM 10:30", kNoTime}, {L" 7:30 PM", kNoTime},
    };
    // Results are seconds: 10:30 PM is 22 * 3600 + 30 * 60 = 81000, while 12:15 am is 900, since
    // twelve counts as hour 0. Without a designator hours may pass 24, and a colon with nothing
    // after it means no minutes: 30: is 108000. With PM, 14 is refused.
    for (const auto& [text, seconds] : cases) EXPECT_EQ(VText(text).GetHour(), seconds) << text;
}

TEST(StringToValue, ReadsASizeAlikeInEveryCountry) {
    const std::pair<const wchar_t*, int32_t> cases[] = {
        {L"12", 12},         {L"9.5", 9},     {L"9,5", 9},     {L"1.000", 1000},
        {L"1,000.50", 1000}, {L"150 %", 150}, {L"99.5 %", 99}, {L"12,5pt", 12},
        {L"-3", -3},         {L"", 0},        {L"x", 0},       {L"99999999999", INT32_MAX},
    };
    // No settings are passed, so the text itself must tell: a mark before three digits parts
    // thousands, as in 1.000, while 9,5 has decimals, which are cut off. Digits too many for 32
    // bits give INT32_MAX.
    for (const auto& [text, size] : cases) EXPECT_EQ(ParseSize(text), size) << text;
}

TEST(StringToValue, GuessesTheKind) {
    using enum ValueKind;
    const std::pair<const wchar_t*, ValueKind> cases[] = {
        {L"42", kLong},      {L"-1,234 ", kLong},   {L"123456789", kReal},   {L"3.5", kReal},
        {L"1e-5", kReal},    {L"1/2/2003", kDate},  {L"2/30/2003", kString}, {L"1/2", kString},
        {L"10:15", kHour},   {L"TRUE", kBoolean},   {L"false", kBoolean},    {L"abc", kString},
        {L"8:30 ", kString}, {L"3/5/24 ", kString}, {L"8:30 PM ", kString},  {L"8:30\u00A0", kString},
        {L"", kString},      {L"1e", kString},      {L"1.2.3", kString},     {L" 1", kString},
        {L"1-2", kString},   {L"-", kString},       {L"1e5 ", kReal},        {L"1e5.5", kString},
        {L"1e+", kString},   {L"2E5-3", kString},   {L"4E982302", kString},  {L"7E-4021", kString},
        {L"0E+00", kReal},
    };
    for (const auto& [text, kind] : cases) {
        // The kind must not depend on the class that holds the text, hence the same check through
        // VMacText. A blank at the end may follow a number but not a date or time, and an exponent
        // beyond a double, as in 4E982302, leaves a string.
        EXPECT_EQ(VText(text).NewValueFromText()->GetKind(), kind) << text;
        EXPECT_EQ(VMacText(VText(text)).NewValueFromText()->GetKind(), kind) << text;
    }
    const std::string number = "1." + std::string(60'000, '5');
    EXPECT_EQ(VAnsiText(number, CharSet::kAnsi).NewValueFromText()->GetKind(), kReal);
    const std::wstring many_digits(100, L'9');
    EXPECT_EQ(VText(many_digits).NewValueFromText()->GetKind(), kString);
    // The hundred nines that stay a string when whole are accepted as decimals, where they only
    // round the value up to 1.
    EXPECT_EQ(VText(L"0." + many_digits).NewValueFromText()->GetReal(), 1);
    EXPECT_TRUE(VText(L"TRUE").GuessValue()->GetBoolean());
    // Where dates have points too, a number of thousands is still one, or totals would miss it.
    for (const wchar_t* number : {L"1.234", L"-12.345.678,9", L"1.000.000"})
        EXPECT_NE(GetNumberForm(number, kGerman), NumberForm::kNone) << number;
    for (const wchar_t* other :
         {L"0.125", L"31.12.2026", L"1.2345", L"12.34,5", L".234", L"1,234.5", L"10.0.0.1",
          // From where the point is before decimals.
          L"1 234.567", L"1.234 567", L"12\u00A0345.678", L"1.234E-02"}) {
        EXPECT_EQ(GetNumberForm(other, kGerman), NumberForm::kNone) << other;
    }
    // What was typed could not be had again from 301234 or 1250.
    for (const wchar_t* other : {L"030 1234", L"12 34 567", L"1234 567", L"12,50", L"0,125", L"1,2,3",
                                 L"1,234,56", L"1.234,56", L"3.5 2"})
        EXPECT_EQ(VText(other).NewValueFromText()->GetKind(), kString) << other;
    // Nor could the ends of long numbers, such as those of parcels and accounts. A real would hold some of
    // them, which would be shown and sorted otherwise than the rest of their column.
    for (const wchar_t* number :
         {L"340123450000000018", L"340123450000000064", L"00340434161094038151", L"-9007199254740993"})
        EXPECT_EQ(VText(number).NewValueFromText()->GetKind(), kString) << number;
    // Up to 2^53 = 9007199254740992 a double holds every whole number; one more is in the list of
    // strings above. Larger ones pass here when written with separators, decimals or an exponent,
    // and so does a long row of zeros.
    for (const wchar_t* number : {L"4111111111111111", L"9007199254740992", L"6,000,000,000,000,000,000",
                                  L"1234567890123456789.5", L"000000000000000000", L"1234567890123456789e3"})
        EXPECT_EQ(VText(number).NewValueFromText()->GetKind(), kReal) << number;
    // Grouping in threes does not settle it after a plus: +48 601 234 567 must stay a string, +1
    // 234 567 below must not.
    for (const wchar_t* phone : {L"+48 601 234 567", L"+4930123456"})
        EXPECT_EQ(VText(phone).NewValueFromText()->GetKind(), kString) << phone;
    // As banks and other programs write amounts.
    for (const wchar_t* amount : {L"+1 234 567", L"+0001234567", L"+1,234,567,000"})
        EXPECT_NE(VText(amount).NewValueFromText()->GetKind(), kString) << amount;
    EXPECT_EQ(VText(L"12,34,567").NewValueFromText()->GetReal(), 1234567) << "as in India";
    EXPECT_EQ(VText(L"1,234.5 e3").NewValueFromText()->GetReal(), 1234500);
    // Other programs put no-break spaces between thousands. As texts, such numbers would be missing in
    // totals.
    EXPECT_EQ(VText(L"1\u00A0250.5\u202F").NewValueFromText()->GetReal(), 1250.5);
    EXPECT_EQ(VText(L"1\u00A0234 567").NewValueFromText()->GetReal(), 1234567);
    // Where times have them, 10.30 is one, and not 1030.
    const LocaleSettings danish = {.decimal_separator = L',',
                                   .thousands_separator = L'.',
                                   .date_separator = L'-',
                                   .time_separator = L'.'};
    EXPECT_EQ(GetNumberForm(L"10.30", danish), NumberForm::kNone);
    EXPECT_NE(GetNumberForm(L"10.300,5", danish), NumberForm::kNone);
    EXPECT_NE(GetNumberForm(L"1E-05", {.date_separator = L'-'}), NumberForm::kNone);
    EXPECT_EQ(GetNumberForm(L"1-2-05", {.date_separator = L'-'}), NumberForm::kNone);
}

// 24.12. became 24 hours and 12 minutes. A birthday like 14.04.00 is a date, though a time may look the same.
TEST(StringToValue, TellsTimesFromDatesWhereBothHavePoints) {
    const LocaleSettings finnish = {.decimal_separator = L',',
                                    .thousands_separator = L' ',
                                    .date_separator = L'.',
                                    .time_separator = L'.',
                                    .evening_designator = L" ip.",
                                    .date_order = DateOrder::kDayMonthYear};
    enum Kind { kDate, kTime, kNeither };
    const std::pair<const wchar_t*, Kind> cases[] = {
        {L"9.30", kTime},      {L"14.04.00", kDate}, {L"9.30 ip.", kTime},   {L"10.11.12", kDate},
        {L"31.12.00", kDate},  {L"9.5.00", kDate},   {L"24.12.2026", kDate}, {L"1.2.2000", kDate},
        {L"24.12.", kNeither}, {L"1.", kNeither},    {L"9.5", kNeither},     {L"1.000", kNeither},
        {L"1234.5", kNeither},
    };
    for (const auto& [text, kind] : cases) {
        // The date is tried first, so a text that fits both counts as a date.
        const Kind found = ParseDate(text, finnish) ? kDate : MayBeTime(text, finnish) ? kTime : kNeither;
        EXPECT_EQ(found, kind) << text;
        // None of them may be a number either, not even 1.000: here blanks part the thousands, and
        // the point belongs to dates and times.
        EXPECT_EQ(GetNumberForm(text, finnish), NumberForm::kNone) << text;
    }
}

TEST(StringFormats, GoThroughTheHostAndParseBack) {
    const VDate date({5, 3, 1850});
    const VLong full_date(7);
    EXPECT_EQ(TextOf(date, &full_date).GetDate(), date.GetDate());
    EXPECT_EQ(TextOf(date).GetDate(), date.GetDate());
    const VLong full_time(1);
    // Minus 25 hours, 1 minute and 1 second: 25 * 3600 + 61 = 90061. Neither the sign nor the
    // hours beyond a day may get lost.
    EXPECT_EQ(TextOf(VHour(-90061), &full_time).GetHour(), -90061);

    const VText money = L"#,##0.00 €";
    EXPECT_EQ(TextOf(VReal(1234.5), &money).View(), L"1,234.50 €");
    const VText answers = L"oui;non";
    EXPECT_EQ(TextOf(VBoolean(false), &answers).View(), L"non");

    VText stamp = L"at ";
    stamp.AppendHour(VHour(3720), 2);
    EXPECT_EQ(stamp.View(), L"at 01:02");
}

}  // namespace
}  // namespace oldpack
