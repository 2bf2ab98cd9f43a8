/*
 * Keeps the names sorted in one map and, for searches by cell, a second index whose entries are
 * iterators into the first. The index is built on demand; adding or removing names keeps it in
 * step, while structure changes and block moves rewrite the cells in place and discard it. Reading
 * empties the list before it adds the stored names one by one.
 */
#include "model/cells/cell_names.h"

#include <algorithm>

#include "model/cells/cell_move.h"
#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 2;
// Two coordinates of 4 bytes each and at least one byte for the name, so 9 bytes.
constexpr int32_t kShortestStoredName = 2 * sizeof(int32_t) + 1;

}  // namespace

bool tsCellNameList::Order::operator()(const VText& a, const VText& b) const {
    return a.CompareTextNoWildcard(b) < 0;
}

bool tsCellNameList::Order::operator()(const VText& held, const VStringView& wanted) const {
    return held.CompareText(wanted) < 0;
}

tsCellNameList::Places& tsCellNameList::GetPlaces() const {
    if (!places_) {
        places_.emplace();
        // Iterators into a multimap stay valid while other entries come and go, so only an erased
        // name must leave the index too.
        for (auto held = names_.begin(); held != names_.end(); ++held) places_->emplace(held->second, held);
    }
    return *places_;
}

template <typename Function>
void tsCellNameList::FollowCells(Function follow) {
    revision_.Advance();
    // The index is keyed by cells that are about to change and holds iterators to names that may
    // be erased, so it can't be kept.
    places_.reset();
    for (auto held = names_.begin(); held != names_.end();) {
        const std::optional<tsCellPosition> cell = follow(held->second);
        if (cell) held->second = *cell;
        held = cell ? std::next(held) : names_.erase(held);
    }
}

std::vector<tsCellName> tsCellNameList::GetNames() const {
    std::vector<tsCellName> names;
    names.reserve(names_.size());
    for (const auto& [name, cell] : names_) names.push_back({cell, name});
    return names;
}

std::optional<tsCellPosition> tsCellNameList::FindCellByName(const VStringView& name) const {
    const auto found = names_.lower_bound(name);
    // The search yields the first name not below the wanted one, which may still be a different
    // name.
    if (found == names_.end() || found->first.CompareText(name) != 0) return std::nullopt;
    return found->second;
}

std::vector<VText> tsCellNameList::GetNamesOfCell(tsCellPosition cell) const {
    std::vector<VText> names;
    for (auto [place, end] = GetPlaces().equal_range(cell); place != end; ++place)
        names.push_back(place->second->first);
    // A name added once the index exists comes last among those of its cell, so index order is not
    // always alphabetical.
    std::stable_sort(names.begin(), names.end(), Order());
    return names;
}

std::vector<tsCellName> tsCellNameList::GetNamesIn(const VCellRangeList& ranges) const {
    std::vector<tsCellName> names;
    for (auto range = ranges.begin(); range != ranges.end(); ++range) {
        if (range->IsEmpty()) continue;
        const auto end = GetPlaces().upper_bound(range->BottomRight());
        for (auto place = GetPlaces().lower_bound(range->TopLeft()); place != end; ++place) {
            const tsCellPosition cell = place->first;
            const auto has_it = [&](const tsRange& other) { return other.Contains(cell); };
            // Cells between the corners in sort order can lie beside the range, and a cell in an
            // earlier range was reported there.
            if (has_it(*range) && std::none_of(ranges.begin(), range, has_it))
                names.push_back({cell, place->second->first});
        }
    }
    return names;
}

VText tsCellNameList::GetNameOfCell(tsCellPosition cell) const {
    const std::vector<VText> names = GetNamesOfCell(cell);
    return names.empty() ? VText() : names.front();
}

void tsCellNameList::Add(tsCellName name) {
    revision_.Advance();
    const auto held = names_.emplace(std::move(name.name), name.cell);
    if (places_) places_->emplace(name.cell, held);
}

void tsCellNameList::RemoveNamesOfCell(tsCellPosition cell) {
    revision_.Advance();
    Places& places = GetPlaces();
    // The body runs before the step, so the iterator to the name is read before its index entry
    // goes.
    for (auto [place, end] = places.equal_range(cell); place != end; place = places.erase(place))
        names_.erase(place->second);
}

void tsCellNameList::FollowLines(const tsSheetChange& change) {
    FollowCells([&](tsCellPosition cell) { return PositionAfter(cell, change); });
}

void tsCellNameList::MoveNames(const tsBlockMove& move, tsCellPosition grid_end) {
    const tsRange grid{1, 1, grid_end.column, grid_end.row};
    FollowCells([&](tsCellPosition cell) -> std::optional<tsCellPosition> {
        if (move.Spares(cell)) return cell;
        // Tested before the source, so a cell in both areas loses its names unless it is spared.
        // With a last column of 10, a move by 3 would take a name from column 8 to 11, and it is
        // dropped.
        if (move.overwritten.Contains(cell)) return std::nullopt;
        if (!move.source.Contains(cell)) return cell;
        const tsCellPosition moved = MovedCell(cell, move.Distance());
        return grid.Contains(moved) ? std::optional(moved) : std::nullopt;
    });
}

void tsCellNameList::Read(VStream& stream) {
    DeleteAll();
    ReadVersion(stream, kVersion);
    for (int32_t left = ReadCount(stream, kShortestStoredName); left > 0; --left) {
        // Braces evaluate from left to right, so the column is read before the row, as it was
        // written.
        tsCellName stored{.cell = {stream.GetLong(), stream.GetLong()}};
        stored.name.LoadFromStream(stream);
        CheckStream(stream);
        Add(std::move(stored));
    }
}

void tsCellNameList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(static_cast<int32_t>(names_.size()));
    for (const auto& [name, cell] : names_) {
        stream.PutLong(cell.column);
        stream.PutLong(cell.row);
        name.SaveToStream(stream);
    }
}
