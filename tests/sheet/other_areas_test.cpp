/*
 * Checks formulas that read cells of another open area, which they name by its object, as in
 * Prices.A1. The tests enter cells in two or more areas, change one and read the text that another
 * shows, so a change has to travel across areas and through names, totals and saved documents.
 * Others edit lines, or close an area from a host method while a formula is reading it. Methods
 * and variables belong to one shared host, so what a test defines there with Define it also
 * removes.
 */
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "area/sheet_area.h"
#include "devhost/services/methods.h"
#include "devhost/services/variables.h"
#include "devhost/window/area_window.h"
#include "devhost/window/form_area.h"
#include "documents/document_file.h"
#include "documents/native/native_document.h"
#include "host/scrap/clip_scrap.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/move_cells.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "values/streams/handle_stream.h"

namespace {

/// An area of a form, which formulas know by the name of its object.
class NamedArea {
public:
    // The name serves the window and the object alike. Two areas may share it, as the test with
    // two forms needs.
    explicit NamedArea(const std::wstring& name) : window_(TestHost(), name, {.object_name = name}) {}

    [[nodiscard]] uint32_t Reference() const { return window_.Reference(); }
    void Enter(std::wstring_view cell, std::wstring_view text) {
        Sheet().SetCellValue(At(cell), std::make_unique<VText>(text));
    }
    std::wstring Shown(std::wstring_view cell) { return Sheet().GetCellText(At(cell)).ToWide(); }
    // Looks the sheet up by the area's reference at each call and keeps no pointer to it.
    tsTessera& Sheet() { return *tsSharedState::FindSheet(Reference()); }

private:
    devhost::AreaWindow window_;
};

// Shown in place of a result when the area named in a formula is not open.
constexpr const wchar_t* kNoSuchArea = L"Error: no open area has that name";

TEST(FormulasAcrossAreas, ReadTheOtherSheetAndFollowItsChanges) {
    NamedArea prices(L"Prices"), totals(L"Totals"), report(L"Report");
    prices.Enter(L"A1", L"2");
    prices.Enter(L"A2", L"=A1*10");
    totals.Enter(L"A1", L"15");
    // With 2 and 20 in Prices this is 22 + 2 + 20 = 44, as 20 is the first number not below 15,
    // and B2 makes it 45. After the change to 3 it is 33 + 2 + 30, and B2 shows 66.
    totals.Enter(L"B1", L"=SUM(Prices.A1:A2)+COUNT(Prices.A1:A9)+LOOKUP(A1;Prices.A1:A2;Prices.A1:A2)");
    totals.Enter(L"B2", L"=B1+1");
    report.Enter(L"A1", L"=totals.B2");
    EXPECT_EQ(report.Shown(L"A1"), L"45");
    prices.Enter(L"A1", L"3");
    EXPECT_EQ(report.Shown(L"A1"), L"66");

    report.Enter(L"A2", L"=AREA");
    EXPECT_EQ(report.Shown(L"A2"), std::to_wstring(report.Reference()));
}

TEST(FormulasAcrossAreas, AreFollowedByThoseThatFindThemByNameOrText) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    prices.Enter(L"A1", L"2");
    totals.Enter(L"A1", L"=Prices.A1");
    totals.Sheet().AddCellName(At(L"A1"), VText(L"Price"));
    totals.Enter(L"A2", L"=Price*2");
    // Both functions get the cell as a text, so the formula does not name A1 as a reference. It
    // still has to follow when A1 changes because of Prices.
    totals.Enter(L"A3", L"=CELL(\"A1\")+SUM(RANGE(\"A1\";\"A1\"))");
    totals.Enter(L"A4", L"=A3*10");
    const auto shown = [&] {
        return totals.Shown(L"A2") + L' ' + totals.Shown(L"A3") + L' ' + totals.Shown(L"A4");
    };
    EXPECT_EQ(shown(), L"4 4 40");
    prices.Enter(L"A1", L"3");
    EXPECT_EQ(shown(), L"6 6 60");

    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    stream.OpenWriting();
    WriteDocument(totals.Sheet(), stream);
    stream.CloseWriting();
    // Changed between writing and reading, so the results saved for a price of 3 are out of date
    // when the document comes back.
    prices.Enter(L"A1", L"4");
    stream.OpenReading();
    ReadDocument(totals.Sheet(), stream);
    EXPECT_EQ(shown(), L"8 8 80");
}

