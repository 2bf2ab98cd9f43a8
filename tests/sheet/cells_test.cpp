/*
 * Checks the sheet through its public calls: new documents, bounds, entered texts, styles, used
 * extents, titles and restrictions. Most tests build a fresh `TestSheet`, enter or style a few
 * cells, and read back what the sheet reports. Some also look at what is stored, such as column
 * records, range styles or reference counts, because a result can look right while leftovers
 * remain. The order of the steps matters in the style tests, where a later style wins over an
 * earlier one.
 */
#include "model/allowed_names.h"
#include "model/styles/styled_text.h"
#include "sheet/content/entered_text.h"
#include "sheet/content/replacing_document.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/move_selection.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_sizes.h"
#include "support/test_sheet.h"
#include "values/numbers.h"

namespace {

// Sets just the size of the font, so applying it leaves the other attributes of a cell as they
// were.
constexpr tsCellStyle kLarge{.font = {.size = 40}};

// Gives `kErrorNone` when nothing is thrown. Exceptions of other types pass through and fail the
// test.
TSLanguageErrorKind ErrorOf(const std::function<void()>& action) {
    try {
        action();
        return kErrorNone;
    } catch (const tsLanguageError& error) {
        return error.Kind();
    }
}

TEST(Sheet, ANewDocumentIsEmptyAndUnmodified) {
    const TestSheet sheet;
    sheet.Enter(L"B2", L"1");
    sheet->Printing().SetPrintAreaFromSelection();
    sheet->CreateSplit(Axis::kRows, 1, 200);
    // Held until the end of the test, so the replacement is still under way during both groups of
    // checks. In between, the sheet has no grid and a single pane.
    const StReplacingDocument replacing = sheet->ClearDocument();
    EXPECT_EQ(sheet->GetGridEnd(), kNoCell);
    EXPECT_EQ(sheet->GetPaneCount(Axis::kRows), 1);

    sheet->ResetToNewDocument();
    // The standard grid has 2048 columns and 65535 rows. The value, the print area, the split and
    // the undo steps from before must have left nothing behind.
    EXPECT_EQ(sheet->GetGridEnd(), (tsCellPosition{2048, 65535}));
    EXPECT_EQ(sheet->GetColumnWidth(7, Zoom::kUnzoomed), 108);
    EXPECT_EQ(sheet->GetCurrentCell(), At(L"A1"));
    EXPECT_EQ(sheet->GetContentExtent(), std::nullopt);
    EXPECT_TRUE(sheet->Printing().IsPrintAreaEmpty());
    EXPECT_FALSE(sheet->IsModified());
    EXPECT_FALSE(sheet->UndoMgr().CanUndo());
}

// A method may cut the grid while an edit is still storing its cells.
TEST(Sheet, ANewDocumentHasNoCellFromOutsideTheLastOnesGrid) {
    // With no line or one line on either axis, both C3 and D5 lie outside the grid. Clearing that
    // went by the grid's size alone would leave them in the next document.
    for (const int32_t count : {0, 1}) {
        const TestSheet sheet;
        for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, count);
        sheet.Enter(L"C3", L"=Other.A1");
        sheet.Enter(L"D5", L"7");
        StartNewDocument(*sheet);
        EXPECT_EQ(sheet->GetContentExtent(), std::nullopt) << count;
    }
}

