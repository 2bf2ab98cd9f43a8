/*
 * Shows a default style or a style sheet on the pages and takes changes back into the style given
 * to the constructor, which `style_` refers to. `ShowStyle` comes first: it keeps the kind and
 * settles whether "not set" is offered, and `Edit` relies on both. `Edit` passes the object's name
 * to one group after another until one knows it, then redraws the preview.
 */
#include "dialogs/styles/default_style_pages.h"

tsDefaultStylePages::tsDefaultStylePages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                                         tsTessera& sheet)
    : tsCellStylePages(form, Boxes::kNone, style, fonts, sheet) {}

void tsDefaultStylePages::ShowStyle(Kind kind) {
    kind_ = kind;
    // This precedes the showing, because offering "not set" moves the items of the lists by one.
    OfferNotSet(kind == Kind::kStyleSheet);
    ShowFont();
    ShowColors();
    ShowPlacement();
    ShowFormats();
    ShowEntryAttributes();
    EnableCellAttributes(kind != Kind::kHeaders);
    // Clearing comes last, or the calls above would fill the objects again. It empties what is
    // shown and leaves the style's own values alone.
    if (kind == Kind::kHeaders) ClearCellAttributes();
    DrawPreview();
}

bool tsDefaultStylePages::Edit(const VObjectName& name) {
    if (EditDocumentLists(name)) {
        if (kind_ == Kind::kHeaders) ClearCellAttributes();
    } else if (!EditFont(name) && !EditColors(name) && !EditPlacement(name) && !EditFormats(name) &&
               !EditEntryAttributes(name)) {
        return false;
    }
    DrawPreview();
    return true;
}

void tsDefaultStylePages::OfferNotSet(bool offered) {
    // The exchange returns the old setting, so the lists are filled again only when the offer
    // changes.
    if (std::exchange(offers_not_set_, offered) != offered) FillLists();
    for (const char* not_set : {"x3", "h4", "v4", "r4"}) form_.SetObjectVisible(not_set, offered);
}

void tsDefaultStylePages::ShowPlacement() {
    const tsTextPlacement& placement = style_.placement;
    // Values above 4 share the last button: 7 would become min(7, 4) = 4.
    ShowRadios(kHorizontal, std::min(static_cast<int>(placement.horizontal), kNotSetDigit));
    ShowRadios(kVertical, std::min(VerticalDigit(), kNotSetDigit));
    ShowRadios(kRotation, std::min(static_cast<int>(placement.rotation), kNotSetDigit));
}

bool tsDefaultStylePages::EditPlacement(const VObjectName& name) {
    return EditRadios(name, kHorizontal, style_.placement.horizontal) ||
           EditRadios(name, kVertical, style_.placement.vertical) ||
           EditRadios(name, kRotation, style_.placement.rotation);
}

template <typename Value>
bool tsDefaultStylePages::EditRadios(const VObjectName& name, const Radios& radios, Value& value) {
    const std::optional<int> digit = DigitIn(radios, name);
    if (!digit) return false;
    // Digit 4 is never cast, since `kNotSet` need not have the number 4. Where "not set" is not
    // offered, the value stays, yet the object counts as handled.
    if (*digit != kNotSetDigit) {
        value = static_cast<Value>(*digit);
    } else if (offers_not_set_) {
        value = Value::kNotSet;
    }
    return true;
}

void tsDefaultStylePages::EnableCellAttributes(bool enabled) {
    for (const Radios& radios : {kHorizontal, kVertical, kRotation}) {
        for (int digit = radios.first; digit <= radios.last; ++digit)
            form_.SetObjectEnabled(NameOfRadio(radios, digit), enabled);
    }
    for (const FlagBox& box : flag_boxes_) form_.SetObjectEnabled(box.name, enabled);
    form_.SetObjectEnabled(filter_pop_up_.name, enabled);
    form_.SetObjectEnabled("bEditFormats", enabled);
    // When enabling, `EnableFormats` decides about the format pop-ups; when disabling, they are
    // all switched off here.
    if (enabled) return EnableFormats();
    for (const IdPopUp& pop_up : format_pop_ups_) form_.SetObjectEnabled(pop_up.name, false);
}

void tsDefaultStylePages::ClearCellAttributes() {
    // No button has the digit -1, so both rows end up with none selected.
    for (const Radios& radios : {kHorizontal, kVertical}) ShowRadios(radios, -1);
    for (const FlagBox& box : flag_boxes_) ShowFlag(box.name, tsFlag::kOff);
    form_.SetObjectValue(filter_pop_up_.name, 0);
    for (const IdPopUp& pop_up : format_pop_ups_) form_.SetObjectValue(pop_up.name, 0);
}
