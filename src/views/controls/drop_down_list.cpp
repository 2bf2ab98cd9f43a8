/*
 * Shows a command's choices as rows and moves the current one by mouse or key. The list keeps no
 * copy of them: counts, texts and the current element are asked of the command each time, with
 * rows numbered from 1 and 0 standing for no current row. Mouse moves go through HighlightRowAt,
 * which does not scroll; keys go through ChooseByKey and SelectItem, which scroll the row into
 * view and tell the owner. A press is followed by a polling loop in MouseDown until the button is
 * up, and then ends in MouseUp.
 */
#include "views/controls/drop_down_list.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "core/is_one_of.h"
#include "graphics/geometry/units.h"
#include "graphics/painter/computing_painter.h"
#include "graphics/painter/painter_guards.h"
#include "host/system/system.h"
#include "values/arrays/array_value.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"
#include "views/controls/press_tracking.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

constexpr int32_t kRowPoints = 10;
constexpr int32_t kRowPadding = 4;
constexpr uint32_t kTypeAheadTicks = 15;
constexpr uint32_t kAutoScrollTicks = 3;
constexpr DWORD kPollMilliseconds = 5;
constexpr wchar_t kFontSample[] = L" AbCdEfGhIjKlMn";

/// Whether the font is pictorial, or fits no class.
bool HasPictures(HDC dc) {
    // The first call only answers how many bytes the metrics take, since strings of varying length
    // follow the structure. It gives 0 for a font without outlines; the second call then fails
    // too, and the metrics are not read.
    std::vector<uint8_t> bytes(::GetOutlineTextMetricsW(dc, 0, nullptr));
    auto* metrics = reinterpret_cast<OUTLINETEXTMETRICW*>(bytes.data());
    return ::GetOutlineTextMetricsW(dc, static_cast<UINT>(bytes.size()), metrics) != 0 &&
           IsOneOf(metrics->otmPanoseNumber.bFamilyType, {PAN_FAMILY_PICTORIAL, PAN_NO_FIT});
}

/// Whether the painter's font has letters for the text. Not every font of symbols has the character set for
/// them.
bool CanSpell(VPainter& painter, std::wstring_view text) {
    if (painter.IsSymbolFont() || HasPictures(painter.GetDC())) return false;
    constexpr WORD kNoGlyph = 0xFFFF;
    // Filled with the mark for a missing glyph, so that a failed call counts as a font that cannot
    // spell the text. An empty text passes.
    std::vector<WORD> glyphs(text.size(), kNoGlyph);
    ::GetGlyphIndicesW(painter.GetDC(), text.data(), static_cast<int>(text.size()), glyphs.data(),
                       GGI_MARK_NONEXISTING_GLYPHS);
    return std::ranges::find(glyphs, kNoGlyph) == glyphs.end();
}

/// For a font that cannot spell its own name: a sample follows that.
void DrawSymbolFontRow(VPainter& painter, const VStringView& name, const VRect& rect, bool selected) {
    painter.SetLookFont(LookFont::kField);
    painter.SetTextMode(TextMode::kTransparent);
    painter.SetFillColor(selected ? LookColor::kSelection : LookColor::kWindow);
    painter.SetTextColor(selected ? LookColor::kSelectedText : LookColor::kWindowText);
    painter.PaintRect(rect);
    painter.MoveTo(rect.left + 1, rect.top + painter.GetFontAscent());
    painter.DrawString(name);
    painter.SetFontName(name);
    painter.DrawString(kFontSample);
}

}  // namespace

VTextDropDownList::VTextDropDownList(VViewScroller* scroller, VCommand* command, bool shows_fonts)
    : VRowView(scroller, GetStandardRowHeight()), command_(command), shows_fonts_(shows_fonts) {
    SetFitsWidth(true, RedrawMode::kInvalidate);
    if (scroller) scroller->SetScrollBar(Axis::kHorizontal, false, Relayout::kYes);
    UpdateContentSize(false);
}

