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
/// Splits that do not fit the sheet are scaled down, unless it is restoring frozen panes.
void ReadSplits(tsTessera& sheet, Axis axis, VStream& stream, uint32_t block_end);

void WriteFrozenPanes(const tsTessera& sheet, VStream& stream);

/// Panes can only be frozen once they are split, which comes later in the document.
class StoredFreeze {
public:
    void Read(tsTessera& sheet, VStream& stream);
    void Apply(tsTessera& sheet) const;

private:
    void ScrollPanes(tsTessera& sheet) const;

    bool frozen_ = false;
    bool restricts_editing_ = false;
    std::vector<VPoint> origins_;
};

}  // namespace native_format
