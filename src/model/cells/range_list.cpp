/*
 * Keeps a list of ranges in step with inserted and deleted lines, and carries ranges over a time
 * in which a linked list has no rows. For that, LeaveLinkedRows marks the entries before the rows
 * go, DeleteLines spares marked ones that still have columns, and TakeInLinkedRows or
 * ForgetLinkedRows settles the marks. Waiting entries are not written to a stream.
 */
#include "model/cells/range_list.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
}

std::vector<tsRange> tsRangeList::GetRanges() const {
    std::vector<tsRange> ranges;
    for (const Entry& entry : entries_) {
        if (!entry.IsWaiting()) ranges.push_back(entry.range);
    }
    return ranges;
}

void tsRangeList::InsertLines(const tsLineSpan& inserted) {
    for (Entry& entry : entries_) InsertInRange(entry.range, inserted);
}

void tsRangeList::DeleteLines(const tsLineSpan& deleted) {
    for (Entry& entry : entries_) DeleteFromRange(entry.range, deleted);
    std::erase_if(entries_, [](const Entry& entry) {
        const bool has_columns = entry.range.left > 0;
        return entry.range.IsEmpty() && !(entry.IsWaiting() && has_columns);
    });
}

void tsRangeList::LeaveLinkedRows(const tsLineSpan& rows) {
    // One shared row is enough: with rows 5 to 7, a range over 3 to 5 is marked true, one over 8
    // to 9 false.
    for (auto& [range, takes_in_rows] : entries_)
        takes_in_rows = range.top <= rows.Last() && rows.first <= range.bottom;
}

void tsRangeList::TakeInLinkedRows(const tsLineSpan& rows) {
    for (auto& [range, takes_in_rows] : entries_) {
        const std::optional<bool> takes_in = std::exchange(takes_in_rows, std::nullopt);
        if (takes_in == true) {
            // A top of 0 stands for no rows, and std::min would keep it.
            range.top = range.top == 0 ? rows.first : std::min(range.top, rows.first);
            range.bottom = std::max(range.bottom, rows.Last());
        } else if (takes_in == false && range.top <= rows.first && rows.first <= range.bottom) {
            // It has only grown, as a range does when lines are inserted at its first one.
            range.top = rows.Last() + 1;
        }
    }
}

void tsRangeList::ForgetLinkedRows() {
    // Must come before the reset, since IsWaiting needs the mark.
    std::erase_if(entries_, std::mem_fn(&Entry::IsWaiting));
    for (Entry& entry : entries_) entry.takes_in_rows.reset();
}

void tsRangeList::Read(VStream& stream) {
    ReadVersion(stream, kVersion);
    for (int32_t left = ReadCount(stream, kStoredRangeSize); left > 0; --left) {
        const tsRange range = ReadRange(stream);
        CheckStream(stream);
        Add(range);
    }
}

void tsRangeList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    const std::vector<tsRange> ranges = GetRanges();
    stream.PutLong(static_cast<int32_t>(ranges.size()));
    for (const tsRange& range : ranges) WriteRange(range, stream);
}
