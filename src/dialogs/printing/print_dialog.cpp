/*
 * Copies the sheet's print settings into the form's objects, and back when the user confirms.
 * Tables pair each object's name with a text position or a settings member, so filling and reading
 * walk the same lists. Nothing reaches the sheet before "bOK", and the new settings are then
 * handed over in one piece.
 */
#include "dialogs/printing/print_dialog.h"

#include <algorithm>

#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

namespace {

// An object's name with the setting it shows.
template <typename Setting>
using Object = std::pair<std::string_view, Setting>;

constexpr Object<tsPageTextPosition> kTexts[] = {
    {"vTopLeft", tsPageTextPosition::kTopLeft},           {"vTopCenter", tsPageTextPosition::kTopCenter},
    {"vTopRight", tsPageTextPosition::kTopRight},         {"vBottomLeft", tsPageTextPosition::kBottomLeft},
    {"vBottomCenter", tsPageTextPosition::kBottomCenter}, {"vBottomRight", tsPageTextPosition::kBottomRight},
};

// Pointers to members let one loop read or write the fields of whichever settings object it is
// given.
constexpr Object<int16_t tsPrintMargins::*> kMargins[] = {
    {"vLeftMargin", &tsPrintMargins::left},
    {"vTopMargin", &tsPrintMargins::top},
    {"vRightMargin", &tsPrintMargins::right},
    {"vBottomMargin", &tsPrintMargins::bottom},
};

constexpr Object<bool tsPrintSettings::*> kFlags[] = {
    {"chkHeaders", &tsPrintSettings::print_headers}, {"chkCentered", &tsPrintSettings::centered},
    {"chkCompact", &tsPrintSettings::compact},       {"chkPageBorder", &tsPrintSettings::page_border},
    {"chkGrid", &tsPrintSettings::print_grid},
};

struct TitleObjects {
    std::string_view wanted;
    std::string_view first;
    std::string_view last;
};

constexpr PerAxis<TitleObjects> kTitles{{"chkCols", "vFirstCol", "vLastCol"},
                                        {"chkRows", "vFirstRow", "vLastRow"}};

}  // namespace

tsPrintDialog::tsPrintDialog(tsTessera& sheet) : VDialOrbis(nullptr, "TSPrintSettings"), sheet_(sheet) {}

bool tsPrintDialog::PrepareDialog() {
    const tsPrintSettings& settings = sheet_.Printing().Settings();
    for (const auto& [name, position] : kTexts)
        SetObjectLongText(name, settings.GetText(position).value_or(VText()));
    for (const auto& [name, margin] : kMargins) SetObjectValue(name, settings.margins.*margin);
    for (const auto& [name, flag] : kFlags) SetObjectValue(name, settings.*flag);
    for (const Axis axis : kBothAxes) {
        const tsTitleSpan titles = settings.titles[axis];
        SetObjectValue(kTitles[axis].first, titles.first);
        SetObjectValue(kTitles[axis].last, titles.last);
        // The box is ticked only when both ends are set, since lines count from 1.
        SetObjectValue(kTitles[axis].wanted, titles.first >= 1 && titles.last >= 1);
    }
    return true;
}

void tsPrintDialog::HandleObjectEvent(const VObjectName& object, int16_t /*page*/) {
    if (object != "bOK") return;
    // Starts from a copy of the current settings, so that what the form does not show is kept.
    tsPrintSettings settings = sheet_.Printing().Settings();
    for (const auto& [name, position] : kTexts) settings.SetText(position, GetObjectLongText(name));
    // Held to the range before the cast, which could otherwise change the value: 40000 becomes
    // 32767 and -5 becomes 0.
    for (const auto& [name, margin] : kMargins)
        settings.margins.*margin =
            static_cast<int16_t>(std::clamp<int32_t>(GetObjectValue(name), 0, INT16_MAX));
    for (const auto& [name, flag] : kFlags) settings.*flag = GetObjectValue(name) != 0;
    for (const Axis axis : kBothAxes) {
        // Cleared first, so an unticked box drops the titles whatever numbers are still typed.
        tsTitleSpan& titles = settings.titles[axis] = {};
        if (GetObjectValue(kTitles[axis].wanted) == 0) continue;
        // At least 1 even for a sheet without lines, because `std::clamp` needs a lower limit that
        // is not above the upper one.
        const int32_t count = std::max(sheet_.Lines(axis).GetCount(), 1);
        titles.first = std::clamp(GetObjectValue(kTitles[axis].first), 1, count);
        // The first line is the lower limit here, so the span cannot run backwards. With 10 lines,
        // 12 to 3 becomes 10 to 10.
        titles.last = std::clamp(GetObjectValue(kTitles[axis].last), titles.first, count);
    }
    sheet_.Printing().SetPrintSettings(settings);
    sheet_.SetModified();
}