TEST(Sheet, ChecksPlaces) {
    const TestSheet sheet;
    // The end marker passes as a line and as the end of a whole range, but a single cell needs a
    // real row. Column 2049 is the first one past the grid.
    EXPECT_EQ(ErrorOf([&] { sheet->CheckLine(Axis::kColumns, kEndOfSheet); }), kErrorNone);
    EXPECT_EQ(ErrorOf([&] { sheet->CheckLine(Axis::kColumns, 2049); }), kErrorColumnOutside);
    EXPECT_EQ(ErrorOf([&] { sheet->CheckCellBounds({1, kEndOfSheet}); }), kErrorRowOutside);
    EXPECT_EQ(ErrorOf([&] { sheet->CheckRangeBounds(tsRange::WholeSheet()); }), kErrorNone);
    EXPECT_EQ(ErrorOf([&] { sheet->CheckRangeBounds({3000, 1, kEndOfSheet, 1}); }), kErrorColumnOutside);
    // A range that ends before it starts is refused by the axis that is reversed, here the rows.
    EXPECT_EQ(ErrorOf([&] { sheet->CheckRangeBounds({1, 5, 1, 4}); }), kErrorRowOutside);
    // The sheet keeps the error of the last failed check.
    EXPECT_EQ(sheet->GetError(), kErrorRowOutside);
}

// A leading quote makes the rest a text and is dropped, together with a matching quote at the very
// end. So `'Smith'` gives Smith, while `"Oak" desk` loses just its first quote. A lone apostrophe
// gives an empty text, which differs from an empty cell, and a lone double quote stands for
// itself.
TEST(SheetCells, TypedTextsBecomeWhatTheySpell) {
    const struct {
        const wchar_t* typed;
        ValueKind kind;
        const wchar_t* shown;
    } cases[] = {
        {L"12", ValueKind::kReal, L"12"},
        {L"abc", ValueKind::kString, L"abc"},
        {L"'=A1", ValueKind::kString, L"=A1"},
        {L"\"x y\"", ValueKind::kString, L"x y"},
        {L"=1+2", ValueKind::kReal, L"3"},
        // Programs put a quote before whatever is to stay a text.
        {L"'007", ValueKind::kString, L"007"},
        {L"'Smith", ValueKind::kString, L"Smith"},
        {L"'Smith'", ValueKind::kString, L"Smith"},
        {L"''tis", ValueKind::kString, L"'tis"},
        {L"\"Oak\" desk", ValueKind::kString, L"Oak\" desk"},
        {L"Oak\"", ValueKind::kString, L"Oak\""},
        {L"'", ValueKind::kString, L""},
        {L"\"", ValueKind::kString, L"\""},  // A ditto mark.
        {L"", ValueKind::kEmpty, L""},
    };
    const TestSheet sheet;
    for (const auto& c : cases) {
        sheet.Enter(L"B2", c.typed);
        EXPECT_EQ(sheet->GetValueKindAt(At(L"B2")), c.kind) << c.typed;
        EXPECT_EQ(sheet.Shown(L"B2"), c.shown) << c.typed;
    }
    // The last case empties the cell, and the column must not keep a record for it.
    EXPECT_EQ(sheet->GetColumnRecord(2), nullptr);
}

// Also with more at its end: a second quote there became a part of the text.
TEST(SheetCells, WhateverTextACellHoldsCanBeEnteredAgain) {
    const TestSheet sheet;
    for (const wchar_t* text :
         {L"Oak", L"007", L"=A1", L"=a'", L"=\"a\"&b'", L"\"Oak\"", L"'Oak'", L"\"=A1\"", L"''7", L"'7'",
          L"\"", L"'", L"\"\"7\"", L"'\"7\"'", L"5'10\"", L"\"Oak\" desk", L"1/2/2026", L"340123450000000018",
          L"'340123450000000018"}) {
        // Stored raw, so the sample stays exactly as written and is not read as a number, date or
        // formula.
        sheet->SetCellValue(At(L"A1"), std::make_unique<VText>(text), tsEntry::kRaw);
        // `EntryFor` gives what has to be typed so that the cell holds this text again, with a
        // quote added where it would otherwise be read differently.
        sheet.Enter(L"A2", EntryFor(*sheet, At(L"A2"), text));
        EXPECT_EQ(sheet->GetValueKindAt(At(L"A2")), ValueKind::kString) << text;
        EXPECT_EQ(sheet.Shown(L"A2"), text);
        // Somebody may go on typing at the end of the entry, so what was added for protection must
        // not turn up in the longer text.
        sheet.Enter(L"A2", EntryFor(*sheet, At(L"A2"), text) + L"x");
        EXPECT_EQ(sheet.Shown(L"A2"), std::wstring(text) + L"x");
    }
}

