// The undo records of floating pictures. They touch only the pictures that a person has changed: one that the
// host's program deletes meanwhile stays deleted.
#pragma once

#include <memory>
#include <vector>

#include "sheet/pictures/picture.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/undo/undo.h"

/// Pictures that have been added, or are about to be deleted.
class tsUndoPicturePresence final : public tsUndoSwap {
public:
    tsUndoPicturePresence(tsTessera&, tsUndoAction action, const std::vector<tsPicture*>& pictures);
    tsReach GetReach() const override { return {}; }
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;
    bool MeetsLockedPicture() const override;

private:
    void Swap(tsTessera& sheet) override;

    struct Entry {
        VWeakRef<tsPicture> picture;
        std::unique_ptr<tsPicture> removed;  ///< While it is not in the sheet.
        int32_t number = 0;
    };
    std::vector<Entry> entries_;
};

/// A source that a picture is about to lose.
class tsUndoPictureSource final : public tsUndoSwap {
public:
    explicit tsUndoPictureSource(tsPicture& picture)
        : tsUndoSwap(tsUndoAction::kCellValue), picture_(&picture) {}
    tsReach GetReach() const override { return {}; }

private:
    void Swap(tsTessera&) override {
        if (picture_) picture_->SwapSource(source_);
    }

    VWeakRef<tsPicture> picture_;
    std::shared_ptr<VEngineObject> source_;  ///< While the picture has none.
};

/// New places and settings of pictures, which `Redo` gives them at first. What the host's program has set
/// since then stays.
class tsUndoPictureSettings final : public tsUndoSwap {
public:
    explicit tsUndoPictureSettings(tsNudge nudge = tsNudge::kNo)
        : tsUndoSwap(tsUndoAction::kMove), nudge_(nudge) {}
    void Set(tsPicture& picture, const tsPictureSettings& settings);
    /// Exchanges what it shows with the only picture's.
    void SetSource(std::unique_ptr<tsPicture> source) { other_source_ = std::move(source); }

    tsReach GetReach() const override { return {}; }
    bool TakeOver(const tsUndo& next) override;
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;
    bool MeetsLockedPicture() const override;

private:
    void Swap(tsTessera& sheet) override;

    struct Entry {
        VWeakRef<tsPicture> picture;
        tsPictureSettings present;  ///< As this step has found or left them.
        tsPictureSettings other;
    };
    std::vector<Entry> entries_;
    std::unique_ptr<tsPicture> other_source_;
    tsNudge nudge_;
};
