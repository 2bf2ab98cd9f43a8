/*
 * Checks the start of a native document, reads it, and puts the result into a sheet. ReadDocument
 * validates the magic and the version, has ReadRecords turn the whole stream into a
 * StoredDocument, and clears the sheet only then, so a damaged stream throws with the old content
 * still in place. Filler moves the plain data into the sheet in a fixed order: grid, cells, lists,
 * view, selection, panes, and last what depends on the host. It takes the stored document apart as
 * it goes, so one StoredDocument fills one sheet once. If filling throws, MakeUsable repairs the
 * sheet's basic state and the error goes on to the caller.
 */
#include "documents/import_target.h"
#include "documents/native/native_document.h"
#include "documents/native/native_format.h"
#include "documents/native/native_records.h"
#include "host/package/area_object.h"
#include "model/allowed_names.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/stored_data.h"
#include "sheet/content/header.h"
#include "sheet/content/open_document.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/resize_lines.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/line_looks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/streams/stream.h"

namespace native_format {
namespace {

// Recognized by ClassifyMagic only so that callers can tell it apart; CheckDocumentStart refuses
// it like an unknown one.
constexpr OSType kLegacyMagic = FourCC("Obss");

// True in either byte order, so a document from a machine of the other order is recognized before
// the stream has been told to swap.
bool IsMagic(OSType found, OSType magic) {
    return found == magic || found == ByteSwapped(magic);
}

/// Puts a document into a cleared sheet.
class Filler {
public:
    // open_document_ is made before anything is filled, so that FollowHost can ask at the end
    // whether this document is still the open one.
    Filler(tsTessera& sheet, StoredDocument& document)
        : sheet_(sheet), document_(document), open_document_(sheet) {}

    // The order matters. Lines must exist before cells, titles and the selection refer to them,
    // the zoom must be set before the header sizes are corrected for it, and the host is followed
    // last because its methods may change the sheet.
    void Fill() {
        sheet_.Document().info = document_.info;
        FillGrid();
        FillCells();
        FillLists();
        FillView();
        FillSelection();
        FillPanes();
        FollowHost();
    }

private:
    // Converts the stored band size, which is kept unzoomed in twips, and caps it while it is
    // still a double. At 96 dots per inch 300 twips give 20 pixels, and with a factor of 1.5 they
    // give 30.
    [[nodiscard]] int32_t HeaderPixels(Axis axis, double factor = 1) const {
        const double pixels = PixelsFromTwips(factor * document_.lines[axis].header_twips);
        return static_cast<int32_t>(std::min<double>(pixels, kLargestLineSize));
    }

    // Sets both line counts first, then the sizes, titles and page breaks of each axis. Entries
    // for lines outside the grid are passed over, not treated as damage.
    void FillGrid() {
        sheet_.AllowedNames().SetDocumentRestriction(document_.restricted);
        for (const Axis axis : kBothAxes) {
            sheet_.SetLineCount(axis, document_.lines[axis].count);
            sheet_.Settings().frozen[axis] = {};
            sheet_.SetBandSize(HeaderOf(axis), HeaderPixels(axis));
        }
        for (const Axis axis : kBothAxes) {
            const StoredLines& lines = document_.lines[axis];
            const StResizeLines batch(sheet_, axis);
            sheet_.SetLineSize(axis, 0, lines.default_size);
            // A host may have made the grid smaller since these were set.
            const auto has = [&](int32_t line) { return line >= 1 && line <= lines.count; };
            for (const StoredLine& stored : lines.sizes) {
                if (!has(stored.line)) continue;
                sheet_.SetLineShown(axis, stored.line, stored.shown);
                sheet_.SetLineSize(axis, stored.line, stored.size);
            }
            for (const StoredTitle& stored : lines.titles) {
                if (has(stored.line))
                    sheet_.SetLineTitle(axis, stored.line, &stored.title, axis == Axis::kColumns);
            }
            for (const int32_t line : lines.page_breaks) {
                if (!has(line)) continue;
                tsHeaderSettings header = sheet_.GetHeaderSettings(axis, line);
                header.page_break = !header.page_break;
                sheet_.SetHeaderSettings(axis, line, std::move(header));
            }
        }
    }

