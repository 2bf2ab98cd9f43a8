#include "sheet/editing/clipboard.h"

#include <algorithm>
#include <span>

#include "graphics/pictures/image_data.h"
#include "host/scrap/clip_scrap.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/content/pending_cells.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/editing/fit_rows.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/user_messages.h"
#include "sheet/input/user_actions.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"
#include "sheet/undo/host_records.h"
#include "sheet/undo/undo_manager.h"
#include "sheet/view/range_picture.h"
#include "values/streams/handle_stream.h"

namespace {

struct Field {
    tsCellPosition cell;
    std::wstring text;
};

/// The length of a first field in quotes that has separators in it, as other spreadsheets write a text of
/// several lines. 0 if there is none: any other quotes are a part of the text.
size_t LengthOfQuotedField(std::wstring_view text) {
    if (!text.starts_with(L'"')) return 0;
    size_t end = text.find(L'"', 1);
    while (end != text.npos && text.substr(end).starts_with(L"\"\"")) end = text.find(L'"', end + 2);
    if (end == text.npos) return 0;
    const std::wstring_view behind = text.substr(end + 1, 1);
    const bool ends_field = behind.empty() || behind == L"\t" || behind == L"\r";
    return ends_field && text.substr(0, end).find_first_of(L"\t\r\n") != text.npos ? end + 1 : 0;
}

std::wstring TextInQuotes(std::wstring_view field) {
    std::wstring text;
    for (size_t at = 1; at + 1 < field.size(); ++at) {
        // Lines are broken here as they are when they are typed, or equal texts would differ.
        text += field[at] == L'\n' ? L'\r' : field[at];
        const std::wstring_view pair = field.substr(at, 2);
        if (pair == L"\"\"" || pair == L"\r\n") ++at;
    }
    return text;
}

/// The fields that are not empty. Throws when a sheet cannot have the cell of one.
std::vector<Field> SplitIntoFields(std::wstring_view text, tsCellPosition start) {
    std::vector<Field> fields;
    for (tsCellPosition cell = start; !text.empty();) {
        const size_t quoted = LengthOfQuotedField(text);
        const size_t length = quoted > 0 ? quoted : std::min(text.find_first_of(L"\t\r"), text.size());
        if (length > 0) {
            RequirePossibleCell(cell);
            const std::wstring_view field = text.substr(0, length);
            fields.push_back({cell, quoted > 0 ? TextInQuotes(field) : std::wstring(field)});
        }
        text.remove_prefix(length);

        cell = text.starts_with(L'\t') ? tsCellPosition{cell.column + 1, cell.row}
                                       : tsCellPosition{start.column, cell.row + 1};
        text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<size_t>(1, text.size()));
    }
    return fields;
}

/// `cell` is where the field's cell is now.
void EnterField(tsTessera& sheet, const Field& field, tsCellPosition cell, tsMakeCurrent make_current,
                tsRowRecords& records) {
    auto text = std::make_unique<VText>(field.text);
    const tsCellData* content = sheet.GetContent(cell);
    if (content && content->IsLinked()) {
        if (sheet.IsCommandRunning() || CheckEntryForHost(sheet, cell, *text))
            StoreInHost(sheet, cell, std::move(text), make_current, cell == field.cell ? &records : nullptr);
        return;
    }
    sheet.UndoMgr().Add<tsUndoCellValue>(cell, make_current);
    sheet.SetCell(cell, sheet.MakeCellFromValue(cell, std::move(text)));
    sheet.RecordChangedCell(cell);
}

