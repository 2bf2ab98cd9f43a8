/*
 * Connects the objects of a cell style that dialogs share with one tsCellStyle. The constructor
 * binds object names to the members they edit, so showing reads through the binding and an edit
 * writes through it, ticking the marker box where there is one. Colours come in pairs for even and
 * odd rows; two flags say which row is shown and whether both are edited. After the document's
 * lists are edited, the pop-ups are refilled and ids that are gone are dropped.
 */
#include "dialogs/styles/cell_style_pages.h"

#include "dialogs/styles/style_preview.h"
#include "dialogs/styles/text_list_dialog.h"
#include "files/resources/resource_file.h"
#include "graphics/painter/offscreen_painter.h"
#include "graphics/pictures/pict_data.h"
#include "host/system/system.h"
#include "sheet/tessera.h"
#include "values/arrays/string_array.h"

namespace {

constexpr int16_t kPageTitleList = 12272;
/// By how much the preview is smaller than its object.
constexpr int32_t kPreviewInset = 10;

/// The digits of the buttons that choose whose colours are edited.
enum Rows { kEvenRows = 1, kOddRows, kAllRows };

}  // namespace

// The bindings refer into style, which must therefore outlive these pages. Another style is shown
// by assigning it to the same object.
tsCellStylePages::tsCellStylePages(VHostForm& form, Boxes boxes, tsCellStyle& style, tsFontNameList& fonts,
                                   tsTessera& sheet)
    : tsStylePages(form, boxes, style, fonts, sheet.Styles().custom_formats, {}),
      color_pop_ups_{{
          {{"arBackColors", "chkBackColor", true}, style.back_color},
          {{"arTextColors", "chkTextColor"}, style.font.text_color},
          {{"arZeroColors", "chkZeroColor"}, style.font.zero_color},
          {{"arMinusColors", "chkMinusColor"}, style.font.minus_color},
      }},
      filter_pop_up_{.name = "arInputFilters",
                     .box = "chkInputFilter",
                     .id = style.input_filter,
                     .shows_unknown_as_none = true},
      flag_boxes_{{
          {"chkReturn", style.wrap},
          {"chkForcedText", style.formats.forced_text},
          {"chkHidden", style.hidden, "chkAttributes"},
          {"chkLocked", style.locked, "chkAttributes"},
          {"chkSpellCheck", style.spell_check, "chkAttributes"},
      }},
      sheet_(sheet) {
    form_.SetArrayFromResource("vTab", kStringListResource, kPageTitleList);
    form_.ClearObjectPicture("vPreview");
}

void tsCellStylePages::FillLists() {
    // The system's font names come without ids of the document's list, so they go in with 0. The
    // system's list counts from 1.
    tsIdChoices fonts = NewChoices();
    const VArrayString& installed = gSystem->GetFontNameList(/*all_fonts=*/true);
    for (int32_t index = 1; index <= installed.GetCount(); ++index)
        fonts.Add(0, installed.GetText(index).ToWide());
    FillFonts(std::move(fonts));

    FillFormatLists();
    FillFilters();
    for (const ColorPopUp& pop_up : color_pop_ups_) FillColors(pop_up);
}

void tsCellStylePages::FillFilters() {
    tsIdChoices filters = NewChoicesWith(tsMessage::kNone);
    filters.AddEntries(sheet_.Styles().input_filters);
    FillIds(filter_pop_up_, std::move(filters));
}

void tsCellStylePages::DrawPreview() {
    const VRect object = form_.GetObjectRect("vPreview");
    // An object of 110 by 60 gives a sample of 100 by 50.
    const VExtent size{object.width - kPreviewInset, object.height - kPreviewInset};
    const tsDocumentStyles& styles = sheet_.Styles();
    VOffscreenPainter painter(size.width, size.height);
    DrawStyleSample(painter, size, styles.ResolveCellStyle(style_, styles.default_cell), fonts_,
                    shows_even_rows_);
    if (const auto picture = painter.GetPICTData()) form_.SetObjectPictureFromValue("vPreview", *picture);
}

// Colours

