/*
 * Runs the array, chain and sorted lists, with the stack and queue, through edits, walks, sorting
 * and deletion. Array and chain share an interface, so tables apply one edit or walk to both and
 * give an expected result for each, which also records where they differ. Contents and Walk turn
 * results into short strings. Objects that log their death show what is deleted, and in which
 * order.
 */
#include <gtest/gtest.h>

#include <cctype>
#include <functional>
#include <string>

#include "core/containers/array_list.h"
#include "core/containers/chain_list.h"
#include "core/containers/mortal.h"
#include "core/containers/queue.h"
#include "core/containers/sorted_list.h"
#include "core/containers/stack.h"

namespace oldpack {
namespace {

using Letters = VListOf<char>;

/// The empty element shows as "_".
std::string Show(char letter) {
    return {letter ? letter : '_'};
}

// Adds the letters one by one, so a sorted list made this way has already placed them by its own
// order.
template <class List>
List Make(std::string_view letters) {
    List list;
    for (const char letter : letters) list.AddItem(letter);
    return list;
}

std::string Contents(const auto& list) {
    std::string letters;
    for (const char letter : list) letters += Show(letter);
    return letters;
}

TEST(List, EditsOfArrayAndChain) {
    // Each case starts from a fresh abc. The columns differ where a neighbour is missing: the
    // array then inserts at the front, the chain at the end.
    const struct {
        std::function<void(Letters&)> edit;
        const char* array;
        const char* chain;
    } cases[] = {
        {[](Letters& list) { list.InsertItem('x', -5); }, "xabc", "xabc"},
        {[](Letters& list) { list.InsertItem('x', 3); }, "abxc", "abxc"},
        {[](Letters& list) { list.InsertItem('x', 99); }, "abcx", "abcx"},
        {[](Letters& list) { list.InsertAfter('x', 'c'); }, "abcx", "abcx"},
        {[](Letters& list) { list.InsertBefore('x', 'b'); }, "axbc", "axbc"},
        {[](Letters& list) { list.InsertAfter('x', '?'); }, "xabc", "abcx"},
        {[](Letters& list) { list.InsertBefore('x', '?'); }, "xabc", "abcx"},
        {[](Letters& list) { list.SetItem('x', 2), list.SetItem('y', 4); }, "axc", "axc"},
        {[](Letters& list) { list.AddItem('a'), list.DeleteItem('a', Disposal::kKeep); }, "bca", "bca"},
        {[](Letters& list) { list.DeleteItem('?', Disposal::kDispose); }, "abc", "abc"},
        {[](Letters& list) { list.SetUniqueItems(true), list.PrependItem('c'); }, "abc", "abc"},
        {[](Letters& list) { list.SetUniqueItems(true), list.InsertAfter('b', 'a'); }, "abc", "abbc"},
        {[](Letters& list) { list.AddItem(list.GetNextItem('?')); }, "abca", "abc_"},
        {[](Letters& list) { list.AddItem(list.GetPreviousItem('a')); }, "abc_", "abc_"},
    };
    for (const auto& [edit, expected_array, expected_chain] : cases) {
        SCOPED_TRACE(expected_array);
        auto array = Make<VArrayListOf<char>>("abc");
        auto chain = Make<VChainListOf<char>>("abc");
        edit(array);
        edit(chain);
        EXPECT_EQ(Contents(array), expected_array);
        EXPECT_EQ(Contents(chain), expected_chain);
    }
}

/// Each move is ">" next, "<" previous, "." current, "^" first, "$" last; a digit places, a letter seeks.
std::string Walk(const Letters& list, std::string_view moves) {
    const auto iterator = list.NewIterator();
    std::string seen;
    for (const char move : moves) {
        if (move == '>') seen += Show(iterator->Next());
        if (move == '<') seen += Show(iterator->Previous());
        if (move == '.') seen += Show(iterator->Current());
        if (move == '^') seen += Show(iterator->First());
        if (move == '$') seen += Show(iterator->Last());
        if (std::isdigit(move)) iterator->SetPosition(move - '0');
        if (std::isalpha(move)) iterator->Seek(move);
    }
    return seen + std::to_string(iterator->GetPosition());
}

TEST(List, IteratorsOfArrayAndChain) {
    const struct {
        const char *letters, *moves, *array, *chain;
    } cases[] = {
        {"abc", "", "-1", "-1"},
        {"abc", ">>>>>", "abc_a1", "abc__0"},
        {"abc", "<<<<<", "cba__0", "cba__0"},
        {"abc", ".$.<^", "accba1", "accba1"},
        {"abcde", "4><", "ed4", "ed4"},
        {"abc", "0>", "a1", "_0"},
        {"abc", "4.", "_0", "_0"},
        {"abcb", "b>", "c3", "c3"},
        {"abc", "z.", "_0", "_0"},
        {"", ".><$", "____0", "____0"},
    };
    for (const auto& [letters, moves, array, chain] : cases) {
        EXPECT_EQ(Walk(Make<VArrayListOf<char>>(letters), moves), array) << moves;
        EXPECT_EQ(Walk(Make<VChainListOf<char>>(letters), moves), chain) << moves;
    }
    // An iterator without a list must answer with the empty element too.
    EXPECT_EQ(VArrayIteratorOf<char>().Previous(), 0);
    EXPECT_EQ(VChainIteratorOf<char>().Previous(), 0);
}

TEST(List, GrowingAfterADeletionAddsEmptyElements) {
    auto list = Make<VArrayListOf<char>>("abc");
    list.DeleteItems(3, Disposal::kKeep);
    // The two new places must be empty; the deleted c must not show up again.
    list.SetCount(4, Disposal::kKeep);
    EXPECT_EQ(Contents(list), "ab__");
}

TEST(List, DisposesOnlyWhenToldAndInItsOwnOrder) {
    std::string deaths;
    VArrayListPtrOf<VObject*> array;
    for (const char name : std::string("abcdefg")) array.AddItem(new Mortal(name, deaths));
    { const VArrayListPtrOf<VObject*> copy = array; }
    // Positions 6 to 8 reach past the seven elements, so the whole call is refused, not shortened.
    // The next range is refused as well, though its end is too large for 32 bits.
    array.DeleteRange(6, 3, Disposal::kDispose);
    array.DeleteRange(2, INT32_MAX, Disposal::kDispose);
    EXPECT_EQ(deaths, "");
    // The array deletes from the back: d, c, b leave a, e, f, g, and cutting to two then deletes g
    // and f.
    array.DeleteRange(2, 3, Disposal::kDispose);
    array.SetCount(2, Disposal::kDispose);
    EXPECT_EQ(deaths, "dcbgf");

    VChainListPtrOf<VObject*> chain;
    for (VObject* object : array) chain.AddItem(object);
    // The chain now holds the same two objects, so the array must let go of them without deleting.
    // The chain deletes from the front, a before e.
    array.DeleteAll(Disposal::kKeep);
    chain.DeleteAll(Disposal::kDispose);
    EXPECT_EQ(deaths, "dcbgfae");
}

// The destructor calls back into the list that is deleting the object. A count of 2 afterwards
// shows that one death took out one element, not two.
TEST(List, ADyingElementMayRemoveItself) {
    struct Member : VObject {
        VListOf<VObject*>* list;
        ~Member() override { list->DeleteItem(this, Disposal::kKeep); }
    };
    VArrayListPtrOf<VObject*> array;
    VChainListPtrOf<VObject*> chain;
    for (auto* list : std::initializer_list<VListOf<VObject*>*>{&array, &chain}) {
        for (int i = 0; i < 3; ++i) {
            auto* member = new Member;
            member->list = list;
            list->AddItem(member);
        }
        list->DeleteItems(2, Disposal::kDispose);
        EXPECT_EQ(list->GetCount(), 2);
        // Must happen while the list still exists, because each destructor uses it.
        list->DeleteAll(Disposal::kDispose);
    }
}

int32_t CompareIgnoringCase(char a, char b) {
    return CompareOrdered(std::tolower(a), std::tolower(b));
}

// The letters compare equal whatever their case, so the case shows whether equal ones kept their
// order: A came before a, and B before b.
TEST(List, SortsKeepEqualElementsInOrder) {
    auto array = Make<VArrayListOf<char>>("cBAba");
    auto chain = Make<VChainListOf<char>>("cBAba");
    array.Sort(CompareIgnoringCase);
    chain.Sort(CompareIgnoringCase);
    EXPECT_EQ(Contents(array), "AaBbc");
    EXPECT_EQ(Contents(chain), "AaBbc");
}

/// A list in the order of the letters, whatever their case; the key is a letter's number from 0.
struct SortedLetters : VSortedListOf<char> {
    int32_t CompareItems(const char& held, const char& other) const override {
        return CompareIgnoringCase(held, other);
    }
    // Must order elements as CompareItems does, or the key search would look in the wrong half.
    // Key 5 means f.
    int32_t CompareKey(const char& held, const int32_t& key) const override {
        return CompareIgnoringCase(held, static_cast<char>('a' + key));
    }
};

// The requested neighbours and positions are ignored. Even SetItem at 1 replaces nothing: d is
// added between c and e.
TEST(SortedList, EveryInsertionGoesToItsPlace) {
    auto list = Make<SortedLetters>("ce");
    list.AppendItem('a');
    list.PrependItem('g');
    list.InsertAfter('b', 'g');
    list.InsertBefore('f', 'a');
    list.SetItem('d', 1);
    EXPECT_EQ(Contents(list), "abcdefg");
    EXPECT_EQ(list.FindKey(5), 6);
    EXPECT_EQ(list.FindKey(7), 0);

    list.SetUniqueItems(true);
    // D equals the d already held, so the result is the position of that one and the list stays as
    // it is.
    EXPECT_EQ(list.AddItem('D'), 4);
    EXPECT_EQ(Contents(list), "abcdefg");
}

TEST(SortedList, AnEqualElementGoesBeforeTheOneThatTheSearchMeets) {
    auto list = Make<SortedLetters>("eeeee");
    list.AddItem('E');
    // Among five equal elements the search meets the third first, and E goes in before it. Among
    // the six that follow, it meets the third again, now E.
    EXPECT_EQ(Contents(list), "eeEeee");
    EXPECT_EQ(list.GetMatchingItem('e'), 'E');
}

TEST(StackAndQueue, HandOutInTheirOrderAndDeleteWhatIsLeft) {
    std::string deaths;
    {
        VObjectStack stack;
        VQueue queue;
        for (const char name : {'a', 'b'}) stack.Push(std::make_unique<Mortal>(name, deaths));
        for (const char name : {'x', 'y', 'z'}) queue.Put(std::make_unique<Mortal>(name, deaths));
        // The result is discarded, so b dies at once, and x likewise below. At the end of the
        // block the queue goes first, being declared last, with y and z, then the stack with a.
        stack.Pop();
        queue.Get();
    }
    EXPECT_EQ(deaths, "bxyza");
    EXPECT_EQ(VRealStack().Pop(), 0.0);
    EXPECT_EQ(VQueue().Get(), nullptr);
}

}  // namespace
}  // namespace oldpack
