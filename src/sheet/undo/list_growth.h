#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "model/cells/range.h"

/// How many rows the linked lists of a sheet have gained, each at its end. Lists go by their numbers.
class tsListGrowth {
public:
    tsListGrowth() = default;
    tsListGrowth(uint32_t list, int32_t rows) { Add(list, rows); }

    [[nodiscard]] bool IsEmpty() const { return rows_.empty(); }
    [[nodiscard]] int32_t Of(uint32_t list) const {
        const auto found = rows_.find(list);
        return found == rows_.end() ? 0 : found->second;
    }
    [[nodiscard]] const std::map<uint32_t, int32_t>& GetAll() const { return rows_; }

    tsListGrowth& operator+=(const tsListGrowth& other) {
        for (const auto& [list, rows] : other.rows_) Add(list, rows);
        return *this;
    }
    tsListGrowth& operator-=(const tsListGrowth& other) {
        for (const auto& [list, rows] : other.rows_) Add(list, -rows);
        return *this;
    }
    tsListGrowth operator-() const { return tsListGrowth() -= *this; }

private:
    void Add(uint32_t list, int32_t rows) {
        if ((rows_[list] += rows) == 0) rows_.erase(list);
    }

    std::map<uint32_t, int32_t> rows_;  ///< None is 0.
};

/// The rows of a linked list, or those that it has left to the sheet.
struct tsListRows {
    uint32_t number = 0;
    tsLineSpan rows{Axis::kRows, 1, 0};
};

/// Where the lists of a sheet are at some time in its history.
class tsListPlaces {
public:
    explicit tsListPlaces(std::vector<tsListRows> lists) : lists_(std::move(lists)) {}

    [[nodiscard]] const std::vector<tsListRows>& GetAll() const { return lists_; }
    /// Goes back to before the lists have grown so, and answers where these rows were then: nothing for some
    /// that a list has gained since.
    std::optional<tsRange> GoBack(const tsListGrowth& growth, const tsRange& rows = tsRange::WholeSheet());

private:
    std::vector<tsListRows> lists_;
};
