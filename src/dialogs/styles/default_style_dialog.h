#pragma once

#include <map>

#include "dialogs/styles/default_style_pages.h"
#include "forms/dialog/dial_orbis.h"

/// Edits copies of the document's three default styles and its style sheets, and gives the sheet what has
/// been changed, as one undo step, when confirmed.
class tsDefaultStyleDialog : public VDialOrbis {
public:
    explicit tsDefaultStyleDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    [[nodiscard]] bool EditsStyleSheet() const { return !defaults_.contains(selected_); }
    void FillStyles();
    /// Shows another style. What has been edited and not saved is dropped.
    void Select(uint16_t id);
    void SaveEdited();
    void Restore();

    /// A name for a style sheet; nothing when the user cancels, or gives the name of another entry than
    /// `own_item`.
    [[nodiscard]] std::optional<std::wstring> AskName(int32_t own_item) const;
    void NewStyleSheet();
    void RenameStyleSheet();
    void DeleteStyleSheet();
    void Apply();
    bool StoreStyles();

    tsTessera& sheet_;
    std::map<uint16_t, tsCellStyle> given_defaults_;
    std::map<uint16_t, tsCellStyle> defaults_;
    const tsStyleSheetList given_style_sheets_;
    tsStyleSheetList style_sheets_;
    tsFontNameList fonts_;
    tsIdChoices entries_;
    /// A style sheet's id, or that of a default style.
    uint16_t selected_ = 0;
    tsCellStyle edited_;
    tsDefaultStylePages pages_;
};
