/*
 * Writes a sheet as a native document, always of the kind kMagic and the version kDocumentVersion.
 * Writer is the counterpart of the reader's Reader and puts the parts out in the very order in
 * which that takes them: grid, linked range, cells, lists, view, then tagged blocks. Counts,
 * record lengths and block ends are not known in advance, so a placeholder is put out first and
 * filled once the content is written. WriteDocument prepares the sheet before any of this, so that
 * the stored details and results are current.
 */
#include "documents/native/native_document.h"
#include "documents/native/native_format.h"
#include "documents/native/stored_panes.h"
#include "graphics/print/print_session.h"
#include "model/allowed_names.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/calc_request.h"
#include "model/stored_data.h"
#include "sheet/content/header.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/control_cell.h"
#include "sheet/input/output.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace native_format {
namespace {

// The reader stops at the first tag of 0, so the first of these ends the blocks and the others are
// not read.
constexpr int32_t kClosingZeros = 6;

class Writer {
public:
    Writer(tsTessera& sheet, VStream& stream) : sheet_(sheet), stream_(stream) {}

    // The fields that only the older kind has, the menu bar flag and the shown grid, are not
    // written.
    void Write() {
        stream_.PutLong(kMagic);
        stream_.PutLong(kDocumentVersion);
        sheet_.Document().info.WriteToStream(stream_);
        WriteGrid();
        WriteLinkedRange();
        WriteCells();
        WriteLists();
        WriteView();
        WriteBlocks();
    }

private:
    /// A count, then what `write_entry(line, stored)` writes for the grid's stored lines; it answers whether
    /// it did. A line outside the grid would keep the document from being read.
    template <typename Function>
    void WriteLines(Axis axis, Function write_entry) {
        const tsStreamPlaceholder count_field(stream_);
        uint32_t count = 0;
        const VGridLines& lines = sheet_.Lines(axis);
        for (const auto [line, stored] : lines.GetStoredLines().Between(1, lines.GetCount()))
            count += write_entry(line, *stored);
        count_field.Fill(count);
    }

    /// Writes the record's length, counted from the length's first byte, then what `write_body` writes.
    template <typename Function>
    void WriteRecord(Function write_body) {
        const tsStreamPlaceholder length(stream_);
        write_body();
        // With the length at 200 and the body ending at 260, it becomes 60, and the reader adds it
        // to 200 again.
        length.Fill(stream_.GetPosition() - length.GetPosition());
    }

    // Stores the position after the body, not a length: with the tag at 500, the end field is at
    // 504, and a body of 12 bytes from 508 gives 520. Positions count from the start of the
    // stream, so a finished document cannot be moved to another offset within one.
    template <typename Function>
    void WriteBlock(OSType tag, Function write_body) {
        stream_.PutLong(tag);
        const tsStreamPlaceholder end(stream_);
        write_body();
        end.Fill(stream_.GetPosition());
    }

    void WriteGrid() {
        for (const Axis axis : kBothAxes) stream_.PutLong(sheet_.Lines(axis).GetCount());
        for (const Axis axis : kBothAxes) {
            // The zoom is divided out so that the stored size does not depend on it: a band of 30
            // pixels at a factor of 1.5 counts as 20, which is 300 twips at 96 dots per inch. The
            // reader multiplies by the factor again.
            const uint32_t twips =
                ToTwips(sheet_.GetBandSize(HeaderOf(axis), Zoom::kUnzoomed) / sheet_.GetZoomFactor());
            // The field has 16 bits. Without the limit a larger size would lose its upper bits and
            // come back small.
            stream_.PutWord(std::min<uint32_t>(twips, UINT16_MAX));
        }
        for (const Axis axis : kBothAxes) stream_.PutLong(ToTwips(DefaultSize(axis)));
        stream_.PutLong(sheet_.AllowedNames().IsRestricted());
        for (const Axis axis : kBothAxes) {
            WriteSizes(axis);
            WriteTitles(axis);
        }
    }

    [[nodiscard]] int32_t DefaultSize(Axis axis) const {
        return sheet_.Lines(axis).GetSize(0, Zoom::kUnzoomed);
    }

    void WriteSizes(Axis axis) {
        WriteLines(axis, [&](int32_t line, const VCellLine& stored) {
            // kDefaultSize only marks a line without a size of its own. A hidden line of that sort
            // still needs an entry for its shown flag, and gets the actual default size in it, not
            // the marker.
            const bool has_own_size = stored.GetSize() != kDefaultSize;
            if (!has_own_size && stored.IsShown()) return false;
            stream_.PutLong(line);
            stream_.PutLong(ToTwips(has_own_size ? stored.GetSize() : DefaultSize(axis)));
            stream_.PutByte(stored.IsShown());
            return true;
        });
    }

    void WriteTitles(Axis axis) {
        WriteLines(axis, [&](int32_t line, const VCellLine&) {
            const tsHeader* header = sheet_.GetHeader(axis, line);
            // A line may be stored for its size or other settings alone; without a title it gets
            // no entry and is not counted.
            if (!header || !header->settings.title) return false;
            stream_.PutLong(line);
            header->settings.title->SaveToStream(stream_);
            return true;
        });
    }

    void WriteLinkedRange() {
        const std::shared_ptr<tsLinkedRange>& range = sheet_.Links().GetRange();
        stream_.PutLong(range ? kLinkedRangeCode : 0);
        if (range) range->Write(stream_);
    }

