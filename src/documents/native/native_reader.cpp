#include <cmath>
#include <unordered_map>

#include "documents/native/native_document.h"
#include "documents/native/native_format.h"
#include "documents/native/stored_panes.h"
#include "graphics/print/print_session.h"
#include "model/allowed_names.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/stored_data.h"
#include "sheet/content/cell_stream.h"
#include "sheet/content/header.h"
#include "sheet/content/resize_lines.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/control_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/line_records.h"
#include "sheet/undo/undo_manager.h"
#include "values/streams/stream.h"

namespace native_format {
namespace {

constexpr OSType kLegacyMagic = FourCC("Obss");
constexpr uint32_t kFirstVersionWithTitles = 2;
constexpr uint32_t kFirstVersionWithCellStyles = 4;

constexpr int32_t kStoredLineSize = 9;
constexpr int32_t kShortestStoredCell = 14;

bool IsMagic(OSType found, OSType magic) {
    return found == magic || found == ByteSwapped(magic);
}

/// Gives cells of equal style one object.
class StylePool {
public:
    tsStyleRef ObjectFor(const tsCellStyle& style) {
        size_t hash = GetStyleFace(style.font.face);
        for (const uint32_t part :
             {style.back_color.even, style.font.text_color.even, uint32_t{style.font.id},
              uint32_t{style.font.size}, uint32_t{style.formats.numeric}, uint32_t{style.formats.date_time},
              uint32_t{style.style_sheet}, static_cast<uint32_t>(style.placement.horizontal),
              static_cast<uint32_t>(style.locked)}) {
            hash = hash * 31 + part;
        }
        return sharers_[hash].ObjectFor(style);
    }

private:
    std::unordered_map<size_t, tsStyleSharer> sharers_;
};

class Reader {
public:
    /// The stream is past the version.
    Reader(tsTessera& sheet, VStream& stream, bool older_kind, uint32_t version)
        : sheet_(sheet), stream_(stream), older_kind_(older_kind), version_(version) {}

    void Read() {
        sheet_.Document().info.ReadFromStream(stream_);
        ReadGrid();
        const bool is_linked = stream_.GetUnsignedLong() == kLinkedRangeCode;
        const auto linked_range = is_linked ? std::make_shared<tsLinkedRange>(stream_) : nullptr;
        ReadCells();
        ReadLists();
        ReadView();
        ReadBlocks();

        ApplyZoom();
        freeze_.Apply(sheet_);
        // Last, so that all that lies below its rows follows when the host now has more or fewer records.
        if (linked_range) sheet_.Links().AdoptStoredRange(linked_range);
    }

private:
    bool ReadFlag() { return stream_.GetByte() != 0; }

    int32_t ReadPixels(uint32_t twips) const {
        return static_cast<int32_t>(std::min<int64_t>(FromTwips(twips), kLargestLineSize));
    }

    int32_t ReadLineCount() {
        const int32_t count = stream_.GetLong();
        CheckData(stream_.Ok() && count >= 0 && count < kEndOfSheet);
        return count;
    }

    int32_t ReadLine(Axis axis) {
        const int32_t line = stream_.GetLong();
        CheckData(line >= 1 && line <= sheet_.Lines(axis).GetCount());
        return line;
    }

    /// Passes over what a newer writer has added before `end`.
    void SkipTo(uint64_t end) {
        CheckData(stream_.Ok() && end >= stream_.GetPosition() && end <= stream_.GetSize());
        stream_.SetPosition(static_cast<uint32_t>(end));
    }

    template <typename Function>
    void ReadRecord(Function read_body) {
        if (older_kind_) return read_body();
        const uint64_t start = stream_.GetPosition();
        const uint64_t end = start + stream_.GetUnsignedLong();
        read_body();
        SkipTo(end);
    }

    void ReadGrid() {
        const PerAxis<int32_t> counts{ReadLineCount(), ReadLineCount()};
        for (const Axis axis : kBothAxes) {
            sheet_.SetLineCount(axis, counts[axis]);
            sheet_.Settings().frozen[axis] = {};
        }
        for (const Axis axis : kBothAxes) {
            header_twips_[axis] = stream_.GetUnsignedWord();
            sheet_.SetBandSize(HeaderOf(axis), ReadPixels(header_twips_[axis]));
        }
        const PerAxis<int32_t> default_sizes{ReadPixels(stream_.GetUnsignedLong()),
                                             ReadPixels(stream_.GetUnsignedLong())};
        if (!older_kind_) sheet_.AllowedNames().SetDocumentRestriction(stream_.GetLong() != 0);
        CheckStream(stream_);

        for (const Axis axis : kBothAxes) {
            const StResizeLines batch(sheet_, axis);
            sheet_.SetLineSize(axis, 0, default_sizes[axis]);
            ReadSizes(axis);
            if (version_ >= kFirstVersionWithTitles) ReadTitles(axis);
        }
    }

