/*
 * Tests how popup menu choices turn into colors and font sizes and back, and how references to an
 * element of a name are split and joined. Choices count from 1, and the last item of a menu asks
 * the user for a value.
 */
#include "dialogs/popup_choices.h"

#include "core/scope_exit.h"
#include "devhost/services/alerts.h"
#include "sheet/links/sources/element_reference.h"
#include "support/test_host.h"

namespace {

TEST(PopupChoices, ColorsMapBothWays) {
    const uint32_t colors[] = {0x000000, 0xFF0000, 0x00FF00, 0xFFFF00,
                               0x0000FF, 0xFF0FFF, 0x00FFFF, 0xFFFFFF};
    for (int16_t choice = 1; choice <= 8; ++choice) {
        SCOPED_TRACE(choice);
        uint32_t color = 1, background = 1;
        // The background menu has one more item at its top, so color choice 3 is background choice
        // 4.
        EXPECT_TRUE(ColorFromPopupChoice(choice, color) && BackColorFromPopupChoice(choice + 1, background));
        EXPECT_EQ(color, colors[choice - 1]);
        EXPECT_EQ(background, color);
        EXPECT_EQ(PopupChoiceFromColor(color), choice);
        EXPECT_EQ(PopupChoiceFromBackColor(color), choice + 1);
    }
    // This value is no listed color, so the color menu answers with 9, the item that asks; the
    // background menu has it as its item 1.
    EXPECT_EQ(PopupChoiceFromColor(0xDFFFFFFF), 9);
    EXPECT_EQ(PopupChoiceFromBackColor(0xDFFFFFFF), 1);
    EXPECT_EQ(PopupChoiceFromBackColor(0x123456), 10);
    EXPECT_EQ(PopupChoiceFromBackColor(0xFFFFFFFF), 0);
}

TEST(PopupChoices, TheLastItemAsksTheUser) {
    devhost::User& user = TestHost().Get<devhost::Alerts>().GetUser();
    uint32_t color = 5;
    int32_t size = 11;
    // The user gives no answer yet, so both calls fail and must leave the values alone.
    EXPECT_FALSE(BackColorFromPopupChoice(10, color));
    EXPECT_FALSE(FontSizeFromPopupChoice(8, size));
    EXPECT_EQ(color, 5u);
    // Size 11 is not in the menu, so it belongs to the item that asks.
    EXPECT_EQ(PopupChoiceFromFontSize(size), 8);

    // The host outlives this test, so the answers must be removed again.
    const oldpack::ScopeExit leave([&] { user = {}; });
    user.choose_color = [](uint32_t offered) { return offered + 1; };
    user.request = [](const std::wstring&, const std::wstring&) { return L"200"; };
    EXPECT_TRUE(ColorFromPopupChoice(9, color) && FontSizeFromPopupChoice(8, size));
    // The user is offered the current color, 5, and returns 6. The size of 200 is cut to 127.
    EXPECT_EQ(color, 6u);
    EXPECT_EQ(size, 127);

    for (const wchar_t* no_size : {L"", L"0", L"large"}) {
        user.request = [&](const std::wstring&, const std::wstring&) { return no_size; };
        EXPECT_FALSE(FontSizeFromPopupChoice(8, size)) << "text of size 0 would vanish";
        EXPECT_EQ(size, 127);
    }
}

TEST(ElementReference, SplitsAndJoins) {
    // Without a brace the number is -1, and a missing closing brace does no harm.
    const std::tuple<const wchar_t*, const wchar_t*, int32_t> cases[] = {
        {L"Prices{12}", L"Prices", 12}, {L"Prices", L"Prices", -1}, {L"A{3", L"A", 3}};
    for (const auto& [text, name, number] : cases) {
        SCOPED_TRACE(text);
        int32_t element = -1;
        EXPECT_EQ(SplitElementReference(text, element), name);
        EXPECT_EQ(element, number);
    }
    // A number that is already there is replaced, not followed by a second one.
    EXPECT_EQ(JoinElementReference(L"Prices{2}", 7), L"Prices{7}");
}

}  // namespace
