#include "views/bars/bar_items.h"

#include "views/bars/space.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/push_button.h"
#include "views/controls/text_box.h"
#include "views/toolkit_resources.h"

namespace oldpack {

std::vector<VBarItemRecord> ReadBarItems(VResourceReader& resource) {
    std::vector<VBarItemRecord> records(resource.RecordCount(sizeof(OSType) + sizeof(int16_t)));
    for (VBarItemRecord& record : records) record = {resource.U32(), resource.I16()};
    return records;
}

VFrame* MakeStandardBarItem(VView& bar, OSType type, const VControlSource& source) {
    switch (type) {
        case FourCC("XBUT"): {
            auto& button = bar.MakeSubFrame<VPushButton>(source);
            button.SetToolBarButton(true);
            return &button;
        }
        case FourCC("XCHK"): return &bar.MakeSubFrame<VCheckBox>(source);
        case FourCC("XTXT"): return &bar.MakeSubFrame<VTextBox>(source);
        case VSpace::kKind:
        case FourCC("XTSP"): return &bar.MakeSubFrame<VSpace>(type == VSpace::kKind);
        default:
            // TODO: menu buttons, choosers, key listeners, icon controls, edit boxes and text drop-downs.
            return nullptr;
    }
}

}  // namespace oldpack
