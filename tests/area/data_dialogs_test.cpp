// The dialogs for sorting, names, preferences, links and pictures, through their area commands.

#include <cstring>

#include "core/scope_exit.h"
#include "devhost/database/sample_photos.h"
#include "devhost/formats/display_format.h"
#include "devhost/forms/form_window.h"
#include "devhost/services/variables.h"
#include "dialogs/search/search_dialog.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "host/engine/engine_object.h"
#include "host/plugin_strings.h"
#include "host/scrap/clip_scrap.h"
#include "model/allowed_names.h"
#include "model/cells/cell_names.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/edit_commands.h"
#include "sheet/editing/paste_text.h"
#include "sheet/events/language_errors.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "support/area_dialog_test.h"
#include "support/sample_database.h"
#include "views/grid/a1_notation.h"

namespace {

using namespace area_command;
using devhost::Form;
using devhost::Value;
using Texts = std::vector<std::wstring>;

// Keeps copies of the name and the texts, as the returned step runs later, when the form is open.
auto Lists(std::wstring object, Texts texts) {
    return [=](Form& form) { EXPECT_EQ(form.At(object).ElementTexts(), texts); };
}

/// As a first base, it outlasts the sheet that links to it.
struct WithDatabase {
    SampleDatabase database_;
};

class DataDialogs : protected WithDatabase, public AreaDialogTest {
protected:
    // Drops what setting up has shown, so that the tests count their own alerts.
    DataDialogs() { alerts_.TakeShown(); }
    // The variables belong to the shared test host and would otherwise reach the next test.
    ~DataDialogs() override { variables_.Clear(); }

    // Pastes the text from the given cell on: a tab goes to the next column and \r to the next
    // row. "1\t2\r3\t4" at A1 fills A1:B2.
    void Enter(std::wstring_view cell, std::wstring_view text) {
        Select(cell);
        PasteText(sheet_, text);
    }
    void Undo() { sheet_.Notify(nullptr, command_id::kUndo); }
    /// Row by row, with a space between cells.
    std::wstring Shown(std::wstring_view name) {
        // An empty cell still adds its space, and the last space is cut off. So A1:C1 with an
        // empty A1 and then 1 and 2 gives " 1 2", and two empty cells give a single space.
        const tsRange range = Block(name);
        std::wstring text;
        for (int32_t row = range.top; row <= range.bottom; ++row) {
            for (int32_t column = range.left; column <= range.right; ++column)
                text += sheet_.GetCellText({column, row}).ToWide() + L" ";
        }
        return text.substr(0, text.size() - 1);
    }
    std::wstring CellNamed(std::wstring_view name) {
        // A name that does not exist gives an empty text.
        const auto cell = sheet_.CellNames().FindCellByName(name);
        return cell ? MakeCellName(*cell) : L"";
    }
    void AnswerQuestions(bool yes) {
        // The answer is copied into the callback and holds until it is set again. Until a test
        // calls this, questions are declined.
        alerts_.GetUser().confirm = [yes](const std::wstring&) { return yes; };
    }

    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
};

TEST_F(DataDialogs, CellsShiftTheChosenWayAndCancellingLeavesNoUndoStep) {
    Enter(L"A1", L"1\t2\r3\t4");
    // Without earlier steps, an undo step found below can come from the cancelled dialog alone.
    sheet_.UndoMgr().Clear();
    Expect(L"TSInsertCells").Screenshot().Escape();
    Run(L"A1", kInsertCells);
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());

    // r2 moves cells sideways and r1 up or down. Inserting at A1 pushes 1 and 2 to the right;
    // deleting A1 then brings up the 3 from A2, which gives 3 1 2.
    Expect(L"TSInsertCells").Click(L"r2").Click(L"bOK");
    Run(L"A1", kInsertCells);
    EXPECT_EQ(Shown(L"A1:C1"), L" 1 2");
    Expect(L"TSDeleteCells").Click(L"r2").Click(L"r1").Screenshot().Click(L"bOK");
    Run(L"A1", kDeleteCells);
    EXPECT_EQ(Shown(L"A1:C1"), L"3 1 2");
}

// Unlike a person, a program can select from the middle of a row on. What stands before that is not meant.
TEST_F(DataDialogs, CellsToTheSheetsEndThatAProgramHasSelectedAreNoWholeRow) {
    Enter(L"A1", L"note\t1\r\t2");
    {
        // The program's turn ends with this block, so the command below runs as a person's.
        const StTurn program(*area_, tsActor::kProgram);
        sheet_.SetSelection({2, 1, kEndOfSheet, 1}, SelectionChange::kReplace, At(L"B1"), RedrawMode::kNone);
    }
    Expect(L"TSDeleteCells").Click(L"r1").Click(L"bOK");
    Run(kDeleteCells);
    // The 2 comes up from B2 and the note stays. Taken for a whole row, the deletion would have
    // removed the note as well.
    EXPECT_EQ(Shown(L"A1:B1"), L"note 2");
}

