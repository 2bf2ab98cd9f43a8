/*
 * Checks a sparse list that holds object pointers under indexes from 1 up to a limit. Fixed cases
 * cover the limits, ownership, walks and iterators. A long random run then applies the same edits
 * to the list and to a std::map and compares them after each step. Many records are local objects,
 * so those are removed with kKeep; only Mortal records are handed over for deletion.
 */
#include "core/containers/indexed_list.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "core/containers/mortal.h"

namespace oldpack {
namespace {

constexpr int32_t kLast = VIndexedList::kLastIndex;

using Indexes = std::vector<int32_t>;

// Works for the list, its ranges and the map alike, since their entries all unpack into an index
// and an item.
Indexes IndexesOf(const auto& walk) {
    Indexes indexes;
    for (const auto& [index, item] : walk) indexes.push_back(index);
    return indexes;
}

TEST(IndexedList, RefusesWhatDoesNotFitAndKeepsItsRecords) {
    EXPECT_EQ(VIndexedList(256).GetMaxIndex(), 65536);
    EXPECT_EQ(VIndexedList(0x1000000).GetMaxIndex(), kLast);

    VObject item;
    // The limit is rounded up: asking for 255 makes 256 the last usable index, while asking for
    // 256 above gave 65536.
    VIndexedListOf<VObject> list(255);
    EXPECT_TRUE(list.SetItem(&item, 256));
    EXPECT_FALSE(list.SetItem(&item, 257));
    EXPECT_FALSE(list.SetItem(&item, 0));
    EXPECT_EQ(list.GetItem(0), nullptr);
    // One more slot would push the record at 256 to 257, beyond the limit, so nothing may move.
    EXPECT_FALSE(list.InsertSlots(1, 1));

    EXPECT_TRUE(list.SetMaxIndex(kLast));
    // Moves the record from 256 exactly onto kLast, the furthest place it can go.
    EXPECT_TRUE(list.InsertSlots(256, kLast - 256));
    EXPECT_FALSE(list.InsertSlots(1, kLast));
    // Shrinking is refused while a record lies above the new limit.
    EXPECT_FALSE(list.SetMaxIndex(255));
    EXPECT_EQ(IndexesOf(list), Indexes{kLast});
    EXPECT_FALSE(list.EntryAfter(kLast));

    // The range runs past kLast and must be cut off there, still taking the record at kLast with
    // it.
    list.RemoveSlots(9, kLast, Disposal::kKeep);
    EXPECT_TRUE(list.IsEmpty());
}

TEST(IndexedList, DeletesRecordsOnlyWhenTold) {
    std::string deaths;
    VIndexedListOf<Mortal> list;
    for (const int32_t index : {9, 1, 3, 4, 7, 8}) list.SetItem(new Mortal('0' + index, deaths), index);
    { const VIndexedList copy = list; }
    // Deletes 3 and 4 and closes the gap, so 7, 8 and 9 move down to 5, 6 and 7. Index 6 now holds
    // the record named 8, which dies next; Clear then deletes 1, 7 and 9 in index order.
    list.RemoveSlots(3, 2, Disposal::kDispose);
    EXPECT_EQ(IndexesOf(list), (Indexes{1, 5, 6, 7}));
    list.RemoveRecord(list.GetItem(6), Disposal::kDispose);
    list.Clear(Disposal::kDispose);
    EXPECT_EQ(deaths, "348179");
}

TEST(IndexedList, WalksSurviveChanges) {
    VObject item;
    VIndexedListOf<VObject> list;
    for (const int32_t index : {2, 300, 70000}) list.SetItem(&item, index);
    // Both ends of a range belong to it: 70000 is included here and left out below by 69999.
    EXPECT_EQ(IndexesOf(list.Ascending(3, 70000)), (Indexes{300, 70000}));
    EXPECT_EQ(IndexesOf(list.Descending(1, 69999)), (Indexes{300, 2}));

    Indexes seen;
    // The entry is copied, so index and held stay usable after the removal. A record set ahead of
    // the walk, here at 5 while at 2, is visited in its turn.
    for (const auto [index, held] : list) {
        seen.push_back(index);
        list.RemoveItem(index, Disposal::kKeep);
        if (index == 2) list.SetItem(held, 5);
    }
    EXPECT_EQ(seen, (Indexes{2, 5, 300, 70000}));
}

TEST(IndexedList, IteratorMovesBothWaysAndStaysAtTheEnd) {
    VObject first;
    VObject second;
    VIndexedList list;
    list.SetItem(&first, 300);
    EXPECT_TRUE(list.SetAfter(&second, &first));
    EXPECT_EQ(list.GetPrevious(&second), &first);
    EXPECT_EQ(list.GetNext(&first), &second);
    VObject third;
    EXPECT_TRUE(list.SetBefore(&third, &first));
    EXPECT_EQ(list.NewIterator()->First(), &third);
    list.RemoveRecord(&third, Disposal::kKeep);
    int32_t index = 1;
    // The index goes in as the place to search from and comes out as the place found. When nothing
    // is found it keeps its value, as the next call shows.
    EXPECT_EQ(list.GetNextFrom(index), &first);
    EXPECT_EQ(index, 300);
    EXPECT_EQ(list.GetPreviousFrom(index), nullptr);
    EXPECT_EQ(index, 300);

    VIndexedIterator iterator(&list);
    EXPECT_EQ(iterator.Current(), nullptr);
    // A new iterator stands on no record, and stepping back from there reaches the last one.
    EXPECT_EQ(iterator.Previous(), &second);
    EXPECT_EQ(iterator.Previous(), &first);
    EXPECT_EQ(iterator.GetIndex(), 300);
    EXPECT_EQ(iterator.Next(), &second);
    EXPECT_EQ(iterator.Next(), nullptr);
    // A further step at the end stays there instead of starting again from the first record.
    EXPECT_EQ(iterator.Next(), nullptr);
    EXPECT_EQ(iterator.GetIndex(), 0);
    // The index need not hold a record; the next step finds the nearest one above it, at 300.
    iterator.SetIndex(7);
    EXPECT_EQ(iterator.Next(), &first);
}

using Model = std::map<int32_t, VObject*>;

// Models both slot edits. A positive delta opens a gap at from; a negative one drops that many
// indexes and closes up. With from 5 and delta -2, entries 5 and 6 vanish and 7 becomes 5.
Model Shifted(const Model& model, int32_t from, int32_t delta) {
    Model shifted;
    for (const auto& [index, item] : model) {
        if (index < from) shifted[index] = item;
        if (index >= from - std::min(delta, 0)) shifted[index + delta] = item;
    }
    return shifted;
}

// The two bounds are equal exactly when the index is absent from the map. An entry index of 0
// stands for no neighbour, which works because real indexes start at 1.
void ExpectSameAround(const VIndexedList& list, const Model& model, int32_t index) {
    const auto at = model.lower_bound(index);
    const auto after = model.upper_bound(index);
    EXPECT_EQ(list.GetItem(index), at == after ? nullptr : at->second);
    EXPECT_EQ(list.EntryAfter(index).index, after == model.end() ? 0 : after->first);
    EXPECT_EQ(list.EntryBefore(index).index, at == model.begin() ? 0 : std::prev(at)->first);
    EXPECT_EQ(list.GetCount(), std::ssize(model));
}

TEST(IndexedList, AgreesWithAMapUnderRandomEdits) {
    // The fixed seed makes a failing run repeatable.
    std::mt19937 random(2);
    const auto pick = [&](int32_t limit) { return static_cast<int32_t>(random() % limit) + 1; };
    std::array<VObject, 64> items;
    VIndexedListOf<VObject> list;
    Model model;
    for (int32_t index = 1; index <= 1000; ++index) list.SetItem(model[index] = &items[0], index);

    // Stops at the first mismatch, since later steps would only repeat it.
    for (int step = 0; step < 30000 && !HasFailure(); ++step) {
        const int32_t index = pick(4000);
        const int32_t action = pick(400);
        // Of 400 equally likely actions, one inserts slots, one removes slots, 97 clear a single
        // index and the rest set one. Shifts stay rare because each rebuilds the whole model.
        if (action == 1) {
            const int32_t count = pick(300);
            list.InsertSlots(index, count);
            model = Shifted(model, index, count);
        } else if (action == 2) {
            const int32_t count = pick(700);
            list.RemoveSlots(index, count, Disposal::kKeep);
            model = Shifted(model, index, -count);
        } else if (action < 100) {
            list.SetItem(nullptr, index);
            model.erase(index);
        } else {
            list.SetItem(model[index] = &items[step % items.size()], index);
        }
        // Probes up to 4500, beyond the indexes picked for edits, to look at the tail as well.
        ExpectSameAround(list, model, pick(4500));
    }
    EXPECT_EQ(IndexesOf(list), IndexesOf(model));
}

}  // namespace
}  // namespace oldpack
