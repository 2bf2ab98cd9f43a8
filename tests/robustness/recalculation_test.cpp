// However a sheet is edited, and whatever has been read in between, its formulas show what they would if all
// of them were computed afresh.

#include <cstdio>
#include <functional>
#include <optional>

#include "devhost/database/links.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "robustness/cases.h"
#include "robustness/scripted_area.h"
#include "sheet/links/sheet_links.h"
#include "support/sample_database.h"
#include "support/test_host.h"
#include "values/numbers.h"
#include "views/grid/a1_notation.h"

namespace {

using devhost::Value;

/// More than a few stretches of what the sheet remembers of a column.
constexpr int32_t kRows = 100;
// Columns 1 to 3 hold plain values and 4 to 9 formulas. As a formula names only columns further
// left, column 4 draws on A to C and column 9 can reach a chain of formulas in D to H.
constexpr int32_t kFirstFormulaColumn = 4;
constexpr int32_t kLastFormulaColumn = 9;

/// "#" is the row, "^" a row above it, "@" some column further left and "&" some row. So nothing goes in a
/// circle, whose results hang on where it is entered.
constexpr std::string_view kFormulas[] = {
    "@#+1",
    "@#*$@$&+@^",
    "SUM($@$1:@#)",
    "SUM(@#:@$100)",
    "SUM(@$1:@#)",
    "AVERAGE(@^:@#)",
    "MAX(@$&:@#)-MIN(@$&:@$100)",
    "COUNT($A$1:@#)",
    "VARIANCE(@$1:@#)",
    "@#/SUM($A$1:$A$100)",
    "LOOKUP(@#;$A$1:$A$100;$@$1:$@$100)",
    "LOOKUP($@$&;@#:@$100;@#:@$100)",
    "ROW(FIND(@#;$@$1:$@$100))",
    "ROW(FIND(@#;@#:@$100))",
    "IF(@#>$@$&;@^;@#)",
    "Rate*@#",
    "SUM($A$5:$A$5)+Settle",
    "SUM($A$6:$C$7)+Mirror",
    "@^/@#",
    "@#%*$B$9/7",
    "pieces*@#",
    "tax+@#",
    "tax_rate+@#",
    "IF(@#>9;Later(@#);@^)",
    "SUM(@$1:@#)+Later($@$&)",
    "[Products]Stock+@#",
    "Length(String(@#))",
};

// The "@" here must become a column number, not a letter, so ChangeValue replaces it before FillIn
// sees the text. The "&" gives a number from 1 to 100 as the value.
constexpr std::string_view kValues[] = {
    "SetCellReal $s @ # &",       "SetCellReal $s @ # 0",    R"(SetCellText $s @ # "word")",
    R"(SetCellText $s @ # "a&")", "SetCellBoolean $s @ # 1", "SetCellTime $s @ # &",
    R"(SetCellText $s @ # "")",
};

// FillIn puts rows and numbers in and leaves names with "$" as they are, for the script to
// resolve. An entry of several commands runs as one script, so its "#" is the same row throughout,
// while each "&" is drawn anew.
constexpr std::string_view kChanges[] = {
    "InsertRows $s # 1",
    "DeleteRows $s # 1",
    "SortByKey $s 1 1 3 # 1 1 0",
    R"(SetCellName $s 1 # "Rate" 0)",
    "RunAreaCommand $s $Undo",
    "RunAreaCommand $s $Redo",
    "RunAreaCommand $s $AutoRecalc",
    "SelectRange $s 1 # 3 # 0\nRunAreaCommand $s $ConvertToValues",
    // Moving cells.
    "SelectRange $s 1 # 3 # 0\nSelectCell $s 1 & 1\nRunAreaCommand $s $MoveCells",
    "InsertCells $s 2 # 1 1",
    "DeleteCells $s 2 # 1 3",
    // Copying a row over the one above.
    "SelectRange $s 1 # 9 # 0\nRunAreaCommand $s $Copy\nSelectRange $s 1 ^ 1 ^ 0\nRunAreaCommand $s $Paste",
    "SetCellReal $s 1 5 &",
    "SetCellVariable $s 2 9 \"pieces\"",
    "saved = DocumentToBlob $s\nBlobToDocument $s $saved",
    "saved = DocumentToBlob $s\npieces = &.0\nBlobToDocument $s $saved\nSetCellReal $s 20 1 4",
};

/// Services that are refused together: those of one line give the same data. A method or a command that the
/// host refuses to run has no result, which may be what it has answered.
const std::vector<Service> kRefused[] = {
    {Service::kFindField},
    {Service::kFindCommand},
    {Service::kFindMethod},
    {Service::kGetProcessVariable, Service::kGetVariableDirect},
    {Service::kGetFieldValue},
    {Service::kDescribeField},
    {Service::kGetCommandName},
    {Service::kSelectionToArrays},
    {Service::kCountRecordsInSelection},
    {Service::kComputeFieldValue},
    {Service::kGetSelectedRecordNumber},
};

// Run points case_ and area_ at objects that last for one case, and the other methods use them
// without a check, so they may be called only from within Run.
class RandomRecalculation : public testing::Test {
protected:
    // Each "@" and "&" is drawn separately. For column 5 and row 12, "SUM(@#:@$100)" may become
    // "SUM(B12:D$100)". In row 1, "^" gives row 1 itself, which still makes no circle, as the
    // column lies further left.
    std::string FillIn(std::string_view text, int32_t column, int32_t row) {
        std::string filled;
        for (const char mark : text) {
            const auto below = [&](int32_t limit) { return 1 + static_cast<int32_t>(case_->Below(limit)); };
            switch (mark) {
                // Needs a column of at least 2, for which the letter is always A. Up to column 10
                // the letter stays within A to I.
                case '@': filled += static_cast<char>('A' + below(column - 1) - 1); break;
                case '#': filled += std::to_string(row); break;
                case '^': filled += std::to_string(std::max(row - 1, 1)); break;
                case '&': filled += std::to_string(below(kRows)); break;
                default: filled += mark;
            }
        }
        return filled;
    }

