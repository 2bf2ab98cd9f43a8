/*
 * Drives a text editor through its own calls and through key presses, and reads the outcome back
 * as text, ranges, styles and options. The fixture gives each test a fresh rich text editor of 200
 * by 100 with no owner, and Press hands it one key at a time. Ranges count UTF-16 units and leave
 * out their end. Dropped text in its three encodings and the choice of links that may be opened
 * are checked here too.
 */
#include "text/frame_text_edit.h"

#include <gtest/gtest.h>

#include "support/canvas.h"
#include "text/drop_info.h"
#include "text/engine/links.h"
#include "text/text_edit_guards.h"
#include "values/intl/intl_manager.h"
#include "views/input/key_switch.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

using namespace text_option;
constexpr TextScope kSelection = TextScope::kSelection;
constexpr TextScope kWholeText = TextScope::kWholeText;

class TextEditTest : public testing::Test {
protected:
    void Press(wchar_t character, KeyCode code = key::kNone, KeyModifiers modifiers = {}) {
        VKeySwitch key(character, code, modifiers);
        editor_.KeyDown(key);
    }

    VFrameTextEdit editor_{nullptr, kMultiLine | kWantReturn | kEnabled | kRichText, VRect(0, 0, 200, 100)};
};

TEST_F(TextEditTest, KeepsItsOptions) {
    for (const TextOptions options : {kAll, TextOptions{0}, kWordWrap | kRedrawSuspended | kMultiLine}) {
        editor_.SetOptions(options);
        // Vertical writing is reported as set whatever was asked for, even after options of 0.
        EXPECT_EQ(editor_.GetOptions(), options | kVerticalWriting);
    }
    EXPECT_FALSE(editor_.GetOption(kAll + 1));

    editor_.SetOptions(kMultiLine | kVerticalScrollBar | kAutoScrollVertically | kAutoScrollHorizontally);
    {
        // The guard switches both automatic scrolling options off for as long as it lives and puts
        // them back at the end of the block.
        const VNoAutoScrollFrameTextEdit still(&editor_);
        EXPECT_EQ(editor_.GetOptions(), kMultiLine | kVerticalScrollBar | kVerticalWriting);
    }
    EXPECT_TRUE(editor_.GetOption(kAutoScrollVertically));
    // Leaving multi-line takes the vertical scroll bar and vertical scrolling with it, and the
    // horizontal bar is then refused. Horizontal scrolling is what remains of the four options set
    // above.
    editor_.SetOption(kMultiLine, false);
    editor_.SetOption(kHorizontalScrollBar, true);
    EXPECT_EQ(editor_.GetOptions(), kAutoScrollHorizontally | kVerticalWriting);
}

TEST_F(TextEditTest, ExchangesPlainText) {
    EXPECT_EQ(editor_.GetText(), L"");
    editor_.SetText(L"d\u00E9j\u00E0\r\u0416 two");
    EXPECT_EQ(editor_.GetCharCount(), 10);
    EXPECT_EQ(editor_.GetLineCount(), 2);
    EXPECT_EQ(editor_.GetText({3, 6}), L"\u00E0\r\u0416");
    // An end beyond the text is cut back to it: 99 becomes 10.
    EXPECT_EQ(editor_.GetText({7, 99}), L"two");
    EXPECT_EQ(editor_.FindText(L"TWO"), (TextRange{7, 10}));
    EXPECT_EQ(editor_.FindText(L"TWO", {.match_case = true}), std::nullopt);
    EXPECT_EQ(editor_.FindText(L"tw", {.whole_word = true}), std::nullopt);

    editor_.SelectAll();
    EXPECT_EQ(editor_.GetSelection(), (TextRange{0, 10}));
    // Units 1 to 6 give way to the dash, which leaves d, - and two. Text set by the program does
    // not count as a modification.
    editor_.SetSelection(1, 7);
    editor_.SetText(L"-", kSelection);
    EXPECT_EQ(editor_.GetText(), L"d-two");
    EXPECT_FALSE(editor_.IsModified());

    editor_.SetTextFromBytes("caf\x8E");
    EXPECT_EQ(editor_.GetText(), L"caf\u00E9");

    // 40000 units are more than a signed 16-bit length can hold.
    const std::wstring long_text(40000, L'x');
    editor_.SetText(long_text);
    EXPECT_EQ(editor_.GetText(), long_text);
}

