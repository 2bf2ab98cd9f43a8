// Changes of floating pictures, with what takes them back. These touch only the pictures that have
// been changed: one that the host's program deletes meanwhile stays deleted.
#pragma once

#include <memory>
#include <vector>

#include "sheet/pictures/picture.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/undo/undo.h"

/// Records pictures that have just been added, so that Undo takes them off again.
void RecordAddedPictures(tsTessera& sheet, const std::vector<tsPicture*>& pictures);
void DeletePictures(tsTessera& sheet, const std::vector<tsPicture*>& pictures);

struct tsPictureChange {
    VWeakRef<tsPicture> picture;
    tsPictureSettings settings;
};

/// Gives pictures new places and settings. The only one can also exchange what it shows with `source`.
void ChangePictures(tsTessera& sheet, std::vector<tsPictureChange> changes, tsNudge nudge = tsNudge::kNo,
                    std::unique_ptr<tsPicture> source = nullptr);
