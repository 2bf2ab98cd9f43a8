/*
 * Checks what a frame offers and takes in a drag, which frame lies under the pointer, and what
 * frames hear while a drag passes over them. The kinds of data are tested on the properties alone.
 * The other tests use DropFrame, which hands its properties to the dragger and records the states
 * it is told. Some of them step a dragger by hand, and the last one runs a whole drag with the
 * pointer.
 */
#include <gtest/gtest.h>

#include "graphics/shapes/figures.h"
#include "support/pointer_driver.h"
#include "support/test_window.h"
#include "values/arrays/string_array.h"
#include "views/dragging/drag_drop_dragger.h"
#include "views/dragging/drag_drop_properties.h"
#include "views/scrolling/scrolled_view.h"

namespace oldpack {
namespace {

constexpr VDragDropProperties::Roles kDrag = {.drag = true};
constexpr VDragDropProperties::Roles kDrop = {.drop = true};

/// Offers and takes "text", and writes down the states that it hears.
template <typename Base>
class DropFrame : public Base {
public:
    DropFrame(VView* parent, const VRect& bounds) : Base(parent) {
        this->SetBounds(bounds, RedrawMode::kNone);
        properties.SetActions(1);
        properties.AddKind({true, true}, L"text");
    }

    // The dragger gets a pointer to the member itself, so a test can change the properties in the
    // middle of a drag and the next search sees it.
    const VDragDropProperties* GetDragDropProperties(VDragDropDragger&, const VPoint&) override {
        return &properties;
    }
    void TrackDrag(VDragDropDragger&, const VPoint&, int32_t state) override { states.push_back(state); }

