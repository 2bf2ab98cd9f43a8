/*
 * Shows the style of the selected cells and takes changes into it, ticking the box beside an
 * attribute when the user sets it. `ShowStyle` first ticks the boxes by what the style holds.
 * `Edit` offers the name to one group after another, with the boxes themselves last, and redraws
 * the preview once a group has taken it.
 */
#include "dialogs/styles/selection_style_pages.h"

tsSelectionStylePages::tsSelectionStylePages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                                             tsTessera& sheet)
    : tsCellStylePages(form, Boxes::kBesideAttributes, style, fonts, sheet) {
    // An id that these lists do not hold is shown as the entry with id 0 instead of as no item.
    for (const FormatKind kind : {kNumeric, kString, kBoolean})
        format_pop_ups_[kind].shows_unknown_as_none = true;
}

void tsSelectionStylePages::ShowStyle() {
    ShowFont();
    form_.SetObjectValue("chkName", ItemOfFont() != 0);
    form_.SetObjectValue("chkSize", style_.font.size != kFontSizeNotSet);
    ShowColors();
    TickShownColors();
    ShowPlacement();
    ShowFormats();
    ShowEntryAttributes();
    EnableFormats();
    DrawPreview();
}

bool tsSelectionStylePages::Edit(const VObjectName& name) {
    if (!EditFont(name) && !EditColors(name) && !EditPlacement(name) && !EditFormats(name) &&
        !EditEntryAttributes(name) && !EditDocumentLists(name) && !CompleteTicked(name))
        return false;
    // After a button of this row, the colour boxes are set afresh from the items that the pop-ups
    // now show.
    if (DigitIn(kRows, name)) TickShownColors();
    DrawPreview();
    return true;
}

void tsSelectionStylePages::TickShownColors() {
    for (const ColorKind kind : {kBackColors, kTextColors}) {
        const ColorPairPopUp& pop_up = color_pop_ups_[kind];
        form_.SetObjectValue(pop_up.box, ShownItem(pop_up) != 0);
    }
}

void tsSelectionStylePages::ShowPlacement() {
    const tsTextPlacement& placement = style_.placement;
    // The buttons of this row count from 1 and the values from 0, so value 2 selects "h3".
    // Vertical digits need no such shift. A digit beyond the last button leaves the whole row
    // unselected.
    ShowRadios(kHorizontal, static_cast<int>(placement.horizontal) + 1);
    ShowRadios(kVertical, VerticalDigit());
    ShowRadios(kRotation, static_cast<int>(placement.rotation) + 1);
    form_.SetObjectValue("chkHAlign", placement.horizontal != tsHorizontalAlignment::kNotSet);
    form_.SetObjectValue("chkVAlign", placement.vertical != tsVerticalAlignment::kNotSet);
    form_.SetObjectValue("chkRotation", placement.rotation != tsRotation::kNotSet);
    EnableWrapping();
}

bool tsSelectionStylePages::EditPlacement(const VObjectName& name) {
    tsTextPlacement& placement = style_.placement;
    if (const std::optional<int> horizontal = DigitIn(kHorizontal, name)) {
        // The reverse of the shift in `ShowPlacement`: "h3" gives the value 2.
        placement.horizontal = static_cast<tsHorizontalAlignment>(*horizontal - 1);
        Tick("chkHAlign");
    } else if (const std::optional<int> vertical = DigitIn(kVertical, name)) {
        placement.vertical = static_cast<tsVerticalAlignment>(*vertical);
        Tick("chkVAlign");
    } else if (const std::optional<int> rotation = DigitIn(kRotation, name)) {
        placement.rotation = static_cast<tsRotation>(*rotation - 1);
        Tick("chkRotation");
        // Whether wrapping is possible depends on the rotation just stored, so this must follow
        // the assignment.
        EnableWrapping();
    } else {
        return false;
    }
    return true;
}

void tsSelectionStylePages::EnableWrapping() {
    form_.SetObjectEnabled("chkReturn", !style_.placement.IsQuarterTurn());
}

bool tsSelectionStylePages::CompleteTicked(const VObjectName& name) {
    for (IdPopUp* pop_up : {&format_pop_ups_[kBoolean], &format_pop_ups_[kDateTime],
                            &format_pop_ups_[kPicture], &filter_pop_up_}) {
        if (name != pop_up->box) continue;
        // A ticked box whose pop-up shows no item would have nothing definite to apply, so the id
        // becomes 0 and is shown. With an item already shown, or when the box is unticked, the id
        // stays as it is.
        if (form_.GetObjectValue(pop_up->box) != 0 && form_.GetObjectValue(pop_up->name) < 1) {
            pop_up->id = 0;
            ShowId(*pop_up);
        }
        // The name belonged to one of these boxes, so it is handled even if nothing had to be
        // completed.
        return true;
    }
    return false;
}
