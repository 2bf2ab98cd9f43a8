/*
 * Saves the splits and frozen panes of a sheet to a stream and rebuilds them from it. The writers
 * work straight from the sheet, while reading has two stages: `Read` only fills the members, and
 * the later calls change a sheet. On loading, `StoredFreeze::Prepare` has to run before the splits
 * are applied and `StoredFreeze::Apply` after them, because the first sets the bar size and
 * restoring state under which panes are split, and the second freezes the panes that result. Panes
 * count from 1 along an axis, the vectors from 0.
 */
#include "documents/native/stored_panes.h"

#include <cmath>
#include <span>

#include "documents/native/native_format.h"
#include "model/stored_data.h"
#include "sheet/sheet_freezing.h"
#include "sheet/tessera.h"
#include "values/arrays/number_arrays.h"
#include "values/streams/stream.h"
#include "views/scrolling/axis_geometry.h"

namespace native_format {
namespace {

/// Writes an array of `value_at(1)` to `value_at(count)`.
template <typename Array, typename Function>
void WriteArray(VStream& stream, int32_t count, Function value_at) {
    Array array(count);
    for (int32_t index = 1; index <= count; ++index) array.FromLong(value_at(index), index);
    array.SaveToStream(stream);
}

// Callers must compare the length themselves: it comes from the array's own count in the stream,
// not from any count stored before it.
template <typename Array>
std::vector<int32_t> ReadArray(VStream& stream) {
    Array array;
    CheckData(!IsLoadFailure(array.LoadFromStream(stream)) && stream.Ok());
    std::vector<int32_t> values;
    for (int32_t index = 1; index <= array.GetCount(); ++index) values.push_back(array.GetLong(index));
    return values;
}

/// A frozen one is stored as it is laid out around its lines: readers tell from its place which lines are
/// frozen.
bool IsFrozenStrip(const tsTessera& sheet, Axis axis, int32_t pane) {
    return sheet.IsFrozen() && pane == 1 && sheet.GetPaneCount(axis) > 1;
}

/// Pane column by pane column.
std::vector<VSplittedPane*> PanesOf(const tsTessera& sheet) {
    // With two columns and two rows the order is (1,1), (1,2), (2,1), (2,2). `WriteFrozenPanes`
    // and `ScrollPanes` both rely on it, as a stored origin belongs to a pane only by its index.
    std::vector<VSplittedPane*> panes;
    for (int32_t column = 1; column <= sheet.GetPaneCount(Axis::kColumns); ++column) {
        for (int32_t row = 1; row <= sheet.GetPaneCount(Axis::kRows); ++row) {
            panes.push_back(sheet.FindPane({column, row}));
        }
    }
    return panes;
}

// Sets the size of every pane but the last, which is left with what remains.
void CreateSplits(tsTessera& sheet, Axis axis, std::span<const int32_t> sizes,
                  std::span<const int32_t> fixed) {
    const int32_t bar = sheet.GetSplitBarSize();
    // One bar fewer than panes, hence the negative start: sizes 100 and 200 with a bar of 4 need
    // 304. If only 152 are available, the scale is 0.5 and the first pane gets 50.
    int32_t total = -bar;
    for (const int32_t size : sizes) total += size + bar;
    int32_t available = sheet.GetPaneSize(axis, 1);
    // While frozen panes are being restored the sizes stay as stored, because `GetScale` later
    // compares the first pane's size with the room the header takes here.
    const bool shrinks = available < total && !sheet.IsRestoring();
    const double scale = shrinks ? static_cast<double>(available) / total : 1;
    const VSplitInsets insets = sheet.GetPaneInsets(axis, 1);

    for (int32_t index = 1; index < std::ssize(sizes); ++index) {
        int32_t size = static_cast<int32_t>(sizes[index - 1] * scale);
        // Not `std::clamp`, whose bounds must be in order: in a narrow sheet the upper one can
        // fall below `insets.start`, and then the upper one wins.
        if (shrinks) size = std::min(std::max(size, insets.start), available - insets.end);
        // Each split divides the last pane so far, so once one is refused the later ones have
        // nothing to build on.
        if (!sheet.CreateSplit(axis, index, size, {.fixed = fixed[index - 1] != 0})) return;
        available -= size + bar;
    }
}

}  // namespace

void WriteSplits(const tsTessera& sheet, Axis axis, VStream& stream) {
    const int32_t count = sheet.GetPaneCount(axis);
    // A single pane is written as 0, and no arrays follow. `StoredSplits::Read` stops at that 0.
    stream.PutLong(count > 1 ? count : 0);
    if (count <= 1) return;
    // A frozen first pane gets the size of its strip instead of its own. `WriteFrozenPanes` swaps
    // its origin in the same way, and the two values only make sense together.
    WriteArray<VArrayWord>(stream, count, [&](int32_t pane) {
        return IsFrozenStrip(sheet, axis, pane) ? GetFrozenStrip(sheet, axis).size
                                                : sheet.GetPaneSize(axis, pane);
    });
    WriteArray<VArrayBoolean>(stream, count, [&](int32_t pane) { return sheet.IsPaneFixed(axis, pane); });
    WriteArray<VArrayBoolean>(stream, count,
                              [&](int32_t pane) { return sheet.IsPaneScrollLocked(axis, pane); });
    WriteArray<VArrayBoolean>(stream, count, [&](int32_t pane) { return sheet.HasSplitArea(axis, pane); });
}

void StoredSplits::Read(VStream& stream, uint32_t block_end) {
    *this = {};
    const size_t count = stream.GetUnsignedLong();
    if (count == 0) return;
    sizes_ = ReadArray<VArrayWord>(stream);
    fixed_ = ReadArray<VArrayBoolean>(stream);
    CheckData(sizes_.size() == count && fixed_.size() == count);
    // The last two arrays are optional, and only the end of the block tells whether they are
    // there.
    if (stream.GetPosition() >= block_end) return;

    scroll_locked_ = ReadArray<VArrayBoolean>(stream);
    split_areas_ = ReadArray<VArrayBoolean>(stream);
    // A wrong length here is no error, unlike that of the sizes. Both lists are dropped together,
    // since `Apply` tests only the first before it indexes both.
    if (scroll_locked_.size() == count && split_areas_.size() == count) return;
    scroll_locked_.clear();
    split_areas_.clear();
}

void StoredSplits::Apply(tsTessera& sheet, Axis axis) const {
    if (sizes_.empty()) return;
    const auto count = std::min<int32_t>(std::ssize(sizes_), tsTessera::kMostPanesPerAxis);
    CreateSplits(sheet, axis, std::span(sizes_).first(count), fixed_);
    if (scroll_locked_.empty()) return;
    for (int32_t pane = 1; pane <= count; ++pane) {
        sheet.LockPaneScrolling(axis, pane, scroll_locked_[pane - 1]);
        // Where the other axis is split too, several panes share this number, and each has to get
        // the flag.
        for (VSplittedPane* part : sheet.GetPanesAt(axis, pane))
            part->SetSplitArea(axis, split_areas_[pane - 1], Relayout::kNo);
    }
}

void WriteFrozenPanes(const tsTessera& sheet, VStream& stream) {
    stream.PutByte(sheet.IsFrozen());
    if (!sheet.IsFrozen()) return;
    stream.PutByte(sheet.GetFreezeOption());
    for (const Axis axis : kRowsFirst) {
        stream.PutLong(sheet.Settings().frozen[axis].extent);
        stream.PutLong(sheet.Settings().frozen[axis].bound);
    }
    const std::vector<VSplittedPane*> panes = PanesOf(sheet);
    stream.PutLong(static_cast<int32_t>(panes.size()));
    // Unlike the extents and bounds, which go rows first, these arrays go in the order that
    // `StoredFreeze::Read` takes as lefts, then tops.
    for (const Axis axis : kBothAxes) {
        WriteArray<VArrayLong>(stream, static_cast<int32_t>(panes.size()), [&](int32_t number) {
            const VSplittedPane* pane = panes[number - 1];
            return IsFrozenStrip(sheet, axis, pane->GetIndex()[axis])
                       ? GetFrozenStrip(sheet, axis).origin
                       : Along(tsTessera::GetPartView(pane)->GetScrollOrigin(), axis);
        });
    }
}

void StoredFreeze::Read(VStream& stream) {
    *this = {};
    frozen_ = stream.GetByte() != 0;
    if (!frozen_) return;
    restricts_editing_ = stream.GetByte() != 0;
    for (const Axis axis : kRowsFirst) {
        extents_[axis] = stream.GetLong();
        bounds_[axis] = stream.GetLong();
    }
    stream.GetLong();  // The arrays have counts of their own.
    const std::vector<int32_t> lefts = ReadArray<VArrayLong>(stream);
    const std::vector<int32_t> tops = ReadArray<VArrayLong>(stream);
    // Lists of unequal length give only as many origins as the shorter one has. A negative
    // position becomes 0.
    for (size_t i = 0; i < std::min(lefts.size(), tops.size()); ++i) {
        origins_.push_back(
            {std::clamp(lefts[i], 0, kLargestPosition), std::clamp(tops[i], 0, kLargestPosition)});
    }
}

void StoredFreeze::Prepare(tsTessera& sheet) const {
    // Also clears the state when nothing is frozen. The bar size below must be set before the
    // splits are made, as `CreateSplits` counts with it.
    sheet.SetRestoring(frozen_);
    if (!frozen_) return;
    sheet.SetSplitBarSize(kFrozenBarSize);
    for (const Axis axis : kBothAxes) sheet.Settings().frozen[axis].bound = bounds_[axis];
}

void StoredFreeze::Apply(tsTessera& sheet) {
    sheet.SetRestoring(false);
    if (!frozen_) return;
    // Without a split there is nothing to freeze, and with more than four panes it is not done
    // either. The bar then gets back its usual size, which `Prepare` had changed.
    if (sheet.GetLastPane() == sheet.FindPane(kFirstPane) || sheet.HasMoreThanFourPanes()) {
        return sheet.SetSplitBarSize(kSplitBarSize);
    }
    // Fitting reads `origins_.front()`, so it needs at least one origin.
    if (!origins_.empty()) FitToScreen(sheet);
    // What the first pane shows decides which lines are frozen, and freezing scrolls the others.
    ScrollPanes(sheet);
    sheet.FreezePanes(restricts_editing_);
    ScrollPanes(sheet);
}

// Lines and headers are stored in twips, but splits and scroll positions in pixels. The first pane has held
// its header and the frozen lines.
double StoredFreeze::GetScale(const tsTessera& sheet) const {
    constexpr double kLeastChange = 0.1;  // From 168 to 192 dots per inch it is more, and no rounding is.
    constexpr double kMostScale = 8;
    for (const Axis axis : kBothAxes) {
        const double now = HeaderRoom(sheet, axis);
        if (sheet.GetPaneCount(axis) < 2 || now == 0) continue;
        // What the first pane had left for its header. A pane of 140 at origin 0 with an extent of
        // 100 leaves 40; if the header takes 50 now, the scale is 50 / 40 = 1.25. An axis with an
        // implausible result is passed over for the next.
        const double then =
            static_cast<double>(sheet.GetPaneSize(axis, 1)) + Along(origins_.front(), axis) - extents_[axis];
        const bool has_changed = std::abs(now - then) > kLeastChange * now;
        if (then > 0 && has_changed && now / then < kMostScale && then / now < kMostScale) return now / then;
    }
    return 1;
}

// Changes `origins_` in place, and `ScrollPanes` then uses the new values.
void StoredFreeze::FitToScreen(tsTessera& sheet) {
    const double scale = GetScale(sheet);
    if (scale == 1) return;
    for (const Axis axis : kBothAxes) {
        const VGridLines& lines = sheet.Lines(axis);
        // Scales a position and moves it to the nearer edge of the line it falls in, so that no
        // line is cut. At a scale of 1.25, position 100 becomes 125; in a line from 110 to 134
        // that gives 134. A tie goes to the end.
        const auto nearest_start = [&](int32_t position) {
            const auto scaled =
                static_cast<int32_t>(std::clamp<double>(position * scale, 0, kLargestPosition));
            const int32_t line = std::max(lines.LineAtClamped(scaled, Zoom::kZoomed), 1);
            const int32_t start = lines.GetStart(line, Zoom::kZoomed);
            const int32_t end = lines.GetEnd(line, Zoom::kZoomed);
            return scaled - start < end - scaled ? start : end;
        };
        // The extent leaves out the last pixel, so 1 is added here to get the end of the lines,
        // and taken off again for the split.
        const int32_t frozen_end = nearest_start(AddPixels(extents_[axis], 1));
        for (VPoint& origin : origins_)
            (axis == Axis::kHorizontal ? origin.x : origin.y) = nearest_start(Along(origin, axis));
        if (sheet.GetPaneCount(axis) < 2) continue;
        VMultiSplitBar& bar = sheet.GetSplitBar();
        // The reverse of the sum in `GetScale`. It needs the first origin already scaled, so the
        // loop above has to come first.
        const int32_t split = HeaderRoom(sheet, axis) + frozen_end - 1 - Along(origins_.front(), axis);
        bar.MoveSplit(axis, bar.GetSplit(axis, 1), std::clamp(split, 1, VPaneSplitter::kLastSplitPosition));
    }
    // Once, after the bars of both axes have moved.
    sheet.LayoutPanes();
}

void StoredFreeze::ScrollPanes(tsTessera& sheet) const {
    const std::vector<VSplittedPane*> panes = PanesOf(sheet);
    for (size_t i = 0; i < std::min(panes.size(), origins_.size()); ++i) {
        tsTessera::GetPartView(panes[i])->ScrollTo(origins_[i], Relayout::kYes, RedrawMode::kInvalidate);
    }
}

}  // namespace native_format
