/*
 * Connects the objects for font, face, formats and colours with the fields of one style, for the
 * pages built on it. The fill functions set up the lists, the show functions turn values into
 * items, and the edit functions turn items back into values, returning false for a name they do
 * not know. Object names are joined from a kind, the infix in `naming_` and a stem.
 * `offers_not_set_` runs through all of this: it puts an extra entry at the head of the lists, so
 * they must be filled again when it changes.
 */
#include "dialogs/styles/style_pages.h"

#include <algorithm>

#include "dialogs/popup_choices.h"
#include "model/styles/display_format.h"

namespace {

/// In the order of `tsFaceTrait`.
constexpr std::string_view kFaceBoxes[] = {"Bold", "Italic", "Underline", "Outline", "Shadow"};

/// Condensed and extended, by the digit of their radio button.
constexpr std::pair<tsFlag, tsFlag> kWidths[] = {{tsFlag::kOff, tsFlag::kOff},
                                                 {tsFlag::kOn, tsFlag::kOff},
                                                 {tsFlag::kOff, tsFlag::kOn},
                                                 {tsFlag::kNotSet, tsFlag::kNotSet}};
// The values from 0 are both the digits of the width buttons and the indexes of `kWidths`, so the
// two must keep the same order. -1 matches no button.
enum Width { kNoWidth = -1, kNormalWidth, kCondensed, kExtended, kWidthNotSet };

constexpr tsStyleFace kPlainFace = {};

/// In the order of the ids.
constexpr int16_t kDateTimeChoiceList = 12262;

std::string Join(std::string_view kind, std::string_view infix, std::string_view stem) {
    return std::string(kind).append(infix).append(stem);
}

}  // namespace

// The format pop-ups are listed in the order of `FormatKind`, by which they are indexed. Each is
// tied to its field in the style, so that a new id reaches the style at once. The names use the
// parameter `naming`, because `naming_` is set up only at the end.
tsStylePages::tsStylePages(VHostForm& form, Boxes boxes, tsCellStyle& style, tsFontNameList& fonts,
                           const tsCustomFormatList& formats, Naming naming)
    : form_(form),
      style_(style),
      fonts_(fonts),
      format_pop_ups_{{
          {Join("ar", naming.infix, "NumericFormats"), "chkNumericFormat", style.formats.numeric},
          {Join("ar", naming.infix, "StringFormats"), "chkStringFormat", style.formats.string},
          {Join("ar", naming.infix, "BooleanFormats"), "chkBooleanFormat", style.formats.boolean},
          {Join("ar", naming.infix, "DateTimeFormats"), "chkDateTimeFormat", style.formats.date_time},
          {Join("ar", naming.infix, "PictureFormats"), "chkPictureFormat", style.formats.picture},
      }},
      boxes_(boxes),
      formats_(formats),
      naming_(naming) {}

// The font

void tsStylePages::FillFonts(tsIdChoices names) {
    font_names_ = std::move(names);
    form_.SetArrayTexts(NameOf("ar", "FontNames"), font_names_.GetTexts());

    tsIdChoices sizes = NewChoices();
    sizes.AddStringList(kFontSizeChoiceList);
    form_.SetArrayTexts(NameOf("ar", "FontSizes"), sizes.GetTexts());
}

int32_t tsStylePages::ItemOfFont() const {
    // A known font is found by its name, not its id, because a listed name may carry the id 0
    // while the font has its own id in `fonts_`. An id that is neither known nor "not set" gives
    // 0, no item.
    if (const VText* name = fonts_.FindById(style_.font.id)) return font_names_.ItemOfText(name->View());
    return style_.font.id == kIdNotSet ? font_names_.ItemOfId(kIdNotSet) : 0;
}

void tsStylePages::ShowFont() {
    form_.SetObjectValue(NameOf("ar", "FontNames"), ItemOfFont());
    const int32_t size = PopupChoiceFromFontSize(static_cast<uint8_t>(style_.font.size));
    // The flag counts as 0 or 1: choice 3 is item 4 where "not set" heads the list, and item 3
    // otherwise.
    form_.SetObjectValue(NameOf("ar", "FontSizes"), size + offers_not_set_);
    ShowFace();
}

bool tsStylePages::EditFont(const VObjectName& name) {
    if (name == NameOf("ar", "FontNames")) {
        ChooseFont();
    } else if (name == NameOf("ar", "FontSizes")) {
        ChooseSize();
    } else if (EditFace(name)) {
        Tick("chkFace");
        // The whole face is shown again, because one change can affect other objects: "Standard"
        // resets all the traits, and any trait can change whether "Standard" is ticked.
        ShowFace();
    } else {
        return false;
    }
    return true;
}