TEST_F(DataDialogs, SortingTakesItsKeysAndRefusesOneOutside) {
    Enter(L"A1", L"2\t1\r1\t5\r2\t7");
    // Column Z and the text "2" are refused with an alert each. The accepted keys are A rising, C
    // without effect as it is empty, and B falling: the rows 2 1, 1 5, 2 7 become 1 5, 2 7, 2 1.
    Expect(L"TSSort")
        .Then(ShowsText(L"vColRow1", L"A"))
        .Type(L"vColRow2", L"Z")
        .Click(L"bOK")
        .Type(L"vColRow2", L"2")  // No column. Left out in silence, the rows would not be sorted as asked.
        .Click(L"bOK")
        .Type(L"vColRow2", L"c")  // In the range, but empty.
        .Type(L"vColRow4", L"b")
        .Click(L"chkReverse4")
        .Screenshot()
        .Click(L"bOK");
    Run(L"A1:C3", kSort);
    EXPECT_EQ(alerts_.TakeShown(), std::vector(2, MessageText(tsMessage::kSortKeyOutside)));
    EXPECT_EQ(Shown(L"A1:B3"), L"1 5 2 7 2 1");

    // r2 sorts columns, so the keys are row numbers. Row 1 holds 1 5, and falling order swaps the
    // two columns in all three rows.
    Expect(L"TSSort").Click(L"r2").Then(ShowsText(L"vColRow1", L"1")).Click(L"chkReverse1").Click(L"bOK");
    Run(L"A1:B3", kSort);
    EXPECT_EQ(Shown(L"A1:B3"), L"5 1 7 2 1 2");
}

TEST_F(DataDialogs, ANameIsCheckedFirstAndMovesInOneStep) {
    Enter(L"A1", L"1\t2");
    sheet_.AddCellName(At(L"A1"), L"NetPrice");
    Enter(L"C1", L"=NetPrice");

    // The list of names shows 0 for a name that is not there and 1 for the first. "netprice" and
    // "Net Price" both stand for NetPrice, so case and spaces do not count. As that name belongs
    // to A1, moving it to B1 takes a question, first declined and then accepted.
    Expect(L"TSCellName")
        .Then(IsDisabled(L"bOK"))
        .Type(L"vName", L"  ")
        .Click(L"bOK")
        .Type(L"vName", L"Net@")
        .Then(ShowsValue(L"arNames", 0))
        .Click(L"bOK")
        .Type(L"vName", L"netprice")
        .Then(ShowsValue(L"arNames", 1))
        .Screenshot()
        .Type(L"vName", L"Net Price")
        .Click(L"bOK")  // Declined.
        .Then([&](Form&) { AnswerQuestions(true); })
        .Click(L"bOK");
    Run(L"B1", kCellNames);
    EXPECT_EQ(alerts_.TakeShown().size(), 3u);
    EXPECT_EQ(Shown(L"C1"), L"2");
    // A single undo has to give the name back to A1; with two steps, the formula would find no
    // name in between.
    Undo();
    EXPECT_EQ(Shown(L"C1"), L"1");
    sheet_.Notify(nullptr, command_id::kRedo);
    EXPECT_EQ(CellNamed(L"NetPrice"), L"B1");

    sheet_.SetModified(false);
    // Deleting takes effect at once, so Escape does not bring the name back. The mark cleared
    // above shows that it counts as a change.
    Expect(L"TSCellName").Click(L"bDelete").Then(ShowsText(L"vName", L"")).Then(IsDisabled(L"bOK")).Escape();
    Run(L"B1", kCellNames);
    EXPECT_NE(Shown(L"C1"), L"2");
    EXPECT_TRUE(sheet_.IsModified());
}

// The formula =Apr1 would show what stands in column APR, mostly nothing, without a word.
TEST_F(DataDialogs, ANameThatFormulasTakeForACellIsGivenOnlyAfterAQuestion) {
    // A5 is refused outright, Apr1 brings a question and Net1 neither. Counted in letters, APR is
    // column 1110 and NET column 9614, too far out to be read as a cell here.
    Expect(L"TSCellName")
        .Type(L"vName", L"A5")
        .Click(L"bOK")
        .Type(L"vName", L"Apr1")
        .Click(L"bOK")  // Declined.
        .Type(L"vName", L"Net1")
        .Click(L"bOK");
    Run(L"B1", kCellNames);
    EXPECT_EQ(alerts_.TakeShown(),
              (Texts{MessageText(tsMessage::kNoCellName), MessageText(tsMessage::kNameReadsAsCell)}));
    EXPECT_EQ(CellNamed(L"Apr1"), L"");
    EXPECT_EQ(CellNamed(L"Net1"), L"B1");

    AnswerQuestions(true);
    Expect(L"TSCellName").Type(L"vName", L"Apr1").Click(L"bOK");
    Run(L"B2", kCellNames);
    EXPECT_EQ(CellNamed(L"Apr1"), L"B2");
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);
    // Confirming the name that the cell has, or changing just its case, asks nothing. The new
    // spelling is stored all the same.
    Expect(L"TSCellName").Click(L"bOK");  // As it is.
    Run(L"B2", kCellNames);
    Expect(L"TSCellName").Type(L"vName", L"APR1").Click(L"bOK");
    Run(L"B2", kCellNames);
    EXPECT_EQ(alerts_.TakeShown(), Texts());
    EXPECT_EQ(sheet_.CellNames().GetNamesOfCell(At(L"B2")).at(0).View(), L"APR1");
}

TEST_F(DataDialogs, ManyNamesAreListedDeletedAndGoneTo) {
    const char* channels = std::getenv("WINEDEBUG");
    if (channels && std::strstr(channels, "+heap"))
        GTEST_SKIP()
            << "Wine's heap checks make this take minutes; the test `many_names` runs it without them";

    Run(L"A1", kGoToName);
    EXPECT_EQ(alerts_.TakeShown(), Texts{MessageText(tsMessage::kNoCellNames)});

    // Adds 50000 names to the table directly, for B10001 to B60000. With five digits in each, the
    // order of the texts is also that of the rows.
    for (int32_t row = 10001; row <= 60000; ++row)
        sheet_.CellNames().Add({{2, row}, VText(L"Name" + std::to_wstring(row))});
    // Name50000 is entry 40000, as the names begin at 10001. Once it is deleted, Name50001 moves
    // up into its place, so entry 40000 leads to B50001, here and in the next dialog.
    Expect(L"TSCellName")
        .Type(L"vName", L"Name50000")
        .Click(L"bDelete")
        .Then(ShowsText(L"vName", L"Name50001"))
        .Then([](Form& form) { EXPECT_EQ(form.At(L"arCells").ElementAt(40000).text, L"B50001"); })
        .Escape();
    Run(L"A1", kCellNames);
    EXPECT_EQ(CellNamed(L"Name50000"), L"");

    Expect(L"TSGotoName")
        .Then(IsDisabled(L"bOK"))
        .Choose(L"arCells", 40000)
        .Screenshot()
        .DoubleClick(L"arCells");
    Run(L"A1", kGoToName);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B50001"));
}

