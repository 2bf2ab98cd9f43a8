#pragma once

#include "text/controls/field_control.h"

namespace oldpack {

class VDropWindow;

/// The base of the controls that offer a list of choices.
class VListControl : public VFieldControl {
protected:
    using VFieldControl::VFieldControl;
};

/// A field with an arrow button that opens a pop-up window. A subclass supplies the value and the pop-up's
/// content, which reports with `notice::kCurrentElementChanged` and closes it with `notice::kClose`.
class VDropDown : public VListControl {
public:
    /// An editable drop-down takes typing while it has the focus. Off at first.
    void SetEditable(bool editable) { editable_ = editable; }
    [[nodiscard]] virtual bool IsEditable() const { return editable_; }
    /// Without a border, the field's frame lies a pixel outside the control. On at first.
    void SetBordered(bool bordered) { bordered_ = bordered; }
    [[nodiscard]] bool IsBordered() const { return bordered_; }
    [[nodiscard]] bool IsOpen() const { return open_; }

    [[nodiscard]] virtual bool HasChoices() const = 0;
    [[nodiscard]] virtual VRect GetArrowRect() const;
    [[nodiscard]] virtual VRect GetTextRect() const;

    void CopyFrom(const VFrame& model) override;
    void Draw(VPainter& painter) override;
    /// Draws the drop-down with its value where its field does not show, as on paper.
    void DrawWithValue(VPainter& painter);
    bool MouseDown(VClic& click) override;
    void MouseWheel(VClic&) override {}
    void GainFocus() override;
    void ActivateChanged(bool) override { open_ = false; }
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;

protected:
    using VListControl::VListControl;

    /// Shows the pop-up until it closes, and gives the host time meanwhile: the drop-down may be deleted when
    /// this returns. Keys reach `KeyDown` and the wheel `MouseWheel`. One pop-up is open at a time; a further
    /// one counts as cancelled.
    void TrackPopup(const VClic& click);
    void ClosePopup() { open_ = false; }
    void Cancel();

    virtual void DrawValue(VPainter& painter, const VRect& rect) = 0;
    [[nodiscard]] virtual int32_t GetPopupHeight(int32_t maximum) const = 0;
    [[nodiscard]] virtual int32_t GetPopupWidth(int32_t maximum) const;
    /// The window deletes the content when it closes.
    virtual void BuildPopupContent(VDropWindow& window) = 0;
    /// Calls `TrackPopup`, and applies the choice.
    virtual void OpenPopup(const VClic& click) = 0;
    virtual void ChoiceChanged() = 0;

    /// The pop-up was closed by Escape, or by a click outside it.
    bool cancelled_ = false;
    /// The value has been sent since the last click, key or gain of the focus.
    bool validated_ = false;

private:
    class Tracker;

    [[nodiscard]] VRect GetFieldRect() const override;
    void ShowArrowPressed(bool pressed);

    bool editable_ = false;
    bool bordered_ = true;
    bool open_ = false;
    bool arrow_pressed_ = false;
};

}  // namespace oldpack
