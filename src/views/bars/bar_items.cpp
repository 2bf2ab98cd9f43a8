/*
 * Turns a bar's item table into frames under that bar. The table gives a type code and an id for
 * each item, and the switch maps the type to a control class, built from the source that the
 * caller passes in. Edit boxes and drop-downs come through a function pointer kept here, so the
 * higher layer has to register its maker before the first such item is made.
 */
#include "views/bars/bar_items.h"

#include "views/bars/space.h"
#include "views/controls/check_radio_button.h"
#include "views/controls/choosers.h"
#include "views/controls/icon_control.h"
#include "views/controls/key_listener.h"
#include "views/controls/menu_button.h"
#include "views/controls/push_button.h"
#include "views/controls/text_box.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

VBarItemMaker gMakeTextItem = nullptr;

}  // namespace

void SetTextItemMaker(VBarItemMaker maker) {
    gMakeTextItem = maker;
}

std::vector<VBarItemRecord> ReadBarItems(VResourceReader& resource) {
    std::vector<VBarItemRecord> records(resource.RecordCount(sizeof(OSType) + sizeof(int16_t)));
    // A braced list is evaluated from left to right, so the type is read before the id, as the
    // table stores them.
    for (VBarItemRecord& record : records) record = {resource.U32(), resource.I16()};
    return records;
}

void SetControlsFlat(VView& bar, bool flat) {
    for (VFrame* frame : bar.GetSubFrames()) {
        if (frame->IsControl()) static_cast<VControl*>(frame)->SetFlat(flat);
    }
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
        case VMenuButton::kKind: return &bar.MakeSubFrame<VMenuButton>(source);
        case FourCC("XCCH"): return &bar.MakeSubFrame<VColorChooser>(source);
        case FourCC("XPCH"): return &bar.MakeSubFrame<VPatternChooser>(source);
        case FourCC("XLCH"): return &bar.MakeSubFrame<VLineWidthChooser>(source);
        case FourCC("XKLI"): return &bar.MakeSubFrame<VKeyListener>(source);
        case FourCC("XICO"): return &bar.MakeSubFrame<VIconControl>(source);
        // Both codes make a space; the flag is true for the first and false for XTSP.
        case VSpace::kKind:
        case FourCC("XTSP"): return &bar.MakeSubFrame<VSpace>(type == VSpace::kKind);
        case FourCC("XEDT"):
        // Without a registered maker, such an item looks like an unknown type to the caller.
        case FourCC("XDRP"): return gMakeTextItem ? gMakeTextItem(bar, type, source) : nullptr;
        default: return nullptr;
    }
}

}  // namespace oldpack
