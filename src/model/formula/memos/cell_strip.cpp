#include "model/formula/memos/cell_strip.h"

#include <algorithm>
#include <cmath>

#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {

constexpr size_t kMostMagnitudes = 32;
constexpr size_t kMostRunningTotals = 8;

/// False for a cell that has to be read by itself. So has a NaN: it has no order, and extremes depend on
/// where it stands.
bool AddCell(tsTessera& sheet, const sheet_access::StoredCell& stored, int32_t index, tsCellBlock& block) {
    const auto& [position, cell] = stored;
    if (const std::optional<double> number = cell->PeekNumber()) {
        if (!std::isnan(*number)) block.AddNumber(index, *number);
        return !std::isnan(*number);
    }
    if (!IsSettled(*cell)) return false;
    if (cell->IsEmpty()) return true;
    if (cell->GetValueKind(sheet, position) == ValueKind::kString) {
        block.AddText(index);
        return true;
    }
    const tsOperand value = tsOperand::Adopt(cell->GetValueCopy(sheet, position));
    if (value.IsNothing()) {
        block.AddText(index);
    } else if (value.Is(tsOperand::Kind::kReal)) {
        block.AddNumber(index, value.AsReal());
    } else {
        block.AddOther(index, value);
    }
    return true;
}

}  // namespace

// ---- What is read ----

class tsCellStrip::Summer {
public:
    Summer(tsTotal& total, tsRunningTotal* running) : total_(total), running_(running) {}

    /// Takes as many of these blocks as it can at one go, and answers how many.
    int32_t TakeBlocks(Group& group, int32_t first, int32_t end) {
        int32_t length = tsBlockRuns<tsTally>::LongestFrom(first, end);
        while (length > 0 && !AddRun(group, first, length)) length /= 2;
        return length;
    }
    bool TakeCells(const tsCellBlock& block, int32_t first, int32_t end) {
        if (!block.CountIn(first, end).AddOthersTo(total_)) return false;
        total_.AddNumbers(block.NumbersIn(first, end));
        return true;
    }
    void EndBlock(Place end) {
        if (running_) running_->Note({end, total_});
    }

private:
    bool AddRun(Group& group, int32_t first, int32_t length) {
        const tsTally& tally = group.Tally(first, length);
        tsTotal longer = total_;
        if (tally.numbers > 0) {
            const double magnitude = tsSumSteps::MagnitudeOf(total_.numbers);
            // The steps are good for one magnitude. This tells sooner than they do that the sum leaves it.
            const double end = std::abs(total_.numbers + tally.sum);
            if (!(end > magnitude && end < 2 * magnitude) ||
                !group.StepsFrom(magnitude, first, length).AddTo(longer.numbers))
                return false;
            longer.highest = std::max(longer.highest, magnitude);
            longer.count += tally.numbers;
        }
        if (!tally.AddOthersTo(longer)) return false;
        total_ = longer;
        return true;
    }

    tsTotal& total_;
    tsRunningTotal* running_;
};

class tsCellStrip::Counter {
public:
    explicit Counter(tsTally& tally) : tally_(tally) {}

    int32_t TakeBlocks(Group& group, int32_t first, int32_t end) {
        const int32_t length = tsBlockRuns<tsTally>::LongestFrom(first, end);
        tally_.Add(group.Tally(first, length));
        return length;
    }
    bool TakeCells(const tsCellBlock& block, int32_t first, int32_t end) {
        tally_.Add(block.TallyOf(first, end));
        return true;
    }
    void EndBlock(Place /*end*/) {}

private:
    tsTally& tally_;
};

class tsCellStrip::Visitor {
public:
    explicit Visitor(const std::function<void(std::span<const double>)>& visit) : visit_(visit) {}

    int32_t TakeBlocks(Group&, int32_t /*first*/, int32_t /*end*/) { return 0; }
    bool TakeCells(const tsCellBlock& block, int32_t first, int32_t end) {
        visit_(block.NumbersIn(first, end));
        return true;
    }
    void EndBlock(Place /*end*/) {}

private:
    const std::function<void(std::span<const double>)>& visit_;
};

std::optional<tsCellPosition> tsCellStrip::Sum(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                               tsTotal& total) {
    const Place begin = PlaceOf(first);
    const Place end = PlaceOf(last) + 1;
    // Most columns are summed only once, and their numbers need not be learnt.
    const bool is_first_sum = running_totals_.empty();
    tsRunningTotal* running = FindRunningTotal(begin, total);
    Place next = begin;
    if (running) {
        const tsRunningTotal::Mark& farthest = running->FarthestBy(end);
        total = farthest.total;
        next = farthest.end;
    }
    // While a column is being filled, each formula finds one new cell.
    if (is_first_sum || (running && end - next <= tsCellBlock::kSize))
        next = AddNumbers(sheet, next, last, total);
    if (next < end) {
        Summer summer(total, running);
        next = Read(sheet, next, end, summer);
    }
    if (running) running->Note({next, total});
    return next == end ? last : LastRead(begin, next);
}

