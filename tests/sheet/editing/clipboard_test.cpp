#include "sheet/editing/clipboard.h"

#include "host/scrap/clip_scrap.h"
#include "sheet/editing/clear_cells.h"
#include "support/test_sheet.h"

namespace {

TEST(Clipboard, CopiesTheUsedAndShownCellsAsText) {
    const TestSheet sheet;
    PasteText(*sheet, L"a\tb\tc\r\n\t\t=1+1\r");
    sheet->ShowLine(Axis::kColumns, 2, false);
    sheet.Select(L"A1:Z99");
    CopySelection(*sheet);
    EXPECT_EQ(gClipScrap->GetText().value().ToWide(), L"a\tc\r\t2\r");

    sheet->Settings().cell_text = {L';', L',', L'"', true};
    sheet.Select(L"A1:B1");
    CopySelection(*sheet);
    EXPECT_EQ(gClipScrap->GetText().value().ToWide(), L"\"a\",\"b\";");
}

TEST(Clipboard, CutAndPastePreferTheCellBlock) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"=1+1");
    CutSelection(*sheet, {});
    sheet.Select(L"C3");
    PasteClipboard(*sheet, {});
    EXPECT_EQ(sheet.Typed(L"A1"), L"");
    EXPECT_EQ(sheet.Typed(L"C3"), L"=1+1");

    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"caf\u00E9"));
    PasteClipboard(*sheet, {});
    EXPECT_EQ(sheet.Shown(L"C3"), L"caf\u00E9");
}

TEST(Clipboard, RegistrationsOfAFlavourNest) {
    VClipScrap scrap;
    scrap.Clear();
    scrap.PutText(VText(L"x"));
    scrap.PutData(kCellBlockFlavor, std::vector<uint8_t>{1});
    scrap.RegisterFlavor(kCellBlockFlavor);
    scrap.RegisterFlavor(kCellBlockFlavor);
    scrap.UnregisterFlavor(kCellBlockFlavor);
    EXPECT_EQ(scrap.UpdateAvailableFlavors(), 2);
    EXPECT_EQ(scrap.GetAvailableFlavor(2), kCellBlockFlavor);
    scrap.UnregisterFlavor(kCellBlockFlavor);
    EXPECT_EQ(scrap.GetAvailableFlavor(2), 0u);
}

TEST(PastedText, FindsRoomForAllItsLinesAndRespectsStyles) {
    const TestSheet sheet;
    sheet->SetColumnCount(2);
    sheet->SetRowCount(2);
    sheet->ApplyStyle(Block(L"B1"), {.formats = {.forced_text = tsFlag::kOn}});
    PasteText(*sheet, L"1\t=A1\tc\r\t=A1\r\r4");
    EXPECT_EQ(sheet.Shown(L"B1"), L"=A1");
    EXPECT_EQ(sheet.Shown(L"B2"), L"1");
    EXPECT_EQ(sheet.Shown(L"C1") + sheet.Shown(L"A4"), L"c4");
    EXPECT_EQ(sheet->GetGridEnd(), At(L"C4"));

    sheet->ApplyStyle(Block(L"B2"), {.locked = tsFlag::kOn});
    PasteText(*sheet, L"x\ty\rz\tw");
    EXPECT_EQ(sheet.Shown(L"A1"), L"1");
}

TEST(ClearCells, TakesOnlyWhatItIsAskedFor) {
    const TestSheet sheet;
    PasteText(*sheet, L"1\t=A1+1");
    sheet->ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    sheet.Select(L"A1:B1");
    EXPECT_FALSE(ClearCells(*sheet, {}));
    EXPECT_FALSE(ClearCells(*sheet, {false, false, true, false})) << "It would take the lock off.";

    sheet->ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff});
    EXPECT_TRUE(ClearCells(*sheet, {false, false, true, false}));
    EXPECT_EQ(sheet.Shown(L"B1"), L"2");
    EXPECT_TRUE(ClearCells(*sheet, {true, false, false, false}));
    EXPECT_EQ(sheet.Shown(L"A1"), L"");
    EXPECT_EQ(sheet.Shown(L"B1"), L"1");
}

TEST(ClearCells, RefitsARowOfWrappedTextUntilThatIsUndone) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"text");
    sheet->ApplyStyle(Block(L"A1"), {.wrap = tsFlag::kOn});
    sheet->ResizeLine(Axis::kRows, 1, 90);
    sheet.Select(L"A1");
    ClearCells(*sheet, {.styles = false});
    EXPECT_LT(sheet->GetRowHeight(1, Zoom::kUnzoomed), 90);
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->GetRowHeight(1, Zoom::kUnzoomed), 90);
}

}  // namespace
