// A person at the dev host's window, with the real keyboard and mouse and the real DLL.

#include "devhost/pasteboards/pasteboards.h"
#include "devhost/window/area_window.h"
#include "support/pointer_driver.h"
#include "system/command_fixture.h"

namespace {

using oldpack::PointerDriver;
using oldpack::VPoint;

// Tests send input and then poll: what was sent is handled only when the window's messages are
// served, so the helpers run a script over and over through Await until it prints the expected
// text. A bare Run is right only after such a wait has shown that the input was dealt with.
class UserInput : public CommandTest {
protected:
    UserInput() {
        host_.Get<devhost::Variables>().Set(L"w",
                                            devhost::Value::Long(static_cast<int32_t>(window_.Reference())));
        host_.Get<devhost::Pasteboards>().UseWindowsClipboard();
        window_.Show();
        // Keystrokes go to whichever window has the focus, so nothing may be sent before this one
        // has it.
        EXPECT_TRUE(Await([&] { return ::GetFocus() == window_.Handle(); }));
        // GetTopWindow gives the child highest in the Z order at this moment. The handle is kept
        // because OnScreen measures from this editor, also after another has come up.
        entry_editor_ = ::GetTopWindow(window_.Handle());
        // Cell() counts on rows of this height. No column width is set here, so kCellSize.cx has
        // to match the width that columns have by themselves.
        Run("SetRowsHeight $w 0 0 " + std::to_string(kCellSize.cy));
        Run("SetAreaOption $w $AskToSave 0");
    }

    /// Serves the window until the condition holds; false when it never does.
    template <typename Condition>
    bool Await(Condition condition) {
        constexpr ULONGLONG kPatience = 5'000;
        // The condition is tested after each pump, so it must bear being called many times. In
        // between, the wait ends after 10 ms or as soon as input arrives.
        for (const ULONGLONG start = ::GetTickCount64(); ::GetTickCount64() - start < kPatience;) {
            window_.Pump();
            if (condition()) return true;
            ::MsgWaitForMultipleObjects(0, nullptr, FALSE, 10, QS_ALLINPUT);
        }
        return false;
    }

