#include "sheet/pictures/undo_pictures.h"

#include <algorithm>
#include <utility>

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

/// Gives the settings that are still as `from` has them the values of `to`.
void Exchange(tsPictureSettings& settings, const tsPictureSettings& from, const tsPictureSettings& to) {
    for (const Axis axis : kBothAxes) {
        if (settings.anchor[axis] == from.anchor[axis] && settings.offset[axis] == from.offset[axis]) {
            settings.anchor[axis] = to.anchor[axis];
            settings.offset[axis] = to.offset[axis];
        }
        if (settings.size[axis] == from.size[axis]) settings.size[axis] = to.size[axis];
    }
    const auto exchange = [&](auto member) {
        if (settings.*member == from.*member) settings.*member = to.*member;
    };
    exchange(&tsPictureSettings::display_mode);
    exchange(&tsPictureSettings::behind_cells);
    exchange(&tsPictureSettings::locked);
    exchange(&tsPictureSettings::keep_size);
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

void tsUndoPictureSettings::Set(tsPicture& picture, const tsPictureSettings& settings) {
    entries_.push_back({VWeakRef(&picture), picture.Settings(), settings});
}

bool tsUndoPictureSettings::TakeOver(const tsUndo& next) {
    const auto* nudge = dynamic_cast<const tsUndoPictureSettings*>(&next);
    const auto goes_on = [](const Entry& before, const Entry& after) {
        return before.picture && before.picture == after.picture && before.present == after.other;
    };
    if (!nudge || nudge_ == tsNudge::kNo || nudge->nudge_ == tsNudge::kNo ||
        !std::ranges::equal(entries_, nudge->entries_, goes_on))
        return false;
    for (size_t index = 0; index < entries_.size(); ++index)
        entries_[index].present = nudge->entries_[index].present;
    return true;
}

void tsUndoPictureSettings::Follow(tsTessera& sheet, const tsSheetChange& change) {
    for (Entry& entry : entries_) {
        ::Follow(sheet, entry.present, change);
        ::Follow(sheet, entry.other, change);
    }
}

bool tsUndoPictureSettings::MeetsLockedPicture() const {
    return std::ranges::any_of(entries_, [](const Entry& entry) {
        return entry.picture && entry.picture->Settings().locked && !entry.present.locked;
    });
}

void tsUndoPictureSettings::Swap(tsTessera& sheet) {
    for (auto& [picture, present, other] : entries_) {
        if (picture) Exchange(picture->Settings(), present, other);
        std::swap(present, other);
    }
    if (other_source_ && entries_.front().picture) entries_.front().picture->ExchangeSource(*other_source_);
    sheet.MarkChanged();
    sheet.Invalidate();
}
