#include "documents/native/stored_panes.h"

#include "documents/native/native_format.h"
#include "model/stored_data.h"
#include "sheet/tessera.h"
#include "sheet/view/sheet_metrics.h"
#include "values/arrays/number_arrays.h"
#include "values/streams/stream.h"

namespace native_format {
namespace {

/// Writes an array of `value_at(1)` to `value_at(count)`.
template <typename Array, typename Function>
void WriteArray(VStream& stream, int32_t count, Function value_at) {
    Array array(count);
    for (int32_t index = 1; index <= count; ++index) array.FromLong(value_at(index), index);
    array.SaveToStream(stream);
}

template <typename Array>
std::vector<int32_t> ReadArray(VStream& stream) {
    Array array;
    CheckData(!IsLoadFailure(array.LoadFromStream(stream)) && stream.Ok());
    std::vector<int32_t> values;
    for (int32_t index = 1; index <= array.GetCount(); ++index) values.push_back(array.GetLong(index));
    return values;
}

/// The cell views, pane column by pane column.
std::vector<VCellScrolledView*> CellViewsOf(const tsTessera& sheet) {
    std::vector<VCellScrolledView*> views;
    for (int32_t column = 1; column <= sheet.GetPaneCount(Axis::kColumns); ++column) {
        for (int32_t row = 1; row <= sheet.GetPaneCount(Axis::kRows); ++row) {
            views.push_back(tsTessera::GetPartView(sheet.FindPane({column, row})));
        }
    }
    return views;
}

void CreateSplits(tsTessera& sheet, Axis axis, const std::vector<int32_t>& sizes,
                  const std::vector<int32_t>& fixed) {
    const int32_t bar = sheet.GetSplitBarSize();
    int32_t total = -bar;
    for (const int32_t size : sizes) total += size + bar;
    int32_t available = sheet.GetPaneSize(axis, 1);
    const bool shrinks = available < total && !sheet.IsRestoring();
    const double scale = shrinks ? static_cast<double>(available) / total : 1;
    const VSplitInsets insets = sheet.GetPaneInsets(axis, 1);

    for (int32_t index = 1; index < std::ssize(sizes); ++index) {
        int32_t size = static_cast<int32_t>(sizes[index - 1] * scale);
        if (shrinks) size = std::min(std::max(size, insets.start), available - insets.end);
        if (!sheet.CreateSplit(axis, index, size, {.fixed = fixed[index - 1] != 0})) return;
        available -= size + bar;
    }
}

}  // namespace

void WriteSplits(const tsTessera& sheet, Axis axis, VStream& stream) {
    const int32_t count = sheet.GetPaneCount(axis);
    stream.PutLong(count > 1 ? count : 0);
    if (count <= 1) return;
    WriteArray<VArrayWord>(stream, count, [&](int32_t pane) { return sheet.GetPaneSize(axis, pane); });
    WriteArray<VArrayBoolean>(stream, count, [&](int32_t pane) { return sheet.IsPaneFixed(axis, pane); });
    WriteArray<VArrayBoolean>(stream, count,
                              [&](int32_t pane) { return sheet.IsPaneScrollLocked(axis, pane); });
    WriteArray<VArrayBoolean>(stream, count, [&](int32_t pane) { return sheet.HasSplitArea(axis, pane); });
}

void ReadSplits(tsTessera& sheet, Axis axis, VStream& stream, uint32_t block_end) {
    const size_t count = stream.GetUnsignedLong();
    if (count == 0) return;
    std::vector<int32_t> sizes = ReadArray<VArrayWord>(stream);
    const std::vector<int32_t> fixed = ReadArray<VArrayBoolean>(stream);
    CheckData(sizes.size() == count && fixed.size() == count);
    sizes.resize(std::min<size_t>(count, tsTessera::kMostPanesPerAxis));
    CreateSplits(sheet, axis, sizes, fixed);
    if (stream.GetPosition() >= block_end) return;

    const std::vector<int32_t> locked = ReadArray<VArrayBoolean>(stream);
    const std::vector<int32_t> split_areas = ReadArray<VArrayBoolean>(stream);
    if (locked.size() != count || split_areas.size() != count) return;
    for (int32_t pane = 1; pane <= std::ssize(sizes); ++pane) {
        sheet.LockPaneScrolling(axis, pane, locked[pane - 1]);
        sheet.SetSplitArea(axis, pane, split_areas[pane - 1], Relayout::kNo);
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
    const std::vector<VCellScrolledView*> views = CellViewsOf(sheet);
    const auto count = static_cast<int32_t>(views.size());
    stream.PutLong(count);
    WriteArray<VArrayLong>(stream, count, [&](int32_t pane) { return views[pane - 1]->GetScrollOrigin().x; });
    WriteArray<VArrayLong>(stream, count, [&](int32_t pane) { return views[pane - 1]->GetScrollOrigin().y; });
}

void StoredFreeze::Read(tsTessera& sheet, VStream& stream) {
    frozen_ = stream.GetByte() != 0;
    sheet.SetRestoring(frozen_);
    if (!frozen_) return;
    sheet.SetSplitBarSize(kFrozenBarSize);
    restricts_editing_ = stream.GetByte() != 0;
    for (const Axis axis : kRowsFirst) {
        stream.GetLong();  // Freezing measures the extent again.
        sheet.Settings().frozen[axis].bound = stream.GetLong();
    }
    stream.GetLong();  // The arrays have counts of their own.
    const std::vector<int32_t> lefts = ReadArray<VArrayLong>(stream);
    const std::vector<int32_t> tops = ReadArray<VArrayLong>(stream);
    origins_.clear();
    for (size_t i = 0; i < std::min(lefts.size(), tops.size()); ++i) {
        origins_.push_back(
            {std::clamp(lefts[i], 0, kLargestPosition), std::clamp(tops[i], 0, kLargestPosition)});
    }
}

void StoredFreeze::Apply(tsTessera& sheet) const {
    sheet.SetRestoring(false);
    if (!frozen_) return;
    if (sheet.GetLastPane() == sheet.FindPane(kFirstPane) || sheet.HasMoreThanFourPanes()) {
        return sheet.SetSplitBarSize(kSplitBarSize);
    }
    // What the first pane shows decides which lines are frozen, and freezing scrolls the others.
    ScrollPanes(sheet);
    sheet.FreezePanes(restricts_editing_);
    ScrollPanes(sheet);
}

void StoredFreeze::ScrollPanes(tsTessera& sheet) const {
    const std::vector<VCellScrolledView*> views = CellViewsOf(sheet);
    for (size_t i = 0; i < std::min(views.size(), origins_.size()); ++i) {
        views[i]->ScrollTo(origins_[i], Relayout::kYes, RedrawMode::kInvalidate);
    }
}

}  // namespace native_format
