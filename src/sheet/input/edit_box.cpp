#include "sheet/input/edit_box.h"

#include "graphics/painter/computing_painter.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "text/engine/text_device.h"
#include "text/engine/text_host.h"
#include "views/input/key_switch.h"
#include "views/scrolling/scrolled_view.h"

namespace {

constexpr int32_t kTextInset = 2;
/// The text's inset, and room for the caret.
constexpr int32_t kTextPadding = kTextInset + 6;
constexpr int32_t kGridLine = 1;

TextOptions OptionsFor(const tsCellStyle& style) {
    using namespace text_option;
    return kMultiLine | kWantReturn | kKeepSelectionVisible | kEnabled |
           (style.wrap == tsFlag::kOn ? kWordWrap : 0);
}

}  // namespace

tsEditBox::tsEditBox(VView* parent, tsTessera& sheet, tsCellPosition cell)
    : tsFrameTextEdit(parent, OptionsFor(sheet.GetCellStyle(cell))), sheet_(sheet), cell_(cell) {
    SetTextInsets({.left = kTextInset});
    ApplyCellFont();
}

void tsEditBox::ApplyCellFont() {
    const tsStyleFont font = sheet_.GetCellStyle(cell_).font;
    NativeTextStyle text{
        .size = ::MulDiv(font.size, GetScreenResolution(), kPointsPerInch) * sheet_.GetZoomFactor(),
        .bold = font.face[kFaceBold] == tsFlag::kOn,
        .italic = font.face[kFaceItalic] == tsFlag::kOn,
        .underline = font.face[kFaceUnderline] == tsFlag::kOn};
    if (const VText* name = sheet_.Styles().fonts.FindById(font.id)) text.font_name = name->ToWide();
    SetTextStyle(text, TextScope::kWholeText);
}

void tsEditBox::SetValue(const VValue& value) {
    SetText(GetEditingText(sheet_, cell_, value));
    SetSelection(GetCharCount(), GetCharCount());
    GrowWithText(GetLineCount() > 1);
}

std::unique_ptr<VValue> tsEditBox::GetValue() {
    return IsChanged() ? std::make_unique<VText>(GetText()) : nullptr;
}

// ---- Its size

VRect tsEditBox::GetVisibleContent() const {
    return static_cast<VScrolledView*>(GetParent())->GetVisibleContent();
}

void tsEditBox::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    tsFrameTextEdit::SetSize(width, height, mode);
    ClipToPane();
    // The sheet draws a frame around it.
    GetParent()->Invalidate(mode);
}

// Clipped before its window moves, which would otherwise paint over the headers and the bars.
void tsEditBox::UpdateWindowOrigin() {
    ClipToPane();
    tsFrameTextEdit::UpdateWindowOrigin();
}

void tsEditBox::ClipToPane() {
    SetClipRect(GetVisibleContent().MovedBy(-GetPosition()).Intersect(GetLocalBounds()));
}

void tsEditBox::FitToCell() {
    const VRect cell = sheet_.GetCellRect(cell_, Zoom::kZoomed);
    int32_t width = cell.width;
    if (tsCellData* content = sheet_.GetContent(cell_); content && !GetOption(text_option::kWordWrap)) {
        VComputingPainter painter;
        const int32_t needed =
            content->GetOptimalSize(Axis::kColumns, sheet_, cell_, sheet_.GetCellStyle(cell_), painter);
        width = std::max(width, sheet_.Columns().Zoomed(needed, Zoom::kZoomed));
    }
    const int32_t room = GetVisibleContent().Right() - cell.left;
    if (room > 0) width = std::min(width, room);
    SetSize(width - kGridLine, cell.height - kGridLine, RedrawMode::kInvalidate);
}

// Where the pane leaves no more room, the text follows its caret instead.
void tsEditBox::GrowWithText(bool downwards) {
    const VRect visible = GetVisibleContent();
    const bool wraps = GetOption(text_option::kWordWrap);
    if (wraps || downwards) {
        FitHeightToText();
        const int32_t room = visible.Bottom() - GetTop();
        if (room > 0 && GetHeight() > room) {
            SetSize(GetWidth(), room, RedrawMode::kInvalidate);
            SetOption(text_option::kAutoScrollVertically, true);
        }
    }
    if (wraps) return;

    const int32_t needed = GetTextExtent().width + kTextPadding;
    const int32_t room = visible.Right() - GetLeft() - kGridLine;
    if (needed > room) SetOption(text_option::kAutoScrollHorizontally, true);
    if (std::min(needed, room) > GetWidth())
        SetSize(std::min(needed, room), GetHeight(), RedrawMode::kInvalidate);
}

void tsEditBox::TextChanged(bool by_return) {
    GrowWithText(by_return);
    sheet_.Editor().EditedTextChanged(*this);
}

// ---- Keys

KeyResult tsEditBox::KeyDown(VKeySwitch& key) {
    tsSheetEditor& editor = sheet_.Editor();
    // The host hears of the key and of scrolling, and may end the edit.
    const VWeakRef<VFrame> self(this);
    if (editor.OfferKeyToHost(key) || !self) return KeyResult::kHandled;
    sheet_.ScrollToCurrentCell();
    if (!self) return KeyResult::kHandled;

    if (TakesKey(key) && TypeKey(key)) return KeyResult::kHandled;
    editor.PassKeyOn();
    return KeyResult::kNotHandled;
}

bool tsEditBox::TakesKey(const VKeySwitch& key) const {
    const tsSheetEditor& editor = sheet_.Editor();
    const bool at_start = GetSelection().end == 0;
    const bool at_end = GetSelection().start == GetCharCount();
    switch (key.GetKey()) {
        case key::kTab:
        case key::kEnter: return false;
        case key::kReturn: return editor.BreaksLine(key);
        case key::kHome:
        case key::kEnd:
        case key::kBackspace:
        case key::kDelete: return true;
        case key::kLeft: return !at_start || editor.KeepsArrows(Axis::kHorizontal);
        case key::kRight: return !at_end || editor.KeepsArrows(Axis::kHorizontal);
        case key::kUp: return !at_start || editor.KeepsArrows(Axis::kVertical);
        case key::kDown: return !at_end || editor.KeepsArrows(Axis::kVertical);
        default: return TypesCharacter(key);
    }
}
