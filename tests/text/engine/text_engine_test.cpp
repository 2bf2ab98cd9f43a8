// The host and the engine, without a frame or a window.

#include <gtest/gtest.h>

#include "files/fs/win32_support.h"
#include "text/drop_info.h"
#include "text/engine/native_text_edit.h"
#include "text/engine/text_drop_target.h"
#include "text/frame_text_edit.h"

namespace oldpack {
namespace {

using namespace text_option;

// Fifty short lines are far more than the 50 pixel high areas of the fixtures can show, so the
// scrolling tests have somewhere to go.
std::wstring ManyLines() {
    std::wstring text;
    for (int line = 0; line < 50; ++line) text += L"x\r";
    return text;
}

// Runs the text host without a window. The fixture is its own listener, and its messages go in
// through the control interface that the constructor asks the host for, so a test can speak to the
// host as a program speaks to an edit control.
class TextHostTest : public testing::Test, ITextHostListener {
protected:
    TextHostTest() {
        host_.Start(nullptr, {200, 50});
        control_ = QueryComInterface<ITextEditControl>(static_cast<ITextHost&>(host_), ITextEditControl::kId);
    }

    LRESULT Send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) {
        return control_->HandleMessage(message, wparam, lparam);
    }
    template <typename Record>
    LRESULT Send(UINT message, WPARAM wparam, Record* record) {
        // The cast makes the last argument an integer, so this call picks the plain overload above
        // and not this template again.
        return Send(message, wparam, reinterpret_cast<LPARAM>(record));
    }
    CHARFORMAT2W DefaultFormat() {
        auto format = MakeFormat<CHARFORMAT2W>();
        Send(EM_GETCHARFORMAT, SCF_DEFAULT, &format);
        return format;
    }