    void ReadSizes(Axis axis) {
        for (int32_t left = ReadCount(stream_, kStoredLineSize); left > 0; --left) {
            const int32_t line = ReadLine(axis);
            const int32_t size = ReadPixels(stream_.GetUnsignedLong());
            sheet_.SetLineShown(axis, line, ReadFlag());
            sheet_.SetLineSize(axis, line, size);
        }
    }

    void ReadTitles(Axis axis) {
        for (int32_t left = ReadCount(stream_, sizeof(int32_t)); left > 0; --left) {
            const int32_t line = ReadLine(axis);
            VText title;
            title.LoadFromStream(stream_);
            CheckStream(stream_);
            sheet_.SetLineTitle(axis, line, &title, axis == Axis::kColumns);
        }
    }

    void ReadCells() {
        const tsRange grid = sheet_.ClipToGrid(tsRange::WholeSheet());
        StylePool styles;
        for (int32_t left = ReadCount(stream_, kShortestStoredCell); left > 0; --left) {
            tsCellPosition position;
            std::unique_ptr<tsCellData> cell;
            ReadRecord([&] {
                position = {stream_.GetLong(), stream_.GetLong()};
                const OSType code = stream_.GetUnsignedLong();
                cell = code == tsControlSettings::kCode
                           ? std::make_unique<tsControlCell>(tsControlSettings::Read(stream_))
                           : ReadCellOfKind(code, position, stream_);
                CheckData(cell != nullptr);
            });
            if (version_ >= kFirstVersionWithCellStyles && ReadFlag()) {
                ReadRecord([&] {
                    cell->SetStyleObject(styles.ObjectFor(ReadCellStyle(stream_, tsStyleForm::kWithVersion)));
                });
            }
            CheckStream(stream_);
            if (position.IsCell() && grid.Contains(position))
                sheet_.SetCell(position, std::move(cell), tsOldStyle::kDrop);
        }
    }

    void ReadLists() {
        tsDocumentStyles& styles = sheet_.Styles();
        sheet_.CellNames().Read(stream_);
        styles.custom_formats.Read(stream_);
        sheet_.Edges().Read(stream_);
        styles.default_cell = ReadCellStyle(stream_, tsStyleForm::kWithVersion);
        sheet_.SavedSelection().Read(stream_);
        styles.fonts.Read(stream_);
        styles.input_filters.Read(stream_);
        sheet_.Pictures().ReadFromStream(stream_);
        ReadPrinting();
        styles.range_styles.Read(stream_);
        styles.style_sheets.Read(stream_);
    }

    void ReadPrinting() {
        if (stream_.GetUnsignedLong() == VPrintSession::kTag) {
            auto session = std::make_unique<VPrintSession>();
            const VError error = session->LoadFromStream(stream_);
            CheckData(IsPrintSessionLoaded(error));
            sheet_.Printing().SetPrintSession(std::move(session));
        }
        sheet_.Printing().Settings().ReadFromStream(stream_);
    }

    void ReadView() {
        tsSheetSettings& settings = sheet_.Settings();
        settings.grid_lines_shown = ReadFlag();
        stream_.GetByte();  // Reserved.
        for (const Axis between : kRowsFirst) settings.grid_lines[between].shown = ReadFlag();
        for (const Axis between : kRowsFirst) settings.grid_lines[between].pattern = stream_.GetByte();
        for (const Axis between : kRowsFirst) settings.grid_lines[between].color = stream_.GetUnsignedLong();
        settings.pictures_shown = ReadFlag();
        settings.page_breaks_shown = ReadFlag();
        const PerAxis<bool> headers{ReadFlag(), ReadFlag()};
        const PerAxis<bool> scroll_bars{ReadFlag(), ReadFlag()};
        CheckStream(stream_);
        for (const Axis axis : kBothAxes) {
            sheet_.ShowHeaders(axis, headers[axis], /*force=*/false, tsFrozenLayout::kLeave);
            sheet_.SetScrollBars(axis, scroll_bars[axis], Relayout::kYes);
        }
        if (older_kind_) {
            const bool menu_bar = ReadFlag();
            if (tsSheetOwner* area = sheet_.GetArea()) area->ShowMenuToolBar(menu_bar);
        }
        sheet_.Styles().default_header = ReadCellStyle(stream_, tsStyleForm::kWithVersion);
        ReadSelection();
        if (older_kind_) {
            const PerAxis<int32_t> shown{ReadLineCount(), ReadLineCount()};
            sheet_.SetGridSize(shown.horizontal, shown.vertical);
        }
    }

    void ReadSelection() {
        VCellRangeList selection;
        for (int32_t left = ReadCount(stream_, kStoredRangeSize); left > 0; --left) {
            if (const tsRange range = ReadRange(stream_); sheet_.IsRangeInGrid(range))
                selection.push_back(range);
        }
        if (!selection.empty())
            sheet_.SetSelectionList(std::move(selection), SelectionChange::kAdd, kChooseCell,
                                    RedrawMode::kNone);
        const tsCellPosition current{stream_.GetLong(), stream_.GetLong()};
        if (current == kNoCell) {
            sheet_.SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
        } else if (!sheet_.ClipToGrid(tsRange::OfCell(current)).IsEmpty()) {
            sheet_.SetCurrentCell(current, ScrollIntoView::kYes, RedrawMode::kLater);
        }
    }

