/*
 * Checks how text is measured, wrapped, aligned, cut and rotated, largely by drawing into a 160 by
 * 160 canvas and reading the ink back. The fixture sets one font, and its box leaves 20 pixels
 * free on all sides, so that ink outside the box is seen. Many expected places are computed from
 * measured widths and line heights, because glyph sizes depend on the fonts of the system.
 */
#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "graphics/painter/text_layout.h"
#include "support/canvas.h"
#include "support/processor_time.h"
#include "values/strings/byte_string.h"

namespace oldpack {
namespace {

using H = HorizontalAlign;
using V = VerticalAlign;

class PainterText : public testing::Test {
protected:
    PainterText() {
        canvas.SetFontName(L"Arial");
        canvas.SetFontSize(16, FontUnit::kPixels);
    }

    // Reads the font selected in the device, so a changed setting shows here only once it has been
    // applied there, as by UpdateFont.
    LOGFONTW SelectedFont() {
        LOGFONTW font = {};
        ::GetObjectW(::GetCurrentObject(canvas.GetDC(), OBJ_FONT), sizeof font, &font);
        return font;
    }

    int32_t WidthOf(std::wstring_view text) { return static_cast<int32_t>(canvas.GetStringWidth(text)); }

    VRect InkOfCell(const VStringView& text, H horizontal, V vertical, bool wrap = false) {
        canvas.Clear();
        canvas.DrawTextInRect(text, horizontal, vertical, kBox, wrap);
        return canvas.Ink();
    }

