/*
 * Runs the commands of an area on an off-screen sheet and compares texts, styles, line sizes and
 * borders afterwards. A typical test selects a range, runs a command and then goes through Undo,
 * Redo or Repeat to see what the history does with it. Commands run as the person's unless an
 * StTurn makes it the program's turn, and several tests turn on that difference. Two tests press
 * keys in a SheetWindow instead. The last one runs random commands and expects Undo and Redo to
 * reproduce the sheet exactly.
 */
#include <random>
#include <sstream>

#include "devhost/services/alerts.h"
#include "host/scrap/clip_scrap.h"
#include "model/borders/edge_list.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/language_errors.h"
#include "sheet/gate/user_messages.h"
#include "sheet/undo/undo_manager.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "views/grid/a1_notation.h"

namespace {

using namespace area_command;
using Calls = std::vector<RecordingMethod::Call>;

// GoogleTest makes a new fixture for each test, so history, hooks and forbidden commands do not
// carry over. The clipboard and the host's alerts lie outside it, which is why tests that use them
// empty them first or last.
class AreaCommands : public testing::Test {
protected:
    void Select(const tsRange& range, SelectionChange change = SelectionChange::kReplace) {
        // The upper left cell of the range becomes the current cell, also when the range is added
        // to others. The update comes after it, as a command may apply to one selection and not to
        // the next.
        sheet_.SetSelection(range, change, range.TopLeft(), RedrawMode::kNone);
        area_->RequestCommandUpdate();
    }
    void Select(std::wstring_view range) { Select(Block(range)); }
    // Tabs separate columns and returns separate rows. This moves the selection and makes a step
    // that Undo takes back, so tests select again before the command they are about.
    void Enter(std::wstring_view cell, std::wstring_view rows) {
        Select(cell);
        PasteText(sheet_, rows);
    }
    // The answer tells whether the command was taken, be it by the area or by a host method in its
    // place.
    bool Run(CommandID command, int32_t parameter = 0) {
        return area_->ExecuteAreaCommand(nullptr, command, parameter);
    }
    /// As a button or a pop-up does it.
    void Choose(CommandID command, int32_t value) {
        // The value must be set first, as the command is then run without a parameter.
        area_->SetCommandValueLong(command, value);
        Run(command);
    }
    void Choose(CommandID command, const wchar_t* text) {
        area_->SetCommandValueString(command, text);
        Run(command);
    }

    // Each row ends with a return, also the last, and blank cells keep their tabs: A1:B1 with a 7
    // in A1 gives "7\t\r".
    std::wstring Text(std::wstring_view range) { return TextOfCells(sheet_, Block(range)).value(); }
    tsCellStyle Style(std::wstring_view cell) { return sheet_.GetCellStyle(At(cell)); }

    OffScreenArea area_;
    // Refers into `area_`, so it must be declared after it.
    tsTessera& sheet_ = area_.Sheet();
};

TEST_F(AreaCommands, AHostMethodTakesTheCommandUnlessTheAreaIsBusy) {
    const auto reference = static_cast<int32_t>(area_->GetAreaReference());
    RecordingMethod method(L"Instead");
    // One command of the area itself and one standard command, as both must be open to a host
    // method.
    for (const CommandID command : {CommandID{kFillRight}, command_id::kUndo})
        sheet_.HostHooks().commands.Set(command, method.Name());
    Enter(L"A1", L"7");
    Select(L"A1:B1");

    // The two ways in, ExecuteAreaCommand and Notify, must both reach the method, with the area's
    // reference, the command and a parameter of 0.
    EXPECT_TRUE(Run(kFillRight));
    EXPECT_TRUE(sheet_.Notify(nullptr, command_id::kUndo));
    EXPECT_EQ(method.TakeCalls(), (Calls{{reference, kFillRight, 0}, {reference, command_id::kUndo, 0}}));
    // A fill by the area would have put a 7 into B1 as well.
    EXPECT_EQ(Text(L"A1:B1"), L"7\t\r");

    // In the program's turn the area does the work itself. Otherwise a method that runs the
    // command it replaces would be called again by its own call.
    const StTurn busy(*area_, tsActor::kProgram);
    EXPECT_TRUE(Run(kFillRight));
    EXPECT_EQ(Text(L"A1:B1"), L"7\t7\r");
    EXPECT_TRUE(method.TakeCalls().empty());
}

// With whole rows or columns selected, Insert Cells is a second way to insert these.
TEST_F(AreaCommands, InsertCellsInsertsNoLinesWhereTheirOwnCommandIsForbiddenOrReplaced) {
    RecordingMethod method(L"Instead");
    sheet_.SetAreaCommandAllowed(kInsertRows, false);
    sheet_.HostHooks().commands.Set(kInsertColumns, method.Name());
    Enter(L"B2", L"7");
    // Inserting a row is forbidden and does nothing, inserting a column goes to the method. That
    // makes one call in all, and the 7 stays in B2 both times.
    for (const Axis axis : kBothAxes) {
        Select(tsRange::OfLines(axis, 1, 1));
        Run(kInsertCells);
    }
    EXPECT_EQ(method.TakeCalls().size(), 1);
    EXPECT_EQ(Text(L"B2"), L"7\r");

    // The line selected last in the loop is still selected. Neither the ban nor the hook holds for
    // the program, so a line is inserted and pushes the 7 out of B2.
    const StTurn program(*area_, tsActor::kProgram);
    Run(kInsertCells);
    EXPECT_EQ(Text(L"B2"), L"\r");
}

TEST_F(AreaCommands, ThoseThatDoNotApplyAreNotTakenAndChangeNothing) {
    Select(L"A1");
    // With A1 this makes three separate cells, a selection that Move Cells, Delete Cells, Insert
    // Cells and Insert Rows cannot work on.
    Select(Block(L"C3"), SelectionChange::kAdd);
    Select(Block(L"E5"), SelectionChange::kAdd);
    for (const CommandID command : std::initializer_list<CommandID>{
             0, 8, kHelp, kAlignment, kAlignLeft, kLinkedRange, kLast + 1, notice::kClose, kMoveCells,
             kDeleteCells, kInsertCells, kInsertRows}) {
        EXPECT_FALSE(Run(command)) << command;
    }
    // Both sizes lie just outside what is accepted, and the value is refused without a step for
    // Undo.
    for (const int32_t size : {0, 128}) Choose(kFontSize, size);
    // Too long for a format: what was left of it would show no word after some amounts.
    Choose(kDisplayFormat, L"#,##0.00 \"Euro per square metre\";-#,##0.00 \"Euro\"");
    // A refused command must not leave an empty step behind, nor make the sheet look changed.
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());
    EXPECT_FALSE(sheet_.IsModified());
}