int32_t VTextDropDownList::GetStandardRowHeight() {
    const int32_t resolution = ::GetDeviceCaps(VComputingPainter::Shared().GetDC(), LOGPIXELSX);
    // At 96 dots per inch, 10 points are 960 / 72 = 13 pixels, rounded down, and the padding makes
    // the row 17.
    return kRowPoints * resolution / kPointsPerInch + kRowPadding;
}

void VTextDropDownList::UpdateContentSize(bool select) {
    VViewScroller* scroller = GetScroller();
    if (!scroller) return;
    const int32_t height = HeightOfRows(CountChoices());
    // The bar is settled first, so that the content is fitted to the width that the bar leaves.
    scroller->SetScrollBar(Axis::kVertical, height > GetHeight(), Relayout::kYes);
    SetContentSize(kFitView, height, Relayout::kYes, RedrawMode::kInvalidate);
    if (select) SelectItem(GetCurrent());
}

int32_t VTextDropDownList::AdjustScrollDelta(Axis axis, int32_t step) const {
    if (axis != Axis::kVertical || step == 0) return step;
    // Rounds towards zero but moves by at least one row. With rows of 17 pixels, a step of 40
    // becomes two rows down and one of -5 becomes one row up.
    return (step < 0 ? -1 : 1) * HeightOfRows(std::max(std::abs(step / GetRowHeight()), 1));
}

int32_t VTextDropDownList::GetCurrent() const {
    return CountChoices() > 0 ? command_->GetChoiceList()->GetCurrentElement() : 0;
}

void VTextDropDownList::SetCurrent(int32_t index) {
    if (CountChoices() > 0) command_->GetChoiceList()->SetCurrentElement(index);
}

void VTextDropDownList::SelectItem(int32_t index) {
    const bool changed = index != GetCurrent();
    SetCurrent(index);
    if (const int32_t step = StepToReveal(index)) {
        Notify(this, notice::kScrollVertically, step);
    } else if (changed) {
        Invalidate(RedrawMode::kNow);
    }
}

// Drawing

void VTextDropDownList::Draw(VPainter& painter) {
    EraseVisibleContent(painter);
    const int32_t last = std::min(LastVisibleRow(), CountChoices());
    for (int32_t row = FirstVisibleRow(); row <= last; ++row) {
        DrawRow(painter, shows_fonts_, command_->GetChoiceText(row), RowRect(row, GetWidth()),
                row == GetCurrent() ? LookState::kPressed : LookState::kNormal);
    }
}

void VTextDropDownList::DrawRow(VPainter& painter, bool shows_font, const VStringView& text,
                                const VRect& rect, LookState state) {
    const StClip clip(painter, rect);
    // Needed for each row, because the one before may have left its own font name set on the
    // painter.
    painter.SetLookFont(LookFont::kField);
    if (shows_font) {
        painter.SetFontName(text);
        if (!CanSpell(painter, text.View()))
            return DrawSymbolFontRow(painter, text, rect, state == LookState::kPressed);
    }
    const VText label(text.View());
    painter.DrawPart(LookPart::kListItem, state, rect, &label);
}

// The mouse

void VTextDropDownList::HighlightRowAt(int32_t y) {
    // Below the last row the last choice is taken, and with no choices the result is at most 0.
    const int32_t row = std::min(RowAt(y), CountChoices());
    if (row == GetCurrent()) return;
    SetCurrent(row);
    // Drawn at once, because MouseDown keeps control while the button is held and a postponed
    // redraw would lag behind the pointer.
    Invalidate(RedrawMode::kNow);
}

void VTextDropDownList::MouseMove(VClic& click) {
    HighlightRowAt(click.y);
}