/// As one undo step.
void EnterFields(tsTessera& sheet, std::span<const Field> fields) {
    if (fields.empty()) return;
    std::vector<tsCellPosition> targets;
    for (const Field& field : fields) targets.push_back(field.cell);
    StPendingCells cells(sheet, std::move(targets));
    const auto find_entered = [&] {
        tsRange entered = tsRange::OfCell(cells.GetAll().front());
        for (const tsCellPosition cell : cells.GetAll()) entered = entered.Union(tsRange::OfCell(cell));
        return entered;
    };
    GrowGridToHold(sheet, find_entered().BottomRight());

    const StUndoGroup step(sheet.UndoMgr());
    const uint32_t document = sheet.Document().serial_number;
    tsRowRecords records(sheet, {find_entered()});
    for (const Field& field : fields) {
        const tsCellPosition cell = cells.TakeNext();
        GrowGridToHold(sheet, cell);  // The method below may have deleted rows or columns.
        EnterField(sheet, field, cell, tsMakeCurrent{&field == &fields.front() || &field == &fields.back()},
                   records);
        // The host hears of each cell in turn, as if it were typed: what its method fills in beside a cell
        // must not come after the fields that follow, nor may the method read results that this one makes
        // stale.
        sheet.ContentChanged(tsRange::OfCell(cell));
        sheet.SendCellChangedEvents();
        if (sheet.IsClosing() || sheet.Document().serial_number != document) return;
    }
    // The methods may have changed what these read.
    sheet.RecalcVolatileCells();
    GrowRowsToFit(sheet, find_entered());
    sheet.MarkChanged();
}

/// Formulas follow every change but that of the host's data behind cells, here or in another area, of which
/// the host may not have told.
void RecalculateAfterPaste(tsTessera& sheet) {
    const tsSheetLinks& links = sheet.Links();
    const bool all_follow = sheet.IsAutoRecalc() && links.GetLinkedCells().empty() && !links.GetRange() &&
                            !sheet.Dependencies().ReadsOtherAreas();
    sheet.Recalculate(all_follow ? tsRecalculation::kPending : tsRecalculation::kAll);
}

/// A program's command fails then.
void TellWhyNot(const tsTessera& sheet, tsMessage reason) {
    if (sheet.IsCommandRunning()) return StHostRefusals::Note();
    AlertUser(sheet, reason);
}

/// False when the picture has data that the clipboard does not take.
bool PutPicture(const tsPicture& picture) {
    return !picture.GetPictureData() || gClipScrap->PutPicture(*picture.GetPictureData());
}

/// All of it or, when the clipboard does not take something, false.
bool PutCells(tsTessera& sheet, tsCopyForms forms) {
    std::optional<StPrefetchedRows> linked_rows;
    std::optional<std::wstring> text = L"";
    if (sheet.GetSelection().size() == 1) {
        const tsRange range = TrimToUsedCells(sheet, sheet.GetSelection().front());
        linked_rows.emplace(sheet, range);
        if (forms.text) text = TextOfCells(sheet, range);
        // Nobody misses that of blank cells.
        if (!text && sheet.GetUsedExtent(range).row == 0) text = L"";
        if (text && !text->empty() && !gClipScrap->PutText(VText(*text))) return false;
        // No picture is made of very many cells, and not every one has a form for the clipboard.
        if (const auto picture = forms.picture ? GetRangePicture(sheet, range) : nullptr)
            gClipScrap->PutPicture(*picture);
    }

    VOwnedHandle block;
    VHandleStream stream(block);
    if (WriteCellBlock(sheet, stream, sheet.GetSelection()) != kNoError ||
        !gClipScrap->PutHandle(kCellBlockFlavor, block.Get()))
        return false;
    if (!text) AlertUser(sheet, tsMessage::kTooManyForOthers);
    return true;
}

/// The new picture takes the selection from the cells.
void PastePicture(tsTessera& sheet, std::unique_ptr<VImageData> data) {
    const tsCellPosition anchor = sheet.HasCurrentCell() ? sheet.GetCurrentCell() : tsCellPosition{1, 1};
    sheet.DeselectAll(kChooseCell, RedrawMode::kInvalidate);
    tsPictureList& pictures = sheet.Pictures();
    pictures.AppendWithUndo(std::make_unique<tsPicture>(anchor, std::move(data)));
    pictures.SelectOnly(pictures.GetPicture(pictures.GetCount()));
}