    // Needs no range check: ReadRecords has already dropped the cells outside the final line
    // counts.
    void FillCells() {
        for (auto& [position, cell] : document_.cells) sheet_.SetCell(position, std::move(cell));
    }

    // Takes the styles over member by member instead of replacing the whole object, because the
    // stored one lacks the styles of whole lines.
    void FillLists() {
        tsDocumentStyles& styles = sheet_.Styles();
        tsDocumentStyles& stored = document_.styles;
        styles.default_cell = stored.default_cell;
        styles.default_header = stored.default_header;
        styles.custom_formats = std::move(stored.custom_formats);
        styles.fonts = std::move(stored.fonts);
        styles.input_filters = std::move(stored.input_filters);
        styles.style_sheets = std::move(stored.style_sheets);
        styles.range_styles = std::move(stored.range_styles);

        sheet_.CellNames() = std::move(document_.cell_names);
        sheet_.Edges() = std::move(document_.edges);
        sheet_.SavedSelection() = std::move(document_.saved_selection);
        sheet_.Pictures().Adopt(std::move(document_.pictures));
        if (document_.print_session) sheet_.Printing().SetPrintSession(std::move(document_.print_session));
        sheet_.Printing().Settings() = std::move(document_.print_settings);
    }

    void FillView() {
        tsSheetSettings& settings = sheet_.Settings();
        settings.grid_lines_shown = document_.grid_lines_shown;
        settings.grid_lines = document_.grid_lines;
        settings.pictures_shown = document_.pictures_shown;
        settings.page_breaks_shown = document_.page_breaks_shown;
        for (const Axis axis : kBothAxes) {
            const StoredLines& lines = document_.lines[axis];
            sheet_.ShowHeaders(axis, lines.headers_shown, /*force=*/false, tsFrozenLayout::kLeave);
            sheet_.SetScrollBars(axis, lines.scroll_bar_shown, Relayout::kYes);
        }
        // Only the older kind stores this flag. For other documents the optional is empty and the
        // menu bar stays as it is.
        if (tsSheetOwner* area = sheet_.GetArea(); area && document_.menu_bar_shown)
            area->ShowMenuToolBar(*document_.menu_bar_shown);
        // ReadShownGrid has already raised the line counts to at least this end, so the shown part
        // lies within the grid.
        if (const auto& end = document_.shown_grid_end) sheet_.SetGridSize(end->column, end->row);
        sheet_.SetZoom(document_.zoom);
        if (const double factor = sheet_.GetZoomFactor(); factor != 1) {
            // The zoom has given the headers the sizes that suit their font.
            SetHeaderSizes(sheet_, {HeaderPixels(Axis::kRows, factor), HeaderPixels(Axis::kColumns, factor)});
        }

        // Without a preferences block the sheet keeps the settings it has. The zoom above is
        // applied in any case, since it has a default of 100.
        if (!document_.preferences) return;
        for (const Axis axis : kBothAxes)
            sheet_.LineOptions(axis).auto_fit = document_.preferences->auto_fit[axis];
        sheet_.RestoreAutoRecalc(document_.preferences->auto_recalc);
        settings.references_shown = document_.preferences->references_shown;
    }

    void FillSelection() {
        SelectStoredRanges(sheet_, std::move(document_.selection), kChooseCell);
        // A stored current cell outside the grid matches neither branch, so the sheet keeps the
        // one it has. kNoCell is set as such, without scrolling.
        const tsCellPosition current = document_.current_cell;
        if (current == kNoCell) {
            sheet_.SetCurrentCell(kNoCell, ScrollIntoView::kNo, RedrawMode::kNone);
        } else if (!sheet_.ClipToGrid(tsRange::OfCell(current)).IsEmpty()) {
            sheet_.SetCurrentCell(current, ScrollIntoView::kYes, RedrawMode::kLater);
        }
    }

