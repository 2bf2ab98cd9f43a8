/*
 * Checks how raw key and mouse input turns into the key codes, characters, modifiers and wheel
 * steps that views work with. Virtual keys take two roads that have to meet, packed event messages
 * are unpacked by way of Pressed, and shortcuts compiled from resource text are looked up with
 * such events. Each test builds its own input, so no state is shared between them.
 */
#include <gtest/gtest.h>

#include "host/tasks/native_event.h"
#include "support/test_resources.h"
#include "views/commands/shortcut.h"
#include "views/input/click.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

VKeySwitch Pressed(int64_t message, uint16_t modifiers = 0) {
    return {EventRecord{.what = EventCode::kKeyDown, .message = message, .modifiers = modifiers}, false};
}

TEST(KeyCodesTest, BothRoadsFromAVirtualKeyGiveTheSameCode) {
    std::vector<UINT> keys = {VK_BACK, VK_TAB,   VK_RETURN, VK_ESCAPE,  VK_SPACE,    VK_DELETE,  VK_HELP,
                              VK_ADD,  VK_PAUSE, VK_DIVIDE, VK_DECIMAL, VK_SUBTRACT, VK_MULTIPLY};
    // Both ends of a run are included, so the loop below has to compare with <=.
    const std::pair<UINT, UINT> runs[] = {
        {VK_PRIOR, VK_DOWN}, {'0', '9'}, {'A', 'Z'}, {VK_NUMPAD0, VK_NUMPAD9}, {VK_F1, VK_F12}};
    for (const auto& [first, last] : runs) {
        for (UINT key = first; key <= last; ++key) keys.push_back(key);
    }
    for (const UINT key : keys) {
        uint16_t modifiers = 0;
        const uint8_t event_key = VNativeEvent::ConvertKeyChar(key, 0, modifiers).key_code;
        // Two kNone codes would compare equal on the next line, so the key must first prove to be
        // known.
        EXPECT_NE(TranslateVirtualKey(key), key::kNone) << key;
        EXPECT_EQ(MacVirtualKeyToHostKey(event_key), TranslateVirtualKey(key)) << key;
    }
    for (const UINT unknown : {VK_MENU, VK_CAPITAL, VK_F13})
        EXPECT_EQ(TranslateVirtualKey(unknown), key::kNone);
    EXPECT_EQ(MacVirtualKeyToHostKey(0x80 + 53), key::kEscape);
    EXPECT_EQ(MacVirtualKeyToKey(76), NamedKey::kEnter);
    EXPECT_EQ(MacCharToKey(29), NamedKey::kRight);
}

TEST(KeySwitchTest, EventGivesCharacterKeyAndModifiers) {
    // The low byte, 0x8E, is é in Mac Roman, and the byte above it, 0x0E, is the code of the E
    // key.
    const VKeySwitch accented = Pressed(0x0E8E, kEventShiftKey);
    EXPECT_EQ(accented.GetCharacter(), L'\u00E9');
    EXPECT_EQ(accented.GetKey(), 'E');
    EXPECT_EQ(accented.GetModifiers(), KeyModifiers{.shift = true});
    EXPECT_EQ(VKeySwitch(L'\u00E9', 'E').GetCharCode(), 0x8E);

    // Character 0x7F from key 0x33 counts as Control+Backspace: it gives no character and reports
    // Control, though no modifier bit is set.
    const VKeySwitch control_backspace = Pressed(0x337F);
    EXPECT_EQ(control_backspace.GetCharacter(), 0);
    EXPECT_EQ(control_backspace.GetKey(), key::kBackspace);
    EXPECT_TRUE(control_backspace.IsControlKeyDown());
}

TEST(ShortcutTest, CompiledShortcutsNeedExactlyTheirModifiers) {
    TestResources resources(R"(resource 'XKEY' 1 {
        key 4 "C" with=control
        key 9 "C" with=control|alt|shift
        key 6 delete
        key 8 f12 with=shift
        key 10 130
    })");
    const VShortcutList list = LoadShortcutList(resources, 1);
    // Command 4 asks for control, which the event carries as kEventCommandKey. Without it, or with
    // Shift added, the lookup finds nothing.
    EXPECT_EQ(list.FindByKey(Pressed(0x0863)), nullptr);
    EXPECT_EQ(list.FindByKey(Pressed(0x0863, kEventCommandKey | kEventShiftKey)), nullptr);
    EXPECT_EQ(list.FindByKey(Pressed(0x0863, kEventCommandKey)), list.FindByCommand(4));
    EXPECT_TRUE(VKeySwitch(0, 'C').Matches(Pressed(0x0863, kEventCommandKey)))
        << "a plain pattern ignores them";

    const std::pair<CommandID, const wchar_t*> texts[] = {
        {9, L"Ctrl+Alt+Shift+C"}, {6, L"Del"}, {8, L"Shift+F12"}, {10, L"2"}};
    for (const auto& [command, text] : texts) EXPECT_EQ(list.FindByCommand(command)->GetText(), text);

    // The 13 bytes kept are 2 in front, one whole entry of 6, and 5 of the next, which is dropped
    // as incomplete.
    resources.Truncate(FourCC("XKEY"), 1, 2 + 6 + 5);
    EXPECT_EQ(LoadShortcutList(resources, 1).Count(), 1u);
    EXPECT_EQ(LoadShortcutList(resources, 2).Count(), 0u);
}

TEST(MenuTextTest, PercentPrefixGoesWithItsMarker) {
    EXPECT_EQ(RemovePercentPrefix(L"%xTitle"), L"Title");
    // Text in front of the percent sign goes too, but a sign with no marker after it stays.
    EXPECT_EQ(RemovePercentPrefix(L"a%bc"), L"c");
    EXPECT_EQ(RemovePercentPrefix(L"100%"), L"100%");
}

TEST(ClickTest, EventRecordGivesWheelButtonAndKeys) {
    // The low 16 bits hold the delta: 0x1FFFE leaves 0xFFFE, which is -2 when signed.
    const VClic wheel(EventRecord{.what = EventCode::kMouseWheel, .message = 0x1FFFE}, mac::GetDefaultPort());
    EXPECT_EQ(wheel.GetWheelDelta(), -2);

    // The point is {vertical, horizontal}, so {3, 4} comes out as x = 4 and y = 3.
    const EventRecord press = {EventCode::kMouseDown, 0, 77, {3, 4}, kEventControlKey | kEventCommandKey};
    const VClic click(press, mac::GetDefaultPort(), true);
    EXPECT_TRUE(click.IsMouseDown() && click.IsContextClick() && click.IsDoubleClick());
    EXPECT_EQ(click.GetModifiers(), KeyModifiers{.control = true});
    EXPECT_EQ(std::tie(click.x, click.y), std::tuple(4, 3));
}

}  // namespace
}  // namespace oldpack