TEST_F(AreaCommands, StyleTheSelectionAndAreRepeatedOnTheNext) {
    const uint16_t heading = sheet_.GetOrAddStyleSheet(L"Heading");
    // The first function of a pair runs a command on the selection, the second tells whether a
    // style shows its effect. An untouched cell must fail the second one, or the checks on E5
    // below would prove nothing.
    const std::pair<std::function<void()>, std::function<bool(const tsCellStyle&)>> cases[] = {
        {[&] { Run(kAlignment, kAlignCenter); },
         [](auto& style) { return style.placement.horizontal == tsHorizontalAlignment::kCenter; }},
        {[&] { Run(kNumberFormat, kFormatSecond); }, [](auto& style) { return style.formats.numeric == 7; }},
        {[&] { Choose(kDisplayFormat, L"0.000"); },
         [](auto& style) { return style.formats.numeric == kFirstCustomFormat; }},
        {[&] { Choose(kFontName, L"Courier New"); },
         [&](auto& style) { return style.font.id == sheet_.Styles().fonts.FindByText(L"Courier New"); }},
        {[&] { Choose(kFontSize, L"24"); }, [](auto& style) { return style.font.size == 24; }},
        {[&] { Choose(kItalic, 1); },
         [](auto& style) { return style.font.face[kFaceItalic] == tsFlag::kOn; }},
        {[&] { Choose(kStyleSheet, L"Heading"); }, [&](auto& style) { return style.style_sheet == heading; }},
        {[&] { Run(kLockCells); }, [](auto& style) { return style.locked == tsFlag::kOn; }},
    };
    for (const auto& [command, shows] : cases) {
        SCOPED_TRACE(testing::PrintToString(area_->GetCommandTitle(kRepeat)));
        Select(L"A1:C3");
        // C3 is the far corner of the selection, so a command that styled just the current cell
        // would be found out.
        command();
        EXPECT_TRUE(shows(Style(L"C3")));
        Select(L"E5");
        EXPECT_FALSE(shows(Style(L"E5")));
        Run(kRepeat);
        EXPECT_TRUE(shows(Style(L"E5")));
        // Takes back the repetition alone. A1:C3 keeps its looks and E5 is plain again for the
        // next case, so after the loop A1:C3 carries all of them.
        Run(command_id::kUndo);
        EXPECT_FALSE(shows(Style(L"E5")));
    }

    Select(L"A1:C3");
    // Something that no style sheet chosen here sets, to see below that None leaves it alone.
    sheet_.ApplyStyle(Block(L"B2"), {.spell_check = tsFlag::kOn});
    Choose(kStyleSheet, L"None");
    EXPECT_EQ(Style(L"C3").locked, tsFlag::kOn) << "A style sheet takes no lock off.";
    // The lock was all that None had to leave. Once it is off, choosing None again brings C3 back
    // to the style of E5, where everything has been undone.
    Run(kUnlockCells);
    Choose(kStyleSheet, L"None");
    EXPECT_EQ(Style(L"C3"), Style(L"E5"));
    EXPECT_EQ(Style(L"B2").spell_check, tsFlag::kOn);
}

// Else a lock that the program guards would be got round by a change of it from before.
TEST_F(AreaCommands, UndoAndRedoTakeOffALockOnlyForWhoMayDoSoNow) {
    auto& alerts = TestHost().Get<devhost::Alerts>();
    // Empties the list, so that it holds just what this test causes.
    alerts.TakeShown();
    const std::vector<std::wstring> told{MessageText(tsMessage::kCellsAreLocked)};
    struct Protection {
        CommandID set, take_off;
        // A pointer to the member lets the same steps run for locked and for hidden cells.
        tsFlag tsCellStyle::*flag;
    };
    for (const auto& [set, take_off, flag] :
         {Protection{kLockCells, kUnlockCells, &tsCellStyle::locked},
          Protection{kHideContents, kShowContents, &tsCellStyle::hidden}}) {
        SCOPED_TRACE(set);
        tsCellStyle guarded;
        guarded.*flag = tsFlag::kOn;
        Select(L"B2");
        // Sets the protection directly and not by its command, so that the command under test is
        // the one that takes it off.
        sheet_.ApplyStyle(Block(L"B2"), guarded);
        Run(take_off);
        // The cell is protected again and the Redo that would open it is still there. Forbidding
        // the command now must stop that Redo.
        Run(command_id::kUndo);
        sheet_.SetAreaCommandAllowed(take_off, false);
        Run(command_id::kRedo);
        EXPECT_EQ(Style(L"B2").*flag, tsFlag::kOn);
        EXPECT_EQ(alerts.TakeShown(), told);
        sheet_.SetAreaCommandAllowed(take_off, true);
        // The refused step was kept and not dropped, so it works as soon as the command is allowed
        // again.
        Run(command_id::kRedo);
        EXPECT_EQ(Style(L"B2").*flag, tsFlag::kOff) << "It has waited.";

        Run(set);
        // This lock was there when the program forbade to take it off, so it counts as guarded,
        // although the person has set it.
        sheet_.SetAreaCommandAllowed(take_off, false);
        Run(command_id::kUndo);
        EXPECT_EQ(Style(L"B2").*flag, tsFlag::kOn);
        EXPECT_EQ(alerts.TakeShown(), told);

        // The order is the other way round here: the command is already forbidden when the person
        // locks D2, so that lock guards nothing of the program's and can be undone.
        Select(L"D2");
        Run(set);
        EXPECT_EQ(Style(L"D2").*flag, tsFlag::kOn);
        Run(command_id::kUndo);
        EXPECT_NE(Style(L"D2").*flag, tsFlag::kOn) << "The person has locked it by mistake.";
        {
            const StTurn program(*area_, tsActor::kProgram);
            Run(set);
        }
        // The program's lock on D2 is no step of Undo. The next step is therefore the lock of B2
        // from above, which is refused once more with the same message.
        Run(command_id::kUndo);
        EXPECT_EQ(Style(L"D2").*flag, tsFlag::kOn);
        EXPECT_EQ(alerts.TakeShown(), told) << "That of B2 still waits.";
    }

    // A lock that has only come with something else goes with that.
    Select(L"B2");
    sheet_.ApplyStyle(Block(L"B2"), {.locked = tsFlag::kOn, .hidden = tsFlag::kOff});
    CopySelection(sheet_);
    Select(L"D4");
    PasteClipboard(sheet_, {});
    EXPECT_EQ(Style(L"D4").locked, tsFlag::kOn);
    // This works although kUnlockCells is still forbidden from the loop: the paste is undone as a
    // whole.
    Run(command_id::kUndo);
    EXPECT_EQ(Style(L"D4").locked, tsFlag::kOff);
}

