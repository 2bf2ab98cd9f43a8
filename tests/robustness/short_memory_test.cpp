// An edit that runs out of memory costs neither the host nor what somebody has typed.

#include <gtest/gtest.h>

#include <new>

#include "area/sheet_area.h"
#include "files/fs/file.h"
#include "files/fs/file_replacement.h"
#include "robustness/watchdog.h"
#include "sheet/editing/clear_cells.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_sheet.h"
#include "values/streams/stream.h"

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

// What a method does in answer to an edit joins its step, which must not go for want of memory then.
TEST(ShortMemory, OfAnAnswerLeavesTheEditToUndo) {
    const std::wstring typed = L"a text that somebody has typed";
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; ++others) {
        const OffScreenArea area;
        tsTessera& sheet = area.Sheet();
        const auto enter = [&](const wchar_t* cell, const std::wstring& text) {
            sheet.SetCellValue(At(cell), std::make_unique<VText>(text));
        };
        {
            const StHostCall call;
            enter(L"A1", typed);
        }
        {
            const StHostCall call;
            enter(L"A1", L"new");
            const StHostCall answer;
            const tsPlugIn::Scope command(*area, tsPlugIn::Activity::kLanguageCommand);
            const StShortMemory shortage(others);
            try {
                const StUndoGroup step(sheet.UndoMgr());
                for (const wchar_t* cell : {L"B1", L"B2"}) enter(cell, L"an answer of some length");
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        for (int times = 0; times < 2 && sheet.GetCellText(At(L"A1")) == L"new"; ++times)
            sheet.UndoMgr().Undo();
        EXPECT_EQ(sheet.GetCellText(At(L"A1")).ToWide(), typed) << others;
    }
}

// Saving tidies up behind itself while there is still no memory.
TEST(ShortMemory, LeavesAWholeFile) {
    const ScratchFolder folder;
    const std::wstring path = folder.Write(L"Kept.txt", "old");
    const auto replace = [&] {
        VFile file(path);
        return ReplaceFileContents(file, [](VStream& stream) { return stream.PutCString("new"); });
    };
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; ++others) {
        VError error = kErrorNoMemory;
        {
            const StShortMemory shortage(others, StShortMemory::Shortage::kLasting);
            try {
                error = replace();
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        const std::string contents = folder.Read(L"Kept.txt");
        EXPECT_TRUE(contents == "new" || (contents == "old" && error != kNoError)) << others << contents;
        EXPECT_EQ(folder.Names(), std::vector<std::wstring>{L"Kept.txt"});
        folder.Write(L"Kept.txt", "old");
        if (HasFailure()) return;
    }
}

}  // namespace
