/*
 * Moves blocks and shifts cells, then checks values, formulas, looks, cell names and the undo
 * history. The first tests work on small sheets whose results can be followed by hand. The random
 * ones let RandomEditor make edits from a seed and compare sheets by the text that Describe makes
 * of them: through Undo and Redo, with lines that a program pushes in between, and after saving
 * and loading. The seed alone decides what is drawn, so a failure can be repeated.
 */
#include <random>

#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/undo/undo_selection.h"
#include "support/saved_document.h"
#include "views/grid/a1_notation.h"

namespace {

TEST(Move, ABlockMayOverlapItselfAndReferencesFollow) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\t2\t=A1+B2\r3\t4");
    sheet->AddCellName(At(L"A1"), L"first");
    // The target begins at B2, which is itself moved, so a copy cell by cell from the top would
    // overwrite the 4 before it is read. C1 lies outside the block and still shows 1 + 4 = 5, as
    // its references go along.
    MoveCells(*sheet, Block(L"A1:B2"), At(L"B2"), tsMoveKind::kBlock);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:C3")), L"\t\t5\r\t1\t2\r\t3\t4\r");
    EXPECT_EQ(sheet.Typed(L"C1"), L"=B2+C3");
    EXPECT_EQ(sheet->CellNames().FindCellByName(L"first"), At(L"B2"));
}

TEST(Move, AShiftTouchesOnlyWhatLiesBehindIt) {
    const TestSheet sheet;
    sheet.Enter(L"A5", L"gone");
    sheet.Enter(L"C1", L"=A5");
    sheet.Enter(L"C2", L"=A90");
    sheet->ApplyStyle(Block(L"A4:A12"), {.font = {.size = 7}});
    sheet->ApplyStyle(Block(L"A7"), {.font = {.size = 8}});

    // Column A from row 7 down moves up by two rows. A5 and A6 are overwritten, so the reference
    // to A5 is lost, A90 becomes A88, and the size 8 of A7 arrives in A5. A3 lies before the
    // target and keeps the default look.
    MoveCells(*sheet, {1, 7, 1, kEndOfSheet}, At(L"A5"), tsMoveKind::kDeleteShiftUp);
    EXPECT_NE(sheet.Typed(L"C1").find(L"#REF!"), std::wstring::npos);
    EXPECT_EQ(sheet.Typed(L"C2"), L"=A88");
    EXPECT_EQ(sheet->GetCellStyle(At(L"A3")), sheet->Styles().default_cell);
    EXPECT_EQ(sheet->GetCellStyle(At(L"A5")).font.size, 8);

    // Now all from A5 on goes down by one. The gap at A5 shows size 8 like the cell that left it,
    // and the last cell of size 7, A12 at first and A10 since the deletion, ends up in A11.
    MoveCells(*sheet, {1, 5, 1, kEndOfSheet}, At(L"A6"), tsMoveKind::kInsertShiftDown);
    EXPECT_EQ(sheet->GetCellStyle(At(L"A5")).font.size, 8);
    EXPECT_EQ(sheet->GetCellStyle(At(L"A11")).font.size, 7);
}

TEST(Move, AShiftTearsNoRange) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\t2\t=SUM(A1:B1)\t=SUM(A1:A2)\r10\t20\t=SUM(A2:B2)");
    // Only column A goes down. SUM(A1:A2) follows its two cells and stays 11. A1:B1 cannot follow
    // with one corner alone, so it stays in place and gives 0 + 2, and A2:B2 gives 1 + 20.
    MoveCells(*sheet, {1, 1, 1, kEndOfSheet}, At(L"A2"), tsMoveKind::kInsertShiftDown);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:D3")), L"\t2\t2\t11\r1\t20\t21\t\r10\t\t\t\r");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:D2")), L"1\t2\t3\t11\r10\t20\t30\t\r");

    MoveCells(*sheet, {1, 2, 1, kEndOfSheet}, At(L"A1"), tsMoveKind::kDeleteShiftUp);
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:C2")), L"10\t2\t12\r\t20\t20\r");
    sheet->UndoMgr().Undo();
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:D2")), L"1\t2\t3\t11\r10\t20\t30\t\r");
}

