/*
 * Checks what Undo and Redo do to cells, formulas, names, looks and lines, above all after a
 * program has changed the sheet outside the record. A typical test edits as a person would, which
 * records steps, then changes the sheet through Interfere, whose suspension keeps that out of the
 * history, and compares the sheet after Undo and Redo with what is expected. TwoAtWork draws such
 * edits at random from a seed, and UndoOfLines runs its tests for rows and for columns.
 */
#include <algorithm>
#include <array>
#include <random>
#include <ranges>
#include <set>

#include "devhost/services/alerts.h"
#include "host/engine/incoming_call.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/own_changes.h"
#include "sheet/area_command.h"
#include "sheet/content/header.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/name_cells.h"
#include "sheet/editing/repeat_command.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/editing/undo_looks.h"
#include "support/processor_time.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "views/grid/a1_notation.h"

namespace {

TEST(Undo, KeepsTheNewestStepsAndANewOneEndsRedo) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    for (int i = 1; i <= 40; ++i) sheet.Enter(L"A1", std::to_wstring(i));
    while (undo.CanUndo()) undo.Undo();
    // Of 40 entries, 32 have been taken back, so the eight oldest steps had been dropped from the
    // record by then.
    EXPECT_EQ(sheet.Shown(L"A1"), L"8");
    undo.Redo();
    EXPECT_EQ(sheet.Shown(L"A1"), L"9");
    EXPECT_EQ(sheet->GetUndoText(), L"Undo Entry");
    EXPECT_EQ(sheet->GetRedoText(), L"Redo Entry");
    sheet.Enter(L"B1", L"x");
    EXPECT_FALSE(undo.CanRedo());
    // Two steps are left here, the entry of 9 and that of x. The smaller depth drops the older
    // one, so a single Undo empties the history.
    undo.SetDepth(1);
    undo.Undo();
    EXPECT_FALSE(undo.CanUndo());
}

TEST(Undo, NestedGroupsAreOneStepAndSuspensionRecordsNothing) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    {
        const StUndoGroup outer(undo);
        sheet.Enter(L"A1", L"1");
        // It is destroyed before the outer group, so its end must not close the step. Both entries
        // then go with one Undo, which leaves A1 empty and not at 1.
        const StUndoGroup inner(undo);
        sheet.Enter(L"A1", L"2");
    }
    // Suspension stops the recording and not Undo itself, which runs below while this is still in
    // force.
    const StUndoSuspension suspension(undo);
    sheet.Enter(L"B1", L"kept");
    undo.Undo();
    EXPECT_EQ(sheet.Shown(L"A1"), L"");
    EXPECT_EQ(sheet.Shown(L"B1"), L"kept");
    EXPECT_FALSE(undo.CanUndo());
    undo.Clear();
    EXPECT_FALSE(undo.CanRedo());
}

TEST(Undo, GivesBackTheCellItselfAndNotItsText) {
    const TestSheet sheet;
    for (const wchar_t* text : {L"007", L"=A2"}) {
        // Entered raw, the content stays a text. To type 007 or =A2 again could make a number or a
        // formula of it, so Undo has to keep the cell and not what it shows.
        sheet->SetCellValue(At(L"A1"), std::make_unique<VText>(text), tsEntry::kRaw);
        sheet.Enter(L"A1", L"1");
        sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"A1"), text);
    }
}

TEST(UndoOfNames, TouchesOnlyTheCellThatWasNamed) {
    const TestSheet sheet;
    sheet->AddCellName(At(L"A1"), L"first");
    sheet->AddCellName(At(L"A1"), L"second");
    sheet->UndoMgr().Undo();
    sheet->UndoMgr().Undo();
    {
        const StUndoSuspension no_undo(sheet->UndoMgr());
        // The name is given to another cell while both steps are undone. Redo then puts first back
        // on A1, but must not pull second away from B1.
        sheet->AddCellName(At(L"B1"), L"second");
    }
    sheet->UndoMgr().Redo();
    sheet->UndoMgr().Redo();
    EXPECT_EQ(sheet->CellNames().FindCellByName(L"first"), At(L"A1"));
    EXPECT_EQ(sheet->CellNames().FindCellByName(L"second"), At(L"B1"));
    EXPECT_EQ(sheet->CellNames().GetNames().size(), 2u);
}

// The formula is entered with or without the step, which then runs the other way and back.
TEST(Undo, NoStepSpoilsTheReferencesOfAnUnrecordedFormula) {
    // From B2 and from B3 down to the end of column B, as moves that shift cells take along what
    // stands below.
    constexpr tsRange kFromB2{2, 2, 2, kEndOfSheet};
    constexpr tsRange kBehindB2{2, 3, 2, kEndOfSheet};
    const std::function<void(tsTessera&)> steps[] = {
        [](tsTessera& sheet) {
            InsertLinesAsEdit(sheet, {Axis::kColumns, 2, 1}, AdjustSelection::kYes);
        },
        [](tsTessera& sheet) {
            DeleteLinesAsEdit(sheet, {Axis::kRows, 2, 1});
        },
        [&](tsTessera& sheet) { MoveCells(sheet, kFromB2, At(L"B3"), tsMoveKind::kInsertShiftDown); },
        [&](tsTessera& sheet) { MoveCells(sheet, kBehindB2, At(L"B2"), tsMoveKind::kDeleteShiftUp); },
        [](tsTessera& sheet) { MoveCells(sheet, Block(L"B2"), At(L"C3"), tsMoveKind::kBlock); },
    };
    const std::wstring formula = L"=B2+C3+SUM(A1:B2)";
    for (size_t index = 0; index < std::size(steps); ++index) {
        for (const bool with_step : {true, false}) {
            const TestSheet sheet;
            tsUndoMgr& undo = sheet->UndoMgr();
            steps[index](*sheet);
            if (!with_step) undo.Undo();
            {
                const StUndoSuspension suspension(undo);
                sheet.Enter(L"F6", formula);
            }
            // Either pair ends in the state in which the formula was entered: after the step with
            // Undo and then Redo, before it with Redo and then Undo. So the text must be the same
            // again, though the references have been moved there and back.
            with_step ? undo.Undo() : undo.Redo();
            with_step ? undo.Redo() : undo.Undo();
            EXPECT_EQ(sheet.Typed(L"F6"), formula) << "step " << index << (with_step ? " with" : " without");
        }
    }
}

TEST(Undo, RevivesReferencesOnlyInTheFormulaThatLostThem) {
    const TestSheet sheet;
    sheet.Enter(L"F1", L"=C1");
    DeleteLinesAsEdit(*sheet, {Axis::kColumns, 3, 1});
    {
        const StUndoSuspension suspension(sheet->UndoMgr());
        // With column C gone, the formula of F1 stands in E1 and has lost its reference. It is
        // replaced there, so Undo must move the new formula to F1 and not put C1 into it.
        sheet.Enter(L"E1", L"=A7");
    }
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Typed(L"F1"), L"=A7");
}

/// What a program does without a record, in a call of its own.
void Interfere(const TestSheet& sheet, const std::function<void()>& change) {
    const StHostCall call;
    const StUndoSuspension unrecorded(sheet->UndoMgr());
    change();
}

// Picks the texts that start with the author's word. As a set, it holds equal texts once, so to
// count them the texts must differ. An empty author takes in the text of every cell.
std::set<std::wstring> GetTextsOf(std::wstring_view author, tsTessera& sheet) {
    std::set<std::wstring> texts;
    for (const auto [position, cell] : sheet.AllCells()) {
        const std::wstring text = sheet.GetCellText(position).ToWide();
        if (text.starts_with(author)) texts.insert(text);
    }
    return texts;
}
std::set<std::wstring> GetProgramsTexts(tsTessera& sheet) {
    return GetTextsOf(L"program", sheet);
}

// The history goes on though a program writes among them.
TEST(Undo, FindsWhatWasTypedBeyondCellsThatHaveMoved) {
    constexpr tsRange kBelowA2{1, 2, 1, kEndOfSheet};
    constexpr tsRange kBelowA3{1, 3, 1, kEndOfSheet};
    const struct {
        std::function<void(tsTessera&)> move;
        const wchar_t* free_cell;  ///< In which nothing was before.
    } cases[] = {
        {[](auto& sheet) {
             InsertLinesAsEdit(sheet, {Axis::kRows, 2, 2}, AdjustSelection::kYes);
         },
         L"A5"},
        {[](auto& sheet) {
             DeleteLinesAsEdit(sheet, {Axis::kRows, 2, 1});
         },
         L"A2"},
        {[](auto& sheet) {
             DeleteLinesAsEdit(sheet, {Axis::kColumns, 2, 1});
         },
         L"B2"},
        {[&](auto& sheet) { MoveCells(sheet, kBelowA2, At(L"A3"), tsMoveKind::kInsertShiftDown); }, L"A4"},
        {[&](auto& sheet) { MoveCells(sheet, kBelowA3, At(L"A2"), tsMoveKind::kDeleteShiftUp); }, L"A2"},
    };
    for (const auto& [move, free_cell] : cases) {
        SCOPED_TRACE(&free_cell - &cases[0].free_cell);
        const TestSheet sheet;
        for (const wchar_t* text : {L"old", L"new"}) {
            // Makes six steps, three with old and then three with new. The move is the seventh, so
            // the four Undo steps below take back the move and the three later entries.
            for (const wchar_t* cell : {L"A1", L"A2", L"B2"}) sheet.Enter(cell, text);
        }
        move(*sheet);
        Interfere(sheet, [&] {
            // The style covers column A from top to bottom, so A9 still tells after Undo whether
            // it has outlasted the steps. The text goes to a cell that is free after the move.
            sheet->ApplyStyle(tsRange::OfLines(Axis::kColumns, 1, 1), {.font = {.size = 20}});
            sheet.Enter(free_cell, L"program");
        });
        for (int step = 0; step < 4; ++step) sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"A2") + sheet.Shown(L"B2"), L"oldoldold");
        EXPECT_EQ(sheet->GetCellStyle(At(L"A9")).font.size, 20);
        // Only that the text is still there counts, as the cells that come back may push it to
        // another place.
        EXPECT_EQ(GetProgramsTexts(*sheet).size(), 1u);
    }
}

