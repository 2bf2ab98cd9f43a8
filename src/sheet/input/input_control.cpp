/*
 * Frames the sheet's entry editor as a tool-bar item whose height is a whole number of text lines.
 * The line count is the state that the height derives from, and PlaceEditor fits the editor into
 * the result. A drag of the lower edge runs a sizer that merely shows an inverted bar in the dock
 * view; the layout changes once, after the drag, when SetLineCount takes the sizer's count.
 */
#include "sheet/input/input_control.h"

#include "graphics/geometry/units.h"
#include "graphics/painter/computing_painter.h"
#include "sheet/input/input_editor.h"
#include "text/engine/text_host.h"
#include "values/strings/text.h"
#include "views/bars/dock_view.h"
#include "views/bars/tool_bar.h"
#include "views/dragging/dragger.h"
#include "views/input/click.h"

namespace {

constexpr int32_t kBorder = 3;
constexpr int32_t kRightMargin = 6;
constexpr int32_t kEdgeThickness = 2;
constexpr int32_t kFontPoints = 9;

/// Shows, in the dock view, where the control's lower edge would go.
class tsInputSizer final : public VDragger {
public:
    // The bounds are converted to the dock view, where the bar is drawn, while `y_` stays in the
    // control's coordinates, in which lines are counted.
    tsInputSizer(tsInputControl& control, VDockView& dock, const VClic& click, int32_t line_height)
        : VDragger(control, click),
          dock_(dock),
          bounds_(VFrame::ConvertRect(control, &dock, control.GetLocalBounds())),
          line_height_(line_height),
          line_count_(control.GetLineCount()),
          y_(click.y) {}

    [[nodiscard]] int32_t GetLineCount() const { return line_count_; }

    void ShowFeedback(bool /*shown*/) override {
        // Marks the lower border of the control to be: with its top at 10 and two lines of 15 the
        // bar starts at 43 and ends at 46, where a height of 36 would end.
        const int32_t y = bounds_.top + line_count_ * line_height_ + kBorder;
        if (const VDrawScope painter{dock_}) painter->InvertRect({bounds_.left, y, bounds_.width, kBorder});
    }

private:
    void BeginTracking(DragDropInfo&) override { ShowFeedback(true); }
    void EndTracking(VFrame*, DragDropInfo&) override { ShowFeedback(false); }

    void TrackMouse(VFrame*, VFrame*, int32_t /*dx*/, int32_t dy, DragDropInfo&) override {
        y_ += dy;
        // The count changes halfway through a line: with lines of 15, a `y_` of 21 gives one line
        // and 22 gives two. Beyond either limit the clamp holds it.
        const int32_t count =
            std::clamp((y_ - line_height_ / 2) / line_height_ + 1, 1, tsInputControl::kMostTextLines);
        if (count == line_count_) return;
        // Inverting a second time removes the bar, so this has to happen while the count is still
        // the old one.
        ShowFeedback(false);
        line_count_ = count;
        ShowFeedback(true);
    }

    VDockView& dock_;
    VRect bounds_;
    int32_t line_height_;
    int32_t line_count_;
    int32_t y_;
};

// Null for an item outside a tool bar. A press on the lower edge then does nothing, and
// SetLineCount resizes the item alone.
VDockView* DockOf(const VFrame& item) {
    const auto* bar = dynamic_cast<VToolBar*>(item.GetParent());
    return bar ? bar->GetDockView() : nullptr;
}

}  // namespace

tsInputControl::tsInputControl(VView* bar, VPainter& painter, CommandID command, tsTessera& sheet)
    : VControl(bar, command), sheet_(sheet) {
    SetHelpTagsEnabled(false);
    painter.SetLookFont(LookFont::kField);
    painter.SetFontSize(kFontPoints);
    font_name_ = painter.GetFontName();
    // At least 1, because the sizer divides by it.
    line_height_ = std::max(painter.GetLineHeight(), 1);
    SetSize(GetWidth(), GetWantedHeight(), RedrawMode::kNone);
    editor_ = &MakeSubFrame<tsInputEditor>(sheet_);
    const double pixels = ::MulDiv(kFontPoints, GetScreenResolution(), kPointsPerInch);
    editor_->SetTextStyle({.font_name = font_name_, .size = pixels, .color = kBlackRGB},
                          TextScope::kWholeText);
    PlaceEditor();
    editor_->SetHidden(!IsVisible());
}

