/*
 * Checks that a progress indicator on a status bar appears only after its delay, then shows the
 * progress made earlier too, and is gone when its object is destroyed.
 */
#include "views/bars/status_bar_progress.h"

#include <gtest/gtest.h>

#include "graphics/painter/computing_painter.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/bars/status_bar.h"
#include "views/controls/progress_indicator.h"

namespace oldpack {
namespace {

TEST(StatusBarProgress, ShowsAllThatWasDoneOnceTheDelayHasPassed) {
    TestResources resources("resource 'XBAR' 1 side=top flags=shown {}");
    TestWindow window(400, 100);
    VComputingPainter painter;
    auto& bar = window.Area().MakeSubFrame<VStatusBar>(painter, resources, 1);
    const auto shown = [&] { return dynamic_cast<VProgressIndicator*>(bar.GetSubFrames().Last()); };
    {
        // With the full width as the total, one unit of progress is one unit of bar: 10 + 15 + 5 =
        // 30.
        VStatusBarProgressIndicator progress(&bar, nullptr, 0, 0, VProgressIndicator::kFullBarWidth, 20);
        progress.Progress(10);
        progress.Progress(15);
        EXPECT_EQ(shown(), nullptr);
        ::Sleep(400);
        progress.Progress(5);
        ASSERT_NE(shown(), nullptr);
        EXPECT_EQ(shown()->GetBarWidth(), 30);
    }
    EXPECT_EQ(shown(), nullptr);
}

}  // namespace
}  // namespace oldpack
