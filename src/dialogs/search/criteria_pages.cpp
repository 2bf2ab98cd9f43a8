/*
 * Fills, shows and reads back the pop-ups for the font, the formats and four single colours of a
 * style used as a criterion. Edit offers a changed object to each group in turn until one knows
 * it, and the change lands in the caller's style, to which the pages are bound.
 */
#include "dialogs/search/criteria_pages.h"

// Even and odd rows have pop-ups of their own here, each bound to one colour in style.
tsCriteriaPages::tsCriteriaPages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                                 const tsCustomFormatList& formats, Naming naming)
    : tsStylePages(form, Boxes::kBesideAttributes, style, fonts, formats, naming),
      color_pop_ups_{{
          {{NameOf("ar", "EvenTextColors"), "chkEvenTextColor"}, style.font.text_color.even},
          {{NameOf("ar", "OddTextColors"), "chkOddTextColor"}, style.font.text_color.odd},
          {{NameOf("ar", "EvenBackColors"), "chkEvenBackColor", true}, style.back_color.even},
          {{NameOf("ar", "OddBackColors"), "chkOddBackColor", true}, style.back_color.odd},
      }} {}

void tsCriteriaPages::FillLists() {
    tsIdChoices fonts;
    fonts.AddEntries(fonts_);
    FillFonts(std::move(fonts));
    FillFormats(tsMessage::kDefaultFormat, tsIdChoices::Order::kOfTexts);
    for (const ColorPopUp& pop_up : color_pop_ups_) FillColors(pop_up);
}

void tsCriteriaPages::ShowStyle() {
    ShowFont();
    ShowFormats();
    for (const RowColorPopUp& pop_up : color_pop_ups_)
        form_.SetObjectValue(pop_up.name, ItemOfColor(pop_up, pop_up.color));
}

bool tsCriteriaPages::Edit(const VObjectName& name) {
    return EditFont(name) || EditFormats(name) || EditColors(name);
}

bool tsCriteriaPages::EditColors(const VObjectName& name) {
    for (const RowColorPopUp& pop_up : color_pop_ups_) {
        if (name != pop_up.name) continue;
        // Writes through the reference into the style itself, so no colour has to be collected
        // later.
        TakeColor(pop_up, pop_up.color);
        Tick(pop_up.box);
        return true;
    }
    return false;
}
