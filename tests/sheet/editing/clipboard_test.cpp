/*
 * Copies, cuts, clears and pastes on small sheets, and compares the cells, the clipboard, the undo
 * steps and the alerts with what is expected. A copy goes out both as text for other programs and
 * as a cell block that keeps formulas and styles, and a paste takes the block before the text. A
 * refused edit leaves the cells as they were and tells the person once. The tests share the
 * clipboard and alerts of one host, so several of them take the old alerts away before the step
 * they ask about.
 */
#include "sheet/editing/clipboard.h"
#include "sheet/editing/paste_text.h"

#include "devhost/pasteboards/pasteboards.h"
#include "devhost/services/alerts.h"
#include "host/plugin_strings.h"
#include "host/scrap/clip_scrap.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_value.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/pictures/picture_list.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "values/numbers.h"

namespace {

TEST(Clipboard, CopiesTheUsedAndShownCellsAsText) {
    const TestSheet sheet;
    PasteText(*sheet, L"a\tb\tc\r\n\t\t=1+1\r");
    sheet->ShowLine(Axis::kColumns, 2, false);
    sheet.Select(L"A1:Z99");
    CopySelection(*sheet);
    EXPECT_EQ(gClipScrap->GetText().value().ToWide(), L"a\tc\r\t2\r");

    // These are the end of a row, the mark between fields, the quote, and whether hidden lines are
    // written. With the last one on, the hidden column B is in the text again.
    sheet->Settings().cell_text = {L';', L',', L'"', true};
    sheet.Select(L"A1:B1");
    CopySelection(*sheet);
    EXPECT_EQ(gClipScrap->GetText().value().ToWide(), L"\"a\",\"b\";");
}

// A list that ends earlier there looks whole, and so does its total.
TEST(Clipboard, GivesOtherProgramsALongListToItsLastRow) {
    const TestSheet sheet;
    std::wstring list;
    for (int row = 1; row <= 20000; ++row) list += L"Item\t" + std::to_wstring(row) + L"\r";
    PasteText(*sheet, list);
    sheet.Select(L"A1:B20000");
    CopySelection(*sheet);
    EXPECT_TRUE(gClipScrap->GetText().value().ToWide() == list);

    // Nor does it end at a large gap, unless it is more than any program takes. The person is told then.
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet.Enter(L"Z40000", L"last");
    sheet.Select(L"A1:Z40000");
    CopySelection(*sheet);
    EXPECT_TRUE(gClipScrap->GetText().value().ToWide().ends_with(L"\tlast\r"));
    // These 676 columns by 40000 rows make 27 million cells, more than the 26 million that are
    // refused below. No alert comes, because blank cells beyond the used ones do not count.
    sheet.Select(L"AA1:ZZ40000");  // All blank.
    CopySelection(*sheet);
    EXPECT_TRUE(alerts.TakeShown().empty());
    sheet->SetLineCount(Axis::kRows, 1000000);
    sheet.Enter(L"Z1000000", L"last");
    sheet.Select(L"A1:Z1000000");
    CopySelection(*sheet);
    EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kTooManyForOthers)});
    EXPECT_FALSE(gClipScrap->GetText());
}

