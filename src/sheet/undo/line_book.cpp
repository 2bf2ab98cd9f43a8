/*
 * Keeps an ordered sequence of runs of numbered lines for each axis, so that a line can be
 * recognized wherever it has moved. Numbers identify lines, while places count the present ones
 * from 1. A deletion only marks runs as gone, and a list's insertion or BringBack can make them
 * present again. Changes split runs at their edges, set the marks and join what has become alike.
 * Copied books share `books_`, through which renumbering reaches them all, and Between relies on
 * that common numbering to tell their differences.
 */
#include "sheet/undo/line_book.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

int32_t Clipped(int64_t line) {
    return static_cast<int32_t>(std::min<int64_t>(line, kEndOfSheet));
}

/// Adds a change that comes behind the others, or joins the last.
template <typename Change>
void AddChange(tsSheetChanges& changes, const tsLineSpan& lines, int32_t list_start) {
    // The changes apply one after another: 2 lines inserted at 5 are continued by an insertion at
    // 7, but a deletion at 5 by another at 5, as the lines below have moved up.
    Change* last = changes.empty() ? nullptr : std::get_if<Change>(&changes.back());
    const bool goes_on =
        last && last->lines.axis == lines.axis && last->list_start == list_start &&
        lines.first == last->lines.first + (std::is_same_v<Change, tsInsertion> ? last->lines.count : 0);
    if (goes_on) {
        last->lines.count += lines.count;
    } else {
        changes.push_back(Change{lines, list_start});
    }
}

}  // namespace

// The copy joins the set of books with common numbers, so that RenumberIfScattered changes its
// runs too.
tsLineBook::tsLineBook(const tsLineBook& former)
    : IRefCountable(former),
      runs_(former.runs_),
      next_new_(former.next_new_),
      books_(former.books_),
      most_runs_(former.most_runs_) {
    books_->insert(this);
}

size_t tsLineBook::SplitBefore(Runs& runs, int64_t line) {
    size_t index = 0;
    int64_t left = line - 1;
    for (; !runs[index].is_here || left >= runs[index].count; ++index) {
        if (runs[index].is_here) left -= runs[index].count;
    }
    if (left == 0) return index;
    Run rest = runs[index];
    runs[index].count = left;
    rest.first += left;
    rest.count -= left;
    runs.insert(runs.begin() + static_cast<ptrdiff_t>(++index), rest);
    return index;
}

void tsLineBook::SplitAtNumber(Runs& runs, int64_t number) {
    const auto run = std::ranges::find_if(
        runs, [number](const Run& part) { return number > part.first && number < part.first + part.count; });
    if (run == runs.end()) return;
    Run rest = *run;
    run->count = number - run->first;
    rest.first = number;
    rest.count -= run->count;
    runs.insert(std::next(run), rest);
}

// Packs the runs in place and keeps their order. There must be at least one, as `last` starts on
// it.
void tsLineBook::Join(Runs& runs) {
    const auto goes_on = [](const Run& run, const Run& next) {
        return run.first + run.count == next.first && run.is_here == next.is_here &&
               run.is_lists == next.is_lists;
    };
    auto last = runs.begin();
    for (auto next = std::next(last); next != runs.end(); ++next) {
        if (goes_on(*last, *next)) {
            last->count += next->count;
        } else {
            *++last = *next;
        }
    }
    runs.erase(std::next(last), runs.end());
}

