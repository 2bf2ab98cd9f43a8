/*
 * Checks that the sheet keeps its cells, its history and itself in order when it calls methods of
 * the host that edit the sheet, undo, start a new document or close the form in the middle of its
 * work. A test gives a function a name through RecordingMethod, registers that name for an event
 * or a command, and then does what makes the sheet call it. TakeCalls hands over the calls so far
 * and empties the record, so consecutive checks count separately. Where a method acts like a
 * command of the program, it opens StHostCall or StTurn, whose effect lasts until the end of their
 * scope. The functions hold references to the locals of their test, which must outlive the last
 * call.
 */
#include <array>
#include <functional>
#include <random>

#include "area/sheet_area.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "host/engine/incoming_call.h"
#include "host/scrap/clip_scrap.h"
#include "model/cells/cell_value.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/queued_callback.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"
#include "values/numbers.h"
#include "views/input/click.h"

namespace {

using Calls = std::vector<RecordingMethod::Call>;
using devhost::Value;

// The hooks are indexed by the number of the event and hold a single name for each, so a further
// call replaces the former method, and an empty name takes it away.
void Register(tsTessera& sheet, tsHostEvent event, const VStringView& method) {
    sheet.HostHooks().events.Set(static_cast<int32_t>(event), method);
}

// Each further cell would scroll the window.
TEST(HostEvents, UndoOfALongPasteMakesOnlyItsEndsCurrent) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    RecordingMethod moved(L"Moved");
    std::wstring lines;
    for (int row = 1; row <= 100; ++row) lines += L"x\ty\r";
    PasteText(sheet, lines);
    // Registered after the paste, so that the count below holds just the calls of Undo and Redo.
    Register(sheet, tsHostEvent::kCurrentCellChanged, moved.Name());
    sheet.UndoMgr().Undo();
    EXPECT_EQ(sheet.GetUsedExtent(), tsCellPosition());
    EXPECT_EQ(sheet.GetCurrentCell(), At(L"A1"));
    sheet.UndoMgr().Redo();
    EXPECT_EQ(sheet.GetCurrentCell(), At(L"B100"));
    // Two ends for Undo and two for Redo. A call for each of the 200 cells would make 400.
    EXPECT_LE(moved.TakeCalls().size(), 4u);
}

// A method that fills in what belongs to a cell must not undo the fields that come after it.
TEST(HostEvents, APastedTextIsReportedCellByCellAsIfTyped) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    sheet.SetCellValue(At(L"D1"), std::make_unique<VText>(L"=A1*2"));
    EXPECT_EQ(sheet.GetCellNumber(At(L"D1")), 0);
    std::vector<double> read;
    RecordingMethod method(L"Fill", [&] {
        // D1 is A1*2, so what the method reads here tells whether the pasted A1 and the formula
        // are up to date when it is called.
        read.push_back(sheet.GetCellNumber(At(L"D1")).value_or(-1));
        if (read.size() == 1)
            sheet.SetCell(At(L"B1"), std::make_unique<tsCellValue>(std::make_unique<VReal>(9)));
        return Value();
    });
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    PasteText(sheet, L"1\t2\r3");
    // The first call, for A1, put 9 here before the paste had come to this field. The field is
    // written afterwards and wins.
    EXPECT_EQ(sheet.GetCellNumber(At(L"B1")), 2);
    // Three reports for the three fields A1, B1 and A2, each with D1 = 1 * 2. The 9 that the
    // method wrote itself brings no fourth one.
    EXPECT_EQ(read, (std::vector<double>{2, 2, 2}));
}

// One Undo takes back all of them, also those before the rows went.
TEST(HostEvents, AMethodThatDeletesRowsLosesNoFieldOfAPastedText) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    int calls = 0;
    RecordingMethod method(L"Shorten", [&] {
        const StTurn busy(*area, tsActor::kProgram);
        // Happens at the report of the first field, while the texts for rows 2 and 3 are still to
        // come. The paste has to add those rows again.
        if (++calls == 1) sheet.SetLineCount(Axis::kRows, 1);
        return Value();
    });
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    PasteText(sheet, L"1\r2\r3");
    EXPECT_EQ(sheet.GetRowCount(), 3);
    EXPECT_EQ(sheet.GetCellNumber(At(L"A3")), 3);
    sheet.UndoMgr().Undo();
    for (const wchar_t* cell : {L"A1", L"A2", L"A3"}) EXPECT_EQ(sheet.GetCellText(At(cell)), L"");
}

