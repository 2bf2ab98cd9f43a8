#include "dialogs/styles/style_pages.h"

#include <algorithm>

#include "dialogs/popup_choices.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/styles/display_format.h"
#include "values/arrays/string_array.h"

namespace {

/// In the order of `tsFaceTrait`.
constexpr std::string_view kFaceBoxes[] = {"Bold", "Italic", "Underline", "Outline", "Shadow"};

/// Condensed and extended, by the digit of their radio button.
constexpr std::pair<tsFlag, tsFlag> kWidths[] = {{tsFlag::kOff, tsFlag::kOff},
                                                 {tsFlag::kOn, tsFlag::kOff},
                                                 {tsFlag::kOff, tsFlag::kOn},
                                                 {tsFlag::kNotSet, tsFlag::kNotSet}};
enum Width { kNoWidth = -1, kNormalWidth, kCondensed, kExtended, kWidthNotSet };

constexpr tsStyleFace kPlainFace = {};

/// In the order of the ids.
constexpr int16_t kDateTimeChoiceList = 12262;

std::string Join(std::string_view kind, std::string_view infix, std::string_view stem) {
    return std::string(kind).append(infix).append(stem);
}

}  // namespace

tsStylePages::tsStylePages(VHostForm& form, tsStyleUse use, tsCellStyle& style, tsFontNameList& fonts,
                           const tsCustomFormatList& formats, Naming naming)
    : form_(form),
      use_(use),
      style_(style),
      fonts_(fonts),
      format_pop_ups_{{
          {Join("ar", naming.infix, "NumericFormats"), "chkNumericFormat", style.formats.numeric},
          {Join("ar", naming.infix, "StringFormats"), "chkStringFormat", style.formats.string},
          {Join("ar", naming.infix, "BooleanFormats"), "chkBooleanFormat", style.formats.boolean},
          {Join("ar", naming.infix, "DateTimeFormats"), "chkDateTimeFormat", style.formats.date_time},
          {Join("ar", naming.infix, "PictureFormats"), "chkPictureFormat", style.formats.picture},
      }},
      formats_(formats),
      naming_(naming) {
    for (const FormatKind kind : {kNumeric, kString, kBoolean})
        format_pop_ups_[kind].shows_unknown_as_none = use == tsStyleUse::kSelection;
}

void tsStylePages::FillLists() {
    FillFonts();
    FillFormats();
}

void tsStylePages::ShowStyle() {
    ShowFont();
    ShowFace();
    for (const IdPopUp& pop_up : format_pop_ups_) Show(pop_up);
}

bool tsStylePages::Edit(const VObjectName& name) {
    if (name == NameOf("ar", "FontNames")) {
        ChooseFont();
    } else if (name == NameOf("ar", "FontSizes")) {
        ChooseSize();
    } else if (EditFace(name)) {
        Mark("chkFace");
        ShowFace();
    } else {
        return std::ranges::any_of(format_pop_ups_, [&](IdPopUp& pop_up) { return Edit(name, pop_up); });
    }
    return true;
}

// The font

void tsStylePages::FillFonts() {
    font_names_ = NewChoicesWithoutNone();
    if (use_ == tsStyleUse::kCriteria) {
        font_names_.AddEntries(fonts_);
    } else {
        const VArrayString& installed = gSystem->GetFontNameList(/*all_fonts=*/true);
        for (int32_t index = 1; index <= installed.GetCount(); ++index)
            font_names_.Add(0, installed.GetText(index).ToWide());
    }
    form_.SetArrayTexts(NameOf("ar", "FontNames"), font_names_.GetTexts());

    tsIdChoices sizes = NewChoicesWithoutNone();
    sizes.AddStringList(kFontSizeChoiceList);
    form_.SetArrayTexts(NameOf("ar", "FontSizes"), sizes.GetTexts());
}

