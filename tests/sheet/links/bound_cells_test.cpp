/*
 * Checks cells that are bound to a host variable or a database field: what is typed, pasted,
 * filled, cleared or undone in the sheet has to reach the host's value, and that value has to come
 * back as the cell's text. A test puts values into variables_ or a table, binds cells with
 * SetVariableCell or SetFieldCell, edits through sheet_ and compares both sides. A change that the
 * host makes on its own reaches the formulas over the cell after host_links_.Notify(). The host
 * behind TestHost() outlives a single test, so the fixture empties it once the sheet is gone.
 */
#include "devhost/services/alerts.h"
#include "model/allowed_names.h"
#include "model/host_refusals.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/move_cells.h"
#include "sheet/links/cell_stream.h"
#include "sheet/links/host_data_fixture.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "support/canvas.h"
#include "values/date.h"
#include "values/numbers.h"
#include "values/streams/handle_stream.h"
#include "views/grid/a1_notation.h"

namespace {

using BoundCells = HostDataTest;

TEST_F(BoundCells, AVariableIsShownWrittenInItsKindAndFollowedWhereverItsCellMoves) {
    // The prefix <> in the cell's name below selects this scope, so the variable has to be set in
    // the same one to be found.
    variables_.Set(L"total", Value::Long(4), devhost::Variables::Scope::kInterprocess);
    Value& total = variables_.At(L"total", devhost::Variables::Scope::kInterprocess);
    ASSERT_TRUE(sheet_->SetVariableCell(At(L"A1"), L"<>total"));
    sheet_.Enter(L"A2", L"=A1*2");
    EXPECT_EQ(Column(1, 2), L"4|8");

    sheet_.Enter(L"A1", L"7");
    // The entry is turned into the kind that the variable already has: 7 arrives as a long, not as
    // a real.
    EXPECT_EQ(total.Kind(), HostKind::kLong);
    EXPECT_EQ(Column(1, 2), L"7|14");
    // One step takes back the entry in the host as well as in the sheet.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(total.AsLong(), 4);

    // Two columns come in before column 1, so the bound cell moves from A1 to C1 and its formula
    // to C2, and both still show 4 and 8.
    sheet_->InsertLines(Axis::kColumns, 1, 2, AdjustSelection::kYes);
    EXPECT_EQ(Column(3, 2), L"4|8");
    // This changes the host's value behind the sheet's back. Only the report in the next line
    // makes the formula follow, from 8 to 20.
    total = Value::Long(10);
    host_links_.Notify();
    EXPECT_EQ(Column(3, 2), L"10|20");

    // The link that the host keeps for the cell has to go with the column, or it would report to a
    // cell that no longer exists.
    sheet_->DeleteLines(Axis::kColumns, 3, 1, AdjustSelection::kYes);
    EXPECT_EQ(host_links_.Count(), 0u);
    EXPECT_TRUE(sheet_->Links().GetBoundCells().empty());
    sheet_->UndoMgr().Undo();
    ASSERT_EQ(sheet_->Links().GetBoundCells().size(), 1u);
    EXPECT_EQ(sheet_->Links().GetBoundCells()[0]->GetPosition(), At(L"C1"));
    // The binding comes back, not a value remembered from before: the cell shows the 10 that the
    // variable holds now.
    EXPECT_EQ(Column(3, 2), L"10|20");
}

// An emptied time became -596523:14:08, and a date that was typed turned its variable into a text.
TEST_F(BoundCells, DatesAndTimesStayWhatTheyAreWhateverIsEntered) {
    variables_.Set(L"due", Value::Time(60));
    variables_.Set(L"day", Value::Date({5, 3, 2024}));
    AddItems(1);
    sheet_->SetVariableCell(At(L"A1"), L"due");
    sheet_->SetFieldCell(At(L"A2"), kReady);
    sheet_->SetVariableCell(At(L"A3"), L"day");
    // Enters one time both in a variable's cell and in a field's, and a date in the third cell.
    // The kinds are checked after each round, since a variable could take on the kind of the
    // entry.
    const auto enter = [&](std::wstring_view time, std::wstring_view date) {
        sheet_.Enter(L"A1", time);
        sheet_.Enter(L"A2", time);
        sheet_.Enter(L"A3", date);
        EXPECT_EQ(variables_.At(L"due").Kind(), HostKind::kTime);
        EXPECT_EQ(variables_.At(L"day").Kind(), HostKind::kDate);
        return Column(1, 3);
    };
    // The host's dates are given as day, month, year, whereas the sheet reads and shows the month
    // first: 3/6/2024 is the 6th of March.
    EXPECT_EQ(enter(L"9:30", L"3/6/2024"), L"09:30:00|09:30:00|3/6/2024");
    // An empty entry gives the zero of each kind, so the variables stay a time and a date.
    EXPECT_EQ(enter(L"", L""), L"00:00:00|00:00:00|0/0/0000");

    // A moment counted in seconds: the start of the 7th of March plus 43200, which is 12 hours.
    // The time cells take the part within the day, 12:00:00, and the date cell takes the day.
    const VLong8 noon(VDate({.day = 7, .month = 3, .year = 2024}).GetSeconds() + 43200);
    for (const std::wstring_view cell : {L"A1", L"A2", L"A3"}) sheet_->SetCellValue(At(cell), noon.Clone());
    EXPECT_EQ(Column(1, 3), L"12:00:00|12:00:00|3/7/2024");

    // Not an empty time or date in its place, which a program would take for success.
    for (const std::wstring_view cell : {L"A1", L"A2", L"A3"})
        EXPECT_FALSE(sheet_->SetCellValue(At(cell), std::make_unique<VText>(L"abc")));
    EXPECT_EQ(Column(1, 3), L"12:00:00|12:00:00|3/7/2024");
}

// 2.75 became 2 pieces, a number no date, and emptied a photo, without a word. The text 007 got an
// apostrophe. A variable that held a text became a number with the first one, and then took no text.
TEST_F(BoundCells, TheHostGetsWhatAPersonPastesOrTheyAreTold) {
    AddItems(1);
    variables_.Set(L"pieces", Value::Long(4));
    variables_.Set(L"day", Value::Date({5, 3, 2024}));
    sheet_->SetFieldCell(At(L"A1"), kName);
    sheet_->SetFieldCell(At(L"A2"), kPrice);
    sheet_->SetFieldCell(At(L"A3"), kReady);
    sheet_->SetVariableCell(At(L"A4"), L"pieces");
    sheet_->SetVariableCell(At(L"A5"), L"day");
    variables_.Set(L"note", Value::Text(L"old"));
    variables_.Set(L"due", Value::Time(0));
    variables_.Set(L"photo", Value::Picture(nullptr));
    sheet_->SetVariableCell(At(L"A6"), L"note");
    sheet_->SetVariableCell(At(L"A7"), L"due");
    sheet_->SetVariableCell(At(L"A8"), L"photo");
    // What is typed into C1, the bound cell that it is pasted into, and what that cell shows then.
    // The rows build on each other: a refused one expects what the row before it has left, so
    // 3/6/2024 leaves the 2.75 in A2. A number pasted into a time counts seconds, so 60 gives
    // 00:01:00, and 3000000000 is beyond the 2147483647 that a long can hold.
    const struct {
        const wchar_t* copied;
        std::wstring_view cell, shown;
        bool is_refused = false;
    } cases[] = {{L"'007", L"A1", L"007"},          {L"=!3/6/2024!+?1:00:00?", L"A1", L"03/06/2024 1:00:00"},
                 {L"2.75", L"A2", L"2.75"},         {L"3/6/2024", L"A2", L"2.75", true},
                 {L"9:30", L"A3", L"09:30:00"},     {L"60", L"A3", L"00:01:00"},
                 {L"2.75", L"A4", L"4", true},      {L"3000000000", L"A4", L"4", true},
                 {L"3/6/2024", L"A5", L"3/6/2024"}, {L"5", L"A5", L"3/6/2024", true},
                 {L"2.75", L"A6", L"2.75"},         {L"soon", L"A6", L"soon"},
                 {L"60", L"A7", L"00:01:00"},       {L"5", L"A8", L"", true}};
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    for (const auto& [copied, cell, shown, is_refused] : cases) {
        sheet_.Enter(L"C1", copied);
        sheet_.Select(L"C1");
        CopySelection(*sheet_);
        sheet_.Select(cell);
        // Drops alerts from earlier steps, so that the check after the paste sees those of the
        // paste alone.
        alerts.TakeShown();
        PasteClipboard(*sheet_, {});
        // An alert has to come with each refusal and with nothing else, so a silent loss fails
        // here as much as a needless warning.
        EXPECT_EQ(!alerts.TakeShown().empty(), is_refused) << copied;
        EXPECT_EQ(sheet_.Shown(cell), shown);
    }
}

// The cell looks empty, and one digit or the key Delete cost all that the variable held.
TEST_F(BoundCells, NobodyReplacesWhatTheyCannotSee) {
    constexpr uint8_t kBytes[] = {1, 2, 3};
    // Table 2, since the fixture has already added [Items] as table 1.
    constexpr HostField kFile{2, 1};
    database_.AddTable(L"Files", {{L"File", HostKind::kBlob}}).AddRecord({Value::Blob(kBytes)});
    // A field's cell reads the current record, so without this the cell would have no blob to
    // protect.
    database_.FindTable(2)->Goto(1);
    variables_.Set(L"rates", Value::RealArray({1.5, 2.5}));
    variables_.Set(L"file", Value::Blob(kBytes));
    variables_.Set(L"pointer", Value::Adopt(HostValue(HostKind::kPointer)));
    variables_.Set(L"pointers", Value::Array(HostKind::kPointerArray));
    variables_.Set(L"table", Value::Adopt(HostValue(HostKind::kArrayOfArrays)));
    constexpr std::array kNames = {L"rates", L"file", L"pointer", L"pointers", L"table"};
    // Takes the kinds of all five variables, to compare them before and after the entries.
    const auto kinds = [&] {
        std::vector<HostKind> held;
        for (const wchar_t* name : kNames) held.push_back(variables_.At(name).Kind());
        return held;
    };
    int32_t row = 0;
    // Rows 1 to 5 take the variables in the order of kNames, and the next line puts the field in
    // row 6.
    for (const wchar_t* name : kNames) sheet_->SetVariableCell({1, ++row}, name);
    sheet_->SetFieldCell({1, ++row}, kFile);
    // Six empty cells, joined by five bars.
    EXPECT_EQ(Column(1, row), L"|||||");
    const std::vector<HostKind> kinds_before = kinds();
    for (; row > 0; --row) {
        // A number, a text and nothing: each would give a variable another content by another way.
        for (const wchar_t* entry : {L"5", L"five", L""}) {
            // Made anew for each entry, so that Any() cannot answer for an earlier one.
            const StHostRefusals refusals;
            sheet_.Enter(MakeCellName({1, row}), entry);
            EXPECT_TRUE(refusals.Any()) << row << entry;
        }
    }
    EXPECT_EQ(kinds(), kinds_before);
    // A kind may stay while the content is lost, so the two elements and the three bytes are
    // checked too.
    EXPECT_EQ(variables_.At(L"rates").Size(), 2);
    EXPECT_EQ(database_.FindTable(2)->Records()[0].at(0).AsBytes().size(), 3u);
}

// Exports and language commands fail over what the host refuses.
TEST_F(BoundCells, AnEmptyBlobIsNoRefusal) {
    // The record is added without values, so its blob has no bytes.
    database_.AddTable(L"Files", {{L"File", HostKind::kBlob}}).AddRecord({});
    database_.FindTable(2)->Goto(1);
    sheet_->SetFieldCell(At(L"A1"), {2, 1});
    // The same field read through a formula, which takes another way to the host than the bound
    // cell in A1.
    sheet_.Enter(L"A2", L"=[Files]File");
    for (const wchar_t* cell : {L"A1", L"A2"}) {
        const StUnreadData unread;
        // The value does not matter here, only whether reading it is noted as data that could not
        // be read.
        static_cast<void>(sheet_->GetCellValueCopy(At(cell)));
        EXPECT_FALSE(unread.Any()) << cell;
    }
}

TEST_F(BoundCells, ClearingOneClearsItsVariableUntilThatIsUndone) {
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_.Select(L"A1");
    // Contents are cleared but not styles. That takes the binding away too, unlike the key Delete,
    // which leaves it.
    ClearCells(*sheet_, {.styles = false});
    // A long has no empty value, so clearing makes it 0.
    EXPECT_EQ(variables_.At(L"total").AsLong(), 0);
    EXPECT_TRUE(sheet_->Links().GetBoundCells().empty());
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(variables_.At(L"total").AsLong(), 4);
    EXPECT_EQ(sheet_.Shown(L"A1"), L"4");
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(variables_.At(L"total").AsLong(), 0);
    EXPECT_EQ(sheet_.Shown(L"A1"), L"");
    // The host makes 0 of the empty value, which is no change by somebody else.
    sheet_->UndoMgr().Redo();
    // The redo before this has no further step to repeat and must not cost the sheet the 4 that it
    // has kept for undo.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(variables_.At(L"total").AsLong(), 4);
}

// What was typed after Delete was the sheet's alone: the host never heard of it, and nobody saw that.
TEST_F(BoundCells, DeleteAndBlanksThatArePastedEmptyTheValueAndLeaveTheCellBound) {
    AddItems(1);
    variables_.Set(L"clerk", Value::Text(L"Ann"));
    sheet_->SetVariableCell(At(L"A1"), L"clerk");
    sheet_->SetFieldCell(At(L"A2"), kName);
    // Two ways to empty both cells: the command for the selection, and a paste of the blank cells
    // C1:C2. The same is expected of each.
    const std::function<void()> edits[] = {[&] { EmptySelection(*sheet_); },
                                           [&] {
                                               sheet_.Select(L"C1:C2");
                                               CopySelection(*sheet_);
                                               sheet_.Select(L"A1:A2");
                                               PasteClipboard(*sheet_, {});
                                           }};
    for (const auto& edit : edits) {
        sheet_.Select(L"A1:A2");
        edit();
        // The bar alone means that both cells, the variable's and the field's, show nothing.
        EXPECT_EQ(Column(1, 2), L"|");
        EXPECT_EQ(variables_.At(L"clerk").AsText(), L"");
        // Shows that the binding has survived: an entry made afterwards still reaches the
        // variable.
        sheet_.Enter(L"A1", L"Bob");
        EXPECT_EQ(variables_.At(L"clerk").AsText(), L"Bob");
        // The first step takes back Bob, the second the emptying, so the next edit starts from Ann
        // and item 1 again.
        for (int32_t step = 0; step < 2; ++step) sheet_->UndoMgr().Undo();
        EXPECT_EQ(Column(1, 2), L"Ann|item 1");
        EXPECT_EQ(variables_.At(L"clerk").AsText(), L"Ann");
    }
}

// Without a kind of its own, a variable takes on that of the next entry: a text became a number.
TEST_F(BoundCells, AClearedVariableKeepsItsKind) {
    // One value of each kind, including a text and a picture, for which "empty" is not a number.
    const Value values[] = {Value::Real(2.5),          Value::Long(4),  Value::Boolean(true),
                            Value::Date({5, 3, 2024}), Value::Time(60), Value::Text(L"old"),
                            Value::Picture(nullptr)};
    for (const Value& value : values) {
        variables_.Set(L"kept", value);
        // Has to be done in each round, because ClearCells has removed the binding of the round
        // before.
        sheet_->SetVariableCell(At(L"A1"), L"kept");
        sheet_.Select(L"A1");
        ClearCells(*sheet_, {.styles = false});
        EXPECT_EQ(variables_.At(L"kept").Kind(), value.Kind());
        EXPECT_EQ(variables_.At(L"kept").AsReal(), 0);
    }
}

// Otherwise the variable would be 0 once a number is undone, and then take no text.
TEST_F(BoundCells, UndoLeavesAnUndefinedVariableUndefined) {
    // A variable that exists but has no kind yet. The first value that is stored decides it, here
    // a real.
    variables_.Set(L"new", Value());
    sheet_->SetVariableCell(At(L"A1"), L"new");
    sheet_->SetCellValue(At(L"A1"), std::make_unique<VReal>(8.5));
    EXPECT_EQ(variables_.At(L"new").Kind(), HostKind::kReal);
    sheet_->UndoMgr().Undo();
    // Undo has to bring back the missing kind as well, not only an empty value.
    EXPECT_EQ(variables_.At(L"new").Kind(), HostKind::kUndefined);
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(variables_.At(L"new").AsReal(), 8.5);
}

TEST_F(BoundCells, CuttingOneMovesItsBindingAndLeavesItsValueAlone) {
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_.Select(L"A1");
    // Cutting must not act like clearing: that would write 0 to the variable, and the paste would
    // bring a binding to 0.
    CutSelection(*sheet_, {});
    EXPECT_EQ(sheet_.Shown(L"A1"), L"");
    sheet_.Select(L"C3");
    PasteClipboard(*sheet_, {});
    EXPECT_EQ(variables_.At(L"total").AsLong(), 4);
    sheet_.Enter(L"C3", L"5");
    EXPECT_EQ(variables_.At(L"total").AsLong(), 5);
    // Three steps, the entry, the paste and the cut, which bring both the 4 and the binding back
    // to A1.
    for (int32_t step = 0; step < 3; ++step) sheet_->UndoMgr().Undo();
    EXPECT_EQ(sheet_.Shown(L"A1"), L"4");
}

// Only a value is meant for the data behind a bound cell.
TEST_F(BoundCells, ABindingThatIsFilledPastedOrMovedThereReplacesTheirs) {
    variables_.Set(L"billing", Value::Text(L"Oak St"));
    variables_.Set(L"delivery", Value::Text(L"Elm St"));
    sheet_->SetVariableCell(At(L"A1"), L"billing");
    sheet_->SetVariableCell(At(L"A2"), L"delivery");
    // Each edit brings the binding of A1 to A2, which is bound to another variable. A fill and a
    // paste leave both cells on billing, while a move leaves A1 empty.
    const std::pair<std::function<void()>, const wchar_t*> edits[] = {
        {[&] {
             sheet_.Select(L"A1:A2");
             FillCurrentRange(*sheet_, Axis::kRows);
         },
         L"Oak St|Oak St"},
        {[&] {
             sheet_.Select(L"A1");
             ASSERT_TRUE(CopySelection(*sheet_));
             sheet_.Select(L"A2");
             PasteClipboard(*sheet_, {.other_contents = false});
         },
         L"Oak St|Oak St"},
        {[&] { MoveCells(*sheet_, Block(L"A1"), At(L"A2"), tsMoveKind::kBlock); }, L"|Oak St"},
    };
    for (const auto& [edit, shown] : edits) {
        edit();
        EXPECT_EQ(Column(1, 2), shown);
        // Had the edit stored a value instead of replacing the binding, the delivery address would
        // be Oak St now.
        EXPECT_EQ(variables_.At(L"delivery").AsText(), L"Elm St");
        // A single step restores both bindings, from which the next edit starts.
        sheet_->UndoMgr().Undo();
        EXPECT_EQ(Column(1, 2), L"Oak St|Elm St");
    }
}

TEST_F(BoundCells, ATextIsPassedOnAsItStands) {
    variables_.Set(L"code", Value::Text(L"old"));
    sheet_->SetVariableCell(At(L"A1"), L"code");
    // In a constant's cell an apostrophe, a leading zero or quotes could be taken as notation. For
    // a text variable they are part of the text, so 0815 does not become 815.
    for (const wchar_t* text : {L"'0815", L"0815", L"\"Oak\""}) {
        sheet_.Enter(L"A1", text);
        EXPECT_EQ(variables_.At(L"code").AsText(), text);
    }
}

TEST_F(BoundCells, OneIsDrawnLikeAConstantOrAsItsName) {
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_.Enter(L"B1", L"4");
    sheet_.Enter(L"C1", L"total");
    // Draws a cell on a canvas of its own and returns the pixels. The check for ink keeps two
    // blank canvases from passing as equal.
    const auto drawn = [&](std::wstring_view cell, bool show_names) {
        Canvas canvas(200, 20);
        const tsCellStyle style = sheet_->GetCellStyle(At(cell));
        sheet_->GetContent(At(cell))->Draw(
            {*sheet_, canvas, At(cell), style, {0, 0, 200, 20}, nullptr, true, show_names});
        EXPECT_FALSE(canvas.Ink().IsEmpty());
        return canvas.Rows();
    };
    // Compared as pixels, so that the alignment and the font have to agree too, not only the text
    // 4.
    EXPECT_EQ(drawn(L"A1", false), drawn(L"B1", false));
    // With names on show the cell looks like one in which the word total was typed.
    EXPECT_EQ(drawn(L"A1", true), drawn(L"C1", false));

    sheet_->AllowedNames().SetRestriction(true);
    // Under the restriction A1 shows another text than 4. The same text typed into C1 has to be
    // drawn alike.
    sheet_.Enter(L"C1", sheet_.Shown(L"A1"));
    EXPECT_EQ(drawn(L"A1", false), drawn(L"C1", false));
}

TEST_F(BoundCells, CellsGiveTheHostTheirValuesAndFormulasNone) {
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_.Enter(L"A2", L"2.5");
    sheet_.Enter(L"A3", L"=A2");
    const auto given = [&](std::wstring_view cell) {
        // Begins as undefined, so that it stays so if a cell gives nothing, as the formula in A3
        // does.
        Value value = Value::Adopt(HostValue(HostKind::kUndefined));
        sheet_->GetCellData(At(cell))->GetHostValue(*sheet_, value.Record());
        return value;
    };
    EXPECT_EQ(given(L"A1").AsLong(), 4);
    EXPECT_EQ(given(L"A2").AsReal(), 2.5);
    EXPECT_EQ(given(L"A3").Kind(), HostKind::kUndefined);
}

TEST_F(BoundCells, AVariableThatIsNotAllowedIsNeitherReadNorWritten) {
    variables_.Set(L"secret", Value::Real(42));
    sheet_->SetVariableCell(At(L"A1"), L"secret");
    sheet_->AllowedNames().SetRestriction(true);

    // The value, the number and the text for editing are three separate ways to the variable, and
    // each has to be closed.
    EXPECT_FALSE(sheet_->GetCellValueCopy(At(L"A1")));
    EXPECT_FALSE(sheet_->GetCellNumber(At(L"A1")));
    EXPECT_FALSE(sheet_->GetCellData(At(L"A1"))->GetEditText(*sheet_, At(L"A1")));
    // The content stands for itself by its name here, which gives nothing away about the value.
    EXPECT_EQ(TextOf(*sheet_->GetCellContentValue(At(L"A1"))), L"secret");
    sheet_.Enter(L"A2", L"=secret");
    // A formula that names the same variable sets the measure for what the bound cell may show.
    EXPECT_EQ(sheet_.Shown(L"A1"), sheet_.Shown(L"A2"));
    EXPECT_FALSE(sheet_->SetCellValue(At(L"A1"), std::make_unique<VReal>(1)));

    // Allowed with a capital S although the variable is written without: names are compared
    // regardless of case. The cell shows 42 at once, without being bound anew.
    sheet_->AllowedNames().variables = {{VText(L"Secret")}};
    EXPECT_EQ(sheet_.Shown(L"A1"), L"42");
}

TEST_F(BoundCells, OneWithoutAPictureLeavesNothingWhenItIsConverted) {
    variables_.Set(L"photo", Value::Picture(nullptr));
    sheet_->SetVariableCell(At(L"A1"), L"photo");
    ConvertToValues(*sheet_);
    // No cell at all is left, rather than one that holds an empty picture.
    EXPECT_FALSE(sheet_->GetCellData(At(L"A1")));
}

TEST_F(BoundCells, ConvertingAFormulaKeepsTheKindOfItsValue) {
    // A date plus a time gives a moment. As a constant it has to stay one and not become a plain
    // number of seconds.
    sheet_.Enter(L"A1", L"=!6/1/2020!+?10:00?");
    const std::wstring shown = sheet_.Shown(L"A1");
    ConvertToValues(*sheet_);
    EXPECT_TRUE(sheet_->GetCellData(At(L"A1"))->IsValue());
    EXPECT_EQ(sheet_.Shown(L"A1"), shown);
}

TEST_F(BoundCells, AFieldFollowsTheCurrentRecord) {
    AddItems(2);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_->SetFieldCell(At(L"A2"), kName);
    sheet_.Enter(L"A3", L"=A1+1");
    EXPECT_EQ(Column(1, 3), L"10|item 1|11");
    // Going to another record changes no cell of the sheet, so A1 and the formula over it, 20 + 1,
    // depend on the report.
    items_.Goto(2);
    host_links_.Notify();
    EXPECT_EQ(Column(1, 3), L"20|item 2|21");
    EXPECT_EQ(sheet_->GetCellNumber(At(L"A1")), 20);
    // A text such as item 2 has no number, which is not the same as 0.
    EXPECT_EQ(sheet_->GetCellNumber(At(L"A2")), std::nullopt);
    EXPECT_EQ(sheet_.Typed(L"A2"), L"item 2");

    sheet_.Enter(L"A1", L"5");
    // No value at all empties the field of the current record, and the cell stays bound.
    sheet_->SetCellValue(At(L"A2"), nullptr);
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 5);
    EXPECT_EQ(Column(1, 3), L"5||6");