// The apostrophe tells the text 12 from the number 12 when the value is handed out. With
// `forced_text` the cell's format already says so, and the plain text comes back.
TEST(SheetCells, ATextThatReadsAsANumberIsHandedOutWithAnApostrophe) {
    const TestSheet sheet;
    sheet->SetCellValue(At(L"A1"), std::make_unique<VText>(L"12"), tsEntry::kRaw);
    EXPECT_EQ(TextOf(*sheet->GetCellValueCopy(At(L"A1"))).ToWide(), L"'12");
    EXPECT_EQ(sheet->GetCellNumber(At(L"A1")), std::nullopt);
    sheet->ApplyStyle(Block(L"A1"), {.formats = {.forced_text = tsFlag::kOn}});
    EXPECT_EQ(TextOf(*sheet->GetCellValueCopy(At(L"A1"))).ToWide(), L"12");
}

TEST(SheetCells, APositionKeepsItsStyleAndItsRowOnlyGrows) {
    const TestSheet sheet;
    const int32_t standard = sheet->GetRowHeight(2, Zoom::kUnzoomed);
    sheet.Enter(L"A2", L"small");
    // Text of the standard size must not change the height of its row.
    EXPECT_EQ(sheet->GetRowHeight(2, Zoom::kUnzoomed), standard);

    sheet->ApplyStyle(Block(L"B2"), kLarge);
    sheet.Enter(L"B2", L"large");
    // Emptying the cell takes away neither its style nor the height that the large text gave the
    // row.
    sheet.Enter(L"B2", L"");
    EXPECT_EQ(sheet->GetCellStyle(At(L"B2")).font.size, 40);
    EXPECT_GT(sheet->GetRowHeight(2, Zoom::kUnzoomed), 2 * standard);

    sheet.Select(L"A1:C9");
    // Fitting goes by content, and row 2 has only small text left, so it returns to the standard
    // height.
    sheet->AutoFitSelectedRows();
    EXPECT_EQ(sheet->GetRowHeight(2, Zoom::kUnzoomed), standard);
}

TEST(SheetStyles, SixCellsTakeAStyleThemselvesAndMoreGetARangeStyle) {
    const TestSheet sheet;
    // A1:B3 has 2 × 3 = 6 cells, which are styled one by one and share a single style object,
    // hence the count of 6.
    sheet->ApplyStyle(Block(L"A1:B3"), {.locked = tsFlag::kOn, .font = {.size = 20}});
    EXPECT_EQ(sheet->SaveCellStyles().size(), 6u);
    EXPECT_EQ(sheet->GetCellData(At(L"A1"))->GetStyleObject()->GetRefCount(), 6);

    // B1:B7 has seven cells, one more than are styled singly, so one range style is added. B1
    // takes its size from there and stays locked by its own style.
    sheet->ApplyStyle(Block(L"B1:B7"), kLarge);
    EXPECT_EQ(sheet->Styles().range_styles.GetCount(), 1);
    EXPECT_EQ(sheet->GetCellStyle(At(L"B1")).font.size, 40);
    EXPECT_EQ(sheet->GetCellStyle(At(L"B1")).locked, tsFlag::kOn);

    sheet.Select(L"B2:B5");
    EXPECT_EQ(sheet->GetSelectionStyle().font.size, 40);
    // B2 and B3 are locked while B4 and B5 are not, so the selection has no common answer. The
    // size is 40 in all four cells.
    EXPECT_EQ(sheet->GetSelectionStyle().locked, tsFlag::kNotSet);

    // Clearing removes the range style and the cells' own styles, after which column A needs no
    // record.
    sheet->ClearStyles(tsRange::WholeSheet());
    EXPECT_EQ(sheet->Styles().range_styles.GetCount(), 0);
    EXPECT_EQ(sheet->GetColumnRecord(1), nullptr);
}

