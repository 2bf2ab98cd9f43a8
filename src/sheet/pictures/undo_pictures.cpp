#include "sheet/pictures/undo_pictures.h"

#include <algorithm>
#include <utility>

#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// A picture stays beside lines that go, and where it is when only cells move.
void Follow(const tsTessera& sheet, tsPictureSettings& settings, const tsSheetChange& change) {
    if (!LinesOf(change)) return;
    if (const std::optional<tsCellPosition> anchor = PositionAfter(settings.anchor, change)) {
        settings.anchor = *anchor;
    } else {
        const tsLineSpan& gone = std::get<tsDeletion>(change).lines;
        settings.anchor[gone.axis] = std::max(std::min(gone.first, sheet.Lines(gone.axis).GetCount()), 1);
    }
}

}  // namespace

tsUndoPicturePresence::tsUndoPicturePresence(tsTessera&, tsUndoAction action,
                                             const std::vector<tsPicture*>& pictures)
    : tsUndoSwap(action) {
    for (tsPicture* picture : pictures) entries_.push_back({VWeakRef(picture)});
}

// The sheet sees to the pictures that it has.
void tsUndoPicturePresence::Follow(tsTessera& sheet, const tsSheetChange& change) {
    for (const Entry& entry : entries_) {
        if (entry.removed) ::Follow(sheet, entry.removed->Settings(), change);
    }
}

bool tsUndoPicturePresence::MeetsLockedPicture() const {
    return std::ranges::any_of(entries_, [](const Entry& entry) {
        return !entry.removed && entry.picture && entry.picture->Settings().locked;
    });
}

// The numbers are those at the moment of each removal, so that the last one removed is the first to return.
void tsUndoPicturePresence::Swap(tsTessera& sheet) {
    std::ranges::reverse(entries_);
    tsCellPosition anchor;
    for (auto& [picture, removed, number] : entries_) {
        if (removed) {
            sheet.Pictures().Insert(number, std::move(removed));
        } else if (picture) {
            number = sheet.Pictures().GetNumber(*picture);
            removed = sheet.Pictures().Take(number);
            if (!removed) continue;
            if (removed->IsSelected()) anchor = removed->Settings().anchor;
            removed->SetSelected(false);
        }
    }
    sheet.MarkChanged();
    sheet.Invalidate();
    // It had the selection in place of the cells, and what is typed next would go nowhere. Who deletes it by
    // hand selects a cell once that is recorded, so that what a method does then belongs to the same step.
    if (sheet.UndoMgr().IsRunning() && !sheet.HasCurrentCell() &&
        sheet.IsRangeInGrid(tsRange::OfCell(anchor)))
        sheet.SelectCell(anchor, SelectionChange::kReplace, anchor, RedrawMode::kNow);
}

tsUndoPictureSettings::tsUndoPictureSettings(tsTessera&, const std::vector<tsPicture*>& pictures,
                                             std::unique_ptr<tsPicture> former_source, bool locks)
    : tsUndoSwap(tsUndoAction::kMove), former_source_(std::move(former_source)) {
    for (tsPicture* picture : pictures) entries_.push_back({VWeakRef(picture), picture->Settings(), locks});
}

void tsUndoPictureSettings::Follow(tsTessera& sheet, const tsSheetChange& change) {
    for (Entry& entry : entries_) ::Follow(sheet, entry.settings, change);
}

bool tsUndoPictureSettings::MeetsLockedPicture() const {
    return std::ranges::any_of(entries_, [](const Entry& entry) {
        return entry.picture && entry.picture->Settings().locked && !entry.left_locked;
    });
}

void tsUndoPictureSettings::Swap(tsTessera& sheet) {
    for (auto& [picture, settings, left_locked] : entries_) {
        if (!picture) continue;
        std::swap(settings, picture->Settings());
        left_locked = picture->Settings().locked;
        if (former_source_) picture->ExchangeSource(*former_source_);
    }
    sheet.MarkChanged();
    sheet.Invalidate();
}