// The step takes back what the program has done since, which by then is several moves of cells.
TEST(Undo, TakesAwayNothingBesideCellsThatAProgramHasMovedInParts) {
    const TestSheet sheet;
    for (const wchar_t* cell : {L"C10", L"C11", L"C12"}) sheet.Enter(cell, cell);
    MoveCells(*sheet, Block(L"B8"), At(L"C11"), tsMoveKind::kBlock);
    Interfere(sheet, [&] {
        // The key is column C in descending order. The sort and the insertion further down are
        // unrecorded, so the steps that remain to be taken back are the deletion and the move of
        // B8.
        EXPECT_TRUE(SortLines(*sheet, Axis::kRows, Block(L"C11:C12"), std::array{tsSortKey{3, false}}));
    });
    DeleteAndShift(*sheet, Block(L"B11:C11"), Axis::kRows);
    Interfere(sheet, [&] { InsertAndShift(*sheet, Block(L"C3:C5"), Axis::kRows); });
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Undo();
    // All three texts must be there, wherever they stand. The set would show one that was lost to
    // the moves among the columns.
    EXPECT_EQ(GetTextsOf(L"C", *sheet), (std::set<std::wstring>{L"C10", L"C11", L"C12"}));
}

// To bring the block back, the step would take back the sort and then the insertion. It leaves both, as that
// would cost the text. What the block has replaced comes back in a free cell.
TEST(Undo, SparesWhatAProgramHasWrittenWhereItHasInsertedCellsAmongSortedOnes) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"typed");
    sheet.Enter(L"B5", L"first");
    sheet.Enter(L"D12", L"last");
    // The blank E12 goes over A1, and the typed text is gone from the sheet until Undo brings it
    // back.
    MoveCells(*sheet, Block(L"E12"), At(L"A1"), tsMoveKind::kBlock);
    Interfere(sheet, [&] {
        // Sorts whole rows of the block by column B in ascending order, so the places that the
        // move knew are mixed before a cell is inserted among them.
        EXPECT_TRUE(SortLines(*sheet, Axis::kRows, Block(L"A1:G12"), std::array{tsSortKey{2, true}}));
        InsertAndShift(*sheet, Block(L"A10"), Axis::kRows);
        sheet.Enter(L"A10", L"program");
    });
    for (int times = 0; times < 2; ++times) {
        sheet->UndoMgr().Undo();
        // Counted and not looked up by place, since the text comes back in whatever cell is free.
        // Redo has to find it there and take it away again, else the count below would stay at 1.
        EXPECT_EQ(GetTextsOf(L"typed", *sheet).size(), 1u);
        EXPECT_EQ(sheet.Shown(L"A10"), L"program");
        sheet->UndoMgr().Redo();
        EXPECT_EQ(GetTextsOf(L"typed", *sheet).size(), 0u);
        EXPECT_EQ(sheet.Shown(L"A10"), L"program");
    }
}

// The cells that come back must not push it off the grid, and do come back where they pass it by. Else their
// contents come back in free cells: that of C1 below it.
TEST(Undo, SparesWhatAProgramHasWrittenAtTheEdgeOfTheGrid) {
    // In the first case c finds its place taken, while d and e come back in theirs. In the second
    // one it is d that does not fit, and c and e pass the program's text by.
    for (const auto& [cell, outcome] : {std::pair(L"C1", L"program|d|e"), {L"D1", L"c|program|e"}}) {
        const TestSheet sheet;
        sheet->SetLineCount(Axis::kColumns, 5);
        // The bit 0x20 turns a capital letter into a small one, so C1 gets c, D1 gets d and E1
        // gets e.
        for (const wchar_t* typed : {L"C1", L"D1", L"E1"})
            sheet.Enter(typed, std::wstring(1, typed[0] | 0x20));
        DeleteAndShift(*sheet, Block(L"C1:E1"), Axis::kColumns);
        Interfere(sheet, [&] { sheet.Enter(cell, L"program"); });
        sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"C1") + L'|' + sheet.Shown(L"D1") + L'|' + sheet.Shown(L"E1"), outcome);
    }
}

// Each of the deleted contents looks for a free cell.
TEST(Undo, SoonGivesUpOnFreeCellsInALargeSheetThatAProgramHasFilled) {
    constexpr int32_t kSize = 100;
    const TestSheet sheet;
    sheet->SetLineCount(Axis::kColumns, 2 * kSize);
    sheet->SetLineCount(Axis::kRows, kSize);
    const auto fill = [&](int32_t first, int32_t last) {
        Interfere(sheet, [&] {
            for (int32_t column = last; column >= first; --column) {
                for (int32_t row = 1; row <= kSize; ++row)
                    sheet->SetCellValue({column, row}, std::make_unique<VText>(L"program"));
            }
        });
    };
    fill(1, 2 * kSize);
    // Deletes 10000 texts, and the right half moves over to the left. The second fill closes the
    // 100 columns that this leaves blank, so there is no free cell for any of the texts when Undo
    // looks for one.
    DeleteAndShift(*sheet, {1, 1, kSize, kSize}, Axis::kColumns);
    fill(kSize + 1, 2 * kSize);
    const double start = ProcessorSeconds();
    sheet->UndoMgr().Undo();
    EXPECT_LT(ProcessorSeconds() - start, 1.5);
}

// The rows come back for the steps that had them.
TEST(Undo, OutlastsAProgramThatCutsTheGridWithoutARecord) {
    const TestSheet sheet;
    sheet->SetRowCount(20);
    sheet.Enter(L"A3", L"three");
    sheet.Enter(L"A15", L"fifteen");
    // Moves A3 to A5 and A15 to A17, so the entry in A18 is made in terms of the longer sheet.
    InsertLinesAsEdit(*sheet, {Axis::kRows, 2, 2}, AdjustSelection::kYes);
    sheet.Enter(L"A18", L"new");
    sheet->UndoMgr().Undo();
    // Cuts off row 17 with its text, and also row 18, which the entry to be redone needs. Redo
    // must bring back rows to have a place for it.
    Interfere(sheet, [&] { sheet->SetLineCount(Axis::kRows, 8); });
    sheet->UndoMgr().Redo();
    EXPECT_EQ(sheet.Shown(L"A5") + sheet.Shown(L"A18"), L"threenew");
    // Takes back the entry in A18 and then the insertion, after which the text of A5 stands in A3
    // again.
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A3"), L"three");
    // What is typed in the rows that have gone is passed by itself.
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A3"), L"");
    while (sheet->UndoMgr().CanRedo()) sheet->UndoMgr().Redo();
    EXPECT_EQ(sheet.Shown(L"A5") + sheet.Shown(L"A18"), L"threenew");
}

// To take back the break would have set it again.
TEST(Undo, LeavesAPageBreakOffThatAProgramHasTakenOffSince) {
    const TestSheet sheet;
    const auto has_break = [&] { return sheet->GetHeaderSettings(Axis::kRows, 3).page_break; };
    TogglePageBreak(*sheet, Axis::kRows, 3);
    sheet->UndoMgr().Undo();
    EXPECT_FALSE(has_break());
    sheet->UndoMgr().Redo();
    EXPECT_TRUE(has_break());
    {
        const StUndoSuspension unrecorded(sheet->UndoMgr());
        // Takes off the break that Redo has set, without a record. Undo then finds the state that
        // it would restore, and must leave it so.
        TogglePageBreak(*sheet, Axis::kRows, 3);
    }
    sheet->UndoMgr().Undo();
    EXPECT_FALSE(has_break());
}

// If its marks, however many, did away with the whole step, Undo would take back what was typed before.
TEST(Undo, TakesBackTheLooksAroundCellsThatTheProgramHasMarkedSince) {
    constexpr int32_t kRowCount = 5000;
    const TestSheet sheet;
    sheet->SetRowCount(kRowCount);
    tsUndoMgr& undo = sheet->UndoMgr();
    // Draws a line under each row of the range, the inner ones between its rows and the bottom one
    // under the last, and sets the size of the font.
    const auto mark = [&](const tsRange& cells, uint8_t line, uint16_t size) {
        tsBorders borders;
        for (const tsBorderSide side : {kBorderBottom, kBorderInnerHorizontal}) borders[side].style = line;
        sheet->ApplyBordersToRange(cells, borders);
        sheet->ApplyStyle(cells, {.font = {.size = size}});
    };
    const auto describe = [&] {
        std::wstring looks;
        for (const wchar_t* cell : {L"B3", L"B5", L"B4998"}) {
            const tsCellPosition at = At(cell);
            // The line under a cell is the one before the next row: for B3 it is found at row 4.
            const tsBorderLine line = sheet->Edges().GetLineAt(Axis::kRows, {at.column, at.row + 1});
            looks += std::to_wstring(sheet->GetCellStyle(at).font.size) + (line.IsSet() ? L" lined," : L",");
        }
        return looks;
    };
    const tsRange column = tsRange::OfLines(Axis::kColumns, 2, 2);
    {
        // Makes one step of the style and the borders. The two records are declared after the
        // group and so end while it is still open.
        const StUndoGroup step(undo);
        const StRecorded<tsUndoStyle> style(undo, VCellRangeList{column});
        const StRecorded<tsUndoBorder> borders(undo, VCellRangeList{column});
        mark(column, 1, 20);
    }
    Interfere(sheet, [&] {
        // Marks 1000 single cells within the column of the step. B5 is one of them, while B3 and
        // B4998 are not.
        for (int32_t row = 5; row <= kRowCount; row += 5) mark(tsRange::OfCell({2, row}), 3, 30);
    });
    undo.Undo();
    // B5 keeps the size and the line of the program, and the other two go back to what they had
    // before the step, which is size 10 and no line.
    EXPECT_EQ(describe(), L"10,30 lined,10,");
    undo.Redo();
    EXPECT_EQ(describe(), L"20 lined,30 lined,20 lined,");
}