    // Declared before control_ so that it is destroyed after it: the interface pointer is given up
    // while the host still exists.
    CTxtWinHost host_{*this, kMultiLine | kEnabled | kRichText};
    ComPtr<ITextEditControl> control_;

private:
    void LinkTouched(const ENLINK&) override {}
    bool TextDropped(std::string_view, DroppedTextKind, VPoint) override { return false; }
};

TEST_F(TextHostTest, ALongTextRaisesTheLimit) {
    // A limit of 0 stands for the default of 65536. The limit holds for typing, not for
    // WM_SETTEXT: the seven characters set below go in whole although the limit is 3, and raise it
    // to 7.
    Send(EM_EXLIMITTEXT);
    EXPECT_EQ(host_.GetMaxLength(), 65536);
    Send(EM_LIMITTEXT, 3);
    EXPECT_EQ(host_.GetMaxLength(), 3);
    EXPECT_EQ(Send(WM_SETTEXT, 0, L"seven.."), TRUE);
    EXPECT_EQ(Send(WM_GETTEXTLENGTH), 7);
    EXPECT_EQ(host_.GetMaxLength(), 7);
}

TEST_F(TextHostTest, FontsAndFormatsMergeIntoTheDefault) {
    const HFONT font = ::CreateFontW(-20, 0, 0, 0, FW_BOLD, TRUE, 0, 0, 0, 0, 0, 0, 0, L"Courier New");
    EXPECT_EQ(Send(WM_SETFONT, reinterpret_cast<WPARAM>(font)), TRUE);
    ::DeleteObject(font);
    EXPECT_STREQ(DefaultFormat().szFaceName, L"Courier New");
    // A negative font height gives the height of the characters in pixels, while the format counts
    // twips: at 15 twips to the pixel, 20 pixels become 300.
    EXPECT_EQ(DefaultFormat().yHeight, 20 * GetTwipsPerPixel());

    auto not_bold = MakeFormat<CHARFORMATW>(CFM_BOLD);
    // One byte less matches no known record, so the host must ignore the whole message and the
    // text stays bold. Putting the byte back makes the same record valid.
    --not_bold.cbSize;
    Send(EM_SETCHARFORMAT, SCF_DEFAULT, &not_bold);
    EXPECT_TRUE(DefaultFormat().dwEffects & CFE_BOLD) << "a record of the wrong size";
    ++not_bold.cbSize;
    Send(EM_SETCHARFORMAT, SCF_DEFAULT, &not_bold);
    // The mask names bold alone. The italic that came with the font is outside it and must survive
    // the merge.
    EXPECT_EQ(DefaultFormat().dwEffects & (CFE_BOLD | CFE_ITALIC), DWORD{CFE_ITALIC});

    for (const bool disabled : {true, false}) {
        host_.SetDisabledLook(disabled);
        EXPECT_EQ((DefaultFormat().dwEffects & CFE_DISABLED) != 0, disabled);
    }
}

TEST_F(TextHostTest, TheFormattingRectangleStaysInTheClientArea) {
    const auto after_setting = [this](const RECT* wanted) {
        RECT rect = {};
        Send(EM_SETRECT, 0, wanted);
        Send(EM_GETRECT, 0, &rect);
        return VRect(rect);
    };
    const RECT overlapping = {10, 5, 300, 40};
    const RECT outside = {300, 0, 400, 40};
    // VRect takes a width and a height: the right edge is cut from 300 to 200, which leaves 200 -
    // 10 = 190 by 40 - 5 = 35. A null rectangle, or one that misses the client area, gives the
    // whole area.
    EXPECT_EQ(after_setting(&overlapping), VRect(10, 5, 190, 35));
    EXPECT_EQ(after_setting(nullptr), VRect(0, 0, 200, 50));
    EXPECT_EQ(after_setting(&outside), VRect(0, 0, 200, 50));

    // A size that the text services ask for is taken as it is, here 120 high although the host was
    // started with a height of 50.
    REQRESIZE request = {{}, {0, 0, 80, 120}};
    host_.TxNotify(EN_REQUESTRESIZE, &request);
    EXPECT_EQ(host_.GetFormattingRect(), VRect(0, 0, 80, 120));
}

TEST_F(TextHostTest, ADeactivatedTextKeepsItsTextAndASavedSelection) {
    Send(WM_SETTEXT, 0, L"abcd");
    Send(EM_SETSEL, 1, LPARAM{3});
    // Must be set before the deactivation, which is when the selection is put aside. EM_GETSEL
    // packs the start into the low word and the end into the high one, hence MAKELONG(1, 3).
    host_.SetSaveSelection(true);
    EXPECT_TRUE(host_.InPlaceDeactivate());
    EXPECT_FALSE(host_.IsInPlaceActive());
    EXPECT_TRUE(host_.InPlaceActivate());
    EXPECT_EQ(Send(EM_GETSEL), MAKELONG(1, 3));
    // A stopped host can't be activated again, unlike one that was merely deactivated.
    host_.Stop();
    EXPECT_FALSE(host_.InPlaceActivate());
}

TEST_F(TextHostTest, AParagraphFormatFromOutsideBecomesTheDefault) {
    auto format = MakeFormat<PARAFORMAT>(PFM_ALIGNMENT | PFM_OFFSET);
    format.wAlignment = PFA_CENTER;
    format.dxOffset = 120;
    --format.cbSize;
    Send(EM_SETPARAFORMAT, 0, &format);
    EXPECT_EQ(host_.GetDefaultOffset(), 0) << "a record of the wrong size";
    ++format.cbSize;
    Send(EM_SETPARAFORMAT, 0, &format);
    EXPECT_EQ(host_.GetDefaultOffset(), 120);

    // Changes the offset inside the stored default and leaves the rest, so the centring set by the
    // message above is still there at the end.
    host_.SetDefaultOffset(60);
    const PARAFORMAT* offered = nullptr;
    host_.TxGetParaFormat(&offered);
    EXPECT_EQ(offered->dxOffset, 60);
    EXPECT_EQ(host_.GetDefaultAlignment(), PFA_CENTER);
}

TEST_F(TextHostTest, CombinesOptions) {
    const auto text_start = [this] {
        POINTL position = {};
        // This form of the message takes the address of the point in wparam and the character
        // index in lparam, here 0 for the first character.
        Send(EM_POSFROMCHAR, reinterpret_cast<WPARAM>(&position));
        return position.x;
    };
    EXPECT_EQ(Send(EM_SETOPTIONS, ECOOP_SET, ECO_WANTRETURN | ECO_SAVESEL), ECO_WANTRETURN | ECO_SAVESEL);
    // With the selection saved, the host no longer asks the dialog to select the whole text when
    // it gets the focus.
    EXPECT_FALSE(Send(WM_GETDLGCODE) & DLGC_HASSETSEL);
    // The message answers with the options that result. XOR clears the saved selection, which was
    // on, and sets read-only, which was off. The AND that follows leaves read-only, since the
    // other option in its mask was not set.
    EXPECT_EQ(Send(EM_SETOPTIONS, ECOOP_XOR, ECO_SAVESEL | ECO_READONLY), ECO_WANTRETURN | ECO_READONLY);
    EXPECT_EQ(Send(EM_SETOPTIONS, ECOOP_AND, ECO_READONLY | ECO_NOHIDESEL), ECO_READONLY);
    // The a is refused while the text is read-only and the b is taken after that, so the length is
    // 1. EM_SETREADONLY also clears the option bit, which is why the OR below answers with the
    // selection bar alone.
    Send(WM_CHAR, L'a');
    Send(EM_SETREADONLY, FALSE);
    Send(WM_CHAR, L'b');
    EXPECT_EQ(Send(WM_GETTEXTLENGTH), 1);

    const LONG without_bar = text_start();
    EXPECT_EQ(Send(EM_SETOPTIONS, ECOOP_OR, ECO_SELECTIONBAR), ECO_SELECTIONBAR);
    EXPECT_GT(text_start(), without_bar);
    EXPECT_EQ(host_.SetSelectionBarWidth(0), 212);
    // A single line can't have a selection bar, so the same option that was accepted above is now
    // dropped and the answer is 0.
    host_.SetOption(kMultiLine, false);
    EXPECT_EQ(Send(EM_SETOPTIONS, ECOOP_SET, ECO_SELECTIONBAR), 0);
}

TEST_F(TextHostTest, TellsTheTextServicesItsSettings) {
    constexpr ColorRef kColor = 0x123456;
    Send(EM_SETBKGNDCOLOR, 0, LPARAM{kColor});
    EXPECT_EQ(host_.TxGetSysColor(COLOR_WINDOW), kColor);
    // A true wparam goes back to the system's window colour. The answer is the colour in use
    // before the call, as SetPasswordChar below answers with the former character.
    EXPECT_EQ(Send(EM_SETBKGNDCOLOR, TRUE), LRESULT{kColor});
    EXPECT_EQ(host_.TxGetSysColor(COLOR_WINDOW), ::GetSysColor(COLOR_WINDOW));

    LONG accelerator = 0;
    host_.SetAcceleratorPos(2);
    host_.TxGetAcceleratorPos(&accelerator);
    EXPECT_EQ(accelerator, 2);

    EXPECT_EQ(host_.SetPasswordChar(L'#'), 0);
    EXPECT_TRUE(host_.Has(kPassword));
    // Zero is no mask character: it takes the password option away again.
    EXPECT_EQ(host_.SetPasswordChar(0), L'#');
    EXPECT_FALSE(host_.Has(kPassword));
}

TEST_F(TextHostTest, TheWheelScrollsByTheSystemsLines) {
    UINT lines = 0;
    ::SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    Send(WM_SETTEXT, 0, ManyLines().c_str());
    Send(WM_MOUSEWHEEL, MAKEWPARAM(0, static_cast<WORD>(-2 * WHEEL_DELTA)));
    EXPECT_EQ(Send(EM_GETFIRSTVISIBLELINE), 2 * LRESULT{lines});
}

TEST(TextInADialog, TabReturnAndEscapeWorkTheDialog) {
    constexpr WORD kDefaultButton = 7;
    // Windows reads three words directly behind the template, for menu, class and title. Zeros
    // mean no menu, the standard dialog class and an empty title, so the two members must stay
    // together in this order.
    struct {
        DLGTEMPLATE dialog = {.style = WS_POPUP | WS_VISIBLE, .cx = 100, .cy = 50};
        WORD no_menu_class_or_title[3] = {};
    } design;
    const HWND dialog = ::CreateDialogIndirectParamW(
        nullptr, &design.dialog, nullptr, [](HWND, UINT, WPARAM, LPARAM) -> INT_PTR { return FALSE; }, 0);
    // For a child window the menu argument carries the control's id. The order of creation is also
    // the tab order, so Tab goes from window to next.
    const auto add = [dialog](const wchar_t* window_class, WORD id) {
        return ::CreateWindowExW(0, window_class, L"", WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 20,
                                 dialog, reinterpret_cast<HMENU>(UINT_PTR{id}), nullptr, nullptr);
    };
    const HWND window = add(L"STATIC", 1);
    const HWND next = add(L"BUTTON", 2);
    const HWND button = add(L"BUTTON", kDefaultButton);
    ::SendMessageW(dialog, DM_SETDEFID, kDefaultButton, 0);
    // Takes the message out of the queue when it finds it, so a second question about the same
    // message would fail.
    const auto was_posted = [](HWND to, UINT message) {
        MSG found;
        return ::PeekMessageW(&found, to, message, message, PM_REMOVE) != FALSE;
    };
    struct : ITextHostListener {
        void LinkTouched(const ENLINK&) override {}
        bool TextDropped(std::string_view, DroppedTextKind, VPoint) override { return false; }
    } listener;
    CTxtWinHost host(listener, kMultiLine | kEnabled);
    host.Start(window, {50, 20});

    host.HandleMessage(WM_CHAR, L'\t', 0);
    // The host learns that it is in a dialog from a WM_GETDLGCODE that carries a message. Until
    // then a tab is text. Afterwards the tab and return characters are dropped and just the a is
    // added, which makes 2.
    EXPECT_EQ(host.Send(WM_GETTEXTLENGTH), 1) << "no dialog has asked yet";
    MSG asked = {window, WM_KEYDOWN, VK_TAB, 0, 0, {}};
    host.HandleMessage(WM_GETDLGCODE, VK_TAB, reinterpret_cast<LPARAM>(&asked));
    for (const wchar_t character : {L'\t', L'\r', L'a'}) host.HandleMessage(WM_CHAR, character, 0);
    EXPECT_EQ(host.Send(WM_GETTEXTLENGTH), 2);

    ::SetFocus(window);
    host.HandleMessage(WM_KEYDOWN, VK_TAB, 0);
    EXPECT_EQ(::GetFocus(), next);
    ::SetFocus(window);
    // Return gives the focus to the default button, 7 here, and passes the key on to it. Escape
    // instead posts WM_CLOSE to the dialog.
    host.HandleMessage(WM_KEYDOWN, VK_RETURN, 0);
    EXPECT_EQ(::GetFocus(), button);
    EXPECT_TRUE(was_posted(button, WM_KEYDOWN));
    EXPECT_FALSE(was_posted(dialog, WM_CLOSE));
    host.HandleMessage(WM_KEYDOWN, VK_ESCAPE, 0);
    EXPECT_TRUE(was_posted(dialog, WM_CLOSE));
    host.Stop();
    ::DestroyWindow(dialog);
}

/// Stands for the text services' own target, and writes down its calls.
class LoggingDropTarget final : public IDropTarget {
public:
    explicit LoggingDropTarget(std::string& log) : log_(log) {}

    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID, void**) override { return E_NOINTERFACE; }
    ULONG STDMETHODCALLTYPE AddRef() override { return 2; }
    // The object lives on the test's stack, so nothing is counted or deleted and a release is
    // merely logged. The methods of this class leave the drop effect as it was, so a changed
    // effect must come from the target that wraps it.
    ULONG STDMETHODCALLTYPE Release() override { return log_ += "released", 1; }
    HRESULT STDMETHODCALLTYPE DragEnter(IDataObject*, DWORD, POINTL, DWORD*) override {
        return log_ += "enter ", S_OK;
    }
    HRESULT STDMETHODCALLTYPE DragOver(DWORD, POINTL, DWORD*) override { return log_ += "over ", S_OK; }
    HRESULT STDMETHODCALLTYPE DragLeave() override { return log_ += "leave ", S_OK; }
    HRESULT STDMETHODCALLTYPE Drop(IDataObject*, DWORD, POINTL, DWORD*) override {
        return log_ += "drop ", S_OK;
    }

private:
    std::string& log_;
};

