/*
 * Moves a form between its field and formula pages, and runs the host's formula editor for a
 * dialog. The value of the tab object is the only record of the chosen page.
 */
#include "forms/standard/source_pages.h"

#include "files/resources/resource_file.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr VHostForm::Name kTabs = "vTab";
constexpr int16_t kTabTitleList = 11003;

}  // namespace

void FillSourceTabs(VHostForm& form) {
    form.SetArrayFromResource(kTabs, kStringListResource, kTabTitleList);
}

void ShowSourcePage(VHostForm& form, VSourcePage page) {
    form.SetCurrentPage(static_cast<int16_t>(page));
    form.SetObjectValue(kTabs, static_cast<int16_t>(page));
}

VSourcePage GetSourcePage(const VHostForm& form) {
    // Any value other than 1 counts as the formula page.
    const bool is_field = form.GetObjectValue(kTabs) == static_cast<int16_t>(VSourcePage::kField);
    return is_field ? VSourcePage::kField : VSourcePage::kFormula;
}

HostHandle EditFormulaIn(VDialOrbis& dialog, VHostForm::Name object) {
    VText text = dialog.GetObjectLongText(object);
    dialog.ShowForm(false);
    const HostHandle formula = gEngine->EditFormula(text, 0);
    dialog.ShowForm(true);
    // The object's text changes only when a formula came back, so cancelling leaves it as it was.
    if (formula) dialog.SetObjectLongText(object, text);
    return formula;
}

}  // namespace oldpack
