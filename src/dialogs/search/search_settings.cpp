/*
 * Keeps the find and replace criteria apart from any document and turns them into a search or a
 * replacement for one. Fonts and formats are ids into lists, so a style that passes from one pair
 * of lists to another goes through Translate. One stored instance lasts from its first use until
 * it is cleared.
 */
#include "dialogs/search/search_settings.h"

#include <optional>

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// No font has this id, and none this size: they stand until the user chooses.
constexpr uint16_t kNotChosen = 0;

std::optional<tsSearchSettings> gStored;

tsCellStyle FirstStyle() {
    tsCellStyle style{
        .back_color = tsColorPair::Both(0),
        .font = {.id = kNotChosen, .size = kNotChosen, .face = {}, .text_color = tsColorPair::Both(0)}};
    ResetStyleFormats(style.formats);
    return style;
}

}  // namespace

tsSearchSettings::tsSearchSettings() {
    // Both styles start equal, which FollowSearchedStyle takes as nothing chosen for the
    // replacement.
    style.style = replacement.style = FirstStyle();
}

tsSearchSettings& tsSearchSettings::Stored() {
    // ClearStored ends the object behind this reference; the next call makes a fresh one.
    return gStored ? *gStored : gStored.emplace();
}

void tsSearchSettings::ClearStored() {
    gStored.reset();
}

tsCellStyle tsSearchSettings::Translate(tsCellStyle own, tsFontNameList& other_fonts,
                                        tsCustomFormatList& other_formats) const {
    // An id that the own list does not know, such as kNotChosen, is kept as it is.
    if (const VText* name = fonts.FindById(own.font.id)) own.font.id = other_fonts.GetOrAdd(*name);
    for (uint16_t* id : {&own.formats.numeric, &own.formats.string, &own.formats.boolean}) {
        if (const VText* format = formats.FindById(*id)) *id = other_formats.GetOrAdd(*format);
    }
    return own;
}

tsSearchSettings tsSearchSettings::WithListsOf(const tsDocumentStyles& document) const {
    tsSearchSettings moved = *this;
    moved.fonts = document.fonts;
    moved.formats = document.custom_formats;
    moved.style.style = Translate(style.style, moved.fonts, moved.formats);
    moved.replacement.style = Translate(replacement.style, moved.fonts, moved.formats);
    return moved;
}

void tsSearchSettings::FollowSearchedStyle(const tsCellStyle& before) {
    // What equals the old searched style counts as not chosen. When the searched size goes from 10
    // to 12, a replacement size of 10 becomes 12, while one of 14 stays.
    tsCellStyle not_chosen = replacement.style;
    IntersectCellStyle(not_chosen, before);
    RemoveCellStyleAttributes(replacement.style, not_chosen);
    MergeCellStyle(replacement.style, style.style);
}

bool tsSearchSettings::IsUsable() const {
    return !text.text.IsEmpty() || style.criteria != tsStyleCriteria();
}

tsSearch tsSearchSettings::MakeSearch(const tsDocumentStyles& document) const {
    // A text that the document lacks is given an id that none of its cells has.
    tsSearch search{.text = text, .style = WithListsOf(document).style};
    if (style.criteria == tsStyleCriteria()) search.style.reset();
    return search;
}

tsReplacement tsSearchSettings::MakeReplacement(tsTessera& sheet) const {
    tsCellStyle chosen = style.criteria.Pick(replacement.style);
    // What is still unchosen must be marked as not set, or 0 would be passed on as a real id or
    // size.
    if (chosen.font.id == kNotChosen) chosen.font.id = kIdNotSet;
    if (chosen.font.size == kNotChosen) chosen.font.size = kFontSizeNotSet;

    tsDocumentStyles& document = sheet.Styles();
    chosen = Translate(chosen, document.fonts, document.custom_formats);
    return {replacement.text, chosen};
}