// The other sheet is as it was, so its cells are the ones that were meant.
TEST(FormulasAcrossAreas, ReadTheSameCellsWhereverTheyGo) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    prices.Enter(L"A1", L"1");
    prices.Enter(L"A2", L"20");
    prices.Enter(L"B3", L"300");
    tsTessera& sheet = totals.Sheet();
    totals.Enter(L"C5", L"=Prices.A2+SUM(Prices.A$2:B3)");
    totals.Enter(L"A1", L"=C5");
    // Each change moves the formula from C5 to the cell named beside it, and is undone before the
    // next. The text has to stay the same, and A1 has to follow the formula: 20 + (20 + 300) =
    // 340.
    const std::pair<const wchar_t*, std::function<void()>> changes[] = {
        {L"C7",
         [&] {
             InsertLinesAsEdit(sheet, {Axis::kRows, 2, 2}, AdjustSelection::kNo);
         }},
        {L"B5",
         [&] {
             DeleteLinesAsEdit(sheet, {Axis::kColumns, 2, 1});
         }},
        {L"E9", [&] { MoveCells(sheet, Block(L"C5"), At(L"E9"), tsMoveKind::kBlock); }},
        {L"C6", [&] {
             MoveCells(sheet, {3, 2, 3, kEndOfSheet}, At(L"C3"), tsMoveKind::kInsertShiftDown);
         }}};
    const auto typed = [&](const wchar_t* cell) {
        // A cell without a text to edit gives an empty one here, so the comparison fails and the
        // test goes on.
        return sheet.GetContent(At(cell))->GetEditText(sheet, At(cell)).value_or(VText()).ToWide();
    };
    for (const auto& [cell, change] : changes) {
        change();
        EXPECT_EQ(typed(cell), L"=Prices.A2+SUM(Prices.A$2:B3)");
        EXPECT_EQ(totals.Shown(L"A1"), L"340") << cell;
        sheet.UndoMgr().Undo();
        EXPECT_EQ(typed(L"C5"), L"=Prices.A2+SUM(Prices.A$2:B3)");
        EXPECT_EQ(totals.Shown(L"A1"), L"340") << cell;
    }
}

// Undo puts the formula back whole, as it has lost cells of its own sheet with the lines.
TEST(FormulasAcrossAreas, ReadTheSameCellsAfterTheUndoOfDeletedLines) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    tsTessera& sheet = totals.Sheet();
    const std::wstring formula = L"=SUM(A1:B3)+Prices.B2";
    totals.Enter(L"C5", formula);
    for (const Axis axis : kBothAxes) {
        // Row 2 and column B both run through A1:B3, so the formula loses cells of its own sheet.
        // Prices.B2 has the same position but lies in the other sheet.
        DeleteLinesAsEdit(sheet, {axis, 2, 1});
        sheet.UndoMgr().Undo();
        EXPECT_EQ(sheet.GetContent(At(L"C5"))->GetEditText(sheet, At(L"C5"))->ToWide(), formula);
    }
}