void tsStylePages::ShowFont() {
    const VText* name = fonts_.FindById(style_.font.id);
    const int32_t font = name                          ? font_names_.ItemOfText(name->View())
                         : style_.font.id == kIdNotSet ? font_names_.ItemOfId(kIdNotSet)
                                                       : 0;
    form_.SetObjectValue(NameOf("ar", "FontNames"), font);
    MarkIfSet("chkName", font != 0);

    const int32_t size = PopupChoiceFromFontSize(static_cast<uint8_t>(style_.font.size));
    form_.SetObjectValue(NameOf("ar", "FontSizes"), size + OffersNotSet());
    MarkIfSet("chkSize", size != 0);
}

void tsStylePages::ChooseFont() {
    const int32_t item = form_.GetObjectValue(NameOf("ar", "FontNames"));
    const std::optional<uint16_t> id = font_names_.IdAt(item);
    if (!id) return;
    style_.font.id = *id != 0 ? *id : fonts_.GetOrAdd(font_names_.TextAt(item));
    Mark("chkName");
}

void tsStylePages::ChooseSize() {
    const int32_t choice = form_.GetObjectValue(NameOf("ar", "FontSizes")) - OffersNotSet();
    int32_t size = choice == 0 && OffersNotSet() ? kFontSizeNotSet : style_.font.size;
    if (!FontSizeFromPopupChoice(static_cast<int16_t>(choice), size)) return;
    style_.font.size = static_cast<uint16_t>(size);
    Mark("chkSize");
}

void tsStylePages::ShowFace() {
    const tsStyleFace& face = style_.font.face;
    for (size_t trait = 0; trait < std::size(kFaceBoxes); ++trait)
        ShowFlag(NameOf("chk", kFaceBoxes[trait]), face[trait]);
    ShowRadios(naming_.width_letter, kNormalWidth, OffersNotSet() ? kWidthNotSet : kExtended, WidthDigit());
    form_.SetObjectValue(NameOf("chk", "Standard"), face == kPlainFace);
}

int tsStylePages::WidthDigit() const {
    const std::pair width(style_.font.face[kFaceCondense], style_.font.face[kFaceExtend]);
    const auto found = std::ranges::find(kWidths, width);
    if (found != std::end(kWidths)) return static_cast<int>(found - kWidths);
    if (use_ == tsStyleUse::kSelection || use_ == tsStyleUse::kCriteria) return kNoWidth;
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
        face[trait] = ReadFlag(name.View());
        return true;
    }
    const std::optional<int> digit = RadioDigit(name, naming_.width_letter);
    if (!digit || *digit > (OffersNotSet() ? kWidthNotSet : kExtended)) return false;
    std::tie(face[kFaceCondense], face[kFaceExtend]) = kWidths[*digit];
    return true;
}

// Pop-ups of ids

tsIdChoices tsStylePages::NewChoicesWithoutNone() const {
    tsIdChoices choices;
    if (OffersNotSet()) choices.Add(kIdNotSet, MessageText(tsMessage::kNotSet));
    return choices;
}

tsIdChoices tsStylePages::NewChoices() const {
    tsIdChoices choices = NewChoicesWithoutNone();
    choices.Add(0, MessageText(use_ == tsStyleUse::kCriteria ? tsMessage::kDefaultFormat : tsMessage::kNone));
    return choices;
}

void tsStylePages::FillFormats() {
    const auto order =
        use_ == tsStyleUse::kCriteria ? tsIdChoices::Order::kOfTexts : tsIdChoices::Order::kOfIds;
    std::array<tsIdChoices, kFormatKindCount> choices;
    choices.fill(NewChoices());
    choices[kNumeric].AddStringList(kBuiltInFormatList);
    choices[kDateTime].AddStringList(kDateTimeChoiceList);
    choices[kPicture].AddStringList(kPictureModeChoiceList);
    for (const FormatKind kind : {kNumeric, kString, kBoolean}) choices[kind].AddEntries(formats_, order);
    for (size_t kind = 0; kind < kFormatKindCount; ++kind)
        Fill(format_pop_ups_[kind], std::move(choices[kind]));
}

