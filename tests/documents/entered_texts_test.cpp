/*
 * Enters each text of a table into cell A1 in five ways, under the settings of four countries, and
 * checks that the way makes no difference to what the cell then holds. ValueIn turns the content
 * of the cell into a string whose form tells its kind, and the test compares that with the table's
 * value for the country. The locale belongs to the shared system object, so it is set before the
 * texts are entered and read anew when the test ends.
 */
#include <charconv>
#include <functional>

#include "core/scope_exit.h"
#include "host/system/system.h"
#include "model/cells/cell_value.h"
#include "model/sheet_value.h"
#include "sheet/editing/paste_text.h"
#include "sheet/input/input_fixture.h"
#include "support/exchanged_data.h"
#include "support/legacy_sample.h"
#include "values/date.h"
#include "values/hour.h"

namespace {

constexpr size_t kCountryCount = 4;
// The values of a Reading follow this order, as a country is known by its index alone.
constexpr std::array<LCID, kCountryCount> kCountries = {
    MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_US), MAKELANGID(LANG_GERMAN, SUBLANG_GERMAN),
    MAKELANGID(LANG_GERMAN, SUBLANG_GERMAN_SWISS), MAKELANGID(LANG_FRENCH, SUBLANG_FRENCH)};
// Stands for a text that stays as it was entered. The test then expects the entered text itself,
// so the table need not repeat it.
constexpr const char* kText = nullptr;

struct Reading {
    const wchar_t* text;
    std::array<const char*, kCountryCount> values;

    consteval Reading(const wchar_t* entered, const char* everywhere)
        : text(entered), values{everywhere, everywhere, everywhere, everywhere} {}
    // For readings that depend on the country: L"1,250" is 1250 in the first, 1.25 in the second
    // and fourth, where the comma is the decimal mark, and a text in the third.
    consteval Reading(const wchar_t* entered, std::array<const char*, kCountryCount> by_country)
        : text(entered), values(by_country) {}
};

// What would lose digits or meaning as a number stays a text. 1E400 exceeds a double, and
// 340123450000000018 has no exact one, while 4111111111111111 is below 2^53 and does. A point can
// also part a date: 1.012.024 is a grouped number in the second country and the first of December
// 2024 in the third.
constexpr Reading kReadings[] = {
    // Amounts as banks, shops and other countries write them.
    {L"500.-", kText},
    {L"500.--", kText},
    {L"125.00-", kText},
    {L"12.50+", kText},
    {L"(12.50)", kText},
    {L"- 125.00", kText},
    {L"\u2013250.00", kText},
    {L"   12.50", kText},
    {L"50%", kText},
    {L"12.50 \u20AC", kText},
    {L"1'250.50", kText},
    {L"1\u2019250.50", {kText, kText, "1250.5", kText}},
    {L"1,250.50", {"1250.5", kText, kText, kText}},
    {L"1.250,50", {kText, "1250.5", kText, kText}},
    {L"1 250,50", {kText, "1250.5", kText, "1250.5"}},
    {L"1,250", {"1250", "1.25", kText, "1.25"}},
    {L"1.250", {"1.25", "1250", "1.25", kText}},
    {L"12,50", {kText, "12.5", kText, "12.5"}},
    {L"12.50", {"12.5", kText, "12.5", kText}},
    {L"12.50 ", {"12.5", kText, "12.5", kText}},
    {L"0,075", {kText, "0.075", kText, "0.075"}},
    {L"0.125", {"0.125", kText, "0.125", kText}},
    {L"12,34,567", {"1234567", kText, kText, kText}},
    {L"1 250", "1250"},
    {L"1\u00A0250", "1250"},
    {L"-3", "-3"},
    {L"+5", "5"},
    {L".5", {"0.5", kText, "0.5", kText}},
    {L"5.", {"5", kText, "5", kText}},
    {L",5", {kText, "0.5", kText, "0.5"}},
    // Digits that may be no amount.
    {L"007", "7"},
    {L"12E4", "120000"},
    {L"1E400", kText},
    {L"1.5E2", {"150", kText, "150", kText}},
    {L"1.234E-02", {"0.01234", kText, "0.01234", kText}},
    {L"1 250e3", "1250000"},
    {L"4111111111111111", "4111111111111111"},
    {L"340123450000000018", kText},
    {L"030 1234", kText},
    {L"+49 30 123456", kText},
    {L"+376 712 345", kText},
    {L"+1 234", "1234"},
    {L"1/2", kText},
    // Dates, times and booleans.
    {L"12/31/2026", {"2026-12-31", kText, kText, kText}},
    {L"31/12/2026", {kText, kText, kText, "2026-12-31"}},
    {L"31.12.2026", {kText, "2026-12-31", "2026-12-31", kText}},
    {L"5. 3. 2024", {kText, "2024-3-5", "2024-3-5", kText}},
    {L"2026-12-31", kText},
    {L"1/2/300", {"300-1-2", kText, kText, "300-2-1"}},
    {L"1.012.024", {kText, "1012024", "2024-12-1", kText}},
    {L"24.12.", kText},
    {L"09.30", {"9.3", kText, "9.3", kText}},
    {L"9:05", "9:5:0"},
    {L"24:30", "24:30:0"},
    {L"-1:30", "-1:30:0"},
    {L"+1:30", kText},
    {L"10:75", kText},
    {L"12/31/2026 9:05", kText},
    {L"true", "true"},
    {L"False", "false"},
    {L"Wahr", kText},
    {L"Oak", kText},
    {L"5 kg", kText},
};