tsCellStrip::Place tsCellStrip::AddNumbers(tsTessera& sheet, Place first, tsCellPosition last,
                                           tsTotal& total) const {
    const Place top = last.row - (PlaceOf(last) - first);
    if (top < top_) return first;
    tsRange cells{last.column, static_cast<int32_t>(top), last.column, last.row};
    double room[tsCellBlock::kSize];
    while (!cells.IsEmpty()) {
        const auto [numbers, last_row] = sheet_access::PeekNumbers(sheet, cells, room);
        if (numbers == 0) break;
        total.AddNumbers(std::span(room, numbers));
        cells.top = last_row + 1;
        if (numbers < std::size(room)) break;
    }
    return PlaceOf(cells.TopLeft());
}

std::optional<tsCellPosition> tsCellStrip::Count(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                                 tsTally& tally) {
    Counter counter(tally);
    return LastRead(PlaceOf(first), Read(sheet, PlaceOf(first), PlaceOf(last) + 1, counter));
}

std::optional<tsCellPosition> tsCellStrip::Visit(tsTessera& sheet, tsCellPosition first, tsCellPosition last,
                                                 const std::function<void(std::span<const double>)>& visit) {
    Visitor visitor(visit);
    return LastRead(PlaceOf(first), Read(sheet, PlaceOf(first), PlaceOf(last) + 1, visitor));
}

template <typename Reader>
tsCellStrip::Place tsCellStrip::Read(tsTessera& sheet, Place first, Place end, Reader& reader) {
    auto group = groups_.end();
    while (first < end) {
        Place group_first = first / kGroupSize * kGroupSize;
        if (group != groups_.end()) ++group;
        if (group == groups_.end() || group->first != group_first) group = groups_.find(group_first);
        if (group == groups_.end()) {
            const std::optional<Place> stored = FindStored(sheet, first, end);
            if (!stored) return end;
            group_first = *stored / kGroupSize * kGroupSize;
            first = std::max(first, group_first);
            group = groups_.try_emplace(group_first).first;
        }
        const Place wanted = std::min(group_first + kGroupSize, end);
        first = ReadGroup(sheet, group->second, first, wanted, reader);
        if (first < wanted) return first;
    }
    return first;
}

template <typename Reader>
tsCellStrip::Place tsCellStrip::ReadGroup(tsTessera& sheet, Group& group, Place first, Place end,
                                          Reader& reader) {
    while (first < end) {
        const auto index = static_cast<int32_t>(first % kGroupSize / tsCellBlock::kSize);
        const auto begin = static_cast<int32_t>(first % tsCellBlock::kSize);
        if (begin == 0) {
            const int32_t known = ReadWholeBlocks(sheet, group, first, end);
            const int32_t taken = known > 0 ? reader.TakeBlocks(group, index, index + known) : 0;
            if (taken > 0) {
                first += taken * tsCellBlock::kSize;
                reader.EndBlock(first);
                continue;
            }
        }
        const Place block_first = first - begin;
        const Place wanted = std::min(block_first + tsCellBlock::kSize, end);
        if (const tsCellBlock* block = ReadBlock(sheet, group, block_first, wanted)) {
            const int32_t known = std::min(block->GetKnown(), static_cast<int32_t>(wanted - block_first));
            if (known <= begin || !reader.TakeCells(*block, begin, known)) return first;
            first = block_first + known;
            if (first < wanted) return first;
            if (known == tsCellBlock::kSize) reader.EndBlock(first);
        }
        first = wanted;
    }
    return first;
}

// ---- What is known ----

void tsCellStrip::Group::Forget(int32_t index, int32_t offset) {
    if (blocks_[index]) blocks_[index]->ForgetFrom(offset);
    known_blocks_.reset(index);
    tallies_.Forget(index);
    for (Steps& steps : steps_) steps.runs.Forget(index);
}

const tsTally& tsCellStrip::Group::Tally(int32_t first, int32_t length) {
    return tallies_.Find(first, length, [&](int32_t index) {
        return blocks_[index] ? blocks_[index]->TallyOf(0, tsCellBlock::kSize) : tsTally();
    });
}

const tsSumSteps& tsCellStrip::Group::StepsFrom(double magnitude, int32_t first, int32_t length) {
    auto known = std::ranges::find(steps_, magnitude, &Steps::magnitude);
    if (known == steps_.end()) {
        if (steps_.size() == kMostMagnitudes) steps_.clear();
        steps_.push_back({magnitude});
        known = steps_.end() - 1;
    }
    return known->runs.Find(first, length, [&](int32_t index) {
        tsSumSteps steps(magnitude);
        if (blocks_[index]) steps.Add(blocks_[index]->NumbersIn(0, tsCellBlock::kSize));
        return steps;
    });
}