VFrame* tsInputControl::Clone(VView* parent) const {
    VComputingPainter painter;
    auto* copy = new tsInputControl(parent, painter, GetCommandID(), sheet_);
    copy->CopyFrom(*this);
    return copy;
}

// The copy has an editor of its own.
void tsInputControl::CopyFrom(const VFrame& model) {
    line_count_ = static_cast<const tsInputControl&>(model).line_count_;
    VFrame::CopyFrom(model);
    // Placed after the frame's own copying, so that the editor fits the bounds the copy ends up
    // with.
    PlaceEditor();
    AttachSheet();
}

void tsInputControl::AttachSheet() {
    editor_->AttachSheet();
}

void tsInputControl::SetHidden(bool hidden) {
    VControl::SetHidden(hidden);
    // `editor_` is null until the constructor has made the editor.
    if (!hidden && editor_) AttachSheet();
}

OSType tsInputControl::GetKind() const {
    return VToolBar::kEntryBarKind;
}

VValue* tsInputControl::GetValue() {
    VCommand* command = GetCommand();
    if (!command) return nullptr;
    const VValue* value = command->GetValue();
    // A missing value or one of another kind is replaced, in the command itself, by the command's
    // text. The caller thus gets a value that remains the command's, or null without a command.
    if (!value || value->GetKind() != ValueKind::kString)
        command->SetValue(std::make_unique<VText>(command->GetValueText()));
    return command->GetValue();
}

// ---- Layout

int32_t tsInputControl::GetWantedHeight() const {
    return line_count_ * line_height_ + 2 * kBorder;
}

void tsInputControl::SetLineCount(int32_t count) {
    line_count_ = std::clamp(count, 1, kMostTextLines);
    if (GetHeight() == GetWantedHeight()) return;
    SetSize(GetWidth(), GetWantedHeight(), RedrawMode::kInvalidate);
    if (VDockView* dock = DockOf(*this)) {
        // A docked bar sizes itself, and then lays its items out.
        GetParent()->SetSize(0, 0, RedrawMode::kInvalidate);
        dock->LayoutDockedViews();
        dock->Invalidate();
    }
}

void tsInputControl::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    // Fills the bar up to its right margin: at 100 in a bar of 500 the width becomes 394. The
    // editor is placed last, as its width follows from this one.
    SetSize(std::max(GetParent()->GetWidth() - left - kRightMargin, 0), GetHeight(), mode);
    VControl::SetPosition(left, top, mode);
    PlaceEditor();
}

void tsInputControl::ParentMoved() {
    editor_->UpdateEngineRect();
}

// The editor's window leaves the frame and the lower edge uncovered.
void tsInputControl::PlaceEditor() {
    // With a height of 21 the editor gets 16, which leaves 3 pixels above it for the frame and 2
    // below it for the edge that can be dragged.
    editor_->SetBounds(
        {kBorder, kBorder, std::max(GetWidth() - 2 * kBorder, 0), GetHeight() - kBorder - kEdgeThickness},
        RedrawMode::kInvalidate);
}

void tsInputControl::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kEditField,
             GetCommand() && IsEnabled() ? LookState::kNormal : LookState::kDisabled);
}

// ---- The mouse

bool tsInputControl::IsOnLowerEdge(VPoint point) const {
    return point.y >= GetHeight() - kEdgeThickness;
}

CursorID tsInputControl::GetCursorAt(const VPoint& point) {
    return IsOnLowerEdge(point) ? cursor::kSizeRow : cursor::kDefault;
}

bool tsInputControl::MouseDown(VClic& click) {
    if (!IsOnLowerEdge(click)) {
        // The focus may be refused, and then the selection stays. A press on the left border puts
        // the caret before the text.
        if (editor_->RequestFocus() && click.x < kBorder) editor_->SetSelection(0, 0);
    } else if (VDockView* dock = DockOf(*this)) {
        tsInputSizer sizer(*this, *dock, click, line_height_);
        // Returns when the drag has ended, so that the bars are laid out once and not at each
        // step.
        sizer.Track();
        SetLineCount(sizer.GetLineCount());
    }
    return true;
}
