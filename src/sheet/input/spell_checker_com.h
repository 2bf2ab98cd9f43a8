#pragma once

#include "sheet/input/cell_text_edit.h"
#include "text/spell_checker.h"

/// Lends the text of a cell's editor to the host's spell checker. Positions count from 1, and `last` is
/// included. An editor that goes meanwhile reads as empty.
class tsSpellCheckerCom final : public VNLSAPISpellCheckerCom {
public:
    explicit tsSpellCheckerCom(tsFrameTextEdit& editor) : editor_(&editor) {}

    [[nodiscard]] Bounds GetTextBounds() const override;
    [[nodiscard]] std::wstring GetText(Bounds bounds) const override;
    /// Replaces the characters, and always answers false.
    bool ReplaceText(std::wstring_view text, Bounds bounds) override;

private:
    [[nodiscard]] std::wstring GetWholeText() const { return editor_ ? editor_->GetText() : std::wstring(); }

    VWeakRef<tsFrameTextEdit> editor_;
};
