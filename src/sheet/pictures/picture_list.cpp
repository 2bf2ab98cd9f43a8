/*
 * Keeps the pictures of a sheet in drawing order, and passes changes to their selection, place and
 * source on to them. A picture's number is its index plus one, so it shifts whenever one below it
 * is taken out or put in. Changes that can be undone go through `ChangePictures`, `DeletePictures`
 * and `RecordAddedPictures`, which call back into this list; `Append`, `Take`, `Insert` and
 * `Follow` record nothing themselves. Code that may run the host holds weak references, since the
 * list can change under it.
 */
#include "sheet/pictures/picture_list.h"

#include <algorithm>

#include "graphics/pictures/image_data.h"
#include "graphics/shapes/region.h"
#include "host/engine/engine_object.h"
#include "model/stored_data.h"
#include "sheet/pictures/picture_handles.h"
#include "sheet/pictures/undo_pictures.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
/// A picture without data.
constexpr int32_t kSmallestStoredPicture = 38;

}  // namespace

std::vector<std::unique_ptr<tsPicture>> ReadPictures(VStream& stream) {
    ReadVersion(stream, kVersion);
    std::vector<std::unique_ptr<tsPicture>> pictures;
    for (int32_t left = ReadCount(stream, kSmallestStoredPicture); left > 0; --left)
        pictures.push_back(std::make_unique<tsPicture>(stream));
    return pictures;
}

// Accepts 1 to the count. `Take` and `DeletePicture` rely on the null for any other number,
// including the 0 by which `GetNumber` reports an absent picture.
tsPicture* tsPictureList::GetPicture(int32_t number) const {
    return number >= 1 && number <= GetCount() ? pictures_[number - 1].get() : nullptr;
}

int32_t tsPictureList::AddPicture(tsCellPosition anchor, std::unique_ptr<VEngineObject> source,
                                  tsAsker chooser) {
    return Append(std::make_unique<tsPicture>(anchor, std::move(source), chooser, sheet_.AllowedNames()));
}

int32_t tsPictureList::AddPictureFromData(tsCellPosition anchor, std::unique_ptr<VImageData> data) {
    return Append(std::make_unique<tsPicture>(anchor, std::move(data)));
}

int32_t tsPictureList::Append(std::unique_ptr<tsPicture> picture) {
    pictures_.push_back(std::move(picture));
    sheet_.MarkChanged();
    return GetCount();
}

bool tsPictureList::DeletePicture(int32_t number) {
    if (!Take(number)) return false;
    sheet_.MarkChanged();
    return true;
}

tsCellPosition tsPictureList::GetPlaceForNew() const {
    if (sheet_.HasCurrentCell()) return sheet_.GetCurrentCell();
    const VSplittedPane* pane = sheet_.GetCurrentPane();
    const auto first_shown = [&](Axis axis) {
        // Each axis is looked up by itself in the current pane, and a line below 1 is raised to 1.
        // Without a pane the place is the first cell.
        return pane ? std::max(sheet_.GetFirstShownLine(axis, pane->GetIndex()[axis]), 1) : 1;
    };
    return {first_shown(Axis::kColumns), first_shown(Axis::kRows)};
}

void tsPictureList::AppendWithUndo(std::unique_ptr<tsPicture> picture) {
    // The pointer is noted before the move empties `picture`. It stays valid, as the list takes
    // over the same object.
    const std::vector added{picture.get()};
    Append(std::move(picture));
    RecordAddedPictures(sheet_, added);
}

int32_t tsPictureList::GetNumber(const tsPicture& picture) const {
    const auto found = std::ranges::find(pictures_, &picture, &std::unique_ptr<tsPicture>::get);
    return found == pictures_.end() ? 0 : static_cast<int32_t>(found - pictures_.begin()) + 1;
}

std::unique_ptr<tsPicture> tsPictureList::Take(int32_t number) {
    if (!GetPicture(number)) return nullptr;
    std::unique_ptr<tsPicture> taken = std::move(pictures_[number - 1]);
    pictures_.erase(pictures_.begin() + (number - 1));
    return taken;
}

void tsPictureList::Insert(int32_t number, std::unique_ptr<tsPicture> picture) {
    // With three pictures, number 2 becomes index 1, number 9 is cut to index 3, which is the end,
    // and 0 goes to the bottom.
    pictures_.insert(pictures_.begin() + std::clamp(number - 1, 0, GetCount()), std::move(picture));
}

void tsPictureList::WriteToStream(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(GetCount());
    // The order in the stream is the only record of the numbers; reading appends in the same order
    // and so restores them.
    for (const auto& picture : pictures_) picture->WriteToStream(stream);
}

// The selection

bool tsPictureList::SelectOnly(tsPicture* chosen) {
    // `TakeSelectionFromCells` sets this while it deselects the cells. A call that arrives then
    // must not drop the selected pictures.
    if (taking_selection_) return false;
    bool changed = false;
    for (const auto& picture : pictures_) {
        // With null for `chosen` the comparison fails for every picture, so the lock is not looked
        // up through the null pointer.
        const bool selected = picture.get() == chosen && !chosen->Settings().locked;
        changed |= selected != picture->IsSelected();
        picture->SetSelected(selected);
    }
    return changed;
}

void tsPictureList::SelectAll() {
    for (const auto& picture : pictures_) picture->SetSelected(true);
}