// Selected rows stay so without their first cells. With others before those, they are a block.
TEST(HostEvents, SelectedRowsStayWhatACommandMeansThoughTheirFirstColumnComesOrGoes) {
    const std::pair<CommandID, const wchar_t*> cases[] = {{area_command::kDeleteCells, L"B1|B4|||||"},
                                                          {area_command::kInsertCells, L"B1|||B2|B3|B4|"},
                                                          {area_command::kFillDown, L"B1|B2|B2|B4|||"}};
    // Rows 2 and 3 are selected as whole rows, and the method then removes or adds column A before
    // the result is read. For a fill, the outcome must be the same both ways: B2 goes down into B3
    // and B4 stays.
    for (const auto& [command, expected] : cases) {
        for (const bool inserts : {true, false}) {
            if (inserts && command != area_command::kFillDown) continue;
            SCOPED_TRACE(testing::Message() << command << (inserts ? " inserts" : " deletes"));
            const OffScreenArea area;
            tsTessera& sheet = area.Sheet();
            for (const wchar_t* cell : {L"A1", L"A2", L"A3", L"A4", L"B1", L"B2", L"B3", L"B4"})
                sheet.SetCellValue(At(cell), std::make_unique<VText>(cell));
            bool is_armed = true;
            RecordingMethod method(L"Change", [&] {
                const StHostCall call;
                const StTurn busy(*area, tsActor::kProgram);
                // Just the first call changes the columns. The change can move the selection and
                // bring the method here again, which would otherwise go on deleting or inserting.
                if (!std::exchange(is_armed, false)) return Value();
                inserts ? InsertLinesAsEdit(sheet, {Axis::kColumns, 1, 1}, AdjustSelection::kYes)
                        : DeleteLinesAsEdit(sheet, {Axis::kColumns, 1, 1});
                return Value();
            });
            Register(sheet, tsHostEvent::kSelectionChanged, method.Name());
            // This is the change that the method is registered for, so the command that follows
            // has to work with a selection that the method has already touched.
            sheet.SetSelection(tsRange::OfLines(Axis::kRows, 2, 3), SelectionChange::kReplace, At(L"A2"),
                               RedrawMode::kNone);
            area->ExecuteAreaCommand(nullptr, command, 0);
            std::wstring shown;
            // Reads the former column B, which is the first column after the deletion and the
            // third after the insertion. Six rows also show what was pushed down past row 4.
            for (int32_t row = 1; row <= 6; ++row)
                shown += sheet.GetCellText({inserts ? 3 : 1, row}).ToWide() + L'|';
            EXPECT_EQ(shown, expected);
        }
    }
}

/// Inserts a first row without a record when it is called first.
RecordingMethod MakeInsertingMethod(const OffScreenArea& area, int& calls) {
    // The function keeps references to area and calls, so both must outlive the method. The count
    // goes on after the first call, so that a test can tell whether the method was called at all.
    return RecordingMethod(L"Insert", [&] {
        const StHostCall call;
        const StTurn busy(*area, tsActor::kProgram);
        const StUndoSuspension unrecorded(area.Sheet().UndoMgr());
        if (++calls == 1) area.Sheet().InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo);
        return Value();
    });
}

/// Begins a new document.
RecordingMethod MakeRestartingMethod(tsTessera& sheet) {
    // Unlike the method above, this one acts at each call, and so also when a test pastes a second
    // time.
    return RecordingMethod(L"Restart", [&sheet] {
        StartNewDocument(sheet);
        return Value();
    });
}

// The host hears that the current cell goes before its row does.
TEST(HostEvents, NoOtherRowGoesThoughAMethodMovesTheRowsMeanwhile) {
    for (const bool is_undo : {false, true}) {
        SCOPED_TRACE(is_undo);
        const OffScreenArea area;
        tsTessera& sheet = area.Sheet();
        for (const wchar_t* cell : {L"A1", L"A2", L"A3"})
            sheet.SetCellValue(At(cell), std::make_unique<VText>(cell));
        // Leaves A1, an empty row 2, A2 and A3, so that Undo has a row to remove, just as the
        // deletion has in the other case.
        if (is_undo) InsertLinesAsEdit(sheet, {Axis::kRows, 2, 1}, AdjustSelection::kNo);
        sheet.SetSelection(Block(L"A2"), SelectionChange::kReplace, At(L"A2"), RedrawMode::kNone);
        int calls = 0;
        const RecordingMethod method = MakeInsertingMethod(area, calls);
        Register(sheet, tsHostEvent::kCurrentCellChanged, method.Name());
        // In both cases row 2 is to go, with the current cell in it. The method's new first row
        // makes it row 3, and whoever still removed row 2 would take the text A1 instead.
        is_undo ? sheet.UndoMgr().Undo() : DeleteLinesAsEdit(sheet, {Axis::kRows, 2, 1});
        EXPECT_GT(calls, 0);
        std::wstring shown;
        for (int32_t row = 1; row <= 5; ++row) shown += sheet.GetCellText({1, row}).ToWide() + L'|';
        // The first field is the row that the method has inserted. After Undo the three texts
        // follow it without the empty row, and after the deletion A2 is missing.
        EXPECT_EQ(shown, is_undo ? L"|A1|A2|A3||" : L"|A1|A3|||");
    }
}

