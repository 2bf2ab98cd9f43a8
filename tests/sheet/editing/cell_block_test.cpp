/*
 * Writes ranges of one sheet into a block of bytes, reads it into another sheet or the same one,
 * and checks the cells, styles and borders that arrive. BlockOf and PasteAt are the two halves of
 * that way, and SampleBlock makes a block of two cells whose source sheet is gone by the time it
 * is read, so the block has to carry all it needs. Other tests damage such a block or give it a
 * selection of the wrong shape, and expect an error and an unchanged target.
 */
#include "sheet/editing/cell_block.h"

#include "model/borders/edge_list.h"
#include "support/test_sheet.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes BlockOf(const TestSheet& sheet, const VCellRangeList& ranges) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    EXPECT_EQ(WriteCellBlock(*sheet, stream, ranges), kNoError);
    // The bytes are copied out while the lock holds, as both the lock and the handle end with this
    // function.
    const VHandleLock lock(handle.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

VError PasteAt(const TestSheet& sheet, std::wstring_view range, std::span<const uint8_t> block,
               tsContentFlags what = {}) {
    // The block lands on the selection, so that is made first. The edit ends when this returns,
    // and a single undo then takes back the whole paste.
    sheet.Select(range);
    VPtrStream stream(block);
    StEdit edit(*sheet, tsReport::kYes, tsFitRows::kNo);
    return ReadCellBlock(edit, stream, what, tsWhenBound::kEmpty);
}

/// B2 holds 4 in a style with a font, a format and a style sheet; C2 doubles it, under a border.
Bytes SampleBlock() {
    const TestSheet source;
    tsDocumentStyles& styles = source->Styles();
    // Takes the first place among the custom formats, so 0.00 has a later number here. The target
    // gets only the format in use, as its first one, and the style must follow that change.
    styles.custom_formats.GetOrAdd(L"unused");
    const uint16_t named = source->GetOrAddStyleSheet(L"Named");
    styles.style_sheets.SetStyle(named, {.font = {.size = 7}});
    source.Enter(L"B2", L"4");
    source.Enter(L"C2", L"=B2*2");
    source->ApplyStyle(Block(L"B2"), {.style_sheet = named,
                                      .font = {.id = styles.fonts.GetOrAdd(L"Tahoma")},
                                      .formats = {.numeric = styles.custom_formats.GetOrAdd(L"0.00")}});
    source->ApplyStyle(Block(L"C1:C9"), {.wrap = tsFlag::kOn});
    source->Edges().SetEdges(Axis::kRows, Block(L"C3"), {kBorderThinnest});
    return BlockOf(source, {Block(L"B2:C2")});
}

TEST(CellBlock, StoredForm) {
    const TestSheet sheet;
    sheet->Styles().fonts.DeleteAll();
    // The range is stored relative to its own corner: B2:C4 gives 0, 0, 1 and 2, as its last
    // column is one and its last row two away from the first.
    const Bytes stored = BlockOf(sheet, {Block(L"B2:C4")});
    std::vector<uint32_t> words(stored.size() / 4);
    std::memcpy(words.data(), stored.data(), stored.size());
    EXPECT_EQ(words, std::vector<uint32_t>({FourCC("TESS"),
                                            9,
                                            1,
                                            0,
                                            0,
                                            1,
                                            2,
                                            0x00020001,
                                            0,
                                            0x01000001,
                                            0,
                                            FourCC("SPOS"),
                                            88,
                                            FourCC("STYL"),
                                            0,
                                            FourCC("DATA"),
                                            0,
                                            FourCC("REDG"),
                                            0,
                                            FourCC("CEDG"),
                                            0,
                                            FourCC("SYSH"),
                                            96,
                                            0}));
}

TEST(CellBlock, CarriesCellsAndTheirLookIntoAnotherDocument) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"=E10+1");
    ASSERT_EQ(PasteAt(sheet, L"D10", SampleBlock()), kNoError);
    // All moves by two columns and eight rows: B2 becomes D10, =B2*2 becomes =D10*2, and the line
    // above C3 is found above E11. A1 is worked out again from the new E10, as 8 + 1.
    EXPECT_EQ(sheet->GetSelection(), VCellRangeList{Block(L"D10:E10")});
    EXPECT_EQ(sheet.Shown(L"D10"), L"4.00");
    EXPECT_EQ(sheet.Typed(L"E10"), L"=D10*2");
    EXPECT_EQ(sheet.Shown(L"A1"), L"9");

    const tsCellStyle style = sheet->GetCellStyle(At(L"D10"));
    EXPECT_EQ(style.formats.numeric, kFirstCustomFormat);
    EXPECT_EQ(style.font.size, 7);
    EXPECT_EQ(sheet->Styles().fonts.FindById(style.font.id)->ToWide(), L"Tahoma");
    EXPECT_EQ(sheet->GetCellStyle(At(L"E10")).wrap, tsFlag::kOn);
    EXPECT_TRUE(sheet->Edges().GetLineAt(Axis::kRows, At(L"E11")).IsSet());

    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->GetContentExtent(), At(L"A1"));
    EXPECT_TRUE(sheet->SaveCellStyles().empty());
}

