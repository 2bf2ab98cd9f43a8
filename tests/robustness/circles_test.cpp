// In a sheet full of circles, each formula shows the same whichever is read first, and after any history.

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"
#include "robustness/cases.h"
#include "support/test_sheet.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr int32_t kColumns = 4;
constexpr int32_t kRows = 6;

/// "@" is some cell, "#" some digit. The first few read all that they refer to.
constexpr std::wstring_view kEntries[] = {
    L"#",
    L"=@+#",
    L"=SUM(@:@)+#",
    L"=SUM(@:@)+#",
    L"=@+@",
    L"=@>#",
    L"=SUM(@:@)-SUM(@:@)",
    L"=IF(@>#;@;SUM(@:@))",
    L"=MAX(@:@)+COUNT(@:@)",
    L"=LOOKUP(@;A1:A6;C1:C6)",
    L"=ROW(FIND(@;@:@))",
};
// Counts the entries at the head of the list that IsInCircle can judge: they have no branch or
// lookup that might leave a reference unread. The sum stands there twice, so it makes up half of
// the plain draws.
constexpr size_t kPlainEntries = 4;

class RandomCircles : public testing::Test {
protected:
    using Results = std::map<tsCellPosition, std::wstring>;

    [[nodiscard]] std::wstring AnyCell(Case& current) const {
        return MakeCellName({1 + static_cast<int32_t>(current.Below(kColumns)),
                             1 + static_cast<int32_t>(current.Below(kRows))});
    }

    // Enters one of the first `kinds` entries in a random cell. Each mark is drawn anew, so
    // "=SUM(@:@)+#" may become "=SUM(B3:A5)+7". The target is drawn apart from the references and
    // may be among them.
    void EnterSome(Case& current, size_t kinds) const {
        std::wstring text;
        for (const wchar_t mark : kEntries[current.Below(kinds)]) {
            if (mark == L'@') {
                text += AnyCell(current);
            } else {
                text += mark == L'#' ? std::to_wstring(current.Below(9)) : std::wstring(1, mark);
            }
        }
        const std::wstring cell = AnyCell(current);
        const std::wstring note = cell + L' ' + text;
        // Copying wide characters into narrow ones loses nothing here, as cell names and entries
        // are plain ASCII.
        current.Note({note.begin(), note.end()});
        sheet_->Enter(cell, text);
    }

    /// In any order.
    [[nodiscard]] Results Read(Case& current) const {
        std::vector<tsCellPosition> cells;
        for (int32_t column = 1; column <= kColumns; ++column) {
            for (int32_t row = 1; row <= kRows; ++row) cells.push_back({column, row});
        }
        // Shuffles from the end, swapping the last unsettled cell with any of the unsettled ones,
        // itself included. The order comes from the case, so it is the same when the case is
        // repeated.
        for (size_t left = cells.size(); left > 1; --left)
            std::swap(cells[current.Below(left)], cells[left - 1]);
        Results results;
        for (const tsCellPosition cell : cells) results[cell] = sheet_->Shown(MakeCellName(cell));
        return results;
    }

    [[nodiscard]] tsCellFormula* FormulaAt(tsCellPosition cell) const {
        return AsFormula((*sheet_)->GetCellData(cell));
    }

    /// Whether the formula reads itself, in a sheet of plain entries.
    [[nodiscard]] bool IsInCircle(tsCellPosition formula) const {
        const tsSheetExtent extent = sheet_access::GetExtent(**sheet_);
        std::vector<tsCellPosition> read{formula};
        // The list is both queue and record of what was seen, and grows during the walk. With
        // =B1+1 in A1 and =A1+1 in B1, a search from A1 adds B1, whose reference then contains A1.
        for (size_t next = 0; next < read.size(); ++next) {
            for (const tsReferenceToken& token : GetReferences(FormulaAt(read[next])->GetCode())) {
                const auto corner = [&](int32_t index) {
                    return DecodeReference(token.corners[index], read[next], extent).cell;
                };
                const tsRange cells = tsRange::Between(corner(0), corner(token.count - 1));
                if (cells.Contains(formula)) return true;
                for (int32_t column = cells.left; column <= cells.right; ++column) {
                    for (int32_t row = cells.top; row <= cells.bottom; ++row) {
                        const tsCellPosition cell{column, row};
                        // Cells without a formula read nothing and end the trail. Without the
                        // search for duplicates, a circle that leaves out the starting cell would
                        // be walked for ever.
                        if (FormulaAt(cell) && !std::ranges::count(read, cell)) read.push_back(cell);
                    }
                }
            }
        }
        return false;
    }

    std::optional<TestSheet> sheet_;
};

TEST_F(RandomCircles, AreTheSameWhereverTheyAreEntered) {
    RunCases(300, [&](Case& current) {
        sheet_.emplace();
        (*sheet_)->LineOptions(Axis::kRows).auto_fit = false;
        const bool is_plain = current.OneIn(2);
        for (int step = 0; step < 30 && !HasFailure(); ++step) {
            EnterSome(current, is_plain ? kPlainEntries : std::size(kEntries));
            if (!current.OneIn(4)) continue;
            // Both readings shuffle anew, so the comparison covers the order of reading as well as
            // the history that the full recalculation wipes out.
            const Results results = Read(current);
            (*sheet_)->Recalculate(tsRecalculation::kAll);
            for (const auto& [cell, result] : Read(current)) {
                EXPECT_EQ(results.at(cell), result) << MakeCellName(cell);
                if (!is_plain || !FormulaAt(cell)) continue;
                const bool is_circular = FormulaAt(cell)->GetOutcome().error == tsFormulaError::kCircular;
                // Checked in one direction only: a formula in a circle must show the error, but
                // one that merely reads a circle may show it too.
                EXPECT_TRUE(is_circular || !IsInCircle(cell)) << MakeCellName(cell);
            }
        }
    });
}

}  // namespace