// Names go back with their cells, and the cell that the move has emptied keeps the one that it has got
// since.
TEST(Move, IsUndoneBesideNamesThatAProgramHasGivenSince) {
    const TestSheet sheet;
    const auto names = [&] {
        std::wstring all;
        for (const tsCellName& name : sheet->CellNames().GetNames())
            all += name.name.ToWide() + L'=' + MakeCellName(name.cell) + L' ';
        return all;
    };
    sheet.Enter(L"A1", L"1");
    sheet->AddCellName(At(L"A1"), L"first");
    sheet->AddCellName(At(L"D4"), L"overrun");
    MoveCells(*sheet, Block(L"A1:B2"), At(L"D4"), tsMoveKind::kBlock);
    {
        // Without the suspension the names would be steps of their own, and the Undo below would
        // take back those instead of the move.
        const StUndoSuspension no_undo(sheet->UndoMgr());
        sheet->AddCellName(At(L"A1"), L"emptied");
        sheet->AddCellName(At(L"E5"), L"moved");
    }
    sheet->UndoMgr().Undo();
    // E5 is where the move has put B2, so the name moved goes back to B2 with that cell, while
    // emptied stays in A1 beside first.
    EXPECT_EQ(names(), L"emptied=A1 first=A1 moved=B2 overrun=D4 ");
    sheet->UndoMgr().Redo();
    EXPECT_EQ(names(), L"emptied=A1 first=D4 moved=E5 overrun=D4 ");

    // What the program does with the move's own names holds as well. That of the cell below comes back with
    // that.
    {
        const StUndoSuspension no_undo(sheet->UndoMgr());
        sheet->CellNames().RemoveNamesOfCell(At(L"D4"));
        sheet->AddCellName(At(L"D4"), L"renamed");
        sheet->AddCellName(At(L"D5"), L"first");
    }
    sheet->UndoMgr().Undo();
    // D4 goes back to A1 and D5 to A2, with the names that they bear by now. The overrun cell
    // returns to D4 with its name, although the program has removed that in the meantime.
    EXPECT_EQ(names(), L"emptied=A1 first=A2 moved=B2 overrun=D4 renamed=A1 ");
    sheet->UndoMgr().Redo();
    EXPECT_EQ(names(), L"emptied=A1 first=D5 moved=E5 renamed=D4 ");

    // A name of an inserted cell goes with that, and does not pass to the one that takes its place.
    MoveCells(*sheet, {4, 5, 4, kEndOfSheet}, At(L"D6"), tsMoveKind::kInsertShiftDown);
    {
        const StUndoSuspension no_undo(sheet->UndoMgr());
        sheet->AddCellName(At(L"D5"), L"inserted");
    }
    sheet->UndoMgr().Undo();
    EXPECT_EQ(names(), L"emptied=A1 first=D5 moved=E5 renamed=D4 ");
}

TEST(Move, NothingFallsOffTheSheet) {
    const TestSheet sheet;
    for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, 4);
    PasteText(*sheet, L"1\t=SUM(C1:C4)\t7\tx\r\r\r4\t=SUM(A1:A4)\t\ty");
    const struct {
        const wchar_t* inserted;
        Axis along;
        tsCellPosition end;
    } insertions[] = {{L"C2", Axis::kRows, At(L"D4")},
                      {L"A1:A2", Axis::kRows, At(L"D6")},
                      {L"D4", Axis::kColumns, At(L"E6")}};
    // C2 pushes only an empty C4 over the edge, so the sheet keeps its size. A1:A2 pushes the 4
    // from A4 to A6 and needs two more rows, and D4 pushes the y to E4 and needs one more column.
    for (const auto& [inserted, along, end] : insertions) {
        InsertAndShift(*sheet, Block(inserted), along);
        EXPECT_EQ(sheet->GetGridEnd(), end) << inserted;
    }
    EXPECT_EQ(sheet.Shown(L"A6") + sheet.Shown(L"E4") + sheet.Shown(L"B4"), L"4y5");
    EXPECT_EQ(sheet.Typed(L"B1"), L"=SUM(C1:C4)") << "its end was empty";
    for (size_t step = 0; step < std::size(insertions); ++step) sheet->UndoMgr().Undo();
    EXPECT_EQ(TextOfCells(*sheet, Block(L"A1:D4")), L"1\t7\t7\tx\r\t\t\t\r\t\t\t\r4\t5\t\ty\r");

    MoveCells(*sheet, Block(L"A1:B4"), At(L"D5"), tsMoveKind::kBlock);
    EXPECT_EQ(sheet.Shown(L"E8"), L"5");
    EXPECT_EQ(sheet->GetGridEnd(), At(L"E8"));
}