TEST(CellBlock, ValuesAloneTurnFormulasIntoTheirResults) {
    const TestSheet sheet;
    PasteAt(sheet, L"A1", SampleBlock(), {true, false, false, false});
    EXPECT_EQ(sheet.Shown(L"A1"), L"4");
    EXPECT_EQ(sheet.Typed(L"B1"), L"8");
    EXPECT_EQ(sheet->GetContentExtent(), At(L"B1"));
}

TEST(CellBlock, TilesAMultipleOfItsSizeAndRefusesOtherShapes) {
    const TestSheet sheet;
    // The block is two cells wide and one high. Five columns are no multiple of two, while six by
    // three take nine copies, and the one that ends in F3 refers to E3.
    EXPECT_EQ(PasteAt(sheet, L"A1:E3", SampleBlock()), kErrorCellBlockShape);
    EXPECT_EQ(sheet->GetContentExtent(), std::nullopt);
    EXPECT_EQ(PasteAt(sheet, L"A1:F3", SampleBlock()), kNoError);
    EXPECT_EQ(sheet.Typed(L"F3"), L"=E3*2");
    EXPECT_EQ(sheet->GetUsedExtent(), At(L"F3"));
}

// The rest of one that is cut off at the sheet's edge may fit, but then half of it would be missing.
TEST(CellBlock, IsNotCutOffToFitASelection) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"1");
    sheet.Enter(L"D2", L"2");
    // Together the ranges span four columns and two rows. Pasted at C4 they reach F5, one column
    // beyond the five of the sheet. The selection of three columns is refused, while a single cell
    // lets the sheet grow.
    const Bytes block = BlockOf(sheet, {Block(L"A1"), Block(L"D2")});
    sheet->SetColumnCount(5);
    EXPECT_EQ(PasteAt(sheet, L"C4:E5", block), kErrorCellBlockShape);
    EXPECT_EQ(sheet->GetContentExtent(), At(L"D2"));
    EXPECT_EQ(PasteAt(sheet, L"C4", block), kNoError);
    EXPECT_EQ(sheet.Shown(L"F5"), L"2");
}

TEST(CellBlock, WithoutASelectionLandsOnTheFirstCellAndLeavesHiddenCellsOut) {
    const TestSheet sheet;
    sheet.Enter(L"C3", L"shown");
    sheet.Enter(L"C4", L"hidden");
    sheet->ShowLine(Axis::kRows, 4, false);
    const Bytes block = BlockOf(sheet, {Block(L"C3:C4")});
    sheet->DeselectAll(kNoCell, RedrawMode::kNone);
    // PasteAt would make a selection, so the block is read without it here.
    VPtrStream stream(block);
    StEdit edit(*sheet, tsReport::kNo, tsFitRows::kNo);
    ReadCellBlock(edit, stream, {}, tsWhenBound::kEmpty);
    EXPECT_EQ(sheet.Shown(L"A1"), L"shown");
    EXPECT_EQ(sheet.Shown(L"A2"), L"");
}

TEST(CellBlock, ADamagedOneLeavesTheTargetAlone) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"kept");
    Bytes block = SampleBlock();
    for (size_t size = 4; size < block.size(); ++size) {
        EXPECT_EQ(PasteAt(sheet, L"A1", std::span(block).first(size)), kErrorNotACellBlock)
            << size << " bytes";
    }
    // Whether the cell beside its range may be changed, nobody would have asked.
    constexpr size_t kRightEnd = 20;
    // The sixth word holds the right end of the range. With 0 there the block claims one column,
    // while its data would still fill B1 as well.
    ASSERT_EQ(std::exchange(block[kRightEnd], 0), 1);
    EXPECT_EQ(PasteAt(sheet, L"A1", block), kErrorNotACellBlock);
    block[kRightEnd] = 1;
    block[4] = 10;
    EXPECT_EQ(PasteAt(sheet, L"A1", block), kErrorNewerCellBlock);
    // The version is still 10, yet the error is no longer the one for newer blocks: the tag is
    // judged before the version.
    std::reverse(block.begin(), block.begin() + 4);
    EXPECT_EQ(PasteAt(sheet, L"A1", block), kErrorNotACellBlock);
    EXPECT_EQ(sheet.Shown(L"A1"), L"kept");
}

TEST(CellBlock, TheValueOfAFormulaThatDidNotCompileIsItsText) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"=1+*");
    PasteAt(sheet, L"B2", BlockOf(sheet, {Block(L"A1")}), {.other_contents = false});
    EXPECT_EQ(sheet.Shown(L"B2"), L"=1+*");
}

}  // namespace
