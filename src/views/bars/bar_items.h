#pragma once

#include <vector>

#include "abi/four_cc.h"
#include "views/controls/control.h"

namespace oldpack {

class VResourceReader;

/// One entry of the item table of a bar's resource.
struct VBarItemRecord {
    OSType type;
    int16_t id;
};

/// Reads the count and the records.
[[nodiscard]] std::vector<VBarItemRecord> ReadBarItems(VResourceReader& resource);

using VBarItemMaker = VFrame* (*)(VView& bar, OSType type, const VControlSource& source);

/// Sets who makes edit boxes and drop-downs. The text editor, on which they stand, is of a higher layer,
/// which calls this at start-up.
void SetTextItemMaker(VBarItemMaker maker);

/// Makes a control or a space under `bar`; null for a type that is not one of the toolkit's.
VFrame* MakeStandardBarItem(VView& bar, OSType type, const VControlSource& source);

void SetControlsFlat(VView& bar, bool flat);

}  // namespace oldpack
