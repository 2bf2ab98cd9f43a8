#include "dialogs/styles/cell_style_pages.h"

#include "dialogs/styles/style_preview.h"
#include "dialogs/styles/text_list_dialog.h"
#include "files/resources/resource_file.h"
#include "graphics/painter/offscreen_painter.h"
#include "graphics/pictures/pict_data.h"
#include "sheet/tessera.h"

namespace {

constexpr int16_t kPageTitleList = 12272;
/// By how much the preview is smaller than its object.
constexpr int32_t kPreviewInset = 10;

/// The digits of the buttons that choose whose colours are edited.
enum Rows { kEvenRows = 1, kOddRows, kAllRows };

constexpr int kGreatestPlacement = 3;
constexpr int kNotSetDigit = 4;
constexpr uint8_t kPlacementNotSet = 255;

}  // namespace

tsCellStylePages::tsCellStylePages(VHostForm& form, tsStyleUse use, tsCellStyle& style, tsFontNameList& fonts,
                                   tsTessera& sheet)
    : tsStylePages(form, use, style, fonts, sheet.Styles().custom_formats, {}),
      sheet_(sheet),
      filter_pop_up_{.name = "arInputFilters",
                     .box = "chkInputFilter",
                     .id = style.input_filter,
                     .shows_unknown_as_none = true},
      color_pop_ups_{{
          {{"arBackColors", "chkBackColor", true}, style.back_color, true},
          {{"arTextColors", "chkTextColor"}, style.font.text_color, true},
          {{"arZeroColors", "chkZeroColor"}, style.font.zero_color, false},
          {{"arMinusColors", "chkMinusColor"}, style.font.minus_color, false},
      }},
      flag_boxes_{{
          {"chkReturn", style.wrap},
          {"chkForcedText", style.formats.forced_text},
          {"chkHidden", style.hidden, "chkAttributes"},
          {"chkLocked", style.locked, "chkAttributes"},
          {"chkSpellCheck", style.spell_check, "chkAttributes"},
      }} {
    form_.SetArrayFromResource("vTab", kStringListResource, kPageTitleList);
    form_.ClearObjectPicture("vPreview");
}

void tsCellStylePages::SetUse(tsStyleUse use) {
    if (std::exchange(use_, use) != use) FillLists();
}

void tsCellStylePages::FillLists() {
    tsStylePages::FillLists();
    FillFilters();
    for (const ColorPopUp& pop_up : color_pop_ups_) Fill(pop_up);
}

void tsCellStylePages::FillFilters() {
    tsIdChoices filters = NewChoices();
    filters.AddEntries(sheet_.Styles().input_filters);
    Fill(filter_pop_up_, std::move(filters));
}

// Showing

void tsCellStylePages::ShowStyle() {
    tsStylePages::ShowStyle();
    ShowColors();
    ShowCellAttributes();
    if (use_ != tsStyleUse::kSelection) {
        for (const char* not_set : {"x3", "h4", "v4", "r4"}) form_.SetObjectVisible(not_set, OffersNotSet());
    }
    DrawPreview();
}

void tsCellStylePages::ShowColors() {
    ShowRadios('e', kEvenRows, kAllRows,
               edits_both_rows_   ? kAllRows
               : shows_even_rows_ ? kEvenRows
                                  : kOddRows);
    for (const ColorPairPopUp& pop_up : color_pop_ups_) {
        const int32_t item = ItemOf(pop_up, pop_up.colors.ForRow(shows_even_rows_));
        const bool differ =
            edits_both_rows_ && item != ItemOf(pop_up, pop_up.colors.ForRow(!shows_even_rows_));
        form_.SetObjectValue(pop_up.name, differ ? 0 : item);
        if (pop_up.box_shows_whether_set) MarkIfSet(pop_up.box, !differ && item != 0);
    }
}

void tsCellStylePages::ShowCellAttributes() {
    const tsTextPlacement& placement = style_.placement;
    const bool is_standard = placement.vertical == tsVerticalAlignment::kStandard;
    ShowPlacement(kHorizontal, static_cast<uint8_t>(placement.horizontal));
    ShowPlacement(kVertical,
                  static_cast<uint8_t>(is_standard ? tsVerticalAlignment::kBottom : placement.vertical));
    ShowPlacement(kRotation, static_cast<uint8_t>(placement.rotation));

    for (const FlagBox& box : flag_boxes_) {
        ShowFlag(box.name, for_cells_ ? box.flag : tsFlag::kOff);
        form_.SetObjectEnabled(box.name, for_cells_);
    }
    Show(filter_pop_up_);
    form_.SetObjectEnabled(filter_pop_up_.name, for_cells_);
    form_.SetObjectEnabled("bEditFormats", for_cells_);
    EnableFormats();
    if (for_cells_) return;
    form_.SetObjectValue(filter_pop_up_.name, 0);
    for (const IdPopUp& pop_up : format_pop_ups_) form_.SetObjectValue(pop_up.name, 0);
}