// The host's Delete button deletes the current record, which has to be the one that a person sees framed.
TEST_F(DataDialogs, TheRecordOfARowComesAlongWithEveryCommandThatGoesThere) {
    // The links begin in row 1, so a row's number is also its record's: A2 shows record 2 and A4
    // record 4.
    constexpr int32_t kDesk = 2, kBulb = 4;
    sheet_.Links().AttachColumns(1, SampleDatabase::kProducts,
                                 MakeRecordColumns(SampleDatabase::kProducts, 1, {{{database_.kName, {}}}}));
    sheet_.AddCellName(At(L"A4"), L"Last");
    Select(L"A4");
    // Stores A4 for kRestoreSelection further down.
    Run(kSaveSelection);
    const auto record_after = [&](CommandID command) {
        // Moves away from the target's record first, so that a command which leaves the record
        // alone is found out.
        database_.Products().Goto(kDesk);
        Run(L"A2", command);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A4")) << command;
        return database_.Products().Position();
    };
    Expect(L"TSSearch").Type(L"vToFind", L"Bulb").Click(L"bReplace");
    EXPECT_EQ(record_after(kFind), kBulb);
    Expect(L"TSSearch").Click(L"bSelect").Escape();
    EXPECT_EQ(record_after(kFind), kBulb);
    // Repeats the criteria of the searches before it, so it has to come after them.
    EXPECT_EQ(record_after(kFindAgain), kBulb);
    EXPECT_EQ(record_after(kRestoreSelection), kBulb);
    Expect(L"TSGotoName").Choose(L"arCells", 1).Click(L"bOK");
    EXPECT_EQ(record_after(kGoToName), kBulb);
    // The criteria and the clipboard outlast the area, so both are cleared for what follows.
    tsSearchDialog::ClearCriteria();
    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"Oak\rElm"));
    // Both functions write into rows 4 and 5. Afterwards the current record must be that of A4
    // again and not the one written last.
    for (void (*change)(tsTessera&) : {DoPaste, EmptySelection}) {
        Select(L"A4:A5");
        change(sheet_);
        EXPECT_EQ(database_.Products().Position(), kBulb);
    }
}

TEST_F(DataDialogs, PreferencesAreHeldToTheirLimits) {
    PerAxis<tsGridLines>& lines = sheet_.Settings().grid_lines;
    lines[Axis::kRows].color = 0x123456;
    const int32_t rows = sheet_.GetRowCount();
    // F1 is in column 6, so the 4 columns typed below are raised to 6 to keep it.
    Enter(L"F1", L"1");
    // 20000000 rows are cut to 16777216, which is 2 to the power of 24. A count of 0 is not taken,
    // so the sheet keeps the rows it had.
    Expect(L"TSPrefs")
        .Click(L"bStandard")
        .Click(L"bRestore")
        .Type(L"vRowCount", L"20000000")
        .Click(L"chkHGrid")
        .Then(ShowsValue(L"vRowCount", 16777216))
        .Type(L"vColCount", L"4")
        .Screenshot()
        .Type(L"vRowCount", L"0")
        .Then(ShowsValue(L"vColCount", 6))
        .Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetGridEnd(), (tsCellPosition{6, rows}));
    EXPECT_EQ(sheet_.GetUndoText(), L"Undo Delete");
    EXPECT_EQ(sheet_.GetCellText(At(L"F1")).View(), L"1");
    EXPECT_FALSE(lines[Axis::kRows].shown);
    EXPECT_EQ(lines[Axis::kColumns].color, 0x123456u) << "one colour is for both";

    // The button for the standard values just fills the form. After Escape the 6 columns remain,
    // and with OK the same click takes effect.
    Expect(L"TSPrefs").Click(L"bStandard").Escape();
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetColumnCount(), 6);
    Expect(L"TSPrefs").Click(L"bStandard").Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetGridEnd(), (tsCellPosition{2048, 65535}));
    EXPECT_EQ(lines[Axis::kColumns].color, 0xB3B3B3u);
    constexpr int32_t kRed = 5, kOther = 9;
    // The last entry asks for a colour of one's own. None is given, so the red chosen before it
    // stays, with its value in the lowest byte.
    Expect(L"TSPrefs").Choose(L"arGridColor", kRed).Choose(L"arGridColor", kOther).Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(lines[Axis::kColumns].color, 0x0000FFu) << "no other was chosen";
    // The field for the rows was not touched, so OK must not write back the count with which the
    // dialog opened.
    Expect(L"TSPrefs").Then([&](devhost::Form&) { sheet_.SetRowCount(70000); }).Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetRowCount(), 70000) << "the host's program has added rows";

    Expect(L"TSAbout").Then(ShowsText(L"vVersion", L"Tessera, version 1.0")).Screenshot().Click(L"bOK");
    Run(L"A1", kAbout);
}