// Nor does the history end there: what was typed before can be undone where it is now.
TEST(HostEvents, AMethodMayMoveCellsWhileAMoveIsUndone) {
    // Each case makes one move on top of three typed texts, and a current cell that the undoing of
    // that move has to change, since otherwise the method would not be called.
    const struct {
        const char* what;
        std::function<void(tsTessera&)> edit;
        const wchar_t* current;
    } cases[] = {
        {"an inserted row goes with the current cell",
         [](tsTessera& sheet) {
             InsertLinesAsEdit(sheet, {Axis::kRows, 2, 1}, AdjustSelection::kYes);
         },
         L"A2"},
        {"sorted cells are selected",
         [](tsTessera& sheet) {
             // The sort turns b, a, c into a, b, c. With the current cell far away in A9,
             // selecting the sorted cells again is a move that the host hears of.
             EXPECT_TRUE(SortLines(sheet, Axis::kRows, Block(L"A1:A3"), std::array{tsSortKey{1, true}}));
         },
         L"A9"},
    };
    for (const auto& [what, edit, current] : cases) {
        SCOPED_TRACE(what);
        const OffScreenArea area;
        tsTessera& sheet = area.Sheet();
        const auto show = [&] {
            std::wstring shown;
            for (int32_t row = 1; row <= 4; ++row) shown += sheet.GetCellText({1, row}).ToWide() + L'|';
            return shown;
        };
        for (const auto& [cell, text] : {std::pair{L"A1", L"b"}, {L"A2", L"a"}, {L"A3", L"c"}})
            sheet.SetCellValue(At(cell), std::make_unique<VText>(text));
        edit(sheet);
        sheet.SetSelection(Block(current), SelectionChange::kReplace, At(current), RedrawMode::kNone);
        int calls = 0;
        const RecordingMethod method = MakeInsertingMethod(area, calls);
        Register(sheet, tsHostEvent::kCurrentCellChanged, method.Name());
        sheet.UndoMgr().Undo();
        EXPECT_GT(calls, 0);
        // The texts are in their first order again, one row lower because of the row that the
        // method put in.
        EXPECT_EQ(show(), L"|b|a|c|");
        // The three typed texts were entered in rows 1 to 3 and are now in rows 2 to 4. Each step
        // has to find its cell there.
        for (int step = 0; step < 3; ++step) sheet.UndoMgr().Undo();
        EXPECT_EQ(show(), L"||||");
        for (int step = 0; step < 3; ++step) sheet.UndoMgr().Redo();
        EXPECT_EQ(show(), L"|b|a|c|");
        // Three of the four steps are redone by now. The fourth, the insertion or the sort itself,
        // must still be waiting although the method changed the rows without a record.
        EXPECT_TRUE(sheet.UndoMgr().CanRedo());
    }
}

// A sort within an Undo must not report success and sort nothing. What was typed before the method heard of
// the list goes by the former order, and must not be out of reach for that.
TEST(HostEvents, AMethodMaySortWhatUndoAndRedoLeave) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    const auto show = [&] {
        std::wstring shown;
        for (int32_t row = 1; row <= 3; ++row) shown += sheet.GetCellText({1, row}).ToWide();
        return shown;
    };
    // Four steps for three cells: A3 gets c first and then a. Undoing the last one gives d, b, c,
    // which the method sorts into b, c, d.
    for (const auto& [cell, text] : {std::pair{L"A1", L"d"}, {L"A2", L"b"}, {L"A3", L"c"}, {L"A3", L"a"}})
        sheet.SetCellValue(At(cell), std::make_unique<VText>(text));
    RecordingMethod method(L"Sort", [&] {
        const StHostCall call;
        const StTurn busy(*area, tsActor::kProgram);
        // Also called when the cells are in order already, and then too it must report success.
        EXPECT_TRUE(SortLines(sheet, Axis::kRows, Block(L"A1:A3"), std::array{tsSortKey{1, true}}));
        return Value();
    });
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    sheet.UndoMgr().Undo();
    EXPECT_EQ(show(), L"bcd");
    // Each Undo takes back a text by the order in which it was typed, and the method sorts the
    // rest. Without c the column is d, b, which becomes b, d.
    for (const wchar_t* former : {L"bd", L"d", L""}) {
        sheet.UndoMgr().Undo();
        EXPECT_EQ(show(), former);
    }
    // The last step replaces c by a in the typed order, so d, b, a remains and is sorted into a,
    // b, d.
    for (const wchar_t* later : {L"d", L"bd", L"bcd", L"abd"}) {
        sheet.UndoMgr().Redo();
        EXPECT_EQ(show(), later);
    }
}

// To leave a combo box by a key brings a further event, in which its method runs. Undo took back the choice
// alone, and left the total that goes with it.
TEST(HostEvents, AnAnswerWithinAFurtherEventIsAPartOfTheEdit) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    {
        // The scopes are nested as the events are: the key, the loss of focus within it, the
        // method, and the command that the method gives. All of them stay open until the end of
        // the block, so B1 is written while the key that brought A1 is still being handled.
        const StHostCall key;
        sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"choice"));
        const StHostCall loss_of_focus;
        const StHostMethod method(sheet.Turn(), tsReason::kEdit);
        const StHostCall command;
        const StTurn busy(*area, tsActor::kProgram);
        sheet.SetCellValue(At(L"B1"), std::make_unique<VText>(L"total"));
    }
    // A single step has to empty both cells, and a single Redo below has to fill both.
    sheet.UndoMgr().Undo();
    EXPECT_EQ(sheet.GetCellText(At(L"A1")).ToWide() + sheet.GetCellText(At(L"B1")).ToWide(), L"");
    sheet.UndoMgr().Redo();
    EXPECT_EQ(sheet.GetCellText(At(L"A1")).ToWide() + sheet.GetCellText(At(L"B1")).ToWide(), L"choicetotal");
}