bool VTextDropDownList::MouseDown(VClic& click) {
    HighlightRowAt(click.y);
    ForgetPastPresses();
    // The pointer is read again on each turn, as scrolling moves the content under it. Above or
    // below the visible part the list scrolls one row per kAutoScrollTicks, and the highlight
    // waits until the pointer is back inside. Beside it, direction is 0 and nothing happens.
    // Starting last_scroll at 0 lets the first scroll come without a wait.
    for (uint32_t last_scroll = 0; VSystem::IsLeftButtonDown(); ::Sleep(kPollMilliseconds)) {
        const VPoint pointer = GetMousePosition();
        const VRect visible = GetVisibleContent();
        const int32_t direction = pointer.y < visible.top ? -1 : pointer.y >= visible.Bottom() ? 1 : 0;
        if (visible.ContainsPoint(pointer)) {
            HighlightRowAt(pointer.y);
        } else if (direction != 0 && VSystem::GetTicks() - last_scroll >= kAutoScrollTicks) {
            last_scroll = VSystem::GetTicks();
            Notify(this, notice::kScrollVertically, direction * GetRowHeight());
        }
    }
    return MouseUp(click);
}

bool VTextDropDownList::MouseUp(VClic&) {
    Notify(this, notice::kClose);
    return true;
}

// Keys

void VTextDropDownList::ChooseByKey(int32_t index) {
    // Callers may pass a row outside the list, such as the 0 of a failed search or a step past
    // either end: it is dropped without a notice.
    if (index < 1 || index > CountChoices() || index == GetCurrent()) return;
    SelectItem(index);
    Notify(this, notice::kCurrentElementChanged);
}

int32_t VTextDropDownList::FindTypedText() const {
    const std::wstring pattern = typed_text_ + VIntlMgr::kWildcard;
    const int32_t count = CountChoices();
    int32_t first_after = 0;
    for (int32_t step = 0; step < count; ++step) {
        // Starts after the current row, wraps, and ends on the current row itself: with 5 choices
        // and row 3 current, the order is 4, 5, 1, 2, 3. With no choices the loop does not run, so
        // there is no division by zero.
        const int32_t index = (GetCurrent() + step) % count + 1;
        const std::wstring text = command_->GetChoiceText(index);
        const int32_t order = GetDefaultIntlMgr().CompareUniText(text, pattern, CaseMode::kIgnore);
        if (order == 0) return index;
        // Kept as second best: if no choice begins with the typed text, the first one met that
        // sorts after it is taken. Typing "c" among Arial, Dante and Zapf finds Dante when no row
        // is current.
        if (order > 0 && first_after == 0) first_after = index;
    }
    return first_after;
}

KeyResult VTextDropDownList::KeyDown(VKeySwitch& key) {
    if (!GetParent()) return KeyResult::kNotHandled;
    const uint32_t now = VSystem::GetTicks();
    // Any key restarts the clock, arrows included. "c" at tick 100 and "o" at 110 search for "co";
    // another letter at 130 comes 20 ticks later and begins a new text.
    const bool continues = now - std::exchange(last_key_time_, now) < kTypeAheadTicks;
    if (IsOneOf(key.GetKey(), {key::kHome, key::kEnd, key::kPageUp, key::kPageDown})) {
        HandleScrollCommand(key);
    } else if (key.GetKey() == key::kUp) {
        // With no current row, Up goes to the last choice. From row 1 it asks for 0, which
        // ChooseByKey drops.
        ChooseByKey(GetCurrent() == 0 ? CountChoices() : GetCurrent() - 1);
    } else if (key.GetKey() == key::kDown) {
        ChooseByKey(GetCurrent() + 1);
    } else if (!key.IsControlKeyDown() && key.GetCharacter() >= L' ') {
        if (!continues) typed_text_.clear();
        typed_text_ += key.GetCharacter();
        ChooseByKey(FindTypedText());
    } else {
        typed_text_.clear();
        return KeyResult::kNotHandled;
    }
    return KeyResult::kHandled;
}

}  // namespace oldpack