void tsStylePages::Fill(IdPopUp& pop_up, tsIdChoices choices) {
    pop_up.choices = std::move(choices);
    form_.SetArrayTexts(pop_up.name, pop_up.choices.GetTexts());
}

void tsStylePages::Show(const IdPopUp& pop_up) {
    const int32_t item = pop_up.choices.ItemOfId(pop_up.id);
    form_.SetObjectValue(pop_up.name,
                         item == 0 && pop_up.shows_unknown_as_none ? pop_up.choices.ItemOfId(0) : item);
}

bool tsStylePages::Edit(const VObjectName& name, IdPopUp& pop_up) {
    if (name == pop_up.name) {
        pop_up.id = pop_up.choices.IdAt(form_.GetObjectValue(pop_up.name)).value_or(pop_up.id);
        Mark(pop_up.box);
        return true;
    }
    if (name != pop_up.box || use_ != tsStyleUse::kSelection) return false;
    // An attribute that is to be applied needs a value: the one that shows, or else none.
    if (form_.GetObjectValue(pop_up.box) != 0) {
        pop_up.id = pop_up.choices.IdAt(form_.GetObjectValue(pop_up.name)).value_or(0);
        Show(pop_up);
    }
    return true;
}

// Pop-ups of colours

void tsStylePages::Fill(const ColorPopUp& pop_up) {
    tsIdChoices choices = NewChoicesWithoutNone();
    if (pop_up.is_background) choices.Add(0, MessageText(tsMessage::kNone));
    choices.AddStringList(kColorChoiceList);
    form_.SetArrayTexts(pop_up.name, choices.GetTexts());
}

int32_t tsStylePages::ItemOf(const ColorPopUp& pop_up, uint32_t color) const {
    return (pop_up.is_background ? PopupChoiceFromBackColor : PopupChoiceFromColor)(color) + OffersNotSet();
}

bool tsStylePages::Read(const ColorPopUp& pop_up, uint32_t& color) const {
    const auto choice = static_cast<int16_t>(form_.GetObjectValue(pop_up.name) - OffersNotSet());
    uint32_t chosen = choice == 0 && OffersNotSet() ? kColorNotSet : color;
    if (!(pop_up.is_background ? BackColorFromPopupChoice : ColorFromPopupChoice)(choice, chosen))
        return false;
    color = chosen;
    return true;
}

// Boxes and radio buttons

std::string tsStylePages::NameOf(std::string_view kind, std::string_view stem) const {
    return Join(kind, naming_.infix, stem);
}

void tsStylePages::Mark(std::string_view box, bool on) {
    if (use_ == tsStyleUse::kSelection || use_ == tsStyleUse::kCriteria) form_.SetObjectValue(box, on);
}

void tsStylePages::MarkIfSet(std::string_view box, bool is_set) {
    if (use_ == tsStyleUse::kSelection) Mark(box, is_set);
}

void tsStylePages::ShowFlag(std::string_view box, tsFlag flag) {
    const bool three_states = OffersNotSet() || flag == tsFlag::kNotSet;
    // Where the cells differ, the user may go back to leaving them so.
    if (three_states || use_ == tsStyleUse::kDefault) form_.SetObjectThreeState(box, three_states);
    form_.SetObjectValue(box, static_cast<int32_t>(flag));
}

tsFlag tsStylePages::ReadFlag(std::string_view box) const {
    const int32_t value = form_.GetObjectValue(box);
    return value == 0 || value == 1 ? ToFlag(value == 1) : tsFlag::kNotSet;
}

void tsStylePages::ShowRadios(char letter, int first, int last, int selected) {
    for (int digit = first; digit <= last; ++digit)
        form_.SetObjectValue(RadioName(letter, digit), digit == selected);
}

std::string tsStylePages::RadioName(char letter, int digit) {
    return {letter, static_cast<char>('0' + digit)};
}

std::optional<int> tsStylePages::RadioDigit(const VObjectName& name, char letter) {
    const int digit = name.FamilyDigit();
    return digit >= 0 && digit <= 9 && name == RadioName(letter, digit) ? std::optional(digit) : std::nullopt;
}
