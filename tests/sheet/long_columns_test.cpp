// Formulas over long columns take short cuts, and cell names and failures are remembered. None of it may
// show.

#include <numeric>
#include <random>

#include "model/cells/cell_names.h"
#include "model/formula/formula_cell.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/host_data_fixture.h"
#include "sheet/links/sheet_links.h"
#include "sheet/undo/undo_manager.h"
#include "support/test_area.h"
#include "values/date.h"
#include "values/hour.h"
#include "views/grid/a1_notation.h"

namespace {

/// What the first area and the first error text load stays, and is no leak.
struct LoadedResources {
    LoadedResources() {
        // The window lives only until this constructor ends, and the failing formula is entered in
        // it for the sake of its error text.
        const SheetWindow window;
        window.Sheet().SetCellValue({1, 1}, std::make_unique<VText>(L"=1/0"));
    }
};

// The order of the bases matters: LoadedResources is constructed first, so its window has come and
// gone before HostDataTest sets anything up.
class LongColumns : LoadedResources, public HostDataTest {};

// Formulas below spell this number out, as in A1:A200, so it and those texts have to change
// together.
constexpr int32_t kRows = 200;

// Hands the text over as typed, so =SUM(A1:A3) becomes a formula and 7 a number. Where the
// characters must stay as they are, tests pass tsEntry::kRaw to SetCellValue instead.
void Enter(tsTessera& sheet, tsCellPosition cell, const std::wstring& text) {
    sheet.SetCellValue(cell, std::make_unique<VText>(text));
}

// Asks the formula itself whether it is still to be evaluated, without reading the cell's value.
// The cell has to hold a formula, as the pointer is used at once.
bool HasResult(tsTessera& sheet, std::wstring_view cell) {
    return !AsFormula(sheet.GetCellData(At(cell)))->NeedsEvaluation();
}

// Compares after each row, while the cells below are still empty, so whatever is remembered of
// column A has to keep up with the numbers added since. The fixed seed makes a failure repeatable.
TEST_F(LongColumns, GiveWhatReadingEachCellWould) {
    std::mt19937 random(1);
    std::vector<double> numbers;
    // Rounded to double only for the comparison. ASSERT_DOUBLE_EQ allows four units in the last
    // place, so SUM may not drift further than that from this total.
    long double sum = 0;
    for (int32_t row = 1; row <= kRows; ++row) {
        // Numbers of all magnitudes, so that much is lost in adding.
        numbers.push_back(
            std::ldexp(static_cast<double>(random()), static_cast<int>(random() % 40) + row / 8) / 7);
        sum += numbers.back();
        const std::wstring range = L"$A$1:A" + std::to_wstring(row);
        sheet_->SetCellValue({1, row}, std::make_unique<VReal>(numbers.back()));
        Enter(*sheet_, {2, row}, L"=SUM(" + range + L")");
        Enter(*sheet_, {3, row}, L"=MAX(" + range + L")-MIN(" + range + L")");
        Enter(*sheet_, {4, row}, L"=LOOKUP(A" + std::to_wstring(row) + L";A1:A200;B1:B200)");
        // The row expected is the formula's own, which needs the numbers drawn to be distinct.
        Enter(*sheet_, {5, row}, L"=ROW(FIND(A" + std::to_wstring(row) + L";A1:A200))");
        Enter(*sheet_, {6, row}, L"=COUNT(" + range + L")");

        const auto [least, most] = std::ranges::minmax(numbers);
        // LOOKUP takes the first cell in order that is not less than the key, equal or not. With
        // 5, 9, 7 in A1:A3 and the key 7 that is row 2, so B2 is expected. A match is certain, as
        // the last number meets the condition itself.
        const auto match =
            std::ranges::find_if(numbers, [&](double number) { return number >= numbers.back(); });
        ASSERT_DOUBLE_EQ(*sheet_->GetCellNumber({2, row}), static_cast<double>(sum));
        ASSERT_DOUBLE_EQ(*sheet_->GetCellNumber({3, row}), most - least);
        ASSERT_EQ(sheet_->GetCellNumber({4, row}),
                  sheet_->GetCellNumber({2, static_cast<int32_t>(match - numbers.begin()) + 1}));
        ASSERT_EQ(sheet_->GetCellText({5, row}).ToWide(), std::to_wstring(row));
        ASSERT_EQ(sheet_->GetCellNumber({6, row}), row);
    }
}

/// Numbers and texts in long columns and wide rows, in the order in which ranges are read.
class MixedCells {
public:
    MixedCells(tsTessera& sheet, uint32_t seed) : sheet_(sheet), random_(seed) {
        // Draws 8,400 cells in the long columns and 1,398 in the wide rows, each through Change,
        // so that the sheet and cells_ agree from the start.
        for (const tsRange& block : {kLongColumns, kWideRows}) {
            for (int32_t column = block.left; column <= block.right; ++column) {
                for (int32_t row = block.top; row <= block.bottom; ++row) Change({column, row});
            }
        }
    }

