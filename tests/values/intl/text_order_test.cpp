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

TEST(TextOrder, IsTransitiveAmongTextsThatShareOne) {
    std::vector<wchar_t> by_code;
    std::vector<wchar_t> by_letter;
    for (const wchar_t unit : SomeCharacters()) {
        const TextOrders orders = TextOrders::Of({&unit, 1});
        if (orders.by_code) by_code.push_back(unit);
        if (orders.by_letter) by_letter.push_back(unit);
    }
    EXPECT_TRUE(AreInOneOrder(by_code));
    EXPECT_TRUE(AreInOneOrder(by_letter));
    EXPECT_FALSE(AreInOneOrder({L'_', L'\u00E9', L'F'}));

    EXPECT_TRUE(TextOrders::Of(L"Stra\u00DFe 5, P\u0159\u00EDbram").by_letter);
    EXPECT_TRUE(TextOrders::Of(L"item_5").by_code);
    EXPECT_FALSE(TextOrders::Of(L"\u00E9tage_5").Any());
    EXPECT_FALSE((TextOrders::Of(L"\u00E9tage") & TextOrders::Of(L"item_5")).Any());
}

}  // namespace
}  // namespace oldpack
