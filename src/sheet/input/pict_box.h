#pragma once

#include <memory>

#include "core/framework.h"
#include "core/may_run_host.h"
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

    /// Shows a picture. Ignores any other value.
    void SetValue(const VValue& value);
    /// The picture that has been pasted, or the empty value of one that was cleared; null without a change.
    [[nodiscard]] std::unique_ptr<VValue> GetValue() const;

    /// Takes a little less than that, to leave the grid lines uncovered.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void Draw(VPainter& painter) override;
    KeyResult KeyDown(VKeySwitch& key) override;
    MAY_RUN_HOST bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    void Idle(bool after_user_event) override;
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override;
    [[nodiscard]] EditFlags GetEditFlags() override;

private:
    /// Copies the picture. False when the clipboard does not take it, of which a person is told.
    [[nodiscard]] MAY_RUN_HOST bool Copy() const;
    void Change(std::unique_ptr<VPicture> picture);
    void InvertMarks(VPainter& painter) const;

    tsTessera& sheet_;
    std::unique_ptr<VPicture> picture_;
    uint32_t last_blink_;
    bool changed_ = false;
    bool marks_shown_ = false;
};
