/*
 * Writes references into a formula by pointing at cells. PickFormulaReference tracks the mouse
 * with a dragger, which keeps a fixed anchor and a moving current cell and shows the range between
 * them. The two cells then go to InsertPointedReference, which makes a reference of them, adds
 * what the formula needs in front of it, and replaces the selection of the active text editor.
 * That editor is looked up anew after the tracking, and without one nothing is inserted.
 */
#include "sheet/input/formula_pointing.h"

#include "graphics/painter/painter_guards.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/edit_text.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

constexpr int16_t kSumFunction = 17;
/// A reference may follow these directly.
constexpr std::wstring_view kOperators = L"#%&(*+-/:;<=>\\^|~\u00AC\u00F7\u2260";

// The dragger is made for the sheet, so the click moves from the view's content coordinates to the
// sheet's.
VClic InSheet(const VCellScrolledView& view, VClic click) {
    click.SetPoint(click + view.GetContentOrigin());
    return click;
}

/// Picks cells, or whole lines from a header, and shows them inverted in every pane meanwhile.
class tsFormulaDragger final : public VDragger {
public:
    tsFormulaDragger(tsTessera& sheet, VCellScrolledView& view, const VClic& click)
        : VDragger(sheet, InSheet(view, click)), sheet_(sheet), view_(&view), part_(view.GetPart()) {
        SetAutoScrollView(&view, {ShowsLines(part_, Axis::kColumns), ShowsLines(part_, Axis::kRows)});
        // Anchor and current cell fill a missing coordinate from opposite ends of the grid, so
        // that a press on the header of column 3 picks that column from row 1 to the last.
        anchor_ = CellAt(click, {1, 1});
        current_ = CellAt(click, sheet.GetGridEnd());
    }

    [[nodiscard]] tsCellPosition GetAnchor() const { return anchor_; }
    [[nodiscard]] tsCellPosition GetCurrent() const { return current_; }

    void DrawFeedback(VPainter& painter) override {
        for (const VSplittedPane* pane : sheet_.GetPanes()) {
            const VCellScrolledView* view = VCellView::GetPartView(pane);
            if (!view) continue;
            const StOrigin origin(painter, view->GetContentOrigin());
            painter.InvertRect(view->GetVisibleRangeRect(tsRange::Between(anchor_, current_)));
        }
    }

private:
    /// A header takes the coordinate that it lacks from `across`.
    [[nodiscard]] tsCellPosition CellAt(VPoint point, tsCellPosition across) const {
        tsCellPosition cell = sheet_.GetCellAtClamped(point.x, point.y, Zoom::kZoomed);
        for (const Axis axis : kBothAxes) {
            // Where the view shows the lines of neither axis, both coordinates come from `across`,
            // which picks the whole grid.
            if (!ShowsLines(part_, axis)) cell[axis] = across[axis];
        }
        return cell;
    }

    /// Along the lines that the view shows they bound the pointer; across a header, its thickness does.
    [[nodiscard]] bool IsWithin(int32_t position, Axis axis) const {
        const int32_t end =
            ShowsLines(part_, axis) ? sheet_.Lines(axis).GetExtent(Zoom::kZoomed) : view_->GetViewSize(axis);
        return position >= 0 && position <= end;
    }

    void BeginTracking(DragDropInfo&) override { Show(this); }
    void EndTracking(VFrame*, DragDropInfo&) override { Show(nullptr); }

    void TrackMouse(VFrame*, VFrame*, int32_t, int32_t, DragDropInfo&) override {
        if (!view_) return;
        const VPoint pointer = view_->FollowDrag(GetPointerIn(*view_));
        // A pointer outside leaves the last cell picked as it was.
        if (!IsWithin(pointer.x, Axis::kColumns) || !IsWithin(pointer.y, Axis::kRows)) return;
        const tsCellPosition cell = CellAt(pointer, sheet_.GetGridEnd());
        // The exchange gives the former cell, so that moves within one cell draw nothing.
        if (std::exchange(current_, cell) != cell) Show(this);
    }

    void AutoScroll(int32_t dx, int32_t dy) override {
        VDragger::AutoScroll(dx, dy);
        // The cells have moved under the inverted range, which needs drawing even if the range is
        // the same.
        Show(this);
    }

    void Show(VDragger* feedback) {
        sheet_.SetActiveDragger(feedback);
        sheet_.Invalidate(RedrawMode::kNow);
    }

    tsTessera& sheet_;
    VWeakRef<VCellScrolledView> view_;
    PanePart part_;
    tsCellPosition anchor_;
    tsCellPosition current_;
};

// For an empty or blank text the search gives npos, and adding 1 wraps that to a length of 0.
std::wstring_view WithoutLastBlanks(std::wstring_view text) {
    return text.substr(0, text.find_last_not_of(L' ') + 1);
}

/// Whether the formula goes on with a reference as it stands.
bool AwaitsReference(const tsFrameTextEdit& editor) {
    const std::wstring text = editor.GetText();
    // Looks before the start of the selection, since the reference will replace what is selected.
    // After `=A1+` a reference is awaited, after `=A1` it is not, and at the very start of the
    // text it is.
    const std::wstring_view before =
        WithoutLastBlanks(std::wstring_view(text).substr(0, editor.GetSelection().start));
    return before.empty() || kOperators.find(before.back()) != std::wstring_view::npos;
}

std::wstring SumOf(const std::wstring& reference) {
    const std::wstring function = GetFunctionUsage(kSumFunction);
    // Keeps the name up to its parenthesis: a usage of `Sum()` with A1:B3 gives `Sum(A1:B3)`.
    return function.substr(0, function.find(L'(')) + L'(' + reference + L')';
}

}  // namespace

void PickFormulaReference(tsTessera& sheet, VCellScrolledView& view, const VClic& click) {
    const tsFrameTextEdit* editor = sheet.Editor().GetActiveTextEditor();
    // A double click means one reference, which its first press has entered.
    if (editor && click.IsDoubleClick() && !AwaitsReference(*editor)) return;
    tsFormulaDragger dragger(sheet, view, click);
    dragger.Track();
    InsertPointedReference(sheet, dragger.GetAnchor(), dragger.GetCurrent());
}

void InsertPointedReference(tsTessera& sheet, tsCellPosition from, tsCellPosition to) {
    tsFrameTextEdit* editor = sheet.Editor().GetActiveTextEditor();
    if (!editor) return;

    // The direction of the drag is kept, so that one from B3 up to A1 gives B3:A1.
    std::wstring text = from == to ? MakeCellName(from) : MakeCellName(from) + L':' + MakeCellName(to);
    // A range after a lone `=` becomes a sum. Otherwise B2 is inserted as `+B2` after `=A1`, and
    // as plain `B2` after `=A1+`.
    if (WithoutLastBlanks(editor->GetText()) == L"=" && from != to) {
        text = SumOf(text);
    } else if (!AwaitsReference(*editor)) {
        text.insert(0, L"+");
    }
    editor->ReplaceText(text, TextScope::kSelection);
    if (tsEditBox* box = sheet.Editor().GetEditBox()) box->GrowWithText();
    sheet.Editor().EditedTextChanged(*editor);
}