TEST(Undo, LeavesAloneWhatTheProgramHasLockedSince) {
    const std::function<void(const TestSheet&)> edits[] = {
        [](const TestSheet& sheet) { sheet.Enter(L"A1", L"new"); },
        [](const TestSheet& sheet) { ClearCells(*sheet, {.styles = true}); },
        [](const TestSheet& sheet) { MoveCells(*sheet, Block(L"A1"), At(L"C3"), tsMoveKind::kBlock); },
        [](const TestSheet& sheet) {
            StyleSelection(*sheet, area_command::kFontSize, {.font = {.size = 20}});
        },
    };
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    // A1 is where the edits are made, C3 where the moved block lands, and A1:H9 takes in both.
    for (const wchar_t* range : {L"A1", L"C3", L"A1:H9"}) {
        for (const auto& edit : edits) {
            const TestSheet sheet;
            sheet.Enter(L"A1", L"old");
            sheet.Select(L"A1");
            edit(sheet);
            Interfere(sheet, [&] { sheet->ApplyStyle(Block(range), {.locked = tsFlag::kOn}); });
            const auto describe = [&] {
                // Only the first cell of the locked range is looked at. It must keep both its text
                // and its lock.
                const tsCellPosition cell = Block(range).TopLeft();
                const bool is_locked = sheet->GetCellStyle(cell).locked == tsFlag::kOn;
                return sheet->GetCellText(cell).ToWide() + (is_locked ? L" locked" : L"");
            };
            const std::wstring locked = describe();
            // More presses than one, as a step that waits for the lock must not give way at the
            // second or third.
            for (int times = 0; times < 3; ++times) sheet->UndoMgr().Undo();
            EXPECT_EQ(describe(), locked);
        }
    }
    EXPECT_FALSE(alerts.TakeShown().empty());
}

// The rest of the step comes back, and the person is told that it is not all.
TEST(Undo, LeavesOutWhatHasBeenLockedSince) {
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    const TestSheet sheet;
    for (const wchar_t* cell : {L"A1", L"A2", L"A3"}) sheet.Enter(cell, L"old");
    const auto show = [&] {
        return sheet.Shown(L"A1") + L"," + sheet.Shown(L"A2") + L"," + sheet.Shown(L"A3");
    };
    const auto lock = [&](tsFlag locked) {
        Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"A2"), {.locked = locked}); });
    };
    sheet.Select(L"A1:A3");
    ClearCells(*sheet, {.values = true});
    lock(tsFlag::kOn);
    alerts.TakeShown();
    sheet->UndoMgr().Undo();
    EXPECT_EQ(show(), L"old,,old");
    // A single alert for the whole step, though the other two cells have come back.
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    sheet->UndoMgr().Redo();
    EXPECT_EQ(show(), L",,");
    // A2 is still locked, so this again brings back the other two cells alone, and the rest waits.
    sheet->UndoMgr().Undo();
    lock(tsFlag::kOff);
    // Finishes the step now that A2 is open. The press gives back only what had waited.
    sheet->UndoMgr().Undo();
    EXPECT_EQ(show(), L"old,old,old");
    // Looks at all that has been shown since the first alert. The second Undo against the same
    // lock must not have told of it again, nor the one that could finish.
    EXPECT_TRUE(alerts.TakeShown().empty());
}

// The person has typed over what the program had written, and hidden what it had shown. Contents must not
// show again, nor an entry be lost, as a part of an older step waits for a lock.
TEST(Redo, LeavesOutNothingThatIsNewerThanTheChangesOfAProgram) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    for (const wchar_t* cell : {L"A1", L"A2"}) sheet.Enter(cell, L"old");
    sheet.Select(L"A1:A2");
    ClearCells(*sheet, {.values = true});
    Interfere(sheet, [&] {
        sheet->ApplyStyle(Block(L"A2"), {.locked = tsFlag::kOn});
        sheet->ApplyStyle(Block(L"C3"), {.hidden = tsFlag::kOff});
        // It stands there before the person types, so Undo of the typed text must lead back to it
        // and not to a blank cell.
        sheet.Enter(L"C3", L"program's");
    });
    sheet.Enter(L"C3", L"typed");
    sheet.Select(L"C3");
    StyleSelection(*sheet, area_command::kHideContents, {.hidden = tsFlag::kOn});

    // Takes back the hiding, the typed text and the clearing. Of the last one, only A1 comes back,
    // as A2 is locked, which leaves old in A1 and nothing in A2.
    for (int times = 0; times < 3; ++times) undo.Undo();
    EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"A2") + sheet.Shown(L"C3"), L"oldprogram's");
    // Does the clearing again, then the entry and then the hiding. The part that waits for A2 must
    // not take the place of one of the newer two.
    for (int times = 0; times < 3; ++times) undo.Redo();
    EXPECT_EQ(sheet->GetCellText(At(L"C3")).ToWide(), L"typed");
    EXPECT_EQ(sheet->GetCellStyle(At(L"C3")).hidden, tsFlag::kOn);
    EXPECT_FALSE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
}

// What the cell held before could not be had again otherwise. Who asks twice gets to the older steps
// meanwhile, and may go on from there.
TEST(Undo, WaitsForALockedCellWhileOlderStepsRun) {
    for (const bool moves_cells : {false, true}) {
        for (const bool goes_on : {false, true}) {
            const TestSheet sheet;
            tsUndoMgr& undo = sheet->UndoMgr();
            sheet.Enter(L"A1", L"old");
            // Puts either an insertion or a plain entry between the two entries in A1. Row 2 lies
            // below A1, so the cell stays where it is.
            if (moves_cells) InsertLinesAsEdit(*sheet, {Axis::kRows, 2, 1}, AdjustSelection::kYes);
            if (!moves_cells) sheet.Enter(L"B1", L"older");
            sheet.Enter(L"A1", L"new");
            const auto lock = [&](tsFlag locked) {
                Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"A1"), {.locked = locked}); });
            };
            lock(tsFlag::kOn);
            undo.Undo();
            // The newest step waits for its locked cell, so nothing has been taken back and there
            // is nothing to redo. The next press runs the older step in between, and then there
            // is.
            EXPECT_FALSE(undo.CanRedo());
            undo.Undo();
            EXPECT_TRUE(undo.CanRedo());
            // A new entry ends Redo, but the step that waits must not go with it.
            if (goes_on) sheet.Enter(L"C1", L"next");
            lock(tsFlag::kOff);
            while (undo.CanRedo()) undo.Redo();
            // Collects what A1 shows at each stage on the way back. The order of the steps may
            // have changed by the waiting, so the test asks only that old shows at some stage.
            std::set<std::wstring> shown;
            while (undo.CanUndo()) {
                undo.Undo();
                shown.insert(sheet.Shown(L"A1"));
            }
            EXPECT_TRUE(shown.contains(L"old")) << moves_cells << goes_on;
        }
    }
}

// An older entry there is no more in the way than the locked one, and only the row in which that stands has
// to stay.
TEST(Undo, KeepsAllEntriesInALockedCellWithinReachThoughRowsWereInserted) {
    const struct {
        std::vector<std::wstring> edits;  ///< Rows to insert, and cells to type into.
        const wchar_t* locked;
        // The presses made while the cell is locked, which run some older steps and leave others
        // waiting.
        int undone;
    } cases[] = {
        {{L"1", L"B1", L"B2", L"A2", L"3", L"B2"}, L"B2", 2},
        {{L"1", L"2", L"1", L"A3", L"B1", L"A1"}, L"A3", 5},
    };
    for (const auto& [edits, locked, undone] : cases) {
        SCOPED_TRACE(testing::PrintToString(edits));
        const TestSheet sheet;
        tsUndoMgr& undo = sheet->UndoMgr();
        const auto lock = [&](const wchar_t* cells, tsFlag flag) {
            Interfere(sheet, [&] { sheet->ApplyStyle(Block(cells), {.locked = flag}); });
        };
        std::set<std::wstring> typed;
        for (const std::wstring& edit : edits) {
            // An edit that starts with a digit names a row to insert. The letters give larger
            // numbers, 17 for A and 18 for B, and so go to the other branch as cells.
            const int32_t row = edit.front() - L'0';
            if (row < 10) {
                InsertLinesAsEdit(*sheet, {Axis::kRows, row, 1}, AdjustSelection::kYes);
            } else {
                // Numbers the texts from 0 by the size of the set, so no two are the same and each
                // can be looked for by itself.
                sheet.Enter(edit, *typed.insert(L"text " + std::to_wstring(typed.size())).first);
            }
        }
        lock(locked, tsFlag::kOn);
        for (int times = 0; times < undone; ++times) undo.Undo();
        // Opens the whole area and not only the locked cell, as that may have moved with the rows
        // by now.
        lock(L"A1:B9", tsFlag::kOff);

        std::set<std::wstring> seen;
        // Notes the texts that show at this stage and returns them. Blank texts are left out,
        // since they are not among those typed.
        const auto look = [&] {
            std::set<std::wstring> texts;
            for (const auto [position, cell] : sheet->CellsIn(Block(L"A1:B9")))
                texts.insert(sheet->GetCellText(position).ToWide());
            texts.erase(L"");
            seen.insert(texts.begin(), texts.end());
            return texts;
        };
        const StHostCall later;
        while (undo.CanRedo()) undo.Redo();
        // Looks before the first Undo and after each one, so that every stage from the newest to
        // the oldest is seen.
        for (look(); undo.CanUndo(); look()) undo.Undo();
        // A text missing here would have been out of reach at all stages. In the end none may be
        // left over, as the look after it checks.
        EXPECT_EQ(seen, typed);
        EXPECT_EQ(look(), std::set<std::wstring>());
    }
}

// Blank cells go with an inserted row though they are locked, and that must be no way to open them.
TEST(Redo, LocksTheBlankCellsOfInsertedRowsAgain) {
    for (const wchar_t* opened : {L"", L"A4", L"A1:B9"}) {
        SCOPED_TRACE(opened);
        const TestSheet sheet;
        tsUndoMgr& undo = sheet->UndoMgr();
        const auto lock = [&](const wchar_t* cells, tsFlag flag) {
            Interfere(sheet, [&] { sheet->ApplyStyle(Block(cells), {.locked = flag}); });
        };
        const auto is_locked = [&](const wchar_t* cell) {
            return sheet->GetCellStyle(At(cell)).locked == tsFlag::kOn;
        };
        // The lock of A4 is pushed down by both insertions and ends up in A6. Those set on C4
        // after each insertion end up in C5 and C4.
        lock(L"A4", tsFlag::kOn);
        for (int rows = 0; rows < 2; ++rows) {
            InsertLinesAsEdit(*sheet, {Axis::kRows, 4, 1}, AdjustSelection::kYes);
            lock(L"C4", tsFlag::kOn);
        }
        sheet.Select(L"B4");
        StyleSelection(*sheet, area_command::kFontSize, {.font = {.size = 30}});

        for (int times = 0; times < 2; ++times) {
            while (undo.CanUndo()) undo.Undo();
            // Gives the cells another size while the steps are undone. The step for B4 must still
            // set 30 when it runs again, and the locks must not depend on it.
            Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"A1:C9"), {.font = {.size = 20}}); });
            // Only in the first round, and without a record. What the program has opened there
            // must still be open in the second round.
            if (times == 0 && *opened) lock(opened, tsFlag::kOff);
            undo.Redo();
            // The first pass redoes the second insertion, where 0 merely stands for a size that is
            // not yet 30. The second pass redoes the font size of B4.
            for (const int size : {0, 30}) {
                undo.Redo();
                for (const wchar_t* cell : {L"C4", L"C5"}) EXPECT_TRUE(is_locked(cell)) << size;
                // A6 has the lock that was set on A4 before any step. It is no part of the
                // inserted rows, so it is open if the program has opened A4, and Redo must not
                // lock it again.
                EXPECT_EQ(is_locked(L"A6"), !*opened);
                EXPECT_EQ(sheet->GetCellStyle(At(L"B4")).font.size == 30, size == 30);
            }
        }
    }
}

