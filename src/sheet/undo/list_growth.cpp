#include "sheet/undo/list_growth.h"

#include <algorithm>
#include <ranges>

namespace {

/// Where these rows were when the list was `growth` rows shorter. `end` is the first row below it now.
std::optional<tsRange> InFormerRows(tsRange range, int32_t end, int32_t growth) {
    if (range.top <= 1 && range.bottom == kEndOfSheet) return range;
    const int32_t former_end = end - growth;
    const int32_t untouched_end = std::min(end, former_end);
    if (range.top >= untouched_end) range.top = std::max(MovedBound(range.top, -growth), former_end);
    if (range.bottom >= end) {
        range.bottom = MovedBound(range.bottom, -growth);
    } else {
        range.bottom = std::min(range.bottom, former_end - 1);
    }
    return range.top <= range.bottom ? std::optional(range) : std::nullopt;
}

}  // namespace

std::optional<tsRange> tsListPlaces::GoBack(const tsListGrowth& growth, const tsRange& rows) {
    std::optional<tsRange> found = rows;
    // The newest list first: it may have begun among the rows that an older one has left.
    for (const auto& [number, gained] : std::views::reverse(growth.GetAll())) {
        const auto grown = std::ranges::find(lists_, number, &tsListRows::number);
        if (grown == lists_.end()) continue;
        const int32_t end = grown->rows.first + grown->rows.count;
        if (found) found = InFormerRows(*found, end, gained);
        for (auto above = lists_.begin(); above != grown; ++above) {
            if (above->rows.Last() >= grown->rows.first) above->rows.count -= gained;
        }
        for (auto below = grown + 1; below != lists_.end(); ++below) {
            if (below->rows.first >= end) below->rows.first -= gained;
        }
        grown->rows.count -= gained;
    }
    return found;
}