TEST_F(DataDialogs, UndoTakesBackBothCountsOfThePreferences) {
    // The name at C4 keeps four rows, so the 2 typed below becomes 4 though the cell is empty.
    sheet_.CellNames().Add({At(L"C4"), L"Total"});
    const tsCellPosition former = sheet_.GetGridEnd();
    const tsCellPosition chosen{former.column + 100, 4};
    Expect(L"TSPrefs")
        .Type(L"vRowCount", L"2")
        .Type(L"vColCount", std::to_wstring(chosen.column))
        .Then(ShowsValue(L"vRowCount", chosen.row))
        .Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetGridEnd(), chosen) << "formulas may read a named cell that is blank";
    // Rows and columns change together, so one step has to bring back both counts.
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(sheet_.GetGridEnd(), former);
    sheet_.UndoMgr().Redo();
    EXPECT_EQ(sheet_.GetGridEnd(), chosen);
}

TEST_F(DataDialogs, PreferencesLeaveAloneWhatTheProgramForbids) {
    PerAxis<tsGridLines>& lines = sheet_.Settings().grid_lines;
    for (const Axis axis : kBothAxes) lines[axis].shown = false;
    sheet_.Settings().pictures_shown = false;
    sheet_.SetAreaCommandAllowed(kShowGridLines, false);
    // The standard values would show the grid lines again. As that is forbidden they stay hidden,
    // while the pictures, which are not, come back.
    Expect(L"TSPrefs").Then(IsDisabled(L"chkVGrid")).Click(L"bStandard").Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_FALSE(lines[Axis::kRows].shown || lines[Axis::kColumns].shown);
    EXPECT_TRUE(sheet_.Settings().pictures_shown);
}

TEST_F(DataDialogs, ANumberIsReadAsTheUserWritesIt) {
    devhost::NumberMarks& marks = devhost::UserNumberMarks();
    // The marks belong to the whole host. The copy is made here, before the loop changes them, and
    // goes back however the test ends.
    const ScopeExit restore([&marks, own = marks] { marks = own; });
    // The decimal mark comes first, then the one between thousands. So "3.000,5" reads as 3000.5
    // with the second pair, and its fraction is dropped.
    const std::tuple<devhost::NumberMarks, std::wstring, int32_t> cases[] = {
        {{'.', ','}, L"2,000", 2000}, {{',', '.'}, L"3.000,5", 3000}, {{',', ' '}, L"4 000", 4000}};
    for (const auto& [user, typed, count] : cases) {
        marks = user;
        Expect(L"TSPrefs").Type(L"vRowCount", typed).Click(L"bOK");
        Run(L"A1", kPreferences);
        EXPECT_EQ(sheet_.GetRowCount(), count);
    }
}

// The rows would come back with a larger count, but their blank cells without their lock.
TEST_F(DataDialogs, PreferencesDropNoLockedCells) {
    // Five rows would cut off the locked rows 10 to 60, so the change is refused as a whole.
    sheet_.ApplyStyle(Block(L"D10:F60"), {.locked = tsFlag::kOn});
    const tsCellPosition end = sheet_.GetGridEnd();
    Expect(L"TSPrefs").Type(L"vRowCount", L"5").Click(L"bOK");
    Run(L"A1", kPreferences);
    EXPECT_EQ(sheet_.GetGridEnd(), end);
    EXPECT_EQ(alerts_.TakeShown(), std::vector<std::wstring>{L"Locked cells cannot be changed."});
}

TEST_F(DataDialogs, CellsAreBoundAndUnboundOnAcceptance) {
    variables_.Set(L"total", Value::Real(7));
    Enter(L"B1", L"=A1*2\t5");
    // "$local" and the cell A0 are refused with an alert each. `total` is bound to A1 and the
    // product's name to C1, but the second link is deleted before OK. So A1 shows 7, B1 twice
    // that, and C1 keeps its 5.
    Expect(L"TSLinkedCells")
        .Type(L"vVarName", L"$local")
        .Click(L"bAdd")
        .Then(IsDisabled(L"bAdd"))
        .Type(L"vVarName", L"total")
        .Click(L"bAdd")
        .Screenshot(L"TSLinkedCells-variable")
        .Click(L"t1")
        .DoubleClick(L"listFields")  // Without a field.
        .Choose(L"listFields", L"[Products]Name")
        .Click(L"r2")
        .Type(L"vCell", L"A0")
        .Click(L"bAdd")
        .Type(L"vCell", L"c1")
        .Click(L"bAdd")
        .Choose(L"arLinkCells", L"C1")
        .Screenshot()
        .Then(Lists(L"arLinkNames", {L"total", L"[Products]Name"}))
        .Click(L"bDelete")
        .Click(L"bOK");
    Run(L"A1", kLinkCells);
    EXPECT_EQ(alerts_.TakeShown(),
              (Texts{MessageText(tsMessage::kVariableNotAllowed), MessageText(tsMessage::kBadTargetCell)}));
    EXPECT_EQ(Shown(L"A1:C1"), L"7 14 5");

    // A1 is linked already, so binding it to the field takes a question. The new link replaces the
    // old one, which is why A1 is listed once.
    AnswerQuestions(true);
    Expect(L"TSLinkedCells")
        .Click(L"t1")
        .Choose(L"listFields", L"[Products]Stock")
        .DoubleClick(L"listFields")
        .Then(Lists(L"arLinkCells", {L"A1"}))
        .Click(L"bOK");
    Run(L"A1", kLinkCells);
    // Clearing counts only with OK: after Escape A1 still shows the stock of 12, and B1 twice
    // that.
    Expect(L"TSLinkedCells").Click(L"bClear").Escape();
    Run(L"A1", kLinkCells);
    EXPECT_EQ(Shown(L"A1:B1"), L"12 24");
    Expect(L"TSLinkedCells").Click(L"bClear").Click(L"bOK");
    Run(L"A1", kLinkCells);
    // A1 is empty now, and the formula in B1 reads that as 0.
    EXPECT_EQ(Shown(L"A1:B1"), L" 0");
}