// The other area's own formulas take them for names too.
TEST(FormulasAcrossAreas, ReadNamesThatWouldBeCellsOfALargerSheet) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    prices.Enter(L"A1", L"2");
    prices.Enter(L"B2", L"3");
    prices.Sheet().AddCellName(At(L"A1"), VText(L"Desk1"));
    totals.Enter(L"A1", L"=Prices.Desk1*10+Prices.B2");
    EXPECT_EQ(totals.Shown(L"A1"), L"23");

    // The name moves down with its cell to A2, while Prices.B2 in the formula stays B2, which is
    // now empty as the 3 went to B3. So the result is 5 * 10 + 0.
    InsertLinesAsEdit(prices.Sheet(), {Axis::kRows, 1, 1}, AdjustSelection::kNo);
    prices.Enter(L"A2", L"5");
    EXPECT_EQ(totals.Shown(L"A1"), L"50");
}

// As in a formula that reads no other area beside it.
TEST(FormulasAcrossAreas, ReadTheirOwnAreaFromWhereTheyAre) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    prices.Enter(L"A1", L"1");
    totals.Enter(L"C4", L"20");
    totals.Enter(L"C5", L"=Totals.C4+Prices.A1");
    // C4 moves to C5 and the formula to C6. Were Totals.C4 kept as it is, like a cell of another
    // area, it would be empty and the result 1.
    InsertLinesAsEdit(totals.Sheet(), {Axis::kRows, 1, 1}, AdjustSelection::kNo);
    EXPECT_EQ(totals.Shown(L"C6"), L"21");
}

// The cell itself has no result to keep, but its total has one.
TEST(FormulasAcrossAreas, ATotalIsRightWhenTheAreaThatWasClosedAtSavingIsOpen) {
    NamedArea totals(L"Totals");
    totals.Enter(L"A1", L"=Prices.A1*10");
    totals.Enter(L"A2", L"=SUM(A1:A1)");
    EXPECT_EQ(totals.Shown(L"A2"), L"0");
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    stream.OpenWriting();
    WriteDocument(totals.Sheet(), stream);
    stream.CloseWriting();

    // Opened only after the document was written, so the saved total of 0 comes from a time
    // without Prices and must not be kept.
    NamedArea prices(L"Prices");
    prices.Enter(L"A1", L"2");
    stream.OpenReading();
    ReadDocument(totals.Sheet(), stream);
    EXPECT_EQ(totals.Shown(L"A2"), L"20");
}

// A program prints the file while the other area is not there.
TEST(FormulasAcrossAreas, AreSavedWithTheResultsThatNobodyHasLookedAt) {
    const ScratchFolder folder;
    const std::wstring path = folder.Path(L"Report.TES");
    {
        NamedArea prices(L"Prices"), report(L"Report");
        prices.Enter(L"A1", L"2");
        report.Enter(L"A1", L"=Prices.A1");
        // Gives the formula a result of 2 first. The price then changes and nobody reads the
        // formula before the file is written, so writing has to bring it up to date.
        EXPECT_EQ(report.Shown(L"A1"), L"2");
        prices.Enter(L"A1", L"3");
        VFile file(path);
        WriteDocumentFile(report.Sheet(), file, document_kind::kDocument);
    }
    // Both areas closed with the block above, so the 3 can only come from the file.
    OffScreenArea printed;
    OpenDocumentFile(printed.Sheet(), std::make_unique<VFile>(path), document_kind::kDocument,
                     tsOpenAs::kDocument);
    EXPECT_EQ(printed.Sheet().GetCellText({1, 1}), L"3");
}

