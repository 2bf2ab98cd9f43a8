#include "values/intl/text_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

/// Western, Greek and Cyrillic characters, signs of all kinds and a few that take two columns.
std::vector<wchar_t> SomeCharacters() {
    std::vector<wchar_t> characters;
    const std::pair<wchar_t, wchar_t> blocks[] = {
        {0x01, 0x24F}, {0x370, 0x4FF}, {0x1EA0, 0x1EF9}, {0x2010, 0x2044}, {0xFF21, 0xFF3A}};
    for (const auto& [first, last] : blocks) {
        for (wchar_t unit = first; unit <= last; ++unit) characters.push_back(unit);
    }
    return characters;
}

int32_t Compare(wchar_t a, wchar_t b) {
    return GetDefaultIntlMgr().CompareChar(a, b, CaseMode::kIgnore);
}

/// Whether all comparisons agree with places along one line.
bool AreInOneOrder(const std::vector<wchar_t>& characters) {
    const auto place = [&](wchar_t unit) {
        return std::ranges::count_if(characters, [&](wchar_t other) { return Compare(other, unit) < 0; });
    };
    std::vector<std::ptrdiff_t> places;
    std::ranges::transform(characters, std::back_inserter(places), place);
    for (size_t a = 0; a < characters.size(); ++a) {
        for (size_t b = 0; b < characters.size(); ++b) {
            if (Compare(characters[a], characters[b]) != CompareOrdered(places[a], places[b])) return false;
        }
    }
    return true;
}

// Where the comparisons run in a circle, a sorted list is not sorted, and a look-up finds the wrong line.
TEST(TextOrder, IsOneForAllCharacters) {
    EXPECT_TRUE(AreInOneOrder(SomeCharacters()));

    const auto precedes = [](const wchar_t* a, const wchar_t* b) {
        return GetDefaultIntlMgr().CompareUnits(a, b, CaseMode::kIgnore) < 0;
    };
    const wchar_t* const sorted[] = {
        L"\u20AC 5",          L"5",           L"\u00C1rbol",   L"Barco",   L"L Or\u00E9al",
        L"L\u2013Or\u00E9al", L"L0",          L"Lanc\u00F4me", L"Lyon",    L"Stra\u00DFe",
        L"strudel",           L"\u00DAltimo", L"Vela",         L"Zapatos", L"_Muster",
        L"\u00BFCu\u00E1nto", L"\u03B1",      L"\u0430"};
    EXPECT_TRUE(std::ranges::is_sorted(sorted, precedes));
}

TEST(TextOrder, KeysAreTheSameForEqualTexts) {
    const std::vector<wchar_t> characters = SomeCharacters();
    for (const wchar_t a : characters) {
        for (const wchar_t b : {L'A', L'\u00E9', L'\u00C9', L'_', L'\uFF21', L'\u03B1'})
            ASSERT_EQ(GetCompareKey({&a, 1}) == GetCompareKey({&b, 1}), Compare(a, b) == 0)
                << int{a} << " " << int{b};
    }
}

}  // namespace
}  // namespace oldpack