    void Do(const std::string& script) {
        case_->Note(script);
        area_->Try(script);
    }

    /// Gives the first column other records, which the host reports.
    void ChangeRecords() {
        // Either 50 or 51 records, so that the linked column changes in length as well as in
        // content.
        std::vector<double> numbers(kRows / 2 + case_->Below(2));
        for (double& number : numbers) number = static_cast<double>(case_->Below(50));
        case_->Note("# the host has " + std::to_string(numbers.size()) + " records");
        ScriptedArea::Variable(L"records") = Value::RealArray(numbers);
        TestHost().Get<devhost::Links>().Notify();
        area_->Sheet().Links().RefreshIfDue();
    }

    devhost::Record AnyProduct() {
        const auto number = [&] { return static_cast<int16_t>(case_->Below(50)); };
        return {Value::Text(L"x"), Value::Real(number()), Value::Integer(number())};
    }

    /// The first two columns show the prices and stocks of its selected records.
    void ChangeTable() {
        devhost::Table& products = database_.Products();
        for (size_t left = 1 + case_->Below(4); left > 0; --left) {
            // Records count from 1, and the draw needs at least one selected record, which the
            // last line of the loop sees to.
            products.Goto(1 + static_cast<int32_t>(case_->Below(products.SelectionSize())));
            const double price = AnyProduct()[1].AsReal();
            case_->Note("# a price of " + std::to_string(price));
            if (case_->OneIn(6)) {
                products.AddRecord(AnyProduct());
            } else if (case_->OneIn(3)) {
                // Narrows the selection to records no dearer than the drawn price, so the sheet
                // can lose rows without a record being deleted.
                products.Select([=](const devhost::Record& record) { return record[1].AsReal() <= price; });
            } else {
                products.Set(SampleDatabase::kPrice.field, Value::Real(price));
                products.Save();
            }
            // An empty selection would leave the next round nothing to go to, and ChangeHost would
            // divide by zero when it takes its number modulo the selection size.
            if (products.SelectionSize() == 0) products.SelectAll();
        }
        TestHost().Get<devhost::Links>().Notify();
        area_->Sheet().Links().RefreshIfDue();
        TellSheet();
    }