// The block comes back whole or not at all, and the older steps run meanwhile.
TEST(Undo, WaitsForTheLockedCellsOfABlock) {
    for (const bool has_replaced : {true, false}) {
        const TestSheet sheet;
        for (const wchar_t* cell : {L"B9", L"C3", L"A1"}) sheet.Enter(cell, cell);
        // Goes over the text in C3 in one case, and into the blank C4 in the other.
        MoveCells(*sheet, Block(L"A1"), At(has_replaced ? L"C3" : L"C4"), tsMoveKind::kBlock);
        const auto undo_while = [&](tsFlag locked, int count) {
            Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"C3:C4"), {.locked = locked}); });
            for (; count > 0; --count) sheet->UndoMgr().Undo();
        };
        // There are four steps, the move and three entries. The entry in B9 is the oldest, so it
        // goes only if the three that concern locked cells let the presses pass.
        undo_while(tsFlag::kOn, 4);
        EXPECT_EQ(sheet.Shown(L"B9"), L"");
        // One press now takes the move back as a whole: A1 gets its text, and C3 has its own,
        // whether the block had replaced it or not.
        undo_while(tsFlag::kOff, 1);
        EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"C3"), L"A1C3");
    }
}

// A method may have locked the cell in answer to the Undo.
TEST(Redo, WaitsForALockedCellWhileNewerStepsRun) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    for (const wchar_t* cell : {L"A1", L"B1"}) sheet.Enter(cell, cell);
    // The lock comes only after both entries are undone, so it is Redo that meets it.
    for (int times = 0; times < 2; ++times) undo.Undo();
    const auto lock = [&](tsFlag locked) {
        Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"A1"), {.locked = locked}); });
    };
    lock(tsFlag::kOn);
    // The first press finds A1 locked and the second one gets to B1, which was entered later.
    for (int times = 0; times < 2; ++times) undo.Redo();
    EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"B1"), L"B1");
    lock(tsFlag::kOff);
    // What has waited must still be there, although a newer step has run in the meantime.
    undo.Redo();
    EXPECT_EQ(sheet.Shown(L"A1"), L"A1");
}

// What has waited is the next thing to come back once its cell is open, wherever that has gone meanwhile.
TEST(Undo, AndRedoNeedNotTakeBackMovedCellsForWhatHasWaited) {
    for (const int inserted : {1, 3}) {
        for (const bool is_redo : {true, false}) {
            SCOPED_TRACE(testing::Message() << "row " << inserted << (is_redo ? ", redo" : ", undo"));
            const TestSheet sheet;
            tsUndoMgr& undo = sheet->UndoMgr();
            const auto lock = [&](const wchar_t* cell, tsFlag flag) {
                Interfere(sheet, [&] { sheet->ApplyStyle(Block(cell), {.locked = flag}); });
            };
            const auto insert = [&] {
                InsertLinesAsEdit(*sheet, {Axis::kRows, inserted, 1}, AdjustSelection::kYes);
            };
            // A row inserted at 1 pushes B2 down to B3, and one inserted at 3 leaves it where it
            // is.
            const wchar_t* const moved = inserted == 1 ? L"B3" : L"B2";
            if (is_redo) {
                sheet.Enter(L"B2", L"typed");
                insert();
                // Takes back the insertion and then the entry, so the lock is set on B2 as it
                // stood before the row came.
                for (int times = 0; times < 2; ++times) undo.Undo();
                lock(L"B2", tsFlag::kOn);
                // The entry waits for the lock, and the insertion runs. That moves the locked
                // cell, so it has to be opened at its new place.
                for (int times = 0; times < 2; ++times) undo.Redo();
                EXPECT_EQ(sheet.Shown(moved), L"");
                lock(moved, tsFlag::kOff);
                undo.Redo();
                // The text lands where the cell stands now, and the insertion need not be taken
                // back first.
                EXPECT_EQ(sheet.Shown(moved), L"typed");
            } else {
                insert();
                sheet.Enter(moved, L"typed");
                lock(moved, tsFlag::kOn);
                // The entry waits, and the insertion is taken back under it, which brings the text
                // back to B2 along with its lock.
                for (int times = 0; times < 2; ++times) undo.Undo();
                EXPECT_EQ(sheet.Shown(L"B2"), L"typed");
                lock(L"B2", tsFlag::kOff);
                undo.Undo();
                EXPECT_EQ(sheet.Shown(L"B2"), L"");
                // The entry was the last to be taken back, so it is the first to return. The
                // insertion follows and carries the text to its new place.
                undo.Redo();
                EXPECT_EQ(sheet.Shown(L"B2"), L"typed");
                undo.Redo();
                EXPECT_EQ(sheet.Shown(moved), L"typed");
            }
        }
    }
}

// A form that is completed and opened again: nothing is forgotten that stands in no other step's way.
TEST(Undo, WaitsWhileAllOfItIsLocked) {
    const TestSheet sheet;
    for (const wchar_t* text : {L"1", L"2", L"3"}) sheet.Enter(L"A1", text);
    for (const tsFlag locked : {tsFlag::kOn, tsFlag::kOff}) {
        Interfere(sheet, [&] { sheet->ApplyStyle(Block(L"A1"), {.locked = locked}); });
        // Two vain presses while A1 is locked, and then two that count, from 3 over 2 to 1. The
        // vain ones must not have used up any step.
        for (int times = 0; times < 2; ++times) sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"A1"), locked == tsFlag::kOn ? L"3" : L"1");
    }
    EXPECT_FALSE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
}

// A step that moves lines itself follows them, and the older ones follow what the change would have been
// before it.
TEST(Undo, FollowsLinesThatAProgramMovesBeyondThoseOfAPerson) {
    const auto insert = [](tsTessera& sheet, const tsLineSpan& lines) {
        InsertLinesAsEdit(sheet, lines, AdjustSelection::kYes);
    };
    const struct {
        std::function<void(tsTessera&, const tsLineSpan&)> edit;  ///< Of the person, in the lines 3 and 4.
        std::function<void(tsTessera&, const tsLineSpan&)> change;
        int32_t first;
        int32_t count;
        // What stands in the lines after the change of the program, with a dash for a blank line.
        // Redo of all steps must lead here again.
        const wchar_t* shown;
        // The same after one Undo, which takes back the edit of the person and leaves that of the
        // program.
        const wchar_t* undone;
    } cases[] = {
        {DeleteLinesAsEdit, insert, 2, 1, L"1-256", L"1-23456"},
        {DeleteLinesAsEdit, insert, 3, 1, L"12-56", L"1234-56"},
        {DeleteLinesAsEdit, insert, 4, 1, L"125-6", L"12345-6"},
        {DeleteLinesAsEdit, DeleteLinesAsEdit, 1, 1, L"256", L"23456"},
        {DeleteLinesAsEdit, DeleteLinesAsEdit, 2, 2, L"16", L"1346"},
        {DeleteLinesAsEdit, DeleteLinesAsEdit, 4, 1, L"125", L"12345"},
        {insert, insert, 2, 1, L"1-2--3456", L"1-23456"},
        {insert, insert, 4, 1, L"12---3456", L"12-3456"},
        {insert, insert, 6, 1, L"12--3-456", L"123-456"},
        {insert, DeleteLinesAsEdit, 1, 3, L"-3456", L"3456"},
        {insert, DeleteLinesAsEdit, 4, 2, L"12-456", L"12456"},
    };
    for (const auto& [edit, change, first, count, shown, undone] : cases) {
        for (const Axis axis : kBothAxes) {
            SCOPED_TRACE(testing::PrintToString(shown));
            const TestSheet sheet;
            const auto show = [&] {
                std::wstring texts;
                // Twelve lines are enough, as the six texts, two lines of the person and one of
                // the program make nine.
                for (int32_t line = 1; line <= 12; ++line) {
                    tsCellPosition cell{1, 1};
                    cell[axis] = line;
                    const std::wstring text = sheet->GetCellText(cell).ToWide();
                    texts += text.empty() ? L"-" : text;
                }
                // Cuts off the blank lines at the end. If all are blank, nothing is found, and the
                // end of the search plus 1 is 0, which gives an empty text.
                return texts.substr(0, texts.find_last_not_of(L'-') + 1);
            };
            for (int32_t line = 1; line <= 6; ++line) {
                tsCellPosition cell{1, 1};
                cell[axis] = line;
                sheet->SetCellValue(cell, std::make_unique<VText>(std::to_wstring(line)), tsEntry::kRaw);
            }
            // The person's edit covers two lines from the third on. The change then counts its
            // lines as they are after that.
            edit(*sheet, {axis, 3, 2});
            Interfere(sheet, [&] { change(*sheet, {axis, first, count}); });
            EXPECT_EQ(show(), shown);
            sheet->UndoMgr().Undo();
            EXPECT_EQ(show(), undone);
            while (sheet->UndoMgr().CanUndo()) sheet->UndoMgr().Undo();
            EXPECT_EQ(show(), L"");
            while (sheet->UndoMgr().CanRedo()) sheet->UndoMgr().Redo();
            EXPECT_EQ(show(), shown);
        }
    }
}

