// An edit that runs out of memory costs neither the host nor what somebody has typed.

#include <gtest/gtest.h>

#include <new>

#include "robustness/watchdog.h"
#include "sheet/editing/clear_cells.h"
#include "support/test_sheet.h"

namespace {

// The end of an edit takes memory itself, perhaps while an exception is on its way already. A second one
// would end the host, with all documents that are open in it.
TEST(ShortMemory, LeavesTheEditOneUndoAway) {
    const std::wstring typed = L"a text that somebody has typed";
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; ++others) {
        const TestSheet sheet;
        sheet.Enter(L"A1", typed);
        sheet.Enter(L"B2", typed);
        sheet.Select(L"A1:B2");
        {
            const StShortMemory shortage(others);
            try {
                ClearCells(*sheet, {.values = true});
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        if (sheet.Typed(L"A1").empty() || sheet.Typed(L"B2").empty()) sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Typed(L"A1"), typed) << others;
        EXPECT_EQ(sheet.Typed(L"B2"), typed) << others;
    }
}

}  // namespace