    tsRange AnyRange() {
        const tsRange& block = random_() % 4 == 0 ? kWideRows : kLongColumns;
        // One draw in four gives a corner of the block, top left or bottom right, so that ranges
        // starting at the very top or covering a whole block come up often. The two cells may come
        // in either order, and tsRange::Between makes a range of them.
        const auto any_cell = [&]() -> tsCellPosition {
            if (random_() % 4 == 0) return random_() % 2 == 0 ? block.TopLeft() : block.BottomRight();
            return {Between(block.left, block.right), Between(block.top, block.bottom)};
        };
        return tsRange::Between(any_cell(), any_cell());
    }

    void ChangeOneIn(const tsRange& range) {
        Change({Between(range.left, range.right), Between(range.top, range.bottom)});
    }

    /// By reading each cell.
    void ExpectResultsOf(const tsRange& range) {
        double count = 0;
        // Whole cents keep the expected sums exact, however many cells are added. Only the last
        // division turns them into the sheet's units.
        std::vector<int64_t> cents;
        int64_t sum = 0;
        int64_t squares = 0;
        for (const auto& [cell, number] : cells_) {
            if (!range.Contains(cell)) continue;
            ++count;
            // A text counts for COUNT but has no part in the other results. An emptied cell has no
            // entry in the map and so does not get this far.
            if (!number) continue;
            cents.push_back(*number);
            sum += *number;
            squares += *number * *number;
        }
        const auto numbers = static_cast<int64_t>(cents.size());

        // Enters each formula anew in the same cell, so the formula has no result of its own to
        // fall back on, while the cells it reads stay untouched between the functions.
        const auto result = [&](const std::wstring& function) {
            const std::wstring cells =
                MakeCellName(range.TopLeft()) + L":" + MakeCellName(range.BottomRight());
            Enter(sheet_, kFormula, L"=" + function + L"(" + cells + L")");
            return sheet_.GetCellNumber(kFormula);
        };
        EXPECT_EQ(result(L"COUNT"), count);
        EXPECT_EQ(result(L"MIN"), cents.empty() ? 0 : std::ranges::min(cents) / 100.0);
        EXPECT_EQ(result(L"MAX"), cents.empty() ? 0 : std::ranges::max(cents) / 100.0);
        // Compared exactly, unlike the variance: thousands of hundredths have to add up to the
        // double nearest to the true sum.
        EXPECT_EQ(result(L"SUM"), sum / 100.0);
        // The variance over all numbers, n times the squares less the square of the sum, divided
        // by n twice; 1e4 turns squared cents into units. For 1.00 and 3.00 that is (2 * 100,000 -
        // 400 * 400) / 1e4 / 2 / 2 = 1. Without numbers it is 0, which also avoids dividing by
        // zero.
        const double variance = cents.empty() ? 0 : (numbers * squares - sum * sum) / 1e4 / numbers / numbers;
        EXPECT_DOUBLE_EQ(*result(L"VARIANCE"), variance);
    }

private:
    // Given as left, top, right, bottom. The blocks do not overlap, and both leave out column A,
    // so the formula in A1 never reads itself.
    static constexpr tsRange kLongColumns{2, 1, 3, 4200};
    static constexpr tsRange kWideRows{2, 5001, 700, 5002};
    static constexpr tsCellPosition kFormula{1, 1};

    int32_t Between(int32_t first, int32_t last) {
        // Both ends can come up, and last must not be less than first.
        return first + static_cast<int32_t>(random_() % (last - first + 1));
    }

    // Changes the sheet and the map together. The old entry goes first, so an emptied cell leaves
    // none behind. Of sixteen draws, one empties the cell, one enters a text and the others a
    // number.
    void Change(tsCellPosition cell) {
        cells_.erase(cell);
        switch (random_() % 16) {
            case 0: sheet_.SetCell(cell, nullptr); return;
            case 1: cells_[cell] = std::nullopt; return Enter(sheet_, cell, L"text");
            default:
                // One number in nine is moved below zero, to between -5000.00 and -4000.01; the
                // others lie between 0 and 999.99. The least number is thus often a rare one,
                // which a change can take away.
                const int64_t cents = int64_t{random_() % 100'000} - (random_() % 9 == 0 ? 500'000 : 0);
                cells_[cell] = cents;
                sheet_.SetCellValue(cell, std::make_unique<VReal>(cents / 100.0));
        }
    }

