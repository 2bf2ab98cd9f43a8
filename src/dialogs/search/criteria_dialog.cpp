/*
 * Runs the part of a find or replace dialog that both need. The form is filled from a copy of the
 * stored settings, edits of the style go straight into that copy through the pages, and the texts
 * and boxes are read from the form when a button that acts or cancels is pressed. On exit the copy
 * is stored again. Derived dialogs supply the action on the next match or on all matches, and
 * GoToMatch shows where the next one is.
 */
#include "dialogs/search/criteria_dialog.h"

#include "files/resources/resource_file.h"
#include "host/plugin_strings.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr int16_t kPageTitleList = 12270;

/// The boxes that mark attributes for comparing.
constexpr std::pair<std::string_view, bool tsStyleCriteria::*> kCriterionBoxes[] = {
    {"chkName", &tsStyleCriteria::font},
    {"chkSize", &tsStyleCriteria::size},
    {"chkFace", &tsStyleCriteria::face},
    {"chkEvenTextColor", &tsStyleCriteria::even_text_color},
    {"chkOddTextColor", &tsStyleCriteria::odd_text_color},
    {"chkEvenBackColor", &tsStyleCriteria::even_back_color},
    {"chkOddBackColor", &tsStyleCriteria::odd_back_color},
    {"chkNumericFormat", &tsStyleCriteria::numeric_format},
    {"chkStringFormat", &tsStyleCriteria::string_format},
    {"chkDateTimeFormat", &tsStyleCriteria::date_format},
    {"chkBooleanFormat", &tsStyleCriteria::boolean_format},
    {"chkPictureFormat", &tsStyleCriteria::picture_format},
};

}  // namespace

// The pages keep references into settings_, so settings_ has to be built before them and must stay
// in place while they live.
tsCriteriaDialog::tsCriteriaDialog(std::string_view form_name, tsTessera& sheet, tsStylePages::Naming naming)
    : VDialOrbis(nullptr, form_name),
      sheet_(sheet),
      settings_(tsSearchSettings::Stored().WithListsOf(sheet.Styles())),
      search_pages_(*this, settings_.style.style, settings_.fonts, settings_.formats, naming) {}

bool tsCriteriaDialog::PrepareDialog() {
    SetArrayFromResource("vTab", kStringListResource, kPageTitleList);
    search_pages_.FillLists();
    return true;
}

bool tsCriteriaDialog::InitDialog() {
    SetObjectLongText("vToFind", settings_.text.text);
    SetObjectValue(settings_.text.in_formulas ? "s2" : "s1", 1);
    SetObjectValue(settings_.text.part_of_cell ? "r2" : "r1", 1);
    SetObjectValue("chkText", settings_.has_search);
    SetObjectEnabled("chkText", false);
    for (const auto& [box, criterion] : kCriterionBoxes)
        SetObjectValue(box, settings_.style.criteria.*criterion);
    search_pages_.ShowStyle();
    return true;
}

void tsCriteriaDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    // Edit writes into settings_ directly, so the old style has to be copied first:
    // FollowSearchedStyle needs it to tell which replacement attributes merely mirrored it.
    const tsCellStyle before = settings_.style.style;
    if (search_pages_.Edit(name)) return settings_.FollowSearchedStyle(before);
    // In the find dialog too, "bReplace" is the button for the next match.
    const bool next = name == "bReplace";
    const bool all = name == "bSelect" || name == "bReplaceAll";
    // Cancelling reads the form too, so that ExitDialog stores what was typed.
    if (next || all || name == "bCancel") ReadSettings();
    if (!next && !all) return;

    if (!settings_.IsUsable()) {
        CancelDialog();
    } else if (all) {
        ActOnAll();
    } else if (ActOnNext()) {
        AcceptDialog();
    }
}

void tsCriteriaDialog::ExitDialog() {
    tsSearchSettings::Stored() = settings_;
}

void tsCriteriaDialog::ReadSettings() {
    // Each pair of radio buttons is read by its second one: s2 means formulas and r2 a part of the
    // cell, as InitDialog set them.
    settings_.text = {GetObjectLongText("vToFind").View(), GetObjectValue("s2") != 0,
                      GetObjectValue("r2") != 0};
    for (const auto& [box, criterion] : kCriterionBoxes)
        settings_.style.criteria.*criterion = GetObjectValue(box) != 0;
    settings_.has_search = true;
}

bool tsCriteriaDialog::GoToMatch(tsTessera& sheet, std::optional<tsCellPosition> match, tsMessage otherwise) {
    if (!match) {
        TellWhyNot(sheet, MessageText(otherwise));
    } else if (LimitSelection(sheet, {tsRange::OfCell(*match)}, *match)) {
        sheet.SelectCell(*match, SelectionChange::kReplace, *match, RedrawMode::kNow);
        sheet.ScrollToCurrentCell();
        sheet.Links().LoadRecordOf(*match);
    } else {
        AlertUser(sheet, MessageText(tsMessage::kFoundUnseen) + MakeCellName(*match));
    }
    // True also when the match could not be selected and the user was only told its name.
    return match.has_value();
}