    const tsCellData& cell = *sheet_->GetCellData(At(L"A1"));
    EXPECT_FALSE(cell.IsReadOnly());
    // Changed while the cell exists: whether it is read-only is asked of the table each time.
    items_.settings.access_mode = 0;
    EXPECT_TRUE(cell.IsReadOnly());
}

TEST_F(BoundCells, StoredFormsKeepTheBinding) {
    // Writes a cell and reads it back. ReadCellOfKind is given the first number of the stream as
    // the kind, so WriteToStream has to put the kind before everything else.
    const auto reread = [](const tsBoundCell& cell) {
        VHandleStream stream;
        stream.OpenWriting();
        cell.WriteToStream(stream);
        stream.CloseWriting();
        stream.OpenReading();
        return ReadCellOfKind(stream.GetUnsignedLong(), {1, 1}, stream);
    };
    const auto variable = reread(tsCellVariable(L"<>total"));
    // The cast to a reference throws if the cell comes back as another type, which fails the test.
    const tsVariableName& name = dynamic_cast<tsCellVariable&>(*variable).GetName();
    EXPECT_EQ(name.bare, L"total");
    // The prefix is kept as a scope beside the bare name, and both have to survive storing.
    EXPECT_EQ(name.scope, VariableScope::kInterprocess);
    EXPECT_EQ(dynamic_cast<tsCellField&>(*reread(tsCellField(kPrice))).GetLinkName(), L"[Items]Price");
}

TEST_F(BoundCells, ARefusedValueIsNotedAndNeverTakenForStoredOrEmpty) {
    AddItems(1);
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_->SetFieldCell(At(L"A2"), kName);
    // Enters 7 while one service of the host refuses, then lets the service work again, and tells
    // whether the refusal was noted.
    const auto enter_while_refused = [&](const wchar_t* cell, Service service) {
        const StHostRefusals refusals;
        TestHost().Services().Refuse(service, 100);
        sheet_.Enter(cell, L"7");
        TestHost().Services().Refuse(service, 0);
        return refusals.Any();
    };
    EXPECT_TRUE(enter_while_refused(L"A1", Service::kSetProcessVariable));
    EXPECT_TRUE(enter_while_refused(L"A2", Service::kSetFieldValue));
    // Here the host cannot make the text that would be stored, so the entry fails one step earlier
    // than in the line above.
    EXPECT_TRUE(enter_while_refused(L"A2", Service::kNewHostText));
    // Undo could not bring back what was there before.
    EXPECT_TRUE(enter_while_refused(L"A2", Service::kGetFieldValue));
    // None of the refused entries has reached the host, and none has left the cells looking empty.
    EXPECT_EQ(Column(1, 2), L"4|item 1");
}

}  // namespace
