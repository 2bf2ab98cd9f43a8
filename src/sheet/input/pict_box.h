#pragma once

#include <memory>

#include "core/framework.h"
#include "core/value.h"
#include "views/frames/frame.h"

namespace oldpack {
class VPicture;
}
class tsTessera;

/// The editor over a cell that holds a picture, which can be cut, copied, pasted and cleared. Its corners
/// blink in place of a caret.
class tsPictBox final : public VFrame {
public:
    tsPictBox(VView* parent, tsTessera& sheet);
    ~tsPictBox() override;

    /// Ignores anything but a picture.
    void SetValue(const VValue& value);
    /// Null when nothing was changed.
    [[nodiscard]] std::unique_ptr<VValue> GetValue() const;

    /// Leaves the grid lines uncovered.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    void Idle(bool after_user_event) override;
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override;
    [[nodiscard]] EditFlags GetEditFlags() override;

private:
    /// False when the clipboard does not take the picture, of which a person is told.
    [[nodiscard]] bool Copy() const;
    void Change(std::unique_ptr<VPicture> picture);
    void InvertMarks(VPainter& painter) const;

    tsTessera& sheet_;
    std::unique_ptr<VPicture> picture_;
    uint32_t last_blink_;
    bool changed_ = false;
    bool marks_shown_ = false;
};