    // Prepare has to come before the splits and Apply after them, since the freeze works together
    // with the splits of both axes.
    void FillPanes() {
        document_.freeze.Prepare(sheet_);
        for (const Axis axis : kBothAxes) document_.lines[axis].splits.Apply(sheet_, axis);
        document_.freeze.Apply(sheet_);
    }

    /// The last step, with the whole document in the sheet: whatever brings it up to date with the host's
    /// data belongs here. That may call the host's methods, and insert rows.
    void FollowHost() {
        RecalcStoredResults();
        if (document_.linked_range) sheet_.Links().AdoptStoredRange(std::move(document_.linked_range));
        // The steps before this may have run methods of the host, which can close or replace the
        // document. The pictures are refreshed only if it is still the same one.
        if (open_document_.IsStillOpen()) sheet_.Pictures().RefreshFromSources();
    }

    /// Formulas keep the results that were saved with them, but for those over what the document does not
    /// hold: the host has other data now and, in a form, another area.
    void RecalcStoredResults() {
        if (!sheet_.IsAutoRecalc()) {
            // The setting has come after the cells, some of which follow changes even so.
            sheet_.RestoreAutoRecalc(true);
            sheet_.SetAutoRecalc(false);
        }
        // While the stored results are recalculated, those over areas are kept unless the sheet is
        // in a form. Afterwards they are kept only when the sheet is being printed.
        const AreaRole role = RoleOfReference(sheet_.GetAreaReference());
        tsDependencyManager& dependencies = sheet_.Dependencies();
        dependencies.KeepResultsOverAreas(role != AreaRole::kForm);
        const std::vector<tsBoundCell*> bound_cells = sheet_.Links().GetBoundCells();
        // Cells bound to the host's data may have new values, so whatever depends on them is
        // recalculated one cell at a time before the general pass.
        for (const tsBoundCell* cell : bound_cells)
            sheet_.RecalcRangeDependents(tsRange::OfCell(cell->GetPosition()));
        dependencies.RecalcStoredResults(NextCalcStamp(), !bound_cells.empty() || sheet_.Links().GetRange());
        dependencies.KeepResultsOverAreas(role == AreaRole::kPrinting);
    }

    tsTessera& sheet_;
    StoredDocument& document_;
    const tsOpenDocument open_document_;
};

/// Only a lack of memory ends the filling early. The sheet can then still be worked in.
void MakeUsable(tsTessera& sheet) {
    // An interrupted filling leaves the sheet in its restoring state, which has to end here. A
    // sheet left without any grid starts again as a new document.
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

// Leaves the stream back at the magic, with its byte order corrected, so ReadRecords can read from
// the start. Returns the version, and throws for a foreign magic, a failed stream or a version
// above kDocumentVersion.
uint32_t CheckDocumentStart(VStream& stream) {
    const uint32_t start = stream.GetPosition();
    const OSType magic = stream.GetUnsignedLong();
    if (ClassifyMagic(magic) != tsDocumentMagic::kNative) throw tsLanguageError(kErrorNotADocument);
    // The magic was accepted but equals neither constant, so it matched byte-swapped. The reading
    // order is turned round: a stream that swapped now reads natively, and one that did not now
    // reads big-endian. This must precede the version, which would otherwise be misread.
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
    StoredDocument document = ReadRecords(stream);

    // Both guards live until the function returns, so MakeUsable too runs with the replacement in
    // progress and undo suspended.
    const StReplacingDocument replacing = sheet.ClearDocument();
    sheet.RequestRedraw();
    const StUndoSuspension no_undo(sheet.UndoMgr());
    try {
        Filler(sheet, document).Fill();
    } catch (...) {
        MakeUsable(sheet);
        throw;
    }
    sheet.UpdateStyleSheetCommand();
    return document.version;
}