TEST_F(TextEditTest, OnlyKeysThatEditModify) {
    editor_.SetText(L"abc");
    editor_.SetSelection(3, 3);
    Press(0, key::kLeft);
    // The caret goes from 3 to 2, then Shift extends the selection to 1, so b is selected. The
    // typed letter replaces it, Return adds a line end, and Delete takes the c behind the caret.
    Press(0, key::kLeft, {.shift = true});
    EXPECT_EQ(editor_.GetSelection(), (TextRange{1, 2}));
    EXPECT_FALSE(editor_.IsModified());

    Press(L'\u0416');
    Press(0, key::kReturn, {.shift = true});
    Press(0, key::kDelete);
    EXPECT_EQ(editor_.GetText(), L"a\u0416\r");
    EXPECT_TRUE(editor_.IsModified());

    editor_.SetOption(kWantReturn, false);
    Press(0, key::kBackspace);
    Press(0, key::kReturn);
    EXPECT_EQ(editor_.GetText(), L"a\u0416");
}

TEST_F(TextEditTest, RefusesTypingWhenFullOrReadOnly) {
    editor_.SetMaxLength(2);
    for (const wchar_t character : {L'a', L'b', L'c'}) Press(character);
    editor_.SetOption(kReadOnly, true);
    Press(0, key::kBackspace);
    EXPECT_EQ(editor_.GetText(), L"ab");
}

TEST_F(TextEditTest, CutsPastesAndUndoes) {
    editor_.SetText(L"one two");
    // Forgets the setting of the text, so that the paste below is what Undo takes back.
    editor_.ClearUndo();
    EXPECT_FALSE(editor_.CanUndo());
    editor_.SetSelection(0, 4);
    editor_.Cut();
    editor_.SetSelection(3, 3);
    editor_.SetOption(kRichText, false);
    editor_.Paste();
    EXPECT_EQ(editor_.GetText(), L"twoone ");
    editor_.Undo();
    EXPECT_EQ(editor_.GetText(), L"two");
    EXPECT_TRUE(editor_.CanRedo());
    editor_.Redo();
    editor_.SetSelection(0, 3);
    editor_.Clear();
    EXPECT_EQ(editor_.GetText(), L"one ");
}

TEST_F(TextEditTest, InsertsAndMovesDroppedText) {
    editor_.SetText(L"01abc56789");
    editor_.SetSelection(2, 5);
    // The place is counted before the selected text is taken out. Place 8 lies before the 8; once
    // the three units at 2 are gone it becomes 5, and abc is selected at 5 to 8.
    editor_.InsertTextAt(L"abc", 8, true);
    EXPECT_EQ(editor_.GetText(), L"01567abc89");
    EXPECT_EQ(editor_.GetSelection(), (TextRange{5, 8}));
    editor_.InsertTextAt(L"abc", 8, true);
    EXPECT_EQ(editor_.GetText(), L"01567abc89") << "dropped on its own end";

    editor_.InsertStyledTextAt("{\\rtf1 \\b xy}", 1, false);
    EXPECT_EQ(editor_.GetText(editor_.GetSelection()), L"xy");
    EXPECT_EQ(editor_.GetTextStyle().bold, true);

    const VFrameTextEditDropInfo drop("x", DroppedTextKind::kAnsi, 4);
    // Without a handler nobody takes the drop, and the answer is false.
    EXPECT_FALSE(editor_.CallDropHandler(drop));
    int32_t dropped_at = 0;
    editor_.SetDropHandler([&](VFrameTextEdit&, const VFrameTextEditDropInfo& taken) {
        dropped_at = taken.GetPosition();
        return true;
    });
    EXPECT_TRUE(editor_.CallDropHandler(drop));
    EXPECT_EQ(dropped_at, 4);

    EXPECT_EQ(VFrameTextEditDropInfo("{\\rtf1 a\\b b}", DroppedTextKind::kRtf, 0).GetText(), L"ab");
    EXPECT_EQ(VFrameTextEditDropInfo("\xE9", DroppedTextKind::kAnsi, 0).GetText(), L"\u00E9");
    // The bytes of UTF-16 come low byte first: 16 04 is 0x0416.
    EXPECT_EQ(VFrameTextEditDropInfo("\x16\x04", DroppedTextKind::kUtf16, 0).GetText(), L"\u0416");
}

