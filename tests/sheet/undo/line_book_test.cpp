/*
 * Changes a line book 6000 times at random beside a plain model of the rows, and compares the two.
 * Steps hold former books together with the numbers of the rows that were there then, and the
 * model tells where such a row is now. Deleted rows stay in the model, marked as gone, so that one
 * can come back in its old place.
 */
#include "sheet/undo/line_book.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <random>

namespace {

constexpr Axis kRows = Axis::kRows;

/// All rows that there have been, in their order.
struct Row {
    int number;
    bool is_here;
};

/// What a step of Undo keeps.
struct Former {
    VRef<tsLineBook> book;
    std::vector<int> rows;
};

class Rows {
public:
    Rows() {
        for (int row = 1; row <= 300; ++row) all_.push_back({row, true});
    }

    [[nodiscard]] int32_t Count() const {
        return static_cast<int32_t>(std::ranges::count(all_, true, &Row::is_here));
    }
    // The new row comes right before the one that is now at this place, and so behind rows that
    // are gone there. Numbers go on from 301, and none is used twice.
    void Insert(int32_t row) { all_.insert(Find(row), {++last_, true}); }
    void Delete(int32_t row) { Find(row)->is_here = false; }
    void BringBack(int number) { std::ranges::find(all_, number, &Row::number)->is_here = true; }
    /// 0 for one that is not there.
    [[nodiscard]] int32_t PlaceOf(int number) const {
        int32_t place = 1;
        for (const Row& row : all_) {
            if (row.number == number) return row.is_here ? place : 0;
            place += row.is_here;
        }
        return 0;
    }
    [[nodiscard]] std::vector<int> Here() const {
        std::vector<int> here;
        for (const Row& row : all_) {
            if (row.is_here) here.push_back(row.number);
        }
        return here;
    }

private:
    // Counts down only at rows that are here: with the second row gone, row 2 is number 3. The row
    // must lie between 1 and Count(), as Delete writes through the result.
    std::vector<Row>::iterator Find(int32_t row) {
        return std::ranges::find_if(all_, [&](const Row& line) { return line.is_here && --row == 0; });
    }

    std::vector<Row> all_;
    int last_ = 300;
};

// As long as it numbered no lines anew, each change took longer than the one before.
TEST(LineBook, FindsTheLinesOfFormerStatesHoweverManyComeAndGo) {
    std::mt19937 random(1);
    const auto below = [&](size_t end) { return static_cast<int32_t>(random() % end); };
    Rows rows;
    auto book = MakeRef<tsLineBook>();
    std::deque<Former> steps;
    for (int change = 0; change < 6000; ++change) {
        if (below(20) == 0) {
            steps.push_back({book, rows.Here()});
            // The first one stays for long.
            if (steps.size() > 6) steps.erase(steps.begin() + (below(50) == 0 ? 0 : 1));
        }
        // The steps share the book. To change it in place would change their former states too, so
        // it is copied first.
        if (book->GetRefCount() > 1) book = MakeRef<tsLineBook>(*book);
        const int32_t row = 1 + below(rows.Count());
        const Former* step = steps.empty() ? nullptr : &steps[below(steps.size())];
        const int32_t former = step ? below(step->rows.size()) : 0;
        if (step && below(4) == 0) {
            const auto gone = book->FindGone(kRows, step->book->GetNumbers({kRows, former + 1, 1}));
            // Empty means that the row is still here, so there is nothing to bring back.
            ASSERT_EQ(gone.empty(), rows.PlaceOf(step->rows[former]) != 0);
            if (gone.empty()) continue;
            rows.BringBack(step->rows[former]);
            ASSERT_EQ(gone.front().place, rows.PlaceOf(step->rows[former]));
            book->BringBack(kRows, gone.front().lines);
        } else if (below(2) == 0) {
            rows.Insert(row);
            book->Insert({kRows, row, 1}, 0);
        } else {
            rows.Delete(row);
            book->Delete({kRows, row, 1}, false);
        }
        if (step) {
            const tsSheetChanges changes = tsLineBook::Between(*step->book, *book, 0);
            for (const int32_t line : {former, below(step->rows.size())})
                ASSERT_EQ(LineAfter(kRows, line + 1, changes), rows.PlaceOf(step->rows[line])) << change;
        }
    }
}

}  // namespace
