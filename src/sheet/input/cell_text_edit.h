#pragma once

#include "core/framework.h"
#include "core/may_run_host.h"
#include "text/frame_text_edit.h"

class tsTessera;

/// An editor in which the user types the content of a cell.
class tsFrameTextEdit : public VFrameTextEdit {
public:
    /// The length at which typing stops, with a beep. A longer text may have come from elsewhere.
    static constexpr int32_t kLongestText = 32000;

    tsFrameTextEdit(VView* parent, tsTessera& sheet, TextOptions options);

    /// Whether the text has been changed. Completes a pending composition of the input method first.
    [[nodiscard]] bool IsChanged() { return IsModified(Composition::kComplete); }
    /// Replaces the text or the selection, which counts as a change.
    void ReplaceText(const VStringView& text, TextScope scope);
    void ClearText() { ReplaceText(L"", TextScope::kWholeText); }

    bool MouseDown(VClic& click) override;
    void MouseWheel(VClic&) override {}
    /// The sheet gets every key first, and gives back by `Type` what is for the text.
    MAY_RUN_HOST KeyResult KeyDown(VKeySwitch& key) override;
    /// Gives the text a key. False if it is not for the text, such as one that ends the entry.
    [[nodiscard]] bool Type(VKeySwitch& key);
    /// The host tells so when the input method has changed the text.
    void MarkModified() override;
    void GainFocus() override;
    void LoseFocus(VFrame* next) override;
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override;
    [[nodiscard]] EditFlags GetEditFlags() override;
    /// Carries out the edit commands, of which undo and redo do nothing.
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

protected:
    /// Whether a key is for the text.
    [[nodiscard]] virtual bool TakesKey(const VKeySwitch& key) const;
    /// Called after each key and edit command that may have changed the text or the selection.
    virtual void TextChanged() = 0;

    tsTessera& sheet_;

private:
    enum class Direction : bool { kBackward, kForward };

    void HandleKey(VKeySwitch& key);
    void MoveByCharacter(Direction direction, bool extend);
    void MoveByLine(Direction direction, VKeySwitch& key);
    void PasteWithoutLastLineEnd();
    void ExtendByLine(Direction direction);
    /// Whether Shift with an arrow moves the selection's start rather than its end.
    [[nodiscard]] bool DoesStartMove() const;
    void Extend(TextRange selection);
    [[nodiscard]] int32_t StepFrom(int32_t position, Direction direction) const;
    void DoEditCommand(CommandID command);

    /// The last selection that Shift with an arrow has made, and which end of it moves.
    TextRange extended_;
    bool start_moves_ = false;
};

/// Whether the key has a character that is no control character, and is not meant for a menu.
[[nodiscard]] bool TypesCharacter(const VKeySwitch& key);