// Else one Undo too many would close a form for good, and no Redo would bring back what was typed there.
TEST_F(AreaCommands, UndoLocksNothingThatThePersonCouldNotOpenAgain) {
    Select(L"A1:D9");
    Run(kLockCells);
    Select(L"B2");
    // B2 is the one open cell of the form, and from the next line on the person could not open it
    // again.
    Run(kUnlockCells);
    sheet_.SetAreaCommandAllowed(kUnlockCells, false);
    Enter(L"B2", L"typed");
    // Locking, unlocking and typing make three changes, so four Undos go past the first of them.
    // They must take back the typing and then stop at the unlocking.
    for (int i = 0; i < 4; ++i) Run(command_id::kUndo);
    EXPECT_EQ(sheet_.GetCellText(At(L"B2")).ToWide(), L"");
    EXPECT_EQ(Style(L"B2").locked, tsFlag::kOff);
    // Whatever the surplus Undos met, the way forward must still lead to the typed text.
    for (int i = 0; i < 4; ++i) Run(command_id::kRedo);
    EXPECT_EQ(sheet_.GetCellText(At(L"B2")).ToWide(), L"typed");
}

// Locks also come with style sheets, copied and filled cells, and the default style.
TEST_F(AreaCommands, UndoLeavesLocksThatCameWithSomethingElseBeforeTheProgramForbadeToOpenThem) {
    // One style sheet that locks and one that opens, so that both directions can be checked in the
    // cells that use them.
    sheet_.SetStyleSheetStyle(sheet_.GetOrAddStyleSheet(L"Label"), {.locked = tsFlag::kOn});
    sheet_.SetStyleSheetStyle(sheet_.GetOrAddStyleSheet(L"Input"), {.locked = tsFlag::kOff});
    Enter(L"A1:B1", L"label\tinput");
    Select(L"A1");
    Choose(kStyleSheet, L"Label");
    Select(L"B1");
    Choose(kStyleSheet, L"Input");
    // The style sheet travels with the copied cell: A2 comes out locked and B2 open, without a
    // command for locks having been run.
    for (const auto& [from, to] : {std::pair(L"A1", L"A2"), std::pair(L"B1", L"B2")}) {
        Select(from);
        CopySelection(sheet_);
        Select(to);
        PasteClipboard(sheet_, {});
    }
    Select(L"A2:A3");
    // Fills A3 from A2, a third way for a lock to arrive.
    Run(kFillDown);
    {
        // Writing to the default style directly would leave no trace in the history. The record
        // makes it a step of Undo, which ends with the block.
        const StRecorded<tsUndoStyleSheet> recorded(sheet_.UndoMgr());
        sheet_.Styles().default_cell.locked = tsFlag::kOn;
    }
    // D9 was never touched and so shows the default style. The texts are checked too, since a step
    // that is refused must be refused as a whole, with the label as well as its lock.
    const auto expect_locks = [&] {
        for (const auto* cell : {L"A1", L"A2", L"A3", L"D9"})
            EXPECT_EQ(Style(cell).locked, tsFlag::kOn) << testing::PrintToString(cell);
        for (const auto* cell : {L"B1", L"B2"})
            EXPECT_EQ(Style(cell).locked, tsFlag::kOff) << testing::PrintToString(cell);
        EXPECT_EQ(Text(L"A1:A3"), L"label\rlabel\rlabel\r");
    };
    expect_locks();

    // Three commands by which a person might open a locked cell. With all of them forbidden,
    // undoing any of the steps above would be a way round the ban.
    for (const CommandID command : {kUnlockCells, kCellStyle, kDefaultStyles})
        sheet_.SetAreaCommandAllowed(command, false);
    Enter(L"B2", L"typed");
    for (int i = 0; i < 12; ++i) Run(command_id::kUndo);
    expect_locks();
    for (int i = 0; i < 12; ++i) Run(command_id::kRedo);
    expect_locks();
    // The entry in B2 came after the ban and touches no lock, so it is undone and redone as usual.
    EXPECT_EQ(Text(L"B2"), L"typed\r");
}

// Else whoever gives the cells of a form another look could not fill them in.
TEST_F(AreaCommands, StyleSheetsLeaveCellsOpenThatTheDefaultStyleWouldLock) {
    // Heading gets no style of its own and so says nothing about locks, while Done locks
    // expressly.
    sheet_.GetOrAddStyleSheet(L"Heading");
    const uint16_t done = sheet_.GetOrAddStyleSheet(L"Done");
    sheet_.SetStyleSheetStyle(done, {.locked = tsFlag::kOn});
    tsCellStyle style = sheet_.Styles().default_cell;
    style.locked = tsFlag::kOn;
    // From here on a cell that says nothing about locks is locked. The next line opens the form's
    // cells expressly, and that must outlast a change of style sheet.
    sheet_.SetStyleSheetStyle(kStyleIdDefaultCell, style);
    sheet_.ApplyStyle(Block(L"A1:E5"), {.locked = tsFlag::kOff});
    // Done has to come last: a style sheet takes no lock off, so cells it has locked would stay
    // locked for the other two.
    for (const auto& [name, locked] :
         {std::pair(L"Heading", tsFlag::kOff), {L"None", tsFlag::kOff}, {L"Done", tsFlag::kOn}}) {
        Select(L"A1:C3");
        Choose(kStyleSheet, name);
        Select(L"E5");
        // Repeat has to treat locks like the command itself, here on a cell outside the first
        // selection.
        Run(kRepeat);
        for (const wchar_t* cell : {L"C3", L"E5"}) EXPECT_EQ(Style(cell).locked, locked) << name << cell;
    }
}

