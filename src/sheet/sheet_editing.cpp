#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"

namespace {

/// The entry bar, a cell's editor, or any other frame that is not a sheet.
bool IsOtherKind(const VFrame* frame) {
    return frame && frame->GetKind() != tsTessera::kKind;
}

}  // namespace

bool tsTessera::IsEditing() const {
    return editor_->IsOpen();
}

bool tsTessera::IsStoringEntry() const {
    return editor_->IsStoring();
}

void tsTessera::EndEditing(tsEditEnd how) {
    editor_->EndEditing(how);
}

void tsTessera::UpdateEntryBar() {
    editor_->UpdateEntryBar();
}

void tsTessera::GainFocus() {
    VCellView::GainFocus();
    if (!focus_kept_) {
        CallHostAreaEvent(tsHostEvent::kFocusGained);
        Invalidate();
    }
    focus_kept_ = false;
    editor_->ResumeTyping();
}

void tsTessera::LoseFocus(VFrame* next) {
    VCellView::LoseFocus(next);
    if (ready_) RequestRedraw();
    if (IsOtherKind(next)) {
        focus_kept_ = true;
        return;
    }
    editor_->FinishEntry();
    CallHostAreaEvent(tsHostEvent::kFocusLost);
}

void tsTessera::FocusChanged(VFrame* /*previous*/, VFrame* next) {
    if (IsOtherKind(next)) return;
    focus_kept_ = false;
    Invalidate(IsEditing() ? RedrawMode::kInvalidate : RedrawMode::kNow);
}

void tsTessera::ActivateChanged(bool active) {
    VCellView::ActivateChanged(active);
    // The current cell has its frame in the active window only.
    Invalidate();
    CallHostAreaEvent(active ? tsHostEvent::kFocusGained : tsHostEvent::kFocusLost);
}