TEST(SheetStyles, ACellWithAStyleSheetKeepsTheRestOfItsLookWhereverItIsCopied) {
    const TestSheet sheet;
    const uint16_t named = sheet->GetOrAddStyleSheet(L"Named");
    sheet->ApplyStyle(Block(L"B2"), {.style_sheet = named});
    sheet->ApplyStyle(Block(L"A1:C9"), kLarge);
    // The common style holds just what the cells agree on, so one cell without the style sheet or
    // the size would fail the whole block.
    const auto expect_look = [&](std::wstring_view cells) {
        const tsCellStyle look = sheet->GetCommonStyle({Block(cells)});
        EXPECT_EQ(look.style_sheet, named);
        EXPECT_EQ(look.font.size, 40);
    };

    // The styled cell moves from B2 to B3 and then to C3. The inserted cells beside it take on the
    // look too, so all of B2:C3 has it.
    sheet->InsertLines(Axis::kRows, 2, 1, AdjustSelection::kYes);
    sheet->InsertLines(Axis::kColumns, 2, 1, AdjustSelection::kYes);
    expect_look(L"B2:C3");
    // Shifts C3 down to C4, and the new cell between C2 and C4 must have the look as well.
    InsertAndShift(*sheet, Block(L"C3"), Axis::kRows);
    expect_look(L"C2:C4");

    sheet.Select(L"A1:D10");
    CopySelection(*sheet);
    sheet.Select(L"F11");
    PasteClipboard(*sheet, {});
    // From A1 to F11 is five columns and ten rows, so C2:C4 arrives at H12:H14.
    expect_look(L"H12:H14");
}

TEST(SheetStyles, AndStyleSheetsCountInTheOrderInWhichTheyWereGiven) {
    const TestSheet sheet;
    const uint16_t closed = sheet->GetOrAddStyleSheet(L"Closed");
    sheet->SetStyleSheetStyle(closed, {.locked = tsFlag::kOn});
    sheet->ApplyStyle(Block(L"B2"), {.style_sheet = closed});
    // Both only repeat the default, for more cells than are styled one by one.
    sheet->ApplyStyle(Block(L"A1:C9"), {.locked = tsFlag::kOff});
    // Repeating a default is still a style given later, so B2 ends unlocked although its style
    // sheet locks it.
    sheet->ApplyStyle(Block(L"A1:C9"), {.font = {.size = sheet->Styles().default_cell.font.size}});
    EXPECT_EQ(sheet->GetCellStyle(At(L"B2")).locked, tsFlag::kOff);

    sheet->ApplyStyle(Block(L"E1:G9"), {.style_sheet = closed});
    sheet->ApplyStyle(Block(L"E1:G9"), {.locked = tsFlag::kOff});
    // Giving the same style sheet again makes it the latest for F2, which becomes locked. F3 keeps
    // the unlocking that came after its own style sheet.
    sheet->ApplyStyle(Block(L"F2"), {.style_sheet = closed});
    EXPECT_EQ(sheet->GetCellStyle(At(L"F2")).locked, tsFlag::kOn);
    EXPECT_EQ(sheet->GetCellStyle(At(L"F3")).locked, tsFlag::kOff);
}

TEST(SheetStyles, FollowSortedRows) {
    const TestSheet sheet;
    sheet->ApplyStyle(Block(L"A5"), kLarge);
    // Entry n names the old place of the row that is now nth, counted from row 5. The second entry
    // is 1, so old row 5 is now row 6 and A5's style moves to A6.
    sheet->ReorderStylesAfterSort(5, std::vector{3, 1, 2});
    ASSERT_EQ(sheet->SaveCellStyles().size(), 1u);
    EXPECT_EQ(sheet->SaveCellStyles()[0].cell, At(L"A6"));
}

