#include "model/cells/cell_names.h"

#include <algorithm>

#include "model/cells/cell_move.h"
#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 2;
constexpr int32_t kShortestStoredName = 2 * sizeof(int32_t) + 1;

}  // namespace

std::optional<tsCellPosition> tsCellNameList::FindCellByName(const VStringView& name) const {
    const auto found = std::partition_point(names_.begin(), names_.end(), [&](const tsCellName& held) {
        return held.name.CompareText(name) < 0;
    });
    if (found == names_.end() || found->name.CompareText(name) != 0) return std::nullopt;
    return found->cell;
}

VText tsCellNameList::GetNameOfCell(tsCellPosition cell) const {
    const auto found =
        std::find_if(names_.begin(), names_.end(), [&](const tsCellName& held) { return held.cell == cell; });
    return found == names_.end() ? VText() : found->name;
}

void tsCellNameList::Add(tsCellName name) {
    const auto place = std::partition_point(names_.begin(), names_.end(), [&](const tsCellName& held) {
        return held.name.CompareTextNoWildcard(name.name) <= 0;
    });
    names_.insert(place, std::move(name));
}

void tsCellNameList::RemoveAt(int32_t position) {
    if (position >= 1 && position <= std::ssize(names_)) names_.erase(names_.begin() + (position - 1));
}

void tsCellNameList::RemoveNamesOfCell(tsCellPosition cell) {
    std::erase_if(names_, [&](const tsCellName& held) { return held.cell == cell; });
}

void tsCellNameList::InsertLines(const tsLineSpan& inserted) {
    for (tsCellName& held : names_) {
        int32_t& line = held.cell[inserted.axis];
        if (line >= inserted.first) line = MovedBound(line, inserted.count);
    }
}

void tsCellNameList::DeleteLines(const tsLineSpan& deleted) {
    std::erase_if(names_, [&](const tsCellName& held) {
        return held.cell[deleted.axis] >= deleted.first && held.cell[deleted.axis] <= deleted.Last();
    });
    for (tsCellName& held : names_) {
        int32_t& line = held.cell[deleted.axis];
        if (line > deleted.Last()) line -= deleted.count;
    }
}

void tsCellNameList::MoveNames(const tsRange& source, tsCellPosition destination, tsMoveKind kind,
                               tsCellPosition grid_end) {
    const tsRange strip = DeletedStrip(source, destination, kind);
    const tsRange grid{1, 1, grid_end.column, grid_end.row};
    const auto moved = [&](tsCellPosition cell) -> tsCellPosition {
        return {MovedBound(cell.column, destination.column - source.left),
                MovedBound(cell.row, destination.row - source.top)};
    };

    std::erase_if(names_, [&](const tsCellName& held) {
        return strip.Contains(held.cell) || (source.Contains(held.cell) && !grid.Contains(moved(held.cell)));
    });
    for (tsCellName& held : names_) {
        if (source.Contains(held.cell)) held.cell = moved(held.cell);
    }
}

void tsCellNameList::Read(VStream& stream) {
    DeleteAll();
    ReadVersion(stream, kVersion);
    for (int32_t left = ReadCount(stream, kShortestStoredName); left > 0; --left) {
        tsCellName stored{.cell = {stream.GetLong(), stream.GetLong()}};
        stored.name.LoadFromStream(stream);
        CheckStream(stream);
        Add(std::move(stored));
    }
}

void tsCellNameList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(static_cast<int32_t>(names_.size()));
    for (const tsCellName& held : names_) {
        stream.PutLong(held.cell.column);
        stream.PutLong(held.cell.row);
        held.name.SaveToStream(stream);
    }
}
