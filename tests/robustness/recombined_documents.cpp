/*
 * Writes a native document pieced together from several open sheets, whose parts are each well
 * formed but need not fit one another. Recombiner puts out the sections in the fixed order of the
 * format and draws the source sheet anew for nearly every part, while the cells of all sheets are
 * mixed. The grid is written early, and its line counts then bound most of the lines named later.
 * Lengths and end positions are filled in once the bodies behind them are written.
 */
#include "robustness/recombined_documents.h"

#include <algorithm>

#include "documents/native/native_document.h"
#include "documents/native/native_format.h"
#include "documents/native/stored_panes.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/calc_request.h"
#include "model/stored_data.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/control_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

using namespace native_format;

constexpr int32_t kLargestGrid = 268'435'455;
// Serves both as grid sizes and, rarely, as line numbers that may lie outside the grid.
constexpr int32_t kCounts[] = {1, 2, 8, 800, kLargestGrid};

class Recombiner {
public:
    Recombiner(std::span<tsTessera* const> sheets, Case& current, VStream& stream)
        : sheets_(sheets), current_(current), stream_(stream) {}

    // WriteGrid must come before the cells, the view and the blocks, since AnyLine reads the
    // counts that it draws.
    void Write() {
        Longs({static_cast<int32_t>(kMagic), static_cast<int32_t>(kDocumentVersion)});
        Any().Document().info.WriteToStream(stream_);
        WriteGrid();
        // Kept in a reference, as a second call of Any() could pick another sheet, and the code
        // written would then not match the range behind it. Zero says that there is no linked
        // range.
        const std::shared_ptr<tsLinkedRange>& linked = Any().Links().GetRange();
        Longs({linked ? static_cast<int32_t>(kLinkedRangeCode) : 0});
        if (linked) linked->Write(stream_);
        WriteCells();
        WriteLists();
        WriteView();
        WriteBlocks();
    }

private:
    // Draws again at each call, so there must be at least one sheet, and parts that have to agree
    // must come from a single call.
    [[nodiscard]] tsTessera& Any() { return *current_.OneOf(sheets_); }
    /// Near the beginning, or the last one. Of a document with one outside its grid, nothing is opened.
    [[nodiscard]] int32_t AnyLine(Axis axis) {
        constexpr int32_t kFirstLines = 8;
        if (current_.OneIn(100)) return current_.OneOf(kCounts);
        // Draws 1 to 9, where 9 stands for the last line. In a grid of 800, 5 stays 5 and 9 gives
        // 800; in a grid of 2, both give 2.
        const int32_t line = 1 + static_cast<int32_t>(current_.Below(kFirstLines + 1));
        return line > kFirstLines ? counts_[axis] : std::min(line, counts_[axis]);
    }
    void Longs(std::initializer_list<int32_t> numbers) { stream_.PutLongs(numbers.begin(), numbers.size()); }

    template <typename Function>
    void WriteRecord(Function write_body) {
        // Holds the place of the length until the body is written. Unlike WriteBlock, which stores
        // the position of the end, this stores a distance.
        const tsStreamPlaceholder length(stream_);
        write_body();
        length.Fill(stream_.GetPosition() - length.GetPosition());
    }

    void WriteGrid() {
        constexpr int32_t kTwips = 300;
        for (const Axis axis : kBothAxes) {
            // Columns and rows are drawn apart, so the grid may match no sheet, and cells may lie
            // beyond it.
            counts_[axis] = current_.OneIn(6) ? current_.OneOf(kCounts) : Any().Lines(axis).GetCount();
            Longs({counts_[axis]});
        }
        // The first number packs two 16-bit halves of 300 each: 300 * 65536 + 300 = 19661100.
        Longs({kTwips << 16 | kTwips, 3 * kTwips, kTwips, current_.OneIn(8)});
        for (const Axis axis : kBothAxes) {
            const auto size_count = static_cast<int32_t>(current_.Below(4));
            Longs({size_count});
            for (int32_t left = size_count; left > 0; --left) {
                // Sizes are 0, 300 or 600. The same line may be drawn twice and then has two
                // entries.
                Longs({AnyLine(axis), static_cast<int32_t>(current_.Below(3)) * kTwips});
                stream_.PutByte(!current_.OneIn(3));
            }
            const auto title_count = static_cast<int32_t>(current_.Below(3));
            Longs({title_count});
            for (int32_t left = title_count; left > 0; --left) {
                Longs({AnyLine(axis)});
                VText(L"Title").SaveToStream(stream_);
            }
        }
    }