// A click on a column's header selects its frozen title too.
TEST_F(AreaCommands, StyleSheetsGoToTheCellsBehindFrozenTitles) {
    const uint16_t heading = sheet_.GetOrAddStyleSheet(L"Heading");
    sheet_.SetFrozen(true);
    sheet_.SetFreezeOption(true);
    // Row 1 is the frozen title, and the cells behind it start at row 2.
    sheet_.Settings().frozen[Axis::kRows].count = 1;
    // Locks the title of the third column only, for the refusal further down.
    sheet_.ApplyStyle(Block(L"C1"), {.locked = tsFlag::kOn});
    const auto select_column = [&](int32_t column) {
        Select(tsRange::OfLines(Axis::kColumns, column, column));
    };

    select_column(1);
    // The whole column is selected, but the style sheet goes to A2 and below. Repeat must make the
    // same exception in the second column.
    Choose(kStyleSheet, L"Heading");
    select_column(2);
    Run(kRepeat);
    for (const wchar_t* cell : {L"A2", L"B2"}) EXPECT_EQ(Style(cell).style_sheet, heading) << cell;
    for (const wchar_t* cell : {L"A1", L"B1"}) EXPECT_NE(Style(cell).style_sheet, heading) << cell;

    auto& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    // With a locked title in the selection nothing is styled at all, not even C2 behind it, and
    // the person is told.
    select_column(3);
    Choose(kStyleSheet, L"Heading");
    EXPECT_NE(Style(L"C2").style_sheet, heading) << "It might take the lock off the title.";
    // The title alone is refused as well, though A1 has no lock. Together with the third column
    // this makes the two alerts counted below.
    Select(L"A1");
    Choose(kStyleSheet, L"Heading");
    EXPECT_NE(Style(L"A1").style_sheet, heading);
    EXPECT_EQ(alerts.TakeShown().size(), 2u);
}

// A paste that is cut short in silence would be taken for whole, and something else be copied next.
TEST_F(AreaCommands, TellAPersonWhyAPasteFindsNoRoom) {
    auto& alerts = TestHost().Get<devhost::Alerts>();
    Enter(L"A1", L"1\r2");
    // Two rows are copied, and only one is left from the last row of the sheet on.
    Select(L"A1:A2");
    sheet_.Notify(nullptr, command_id::kCopy);
    sheet_.SetRowCount(kMostLines);
    Select(tsRange::OfCell({1, kMostLines}));
    // Drops what the preparation may have shown, as the list is compared as a whole below.
    alerts.TakeShown();
    // The first round pastes the cells that were copied, the second plain text from the clipboard.
    // Both take two rows and must give the same message, once.
    for (const bool is_text : {false, true}) {
        if (is_text) {
            gClipScrap->Clear();
            gClipScrap->PutText(VText(L"1\r2"));
        }
        sheet_.Notify(nullptr, command_id::kPaste);
        EXPECT_EQ(alerts.TakeShown(), std::vector{LanguageErrorText(kErrorRowOutside)}) << is_text;
    }
}

TEST_F(AreaCommands, AnyOtherCommandEndsTheRepeat) {
    EXPECT_FALSE(area_->IsCommandEnabled(kRepeat));
    Choose(kBold, 1);
    // Running Repeat must not end the repeat itself, so that it can be used many times in a row.
    Run(kRepeat);
    EXPECT_TRUE(area_->IsCommandEnabled(kRepeat));
    EXPECT_EQ(area_->GetCommandTitle(kRepeat), L"Repeat Bold");

    // Help is not even taken by the area, as another test shows, and still it ends the repeat.
    Run(kHelp);
    EXPECT_FALSE(area_->IsCommandEnabled(kRepeat));
    EXPECT_EQ(area_->GetCommandTitle(kRepeat), L"Can't Repeat");
}

TEST_F(AreaCommands, BorderPresetsPutTheCurrentLineOnTheirSides) {
    Run(kBorderLineStyle, 3);
    // This number is no line style and must leave the current one alone: `has_line` goes on
    // expecting style 3.
    Run(kBorderLineStyle, 15);
    Choose(kBorderLineColor, 0x0000FF);
    const auto has_line = [&](Axis between, std::wstring_view before) {
        // Gives the line before a cell, which is its left side between columns and its top between
        // rows. The right side of B2:C3 is therefore the line before D2, and the bottom the one
        // before B4.
        const tsBorderLine line = sheet_.Edges().GetLineAt(between, At(before));
        return line.style == 3 && GetBorderColorCode(line) == 0x0000FFu;
    };
    // A frame is one click away, as nobody wants one that is open at a side.
    constexpr const char* kPresets[] = {"bottom",
                                        "left top right bottom",
                                        "left top right bottom columns",
                                        "left top right bottom rows",
                                        "left top right bottom columns rows",
                                        ""};
    for (int32_t preset = 0; preset < std::ssize(kPresets); ++preset) {
        Select(L"B2:C3");
        // Takes off the lines of the previous round. Without it the inner lines of one preset
        // would show up in the next.
        Run(kLastBorderPreset);
        Run(kFirstBorderPreset + preset);
        std::string lines;
        const auto add = [&](const char* name, bool shown) {
            if (shown) lines += (lines.empty() ? "" : " ") + std::string(name);
        };
        // The names must be added in the order that `kPresets` uses, as the strings are compared
        // whole.
        add("left", has_line(Axis::kColumns, L"B2"));
        add("top", has_line(Axis::kRows, L"B2"));
        add("right", has_line(Axis::kColumns, L"D2"));
        add("bottom", has_line(Axis::kRows, L"B4"));
        add("columns", has_line(Axis::kColumns, L"C2"));
        add("rows", has_line(Axis::kRows, L"B3"));
        EXPECT_EQ(lines, kPresets[preset]);
    }
}

TEST_F(AreaCommands, InnerBordersGoByAllSelectedRanges) {
    const auto spans = [&](VCellRangeList ranges) {
        sheet_.SetSelectionList(std::move(ranges), SelectionChange::kReplace, kChooseCell, RedrawMode::kNone);
        return sheet_.GetSelectionSpans();
    };
    // The first value is for columns, the second for rows. B2:B4 spans several rows and D7:E7
    // several columns, so together they have inner lines both ways, though neither has by itself.
    EXPECT_EQ(spans({Block(L"B2:B4"), Block(L"D7:E7")}), (PerAxis<bool>{true, true}));
    // Two ranges that lie in different columns do not span columns: no line runs between B2 and
    // D7.
    EXPECT_EQ(spans({Block(L"B2"), Block(L"D7:D9")}), (PerAxis<bool>{false, true}));
}

TEST_F(AreaCommands, FillCopiesContentsAndStylesAndRecalculates) {
    // B1 doubles A1, and D1 adds up the block that the fill will change. The words in B2 and C2
    // count for nothing in the sum, so D1 starts at 2.
    Enter(L"A1", L"1\t=A1*2\t\t=SUM(B1:C3)\r2\told\told\r3");
    EXPECT_EQ(Text(L"D1"), L"2\r");
    sheet_.ApplyStyle(Block(L"B1"), {.font = {.size = 7}});
    RecordingMethod changed(L"Changed");
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), changed.Name());

    Select(L"B1:C3");
    Run(kFillDown);
    // The formula moves along with its row, so B2 is 2*2 = 4 and B3 is 3*2 = 6. The blank C1 is
    // copied too and empties C2. D1 lies outside the fill and still becomes 2 + 4 + 6 = 12.
    EXPECT_EQ(Text(L"B1:D3"), L"2\t\t12\r4\t\t\r6\t\t\r");
    EXPECT_EQ(Style(L"B3").font.size, 7);
    // B2, C2 and B3 get other contents, while C3 was blank and stays so.
    EXPECT_EQ(changed.TakeCalls().size(), 3u);

    Run(command_id::kUndo);
    EXPECT_EQ(Text(L"B1:D3"), L"2\t\t2\rold\told\t\r\t\t\r");
    // A3 was never styled, so the font size is gone with the contents.
    EXPECT_EQ(Style(L"B3"), Style(L"A3"));
}

