#pragma once

#include "dialogs/styles/style_pages.h"

/// The objects for the style to look for, or for the one to put in its place.
class tsCriteriaPages : public tsStylePages {
public:
    tsCriteriaPages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                    const tsCustomFormatList& formats, Naming naming);

    void FillLists() override;
    void ShowStyle() override;
    bool Edit(const VObjectName& name) override;

private:
    struct RowColorPopUp : ColorPopUp {
        uint32_t& color;
    };

    std::array<RowColorPopUp, 4> color_pop_ups_;
};