    // The count is filled in at the end, since unused cells are left out on the way. Each cell is
    // a record with its position and content, then a flag, then a second record if it has a style.
    void WriteCells() {
        const tsStreamPlaceholder count_field(stream_);
        uint32_t count = 0;
        // A method of the host may have made the grid smaller, and the reader takes no cell outside it.
        const tsRange grid{1, 1, sheet_.Lines(Axis::kColumns).GetCount(),
                           sheet_.Lines(Axis::kRows).GetCount()};
        for (const auto& [position, cell] : sheet_.CellsIn(grid)) {
            if (!cell->IsUsed(sheet_)) continue;
            WriteRecord([&] {
                stream_.PutLong(position.column);
                stream_.PutLong(position.row);
                // Controls are written from their settings, because the reader tells them from
                // other cells by the code and rebuilds them from those.
                if (const tsControlSettings* control = ControlOf(cell)) return control->Write(stream_);
                cell->WriteToStream(stream_);
            });
            const tsStyleRef& style = cell->GetStyleObject();
            // The flag lies outside both records. The reader expects it after each cell, with or
            // without a style.
            stream_.PutByte(style != nullptr);
            if (style)
                WriteRecord([&] { WriteCellStyle(style->GetStyle(), stream_, tsStyleForm::kWithVersion); });
            ++count;
        }
        count_field.Fill(count);
    }

    // Has to keep step with ReadLists, as the lists follow each other without tags.
    void WriteLists() {
        const tsDocumentStyles& styles = sheet_.Styles();
        sheet_.CellNames().Write(stream_);
        styles.custom_formats.Write(stream_);
        sheet_.Edges().Write(stream_);
        WriteCellStyle(styles.default_cell, stream_, tsStyleForm::kWithVersion);
        sheet_.SavedSelection().Write(stream_);
        styles.fonts.Write(stream_);
        styles.input_filters.Write(stream_);
        sheet_.Pictures().WriteToStream(stream_);
        WritePrinting();
        styles.range_styles.Write(stream_);
        styles.style_sheets.Write(stream_);
    }

    void WritePrinting() {
        const VPrintSession* session = sheet_.Printing().FindPrintSession();
        stream_.PutLong(session ? VPrintSession::kTag : 0);
        // A session that cannot be saved does not throw here but marks the stream as failed, for
        // whoever checks it. The settings are still put out after it.
        if (const VError error = session ? session->SaveToStream(stream_) : kNoError) stream_.Fail(error);
        sheet_.Printing().Settings().WriteToStream(stream_);
    }

    void WriteView() {
        const tsSheetSettings& settings = sheet_.Settings();
        stream_.PutByte(settings.grid_lines_shown);
        stream_.PutByte(0);  // Reserved.
        for (const Axis between : kRowsFirst) stream_.PutByte(settings.grid_lines[between].shown);
        for (const Axis between : kRowsFirst) stream_.PutByte(settings.grid_lines[between].pattern);
        for (const Axis between : kRowsFirst) stream_.PutLong(settings.grid_lines[between].color);
        stream_.PutByte(settings.pictures_shown);
        stream_.PutByte(settings.page_breaks_shown);
        for (const Axis axis : kBothAxes) stream_.PutByte(sheet_.IsBandShown(HeaderOf(axis)));
        for (const Axis axis : kBothAxes) stream_.PutByte(sheet_.HasScrollBars(axis));
        WriteCellStyle(sheet_.Styles().default_header, stream_, tsStyleForm::kWithVersion);

        // The selection goes out whole, without a check against the grid; the reader allows ranges
        // outside it.
        stream_.PutLong(static_cast<int32_t>(sheet_.GetSelection().size()));
        for (const tsRange& range : sheet_.GetSelection()) WriteRange(range, stream_);
        for (const Axis axis : kBothAxes) stream_.PutLong(sheet_.GetCurrentCell()[axis]);
    }

    // The reader finds blocks by tag, so their order is free, but each needs a tag of its own
    // other than 0.
    void WriteBlocks() {
        WriteBlock(kFrozenPanesTag, [&] { WriteFrozenPanes(sheet_, stream_); });
        for (const Axis axis : kBothAxes)
            WriteBlock(kSplitsTag[axis], [&] { WriteSplits(sheet_, axis, stream_); });
        for (const Axis axis : kBothAxes) WriteBlock(kPageBreaksTag[axis], [&] { WritePageBreaks(axis); });
        WriteBlock(kPreferencesTag, [&] {
            for (const Axis axis : kBothAxes) stream_.PutByte(sheet_.LineOptions(axis).auto_fit);
            stream_.PutByte(sheet_.IsAutoRecalc());
            stream_.PutByte(sheet_.Settings().references_shown);
            // Must stay behind the flags: the reader takes these 4 bytes as the zoom only if the
            // block has not ended by then. New fields belong after it, where the block's end lets
            // a reader pass over them.
            stream_.PutLong(sheet_.GetZoomPercent());
        });
        for (int32_t i = 0; i < kClosingZeros; ++i) stream_.PutLong(0);
    }

    // Stores line numbers alone; a line that is absent has no page break.
    void WritePageBreaks(Axis axis) {
        WriteLines(axis, [&](int32_t line, const VCellLine&) {
            if (!sheet_.HasPageBreak(axis, line)) return false;
            stream_.PutLong(line);
            return true;
        });
    }

    tsTessera& sheet_;
    VStream& stream_;
};

}  // namespace
}  // namespace native_format

void WriteDocument(tsTessera& sheet, VStream& stream) {
    // Comes before the writer, which puts the document's info out right after the magic and the
    // version.
    sheet.Document().info.Touch();
    const StOutput output(sheet);
    StCalcRequest::TakeUpLateChanges();  // No result from before them is stored.
    native_format::Writer(sheet, stream).Write();
}