TEST_F(AreaCommands, InsertDeleteMoveAndSortCells) {
    Enter(L"A1", L"1\ta\r3\tb\r2\tc");
    Select(tsRange::OfLines(Axis::kColumns, 2, 2));
    // A whole column is selected, so this inserts a column and the letters move from B to C.
    Run(kInsertCells);
    EXPECT_EQ(Text(L"A1:C1"), L"1\t\ta\r");
    Run(kDeleteCells);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B1")) << "or what is typed next is lost";
    Select(L"A1:B3");
    Run(132);  // By number, as the host's programs ask for it.
    // The rows are sorted by their first column, and the letters go along with their numbers.
    EXPECT_EQ(Text(L"A1:B3"), L"1\ta\r2\tc\r3\tb\r");
    Run(kSortDescending);
    EXPECT_EQ(Text(L"A1:B3"), L"3\tb\r2\tc\r1\ta\r");

    // The first call pushes 3, 2 and 1 down to A3:A5 and leaves column B alone. The second takes
    // out the blank A1 and pulls the b from B1 into its place.
    InsertAndShift(sheet_, Block(L"A1:A2"), Axis::kRows);
    DeleteAndShift(sheet_, Block(L"A1"), Axis::kColumns);
    EXPECT_EQ(Text(L"A1:B4"), L"b\t\r\tc\r3\ta\r2\t\r");

    Select(L"A3:B3");
    Select(Block(L"D1"), SelectionChange::kAdd);
    // The range selected first is what moves, and the cell added to it tells where its upper left
    // corner goes.
    Run(kMoveCells);
    EXPECT_EQ(Text(L"D1:E1"), L"3\ta\r");
    Run(kGoToLastCell);
    // The last cell is where the last used column meets the last used row: E1 holds an "a" and A5
    // the 1, while E5 itself is blank.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"E5"));
    // What is typed next must not replace it unseen.
    sheet_.ShowLine(Axis::kRows, 5, false);
    Run(kGoToLastCell);
    // Row 5 is hidden now, so the next row that shows is taken.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"E6"));
    // Without rows there is no cell to go to, and the sheet must end up without a current cell.
    sheet_.SetRowCount(0);
    Run(kGoToLastCell);
    EXPECT_FALSE(sheet_.HasCurrentCell());
}

// With a single cell instead, the next Delete Cells would shift cells where only rows can be selected.
TEST_F(AreaCommands, DeletingARowSelectsTheNextWhereOnlyRowsCanBeSelected) {
    sheet_.Options().selection_mode = SelectionKind::kOneRow;
    const tsRange row = tsRange::OfLines(Axis::kRows, 3, 3);
    sheet_.SetSelection(row, SelectionChange::kReplace, At(L"B3"), RedrawMode::kNow);
    Run(kDeleteCells);
    // Row 3 is now the row that followed the deleted one. It is selected as a whole, with the
    // current cell in the same column as before.
    EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{row});
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B3"));
}

TEST_F(AreaCommands, SizeAndHideLines) {
    // Unzoomed widths can be compared with the standard width whatever the zoom.
    const auto width = [&](int32_t column) { return sheet_.GetColumnWidth(column, Zoom::kUnzoomed); };
    Enter(L"A1", L"a text that is a good deal wider than its column\ti");
    Select(L"A1:B1");
    // Each column is fitted to its own contents: the long text widens the first, the single letter
    // narrows the second.
    Run(kFitColumns);
    EXPECT_GT(width(1), kStandardColumnWidth);
    EXPECT_LT(width(2), kStandardColumnWidth);
    Select(L"C1");
    // Gives C1 a style but no contents, so that there is a cell with nothing to measure.
    Choose(kBold, 1);
    Run(kFitColumns);
    EXPECT_EQ(width(3), kStandardColumnWidth) << "of a blank cell";

    Select(L"A1");
    Run(kDefaultColumnWidth);
    Select(L"B1");
    // The second column was narrower than standard after the fit, so the width checked next can
    // only come from the repetition.
    Run(kRepeat);
    EXPECT_EQ(width(2), kStandardColumnWidth);
}

// Whoever had picked 40 lines of a list and hidden them had nothing else left to undo, and not even all of
// them.
TEST_F(AreaCommands, HideTheLinesOfAllSelectedRangesInOneStep) {
    // A step from before the hiding. If one Undo took back more than that, this entry would be
    // gone.
    Enter(L"A9", L"typed");
    Select(L"B1");
    Select(Block(L"B3:B4"), SelectionChange::kAdd);
    Run(kHideRows);
    // One row of each range stands for the whole selection, the single cell B1 and the block
    // B3:B4.
    EXPECT_FALSE(sheet_.IsRowShown(1) || sheet_.IsRowShown(4));
    Run(command_id::kUndo);
    EXPECT_TRUE(sheet_.IsRowShown(1) && sheet_.IsRowShown(4));
    EXPECT_EQ(Text(L"A9"), L"typed\r");
}

// A program that writes again in the place of an entry leaves it one Undo away, unless it says by switching
// recording off that what it writes is to stay.
TEST_F(AreaCommands, UndoLeavesWhatAProgramHasWrittenWithoutARecord) {
    for (const bool is_recorded : {true, false}) {
        Enter(L"A1", L"typed");
        {
            const StTurn program(*area_, tsActor::kProgram);
            Enter(L"A1", L"first");
            // Exists only in the second round, and ends with the block, before Undo is run.
            std::optional<StUndoSuspension> unrecorded;
            if (!is_recorded) unrecorded.emplace(sheet_.UndoMgr());
            Enter(L"A1", L"second");
        }
        Run(command_id::kUndo);
        // With recording on, one Undo goes back past both of the program's entries to what the
        // person typed. With it off, "second" stays, as putting back anything older would
        // overwrite it.
        EXPECT_EQ(Text(L"A1"), is_recorded ? L"typed\r" : L"second\r");
    }
}

