#include "sheet/editing/clipboard.h"

#include <algorithm>
#include <new>
#include <optional>

#include "core/memory/memory_reserve.h"
#include "graphics/pictures/image_data.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/host_refusals.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/open_document.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/paste_text.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/range_picture.h"
#include "sheet/tessera.h"
#include "values/streams/handle_stream.h"

namespace {

/// Formulas follow every change but that of the host's data behind cells, here or in another area, of which
/// the host may not have told.
void RecalculateAfterPaste(tsTessera& sheet) {
    const tsSheetLinks& links = sheet.Links();
    const bool all_follow = sheet.IsAutoRecalc() && links.GetBoundCells().empty() && !links.GetRange() &&
                            !sheet.Dependencies().ReadsOtherAreas();
    sheet.Recalculate(all_follow ? tsRecalculation::kPending : tsRecalculation::kAll);
}

/// False when the picture has data that the clipboard does not take.
bool PutPicture(const tsPicture& picture) {
    return gClipScrap->Clear() &&
           (!picture.GetPictureData() || gClipScrap->PutPicture(*picture.GetPictureData()));
}

/// All of it or, when the clipboard does not take something, false. If there is no memory for a copy, the
/// clipboard keeps what it has.
MAY_RUN_HOST bool PutCells(tsTessera& sheet) {
    std::optional<StPrefetchedRows> linked_rows;
    std::optional<std::wstring> text = L"";
    std::unique_ptr<VImageData> picture;
    if (sheet.GetSelection().size() == 1) {
        const tsRange range = TrimToUsedCells(sheet, sheet.GetSelection().front());
        linked_rows.emplace(sheet, range);
        text = TextOfCells(sheet, range);
        // There is none for very many cells, of which the person is told below. But if all of them are blank,
        // other programs lack nothing.
        if (!text && sheet.GetUsedExtent(range).row == 0) text = L"";
        // None is made of very many cells.
        picture = GetRangePicture(sheet, range);
    }
    VOwnedHandle block;
    VHandleStream stream(block);
    if (WriteCellBlock(sheet, stream, sheet.GetSelection()) != kNoError) throw std::bad_alloc();

    // From here on, the clipboard has lost what it had.
    if (!VMemoryReserve::Renew()) throw std::bad_alloc();
    if (!gClipScrap->Clear()) return false;
    if (text && !text->empty() && !gClipScrap->PutText(VText(*text))) return false;
    // Not every one has a form for the clipboard.
    if (picture) gClipScrap->PutPicture(*picture);
    if (!gClipScrap->PutHandle(kCellBlockFlavor, block.Get())) return false;
    if (!text) AlertUser(sheet, tsMessage::kTooManyForOthers);
    return true;
}

/// Whoever cuts cells moves what belongs together, and then uses or deletes the place that looks empty.
bool LeavesHiddenCells(const tsTessera& sheet, const VCellRangeList& selected) {
    for (const tsRange& range : selected) {
        for (const auto [position, cell] : sheet.CellsIn(range)) {
            if (!cell->IsEmpty() && !IsCellCopied(sheet, position)) return true;
        }
    }
    return false;
}

/// Where nothing can be selected, a person only looks at the sheet. A picture needs no current cell.
bool MayPastePicture(const tsTessera& sheet) {
    return !sheet.Turn().DoLocksHold() || sheet.Options().selection_mode != SelectionKind::kNothing;
}

/// The new picture takes the selection from the cells.
void PastePicture(tsTessera& sheet, std::unique_ptr<VImageData> data) {
    tsPictureList& pictures = sheet.Pictures();
    const tsCellPosition anchor = pictures.GetPlaceForNew();
    sheet.DeselectAll(kChooseCell, RedrawMode::kInvalidate);
    pictures.AppendWithUndo(std::make_unique<tsPicture>(anchor, std::move(data)));
    pictures.SelectOnly(pictures.GetPicture(pictures.GetCount()));
}

/// Answers what keeps it from pasting, if anything does.
MAY_RUN_HOST std::optional<tsMessage> PasteRichestFlavor(tsTessera& sheet, const tsContentFlags& what) {
    const VAnswer<OSType> flavor =
        gClipScrap->FindFlavor({kCellBlockFlavor, kUnicodeTextFlavor, kTextFlavor, kPictureFlavor});
    if (flavor.IsRefused()) return tsMessage::kClipboardIsBusy;
    const bool has_cells = *flavor != 0 && *flavor != kPictureFlavor;
    const bool has_place = has_cells ? HasPlaceForCells(sheet) : MayPastePicture(sheet);
    if (*flavor != 0 && !has_place) {
        VSystem::Beep();
    } else if (*flavor == kCellBlockFlavor) {
        VOwnedHandle block = gClipScrap->GetData(kCellBlockFlavor);
        if (!block.Get()) return tsMessage::kClipboardIsBusy;
        VHandleStream stream(block);
        StEdit edit(sheet, tsReport::kYes, tsFitRows::kNo);
        const VError error = ReadCellBlock(edit, stream, what, tsWhenBound::kEmpty);
        if (error == kErrorCellBlockShape) return tsMessage::kPasteDoesNotFit;
        if (error != kNoError) return tsMessage::kCopiedCellsNotRead;
        RecalculateAfterPaste(sheet);
    } else if (*flavor == kUnicodeTextFlavor || *flavor == kTextFlavor) {
        const std::optional<VText> text = gClipScrap->GetText();
        if (!text) return tsMessage::kClipboardIsBusy;
        const std::optional<tsMessage> reason = PasteText(sheet, *text);
        RecalculateAfterPaste(sheet);
        return reason;
    } else if (std::unique_ptr<VImageData> picture = gClipScrap->GetPicture()) {
        PastePicture(sheet, std::move(picture));
    } else if (*flavor != 0) {
        return tsMessage::kClipboardIsBusy;
    }
    return std::nullopt;
}

}  // namespace

