/*
 * Draws a sheet into a canvas in memory and judges the result by its pixels: the color at a point,
 * the bounds of the ink, or the whole drawing compared with another one. The usual course is to
 * fill and style cells, draw, and then probe places computed from the cells' rectangles. The
 * probes read what the last drawing left, so a change of the sheet shows only after drawing again.
 * Row heights and pictures of ranges are measured without the canvas where pixels would say no
 * more, and one test paints a real window to count its GDI objects.
 */
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/picture.h"
#include "model/styles/display_format.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/printing/range_picture.h"
#include "sheet/view/widgets.h"
#include "support/processor_time.h"
#include "support/shown_sheet.h"
#include "support/test_host.h"

namespace {

// The canvas and the first pane share their coordinates as long as the pane is not scrolled, so a
// cell's rectangle can be used on the canvas as it is.
class SheetDrawing : public testing::Test {
protected:
    /// Draws what the first pane shows of the cells.
    const Canvas& Drawn() {
        // Ink of the drawing before would otherwise stay wherever the new one draws nothing.
        canvas_.Clear();
        sheet_.View().DrawContent(canvas_, nullptr);
        return canvas_;
    }
    /// Without its grid lines.
    VRect Inside(std::wstring_view cell) const {
        // The last pixel column and row of a cell belong to its grid lines. For a cell with top 0
        // and height 20 the result has height 19, and its Bottom() is 19, the very row of the grid
        // line; some tests probe there.
        const VRect rect = sheet_->GetCellRect(At(cell), Zoom::kZoomed);
        return {rect.left, rect.top, rect.width - 1, rect.height - 1};
    }
    // Looks a little inside the corner, because the frame of the current cell covers the corner
    // pixel itself.
    ColorRef BackOf(std::wstring_view cell) const {
        return canvas_.At(Inside(cell).left + 3, Inside(cell).top + 1);
    }
    VRect InkOf(std::wstring_view cell) const { return canvas_.Ink(Inside(cell)); }
    void Color(std::wstring_view range, uint32_t color) const {
        sheet_->ApplyStyle(Block(range), {.back_color = tsColorPair::Both(color)});
    }
    // A selection would tint and frame cells and so spoil the colors and the ink that the tests
    // look for.
    void SetUp() override { sheet_->DeselectAll(kChooseCell, RedrawMode::kNone); }

    ShownSheet sheet_;
    Canvas canvas_{540, 360};
};

/// Counts how often it is drawn.
class CountedCell : public tsCellData {
public:
    // Clones count into the same variable, so it does not matter which copy the sheet draws. The
    // variable has to live as long as anything may draw the cell.
    explicit CountedCell(int& count) : count_(count) {}
    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<CountedCell>(count_); }
    void WriteToStream(VStream&) const override {}
    void Draw(const tsCellDrawing&) override { ++count_; }

private:
    int& count_;
};

TEST_F(SheetDrawing, BackColorsComeFromTheCellThenTheRangeThenTheStyleSheetThenTheDefault) {
    constexpr ColorRef kYellow = MakeRGB(255, 255, 0);
    // Rows alternate: A1 lies in an odd row and is yellow, while A2 lies in an even one, where
    // transparent lets the white ground through.
    sheet_->Styles().default_cell.back_color = {.even = kTransparentColor, .odd = kYellow};
    const uint16_t named = sheet_->GetOrAddStyleSheet(L"Named");
    sheet_->SetStyleSheetStyle(named, {.back_color = tsColorPair::Both(kBlueRGB)});
    Color(L"B1:C8", kGreenRGB);
    Color(L"B1", kRedRGB);
    // Transparent is a color of its own and ends the search. B3 shows white instead of the green
    // of its range, and A3 white instead of the yellow of odd rows.
    Color(L"B3", kTransparentColor);
    Color(L"A3", kTransparentColor);
    // Both cells name the same style sheet, but C5 lies in the green range, which goes before it.
    // Only D5 turns blue.
    for (const wchar_t* cell : {L"C5", L"D5"})
        sheet_->SetCellStyleObject(At(cell), MakeRef<tsStyleObject>(tsCellStyle{.style_sheet = named}));

    Drawn();
    const std::pair<const wchar_t*, ColorRef> expected[] = {
        {L"A1", kYellow},   {L"A2", kWhiteRGB}, {L"A3", kWhiteRGB}, {L"B1", kRedRGB},
        {L"B2", kGreenRGB}, {L"B3", kWhiteRGB}, {L"C5", kGreenRGB}, {L"D5", kBlueRGB}};
    for (const auto& [cell, color] : expected) EXPECT_EQ(BackOf(cell), color) << cell;
}