    // The script may run many times, so it must not change what it reads. On failure it runs once
    // more, and the message shows the value of that last run.
    testing::AssertionResult Prints(const std::string& script, const std::string& wanted) {
        if (Await([&] { return Run(script) == wanted; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << script << " prints " << Run(script) << ", not " << wanted;
    }

    testing::AssertionResult Shows(int column, int row, const std::string& text) {
        return Prints("print GetCellText $w " + std::to_string(column) + " " + std::to_string(row), text);
    }

    // Successive prints come back joined by a bar, so column 2 and row 4 are compared as "2|4".
    testing::AssertionResult IsAt(int column, int row) {
        return Prints("GetCurrentCell $w $c $r\nprint $c\nprint $r",
                      std::to_string(column) + "|" + std::to_string(row));
    }

    testing::AssertionResult Selects(const std::string& left_top_right_bottom) {
        return Prints("ListSelectedRanges $w $a $b $e $f\nprint $a\nprint $b\nprint $e\nprint $f",
                      left_top_right_bottom);
    }

    /// An editor's window holds the keyboard focus.
    bool IsTyping() const { return ::IsChild(window_.Handle(), ::GetFocus()); }

    // Keys are sent in a burst, ahead of the window, as a fast typist's are.

    static void Press(WORD key, WORD held = 0) {
        // The keys from VK_PRIOR to VK_DELETE, arrows among them, also exist on the numeric
        // keypad. The extended flag marks the separate ones.
        const DWORD extended = key >= VK_PRIOR && key <= VK_DELETE ? KEYEVENTF_EXTENDEDKEY : 0;
        if (held != 0) ::keybd_event(held, 0, 0, 0);
        ::keybd_event(key, 0, extended, 0);
        ::keybd_event(key, 0, extended | KEYEVENTF_KEYUP, 0);
        if (held != 0) ::keybd_event(held, 0, KEYEVENTF_KEYUP, 0);
    }

    // Tab, Return and Escape in the text are sent as key presses too, so a string can hold whole
    // steps: "12\r" fills a cell and leaves it.
    static void Type(std::wstring_view text) {
        for (const wchar_t character : text) {
            const SHORT scan = character < 0x80 ? ::VkKeyScanW(character) : -1;
            if (scan != -1) {
                // The low byte is the virtual key and the high byte the shift state. Whatever that
                // state is, Shift is held, so ASCII characters used in tests must need no other
                // modifier on the keyboard layout.
                Press(LOBYTE(scan), HIBYTE(scan) != 0 ? VK_SHIFT : 0);
                continue;
            }
            // Characters without a key go as UTF-16 units in the scan code field, with virtual key
            // 0, and do not depend on the layout.
            for (const DWORD up : {0, KEYEVENTF_KEYUP}) {
                INPUT input = {.type = INPUT_KEYBOARD, .ki = {0, character, KEYEVENTF_UNICODE | up, 0, 0}};
                ::SendInput(1, &input, sizeof input);
            }
        }
    }

    /// From the area's left edge and the top of the entry bar's editor, below which the sheet begins.
    VPoint OnScreen(POINT point) const {
        POINT corner = {};
        ::ClientToScreen(window_.Handle(), &corner);
        RECT editor = {};
        ::GetWindowRect(entry_editor_, &editor);
        return {corner.x + point.x, editor.top + point.y};
    }

    /// Well inside the cell, whatever the fonts make of the bar and the headers.
    VPoint Cell(int column, int row) const {
        // Odd multiples of half a cell give the centre. Column 2 lies at 60 + 3 * 108 / 2 = 222
        // and row 1 at 43 + 60 / 2 = 73. This holds only while the sheet is not scrolled.
        return OnScreen({kHeaderWidth + (column * 2 - 1) * kCellSize.cx / 2,
                         kHeaderHeight + (row * 2 - 1) * kCellSize.cy / 2});
    }

    /// Two clicks in a row at the same place would be a double click.
    VPoint EntryBar(int x) const { return OnScreen({x, 7}); }

    /// What an editor's window got of the gesture reaches the area when the window is next served.
    void Play(PointerDriver& gesture) {
        window_.Pump();
        gesture.Run();
        ::PostMessageW(window_.Handle(), WM_NULL, 0, 0);
        window_.Pump();
    }

    void Click(VPoint point) { Play(PointerDriver().MoveTo(point).Click()); }
    void Drag(VPoint from, VPoint to) { Play(PointerDriver().MoveTo(from).Press().MoveTo(to).Release()); }

    static constexpr SIZE kCellSize = {108, 60};
    static constexpr int kHeaderWidth = 60;
    // Counted from the top of the entry bar's editor, as OnScreen does, not from the top of the
    // window.
    static constexpr int kHeaderHeight = 43;

    devhost::AreaWindow window_{host_, L"User input", {}, {700, 560}};
    HWND entry_editor_ = nullptr;
};

// The cells run A1, Tab to B1, Return to B2, Return to B3. There Escape drops "gone", and Down
// leads to B4, which is column 2, row 4.
TEST_F(UserInput, TypesNumbersTextsAndFormulas) {
    Type(L"12.5\tCaf\u00E9 \u0141\u00F3d\u017A\r=A1*2\rgone\x1B");
    Press(VK_DOWN);
    ASSERT_TRUE(IsAt(2, 4));
    EXPECT_FALSE(IsTyping());
    EXPECT_EQ(Run("print GetCellReal $w 1 1\nprint GetCellReal $w 2 2"), "12.5|25");
    EXPECT_TRUE(Shows(2, 1, "Caf\u00E9 \u0141\u00F3d\u017A"));
    EXPECT_TRUE(Shows(2, 3, ""));
}

// The first Alt+Q comes before an editor is open, the second while "a" is being edited.
TEST_F(UserInput, AltWithALetterTypesNothing) {
    Press('Q', VK_MENU);
    Type(L"a");
    Press('Q', VK_MENU);
    Type(L"b\r");
    EXPECT_TRUE(Shows(1, 1, "ab"));
}

TEST_F(UserInput, BreaksTheLineWithReturnAndTheChosenKey) {
    int row = 0;
    for (const WORD held : {VK_CONTROL, VK_MENU, VK_SHIFT}) {
        // Option 8 takes 2, 3 and 4 in turn for Ctrl, Alt and Shift. The closing Return moves
        // down, so each case fills its own row.
        Run("SetAreaOption $w 8 " + std::to_string(++row + 1));
        Type(L"a");
        Press(VK_RETURN, held);
        Type(L"b\r");
        EXPECT_TRUE(Shows(1, row, "a\rb"));
    }
}

TEST_F(UserInput, TakesACharacterThatComesWithoutAKey) {
    Type(L"a");
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    constexpr LPARAM kScanCodeOfLeft = 0x14B0001;
    ::SendMessageW(::GetFocus(), WM_KEYDOWN, VK_LEFT, kScanCodeOfLeft);
    ::SendMessageW(::GetFocus(), WM_CHAR, L'\u00E9', 1);
    Type(L"\r");
    EXPECT_TRUE(Shows(1, 1, "\u00E9a"));
}

TEST_F(UserInput, PointsAtCellsInAFormula) {
    Type(L"1\r2\r4\r=");
    // The mouse must find the formula's editor open, or it would select cells instead of adding
    // references.
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    Drag(Cell(1, 1), Cell(1, 2));
    Type(L"*");
    Click(Cell(1, 3));
    // A second reference straight after A3 is joined with a plus sign. The sum is (1 + 2) * 4 plus
    // the empty B1, which makes 12.
    Click(Cell(2, 1));
    Type(L"\r");
    EXPECT_TRUE(IsAt(1, 5));
    EXPECT_EQ(Run("print GetCellFormula $w 1 4\nprint GetCellReal $w 1 4"), "=SUM(A1:A2)*A3+B1|12");
}

TEST_F(UserInput, EditsInTheCell) {
    Run("SetCellText $w 2 2 \"word\"");
    Play(PointerDriver().MoveTo(Cell(2, 2)).DoubleClick());
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    // The caret goes before "d", and "l" makes "world". Then "w" is cut from the front and pasted
    // at the end.
    Press(VK_END);
    Press(VK_LEFT);
    Type(L"l");
    Press(VK_HOME);
    Press(VK_RIGHT, VK_SHIFT);
    Press('X', VK_CONTROL);
    Press(VK_END);
    Press('V', VK_CONTROL);
    Type(L"\t");
    EXPECT_TRUE(IsAt(3, 2));
    EXPECT_TRUE(Shows(2, 2, "orldw"));
}

TEST_F(UserInput, EditsInTheEntryBar) {
    Type(L"=1+2\r");
    Press(VK_UP);
    // The click lands right of the short text and puts the caret at its end, so "0" turns =1+2
    // into =1+20.
    Click(EntryBar(300));
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    Type(L"0\r");
    EXPECT_TRUE(IsAt(1, 2));
    EXPECT_TRUE(Prints("print GetCellReal $w 1 1", "21"));

    // Begun in the cell, and finished in the bar.
    Type(L"ab");
    Click(EntryBar(400));
    Type(L"c\r");
    EXPECT_TRUE(IsAt(1, 3));
    EXPECT_TRUE(Shows(1, 2, "abc"));

    Click(EntryBar(500));
    Type(L"gone\x1B\t");
    EXPECT_TRUE(IsAt(2, 3));
    EXPECT_TRUE(Shows(1, 3, ""));
}

TEST_F(UserInput, SelectsByKeysAndMouse) {
    Press(VK_RIGHT);
    Press(VK_DOWN);
    EXPECT_TRUE(IsAt(2, 2));
    Run("SelectRange $w 2 2 3 3 0");
    // Tab stays within the selected range: from B2 to C2, then on to B3.
    Type(L"\t\t");
    EXPECT_TRUE(IsAt(2, 3));
    EXPECT_TRUE(Selects("2|2|3|3"));

    // Dragged up and to the left, the range is still reported from its top left corner.
    Drag(Cell(4, 4), Cell(3, 1));
    EXPECT_TRUE(Selects("3|1|4|4"));
    Click({Cell(2, 1).x, OnScreen({0, kHeaderHeight - 10}).y});
    EXPECT_TRUE(Prints("print IsColumnSelected $w 2", "1"));
}

TEST_F(UserInput, PastesACopiedNumberIntoAnEditorWithoutItsLineEnd) {
    Type(L"12\r");
    Press(VK_UP);
    Press('C', VK_CONTROL);
    Press(VK_RIGHT);
    ASSERT_TRUE(IsAt(2, 1));
    Type(L"3");
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    Press('V', VK_CONTROL);
    Type(L"\r");
    EXPECT_TRUE(IsAt(2, 2));
    EXPECT_TRUE(Prints("print GetCellReal $w 2 1", "312"));
}

TEST_F(UserInput, CopiesPastesUndoesAndRedoesByShortcut) {
    Type(L"seven\r");
    Press(VK_UP);
    Press('C', VK_CONTROL);
    Press(VK_RIGHT);
    Press('V', VK_CONTROL);
    // Each result is awaited before the next shortcut is sent, so a cell still empty cannot pass
    // for one that was undone.
    EXPECT_TRUE(Shows(2, 1, "seven"));
    Press('Z', VK_CONTROL);
    EXPECT_TRUE(Shows(2, 1, ""));
    Press('Y', VK_CONTROL);
    EXPECT_TRUE(Shows(2, 1, "seven"));
    Press(VK_DELETE);
    EXPECT_TRUE(Shows(2, 1, ""));
    EXPECT_TRUE(Shows(1, 1, "seven"));
}

TEST_F(UserInput, AScriptsEventMethodHearsTheTyping) {
    Run("method Changed $sheet $event $modifiers $column $row\ntyped = GetCellText $sheet $column $row\nend\n"
        "SetEventMethod $w 9 \"Changed\"");
    // The leading Tab moves to column 2, so the method must be given the right cell to read
    // "heard".
    Type(L"\theard\r");
    EXPECT_TRUE(Prints("print $typed", "heard"));
}

TEST_F(UserInput, TheEditMenuOffersWhatApplies) {
    const HMENU menu = ::GetSubMenu(::GetMenu(window_.Handle()), 0);
    // WM_INITMENUPOPUP makes the window bring the item's state up to date, so it has to come
    // before the state is read.
    const auto can_undo = [&] {
        ::SendMessageW(window_.Handle(), WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu), 0);
        return (::GetMenuState(menu, 0, MF_BYPOSITION) & MF_GRAYED) == 0;
    };
    Type(L"one\r");
    ASSERT_TRUE(Shows(1, 1, "one"));
    while (can_undo()) ::SendMessageW(window_.Handle(), WM_COMMAND, ::GetMenuItemID(menu, 0), 0);
    EXPECT_TRUE(Shows(1, 1, ""));
}

TEST_F(UserInput, BeginsAnewAfterTheWheel) {
    Type(L"kept");
    ASSERT_TRUE(Await([&] { return IsTyping(); }));
    Play(PointerDriver().MoveTo(Cell(3, 3)).TurnWheel(-3));
    EXPECT_TRUE(Await([&] { return Run("print GetPaneRowProperty $w 1 6") != "0"; }));
    // A new entry replaces "kept" instead of continuing it, and the row property that the wheel
    // changed returns to 0.
    Type(L"new\r");
    EXPECT_TRUE(Shows(1, 1, "new"));
    EXPECT_EQ(Run("print GetPaneRowProperty $w 1 6"), "0");
}

}  // namespace