TEST(Undo, BringsBackADeletedCellWithItsReadersThoughLinesHaveComeAndGoneBelow) {
    const TestSheet sheet;
    for (const wchar_t* text : {L"1", L"2", L"3", L"4"}) sheet.Enter(std::wstring(L"A") + text, text);
    sheet.Enter(L"C1", L"=A2");
    sheet.Enter(L"D1", L"=SUM(A1:A4)");
    sheet->AddCellName(At(L"A4"), L"last");
    sheet.Enter(L"E1", L"=last");
    DeleteAndShift(*sheet, Block(L"A2"), Axis::kRows);
    Interfere(sheet, [&] {
        // After the deletion, column A holds 1, 3 and 4. Two rows come before the 4 and one of
        // them goes again, which puts the 4 in A4 and makes 8 of the total.
        sheet->InsertLines(Axis::kRows, 3, 2, AdjustSelection::kNo);
        sheet->DeleteLines(Axis::kRows, 4, 1, AdjustSelection::kNo);
    });
    EXPECT_EQ(sheet.Shown(L"D1"), L"8");
    for (int round = 0; round < 2; ++round) {
        sheet->UndoMgr().Undo();
        // The formula =A2 and its result 2 joined together. The reference was lost with the
        // deleted cell and must be whole again.
        EXPECT_EQ(sheet.Typed(L"C1") + sheet.Shown(L"C1"), L"=A22");
        // The 2 pushes the others down by one, so the 4 stands in A5, and the total takes in 1, 2,
        // 3 and 4 with the blank row between them.
        EXPECT_EQ(sheet.Typed(L"D1") + sheet.Shown(L"D1"), L"=SUM(A1:A5)10");
        EXPECT_EQ(sheet.Shown(L"E1"), L"4");
        sheet->UndoMgr().Redo();
        EXPECT_EQ(sheet.Shown(L"D1") + sheet.Shown(L"E1"), L"84");
    }
}

// The total ends above the deleted row, and so above one that comes there. With the deleted row it takes in
// both.
TEST(Undo, LeavesATotalTheRowsThatItHadBeforeAProgramsRowCameBesideIt) {
    const TestSheet sheet;
    sheet.Enter(L"D9", L"=SUM(A1:A3)");
    sheet.Enter(L"A3", L"7");
    DeleteLinesAsEdit(*sheet, {Axis::kRows, 3, 1});
    // The deletion takes the total from D9 up to D8, and this row takes it down to D9 again. As
    // the deleted row comes back, it is found in D10.
    Interfere(sheet, [&] { sheet->InsertLines(Axis::kRows, 3, 1, AdjustSelection::kNo); });
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(sheet.Typed(L"D9"), L"=SUM(A1:A2)");
        sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"D10"), L"7");
        sheet->UndoMgr().Redo();
    }
}

// The line behind them keeps what the program has given it.
TEST(Undo, BringsRowsBackWithTheirLooksThoughAProgramHasChangedTheRowsBehind) {
    const std::function<void(tsTessera&)> changes[] = {
        [](tsTessera& sheet) { sheet.ApplyStyle(Block(L"A5"), {.font = {.size = 40}}); },
        [](tsTessera& sheet) { sheet.InsertLines(Axis::kRows, 5, 1, AdjustSelection::kNo); },
    };
    for (const auto& change : changes) {
        const TestSheet sheet;
        for (int32_t row = 1; row <= 7; ++row) {
            // Keeps the setup out of the history, so that Undo stops at the rows as they are made
            // here and does not empty them.
            const StUndoSuspension unrecorded(sheet->UndoMgr());
            const std::wstring cell = L"A" + std::to_wstring(row);
            sheet.Enter(cell, std::to_wstring(row));
            // The sizes run from 11 to 17, so that each row can be told by its look. Rows 3 and 4
            // have to come back with 13 and 14.
            sheet->ApplyStyle(Block(cell), {.font = {.size = static_cast<uint16_t>(10 + row)}});
        }
        DeleteLinesAsEdit(*sheet, {Axis::kRows, 3, 2});
        // The deletion leaves 5, 6 and 7 in these rows, and the sort turns them round. Undo has to
        // take back the sort before rows 3 and 4 can come in between.
        EXPECT_TRUE(SortLines(*sheet, Axis::kRows, Block(L"A3:A5"), std::array{tsSortKey{1, false}}));
        Interfere(sheet, [&] { change(*sheet); });
        while (sheet->UndoMgr().CanUndo()) sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"A3") + sheet.Shown(L"A4"), L"34");
        EXPECT_EQ(sheet->GetCellStyle(At(L"A3")).font.size, 13);
        EXPECT_EQ(sheet->GetCellStyle(At(L"A4")).font.size, 14);
    }
}

// More than a step has its cells follow at once.
TEST(Undo, FollowsAProgramThatMovesRowsOneByOne) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    const auto describe = [&] {
        std::wstring texts;
        for (const wchar_t* cell : {L"A1", L"A3", L"A153", L"A154"}) texts += sheet.Typed(cell) + L"|";
        return texts;
    };
    // This entry is a step of its own before the group, so Undo of the group must bring back the
    // formula. Its reference has to follow the rows as well.
    sheet.Enter(L"A1", L"=B5");
    {
        const StUndoGroup step(undo);
        for (const wchar_t* cell : {L"A1", L"A3", L"A5"}) sheet.Enter(cell, cell);
    }
    Interfere(sheet, [&] {
        // Moves A5 down by 150 rows and, once, up by one, so it ends in A154. The same holds for
        // B5, which the formula reads. The row of A3 is deleted on the way.
        for (int count = 0; count < 150; ++count) {
            sheet->InsertLines(Axis::kRows, 4, 1, AdjustSelection::kNo);
            if (count == 70) sheet->DeleteLines(Axis::kRows, 3, 1, AdjustSelection::kNo);
        }
    });
    // A3 and A153 are blank: the text of the one has gone with its row, and the other lies right
    // above the text that has moved.
    EXPECT_EQ(describe(), L"A1|||A5|");
    undo.Undo();
    EXPECT_EQ(describe(), L"=B154||||");
    undo.Redo();
    EXPECT_EQ(describe(), L"A1|||A5|");
}

// Each step parts the rows on their way to the older ones.
TEST(Undo, HoldsUpNoProgramThatInsertsRowsAmongCellsThatHaveShiftedOftenBefore) {
    const TestSheet sheet;
    // Each step moves cells in two columns only, while the rows inserted below go through the
    // whole sheet, in the middle of the cells that have shifted.
    for (int count = 0; count < 30; ++count) DeleteAndShift(*sheet, Block(L"B3:C5"), Axis::kRows);
    const double start = ProcessorSeconds();
    Interfere(sheet, [&] {
        for (int count = 0; count < 200; ++count) sheet->InsertLines(Axis::kRows, 4, 1, AdjustSelection::kNo);
    });
    // Measures processor time, so that other work on the machine does not count.
    EXPECT_LT(ProcessorSeconds() - start, 2);
}

TEST(Undo, GetsBeyondWhatAProgramHasDeleted) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"first");
    sheet.Enter(L"B2", L"gone");
    sheet.Select(L"A3:A4");
    sheet.Enter(L"A3", L"kept");
    // Takes away B2 with its text, and moves the entry in A3 up to A2, where Undo has to find it.
    Interfere(sheet, [&] { sheet->DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kNo); });
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A2"), L"");
    // The entry in B2 has no cell any more, so this press must leave the first entry alone. The
    // next one then gets to it.
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A1"), L"first");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A1"), L"");
    while (sheet->UndoMgr().CanRedo()) sheet->UndoMgr().Redo();
    // Redo brings back both entries that still have a cell. B2 stays blank, as its row is not the
    // step's to restore.
    EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"A2") + sheet.Shown(L"B2"), L"firstkept");
}

/// A person's edits, which are recorded, and a program's, which are not. No text is written twice.
class TwoAtWork {
public:
    explicit TwoAtWork(uint32_t seed) : random_(seed) {}

    // One random edit in a call of its own, so that edits do not run into one step. Four cases out
    // of nine write a text, and the others clear, insert, delete, shift or sort.
    void Edit() {
        const StHostCall call;
        const tsCellPosition cell = AnyCell();
        const Axis axis = kBothAxes[Below(2)];
        // One or two lines that begin at the drawn cell, along the drawn axis.
        const tsLineSpan lines{axis, cell[axis], 1 + Below(2)};
        sheet_.Select(tsRange::Between(cell, AnyCell()));
        switch (Below(9)) {
            case 0: return void(ClearSelection(*sheet_, {}));
            case 1: return InsertLinesAsEdit(*sheet_, lines, AdjustSelection::kNo);
            case 2: return DeleteLinesAsEdit(*sheet_, lines);
            case 3: return InsertAndShift(*sheet_, tsRange::OfCell(cell), axis);
            case 4: return Sort(axis, sheet_->GetSelection().front());
            default: Write(cell, L"person");
        }
    }

    // Writes a text as the program. The member hides the free function of the same name, which is
    // why that is called with its full name.
    void Interfere() {
        ::Interfere(sheet_, [this] { Write(AnyCell(), L"program"); });
    }
    enum class Moves { kLines, kCells };
    // With kLines, the draw covers the first two cases alone, so only whole lines come and go.
    // With kCells, it covers all six, and cells may shift, be sorted or replace others.
    void MoveUnrecorded(Moves moves) {
        ::Interfere(sheet_, [this, moves] {
            const Axis axis = kBothAxes[Below(2)];
            const tsCellPosition cell = AnyCell();
            switch (Below(moves == Moves::kLines ? 2 : 6)) {
                case 0: return sheet_->DeleteLines(axis, cell[axis], 1 + Below(2), AdjustSelection::kYes);
                case 1: return sheet_->InsertLines(axis, cell[axis], 1 + Below(2), AdjustSelection::kYes);
                case 2: return InsertAndShift(*sheet_, tsRange::OfCell(cell), axis);
                case 3: return DeleteAndShift(*sheet_, tsRange::OfCell(cell), axis);
                case 4: return Sort(axis, tsRange::Between(cell, AnyCell()));
                default: MoveCells(*sheet_, tsRange::OfCell(cell), AnyCell(), tsMoveKind::kBlock);
            }
        });
    }

    [[nodiscard]] tsTessera& Sheet() const { return *sheet_; }
    [[nodiscard]] tsUndoMgr& History() const { return sheet_->UndoMgr(); }

    // The limit must be greater than 0. The draws depend on the seed alone, so a run that fails
    // can be repeated with the seed from its trace.
    int32_t Below(int32_t limit) { return static_cast<int32_t>(random_() % limit); }

private:
    // A cell from A1 to E5, small enough for the edits to meet often. The braces have the column
    // drawn before the row, whatever the compiler.
    tsCellPosition AnyCell() { return {1 + Below(5), 1 + Below(5)}; }
    void Sort(Axis axis, const tsRange& block) {
        // Sorts by the first line of the block on the other axis, for rows by its leftmost column.
        // A sort that is refused is as good an outcome as another here, so the result is dropped.
        std::ignore = SortLines(*sheet_, axis, block, std::array{tsSortKey{block.First(Across(axis))}});
    }
    void Write(tsCellPosition cell, const std::wstring& author) {
        // The count goes up with each text, so no two are the same, and a set of texts loses none.
        sheet_->SetCellValue(cell, std::make_unique<VText>(author + L" " + std::to_wstring(++text_count_)));
    }