    tsTessera& sheet_;
    std::mt19937 random_;
    // No entry means an empty cell, and an entry without a number means a text.
    std::map<tsCellPosition, std::optional<int64_t>> cells_;  ///< In cents.
};

// Each range is checked, changed in one cell and checked again, so that anything remembered from
// the first reading has to give way to the change.
TEST_F(LongColumns, ServeEveryTopAndEveryWidth) {
    MixedCells cells(*sheet_, 1);
    for (int32_t round = 0; round < 150; ++round) {
        const tsRange range = cells.AnyRange();
        cells.ExpectResultsOf(range);
        cells.ChangeOneIn(range);
        cells.ExpectResultsOf(range);
        // The checks inside MixedCells do not end the test by themselves, so this stops at the
        // first bad round and names it.
        if (HasFailure()) FAIL() << "round " << round;
    }
}

TEST_F(LongColumns, GoOnBesideCellsThatHaveToBeReadByThemselves) {
    // Even rows hold a formula with a logical result, odd rows the number 7. COUNT takes in all
    // 200 cells and MAX finds 7, which makes 207, but SUM gives no number.
    for (int32_t row = 1; row <= kRows; ++row) Enter(*sheet_, {1, row}, row % 2 == 0 ? L"=1=1" : L"7");
    Enter(*sheet_, {2, 1}, L"=COUNT(A1:A200)+MAX(A1:A200)");
    Enter(*sheet_, {2, 2}, L"=SUM(A1:A200)");
    EXPECT_EQ(sheet_->GetCellNumber({2, 1}), kRows + 7);
    EXPECT_EQ(sheet_->GetCellNumber({2, 2}), std::nullopt);

    variables_.Set(L"total", Value::Real(9));
    // Row 100 now shows the host's variable in place of its formula. It lies inside A2:A200 but
    // above A101:A200, which is how the two searches below can differ.
    sheet_->SetVariableCell({1, 100}, L"total");
    // Enters the key and both searches anew and returns the two rows found. For 7 these are 3 and
    // 101, the first odd rows of their ranges.
    const auto found_row = [&](const wchar_t* text) {
        Enter(*sheet_, {3, 1}, text);
        Enter(*sheet_, {3, 2}, L"=ROW(FIND(C1;A2:A200))");
        Enter(*sheet_, {3, 3}, L"=ROW(FIND(C1;A101:A200))");
        return sheet_.Shown(L"C2") + L" " + sheet_.Shown(L"C3");
    };
    Enter(*sheet_, {1, 150}, L"8");
    // The second round asks the same again, when the column has already been searched for each
    // key.
    for (const int32_t round : {1, 2}) {
        EXPECT_EQ(found_row(L"7"), L"3 101") << round;
        EXPECT_EQ(found_row(L"8"), L"150 150") << round;
        // Only the variable in row 100 is 9, so the second search finds nothing and its text is
        // left out of the comparison.
        EXPECT_EQ(found_row(L"9").substr(0, 4), L"100 ") << round;
    }
    variables_.Set(L"total", Value::Real(8));
    // The variable now equals the 8 in row 150 and stands above it, so the first search has to
    // stop at row 100.
    EXPECT_EQ(found_row(L"8"), L"100 150");
}

// A search that ended at row 5 does not depend on rows further down, so filling one of these must
// not cost the formula its result. Once the key leads further down, it must.
TEST_F(LongColumns, KeepALookUpWhileItsTableGrows) {
    const auto enter_row = [&](int32_t row) {
        for (const int32_t column : {1, 2}) sheet_->SetCellValue({column, row}, std::make_unique<VReal>(row));
    };
    for (int32_t row = 1; row <= 10; ++row) enter_row(row);
    Enter(*sheet_, At(L"C1"), L"5");
    Enter(*sheet_, At(L"D1"), L"=LOOKUP(C1;$A$1:$A$9000;$B$1:$B$9000)");
    // The SUM reads the whole column, so unlike D1 this formula has to follow a change in row
    // 5000: 5 found, 55 from the first ten rows, and 5000.
    Enter(*sheet_, At(L"E1"), L"=LOOKUP(C1;$A$1:$A$9000;$B$1:$B$9000)+SUM($B$1:$B$9000)");
    EXPECT_EQ(sheet_->GetCellNumber(At(L"D1")), 5);

    enter_row(5000);
    EXPECT_TRUE(HasResult(*sheet_, L"D1"));
    EXPECT_EQ(sheet_->GetCellNumber(At(L"E1")), 5 + 55 + 5000);

    // A change above sends it further down, and from then on the rows there count.
    Enter(*sheet_, At(L"C1"), L"4000");
    EXPECT_EQ(sheet_->GetCellNumber(At(L"D1")), 5000);
    sheet_->SetCellValue({2, 5000}, std::make_unique<VReal>(1));
    EXPECT_EQ(sheet_->GetCellNumber(At(L"D1")), 1);
    // 4500 is not less than the key 4000 and stands above row 5000, so the search now ends at row
    // 7, whose B holds 7.
    Enter(*sheet_, At(L"A7"), L"4500");
    EXPECT_EQ(sheet_->GetCellNumber(At(L"D1")), 7);
}

TEST_F(LongColumns, FindTextsWhereReadingEachCellWould) {
    std::mt19937 random(1);
    // Must be set before any_text is called. The lambda refers to this variable, so texts follow
    // the set of characters chosen for each row.
    std::wstring_view characters;
    const auto any_text = [&] {
        std::wstring text;
        // At least one character, then a further one in two draws of three, so a text has three on
        // average and short keys often match.
        do text += characters[random() % characters.size()];
        while (random() % 3 != 0);
        return VText(text);
    };
    std::vector<VText> texts;
    // Gives the row counted from 1, or 0 when no text suits. The checks below turn a LOOKUP
    // without a number into 0 as well.
    const auto first_row = [&](auto suits) {
        const auto found = std::ranges::find_if(texts, suits);
        return found == texts.end() ? 0.0 : static_cast<double>(found - texts.begin() + 1);
    };
    for (int32_t row = 1; row <= kRows; ++row) {
        // First letters of the system's, which have a place among the others. An underscore comes behind
        // those by its code, but before them for the system.
        characters = row <= kRows / 2 ? L"abBz1 -\u00E9\u00C9\u010D" : L"abBz1_\u00E9\u00C9\uFF22@";
        texts.push_back(any_text());
        const VText key = any_text();
        const std::wstring key_cell = L"C" + std::to_wstring(row);
        // Entered raw, as a text such as 1 or -1 would otherwise be taken for a number.
        sheet_->SetCellValue({1, row}, std::make_unique<VText>(texts.back()), tsEntry::kRaw);
        sheet_->SetCellValue({2, row}, std::make_unique<VReal>(row));
        sheet_->SetCellValue({3, row}, std::make_unique<VText>(key), tsEntry::kRaw);
        Enter(*sheet_, {4, row}, L"=LOOKUP(" + key_cell + L";A1:A200;B1:B200)");
        Enter(*sheet_, {5, row}, L"=ROW(FIND(" + key_cell + L";A1:A200))");
        Enter(*sheet_, {6, row}, L"=LOOKUP(B" + std::to_wstring(row) + L";A1:A200;B1:B200)");

        const double match = first_row([&](const VText& text) { return text.CompareText(key) == 0; });
        ASSERT_EQ(sheet_->GetCellNumber({4, row}).value_or(0),
                  first_row([&](const VText& text) { return text.CompareText(key) >= 0; }))
            << row;
        ASSERT_EQ(sheet_->GetCellNumber({6, row}).value_or(0),
                  first_row([&](const VText& text) { return text.CompareTo(VReal(row)) >= 0; }))
            << row;
        // With a match, FIND has to show its row. Without one, match is 0 and the cell may show
        // anything but 0.
        ASSERT_EQ(sheet_->GetCellText({5, row}).ToWide() == std::to_wstring(static_cast<int>(match)),
                  match > 0)
            << row;
    }
}

// Some cells hand out 020 with an apostrophe, and others do not. The price of another line came as soon as
// one of a long list was of the other sort.
TEST_F(LongColumns, FindACodeWhateverSortOfCellHasIt) {
    const auto keep_texts = [&](tsCellPosition cell) {
        sheet_->ApplyStyle(tsRange::OfCell(cell), {.formats = {.forced_text = tsFlag::kOn}});
    };
    for (int32_t row = 1; row <= 60; ++row) {
        // Adding 1000 and dropping the first digit keeps the leading zeros: row 20 gives 1020 and
        // so the code 020.
        Enter(*sheet_, {1, row}, L"'" + std::to_wstring(1000 + row).substr(1));
        sheet_->SetCellValue({2, row}, std::make_unique<VReal>(row));
    }
    sheet_.Enter(L"C20", L"'020");
    // Four cells with the same code: typed with an apostrophe, the result of a formula, taken from
    // another cell, and in a cell whose format forces text.
    sheet_.Enter(L"D1", L"'025");
    sheet_.Enter(L"D2", L"='025'");
    sheet_.Enter(L"D3", L"=D1");
    sheet_.Enter(L"D4", L"'025");
    keep_texts(At(L"D4"));
    for (const wchar_t* entry : {L"'020", L"='020'", L"=C20", L"020"}) {
        // The format has to be there before 020 is entered without an apostrophe, or the entry
        // would become the number 20. It stays on the cell, so this entry comes last.
        if (entry == std::wstring_view(L"020")) keep_texts(At(L"A20"));
        sheet_.Enter(L"A20", entry);
        for (const wchar_t* key : {L"D1", L"D2", L"D3", L"D4"}) {
            for (const wchar_t* ranges : {L";A1:A30;B1:B30)", L";A1:A60;B1:B60)"}) {
                sheet_.Enter(L"E1", std::wstring(L"=LOOKUP(") + key + ranges);
                EXPECT_EQ(sheet_.Shown(L"E1"), L"25") << entry << ' ' << key << ranges;
            }
        }
    }

    // An apostrophe of the text's own counts.
    sheet_.Enter(L"A1", L"''025");
    // The first apostrophe only marks the entry as text and the second belongs to it, so A1 no
    // longer equals 025. D1 still finds row 25, and A1 finds itself in row 1.
    sheet_.Enter(L"E1", L"=LOOKUP(D1;A1:A60;B1:B60)");
    sheet_.Enter(L"E2", L"=LOOKUP(A1;A1:A60;B1:B60)");
    EXPECT_EQ(sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"E2"), L"25 1");
}

