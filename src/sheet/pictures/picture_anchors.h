#pragma once

#include <vector>

#include "sheet/pictures/picture.h"

/// The pictures that are anchored in lines which an undo step deletes. They stay, beside those lines.
class tsPictureAnchors {
public:
    /// Before the deletion.
    void Remember(const tsTessera& sheet, const tsLineSpan& lines);
    /// The lines that have gone would be so many further on.
    void Shift(int32_t distance);
    /// After the lines have been inserted again, `distance` behind their former place. A picture that was
    /// moved meanwhile keeps its new place.
    void Restore(tsTessera& sheet, int32_t distance = 0) const;

private:
    struct Anchor {
        VWeakRef<tsPicture> picture;
        int32_t line;
    };

    tsLineSpan lines_;
    std::vector<Anchor> anchors_;
};
