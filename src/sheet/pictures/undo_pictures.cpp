#include "sheet/pictures/undo_pictures.h"

#include <algorithm>
#include <utility>

#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"

tsUndoPicturePresence::tsUndoPicturePresence(tsTessera&, tsUndoAction action,
                                             const std::vector<tsPicture*>& pictures)
    : tsUndoSwap(action) {
    for (tsPicture* picture : pictures) entries_.push_back({VWeakRef(picture)});
}

// The numbers are those at the moment of each removal, so that the last one removed is the first to return.
void tsUndoPicturePresence::Swap(tsTessera& sheet) {
    std::ranges::reverse(entries_);
    for (auto& [picture, removed, number] : entries_) {
        if (removed) {
            sheet.Pictures().Insert(number, std::move(removed));
        } else if (picture) {
            number = sheet.Pictures().GetNumber(*picture);
            removed = sheet.Pictures().Take(number);
            if (removed) removed->SetSelected(false);
        }
    }
    sheet.MarkChanged();
    sheet.Invalidate();
}

tsUndoPictureSettings::tsUndoPictureSettings(tsTessera&, const std::vector<tsPicture*>& pictures,
                                             std::unique_ptr<tsPicture> former_source)
    : tsUndoSwap(tsUndoAction::kMove), former_source_(std::move(former_source)) {
    for (tsPicture* picture : pictures) entries_.push_back({VWeakRef(picture), picture->Settings()});
}

void tsUndoPictureSettings::Swap(tsTessera& sheet) {
    for (auto& [picture, settings] : entries_) {
        if (!picture) continue;
        std::swap(settings, picture->Settings());
        if (former_source_) picture->ExchangeSource(*former_source_);
    }
    sheet.MarkChanged();
    sheet.Invalidate();
}