    void ReadBlocks() {
        while (const OSType tag = stream_.GetUnsignedLong()) {
            const uint32_t end = stream_.GetUnsignedLong();
            const bool known = ReadBlock(tag, end);
            if (known || end != 0) SkipTo(end);
        }
        CheckStream(stream_);
    }

    bool ReadBlock(OSType tag, uint32_t end) {
        if (tag == kSplitsTag[Axis::kColumns] || tag == kSplitsTag[Axis::kRows]) {
            ReadSplits(sheet_, tag == kSplitsTag[Axis::kColumns] ? Axis::kColumns : Axis::kRows, stream_,
                       end);
        } else if (tag == kPageBreaksTag[Axis::kColumns] || tag == kPageBreaksTag[Axis::kRows]) {
            ReadPageBreaks(tag == kPageBreaksTag[Axis::kColumns] ? Axis::kColumns : Axis::kRows);
        } else if (tag == kFrozenPanesTag) {
            freeze_.Read(sheet_, stream_);
        } else if (tag == kPreferencesTag) {
            ReadPreferences(end);
        } else {
            return false;
        }
        return true;
    }

    void ReadPageBreaks(Axis axis) {
        for (int32_t left = ReadCount(stream_, sizeof(int32_t)); left > 0; --left) {
            const int32_t line = ReadLine(axis);
            tsHeaderSettings header = sheet_.GetHeaderSettings(axis, line);
            header.page_break = !header.page_break;
            sheet_.SetHeaderSettings(axis, line, std::move(header));
        }
    }

    void ReadPreferences(uint32_t end) {
        for (const Axis axis : kBothAxes) sheet_.LineOptions(axis).auto_fit = ReadFlag();
        sheet_.RestoreAutoRecalc(ReadFlag());
        sheet_.Settings().references_shown = ReadFlag();
        if (stream_.GetPosition() < end) zoom_ = stream_.GetLong();
    }

    void ApplyZoom() {
        sheet_.SetZoom(zoom_);
        const double factor = sheet_.GetZoomFactor();
        if (factor == 1) return;
        // That has given the headers the sizes that suit their font.
        const auto zoomed = [&](uint16_t twips) {
            const double pixels = std::round(factor * twips * gScreenDpiX / kTwipsPerInch);
            return static_cast<int32_t>(std::min<double>(pixels, kLargestLineSize));
        };
        SetHeaderSizes(sheet_, {zoomed(header_twips_[Axis::kRows]), zoomed(header_twips_[Axis::kColumns])});
    }

    tsTessera& sheet_;
    VStream& stream_;
    const bool older_kind_;
    const uint32_t version_;
    /// Of the columns' headers, and the rows'.
    PerAxis<uint16_t> header_twips_;
    StoredFreeze freeze_;
    int32_t zoom_ = 100;
};

/// A failed read may leave a sheet that cannot be worked in.
void MakeUsable(tsTessera& sheet) {
    sheet.SetRestoring(false);
    if (!sheet.IsFrozen()) sheet.SetSplitBarSize(kSplitBarSize);
    if (!sheet.GetGridEnd().IsCell()) sheet.ResetToNewDocument();
}

}  // namespace
}  // namespace native_format

using namespace native_format;

tsDocumentMagic ClassifyMagic(OSType magic) {
    if (IsMagic(magic, kMagic) || IsMagic(magic, kOlderMagic)) return tsDocumentMagic::kNative;
    return IsMagic(magic, kLegacyMagic) ? tsDocumentMagic::kLegacy : tsDocumentMagic::kUnknown;
}

uint32_t CheckDocumentStart(VStream& stream) {
    const uint32_t start = stream.GetPosition();
    const OSType magic = stream.GetUnsignedLong();
    if (ClassifyMagic(magic) != tsDocumentMagic::kNative) throw tsLanguageError(kErrorNotADocument);
    if (magic != kMagic && magic != kOlderMagic) {
        stream.SetByteOrders(stream.NeedsSwap() ? ByteOrder::kNative : ByteOrder::kBigEndian,
                             ByteOrder::kNative);
    }
    const uint32_t version = stream.GetUnsignedLong();
    CheckStream(stream);
    if (version > kDocumentVersion) throw tsLanguageError(kErrorNewerVersion);
    stream.SetPosition(start);
    return version;
}

uint32_t ReadDocument(tsTessera& sheet, VStream& stream) {
    CheckDocumentStart(stream);
    const bool older_kind = stream.GetUnsignedLong() == kOlderMagic;
    const uint32_t version = stream.GetUnsignedLong();

    sheet.ClearDocument();
    sheet.RequestRedraw();
    const StUndoSuspension no_undo(sheet.UndoMgr());
    try {
        Reader(sheet, stream, older_kind, version).Read();
    } catch (...) {
        MakeUsable(sheet);
        throw;
    }
    sheet.UpdateStyleSheetCommand();
    return version;
}