TEST(SheetExtents, CountContentButNotStyles) {
    const TestSheet sheet;
    sheet.Enter(L"C2", L"1");
    sheet.Enter(L"B7", L"2");
    sheet->ApplyStyle(Block(L"F9"), kLarge);
    // The extent joins the last column, from C2, with the last row, from B7, so C7 itself may be
    // empty. The large style in F9 does not count.
    EXPECT_EQ(sheet->GetUsedExtent(), At(L"C7"));
    // Within the first six rows B7 drops out, and C2 alone decides.
    EXPECT_EQ(sheet->GetUsedExtent(Block(L"A1:Z6")), At(L"C2"));
    EXPECT_EQ(sheet->GetFirstUsedCell(), At(L"B2"));
    EXPECT_EQ(sheet->GetValueBounds(tsRange::WholeSheet()), Block(L"B2:C7"));

    tsBorders box;
    for (const tsBorderSide side : kBorderSides) box[side].style = kBorderThinnest;
    sheet->ApplyBordersToRange(Block(L"H3"), box);
    // Borders do count here: H3 gives the column and B7 the row.
    EXPECT_EQ(sheet->GetContentExtent(), At(L"H7"));
}

// Otherwise a line under the row of the headings would print a cash book of four pages on 1,368.
TEST(SheetExtents, LinesAlongWholeRowsAndColumnsDoNotCountToTheirEnd) {
    // One set has lines between cells and the other has them on the sides, as both ways of drawing
    // lines must give the same extent.
    tsBorders frame;
    for (const Axis between : kBothAxes)
        frame.between[between].first.style = frame.between[between].last.style = kBorderThinnest;
    tsBorders all_lines;
    for (const tsBorderSide side : kBorderSides) all_lines[side].style = kBorderThinnest;
    const struct {
        tsRange lines;
        tsCellPosition used;
    } cases[] = {
        {{1, 3, kEndOfSheet, 3}, At(L"C7")},
        {{1, 9, kEndOfSheet, 9}, At(L"C9")},
        {{5, 1, 5, kEndOfSheet}, At(L"E7")},
        {tsRange::WholeSheet(), At(L"C7")},
    };
    for (const tsBorders& borders : {frame, all_lines}) {
        for (const auto& c : cases) {
            const TestSheet sheet;
            sheet.Enter(L"C7", L"1");
            sheet->ApplyBordersToRange(c.lines, borders);
            EXPECT_EQ(sheet->GetContentExtent(), c.used);
            // Inserting and deleting a column rebuilds the places of the borders, which must not
            // make the long lines count to their end.
            sheet->InsertLines(Axis::kColumns, 2, 1, AdjustSelection::kNo);
            sheet->DeleteLines(Axis::kColumns, 2, 1, AdjustSelection::kNo);
            EXPECT_EQ(sheet->GetContentExtent(), c.used);
        }
        // A form to be filled in by hand.
        const TestSheet form;
        // With nothing entered on a grid cut to 6 columns and 20 rows, lines over the whole sheet
        // do count, up to the last cell F20.
        form->SetColumnCount(6);
        form->SetRowCount(20);
        form->ApplyBordersToRange(tsRange::WholeSheet(), borders);
        EXPECT_EQ(form->GetContentExtent(), At(L"F20"));
    }
}

TEST(SheetExtents, TheSearchForAnEmptyCellWraps) {
    const TestSheet sheet;
    sheet->SetColumnCount(2);
    sheet->SetRowCount(2);
    for (const wchar_t* cell : {L"A1", L"B1", L"B2"}) sheet.Enter(cell, L"x");
    // From A1 the search passes B1 and goes on in the next row. Backwards by rows it has to go
    // round the start of the grid to reach the same free cell.
    EXPECT_EQ(sheet->FindNextEmptyCell(Axis::kColumns, 1), At(L"A2"));
    EXPECT_EQ(sheet->FindNextEmptyCell(Axis::kRows, -1), At(L"A2"));
    sheet.Enter(L"A2", L"x");
    // A full grid ends the search with `kNoCell`, not with an endless round.
    EXPECT_EQ(sheet->FindNextEmptyCell(Axis::kColumns, 1), kNoCell);
}