    /// As another process does.
    void ChangePieces() {
        const auto pieces = static_cast<int32_t>(case_->Below(50));
        case_->Note("# the host has " + std::to_string(pieces) + " pieces");
        ScriptedArea::Variable(L"pieces") = Value::Long(pieces);
        TestHost().Get<devhost::Links>().Notify();
        TellSheet();
    }

    /// What formulas name comes, goes and changes.
    void ChangeHost() {
        const auto number = static_cast<int32_t>(case_->Below(9));
        const wchar_t* const variable = case_->OneIn(2) ? L"tax" : L"tax_rate";
        case_->Note("# the host has changed: " + std::to_string(number));
        if (case_->OneIn(3)) {
            // The former method goes in either case. With a number from 0 to 3 none follows, so
            // formulas that call Later name something that does not exist; from 4 to 8 a new one
            // returns that number.
            later_.reset();
            if (number > 3) later_.emplace(L"Later", [=] { return Value::Real(number); });
        } else if (case_->OneIn(2)) {
            // Moves only the current record, on which the field in "[Products]Stock" depends. With
            // 50 selected records and number 7, this is record 8.
            database_.Products().Goto(1 + number % database_.Products().SelectionSize());
        } else if (number < 3) {
            ScriptedArea::Variable(variable) = Value::Adopt(HostValue(HostKind::kUndefined));
        } else {
            ScriptedArea::Variable(variable) = Value::Long(number);
        }
        TellSheet();
    }

    /// Formulas are entered and read meanwhile.
    void RefuseForAWhile() {
        devhost::ServiceTable& services = TestHost().Services();
        const auto& refused = case_->OneOf(kRefused);
        // From 1 to 60, so that a refusal may end in the midst of the reading below or outlast it.
        const auto count = static_cast<int32_t>(1 + case_->Below(60));
        case_->Note("# refused: " + std::to_string(static_cast<int>(refused.front())));
        for (const Service service : refused) services.Refuse(service, count);
        if (case_->OneIn(2)) FillColumn();
        TellSheet();
        Read(20);
        // Zero takes back what is left of the refusal. The sheet is not told, so a result spoilt
        // meanwhile must not be kept as if it were good, or a later CheckResults may find it.
        for (const Service service : refused) services.Refuse(service, 0);
    }

    /// Tells the sheet of what the host does not report. A formula reads that again after any change.
    void TellSheet() const { area_->Try("SetCellReal $s 20 1 1"); }

    [[nodiscard]] int32_t AnyRow() const { return 1 + static_cast<int32_t>(case_->Below(kRows)); }

    void ChangeValue() {
        std::string script(case_->OneOf(kValues));
        const auto column = std::to_string(1 + case_->Below(kFirstFormulaColumn - 1));
        // Replaces the first "@" by 1, 2 or 3, so "SetCellReal $s @ # &" may become "SetCellReal
        // $s 2 17 63". Every entry of kValues has just one "@", so the search cannot fail and the
        // column given to FillIn below has no effect.
        script.replace(script.find('@'), 1, column);
        Do(FillIn(script, 2, AnyRow()));
    }

    /// Enters one formula in some rows of a column, as filling it down does.
    void FillColumn() {
        const auto column = static_cast<int32_t>(kFirstFormulaColumn + case_->Below(kLastFormulaColumn - 3));
        // The columns are drawn once, the rows follow the cell.
        std::string formula;
        // Only "@" and "&" are filled in here. In column 5, "@#*$@$&+@^" may become "B#*$D$40+A^",
        // which the loop below turns into "B12*$D$40+A11" in row 12 and "B13*$D$40+A12" in row 13.
        for (const char mark : case_->OneOf(kFormulas))
            formula += mark == '@' || mark == '&' ? FillIn({&mark, 1}, column, 1) : std::string(1, mark);
        const int32_t first = AnyRow();
        // One fill in three is a single cell. Others run on for 1 to 100 rows but stop at the
        // last: from row 30, a draw of 90 gives 120, cut to 100.
        const int32_t last = case_->OneIn(3) ? first : std::min(first + AnyRow(), kRows);
        case_->Note("fill " + std::to_string(column) + ", " + std::to_string(first) + " to " +
                    std::to_string(last) + ": " + formula);
        for (int32_t row = first; row <= last; ++row) {
            area_->Try("SetCellFormula $s " + std::to_string(column) + ' ' + std::to_string(row) +
                       " \"=" + FillIn(formula, column, row) + '"');
        }
    }