// The rest of such a row would come into another one, there as well as here.
TEST(Clipboard, KeepsATextOfSeveralLinesInOneCell) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"Mill Lane\r\"Old\" Mill");
    sheet.Enter(L"B1", L"say \"hi\"");
    sheet.Enter(L"A2", L"tab\there");
    // One sentence in two cells, which are to stay two.
    sheet.Enter(L"A3", L"'\"To be");
    sheet.Enter(L"A4", L"or not\"");
    sheet.Select(L"A1:B4");
    CopySelection(*sheet);
    const std::wstring copied = gClipScrap->GetText().value().ToWide();
    // A field gets quotes, and those inside it are doubled, when it holds a tab or a line end, or
    // starts with a quote that might be taken for an opening one. B1 and A4 hold quotes as well,
    // but need nothing.
    EXPECT_EQ(copied,
              L"\"Mill Lane\r\"\"Old\"\" Mill\"\tsay \"hi\"\r\"tab\there\"\t\r"
              L"\"\"\"To be\"\t\ror not\"\t\r");
    sheet.Select(L"C5");
    // The tab is removed first, because a quote does not reach past a tab when text is pasted, as
    // rows 12 and 13 show further down. What is left has to come back unchanged.
    sheet.Enter(L"A2", L"no tab");
    const std::wstring without_tab = TextOfCells(*sheet, Block(L"A1:B4")).value();
    PasteText(*sheet, without_tab);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"C5:D8")), without_tab);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"C7")), L"\"To be\r");

    // Others break a cell's lines in their own ways.
    for (const std::wstring line_end : {L"\r", L"\n", L"\r\n"}) {
        PasteText(*sheet, L"\"a" + line_end + L"b\"");
        EXPECT_EQ(TextOfCells(*sheet, Block(L"C5")), L"a\rb\r");
    }

    // Neither a ditto mark nor an open quote takes in what follows, though there are more of them.
    sheet.Select(L"C10");
    // If quotes were paired across fields, the ditto mark after Oak would run on to the one after
    // Elm and take in the 10. Here each tab ends the field. The quote before "open" finds no
    // partner in its field and is dropped, while a quote that is the whole field is kept.
    PasteText(*sheet, L"Oak\t\"\t10\rElm\t\"\t20\r\"open\t3\"\t\"\r\"\t\"");
    const std::pair<const wchar_t*, const wchar_t*> kFields[] = {
        {L"D10", L"\""},  {L"C11", L"Elm"}, {L"E11", L"20"}, {L"C12", L"open"},
        {L"D12", L"3\""}, {L"E12", L"\""},  {L"C13", L"\""}, {L"D13", L"\""}};
    for (const auto& [cell, text] : kFields) EXPECT_EQ(sheet.Shown(cell), text) << cell;

    // One cell may be meant for a letter.
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1")), L"Mill Lane\r\"Old\" Mill\r");
    // Other quotes are those of an entry.
    sheet.Select(L"F1");
    // The leading apostrophe marks an entry as text and is not part of it. The amount loses its
    // quotes, and is given out with an apostrophe in front.
    PasteText(*sheet, L"'\"Old\" Mill\t\"1,250.50\"\r3\" pipe\t\"b");
    EXPECT_EQ(TextOfCells(*sheet, Block(L"F1:G2")), L"\"Old\" Mill\t'1,250.50\r3\" pipe\tb\r");
}

// Else another program would show the amounts of that row one column too far to the left.
TEST(Clipboard, KeepsWhatIsBehindHiddenContentsInItsColumn) {
    const TestSheet sheet;
    PasteText(*sheet, L"Lamp\t2\t49\tx\rDesk\t1\t180\ty\rBulb\t3\t9\tz");
    // Hidden contents leave an empty field, so x stays behind B1's place. The hidden column C,
    // however, drops out of every row, and the columns still line up.
    sheet->ApplyStyle(Block(L"B1:C1"), {.hidden = tsFlag::kOn});
    sheet->ApplyStyle(Block(L"D3"), {.hidden = tsFlag::kOn});
    sheet->ShowLine(Axis::kColumns, 3, false);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:D3")), L"Lamp\t\tx\rDesk\t1\ty\rBulb\t3\t\r");
}

TEST(Clipboard, CutAndPastePreferTheCellBlock) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"=1+1");
    CutSelection(*sheet, {});
    EXPECT_EQ(sheet->GetUndoText(), L"Undo Style") << "the first of its changes";
    sheet.Select(L"C3");
    PasteClipboard(*sheet, {});
    // C3 has the formula itself, so the paste took the cell block; the text form would have given
    // a plain 2. Once the clipboard holds text alone, that is pasted.
    EXPECT_EQ(sheet.Typed(L"A1"), L"");
    EXPECT_EQ(sheet.Typed(L"C3"), L"=1+1");

    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"caf\u00E9"));
    PasteClipboard(*sheet, {});
    EXPECT_EQ(sheet.Shown(L"C3"), L"caf\u00E9");
}

