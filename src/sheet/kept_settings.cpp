/*
 * Puts the listed display flags, the grid lines of both axes and the printing settings back to
 * default values; other sheet settings stay.
 */
#include "sheet/kept_settings.h"

#include "graphics/looks/look_table.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

void ResetKeptSettings(tsTessera& sheet) {
    const tsSheetSettings defaults;
    tsSheetSettings& settings = sheet.Settings();
    for (const auto shown : {&tsSheetSettings::grid_lines_shown, &tsSheetSettings::pictures_shown,
                             &tsSheetSettings::page_breaks_shown, &tsSheetSettings::references_shown})
        settings.*shown = defaults.*shown;
    for (const Axis axis : kBothAxes) {
        settings.grid_lines[axis] = {.color = GetLookColor(LookColor::kGray3)};
        // Only `auto_fit` is reset, as the axis's other line options must survive.
        sheet.LineOptions(axis).auto_fit = VLineOptions().auto_fit;
    }
    sheet.Printing().Settings() = {};
}