    TestSheet sheet_;
    std::mt19937 random_;
    int text_count_ = 0;
};

// Nor does the history end for it. What was typed before in cells that a program moves without a record is
// out of reach, as nobody could tell what belongs there. Lines may come and go.
TEST(Undo, DestroysNothingThatAProgramHasWritten) {
    for (uint32_t seed = 1; seed <= 150; ++seed) {
        SCOPED_TRACE(seed);
        TwoAtWork both(seed);
        // The seeds take turns: of three in a row, one moves lines only, one moves cells too, and
        // one moves nothing.
        const bool are_cells_moved = seed % 3 == 2;
        const bool moves_nothing = seed % 3 == 0;
        for (int count = 0; count < 20; ++count) {
            both.Below(4) == 0 ? both.Interfere() : both.Edit();
            if (!moves_nothing && both.Below(8) == 0)
                both.MoveUnrecorded(are_cells_moved ? TwoAtWork::Moves::kCells : TwoAtWork::Moves::kLines);
        }
        const std::set<std::wstring> last = GetProgramsTexts(both.Sheet());
        const std::set<std::wstring> persons = GetTextsOf(L"person", both.Sheet());
        // The set is carried on from step to step. Undo may bring back a text of the program that
        // the person had cleared or written over, and from then on that one has to stay as well.
        for (std::set<std::wstring> before = last; both.History().CanUndo();) {
            both.History().Undo();
            const std::set<std::wstring> after = GetProgramsTexts(both.Sheet());
            ASSERT_TRUE(std::ranges::includes(after, before)) << testing::PrintToString(before);
            before = after;
        }
        // That the person's texts go entirely, and later come back exactly, is asked only where
        // the program has moved nothing, as some steps may be out of reach otherwise.
        EXPECT_TRUE(!moves_nothing || GetTextsOf(L"person", both.Sheet()).empty());
        while (both.History().CanRedo()) both.History().Redo();
        EXPECT_TRUE(std::ranges::includes(GetProgramsTexts(both.Sheet()), last));
        EXPECT_TRUE(!moves_nothing || GetTextsOf(L"person", both.Sheet()) == persons);
    }
}

// A method may frame cells at any time. That is no reason to keep a person's lines, or to bring cells back
// bare.
TEST(Undo, TakesBackLinesAlthoughAProgramHasDrawnOthersElsewhere) {
    const TestSheet sheet;
    const tsBorderGroup line{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    const tsBorders frame{.between = {line, line}};
    const auto lines = [&] {
        std::wstring cells;
        // These are the lines to the left of the cells. The rows above and below are listed too,
        // so that a line in a wrong row shows.
        for (const std::wstring cell : {L"B2", L"B3", L"B4", L"F8", L"F9", L"F10"})
            if (sheet->Edges().GetLineAt(Axis::kColumns, At(cell)).IsSet()) cells += cell + L' ';
        return cells;
    };
    sheet.Select(L"B2");
    sheet->ApplyBordersToSelection(frame);
    DeleteLinesAsEdit(*sheet, {Axis::kRows, 2, 1});
    Interfere(sheet, [&] { sheet->ApplyBordersToRange(Block(L"F9"), frame); });
    // The row comes back and pushes the program's frame from F9 to F10. The second Undo takes back
    // the person's frame alone.
    for (const wchar_t* stage : {L"B2 F10 ", L"F10 "}) {
        sheet->UndoMgr().Undo();
        EXPECT_EQ(lines(), stage);
    }
    // Redo draws the frame around B2 and then deletes its row, which takes the frame along and
    // moves the program's back to F9.
    for (const wchar_t* stage : {L"B2 F10 ", L"F9 "}) {
        sheet->UndoMgr().Redo();
        EXPECT_EQ(lines(), stage);
    }
}

// Such a line counts as that of the used cells. In pieces, it would print pages of blank columns.
TEST(Undo, LeavesALineUnderAWholeRowInOnePiece) {
    const TestSheet sheet;
    sheet->SetColumnCount(1000);
    const tsBorderGroup line{{kBorderThinnest}, {kBorderThinnest}, {kBorderThinnest}};
    sheet->ApplyBordersToRange(tsRange::OfLines(Axis::kRows, 5, 5), {.between = {{}, line}});
    const auto extent = sheet->GetContentExtent();
    for (const bool is_deleted : {false, true}) {
        // GR is column 200, as 7 * 26 + 18 is 200, so the cell is in the middle of the long line
        // and on the column that the second case deletes.
        sheet.Select(L"GR5");
        if (is_deleted) {
            DeleteLinesAsEdit(*sheet, {Axis::kColumns, 200, 1});
        } else {
            sheet->ApplyBordersToSelection({.between = {line, line}});
        }
        sheet->UndoMgr().Undo();
        // The extent depends on how the line under row 5 is kept. If Undo left it in pieces, it
        // would no longer be that of the start.
        EXPECT_EQ(sheet->GetContentExtent(), extent);
    }
}

// A method may keep some of what it does out of the history, and not the rest.
TEST(Undo, OutlastsAStepInWhichOnlySomeMovesAreRecorded) {
    const TestSheet sheet;
    sheet.Enter(L"A3", L"older");
    {
        const StUndoGroup step(sheet->UndoMgr());
        InsertLinesAsEdit(*sheet, {Axis::kRows, 2, 1}, AdjustSelection::kNo);
        // Within the same step, but unrecorded. The older text has gone from A3 to A4 by the
        // person's row, and goes on to A5 by this one.
        Interfere(sheet, [&] { sheet->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo); });
        sheet.Enter(L"A3", L"newer");
    }
    EXPECT_EQ(sheet.Shown(L"A3") + sheet.Shown(L"A5"), L"newerolder");
    sheet->UndoMgr().Undo();
    // The step takes back its text and its own row. The row of the program stays, so the older
    // text is in A4 and not in A3 where it was typed.
    EXPECT_EQ(sheet.Shown(L"A3") + sheet.Shown(L"A4"), L"older");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"A4"), L"");
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Redo();
    EXPECT_EQ(sheet.Shown(L"A3") + sheet.Shown(L"A5"), L"newerolder");
}

// Nothing that a program moves keeps the lines from coming back with all that they held.
TEST(Undo, BringsBackDeletedLinesWhateverAProgramMoves) {
    for (uint32_t seed = 1; seed <= 200; ++seed) {
        SCOPED_TRACE(seed);
        TwoAtWork both(seed);
        tsTessera& sheet = both.Sheet();
        for (int32_t column = 1; column <= 5; ++column) {
            for (int32_t row = 1; row <= 5; ++row)
                sheet.SetCellValue({column, row},
                                   std::make_unique<VText>(std::to_wstring(10 * column + row)));
        }
        const auto count = [&] { return GetTextsOf(L"", sheet).size(); };
        // There are 25 texts from 11 to 55, and the two deleted lines take 10 of them, be they
        // rows or columns.
        const size_t all = count();
        DeleteLinesAsEdit(sheet, {kBothAxes[seed % 2], 2, 2});
        const size_t left = count();
        const tsCellPosition end = sheet.GetGridEnd();
        both.MoveUnrecorded(TwoAtWork::Moves::kCells);
        // The program has deleted lines itself, and all that would have been in them.
        if (sheet.GetGridEnd() < end) continue;
        // What the move itself has cost, such as a text that a block was put on. Undo is not
        // expected to bring that back: with one lost, 24 of the 25 must be there.
        const size_t destroyed = left - count();
        both.History().Undo();
        EXPECT_EQ(count(), all - destroyed);
    }
}

// The history was gone for good once enough lines had come and gone, as in an order list that is open all
// day.
TEST(Undo, GoesBackHoweverManyLinesAProgramHasMoved) {
    const TestSheet sheet;
    // The way from 33 back to 1 takes 32 steps, as many as the history has been seen to keep
    // above.
    for (int typed = 1; typed <= 33; ++typed) {
        sheet.Enter(L"A1", std::to_wstring(typed));
        const StUndoSuspension program(sheet->UndoMgr());
        for (int order = 0; order < 200; ++order) {
            // The rows drawn run from 2 to 91, as the product is taken modulo 90 before 2 is
            // added. So A1 is not moved itself, and only the number of changes can end its
            // history.
            sheet->InsertLines(Axis::kRows, 2 + order * 37 % 90, 1, AdjustSelection::kNo);
            sheet->DeleteLines(Axis::kRows, 2 + order * 53 % 90, 1, AdjustSelection::kNo);
        }
    }
    for (int typed = 32; typed >= 1; --typed) {
        sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"A1"), std::to_wstring(typed));
    }
}

// The first press tells of it, like that for a lock. The next one gets to older work, and says so if there is
// none: a press that did nothing, and said nothing, had people press again and again.
TEST(Undo, PassesOverAMoveWithSomethingInItsWay) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    sheet.Enter(L"C1", L"typed");
    MoveCells(*sheet, Block(L"C1"), At(L"C5"), tsMoveKind::kBlock);
    sheet.Enter(L"D1", L"older");
    MoveCells(*sheet, Block(L"C5"), At(L"C9"), tsMoveKind::kBlock);
    Interfere(sheet, [&] { sheet.Enter(L"C5", L"program's"); });
    alerts.TakeShown();
    // The last move waits for C5 and tells of it, and the next press takes back D1 in silence.
    // After that only the earlier move is left, which the waiting one holds up, and both further
    // presses tell of it.
    for (const auto& [left, told] : {std::pair(L"older", 1u), {L"", 0u}, {L"", 1u}, {L"", 1u}}) {
        undo.Undo();
        EXPECT_EQ(sheet.Shown(L"D1"), left);
        EXPECT_EQ(alerts.TakeShown().size(), told);
    }
    EXPECT_EQ(sheet.Shown(L"C9"), L"typed");
    // Empties C5 again, after which a single press brings the text back from C9 to it.
    Interfere(sheet, [&] { sheet->ReplaceContent(At(L"C5"), nullptr, tsReport::kNo); });
    undo.Undo();
    EXPECT_EQ(sheet.Shown(L"C5"), L"typed");
}