TEST(SheetExtents, TextRunsOverFreeNeighboursOnly) {
    const TestSheet sheet;
    sheet.Enter(L"E1", L"x");
    const tsTextOverflow both_ways{Axis::kHorizontal, true, true, 500};
    // The text in B1 may spread left over A1 and right over C1 and D1, but stops at the filled E1.
    // That makes four columns of 108.
    EXPECT_EQ(sheet->ExtendTextRect(At(L"B1"), {108, 0, 108, 20}, both_ways, Zoom::kUnzoomed),
              VRect(0, 0, 4 * 108, 20));
}

TEST(SheetHeaders, ATitleReplacesTheLettersAndGoesWithoutTrace) {
    const TestSheet sheet;
    const VText title = L"A rather long title for a column";
    // Column 28 is AB by its letters, as 26 + 2 = 28.
    sheet->SetLineTitle(Axis::kColumns, 28, &title, true);
    EXPECT_EQ(sheet->GetLineTitle(Axis::kColumns, 28), title);
    EXPECT_GT(sheet->GetDefaultColumnWidth(28, 1, kEndOfSheet), 108);
    EXPECT_EQ(GetDefaultColumnSize(*sheet, 28).width, sheet->GetDefaultColumnWidth(28, 1, kEndOfSheet));
    EXPECT_GT(GetColumnTitlesHeight(*sheet), 0);
    // Removing the title brings back the letters, the width of 108 and a titles' height of 0, and
    // no column record may remain.
    sheet->SetLineTitle(Axis::kColumns, 28, nullptr);
    EXPECT_EQ(sheet->GetLineTitle(Axis::kColumns, 28).ToWide(), L"AB");
    EXPECT_EQ(sheet->GetColumnRecord(28), nullptr);
    EXPECT_EQ(GetDefaultColumnSize(*sheet, 28).width, 108);
    EXPECT_EQ(GetColumnTitlesHeight(*sheet), 0);

    const VExtent standard = GetDefaultCellSize(*sheet, 0);
    EXPECT_EQ(standard.height, GetDefaultColumnSize(*sheet, 0).height - 3);
    // A row's title widens the header for that row alone: row 3 keeps the standard size.
    sheet->SetLineTitle(Axis::kRows, 2, &title);
    EXPECT_GT(GetDefaultCellSize(*sheet, 2).width, standard.width);
    EXPECT_EQ(GetDefaultCellSize(*sheet, 3), standard);
}

TEST(AllowedNames, ADocumentCannotLiftTheHostsRestriction) {
    const TestSheet sheet;
    tsAllowedNames& names = sheet->AllowedNames();
    EXPECT_TRUE(names.AllowsCommand(tsAsker::kDocument, 7));
    names.SetRestriction(true);
    // The host's restriction has to outlast the change of documents. What the new document then
    // says about its own restriction does not lift it.
    const StReplacingDocument replacing = sheet->ClearDocument();
    names.SetDocumentRestriction(false);
    EXPECT_FALSE(names.AllowsCommand(tsAsker::kDocument, 7));
}

TEST(RangeBounds, TheWholeSheetPassesOnAGridWithoutCells) {
    const TestSheet sheet;
    // Without rows even A1 is outside, yet the whole sheet remains a valid range, so commands for
    // the entire sheet do not fail on an empty grid.
    sheet->SetLineCount(Axis::kRows, 0);
    EXPECT_NO_THROW(sheet->CheckRangeBounds(tsRange::WholeSheet()));
    EXPECT_THROW(sheet->CheckRangeBounds(Block(L"A1")), tsLanguageError);
}

}  // namespace