TEST_F(LongColumns, SumDatesTimesAndSpreadsAsReadingEachCellWould) {
    std::mt19937 random(1);
    std::vector<double> numbers;
    std::vector<int32_t> cents;
    int32_t seconds = 0;
    for (int32_t row = 1; row <= kRows; ++row) {
        const std::wstring last = std::to_wstring(row);
        const auto day = static_cast<int16_t>(random() % 28 + 1);
        seconds += day;
        // The amount rises with the day, so the first date not before this row's date stands in
        // the same row as the first amount not below this row's. That lets the look-up by date be
        // checked with numbers alone.
        cents.push_back(day * 7);
        numbers.push_back(cents.back() / 100.0);
        sheet_->SetCellValue({1, row}, std::make_unique<VDate>(DateRecord{day, 5, 2026}));
        sheet_->SetCellValue({2, row}, std::make_unique<VHour>(day));
        sheet_->SetCellValue({3, row}, std::make_unique<VReal>(numbers.back()));
        // Every ninth cell fails. The SUM over column D is expected to pass over these, which is
        // why they count as 0 in sum_at_hand.
        Enter(*sheet_, {4, row}, row % 9 == 0 ? L"=1/0" : L"=C" + last);
        Enter(*sheet_, {5, row}, L"=SUM(B$1:B" + last + L")");
        Enter(*sheet_, {6, row}, L"=LOOKUP(A" + last + L";A1:A200;C1:C200)");
        // The deviation adds nothing to the result, but it has to be calculated beside the
        // variance, and a failure in it would show.
        Enter(*sheet_, {7, row}, L"=VARIANCE(C$1:C" + last + L")+0*STDEV(C$1:C" + last + L")");
        Enter(*sheet_, {8, row}, L"=SUM(D$1:D" + last + L")");

        ASSERT_EQ(sheet_->GetCellValueCopy({5, row})->GetHour(), seconds);
        ASSERT_EQ(sheet_->GetCellNumber({6, row}),
                  *std::ranges::find_if(numbers, [&](double number) { return number >= numbers.back(); }));
        const int32_t sum = std::accumulate(cents.begin(), cents.end(), 0);
        // No amount exceeds 196 cents, so with 200 rows both products in the variance stay within
        // 1,536,640,000 and fit int32_t. More rows or larger amounts would need a wider type.
        const int32_t squares = std::inner_product(cents.begin(), cents.end(), cents.begin(), 0);
        ASSERT_DOUBLE_EQ(*sheet_->GetCellNumber({7, row}), (row * squares - sum * sum) / 1e4 / row / row);
        int32_t sum_at_hand = 0;
        for (int32_t index = 0; index < row; ++index) sum_at_hand += (index + 1) % 9 == 0 ? 0 : cents[index];
        ASSERT_EQ(sheet_->GetCellNumber({8, row}), sum_at_hand / 100.0);
    }
}