void tsCellStrip::Forget(tsCellPosition cell) {
    if (cell.row < top_ || cell.row >= top_ + height_) return;
    const Place place = PlaceOf(cell);
    for (tsRunningTotal& running : running_totals_) running.Forget(place);
    if (const auto group = groups_.find(place / kGroupSize * kGroupSize); group != groups_.end())
        group->second.Forget(static_cast<int32_t>(place % kGroupSize / tsCellBlock::kSize),
                             static_cast<int32_t>(place % tsCellBlock::kSize));
}

std::optional<tsCellStrip::Place> tsCellStrip::FindStored(tsTessera& sheet, Place first, Place end) const {
    const tsCellPosition from = CellAt(first);
    const tsCellPosition last = CellAt(end - 1);
    const auto bottom = static_cast<int32_t>(top_ + height_ - 1);
    sheet_access::StoredCell found =
        sheet_access::FirstCellIn(sheet, {from.column, from.row, from.column, bottom});
    if (!found.cell && from.column < last.column)
        found = sheet_access::FirstCellIn(sheet, {from.column + 1, top_, last.column, bottom});
    if (!found.cell || PlaceOf(found.position) >= end) return std::nullopt;
    return PlaceOf(found.position);
}

int32_t tsCellStrip::ReadWholeBlocks(tsTessera& sheet, Group& group, Place first, Place end) const {
    const auto index = static_cast<int32_t>(first % kGroupSize / tsCellBlock::kSize);
    const auto count = static_cast<int32_t>((end - first) / tsCellBlock::kSize);
    if (group.IsKnown()) return count;
    int32_t known = 0;
    for (; known < count; ++known) {
        if (group.IsKnown(index + known)) continue;
        const Place block_first = first + known * tsCellBlock::kSize;
        ReadBlock(sheet, group, block_first, block_first + tsCellBlock::kSize);
        if (!group.IsKnown(index + known)) break;
    }
    return known;
}

tsCellBlock* tsCellStrip::ReadBlock(tsTessera& sheet, Group& group, Place first, Place end) const {
    const auto index = static_cast<int32_t>(first % kGroupSize / tsCellBlock::kSize);
    std::unique_ptr<tsCellBlock>& block = group.Block(index);
    if (group.IsKnown(index)) return block.get();

    if (!block) {
        const Place group_end = first - first % kGroupSize + kGroupSize;
        const Place stored = FindStored(sheet, first, group_end).value_or(group_end);
        const Place empty_blocks = (stored - first) / tsCellBlock::kSize;
        for (int32_t empty = index; empty < index + empty_blocks && !group.Block(empty); ++empty)
            group.SetKnown(empty);
        if (stored >= end) return nullptr;
        block = std::make_unique<tsCellBlock>();
    }
    ReadCells(sheet, *block, first, end);
    if (block->GetKnown() == tsCellBlock::kSize) group.SetKnown(index);
    return block.get();
}

void tsCellStrip::ReadCells(tsTessera& sheet, tsCellBlock& block, Place first, Place end) const {
    const tsCellPosition last = CellAt(end - 1);
    while (first + block.GetKnown() < end) {
        const auto [column, row] = CellAt(first + block.GetKnown());
        const int32_t bottom = column == last.column ? last.row : static_cast<int32_t>(top_ + height_ - 1);
        // Often only one cell is new.
        sheet_access::StoredCell room[tsCellBlock::kSize / 4];
        const auto cells = sheet_access::FirstCellsIn(sheet, {column, row, column, bottom}, room);
        for (const sheet_access::StoredCell& stored : cells) {
            const auto index = static_cast<int32_t>(PlaceOf(stored.position) - first);
            if (!AddCell(sheet, stored, index, block)) return block.SetKnown(index);
        }
        const int32_t last_row = cells.size() < std::size(room) ? bottom : cells.back().position.row;
        block.SetKnown(static_cast<int32_t>(PlaceOf({column, last_row}) + 1 - first));
    }
}

tsRunningTotal* tsCellStrip::FindRunningTotal(Place first, const tsTotal& total) {
    const auto found = std::ranges::find_if(running_totals_, [&](const tsRunningTotal& running) {
        const auto& [end, first_total] = running.GetStart();
        return end == first && first_total == total;
    });
    if (found == running_totals_.end()) {
        // Most begin anew only once, and need no marks.
        if (running_totals_.size() == kMostRunningTotals) running_totals_.erase(running_totals_.begin());
        running_totals_.emplace_back(tsRunningTotal::Mark{first, total});
        return nullptr;
    }
    std::rotate(found, found + 1, running_totals_.end());
    return &running_totals_.back();
}