void tsCellStylePages::ShowColors() {
    ShowRadios(kRows, edits_both_rows_ ? kAllRows : shows_even_rows_ ? kEvenRows : kOddRows);
    for (const ColorPairPopUp& pop_up : color_pop_ups_) form_.SetObjectValue(pop_up.name, ShownItem(pop_up));
}

int32_t tsCellStylePages::ShownItem(const ColorPairPopUp& pop_up) const {
    // With both rows edited, item 3 for even and item 5 for odd give 0. With a single row edited,
    // its own item is shown whatever the other has.
    const int32_t item = ItemOfColor(pop_up, pop_up.colors.ForRow(shows_even_rows_));
    const bool differ =
        edits_both_rows_ && item != ItemOfColor(pop_up, pop_up.colors.ForRow(!shows_even_rows_));
    return differ ? 0 : item;
}

bool tsCellStylePages::EditColors(const VObjectName& name) {
    if (const std::optional<int> rows = DigitIn(kRows, name)) {
        edits_both_rows_ = *rows == kAllRows;
        // Choosing both rows leaves shows_even_rows_ alone: the row shown last goes on supplying
        // the colour for the pop-ups and the preview.
        if (!edits_both_rows_) shows_even_rows_ = *rows == kEvenRows;
        ShowColors();
        return true;
    }
    for (const ColorPairPopUp& pop_up : color_pop_ups_) {
        if (name != pop_up.name) continue;
        uint32_t& shown = shows_even_rows_ ? pop_up.colors.even : pop_up.colors.odd;
        // The event is dealt with even when no colour was taken, but then neither the other row
        // nor the box may change.
        if (!TakeColor(pop_up, shown)) return true;
        if (edits_both_rows_) pop_up.colors = tsColorPair::Both(shown);
        Tick(pop_up.box);
        return true;
    }
    return false;
}

int tsCellStylePages::VerticalDigit() const {
    const tsVerticalAlignment vertical = style_.placement.vertical;
    return static_cast<int>(vertical == tsVerticalAlignment::kStandard ? tsVerticalAlignment::kBottom
                                                                       : vertical);
}

// Attributes of entry

void tsCellStylePages::ShowEntryAttributes() {
    for (const FlagBox& box : flag_boxes_) ShowFlag(box.name, box.flag);
    ShowId(filter_pop_up_);
}

bool tsCellStylePages::EditEntryAttributes(const VObjectName& name) {
    for (const FlagBox& box : flag_boxes_) {
        if (name != box.name) continue;
        box.flag = ReadFlag(box.name);
        // Hidden, locked and spell check share one marker, so a change of one marks all three.
        if (!box.marker.empty()) Tick(box.marker);
        EnableFormats();
        return true;
    }
    return EditId(name, filter_pop_up_);
}

void tsCellStylePages::EnableFormats() {
    const bool all_is_text = style_.formats.forced_text == tsFlag::kOn;
    for (const IdPopUp& pop_up : format_pop_ups_)
        form_.SetObjectEnabled(pop_up.name, !all_is_text || &pop_up == &format_pop_ups_[kString]);
}

// The document's lists

bool tsCellStylePages::EditDocumentLists(const VObjectName& name) {
    // Answers false also when a list dialog was opened but its run gave false; nothing is refilled
    // then.
    if (name == "bEditFilters" && tsFiltersDialog(sheet_).Run()) {
        FillFilters();
        // The choices must be refilled first, since FollowList looks the id up in them.
        FollowList(filter_pop_up_);
    } else if (name == "bEditFormats" && tsFormatsDialog(sheet_).Run()) {
        FillFormatLists();
        for (IdPopUp& pop_up : format_pop_ups_) FollowList(pop_up);
    } else {
        return false;
    }
    return true;
}

void tsCellStylePages::FollowList(IdPopUp& pop_up) {
    // Item 0 means that the list lacks the id. An id that was not set stays so, while one whose
    // entry has been removed becomes 0.
    const bool is_gone = pop_up.id != kIdNotSet && pop_up.choices.ItemOfId(pop_up.id) == 0;
    if (is_gone) pop_up.id = 0;
    ShowId(pop_up);
}