    // Gives a result as text that can be compared: empty for a cell without a formula, "#" and the
    // error number for a failure. Evaluating may call Settle, Mirror or Later, so reading one cell
    // can change others.
    std::string Result(tsCellPosition position) const {
        tsCellFormula* formula = AsFormula(area_->Sheet().GetCellData(position));
        if (!formula) return {};
        const auto [value, error] = formula->Evaluate(area_->Sheet(), position);
        if (!value) return '#' + std::to_string(static_cast<int>(error));
        if (value->GetKind() != ValueKind::kReal) {
            const std::wstring text = TextOf(*value).ToWide();
            return {text.begin(), text.end()};
        }
        // Behind the 15th digit, a spread hangs on the blocks of which it was made.
        char digits[32];
        // With 13 digits, 0.30000000000000004 and 0.3 give the same text. The longest form, with
        // sign, point and exponent, takes about 20 characters and fits the buffer.
        std::snprintf(digits, sizeof digits, "%.13g", value->GetReal());
        return digits;
    }

    // Serves the failure messages only. The test macros evaluate what is streamed to them just
    // when a comparison fails.
    [[nodiscard]] std::string FormulaAt(tsCellPosition position) const {
        tsTessera& sheet = area_->Sheet();
        const std::wstring text = sheet.GetCellData(position)->GetEditText(sheet, position)->ToWide();
        return {text.begin(), text.end()};
    }

    /// Visits all formulas, also those that new records have pushed down, as the methods that they call
    /// change other cells.
    void ForEachFormula(const std::function<void(tsCellPosition)>& visit) const {
        // Taken once, before any visit. Rows that are added during the visits wait for the next
        // round of Results.
        const int32_t last = area_->Sheet().GetUsedExtent(tsRange::WholeSheet()).row;
        for (int32_t column = kFirstFormulaColumn; column <= kLastFormulaColumn + 1; ++column) {
            for (int32_t row = 1; row <= last; ++row) visit({column, row});
        }
    }

    // Drops the results. What counts is that some cells have been computed and others not when the
    // next change comes, which is how a stale result could stay behind.
    void Read(size_t cells) const {
        for (; cells > 0; --cells) {
            const auto column =
                static_cast<int32_t>(kFirstFormulaColumn + case_->Below(kLastFormulaColumn - 3));
            Result({column, AnyRow()});
        }
    }

    void CheckResults() const {
        // The $AutoRecalc command among the changes may have left this off, and then old results
        // would be rightful.
        area_->Sheet().SetAutoRecalc(true);
        // Must be read before Recalculate, which computes everything anew and would hide a stale
        // result.
        const auto results = Results();
        area_->Sheet().Recalculate(tsRecalculation::kAll);
        // Looking up a cell that the first reading did not visit throws, so both readings must
        // cover the same cells.
        for (const auto& [cell, result] : Results())
            EXPECT_EQ(results.at(cell), result) << MakeCellName(cell) << ": " << FormulaAt(cell);
    }

    /// Once the methods that formulas call have nothing left to change.
    [[nodiscard]] std::map<tsCellPosition, std::string> Results() const {
        std::map<tsCellPosition, std::string> results;
        // Every round overwrites the results of the one before, so only the last counts. If Mirror
        // changes C7 after a formula on C7 was read, the next round picks up the new number. Each
        // round has a request of its own, which ends before the next begins.
        for (int round = 0; round < 4; ++round) {
            const StCalcRequest request;
            ForEachFormula([&](tsCellPosition cell) { results[cell] = Result(cell); });
        }
        return results;
    }

