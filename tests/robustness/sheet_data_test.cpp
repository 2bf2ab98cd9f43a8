// Damaged data of the kinds that a sheet reads. The outcome is a result or a language error, and an area that
// still works.

#include "graphics/pictures/pict_data.h"
#include "graphics/print/print_session.h"
#include "host/language_error.h"
#include "model/styles/cell_style.h"
#include "robustness/scripted_area.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/printing/sheet_printing.h"
#include "support/printer_defaults.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"
#include "values/streams/block_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

using devhost::Value;

/// Reads, computes, moves and writes whatever the sheet now holds.
constexpr std::string_view kUseOfContent = R"(
    RunAreaCommand $s 120
    CellsToArray $s 0 1 2 $texts 3
    text = GetCellFormula $s 1 2
    text = GetCellFormula $s 2 2
    InsertRows $s 1 1
    DeleteColumns $s 1 1
    saved = DocumentToBlob $s
)";

Bytes MakeDocument(bool linked) {
    ScriptedArea area;
    area.Furnish();
    area.Run("SplitPaneRow $s 1 60 0 \n SplitPaneColumn $s 1 90 0");
    if (linked) {
        area.Run("list = [1 2] \n InsertArrayColumns $s 4 1 [\"list\"] \n FreezePanes $s 0");
        area.Run("SetAreaOption $s 36 150");
    } else {
        area.Sheet().Pictures().AddPictureFromData(At(L"B2"),
                                                   std::make_unique<VPictData>(*MakeSmallMetafile()));
        area.Sheet().Printing().SetPrintAreaFromSelection();
        TogglePageBreak(area.Sheet(), Axis::kRows, 2);
    }
    area.Run("saved = DocumentToBlob $s");
    return area.Variable(L"saved").AsBytes();
}

TEST(Damaged, Documents) {
    const Bytes documents[] = {MakeDocument(false), MakeDocument(true)};
    ScriptedArea area;
    RunCases(300, [&](Case& current) {
        area.Variable(L"list") = Value::RealArray({1, 2, 3});
        area.Variable(L"bytes") = Value::Blob(Mutate(current.OneOf(documents), current));
        if (area.Try("BlobToDocument $s $bytes") != 0 && !current.OneIn(8)) return;
        if (current.OneIn(2)) area.Draw();
        if (current.OneIn(2)) area.Try(kUseOfContent);
        if (current.OneIn(8)) area.ExpectWorking();
    });
}

TEST(Damaged, CellBlocks) {
    ScriptedArea area;
    area.Furnish();
    area.Run("block = SelectionToBlob $s");
    const Bytes block = area.Variable(L"block").AsBytes();
    RunCases(200, [&](Case& current) {
        area.Run(current.OneIn(4) ? "SelectRange $s 1 1 6 3 0" : "SelectCell $s 1 1 0");
        area.Variable(L"bytes") = Value::Blob(Mutate(block, current));
        if (area.Try("BlobToSelection $s $bytes 1 1 1 1") != 0) return;
        if (current.OneIn(2)) area.Draw();
        if (current.OneIn(2)) area.Try("RunAreaCommand $s 1 \n RunAreaCommand $s 2");
        if (current.OneIn(2)) area.Try(kUseOfContent);
        area.ExpectWorking();
    });
}

TEST(Damaged, FontSizeIsTakenAsNotSet) {
    const Bytes bytes = Written([](VStream& stream) {
        WriteCellStyle({.font = {.size = 32768}}, stream, tsStyleForm::kWithVersion);
    });
    VPtrStream stream(bytes);
    stream.OpenReading();
    EXPECT_EQ(ReadCellStyle(stream, tsStyleForm::kWithVersion).font.size, kFontSizeNotSet);
}

TEST(Damaged, PrintSettings) {
    PrinterDefaults printer_defaults;
    ScriptedArea area;
    area.Furnish();
    TogglePageBreakDisplay(area.Sheet());
    tsSheetPrinting& printing = area.Sheet().Printing();
    printing.SetPrintAreaFromSelection();
    printing.Settings().SetText(tsPageTextPosition::kTopLeft, VText(L"Page"));
    const Bytes settings = Written([&](VStream& stream) {
        printing.Settings().WriteToStream(stream);
        printing.GetPrintSession().SaveToStream(stream);
    });
    RunCases(100, [&](Case& current) {
        const Bytes bytes = Mutate(settings, current);
        VPtrStream stream(bytes);
        stream.OpenReading();
        try {
            printing.Settings().ReadFromStream(stream);
        } catch (const tsLanguageError&) {
            return;
        }
        printing.GetPrintSession().LoadFromStream(stream);
        area.Draw();
        area.Run("saved = DocumentToBlob $s");
    });
}

Bytes MakeOptionBlock() {
    const std::pair<OSType, std::vector<int32_t>> groups[] = {
        {FourCC("PRO1"), {0, 0, 0, 0, 1, 0, 1, 1, 1, 0, 1, 55, 1, 33, 1, 1, 0}},
        {FourCC("PRO2"), {0, 1, 2, 0, 1, 1, 2, 4}},
        {FourCC("PRO3"), {7, 3, 0}},
        {FourCC("PRO4"), {8, 16, 32}},
        {FourCC("PRO5"), {1, 0, ';', '\n', '"'}},
    };
    VArrayString signatures;
    signatures.AppendText(L"invoice");
    return Written([&](VStream& stream) {
        stream.PutLong(FourCC("TSDC"));
        stream.PutLong(0x10000);
        tsStreamWriter blocks(stream);
        blocks.OpenBlock(FourCC("TSAP"));
        for (const auto& [tag, numbers] : groups) {
            blocks.OpenBlock(tag);
            for (const int32_t number : numbers) stream.PutLong(number);
            if (tag == FourCC("PRO3")) signatures.SaveToStream(stream), signatures.SaveToStream(stream);
            blocks.CloseBlock();
        }
        blocks.CloseBlock();
    });
}

TEST(Damaged, OptionBlocks) {
    const Bytes block = MakeOptionBlock();
    RunCases(100, [&](Case& current) {
        ScriptedArea area({.stored_data = Mutate(block, current)});
        area.Draw();
        area.ExpectWorking();
    });
}

}  // namespace
