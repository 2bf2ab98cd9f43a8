#pragma once

#include "dialogs/styles/style_pages.h"

/// The pages for the style to look for, or for the one to put in its place. A box beside each attribute marks
/// it for comparing.
class tsCriteriaPages : public tsStylePages {
public:
    tsCriteriaPages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts,
                    const tsCustomFormatList& formats, Naming naming);

    void FillLists();
    void ShowStyle();
    /// Takes the user's change of an object into the criteria. False for a foreign object.
    bool Edit(const VObjectName& name);

private:
    bool EditColors(const VObjectName& name);

    struct RowColorPopUp : ColorPopUp {
        uint32_t& color;
    };

    std::array<RowColorPopUp, 4> color_pop_ups_;
};