// Cells are picked among the first nine lines of each axis, so that random edits often meet, while
// Describe looks three times as far to see what they push away.
constexpr int32_t kSide = 9;

/// One line for each position that shows anything.
std::wstring Describe(const TestSheet& sheet) {
    std::wstring text;
    for (int32_t column = 1; column <= 3 * kSide; ++column) {
        for (int32_t row = 1; row <= 3 * kSide; ++row) {
            const tsCellPosition cell{column, row};
            const std::wstring name = MakeColumnName(column) + std::to_wstring(row);
            std::wstring line =
                sheet.Typed(name) + sheet.Shown(name) + sheet->CellNames().GetNameOfCell(cell).ToWide();
            if (const uint16_t size = sheet->GetCellStyle(cell).font.size; size < 8)
                line += L" size " + std::to_wstring(size);
            for (const Axis axis : kBothAxes)
                line += sheet->Edges().GetLineAt(axis, cell).IsSet() ? L"|" : L"";
            if (!line.empty()) text += L"\n" + name + L": " + line;
        }
    }
    return text;
}

// Makes one edit for each call of Edit, drawn from a generator with the given seed. The same seed
// on an equal sheet gives the same edits, but a sheet of another size may lead to others, since
// AnyCell draws within the present grid.
class RandomEditor {
public:
    RandomEditor(const TestSheet& sheet, uint32_t seed) : sheet_(sheet), random_(seed) {}

    void Edit() {
        tsUndoMgr& undo = sheet_->UndoMgr();
        const StUndoGroup step(undo);
        const Axis axis = kBothAxes[Below(2)];
        const tsRange range = tsRange::Between(AnyCell(), AnyCell());
        const tsLineSpan span{axis, range.First(axis), 1 + Below(2)};
        sheet_.Select(range);
        switch (Below(12)) {
            case 0: return sheet_.Enter(AnyName(), std::to_wstring(Below(9)));
            case 1: return sheet_.Enter(AnyName(), L"=" + AnyName() + L"+1");
            case 2: return sheet_.Enter(AnyName(), L"=SUM(" + AnyName() + L":" + AnyName() + L")");
            case 3: {
                const StRecorded<tsUndoStyle> recorded(undo);
                return sheet_->ApplyStyleToSelection({.font = {.size = static_cast<uint16_t>(4 + Below(4))}});
            }
            case 4:
                return sheet_->ApplyBordersToSelection({{{{kBorderThinnest}}, {{}, {}, {kBorderThinnest}}}});
            case 5: return sheet_->AddCellName(AnyCell(), L"name_" + std::to_wstring(Below(9)));
            case 6: return InsertLinesAsEdit(*sheet_, span, AdjustSelection::kYes);
            case 7:
                // This needs at least five lines and takes at most two, so three remain for
                // AnyCell to choose from. With none, Below would divide by zero.
                if (sheet_->Lines(axis).GetCount() > 4)
                    sheet_->DeleteLines(axis, span.first, span.count, AdjustSelection::kYes);
                return;
            case 8: return Move(range, axis);
            case 9:
                SortLines(*sheet_, axis, range, std::vector<tsSortKey>{{range.First(Across(axis))}});
                return;
            case 10: return CopySelection(*sheet_), sheet_.Select(AnyName()), PasteClipboard(*sheet_, {});
            default: ClearCells(*sheet_, {Below(2) == 0, Below(2) == 0, Below(2) == 0, Below(2) == 0});
        }
    }

private:
    int32_t Below(int32_t limit) { return static_cast<int32_t>(random_() % limit); }
    // Draws column and row from 1 to kSide, or to the end of a smaller sheet. The braces fix the
    // order of the two draws, column first.
    tsCellPosition AnyCell() {
        return {1 + Below(std::min(sheet_->GetColumnCount(), kSide)),
                1 + Below(std::min(sheet_->GetRowCount(), kSide))};
    }
    std::wstring AnyName() {
        const tsCellPosition cell = AnyCell();
        return MakeColumnName(cell.column) + std::to_wstring(cell.row);
    }

