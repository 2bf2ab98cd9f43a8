#include "dialogs/search/criteria_pages.h"

tsCriteriaPages::tsCriteriaPages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                                 const tsCustomFormatList& formats, Naming naming)
    : tsStylePages(form, tsStyleUse::kCriteria, style, fonts, formats, naming),
      color_pop_ups_{{
          {{NameOf("ar", "EvenTextColors"), "chkEvenTextColor"}, style.font.text_color.even},
          {{NameOf("ar", "OddTextColors"), "chkOddTextColor"}, style.font.text_color.odd},
          {{NameOf("ar", "EvenBackColors"), "chkEvenBackColor", true}, style.back_color.even},
          {{NameOf("ar", "OddBackColors"), "chkOddBackColor", true}, style.back_color.odd},
      }} {}

void tsCriteriaPages::FillLists() {
    tsStylePages::FillLists();
    for (const ColorPopUp& pop_up : color_pop_ups_) Fill(pop_up);
}

void tsCriteriaPages::ShowStyle() {
    tsStylePages::ShowStyle();
    for (const RowColorPopUp& pop_up : color_pop_ups_)
        form_.SetObjectValue(pop_up.name, ItemOf(pop_up, pop_up.color));
}

bool tsCriteriaPages::Edit(const VObjectName& name) {
    for (const RowColorPopUp& pop_up : color_pop_ups_) {
        if (name != pop_up.name) continue;
        Read(pop_up, pop_up.color);
        Mark(pop_up.box);
        return true;
    }
    return tsStylePages::Edit(name);
}