void tsCellStylePages::ShowPlacement(const Placement& group, uint8_t value) {
    if (use_ == tsStyleUse::kSelection) {
        ShowRadios(group.letter, group.least + group.shift, kGreatestPlacement + group.shift,
                   value + group.shift);
        return Mark(group.box, value != kPlacementNotSet);
    }
    const bool is_shown = for_cells_ || &group == &kRotation;
    ShowRadios(group.letter, group.least, kNotSetDigit, is_shown ? std::min<int>(value, kNotSetDigit) : -1);
    for (int digit = group.least; digit <= kNotSetDigit; ++digit)
        form_.SetObjectEnabled(RadioName(group.letter, digit), for_cells_);
}

void tsCellStylePages::EnableFormats() {
    const bool all_is_text = style_.formats.forced_text == tsFlag::kOn;
    for (const IdPopUp& pop_up : format_pop_ups_)
        form_.SetObjectEnabled(pop_up.name,
                               for_cells_ && (!all_is_text || &pop_up == &format_pop_ups_[kString]));
}

void tsCellStylePages::DrawPreview() {
    const VRect object = form_.GetObjectRect("vPreview");
    const VExtent size{object.width - kPreviewInset, object.height - kPreviewInset};
    const tsDocumentStyles& styles = sheet_.Styles();
    VOffscreenPainter painter(size.width, size.height);
    DrawStyleSample(painter, size, styles.ResolveCellStyle(style_, styles.default_cell), fonts_,
                    shows_even_rows_);
    if (const auto picture = painter.GetPICTData()) form_.SetObjectPictureFromValue("vPreview", *picture);
}

// Editing

bool tsCellStylePages::Edit(const VObjectName& name) {
    if (!tsStylePages::Edit(name) && !EditColors(name) && !EditCellAttributes(name) &&
        !EditDocumentLists(name))
        return false;
    DrawPreview();
    return true;
}

bool tsCellStylePages::EditColors(const VObjectName& name) {
    if (const std::optional<int> rows = RadioDigit(name, 'e')) {
        edits_both_rows_ = *rows == kAllRows;
        if (!edits_both_rows_) shows_even_rows_ = *rows == kEvenRows;
        ShowColors();
        return true;
    }
    for (const ColorPairPopUp& pop_up : color_pop_ups_) {
        if (name != pop_up.name) continue;
        uint32_t& shown = shows_even_rows_ ? pop_up.colors.even : pop_up.colors.odd;
        if (!Read(pop_up, shown)) return true;
        if (edits_both_rows_) pop_up.colors = tsColorPair::Both(shown);
        Mark(pop_up.box);
        return true;
    }
    return false;
}

template <typename Value>
bool tsCellStylePages::EditPlacement(const VObjectName& name, const Placement& group, Value& value) {
    const std::optional<int> digit = RadioDigit(name, group.letter);
    if (!digit) return false;
    const int chosen = *digit - (use_ == tsStyleUse::kSelection ? group.shift : 0);
    if (chosen >= group.least && chosen <= kGreatestPlacement) {
        value = static_cast<Value>(chosen);
    } else if (use_ != tsStyleUse::kDefault) {
        value = Value::kNotSet;
    }
    Mark(group.box);
    return true;
}

bool tsCellStylePages::EditCellAttributes(const VObjectName& name) {
    tsTextPlacement& placement = style_.placement;
    if (EditPlacement(name, kRotation, placement.rotation)) {
        if (use_ == tsStyleUse::kSelection) form_.SetObjectEnabled("chkReturn", !placement.IsQuarterTurn());
        return true;
    }
    for (const FlagBox& box : flag_boxes_) {
        if (name != box.name) continue;
        box.flag = ReadFlag(box.name);
        if (!box.box.empty()) Mark(box.box);
        EnableFormats();
        return true;
    }
    return EditPlacement(name, kHorizontal, placement.horizontal) ||
           EditPlacement(name, kVertical, placement.vertical) || Edit(name, filter_pop_up_);
}

bool tsCellStylePages::EditDocumentLists(const VObjectName& name) {
    if (name == "bEditFilters" && tsFiltersDialog(sheet_).Run()) {
        FillFilters();
        FollowList(filter_pop_up_);
    } else if (name == "bEditFormats" && tsFormatsDialog(sheet_).Run()) {
        FillFormats();
        for (IdPopUp& pop_up : format_pop_ups_) FollowList(pop_up);
    } else {
        return false;
    }
    return true;
}

void tsCellStylePages::FollowList(IdPopUp& pop_up) {
    const bool is_gone = pop_up.id != kIdNotSet && pop_up.choices.ItemOfId(pop_up.id) == 0;
    if (is_gone) pop_up.id = 0;
    if (for_cells_) Show(pop_up);
}