TEST_F(TextEditTest, StylesTheWholeTextOrTheSelection) {
    editor_.SetFontName(L"Courier New");
    editor_.SetFontSize(20);
    editor_.SetText(L"plain bold\rend");
    editor_.SetSelection(6, 10);
    // Justification belongs to paragraphs: all of "plain bold" goes to the right although just
    // "bold" is selected, and "end" does not.
    editor_.SetTextStyle({.bold = true, .color = kRedRGB, .justification = Justification::kRight});

    const NativeTextStyle whole = editor_.GetTextStyle(kWholeText);
    EXPECT_EQ(whole.font_name, L"Courier New");
    EXPECT_EQ(whole.size, 20);
    EXPECT_EQ(whole.italic, false);
    // An attribute that differs within the range has no value at all. The test asks whether one is
    // there, whereas italic above is there and false.
    EXPECT_FALSE(whole.bold || whole.color || whole.justification) << "mixed";
    EXPECT_EQ(editor_.GetSelection(), (TextRange{6, 10}));
    EXPECT_EQ(editor_.GetTextStyle().color, kRedRGB);
    EXPECT_EQ(editor_.GetJustification(), Justification::kRight);

    VFrameTextEdit copy(nullptr, kMultiLine | kRichText);
    copy.SetStyledText(editor_.GetStyledText({6, 10}));
    EXPECT_EQ(copy.GetText(), L"bold");
    EXPECT_EQ(copy.GetTextStyle(kWholeText).bold, true);

    editor_.SetText(L"new");
    EXPECT_EQ(editor_.GetTextStyle(kWholeText).bold, false);
    // A size of 0 falls back to 12.
    editor_.SetFontSize(0);
    EXPECT_EQ(editor_.GetFontSize(), 12);
}

TEST_F(TextEditTest, WhatIsTypedIntoAnEmptyTextTakesItsStyle) {
    editor_.SetOption(kRichText, false);
    editor_.SetBold(true);
    // There is no character yet to carry the style, so it has to be kept for the first one typed.
    editor_.SetFontSize(30);
    Press(L'a');
    EXPECT_EQ(editor_.GetTextStyle(kWholeText).bold, true);
    EXPECT_EQ(editor_.GetFontSize(), 30);
}

TEST_F(TextEditTest, SpeaksInWideColorsAndLengthByteNames) {
    editor_.SetFontName(L"Courier New");
    editor_.SetText(L"ab");
    editor_.SetSelection(0, 1);
    editor_.SetTextColor(WideRGB{0xFFFF, 513, 256}, kSelection);
    editor_.SetTextBackColor(WideRGB{0, 257, 0xFFFE}, kSelection);
    // The low byte of each 16-bit part counts, not the high one: 513 is 0x0201 and gives 1, and
    // 256 gives 0.
    EXPECT_EQ(editor_.GetTextStyle().color, MakeRGB(255, 1, 0));
    EXPECT_EQ(editor_.GetTextStyle().back_color, MakeRGB(0, 1, 254));

    editor_.SetAutoTextColor(kSelection);
    EXPECT_EQ(editor_.GetTextStyle().color, ::GetSysColor(COLOR_WINDOWTEXT));

    uint8_t name[256] = {};
    EXPECT_FALSE(editor_.GetFontNameP(name));
    editor_.SetFontName(L"Arial", kSelection);
    // True says that the text has more than one font. The buffer then reads Courier New, not the
    // Arial of the selected letter. Its first byte is the length, and the name follows without
    // needing a terminator.
    EXPECT_TRUE(editor_.GetFontNameP(name)) << "mixed";
    EXPECT_EQ(std::string(name + 1, name + 1 + name[0]), "Courier New");
}

