#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <optional>
#include <vector>

#include "core/object.h"
#include "views/grid/cell_position.h"

namespace oldpack {

/// The untyped workings of `VLineMap`.
class VLineMapBase {
public:
    VLineMapBase() = default;
    VLineMapBase(const VLineMapBase&) = delete;
    VLineMapBase& operator=(const VLineMapBase&) = delete;

    [[nodiscard]] size_t GetCount() const { return count_; }
    [[nodiscard]] bool IsEmpty() const { return count_ == 0; }

    /// Moves the items from `before` on up by `count`. None may be pushed past `kEndOfSheet`.
    void InsertLines(int32_t before, int32_t count);
    /// Deletes the items of `count` lines from `first` on and moves the following ones down.
    void DeleteLines(int32_t first, int32_t count);

protected:
    struct Found {
        int32_t line = 0;
        VObject* item = nullptr;
    };

    [[nodiscard]] VObject* GetItem(int32_t line) const {
        if (IsEmpty()) return nullptr;
        if (line != recent_.line) recent_ = {line, LookUp(line)};
        return recent_.item;
    }
    template <typename Visitor>
    void VisitItems(int32_t first, int32_t last, Visitor visit) const {
        if (IsEmpty()) return;
        for (auto [block, entry] = Locate(first); block < blocks_.size(); ++block, entry = 0) {
            for (const Block& run = blocks_[block]; entry < run.items.size(); ++entry) {
                const auto line = static_cast<int32_t>(run.LineOf(entry));
                if (line > last || !visit(line, *run.items[entry])) return;
            }
        }
    }
    [[nodiscard]] Found FindAtOrAfter(int64_t line) const;
    [[nodiscard]] Found FindBefore(int64_t line) const;
    std::unique_ptr<VObject> Exchange(int32_t line, std::unique_ptr<VObject> item);

private:
    using Items = std::vector<std::unique_ptr<VObject>>;

    /// A run of items in line order, never empty. Moving a block moves all its items.
    struct Block {
        int64_t first;
        Items items;
        /// How far below the first line each item is. None as long as no line is missing between them.
        std::vector<uint32_t> offsets;

        [[nodiscard]] int64_t LineOf(size_t entry) const {
            return first + static_cast<int64_t>(offsets.empty() ? entry : offsets[entry]);
        }
        void Insert(size_t entry, int64_t line, std::unique_ptr<VObject> item);
        /// Has to come before `Erase`, and before its items are taken: this may run out of memory, that may
        /// not.
        void PrepareErase(size_t begin, size_t end);
        void Erase(size_t begin, size_t end);
        /// Moves the items from `entry` on into a block of their own.
        [[nodiscard]] Block SplitOff(size_t entry);
        void Shift(size_t entry, int64_t distance);
        void MakeOffsets();
        void StartAt(int64_t line);
    };
    /// Where a line is or would go. `entry` may be one past the block's last.
    struct Place {
        size_t block;
        size_t entry;
    };

    [[nodiscard]] VObject* LookUp(int32_t line) const;
    [[nodiscard]] std::optional<size_t> FindInRecentBlock(int64_t line) const;
    [[nodiscard]] Place Locate(int64_t line) const;
    [[nodiscard]] Place Search(int64_t line) const;
    [[nodiscard]] bool Holds(Place place, int64_t line) const;
    [[nodiscard]] Found At(Place place) const;
    void Add(Place place, int32_t line, std::unique_ptr<VObject> item);
    void AddBlock(int32_t line, std::unique_ptr<VObject> item);
    void Shift(int64_t from, int64_t distance);

    std::vector<Block> blocks_;
    size_t count_ = 0;
    mutable size_t recent_block_ = 0;  ///< Makes a walk cost a constant for each item.
    /// What is at the line that was asked for last: to change a cell is to look it up many times.
    mutable Found recent_;
};

/// Objects that it owns, keyed by column or row number and kept in that order.
///
/// An item takes 8 bytes, or 12 near missing lines, however many those are. Finding one costs a logarithm at
/// most, and inserting or deleting lines moves whole blocks of items at a time.
template <typename T>
class VLineMap : public VLineMapBase {
public:
    /// A line with its item; the item is null when a search found nothing.
    struct Item {
        int32_t line = 0;
        T* item = nullptr;
    };

    /// Each step looks for the next line afresh, so the map may change during a walk.
    class Iterator {
    public:
        Iterator(const VLineMap& map, int32_t first, int32_t last)
            : map_(&map), current_(Typed(map.FindAtOrAfter(first))), last_(last) {}
        Item operator*() const { return current_; }
        void operator++() { current_ = current_.line < last_ ? map_->FindNext(current_.line) : Item(); }
        bool operator==(std::default_sentinel_t) const { return !current_.item || current_.line > last_; }

        Iterator begin() const { return *this; }
        std::default_sentinel_t end() const { return {}; }

    private:
        const VLineMap* map_;
        Item current_;
        int32_t last_;
    };

    [[nodiscard]] T* Get(int32_t line) const { return static_cast<T*>(GetItem(line)); }
    /// Stores an item, or none, and hands back the one that was there.
    std::unique_ptr<T> Put(int32_t line, std::unique_ptr<T> item) {
        return std::unique_ptr<T>(static_cast<T*>(Exchange(line, std::move(item)).release()));
    }
    std::unique_ptr<T> Take(int32_t line) { return Put(line, nullptr); }

    /// The nearest item after, or before, a line.
    [[nodiscard]] Item FindNext(int32_t line) const { return Typed(FindAtOrAfter(int64_t{line} + 1)); }
    [[nodiscard]] Item FindPrevious(int32_t line) const { return Typed(FindBefore(line)); }
    [[nodiscard]] Item GetFirst() const { return *begin(); }
    [[nodiscard]] Item GetLast() const { return Typed(FindBefore(int64_t{kEndOfSheet} + 1)); }

    /// `for (auto [row, cell] : cells.Between(top, bottom))`; both ends are included.
    [[nodiscard]] Iterator Between(int32_t first, int32_t last) const { return {*this, first, last}; }
    [[nodiscard]] Iterator begin() const { return Between(INT32_MIN, kEndOfSheet); }
    [[nodiscard]] std::default_sentinel_t end() const { return {}; }
    /// Faster than `Between`, for a `visit(line, item)` that leaves the map alone. It answers whether to go
    /// on.
    template <typename Visitor>
    void VisitBetween(int32_t first, int32_t last, Visitor visit) const {
        VisitItems(first, last,
                   [&](int32_t line, VObject& item) { return visit(line, static_cast<T&>(item)); });
    }

private:
    static Item Typed(Found found) { return {found.line, static_cast<T*>(found.item)}; }
};

}  // namespace oldpack
