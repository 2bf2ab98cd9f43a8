#pragma once

#include "dialogs/styles/style_pages.h"

class tsTessera;

/// The objects with which the two style dialogs edit all of a style, with their preview and the buttons for
/// the document's formats and input filters.
class tsCellStylePages : public tsStylePages {
public:
    tsCellStylePages(VHostForm& form, tsStyleUse use, tsCellStyle& style, tsFontNameList& fonts,
                     tsTessera& sheet);

    /// Between `kDefault` and `kStyleSheet`. Fills the lists again when they change.
    void SetUse(tsStyleUse use);
    /// Only a style for cells has a placement, formats and attributes of entry. `ShowStyle` follows.
    void SetForCells(bool for_cells) { for_cells_ = for_cells; }

    void FillLists() override;
    void ShowStyle() override;
    bool Edit(const VObjectName& name) override;
    void DrawPreview();

private:
    using tsStylePages::Edit;

    /// A group of radio buttons.
    struct Placement {
        char letter;
        std::string_view box;
        int least;  ///< The lowest value that has a button.
        int shift;  ///< From a value to its button's digit, when the style is the selection's.
    };

    struct ColorPairPopUp : ColorPopUp {
        tsColorPair& colors;
        bool box_shows_whether_set;
    };

    struct FlagBox {
        std::string_view name;
        tsFlag& flag;
        std::string_view box = {};
    };

    void FillFilters();
    void ShowColors();
    void ShowPlacement(const Placement& group, uint8_t value);
    void ShowCellAttributes();
    void EnableFormats();

    bool EditColors(const VObjectName& name);
    template <typename Value>
    bool EditPlacement(const VObjectName& name, const Placement& group, Value& value);
    bool EditCellAttributes(const VObjectName& name);
    bool EditDocumentLists(const VObjectName& name);
    void FollowList(IdPopUp& pop_up);

    static constexpr Placement kHorizontal = {'h', "chkHAlign", 0, 1};
    static constexpr Placement kVertical = {'v', "chkVAlign", 1, 0};
    static constexpr Placement kRotation = {'r', "chkRotation", 0, 1};

    tsTessera& sheet_;
    IdPopUp filter_pop_up_;
    std::array<ColorPairPopUp, 4> color_pop_ups_;
    std::array<FlagBox, 5> flag_boxes_;
    bool for_cells_ = true;
    bool shows_even_rows_ = true;
    bool edits_both_rows_ = true;
};