// As with locks: else Undo would get round a command that the program forbids.
TEST_F(AreaCommands, UndoLeavesLinesHiddenThatAProgramHasHidden) {
    struct Lines {
        Axis axis;
        CommandID hide, show;
    };
    for (const auto& [axis, hide, show] :
         {Lines{Axis::kRows, kHideRows, kShowRows}, Lines{Axis::kColumns, kHideColumns, kShowColumns}}) {
        SCOPED_TRACE(hide);
        // Copies `axis`, since capturing a structured binding by name is not possible in every C++
        // standard. A hidden line has the size 0.
        const auto is_shown = [&, axis = axis] { return sheet_.Lines(axis).GetSize(3, Zoom::kUnzoomed) > 0; };
        Enter(L"A1", L"typed");
        // C3 serves both rounds, as it lies in the third row and in the third column.
        Select(L"C3");
        {
            const StTurn program(*area_, tsActor::kProgram);
            Run(hide);
        }
        // The program's hiding is passed over, and the step before it, the person's entry in A1,
        // is undone instead.
        Run(command_id::kUndo);
        EXPECT_FALSE(is_shown()) << "A person takes back what persons have done.";
        EXPECT_EQ(sheet_.GetCellText(At(L"A1")).ToWide(), L"");

        Select(L"C3");
        Run(show);
        Run(command_id::kUndo);
        // Ends with the line shown and the showing as the next step to undo. Undoing that would
        // hide the line, which the next lines forbid to show again.
        Run(command_id::kRedo);
        EXPECT_TRUE(is_shown());
        sheet_.SetAreaCommandAllowed(show, false);
        Run(command_id::kUndo);
        EXPECT_TRUE(is_shown()) << "No Redo could show it again.";
        sheet_.SetAreaCommandAllowed(show, true);

        Select(L"C3");
        Run(hide);
        sheet_.SetAreaCommandAllowed(show, false);
        // Here the order differs from locks: the person's own hiding can be undone even though
        // showing was forbidden afterwards.
        Run(command_id::kUndo);
        EXPECT_TRUE(is_shown()) << "The person has hidden it themselves.";
    }
}

TEST_F(AreaCommands, HiddenLinesStaySelectedSoThatTheyCanBeShownAgain) {
    Select(L"B1:C2");
    Run(kHideColumns);
    // Hiding moves the current cell from B1 to the next column that shows, but the hidden columns
    // stay selected.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D1")) << "what is typed now is seen";
    VKeySwitch key(0, key::kReturn);
    sheet_.KeyDown(key);
    // Return goes down from the visible cell and not through the hidden selection.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D2"));
    Select(L"B1:C2");
    Run(kHideColumns);
    // Commands that have nothing to do with the selection must not make the sheet forget which
    // columns were hidden.
    for (const CommandID between : {kShowPageBreaks, kRecalculate}) Run(between);  // as for a print-out
    Run(kShowColumns);
    EXPECT_TRUE(sheet_.IsColumnShown(2) && sheet_.IsColumnShown(3));

    Select(L"B1:C2");
    Run(kHideColumns);
    Run(kShowColumns);
    // The current cell does not jump back to B1, where it was before the hiding.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"D1")) << "showing lines changes nothing else";
}

// The person sees the frame of another cell. Nothing on the screen would tell that the hidden lines are
// emptied, filled or hidden further in its place.
TEST_F(AreaCommands, HiddenLinesAreNotWhatAPersonChangesNext) {
    Enter(L"B1", L"hidden\tseen");
    // Copies a blank cell, so that a paste shows by emptying the cell it goes to.
    Select(L"D4");
    CopySelection(sheet_);
    const auto held = [&](std::wstring_view cell) { return sheet_.GetCellText(At(cell)).ToWide(); };
    // Four ways to change cells or lines right after a hiding, each of which must go to the
    // visible current cell C1.
    const std::function<void()> acts[] = {
        [&] {
            VKeySwitch key(0, key::kDelete);
            sheet_.KeyDown(key);
        },
        [&] { sheet_.Notify(nullptr, command_id::kPaste); },
        [&] { Run(kClearAll); },
        [&] { Run(kHideRows); },
    };
    for (const auto& act : acts) {
        // The distance from the start of the array is the number of the act.
        SCOPED_TRACE(&act - acts);
        Select(tsRange::OfLines(Axis::kColumns, 2, 2));
        Run(kHideColumns);
        act();
        EXPECT_EQ(held(L"B1"), L"hidden");
        // The first three acts empty C1 and the last hides its row. Row 2 must still show: the
        // hidden column spans all rows, and acting on it would have hidden them too.
        EXPECT_TRUE(held(L"C1").empty() || !sheet_.IsRowShown(1));
        EXPECT_TRUE(sheet_.IsRowShown(2));
        // Undoes the act and then the hiding of the column, so that each round starts from the
        // same sheet.
        for (int steps = 0; steps < 2; ++steps) Run(command_id::kUndo);
        EXPECT_EQ(held(L"C1"), L"seen");
    }
}

TEST_F(AreaCommands, SwitchesChangeWhatTheyShow) {
    for (const CommandID command :
         {kAutoRecalc, kShowColumnHeaders, kShowRowHeaders, kShowGridLines, kShowVerticalScrollBars,
          kShowHorizontalScrollBars, kShowPageBreaks, kShowReferences, kShowPictures}) {
        const int32_t before = area_->GetCommandValueLong(command);
        Run(command);
        // The value of a switch is 0 or 1, so the negation is the exact value expected.
        EXPECT_EQ(area_->GetCommandValueLong(command), !before) << command;
    }
    Choose(kZoom, 5000);
    // A zoom that is too large is cut down to the limit, not refused as a wrong font size is.
    EXPECT_EQ(area_->GetCommandValueLong(kZoom), 1000);
    for (const auto& [command, bar] : area_bar::kSwitches) {
        const bool before = area_->IsBarShown(bar);
        Run(command);
        EXPECT_NE(area_->IsBarShown(bar), before) << command;
    }
    Run(kFreezePanes);
    EXPECT_TRUE(sheet_.IsFrozen());
    Run(kUnfreezePanes);
    EXPECT_FALSE(sheet_.IsFrozen());
}

TEST_F(AreaCommands, InsertedRowsStaySelectedWhenRedone) {
    const tsRange rows = tsRange::OfLines(Axis::kRows, 2, 3);
    Select(rows);
    Run(kInsertRows);
    // Undo removes the new rows and Redo brings them back. The same two rows have to be selected
    // after both.
    for (const CommandID command : {command_id::kUndo, command_id::kRedo}) {
        Run(command);
        EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{rows}) << command;
        EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2")) << command;
    }
}

