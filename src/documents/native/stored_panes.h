// The splits and the frozen panes of a document. Readers throw `tsLanguageError`.
#pragma once

#include <vector>

#include "core/framework.h"
#include "graphics/geometry/point.h"
#include "views/grid/axis.h"

namespace oldpack {
class VStream;
}
class tsTessera;

namespace native_format {

void WriteSplits(const tsTessera& sheet, Axis axis, VStream& stream);
void WriteFrozenPanes(const tsTessera& sheet, VStream& stream);

/// The splits along one axis. Each list has a number for every pane.
class StoredSplits {
public:
    void Read(VStream& stream, uint32_t block_end);
    /// Splits that do not fit the sheet are scaled down, unless it is restoring frozen panes.
    void Apply(tsTessera& sheet, Axis axis) const;

private:
    std::vector<int32_t> sizes_;  ///< Empty without a split.
    std::vector<int32_t> fixed_;
    // In documents that do not tell, the other lists are empty.
    std::vector<int32_t> scroll_locked_;
    std::vector<int32_t> split_areas_;
};

/// The frozen panes. They can only be frozen once they are split, so this is applied around the splits.
class StoredFreeze {
public:
    void Read(VStream& stream);
    void Prepare(tsTessera& sheet) const;
    void Apply(tsTessera& sheet);

private:
    /// How much larger a pixel's worth is here than on the screen that the document was saved on.
    [[nodiscard]] double GetScale(const tsTessera& sheet) const;
    void FitToScreen(tsTessera& sheet);
    void ScrollPanes(tsTessera& sheet) const;

    bool frozen_ = false;
    bool restricts_editing_ = false;
    PerAxis<int32_t> extents_;  ///< Of the frozen lines, in pixels, without the last.
    PerAxis<int32_t> bounds_;
    std::vector<VPoint> origins_;
};

}  // namespace native_format
