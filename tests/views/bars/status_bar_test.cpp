/*
 * Loads a dock with a status bar and checks the packing of its items. It then runs a progress
 * display in place of the left items, and finally saves the hidden bar and loads it again.
 */
#include "views/bars/status_bar.h"

#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/controls/progress_indicator.h"

namespace oldpack {
namespace {

TEST(StatusBar, PacksTwoGroupsAndLendsTheLeftOneToProgress) {
    TestResources resources(R"(
        resource 'XDOK' 1 status_bar=1 {}
        resource 'XBAR' 1 side=top flags=shown { button 1; button 3; item 'XTAB' 0; button 2; button 1 }
        resource 'XBUT' 1 width=50 height=12
        resource 'XBUT' 2 width=30 height=20
        resource 'XBUT' 3 width=400 height=12
    )");
    TestWindow window(400, 200);
    VComputingPainter painter;
    window.Area().LoadFromResource(painter, resources, 1);
    auto& bar = static_cast<VStatusBar&>(*window.Area().GetStatusBar());
    const VWalkList<VFrame>& items = bar.GetSubFrames();
    EXPECT_EQ(bar.GetBounds(), VRect(0, 175, 400, 25));
    // Items are centred in the height of 25, rounded up: (25 - 12) / 2 gives 7.
    EXPECT_EQ(items.At(0)->GetPosition(), (VPoint{4, 7}));
    EXPECT_EQ(items.At(1)->GetPosition(), VPoint{}) << "it does not fit";
    // The tab makes no frame of its own. Behind it items are packed from the right edge inwards:
    // 400 - 4 - 30 = 366, then 366 - 4 - 50 = 312.
    EXPECT_EQ(items.At(2)->GetPosition(), (VPoint{366, 3}));
    EXPECT_EQ(items.At(3)->GetPosition(), (VPoint{312, 7}));

    window.Area().SetFlat(true);
    EXPECT_TRUE(static_cast<VControl*>(items.At(0))->IsFlat());

    bar.ShowProgress(nullptr, 0, 0, 4);
    // Steps add up, so two of four make half of the bar.
    bar.SetProgress(1);
    bar.SetProgress(1);
    EXPECT_FALSE(items.At(0)->IsVisible());
    EXPECT_EQ(static_cast<VProgressIndicator*>(items.Last())->GetBarWidth(),
              VProgressIndicator::kFullBarWidth / 2);
    bar.HideProgress();
    EXPECT_TRUE(items.At(0)->IsVisible());
    EXPECT_EQ(items.At(0)->GetLeft(), 4);

    bar.SetVisible(false);
    bar.SaveState(resources);
    window.Area().LoadFromResource(painter, resources, 1);
    // A hidden status bar must not take space from the dock after loading.
    EXPECT_EQ(window.Area().GetInsets().bottom, 0);
}

}  // namespace
}  // namespace oldpack
