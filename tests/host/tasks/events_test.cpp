/*
 * Checks how events are queued, picked out by mask and handled, and how Windows messages become
 * event records. The queue tests number events by place, so a string of digits shows which ones
 * came out and in what order. The native tests build their messages by hand and share a fixture
 * that writes the thread's keyboard state and clears it after each test.
 */
#include <gtest/gtest.h>

#include "core/framework.h"
#include "host/engine/engine.h"
#include "host/tasks/event_queue.h"
#include "host/tasks/native_event.h"
#include "support/test_host.h"

namespace {

constexpr EventMask kKeyDownMask = 1 << static_cast<int>(EventCode::kKeyDown);

/// Each event's message is its place, from 1.
void Fill(VOrbisEventQueue& queue, std::initializer_list<int> codes) {
    for (int code : codes) {
        queue.Append(MakeRef<VOrbisEvent>(EventRecord{static_cast<EventCode>(code), queue.Count() + 1}));
    }
}

std::string Drain(VOrbisEventQueue& queue) {
    std::string places;
    while (const auto event = queue.PopFront()) places += std::to_string(event->Record().message);
    return places;
}

TEST(EventQueue, AWalkRemovesTheMatchingEventsAndKeepsTheOrder) {
    VOrbisEventQueue queue;
    Fill(queue, {3, 0, 3, 3, 5, 3});
    // Appending null adds nothing: with 2 and 5 left over, the event filled in below is numbered
    // 3, not 4.
    queue.Append(nullptr);
    std::string removed;
    VOrbisEventIterator walk(&queue, kKeyDownMask);
    // Places 3 and 4 both match and stand side by side, so a walk that stepped too far after a
    // removal would miss 4.
    for (; walk.Current(); walk.Next()) removed += std::to_string(walk.RemoveCurrent()->Record().message);
    EXPECT_EQ(removed, "1346");

    Fill(queue, {3});
    // A walk that has come to its end does not find an event appended afterwards, though its code
    // matches the mask.
    EXPECT_EQ(walk.Next().Current(), nullptr);
    EXPECT_EQ(Drain(queue), "253");
}

TEST(OrbisEvent, MasksSelectCodes) {
    EXPECT_TRUE(VOrbisEvent::MatchesMask(EventCode::kHighLevel, 0x0400));
    EXPECT_FALSE(VOrbisEvent::MatchesMask(EventCode::kHighLevel, 0x0080));
    EXPECT_TRUE(VOrbisEvent::MatchesMask(EventCode::kMouseWheel, kEveryEvent));
    EXPECT_FALSE(VOrbisEvent::MatchesMask(EventCode::kMouseWheel, 0x7FFF));
}

TEST(OrbisEvent, IsHandledOnce) {
    VOrbisEvent event;
    // The result tells whether the event was handled before this call, so the first call gives
    // false and the second true.
    EXPECT_FALSE(event.HandleOnce());
    EXPECT_TRUE(event.HandleOnce());
    // A copy takes the next serial number for itself, so no other event may be made between the
    // two.
    EXPECT_EQ(VOrbisEvent(event).SerialNumber(), event.SerialNumber() + 1);
}

class NativeEvents : public testing::Test {
protected:
    static void Hold(std::initializer_list<int> keys) {
        // The whole table is replaced, so keys held by the case before come up. The high bit,
        // 0x80, marks a key as down.
        BYTE state[256] = {};
        for (int key : keys) state[key] = 0x80;
        ::SetKeyboardState(state);
    }

    static MSG Message(UINT message, WPARAM word, LPARAM data = 0) {
        return {nullptr, message, word, data, 0, {}};
    }

