#pragma once

#include <string>

#include "views/controls/control.h"

namespace oldpack {

/// A bar that fills as an operation goes on, with a title beside it.
class VProgressIndicator : public VControl {
public:
    static constexpr int32_t kFullBarWidth = 158;

    /// The title is an item of a string list of `file`, which may be null. Without a positive maximum the bar
    /// stays empty.
    VProgressIndicator(VView* parent, VPainter& painter, VResourceFile_base* file, int16_t list, int16_t item,
                       int32_t maximum);

    /// Redraws at once, but only about once for each pixel by which the bar grows.
    void Advance(int32_t delta);
    void Fill() { ShowBar(kFullBarWidth); }
    [[nodiscard]] int32_t GetBarWidth() const { return bar_width_; }

    void Draw(VPainter& painter) override;

private:
    void ShowBar(int32_t width);

    std::wstring title_;
    int32_t maximum_;
    int32_t current_ = 0;
    int32_t next_threshold_ = 0;
    int32_t bar_width_ = 0;
};

}  // namespace oldpack