// Else the total in one record's form would be made of the prices in another record's.
TEST(FormulasAcrossAreas, ReadTheAreaOfTheirOwnForm) {
    NamedArea totals[] = {NamedArea(L"Totals"), NamedArea(L"Totals")};
    // Declared after the forms, so these areas are destroyed before the windows that they sit in.
    std::vector<std::unique_ptr<devhost::FormArea>> prices;
    for (NamedArea& form : totals) form.Enter(L"A1", L"=Prices.A1*10");
    for (NamedArea& form : totals) {
        prices.push_back(std::make_unique<devhost::FormArea>(TestHost(), form.Sheet().GetPort(),
                                                             HostRect{0, 0, 300, 400},
                                                             devhost::AreaSetup{.object_name = L"Prices"}));
        // Read while the prices are still empty, so each formula has already looked for its area
        // before the amounts differ.
        form.Shown(L"A1");
    }
    const auto enter = [&](size_t form, const wchar_t* price) {
        tsSharedState::FindSheet(prices[form]->Reference())
            ->SetCellValue(At(L"A1"), std::make_unique<VText>(std::wstring_view(price)));
    };
    enter(0, L"1");
    enter(1, L"2");
    EXPECT_EQ(totals[0].Shown(L"A1") + L"|" + totals[1].Shown(L"A1"), L"10|20");
    enter(0, L"3");
    EXPECT_EQ(totals[0].Shown(L"A1") + L"|" + totals[1].Shown(L"A1"), L"30|20");
}

// The host may not tell of a change at once. A paste fetches such data anew, wherever they are shown.
TEST(FormulasAcrossAreas, APasteReadsTheHostsDataInTheOtherArea) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    // A reference to the host's own value, so assigning to it changes the variable without a word
    // to the sheets.
    devhost::Value& rate = TestHost().Get<devhost::Variables>().At(L"Rate");
    rate = devhost::Value::Real(2);
    prices.Sheet().SetVariableCell(At(L"A1"), L"Rate");
    totals.Enter(L"A1", L"=Prices.A1");
    EXPECT_EQ(totals.Shown(L"A1"), L"2");
    rate = devhost::Value::Real(3);
    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"word"));
    // The word goes to B1, beside the formula, so A1 can only change because the paste has the
    // host's data read again.
    totals.Sheet().SetCurrentCell(At(L"B1"), ScrollIntoView::kNo, RedrawMode::kNone);
    PasteClipboard(totals.Sheet(), {});
    EXPECT_EQ(totals.Shown(L"A1"), L"3");
}

TEST(FormulasAcrossAreas, SurviveEitherAreaClosingAndOpening) {
    auto reader = std::make_unique<NamedArea>(L"Reader");
    reader->Enter(L"A1", L"=Source.A1");
    EXPECT_EQ(reader->Shown(L"A1"), kNoSuchArea);

    auto source = std::make_unique<NamedArea>(L"Source");
    for (const wchar_t* value : {L"1", L"2"}) {
        source->Enter(L"A1", value);
        EXPECT_EQ(reader->Shown(L"A1"), value);
    }
    reader.reset();
    // The area that read this cell is gone, and the change must not try to reach it.
    source->Enter(L"A1", L"3");

    auto& methods = TestHost().Get<devhost::Methods>();
    // Closes the source in the middle of the formula, after Source.A1 has been read. The result is
    // then the error, not the number already fetched.
    methods.Define(L"CloseSource", [&](const std::vector<devhost::Value>&) {
        source.reset();
        return devhost::Value::Real(1);
    });
    reader = std::make_unique<NamedArea>(L"Reader");
    reader->Enter(L"A1", L"=Source.A1+CloseSource");
    EXPECT_EQ(reader->Shown(L"A1"), kNoSuchArea);
    // The method refers to variables of this test, while the host lives on for the others.
    methods.Remove(L"CloseSource");
}

