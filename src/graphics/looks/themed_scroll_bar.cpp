/*
 * Draws a whole scroll bar, horizontal or vertical, with the elements of a visual style. A
 * short-lived object takes direction, length and thickness from the rectangle. From then on it
 * works in distances along the bar, which one helper turns into rectangles for either direction.
 * Painting goes from back to front: track, arrows, the track on both sides of the thumb, and then
 * the thumb with its gripper. The thumb's place comes from a separate calculation that draws
 * nothing. When that has no answer, the bar consists of track and arrows.
 */
#include "graphics/looks/themed_scroll_bar.h"

#include <vssym32.h>

#include <algorithm>

#include "graphics/gdi/gdi_objects.h"

namespace oldpack {
namespace {

// The values of `LookScrollBarValues::pressed_part`.
constexpr int32_t kFirstArrow = 1;
constexpr int32_t kSecondArrow = 2;
constexpr int32_t kThumb = 5;

/// By how much a thumb's gripper may be thicker than the thumb.
constexpr int32_t kGripperSlack = 4;

struct ArrowStates {
    int normal;
    int pressed;
    int disabled;
};

/// What differs between a horizontal and a vertical bar.
struct BarElements {
    ArrowStates first_arrow;
    ArrowStates second_arrow;
    int lower_track;
    int upper_track;
    int thumb;
    int gripper;
    int thumb_metric;
};

constexpr BarElements kHorizontalBar = {{ABS_LEFTNORMAL, ABS_LEFTPRESSED, ABS_LEFTDISABLED},
                                        {ABS_RIGHTNORMAL, ABS_RIGHTPRESSED, ABS_RIGHTDISABLED},
                                        SBP_LOWERTRACKHORZ,
                                        SBP_UPPERTRACKHORZ,
                                        SBP_THUMBBTNHORZ,
                                        SBP_GRIPPERHORZ,
                                        SM_CXHTHUMB};
constexpr BarElements kVerticalBar = {{ABS_UPNORMAL, ABS_UPPRESSED, ABS_UPDISABLED},
                                      {ABS_DOWNNORMAL, ABS_DOWNPRESSED, ABS_DOWNDISABLED},
                                      SBP_LOWERTRACKVERT,
                                      SBP_UPPERTRACKVERT,
                                      SBP_THUMBBTNVERT,
                                      SBP_GRIPPERVERT,
                                      SM_CYVTHUMB};

class ThemedScrollBar {
public:
    ThemedScrollBar(CXPTheme& theme, HDC dc, LookState state, const VRect& rect,
                    const LookScrollBarValues& values)
        : theme_(theme), dc_(dc), state_(state), rect_(rect), values_(values) {}

    void Draw() const {
        // The lower track goes under the whole bar first, so the bar is already complete if a
        // missing thumb or the disabled state ends the drawing early.
        DrawElement(elements_.lower_track, SCRBS_NORMAL, rect_);
        DrawArrow(elements_.first_arrow, kFirstArrow, 0);
        // Arrows are squares as wide as the bar is thick: one 200 long and 17 thick has them at 0
        // to 17 and 183 to 200.
        DrawArrow(elements_.second_arrow, kSecondArrow, length_ - thickness_);
        if (IsDisabled()) return;
        // The thumb moves between the arrows, so 200 - 2 * 17 leaves a track of 166. Its offset
        // counts from the end of the first arrow, which is why the thickness is added below.
        const auto thumb =
            PlaceThumb(values_, length_ - 2 * thickness_, ::GetSystemMetrics(elements_.thumb_metric));
        if (!thumb) return;
        const int32_t start = thickness_ + thumb->offset;
        const int32_t end = start + thumb->length;
        DrawElement(elements_.lower_track, SCRBS_NORMAL, Stretch(thickness_, start));
        DrawElement(elements_.upper_track, SCRBS_NORMAL, Stretch(end, length_ - thickness_));
        DrawThumb(Stretch(start, end));
    }

private:
    // An empty range counts as disabled whatever the state says.
    bool IsDisabled() const { return state_ == LookState::kDisabled || values_.maximum <= values_.minimum; }
    bool IsPressed(int32_t part) const {
        return state_ == LookState::kPressed && values_.pressed_part == part;
    }