void SortDescending(tsTessera& sheet) {
    EXPECT_TRUE(SortLines(sheet, Axis::kRows, Block(L"A1:B3"), std::array{tsSortKey{1, false}}));
}

// An emptied cell looks like any other, and only the move tells where it has gone. So what somebody has
// deleted there waits with that: it came back beside another name.
TEST(Undo, PutsNothingBesideAnotherNameWhileAMoveWaits) {
    const auto write = [](tsTessera& sheet) {
        sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"program"));
    };
    const auto clear = [](tsTessera& sheet) { sheet.ReplaceContent(At(L"A1"), nullptr, tsReport::kNo); };
    const struct {
        const char* name;
        std::function<void(tsTessera&)> move;
        std::function<void(tsTessera&)> hinder;
        std::function<void(tsTessera&)> give_way;
    } cases[] = {
        {"sort", SortDescending,
         [](auto& sheet) { sheet.InsertLines(Axis::kRows, 2, 1, AdjustSelection::kNo); },
         [](auto& sheet) { sheet.DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kNo); }},
        {"move", [](auto& sheet) { MoveCells(sheet, Block(L"A1:B1"), At(L"A6"), tsMoveKind::kBlock); }, write,
         clear},
        {"insertion", [](auto& sheet) { InsertAndShift(sheet, Block(L"A1:B1"), Axis::kRows); }, write, clear},
    };
    for (const auto& [name, move, hinder, give_way] : cases) {
        SCOPED_TRACE(name);
        const TestSheet sheet;
        tsUndoMgr& undo = sheet->UndoMgr();
        const auto has_come_back = [&] {
            return !GetTextsOf(L"note", *sheet).empty() || sheet->CellNames().FindCellByName(L"first");
        };
        for (const wchar_t* cell : {L"A1", L"A2", L"A3", L"D9"}) sheet.Enter(cell, cell);
        sheet.Enter(L"B1", L"note");
        sheet->AddCellName(At(L"A1"), L"first");
        // Emptied before the move, as the name is deleted before it. So both of these steps lie
        // below the move in the history, and nothing in the cells shows where they belong.
        sheet.Enter(L"B1", L"");
        EXPECT_TRUE(DeleteCellName(*sheet, VText(L"first")));
        move(*sheet);
        Interfere(sheet, [&, hinder = hinder] { hinder(*sheet); });
        // The first press meets the move that waits. The second passes the steps for A1 and B1 and
        // takes back the entry in D9, which is older than those.
        for (int times = 0; times < 2; ++times) undo.Undo();
        EXPECT_FALSE(has_come_back());
        EXPECT_EQ(sheet.Shown(L"D9"), L"");
        Interfere(sheet, [&, give_way = give_way] { give_way(*sheet); });
        // With the way free, these take back the move, the deletion of the name and the emptying
        // of B1, in this order.
        for (int times = 0; times < 3; ++times) undo.Undo();
        EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"B1"), L"A1note");
        EXPECT_EQ(sheet->CellNames().FindCellByName(L"first"), At(L"A1"));
    }
}

TEST(Redo, PutsNothingBesideAnotherNameWhileASortWaits) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    for (const wchar_t* cell : {L"A1", L"A2", L"A3"}) sheet.Enter(cell, cell);
    SortDescending(*sheet);
    // The sort has put the text A3 in A1, so this note belongs to it. Undo takes back the note and
    // then the sort.
    sheet.Enter(L"B1", L"of A3");
    for (int times = 0; times < 2; ++times) undo.Undo();
    Interfere(sheet, [&] { sheet->InsertLines(Axis::kRows, 2, 1, AdjustSelection::kNo); });
    // The sort cannot run with a row between its own. The note must wait with it, since A1 still
    // holds another name.
    for (int times = 0; times < 2; ++times) undo.Redo();
    EXPECT_EQ(sheet.Shown(L"B1"), L"");
    Interfere(sheet, [&] { sheet->DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kNo); });
    for (int times = 0; times < 2; ++times) undo.Redo();
    EXPECT_EQ(sheet.Shown(L"A1") + sheet.Shown(L"B1"), L"A3of A3");
}

// A range goes with both its ends, whatever has come between them. What has read the places around the block,
// or under it, reads them again.
TEST(Undo, SpoilsNoTotalWhereAProgramHasPartedABlock) {
    const struct {
        const wchar_t* formula;
        std::function<void(tsTessera&)> change;
        const wchar_t* results;  ///< Before Undo, after it, and after Redo.
    } cases[] = {
        {L"=SUM(A1:A3)", [](tsTessera& sheet) { sheet.InsertLines(Axis::kRows, 9, 1, AdjustSelection::kNo); },
         L"6 6 6"},
        {L"=A9", [](tsTessera& sheet) { sheet.InsertLines(Axis::kRows, 9, 1, AdjustSelection::kNo); },
         L"2 2 2"},
        {L"=SUM(A10:A11)",
         [](tsTessera& sheet) { sheet.DeleteLines(Axis::kRows, 11, 1, AdjustSelection::kNo); }, L"3 0 3"},
    };
    for (const auto& [formula, change, results] : cases) {
        SCOPED_TRACE(testing::PrintToString(formula));
        const TestSheet sheet;
        sheet.Enter(L"D5", formula);
        sheet.Enter(L"A9", L"7");
        for (const wchar_t* number : {L"1", L"2", L"3"}) sheet.Enter(std::wstring(L"A") + number, number);
        // Leaves the move as the only step, so that Undo and Redo below run just that.
        sheet->UndoMgr().Clear();
        // Puts 1, 2 and 3 in A8 to A10, over the 7 in A9. In the last case the total reads the 3
        // in A10 and then nothing once Undo has taken it back to A3, hence 3 0 3.
        MoveCells(*sheet, Block(L"A1:A3"), At(L"A8"), tsMoveKind::kBlock);
        Interfere(sheet, [&, change = change] { change(*sheet); });
        std::wstring shown = sheet.Shown(L"D5");
        sheet->UndoMgr().Undo();
        shown += L' ' + sheet.Shown(L"D5");
        sheet->UndoMgr().Redo();
        EXPECT_EQ(shown + L' ' + sheet.Shown(L"D5"), results);
    }
}

// The method leaves no record, as it writes again after an Undo. But Redo must not take its formula for the
// older one.
TEST(Undo, RedoLeavesTheReferencesOfAFormulaThatAFormulasMethodHasReplaced) {
    const TestSheet sheet;
    tsUndoMgr& undo = sheet->UndoMgr();
    sheet.Enter(L"L1", L"=SUM(A5:B5)");
    undo.Clear();
    DeleteAndShift(*sheet, Block(L"A1"), Axis::kRows);
    undo.Undo();
    {
        const StHostCall call;
        const StOwnChanges own;
        // If this were recorded as a new entry, it would end Redo, and there would be no step left
        // to run against the formula.
        sheet.Enter(L"L1", L"=SUM(C1:D1)");
    }
    undo.Redo();
    EXPECT_EQ(sheet.Typed(L"L1"), L"=SUM(C1:D1)");
}

// A row that comes back at the edge of what is left of a range would otherwise stay outside.
TEST(Undo, GivesATotalBackADeletedRowThoughAProgramHasDeletedThoseBesideIt) {
    const struct {
        int32_t first;
        // The text of the formula and its result, joined. The values are powers of two, so the sum
        // tells exactly which rows it has taken in.
        const wchar_t* total;
        bool is_last_step;
    } cases[] = {{2, L"=SUM(A2:A4)56", true},
                 {4, L"=SUM(A2:A4)14", true},
                 {2, L"=SUM(A2:A4)56", false},
                 {4, L"=SUM(A2:A4)14", false}};
    for (const auto& [first, total, is_last_step] : cases) {
        const TestSheet sheet;
        sheet.Enter(L"C1", L"=SUM(A2:A6)");
        for (const wchar_t* row : {L"2", L"3", L"4", L"5", L"6"})
            sheet.Enter(std::wstring(L"A") + row, std::to_wstring(1 << (*row - L'1')));
        // The rows hold 2, 4, 8, 16 and 32, and the 8 goes. If the program then deletes 2 and 4,
        // the total comes back as 8 + 16 + 32 = 56, and if it deletes 16 and 32, as 2 + 4 + 8 =
        // 14.
        DeleteLinesAsEdit(*sheet, {Axis::kRows, 4, 1});
        if (!is_last_step) InsertLinesAsEdit(*sheet, {Axis::kRows, 1, 1}, AdjustSelection::kNo);
        // Where a row has been inserted at the top, the same rows are found one further down.
        Interfere(sheet, [&, row = is_last_step ? first : first + 1] {
            sheet->DeleteLines(Axis::kRows, row, 2, AdjustSelection::kNo);
        });
        while (sheet->GetUndoText() != L"Undo Entry") sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Typed(L"C1") + sheet.Shown(L"C1"), total);
    }
}

// For the older step, the program has deleted a row on either side of the one that the newer step brings
// back.
TEST(Undo, GivesATotalBackTwoDeletedRowsThoughAProgramHasDeletedThoseAroundThem) {
    const TestSheet sheet;
    sheet.Enter(L"C1", L"=SUM(A2:A5)");
    for (const wchar_t* row : {L"2", L"3", L"4", L"5"})
        sheet.Enter(std::wstring(L"A") + row, std::to_wstring(1 << (*row - L'2')));
    // The rows hold 1, 2, 4 and 8. The 4 goes first and then the 2, which leaves 1 and 8 for the
    // program to delete, and the total has no row left.
    for (const int32_t row : {4, 3}) DeleteLinesAsEdit(*sheet, {Axis::kRows, row, 1});
    Interfere(sheet, [&] { sheet->DeleteLines(Axis::kRows, 2, 2, AdjustSelection::kNo); });
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Undo();
    // The two steps bring back 2 and then 4, so the range covers just these two rows, and the sum
    // is 6.
    EXPECT_EQ(sheet.Typed(L"C1") + sheet.Shown(L"C1"), L"=SUM(A2:A3)6");
}