// A formula can make a text of a million letters, over which the system would take minutes.
TEST_F(SheetDrawing, AnEndlessTextLooksLikeALongOneAndTakesNoLonger) {
    // The text goes in raw, so that no part of it is taken for a number or a formula.
    const auto enter = [&](std::wstring_view part, int32_t count) {
        std::wstring text;
        for (int32_t i = 0; i < count; ++i) text += part;
        sheet_->SetCellValue(At(L"B2"), std::make_unique<VText>(text), tsEntry::kRaw);
    };
    sheet_->ResizeLine(Axis::kRows, 2, 100);
    const tsCellStyle styles[] = {
        {.placement = {.horizontal = tsHorizontalAlignment::kLeft}},
        {.placement = {.horizontal = tsHorizontalAlignment::kRight}},
        {.wrap = tsFlag::kOn, .placement = {.vertical = tsVerticalAlignment::kTop}},
        {.placement = {.vertical = tsVerticalAlignment::kTop, .rotation = tsRotation::kUpwards}}};
    // The parts differ in where a long text may be cut: at a hyphen, between letters that run from
    // right to left, within a character of two UTF-16 units, and at a line break.
    for (const wchar_t* part : {L"ab-", L"\u05D0 1", L"\U0001F600", L"a\r"}) {
        for (const tsCellStyle& style : styles) {
            SCOPED_TRACE(testing::Message() << part << ' ' << &style - styles);
            sheet_->ApplyStyle(Block(L"B2"), style);
            enter(part, 600);
            // 600 repeats already reach far beyond the canvas, so the 200'000 below may not change
            // a pixel.
            const Drawing expected = Drawn().Rows();
            enter(part, 200'000);
            // Taken after the text is entered, so that the limit covers the drawing and not the
            // making of the text.
            const double start = ProcessorSeconds();
            EXPECT_EQ(Drawn().Rows(), expected);
            EXPECT_LT(ProcessorSeconds() - start, 3);
        }
    }
}

TEST_F(SheetDrawing, TextsLieLeftNumbersRightAndHiddenCellsShowNothing) {
    sheet_.Enter(L"A1", L"abc");
    sheet_.Enter(L"A2", L"12");
    sheet_.Enter(L"A3", L"secret");
    // The value 15 is narrow and the formula's text is wide, so the width of the ink below tells
    // which of them was drawn.
    sheet_.Enter(L"A4", L"=A2+1+1+1");
    sheet_->ApplyStyle(Block(L"A3"), {.hidden = tsFlag::kOn});
    Drawn();
    EXPECT_LT(InkOf(L"A1").Right(), 40);
    EXPECT_GT(InkOf(L"A2").left, 80);
    EXPECT_TRUE(InkOf(L"A3").IsEmpty());
    EXPECT_GT(InkOf(L"A4").left, 80);

    sheet_->Settings().references_shown = true;
    Drawn();
    EXPECT_GT(InkOf(L"A2").left, 80);
    // The formula now lies left like a text, while the plain number in A2 keeps its place at the
    // right.
    EXPECT_LT(InkOf(L"A4").left, 10);
    EXPECT_GT(InkOf(L"A4").width, 50);
}

TEST_F(SheetDrawing, TextSpillsOverEmptyNeighboursAlsoWhenOnlyTheyAreRedrawn) {
    const std::wstring long_text(30, L'W');
    sheet_.Enter(L"A1", long_text);
    // A space leaves no ink but makes the cell count as filled, so the text from A1 has to stop
    // before C1.
    sheet_->SetCell(At(L"C1"), sheet_->MakeCellFromValue(At(L"C1"), std::make_unique<VText>(L" ")));
    Drawn();
    EXPECT_GT(InkOf(L"B1").width, 100);
    EXPECT_TRUE(InkOf(L"C1").IsEmpty());

    canvas_.Clear();
    // A1 is not in the range, yet its text has to be found from B1, and drawing it must not touch
    // A1 itself.
    sheet_.View().DrawRanges(canvas_, {Block(L"B1")}, nullptr);
    EXPECT_GT(InkOf(L"B1").width, 100);
    EXPECT_TRUE(InkOf(L"A1").IsEmpty());
}

TEST_F(SheetDrawing, ACellIsDrawnOnceHoweverManyNeighboursAskForIt) {
    int in_view = 0;
    int out_of_view = 0;
    sheet_->SetCell(At(L"B2"), std::make_unique<CountedCell>(in_view));
    // Row 3 is empty up to Z3, so the cells in view may all have to ask whether its text reaches
    // them. It still gets one call for each of the two drawings.
    sheet_->SetCell(At(L"Z3"), std::make_unique<CountedCell>(out_of_view));
    Drawn();
    Drawn();
    EXPECT_EQ(in_view, 2);
    EXPECT_EQ(out_of_view, 2);
}

TEST_F(SheetDrawing, GridLinesFollowTheSettingsAndSpareJoinedCells) {
    sheet_->Settings().grid_lines[Axis::kRows].color = kRedRGB;
    sheet_->Settings().grid_lines[Axis::kColumns].color = kBlueRGB;
    // Only the line between the two joined cells goes: the one below B2 turns white, while those
    // below B3 and at the right of B2 stay.
    sheet_->ApplyStyle(Block(L"B2:B3"), {.grid_join = tsFlag::kOn});
    const auto below = [&](const wchar_t* cell) {
        return canvas_.At(Inside(cell).left, Inside(cell).Bottom());
    };
    Drawn();
    EXPECT_EQ(below(L"B1"), kRedRGB);
    EXPECT_EQ(below(L"B2"), kWhiteRGB);
    EXPECT_EQ(below(L"B3"), kRedRGB);
    EXPECT_EQ(below(L"C2"), kRedRGB);
    EXPECT_EQ(canvas_.At(Inside(L"B2").Right(), Inside(L"B2").top), kBlueRGB);

    sheet_->Settings().grid_lines[Axis::kRows].shown = false;
    EXPECT_EQ(Drawn().Count(kRedRGB), 0);
    EXPECT_GT(canvas_.Count(kBlueRGB), 0);
    // This switch goes before those of the two axes: the column lines are still set as shown, yet
    // nothing is drawn.
    sheet_->Settings().grid_lines_shown = false;
    EXPECT_TRUE(Drawn().Ink().IsEmpty());
}

TEST_F(SheetDrawing, TheSelectionIsTintedAndTheCurrentCellFramed) {
    sheet_->SetSelection(Block(L"B2:C3"), SelectionChange::kReplace, At(L"B2"), RedrawMode::kNone);
    Drawn();
    // The current cell belongs to the selection but keeps its own back color; only the others are
    // tinted, all alike.
    EXPECT_EQ(BackOf(L"B2"), kWhiteRGB);
    EXPECT_EQ(canvas_.At(Inside(L"B2").left, Inside(L"B2").top), kBlackRGB);
    EXPECT_NE(BackOf(L"C2"), kWhiteRGB);
    EXPECT_EQ(BackOf(L"B3"), BackOf(L"C2"));
    EXPECT_EQ(BackOf(L"D2"), kWhiteRGB);
}

TEST_F(SheetDrawing, ABorderStaysInSightWhileItsCellIsEdited) {
    tsBorders box;
    for (const tsBorderSide side : kBorderSides) box[side].style = kBorderThinnest;
    sheet_->ApplyBordersToRange(Block(L"B2"), box);
    sheet_->SetSelection(Block(L"B2"), SelectionChange::kReplace, At(L"B2"), RedrawMode::kNone);
    sheet_->Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
    ASSERT_TRUE(sheet_->IsEditing());
    // The border lies on the pixel row of the grid line, which the open editor must leave free.
    // The point is 9 pixels in, away from the left border.
    EXPECT_EQ(Drawn().At(Inside(L"B2").left + 9, Inside(L"B2").Bottom()), kBlackRGB);
}

// The number's column is as wide as it needs without zoom.
TEST_F(SheetDrawing, AFittedNumberKeepsItsMinusAtAnyZoom) {
    for (const wchar_t* number : {L"-250", L"-98765", L"-7"}) {
        // The loop over the zooms ends at 90, and the width has to be fitted at 100 for the next
        // number too.
        sheet_->SetZoom(100);
        sheet_.Enter(L"B2", number);
        sheet_->ResizeLine(Axis::kColumns, 2, sheet_->GetDefaultColumnWidth(2, 1, 9));
        for (const int16_t zoom : {50, 60, 75, 90}) {
            sheet_->SetZoom(zoom);
            Drawn();
            const VRect ink = InkOf(L"B2");
            // Measures the leftmost pixel column of the ink. A minus is at most 2 pixels high
            // there; a digit or a mark in its place would be higher.
            EXPECT_LE(canvas_.Ink({ink.left, ink.top, 1, ink.height}).height, 2) << number << " at " << zoom;
        }
    }
}

TEST_F(SheetDrawing, ARangePictureShowsTheRangeWithoutZoomAndIsBounded) {
    Color(L"C3", kRedRGB);
    sheet_->SetZoom(200);
    const VPicture picture(GetRangePicture(*sheet_, Block(L"B2:C3")));
    const int32_t row = sheet_->GetRowHeight(1, Zoom::kUnzoomed);
    EXPECT_NEAR(picture.Width(), 2 * kStandardColumnWidth + 6, 1);
    EXPECT_NEAR(picture.Height(), 2 * row + 6, 1);
    canvas_.DrawPicture(picture);
    // This point lies in the second column and row of the picture, which is C3. The next one lies
    // in B3.
    EXPECT_EQ(canvas_.At(kStandardColumnWidth + 50, row + 10), kRedRGB);
    EXPECT_EQ(canvas_.At(50, row + 10), kWhiteRGB);

    // The nineteenth column passes the limit.
    const tsRange first_row{1, 1, kEndOfSheet, 1};
    // The range runs to the end of the sheet, but the empty columns after the limit are left out.
    EXPECT_NEAR(GetRangePicture(*sheet_, first_row)->GetWidth(), 19 * kStandardColumnWidth + 6, 1);
    // T is the twentieth column, the first one left out. With content there the result is null
    // rather than a picture without it.
    sheet_.Enter(L"T1", L"lost");
    EXPECT_EQ(GetRangePicture(*sheet_, first_row), nullptr) << "half a table looks like a whole one";
}

TEST_F(SheetDrawing, TheHostDrawsItsPicturesInTheFormatOfTheirCell) {
    sheet_->SetCellValue(At(L"B2"), std::make_unique<CKIT_VPictureData>());
    const WideServiceSpy drawn(Service::kDrawPicture);
    for (const uint16_t format : {1, 6, 7, 8}) {
        sheet_->ApplyStyle(Block(L"B2"), {.formats = {.picture = format}});
        Drawn();
        // Stops here if the host was not called, since back() needs at least one call.
        ASSERT_FALSE(drawn.Calls().empty());
        EXPECT_EQ(drawn.Calls().back().main.long_value, format);
    }
}

TEST_F(SheetDrawing, AWholeWindowDrawsWithoutLeakingGdiObjects) {
    sheet_.Enter(L"A1", L"A title that is too long for its cell");
    sheet_->ApplyStyle(Block(L"A1"), {.font = {.size = 14}});
    for (int32_t row = 3; row <= 8; ++row) {
        const std::wstring number = std::to_wstring(row);
        sheet_.Enter(L"A" + number, L"Item " + number);
        // Gives -25 in row 3, 0 in row 4 and 100 in row 8, so both signs are drawn.
        sheet_.Enter(L"B" + number, std::to_wstring(row * 25 - 100));
        sheet_.Enter(L"C" + number, L"=B" + number + L"*1.5");
    }
    sheet_.Enter(L"D3", L"\x12");
    Color(L"A2:D2", MakeRGB(220, 230, 245));
    sheet_->Settings().sort_column = 2;
    sheet_->SetSelection(Block(L"B4:C6"), SelectionChange::kReplace, At(L"B4"), RedrawMode::kNone);
    // The first painting may create objects that are kept for later ones, so the count is taken
    // after it.
    sheet_.Paint();
    sheet_.Window().SaveScreenshot("sheet");

    const int32_t objects = CountGdiObjects();
    sheet_.Paint();
    EXPECT_EQ(CountGdiObjects(), objects);
}

TEST_F(SheetDrawing, RowTitlesMayShowTheHeights) {
    // Returns a copy of the pixels, so the first result survives the second drawing.
    const auto titles = [&] {
        canvas_.Clear();
        sheet_.View(kFirstPane, PanePart::kRowHeader).DrawContent(canvas_, nullptr);
        return canvas_.Rows();
    };
    const auto numbers = titles();
    sheet_->Settings().row_heights_as_titles = true;
    EXPECT_NE(titles(), numbers);
}

TEST(CalcStatusBar, ShowsItsCommandsValueUnderARule) {
    const TestWindow window(200, 40);
    window.Area().commands.AddCommand(100, L"");
    auto& bar = window.Area().MakeSubFrame<tsCalcStatusBar>(kRedRGB);
    bar.SetBounds({0, 0, 120, 20}, RedrawMode::kNone);
    Canvas canvas(120, 20);
    bar.Draw(canvas);
    EXPECT_TRUE(canvas.Ink().IsEmpty()) << "without a command";

    bar.SetCommand(100);
    window.Area().SetCommandValueString(100, L"Ready");
    bar.Draw(canvas);
    // The rule is probed at the right, beyond the text, and the text from row 2 on, below the
    // rule, so neither is taken for the other.
    EXPECT_EQ(canvas.At(110, 0), kBlackRGB);
    EXPECT_GT(canvas.Ink({0, 2, 120, 17}).width, 20);
    EXPECT_LT(canvas.Ink({0, 2, 120, 17}).Right(), 60);
}

TEST_F(SheetDrawing, AFigureThatDoesNotFitIsNotCutButShortened) {
    // Draws B1 with just this style. Without the clearing, the style of the call before would
    // still take part.
    const auto ink_of_b1 = [&](std::wstring_view typed, tsEntry entry, const tsCellStyle& style) {
        sheet_->ClearStyles(Block(L"B1"));
        sheet_->ApplyStyle(Block(L"B1"), style);
        sheet_->SetCellValue(At(L"B1"), std::make_unique<VText>(typed), entry);
        return Drawn().Rows();
    };
    const tsCellStyle right{.placement = {.horizontal = tsHorizontalAlignment::kRight}};
    // Compares pixels: the figure passes if it looks like one of the given texts entered raw and
    // set right. Several are allowed, as the font decides how many digits or marks fit.
    const auto shows = [&](std::wstring_view typed, const tsCellStyle& style,
                           std::initializer_list<const wchar_t*> texts) {
        const auto drawn = ink_of_b1(typed, tsEntry::kAsTyped, style);
        return std::ranges::any_of(
            texts, [&](const wchar_t* text) { return ink_of_b1(text, tsEntry::kRaw, right) == drawn; });
    };
    const tsCellStyle money{.formats = {.numeric = sheet_->Styles().custom_formats.GetOrAdd(L"$#,##0.00")}};
    const auto marks = {L"###", L"####", L"#####", L"######", L"#######"};

    sheet_->ResizeLine(Axis::kColumns, 2, 54);
    EXPECT_TRUE(shows(L"52288.66", money, {L"$52,288.66"})) << "It spills into the free cell.";
    // A figure lies right and spills to the left, so a filled A1 takes away the room it had above.
    sheet_.Enter(L"A1", L"x");
    EXPECT_TRUE(shows(L"52288.66", money, marks));
    EXPECT_TRUE(shows(L"12/24/2026", {.formats = {.date_time = kFormatLongDate}}, marks));
    // 1/70000 is 0.0000142857, so the texts are its roundings to one to four digits. A figure
    // merely cut off, such as 1.42E-05, matches none of them.
    EXPECT_TRUE(shows(L"=1/70000", {}, {L"1E-05", L"1.4E-05", L"1.43E-05", L"1.429E-05"}));
    EXPECT_TRUE(shows(L"=2/3", {}, {L"0.6667", L"0.66667", L"0.666667", L"0.6666667"}));
    sheet_.Enter(L"B1", L"=2/3");
    // Only the drawing is shortened; the cell's text keeps its digits.
    EXPECT_GT(sheet_->GetCellText(At(L"B1")).GetLength(), 12);
}

TEST_F(SheetDrawing, AWrappingRowLeavesNoRoomForLinesThatAFigureNeverHas) {
    sheet_->ResizeLine(Axis::kColumns, 2, 54);
    const auto height_for = [&](const wchar_t* typed) {
        sheet_.Enter(L"B1", typed);
        return sheet_->GetDefaultRowHeight(1, 2, 2);
    };
    // Measured before wrapping is switched on, as the height to compare with.
    const int32_t one_line = height_for(L"x");
    sheet_->ApplyStyle(Block(L"B1"), {.wrap = tsFlag::kOn, .formats = {.date_time = kFormatPaddedDate}});
    for (const wchar_t* figure : {L"=2/3", L"1234567.891", L"12/24/2026"})
        EXPECT_EQ(height_for(figure), one_line) << figure;
    // Shows that wrapping is at work in this column: a word without a place to break still takes
    // more than one line.
    EXPECT_GT(height_for(L"indivisible"), one_line);
}

// If each letter had a line of its own there, a row would fill the window after a sort.
TEST_F(SheetDrawing, ATextInAHiddenColumnNeedsNoMoreRoomThanWhereItShows) {
    sheet_->ApplyStyle(Block(L"B1"), {.wrap = tsFlag::kOn});
    const auto height = [this] { return sheet_->GetDefaultRowHeight(1, 1, kEndOfSheet); };
    sheet_.Enter(L"B1", L"x");
    const int32_t one_line = height();
    sheet_.Enter(L"B1", std::wstring(200, L'm').c_str());
    const int32_t shown = height();
    EXPECT_GT(shown, 5 * one_line);
    // A hidden column keeps its width for measuring, so the height stays the same. A shown column
    // of width 0, further down, has none to go by and counts as one line.
    sheet_->ShowLine(Axis::kColumns, 2, false);
    EXPECT_EQ(height(), shown);
    sheet_->ShowLine(Axis::kColumns, 2, true);
    sheet_->ResizeLine(Axis::kColumns, 2, 0);
    EXPECT_EQ(height(), one_line);
}

}  // namespace
