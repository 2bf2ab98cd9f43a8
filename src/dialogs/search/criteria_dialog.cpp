#include "dialogs/search/criteria_dialog.h"

#include <algorithm>

#include "files/resources/resource_file.h"
#include "host/plugin_strings.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

constexpr int16_t kPageTitleList = 12270;

/// A box that marks an attribute for comparing, and the page that has it.
struct CriterionBox {
    std::string_view name;
    bool tsStyleCriteria::*criterion;
    int32_t page;
};

enum Page { kFontPage = 2, kColorsPage, kFormatsPage };

constexpr CriterionBox kCriterionBoxes[] = {
    {"chkName", &tsStyleCriteria::font, kFontPage},
    {"chkSize", &tsStyleCriteria::size, kFontPage},
    {"chkFace", &tsStyleCriteria::face, kFontPage},
    {"chkEvenTextColor", &tsStyleCriteria::even_text_color, kColorsPage},
    {"chkOddTextColor", &tsStyleCriteria::odd_text_color, kColorsPage},
    {"chkEvenBackColor", &tsStyleCriteria::even_back_color, kColorsPage},
    {"chkOddBackColor", &tsStyleCriteria::odd_back_color, kColorsPage},
    {"chkNumericFormat", &tsStyleCriteria::numeric_format, kFormatsPage},
    {"chkStringFormat", &tsStyleCriteria::string_format, kFormatsPage},
    {"chkDateTimeFormat", &tsStyleCriteria::date_format, kFormatsPage},
    {"chkBooleanFormat", &tsStyleCriteria::boolean_format, kFormatsPage},
    {"chkPictureFormat", &tsStyleCriteria::picture_format, kFormatsPage},
};

}  // namespace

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
    for (const auto& [box, criterion, page] : kCriterionBoxes)
        SetObjectValue(box, settings_.style.criteria.*criterion);
    search_pages_.ShowStyle();
    TitlePages();
    return true;
}

void tsCriteriaDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    const auto is_ticked = [&](const CriterionBox& box) { return name == box.name; };
    const tsCellStyle before = settings_.style.style;
    if (search_pages_.Edit(name) || std::ranges::any_of(kCriterionBoxes, is_ticked)) {
        settings_.FollowSearchedStyle(before);
        return TitlePages();
    }
    // In the find dialog too, "bReplace" is the button for the next match.
    const bool next = name == "bReplace";
    const bool all = name == "bSelect" || name == "bReplaceAll";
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

void tsCriteriaDialog::TitlePages() {
    for (const int32_t page : {kFontPage, kColorsPage, kFormatsPage}) {
        const auto ticked = std::ranges::count_if(kCriterionBoxes, [&](const CriterionBox& box) {
            return box.page == page && GetObjectValue(box.name) != 0;
        });
        std::wstring title = PlugInString(kPageTitleList, static_cast<int16_t>(page));
        if (ticked > 0) title += L" (" + std::to_wstring(ticked) + L")";
        SetArrayElementText("vTab", page, title);
    }
}

void tsCriteriaDialog::ExitDialog() {
    tsSearchSettings::Stored() = settings_;
}

void tsCriteriaDialog::ReadSettings() {
    settings_.text = {GetObjectLongText("vToFind").View(), GetObjectValue("s2") != 0,
                      GetObjectValue("r2") != 0};
    for (const auto& [box, criterion, page] : kCriterionBoxes)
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
    return match.has_value();
}
