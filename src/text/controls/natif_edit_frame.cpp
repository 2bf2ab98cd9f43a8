/*
 * Wraps a text editor sub-frame as the field of a control, adding an optional input filter and
 * control over focus. Text, key and mouse-down calls go to the filter when there is one; the
 * filter gets this frame and can reach the unfiltered editor through SetEditorText, HandleKey and
 * HandleClick. Most input is dropped unless the frame is both visible and focused, so GainFocus
 * must come before keys and clicks count. Edit commands arrive through Notify, and GetEditFlags
 * tells which of them make sense at the moment.
 */
#include "text/controls/natif_edit_frame.h"

#include <cmath>

#include "core/is_one_of.h"
#include "graphics/geometry/units.h"
#include "graphics/painter/computing_painter.h"
#include "text/controls/input_filter.h"
#include "text/engine/text_host.h"
#include "text/frame_text_edit.h"
#include "values/intl/intl_manager.h"
#include "views/controls/control.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

// The reading direction is taken once, when the editor is made, so a later change of the default
// intl manager does not reach existing fields.
TextOptions FieldOptions() {
    using namespace text_option;
    return kAutoScrollHorizontally | kEnabled | kShown |
           (GetDefaultIntlMgr().IsRightToLeft() ? kRightToLeft : 0);
}

NativeTextStyle FieldStyle(LookKind look) {
    VComputingPainter painter;
    painter.SetLook(look);
    painter.SetLookFont(LookFont::kField);
    return {.font_name = painter.GetFontName(),
            .size = std::round(painter.GetFontSize() * GetScreenResolution() / kPointsPerInch),
            .bold = painter.HasFontStyle(kFontBold),
            .italic = painter.HasFontStyle(kFontItalic),
            .color = kBlackRGB};
}

}  // namespace

VNatifEditFrame::VNatifEditFrame(VView* parent, const VRect& bounds, ColorRef background)
    : VView(parent),
      editor_(MakeSubFrame<VFrameTextEdit>(FieldOptions(), VRect({}, bounds.Size()), TextMargins{1, 1})),
      background_(background) {
    SetBounds(bounds, RedrawMode::kNone);
    // The cursor is set on both frames, since the editor covers the whole of this one.
    SetCursor(cursor::kText);
    editor_.SetCursor(cursor::kText);
    editor_.SetTextStyle(FieldStyle(GetEffectiveLook()), TextScope::kWholeText);
    editor_.SetBackgroundColor(background);
}

void VNatifEditFrame::SetTakesReturn(bool takes) {
    takes_return_ = takes;
    // An editor needs both options: one lets the text hold several lines, the other lets the
    // Return key make them. HandleKey reads takes_return_ to decide whether Return gets that far.
    editor_.SetOption(text_option::kMultiLine, takes);
    editor_.SetOption(text_option::kWantReturn, takes);
}

void VNatifEditFrame::SetAlignment(HorizontalAlign alignment) {
    editor_.SetJustification(alignment == HorizontalAlign::kLeft     ? Justification::kLeft
                             : alignment == HorizontalAlign::kCenter ? Justification::kCenter
                             : alignment == HorizontalAlign::kRight  ? Justification::kRight
                                                                     : Justification::kDefault);
}

// The text

void VNatifEditFrame::SetText(std::wstring_view text) {
    // The filter receives this frame and is expected to store its result through SetEditorText.
    // Calling SetText from inside a filter would come straight back to the filter.
    if (filter_) return filter_->SetText(text, *this);
    SetEditorText(text);
}

std::wstring VNatifEditFrame::GetText() const {
    return filter_ ? filter_->GetText(*this) : GetEditorText();
}

void VNatifEditFrame::SetEditorText(std::wstring_view text) {
    editor_.SetText(text);
}

std::wstring VNatifEditFrame::GetEditorText() const {
    return editor_.GetText();
}

TextRange VNatifEditFrame::GetSelection() const {
    return editor_.GetSelection();
}

void VNatifEditFrame::SetSelection(int32_t start, int32_t end) {
    // Without the focus the request is dropped, not remembered for later.
    if (IsEditing()) editor_.SetSelection(start, end);
}

void VNatifEditFrame::SetClipRect(const std::optional<VRect>& clip) {
    editor_.SetClipRect(clip);
}

void VNatifEditFrame::SelectAll() {
    editor_.SelectAll();
}

bool VNatifEditFrame::IsModified() const {
    return editor_.IsModified();
}

void VNatifEditFrame::SetModified(bool modified) {
    editor_.SetModified(modified);
}

// Drawing

void VNatifEditFrame::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VView::SetSize(width, height, mode);
    editor_.SetSize(width, height, mode);
}

void VNatifEditFrame::Draw(VPainter& painter) {
    painter.SetFillBackColorRGB(background_);
    painter.EraseRect(GetLocalBounds());
    // A device context in memory belongs to no window, so WindowFromDC gives null for it. The
    // editor's contents are then rendered into the painter instead of being drawn by way of its
    // window.
    if (::WindowFromDC(painter.GetAttachedDC())) {
        editor_.Draw(painter);
    } else {
        editor_.DrawInto(&painter, GetLocalBounds(), false);
    }
}

