#pragma once

#include <vector>

#include "views/grid/line_sizes.h"
#include "views/grid/stored_lines.h"

namespace oldpack {

/// Positions stop growing here, which leaves room in 32 bits to add a line's and a view's size to any
/// of them. Lines that begin farther out hold cells like the others but cannot be scrolled into view.
inline constexpr int32_t kLargestPosition = 0x7F000000;
/// The largest size that a line may be given by dragging, and the default upper limit.
inline constexpr int32_t kLargestLineSize = 32000;

enum class ShownState { kNone = 0, kAll = 1, kMixed = 2 };

/// A line that takes room, with its zoomed place.
struct VLineSpan {
    int32_t line = 0;
    int32_t start = 0;
    int32_t size = 0;
};

/// The columns or the rows of a grid: how many there are, what is stored of them, their sizes and positions.
///
/// Sizes are in pixels, and positions are measured from the start of line 1. The *count* says how many
/// lines exist; the *shown count* says how many of them are laid out, and sizes, positions and hit
/// tests stop there. No query costs more than a logarithm of the number of stored lines.
class VGridLines {
public:
    VGridLines(Axis axis, int32_t default_size) : axis_(axis), sizes_(default_size) {}

    [[nodiscard]] int32_t GetCount() const { return count_; }
    [[nodiscard]] int32_t GetShownCount() const { return shown_count_; }
    /// The highest line that can be stored. They are not paged, so it never needs setting.
    [[nodiscard]] static constexpr int32_t GetCapacity() { return kEndOfSheet; }

    /// Line 0 answers the default size; a hidden line, or one that is not laid out, 0.
    [[nodiscard]] int32_t GetSize(int32_t line, Zoom zoom) const;
    /// 0 for a line that is not laid out. Line 0 starts one default size before line 1.
    [[nodiscard]] int32_t GetStart(int32_t line, Zoom zoom) const;
    [[nodiscard]] int32_t GetEnd(int32_t line, Zoom zoom) const {
        return GetStart(line, zoom) + GetSize(line, zoom);
    }
    /// The size of all the lines laid out.
    [[nodiscard]] int32_t GetExtent(Zoom zoom) const { return ClampedSizeUpTo(shown_count_, zoom); }
    /// The limits of the line when it is stored, even if they are unset; else the grid's.
    [[nodiscard]] VSizeLimits GetSizeLimits(int32_t line, Zoom zoom) const;

    /// The line at a position, 0 when there is none. A border belongs to the line that it begins.
    [[nodiscard]] int32_t LineAt(int32_t position, Zoom zoom) const;
    /// The line at a position or, when there is none, the first or the last line laid out.
    [[nodiscard]] int32_t LineAtClamped(int32_t position, Zoom zoom) const;
    /// The lines `first` to `last` that take room, skipping runs of hidden ones at no cost.
    [[nodiscard]] std::vector<VLineSpan> GetSpans(int32_t first, int32_t last) const;
    /// The lines that take room at the zoomed positions `from` to `to`, which include those beyond the last
    /// when they keep their size.
    [[nodiscard]] std::vector<VLineSpan> GetSpansAt(int32_t from, int32_t to) const;

    /// False for a hidden line and for one that is not laid out.
    [[nodiscard]] bool IsShown(int32_t line) const;
    [[nodiscard]] ShownState AreShown(int32_t first, int32_t last) const;
    /// 0 when `first` is below 1.
    [[nodiscard]] int32_t CountShown(int32_t first, int32_t last) const;
    /// The first line that takes room, from `line` on in the direction of `step` (1 or -1); it is 0 or past
    /// the shown count when there is none.
    [[nodiscard]] int32_t SkipHidden(int32_t line, int32_t step) const;

    [[nodiscard]] double GetZoomFactor() const { return sizes_.GetZoomFactor(); }
    [[nodiscard]] int32_t Zoomed(int32_t size, Zoom zoom) const { return sizes_.Zoomed(size, zoom); }

    [[nodiscard]] VCellLine* GetStoredLine(int32_t line) const { return stored_.Get(line); }
    [[nodiscard]] const VLineMap<VCellLine>& GetStoredLines() const { return stored_; }

    // Changes. None of them tells a view.

    void SetShownCount(int32_t count);
    void SetZoomFactor(double factor) { sizes_.SetZoomFactor(factor); }
    /// Whether the lines after the shown count keep their size instead of measuring 0.
    void SetKeepSizeBeyondLast(bool keep) { keep_size_beyond_last_ = keep; }
    [[nodiscard]] bool KeepsSizeBeyondLast() const { return keep_size_beyond_last_; }

    /// Line 0 sets the default. False when a line that is not stored is given the default size.
    bool SetSize(int32_t line, int32_t size);
    /// Line 0 sets the limits of the lines that are not stored.
    void SetSizeLimits(int32_t line, VSizeLimits limits);
    void SetShown(int32_t line, bool shown);

    /// The stored line, made when missing.
    VCellLine& MakeLine(int32_t line);
    /// Stores a line of this axis's class, or none, and hands back the one that was there.
    std::unique_ptr<VCellLine> PutLine(int32_t line, std::unique_ptr<VCellLine> stored);
    /// Deletes the stored line when it holds only defaults.
    void PurgeLine(int32_t line);

    /// Both move or delete the stored lines, and leave the counts alone.
    void InsertStored(int32_t before, int32_t count);
    void DeleteStored(int32_t first, int32_t count);
    /// Sets the count and the shown count.
    void SetCount(int32_t count) { count_ = shown_count_ = count; }

private:
    [[nodiscard]] int32_t ClampedSizeUpTo(int32_t last, Zoom zoom) const;
    void LineChanged(int32_t line);
    void UpdateSize(int32_t line);

    Axis axis_;
    int32_t count_ = 0;
    int32_t shown_count_ = 0;
    bool keep_size_beyond_last_ = false;
    VSizeLimits limits_{0, kLargestLineSize};
    VLineMap<VCellLine> stored_;
    VLineSizes sizes_;  ///< Mirrors the size and the shown flag of every stored line.
};

}  // namespace oldpack
