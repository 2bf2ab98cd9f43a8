/*
 * Runs the line map and a std::map through the same random changes and compares them after every
 * step, then checks that a walk may remove the items it visits. The std::map is the simple model:
 * insertion and deletion of lines rebuild it from scratch. The seed is fixed, so a failing step
 * comes back on the next run.
 */
#include "views/grid/line_map.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace oldpack {
namespace {

struct Number : VObject {
    explicit Number(int number) : value(number) {}
    int value;
};

using Reference = std::map<int32_t, int>;

Reference Contents(const VLineMap<Number>& map) {
    Reference contents;
    for (auto [line, item] : map) contents.emplace(line, item->value);
    return contents;
}

/// Inserts lines, or deletes them for a negative count.
Reference Shifted(const Reference& reference, int32_t first, int32_t count) {
    Reference shifted;
    for (auto [line, value] : reference) {
        if (line < first) shifted[line] = value;
        if (line >= first - std::min(count, 0)) shifted[line + count] = value;
    }
    return shifted;
}

TEST(LineMap, AgreesWithAnOrderedMapThroughEveryChange) {
    std::mt19937 random(2);
    VLineMap<Number> map;
    Reference reference;
    for (int step = 1; step <= 20000; ++step) {
        const auto line = static_cast<int32_t>(1 + random() % 3000);
        const auto count = static_cast<int32_t>(1 + random() % 400);
        const auto expect_same_at_line = [&] {
            const Number* item = map.Get(line);
            // Stored values start at 1, so 0 can stand for an empty line.
            ASSERT_EQ(item ? item->value : 0, reference.contains(line) ? reference[line] : 0);
        };
        expect_same_at_line();
        // Steps such as 1000 go on to delete lines and steps such as 250 to insert them, so both
        // changes meet a map without gaps.
        if (step % 1000 == 0 || step % 1000 == 250) {
            // Lines without a gap are stored differently, until one appears.
            map.DeleteLines(1, kEndOfSheet);
            reference.clear();
            for (int32_t next = 1; next <= 1000; ++next) {
                map.Put(next, std::make_unique<Number>(next));
                reference[next] = next;
            }
        }
        if (step % 500 == 0) {
            map.DeleteLines(line, count);
            reference = Shifted(reference, line, -count);
        } else if (step % 250 == 0) {
            map.InsertLines(line, count);
            reference = Shifted(reference, line, count);
        } else if (step % 4 == 0) {
            ASSERT_EQ(map.Take(line) != nullptr, reference.erase(line) == 1);
        } else {
            map.Put(line, std::make_unique<Number>(step));
            reference[line] = step;
        }
        expect_same_at_line();
        // count serves here as one more random line, from 1 to 400. Both searches leave out the
        // line itself and give 0 when nothing is found.
        const auto after = reference.upper_bound(count);
        const auto at = reference.lower_bound(count);
        ASSERT_EQ(map.FindNext(count).line, after == reference.end() ? 0 : after->first);
        ASSERT_EQ(map.FindPrevious(count).line, at == reference.begin() ? 0 : std::prev(at)->first);
        ASSERT_EQ(map.GetCount(), reference.size());
        if (step % 250 == 0) {
            ASSERT_EQ(Contents(map), reference);
        }
    }
}

TEST(LineMap, AWalkSurvivesTheRemovalOfWhatItVisits) {
    VLineMap<Number> map;
    for (int line = 1; line <= 1000; ++line) map.Put(line, std::make_unique<Number>(line));
    map.Put(kEndOfSheet, std::make_unique<Number>(0));
    int visited = 0;
    for (auto [line, item] : map.Between(2, kEndOfSheet)) {
        map.Take(line);
        ++visited;
    }
    EXPECT_EQ(visited, 1000);
    EXPECT_EQ(Contents(map), (Reference{{1, 1}}));
}

}  // namespace
}  // namespace oldpack
