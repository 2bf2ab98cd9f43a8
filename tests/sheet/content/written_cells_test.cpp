#include "sheet/content/written_cells.h"

#include "model/cells/cell_value.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/events/host_hooks.h"
#include "support/test_area.h"

namespace {

// Nobody who writes into cells has to know who goes by them.
TEST(WrittenCells, AreFollowedByFormulasMethodsAndRows) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    const auto store = [](StWrittenCells& written, std::wstring_view cell, std::wstring_view text) {
        StoreInSheet(written, At(cell),
                     written.GetSheet().MakeCellFromValue(At(cell), std::make_unique<VText>(text)));
    };
    sheet.SetCellValue(At(L"E9"), std::make_unique<VText>(L"=SUM(A1:C5)"));
    EXPECT_EQ(sheet.GetCellNumber(At(L"E9")), 0);
    // The method hears of the cells when all are there, and reads no old total.
    std::vector<double> totals;
    RecordingMethod changed(L"Changed", [&] {
        totals.push_back(sheet.GetCellNumber(At(L"E9")).value_or(-1));
        return devhost::Value();
    });
    sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), changed.Name());
    const int32_t height = sheet.GetRowHeight(3, Zoom::kUnzoomed);
    {
        StEdit edit(sheet);
        ASSERT_TRUE(edit.Begin(tsObstacle::kNone));
        // Down, across, and apart from the others.
        for (const wchar_t* cell : {L"A1", L"A2", L"B2", L"C4", L"A1"}) store(edit, cell, L"1");
        store(edit, L"B3", L"one\rtwo\rthree");
        EXPECT_TRUE(totals.empty());
    }
    EXPECT_EQ(totals, std::vector<double>(5, 4));
    EXPECT_GT(sheet.GetRowHeight(3, Zoom::kUnzoomed), height);

    sheet.UndoMgr().Undo();
    EXPECT_EQ(sheet.GetCellNumber(At(L"E9")), 0);
}

}  // namespace