TEST(FormulasAcrossAreas, SurviveAnAreaThatClosesWhileTheyReadIt) {
    const SampleDatabase database;
    auto& methods = TestHost().Get<devhost::Methods>();
    for (const wchar_t* formula :
         {L"=SUM(Source.A1:A2)", L"=Source.A1", L"=LOOKUP(B1;Source.A1:A2;Source.A1:A2)", L"=Source.B1"}) {
        auto source = std::make_unique<NamedArea>(L"Source");
        // Run by the first reading of a linked cell or of B1, this closes the area that is being
        // read. Each of the four formulas gets there by another way.
        methods.Define(L"Fill", [&](const std::vector<devhost::Value>&) {
            source.reset();
            return devhost::Value();
        });
        source->Sheet().Links().AttachColumns(
            1, SampleDatabase::kProducts,
            MakeRecordColumns(
                SampleDatabase::kProducts, 1,
                std::array{tsRecordSource{{0, static_cast<int16_t>(HostKind::kReal)}, VText(L"Fill")}}));
        source->Sheet().LineOptions(Axis::kRows).auto_fit = false;
        source->Enter(L"B1", L"=Fill");
        NamedArea reader(L"Reader");
        reader.Enter(L"B1", L"1");
        reader.Enter(L"A1", formula);
        // Shows that the method did run. Otherwise the source would still be open and the test
        // would have tried nothing.
        EXPECT_FALSE(source) << formula;
        EXPECT_EQ(reader.Shown(L"A1"), kNoSuchArea) << formula;
    }
    methods.Remove(L"Fill");
}

TEST(FormulasAcrossAreas, FollowWhatTheirMethodsChangeInTheOtherSheet) {
    NamedArea source(L"Source"), reader(L"Reader");
    auto& methods = TestHost().Get<devhost::Methods>();
    // Changes the cell after the formula has read it. With 1 in A1 a single pass would give 101,
    // but 5 * 100 + 1 is expected, in the second round as well.
    methods.Define(L"Fill", [&](const std::vector<devhost::Value>&) {
        source.Enter(L"A1", L"5");
        return devhost::Value::Real(1);
    });
    reader.Enter(L"A1", L"=Source.A1*100+Fill");
    for (const wchar_t* value : {L"1", L"2"}) {
        source.Enter(L"A1", value);
        EXPECT_EQ(reader.Shown(L"A1"), L"501");
    }
    methods.Remove(L"Fill");
}

// To read another area can run a method there, which moves the cells that are being converted.
TEST(FormulasAcrossAreas, AreConvertedWhereAMethodOfTheOtherAreaMovesThem) {
    NamedArea prices(L"Prices"), totals(L"Totals");
    bool is_armed = false;
    const RecordingMethod method(L"Meddle", [&] {
        // Inserts the row just once, however often the method runs.
        if (std::exchange(is_armed, false))
            InsertLinesAsEdit(totals.Sheet(), {Axis::kRows, 1, 1}, AdjustSelection::kNo);
        return devhost::Value::Real(7);
    });
    prices.Enter(L"A1", L"=Meddle");
    totals.Enter(L"A1", L"5");
    totals.Enter(L"A2", L"=Prices.A1");
    is_armed = true;
    prices.Enter(L"A2", L"1");  // The method runs anew when it is next read.
    // The row inserted on the way moves the 5 to A2 and the formula to A3, so the converted value
    // has to go to the cell's new place.
    ConvertToValues(totals.Sheet());
    EXPECT_FALSE(is_armed);
    EXPECT_EQ(totals.Shown(L"A2") + L"|" + totals.Shown(L"A3"), L"5|7");
}

TEST(FormulasAcrossAreas, LoseTheirResultsWhenTheAreaThatTheyReadCloses) {
    NamedArea reader(L"Reader");
    reader.Enter(L"A1", L"=Source.A1");
    for (const bool in_use : {false, true}) {
        auto source = std::make_unique<NamedArea>(L"Source");
        source->Enter(L"A1", L"7");
        EXPECT_EQ(reader.Shown(L"A1"), L"7");
        {
            std::optional<StTurn> command;
            // In the second round the source is closed while a turn of its own is still open. The
            // turn ends with the block, before the reader is asked. The reader stays open over
            // both rounds, so it also has to find the second source after the error.
            if (in_use) {
                command.emplace(*tsPlugIn::Find(source->Reference()), tsActor::kProgram);
            }
            source.reset();
        }
        EXPECT_EQ(reader.Shown(L"A1"), kNoSuchArea) << in_use;
    }
}

}  // namespace
