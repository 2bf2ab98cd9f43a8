/*
 * Checks that references in formulas follow their cells while lines are inserted or deleted,
 * blocks move and changes are undone. The tests build a sheet, change it and read the texts or
 * values of its formulas; a reference whose cell is gone turns into #REF!. The last test needs no
 * written results: it edits at random and compares the values with those of a fresh sheet made
 * from the same cells, which computes them anew.
 */
#include <gtest/gtest.h>

#include <random>

#include "model/formula/formula_sheet.h"
#include "sheet/editing/move_cells.h"
#include "views/grid/a1_notation.h"

namespace {

using ReferenceAdjustment = FormulaTest;

constexpr Axis kColumns = Axis::kColumns;
constexpr Axis kRows = Axis::kRows;

TEST_F(ReferenceAdjustment, FollowsInsertionsAndDeletions) {
    struct Case {
        const char* before;
        const wchar_t* formula;
        bool inserts;
        tsLineSpan lines;
        const char* after;
        const wchar_t* adjusted;
    };
    // With two columns added at B, a formula moves from D to F but still reads A, so its C[-3]
    // becomes C[-5]. With rows 5 to 7 deleted, A3:A6 ends at 4, A6:A9 becomes A5:A6, and A5:A6,
    // which lies wholly inside, dies at both ends.
    const Case cases[] = {
        {"A1", L"=$B$1+B1+A2+Other.B1", true, {kColumns, 2, 2}, "A1", L"=$D$1+D1+A2+Other.B1"},
        {"D1", L"=A1+C1+R[1]C[-3]", true, {kColumns, 2, 2}, "F1", L"=A1+E1+R[1]C[-5]"},
        {"A9", L"=SUM(B3:B$6;B{1}:B{N})", true, {kRows, 5, 1}, "A10", L"=SUM(B3:B$7;B{1}:B{N})"},
        {"E1", L"=D1+A1+C1+$F1", false, {kColumns, 3, 1}, "D1", L"=C1+A1+#REF!+$E1"},
        {"E1", L"=SUM(A1:C1)", false, {kColumns, 3, 1}, "D1", L"=SUM(A1:#REF!)"},
        {"B10", L"=SUM(A3:A6;A6:A9;A4:A8)", false, {kRows, 5, 3}, "B7", L"=SUM(A3:A4;A5:A6;A4:A5)"},
        {"B10", L"=SUM(A6:A3;A9:A6)", false, {kRows, 5, 3}, "B7", L"=SUM(A4:A3;A6:A5)"},
        {"B1", L"=SUM(A3:A6;A3:A$6)", false, {kRows, 5, 3}, "B1", L"=SUM(A3:A4;A3:#REF!)"},
        {"B10", L"=SUM(A5:A6;A7)", false, {kRows, 5, 3}, "B7", L"=SUM(#REF!:#REF!;#REF!)"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.formula);
        FormulaSheet sheet;
        sheet.Set(c.before, c.formula);
        c.inserts ? sheet.Insert(c.lines) : sheet.Delete(c.lines);
        EXPECT_EQ(sheet.Text(c.after), c.adjusted);
    }
}

TEST_F(ReferenceAdjustment, ChangesOnlyOneOfTwoFormulasThatWereAlike) {
    sheet_.Set("B2", L"=A1+1");
    sheet_.Set("B5", L"=A4+1");
    // Both formulas read the cell one up and one left. The insertion moves B5 but not A4, so that
    // formula now reads two up, while B2 and the later B9 must keep the first form.
    sheet_.Insert({kRows, 5, 1});
    sheet_.Set("B9", L"=A8+1");
    EXPECT_EQ(sheet_.Text("B2") + sheet_.Text("B6") + sheet_.Text("B9"), L"=A1+1=A4+1=A8+1");
}

TEST_F(ReferenceAdjustment, FollowsAMovedBlock) {
    sheet_.Set("A1", L"1");
    sheet_.Set("B2", L"=A1+$A$1+G1");
    sheet_.Set("G2", L"=SUM(A1:B2)+A3");
    sheet_.Set("G3", L"=D4");
    // The first range moves to the second, and the third is overwritten, so G3, which read the old
    // D4, loses its reference.
    sheet_.Move({{1, 1, 2, 2}, {4, 4, 5, 5}, {4, 4, 5, 5}});
    EXPECT_EQ(sheet_.Text("E5"), L"=D4+$D$4+G1");
    EXPECT_EQ(sheet_.Text("G2"), L"=SUM(D4:E5)+A3");
    EXPECT_EQ(sheet_.Values({"G2", "G3"}), "3 #invalid-reference");
    sheet_.Set("G1", L"10");
    // E5 is now 1 + 1 + 10 = 12, and with the 1 in D4 the sum is 13.
    EXPECT_EQ(sheet_.Value("G2"), "13");

    // D4 would land in row 0, above the sheet, so the references to it die.
    sheet_.Move({{4, 4, 4, 5}, {4, 0, 4, 1}, {}});
    EXPECT_EQ(sheet_.Text("E5"), L"=#REF!+#REF!+G1");
}

TEST_F(ReferenceAdjustment, ARangeFollowsABlockOnlyWhenAllOfItMoves) {
    for (const int32_t row : {2, 3, 4, 5}) sheet_.Set({2, row}, L"1");
    sheet_.Set("A1", L"=SUM(B2:B5)");
    // These blocks take one end or a part of B2:B5. No overwritten range is given, so moving them
    // there and back kills no reference.
    for (const wchar_t* moved : {L"B5", L"B2", L"B4:C9"}) {
        const tsRange source = Block(moved);
        tsRange destination = source;
        destination.Offset(3, 2);
        sheet_.Move({source, destination});
        EXPECT_EQ(sheet_.Text("A1"), L"=SUM(B2:B5)") << moved;
        sheet_.Move({destination, source});
        EXPECT_EQ(sheet_.Text("A1"), L"=SUM(B2:B5)") << moved;
        EXPECT_EQ(sheet_.Value("A1"), "4") << moved;
    }
    sheet_.Move({Block(L"B1:C5"), Block(L"E1:F5")});
    EXPECT_EQ(sheet_.Text("A1"), L"=SUM(E2:E5)");
}

TEST_F(ReferenceAdjustment, AppendedLinesAreFoundByReferencesThatWaitForThem) {
    sheet_->SetRowCount(40);
    sheet_.Set("A40", L"1");
    sheet_.Set("B1", L"=SUM(A1:A45)");
    EXPECT_EQ(sheet_.Value("B1"), "#outside-sheet");
    // The formula keeps its text while row 45 is missing and gets its value once the sheet has
    // grown, without being entered again.
    sheet_->SetRowCount(60);
    sheet_.Set("A45", L"2");
    EXPECT_EQ(sheet_.Text("B1"), L"=SUM(A1:A45)");
    EXPECT_EQ(sheet_.Value("B1"), "3");
}

TEST_F(ReferenceAdjustment, TheLivingReferencesOfAFormulaStillCount) {
    sheet_.Set("A1", L"1");
    sheet_.Set("B1", L"=IF(A1>0;A1;A5)");
    // A5 stands in the branch not taken, so its loss must neither spoil the value nor cut the link
    // to A1.
    sheet_.Delete({kRows, 5, 1});
    EXPECT_EQ(sheet_.Value("B1"), "1");
    sheet_.Set("A1", L"2");
    EXPECT_EQ(sheet_.Value("B1"), "2");
}

TEST_F(ReferenceAdjustment, UndoRestoresDeadReferencesAndShrunkRanges) {
    sheet_.Set("A3", L"1");
    sheet_.Set("A6", L"2");
    sheet_.Set("B10", L"=SUM(A3:A6;A6:A9)");
    sheet_.Set("C10", L"=A6+B10");
    // Before this, B10 is 1 + 2 + 2 = 5 and C10 is 2 + 5 = 7. Afterwards B7 sums A3:A4 and A5:A6,
    // where just the 1 in A3 is left.
    sheet_.Delete({kRows, 5, 3});
    for (int32_t round = 0; round < 2; ++round) {
        EXPECT_EQ(sheet_.Values({"B7", "C7"}), "1 #invalid-reference");
        EXPECT_TRUE(sheet_.Formula("C7").HasDeadReferences());
        sheet_->UndoMgr().Undo();
        EXPECT_FALSE(sheet_.Formula("C10").HasDeadReferences());
        EXPECT_EQ(sheet_.Text("B10") + sheet_.Text("C10"), L"=SUM(A3:A6;A6:A9)=A6+B10");
        EXPECT_EQ(sheet_.Values({"B10", "C10"}), "5 7");
        sheet_->UndoMgr().Redo();
    }
    // The loop ends on a redo, so the rows are deleted at this point. New ones bring the place
    // back, but not the reference.
    sheet_.Insert({kRows, 5, 3});
    EXPECT_EQ(sheet_.Text("C10"), L"=#REF!+B10") << "an insertion is no undo";
}

TEST_F(ReferenceAdjustment, UndoingAMoveLeavesReferencesToItsDestinationThere) {
    sheet_.Set("A1", L"1");
    sheet_.Set("C1", L"=A1+B1");
    MoveCells(*sheet_, Block(L"A1"), {2, 1}, tsMoveKind::kBlock);
    EXPECT_EQ(sheet_.Text("C1"), L"=B1+B1");
    // Both references read B1 by now, so moving the cell back could not tell which of them came
    // from A1.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Text("C1"), L"=A1+B1");
}

/// Changes a small sheet at random. Formulas read only rows above their own, so none of them is circular.
class RandomEditor {
public:
    static constexpr int32_t kColumnCount = 5;
    static constexpr int32_t kRowCount = 10;