// The cut of the grid is no new step, which would end what can be redone, and ends no history while Undo is
// off.
TEST(HostEvents, AMethodMayFitTheGridToWhatUndoAndRedoLeave) {
    for (const bool is_recorded : {true, false}) {
        SCOPED_TRACE(is_recorded);
        const OffScreenArea area;
        tsTessera& sheet = area.Sheet();
        sheet.SetRowCount(9);
        for (const wchar_t* cell : {L"A1", L"A2", L"A5"}) {
            // Each text gets a call of its own, which ends before the next one begins, so that the
            // three become three steps of the history.
            const StHostCall call;
            sheet.SetCellValue(At(cell), std::make_unique<VText>(cell));
        }
        RecordingMethod method(L"Fit", [&] {
            const StHostCall call;
            const StTurn busy(*area, tsActor::kProgram);
            // Optional, so that the suspension can begin under a condition and still last until
            // the method returns, past the cut of the grid.
            std::optional<StUndoSuspension> unrecorded;
            if (!is_recorded) unrecorded.emplace(sheet.UndoMgr());
            // The grid keeps at least one row, also when no cell is used any more, as after the
            // third Undo.
            sheet.SetLineCount(Axis::kRows, std::max(GetLastUsedLine(sheet, Axis::kRows), 1));
            return Value();
        });
        Register(sheet, tsHostEvent::kCellChanged, method.Name());
        const auto show = [&] {
            std::wstring shown = std::to_wstring(sheet.GetRowCount());
            // A5 lies outside a grid of two rows and is shown as empty there instead of being
            // read.
            for (const wchar_t* cell : {L"A1", L"A2", L"A5"})
                shown +=
                    L' ' + (At(cell).row > sheet.GetRowCount() ? L"" : sheet.GetCellText(At(cell)).ToWide());
            return shown;
        };
        // The index is the number of steps undone. The grid has nine rows until the first Undo
        // calls the method: A5 is empty then, A2 is the last used cell, and two rows remain. Redo
        // has to bring back five rows before it can write A5 again.
        const std::wstring states[] = {L"5 A1 A2 A5", L"2 A1 A2 ", L"1 A1  ", L"1   "};
        // The second round finds the whole history once more, which it could not if a cut in the
        // first had ended or lengthened it.
        for (int round = 0; round < 2; ++round) {
            for (int step = 1; step <= 3; ++step) {
                sheet.UndoMgr().Undo();
                EXPECT_EQ(show(), states[step]);
            }
            for (int step = 2; step >= 0; --step) {
                sheet.UndoMgr().Redo();
                EXPECT_EQ(show(), states[step]);
            }
        }
    }
}

// The choices of a pop-up come with the number of their group.
TEST(HostEvents, AMethodTakesThePlaceOfOneChoiceOfAGroup) {
    const OffScreenArea area;
    RecordingMethod method(L"Right");
    area.Sheet().HostHooks().commands.Set(area_command::kAlignRight, method.Name());
    // Both choices arrive under the number of the group, with their own number as the argument.
    // The method is registered for one of them and not for the group.
    for (const CommandID choice : {area_command::kAlignLeft, area_command::kAlignRight})
        area->Notify(nullptr, area_command::kAlignment, VNoticeArgument(choice));
    const Calls calls = method.TakeCalls();
    ASSERT_EQ(calls.size(), 1u);
    // The method gets the number of the choice, not that of the group.
    EXPECT_EQ(calls[0][1], area_command::kAlignRight);
    // The first choice had no method and took effect. The second was left to its method, which
    // does nothing, so the cell is still aligned left.
    EXPECT_EQ(area.Sheet().GetCellStyle(At(L"A1")).placement.horizontal, tsHorizontalAlignment::kLeft);
}

TEST(HostEvents, TheAreasMethodComesBeforeThePackagesAndOnlyTrueCounts) {
    const OffScreenArea area;
    const auto reference = static_cast<int32_t>(area->GetAreaReference());
    RecordingMethod own(L"Own", [] { return Value::Boolean(true); });
    RecordingMethod shared(L"Shared", [] { return Value::Long(1); });
    // With no method registered, the answer is false.
    EXPECT_FALSE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted));

    // The shared methods belong to no single area. The event has the number 14 in them, the same
    // that the area's own method gets below.
    tsSharedState::Get().EventMethods().Set(14, shared.Name());
    Register(area.Sheet(), tsHostEvent::kSorted, own.Name());
    EXPECT_TRUE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted, {3, 0}, 2));
    // The method gets the area, the event, a zero, the column and row of the position and the last
    // argument, here 3, 0 and 2.
    EXPECT_EQ(own.TakeCalls(), (Calls{{reference, 14, 0, 3, 0, 2}}));

    Register(area.Sheet(), tsHostEvent::kSorted, L"");
    // Without a method of its own the area falls back on the shared one. That one answers with the
    // number 1, which does not count as true.
    EXPECT_FALSE(area.Sheet().CallHostAreaEvent(tsHostEvent::kSorted));
    // One call in all, so the shared method did not run while the area had its own.
    EXPECT_EQ(shared.TakeCalls().size(), 1u);
    // The shared state outlives this area, and the name would otherwise stay registered for the
    // tests that follow.
    tsSharedState::Get().EventMethods().Set(14, L"");
}

TEST(HostEvents, AKeysCodeIsInItsVariableBeforeTheMethodRuns) {
    const OffScreenArea area;
    int32_t seen = 0;
    const RecordingMethod method(L"OnKey", [&] {
        seen = TestHost().Get<devhost::Variables>().At(L"KeyCode").AsLong();
        return Value();
    });
    Register(area.Sheet(), tsHostEvent::kKeyDown, method.Name());
    // The variable gets a code that can differ from the sheet's: 9 stays 9, but 200 becomes 0. The
    // 0 is expected right after the 9, so a variable that was not written would show.
    for (const auto& [key, code] : {std::pair<KeyCode, int32_t>{158, -122}, {169, -111}, {9, 9}, {200, 0}}) {
        area.Sheet().CallHostAreaEvent(tsHostEvent::kKeyDown, {1, 1}, 0, key);
        EXPECT_EQ(seen, code);
    }
}