// A press of a column's title selects all of it, and means the cells behind the frozen title.
TEST(FrozenTitles, StayWhenTheirColumnIsClearedCutOrPastedOver) {
    const TestSheet sheet;
    PasteText(*sheet, L"one\ttwo\r1\t2\r3\t4");
    sheet->SetFrozen(true);
    sheet->SetFreezeOption(true);
    sheet->Settings().frozen[Axis::kRows].count = 1;
    const auto select_column = [&](int32_t column) {
        sheet->SetSelection(tsRange::OfLines(Axis::kColumns, column, column), SelectionChange::kReplace,
                            {column, 1}, RedrawMode::kNone);
    };
    const auto text = [&] { return TextOfCells(*sheet, Block(L"A1:B3")); };

    select_column(1);
    CopySelection(*sheet);
    select_column(2);
    PasteClipboard(*sheet, {});
    // The columns are matched row by row, so A2 and A3 go to B2 and B3, and the title in B1 stays.
    // If the selection is nothing but titles, as at the end, there is nothing left to clear, and
    // the call fails with an alert.
    EXPECT_EQ(text(), L"one\ttwo\r1\t1\r3\t3\r");
    CutSelection(*sheet, {});
    EXPECT_EQ(text(), L"one\ttwo\r1\t\r3\t\r");
    select_column(1);
    EXPECT_TRUE(ClearSelection(*sheet, {}));
    EXPECT_EQ(text(), L"one\ttwo\r\t\r\t\r");

    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet.Select(L"A1:B1");
    EXPECT_FALSE(ClearSelection(*sheet, {}));
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
}

TEST(Cut, TakesNothingThatIsNotOnTheClipboard) {
    const struct {
        const char* what;
        void (*hide)(const TestSheet& sheet);
        const wchar_t* left;
    } cases[] = {
        {"columns", [](const TestSheet& sheet) { sheet->ShowLine(Axis::kColumns, 2, false); },
         L"\t2\t\r\t5\t\r"},
        {"rows", [](const TestSheet& sheet) { sheet->ShowLine(Axis::kRows, 1, false); }, L"1\t2\t3\r\t\t\r"},
        {"contents",
         [](const TestSheet& sheet) {
             // C1 is hidden and then shown again, so only B1 keeps its 2, and the 3 in C1 is taken
             // with the rest.
             sheet->ApplyStyle(Block(L"B1:C1"), {.hidden = tsFlag::kOn});
             sheet->ApplyStyle(Block(L"C1"), {.hidden = tsFlag::kOff});
         },
         L"\t2\t\r\t\t\r"},
    };
    for (const auto& [what, hide, left] : cases) {
        const TestSheet sheet;
        PasteText(*sheet, L"1\t2\t3\r4\t5\t6");
        hide(sheet);
        // B1 is hidden in each of the three cases, by its column, its row or its own style, so
        // this one style must always come through unchanged.
        const tsCellStyle style_of_hidden = sheet->GetCellStyle(At(L"B1"));
        sheet.Select(L"A1:C2");
        // A person is not let near hidden contents.
        ClearCells(*sheet, {},
                   {.bound = tsWhenBound::kUnbind,
                    .keeps_records = true,
                    .cells = CopiedParts(*sheet, {Block(L"A1:C2")})});
        // Set only after the clearing: CopiedParts has to leave the hidden lines out, while this
        // text has to show what they still hold.
        sheet->Settings().cell_text.with_hidden_lines = true;
        EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:C2")), left) << what;
        EXPECT_EQ(sheet->GetCellStyle(At(L"B1")), style_of_hidden) << what;
    }
}

// Whoever moves a row cuts it, pastes it elsewhere, and uses the old place, which looks empty. The next one
// there had what the hidden columns held.
TEST(Cut, LeavesNothingBehindInHiddenColumns) {
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    // A whole row and just its used cells must act alike. Row 1 is refused because of the 555 in
    // its hidden column; row 2 has nothing there, so it is cut.
    for (const tsRange& row : {tsRange::OfLines(Axis::kRows, 1, 1), Block(L"A1:C1")}) {
        const TestSheet sheet;
        PasteText(*sheet, L"Kim\t555\tOak\rLee\t\tElm");
        sheet->ShowLine(Axis::kColumns, 2, false);
        sheet.Select(row);
        alerts.TakeShown();
        CutSelection(*sheet, {});
        EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kCutLeavesHidden)});
        EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"B1"), L"Kim555");
        sheet.Select(L"A2:C2");
        CutSelection(*sheet, {});
        EXPECT_EQ(sheet.Shown(L"A2"), L"");
    }
}