    void WriteCells() {
        struct Source {
            tsCellPosition position;
            tsCellData* cell;
        };
        std::vector<Source> cells;
        for (tsTessera* sheet : sheets_) {
            for (const auto& [position, cell] : sheet->AllCells())
                for (size_t left = current_.OneIn(6) ? current_.Below(3) : 1; left > 0; --left)
                    cells.push_back({position, cell});
        }
        // Shuffles from the back: each place swaps with itself or one before it, so no cell is
        // lost or doubled here.
        for (size_t place = cells.size(); place > 1; --place)
            std::swap(cells[place - 1], cells[current_.Below(place)]);
        Longs({static_cast<int32_t>(cells.size())});
        for (const auto& [position, cell] : cells) {
            // Drawn once for each cell, so that a moved cell gets both a new column and a new row.
            const bool is_moved = current_.OneIn(8);
            WriteRecord([&] {
                for (const Axis axis : kBothAxes) Longs({is_moved ? AnyLine(axis) : position[axis]});
                // A control is stored by its settings instead of its cell data. The return leaves
                // only the lambda, so the length is still filled in and the style follows.
                if (const tsControlSettings* control = ControlOf(cell)) return control->Write(stream_);
                cell->WriteToStream(stream_);
            });
            const tsStyleRef& style = cell->GetStyleObject();
            // This byte tells whether a style record follows. Without a style, the next cell comes
            // directly behind it.
            stream_.PutByte(style != nullptr);
            if (!style) continue;
            WriteRecord([&] { WriteCellStyle(style->GetStyle(), stream_, tsStyleForm::kWithVersion); });
        }
    }

    // Every list comes from a sheet drawn for it alone, so a cell's own document need not be the
    // one that supplies the fonts or names.
    void WriteLists() {
        Any().CellNames().Write(stream_);
        Any().Styles().custom_formats.Write(stream_);
        Any().Edges().Write(stream_);
        WriteCellStyle(Any().Styles().default_cell, stream_, tsStyleForm::kWithVersion);
        Any().SavedSelection().Write(stream_);
        Any().Styles().fonts.Write(stream_);
        Any().Styles().input_filters.Write(stream_);
        Any().Pictures().WriteToStream(stream_);
        Longs({0});  // No print session.
        Any().Printing().Settings().WriteToStream(stream_);
        Any().Styles().range_styles.Write(stream_);
        Any().Styles().style_sheets.Write(stream_);
    }

    void WriteView() {
        constexpr size_t kFlagsAndColors = 20;
        stream_.PutBlock(Bytes(kFlagsAndColors, 1));
        WriteCellStyle(Any().Styles().default_header, stream_, tsStyleForm::kWithVersion);
        // Held by reference so that the count and the ranges come from the same selection.
        const VCellRangeList& selection = Any().GetSelection();
        Longs({static_cast<int32_t>(selection.size())});
        for (const tsRange& range : selection) WriteRange(range, stream_);
        for (const Axis axis : kBothAxes) Longs({AnyLine(axis)});
    }

    void WriteBlocks() {
        constexpr int32_t kClosingZeros = 6;
        // All writers take an axis, so that one can be drawn for any of them; frozen panes and
        // preferences ignore it.
        const std::function<void(Axis)> writers[] = {
            [&](Axis) { WriteBlock(kFrozenPanesTag, [&] { WriteFrozenPanes(Any(), stream_); }); },
            [&](Axis axis) { WriteBlock(kSplitsTag[axis], [&] { WriteSplits(Any(), axis, stream_); }); },
            [&](Axis axis) {
                WriteBlock(kPageBreaksTag[axis], [&] {
                    // Announces three page breaks, which may be equal or out of order.
                    Longs({3, AnyLine(axis), AnyLine(axis), AnyLine(axis)});
                });
            },
            [&](Axis) {
                WriteBlock(kPreferencesTag, [&] {
                    for (int flag = 0; flag < 4; ++flag) stream_.PutByte(!current_.OneIn(4));
                    Longs({current_.OneIn(2) ? 100 : static_cast<int32_t>(current_.Below(1000))});
                });
            }};
        // Writes 0 to 9 blocks in any order, and the same tag may occur more than once.
        for (size_t left = current_.Below(10); left > 0; --left)
            current_.OneOf(writers)(current_.OneOf(kBothAxes));
        for (int32_t left = kClosingZeros; left > 0; --left) Longs({0});
    }

    template <typename Function>
    void WriteBlock(OSType tag, Function write_body) {
        stream_.PutLong(tag);
        // The end is stored as a position in the stream, not as a length.
        const tsStreamPlaceholder end(stream_);
        write_body();
        end.Fill(stream_.GetPosition());
    }

    std::span<tsTessera* const> sheets_;
    Case& current_;
    VStream& stream_;
    PerAxis<int32_t> counts_{};
};

}  // namespace

Bytes RecombineDocuments(std::span<tsTessera* const> sheets, Case& current) {
    // Comes before the writing, as Recombiner collects pointers to the sheets' cells, which have
    // to stay valid until the last one is written.
    StCalcRequest::TakeUpLateChanges();
    return Written([&](VStream& stream) { Recombiner(sheets, current, stream).Write(); });
}