    VDragDropProperties properties;
    // In these tests 0 is heard on entering, 2 on a further move inside, and 1 on leaving or at
    // the end of the drag.
    std::vector<int32_t> states;
};

TEST(DragDropProperties, AKindStaysWhileItHasARole) {
    VDragDropProperties properties;
    const std::wstring long_name(40, L'x');
    properties.AddKind(kDrag, L"first");
    properties.AddKind(kDrag, long_name);
    // The name is already known, so it gains a second role and does not become a second kind.
    properties.AddKind(kDrop, long_name);
    properties.AddKind(kDrop, L"last");
    EXPECT_EQ(properties.CountKinds(kDrag), 2);
    // Names are cut to 32 characters, so the first 32 of the 40 find the same kind.
    EXPECT_TRUE(properties.TakesKind(long_name.substr(0, 32)));

    // Case does not matter here. The kind had no other role, so it disappears, and the last one
    // moves from place 3 to 2.
    properties.RemoveKind(kDrag, L"FIRST");
    EXPECT_EQ(properties.FindKind(L"last"), 2);
    // The last kind could only be dropped and goes, while the long one loses that role and stays
    // for dragging. FindKind answers 0 for a kind that is not there.
    properties.RemoveDropOnlyKinds();
    EXPECT_EQ(properties.FindKind(L"last"), 0);
    EXPECT_TRUE(properties.OffersKind(long_name));
    EXPECT_FALSE(properties.TakesKind(long_name));

    VArrayString names{L"last", L"next"};
    properties.AddKinds({true, true}, names);
    // The long name can now only be dragged, so it goes and the two added names are left.
    properties.RemoveDragOnlyKinds();
    properties.ListKinds(kDrop, names);
    EXPECT_EQ(properties.CountKinds({true, true}), 2);
    EXPECT_EQ(names.GetText(2).View(), L"next");
}

TEST(DropFrames, NeedAnActionAndAKindInCommonAndDoNotScrollAway) {
    class Scrolled : public DropFrame<VScrolledView> {
        using DropFrame::DropFrame;
        VPoint GetScrollOrigin() const override { return {0, 500}; }
    };
    const TestWindow window(300, 300);
    auto& view = window.Area().MakeSubFrame<Scrolled>(VRect(50, 50, 100, 100));
    // The scroll origin of 500 puts the frame at 50 + 490 - 500 = 40, so it covers 40 to 70 in the
    // window, but the view that clips it starts at 50.
    auto& inner = view.MakeSubFrame<DropFrame<VFrame>>(VRect(0, 490, 20, 30));
    VDragDropDragger drag(inner, VClic(0, 0), 1);
    const auto found_at = [&](int32_t x, int32_t y) { return window.Area().FindDropFrame(drag, {x, y}); };
    EXPECT_EQ(found_at(100, 100), &view);
    EXPECT_EQ(found_at(55, 55), &inner);
    // This point is inside the inner frame's rectangle but above the view, so neither is found.
    EXPECT_EQ(found_at(55, 45), nullptr);
    // The insets extend the place where the view takes a drop upwards, so 45 now counts, though
    // for the view and not for the clipped inner frame.
    view.properties.SetInsets({.top = 10, .height = 10});
    EXPECT_EQ(found_at(55, 45), &view);

    // The drag allows action 1, and 2 shares no bit with it.
    view.properties.SetActions(2);
    EXPECT_EQ(found_at(100, 100), nullptr);
    // With empty source properties nothing is offered, so even the inner frame, which was left
    // unchanged, is no longer found.
    drag.SetSourceProperties({});
    EXPECT_EQ(found_at(55, 55), nullptr);
}

TEST(DragDropDragger, LeavingTheHotRectangleEntersTheFrameAgain) {
    struct Dragger : VDragDropDragger {
        using VDragDropDragger::Step;
        using VDragDropDragger::VDragDropDragger;
    };
    const TestWindow window(300, 300);
    auto& frame = window.Area().MakeSubFrame<DropFrame<VFrame>>(VRect(50, 50, 100, 100));
    Dragger drag(frame, VClic(0, 0), 1);
    // The hot rectangle is in screen coordinates, like the points passed to Step.
    drag.SetHotRect({frame.GetScreenOrigin(), {20, 20}});
    DragDropInfo info;
    for (const int32_t x : {5, 10, 30, 150})
        drag.Step(frame.GetScreenOrigin() + VPoint{x, 5}, info, VDragger::ScrollSpeed::kPlain);
    // 5 enters and 10 is a move inside the rectangle. 30 is outside it but still in the frame,
    // which gives a leave and a new enter. 150 is beyond the frame, which gives the last leave.
    EXPECT_EQ(frame.states, (std::vector<int32_t>{0, 2, 1, 0, 1}));
}

TEST(DragDropDragger, OutlineFollowsThePointerAndIsErased) {
    struct Source : DropFrame<VFrame> {
        using DropFrame::DropFrame;
        bool MouseDown(VClic& click) override {
            VDragDropDragger drag(*this, click, 1);
            drag.SetFeedbackShape(std::make_unique<VOval>(VRect(0, 0, 30, 30)));
            // Track returns only when the button is released, so the dragger can live on the
            // stack.
            drag.Track();
            return true;
        }
    };
    const TestWindow window(200, 100);
    auto& source = window.Area().MakeSubFrame<Source>(VRect(10, 10, 50, 50));
    auto& target = window.Area().MakeSubFrame<DropFrame<VFrame>>(VRect(100, 10, 50, 50));
    TestWindow::Pump();
    const ColorRef plain = window.PixelAt(target, {20, 10});
    // The offset is 90, 0 between the frames plus 9, 9, so the pointer goes from 5, 5 in the
    // source to 14, 14 in the target.
    PointerDriver().Drag(source, {5, 5}, target.GetPosition() - source.GetPosition() + VPoint{9, 9}).Run();
    EXPECT_EQ(source.states, (std::vector<int32_t>{0, 1}));
    EXPECT_EQ(target.states, (std::vector<int32_t>{0, 1}));
    // The same pixel was read before the drag, so an outline left behind there would show.
    EXPECT_EQ(window.PixelAt(target, {20, 10}), plain);
}

}  // namespace
}  // namespace oldpack