// A price list from which its hidden margins stay behind is no longer one, and nobody would see that.
TEST(Cut, IsRefusedWholeOverHiddenContents) {
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    const TestSheet sheet;
    PasteText(*sheet, L"1\t2\t3");
    sheet->ApplyStyle(Block(L"B1"), {.hidden = tsFlag::kOn});
    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"copied elsewhere"));
    for (const wchar_t* selected : {L"A1:C1", L"B1"}) {
        sheet.Select(selected);
        alerts.TakeShown();
        CutSelection(*sheet, {});
        EXPECT_EQ(alerts.TakeShown().size(), 1u) << selected;
    }
    EXPECT_EQ(gClipScrap->GetText(), VText(L"copied elsewhere"));
    for (const wchar_t* cell : {L"A1", L"B1", L"C1"}) EXPECT_NE(sheet.Shown(cell), L"") << cell;
}

TEST(Cut, LeavesAllInPlaceWhileAnotherProgramHoldsTheClipboard) {
    struct HeldClipboard : devhost::Pasteboard {
        bool Put(const std::wstring&, std::span<const uint8_t>) override { return false; }
    };
    auto& pasteboards = TestHost().Get<devhost::Pasteboards>();
    // The clipboard is exchanged for one that takes nothing. A cut may clear the cells only once
    // they have been put there, so A1 has to stay.
    auto free = pasteboards.ExchangeClipboard(std::make_unique<HeldClipboard>());
    const TestSheet sheet;
    sheet.Enter(L"A1", L"kept");
    sheet.Select(L"A1");
    CutSelection(*sheet, {});
    EXPECT_EQ(sheet.Shown(L"A1"), L"kept");
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
    // The clipboard goes back for the tests that follow. Only EXPECTs stand before this, so a
    // failed check does not skip it.
    std::ignore = pasteboards.ExchangeClipboard(std::move(free));
}

TEST(Clipboard, SaysWhyItPastesNothing) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"kept");
    auto& alerts = TestHost().Get<devhost::Alerts>();
    const auto paste = [&](const wchar_t* selection) {
        alerts.TakeShown();
        sheet.Select(selection);
        PasteClipboard(*sheet, {});
        EXPECT_EQ(sheet.Shown(L"A1"), L"kept");
        return alerts.TakeShown();
    };
    sheet.Select(L"B1:C2");
    ASSERT_TRUE(CopySelection(*sheet));
    EXPECT_EQ(paste(L"A1:C3"), std::vector{MessageText(tsMessage::kPasteDoesNotFit)});
    gClipScrap->PutData(kCellBlockFlavor, std::array<uint8_t, 5>{1, 2, 3, 4, 5});
    EXPECT_EQ(paste(L"A1"), std::vector{MessageText(tsMessage::kCopiedCellsNotRead)});
}

// Text or a picture would replace the cells by something else than what was copied.
TEST(Clipboard, GivesAndTakesAllOrNothingAndSaysSo) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"=1+1");
    auto& alerts = TestHost().Get<devhost::Alerts>();
    // Lets the service fail the given number of times, runs the edit, and lifts the refusal again
    // so that it does not reach the next round. However often the service fails within one edit,
    // there must be exactly one alert.
    const auto refuse = [&](Service service, int32_t count, const auto& edit) {
        SCOPED_TRACE(testing::Message() << "service " << static_cast<int>(service) << ", times " << count);
        alerts.TakeShown();
        TestHost().Services().Refuse(service, count);
        edit();
        TestHost().Services().Refuse(service, 0);
        EXPECT_EQ(alerts.TakeShown().size(), 1u);
    };
    for (const Service service : {Service::kClearScrap, Service::kPutScrapData}) {
        for (const int32_t count : {1, 2, 1000}) {
            sheet.Select(L"A1");
            refuse(service, count, [&] { sheet->Notify(nullptr, command_id::kCopy); });
            refuse(service, count, [&] { CutSelection(*sheet, {}); });
            EXPECT_EQ(sheet.Typed(L"A1"), L"=1+1");
        }
    }
    // This copy has to succeed, so it waits until the last refusal is lifted. After it the reading
    // fails, and B1 must stay empty: neither the text form of the copy nor a picture may take the
    // place of the cells.
    ASSERT_TRUE(CopySelection(*sheet));
    for (const Service service : {Service::kScrapHasData, Service::kGetScrapData}) {
        SCOPED_TRACE(static_cast<int>(service));
        for (const int32_t count : {2, 1000}) {
            sheet.Select(L"B1");
            refuse(service, count, [&] { PasteClipboard(*sheet, {}); });
            EXPECT_EQ(sheet.Shown(L"B1"), L"");
            EXPECT_EQ(sheet->Pictures().GetCount(), 0);
        }
    }
}

