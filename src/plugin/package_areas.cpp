/*
 * Makes sheet areas for the host and finds an existing one again, by its reference or by its name.
 * Both ways to a sheet go through FindPlugIn, which answers null for an object that is not a sheet
 * area.
 */
#include "area/sheet_area.h"
#include "plugin/tessera_package.h"
#include "values/strings/text.h"

VPackage::NewArea tsPackage::DoCreatePlugIn(int32_t kind, AreaParameters& parameters) {
    if (kind != kSheetAreaKind) return nullptr;
    return std::make_unique<tsPlugIn>(kind, parameters);
}

tsPlugIn* tsPackage::FindPlugIn(uint32_t reference) const {
    // TODO: the reference of a printed form's area stands for the off-screen area that it prints.
    IAreaObject* object = FindObject(reference);
    return object ? object->AsSheetArea() : nullptr;
}

tsTessera* tsPackage::FindSheet(uint32_t reference) const {
    const tsPlugIn* area = FindPlugIn(reference);
    return area ? area->GetSheet() : nullptr;
}

// References without a sheet area are passed over. Of several areas whose names compare equal, the
// first that ReferencesOf lists wins.
tsTessera* tsPackage::FindSheetByName(const VStringView& name) const {
    for (const uint32_t reference : ReferencesOf(AreaRole::kForm)) {
        const tsPlugIn* area = FindPlugIn(reference);
        if (area && VText(area->GetObjectName()).CompareText(name) == 0) return area->GetSheet();
    }
    return nullptr;
}