// Each scattered change adds runs, and the next book copies them all. But only the order of the numbers
// counts, and which of them are neighbours. So the lines that some book still has are counted through: runs
// that no other line keeps apart any more become one.
void tsLineBook::RenumberIfScattered(Axis axis) {
    if (runs_[axis].size() <= most_runs_) return;
    struct Part {
        int64_t first;
        bool is_kept;
        int64_t new_first;
    };
    // This book's runs by their last numbers. Whatever line a former book has is in one of them.
    std::map<int64_t, Part> parts;
    // Visits where present runs of former books overlap this book's parts. With parts 1 to 3 and 4
    // to 10, a former run 2 to 6 first finds the part that ends in 3, and is visited as 2 to 3 and
    // 4 to 6.
    const auto for_each_former = [&](auto visit) {
        for (tsLineBook* book : *books_) {
            for (const Run& run : book->runs_[axis]) {
                if (book == this || !run.is_here) continue;
                const int64_t last = run.first + run.count - 1;
                for (auto part = parts.lower_bound(run.first);
                     part != parts.end() && part->second.first <= last; ++part) {
                    const int64_t first = std::max(run.first, part->second.first);
                    visit(book, part->second, first, std::min(last, part->first) - first + 1);
                }
            }
        }
    };
    // A list gets its rows back. Other lines that have gone are kept as long as a former book has them.
    for (const Run& run : runs_[axis])
        parts[run.first + run.count - 1] = {run.first, run.is_here || run.is_lists, 0};
    for_each_former([](tsLineBook*, Part& part, int64_t, int64_t) { part.is_kept = true; });

    std::map<tsLineBook*, Runs> renumbered;
    int64_t next = 1;
    for (const Run& run : runs_[axis]) {
        Part& part = parts[run.first + run.count - 1];
        if (!part.is_kept) continue;
        // Numbers are given in the order of the runs. If 4 to 9 is dropped between 1 to 3 and 10
        // to 12, the latter becomes 4 to 6 and can join the first.
        part.new_first = next;
        renumbered[this].push_back({next, run.count, run.is_here, run.is_lists});
        next += run.count;
    }
    for_each_former([&](tsLineBook* book, const Part& part, int64_t first, int64_t count) {
        renumbered[book].push_back({part.new_first + first - part.first, count});
    });
    // All of them or, without memory, none.
    size_t all_runs = 0;
    for (auto& [book, runs] : renumbered) {
        Join(runs);
        all_runs += runs.size();
        book->runs_[axis] = std::move(runs);
    }
    // With many old books, it takes longer.
    constexpr size_t kRunsForEachNew = 100;
    // Twice the present size keeps the next few changes from renumbering again. With 30 runs here
    // and 20000 in all books, the limit is 200, or kFewRuns if that is more.
    most_runs_ = std::max({kFewRuns, 2 * runs_[axis].size(), all_runs / kRunsForEachNew});
}

// A `list_start` other than 0 means that a list grows. It first gets back the rows it lost right
// there, under their old numbers: if 5 come where 3 were lost, 3 are revived and 2 are new.
void tsLineBook::Insert(const tsLineSpan& lines, int32_t list_start) {
    Runs& runs = runs_[lines.axis];
    size_t end = SplitBefore(runs, lines.first);
    size_t lost = end;
    while (list_start != 0 && lost > 0 && !runs[lost - 1].is_here) --lost;
    // A list goes on right below its last row, above others that have been deleted there.
    size_t place = list_start < lines.first ? lost : end;
    int64_t count = lines.count;
    for (; lost < end && count > 0; ++lost) {
        if (!runs[lost].is_lists) continue;
        // If 2 rows come back of a lost run 8 to 12, 8 and 9 are split off and revived. The split
        // adds a run, so `end` moves along.
        const int64_t back = std::min(count, runs[lost].count);
        if (back < runs[lost].count) {
            SplitAtNumber(runs, runs[lost].first + back);
            ++end;
        }
        runs[lost].is_here = true;
        count -= back;
        place = lost + 1;
    }
    if (count > 0) {
        runs.insert(runs.begin() + static_cast<ptrdiff_t>(place),
                    Run{next_new_, count, true, list_start != 0});
        next_new_ += count;
    }
    Join(runs);
    RenumberIfScattered(lines.axis);
}

// The lines stay in the book as gone, and `are_lists` tells whether Insert may give them back to a
// list. The second split needs a present line after the last deleted one.
void tsLineBook::Delete(const tsLineSpan& lines, bool are_lists) {
    Runs& runs = runs_[lines.axis];
    const size_t first = SplitBefore(runs, lines.first);
    const size_t end = SplitBefore(runs, int64_t{lines.first} + lines.count);
    for (size_t index = first; index < end; ++index) {
        if (!runs[index].is_here) continue;
        runs[index].is_here = false;
        runs[index].is_lists = are_lists;
    }
    Join(runs);
    RenumberIfScattered(lines.axis);
}

// Takes numbers as they are since the last renumbering, not places. The mark for lists is cleared,
// so Between reports these lines with a list start of 0.
void tsLineBook::BringBack(Axis axis, const tsNumberedLines& lines) {
    Runs& runs = runs_[axis];
    SplitAtNumber(runs, lines.first);
    SplitAtNumber(runs, lines.first + lines.count);
    for (Run& run : runs) {
        if (run.first < lines.first || run.first >= lines.first + lines.count) continue;
        run.is_here = true;
        run.is_lists = false;
    }
    Join(runs);
}

