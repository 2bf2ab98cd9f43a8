// An editor in a real window, worked with the real keyboard and mouse.

#include <gtest/gtest.h>

#include "devhost/services/native_events.h"
#include "support/pointer_driver.h"
#include "support/test_host.h"
#include "support/test_window.h"
#include "text/frame_text_edit.h"

#include <imm.h>

namespace oldpack {
namespace {

using namespace text_option;

// Shared by the fixture's editor and the ones that single tests make; those add further options to
// it with |.
constexpr TextOptions kCellOptions = kMultiLine | kWantReturn | kKeepSelectionVisible | kEnabled | kShown;

// Gives each test its own window with an editor that has the focus. Messages are pumped once in
// the constructor, so that the creation and the change of focus are over before the test sends
// input or reads pixels. Keys, mouse and pixels are those of the real desktop, so a window in
// front of this one or a loss of focus would spoil the results.
class TextWindowTest : public testing::Test {
protected:
    TextWindowTest() {
        editor_.SetFontSize(16);
        editor_.SetFocusable(true);
        editor_.RequestFocus();
        TestWindow::Pump();
    }
    // This body runs before the members are destroyed, so the loans are counted while the editor
    // and its window still exist.
    ~TextWindowTest() override { EXPECT_EQ(TestHost().Get<devhost::NativeEvents>().OpenLoans(), 0); }

    /// As the keyboard does for a character that the layout has no key for.
    static void TypeCharacter(wchar_t character) {
        // A press and its release. With KEYEVENTF_UNICODE the system takes the character from
        // wScan and needs wVk to be zero, which the initializer sees to. One UTF-16 unit fits, so
        // a character that needs a surrogate pair cannot be typed this way.
        INPUT keys[2] = {};
        for (INPUT& key : keys) {
            key.type = INPUT_KEYBOARD;
            key.ki.wScan = character;
            key.ki.dwFlags = KEYEVENTF_UNICODE | (&key == keys ? 0 : KEYEVENTF_KEYUP);
        }
        ::SendInput(2, keys, sizeof(INPUT));
    }

    /// The dark pixels that the window shows in a part of the editor.
    int32_t CountInk(const VRect& part) const {
        // Copying from the screen, instead of asking the editor to paint into the canvas, also
        // shows what is stale, clipped away or painted over by the parent.
        const HDC screen = ::GetDC(nullptr);
        // The part is given in the editor's own coordinates, so a test can use the same rectangles
        // after it has moved the editor.
        const VPoint origin = editor_.GetScreenOrigin() + part.Position();
        Canvas copy(part.width, part.height);
        ::BitBlt(copy.GetDC(), 0, 0, part.width, part.height, screen, origin.x, origin.y, SRCCOPY);
        ::ReleaseDC(nullptr, screen);
        // Whatever is not pure white counts, smoothed edges of letters included. The tests
        // therefore ask for more than some number of pixels where text stands, and for exactly 0
        // where the background must be bare.
        return part.width * part.height - copy.Count(kWhiteRGB);
    }