TEST_F(LongColumns, OnlyNumbersCountAmongTheHeadingsOfALinkedColumn) {
    AddItems(2);
    for (int32_t row = 1; row <= 99; ++row) sheet_->SetCellValue({1, row}, std::make_unique<VReal>(1));
    // Replaces one of the 99 ones by a time, which leaves 98. The remaining 30 comes from the
    // linked prices, and the 60 of the time must not be added.
    sheet_->SetCellValue({1, 5}, std::make_unique<VHour>(60));
    sheet_->Links().AttachColumns(100, 1, MakeRecordColumns(1, 1, {{{kPrice, {}}}}));
    Enter(*sheet_, {2, 1}, L"=SUM(A1:A200)");
    EXPECT_EQ(sheet_->GetCellNumber({2, 1}), 98 + 30);
}

TEST_F(LongColumns, NamesAndFailuresAreKeptUntilWhatTheyReadChanges) {
    sheet_.Enter(L"C1", L"0");
    sheet_->AddCellName(At(L"C1"), L"Rate");
    sheet_.Enter(L"A1", L"=1/Rate");
    sheet_.Enter(L"A2", L"=A1+Rate");
    // Read before E9 changes, so that there is a failure to keep. Neither A1 nor A2 reads E9, so
    // its change must leave the result in place.
    const std::wstring failure = sheet_.Shown(L"A2");
    sheet_.Enter(L"E9", L"1");
    EXPECT_TRUE(HasResult(*sheet_, L"A2"));

    sheet_.Enter(L"C1", L"2");
    EXPECT_EQ(sheet_.Shown(L"A2"), L"2.5");
    sheet_.Enter(L"E9", L"2");
    EXPECT_TRUE(HasResult(*sheet_, L"A2"));

    // Without automatic recalculation, a failure is tried again and a name is read again after any change.
    sheet_.Enter(L"E8", L"0");
    sheet_.Enter(L"B1", L"=1/E8");
    EXPECT_EQ(sheet_.Shown(L"B1"), failure);
    sheet_->SetAutoRecalc(false);
    sheet_.Enter(L"E8", L"4");
    sheet_.Enter(L"C1", L"4");
    EXPECT_EQ(sheet_.Shown(L"B1"), L"0.25");
    EXPECT_EQ(sheet_.Shown(L"A1"), L"0.25");
}