TEST(HostEvents, MovingReportsTheCurrentCellThenTheSelection) {
    const OffScreenArea area;
    const auto reference = static_cast<int32_t>(area->GetAreaReference());
    RecordingMethod method(L"OnMove");
    Register(area.Sheet(), tsHostEvent::kSelectionChanged, method.Name());
    Register(area.Sheet(), tsHostEvent::kCurrentCellChanged, method.Name());
    area.Sheet().SetCurrentCell(At(L"B3"), ScrollIntoView::kNo, RedrawMode::kNone);
    // The event 8 brings the new cell, column 2 and row 3, and the event 7 for the selection
    // follows without a position.
    EXPECT_EQ(method.TakeCalls(), (Calls{{reference, 8, 0, 2, 3, 0}, {reference, 7, 0, 0, 0, 0}}));
    EXPECT_EQ(area.Sheet().HostHooks().previous_current_cell, At(L"A1"));
    // A method that reads the cell it hears of would fail with none.
    area->Notify(nullptr, area_command::kHideRows);
    // Hiding row 3 moves the current cell on to B4, and the method hears of that cell.
    EXPECT_EQ(method.TakeCalls(), (Calls{{reference, 8, 0, 2, 4, 0}, {reference, 7, 0, 0, 0, 0}}));
}

// A command may wait for a method or a dialog while the person goes on.
TEST(HostEvents, APersonDoesNotCountAsTheProgramThatWaits) {
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"kept"));
    sheet.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    RecordingMethod fill(L"OnFill", [&] {
        // The key is a person's although the program's turn opened below is still waiting. A
        // command that the method gives is the program's again, for as long as its own turn lasts.
        EXPECT_TRUE(sheet.Turn().IsPersons());
        const StTurn command(window.PlugIn(), tsActor::kProgram);
        EXPECT_TRUE(sheet.Turn().IsProgramAtWork());
        return Value();
    });
    sheet.HostHooks().commands.Set(area_command::kFillRight, fill.Name());

    // Stays open to the end of the test and stands for the command that waits while the keys are
    // pressed.
    const StTurn waiting(window.PlugIn(), tsActor::kProgram);
    window.PressKey(VK_DELETE);
    // The cell is locked. For the person at the keyboard this holds, with one alert, whatever turn
    // is waiting underneath.
    EXPECT_EQ(sheet.GetCellText(At(L"A1")).ToWide(), L"kept");
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
    window.PressKey('R', kEventCommandKey);
    EXPECT_EQ(fill.TakeCalls().size(), 1u);
    sheet.SetAreaCommandAllowed(area_command::kFillRight, false);
    window.PlugIn().Notify(nullptr, area_command::kFillRight);
    // The turns within the key presses are over, and the waiting one must be in force again.
    EXPECT_TRUE(sheet.Turn().IsProgramAtWork());
}

TEST(HostEvents, AMethodMayRemoveItselfAndDisposeOfItsArea) {
    tsPlugIn& area = tsPlugIn::MakeOffScreen();
    const uint32_t reference = area.GetAreaReference();
    // Becomes null when the object is destroyed, which tells that moment apart from the one at
    // which the area can no longer be found.
    const VWeakRef<tsPlugIn> watched(&area);
    const RecordingMethod method(L"Drastic", [&] {
        // The name goes while the call that it led to is still running, so the caller must not
        // depend on the entry any more.
        Register(*area.GetSheet(), tsHostEvent::kCurrentCellChanged, L"");
        area.Dispose();
        return Value();
    });
    Register(*area.GetSheet(), tsHostEvent::kCurrentCellChanged, method.Name());
    {
        // The turn keeps the area in being until the block ends. Find gives null right after the
        // disposal, but the sheet still answers and has finished the move to B3.
        const StTurn command(area, tsActor::kProgram);
        area.GetSheet()->SetCurrentCell(At(L"B3"), ScrollIntoView::kNo, RedrawMode::kNone);
        EXPECT_EQ(tsPlugIn::Find(reference), nullptr);
        EXPECT_EQ(area.GetSheet()->GetCurrentCell(), At(L"B3"));
    }
    EXPECT_EQ(watched.Get(), nullptr);
}

TEST(HostEvents, AMethodThatHearsOfADeletionFindsTheFormulasInStep) {
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    sheet.Settings().ask_to_save = 0;
    sheet.LineOptions(Axis::kRows).auto_fit = false;
    sheet.CreateSplit(Axis::kRows, 1, 100);
    sheet.FreezePanes(false);
    for (const auto& [cell, text] :
         {std::pair{L"A8", L"8"}, {L"A9", L"9"}, {L"B1", L"=A8"}, {L"C1", L"=eight"}})
        sheet.SetCellValue(At(cell), std::make_unique<VText>(text));
    // The name comes after the formula =eight that uses it, so C1 has to get its result now.
    sheet.AddCellName(At(L"A8"), L"eight");
    sheet.SetCurrentCell(At(L"A2"), ScrollIntoView::kNo, RedrawMode::kNone);

    // Returns a value so that the same checks serve as the method and as a plain call at the end.
    const auto expect_results = [&] {
        EXPECT_EQ(sheet.GetCellNumber(At(L"B1")), 8);
        EXPECT_EQ(sheet.GetCellNumber(At(L"C1")), 8);
        return Value();
    };
    RecordingMethod method(L"Reader", expect_results);
    Register(sheet, tsHostEvent::kCurrentCellChanged, method.Name());
    // The 8 moves up from A8 to A7 and the 9 from A9 to A8. If a formula or the name still pointed
    // to A8 when the method runs, it would give 9.
    sheet.DeleteLines(Axis::kRows, 2, 1, AdjustSelection::kYes);
    // Without a call the checks in the method would not have run, and the test would prove
    // nothing.
    EXPECT_NE(method.TakeCalls(), Calls());
    expect_results();
    // The method is destroyed before the window, so the event must not lead to it any longer.
    Register(sheet, tsHostEvent::kCurrentCellChanged, L"");
}