TEST_F(TextEditTest, TheEditingKeysKeepACharacterOfTwoUnitsWhole) {
    constexpr std::wstring_view kText = L"a\U0001F600b";
    // The emoji takes units 1 and 2, so b stands at 3. Backspace from 3 must remove both units and
    // end at 1, and the arrows must step over both.
    const struct {
        KeyCode code;
        int32_t from;
        std::wstring_view text;
        int32_t to;
    } cases[] = {{key::kBackspace, 3, L"ab", 1},
                 {key::kDelete, 1, L"ab", 1},
                 {key::kLeft, 3, kText, 1},
                 {key::kRight, 1, kText, 3},
                 {key::kBackspace, 1, L"\U0001F600b", 0}};
    for (const auto& [code, from, text, to] : cases) {
        editor_.SetText(kText);
        editor_.SetSelection(from, from);
        Press(0, code);
        EXPECT_EQ(editor_.GetText(), text) << code;
        EXPECT_EQ(editor_.GetSelection(), (TextRange{to, to})) << code;
    }
}

TEST_F(TextEditTest, JumpsBeyondTheLastWordEndBehindIt) {
    editor_.SetText(L"Huber, David");
    // Five jumps are more than the text has words, so the caret must end at 12, behind the d. Had
    // it stopped before the d, the second Backspace would take the i instead.
    for (int jump = 0; jump < 5; ++jump) Press(0, key::kRight, {.control = true});
    Press(L'x');
    Press(0, key::kBackspace);
    Press(0, key::kBackspace);
    EXPECT_EQ(editor_.GetText(), L"Huber, Davi");
}

TEST_F(TextEditTest, OneFontNumberMasksTheText) {
    constexpr int16_t kPasswordFont = 102;
    editor_.SetFontById(kPasswordFont);
    EXPECT_TRUE(editor_.GetOption(kPassword));
    editor_.SetFontById(0);
    EXPECT_FALSE(editor_.GetOption(kPassword));
}

TEST_F(TextEditTest, ATextForAFinerDeviceNeedsMoreRoom) {
    editor_.SetText(L"x");
    const int32_t height = editor_.GetTextExtent().height;
    editor_.SetResolution(1200);
    // On a 96 dpi screen the factor is about 1200 / 96 = 12.5. Asking for more than 4 lets the
    // test pass on screens of somewhat under 300 dpi. Resolution 0 returns to the screen's own.
    EXPECT_GT(editor_.GetTextExtent().height, height * 4);
    editor_.SetResolution(0);
    EXPECT_EQ(editor_.GetTextExtent().height, height);
}

TEST_F(TextEditTest, ATextThatFitsTheFrameIsMeasuredWhole) {
    editor_.SetText(L"1\r2\r3");
    EXPECT_EQ(editor_.GetTextExtent({.through_metafile = true}), editor_.GetTextExtent());
}

TEST_F(TextEditTest, HoldsTheConverterOfItsScript) {
    EXPECT_EQ(editor_.GetScriptCode(), GetDefaultIntlMgr().GetLCID());
    constexpr int32_t kFrench = 1036;
    editor_.SetScript(kFrench);
    EXPECT_EQ(editor_.GetScriptCode(), kFrench);
}

TEST(TextLinks, OnlyWebAndMailAddressesOpen) {
    for (const wchar_t* link : {L"http://example.com", L"HTTPS://example.com/a?b", L"mailto:a@example.com"}) {
        EXPECT_TRUE(IsOpenableLink(link)) << link;
    }
    // Refused are file and server paths, an address without a scheme, a scheme with nothing behind
    // it, and an address that contains a quotation mark.
    for (const wchar_t* link :
         {L"file:///c:/a.exe", L"\\\\server\\a.exe", L"www.example.exe", L"http://", L"mailto:a\" /b"}) {
        EXPECT_FALSE(IsOpenableLink(link)) << link;
    }
}

}  // namespace
}  // namespace oldpack