// The marks keep the kinds apart: 2024-3-5 is a date, 9:5:0 a time and 1250 a number, while the
// text 1250 gives "a text: 1250". Parts are not padded with zeros, so the table must not pad them
// either.
std::string ValueIn(tsTessera& sheet, tsCellPosition cell) {
    const tsHeldValue::View value = ConstantIn(sheet.GetContent(cell));
    const auto join = [](char mark, int first, int second, int third) {
        return std::to_string(first) + mark + std::to_string(second) + mark + std::to_string(third);
    };
    // A cell without a constant counts as empty and gives "nothing", which no reading expects, so
    // an entry that got lost fails the test.
    switch (value ? value->GetKind() : ValueKind::kEmpty) {
        case ValueKind::kReal: {
            // The shortest form that reads back as the same double takes at most 24 characters. No
            // zero ends it, hence the string is made from both pointers.
            char digits[32];
            return {digits, std::to_chars(digits, std::end(digits), value->GetReal()).ptr};
        }
        case ValueKind::kDate: {
            const DateRecord date = GetDateOf(*value);
            return join('-', date.year, date.month, date.day);
        }
        case ValueKind::kHour: {
            const int32_t seconds = GetTimeOf(*value);
            const int32_t minutes = std::abs(seconds) / kSecondsPerMinute;
            // The sign is put in front once and the parts come from the absolute value. -1:30 is
            // -5400 seconds, thus 90 minutes and "-1:30:0"; dividing the signed number would put a
            // minus before the minutes too. Hours are not cut at a day, so 24:30 stays 24:30:0.
            return (seconds < 0 ? "-" : "") + join(':', minutes / kMinutesPerHour, minutes % kMinutesPerHour,
                                                   std::abs(seconds) % kSecondsPerMinute);
        }
        case ValueKind::kBoolean: return value->GetBoolean() ? "true" : "false";
        case ValueKind::kString: return "a text: " + sheet.GetCellText(cell).ToBytes(CharSet::kUtf8);
        default: return "nothing";
    }
}

}  // namespace

using EnteredTexts = InputTest;

TEST_F(EnteredTexts, AreReadAlikeWhereverTheyComeFrom) {
    // Runs also when the test is left early, so that the last country does not stay in force for
    // the tests that follow.
    const ScopeExit back([] { gSystem->ReadLocaleSettings(); });
    const std::pair<const char*, std::function<void(const VText&)>> ways[] = {
        {"typed", [&](const VText& text) { Type(text.View()), Press(key::kEnter); }},
        {"pasted", [&](const VText& text) { PasteText(sheet_, text.View()); }},
        {"stored by a program", [&](const VText& text) { Put(L"A1", text.View()); }},
        {"read from a text file",
         [&](const VText& text) { Import(sheet_, FourCC("TEXT"), text.ToBytes(CharSet::kAnsi)); }},
        {"read from an older document",
         [&](const VText& text) {
             Import(sheet_, document_kind::kLegacy,
                    LegacySample(15, ByteOrder::kBigEndian, text.ToBytes(CharSet::kMac)));
             // The sample holds the text in its last cell, but the test looks at A1. The content
             // has been read by then, so copying it does not interpret the text again.
             sheet_.SetCell(At(L"A1"), sheet_.GetContent(At(L"IV8190"))->Clone());
         }},
    };
    for (size_t country = 0; country < kCountryCount; ++country) {
        gSystem->ReadLocaleSettings(kCountries[country]);
        for (const auto& [way, enter] : ways) {
            for (const Reading& reading : kReadings) {
                // A new document for each text keeps what an earlier entry left in the cell from
                // affecting the next. A1 is selected afterwards because typing goes to the current
                // cell.
                StartNewDocument(sheet_);
                Select(L"A1");
                const VText text(reading.text);
                enter(text);
                const char* const value = reading.values[country];
                EXPECT_EQ(ValueIn(sheet_, At(L"A1")),
                          value ? value : "a text: " + text.ToBytes(CharSet::kUtf8))
                    << way << " in country " << country;
            }
        }
    }
}