    // Moves a block, or deletes or inserts the range by shifting what follows. For B2:C3 along
    // rows, behind starts at B4, and moving it up to B2 closes the range. from_start begins at B2,
    // and moving it down to B4 opens a gap of two rows.
    void Move(const tsRange& range, Axis axis) {
        const bool sideways = axis == Axis::kColumns;
        const tsRange from_start = range.WithSpan(axis, range.First(axis), kEndOfSheet);
        const tsRange behind = range.WithSpan(axis, range.Last(axis) + 1, kEndOfSheet);
        switch (Below(3)) {
            case 0: return MoveCells(*sheet_, range, AnyCell(), tsMoveKind::kBlock);
            case 1:
                return MoveCells(*sheet_, behind, range.TopLeft(),
                                 sideways ? tsMoveKind::kDeleteShiftLeft : tsMoveKind::kDeleteShiftUp);
            default:
                return MoveCells(*sheet_, from_start, behind.TopLeft(),
                                 sideways ? tsMoveKind::kInsertShiftRight : tsMoveKind::kInsertShiftDown);
        }
    }

    const TestSheet& sheet_;
    std::mt19937 random_;
};

TEST(RandomEdits, AreUndoneAndRedoneStepByStep) {
    for (uint32_t seed = 0; seed < 12; ++seed) {
        const TestSheet sheet;
        // Moved cells find room, or else would make the sheet larger for good.
        for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, 3 * kSide);
        PasteText(*sheet, L"1\t2\t=A1+B1\r4\t=SUM(A1:B1)\t6\r\r=$C$1\t\t\t=SUM(A2:C4)");
        tsUndoMgr& undo = sheet->UndoMgr();
        undo.Clear();

        RandomEditor editor(sheet, seed);
        std::vector<std::wstring> states{Describe(sheet)};
        while (states.size() < 25) {
            {
                const StUndoGroup step(undo);
                // The selection and the edit both belong to the outer group, so one Undo takes
                // back the two together.
                undo.Add<tsUndoSelection>(tsUndoAction::kSelection);
                editor.Edit();
            }
            // One Undo takes back an edit that has changed nothing here together with the one before.
            if (std::wstring state = Describe(sheet); state != states.back())
                states.push_back(std::move(state));
        }
        // Walks from the last state but one down to the first. With 25 states, step runs from 23
        // to 0, and step + 1 is the state that the sheet shows before the Undo.
        for (size_t step = states.size() - 1; step-- > 0;) {
            while (undo.CanUndo() && Describe(sheet) == states[step + 1]) undo.Undo();
            ASSERT_EQ(Describe(sheet), states[step])
                << "seed " << seed << ", undoing to\n"
                << testing::PrintToString(step) << " from " << testing::PrintToString(states[step + 1]);
        }
        for (size_t step = 1; step < states.size(); ++step) {
            while (undo.CanRedo() && Describe(sheet) == states[step - 1]) undo.Redo();
            ASSERT_EQ(Describe(sheet), states[step]) << "seed " << seed << ", redoing step " << step;
        }
    }
}

/// All that can be undone or redone. Goes there and back.
int CountSteps(tsUndoMgr& undo) {
    // Three steps done and two undone give done 3 and count 5. The last loop then undoes two
    // again, so the history stands where it was.
    int done = 0;
    for (; undo.CanUndo(); ++done) undo.Undo();
    int count = 0;
    for (; undo.CanRedo(); ++count) undo.Redo();
    for (int undone = count; undone > done; --undone) undo.Undo();
    return count;
}