// Otherwise the form would close, and drop what was typed.
TEST_F(DataDialogs, ATypedSourceIsBoundWithoutTheAddButton) {
    variables_.Set(L"total", Value::Real(7));
    variables_.Set(L"sizes", Value::RealArray({4, 8}));
    Enter(L"C1", L"5");
    // What cannot be bound keeps the dialog open.
    Expect(L"TSLinkedCells")
        .Type(L"vVarName", L"$local")
        .Click(L"bOK")
        .Type(L"vVarName", L"total")
        .Click(L"r2")
        .Type(L"vCell", L"A0")
        .Click(L"bOK")
        .Type(L"vCell", L"B1")
        .Click(L"bOK");
    // The first OK fails on the name and the second on the cell A0. The third binds B1, though
    // nobody clicked the Add button.
    Run(L"A1", kLinkCells);
    EXPECT_EQ(alerts_.TakeShown(),
              (Texts{MessageText(tsMessage::kVariableNotAllowed), MessageText(tsMessage::kBadTargetCell)}));
    // To look at a link, or at how the current cell would be bound, chooses nothing.
    Expect(L"TSLinkedCells").Choose(L"arLinkCells", L"B1").Click(L"r1").Click(L"bOK");
    Run(L"C1", kLinkCells);
    EXPECT_EQ(Shown(L"A1:C1"), L" 7 5");

    // Nor does what has been composed go with the dialog when the sheet does not take it.
    sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    // A1 is locked, so the first OK is refused and the dialog stays open. The lock is taken off
    // meanwhile, and the second OK needs no new typing.
    Expect(L"TSLinkedColumns")
        .Type(L"vVarName", L"sizes")
        .Click(L"bOK")
        .Then([&](Form&) { sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff}); })
        .Click(L"bOK");
    Run(L"A3", kLinkArrays);
    EXPECT_EQ(alerts_.TakeShown(), Texts{MessageText(tsMessage::kCellsAreLocked)});
    EXPECT_EQ(sheet_.Links().GetRange()->GetColumns().size(), 1u);
}

// The click may be no more than a look at the field, and nobody could take a link back. The Add button makes
// it.
TEST_F(DataDialogs, AClickedFieldIsNotBoundByItself) {
    Expect(L"TSLinkedCells").Click(L"t1").Choose(L"listFields", L"[Products]Price").Click(L"bOK");
    Run(L"A1", kLinkCells);
    EXPECT_EQ(Shown(L"A1:A1"), L"");

    // One column is added by its button, then another field is just clicked. The single column
    // found below is the added one.
    Expect(L"TSLinkedColumns").Click(L"bAdd").Choose(L"listFields", L"Stock").Click(L"bOK");
    Run(L"C1", kLinkRecords);
    EXPECT_EQ(sheet_.Links().GetRange()->GetColumns().size(), 1u);
}

TEST_F(DataDialogs, ColumnsAreLinkedToFieldsAndTheCellsBesideThemSurvive) {
    // Three additions without a choice in between give three different fields, as the list moves
    // on to the next field each time.
    Expect(L"TSLinkedColumns")
        .Click(L"bAdd")
        .Click(L"bAdd")
        .DoubleClick(L"listFields")
        .Screenshot()
        .Click(L"bOK");
    Run(L"A1", kLinkRecords);
    EXPECT_EQ(Shown(L"A2:C2"), L"Desk 180 3");

    // The records beside the cells would stay in their places.
    alerts_.TakeShown();
    // E4:E6 lies outside the linked columns, but sorting it would part the cells from the records
    // beside them. So all three commands refuse.
    for (const CommandID command : {kSort, kSortAscending, kSortDescending}) Run(L"E4:E6", command);
    EXPECT_EQ(alerts_.TakeShown(), Texts(3, MessageText(tsMessage::kRowsShowRecords)));

    Enter(L"E2", L"=B2+C2");
    Expect(L"TSLinkedColumns")
        .Choose(L"arLinkCols", 2)
        .Click(L"bDelete")
        .Then(Lists(L"arLinkCols", {L"A", L"B"}))
        .Click(L"bOK");
    Run(L"A1", kLinkRecords);
    // Without the price, the stock moves from C to B. The formula in E2 stays as it was and adds 3
    // and an empty cell.
    EXPECT_EQ(Shown(L"A2:E2"), L"Desk 3   3");

    // Further columns would cover the formula.
    Run(L"E2", kClearAll);
    Run(L"A1", kLinkArrays);  // Declined.
    AnswerQuestions(true);
    variables_.Set(L"sizes", Value::RealArray({4, 8}));
    // 28 columns end at AB, which limits the number of arrays that can be linked.
    sheet_.SetColumnCount(28);
    devhost::Visit& visit =
        Expect(L"TSLinkedColumns").Then(Lists(L"arLinkCols", {})).Type(L"vVarName", L"sizes");
    // The next name that is typed replaces the one that has been added, wherever the person has clicked.
    visit.Then([](devhost::Form& form) { form.Focus(form.At(L"bAdd")); }).Click(L"bAdd");
    visit.Then([](devhost::Form& form) { EXPECT_EQ(form.Focused()->name, L"vVarName"); });
    // With the click above there are 29 additions, but the sheet has room for 28, so the last one
    // is left out.
    for (int column = 2; column <= 29; ++column) visit.Click(L"bAdd");
    visit.Then(ShowsValue(L"arLinkCols", 28)).Screenshot(L"TSLinkedColumns-arrays").Click(L"bOK");
    Run(L"A1", kLinkArrays);
    EXPECT_EQ(sheet_.GetLinkedExtent(), Block(L"A1:AB2"));

    Expect(L"TSLinkedColumns").Click(L"bClear").Click(L"bOK");
    Run(L"A1", kLinkArrays);
    EXPECT_EQ(sheet_.Links().GetSource(), tsLinkedSource::kNothing);
}

