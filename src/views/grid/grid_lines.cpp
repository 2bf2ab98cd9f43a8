/*
 * Answers how large lines are and where they lie from two records that must agree: the stored
 * lines, which hold what was set for single lines, and `sizes_`, which turns sizes into positions
 * and back. A question about one line's size reads the stored line and falls back on the default.
 * A question about positions goes to `sizes_`, and its answer is then held to the lines laid out
 * or to the largest position. A change of size or visibility writes the stored line, copies it
 * into `sizes_`, and drops the line if only defaults are left.
 */
#include "views/grid/grid_lines.h"

#include <algorithm>

namespace oldpack {
namespace {

/// Sizes and limits are kept in 16 bits, where all ones means that none is set.
int32_t StoredSize(int32_t size) {
    const auto stored = static_cast<uint16_t>(size);
    return stored == UINT16_MAX ? kDefaultSize : stored;
}

}  // namespace

int32_t VGridLines::GetSize(int32_t line, Zoom zoom) const {
    if (line < 0 || (line > shown_count_ && !keep_size_beyond_last_)) return 0;
    const VCellLine* stored = line > 0 ? GetStoredLine(line) : nullptr;
    if (stored && !stored->shown_) return 0;
    // A line can be stored for its limits alone; its `size_` is then unset and the default
    // applies.
    return stored && stored->size_ != kDefaultSize ? Zoomed(stored->size_, zoom)
                                                   : sizes_.GetDefaultSize(zoom);
}

int32_t VGridLines::GetStart(int32_t line, Zoom zoom) const {
    return line < 0 || line > shown_count_ ? 0 : ClampedSizeUpTo(line - 1, zoom);
}

VSizeLimits VGridLines::GetSizeLimits(int32_t line, Zoom zoom) const {
    const VCellLine* stored = line > 0 ? GetStoredLine(line) : nullptr;
    VSizeLimits limits = stored ? stored->limits_ : limits_;
    if (zoom == Zoom::kUnzoomed) return limits;
    // Scaling `kNoLimit` would turn the mark for no limit into an ordinary size.
    if (limits.minimum != kNoLimit) limits.minimum = Zoomed(limits.minimum, zoom);
    if (limits.maximum != kNoLimit) limits.maximum = std::min(Zoomed(limits.maximum, zoom), kLargestLineSize);
    return limits;
}

int32_t VGridLines::LineAt(int32_t position, Zoom zoom) const {
    const int64_t line = count_ > 0 ? sizes_.LineAt(position, zoom) : 0;
    return line <= shown_count_ ? static_cast<int32_t>(line) : 0;
}

int32_t VGridLines::LineAtClamped(int32_t position, Zoom zoom) const {
    if (const int32_t line = LineAt(position, zoom)) return line;
    return position < 1 ? 1 : shown_count_;
}

std::vector<VLineSpan> VGridLines::GetSpans(int32_t first, int32_t last) const {
    std::vector<VLineSpan> spans;
    if (first < 1) return spans;
    if (!keep_size_beyond_last_) last = std::min(last, shown_count_);
    int64_t start = sizes_.SizeUpTo(first - 1, Zoom::kZoomed);
    for (int64_t line = first; line != 0 && line <= last && start <= kLargestPosition;) {
        if (const int32_t size = GetSize(static_cast<int32_t>(line), Zoom::kZoomed); size > 0) {
            spans.push_back({static_cast<int32_t>(line++), static_cast<int32_t>(start), size});
            start += size;
        } else {
            // A hidden line takes no room, so the line at `start` is the next one that does: with
            // 4 to 900 hidden, the walk goes from 4 to 901.
            line = sizes_.LineAt(start, Zoom::kZoomed);
        }
    }
    return spans;
}

std::vector<VLineSpan> VGridLines::GetSpansAt(int32_t from, int32_t to) const {
    const auto line_at = [this](int32_t position) {
        return static_cast<int32_t>(std::min<int64_t>(sizes_.LineAt(position, Zoom::kZoomed), kEndOfSheet));
    };
    const int32_t last = line_at(to);
    return GetSpans(line_at(std::max(from, 0)), last != 0 ? last : shown_count_);
}

bool VGridLines::IsShown(int32_t line) const {
    if (line > shown_count_) return false;
    const VCellLine* stored = GetStoredLine(line);
    return !stored || stored->shown_;
}

ShownState VGridLines::AreShown(int32_t first, int32_t last) const {
    first = std::max(first, 1);
    last = std::max(first, last);
    // Lines past the shown count are taken as not shown: with 10 laid out and none hidden, 8 to 12
    // has 3 of 5 and is mixed.
    const int32_t shown = CountShown(first, last);
    if (shown == 0) return ShownState::kNone;
    return shown == last - first + 1 ? ShownState::kAll : ShownState::kMixed;
}

int32_t VGridLines::CountShown(int32_t first, int32_t last) const {
    last = std::min({last, count_, shown_count_});
    if (first < 1 || last < first) return 0;
    return last - first + 1 - (sizes_.CountHiddenUpTo(last) - sizes_.CountHiddenUpTo(first - 1));
}

int32_t VGridLines::SkipHidden(int32_t line, int32_t step) const {
    // Programs hide a line by giving it no size.
    if (line < 1 || line > shown_count_ || GetSize(line, Zoom::kUnzoomed) > 0) return line;
    // All hidden lines of a run begin where the one after them does.
    const int64_t start = sizes_.SizeUpTo(line, Zoom::kUnzoomed);
    const int64_t next = sizes_.LineAt(step > 0 ? start : start - 1, Zoom::kUnzoomed);
    if (step > 0 && (next == 0 || next > shown_count_)) return shown_count_ + 1;
    return static_cast<int32_t>(next);
}

void VGridLines::SetShownCount(int32_t count) {
    shown_count_ = std::clamp(count, 0, kEndOfSheet - 1);
}

bool VGridLines::SetSize(int32_t line, int32_t size) {
    if (line == 0) {
        sizes_.SetDefaultSize(static_cast<uint16_t>(size));
        return true;
    }
    size = StoredSize(size);
    const bool is_default = size == kDefaultSize || size == sizes_.GetDefaultSize(Zoom::kUnzoomed);
    // A line that is not stored has the default already, so none is made for it.
    if (line < 0 || (is_default && !GetStoredLine(line))) return false;
    MakeLine(line).size_ = size;
    LineChanged(line);
    return true;
}

void VGridLines::SetSizeLimits(int32_t line, VSizeLimits limits) {
    if (line < 0) return;
    (line == 0 ? limits_ : MakeLine(line).limits_) = {StoredSize(limits.minimum), StoredSize(limits.maximum)};
    PurgeLine(line);
}

void VGridLines::SetShown(int32_t line, bool shown) {
    if (line < 1) return;
    // Hiding leaves `size_` alone, so the line has its old size when shown again.
    MakeLine(line).shown_ = shown;
    LineChanged(line);
}

VCellLine& VGridLines::MakeLine(int32_t line) {
    if (VCellLine* stored = GetStoredLine(line)) return *stored;
    if (axis_ == Axis::kColumns) {
        stored_.Put(line, std::make_unique<VCellColumn>());
    } else {
        stored_.Put(line, std::make_unique<VCellRow>());
    }
    return *GetStoredLine(line);
}

std::unique_ptr<VCellLine> VGridLines::PutLine(int32_t line, std::unique_ptr<VCellLine> stored) {
    std::unique_ptr<VCellLine> old = stored_.Put(line, std::move(stored));
    if (line >= 1) UpdateSize(line);
    return old;
}

void VGridLines::PurgeLine(int32_t line) {
    if (const VCellLine* stored = GetStoredLine(line); stored && stored->IsDefault()) stored_.Take(line);
}

void VGridLines::InsertStored(int32_t before, int32_t count) {
    stored_.InsertLines(before, count);
    sizes_.Insert(before, count);
}

void VGridLines::DeleteStored(int32_t first, int32_t count) {
    sizes_.Delete(first, count);
    stored_.DeleteLines(first, count);
}

int32_t VGridLines::ClampedSizeUpTo(int32_t last, Zoom zoom) const {
    return static_cast<int32_t>(std::min<int64_t>(sizes_.SizeUpTo(last, zoom), kLargestPosition));
}

void VGridLines::LineChanged(int32_t line) {
    // The size is copied first and the purge comes last. It may delete the line, so a reference
    // from `MakeLine` must not be used afterwards.
    UpdateSize(line);
    PurgeLine(line);
}

void VGridLines::UpdateSize(int32_t line) {
    const VCellLine* stored = GetStoredLine(line);
    // Hiding is tested first, so a hidden line takes no room even when it has a size.
    if (stored && !stored->shown_) {
        sizes_.SetHidden(line);
    } else if (stored && stored->size_ != kDefaultSize) {
        sizes_.SetSize(line, stored->size_);
    } else {
        sizes_.Reset(line);
    }
}

}  // namespace oldpack