    VRect Stretch(int32_t start, int32_t end) const {
        return horizontal_ ? VRect::Signed(rect_.left + start, rect_.top, end - start, thickness_)
                           : VRect::Signed(rect_.left, rect_.top + start, thickness_, end - start);
    }

    void DrawElement(int part, int state, const VRect& rect) const {
        if (!rect.IsEmpty()) theme_.DrawElement(dc_, {ThemeClass::kScrollBar, part, state}, rect);
    }

    void DrawArrow(const ArrowStates& states, int32_t part, int32_t start) const {
        // Pressed is tested before disabled, so a pressed arrow shows as pressed even if the range
        // is empty.
        const int state = IsPressed(part) ? states.pressed : IsDisabled() ? states.disabled : states.normal;
        DrawElement(SBP_ARROWBTN, state, Stretch(start, start + thickness_));
    }

    void DrawThumb(const VRect& thumb) const {
        DrawElement(elements_.thumb, IsPressed(kThumb) ? SCRBS_PRESSED : SCRBS_NORMAL, thumb);
        const auto size = theme_.GetDrawnSize(dc_, {ThemeClass::kScrollBar, elements_.gripper, 0}, thumb);
        // Compares the gripper's size across the bar. At a thickness of 17, a gripper of 20 is
        // still drawn and one of 21 is left out.
        if (!size || thickness_ + kGripperSlack <= (horizontal_ ? size->height : size->width)) return;
        const VPoint offset = {thumb.width / 2 - size->width / 2, thumb.height / 2 - size->height / 2};
        DrawElement(elements_.gripper, 0, {thumb.Position() + offset, *size});
    }

    CXPTheme& theme_;
    HDC dc_;
    LookState state_;
    VRect rect_;
    LookScrollBarValues values_;
    // A square bar counts as vertical. The members below are computed from this one, so it has to
    // stay declared before them and after `rect_`.
    bool horizontal_ = rect_.width > rect_.height;
    int32_t length_ = horizontal_ ? rect_.width : rect_.height;
    int32_t thickness_ = horizontal_ ? rect_.height : rect_.width;
    const BarElements& elements_ = horizontal_ ? kHorizontalBar : kVerticalBar;
};

}  // namespace

std::optional<ThumbPlace> PlaceThumb(const LookScrollBarValues& values, int32_t track_length,
                                     int32_t least_length) {
    // In 64 bits, because the distance between two 32-bit limits can exceed 32 bits.
    const int64_t range = int64_t{values.maximum} - values.minimum;
    if (range <= 0) return std::nullopt;
    const int64_t page = std::max(values.page_size, 0);
    // The thumb is to the track as the page is to page plus range. A track of 166, a page of 20
    // and a range of 100 give 166 * 20 / 120 = 27. Without a page the thumb gets the least length.
    const int64_t length = std::max<int64_t>(track_length * page / (page + range), least_length);
    const int64_t travel = track_length - length;
    if (length == 0 || travel < 1) return std::nullopt;
    const int64_t progress = std::clamp<int64_t>(int64_t{values.value} - values.minimum, 0, range);
    // Multiplying before dividing keeps the precision. With a travel of 139, halfway through the
    // range gives 69, and the maximum gives 139, where the thumb ends exactly at the end of the
    // track.
    return ThumbPlace{static_cast<int32_t>(travel * progress / range), static_cast<int32_t>(length)};
}

void DrawThemedScrollBar(CXPTheme& theme, HDC dc, LookState state, const VRect& device_rect,
                         const LookScrollBarValues& values) {
    // Some themes draw their arrows as text.
    const StTextAlign align(dc, TA_TOP | TA_LEFT);
    ThemedScrollBar(theme, dc, state, device_rect, values).Draw();
}

}  // namespace oldpack