    // Has to be declared before editor_, whose initializer makes the editor inside this window's
    // area.
    TestWindow window_{300, 120};
    VFrameTextEdit& editor_ =
        window_.Area().MakeSubFrame<VFrameTextEdit>(kCellOptions, VRect(20, 30, 200, 60), TextMargins{2, 0});
};

TEST_F(TextWindowTest, KeysGoRoundTheHostAndType) {
    // Stops the test at once, as the keys below would otherwise go to whichever window has the
    // focus.
    ASSERT_EQ(::GetFocus(), editor_.GetEngineWindow());
    PointerDriver keys;
    // The X is taken back by VK_BACK, so this leaves "Hi", a return and "13", with the caret at
    // the end.
    keys.KeyDown(VK_SHIFT)
        .Type('H')
        .KeyUp(VK_SHIFT)
        .Type('X')
        .Type(VK_BACK)
        .Type('I')
        .Type(VK_RETURN)
        .Type('1')
        .Type('3');
    // From "13" the caret steps between the digits, 2 goes in and VK_DELETE removes the 3. The two
    // characters go through Do to keep their place in the sequence that Run plays.
    keys.Type(VK_LEFT).Type('2').Type(VK_DELETE).Do([] { TypeCharacter(L'\u00E9'); }).Do([] {
        TypeCharacter(L'\u0416');
    });
    keys.KeyDown(VK_SHIFT).Type(VK_LEFT).KeyUp(VK_SHIFT).Run();

    // The return is kept as a single \r, which makes 7 characters. Shift with VK_LEFT then selects
    // the last of them, from 6 to 7.
    EXPECT_EQ(editor_.GetText(), L"Hi\r12\u00E9\u0416");
    EXPECT_EQ(editor_.GetSelection(), (TextRange{6, 7}));
    EXPECT_TRUE(editor_.IsModified());
    window_.SaveScreenshot("typed");
    EXPECT_GT(CountInk({0, 0, 20, 18}), 20);
    EXPECT_EQ(CountInk({60, 0, 140, 60}), 0);
}

TEST_F(TextWindowTest, TheWindowItselfActsOnNoKey) {
    // Records the native messages that the editor's window passes on, in place of acting on them.
    const WideServiceSpy posted(Service::kPassNativeMessage, [](WideServiceRecord&) {});
    const HWND native = editor_.GetEngineWindow();
    ::SendMessageW(native, WM_KEYDOWN, 'A', 0);
    ::SendMessageW(native, WM_DEADCHAR, '^', 0);
    // Neither the press of a letter key nor a dead character is passed on. The finished character
    // and F5, a key that yields no character, are, which makes the two calls below.
    EXPECT_EQ(posted.Calls().size(), 0u);
    ::SendMessageW(native, WM_CHAR, 'a', 0);
    ::SendMessageW(native, WM_KEYDOWN, VK_F5, 0);
    EXPECT_EQ(posted.Calls().size(), 2u);
    EXPECT_EQ(editor_.GetText(), L"");
    EXPECT_FALSE(editor_.IsModified());

    // A filter that wants neither presses nor releases is answered with false.
    EXPECT_FALSE(editor_.SetEventFilter({.key_down = false, .key_up = false}));
    // With a list of keys, only the listed character is still held back from the text. The 'a'
    // leaves the editor unmodified, while the window now acts on 'b' itself.
    EXPECT_TRUE(editor_.SetEventFilter({.keys = {{.character = L'a'}}}));
    ::SendMessageW(native, WM_CHAR, 'a', 0);
    EXPECT_FALSE(editor_.IsModified());
    ::SendMessageW(native, WM_CHAR, 'b', 0);
    EXPECT_TRUE(editor_.IsModified());
}

TEST_F(TextWindowTest, TheMouseSelects) {
    editor_.SetText(L"first second");
    // One pixel inside the character's left edge and halfway down a line of size 16. A point in
    // the right half could be taken for the next index.
    const auto at = [this](int32_t index) { return editor_.GetCharPosition(index) + VPoint{1, 8}; };
    // Checked first, because the expectations below rest on points and indexes agreeing.
    EXPECT_EQ(editor_.GetCharIndexAt(at(4)), 4);
    PointerDriver().Drag(editor_, at(1), at(4)).Run();
    EXPECT_EQ(editor_.GetSelection(), (TextRange{1, 4}));
    // A capture that outlived the button's release would keep drawing mouse messages to the
    // editor.
    EXPECT_EQ(::GetCapture(), nullptr);
    PointerDriver().MoveTo(editor_, at(9)).DoubleClick().Run();
    EXPECT_EQ(editor_.GetText(editor_.GetSelection()), L"second");
    // A word in the middle of a line is chosen together with the space behind it, hence 0 to 6,
    // while "second" at the end comes alone.
    PointerDriver().MoveTo(editor_, at(2)).DoubleClick().Run();
    EXPECT_EQ(editor_.GetSelection(), (TextRange{0, 6}));

    // Some text services count a paragraph twice when its last word is chosen, and so select behind it.
    editor_.SetText(L"first second\rthird fourth\rlast");
    // Index 12 is the \r that ends the first paragraph; a double click there has to choose the
    // word before it. 21 and 27 lie inside words of later paragraphs, where an error of one for
    // each paragraph would add up.
    for (const auto& [clicked, word] : {std::pair{8, L"second"}, std::pair{12, L"second"},
                                        std::pair{21, L"fourth"}, std::pair{27, L"last"}}) {
        PointerDriver().MoveTo(editor_, at(clicked)).DoubleClick().Run();
        EXPECT_EQ(editor_.GetText(editor_.GetSelection()), word);
    }
    // In the blank space to the right of the line, where there is no character to hit.
    PointerDriver().MoveTo(editor_, at(12) + VPoint{20, 0}).DoubleClick().Run();
    EXPECT_EQ(editor_.GetText(editor_.GetSelection()), L"second");

    // A minus that is put before a number would replace all of it.
    editor_.SetTextInsets({.left = 4});
    // With the inset of 4, x = 2 lies left of the text. The click must set a bare caret before the
    // first character and not select the line.
    PointerDriver().MoveTo(editor_, {2, 8}).Click().Run();
    EXPECT_EQ(editor_.GetSelection(), (TextRange{0, 0}));
}

TEST_F(TextWindowTest, ShowsItsTextWithoutTheFocusAndAfterMoving) {
    editor_.LoseFocus(nullptr);
    EXPECT_EQ(::GetFocus(), window_.Window().GetNativeWindow());
    // The first pass leaves the style as it is. In the second the parent no longer paints beneath
    // its children, so the editor has to fill its whole area itself.
    for (const LONG clipping : {0L, LONG{WS_CLIPCHILDREN}}) {
        const HWND parent = window_.Window().GetNativeWindow();
        ::SetWindowLongW(parent, GWL_STYLE, ::GetWindowLongW(parent, GWL_STYLE) | clipping);
        editor_.SetText(L"HHH");
        // Moves 30 to the right in each pass, from 20 to 50 and then 80, which still leaves the
        // 200 wide editor inside the window.
        editor_.SetPosition(editor_.GetLeft() + 30, 10, RedrawMode::kInvalidate);
        TestWindow::Pump();
        EXPECT_GT(CountInk({0, 0, 40, 18}), 50) << clipping;
        EXPECT_EQ(CountInk({40, 0, 160, 60}), 0) << clipping;
    }
    editor_.SetVisible(false);
    EXPECT_FALSE(::IsWindowVisible(editor_.GetEngineWindow()));
}

// The text starts a pixel beside the client area there, which must not have it laid out and painted again.
TEST_F(TextWindowTest, ComesToRestInAWindowFromRightToLeft) {
    // Windows hands this style down to children only when they are created, so the test makes a
    // new editor after setting it and cannot use editor_.
    const HWND parent = window_.Window().GetNativeWindow();
    ::SetWindowLongW(parent, GWL_EXSTYLE, ::GetWindowLongW(parent, GWL_EXSTYLE) | WS_EX_LAYOUTRTL);
    auto& mirrored = window_.Area().MakeSubFrame<VFrameTextEdit>(kCellOptions, VRect(230, 10, 60, 50));
    mirrored.SetFocusable(true);
    mirrored.RequestFocus();
    mirrored.SetText(L"H");
    TestWindow::Pump();
    // After the pump no part may be waiting for paint. An editor that invalidated itself with each
    // paint would still have an update region here.
    EXPECT_FALSE(::GetUpdateRect(mirrored.GetEngineWindow(), nullptr, FALSE));
}

TEST_F(TextWindowTest, PaintsWhatAWiderClipUncovers) {
    const HWND parent = window_.Window().GetNativeWindow();
    ::SetWindowLongW(parent, GWL_STYLE, ::GetWindowLongW(parent, GWL_STYLE) | WS_CLIPCHILDREN);
    // Only the first 20 pixels can be painted at first. The ink looked for later starts at 30, so
    // it has to come from a paint that the wider clip caused.
    editor_.SetClipRect(VRect(0, 0, 20, 60));
    editor_.SetText(L"HHHHHHHH");
    TestWindow::Pump();
    editor_.SetClipRect(VRect(0, 0, 200, 60));
    TestWindow::Pump();
    EXPECT_GT(CountInk({30, 0, 40, 18}), 50);
    EXPECT_EQ(CountInk({120, 0, 80, 60}), 0);
}

TEST_F(TextWindowTest, FollowsTheCaretAndScrollsBackWhenItGrows) {
    // Four W do not fit into 30 pixels, so the text scrolls left to keep the caret in view and its
    // first character gets a negative position.
    editor_.SetSize(30, 20, RedrawMode::kInvalidate);
    PointerDriver().Type('W').Type('W').Type('W').Type('W').Run();
    EXPECT_LT(editor_.GetCharPosition(0).x, 0);
    editor_.SetSize(editor_.GetTextExtent().width, 20, RedrawMode::kInvalidate);
    TestWindow::Pump();
    // Once all the text fits, the scrolling must be undone completely: 2 is the left margin that
    // the fixture gave the editor.
    EXPECT_EQ(editor_.GetCharPosition(0).x, 2);
}

TEST_F(TextWindowTest, ScrollsByLinesBesideItsScrollBar) {
    auto& bar = window_.Area().MakeSubFrame<VFrameTextEdit>(kCellOptions | kVerticalScrollBar | kSunkenBorder,
                                                            VRect(230, 10, 60, 50));
    bar.SetFontSize(16);
    // Each line takes two characters, so line n starts at index 2 * (n - 1).
    bar.SetText(L"1\r2\r3\r4\r5\r6\r7");
    EXPECT_EQ(bar.GetFirstVisibleChar(), 0);
    // A negative amount moves towards the end of the text: two lines down, the third line starts
    // at index 4.
    bar.ScrollBy(-2, TextScrollUnit::kLines, true);
    EXPECT_EQ(bar.GetFirstVisibleChar(), 4);
    bar.SetSelection(2, 7);
    bar.ScrollToSelection(true);
    EXPECT_EQ(bar.GetFirstVisibleChar(), 6);
    EXPECT_GT(::GetScrollPos(bar.GetEngineWindow(), SB_VERT), 0);
    TestWindow::Pump();
    window_.SaveScreenshot("scrolled");
}

TEST_F(TextWindowTest, ASizeGivenWhileHiddenCountsOnceItShows) {
    editor_.SetOption(kWordWrap, true);
    editor_.SetText(L"one two three");
    editor_.SetVisible(false);
    // The width changes with no redraw asked for and nothing on view, so the lines have to be
    // broken anew by the time the editor shows again.
    editor_.SetSize(45, 60, RedrawMode::kNone);
    editor_.SetVisible(true);
    EXPECT_GT(editor_.GetLineCount(), 1);
}

TEST_F(TextWindowTest, FillsAReconversionRecordOnlyWhenItFits) {
    editor_.SetText(L"abcdef");
    editor_.SetSelection(1, 4);
    // Room for the header and the three selected characters with their final zero, which is
    // exactly what the request needs.
    struct {
        RECONVERTSTRING header;
        wchar_t text[4];
    } record = {};
    const auto request = [this](void* address) {
        return ::SendMessageW(editor_.GetEngineWindow(), WM_IME_REQUEST, IMR_RECONVERTSTRING,
                              reinterpret_cast<LPARAM>(address));
    };
    // Without a record the answer is the size to provide.
    EXPECT_EQ(request(nullptr), LRESULT{sizeof record});

    // One byte too few: the answer is 0 and the text stays unwritten.
    record.header.dwSize = sizeof record - 1;
    EXPECT_EQ(request(&record), 0);
    EXPECT_EQ(record.text[0], 0);
    record.header.dwSize = sizeof record;
    EXPECT_EQ(request(&record), LRESULT{sizeof record});
    EXPECT_STREQ(record.text, L"bcd");
    // Counted in characters, not in bytes.
    EXPECT_EQ(record.header.dwCompStrLen, 3u);
}

TEST_F(TextWindowTest, ItsWindowFollowsTheSettings) {
    // Taken once and used to the end, so the settings have to act on this same window and not on a
    // new one.
    const HWND native = editor_.GetEngineWindow();
    editor_.SetBackgroundColor(kRedRGB);
    TestWindow::Pump();
    // The point lies far from any text, so it shows the background.
    EXPECT_EQ(window_.PixelAt(editor_, {100, 50}), kRedRGB);

    editor_.EnableInputMethod(false);
    EXPECT_EQ(::ImmGetContext(native), nullptr);
    editor_.SetOption(kVerticalScrollBar, true);
    editor_.SetOption(kEnabled, false);
    EXPECT_FALSE(::IsWindowEnabled(native));
    EXPECT_TRUE(::IsWindowVisible(native));
    SCROLLBARINFO bar = {.cbSize = sizeof bar};
    EXPECT_TRUE(::GetScrollBarInfo(native, OBJID_VSCROLL, &bar));
    // The first state is that of the whole scroll bar. It must stay on view although the editor is
    // disabled and has no text to scroll.
    EXPECT_FALSE(bar.rgstate[0] & STATE_SYSTEM_INVISIBLE);
}

// Calls on an editor whose native window is gone have to do nothing and answer with empty results.
// The fixture's count of loans applies here too.
TEST_F(TextWindowTest, OutlivesItsWindow) {
    ::DestroyWindow(editor_.GetEngineWindow());
    editor_.SetText(L"lost");
    EXPECT_EQ(editor_.GetText(), L"");
    EXPECT_EQ(editor_.GetTextExtent().height, 0);
}

}  // namespace
}  // namespace oldpack
