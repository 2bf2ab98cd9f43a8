/*
 * Opens, edits, draws, saves and closes areas in many rounds, and expects that the process then
 * holds no more than before. Counts of GDI objects, kernel handles, windows, menus and heap blocks
 * are taken after some rounds of warming up and compared after thirty more. The counting functions
 * probe ranges of handle values or walk lists of the system, so they see what any code in the
 * process has left.
 */
#include "devhost/services/pictures.h"
#include "robustness/heap_blocks.h"
#include "robustness/scripted_area.h"
#include "support/canvas.h"
#include "support/test_host.h"

namespace {

// Wine does not count these for the asking.
int32_t CountKernelHandles() {
    constexpr uintptr_t kStep = 4;
    constexpr uintptr_t kHighest = 4096;
    int32_t count = 0;
    DWORD flags = 0;
    for (uintptr_t handle = kStep; handle <= kHighest; handle += kStep)
        count += ::GetHandleInformation(reinterpret_cast<HANDLE>(handle), &flags) != FALSE;
    return count;
}

int32_t CountWindowsAndMenus() {
    int32_t count = 0;
    // The raised count is also the answer, and as it is not zero, the enumeration goes on.
    const WNDENUMPROC add = [](HWND, LPARAM counter) -> BOOL {
        return ++*reinterpret_cast<int32_t*>(counter);
    };
    ::EnumThreadWindows(::GetCurrentThreadId(), add, reinterpret_cast<LPARAM>(&count));
    for (uintptr_t slot = 2; slot <= UINT16_MAX; slot += 2)
        count += ::IsMenu(reinterpret_cast<HMENU>(slot)) != FALSE;
    return count;
}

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
        SaveDocument $other "Kept open" 0 1 0
        DeleteOffscreenArea $other
    )");
    area.Draw();
    area.Run(R"(OpenDocument $s "Kept open.TES" 0)");
}

TEST(Areas, LeaveNothingBehind) {
    constexpr int kRounds = 30;
    // The first rounds fill the caches.
    for (int round = 0; round < 3; ++round) OpenUseAndCloseAreas();

    const HostLeakCheck handles_and_texts;
    const int32_t gdi_objects = CountGdiObjects();
    const int32_t kernel_handles = CountKernelHandles();
    const int32_t windows_and_menus = CountWindowsAndMenus();
    // Blocks are counted last before the rounds and first after them, so that what the other
    // counts allocate stays out of the difference.
    const int32_t blocks = CountHeapBlocks();
    for (int round = 0; round < kRounds; ++round) OpenUseAndCloseAreas();
    // One lost block per round would add 30, which fails. A few that are kept just once are let
    // through.
    EXPECT_LT(CountHeapBlocks() - blocks, kRounds) << "A block is lost in every round.";
    EXPECT_LE(CountGdiObjects(), gdi_objects);
    EXPECT_LE(CountKernelHandles(), kernel_handles);
    EXPECT_LE(CountWindowsAndMenus(), windows_and_menus);
    EXPECT_EQ(TestHost().Get<devhost::Pictures>().Count(), 0u);
}

}  // namespace
