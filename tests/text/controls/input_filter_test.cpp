/*
 * Checks the input filters, first on their own and then inside an edit field. AcceptedAt offers a
 * filter one fixed set of characters at one place, and the tables compare what comes back for
 * filters chosen by number, for a character range and for patterns. The last test types into a
 * field that holds a template and follows its text and its focus answers.
 */
#include <gtest/gtest.h>

#include "support/test_window.h"
#include "text/controls/composite_input_filter.h"
#include "text/controls/natif_edit_frame.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

std::wstring AcceptedAt(const VInputFilter& filter, int32_t place) {
    std::wstring accepted;
    for (wchar_t character : std::wstring_view(L"5-,.pbxG")) {
        // The character is added after the call because a filter may rewrite it: ~A turns the p, b
        // and x offered here into PBX. Results keep the order of the offered characters, not that
        // of the pattern.
        if (filter.IsCharAccepted(character, place)) accepted += character;
    }
    return accepted;
}

TEST(InputFilterTest, NumberFiltersLookAtTheCharacterAndItsPlace) {
    const struct {
        int16_t kind;
        const wchar_t* first;
        const wchar_t* later;
    } cases[] = {
        {-1, L"5-", L"5,"}, {-2, L"5", L"5,"}, {-3, L"5-", L"5,."}, {-4, L"5", L"5,."}, {-5, L"5", L"5,p"}};
    for (const auto& [kind, first, later] : cases) {
        const auto filter = MakeInputFilter(static_cast<InputFilterKind>(kind));
        EXPECT_EQ(AcceptedAt(*filter, 0), first) << kind;
        EXPECT_EQ(AcceptedAt(*filter, 1), later) << kind;
    }
    EXPECT_EQ(MakeInputFilter(static_cast<InputFilterKind>(-6)), nullptr);
    // The range goes by character code and includes both ends: - is 0x2D and 5 is 0x35, so the
    // comma at 0x2C falls just outside.
    EXPECT_EQ(AcceptedAt(VRangeInputFilter(L'-', L'5'), 0), L"5-.");
}

TEST(InputFilterTest, PatternsGiveTemplatesAndClasses) {
    // A place is a position in the template, fixed characters included: in #@& place 1 is the @,
    // which takes no typing.
    const struct {
        const wchar_t* pattern;
        const wchar_t* shown;
        const wchar_t* accepted_at_1;
    } cases[] = {
        {L"(#) ##-#", L"(_) __-_", L"5-,.pbxG"},
        {L"!*&9##", L"**", L"5"},
        {L"&\"a-f;x\"###", L"___", L"bx"},
        {L"&\"-.x-", L"", L"-.x"},
        {L"&9", L"", L"5"},
        {L"&9#~A#!", L"__", L"PBXG"},
        {L"~a#&A#", L"__", L"G"},
        {L"~\"a-f\"", L"", L"B"},
        {L"#@&", L"_@", L""},
        {L"&\"\"##", L"__", L""},
    };
    for (const auto& [pattern, shown, accepted] : cases) {
        const VCompositeInputFilter filter(pattern);
        EXPECT_EQ(filter.GetTemplate(), shown) << pattern;
        EXPECT_EQ(AcceptedAt(filter, 1), accepted) << pattern;
    }
    const VCompositeInputFilter phone(L"&9(##) ##");
    // A refused character still uses up its slot: 1 fills the first, x leaves the second as a
    // placeholder, and 3 goes to the third, behind the fixed ") ".
    EXPECT_EQ(phone.FormatText(L"1x3"), L"(1_) 3_");
    EXPECT_EQ(phone.ExtractText(L"(12) 34"), L"1234");
}

TEST(InputFilterTest, EditingATemplateKeepsItsFixedCharacters) {
    const TestWindow window(200, 40);
    auto& field = window.Area().MakeSubFrame<VNatifEditFrame>(VRect(0, 0, 200, 20));
    field.SetInputFilter(std::make_shared<VCompositeInputFilter>(L"!*&9(##)-#!"));
    field.SetText(L"(**)-*");
    field.GainFocus();
    const auto press = [&](wchar_t character, KeyCode code = key::kNone) {
        VKeySwitch key(character, code);
        return field.KeyDown(key);
    };

    EXPECT_EQ(press(0, key::kHome), KeyResult::kHandled);
    EXPECT_EQ(press(0, key::kBackspace), KeyResult::kNotHandled);
    press(0, key::kRight);
    EXPECT_EQ(press(0, key::kLeft), KeyResult::kFocusPrevious);
    EXPECT_EQ(press(L'x'), KeyResult::kNotHandled);
    press(L'1');
    press(L'2');
    EXPECT_EQ(press(L'3'), KeyResult::kFocusNext);
    EXPECT_EQ(field.GetText(), L"(12)-3");

    // Erasing puts the placeholder back instead of closing the gap. The two keys together clear
    // the selected 2 and then the 3 beyond ")-", and the text keeps its length of six.
    field.SetSelection(2, 3);
    press(0, key::kBackspace);
    press(0, key::kDelete);
    EXPECT_EQ(field.GetText(), L"(1*)-*");
}

}  // namespace
}  // namespace oldpack
