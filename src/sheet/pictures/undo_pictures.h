// The undo records of floating pictures. They touch only the pictures that a person has changed: one that the
// host's program deletes meanwhile stays deleted.
#pragma once

#include <memory>
#include <vector>

#include "sheet/pictures/picture.h"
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

/// The places and settings of pictures that are about to change.
class tsUndoPictureSettings final : public tsUndoSwap {
public:
    /// `former_source` exchanges what it shows with a single picture's. It may be null. `locks` tells that
    /// the change itself leaves them locked, which a person may take back.
    tsUndoPictureSettings(tsTessera&, const std::vector<tsPicture*>& pictures,
                          std::unique_ptr<tsPicture> former_source = nullptr, bool locks = false);
    tsReach GetReach() const override { return {}; }
    void Follow(tsTessera& sheet, const tsSheetChange& change) override;
    bool MeetsLockedPicture() const override;

private:
    void Swap(tsTessera& sheet) override;

    struct Entry {
        VWeakRef<tsPicture> picture;
        tsPictureSettings settings;
        bool left_locked;  ///< By this step, when it last ran.
    };
    std::vector<Entry> entries_;
    std::unique_ptr<tsPicture> former_source_;
};