TEST(HostEvents, AMethodForAChangedCellReadsNewResultsAndMayChangeWhatFormulasRead) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    sheet.SetCellValue(At(L"A1"), std::make_unique<VReal>(1));
    sheet.SetCellValue(At(L"B1"), std::make_unique<VText>(L"=A1*2"));
    EXPECT_EQ(sheet.GetCellNumber(At(L"B1")), 2);
    Value& rate = TestHost().Get<devhost::Variables>().At(L"Rate");
    rate = Value::Real(1);
    RecordingMethod method(L"Reader", [&] {
        // A1 is already 5 here, so B1 has to be 10 and not the 2 that was computed earlier.
        EXPECT_EQ(sheet.GetCellNumber(At(L"B1")), 10);
        rate = Value::Real(3);
        return Value();
    });
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    sheet.SetCellValue(At(L"A1"), std::make_unique<VReal>(5));
    // Back to 1, so that the result in C1 shows whether the change made by the method for this
    // entry counts: 3 * 2 = 6 with it, 1 * 2 = 2 without.
    rate = Value::Real(1);
    sheet.SetCellValue(At(L"C1"), std::make_unique<VText>(L"=Rate*2"));
    EXPECT_EQ(sheet.GetCellNumber(At(L"C1")), 6);
    EXPECT_EQ(method.TakeCalls().size(), 2u);
}

TEST(HostEvents, AMethodThatStartsANewDocumentDuringAnUndoEndsTheHistory) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    for (const double number : {1, 2, 3}) sheet.SetCellValue(At(L"A1"), std::make_unique<VReal>(number));
    const RecordingMethod method(L"Restart", [&] {
        // An Undo within an Undo has to do nothing. The outer one went from 3 to 2, and a second
        // step would show 1.
        sheet.UndoMgr().Undo();
        EXPECT_EQ(sheet.GetCellNumber(At(L"A1")), 2);
        StartNewDocument(sheet);
        return Value();
    });
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    sheet.UndoMgr().Undo();
    // The outer Undo goes on after the method has returned, and must not put its step into the
    // history of the new document.
    EXPECT_FALSE(sheet.UndoMgr().CanUndo());
    EXPECT_FALSE(sheet.UndoMgr().CanRedo());
}

// The cells that are left would go into a document that they are not meant for.
TEST(HostEvents, APersonHearsOfAPasteThatAMethodCutsShort) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    const RecordingMethod method = MakeRestartingMethod(sheet);
    Register(sheet, tsHostEvent::kCellChanged, method.Name());
    // The method starts a new document after the first field, so the 2 is not pasted, and the
    // result is a message.
    EXPECT_EQ(PasteText(sheet, L"1\t2"), tsMessage::kPasteCutShort);
    EXPECT_EQ(sheet.GetUsedExtent(), tsCellPosition());
    // The method interrupts this paste as well, but nothing is left to paste by then, so there is
    // nothing to tell.
    EXPECT_EQ(PasteText(sheet, L"1"), std::nullopt);
}

// The document has been saved by then, or dropped. What would be pasted into it now, nobody would see again.
TEST(HostEvents, APersonHearsOfAPasteDuringWhichAMethodClosesTheForm) {
    const SheetWindow window;
    window.Sheet().Settings().ask_to_save = 0;
    RecordingMethod method(L"CloseForm", [&] {
        EXPECT_TRUE(window.Area().Close());
        return Value();
    });
    Register(window.Sheet(), tsHostEvent::kCellChanged, method.Name());
    gClipScrap->PutText(VText(L"1\t2"));
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    // Empties the list of alerts, so that the count below begins with this paste.
    alerts.TakeShown();
    window.PressKey('V', kEventCommandKey);
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    // Called for the first of the two fields. The second one is not written, so nothing is
    // reported for it.
    EXPECT_EQ(method.TakeCalls().size(), 1u);
}

// Nobody keeps what its answers to the others would write.
TEST(HostEvents, AnUndoTellsOfNoFurtherCellOnceAMethodHasClosedTheForm) {
    const SheetWindow window;
    window.Sheet().Settings().ask_to_save = 0;
    gClipScrap->PutText(VText(L"1\t2"));
    // The paste comes before the method is registered, so that the first change it hears of is the
    // one by Undo.
    window.PressKey('V', kEventCommandKey);
    RecordingMethod method(L"CloseForm", [&] {
        EXPECT_TRUE(window.Area().Close());
        return Value();
    });
    Register(window.Sheet(), tsHostEvent::kCellChanged, method.Name());
    window.PressKey('Z', kEventCommandKey);
    // Undo empties two cells, but the form is closed at the report of the first one.
    EXPECT_EQ(method.TakeCalls().size(), 1u);
}

TEST(HostEvents, ComeNoMoreOnceAMethodHasClosedTheForm) {
    const SheetWindow window;
    window.Sheet().Settings().ask_to_save = 0;
    RecordingMethod close(L"CloseForm", [&] {
        EXPECT_TRUE(window.Area().Close());
        return Value();
    });
    RecordingMethod move(L"Move");
    Register(window.Sheet(), tsHostEvent::kCellChanged, close.Name());
    // Begins an entry in the current cell. Nothing is stored before Return, which ends the entry
    // and would then move on to another cell.
    window.PressKey('X');
    Register(window.Sheet(), tsHostEvent::kSelectionChanged, move.Name());
    Register(window.Sheet(), tsHostEvent::kCurrentCellChanged, move.Name());
    window.PressKey(VK_RETURN);
    EXPECT_EQ(close.TakeCalls().size(), 1u);
    // The close comes from the changed cell, ahead of the move, so neither of the two events for
    // the move may arrive.
    EXPECT_EQ(move.TakeCalls(), Calls());
}

