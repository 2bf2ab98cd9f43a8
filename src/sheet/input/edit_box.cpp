/*
 * Lays a text editor over the sheet's current cell and sizes it by its content and the room left
 * in the pane. A change of the text leads through TextChanged to GrowWithText, which enlarges the
 * box but never shrinks it, whereas FitToCell sets the size afresh from the cell. Positions and
 * room are reckoned in the content coordinates of the scrolled view that is the box's parent.
 * ApplyCellFont has to run before the text is measured, because the line height it stores is part
 * of the wanted height.
 */
#include "sheet/input/edit_box.h"

#include "graphics/geometry/units.h"
#include "graphics/painter/computing_painter.h"
#include "model/styles/styled_text.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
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
    // Where the pane leaves no more room for the box, the text follows its caret.
    return kMultiLine | kWantReturn | kAutoScrollVertically | kAutoScrollHorizontally |
           kKeepSelectionVisible | kEnabled | (style.wrap == tsFlag::kOn ? kWordWrap : 0);
}

}  // namespace

// Word wrap is settled here, from the style of the cell that is current when the box is made.
tsEditBox::tsEditBox(VView* parent, tsTessera& sheet)
    : tsFrameTextEdit(parent, sheet, OptionsFor(sheet.GetCellStyle(sheet.Editor().GetCell()))) {
    SetTextInsets({.left = kTextInset});
    ApplyCellFont();
}

void tsEditBox::ApplyCellFont() {
    const tsStyleFont font = sheet_.GetCellStyle(sheet_.Editor().GetCell()).font;
    // Points become whole pixels before the zoom applies: 9 points at 96 dots per inch are 12
    // pixels, and 18 at a zoom of 1.5.
    NativeTextStyle text{
        .size = ::MulDiv(font.size, GetScreenResolution(), kPointsPerInch) * sheet_.GetZoomFactor(),
        .bold = font.face[kFaceBold] == tsFlag::kOn,
        .italic = font.face[kFaceItalic] == tsFlag::kOn,
        .underline = font.face[kFaceUnderline] == tsFlag::kOn};
    const tsFontNameList& fonts = sheet_.Styles().fonts;
    if (const VText* name = fonts.FindById(font.id)) text.font_name = name->ToWide();
    SetTextStyle(text, TextScope::kWholeText);

    // Set up with the same font and zoom as the text, or the stored line height would not match
    // the lines shown.
    VComputingPainter painter;
    SetPainterFromStyle(font, fonts, painter, sheet_.GetZoomFactor());
    line_height_ = painter.GetLineHeight();
}

void tsEditBox::SetValue(const VValue& value) {
    // Over the selection, which leaves the caret at the end.
    SetText(GetEditingText(sheet_, sheet_.Editor().GetCell(), value), TextScope::kSelection);
    GrowWithText();
}

// ---- Its size

VRect tsEditBox::GetVisibleContent() const {
    return static_cast<VScrolledView*>(GetParent())->GetVisibleContent();
}

// The clip comes after the base call, since it is cut to the local bounds, which must have the new
// size by then.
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
    // Moved into the box's own coordinates: for a box at 100 and 80 wide, cells that show from 120
    // to 400 become 20 to 300, and the clip runs from 20 to 80.
    SetClipRect(GetVisibleContent().MovedBy(-GetPosition()).Intersect(GetLocalBounds()));
}

bool tsEditBox::FitToCell() {
    const tsCellPosition position = sheet_.Editor().GetCell();
    const VRect cell = sheet_.GetCellRect(position, Zoom::kZoomed);
    int32_t width = cell.width;
    if (tsCellData* content = sheet_.GetContent(position); content && !GetOption(text_option::kWordWrap)) {
        VComputingPainter painter;
        const VWeakRef<VFrame> self(this);
        const int32_t needed =
            content->GetOptimalSize(Axis::kColumns, sheet_, position, sheet_.GetCellStyle(position), painter);
        // The members may have gone with the box, so nothing of it is touched after this.
        if (!self) return false;
        width = std::max(width, sheet_.Columns().Zoomed(needed, Zoom::kZoomed));
    }
    int32_t height = cell.height;
    const VRect visible = GetVisibleContent();
    // A cell that starts beyond the visible edge has no room, and keeps its size instead of
    // getting a negative one.
    if (const int32_t room = visible.Right() - cell.left; room > 0) width = std::min(width, room);
    if (const int32_t room = visible.Bottom() - cell.top; room > 0) height = std::min(height, room);
    SetSize(width - kGridLine, height - kGridLine, RedrawMode::kInvalidate);
    return true;
}

// The height runs from the top of the first character to the top of the end, plus one line: 0 and
// 30 with lines of 15 give 45. As a difference it does not depend on how far the text is scrolled.
VExtent tsEditBox::GetWantedSize() {
    // `GetTextExtent` would lay the text out twice more, and a long one that wraps takes its time.
    const int32_t height = GetCharPosition(GetCharCount()).y - GetCharPosition(0).y + line_height_;
    if (GetOption(text_option::kWordWrap)) return {GetWidth(), height};
    return {GetTextExtent().width + kTextPadding, height};
}

void tsEditBox::GrowWithText() {
    const VRect visible = GetVisibleContent();
    const VExtent wanted = GetWantedSize();
    const VExtent room{visible.Right() - GetLeft() - kGridLine, visible.Bottom() - GetTop() - kGridLine};
    const VExtent old = GetBounds().Size();
    // From a width of 80 with 150 wanted, room for 120 gives 120, while room for 60 leaves the 80.
    const VExtent size{std::max(old.width, std::min(wanted.width, room.width)),
                       std::max(old.height, std::min(wanted.height, room.height))};
    if (size == old) return;
    SetSize(size.width, size.height, RedrawMode::kInvalidate);
    // A text that was scrolled to its caret in the lower box would leave the room below it blank.
    const int32_t blank = GetHeight() - GetCharPosition(GetCharCount()).y - line_height_;
    // Only a text with lines hidden above its top is scrolled, and by whole lines: a height of 60
    // with the end at 15 and lines of 15 leaves 30 blank, which makes two lines.
    if (GetCharPosition(0).y < 0 && blank >= line_height_)
        ScrollBy(blank / line_height_, TextScrollUnit::kLines, true);
}

void tsEditBox::TextChanged() {
    GrowWithText();
    sheet_.Editor().EditedTextChanged(*this);
}

// ---- Keys

bool tsEditBox::TakesKey(const VKeySwitch& key) const {
    const auto leaves = [&](bool at_end, Axis axis) { return at_end && !sheet_.Editor().KeepsArrows(axis); };
    // A selection counts by its far side: with all of a text selected neither end is reached, and
    // in an empty text both are.
    const bool at_start = GetSelection().end == 0;
    const bool at_end = GetSelection().start == GetCharCount();
    // Up and Down go by the ends of the whole text too, so that Up in the middle of the first line
    // still belongs to the box.
    const bool leads_on = [&] {
        switch (key.GetKey()) {
            case key::kLeft: return leaves(at_start, Axis::kHorizontal);
            case key::kRight: return leaves(at_end, Axis::kHorizontal);
            case key::kUp: return leaves(at_start, Axis::kVertical);
            case key::kDown: return leaves(at_end, Axis::kVertical);
            default: return false;
        }
    }();
    return !leads_on && tsFrameTextEdit::TakesKey(key);
}
