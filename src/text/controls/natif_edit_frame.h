#pragma once

#include <memory>
#include <optional>
#include <string>

#include "graphics/font.h"
#include "text/text_types.h"
#include "views/frames/view.h"

namespace oldpack {

class VFrameTextEdit;
class VInputFilter;

/// The one-line text field inside a control. The focus manager knows only the control, which passes its
/// focus on to the field. Keys, clicks and selecting have no effect without it.
class VNatifEditFrame : public VView {
public:
    explicit VNatifEditFrame(VView* parent, const VRect& bounds = {0, 0, 5, 5},
                             ColorRef background = kWhiteRGB);

    /// Sets the filter for typing, or none.
    void SetInputFilter(std::shared_ptr<const VInputFilter> filter) { filter_ = std::move(filter); }
    /// Whether Return begins a new line. Off at first, when it is left to the control.
    void SetTakesReturn(bool takes);
    void SetSelectsAllOnDoubleClick(bool selects) { selects_all_on_double_click_ = selects; }
    void SetAlignment(HorizontalAlign alignment);

    /// Sets the text through the filter.
    void SetText(std::wstring_view text);
    [[nodiscard]] std::wstring GetText() const;
    [[nodiscard]] TextRange GetSelection() const;
    void SetSelection(int32_t start, int32_t end);
    /// Shows only the part `clip` of the field's window, by default all.
    void SetClipRect(const std::optional<VRect>& clip);
    void SelectAll();
    [[nodiscard]] bool IsModified() const;
    void SetModified(bool modified);

    // For filters: the text, keys and clicks without a filter.

    void SetEditorText(std::wstring_view text);
    [[nodiscard]] std::wstring GetEditorText() const;
    KeyResult HandleKey(VKeySwitch& key);
    void HandleClick(VClic& click);

    VFrame* Clone(VView* parent) const override { return CloneAs<VNatifEditFrame>(parent); }
    void CopyFrom(const VFrame& model) override { VFrame::CopyFrom(model); }
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    void InvalidateRect(const VRect& rect, RedrawMode mode = RedrawMode::kInvalidate) override;
    bool MouseDown(VClic& click) override;
    bool MouseUp(VClic& click) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    void MarkModified() override { SetModified(true); }
    void GainFocus() override;
    void LoseFocus(VFrame* next) override;
    void ActivateAll(bool active) override;
    void DispatchIdle(bool after_user_event) override;
    /// Undo loads the value of the control's command again, and Clear empties the whole field.
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    [[nodiscard]] EditFlags GetEditFlags() override;
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override { return kind == FourCC("TEXT"); }

    // The editor is reached only through this frame.
    void DoDraw(VPainter& painter) override { VFrame::DoDraw(painter); }
    bool DispatchClick(VClic& click) override { return VFrame::DispatchClick(click); }
    void DispatchMouseWheel(VClic&) override {}

private:
    [[nodiscard]] bool IsEditing() const { return IsVisible() && HasFocus(); }
    void RunEditCommand(CommandID command);

    VFrameTextEdit& editor_;
    std::shared_ptr<const VInputFilter> filter_;
    ColorRef background_;
    bool takes_return_ = false;
    bool selects_all_on_double_click_ = false;
};

}  // namespace oldpack
