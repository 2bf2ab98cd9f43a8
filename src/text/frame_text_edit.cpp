#include "text/frame_text_edit.h"

#include <algorithm>
#include <bit>

#include "host/system/system.h"
#include "text/engine/native_text_edit.h"
#include "text/text_edit_guards.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"
#include "views/frames/view.h"

namespace oldpack {
namespace {

bool IsOneOption(TextOptions option) {
    return std::has_single_bit(option) && (option & text_option::kAll) != 0;
}

VRect BoundsOrParents(const std::optional<VRect>& bounds, const VView* parent) {
    return bounds.value_or(parent ? parent->GetLocalBounds() : VRect());
}

}  // namespace

VFrameTextEdit::VFrameTextEdit(VView* parent, TextOptions options, const std::optional<VRect>& bounds,
                               TextMargins margins)
    : VFrame(parent, BoundsOrParents(bounds, parent)), converter_(GetIntlConverter(kUserLanguage)) {
    engine_ = std::make_unique<NativeTextEdit>(
        GetWindowBounds(), parent ? parent->GetNativeWindow() : nullptr, this, options, margins);
    engine_->SetOption(text_option::kShown, (options & text_option::kShown) != 0);
}

VFrameTextEdit::~VFrameTextEdit() = default;

// ---- Options

void VFrameTextEdit::SetOption(TextOptions option, bool on) {
    engine_->SetOption(option, on);
}

bool VFrameTextEdit::GetOption(TextOptions option) const {
    return IsOneOption(option) && (GetOptions() & option) != 0;
}

void VFrameTextEdit::SetOptions(TextOptions options) {
    for (TextOptions option = 1; option & text_option::kAll; option <<= 1)
        SetOption(option, (options & option) != 0);
}

TextOptions VFrameTextEdit::GetOptions() const {
    return engine_->GetOptions();
}

// ---- The text

std::wstring VFrameTextEdit::GetText(TextRange range) const {
    return engine_->GetText(range);
}

int32_t VFrameTextEdit::GetCharCount() const {
    return engine_->GetTextLength();
}

void VFrameTextEdit::SetText(const VStringView& text, TextScope scope) {
    engine_->SetText(text, scope);
}

void VFrameTextEdit::SetTextFromBytes(std::string_view mac_roman, TextScope scope) {
    SetText(GetDefaultIntlMgr().MacToUni(mac_roman), scope);
}

std::string VFrameTextEdit::GetStyledText(TextRange range) {
    const VNoDrawFrameTextEdit no_draw(this);
    return engine_->GetStyledText(range);
}

void VFrameTextEdit::SetStyledText(std::string_view rtf, TextScope scope) {
    engine_->SetStyledText(rtf, scope);
    justification_.reset();
    // Windows XP and older have no fonts for the Mac character set.
    if (VSystem::GetSystemVersion() <= SystemVersion::kXP &&
        GetTextStyle(TextScope::kWholeText).char_set == MAC_CHARSET) {
        SetCharSet(ANSI_CHARSET);
    }
}

std::optional<TextRange> VFrameTextEdit::FindText(const VStringView& text, TextSearch search) const {
    return engine_->FindText(text, search);
}

void VFrameTextEdit::SetMaxLength(int32_t characters) {
    engine_->SetMaxLength(characters);
}

int32_t VFrameTextEdit::GetMaxLength() const {
    return engine_->GetMaxLength();
}

// ---- Editing

void VFrameTextEdit::Cut() {
    const VWeakRef<VFrame> self(this);
    engine_->Cut();
    if (self) SetModified(true);
}

void VFrameTextEdit::Copy() {
    engine_->Copy();
}

// Whoever has copied may be asked for the data only now, and may close the editor meanwhile.
void VFrameTextEdit::Paste() {
    const VWeakRef<VFrame> self(this);
    engine_->Paste();
    if (self) SetModified(true);
}

void VFrameTextEdit::Clear() {
    engine_->Clear();
    SetModified(true);
}

void VFrameTextEdit::Undo() {
    engine_->Undo();
    SetModified(true);
}

void VFrameTextEdit::Redo() {
    engine_->Redo();
    SetModified(true);
}

bool VFrameTextEdit::CanUndo() const {
    return engine_->CanUndo();
}

bool VFrameTextEdit::CanRedo() const {
    return engine_->CanRedo();
}

void VFrameTextEdit::ClearUndo() {
    engine_->ClearUndo();
}

void VFrameTextEdit::InsertTextAt(const VStringView& text, int32_t position, bool move_selection) {
    InsertAt(position, move_selection, [&] { SetText(text, TextScope::kSelection); });
}

void VFrameTextEdit::InsertStyledTextAt(std::string_view rtf, int32_t position, bool move_selection) {
    InsertAt(position, move_selection, [&] { SetStyledText(rtf, TextScope::kSelection); });
}

void VFrameTextEdit::InsertAt(int32_t position, bool move_selection, const std::function<void()>& insert) {
    if (move_selection) {
        const TextRange moved = GetSelection();
        if (position > moved.start) position = std::max(moved.start, position - moved.Length());
        engine_->Clear();
    }
    const int32_t old_length = GetCharCount();
    position = std::clamp(position, 0, old_length);
    SetSelection(position, position);
    insert();
    SetSelection(position, position + GetCharCount() - old_length);
    SetModified(true);
}

bool VFrameTextEdit::IsModified(Composition composition) {
    if (composition != Composition::kLeave)
        engine_->CompleteComposition(composition == Composition::kCompleteSilently);
    if (engine_->IsCompositionChanged()) modified_ = true;
    return modified_;
}

void VFrameTextEdit::SetModified(bool modified) {
    modified_ = modified;
    engine_->SetCompositionChanged(modified);
}

// ---- The selection and positions

TextRange VFrameTextEdit::GetSelection() const {
    return engine_->GetSelection();
}

bool VFrameTextEdit::IsSelectionStartActive() const {
    return engine_->IsSelectionStartActive();
}

void VFrameTextEdit::SetSelection(int32_t start, int32_t end) {
    engine_->SetSelection({start, end});
}

void VFrameTextEdit::SelectAll() {
    engine_->SetSelection({});
}

int32_t VFrameTextEdit::GetCharIndexAt(VPoint point) const {
    return engine_->GetCharIndexAt(point);
}

VPoint VFrameTextEdit::GetCharPosition(int32_t index) const {
    return engine_->GetCharPosition(index);
}

int32_t VFrameTextEdit::GetLineCount() const {
    return engine_->GetLineCount();
}

int32_t VFrameTextEdit::GetFirstVisibleChar() const {
    return engine_->GetFirstVisibleChar();
}

void VFrameTextEdit::ScrollToSelection(bool to_end) {
    engine_->ScrollToSelection(to_end);
}

void VFrameTextEdit::ScrollBy(int32_t amount, TextScrollUnit unit, bool vertical) {
    if (!vertical || unit == TextScrollUnit::kLines) engine_->ScrollBy(amount, unit, vertical);
}

// ---- Geometry

void VFrameTextEdit::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (GetPosition() == VPoint{left, top}) return;
    VFrame::SetPosition(left, top, RedrawMode::kNone);
    UpdateEngineRect(mode);
}

void VFrameTextEdit::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VFrame::SetSize(width, height, mode);
    engine_->SetBounds(GetWindowBounds());
}

void VFrameTextEdit::UpdateWindowOrigin() {
    VFrame::UpdateWindowOrigin();
    engine_->SetBounds(GetWindowBounds());
}

void VFrameTextEdit::UpdateEngineRect(RedrawMode mode) {
    engine_->SetBounds(GetWindowBounds());
    Invalidate(mode);
}

void VFrameTextEdit::SetHidden(bool hidden) {
    VFrame::SetHidden(hidden);
    SetOption(text_option::kShown, IsVisible());
}

void VFrameTextEdit::SetTextInsets(const TextInsets& insets) {
    engine_->AddInsets(insets);
}

void VFrameTextEdit::SetClipRect(const std::optional<VRect>& clip) {
    engine_->SetClipRect(clip);
}

void VFrameTextEdit::SetResolution(double resolution) {
    const int32_t screen = GetScreenResolution();
    engine_->SetZoom(
        {resolution >= 1 ? static_cast<int32_t>(std::min<double>(resolution, INT16_MAX)) : screen, screen});
}

HWND VFrameTextEdit::GetEngineWindow() const {
    return engine_->GetWindow();
}

}  // namespace oldpack