void tsStylePages::ChooseFont() {
    const int32_t item = form_.GetObjectValue(NameOf("ar", "FontNames"));
    const std::optional<uint16_t> id = font_names_.IdAt(item);
    if (!id) return;
    // Id 0 marks a name that has no id yet; it is looked up in `fonts_` by its text and added if
    // missing. Other ids, "not set" among them, are taken as they are.
    style_.font.id = *id != 0 ? *id : fonts_.GetOrAdd(font_names_.TextAt(item));
    Tick("chkName");
}

void tsStylePages::ChooseSize() {
    const int32_t choice = form_.GetObjectValue(NameOf("ar", "FontSizes")) - offers_not_set_;
    // The value set beforehand is what remains if the conversion accepts the choice without
    // changing it. With "not set" offered, item 1 gives choice 0 and so starts from
    // `kFontSizeNotSet`; otherwise the current size is the start.
    int32_t size = choice == 0 && offers_not_set_ ? kFontSizeNotSet : style_.font.size;
    // A refused choice leaves both the size and its box untouched.
    if (!FontSizeFromPopupChoice(static_cast<int16_t>(choice), size)) return;
    style_.font.size = static_cast<uint16_t>(size);
    Tick("chkSize");
}

void tsStylePages::ShowFace() {
    const tsStyleFace& face = style_.font.face;
    for (size_t trait = 0; trait < std::size(kFaceBoxes); ++trait)
        ShowFlag(NameOf("chk", kFaceBoxes[trait]), face[trait]);
    ShowRadios(WidthRadios(), WidthDigit());
    form_.SetObjectValue(NameOf("chk", "Standard"), face == kPlainFace);
}

tsStylePages::Radios tsStylePages::WidthRadios() const {
    // The row ends at digit 3 with "not set" and at digit 2 without it.
    return {naming_.width_letter, kNormalWidth, offers_not_set_ ? kWidthNotSet : kExtended};
}

int tsStylePages::WidthDigit() const {
    const std::pair width(style_.font.face[kFaceCondense], style_.font.face[kFaceExtend]);
    const auto found = std::ranges::find(kWidths, width);
    if (found != std::end(kWidths)) return static_cast<int>(found - kWidths);
    // The pair is not in the table, for example both flags on or just one of them open. Beside
    // attribute boxes this shows as no selection.
    if (boxes_ == Boxes::kBesideAttributes) return kNoWidth;
    // Elsewhere the condensed flag decides: on with on gives digit 1, off with not set gives digit
    // 2, and not set with on gives digit 3.
    return width.first == tsFlag::kNotSet ? kWidthNotSet
           : width.first == tsFlag::kOn   ? kCondensed
                                          : kExtended;
}

bool tsStylePages::EditFace(const VObjectName& name) {
    tsStyleFace& face = style_.font.face;
    if (name == NameOf("chk", "Standard")) {
        face = kPlainFace;
        return true;
    }
    for (size_t trait = 0; trait < std::size(kFaceBoxes); ++trait) {
        if (name != NameOf("chk", kFaceBoxes[trait])) continue;
        // The box already has its new state when the event arrives, so the flag is read from the
        // form.
        face[trait] = ReadFlag(name.View());
        return true;
    }
    const std::optional<int> digit = DigitIn(WidthRadios(), name);
    if (!digit) return false;
    // Both flags are written together, so a click cannot leave condensed and extended on at once.
    // `DigitIn` has kept the digit within the table.
    std::tie(face[kFaceCondense], face[kFaceExtend]) = kWidths[*digit];
    return true;
}

// The formats

void tsStylePages::FillFormats(tsMessage none, tsIdChoices::Order order) {
    std::array<tsIdChoices, kFormatKindCount> choices;
    // All the lists start with the optional "not set" and then "none" with id 0; built-in entries
    // and the document's formats follow.
    choices.fill(NewChoicesWith(none));
    choices[kNumeric].AddStringList(kBuiltInFormatList);
    choices[kDateTime].AddStringList(kDateTimeChoiceList);
    choices[kPicture].AddStringList(kPictureModeChoiceList);
    for (const FormatKind kind : {kNumeric, kString, kBoolean}) choices[kind].AddEntries(formats_, order);
    for (size_t kind = 0; kind < kFormatKindCount; ++kind)
        FillIds(format_pop_ups_[kind], std::move(choices[kind]));
}

void tsStylePages::ShowFormats() {
    for (const IdPopUp& pop_up : format_pop_ups_) ShowId(pop_up);
}

bool tsStylePages::EditFormats(const VObjectName& name) {
    // The search stops at the first pop-up that takes the name, so at most one is edited.
    return std::ranges::any_of(format_pop_ups_, [&](IdPopUp& pop_up) { return EditId(name, pop_up); });
}

// Pop-ups of ids

tsIdChoices tsStylePages::NewChoices() const {
    tsIdChoices choices;
    // "Not set" has to be the first entry, because sizes and colours are converted by adding or
    // subtracting one for it.
    if (offers_not_set_) choices.Add(kIdNotSet, MessageText(tsMessage::kNotSet));
    return choices;
}

