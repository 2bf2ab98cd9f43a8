#pragma once

#include "dialogs/styles/style_pages.h"

class tsTessera;

/// What the two style dialogs have in common: the other objects of a style for cells, its preview, and the
/// buttons for the document's formats and input filters.
class tsCellStylePages : public tsStylePages {
public:
    void FillLists();
    void DrawPreview();

protected:
    struct FlagBox {
        std::string_view name;
        tsFlag& flag;
        /// The box that marks the attribute, if there is one.
        std::string_view marker = {};
    };

    struct ColorPairPopUp : ColorPopUp {
        tsColorPair& colors;
    };

    enum ColorKind { kBackColors, kTextColors, kZeroColors, kMinusColors, kColorKindCount };

    tsCellStylePages(VHostForm& form, Boxes boxes, tsCellStyle& style, tsFontNameList& fonts,
                     tsTessera& sheet);
    ~tsCellStylePages() = default;

    void ShowColors();
    /// 0 when the colour is not set, or when the rows to be edited differ.
    [[nodiscard]] int32_t ShownItem(const ColorPairPopUp& pop_up) const;
    bool EditColors(const VObjectName& name);

    /// The digit of the vertical alignment's button, which is its value. The standard is shown as the bottom.
    [[nodiscard]] int VerticalDigit() const;

    void ShowEntryAttributes();
    bool EditEntryAttributes(const VObjectName& name);
    /// When all is shown as text, only the format for texts matters.
    void EnableFormats();

    bool EditDocumentLists(const VObjectName& name);

    /// The buttons that choose whose colours are edited.
    static constexpr Radios kRows = {'e', 1, 3};

    std::array<ColorPairPopUp, kColorKindCount> color_pop_ups_;
    IdPopUp filter_pop_up_;
    std::array<FlagBox, 5> flag_boxes_;

private:
    void FillFormatLists() { FillFormats(tsMessage::kNone, tsIdChoices::Order::kOfIds); }
    void FillFilters();
    void FollowList(IdPopUp& pop_up);

    tsTessera& sheet_;
    bool shows_even_rows_ = true;
    bool edits_both_rows_ = true;
};
