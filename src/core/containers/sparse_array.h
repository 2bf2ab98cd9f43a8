#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace oldpack {

class VObject;

/// An ordered map from positive indexes to objects that it does not own: the storage of VIndexedList.
///
/// Entries lie in blocks of bounded size, each holding its indexes relative to its first one. So memory
/// follows the number of entries; a lookup is a search among the blocks, skipped when it falls near the
/// previous one; and shifting the indexes touches one block's entries and one number in each later block.
class VSparseArray {
public:
    /// Index 0 and a null item stand for "none".
    struct Entry {
        int32_t index = 0;
        VObject* item = nullptr;
    };

    [[nodiscard]] int32_t Count() const { return count_; }

    [[nodiscard]] VObject* Find(int32_t index) const;
    [[nodiscard]] Entry AtOrAfter(int32_t index) const;
    [[nodiscard]] Entry AtOrBefore(int32_t index) const;

    /// Adds an entry or replaces its item, which must not be null.
    void Store(int32_t index, VObject* item);
    /// Removes the entries from `first` to `last`.
    void Erase(int32_t first, int32_t last);
    /// Adds `delta` to every index from `from` on. The entries must keep their order and stay in range.
    void Shift(int32_t from, int32_t delta);

private:
    struct Slot {
        int32_t offset;
        VObject* item;
    };

    /// Never empty; its first slot has offset 0.
    struct Block {
        int32_t first;
        std::vector<Slot> slots;

        [[nodiscard]] Entry EntryAt(size_t slot) const {
            return {first + slots[slot].offset, slots[slot].item};
        }
        /// How many of its entries lie below `index`.
        [[nodiscard]] size_t CountBelow(int64_t index) const;
        /// Makes the first offset 0 again.
        void Rebase();
    };

    /// The last block that starts at or before `index`, or else the first. There must be one.
    [[nodiscard]] size_t BlockFor(int32_t index) const;
    /// Makes two blocks of a full one.
    void Split(size_t number);

    std::vector<Block> blocks_;
    int32_t count_ = 0;
    mutable uint32_t recent_block_ = 0;
};

}  // namespace oldpack
