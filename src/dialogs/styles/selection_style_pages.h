#pragma once

#include "dialogs/styles/cell_style_pages.h"

/// The pages for the style of the selected cells. What the cells differ in is not set, and a box beside each
/// attribute marks it for applying.
class tsSelectionStylePages : public tsCellStylePages {
public:
    tsSelectionStylePages(VHostForm& form, tsCellStyle& style, tsFontNameList& fonts, tsTessera& sheet);

    void ShowStyle();
    /// Takes the user's change of an object into the style. False for a foreign object.
    bool Edit(const VObjectName& name);

private:
    void ShowPlacement();
    bool EditPlacement(const VObjectName& name);
    /// Only a text that runs along the row can be wrapped.
    void EnableWrapping();
    void TickShownColors();
    /// A format or a filter of which its list shows nothing becomes none once it is ticked.
    bool CompleteTicked(const VObjectName& name);

    // The first button stands for the first value that can be chosen.
    static constexpr Radios kHorizontal = {'h', 1, 4};
    static constexpr Radios kVertical = {'v', 1, 3};
    static constexpr Radios kRotation = {'r', 1, 4};
};