template <typename Visitor>
void tsLineBook::ForEachPart(Axis axis, const std::vector<tsNumberedLines>& lines, Visitor visit) const {
    int64_t place = 1;
    for (const Run& run : runs_[axis]) {
        for (const tsNumberedLines& wanted : lines) {
            const int64_t first = std::max(run.first, wanted.first);
            const int64_t end = std::min(run.first + run.count, wanted.first + wanted.count);
            if (first < end)
                visit(Clipped(place + (run.is_here ? first - run.first : 0)),
                      Run{first, end - first, run.is_here, run.is_lists});
        }
        if (run.is_here) place += run.count;
    }
}

std::vector<tsNumberedLines> tsLineBook::GetNumbers(const tsLineSpan& lines) const {
    std::vector<tsNumberedLines> numbers;
    int64_t place = 1;
    for (const Run& run : runs_[lines.axis]) {
        if (!run.is_here) continue;
        const int64_t first = std::max<int64_t>(place, lines.first);
        const int64_t end = std::min(place + run.count, int64_t{lines.first} + lines.count);
        if (first < end) numbers.push_back({run.first + first - place, end - first});
        place += run.count;
    }
    return numbers;
}

std::vector<tsLineSpan> tsLineBook::Find(Axis axis, const std::vector<tsNumberedLines>& lines) const {
    std::vector<tsLineSpan> found;
    ForEachPart(axis, lines, [&](int32_t place, const Run& run) {
        if (!run.is_here) return;
        const bool goes_on = !found.empty() && found.back().first + found.back().count == place;
        if (goes_on) {
            found.back().count += Clipped(run.count);
        } else {
            found.push_back({axis, place, Clipped(run.count)});
        }
    });
    return found;
}

std::vector<tsLineBook::Gone> tsLineBook::FindGone(Axis axis,
                                                   const std::vector<tsNumberedLines>& lines) const {
    std::vector<Gone> gone;
    ForEachPart(axis, lines, [&](int32_t place, const Run& run) {
        if (!run.is_here) gone.push_back({{run.first, run.count}, place});
    });
    // From the bottom up, bringing one back does not shift the places of the rest. Of two at the
    // same place, the upper one then goes in last and ends up above.
    std::ranges::reverse(gone);
    return gone;
}

// `row` is a number, not a place. Insert revives lost rows from the first, so the span counts up
// to the wanted one: for row 10 of a lost run 8 to 12, it has 3 lines.
std::optional<tsLineSpan> tsLineBook::FindLostByList(int64_t row) const {
    int64_t place = 1;
    int64_t lost = 0;
    for (const Run& run : runs_[Axis::kRows]) {
        if (row >= run.first && row < run.first + run.count) {
            if (run.is_here || !run.is_lists) return std::nullopt;
            return tsLineSpan{Axis::kRows, Clipped(place), Clipped(lost + row - run.first + 1)};
        }
        if (run.is_here) place += run.count;
        lost = run.is_here ? 0 : lost + (run.is_lists ? run.count : 0);
    }
    return std::nullopt;
}

// Walks through both books at once. The places take the changes further up into account, so the
// result has to be applied in its order.
tsSheetChanges tsLineBook::Between(const tsLineBook& then, const tsLineBook& now, int32_t list_start) {
    tsSheetChanges changes;
    if (&then == &now) return changes;
    for (const Axis axis : kBothAxes) {
        const Runs& former = then.runs_[axis];
        auto known = former.begin();
        int64_t passed = 0;  // Of the former run.
        int64_t place = 1;
        for (const Run& run : now.runs_[axis]) {
            // All lines that were here are still in the book, and in the same order.
            for (int64_t left = run.count; left > 0;) {
                while (known != former.end() && !known->is_here) ++known;
                // Counts the lines of this run before the next one that was here. If that is 5 and
                // the run goes from 1 to 10, the first 4 are new. If it is not in the rest of the
                // run, the whole rest is new.
                const int64_t ahead =
                    known == former.end() ? left : known->first + passed - (run.first + run.count - left);
                const bool was_here = ahead == 0;
                const int64_t count = was_here                    ? std::min(left, known->count - passed)
                                      : ahead > 0 && ahead < left ? ahead
                                                                  : left;
                const tsLineSpan lines{axis, Clipped(place), Clipped(count)};
                const int32_t start = run.is_lists ? list_start : 0;
                if (was_here && !run.is_here) AddChange<tsDeletion>(changes, lines, start);
                if (!was_here && run.is_here) AddChange<tsInsertion>(changes, lines, start);
                if (run.is_here) place += count;
                left -= count;
                if (was_here && (passed += count) == known->count) {
                    ++known;
                    passed = 0;
                }
            }
        }
    }
    return changes;
}
