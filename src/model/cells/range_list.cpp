#include "model/cells/range_list.h"

#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
}

void tsRangeList::InsertLines(const tsLineSpan& inserted) {
    for (tsRange& range : ranges_) InsertInRange(range, inserted);
}

void tsRangeList::DeleteLines(const tsLineSpan& deleted) {
    for (tsRange& range : ranges_) DeleteFromRange(range, deleted);
    std::erase_if(ranges_, [](const tsRange& range) { return range.IsEmpty(); });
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
    stream.PutLong(static_cast<int32_t>(ranges_.size()));
    for (const tsRange& range : ranges_) WriteRange(range, stream);
}
