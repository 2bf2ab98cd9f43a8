#pragma once

#include <memory>
#include <optional>

#include "graphics/geometry/point.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VFrame;

/// Shows help tips through the host, which places and removes them.
class VTip {
public:
    /// User input sets the flag, and a control whose tip went away clears it. While it is clear,
    /// the next control under the pointer shows its tip without the usual delay.
    void SetShowing(bool showing) { showing_ = showing; }
    [[nodiscard]] bool IsShowing() const { return showing_; }

    /// `point` is in the frame's coordinates; without it the host goes by the frame's rectangle.
    void Show(const VStringView& text, const VFrame& frame, std::optional<VPoint> point = std::nullopt);

private:
    bool showing_ = false;
};

/// Exists from start-up to shut-down.
extern std::unique_ptr<VTip> gTip;

}  // namespace oldpack