TEST_F(DataDialogs, WhatStandsBesideTheLinkedColumnsOutlastsThem) {
    AnswerQuestions(true);
    variables_.Set(L"sizes", Value::RealArray({4}));
    Expect(L"TSLinkedColumns").Click(L"bAdd").Click(L"bAdd").Click(L"bOK");
    Run(L"A1", kLinkRecords);
    Enter(L"C3", L"7");
    // The five records fill rows 1 to 5, so this text stands right below them.
    Enter(L"C6", L"total");

    Expect(L"TSLinkedColumns").Type(L"vVarName", L"sizes").Click(L"bAdd").Click(L"bOK");
    Run(L"A1", kLinkArrays);
    // The array has one element, so the records' rows are no longer needed. Row 3 stays because of
    // the 7, rows 4 and 5 go, and the total moves from C6 to C4.
    EXPECT_EQ(Shown(L"C3:C4"), L"7 total") << "The last rows, in which nothing is stored, go.";
    Expect(L"TSLinkedColumns").Click(L"bClear").Click(L"bOK");
    Run(L"A1", kLinkArrays);
    EXPECT_EQ(Shown(L"A1:A2") + Shown(L"C3:C4"), L" 7 total");
}

TEST_F(DataDialogs, ARowStaysChosenThoughTheFormIsRefreshedDuringTheClick) {
    const auto click_second_row = [](Form& form) {
        const HWND list = form.Window()->ControlOf(form.At(L"listFields"));
        // One pixel more than a row's height is a point in the second row.
        const LPARAM where = MAKELPARAM(5, ::SendMessageW(list, LB_GETITEMHEIGHT, 0, 0) + 1);
        ::SendMessageW(list, WM_LBUTTONDOWN, MK_LBUTTON, where);
        form.Window()->Refresh();  // As when the list gets the focus.
        ::SendMessageW(list, WM_LBUTTONUP, 0, where);
    };
    Expect(L"TSLinkedColumns").Then(click_second_row).Then(ShowsValue(L"listFields", 2)).Escape();
    Run(L"A1", kLinkRecords);
}

// Else a price would go into the record of another table, or of none.
TEST_F(DataDialogs, WhoOnlyLooksAtAnotherTableStaysWithTheRecordsOfTheChosenFields) {
    // The columns were added while Products was shown. Turning to Suppliers afterwards must not
    // change the table of the link.
    Expect(L"TSLinkedColumns").Click(L"bAdd").Click(L"bAdd").Choose(L"popTables", L"Suppliers").Click(L"bOK");
    Run(L"A1", kLinkRecords);
    EXPECT_EQ(sheet_.Links().GetRange()->GetTable(), SampleDatabase::kProducts);
}

// Otherwise each total would read all records above it again.
TEST_F(DataDialogs, FittingRowsReadsEachRecordOnceForAllRunningTotals) {
    const tsRecordSource price{SampleDatabase::kPrice, {}};
    sheet_.Links().AttachColumns(1, SampleDatabase::kProducts,
                                 MakeRecordColumns(SampleDatabase::kProducts, 1, {&price, 1}));
    // Otherwise entering the formulas might fit the rows already, ahead of the command under test.
    sheet_.LineOptions(Axis::kRows).auto_fit = false;
    Enter(L"C1", L"=SUM(A$1:A1)\r=SUM(A$1:A2)\r=SUM(A$1:A3)\r=SUM(A$1:A4)");
    // Taken after the formulas are entered, so their first calculation does not count. The four
    // totals span 1, 2, 3 and 4 records, 10 if read one by one, but 4 reads have to do.
    const int64_t records = database_->fetched_records;
    Run(L"C1:C4", kFitRows);
    EXPECT_EQ(database_->fetched_records - records, 4);
}

// The host would run an index as an expression.
TEST_F(DataDialogs, TheUserOfARestrictedSheetLinksArraysButNoIndex) {
    variables_.Set(L"sizes", Value::RealArray({4, 8}));
    sheet_.AllowedNames().SetRestriction(true);
    devhost::Visit& visit = Expect(L"TSLinkedColumns");
    // The first name carries an index and is refused with the one alert; the same array without it
    // is accepted.
    for (const wchar_t* name : {L"sizes{Erase}", L"sizes"}) visit.Type(L"vVarName", name).Click(L"bAdd");
    visit.Then(Lists(L"arLinkNames", {L"sizes"})).Click(L"bOK");
    Run(L"A1", kLinkArrays);
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);
    EXPECT_EQ(Shown(L"A1:A2"), L"4 8");
}

TEST_F(DataDialogs, FieldsAreImportedWithTheLastOnesTable) {
    // Stands in for the person who picks a field, with the same answer each time.
    database_->user.choose_field = [](POINT, int16_t) { return SampleDatabase::kStock; };
    Expect(L"TSImportFields")
        .Then(IsDisabled(L"bPaste"))
        .Click(L"bCopy")
        .Click(L"bReset")
        .Then(IsDisabled(L"bOK"))
        .Choose(L"popTables", L"Suppliers")
        .Click(L"bNew")
        .Click(L"bNew")
        .Click(L"bNew")
        .Click(L"bNew")
        .Click(L"bDelete")
        .Click(L"bPaste")
        .Choose(L"arFields", 2)
        .Then(Lists(L"arFields", {L"[Suppliers]Number", L"[Products]Stock", L"[Products]Name"}))
        .Screenshot()
        .Click(L"bOK");
    Run(L"B2", kImportFields);
    // The last field belongs to Products, so its five records give the rows 2 to 6. Row 6 shows
    // the last of them and row 7 is empty.
    EXPECT_EQ(Shown(L"B6:D7"), L"2 0 Shelf   ");

    Expect(L"TSImportFields").Choose(L"popTables", L"Suppliers").Click(L"bNew").Click(L"bOK");
    Run(L"F2", kImportFields);
    EXPECT_EQ(Shown(L"F2:G4"), L" 1  2  ") << "no product belongs to a supplier";
}

