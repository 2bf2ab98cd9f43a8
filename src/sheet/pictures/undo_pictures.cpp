/*
 * Carries out changes to pictures and records how to take them back. Each undo step runs by
 * calling the same functions as the original change, which record the opposite step, and so undo
 * and redo alternate between adding and deleting or swap former and new settings. Deleted pictures
 * belong to their undo step until they return; the other steps refer to pictures weakly and pass
 * over those that have gone. Places stored in a step are first carried through the sheet's later
 * changes.
 */
#include "sheet/pictures/undo_pictures.h"

#include <algorithm>
#include <utility>

#include "sheet/content/follow_change.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// A picture stays beside lines that go.
void Follow(const tsTessera& sheet, const tsUndo& undo, tsPictureSettings& settings) {
    for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(undo)) {
        if (const std::optional<tsCellPosition> anchor = PositionAfter(settings.anchor, change)) {
            settings.anchor = *anchor;
        } else {
            // The anchor's line itself has gone, so the line now in its place is taken, or the
            // last one if there is none. After rows 3 and 4 of 10 go, row 3 is used; after rows 8
            // to 10 go, it is row 7. Only changes that have lines may lead here, as the result of
            // `LinesOf` is used unchecked.
            const tsLineSpan& gone = *LinesOf(change);
            settings.anchor[gone.axis] = std::max(std::min(gone.first, sheet.Lines(gone.axis).GetCount()), 1);
        }
    }
}

/// What `settings` are with the values of `former` where they are still as in `left`.
tsPictureSettings PutBack(tsPictureSettings settings, const tsPictureSettings& left,
                          const tsPictureSettings& former) {
    // If a step widened a picture from 100 to 200, a width that is still 200 returns to 100,
    // whereas one that has since become 250 stays. Line and offset are compared and restored
    // together on each axis, because an offset means nothing without its line.
    for (const Axis axis : kBothAxes) {
        if (settings.anchor[axis] == left.anchor[axis] && settings.offset[axis] == left.offset[axis]) {
            settings.anchor[axis] = former.anchor[axis];
            settings.offset[axis] = former.offset[axis];
        }
        if (settings.size[axis] == left.size[axis]) settings.size[axis] = former.size[axis];
    }
    const auto put_back = [&](auto member) {
        if (settings.*member == left.*member) settings.*member = former.*member;
    };
    put_back(&tsPictureSettings::display_mode);
    put_back(&tsPictureSettings::behind_cells);
    put_back(&tsPictureSettings::locked);
    put_back(&tsPictureSettings::keep_size);
    return settings;
}

/// A person may not change what has been locked since.
bool IsLocked(const tsTessera& sheet, const VWeakRef<tsPicture>& picture) {
    // A picture that no longer exists does not count as locked.
    return sheet.Turn().DoLocksHold() && picture && picture->Settings().locked;
}

// Undoes an addition by deleting what is left of the added pictures. `DeletePictures` records the
// step that brings them back.
class tsUndoAddedPictures final : public tsUndo {
public:
    tsUndoAddedPictures(tsTessera&, const std::vector<tsPicture*>& pictures) : tsUndo(tsUndoAction::kInsert) {
        for (tsPicture* picture : pictures) pictures_.emplace_back(picture);
    }

    std::optional<tsMessage> Run(tsTessera& sheet) override {
        // Checked for all pictures before any is deleted, so a refusal leaves the sheet as it was.
        if (std::ranges::any_of(pictures_, [&](const auto& picture) { return IsLocked(sheet, picture); }))
            return tsMessage::kPictureIsLocked;
        std::vector<tsPicture*> present;
        for (const VWeakRef<tsPicture>& picture : pictures_) {
            if (picture) present.push_back(picture.Get());
        }
        if (present.empty()) return {};
        // Without a current cell, one of the pictures is selected. The cell below it takes over, so that
        // there is one to type in.
        const tsCellPosition anchor = present.front()->Settings().anchor;
        // Must be asked before the deletion.
        const bool was_selected = !sheet.HasCurrentCell() && sheet.IsRangeInGrid(tsRange::OfCell(anchor));
        DeletePictures(sheet, present);
        if (was_selected) sheet.UndoMgr().GetRunningStep()->Select({tsRange::OfCell(anchor)}, anchor);
        return {};
    }

private:
    std::vector<VWeakRef<tsPicture>> pictures_;
};

struct DeletedPicture {
    std::unique_ptr<tsPicture> picture;
    // Deleting 2 and 3 of four pictures records 2 both times, as the third has moved down by then.
    // Returning in reverse puts the former third at 2, and the former second at 2 pushes it back
    // to 3.
    int32_t number;  ///< At the moment of its removal, so that the last one removed is the first to return.
};

class tsUndoDeletedPictures final : public tsUndo {
public:
    tsUndoDeletedPictures(tsTessera&, std::vector<DeletedPicture> pictures)
        : tsUndo(tsUndoAction::kDelete), pictures_(std::move(pictures)) {}

