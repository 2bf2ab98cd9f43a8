#pragma once

#include <string>

#include "views/commands/command.h"
#include "views/controls/row_view.h"

namespace oldpack {

/// The choices of a command, in the pop-up of a drop-down. It only moves the choice list's current element,
/// and sends `notice::kCurrentElementChanged` when a key did that and `notice::kClose` when the mouse button
/// is released. The command may get another list, or be deleted, at any time.
class VTextDropDownList : public VRowView {
public:
    /// With `shows_fonts` each choice is drawn in the font that it names.
    VTextDropDownList(VViewScroller* scroller, VCommand* command, bool shows_fonts);

    [[nodiscard]] static int32_t GetStandardRowHeight();
    static void DrawRow(VPainter& painter, bool shows_font, const VStringView& text, const VRect& rect,
                        LookState state);

    /// Shows the scroll bar if the rows need it; `select` also scrolls to the current one.
    void UpdateContentSize(bool select);
    /// Makes a choice the current one, and scrolls it into view.
    void SelectItem(int32_t index);

    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    bool MouseUp(VClic& click) override;
    void MouseEnter(VClic& click) override { MouseMove(click); }
    void MouseMove(VClic& click) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    [[nodiscard]] int32_t GetLineStep(Axis, ScrollDirection) const override { return GetRowHeight(); }
    /// Steps are whole rows.
    [[nodiscard]] int32_t AdjustScrollDelta(Axis axis, int32_t step) const override;

private:
    [[nodiscard]] int32_t CountChoices() const { return command_ ? command_->CountChoices() : 0; }
    [[nodiscard]] int32_t GetCurrent() const;
    void SetCurrent(int32_t index);
    void HighlightRowAt(int32_t y);
    void ChooseByKey(int32_t index);
    [[nodiscard]] int32_t FindTypedText() const;

    VWeakRef<VCommand> command_;
    bool shows_fonts_;
    std::wstring typed_text_;
    uint32_t last_key_time_ = 0;
};

}  // namespace oldpack