std::vector<tsPicture*> tsPictureList::GetSelected() const {
    std::vector<tsPicture*> selected;
    for (const auto& picture : pictures_) {
        if (picture->IsSelected()) selected.push_back(picture.get());
    }
    return selected;
}

void tsPictureList::DeleteSelected() {
    const std::vector<tsPicture*> selected = GetSelected();
    if (selected.empty()) return;
    // Copied before the deletion, which hands the pictures over to the undo step and takes them
    // out of the list.
    const tsCellPosition anchor = selected.front()->Settings().anchor;
    DeletePictures(sheet_, selected);
    if (sheet_.IsRangeInGrid(tsRange::OfCell(anchor)))
        sheet_.SelectCell(anchor, SelectionChange::kReplace, anchor, RedrawMode::kNow);
}

void tsPictureList::MoveSelected(VPoint distance, tsNudge nudge) {
    const std::vector<tsPicture*> selected = GetSelected();
    if (selected.empty()) return;
    std::vector<tsPictureChange> moves;
    for (tsPicture* picture : selected) {
        tsPictureSettings settings = picture->Settings();
        // The picture is moved as a rectangle in zoomed pixels, from which the anchor and offset
        // are then derived again.
        settings.SetFromRect(sheet_, picture->GetRect(sheet_, Zoom::kZoomed).MovedBy(distance),
                             Zoom::kZoomed);
        // A zoomed rectangle has lost the fractions of the size.
        settings.size = picture->Settings().size;
        moves.push_back({VWeakRef(picture), settings});
    }
    // All moves go into one call, so that a single undo step brings the whole selection back.
    ChangePictures(sheet_, std::move(moves), nudge);
}

// Following the sheet and the host

void tsPictureList::LeaveLines(const tsLineSpan& lines) {
    // The pictures go to the line behind the span, or to the one before it if the span reaches the
    // end. Of 10 rows, leaving 4 to 6 leads to row 7, and leaving 8 to 10 also leads to 7. A span
    // that starts at 1 has no line before it, so there the line behind is taken even at the end.
    const bool are_last = lines.first > 1 && lines.Last() == sheet_.Lines(lines.axis).GetCount();
    std::vector<tsPictureChange> moves;
    for (const auto& picture : pictures_) {
        tsPictureSettings settings = picture->Settings();
        int32_t& line = settings.anchor[lines.axis];
        if (line < lines.first || line > lines.Last()) continue;
        line = are_last ? lines.first - 1 : lines.Last() + 1;
        moves.push_back({VWeakRef(picture.get()), settings});
    }
    // `ChangePictures` records a step even for an empty list, which would leave an undo step that
    // does nothing.
    if (!moves.empty()) ChangePictures(sheet_, std::move(moves));
}

void tsPictureList::Follow(const tsSheetChange& change) {
    for (const auto& picture : pictures_) {
        tsCellPosition& anchor = picture->Settings().anchor;
        // A change that removes the anchor cell yields no position, and the anchor then keeps its
        // former value. The settings are altered directly, without an undo step or a mark on the
        // sheet.
        anchor = PositionAfter(anchor, change).value_or(anchor);
    }
}

void tsPictureList::ExtendExtent(tsCellPosition& last, const tsRange* limit) const {
    for (const auto& picture : pictures_) picture->ExtendExtent(sheet_, last, limit);
}

void tsPictureList::RefreshFromSources(tsFetchedSize size) {
    // A source may run a method of the host, which may add and remove pictures.
    std::vector<VWeakRef<tsPicture>> bound;
    for (const auto& picture : pictures_) {
        if (picture->GetSource()) bound.emplace_back(picture.get());
    }
    // A picture that an earlier source has removed is skipped here. One that was added meanwhile
    // is not in `bound` and is not asked.
    for (const VWeakRef<tsPicture>& picture : bound) {
        if (picture) picture->RefreshFromSource(sheet_.AllowedNames(), size);
    }
}

bool tsPictureList::HasLockedSource() const {
    return std::ranges::any_of(
        pictures_, [](const auto& picture) { return picture->GetSource() && picture->Settings().locked; });
}

void tsPictureList::DetachSources() {
    for (const auto& picture : pictures_) {
        if (!picture->GetSource()) continue;
        // The settings are handed back unchanged; only the source is exchanged, for that of a copy
        // without one. Each picture is a separate call because `ChangePictures` exchanges the
        // source of just the first picture it is given.
        ChangePictures(sheet_, {{VWeakRef(picture.get()), picture->Settings()}}, tsNudge::kNo,
                       picture->CopyWithoutSource());
    }
}

void tsPictureList::DrawPictures(VPainter& painter, const VRect& bounds, const VRegion* region,
                                 tsPictureLayer layer, tsShowHandles handles, Zoom zoom) const {
    for (const auto& picture : pictures_) {
        if (picture->Settings().behind_cells != (layer == tsPictureLayer::kBehindCells)) continue;
        const VRect rect = picture->GetRect(sheet_, zoom);
        // Handles stick out of the picture, so a picture whose own rectangle lies just outside the
        // area may still have a handle to draw.
        const VRect with_handles = rect.InsetBy(-kHandleReach, -kHandleReach);
        if (!with_handles.Overlaps(bounds) || (region && !region->Overlaps(with_handles))) continue;
        picture->Draw(sheet_, painter, zoom);
        if (handles == tsShowHandles::kYes && picture->IsSelected()) DrawHandles(painter, rect);
    }
}