tsIdChoices tsStylePages::NewChoicesWith(tsMessage none) const {
    tsIdChoices choices = NewChoices();
    choices.Add(0, MessageText(none));
    return choices;
}

void tsStylePages::FillIds(IdPopUp& pop_up, tsIdChoices choices) {
    pop_up.choices = std::move(choices);
    form_.SetArrayTexts(pop_up.name, pop_up.choices.GetTexts());
}

void tsStylePages::ShowId(const IdPopUp& pop_up) {
    const int32_t item = pop_up.choices.ItemOfId(pop_up.id);
    // An unlisted id normally shows no item. A pop-up marked for it shows the entry with id 0
    // instead, while the id itself stays.
    form_.SetObjectValue(pop_up.name,
                         item == 0 && pop_up.shows_unknown_as_none ? pop_up.choices.ItemOfId(0) : item);
}

bool tsStylePages::EditId(const VObjectName& name, IdPopUp& pop_up) {
    if (name != pop_up.name) return false;
    // Without a valid item the old id is kept, though the box is still ticked.
    pop_up.id = pop_up.choices.IdAt(form_.GetObjectValue(pop_up.name)).value_or(pop_up.id);
    Tick(pop_up.box);
    return true;
}

// Pop-ups of colours

void tsStylePages::FillColors(const ColorPopUp& pop_up) {
    tsIdChoices choices = NewChoices();
    // The extra entry exists for backgrounds alone, which is why they have their own conversion
    // functions here and in `TakeColor`. Only the texts go to the form; the ids are dropped with
    // the local list.
    if (pop_up.is_background) choices.Add(0, MessageText(tsMessage::kNone));
    choices.AddStringList(kColorChoiceList);
    form_.SetArrayTexts(pop_up.name, choices.GetTexts());
}

int32_t tsStylePages::ItemOfColor(const ColorPopUp& pop_up, uint32_t color) const {
    return (pop_up.is_background ? PopupChoiceFromBackColor : PopupChoiceFromColor)(color) + offers_not_set_;
}

bool tsStylePages::TakeColor(const ColorPopUp& pop_up, uint32_t& color) const {
    const auto choice = static_cast<int16_t>(form_.GetObjectValue(pop_up.name) - offers_not_set_);
    // The conversion works on a copy, so a refused choice leaves the caller's colour as it was.
    // Where "not set" is offered, item 1 becomes choice 0 and starts from `kColorNotSet`.
    uint32_t chosen = choice == 0 && offers_not_set_ ? kColorNotSet : color;
    if (!(pop_up.is_background ? BackColorFromPopupChoice : ColorFromPopupChoice)(choice, chosen))
        return false;
    color = chosen;
    return true;
}

// Boxes and radio buttons

std::string tsStylePages::NameOf(std::string_view kind, std::string_view stem) const {
    return Join(kind, naming_.infix, stem);
}

void tsStylePages::Tick(std::string_view box) {
    // Pages without boxes beside the attributes pass through here too, and then nothing happens.
    if (boxes_ == Boxes::kBesideAttributes) form_.SetObjectValue(box, 1);
}

void tsStylePages::ShowFlag(std::string_view box, tsFlag flag) {
    // Without attribute boxes, the third state is switched on and off to suit each style shown.
    // With them it is only ever switched on, so setting a trait does not take the open state away
    // again.
    const bool three_states = offers_not_set_ || flag == tsFlag::kNotSet;
    // Where a trait was left open, the user may go back to leaving it so.
    if (three_states || boxes_ == Boxes::kNone) form_.SetObjectThreeState(box, three_states);
    form_.SetObjectValue(box, static_cast<int32_t>(flag));
}

tsFlag tsStylePages::ReadFlag(std::string_view box) const {
    // 0 is off and 1 is on; whatever else the box reports, such as its third state, counts as not
    // set.
    const int32_t value = form_.GetObjectValue(box);
    return value == 0 || value == 1 ? ToFlag(value == 1) : tsFlag::kNotSet;
}

void tsStylePages::ShowRadios(const Radios& radios, int selected) {
    // Every button is written, so the old selection goes out; a `selected` outside the range
    // clears the row.
    for (int digit = radios.first; digit <= radios.last; ++digit)
        form_.SetObjectValue(NameOfRadio(radios, digit), digit == selected);
}

std::optional<int> tsStylePages::DigitIn(const Radios& radios, const VObjectName& name) {
    const int digit = name.FamilyDigit();
    // The range is checked before the name is built, and comparing the whole name also checks the
    // letter: "v2" has a digit that fits the row 'h' but is not part of it.
    const bool is_one = digit >= radios.first && digit <= radios.last && name == NameOfRadio(radios, digit);
    return is_one ? std::optional(digit) : std::nullopt;
}

std::string tsStylePages::NameOfRadio(const Radios& radios, int digit) {
    // The braces list two characters, so 'h' and 3 give "h3". A digit must be from 0 to 9 to stay
    // a single character.
    return {radios.letter, static_cast<char>('0' + digit)};
}