TEST_F(AreaCommands, KeepTheSelectionAndThePrintArea) {
    // Both features work alike: the first command keeps the selection, the second forgets it and
    // the third selects it again.
    for (const auto& [keep, forget, select] :
         {std::tuple{kSaveSelection, kClearSavedSelection, kRestoreSelection},
          {kSetPrintArea, kClearPrintArea, kSelectPrintArea}}) {
        Select(L"B2:C3");
        Run(keep);
        Select(L"E5");
        Run(select);
        EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{Block(L"B2:C3")}) << select;
        // What is typed next must not replace a hidden cell.
        sheet_.ShowLine(Axis::kRows, 2, false);
        Run(select);
        // B2 would be the current cell, but its row is hidden, so the next visible one in the
        // range is taken.
        EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B3")) << select;
        // The next round starts with the same range and needs the row visible.
        sheet_.ShowLine(Axis::kRows, 2, true);
        Run(forget);
        // With nothing kept there is nothing to select, so the command is switched off.
        EXPECT_FALSE(area_->IsCommandEnabled(select)) << select;
    }
    Run(command_id::kSelectAll);
    EXPECT_TRUE(sheet_.IsRangeSelected(tsRange::WholeSheet()));
}

// An export would leave out the last of the chosen rows once one has been inserted.
TEST_F(AreaCommands, TheSavedSelectionAndThePrintAreaFollowTheirRows) {
    Select(L"A2:B4");
    Run(kSaveSelection);
    Run(kSetPrintArea);
    const auto expect_kept = [&](const wchar_t* range) {
        // Selects each kept range to read it, which replaces the selection. What follows a call
        // therefore has to choose its own lines.
        for (const CommandID select : {kRestoreSelection, kSelectPrintArea}) {
            Run(select);
            EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{Block(range)}) << select;
        }
    };
    sheet_.SelectLines(Axis::kRows, 3, 1, SelectionChange::kReplace, At(L"A3"), RedrawMode::kNone);
    Run(kInsertRows);
    // A row inserted inside the range makes it longer, from three rows to four.
    expect_kept(L"A2:B5");
    sheet_.DeleteLines(Axis::kRows, 4, 2, AdjustSelection::kYes);
    // Rows 4 and 5 are the last two of the range, so it ends at row 3 and does not reach into the
    // rows that moved up.
    expect_kept(L"A2:B3");
    // The deletion and the insertion are separate steps, and each Undo must give back the range as
    // it was, not just the rows.
    Run(command_id::kUndo);
    expect_kept(L"A2:B5");
    Run(command_id::kUndo);
    expect_kept(L"A2:B4");
}

TEST_F(AreaCommands, ASavedSelectionOrPrintAreaIsAChangeToSave) {
    // Each command that clears comes after the one that sets, so that it has something to clear.
    for (const CommandID command : {kSaveSelection, kClearSavedSelection, kSetPrintArea, kClearPrintArea}) {
        sheet_.SetModified(false);
        Run(command);
        EXPECT_TRUE(sheet_.IsModified()) << command;
    }
}

TEST_F(AreaCommands, CalculateOnRequestWhenThatIsNotAutomatic) {
    Enter(L"A1", L"1\t=A1*2");
    EXPECT_EQ(Text(L"B1"), L"2\r");
    Run(kAutoRecalc);
    Enter(L"A1", L"5");
    // The new 5 is stored, but the formula keeps the result of the old 1 until a calculation is
    // asked for. Then it is 5*2 = 10.
    EXPECT_EQ(Text(L"B1"), L"2\r");
    Run(kRecalculate);
    EXPECT_EQ(Text(L"B1"), L"10\r");
}

TEST_F(AreaCommands, TheEditFlagsFollowTheSelectionAndTheHistory) {
    // The flags are compared as one number, so any flag that changes unasked makes this fail.
    EXPECT_EQ(sheet_.GetEditFlags(), 124u);
    Enter(L"A1", L"1");
    EXPECT_EQ(sheet_.GetEditFlags(), 125u);
    Run(command_id::kUndo);
    // Leaves the sheet without a selection, a state that has to give flags of its own.
    sheet_.DeselectAll(kChooseCell, RedrawMode::kNone);
    EXPECT_EQ(sheet_.GetEditFlags(), 18u);
}

// What is typed after a command that ended the entry without leaving the cell would replace it.
TEST(AreaCommandsWhileTyping, EndTheEntryOnlyIfTheyNeedIt) {
    // The second value tells whether the entry goes on after the command, the third what the cell
    // holds by then. An entry that goes on has stored nothing yet.
    const std::tuple<CommandID, bool, std::wstring> cases[] = {
        {kConvertToValues, false, L"7"}, {kHideRows, false, L"7"}, {kRecalculate, false, L"7"},
        {kFitColumns, true, L""},        {kBold, true, L""},       {kAutoRecalc, true, L""}};
    for (const auto& [command, goes_on, stored] : cases) {
        SheetWindow window;
        // Starts an entry in the first cell. Each case has a new window, as the command may have
        // ended the entry.
        window.PressKey('7');
        EXPECT_TRUE(window.PlugIn().ExecuteAreaCommand(nullptr, command));
        EXPECT_EQ(window.Sheet().IsEditing(), goes_on) << command;
        EXPECT_EQ(window.Sheet().GetCellText({1, 1}).ToWide(), stored) << command;
    }
}

TEST(AreaShortcuts, ReachTheSheetAndTheExecutor) {
    // The clipboard is shared with other tests, so it is emptied before and after.
    gClipScrap->Clear();
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    const auto press = [&](UINT key) { window.PressKey(key, kEventCommandKey); };
    sheet.Settings().ask_to_save = 0;
    PasteText(sheet, L"5");

    // Cutting takes the bold style along with the 5, so the paste can be checked for both.
    press('B');
    press('X');
    sheet.SetSelection(Block(L"B1:B2"), SelectionChange::kReplace, At(L"B1"), RedrawMode::kNone);
    press('V');
    // One copied cell fills both of the selected ones, and A1 is blank from the cut.
    EXPECT_EQ(TextOfCells(sheet, Block(L"A1:B2")), L"\t5\r\t5\r");
    EXPECT_EQ(sheet.GetCellStyle(At(L"B2")).font.face[kFaceBold], tsFlag::kOn);
    // The first key undoes the paste, the second the cut.
    press('Z');
    press('Z');
    EXPECT_EQ(TextOfCells(sheet, Block(L"A1:B2")), L"5\t\r\t\r");
    gClipScrap->Clear();
}

// Adds random commands and a description of the sheet as text to the fixture. All choices come
// from one generator, so the same seed draws the same numbers again.
class RandomAreaCommands : public AreaCommands {
protected:
    static constexpr int32_t kSide = 8;
    /// Moved cells find room in so many lines, or else would make the sheet larger for good.
    static constexpr int32_t kRoom = 3 * kSide;