TEST_F(LongColumns, AFailureThatHangsOnTheHostIsTriedAgain) {
    double answer = 0;
    RecordingMethod method(L"Divisor", [&] { return Value::Real(answer); });
    sheet_.Enter(L"A1", L"=1/Divisor");
    sheet_.Enter(L"A2", L"=A1+1");
    // Nothing tells the sheet of this assignment. Only a new call of the method can turn the
    // failure into 1 / 2 + 1.
    answer = 2;
    EXPECT_EQ(sheet_.Shown(L"A2"), L"1.5");
}

TEST_F(LongColumns, TheCommonStyleFollowsEveryChange) {
    const VCellRangeList ranges{Block(L"A1:A2")};
    const auto size = [&] { return sheet_->GetCommonStyle(ranges).font.size; };
    const auto set_size = [&](std::wstring_view range, uint16_t points) {
        sheet_->ApplyStyle(Block(range), {.font = {.size = points}});
    };
    set_size(L"A1:A9", 20);
    EXPECT_EQ(size(), 20);
    set_size(L"A1:A2", 30);
    EXPECT_EQ(size(), 30);
    // The rows with 30 points go and two with 20 move up into A1:A2, so the answer changes without
    // a style being applied.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 2});
    EXPECT_EQ(size(), 20);
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(size(), 30);
    for (const auto cell : {L"A1", L"A2"}) sheet_->SetCell(At(cell), nullptr);
    EXPECT_EQ(size(), 20);
}

/// Edits two long columns of data, A and B, and the formulas over them, here and in another area. C is
/// linked, and the data's formulas read the inputs in F.
class RandomEditor {
public:
    // The numbers rise only roughly, as up to 30 is added to each row, so look-ups meet larger
    // numbers early. The name comes before the probes, as some of them read Rate. Forty draws over
    // twenty rows leave some probes replaced.
    RandomEditor(tsTessera& data, tsTessera& other, uint32_t seed)
        : data_(data), other_(other), random_(seed) {
        for (int32_t row = 1; row <= kRows; ++row) {
            for (const int32_t column : {1, 2}) Enter(data_, {column, row}, std::to_wstring(row + UpTo(30)));
        }
        MoveName();
        for (int32_t count = 0; count < 40; ++count) EnterProbe();
    }

