#pragma once

#include "text/controls/drop_down.h"

namespace oldpack {

class VControlResource;

/// A drop-down over its command's choice list. The value is always a text: a choice's or, when it is
/// editable, what was typed.
class VTextDropDown : public VDropDown {
public:
    /// Makes a drop-down that is not focusable until its owner makes it so.
    explicit VTextDropDown(VView* parent, CommandID command = command_id::kNone)
        : VDropDown(parent, command) {}
    /// Makes the drop-down that an 'XDRP' resource describes, with the command's choices and first value.
    VTextDropDown(VView* parent, const VControlSource& source);

    /// Sends the command, unless that is done already or the field is unchanged. False when its handler
    /// refuses.
    bool Validate();

    VFrame* Clone(VView* parent) const override { return CloneAs<VTextDropDown>(parent); }
    void CopyFrom(const VFrame& model) override;
    VValue* GetValue() override;
    [[nodiscard]] bool HasChoices() const override {
        return GetCommand() && GetCommand()->CountChoices() > 0;
    }
    [[nodiscard]] CursorID GetCursorAt(const VPoint& point) override;
    void MouseWheel(VClic& click) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    [[nodiscard]] bool CanLoseFocus() override;

protected:
    void DrawValue(VPainter& painter, const VRect& rect) override;
    [[nodiscard]] int32_t GetPopupHeight(int32_t maximum) const override;
    void BuildPopupContent(VDropWindow& window) override;
    void OpenPopup(const VClic& click) override;
    void ChoiceChanged() override;

private:
    static constexpr int32_t kStandardVisibleRows = 5;

    void LoadChoices(VControlResource& resource, VResourceFile_base& file, OSType source, bool sorted);
    [[nodiscard]] int32_t GetCurrentChoice() const;
    void SetCurrentChoice(int32_t index);
    void ShowInField(std::wstring_view text, bool modified);
    void SendCurrentChoice();
    /// Gives the focus to what the bar serves, once a choice is sent or thought better of.
    void LeaveBar();

    /// The list in the pop-up, while that is open.
    VWeakRef<VFrame> list_;
    int32_t visible_rows_ = kStandardVisibleRows;
    bool lists_fonts_ = false;
    /// Whether Return has closed the pop-up.
    bool validation_deferred_ = false;
};

}  // namespace oldpack