    RandomEditor(FormulaSheet& sheet, uint32_t seed) : sheet_(sheet), random_(seed) {}

    void Edit() {
        const tsCellPosition cell{UpTo(kColumnCount), UpTo(kRowCount)};
        const Axis axis = UpTo(2) == 1 ? kRows : kColumns;
        // Draws 7 to 24 go on to a plain read or entry below. The reads make cells compute in
        // between the changes.
        switch (UpTo(24)) {
            case 1: return sheet_.Insert({axis, cell[axis], UpTo(2)});
            case 2: return sheet_.Delete({axis, cell[axis], UpTo(2)});
            case 3: return MoveSideways(cell.column);
            case 4: return sheet_.Set(cell, L"");
            case 5: return sheet_->SetAutoRecalc(UpTo(3) > 1);
            case 6: return CopyDown(cell);
            default: break;
        }
        if (UpTo(3) == 1) {
            sheet_.Value(cell);
        } else {
            // Row 1 has no row above it to read: Formula(1) would make UpTo divide by 0.
            sheet_.Set(cell,
                       cell.row == 1 || UpTo(2) == 1 ? std::to_wstring(UpTo(9) - 1) : Formula(cell.row));
        }
    }

private:
    int32_t UpTo(int32_t last) { return 1 + static_cast<int32_t>(random_() % last); }

