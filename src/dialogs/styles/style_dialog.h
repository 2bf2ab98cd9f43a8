#pragma once

#include "dialogs/styles/selection_style_pages.h"
#include "forms/dialog/dial_orbis.h"

/// Changes the style of the selected cells, as one undo step that can be repeated. Only the attributes whose
/// boxes are ticked are applied.
class tsStyleDialog : public VDialOrbis {
public:
    explicit tsStyleDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    void ShowStyle(const tsCellStyle& style);
    /// Takes what the face leaves open from the default style.
    void CompleteFace();
    /// What is to be applied, but for the font, whose id is not the document's yet.
    [[nodiscard]] tsCellStyle GetTickedAttributes() const;
    void ApplyStyle();

    tsTessera& sheet_;
    tsCellStyle selection_style_;
    tsCellStyle edited_;
    /// The document's fonts, and those that the user has tried.
    tsFontNameList fonts_;
    tsSelectionStylePages pages_;
    tsIdChoices style_sheets_;
    bool applies_forced_text_ = false;
};