    void Edit() {
        // What is remembered begins with the upper rows, and is read between the edits.
        const tsCellPosition cell{UpTo(2), UpTo(UpTo(kRows))};
        for (int32_t count = 0; count < 4; ++count)
            static_cast<void>(AnySheet().GetCellText({kProbes, UpTo(kFirstProbeRows)}));
        // Twenty-three draws for twenty-two cases: the last one only reads, and kinds with several
        // labels come up more often.
        switch (UpTo(23)) {
            case 1:
                // Row 21 at the highest, so no probe is pushed out of the rows that Results reads.
                return data_.InsertLines(Axis::kRows, cell.row + kFirstProbeRows, 1, AdjustSelection::kNo);
            case 2:
                return data_.DeleteLines(Axis::kRows, cell.row / 2 + kFirstProbeRows, 1,
                                         AdjustSelection::kNo);
            case 3: return data_.SetAutoRecalc(UpTo(3) > 1);
            case 4: return MoveName();
            case 5: return Format(tsRange::OfCell(cell));
            case 6: return Format({cell.column, cell.row, cell.column, cell.row + kRows * 9});
            // The inputs are 0, 1 or 2. A 0 makes the formulas that divide by F1, F3 or Rate fail,
            // and a later edit can mend them.
            case 7: return Enter(data_, {kInputs, UpTo(3)}, std::to_wstring(UpTo(3) - 1));
            case 8:
            case 9: return EnterProbe();
            case 10:
            case 11:
            case 12:
                return Enter(data_, cell,
                             Pick({L"", L"text", L"t\u00EAte", L"t_", L"=Rate*3", L"=7/F1", L"=F2+90", L"17",
                                   L"250"}));
            case 13:
                SortLines(data_, Axis::kRows, SomeData(), std::array{tsSortKey{1, UpTo(2) == 1}});
                return;
            case 14: {
                const tsRange block = SomeData();
                // Three rows down, so a block of more than three rows overlaps its own target.
                return MoveCells(data_, block, {block.left, block.top + 3}, tsMoveKind::kBlock);
            }
            case 15:
                data_.SetSelection(SomeData(), SelectionChange::kReplace, kChooseCell, RedrawMode::kNone);
                return FillCurrentRange(data_, Axis::kRows);
            case 16: return DeleteLinesAsEdit(data_, {Axis::kRows, SomeData().top, 1});
            case 17:
            case 18: return data_.UndoMgr().Undo();
            case 19: return data_.UndoMgr().Redo();
            case 20: return static_cast<void>(data_.SetCellValue(cell, std::make_unique<VHour>(UpTo(30))));
            case 21:
                // Rows 4001 to 4200, which only the probes with kFarRows added to their last row
                // reach.
                return Enter(data_, {cell.column, cell.row + kFarRows}, Pick({L"", L"55", L"text", L"=F2"}));
            case 22: return Enter(data_, {kKeys + UpTo(300), kWideRow}, Pick({L"", L"3", L"text", L"=F2"}));
            default: return;
        }
    }

    /// After what waits has been recalculated.
    std::vector<std::wstring> Results() {
        data_.Recalculate(tsRecalculation::kPending);
        // Nobody is told when a cell's shown text changes with its format.
        for (tsTessera* sheet : {&data_, &other_}) {
            // The keys are the same as before, but entering them makes the probes that look up G1
            // or G2 search again. Each area needs its own, as the probes read the keys of the area
            // they are in.
            Enter(*sheet, {kKeys, 1}, L"55");
            Enter(*sheet, {kKeys, 2}, L"te@");
        }
        // Where automatic recalculation is off, the probes that read the keys are still waiting.
        data_.Recalculate(tsRecalculation::kPending);
        std::vector<std::wstring> results;
        for (tsTessera* sheet : {&data_, &other_}) {
            for (int32_t row = 1; row <= kFirstProbeRows; ++row)
                results.push_back(sheet->GetCellText({kProbes, row}).ToWide());
        }
        return results;
    }

private:
    static constexpr int32_t kProbes = 5;
    static constexpr int32_t kInputs = 6;
    static constexpr int32_t kKeys = 7;
    static constexpr int32_t kFirstProbeRows = 20;
    static constexpr int32_t kFarRows = 4000;
    static constexpr int32_t kWideRow = 151;