TEST(HostEvents, MethodsMayChangeAnythingAtAnyTime) {
    // The seeds are fixed, so a run that fails can be repeated, and the trace tells which one it
    // was.
    for (unsigned seed = 1; seed <= 8; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        // Gives a number from 1 to count, both included.
        const auto pick = [&](int32_t count) { return static_cast<int32_t>(random() % count) + 1; };
        const SheetWindow window;
        tsTessera& sheet = window.Sheet();
        sheet.Settings().ask_to_save = 0;
        const auto edit = [&] {
            const Axis axis = kBothAxes[pick(2) - 1];
            const tsCellPosition cell{pick(6), pick(6)};
            // A number from 0 to one less than the row of the cell. A formula put into row 4
            // refers to row 3 at most, and so not to its own cell.
            const std::wstring earlier_row = std::to_wstring(pick(cell.row) - 1);
            switch (pick(14)) {
                case 1: return StartNewDocument(sheet);
                case 2:
                    return sheet.InsertLines(axis, cell[axis], pick(2), AdjustSelection::kYes),
                           sheet.UndoMgr().Clear();
                case 3: return sheet.DeleteLines(axis, cell[axis], pick(2), AdjustSelection::kYes);
                case 4: return sheet.UndoMgr().Undo();
                case 5: return sheet.UndoMgr().Redo();
                case 6:
                    return sheet.SetCurrentCell({cell.column, pick(99)}, ScrollIntoView::kYes,
                                                RedrawMode::kNow);
                case 7:
                    return sheet.IsFrozen() ? sheet.UnfreezePanes() : void(sheet.CreateSplit(axis, 1, 150));
                case 8:
                    return sheet.HasMoreThanFourPanes() ? sheet.RemoveSplit(axis, 1)
                                                        : sheet.FreezePanes(false);
                case 9: return sheet.SetZoom(50 * pick(3));
                case 10: return sheet.SetCurrentPane(*sheet.GetLastPane());
                case 11: return void(sheet.SetCellValue(cell, std::make_unique<VReal>(pick(99))));
                // Reached by three of the fourteen numbers, 12 to 14, so formulas are entered more
                // often than any other single edit is made.
                default: sheet.SetCellValue(cell, std::make_unique<VText>(L"=1+B" + earlier_row));
            }
        };
        bool in_method = false;
        const RecordingMethod method(L"Meddler", [&] {
            // Two calls in three do nothing. The flag is tested last and set at the same time, so
            // an edit that brings further events does not make the method edit again within
            // itself.
            if (pick(3) > 1 || std::exchange(in_method, true)) return Value();
            edit();
            in_method = false;
            return Value();
        });
        constexpr tsHostEvent kEvents[] = {tsHostEvent::kScrolled, tsHostEvent::kSelectionChanged,
                                           tsHostEvent::kCurrentCellChanged, tsHostEvent::kCellChanged};
        for (const tsHostEvent event : kEvents) Register(sheet, event, method.Name());
        const auto texts = [&] {
            std::vector<std::wstring> shown;
            for (const auto [position, cell] : sheet.AllCells())
                shown.push_back(sheet.GetCellText(position).ToWide());
            return shown;
        };
        for (int step = 0; step < 150; ++step) {
            edit();
            // What the cells show after the edit is compared with what a full computation gives. A
            // difference means that the edit, or a method during it, left a result out of date.
            const std::vector<std::wstring> kept = texts();
            sheet.Recalculate(tsRecalculation::kAll);
            ASSERT_EQ(kept, texts()) << step;
        }
        // The method goes before the window does, and closing the window may still bring events.
        for (const tsHostEvent event : kEvents) Register(sheet, event, L"");
    }
}

TEST(HostEvents, AMethodMayReplaceTheCornerThatIsBeingClicked) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    const RecordingMethod method = MakeRestartingMethod(sheet);
    Register(sheet, tsHostEvent::kClick, method.Name());
    VClic click(2, 2);
    // The method replaces the document while the corner is still handling the press. The click
    // must nevertheless be carried through, and selects the whole sheet.
    sheet.FindPane(kFirstPane)->GetBand(Band::kTopLeft)->MouseDown(click);
    EXPECT_TRUE(sheet.IsRangeSelected(tsRange::WholeSheet()));
}

TEST(HostEvents, AContextClickIsReportedOnceAtIdleTime) {
    const SheetWindow window;
    RecordingMethod method(L"OnContext");
    Register(window.Sheet(), tsHostEvent::kContextClickEnded, method.Name());
    window.PlugIn().NoteContextClick({4, 0});
    // The click was noted without a report. The first idle event reports it, and the second must
    // find nothing left.
    window.Send(AreaEvent::kIdle);
    window.Send(AreaEvent::kIdle);
    EXPECT_EQ(method.TakeCalls(), (Calls{{static_cast<int32_t>(window.Reference()), 15, 0, 4, 0, 0}}));
}