    static constexpr VRect kBox{20, 20, 120, 120};
    Canvas canvas{160, 160};
};

TEST_F(PainterText, TheFontFollowsItsSettingsAndIsScaledOnlyWhenStale) {
    const int32_t dpi = ::GetDeviceCaps(canvas.GetDC(), LOGPIXELSY);
    canvas.SetFontName(std::wstring(70, L'x'));
    canvas.SetFontSize(72);
    canvas.SetFontStyle(kFontBold | kFontUnderline | kFontShadow);
    canvas.SetTextAngle(-90);
    canvas.UpdateFont();
    const LOGFONTW font = SelectedFont();
    // A LOGFONT face name has 32 characters with its terminator, which leaves 31 of the 70.
    EXPECT_EQ(font.lfFaceName, std::wstring(31, L'x'));
    // 72 points are one inch and so equal the device's dots per inch. A negative lfHeight means
    // character height, and the escapement is in tenths of a degree.
    EXPECT_EQ(std::tuple(font.lfHeight, font.lfWeight, font.lfUnderline, font.lfItalic, font.lfEscapement),
              std::tuple(-dpi, FW_BOLD, 1, 0, -900));

    // Setting the same size again does not make the font stale, so the scale of 2 has no effect
    // until InvalidateFont is called.
    canvas.SetFontSize(72);
    canvas.UpdateFont(2);
    EXPECT_EQ(SelectedFont().lfHeight, -dpi);
    canvas.InvalidateFont();
    canvas.UpdateFont(2);
    EXPECT_EQ(SelectedFont().lfHeight, -2 * dpi);
    canvas.SetFontUnderline(false);
    canvas.SetFontItalic(true);
    canvas.UpdateFont();
    EXPECT_EQ(std::tuple(SelectedFont().lfWeight, SelectedFont().lfUnderline, SelectedFont().lfItalic != 0),
              std::tuple(FW_BOLD, 0, true));
}

TEST_F(PainterText, AMeasuringPainterAgreesWithTheDevice) {
    VComputingPainter measurer;
    measurer.SetFontName(L"Arial");
    measurer.SetFontSize(16, FontUnit::kPixels);
    EXPECT_EQ(measurer.GetStringWidth(L"Wide"), WidthOf(L"Wide"));
    EXPECT_EQ(measurer.GetCharWidth(L'\u0416'), WidthOf(L"\u0416"));
    TEXTMETRICW metrics;
    ::GetTextMetricsW(canvas.GetDC(), &metrics);
    EXPECT_EQ(measurer.GetLineHeight(), metrics.tmHeight);
    EXPECT_EQ(measurer.GetFontAscent(), metrics.tmAscent + metrics.tmExternalLeading);
}

TEST_F(PainterText, ThePositionCarriesFractionsAndFollowsDrawing) {
    canvas.MoveTo(10, 40);
    // The position grows to 10.3, 10.6, 10.9 and 11.2 and is rounded only when read. Rounding at
    // each step would keep it at 10.
    for (const double expected : {10, 11, 11, 11}) {
        canvas.Move(0.3, 0);
        EXPECT_EQ(canvas.GetTextPosition().x, expected);
    }
    canvas.PushOrigin(5, 5);
    canvas.PushTextPosition();
    canvas.DrawString(L"HH");
    EXPECT_EQ(canvas.GetTextPosition().x, 11 + WidthOf(L"HH"));
    // The position is relative to the origin, the ink is not: the baseline is at 40 + 5 = 45 and
    // the left edge at 11 + 5 = 16, give or take the side bearing of the H.
    EXPECT_EQ(canvas.Ink().Bottom(), 45);
    EXPECT_NEAR(canvas.Ink().left, 16, 2);
    canvas.PopTextPosition();
    EXPECT_EQ(canvas.GetTextPosition().x, 11);
    canvas.AdvanceText(1.9F);
    EXPECT_EQ(canvas.GetTextPosition().x, 13);

    canvas.PushZoom(2, 2);
    canvas.MoveTo(5.5, 20);
    canvas.AdvanceText(1.9F);
    // 5.5 + 1.9 = 7.4 reads as 7. Had the start been rounded to 6 first, 7.9 would read as 8.
    EXPECT_EQ(canvas.GetTextPosition().x, 7);
}

TEST_F(PainterText, ModeAndBackColorTakeEffectBetweenTwoTexts) {
    canvas.MoveTo(0, 20);
    // A space has no ink of its own, so only an opaque background can give color. This one is
    // drawn before the mode changes, so that settings already in use have to be replaced.
    canvas.DrawString(L" ");
    canvas.SetTextMode(TextMode::kOpaque);
    for (const ColorRef color : {kRedRGB, kBlueRGB}) {
        canvas.SetFillBackColorRGB(color);
        canvas.DrawString(L" ");
        EXPECT_GT(canvas.Count(color), 0);
    }
}

TEST_F(PainterText, OneLineIsAlignedOrCutWithinItsBox) {
    const auto ink_of = [&](std::wstring_view text, H horizontal, V vertical) {
        canvas.Clear();
        canvas.DrawTextBox(text, horizontal, vertical, kBox, TextFit::kEllipsis);
        return canvas.Ink();
    };
    const VRect first = ink_of(L"H", H::kLeft, V::kTop);
    const VPoint spare = {kBox.width - WidthOf(L"H"), kBox.height - canvas.GetLineHeight()};
    // Text at the left starts one pixel further in than the other alignments do, hence the -1 here
    // and below. kDefault centers the text.
    EXPECT_EQ(ink_of(L"H", H::kRight, V::kBottom), first.MovedBy({spare.x - 1, spare.y}));
    EXPECT_EQ(ink_of(L"H", H::kDefault, V::kCenter), first.MovedBy({spare.x / 2 - 1, spare.y / 2}));

    const VRect cut = ink_of(std::wstring(40, L'H'), H::kLeft, V::kTop);
    EXPECT_LE(cut.Right(), kBox.Right() + 1);
    EXPECT_LT(canvas.Ink({cut.Right() - 8, 0, 8, 160}).height, first.height / 2) << "it ends in dots";
}

TEST_F(PainterText, WrappedLinesBreakAfterSpacesAndStayInTheBox) {
    using Lines = std::vector<std::wstring_view>;
    const int32_t width = WidthOf(L"one one ");
    // Lines keep their trailing space, and that space counts in the width. In the second case the
    // rest of the text stays in one line from the word that is too wide on.
    EXPECT_EQ(BreakAtSpaces(canvas.GetDC(), L"one one one one one one", width),
              (Lines{L"one one ", L"one one ", L"one one"}));
    EXPECT_EQ(BreakAtSpaces(canvas.GetDC(), L"a unbreakable word", width),
              (Lines{L"a ", L"unbreakable word"}));

    canvas.DrawTextBox(L"HH HH HHHHHHHHHHHH", H::kLeft, V::kTop, {20, 20, 40, 45}, TextFit::kWrap);
    // The union equals the box only if no ink lies outside it. Ink higher than two lines shows
    // that a third line has begun.
    EXPECT_EQ(VRect(20, 20, 40, 45).Union(canvas.Ink()), VRect(20, 20, 40, 45));
    EXPECT_GT(canvas.Ink().height, 2 * canvas.GetLineHeight());
}

// A formula can make a word of a million letters.
TEST_F(PainterText, AnEndlessWordWrapsInTimeThatGrowsWithItsLength) {
    std::wstring word;
    while (word.size() < 1'000'000) word += L"a-b";
    const double start = ProcessorSeconds();
    // The height shows that the text was really laid out and not given up early.
    EXPECT_GT(canvas.GetTextSize(word, 2000).height, 50'000);
    EXPECT_LT(ProcessorSeconds() - start, 10);
}

// An amount in a Hebrew text would be garbled if its digits got the widths of other letters.
TEST_F(PainterText, ALeftwardTextThatIsSetCloserKeepsItsLettersApart) {
    const std::wstring text = L"\u05D5\u05D5\u05D5\u05D5\u05D5 80808";
    const auto gaps = [&](int32_t width) {
        canvas.Clear();
        canvas.MoveTo(20, 40);
        canvas.DrawStringWithin(text, width);
        const VRect ink = canvas.Ink();
        int32_t count = 0;
        // A gap is counted at each empty column right after one with ink. Letters pushed into each
        // other would close gaps and lower the count.
        for (int32_t x = ink.left; x < ink.Right(); ++x)
            count += canvas.Ink({x, 0, 1, 160}).IsEmpty() && !canvas.Ink({x - 1, 0, 1, 160}).IsEmpty();
        return count;
    };
    canvas.SetFontSize(30, FontUnit::kPixels);
    const int32_t natural = WidthOf(text);
    EXPECT_EQ(gaps(natural - 8), gaps(natural));
    // The order in which the two arguments above are evaluated is open, so either text may be on
    // the canvas. Both have to fit this width.
    EXPECT_LE(canvas.Ink().width, natural);
}

TEST_F(PainterText, TabsAndCharactersOfTwoUnitsAreNoRowsOfBoxes) {
    for (const bool wrap : {false, true}) {
        SCOPED_TRACE(wrap);
        // A tab is to look like four spaces, and further down it must also measure like them.
        InkOfCell(L"a    b", H::kLeft, V::kTop, wrap);
        const Drawing expected = canvas.Rows();
        InkOfCell(L"a\tb", H::kLeft, V::kTop, wrap);
        EXPECT_EQ(canvas.Rows(), expected);

        // One glyph, or the one box of a font without it. Each half by itself has a box.
        const int32_t pair = InkOfCell(L"\U0001F600", H::kLeft, V::kTop, wrap).width;
        EXPECT_GT(pair, 0);
        EXPECT_LT(pair, InkOfCell(L"\xD83D\xD83D", H::kLeft, V::kTop, wrap).width);
    }
    EXPECT_EQ(canvas.GetTextSize(L"a\tb"), canvas.GetTextSize(L"a    b"));
    EXPECT_EQ(canvas.GetTextSize(L"\U0001F600").width, WidthOf(L"\U0001F600"));
}

TEST_F(PainterText, ATextWithCharactersOfTwoUnitsWrapsLikeAnyOther) {
    const std::wstring word = L"\U0001F600\U0001F600\U0001F600";
    // Measuring with a width keeps two pixels of it free, so 4 more than the word are enough for
    // one line.
    const int32_t width = WidthOf(word) + 4;
    const int32_t line = canvas.GetTextSize(word).height;
    EXPECT_EQ(canvas.GetTextSize(word + L" " + word, width).height, 2 * line);
    EXPECT_EQ(canvas.GetTextSize(word + word, width).height, 2 * line) << "a word that is too long";
    EXPECT_EQ(canvas.GetTextSize(word + L"\r\n" + word).height, 2 * line);
    EXPECT_LE(InkOfCell(word + word + word + word, H::kRight, V::kTop, true).Right(), kBox.Right());
}

// Wine would write more widths than there are characters. The heap is checked as they are freed.
TEST_F(PainterText, MarksOnLeftwardLettersBesideAnEmojiOverrunNothing) {
    for (const wchar_t* word :
         {L" \u05E9\u05C1\u05B8\u05DC\uFDFA\u0301", L"\u202E\u0915\u094D\u0937", L"\u200F\U0001F600"}) {
        std::wstring text = L"\U0001F600";
        // The text is measured after each addition, so every word is tried at twenty lengths.
        for (int count = 0; count < 20; ++count) {
            text += word;
            EXPECT_GT(canvas.GetTextSize(text, 2000).height, 0);
        }
    }
}

TEST_F(PainterText, ByteStringsLookLikeTheirCharacters) {
    // GDI's DrawText takes an ampersand as a mnemonic prefix by default, which must not happen
    // here. The accented letter is not ASCII, so the byte strings have to be decoded and not just
    // widened.
    InkOfCell(L"R&D \u00e9", H::kLeft, V::kTop);
    const Drawing expected = canvas.Rows();
    VMacText mac;
    VAnsiText ansi;
    for (VString* text : std::initializer_list<VString*>{&mac, &ansi}) {
        text->FromString(L"R&D \u00e9");
        InkOfCell(*text, H::kLeft, V::kTop);
        EXPECT_EQ(canvas.Rows(), expected);
        EXPECT_EQ(canvas.GetTextSize(*text).width, WidthOf(L"R&D \u00e9"));
    }
}

TEST_F(PainterText, CellTextIsMeasuredAsItIsLaidOut) {
    const int32_t line = canvas.GetLineHeight();
    EXPECT_EQ(canvas.GetTextSize(L"HH\rH"), (VExtent{WidthOf(L"HH"), 2 * line}));
    // Two pixels beyond the text are needed to stay on one line. With one, the text wraps, and the
    // given width is returned in place of the widest line.
    EXPECT_EQ(canvas.GetTextSize(L"HH HH", WidthOf(L"HH HH") + 2).height, line);
    EXPECT_EQ(canvas.GetTextSize(L"HH HH", WidthOf(L"HH HH") + 1),
              (VExtent{WidthOf(L"HH HH") + 1, 2 * line}));
    EXPECT_EQ(canvas.GetTextSize(L"", 50), (VExtent{50, 0}));

    const VRect first = InkOfCell(L"HH", H::kLeft, V::kTop);
    // One pixel is kept free at each side, hence the 2. Vertically there is no such margin.
    EXPECT_EQ(InkOfCell(L"HH", H::kRight, V::kBottom),
              first.MovedBy({kBox.width - 2 - WidthOf(L"HH"), kBox.height - line}));
    EXPECT_LE(InkOfCell(std::wstring(40, L'H'), H::kLeft, V::kTop).Right(), kBox.Right() - 1);
}

TEST_F(PainterText, LinesAndTheirUnderlinesAreCutAtTheCellsEdge) {
    canvas.SetFontUnderline(true);
    // Nine lines of at least 16 pixels need 144 and overflow the 120 of the box. Trying all
    // heights over the span of a line moves the cut through letters, underlines and the space
    // between them.
    for (int32_t height = kBox.height - canvas.GetLineHeight(); height <= kBox.height; ++height) {
        const VRect cell(kBox.Position(), {kBox.width, height});
        canvas.Clear();
        canvas.DrawTextInRect(L"H\rH\rH\rH\rH\rH\rH\rH\rH", H::kLeft, V::kBottom, cell, false);
        EXPECT_EQ(VRect(cell).Union(canvas.Ink()), cell) << height;
    }
}

TEST_F(PainterText, RotatedLinesLandWholeInTheCornerAskedFor) {
    const VExtent upright = InkOfCell(L"HHHH\rHHHH", H::kLeft, V::kTop).Size();
    for (const float angle : {90, -90, 180}) {
        SCOPED_TRACE(angle);
        canvas.SetTextAngle(angle);
        const VRect first = InkOfCell(L"HHHH\rHHHH", H::kLeft, V::kTop);
        const VRect last = InkOfCell(L"HHHH\rHHHH", H::kRight, V::kBottom);
        for (const VRect& ink : {first, last}) {
            // A quarter turn swaps width and height, a half turn keeps them. The 3 leaves room for
            // glyphs that are rasterized differently when turned.
            EXPECT_NEAR(ink.width, angle == 180 ? upright.width : upright.height, 3);
            EXPECT_NEAR(ink.height, angle == 180 ? upright.height : upright.width, 3);
        }
        EXPECT_TRUE(VRect(kBox.Position(), {10, 10}).ContainsPoint(first.Position()));
        // With 11 the area still contains 140, the value of Right() and Bottom() for ink that
        // reaches the last pixel of the box.
        EXPECT_TRUE(VRect(kBox.Right() - 10, kBox.Bottom() - 10, 11, 11)
                        .ContainsPoint({last.Right(), last.Bottom()}));
    }
    // The angle is still 180. Wrapped text must come out exactly as large as upright text, without
    // the tolerance of 3, and the rotated font must be selected again afterwards.
    EXPECT_EQ(InkOfCell(L"HHHH\rHHHH", H::kLeft, V::kTop, true).Size(), upright);
    EXPECT_EQ(SelectedFont().lfEscapement, 1800);
}

}  // namespace
}  // namespace oldpack