    std::wstring Reference(int32_t below) {
        const auto dollar = [&] { return UpTo(4) == 1 ? L"$" : L""; };
        return dollar() + MakeColumnName(UpTo(kColumnCount)) + dollar() + std::to_wstring(UpTo(below - 1));
    }

    std::wstring Formula(int32_t row) {
        // Each @ gets a reference of its own. RANDOM is multiplied by 0, so that its changing
        // value cannot make two sheets differ.
        constexpr const wchar_t* kPatterns[] = {
            L"=@+@",         L"=@/@",           L"=SUM(@:@)",          L"=MAX(@:@)+COUNT(@:@)",
            L"=IF(@>3;@;@)", L"=COLUMN+ROW(@)", L"=LOOKUP(@;@:@;@:@)", L"=RANDOM*0+@",
            L"=@",
        };
        std::wstring text;
        for (const wchar_t unit : std::wstring_view(kPatterns[UpTo(std::size(kPatterns)) - 1])) {
            text += unit == L'@' ? Reference(row) : std::wstring(1, unit);
        }
        return text;
    }

    /// To all columns, which makes many formulas that share their code.
    void CopyDown(tsCellPosition from) {
        const std::unique_ptr<tsCellData> original =
            sheet_->GetCellData(from) ? sheet_->GetCellData(from)->Clone() : nullptr;
        if (!original) return;
        for (int32_t row = from.row + 1; row <= kRowCount; ++row) {
            for (int32_t column = 1; column <= kColumnCount; ++column)
                sheet_->ReplaceContent({column, row}, original->Clone(), tsReport::kNo);
        }
    }

    void MoveSideways(int32_t from) {
        const int32_t to = UpTo(kColumnCount);
        // The rows keep their numbers, so moved formulas still read rows above their own. About
        // half of the moves name the destination as overwritten.
        const tsRange destination{to, 1, to, kRowCount};
        if (to != from)
            sheet_.Move({{from, 1, from, kRowCount}, destination, UpTo(2) == 1 ? destination : tsRange{}});
    }

    FormulaSheet& sheet_;
    std::mt19937 random_;
};

TEST_F(ReferenceAdjustment, RandomChangesGiveTheValuesOfAFreshSheet) {
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        FormulaSheet sheet;
        sheet->LineOptions(kRows).auto_fit = seed % 2 == 1;  // Which computes each formula as it is entered.
        RandomEditor editor(sheet, seed);
        for (int32_t round = 0; round < 25; ++round) {
            for (int32_t edit = 0; edit < 12; ++edit) editor.Edit();
            // An edit may have switched automatic recalculation off, so what is still pending is
            // computed before the values are compared.
            sheet->Recalculate(tsRecalculation::kPending);

            FormulaSheet fresh;
            for (const auto [position, cell] : sheet->AllCells()) {
                fresh->SetCell(position, cell->Clone());
            }
            for (const auto [position, cell] : fresh->AllCells()) {
                ASSERT_EQ(sheet.Value(position), fresh.Value(position))
                    << "seed " << seed << ", round " << round << ": " << fresh.Text(position);
            }
        }
    }
}

}  // namespace
