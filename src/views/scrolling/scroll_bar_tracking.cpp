#include <optional>

#include "host/engine/engine.h"
#include "host/system/system.h"
#include "views/input/click.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

/// How far beside the bar the mouse may stray and still drag the thumb.
constexpr int32_t kThumbSlack = 32;
/// The pause before a held arrow or page area repeats.
constexpr uint32_t kRepeatDelayTicks = 10;

/// Runs passes while the button is held, giving the host time after each one that did something.
template <typename Tracker>
void TrackWhileHeld(VScrollBar& bar, Tracker tracker) {
    const VWeakRef<VScrollBar> alive(&bar);
    while (alive && VSystem::IsMouseDown()) {
        if (tracker.Pass(bar.GetMousePosition()) && gEngine) gEngine->Yield(-1);
    }
}

}  // namespace

/// Makes the value follow the thumb's displacement since the press.
class VScrollBar::ThumbDrag {
public:
    ThumbDrag(VScrollBar& bar, VPoint press)
        : bar_(bar), press_(Along(press, bar.axis_)), start_value_(bar.value_) {}

    bool Pass(VPoint mouse) {
        const int32_t beside = Along(mouse, Across(bar_.axis_));
        const int32_t position = KeepInTrack(Along(mouse, bar_.axis_));
        if (beside < -kThumbSlack || beside > bar_.GetThickness() + kThumbSlack) return false;
        if (position == last_ || bar_.thumb_travel_ <= 0) return false;

        const double followed = static_cast<double>(position - press_) * bar_.maximum_ / bar_.thumb_travel_;
        const auto step = static_cast<int64_t>(start_value_ - bar_.value_ + followed);
        // The view rounds steps, so the value may be ahead of the mouse; it must not jitter back.
        if (last_ && (position > *last_ ? step < 0 : step > 0)) return false;
        last_ = position;
        bar_.pressed_part_ = Part::kThumb;
        bar_.ApplyStep(step);
        return true;
    }

private:
    [[nodiscard]] int32_t KeepInTrack(int32_t position) const {
        const int32_t thickness = bar_.GetThickness();
        const int32_t first = bar_.arrows_together_ ? 0 : thickness - 1;
        const int32_t last = bar_.GetLength() - (bar_.arrows_together_ ? 2 : 1) * thickness + 1;
        return std::min(std::max(position, first), last);
    }

    VScrollBar& bar_;
    int32_t press_;
    int32_t start_value_;
    std::optional<int32_t> last_;
};

/// Repeats the step of an arrow or a page area while the mouse is on it.
class VScrollBar::PartPress {
public:
    PartPress(VScrollBar& bar, Part part) : bar_(bar), part_(part), start_ticks_(VSystem::GetTicks()) {}

    bool Pass(VPoint mouse) {
        if (!first_pass_ && VSystem::GetTicks() - start_ticks_ < kRepeatDelayTicks) return false;
        first_pass_ = false;
        const bool on_part = IsOnPart(mouse);
        bar_.ShowPressed(on_part ? part_ : Part::kNone);
        if (on_part) bar_.ApplyStep(GetStep());
        return true;
    }

private:
    [[nodiscard]] bool IsOnPart(VPoint mouse) const {
        const Part hit = bar_.HitTestPart(mouse);
        if (hit != Part::kThumb || !bar_.arrows_together_) return hit == part_;
        // Near an end of the track, paging goes on under the thumb so that it can reach that end.
        const int32_t position = Along(mouse, bar_.axis_);
        const int32_t thickness = bar_.GetThickness();
        if (part_ == Part::kPageBefore) return position < thickness + bar_.thumb_length_;
        return part_ == Part::kPageAfter && position > bar_.GetLength() - 2 * thickness - bar_.thumb_length_;
    }

    [[nodiscard]] int32_t GetStep() const {
        const VScrolledView* view = bar_.GetScroller().GetScrolledView();
        if (!view) return 0;
        const bool backward = part_ == Part::kFirstArrow || part_ == Part::kPageBefore;
        const bool by_line = part_ == Part::kFirstArrow || part_ == Part::kSecondArrow;
        const ScrollDirection direction = backward ? ScrollDirection::kBackward : ScrollDirection::kForward;
        const int32_t size =
            by_line ? view->GetLineStep(bar_.axis_, direction) : view->GetPageStep(bar_.axis_, direction);
        return backward ? -size : size;
    }

    VScrollBar& bar_;
    Part part_;
    uint32_t start_ticks_;
    bool first_pass_ = true;
};

bool VScrollBar::MouseDown(VClic& click) {
    const Part part = IsUsable() ? HitTestPart(click) : Part::kNone;
    if (part == Part::kNone) return true;

    const VWeakRef<VScrollBar> alive(this);
    if (part == Part::kThumb) ShowPressed(part);
    Notify(this, notice::kScrollBegins);
    if (part == Part::kThumb) {
        TrackWhileHeld(*this, ThumbDrag(*this, click));
    } else {
        TrackWhileHeld(*this, PartPress(*this, part));
    }
    if (!alive) return true;
    Notify(this, notice::kScrollEnds);
    pressed_part_ = Part::kNone;
    Invalidate();
    return true;
}

void VScrollBar::ShowPressed(Part part) {
    if (part == pressed_part_) return;
    pressed_part_ = part;
    GetScroller().RedrawScrollBarNow(*this);
}

void VScrollBar::ApplyStep(int64_t step) {
    if ((step < 0 && value_ <= 0) || (step > 0 && value_ >= maximum_)) return;
    const int64_t limited = std::min<int64_t>(std::max<int64_t>(step, -value_), maximum_ - value_);
    GetParent()->Notify(this, ScrollNotice(axis_), static_cast<int32_t>(limited));
}

}  // namespace oldpack