    std::optional<tsMessage> Run(tsTessera& sheet) override {
        std::vector<tsPicture*> back;
        for (; !pictures_.empty(); pictures_.pop_back()) {
            auto& [picture, number] = pictures_.back();
            // Brings the anchor up to date while the picture is still out of the list.
            Follow(sheet, *this, picture->Settings());
            // The plain pointer is noted before ownership passes to the list.
            back.push_back(picture.get());
            sheet.Pictures().Insert(number, std::move(picture));
        }
        // Records the opposite step, by which the pictures can be deleted again.
        RecordAddedPictures(sheet, back);
        sheet.MarkChanged();
        sheet.Invalidate();
        return {};
    }

private:
    std::vector<DeletedPicture> pictures_;
};

class tsUndoPictureSettings final : public tsUndo {
public:
    // `former` holds the settings before the change and `left` those after it. Comparing `left`
    // with the current settings shows what has been altered since.
    struct Entry {
        VWeakRef<tsPicture> picture;
        tsPictureSettings former;
        tsPictureSettings left;
    };

    tsUndoPictureSettings(tsTessera&, std::vector<Entry> entries, tsNudge nudge,
                          std::unique_ptr<tsPicture> source)
        : tsUndo(tsUndoAction::kMove),
          entries_(std::move(entries)),
          nudge_(nudge),
          source_(std::move(source)) {}

    // Joins the next key move to this one if both cover the same living pictures in the same order
    // and the next begins where this one ended. Moves from 0 to 1 and from 1 to 2 become one from
    // 0 to 2: `former` stays and only `left` advances.
    bool TakeOver(tsUndo& next) override {
        const auto* nudge = dynamic_cast<const tsUndoPictureSettings*>(&next);
        const auto goes_on = [](const Entry& before, const Entry& after) {
            return before.picture && before.picture == after.picture && before.left == after.former;
        };
        if (!nudge || nudge_ == tsNudge::kNo || nudge->nudge_ == tsNudge::kNo ||
            !std::ranges::equal(entries_, nudge->entries_, goes_on))
            return false;
        for (size_t index = 0; index < entries_.size(); ++index)
            entries_[index].left = nudge->entries_[index].left;
        return true;
    }

    std::optional<tsMessage> Run(tsTessera& sheet) override {
        const auto is_locked = [&](const Entry& entry) {
            // A step that set the lock itself is exempt, since otherwise locking a picture could
            // never be undone.
            return !entry.left.locked && IsLocked(sheet, entry.picture);
        };
        if (std::ranges::any_of(entries_, is_locked)) return tsMessage::kPictureIsLocked;
        std::vector<tsPictureChange> changes;
        for (auto& [picture, former, left] : entries_) {
            if (!picture) continue;
            // Both sides follow the sheet. If only one did, inserted lines would make an untouched
            // anchor look as if it had been moved.
            Follow(sheet, *this, former);
            Follow(sheet, *this, left);
            changes.push_back({picture, PutBack(picture->Settings(), left, former)});
        }
        if (changes.empty()) return {};
        // Passing the kept source back exchanges it once more, and the call records the step for
        // the other direction.
        ChangePictures(sheet, std::move(changes), nudge_, std::move(source_));
        return {};
    }

private:
    std::vector<Entry> entries_;
    tsNudge nudge_;
    std::unique_ptr<tsPicture> source_;
};

}  // namespace

void RecordAddedPictures(tsTessera& sheet, const std::vector<tsPicture*>& pictures) {
    sheet.UndoMgr().Add<tsUndoAddedPictures>(pictures);
}

void DeletePictures(tsTessera& sheet, const std::vector<tsPicture*>& pictures) {
    // Comes before anything is altered, so that an exception here would leave the pictures in
    // place.
    sheet.UndoMgr().RequireMemory();
    std::vector<DeletedPicture> deleted;
    for (const tsPicture* picture : pictures) {
        // Looked up in each round, as every removal lowers the numbers of the pictures above.
        const int32_t number = sheet.Pictures().GetNumber(*picture);
        std::unique_ptr<tsPicture> taken = sheet.Pictures().Take(number);
        if (!taken) continue;
        // The picture rests in the undo step unselected, and comes back that way.
        taken->SetSelected(false);
        deleted.push_back({std::move(taken), number});
    }
    sheet.UndoMgr().Add<tsUndoDeletedPictures>(std::move(deleted));
    sheet.MarkChanged();
    sheet.Invalidate();
}

// Every picture in `changes` must still exist, as the references are followed unchecked, and with
// a `source` there must be at least one change.
void ChangePictures(tsTessera& sheet, std::vector<tsPictureChange> changes, tsNudge nudge,
                    std::unique_ptr<tsPicture> source) {
    sheet.UndoMgr().RequireMemory();
    std::vector<tsUndoPictureSettings::Entry> entries;
    for (const auto& [picture, settings] : changes) {
        // The current settings are stored before the next line overwrites them.
        entries.push_back({picture, picture->Settings(), settings});
        picture->Settings() = settings;
    }
    // After the exchange, `source` holds what the picture had before, and the undo step keeps it
    // for the way back.
    if (source) changes.front().picture->ExchangeSource(*source);
    sheet.UndoMgr().Add<tsUndoPictureSettings>(std::move(entries), nudge, std::move(source));
    sheet.MarkChanged();
    sheet.Invalidate();
}