TEST(TextDropTarget, OffersWhatComesFromElsewhereToTheListenerFirst) {
    struct : ITextHostListener {
        void LinkTouched(const ENLINK&) override {}
        bool TextDropped(std::string_view bytes, DroppedTextKind kind, VPoint) override {
            // The bytes are a view, so they are turned into text while the call still runs.
            offered = VFrameTextEditDropInfo(bytes, kind, 0).GetText();
            return takes;
        }
        std::wstring offered;
        bool takes = false;
    } listener;
    // The clipboard calls of OLE need it initialised on this thread, and the scope must outlast
    // the data object and the drop target.
    const StOleScope ole;
    VFrameTextEdit source(nullptr, kMultiLine | kEnabled | kRichText);
    source.SetText(L"\x0416 two");
    source.SelectAll();
    source.Copy();
    IDataObject* clipboard = nullptr;
    ASSERT_EQ(::OleGetClipboard(&clipboard), S_OK);
    const ComPtr<IDataObject> data(clipboard);

    std::string log;
    LoggingDropTarget own(log);
    const HWND window = ::CreateWindowExW(0, L"STATIC", L"", WS_POPUP | WS_VISIBLE, 0, 0, 50, 20, nullptr,
                                          nullptr, nullptr, nullptr);
    {
        const ComPtr<IDropTarget> target = MakeTextDropTarget(ComPtr<IDropTarget>(&own), window, listener);
        const auto drop = [&] {
            log.clear();
            DWORD effect = DROPEFFECT_MOVE;
            target->DragEnter(data.get(), 0, {}, &effect);
            target->DragOver(0, {}, &effect);
            EXPECT_EQ(target->Drop(data.get(), 0, {}, &effect), S_OK);
            return effect;
        };
        ::SetFocus(nullptr);
        // Without the focus in the window the drop counts as coming from elsewhere. The effect
        // turns from move to copy, so the source is not told to delete its text. The listener
        // declines, and the text services' own target gets the drop.
        EXPECT_EQ(drop(), DWORD{DROPEFFECT_COPY});
        EXPECT_EQ(listener.offered, L"\x0416 two");
        EXPECT_EQ(log, "enter over drop ");
        listener.takes = true;
        drop();
        EXPECT_EQ(log, "enter over leave ") << "or its drop caret would stay";

        listener.offered.clear();
        ::SetFocus(window);
        // With the focus in the window the text is being dragged within itself: the listener is
        // not asked and the move stays a move.
        EXPECT_EQ(drop(), DWORD{DROPEFFECT_MOVE});
        EXPECT_EQ(listener.offered, L"");
        // Emptied so that the end of this block, where the wrapper goes, must add exactly one
        // release.
        log.clear();
    }
    EXPECT_EQ(log, "released");
    ::DestroyWindow(window);
}