    // From 0 to one less than the limit, which must be above 0.
    int32_t Below(int32_t limit) { return static_cast<int32_t>(random_() % limit); }
    tsCellPosition AnyCell() {
        // Lines count from 1. Cells come from the first 8 columns and rows, so that the commands
        // often meet the same cells.
        return {1 + Below(std::min(sheet_.GetColumnCount(), kSide)),
                1 + Below(std::min(sheet_.GetRowCount(), kSide))};
    }

    /// But those for locks and hidden contents, which are no step of Undo when a program runs them.
    void RunAnyCommand() {
        // Commands that need nothing but a selection. Those that take a value or a special
        // selection have cases of their own below.
        static constexpr CommandID kPlain[] = {command_id::kCut,
                                               command_id::kCopy,
                                               command_id::kPaste,
                                               kRepeat,
                                               kFillDown,
                                               kFillRight,
                                               kSortAscending,
                                               kSortDescending,
                                               kInsertColumns,
                                               kInsertRows,
                                               kFitColumns,
                                               kFitRows,
                                               kDefaultColumnWidth,
                                               kDefaultRowHeight,
                                               kHideColumns,
                                               kShowColumns,
                                               kHideRows,
                                               kShowRows,
                                               kFirstBorderPreset + 2,
                                               kLastBorderPreset,
                                               kColumnPageBreak,
                                               kRowPageBreak,
                                               kClearFormulas,
                                               kClearValues,
                                               kClearStyles,
                                               kClearBorders,
                                               kClearAll,
                                               kConvertToValues};
        const Axis axis = kBothAxes[Below(2)];
        const tsRange range = tsRange::Between(AnyCell(), AnyCell());
        Select(range);
        // Six of the sixteen numbers have a case of their own, and the other ten draw from the
        // list.
        switch (Below(16)) {
            case 0: return Choose(kFontSize, 5 + Below(20));
            case 1: return Choose(kFontName, Below(2) == 0 ? L"Courier New" : L"Tahoma");
            case 2: Run(kAlignment, kAlignStandard + Below(4)); return;
            case 3:
                return Below(2) == 0 ? InsertAndShift(sheet_, range, axis)
                                     : DeleteAndShift(sheet_, range, axis);
            case 4:
                Select(tsRange::OfLines(axis, range.First(axis), range.First(axis)));
                // Inserts one line at a time, and deletes instead once there are more than 24 - 4
                // = 20. This keeps the sheet from growing without end.
                Run(sheet_.Lines(axis).GetCount() > kRoom - kSide / 2 ? kDeleteCells : kInsertCells);
                return;
            case 5:
                // The added cell is the target that Move Cells needs besides the range.
                Select(tsRange::OfCell(AnyCell()), SelectionChange::kAdd);
                Run(kMoveCells);
                return;
            default: Run(kPlain[Below(std::size(kPlain))]);
        }
    }

    /// One line for each column, row and cell.
    std::string Describe() {
        std::wostringstream text;
        for (const Axis axis : kBothAxes) {
            for (int32_t line = 1; line <= sheet_.Lines(axis).GetCount(); ++line) {
                // A hidden line appears with size 0, so hiding and showing are compared as well.
                text << line << L" size " << sheet_.Lines(axis).GetSize(line, Zoom::kUnzoomed)
                     << (sheet_.HasPageBreak(axis, line) ? L" break\n" : L"\n");
            }
        }
        for (int32_t column = 1; column <= sheet_.GetColumnCount(); ++column) {
            for (int32_t row = 1; row <= sheet_.GetRowCount(); ++row) DescribeCell({column, row}, text);
        }
        const std::wstring all = text.str();
        // Narrows character by character, which is enough for the plain letters and digits the
        // test puts in.
        return {all.begin(), all.end()};
    }

    void DescribeCell(tsCellPosition cell, std::wostream& text) {
        const tsCellStyle style = sheet_.GetCellStyle(cell);
        text << MakeColumnName(cell.column) << cell.row << L' ' << sheet_.GetCellText(cell).ToWide();
        // The result alone would not show a formula whose references have gone wrong but still
        // give the same value, so the formula is added.
        if (tsCellData* data = sheet_.GetCellData(cell); data && data->IsFormula())
            text << data->GetEditText(sheet_, cell)->ToWide();
        text << L' ' << sheet_.Styles().fonts.FindById(style.font.id)->ToWide() << style.font.size << L' '
             << static_cast<int>(style.placement.horizontal) << static_cast<int>(style.hidden);
        // The line before the cell on each axis. The right or bottom side of a cell appears with
        // its neighbour.
        for (const Axis axis : kBothAxes) text << L' ' << int{sheet_.Edges().GetLineAt(axis, cell).style};
        text << L'\n';
    }

    std::mt19937 random_;
};

TEST_F(RandomAreaCommands, AreUndoneAndRedone) {
    // A row that grows to fit an entry stays that high.
    sheet_.LineOptions(Axis::kRows).auto_fit = false;
    for (const Axis axis : kBothAxes) sheet_.SetLineCount(axis, kRoom);
    // Has formulas that refer across rows and columns, one of them absolute, so that inserting,
    // moving and sorting have references to adjust.
    Enter(L"A1", L"1\t2\t=A1+B1\r4\t=SUM(A1:B1)\t6\r\r=$C$1\tword\t\t=SUM(A2:C4)\r9\t8\t7\t6\t5\t4");
    tsUndoMgr& undo = sheet_.UndoMgr();
    // Holds for the whole test, so that the commands and their Undo belong to the same actor.
    const StTurn busy(*area_, tsActor::kProgram);
    const std::string first = Describe();

    for (uint32_t seed = 0; seed < 10; ++seed) {
        SCOPED_TRACE(seed);
        random_.seed(seed);
        undo.Clear();
        // Keeps Repeat from running a command of the previous seed.
        sheet_.SetRepeatCommand({});
        for (int32_t count = 0; count < 25; ++count) RunAnyCommand();
        const std::string last = Describe();

        while (undo.CanUndo()) Run(command_id::kUndo);
        // Stops at the first difference, as each seed starts from the sheet that the one before
        // has left.
        ASSERT_EQ(Describe(), first);
        while (undo.CanRedo()) Run(command_id::kRedo);
        // The second way back, below, shows that Redo has left steps that can be undone in their
        // turn.
        ASSERT_EQ(Describe(), last);
        while (undo.CanUndo()) Run(command_id::kUndo);
        ASSERT_EQ(Describe(), first);
    }
    // The random cuts and copies have left something there that other tests should not find.
    gClipScrap->Clear();
}

}  // namespace
