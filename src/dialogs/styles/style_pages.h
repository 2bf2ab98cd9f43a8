#pragma once

#include <array>

#include "dialogs/styles/id_choices.h"
#include "forms/dialog/host_form.h"
#include "forms/dialog/object_name.h"
#include "model/styles/document_lists.h"

/// What a dialog edits a style for.
enum class tsStyleUse {
    kSelection,   ///< What the cells differ in is not set. A box beside each attribute marks it for applying.
    kDefault,     ///< Every attribute has a value.
    kStyleSheet,  ///< Every attribute offers "not set".
    kCriteria,    ///< Of a search. A box beside each attribute marks it for comparing.
};

/// The objects of a form that show and edit a style's font and formats. Heirs add the colours, and more.
class tsStylePages {
public:
    /// Tells two sets of objects on one form apart: "arSearchFontNames" and "x1", "arReplaceFontNames" and
    /// "y1".
    struct Naming {
        std::string_view infix = {};
        char width_letter = 'x';
    };

    /// The style's ids are those of the two lists. A font that the user chooses is added to `fonts`.
    tsStylePages(VHostForm& form, tsStyleUse use, tsCellStyle& style, tsFontNameList& fonts,
                 const tsCustomFormatList& formats, Naming naming);
    virtual ~tsStylePages() = default;

    virtual void FillLists();
    virtual void ShowStyle();
    /// Takes the user's change of an object into the style, and ticks its box. False for a foreign object.
    virtual bool Edit(const VObjectName& name);

    void ShowFace();

protected:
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

    enum FormatKind { kNumeric, kString, kBoolean, kDateTime, kPicture, kFormatKindCount };

    [[nodiscard]] std::string NameOf(std::string_view kind, std::string_view stem) const;
    [[nodiscard]] bool OffersNotSet() const { return use_ == tsStyleUse::kStyleSheet; }
    void Mark(std::string_view box, bool on = true);
    /// Shows whether the attribute is set, where the boxes do so.
    void MarkIfSet(std::string_view box, bool is_set);

    /// Starts with "not set", where that is offered, and with the item for id 0.
    [[nodiscard]] tsIdChoices NewChoices() const;
    void FillFormats();
    void Fill(IdPopUp& pop_up, tsIdChoices choices);
    void Show(const IdPopUp& pop_up);
    bool Edit(const VObjectName& name, IdPopUp& pop_up);

    void Fill(const ColorPopUp& pop_up);
    [[nodiscard]] int32_t ItemOf(const ColorPopUp& pop_up, uint32_t color) const;
    /// False when the user cancels the colour picker.
    bool Read(const ColorPopUp& pop_up, uint32_t& color) const;

    void ShowFlag(std::string_view box, tsFlag flag);
    [[nodiscard]] tsFlag ReadFlag(std::string_view box) const;
    /// Radio buttons are named by a letter and a digit. A digit outside the group selects none.
    void ShowRadios(char letter, int first, int last, int selected);
    [[nodiscard]] static std::string RadioName(char letter, int digit);
    [[nodiscard]] static std::optional<int> RadioDigit(const VObjectName& name, char letter);

    VHostForm& form_;
    tsStyleUse use_;
    tsCellStyle& style_;
    tsFontNameList& fonts_;
    std::array<IdPopUp, kFormatKindCount> format_pop_ups_;

private:
    [[nodiscard]] tsIdChoices NewChoicesWithoutNone() const;
    void FillFonts();
    void ShowFont();
    [[nodiscard]] int WidthDigit() const;
    void ChooseFont();
    void ChooseSize();
    bool EditFace(const VObjectName& name);

    const tsCustomFormatList& formats_;
    Naming naming_;
    /// A font is known by its name here: only a chosen one is given an id.
    tsIdChoices font_names_;
};
