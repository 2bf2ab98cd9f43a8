#include "views/controls/array_view.h"

#include <algorithm>
#include <utility>

#include "graphics/painter/painter_guards.h"
#include "values/arrays/array_value.h"
#include "values/strings/text.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

constexpr int32_t kStandardRowHeight = 14;

}  // namespace

VArrayView::VArrayView(VViewScroller* scroller, int32_t selection_code, int32_t open_code)
    : VRowView(scroller, kStandardRowHeight), selection_code_(selection_code), open_code_(open_code) {
    SetFocusable(true);
    SetFitsWidth(!scroller || !scroller->IsScrollBarVisible(Axis::kHorizontal), RedrawMode::kInvalidate);
}

// Columns

void VArrayView::AddColumn(VArrayValue& array, int32_t width, bool flexible) {
    columns_.push_back({&array, std::max(width, 0), flexible});
    if (!clicked_array_) clicked_array_ = &array;
    UpdateLayout();
}

void VArrayView::RemoveColumn(const VArrayValue& array) {
    const auto column = std::ranges::find(columns_, &array, &Column::array);
    if (column == columns_.end()) return;
    columns_.erase(column);
    if (!clicked_array_ || clicked_array_ == &array) clicked_array_ = GetColumnArray(1);
    UpdateLayout();
}

void VArrayView::RemoveAllColumns() {
    if (columns_.empty()) return;
    columns_.clear();
    clicked_array_ = nullptr;
    UpdateLayout();
}

VArrayValue* VArrayView::GetColumnArray(int32_t index) const {
    return index >= 1 && index <= std::ssize(columns_) ? columns_[index - 1].array : nullptr;
}

VArrayValue* VArrayView::ArrayAt(int32_t x) const {
    for (const Column& column : columns_) {
        if (x > 0 && x <= column.width) return column.array;
        x -= column.width;
    }
    return nullptr;
}

// Layout

void VArrayView::EndUpdate() {
    if (update_depth_ > 0 && --update_depth_ == 0) UpdateLayout();
}

void VArrayView::SetRowHeight(int32_t height) {
    VRowView::SetRowHeight(height);
    UpdateLayout();
}

void VArrayView::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VRowView::SetSize(width, height, mode);
    UpdateLayout(mode);
}

void VArrayView::UpdateLayout(RedrawMode mode) {
    if (update_depth_ > 0) return;
    // The scroller answers a new content size by sizing the view.
    ++update_depth_;
    int32_t rows = 0;
    int32_t total_width = 0;
    for (const Column& column : columns_) {
        rows = std::max(rows, column.array->GetCount());
        total_width = AddPixels(total_width, column.width);
    }
    if (FitsView(Axis::kHorizontal)) {
        ShareOut(GetWidth() - total_width, total_width);
    } else {
        SetContentWidth(total_width, Relayout::kYes, mode);
    }
    SetContentHeight(HeightOfRows(rows), Relayout::kYes, mode);
    --update_depth_;
}

void VArrayView::ShareOut(int32_t difference, int32_t total_width) {
    int32_t rest = difference;
    for (Column& column : columns_) {
        if (!column.flexible) continue;
        int32_t share = total_width > 0 ? Saturated(int64_t{difference} * column.width / total_width) : 0;
        if (&column == &columns_.back()) share = rest;
        rest -= share;
        column.width = std::max(column.width + share, 0);
    }
}

// Drawing

void VArrayView::Draw(VPainter& painter) {
    EraseVisibleContent(painter);
    int32_t left = 0;
    for (const Column& column : columns_) {
        const StOrigin origin(painter, left, 0);
        DrawColumn(painter, column);
        left = AddPixels(left, column.width);
    }
}

void VArrayView::DrawColumn(VPainter& painter, const Column& column) const {
    const VArrayValue& array = *column.array;
    painter.SetLookFont(LookFont::kField);
    const int32_t last = std::min(LastVisibleRow(), array.GetCount());
    for (int32_t row = FirstVisibleRow(); row <= last; ++row) {
        const VRect rect = RowRect(row, column.width);
        if (array.GetKind() == ValueKind::kBooleanArray) {
            painter.DrawPart(LookPart::kCheckBox, array.GetBoolean(row) ? LookState::kOn : LookState::kNormal,
                             rect);
        } else {
            VText text;
            array.GetString(text, nullptr, row);
            const bool selected = row == array.GetCurrentElement();
            painter.DrawPart(LookPart::kListItem, selected ? LookState::kPressed : LookState::kNormal, rect,
                             &text);
        }
    }
}

// Selecting

void VArrayView::SelectRow(int32_t row) {
    for (const Column& column : columns_) column.array->SetCurrentElement(row);
    const int32_t step = StepToReveal(row);
    if (step == 0) return Invalidate(RedrawMode::kNow);
    ScrollTo(GetScrollOrigin() + VPoint{0, step}, Relayout::kYes, RedrawMode::kInvalidate);
    Invalidate();
}

void VArrayView::ReportChange(VArrayValue* array) {
    Invalidate(RedrawMode::kNow);
    if (selection_code_ != 0) Notify(this, selection_code_, array);
}

bool VArrayView::MouseDown(VClic& click) {
    if (columns_.empty()) return true;
    if (click.IsDoubleClick() && open_code_ != 0) {
        Notify(this, open_code_, clicked_array_);
        return true;
    }
    VArrayValue* previous_array = std::exchange(clicked_array_, ArrayAt(click.x));
    const int32_t row = RowAt(click.y);
    int32_t previous_row = row;
    for (const Column& column : columns_) {
        if (previous_row == row) previous_row = column.array->GetCurrentElement();
        column.array->SetCurrentElement(row);
    }
    const bool cell_changed = clicked_array_ && ClickCell(*clicked_array_, row, previous_array, previous_row);
    if (cell_changed || previous_row != row) ReportChange(clicked_array_);
    return true;
}

void VArrayView::MoveSelection(int32_t step) {
    const VArrayValue* first = GetColumnArray(1);
    if (!first) return;
    const int32_t row = first->GetCurrentElement() + step;
    if (row < 1 || row > first->GetCount()) return;
    SelectRow(row);
    if (selection_code_ != 0) Notify(this, selection_code_, clicked_array_);
}

KeyResult VArrayView::KeyDown(VKeySwitch& key) {
    switch (key.GetKey()) {
        case key::kReturn:
        case key::kEnter:
            if (open_code_ == 0) return KeyResult::kNotHandled;
            Notify(this, open_code_, clicked_array_);
            break;
        case key::kUp: MoveSelection(-1); break;
        case key::kDown: MoveSelection(1); break;
        default: return KeyResult::kNotHandled;
    }
    return KeyResult::kHandled;
}

}  // namespace oldpack