    // Fills the value columns, perhaps links them to the host, then makes up to 40 random steps
    // with readings and checks in between. Settle and Mirror refer to the area and are declared
    // after it, so they go before it does.
    void Run(Case& current) {
        ScriptedArea area(ScriptedArea::OffScreen{});
        case_ = &current;
        area_ = &area;
        const RecordingMethod settle(L"Settle", [&] {
            // Writes only if A5 is not yet 7, so the formula that calls it comes to rest. With 30
            // in A5, "SUM($A$5:$A$5)+Settle" must end at 7 + 1 = 8, even if the sum was first
            // taken from the 30.
            if (area.Sheet().GetCellNumber({1, 5}) != 7) area.Try("SetCellReal $s 1 5 7");
            return Value::Real(1);
        });
        const RecordingMethod mirror(L"Mirror", [&] {
            const double number = area.Sheet().GetCellNumber({1, 6}).value_or(0);
            // Writes into C7, which lies within the very range that "SUM($A$6:$C$7)+Mirror" adds
            // up. If A6 holds no number, it writes 0.
            area.Try("SetCellReal $s 3 7 " + std::to_string(static_cast<int>(number)));
            return Value::Long(2);
        });
        ChangePieces();
        for (int32_t row = 1; row <= kRows; ++row) {
            for (const char* column : {"1 ", "2 ", "3 "})
                area.Try("SetCellReal $s " + (column + std::to_string(row)) + ' ' +
                         std::to_string(current.Below(50)));
        }
        // A third of the cases link an array, a third the table, and a third nothing. Never both,
        // as both would fill the first column.
        const bool has_records = current.OneIn(3);
        const bool has_table = !has_records && current.OneIn(2);
        if (has_table) {
            // The table outlives a case, so it may already have enough records. The loop ends
            // because added records join the selection.
            while (database_.Products().SelectionSize() < kRows / 2)
                database_.Products().AddRecord(AnyProduct());
            Do(R"(LinkFields $s 1 [1 1] [2 3] ["" ""])");
        }
        if (has_records) {
            // The array must exist before the link to it is made.
            ChangeRecords();
            Do(R"(LinkArrays $s ["records"])");
        }
        // Each chance below applies only if those above it failed, so without a link ChangeHost
        // comes in 1 of 9 steps and RefuseForAWhile in 8 of 81. The steps stop at the first
        // failure, so that the notes end close to its cause.
        for (int step = 0; step < 40 && !HasFailure(); ++step) {
            if (has_table && current.OneIn(6)) {
                ChangeTable();
            } else if (has_records && current.OneIn(6)) {
                ChangeRecords();
            } else if (current.OneIn(9)) {
                ChangeHost();
            } else if (current.OneIn(9)) {
                RefuseForAWhile();
            } else if (current.OneIn(12)) {
                ChangePieces();
            } else if (current.OneIn(4)) {
                FillColumn();
            } else if (current.OneIn(5)) {
                Do(FillIn(current.OneOf(kChanges), kFirstFormulaColumn, AnyRow()));
            } else {
                ChangeValue();
            }
            if (current.OneIn(2)) Read(current.Below(20));
            // Not after every step, as a check recomputes everything and so wipes out staleness
            // that takes several changes to build up.
            if (current.OneIn(8)) CheckResults();
        }
        CheckResults();
        const auto results = Results();
        // A document read back must show the same results as the sheet it was written from.
        area.Try("saved = DocumentToBlob $s\nBlobToDocument $s $saved");
        for (const auto& [cell, result] : Results())
            EXPECT_EQ(results.at(cell), result) << MakeCellName(cell) << " opened again: " << FormulaAt(cell);
        // As a member, it would otherwise stay registered and be there when the next case starts.
        later_.reset();
    }

private:
    // Shared by all cases of the test, so a case starts with the records and the selection that
    // the last one left.
    SampleDatabase database_;
    std::optional<RecordingMethod> later_;
    Case* case_ = nullptr;
    ScriptedArea* area_ = nullptr;
};

TEST_F(RandomRecalculation, LeavesNoStaleResult) {
    RunCases(30, [&](Case& current) { Run(current); });
}

}  // namespace
