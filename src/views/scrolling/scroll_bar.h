#pragma once

#include "graphics/color.h"
#include "views/frames/frame.h"
#include "views/scrolling/axis_geometry.h"

namespace oldpack {

class VViewScroller;

/// Draws and tracks one scroll bar. It scrolls nothing itself: it sends steps to its scroller, which
/// moves the view and then the bar's value.
class VScrollBar : public VFrame {
public:
    enum class Part : int32_t {
        kNone = 0,
        kFirstArrow = 1,
        kSecondArrow = 2,
        kPageBefore = 3,
        kPageAfter = 4,
        kThumb = 5,
        kFrame = 6,
        kWholeBar = 7,  ///< As a visual theme draws it.
    };

    /// Bounds for the value that the bar keeps for its owner and does not apply itself.
    struct ValueLimits {
        int32_t minimum = 0;
        int32_t maximum = INT32_MAX;
    };

    VScrollBar(VViewScroller* parent, Axis axis, bool is_small);

    [[nodiscard]] int32_t GetValue() const { return value_; }
    /// Held between 0 and the maximum.
    void SetValue(int32_t value, RedrawMode mode);
    [[nodiscard]] int32_t GetMaximum() const { return maximum_; }
    /// Leaves the value as it is.
    void SetMaximum(int32_t maximum, RedrawMode mode);
    [[nodiscard]] int32_t GetPageSize() const { return page_size_; }
    void SetPageSize(int32_t page_size, RedrawMode mode);

    /// A bar is enabled while it has a range, and locked by its owner. It takes clicks only when it is
    /// enabled and not locked.
    [[nodiscard]] bool IsEnabled() const { return enabled_; }
    virtual void SetEnabled(bool enabled, RedrawMode mode);
    [[nodiscard]] bool IsLocked() const { return locked_; }
    void SetLocked(bool locked);

    [[nodiscard]] ValueLimits& Limits() { return limits_; }
    /// Kept for the owner too.
    [[nodiscard]] ColorRef GetColor() const { return color_; }
    void SetColor(ColorRef color) { color_ = color; }

    [[nodiscard]] int32_t GetThickness() const { return SizeOf(GetBounds(), Across(axis_)); }
    /// The whole track for a bar that takes no clicks.
    [[nodiscard]] VRect GetThumbBounds() const;
    [[nodiscard]] bool ThumbFits() const;
    [[nodiscard]] Part HitTestPart(VPoint point) const;

    /// The thickness is always the look's.
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void SetLook(LookKind look) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    void ActivateChanged(bool active) override;

private:
    class ThumbDrag;
    class PartPress;

    [[nodiscard]] int32_t GetLength() const { return SizeOf(GetBounds(), axis_); }
    [[nodiscard]] bool IsUsable() const { return enabled_ && !locked_; }
    [[nodiscard]] VRect Stretch(int32_t start, int32_t size) const;
    void ComputeThumb();

    [[nodiscard]] LookState GetPartState(Part part) const;
    [[nodiscard]] LookPart GetLookPart(Part part, LookState state) const;
    [[nodiscard]] VRect GetPartRect(Part part, LookState state) const;
    void DrawBarPart(VPainter& painter, Part part);

    [[nodiscard]] VViewScroller& GetScroller() const;
    void ShowPressed(Part part);
    void ApplyStep(int64_t step);

    Axis axis_;
    bool small_;
    bool enabled_ = false;
    bool locked_ = false;
    bool arrows_together_ = false;
    Part pressed_part_ = Part::kNone;
    int32_t value_ = 0;
    int32_t maximum_ = 0;
    int32_t page_size_ = 0;
    int32_t thumb_length_ = 0;
    int32_t thumb_travel_ = 0;
    ColorRef color_;
    ValueLimits limits_;
};

}  // namespace oldpack
