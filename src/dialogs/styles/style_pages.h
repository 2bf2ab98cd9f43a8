#pragma once

#include <array>

#include "dialogs/styles/id_choices.h"
#include "forms/dialog/host_form.h"
#include "forms/dialog/object_name.h"
#include "host/plugin_strings.h"
#include "model/styles/document_lists.h"

/// What the forms that edit a style have in common: the objects for its font and its formats, and pop-ups of
/// ids and of colours. Each heir serves one use, and lists what it fills, what it shows and what the user may
/// edit.
class tsStylePages {
public:
    /// Tells two sets of objects on one form apart: "arSearchFontNames" and "x1", "arReplaceFontNames" and
    /// "y1".
    struct Naming {
        std::string_view infix = {};
        char width_letter = 'x';
    };

    void ShowFace();

protected:
    /// Whether a box beside each attribute marks it. A form with boxes may leave attributes open.
    enum class Boxes { kNone, kBesideAttributes };

    /// A pop-up whose items stand for ids, and the box that marks its attribute.
    struct IdPopUp {
        std::string name;
        std::string_view box;
        uint16_t& id;
        tsIdChoices choices = {};
        bool shows_unknown_as_none = false;
    };

    struct ColorPopUp {
        std::string name;
        std::string_view box;
        bool is_background = false;
    };

    /// Radio buttons, which are named by a letter and a digit.
    struct Radios {
        char letter;
        int first;
        int last;
    };

    enum FormatKind { kNumeric, kString, kBoolean, kDateTime, kPicture, kFormatKindCount };

    /// The style's ids are those of the two lists. A font that the user chooses is added to `fonts`.
    tsStylePages(VHostForm& form, Boxes boxes, tsCellStyle& style, tsFontNameList& fonts,
                 const tsCustomFormatList& formats, Naming naming);
    ~tsStylePages() = default;

    // `Edit...` takes the user's change of an object into the style, and ticks the box of its attribute. It
    // answers false for a foreign object.

    void FillFonts(tsIdChoices names);
    void ShowFont();
    /// The list's item for the style's font; 0 when none of the names stands for it.
    [[nodiscard]] int32_t ItemOfFont() const;
    bool EditFont(const VObjectName& name);

    void FillFormats(tsMessage none, tsIdChoices::Order order);
    void ShowFormats();
    bool EditFormats(const VObjectName& name);

    void FillIds(IdPopUp& pop_up, tsIdChoices choices);
    void ShowId(const IdPopUp& pop_up);
    bool EditId(const VObjectName& name, IdPopUp& pop_up);

    void FillColors(const ColorPopUp& pop_up);
    [[nodiscard]] int32_t ItemOfColor(const ColorPopUp& pop_up, uint32_t color) const;
    /// Takes the chosen colour. False when the user cancels the colour picker.
    bool TakeColor(const ColorPopUp& pop_up, uint32_t& color) const;

    /// Choices to fill: empty, or with the item "not set" where that is offered.
    [[nodiscard]] tsIdChoices NewChoices() const;
    /// Choices to fill, which begin as `NewChoices` and an item for id 0.
    [[nodiscard]] tsIdChoices NewChoicesWith(tsMessage none) const;

    [[nodiscard]] std::string NameOf(std::string_view kind, std::string_view stem) const;
    void Tick(std::string_view box);
    void ShowFlag(std::string_view box, tsFlag flag);
    [[nodiscard]] tsFlag ReadFlag(std::string_view box) const;
    void ShowRadios(const Radios& radios, int selected);
    /// The digit in an object's name; nothing for a foreign object.
    [[nodiscard]] static std::optional<int> DigitIn(const Radios& radios, const VObjectName& name);
    [[nodiscard]] static std::string NameOfRadio(const Radios& radios, int digit);

    VHostForm& form_;
    /// Whether every attribute can be given up again. The lists are to be filled after a change.
    bool offers_not_set_ = false;
    tsCellStyle& style_;
    tsFontNameList& fonts_;
    std::array<IdPopUp, kFormatKindCount> format_pop_ups_;

private:
    [[nodiscard]] Radios WidthRadios() const;
    [[nodiscard]] int WidthDigit() const;
    void ChooseFont();
    void ChooseSize();
    bool EditFace(const VObjectName& name);

    const Boxes boxes_;
    const tsCustomFormatList& formats_;
    Naming naming_;
    /// A font is known by its name here: only a chosen one is given an id.
    tsIdChoices font_names_;
};
