/*
 * Puts a scrolled check list into the form's area, bound to the flags and titles the caller passed
 * in. Preparing the dialog attaches the area by name, and CreateAreaObject then builds the
 * plug-in, its scroller and the list for that name alone.
 */
#include "forms/dialog/toolbars_user_dialog.h"

#include "forms/area/plug_in.h"
#include "views/controls/check_list.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

constexpr char kCheckList[] = "vCheckList";

}  // namespace

bool VToolbarsUserDialog::PrepareDialog() {
    AttachArea(kCheckList);
    return true;
}

std::unique_ptr<VPlugIn> VToolbarsUserDialog::CreateAreaObject(const VObjectName& name,
                                                               AreaParameters& parameters) {
    // This must test the name that PrepareDialog attached; other names get no object.
    if (name != kCheckList) return nullptr;
    auto area = std::make_unique<VPlugIn>(this, L"vCheckList", parameters);
    area->SetFocusable(true);
    VScrollerOptions options;
    options.bars[Axis::kVertical] = true;
    auto& scroller = area->MakeSubFrame<VViewScroller>(options);
    area->SetContentView(&scroller);
    auto& list = *new VCheckList(&scroller, 0, 0);
    list.SetLists(flags_, titles_);
    scroller.SetScrolledView(&list, Relayout::kYes);
    return area;
}

}  // namespace oldpack
