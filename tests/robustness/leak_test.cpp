#include "devhost/services/pictures.h"
#include "robustness/heap_blocks.h"
#include "robustness/scripted_area.h"
#include "support/canvas.h"
#include "support/test_host.h"

namespace {

void OpenUseAndCloseAreas() {
    ScriptedArea area;
    area.Furnish();
    area.Run(R"(
        list = [1 2]
        InsertArrayColumns $s 4 1 ["list"]
        SplitPaneRow $s 1 60 0
        saved = DocumentToBlob $s
        other = NewOffscreenArea
        BlobToDocument $other $saved
        SetCellFormula $other 6 6 "=Sheet.A2"
        result = GetCellReal $other 6 6
        DeleteOffscreenArea $other
    )");
    area.Draw();
}

TEST(Areas, LeaveNothingBehind) {
    constexpr int kRounds = 30;
    // The first rounds fill the caches.
    for (int round = 0; round < 3; ++round) OpenUseAndCloseAreas();

    const HostLeakCheck handles_and_texts;
    const int32_t gdi_objects = CountGdiObjects();
    const int32_t blocks = CountHeapBlocks();
    for (int round = 0; round < kRounds; ++round) OpenUseAndCloseAreas();
    EXPECT_LT(CountHeapBlocks() - blocks, kRounds) << "A block is lost in every round.";
    EXPECT_LE(CountGdiObjects(), gdi_objects);
    EXPECT_EQ(TestHost().Get<devhost::Pictures>().Count(), 0u);
}

}  // namespace