    int32_t UpTo(int32_t last) { return 1 + static_cast<int32_t>(random_() % last); }
    std::wstring Pick(std::initializer_list<const wchar_t*> texts) {
        return texts.begin()[random_() % texts.size()];
    }
    tsTessera& AnySheet() { return UpTo(3) == 1 ? other_ : data_; }

    /// Below the probes, and above the linked rows.
    tsRange SomeData() {
        const int32_t top = kFirstProbeRows + UpTo(80);
        return {1, top, 2, top + UpTo(20)};
    }

    void MoveName() {
        // The old name goes first, so that Rate stands for just one cell, F1, F2 or F3.
        data_.CellNames().DeleteAll();
        data_.AddCellName({kInputs, UpTo(3)}, L"Rate");
    }

    void Format(const tsRange& range) {
        tsCellStyle style;
        style.formats.numeric = static_cast<uint16_t>(UpTo(4) - 1);
        data_.ApplyStyle(range, style);
    }

    void EnterProbe() {
        tsTessera& sheet = AnySheet();
        const std::wstring first = Pick({L"A1:A", L"$A$1:$A$", L"B2:B", L"$B$2:$B$", L"A1:B", L"A1:C",
                                         L"A9:A", L"A30:A", L"A70:B", L"A150:LZ"});
        // Rows 110 to 199, or 4110 to 4199 in half the cases. With 50 drawn and the far rows
        // added, A1:A becomes A1:A4150.
        const int32_t last_row = first == L"A150:LZ" ? kWideRow : kRows - UpTo(90) + UpTo(2) % 2 * kFarRows;
        // Data is the object name that the test gives the edited area, and the two have to agree.
        const std::wstring range = (&sheet == &other_ ? L"Data." : L"") + first + std::to_wstring(last_row);
        std::wstring formula;
        // Each @ stands for the range, and other characters are copied: =LOOKUP(G1;@;@) becomes
        // =LOOKUP(G1;A1:A150;A1:A150).
        for (const wchar_t unit :
             Pick({L"=SUM(@)", L"=AVERAGE(@)", L"=MAX(@)-MIN(@)", L"=COUNT(@)", L"=LOOKUP(G1;@;@)",
                   L"=ROW(FIND(G1;@))", L"=SUM(@)/F3", L"=LOOKUP(G2;@;@)", L"=ROW(FIND(G2;@))", L"=STDEV(@)",
                   L"=LOOKUP(G1;$A$1:$A$99;$B$1:$B$99)*COUNT(@)", L"=LOOKUP(F1;$A$1:$A$99;$B$3:$B$101)"})) {
            formula += unit == L'@' ? range : std::wstring(1, unit);
        }
        // Only the edited area has the name Rate.
        if (&sheet == &data_ && UpTo(4) == 1) formula += L"/Rate";
        Enter(sheet, {kProbes, UpTo(kFirstProbeRows)}, formula);
    }

    tsTessera& data_;
    tsTessera& other_;
    std::mt19937 random_;
};

// No expected values are written down: after every four edits, the results reached step by step
// have to equal those after recalculating everything. Seeds differ in whether rows fit their
// height and whether column C is linked.
TEST_F(LongColumns, RandomEditsGiveTheResultsOfRecalculatingAll) {
    AddItems(3);
    for (uint32_t seed = 1; seed <= 8; ++seed) {
        const SheetWindow data({.object_name = L"Data"});
        const SheetWindow other({.object_name = L"Other"});
        data.Sheet().LineOptions(Axis::kRows).auto_fit = seed % 4 != 0;
        if (seed % 2 == 0)
            data.Sheet().Links().AttachColumns(170, 1, MakeRecordColumns(1, 3, {{{kPrice, {}}}}));
        RandomEditor editor(data.Sheet(), other.Sheet(), seed);
        for (int32_t round = 0; round < 100; ++round) {
            for (int32_t edit = 0; edit < 4; ++edit) editor.Edit();
            // Records are added outside the sheet, and Notify then passes on what has changed at
            // the host.
            if (round % 25 == 0) AddItems(1);
            host_links_.Notify();

            const std::vector<std::wstring> results = editor.Results();
            data.Sheet().Recalculate(tsRecalculation::kAll);
            other.Sheet().Recalculate(tsRecalculation::kAll);
            // Results draws no random numbers, so calling it twice does not alter the edits that
            // follow.
            ASSERT_EQ(results, editor.Results()) << "seed " << seed << ", round " << round;
        }
    }
}

}  // namespace