    void TearDown() override { Hold({}); }
};

TEST_F(NativeEvents, KeysBecomeKeyCodesAndCharacters) {
    constexpr LPARAM kExtended = 1 << 24;
    const struct {
        std::initializer_list<int> held;
        WPARAM virtual_key;
        MSG following;
        // The low byte is the character and the byte above it the key code. Ctrl+C arrives as
        // character 3 but gives 0x0843, which ends in 0x43, 'C'.
        int64_t message;
        uint16_t modifiers;
    } cases[] = {
        {{}, 'A', Message(WM_CHAR, L'a'), 0x0061, 0},
        {{}, VK_RETURN, Message(WM_CHAR, 13), 0x240D, 0},
        {{}, VK_RETURN, Message(WM_CHAR, 13, kExtended), 0x4C03, 0},
        {{VK_CONTROL}, VK_RETURN, Message(WM_CHAR, 10), 0x240D, kEventCommandKey},
        {{}, VK_DECIMAL, Message(WM_CHAR, L'.'), 0x412E, 0},
        {{VK_CONTROL}, 'C', Message(WM_CHAR, 3), 0x0843, kEventCommandKey},
        {{VK_CONTROL, VK_MENU}, 'Q', Message(WM_CHAR, L'@'), 0x0C40, kEventOptionKey},
        {{}, VK_OEM_1, Message(WM_CHAR, L'\u00E9'), 0x7F8E, kEventOptionKey},
        {{VK_SHIFT}, VK_LEFT, Message(WM_KEYDOWN, VK_LEFT), 0x7B1C, kEventShiftKey},
        {{}, VK_F2, Message(WM_KEYDOWN, VK_F2), 0x7810, 0},
    };
    for (const auto& key : cases) {
        SCOPED_TRACE(key.virtual_key);
        Hold(key.held);
        const EventRecord record =
            VNativeEvent::TranslateNativeMessage(Message(WM_KEYDOWN, key.virtual_key), key.following);
        EXPECT_EQ(record.what, EventCode::kKeyDown);
        EXPECT_EQ(int64_t{record.message}, key.message);
        EXPECT_EQ(record.modifiers, key.modifiers) << key.message;
    }
}

TEST_F(NativeEvents, ARepeatedKeyKeepsItsMessagesAndItsCharacter) {
    // Bit 30 of a key message's data tells that the key was down already, which makes the event an
    // auto-key.
    constexpr LPARAM kWasDown = 1 << 30;
    const VNativeEvent event(Message(WM_KEYDOWN, 'A', kWasDown), Message(WM_CHAR, L'\u4E16'), true);
    EXPECT_EQ(event.Record().what, EventCode::kAutoKey);
    EXPECT_EQ(event.Character(), L'\u4E16');
    EXPECT_TRUE(event.IsKeyboardEvent());
    EXPECT_EQ(event.GetKeyDownMessage().wParam, WPARAM{'A'});
    EXPECT_EQ(event.GetCharMessage().message, UINT{WM_CHAR});
    EXPECT_EQ(event.GetKeyUpMessage().message, 0u);
}

TEST_F(NativeEvents, TheRightButtonCanBeAskedForAlone) {
    const std::pair<UINT, MSG (VNativeEvent::*)() const> cases[] = {
        {WM_RBUTTONDOWN, &VNativeEvent::GetRightMouseDownMessage},
        {WM_RBUTTONUP, &VNativeEvent::GetRightMouseUpMessage},
        {WM_RBUTTONDBLCLK, &VNativeEvent::GetRightDoubleClickMessage}};
    for (const auto& [message, get] : cases) {
        SCOPED_TRACE(message);
        constexpr UINT kLeftInsteadOfRight = WM_RBUTTONDOWN - WM_LBUTTONDOWN;
        EXPECT_EQ((VNativeEvent(Message(message, 0), {}, false).*get)().message, message);
        // Taking 3 away turns a right-button message into its left counterpart, such as 0x0204
        // into 0x0201, for which the getter has nothing to give.
        EXPECT_EQ((VNativeEvent(Message(message - kLeftInsteadOfRight, 0), {}, false).*get)().message, 0u);
    }
}

TEST_F(NativeEvents, TheHostLendsOneByItsNumber) {
    const MSG typed = Message(WM_KEYDOWN, 'A');
    const WideServiceSpy lends(Service::kGetNativeEventFor, [&](auto& record) {
        record.pointer = const_cast<MSG*>(&typed);
        record.third_pointer = &record;
    });
    const WideServiceSpy takes_back(Service::kReleaseNativeEvent);
    const NativeEventLoan loan = gEngine->GetCurrentNativeEventFor(3);
    EXPECT_EQ(int32_t{lends.Calls().at(0).main.long_value}, 3);
    EXPECT_EQ(loan.event->GetNativeMessages().native.wParam, WPARAM{'A'});
    gEngine->ReleaseCurrentNativeEvent(loan);
    EXPECT_EQ(takes_back.Calls().at(0).pointer, loan.word);
}

TEST_F(NativeEvents, OnlyTheLeftButtonComesUp) {
    // Letting go of the right button is reported as a press with Control added, not as a release.
    const std::tuple<UINT, EventCode, uint16_t> cases[] = {
        {WM_LBUTTONDBLCLK, EventCode::kMouseDown, kEventShiftKey},
        {WM_LBUTTONUP, EventCode::kMouseUp, kEventShiftKey},
        {WM_RBUTTONUP, EventCode::kMouseDown, kEventShiftKey | kEventControlKey},
        {WM_MOUSEMOVE, EventCode::kNull, 0},
    };
    for (const auto& [message, code, modifiers] : cases) {
        SCOPED_TRACE(message);
        // Shift comes from the message's own flags, as no key is held here. The low word must keep
        // its sign, or -5 would turn into 65531.
        const EventRecord record =
            VNativeEvent::TranslateNativeMessage(Message(message, MK_SHIFT, MAKELPARAM(-5, 7)), {});
        EXPECT_EQ(record.what, code);
        EXPECT_EQ(record.modifiers, modifiers);
        EXPECT_EQ(record.where.h, code == EventCode::kNull ? 0 : -5);
    }
}

}  // namespace