TEST(Paste, FindsRoomAtTheEdgeAndIsOneStepOfUndoWhateverItsSize) {
    const TestSheet sheet;
    for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, 30);
    for (int32_t column = 1; column <= 30; ++column) {
        for (int32_t row = 1; row <= 20; ++row)
            sheet->SetCell({column, row},
                           std::make_unique<tsCellValue>(std::make_unique<VReal>(column * row)));
    }
    sheet.Enter(L"B25", L"typed");
    sheet.Select(L"A1:AD20");
    CopySelection(*sheet);
    sheet.Select(L"B25");
    PasteClipboard(*sheet, {});
    // 30 columns from B on end at AE, the 31st, and 20 rows from 25 on end at 44, so a sheet of 30
    // by 30 must grow. The last value is 30 times 20.
    EXPECT_EQ(sheet->GetGridEnd(), At(L"AE44"));
    EXPECT_EQ(sheet.Shown(L"AE44"), L"600");
    EXPECT_EQ(sheet->GetSelection(), VCellRangeList{Block(L"B25:AE44")});
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"B25"), L"typed");
    EXPECT_EQ(sheet->GetUsedExtent(), At(L"AD25"));
}

// Else a row that is copied over another would take what its hidden columns hold, and its total with it.
TEST(Paste, LeavesHiddenCellsForWhichNothingWasCopied) {
    const TestSheet sheet;
    PasteText(*sheet, L"Oak\t12\t7\t=B1*C1\r\rElm\t3\t5\t=B3*C3");
    for (const int32_t column : {2, 3}) sheet->ShowLine(Axis::kColumns, column, false);
    // Each step copies columns A and D only. The way back from row 5 must leave the 12 in B1, and
    // the last step gives D3 a formula on row 3, whose hidden 3 and 5 are still there: 15, and not
    // the 84 of row 1.
    for (const auto& [from, to] : {std::pair(L"A1:D1", L"A5"), {L"A5:D5", L"A1"}, {L"A1:D1", L"A3"}}) {
        sheet.Select(from);
        CopySelection(*sheet);
        sheet.Select(to);
        PasteClipboard(*sheet, {});
    }
    EXPECT_EQ(sheet.Shown(L"B1"), L"12");
    EXPECT_EQ(sheet.Shown(L"A3"), L"Oak");
    EXPECT_EQ(sheet.Shown(L"D3"), L"15");
}

// Nobody sees there what has become of the looks, until the row shows again.
TEST(Paste, IsUndoneInHiddenCellsAsWell) {
    const TestSheet sheet;
    const tsBorderLine line{.style = 1};
    sheet->ApplyStyle(Block(L"A1:A3"), {.wrap = tsFlag::kOn});
    sheet->ApplyBordersToRange(Block(L"A1:A3"), {.between = {{line, line, line}, {}}});
    sheet->ShowLine(Axis::kRows, 6, false);
    sheet.Select(L"A1:A3");
    CopySelection(*sheet);
    sheet.Select(L"B5:B7");
    PasteClipboard(*sheet, {});
    for (const bool is_pasted : {true, false, true}) {
        EXPECT_EQ(sheet->GetCellStyle(At(L"B6")).wrap == tsFlag::kOn, is_pasted);
        EXPECT_EQ(sheet->Edges().GetLineAt(Axis::kColumns, At(L"B6")).IsSet(), is_pasted);
        // Undoes after the first pass and redoes after the second, so the hidden cell is seen with
        // the look, without it, and with it again.
        is_pasted && sheet->UndoMgr().CanUndo() ? sheet->UndoMgr().Undo() : sheet->UndoMgr().Redo();
    }
}

