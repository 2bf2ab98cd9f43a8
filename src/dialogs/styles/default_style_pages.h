#pragma once

#include "dialogs/styles/cell_style_pages.h"

/// The pages for the document's default styles and its style sheets.
class tsDefaultStylePages : public tsCellStylePages {
public:
    enum class Kind {
        kCells,       ///< Every attribute has a value.
        kHeaders,     ///< Every attribute but placement, formats and those of entry.
        kStyleSheet,  ///< Every attribute offers "not set".
    };

    tsDefaultStylePages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts, tsTessera& sheet);

    void ShowStyle(Kind kind);
    /// Takes the user's change of an object into the style. False for a foreign object.
    bool Edit(const VObjectName& name);

private:
    void OfferNotSet(bool offered);
    void ShowPlacement();
    bool EditPlacement(const VObjectName& name);
    template <typename Value>
    bool EditRadios(const VObjectName& name, const Radios& radios, Value& value);
    void EnableCellAttributes(bool enabled);
    void ClearCellAttributes();

    // A button's digit is its value. The last one stands for "not set".
    static constexpr int kNotSetDigit = 4;
    static constexpr Radios kHorizontal = {'h', 0, kNotSetDigit};
    static constexpr Radios kVertical = {'v', 1, kNotSetDigit};
    static constexpr Radios kRotation = {'r', 0, kNotSetDigit};

    Kind kind_ = Kind::kCells;
};