// The total reads the rows above those that go and come back.
TEST(Undo, GivesATotalNoRowThatItNeverHadWhereRowsHaveComeSinceADeletion) {
    const TestSheet sheet;
    sheet.Enter(L"B3", L"=SUM(A4:A6)");
    DeleteLinesAsEdit(*sheet, {Axis::kRows, 7, 1});
    // The row comes before the last one that the total reads, so the total reaches down to row 7
    // until this is undone. The row deleted first then returns as row 7, and must stay outside.
    InsertLinesAsEdit(*sheet, {Axis::kRows, 6, 1}, AdjustSelection::kNo);
    Interfere(sheet, [&] { sheet->DeleteLines(Axis::kRows, 8, 1, AdjustSelection::kNo); });
    for (int step = 0; step < 2; ++step) sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Typed(L"B3"), L"=SUM(A4:A6)");
}

class LaidOutFrame : public VFrame {
public:
    using VFrame::VFrame;
    // Counts each time that the control is sized, after the base has done its work.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override {
        VFrame::SetSize(width, height, mode);
        ++count;
    }

    int count = 0;
};

// Beside a column of check boxes, each of thousands of tall rows that came back had moved all of them.
TEST(Undo, LaysControlsOutOnceForAllRowsThatItSizes) {
    constexpr int32_t kRowCount = 20;
    const TestSheet sheet;
    const tsRange rows = tsRange::OfLines(Axis::kRows, 1, kRowCount);
    sheet->ApplyStyle(rows, {.font = {.size = 40}});
    for (int32_t row = 1; row <= kRowCount; ++row)
        sheet->SetCellValue({1, row}, std::make_unique<VText>(L"tall"));
    auto& control = sheet->MakeSubFrame<LaidOutFrame>();
    sheet->AttachCellView({2, kRowCount + 1}, &control, PaneScope::kCurrent, Disposal::kDispose);
    const VRect place = control.GetBounds();
    // Makes sure that the rows have grown with their texts. With rows of the common size, Undo
    // would have little to size, and the count would prove nothing.
    ASSERT_GT(place.top, 40 * kRowCount);

    sheet->DeleteLines(Axis::kRows, 1, kRowCount, AdjustSelection::kYes);
    // Forgets the sizing by the attachment and the deletion, so that only that of Undo counts.
    control.count = 0;
    sheet->UndoMgr().Undo();
    EXPECT_EQ(control.GetBounds(), place);
    // One layout for each row would give at least 20. The control must also be where it was, or a
    // count of 0 would pass as well.
    EXPECT_LT(control.count, kRowCount);
}

// The cells used are mostly such as C3 and F6, with the same number in both directions, so one
// text serves for rows and for columns.
class UndoOfLines : public testing::TestWithParam<Axis> {};
INSTANTIATE_TEST_SUITE_P(, UndoOfLines, testing::ValuesIn(kBothAxes));

TEST_P(UndoOfLines, ADeletionComesBackWholeInOneStep) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    const VText title = L"Title";
    sheet.Enter(L"C3", L"5");
    sheet.Enter(L"F6", L"=C3*2");
    sheet->AddCellName(At(L"C3"), L"five");
    sheet->ApplyStyle(Block(L"C3"), {.locked = tsFlag::kOn});
    sheet->ApplyStyle(Block(L"B2:D4"), {.font = {.size = 7}});
    sheet->Edges().SetEdges(Across(axis), Block(L"C3"), {kBorderThinnest});
    sheet->SetLineTitle(axis, 3, &title);
    sheet->ResizeLine(axis, 2, 77);
    sheet->ShowLine(axis, 2, false);

    sheet->DeleteLines(axis, 2, 3, AdjustSelection::kYes);
    // The second round starts from Redo, which has to leave the same state as the deletion itself.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(sheet->CellNames().FindCellByName(L"five"), std::nullopt);
        EXPECT_EQ(sheet->Styles().range_styles.GetCount(), 0);
        // The formula in F6 is the last used cell, and three lines before it are gone.
        EXPECT_EQ(sheet->GetUsedExtent()[axis], 3);

        sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Shown(L"F6"), L"10");
        EXPECT_EQ(sheet->CellNames().FindCellByName(L"five"), At(L"C3"));
        EXPECT_EQ(sheet->GetCellStyle(At(L"C3")).locked, tsFlag::kOn);
        EXPECT_EQ(sheet->GetCellStyle(At(L"C3")).font.size, 7);
        EXPECT_TRUE(sheet->Edges().GetLineAt(Across(axis), At(L"C3")).IsSet());
        EXPECT_EQ(sheet->GetLineTitle(axis, 3), title);
        EXPECT_FALSE(sheet->Lines(axis).IsShown(2));
        EXPECT_EQ(sheet->Lines(axis).GetStoredLine(2)->GetSize(), 77);
        sheet->UndoMgr().Redo();
    }
}

TEST_P(UndoOfLines, InsertedLinesTakeTheStylesOfTheLineTheyPush) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    sheet.Enter(L"C3", L"x");
    sheet->ApplyStyle(Block(L"C3"), {.locked = tsFlag::kOn});
    InsertLinesAsEdit(*sheet, {axis, 3, 2}, AdjustSelection::kYes);
    EXPECT_EQ(sheet->GetUsedExtent()[axis], 5);
    // The locked cell has its style, and the two inserted lines have a copy each. Undo must remove
    // the copies and keep the first.
    EXPECT_EQ(sheet->SaveCellStyles().size(), 3u);
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet.Shown(L"C3"), L"x");
    EXPECT_EQ(sheet->SaveCellStyles().size(), 1u);
}

TEST_P(UndoOfLines, AnInsertionSparesUnrecordedBordersOnItsSides) {
    const Axis axis = GetParam();
    const auto borders = [](uint8_t style) {
        const tsBorderGroup lines{{style}, {style}, {style}};
        return tsBorders{.between = {lines, lines}};
    };
    // The lines on either side of the inserted one, as they are counted after the insertion.
    for (const int32_t bordered : {2, 4}) {
        const TestSheet sheet;
        sheet->ApplyBordersToRange(Block(L"A1:F6"), borders(1));
        tsUndoMgr& undo = sheet->UndoMgr();
        {
            const StHostCall call;
            InsertLinesAsEdit(*sheet, {axis, 3, 1}, AdjustSelection::kNo);
        }
        {
            const StHostCall call;
            // Draws over the edge that this line shares with the inserted one. Undo and Redo then
            // remove and restore that line and must not put the former style back there.
            sheet->ApplyBordersToRange(tsRange::OfLines(axis, bordered, bordered), borders(2));
        }
        if (undo.CanUndo()) undo.Undo();
        if (undo.CanRedo()) undo.Redo();
        for (int32_t line = 1; line <= 6; ++line) {
            const tsCellPosition cell = tsRange::OfLines(axis, line, line).TopLeft();
            const bool beside = line == bordered || line == bordered + 1;
            EXPECT_EQ(sheet->Edges().GetLineAt(axis, cell).style, beside ? 2 : 1) << line;
            EXPECT_EQ(sheet->Edges().GetLineAt(Across(axis), cell).style, line == bordered ? 2 : 1) << line;
        }
    }
}

// Undo lets the line above the inserted one and that below it meet, and only the record can part them again.
TEST_P(UndoOfLines, RedoPutsUnrecordedBordersBackBesideTheLinesTheyCloseOff) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    InsertLinesAsEdit(*sheet, {axis, 3, 1}, AdjustSelection::kNo);
    DeleteLinesAsEdit(*sheet, {axis, 4, 1});
    const tsBorderGroup lines{{1}, {1}, {1}};
    sheet->ApplyBordersToRange(Block(L"D4:F6"), {.between = {lines, lines}});
    const auto list = [&] {
        std::vector<bool> bordered;
        for (int32_t line = 1; line <= 8; ++line)
            bordered.push_back(sheet->Edges().GetLineAt(axis, tsCellPosition::Along(axis, line, 5)).IsSet());
        return bordered;
    };
    const std::vector<bool> drawn = list();
    while (sheet->UndoMgr().CanUndo()) sheet->UndoMgr().Undo();
    while (sheet->UndoMgr().CanRedo()) sheet->UndoMgr().Redo();
    EXPECT_EQ(list(), drawn);
}

TEST_P(UndoOfLines, SizingEveryLineSetsTheDefault) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    const int32_t standard = sheet->Lines(axis).GetSize(0, Zoom::kUnzoomed);
    sheet->ResizeLine(axis, 4, 33);
    sheet.Select(tsRange::WholeSheet());
    sheet->SetSelectedLinesSize(axis, 50);
    EXPECT_EQ(sheet->Lines(axis).GetEnd(9, Zoom::kUnzoomed), 9 * 50);
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->Lines(axis).GetEnd(9, Zoom::kUnzoomed), 8 * standard + 33);
}

TEST_P(UndoOfLines, HidingLeavesHiddenLinesHidden) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    sheet->ShowLine(axis, 4, false);
    ShowLines(*sheet, {{axis, 2, 5}}, false);
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->Lines(axis).CountShown(2, 6), 4);
    EXPECT_FALSE(sheet->Lines(axis).IsShown(4));
}

// Whoever has hidden many lines gets all others back.
TEST_P(UndoOfLines, HidingSparesOnlyTheLineThatAProgramSizes) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    ShowLines(*sheet, {{axis, 2, 5}}, false);
    // Gives one of the hidden lines the size 0 without a record. Undo must leave that as it is and
    // still show the others around it.
    Interfere(sheet, [&] { sheet->ResizeLine(axis, 4, 0); });
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->Lines(axis).GetSize(4, Zoom::kUnzoomed), 0);
    EXPECT_GT(sheet->Lines(axis).GetSize(5, Zoom::kUnzoomed), 0);
    sheet->UndoMgr().Redo();
    EXPECT_EQ(sheet->Lines(axis).CountShown(2, 6), 0);
}

// What is typed next would land unseen.
TEST_P(UndoOfLines, HidingLeavesNoHiddenCellCurrent) {
    const Axis axis = GetParam();
    const TestSheet sheet;
    const int32_t last = sheet->Lines(axis).GetCount();
    const struct {
        int32_t first, count, current, next;
    } cases[] = {{3, 4, 4, 7}, {1, 2, 1, 3}, {last - 1, 2, last, last - 2}};
    for (const auto& c : cases) {
        tsCellPosition cell{1, 1};
        cell[axis] = c.current;
        sheet.Select(tsRange::OfCell(cell));
        ShowLines(*sheet, {{axis, c.first, c.count}}, false);
        EXPECT_EQ(sheet->GetCurrentCell()[axis], c.next);
        // Shows the lines again, so that the next case starts with none hidden.
        sheet->UndoMgr().Undo();
    }
}

}  // namespace