TEST(HostEvents, AContextClickInTheCornerIsReportedAtOnceAndWhenItEnds) {
    const SheetWindow window;
    const auto reference = static_cast<int32_t>(window.Reference());
    RecordingMethod method(L"OnContext");
    Register(window.Sheet(), tsHostEvent::kContextClick, method.Name());
    Register(window.Sheet(), tsHostEvent::kContextClickEnded, method.Name());
    VFrame& corner = *window.Sheet().FindPane(kFirstPane)->GetBand(Band::kTopLeft);
    VClic press(2, 2);
    // A press that is not marked as a context click is refused here and brings no report.
    EXPECT_FALSE(corner.ContextMouseDown(press));
    press.SetContextClick(true);
    EXPECT_TRUE(corner.ContextMouseDown(press));
    window.Send(AreaEvent::kIdle);
    // The event 3 belongs to the press itself and 15 to the idle event after it, both with column
    // 0 and row 0 for the corner.
    EXPECT_EQ(method.TakeCalls(), (Calls{{reference, 3, 0, 0, 0, 0}, {reference, 15, 0, 0, 0, 0}}));
    // An ordinary click in the corner selects the whole sheet, but a context click leaves the
    // selection as it is.
    EXPECT_FALSE(window.Sheet().IsRangeSelected(tsRange::WholeSheet()));
}

TEST(AreaCallbacks, AShortcutReachesTheCommandsMethodUnlessTheCommandIsForbidden) {
    const SheetWindow window;
    RecordingMethod method(L"OnFill");
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    EXPECT_EQ(window.PressKey('R', kEventCommandKey), AreaAnswer::kUsed);
    // The method gets the area, the number of the command and a zero.
    EXPECT_EQ(method.TakeCalls(), (Calls{{static_cast<int32_t>(window.Reference()), 135, 0}}));

    window.Sheet().SetAreaCommandAllowed(area_command::kFillRight, false);
    window.PressKey('R', kEventCommandKey);
    const StTurn command(window.PlugIn(), tsActor::kProgram);
    // Asked for directly by the program, the forbidden command does not reach its method either.
    EXPECT_FALSE(window.PlugIn().RunCommandCallback(area_command::kFillRight));
    EXPECT_EQ(method.TakeCalls(), Calls());
}

TEST(AreaCallbacks, TheQueueWaitsWhileTheAreaIsBusyAndDoesNotRunFromWithin) {
    const SheetWindow window;
    RecordingMethod method(L"OnButton", [&] {
        // Sends an idle event from within the method. The second callback is still in the queue
        // then and must wait until this one has returned.
        window.Send(AreaEvent::kIdle);
        return Value();
    });
    for (const int32_t number : {1, 2}) {
        auto callback = std::make_unique<tsCallback>(method.Name());
        callback->AddArgument(std::make_unique<VLong>(number));
        window.PlugIn().QueueCallback(std::move(callback));
    }
    {
        // While this turn is open the area is busy, and the idle event must leave both callbacks
        // in the queue.
        const StTurn command(window.PlugIn(), tsActor::kProgram);
        window.Send(AreaEvent::kIdle);
        EXPECT_EQ(method.TakeCalls(), Calls());
    }
    window.Send(AreaEvent::kIdle);
    window.Send(AreaEvent::kIdle);
    // Each callback ran once and in the order of the queue, with its own number as the argument.
    EXPECT_EQ(method.TakeCalls(), (Calls{{1}, {2}}));
}

TEST(AreaCallbacks, AMethodMayCloseTheFormInTheMiddleOfAnEvent) {
    const SheetWindow window;
    const VWeakRef<tsPlugIn> watched(&window.PlugIn());
    const RecordingMethod method(L"CloseForm", [&] {
        EXPECT_TRUE(window.Area().Close());
        // Closing succeeds at once, but the object must last until the key event that called the
        // method has returned through it.
        EXPECT_NE(watched.Get(), nullptr);
        return Value();
    });
    window.Sheet().HostHooks().commands.Set(area_command::kFillRight, method.Name());
    window.PressKey('R', kEventCommandKey);
    // Nothing may hold the area any longer once the event is over.
    EXPECT_EQ(watched.Get(), nullptr);
}

// The host tells of a search only after the event. That both products cost the same proves nothing.
TEST(HostEvents, AnEntryGoesIntoNoRecordThatAMethodFindsAsItHearsOfReturn) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    // Makes the product with this name the current record, on which Set, Save and Get then work.
    const auto select = [&](const wchar_t* name) {
        products.Select([&](const devhost::Record& product) { return product[0].AsText() == name; });
    };
    // The Lamp comes last and is the current record when the entry begins. The method goes to the
    // Desk as soon as it hears of Return.
    for (const wchar_t* name : {L"Desk", L"Lamp"}) {
        select(name);
        products.Set(SampleDatabase::kPrice.field, Value::Real(1));
        products.Save();
    }
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    ASSERT_TRUE(sheet.SetFieldCell({1, 1}, SampleDatabase::kPrice));
    const RecordingMethod search(L"Search", [&] { return select(L"Desk"), Value(); });
    Register(sheet, tsHostEvent::kKeyDown, search.Name());
    sheet.SetCurrentCell({1, 1}, ScrollIntoView::kNo, RedrawMode::kNone);
    sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
    sheet.Editor().GetEditBox()->ReplaceText(L"5", TextScope::kWholeText);
    window.PressKey(VK_RETURN);
    // The Desk is current now and keeps its price of 1. The 5 was meant for the Lamp, and one
    // alert tells that it was not stored.
    EXPECT_EQ(products.Get(SampleDatabase::kPrice.field).AsReal(), 1);
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
    sheet.SetModified(false);
}

}  // namespace
