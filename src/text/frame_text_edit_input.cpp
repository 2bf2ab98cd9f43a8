#include <utility>

#include "text/engine/native_text_edit.h"
#include "text/frame_text_edit.h"
#include "values/intl/intl_manager.h"
#include "views/frames/view.h"
#include "views/input/click.h"

namespace oldpack {

bool VFrameTextEdit::MouseDown(VClic& click) {
    NotifyTrackingBegins();
    PassMouseEvent(click);
    return true;
}

bool VFrameTextEdit::MouseUp(VClic& click) {
    PassMouseEvent(click);
    NotifyTrackingEnds();
    return true;
}

void VFrameTextEdit::PassMouseEvent(const VClic& click) {
    engine_->Click(click);
}

KeyResult VFrameTextEdit::KeyDown(VKeySwitch& key) {
    const bool only_moved_caret = engine_->KeyDown(key);
    if (!only_moved_caret) SetModified(true);
    return KeyResult::kHandled;
}

void VFrameTextEdit::GainFocus() {
    VFrame::GainFocus();
    if (GetOption(text_option::kTransparent)) {
        transparent_without_focus_ = true;
        SetOption(text_option::kTransparent, false);
    }
    engine_->SetFocused(true);
}

void VFrameTextEdit::LoseFocus(VFrame* next) {
    // Whoever hears that the focus has left may delete the editor.
    const VWeakRef<VFrame> alive(this);
    VFrame::LoseFocus(next);
    if (!alive) return;
    if (std::exchange(transparent_without_focus_, false)) SetOption(text_option::kTransparent, true);
    engine_->SetFocused(false);
}

void VFrameTextEdit::Idle(bool) {
    engine_->RefreshCaret();
}

void VFrameTextEdit::Activate(bool active) {
    engine_->SetActive(active);
}

bool VFrameTextEdit::IsInputMethodEnabled() const {
    return engine_->IsInputMethodEnabled();
}

void VFrameTextEdit::EnableInputMethod(bool enable) {
    engine_->EnableInputMethod(enable);
}

void VFrameTextEdit::SetScript(int32_t language) {
    converter_ = GetIntlConverter(language);
}

int32_t VFrameTextEdit::GetScriptCode() const {
    return converter_ ? converter_->GetLCID() : kUnsetLanguage;
}

bool VFrameTextEdit::SetEventFilter(const TextEventFilter& filter) {
    return engine_->SetEventFilter(filter);
}

const TextEventFilter& VFrameTextEdit::GetEventFilter() const {
    return engine_->GetEventFilter();
}

void VFrameTextEdit::SetLinkNeedsControl(bool needs) {
    engine_->SetLinkNeedsControl(needs);
}

bool VFrameTextEdit::GetLinkNeedsControl() const {
    return engine_->GetLinkNeedsControl();
}

VFrameTextEdit::DropHandler VFrameTextEdit::SetDropHandler(DropHandler handler) {
    return std::exchange(drop_handler_, std::move(handler));
}

bool VFrameTextEdit::CallDropHandler(const VFrameTextEditDropInfo& drop) {
    return drop_handler_ && drop_handler_(*this, drop);
}

}  // namespace oldpack