class TextEngineTest : public testing::Test {
protected:
    NativeTextEdit engine_{VRect(0, 0, 200, 50), nullptr, nullptr, kMultiLine | kEnabled | kRichText};
};

TEST_F(TextEngineTest, SaysWhyAnOptionIsRefused) {
    using enum NativeTextEdit::OptionResult;
    // Has to come first: the vertical scroll bar below is refused because the text is now a single
    // line.
    EXPECT_EQ(engine_.SetOption(kMultiLine, false), kDone);
    EXPECT_EQ(engine_.SetOption(kVerticalScrollBar, true), kNeedsMultiLine);
    EXPECT_EQ(engine_.SetOption(kVerticalWriting, true), kUnknown);
    EXPECT_EQ(engine_.SetOption(kAll + 1, true), kUnknown);
}

TEST_F(TextEngineTest, ScrollsDownByPixelsAndPages) {
    engine_.SetText(ManyLines(), TextScope::kWholeText);
    // The two units count in opposite directions. Minus 7 pixels moves the text up by 7, while
    // plus 2 pages moves it further up. INT32_MIN pages must end at the top, though this number
    // has no positive counterpart in 32 bits.
    engine_.ScrollBy(-7, TextScrollUnit::kPixels, true);
    EXPECT_EQ(engine_.GetCharPosition(0).y, -7);
    engine_.ScrollBy(2, TextScrollUnit::kPages, true);
    EXPECT_LT(engine_.GetCharPosition(0).y, -60);
    engine_.ScrollBy(INT32_MIN, TextScrollUnit::kPages, true);
    EXPECT_EQ(engine_.GetCharPosition(0).y, 0);
}