bool CopySelection(tsTessera& sheet) {
    const StUnreadData unread;
    bool is_put = false;
    {
        const StCalcRequest request;
        ComputeFormulas(sheet, sheet.GetSelection());
        const std::vector<tsPicture*> pictures = sheet.Pictures().GetSelected();
        is_put = pictures.empty() ? PutCells(sheet) : PutPicture(*pictures.front());
    }
    // A person is told what is missing; a program would not know.
    if (!is_put || (unread.Any() && !sheet.Turn().IsPersonTold())) {
        gClipScrap->Clear();  // Half a copy would be pasted as if it were the whole.
        TellWhyNot(sheet, MessageText(tsMessage::kClipboardIsBusy));
        return false;
    }
    if (unread.Any()) AlertUser(sheet, tsMessage::kCopiedNotAll);
    return true;
}

void CutSelection(tsTessera& sheet, const tsContentFlags& what) {
    if (!PrepareForCommand(sheet)) return;
    const int32_t picture_count = sheet.Pictures().CountSelected();
    if (picture_count > 1) return TellWhyNot(sheet, MessageText(tsMessage::kCutPicturesSingly));
    // Copying computes formulas, and so may run methods of the host that select, hide or move other cells, or
    // open another document. What such a method sorts has to be in order before the cells are chosen.
    const tsOpenDocument document(sheet);
    ComputeFormulas(sheet, sheet.GetSelection());
    const StCellMoves moves(sheet);
    // Hidden contents are in no copy. A program's command leaves them, and the gate refuses them to a person.
    const VCellRangeList selected = tsLocks(sheet).WithoutTitles(sheet.GetSelection());
    const VCellRangeList taken =
        sheet.Turn().DoLocksHold() ? PartsInShownLines(sheet, selected) : CopiedParts(sheet, selected);
    tsClearing cut{.bound = tsWhenBound::kUnbind, .keeps_records = true, .cells = taken};
    // Asked first, as a copy replaces what is on the clipboard, and perhaps nowhere else.
    if (picture_count == 0 && !MayClearCells(sheet, what, cut)) return;
    const bool takes_contents = picture_count == 0 && (what.values || what.other_contents);
    if (takes_contents && taken != selected && MeansShownCells(sheet) && LeavesHiddenCells(sheet, selected))
        return TellWhyNot(sheet, MessageText(tsMessage::kCutLeavesHidden));
    if (!CopySelection(sheet) || !document.IsStillOpen()) return;
    if (picture_count > 0) return sheet.Pictures().DeleteSelected();
    cut.cells = moves.Follow(taken);
    ClearCells(sheet, what, cut);
}

void PasteClipboard(tsTessera& sheet, const tsContentFlags& what) {
    if (!PrepareForCommand(sheet)) return;
    if (const auto reason = PasteRichestFlavor(sheet, what)) TellWhyNot(sheet, MessageText(*reason));
    // The host has gone from record to record.
    sheet.Links().LoadRecordOf(sheet.GetCurrentCell());
}

void SelectEverything(tsTessera& sheet) {
    if (sheet.Pictures().CountSelected() == 0) {
        if (!MaySelect(sheet, {tsRange::WholeSheet()})) return;
        // Nobody can type into the titles.
        const tsRange cells = tsLocks(sheet).WithoutTitles(tsRange::WholeSheet());
        sheet.SelectAll(FindShownCell(sheet, {cells}), RedrawMode::kNow);
        return;
    }
    sheet.Pictures().SelectAll();
    sheet.MarkChanged();
}
