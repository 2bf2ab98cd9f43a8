/*
 * Installs the function that makes text items for bars: an edit box for type 'XEDT', a text
 * drop-down for every other type.
 */
#include "text/controls/text_controls.h"

#include "text/controls/edit_box.h"
#include "text/controls/text_drop_down.h"
#include "views/bars/bar_items.h"

namespace oldpack {

void StartTextControls() {
    SetTextItemMaker([](VView& bar, OSType type, const VControlSource& source) -> VFrame* {
        if (type == FourCC("XEDT")) return &bar.MakeSubFrame<VEditBox>(source);
        return &bar.MakeSubFrame<VTextDropDown>(source);
    });
}

}  // namespace oldpack