TEST(Clipboard, RegistrationsOfAFlavourNest) {
    VClipScrap scrap;
    scrap.Clear();
    scrap.PutText(VText(L"x"));
    scrap.PutData(kCellBlockFlavor, std::vector<uint8_t>{1});
    scrap.RegisterFlavor(kCellBlockFlavor);
    scrap.RegisterFlavor(kCellBlockFlavor);
    // Two registrations need two removals. After the first one the flavour is still listed, second
    // behind the text; after the other its place gives 0.
    scrap.UnregisterFlavor(kCellBlockFlavor);
    EXPECT_EQ(scrap.UpdateAvailableFlavors(), 2);
    EXPECT_EQ(scrap.GetAvailableFlavor(2), kCellBlockFlavor);
    scrap.UnregisterFlavor(kCellBlockFlavor);
    EXPECT_EQ(scrap.GetAvailableFlavor(2), 0u);
}

TEST(PastedText, FindsRoomForAllItsLinesAndRespectsStyles) {
    const TestSheet sheet;
    sheet->SetColumnCount(2);
    sheet->SetRowCount(2);
    sheet->ApplyStyle(Block(L"B1"), {.formats = {.forced_text = tsFlag::kOn}});
    // Three fields and four lines make a grid of 2 by 2 grow to C4, and the blank third line
    // counts as one. B1 is forced to text and keeps =A1 as typed, while in B2 the same entry is a
    // formula that gives 1.
    PasteText(*sheet, L"1\t=A1\tc\r\t=A1\r\r4");
    EXPECT_EQ(sheet.Shown(L"B1"), L"=A1");
    EXPECT_EQ(sheet.Shown(L"B2"), L"1");
    EXPECT_EQ(sheet.Shown(L"C1") + sheet.Shown(L"A4"), L"c4");
    EXPECT_EQ(sheet->GetGridEnd(), At(L"C4"));

    sheet->ApplyStyle(Block(L"B2"), {.locked = tsFlag::kOn});
    PasteText(*sheet, L"x\ty\rz\tw");
    EXPECT_EQ(sheet.Shown(L"A1"), L"1");
}

TEST(ClearCells, TakesOnlyWhatItIsAskedFor) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\t=A1+1");
    sheet->ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    sheet.Select(L"A1:B1");
    EXPECT_FALSE(ClearCells(*sheet, {}));
    EXPECT_FALSE(ClearCells(*sheet, {false, false, true, false})) << "It would take the lock off.";

    sheet->ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff});
    EXPECT_TRUE(ClearCells(*sheet, {false, false, true, false}));
    EXPECT_EQ(sheet.Shown(L"B1"), L"2");
    // The first flag takes values but leaves formulas: A1 is emptied, and B1 is worked out again
    // as 0 + 1.
    EXPECT_TRUE(ClearCells(*sheet, {true, false, false, false}));
    EXPECT_EQ(sheet.Shown(L"A1"), L"");
    EXPECT_EQ(sheet.Shown(L"B1"), L"1");
}

TEST(ClearCells, RefitsARowOfWrappedTextUntilThatIsUndone) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"text");
    sheet->ApplyStyle(Block(L"A1"), {.wrap = tsFlag::kOn});
    sheet->ResizeLine(Axis::kRows, 1, 90);
    sheet.Select(L"A1");
    // The wrap stays, as styles are not cleared, so the row is fitted to its empty cell although
    // its height had been set to 90. Undo has to bring back that height along with the text.
    ClearCells(*sheet, {.styles = false});
    EXPECT_LT(sheet->GetRowHeight(1, Zoom::kUnzoomed), 90);
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->GetRowHeight(1, Zoom::kUnzoomed), 90);
}

}  // namespace
