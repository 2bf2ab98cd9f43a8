#include "core/saturated.h"
#include "text/frame_text_edit.h"
#include "text/spell_checker.h"

namespace oldpack {
namespace {

/// Positions count from 0, and `last` is not included. The frame may go while the host's dialog is open.
class VFrameTextEditSpellCheckerCom final : public VNLSAPISpellCheckerCom {
public:
    explicit VFrameTextEditSpellCheckerCom(VFrameTextEdit& frame) : frame_(&frame) {}

    Bounds GetTextBounds() const override {
        return {0, frame_ ? static_cast<uint32_t>(frame_->GetCharCount()) : 0};
    }

    std::wstring GetText(Bounds bounds) const override {
        return frame_ ? frame_->GetText(RangeOf(bounds)) : std::wstring();
    }

    bool ReplaceText(std::wstring_view text, Bounds bounds) override {
        if (!frame_) return false;
        SelectRange(bounds);
        frame_->SetText(text, TextScope::kSelection);
        frame_->SetModified(true);
        return true;
    }

    void SelectRange(Bounds bounds) override {
        if (!frame_) return;
        const TextRange range = RangeOf(bounds);
        frame_->SetSelection(range.start, range.end);
        frame_->SetModified(true);
        frame_->Invalidate();
    }

    // The word in question stays highlighted while the host's dialog has the focus.
    void BeginCheck() override {
        if (!frame_) return;
        kept_selection_visible_ = frame_->GetOption(text_option::kKeepSelectionVisible);
        frame_->SetOption(text_option::kKeepSelectionVisible, true);
    }

    void EndCheck(bool /*flag*/) override {
        if (frame_) frame_->SetOption(text_option::kKeepSelectionVisible, kept_selection_visible_);
    }

private:
    static TextRange RangeOf(Bounds bounds) {
        return {Saturated(int64_t{bounds.first}), Saturated(int64_t{bounds.last})};
    }

    VWeakRef<VFrameTextEdit> frame_;
    bool kept_selection_visible_ = false;
};

}  // namespace

void VFrameTextEdit::CheckSpelling() {
    VFrameTextEditSpellCheckerCom text(*this);
    VNLSAPISpellChecker(&text).Check();
}

}  // namespace oldpack