/// Answers what keeps it from pasting, if anything does.
std::optional<tsMessage> PasteRichestFlavor(tsTessera& sheet, const tsContentFlags& what) {
    const VAnswer<OSType> flavor =
        gClipScrap->FindFlavor({kCellBlockFlavor, kUnicodeTextFlavor, kTextFlavor, kPictureFlavor});
    if (flavor.IsRefused()) return tsMessage::kClipboardIsBusy;
    if (*flavor == kCellBlockFlavor) {
        VOwnedHandle block = gClipScrap->GetData(kCellBlockFlavor);
        if (!block.Get()) return tsMessage::kClipboardIsBusy;
        VHandleStream stream(block);
        const VError error = ReadCellBlock(sheet, stream, what);
        if (error == kErrorCellBlockShape) return tsMessage::kPasteDoesNotFit;
        if (error != kNoError) return tsMessage::kCopiedCellsNotRead;
        RecalculateAfterPaste(sheet);
    } else if (*flavor == kUnicodeTextFlavor || *flavor == kTextFlavor) {
        const std::optional<VText> text = gClipScrap->GetText();
        if (!text) return tsMessage::kClipboardIsBusy;
        PasteText(sheet, *text);
        RecalculateAfterPaste(sheet);
    } else if (std::unique_ptr<VImageData> picture = gClipScrap->GetPicture()) {
        PastePicture(sheet, std::move(picture));
    } else if (*flavor != 0) {
        return tsMessage::kClipboardIsBusy;
    }
    return std::nullopt;
}

}  // namespace

bool CopySelection(tsTessera& sheet, tsCopyForms forms) {
    const StUnreadData unread;
    const tsPicture* picture = sheet.Pictures().GetFirstSelected();
    if (!gClipScrap->Clear() || !(picture ? PutPicture(*picture) : PutCells(sheet, forms))) {
        gClipScrap->Clear();  // Half a copy would be pasted as if it were the whole.
        TellWhyNot(sheet, tsMessage::kClipboardIsBusy);
        return false;
    }
    if (unread.Any()) AlertUser(sheet, tsMessage::kCopiedNotAll);
    return true;
}

void CutSelection(tsTessera& sheet, const tsContentFlags& what) {
    sheet.EndEditing(tsEditEnd::kStore);
    const int32_t picture_count = sheet.Pictures().CountSelected();
    if (picture_count > 1 && !sheet.IsCommandRunning())
        return AlertUser(sheet, tsMessage::kCutPicturesSingly);
    if (picture_count == 0 && !SeesSelection(sheet)) return;
    // Copying computes formulas, and so may run methods of the host that select or hide other cells.
    const VCellRangeList copied = CopiedParts(sheet, tsEditGate(sheet).WithoutTitles(sheet.GetSelection()));
    if (!CopySelection(sheet)) return;
    if (picture_count > 0) return sheet.Pictures().DeleteSelected();
    const tsClearing cut{.keeps_bound_values = true, .keeps_records = true, .cells = copied};
    if (MayClearCells(sheet, what, cut)) ClearCells(sheet, what, cut);
}

void PasteClipboard(tsTessera& sheet, const tsContentFlags& what) {
    if (const auto reason = PasteRichestFlavor(sheet, what)) TellWhyNot(sheet, *reason);
    sheet.UpdateEntryBar();
}

void PasteText(tsTessera& sheet, std::wstring_view text) {
    sheet.EndEditing(tsEditEnd::kStore);
    const tsCellPosition start = sheet.HasCurrentCell() ? sheet.GetCurrentCell() : tsCellPosition{1, 1};
    const std::vector<Field> fields = SplitIntoFields(text, start);
    tsMessage reason = tsMessage::kCellsAreLocked;
    const auto refused = std::find_if(fields.begin(), fields.end(), [&](const Field& field) {
        const VAnswer<bool> is_writable = IsCellWritable(sheet, field.cell);
        if (is_writable.IsRefused()) reason = tsMessage::kHostTookNotAll;
        return is_writable.IsRefused() || !*is_writable;
    });

    if (refused == fields.end() || !sheet.UndoMgr().IsRecording())
        EnterFields(sheet, {fields.begin(), refused});
    if (refused != fields.end()) TellWhyNot(sheet, reason);
}

void SelectEverything(tsTessera& sheet) {
    if (sheet.Pictures().CountSelected() == 0) {
        if (!sheet.IsCommandRunning() && !sheet.MayPersonSelect({tsRange::WholeSheet()})) return;
        // Nobody can type into the titles.
        const tsRange cells = tsEditGate(sheet).WithoutTitles(tsRange::WholeSheet());
        sheet.SelectAll(FindShownCell(sheet, {cells}), RedrawMode::kNow);
        return;
    }
    sheet.Pictures().SelectAll();
    sheet.MarkChanged();
}