/// What the sheet holds when a program has inserted lines without a record, before or after steps that run,
/// but for those lines. Nothing if a step has to stay for them.
std::optional<std::wstring> DescribePushed(uint32_t seed, bool is_pushed_first) {
    constexpr int32_t kPushedSize = 123;
    const TestSheet sheet;
    for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, 3 * kSide);
    PasteText(*sheet, L"1\t2\t=A1+B1\r4\t=SUM(A1:B1)\t6\r\r=$C$1\t\t\t=SUM(A2:C4)");
    tsUndoMgr& undo = sheet->UndoMgr();
    undo.Clear();
    RandomEditor editor(sheet, seed);
    for (int step = 0; step < 5; ++step) editor.Edit();

    // Both values of is_pushed_first draw from this generator in the same way, so that two runs
    // with one seed push the same lines and run the same steps.
    std::mt19937 random(seed);
    const tsLineSpan lines{kBothAxes[random() % 2], static_cast<int32_t>(1 + random() % kSide),
                           static_cast<int32_t>(1 + random() % 2)};
    // The size marks the pushed lines, as nothing else tells them from the others when they are
    // taken out again below.
    const auto push = [&] {
        const StUndoSuspension no_undo(undo);
        InsertLinesAsEdit(*sheet, lines, AdjustSelection::kYes);
        for (int32_t line = lines.first; line <= lines.Last(); ++line)
            sheet->ResizeLine(lines.axis, line, kPushedSize);
    };
    const bool is_redo = random() % 2 == 0;
    for (size_t step = random() % 4; step > 0; --step) undo.Undo();
    // Counted before the push, so that the comparison at the end tells whether the history has
    // lost or gained a step on the way.
    const int step_count = CountSteps(undo);
    if (is_pushed_first) push();
    for (size_t step = 1 + random() % 2; step > 0; --step) {
        const std::wstring before = Describe(sheet);
        if (is_redo ? !undo.CanRedo() : !undo.CanUndo()) return std::nullopt;
        is_redo ? undo.Redo() : undo.Undo();
        if (Describe(sheet) == before) return std::nullopt;
    }
    if (!is_pushed_first) push();
    const StUndoSuspension no_undo(undo);
    // A step may have moved them.
    for (int32_t line = sheet->Lines(lines.axis).GetCount(); line > 0; --line) {
        if (sheet->Lines(lines.axis).GetSize(line, Zoom::kUnzoomed) != kPushedSize) continue;
        // The step may also have opened a gap before them, and pushed cells there.
        if (sheet->GetUsedExtent(tsRange::OfLines(lines.axis, line, line)) != kNoCell) return std::nullopt;
        // The loop goes from the last line to the first, as a deletion renumbers only the lines
        // behind it.
        sheet->DeleteLines(lines.axis, line, 1, AdjustSelection::kYes);
    }
    std::wstring description = Describe(sheet);
    if (CountSteps(undo) != step_count) return std::nullopt;
    return description;
}

// A program may insert columns of the host's data at any time.
TEST(RandomEdits, AreUndoneWhereAProgramHasPushedThem) {
    int compared = 0;
    for (uint32_t seed = 0; seed < 200; ++seed) {
        const std::optional<std::wstring> pushed = DescribePushed(seed, true);
        const std::optional<std::wstring> expected = DescribePushed(seed, false);
        if (!pushed || !expected) continue;
        ++compared;
        EXPECT_EQ(pushed, expected) << "seed " << seed;
    }
    // Seeds for which either run gives nothing are passed over, so this keeps the test from
    // succeeding with hardly any comparison.
    EXPECT_GT(compared, 110) << "or too many steps have to stay";
}

TEST(RandomEdits, LeaveADocumentThatComesBackTheSame) {
    // One sheet takes all the loads, so whatever a load left of the document before would show up
    // as a difference.
    const TestSheet loaded;
    for (uint32_t seed = 0; seed < 6; ++seed) {
        const TestSheet sheet;
        for (const Axis axis : kBothAxes) sheet->SetLineCount(axis, kSide);
        sheet->ResizeLine(Axis::kColumns, kSide, 33);
        sheet->ShowLine(Axis::kRows, kSide - 1, false);
        RandomEditor editor(sheet, seed);
        for (int32_t step = 0; step < 40; ++step) {
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
            editor.Edit();
            ASSERT_EQ(Load(loaded, Saved(sheet)), kErrorNone);
            ASSERT_EQ(Describe(loaded), Describe(sheet));
            ASSERT_EQ(loaded->GetSelection(), sheet->GetSelection());
            ASSERT_EQ(loaded->GetCurrentCell(), sheet->GetCurrentCell());

            // A deletion may push borders over each other, which only the first reading cuts apart.
            const Bytes saved = Saved(loaded);
            ASSERT_EQ(Load(loaded, saved), kErrorNone);
            // The second load has to give back what the first one saved. Comparing inside
            // ASSERT_TRUE keeps the bytes out of the message.
            ASSERT_TRUE(Body(Saved(loaded)) == Body(saved));
        }
    }
}

}  // namespace
