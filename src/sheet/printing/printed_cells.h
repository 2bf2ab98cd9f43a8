// What a printed page, a band of a printed form and the picture of a range have in common.
#pragma once

#include "sheet/pictures/picture_list.h"
#include "sheet/printing/print_settings.h"
#include "sheet/view/cell_decoration.h"

/// Borders are drawn this far beyond the cells.
inline constexpr int32_t kBorderMargin = 3;
/// The room for borders, at both ends of an axis together.
inline constexpr int32_t kPageAllowance = 2 * kBorderMargin;

/// The width of the row headers and the height of the column headers, whatever the zoom; 0 when the settings
/// leave them out.
[[nodiscard]] PerAxis<int32_t> GetPrintedHeaderSizes(const tsTessera& sheet);

/// A block of cells laid out for paper, without zoom, from (0, 0) on.
class tsPrintedCells {
public:
    struct Options {
        /// The titles. They come before the cells, unless those hold them.
        PerAxis<tsTitleSpan> titles = {};
        /// The width of the row headers and the height of the column headers; 0 for none.
        PerAxis<int32_t> headers = {};
        /// The room on the paper. All that lies beyond is cut off.
        PerAxis<int32_t> room = {};
        bool grid = true;
        bool contents = true;
        tsShowHandles handles_behind = tsShowHandles::kNo;  ///< Of the pictures behind the cells.
        /// Whether the cells are a band, which has its headers aligned as their style says, and its first
        /// grid lines inside its cells.
        bool as_band = false;
    };

    tsPrintedCells(tsTessera& sheet, const tsRange& cells, const Options& options);

    /// The size of the block with its headers and titles.
    [[nodiscard]] PerAxis<int32_t> GetSize() const { return size_; }
    void Draw(VPainter& painter) const;

private:
    /// Neighbouring lines of the sheet: the titles, or the block's own.
    struct Run {
        std::vector<VLineSpan> lines;  ///< At their places on the paper.
        int32_t start = 0;
        int32_t size = 0;
        int32_t start_in_sheet = 0;
    };
    /// Where a run of columns meets a run of rows.
    struct Part {
        tsCellSpans cells;
        VRect rect;
        VRect rect_in_sheet;
    };

    void AddRun(Axis axis, int32_t first, int32_t last);
    [[nodiscard]] std::vector<Part> GetParts() const;
    void DrawHeaderText(VPainter& painter, Axis axis, const VLineSpan& span) const;
    void DrawHeaders(VPainter& painter, Axis axis) const;
    void DrawLeadingGridLines(VPainter& painter) const;
    void DrawPictures(VPainter& painter, const Part& part, bool in_front) const;
    void DrawBackgrounds(VPainter& painter, const Part& part) const;
    void DrawContents(VPainter& painter, const Part& part) const;
    void DrawPartBorders(VPainter& painter, const Part& part) const;

    tsTessera& sheet_;
    Options options_;
    PerAxis<std::vector<Run>> runs_;
    PerAxis<int32_t> size_;
};