// The host drops what is unsaved in a record that it leaves. What a person has typed must not go, and what a
// program has begun to fill in is no record yet.
TEST_F(DataDialogs, SortingForAnImportSavesOnlyWhatTheSheetHasEntered) {
    devhost::Table& products = database_.Products();
    // Swaps the first two records in place of the person's sorting. Doing the same again below
    // restores the order, so record 1 can be compared.
    database_->user.sort = [](devhost::Table& table) { table.Reorder({2, 1, 3, 4, 5}); };
    sheet_.SetFieldCell(At(L"A1"), SampleDatabase::kPrice);
    for (const bool is_entered : {false, true}) {
        products.Goto(1);
        // Set by program and not saved. If nobody types, the sorting drops it and the stock is 12
        // again; with the 99 entered, the record is saved whole, and the 7 with it.
        products.Set(SampleDatabase::kStock.field, Value::Long(7));
        if (is_entered) Enter(L"A1", L"99");
        Expect(L"TSImportFields").Click(L"bSort").Escape();
        Run(L"C9", kImportFields);
        products.Reorder({2, 1, 3, 4, 5});
        EXPECT_EQ(products.Selected(1)[1].AsReal(), is_entered ? 99 : 24.5);
        EXPECT_EQ(products.Selected(1)[2].AsReal(), is_entered ? 7 : 12);
    }
}

// Somebody has designed the host's forms anew. What cannot be read keeps its value, and the rest counts.
TEST_F(DataDialogs, AFormMayLackAnObject) {
    // Clears the object's name while the form is open, so the dialog no longer finds it, as in a
    // form designed without it.
    const auto without = [](const wchar_t* name) { return [=](Form& form) { form.At(name).name.clear(); }; };
    tsDocInfo& info = sheet_.Document().info;
    info.SetCompany(L"Tessera");
    // The company cannot be read from the form. Taking the missing object for an empty one would
    // erase it.
    Expect(L"TSDocInfo").Then(without(L"vCompany")).Type(L"vTitle", L"Offer").Click(L"bOK");
    Run(area_command::kDocumentInfo);
    EXPECT_EQ(info.GetTitle(), L"Offer");
    EXPECT_EQ(info.GetCompany(), L"Tessera");

    tsPrintSettings& printing = sheet_.Printing().Settings();
    printing.margins = {.left = 55, .top = 5};
    Expect(L"TSPrintSettings").Then(without(L"vLeftMargin")).Type(L"vTopMargin", L"7").Click(L"bOK");
    Run(area_command::kPrintSettings);
    EXPECT_EQ(printing.margins.left, 55);
    EXPECT_EQ(printing.margins.top, 7);

    Enter(L"C3", L"Bulb");
    Expect(L"TSSearch").Then(without(L"s2")).Type(L"vToFind", L"Bulb").Click(L"bReplace");
    Run(L"A1", area_command::kFind);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"C3"));
    EXPECT_TRUE(alerts_.TakeShown().empty());
}

TEST_F(DataDialogs, APictureTakesItsSourceFromAFieldOrAnExpression) {
    // The photo is the one field listed, as the others hold no pictures. OK without a choice adds
    // nothing.
    Expect(L"TSPastePictField").Then(Lists(L"liFields", {L"[Products]Photo"})).Click(L"bOK");
    Run(L"B2", kPastePictureField);
    EXPECT_TRUE(sheet_.Pictures().IsEmpty());
    Expect(L"TSPastePictField").Choose(L"liFields", 1).Screenshot().Click(L"bOK");
    Run(L"B2", kPastePictureField);
    ASSERT_EQ(sheet_.Pictures().GetCount(), 1);
    tsPicture& picture = *sheet_.Pictures().GetPicture(1);
    EXPECT_EQ(picture.Settings().anchor, At(L"B2"));

    // Stands in for the host's formula editor.
    alerts_.GetUser().edit_formula = [](const std::wstring&, int16_t) { return L"logo"; };
    variables_.Set(L"logo", devhost::SamplePhoto(L"Desk"));
    // The forms are announced in the order in which they open. Each click on butEdit opens the
    // source dialog inside this one, and the second time it shows what the first has accepted.
    Expect(L"TSPictures").Click(L"butEdit").Click(L"butEdit").Click(L"bOK");
    Expect(L"TSPastePictField")
        .Choose(L"vTab", 2)
        .Click(L"bEdit")
        .Screenshot(L"TSPastePictField-formula")
        .Click(L"bOK");
    Expect(L"TSPastePictField").Then(ShowsText(L"vExpression", L"logo")).Click(L"bOK");
    area_->EditPicture(picture);
    EXPECT_EQ(picture.GetSource()->GetText(), L"logo");

    // The picture goes while its dialog is open, and OK has to cope with that. The reference is
    // not used after this.
    Expect(L"TSPictures").Then([&](Form&) { sheet_.Pictures().DeletePicture(1); }).Click(L"bOK");
    area_->EditPicture(picture);

    // The current record has no photo, but others do.
    devhost::Table& products = database_.Products();
    // The last record has no photo. The picture is added all the same and gets its size once a
    // record with a photo is current.
    products.Goto(products.SelectionSize());
    Expect(L"TSPastePictField").Choose(L"liFields", 1).Click(L"bOK");
    Run(L"B2", kPastePictureField);
    ASSERT_EQ(sheet_.Pictures().GetCount(), 1);
    products.Goto(1);
    sheet_.Pictures().RefreshFromSources();
    EXPECT_NE(sheet_.Pictures().GetPicture(1)->GetNaturalSize(), VExtent());
}