TEST_F(TextEngineTest, ExchangesAnsiBytes) {
    engine_.SetText(L"one two", TextScope::kWholeText);
    engine_.SetSelection({0, 3});
    engine_.SetPlainTextBytes("caf\xE9");
    EXPECT_EQ(engine_.GetText(), L"caf\u00E9 two");
    EXPECT_EQ(engine_.GetPlainTextBytes(TextScope::kWholeText), "caf\xE9 two");
    engine_.SetSelection({2, 4});
    EXPECT_EQ(engine_.GetPlainTextBytes(TextScope::kSelection), "f\xE9");
}

TEST_F(TextEngineTest, BulletsComeAndGo) {
    const auto rtf_has = [this](const char* word) {
        return engine_.GetStyledText({}).find(word) != std::string::npos;
    };
    engine_.SetText(L"item", TextScope::kWholeText);
    engine_.SetBullet(true, 300);
    // The item already has a bullet, so the new indent of 500 is ignored and the RTF keeps
    // \\li300. Taking the bullet away removes the indent with it.
    engine_.SetBullet(true, 500);
    EXPECT_TRUE(rtf_has("\\pnlvlblt"));
    EXPECT_TRUE(rtf_has("\\li300")) << "the first indent stays";
    engine_.SetBullet(false, 0);
    EXPECT_FALSE(rtf_has("\\pnlvlblt") || rtf_has("\\li300"));
}

}  // namespace
}  // namespace oldpack