void VNatifEditFrame::InvalidateRect(const VRect& rect, RedrawMode mode) {
    // Only an immediate redraw is special: it goes to the engine's own window and is painted
    // before the call returns. It does nothing while the field is not being edited; other modes
    // take the usual way of a view.
    if (mode != RedrawMode::kNow) return VView::InvalidateRect(rect, mode);
    if (const HWND window = editor_.GetEngineWindow(); window && IsEditing()) {
        const RECT edges = rect.ToRECT();
        ::RedrawWindow(window, &edges, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    }
}

// Input

bool VNatifEditFrame::MouseDown(VClic& click) {
    // This test comes before the filter, so a double click that selects everything is never shown
    // to the filter.
    if (click.IsDoubleClick() && selects_all_on_double_click_) {
        SelectAll();
    } else if (filter_) {
        filter_->FilterMouseDown(click, *this);
    } else {
        HandleClick(click);
    }
    return true;
}

bool VNatifEditFrame::MouseUp(VClic& click) {
    // The release goes to the editor directly, even when a filter has handled the press.
    HandleClick(click);
    return true;
}

void VNatifEditFrame::HandleClick(VClic& click) {
    if (IsEditing()) editor_.DispatchClick(click);
}

KeyResult VNatifEditFrame::KeyDown(VKeySwitch& key) {
    return filter_ ? filter_->FilterKeyDown(key, *this) : HandleKey(key);
}

KeyResult VNatifEditFrame::HandleKey(VKeySwitch& key) {
    // Both modifiers together type characters on many keyboards.
    const bool is_shortcut = key.IsControlKeyDown() && !key.IsAltKeyDown();
    const bool is_for_control = IsOneOf(key.GetKey(), {key::kTab, key::kUp, key::kDown, key::kEnter}) ||
                                (key.GetKey() == key::kReturn && !takes_return_);
    // Declined keys go back to the caller. Ctrl+C is declined as a shortcut, while Ctrl+Alt+E
    // passes as typing. Return reaches the editor only when takes_return_ is set, Enter on the
    // number pad never does.
    if (!IsEditing() || is_shortcut || is_for_control) return KeyResult::kNotHandled;
    return editor_.KeyDown(key);
}

void VNatifEditFrame::GainFocus() {
    if (!IsVisible()) return;
    // Giving the editor the focus can run other code that deletes this frame, so the flag is
    // written only if the frame still exists.
    const VWeakRef<VFrame> self(this);
    editor_.GainFocus();
    if (self) has_focus_ = true;
}

void VNatifEditFrame::LoseFocus(VFrame* next) {
    // Losing the focus twice is harmless: the second call stops here and the editor is not told
    // again.
    if (!HasFocus()) return;
    editor_.LoseFocus(next);
    has_focus_ = false;
}

void VNatifEditFrame::ActivateAll(bool active) {
    if (IsEditing()) editor_.Activate(active);
}

void VNatifEditFrame::DispatchIdle(bool after_user_event) {
    if (IsEditing()) editor_.DispatchIdle(after_user_event);
}

// The edit commands

bool VNatifEditFrame::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    // Focus notices end here and count as handled, so that they do not travel on through the view.
    if (code == notice::kGainedFocus || code == notice::kLostFocus) return true;
    if (!command_id::IsEditCommand(code)) return VView::Notify(sender, code, argument);
    RunEditCommand(code);
    return true;
}

void VNatifEditFrame::RunEditCommand(CommandID command) {
    switch (command) {
        case command_id::kUndo:
            // Undo does not step back through the typing. It loads the control's value again,
            // through the filter, and then marks the field as unmodified, which also takes Undo
            // out of GetEditFlags.
            if (auto* control = dynamic_cast<VControl*>(GetParent())) SetText(control->CopyValue());
            return SetModified(false);
        case command_id::kCut: return editor_.Cut();
        case command_id::kCopy: return editor_.Copy();
        case command_id::kPaste: return editor_.Paste();
        // The editor clears what is selected, so everything has to be selected first.
        case command_id::kClear: SelectAll(); return editor_.Clear();
        case command_id::kSelectAll: return SelectAll();
    }
}

EditFlags VNatifEditFrame::GetEditFlags() {
    const int32_t length = editor_.GetCharCount();
    const TextRange selection = GetSelection();
    // Paste is offered whatever the clipboard holds. With 2 of 5 characters selected, Cut, Copy,
    // Clear and Select All join it; with all 5 selected Select All goes, and an empty field keeps
    // only Paste, plus Undo if modified.
    EditFlags flags = edit_flag::kPaste;
    if (IsModified()) flags |= edit_flag::kUndo;
    if (!selection.IsEmpty()) flags |= edit_flag::kCut | edit_flag::kCopy;
    if (length > 0) flags |= edit_flag::kClear;
    if (selection.Length() < length) flags |= edit_flag::kSelectAll;
    return flags;
}

}  // namespace oldpack