TEST_F(DataDialogs, ASourceThatGivesNoPictureOrIsNotAllowedLeavesThePicturesAlone) {
    variables_.Set(L"logo", devhost::SamplePhoto(L"Desk"));
    variables_.Set(L"secret", Value::Long(1));
    // A refused source stays in the dialog, to be mended.
    const auto type_source = [&](const wchar_t* source) {
        // Announces one refused attempt: after OK the dialog is still open with the text in it,
        // and Escape leaves it.
        Expect(L"TSPastePictField")
            .Choose(L"vTab", 2)
            .Type(L"vExpression", source)
            .Click(L"bOK")
            .Then(ShowsText(L"vExpression", source))
            .Escape();
    };
    Expect(L"TSPastePictField").Choose(L"vTab", 2).Type(L"vExpression", L"logo").Click(L"bOK");
    Run(L"B2", kPastePictureField);
    tsPicture& picture = *sheet_.Pictures().GetPicture(1);
    const VExtent size = picture.GetNaturalSize();

    for (const bool restricted : {false, true}) {
        sheet_.AllowedNames().SetRestriction(restricted);
        // Unrestricted, the source is a number and no picture. Restricted, it is an assignment,
        // which must be refused before it runs: the variable still holds 1 at the end.
        const wchar_t* source = restricted ? L"secret:=99" : L"secret";
        type_source(source);
        Run(L"B2", kPastePictureField);
        // Announced before the source dialog, which opens from inside it. Adding and editing fail
        // alike, hence two alerts in each round.
        Expect(L"TSPictures").Click(L"butEdit").Click(L"bOK");
        type_source(source);
        area_->EditPicture(picture);
        const std::wstring reason =
            MessageText(restricted ? tsMessage::kVariableNotAllowed : tsMessage::kNotAPictureField);
        EXPECT_EQ(alerts_.TakeShown(), std::vector(2, reason));
    }
    EXPECT_EQ(variables_.At(L"secret").AsLong(), 1);
    EXPECT_EQ(sheet_.Pictures().GetCount(), 1);
    EXPECT_EQ(picture.GetSource()->GetText(), L"logo");
    EXPECT_EQ(picture.GetNaturalSize(), size);
}

TEST_F(DataDialogs, APictureIsPlacedAndSized) {
    VPictureRecorder recorder(nullptr, {0, 0, 40, 20}, true);
    recorder.PaintRect({0, 0, 40, 20});
    tsPictureList& pictures = sheet_.Pictures();
    tsPicture& picture =
        *pictures.GetPicture(pictures.AddPictureFromData(At(L"A1"), recorder.GetPictureData()));
    ASSERT_EQ(picture.GetNaturalSize(), (VExtent{40, 20}));
    picture.SetSelected(true);
    // A width of 0 is refused. Of the natural 40 by 20, a width of 80 reads as 200 %, and keeping
    // the proportions sets the height to 200 as well. The 50 typed last counts for both, which
    // gives 20 by 10.
    Expect(L"TSPictures")
        .Then(IsDisabled(L"butEdit"))
        .Type(L"vWidth", L"0")
        .Click(L"bOK")  // Which would leave nothing to see or to click.
        .Type(L"vLeft", L"100")
        .Type(L"vWidth", L"80")
        .Click(L"cbRelative")
        .Then(ShowsText(L"vWidth", L"200 %"))
        .Click(L"cbProportionnal")
        .Then(ShowsValue(L"vHeight", 200))
        .Screenshot()
        .Type(L"vHeight", L"50")
        .Choose(L"droMode", 2)
        .Click(L"cbLocked")
        .Click(L"bOK");
    area_->EditPicture(picture);
    EXPECT_EQ(picture.GetRect(sheet_, Zoom::kUnzoomed), (VRect{100, 0, 20, 10}));
    EXPECT_EQ(picture.Settings().display_mode, 2);
    EXPECT_FALSE(picture.IsSelected());

    // Whatever the person leaves alone stays as the host's program has made it meanwhile.
    Expect(L"TSPictures")
        .Click(L"cbLocked")
        .Type(L"vWidth", L"30")
        .Then([&](Form&) {
            picture.Settings().SetFromRect(sheet_, {50, 60, 20, 40}, Zoom::kUnzoomed);
        })
        .Click(L"bOK");
    area_->EditPicture(picture);
    // The width of 30 is the person's; the place and the height of 40 are the program's. Writing
    // the whole form back would undo the program's change.
    EXPECT_EQ(picture.GetRect(sheet_, Zoom::kUnzoomed), (VRect{50, 60, 30, 40}));
    picture.Settings().locked = true;

    // The picture's lock goes with those of the cells.
    sheet_.SetAreaCommandAllowed(kUnlockCells, false);
    // With unlocking forbidden, the box for the lock is disabled too. The typed width is refused
    // with an alert, as the picture is still locked.
    Expect(L"TSPictures").Then(IsDisabled(L"cbLocked")).Type(L"vWidth", L"90").Click(L"bOK");
    area_->EditPicture(picture);
    EXPECT_TRUE(picture.Settings().locked);
    EXPECT_EQ(alerts_.TakeShown(), std::vector{MessageText(tsMessage::kPictureIsLocked)});
}

}  // namespace
