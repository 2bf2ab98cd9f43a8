/*
 * Checks which commands a sheet area offers, what their states show and whether a forbidden or
 * replaced command can still run. A test changes the selection, cells or permissions through the
 * sheet and then reads the states from the area around it. UpdateCommands() does not work the
 * states out at once: that happens when the area is asked for one, or in an idle turn, so a
 * VCommand read directly may still show an old state. Notify() stands for a person's choice and
 * goes past the shown state, which is why permissions are tested there as well.
 */
#include "host/engine/engine_object.h"
#include "sheet/events/host_hooks.h"
#include "sheet/pictures/picture_list.h"
#include "support/test_area.h"
#include "views/input/key_switch.h"

namespace {

using namespace area_command;

class CommandStates : public testing::Test {
protected:
    // With kAdd the ranges selected before stay, so one call after the start makes two ranges.
    // Telling the area is part of the step, as the selection is set by program.
    void Select(std::wstring_view range, SelectionChange change = SelectionChange::kReplace) {
        sheet_.SetSelection(Block(range), change, kChooseCell, RedrawMode::kNone);
        area_->UpdateCommands();
    }

    // Works on its own copy and keeps the order asked for, so the expected list has to be in that
    // order too.
    std::vector<CommandID> EnabledOf(std::vector<CommandID> commands) const {
        std::erase_if(commands, [this](CommandID command) { return !area_->IsCommandEnabled(command); });
        return commands;
    }

    // Has to stand before `sheet_`, which is initialized from it.
    OffScreenArea area_;
    tsTessera& sheet_ = area_.Sheet();
};

TEST_F(CommandStates, FollowTheNumberOfSelectedRanges) {
    const std::vector<CommandID> asked{kMoveCells, kSort, kFillDown, kInsertRows, kBold, kHideRows};
    // One range can be sorted and take new rows, but moving needs a second one. With two ranges it
    // is the other way round, and without cells just hiding rows is left.
    EXPECT_EQ(EnabledOf(asked), (std::vector<CommandID>{kSort, kFillDown, kInsertRows, kBold, kHideRows}));
    Select(L"C3:D4", SelectionChange::kAdd);
    EXPECT_EQ(EnabledOf(asked), (std::vector<CommandID>{kMoveCells, kFillDown, kBold, kHideRows}));
    sheet_.DeselectAll(kChooseCell, RedrawMode::kNone);
    area_->UpdateCommands();
    EXPECT_EQ(EnabledOf(asked), std::vector<CommandID>{kHideRows});
}

TEST_F(CommandStates, AForbiddenCommandStaysDisabled) {
    sheet_.SetAreaCommandAllowed(kFillRight, false);
    Select(L"A1:B2");
    EXPECT_EQ(EnabledOf({kFillDown, kFillRight}), std::vector<CommandID>{kFillDown});
    sheet_.SetAreaCommandAllowed(kFillRight, true);
    // Nothing updates the commands in between: the permission has to show by itself.
    EXPECT_TRUE(area_->IsCommandEnabled(kFillRight));
}

// Menus, bars and keys all notify the area. The state that they show may be out of date.
TEST_F(CommandStates, APersonCannotChooseWhatAProgramForbids) {
    const auto choose_each = [this] {
        area_->Notify(nullptr, kBold);
        // Alignment is chosen through its group, with the entry as the argument, while the
        // permission belongs to the entry. Looking at the group's permission alone would let it
        // through.
        area_->Notify(nullptr, kAlignment, VNoticeArgument(kAlignRight));
        const tsCellStyle style = sheet_.GetCellStyle(At(L"A1"));
        return std::pair{style.font.face[kFaceBold], style.placement.horizontal};
    };
    for (const CommandID command : {kBold, kAlignRight}) sheet_.SetAreaCommandAllowed(command, false);
    const auto untouched = choose_each();
    EXPECT_NE(untouched.first, tsFlag::kOn);
    EXPECT_NE(untouched.second, tsHorizontalAlignment::kRight);
    for (const CommandID command : {kBold, kAlignRight}) sheet_.SetAreaCommandAllowed(command, true);
    // Shows that the same notices do work once allowed, so that the checks above cannot pass for
    // nothing.
    EXPECT_EQ(choose_each().second, tsHorizontalAlignment::kRight);

    // Freezing needs a split, so the command is enabled first. Otherwise its being disabled later
    // would prove nothing.
    sheet_.CreateSplit(Axis::kRows, 1, 60);
    area_->UpdateCommands();
    EXPECT_TRUE(area_->IsCommandEnabled(kFreezePanes));
    sheet_.SetAreaCommandAllowed(kFreezePanes, false);
    area_->UpdateCommands();
    EXPECT_FALSE(area_->IsCommandEnabled(kFreezePanes));
}

TEST_F(CommandStates, WithEveryCommandForbiddenAPersonChangesNothing) {
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VText>(L"x"));
    Select(L"A1:B2");
    sheet_.UndoMgr().Clear();
    for (CommandID command = command_id::kUndo; command <= kLast; ++command)
        sheet_.SetAreaCommandAllowed(command, false);
    // The preparation has changed the sheet, so the mark is cleared before the loop, and again
    // after each command to blame the right one.
    sheet_.SetModified(false);
    for (CommandID command = command_id::kUndo; command <= kLast; ++command) {
        area_->Notify(nullptr, command, VNoticeArgument(kAlignRight));
        EXPECT_FALSE(sheet_.IsModified() || sheet_.UndoMgr().CanUndo()) << command;
        sheet_.SetModified(false);
    }
    EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{Block(L"A1:B2")});
}

TEST_F(CommandStates, WithAMethodInPlaceOfEachCommandNoneOfThemRuns) {
    RecordingMethod method(L"Own");
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VText>(L"x"));
    Select(L"A1:B2");
    sheet_.UndoMgr().Clear();
    sheet_.SetModified(false);
    for (CommandID command = command_id::kUndo; command <= kLast; ++command)
        sheet_.HostHooks().commands.Set(command, method.Name());
    for (CommandID command = command_id::kUndo; command <= kLast; ++command) {
        // The numbers up to kLast have gaps without a command.
        if (!area_->FindCommand(command)) continue;
        // Edit commands are handled by the sheet and the others by the area, so the notice goes to
        // the one that would run it.
        VFrame& taker = command_id::IsEditCommand(command) ? static_cast<VFrame&>(sheet_) : *area_;
        taker.Notify(nullptr, command, VNoticeArgument(kAlignRight));
        // Exactly one call of the method and no change in the sheet: the built-in command must not
        // run beside it.
        EXPECT_EQ(method.TakeCalls().size(), 1u) << command;
        EXPECT_FALSE(sheet_.IsModified() || sheet_.UndoMgr().CanUndo()) << command;
    }
}

TEST_F(CommandStates, WhereOneCellCanBeSelectedNobodySelectsAll) {
    for (const SelectionKind mode : {SelectionKind::kOneCell, SelectionKind::kOneRow}) {
        sheet_.Options().selection_mode = mode;
        sheet_.Notify(nullptr, command_id::kSelectAll);
        EXPECT_EQ(sheet_.ClassifySelection(), SelectionKind::kOneCell);
    }
    // The counterpart: where blocks may be selected, the same notice selects the whole sheet.
    sheet_.Options().selection_mode = SelectionKind::kBlock;
    sheet_.Notify(nullptr, command_id::kSelectAll);
    EXPECT_EQ(sheet_.ClassifySelection(), SelectionKind::kWholeSheet);
}

TEST_F(CommandStates, ShowTheStyleOfTheSelection) {
    tsCellStyle style;
    style.font.size = 14;
    style.font.face[kFaceBold] = style.locked = tsFlag::kOn;
    style.placement.horizontal = tsHorizontalAlignment::kCenter;
    style.formats.numeric = 7;
    sheet_.ApplyStyle(Block(L"B2"), style);

    Select(L"B2");
    EXPECT_EQ(area_->GetCommandValueLong(kAlignment), kAlignCenter);
    EXPECT_EQ(area_->GetCommandValueLong(kNumberFormat), kFormatSecond);
    EXPECT_EQ(area_->GetCommandValueLong(kBold), 1);
    EXPECT_EQ(area_->GetCommandValueText(kFontSize), L"14");
    EXPECT_EQ(EnabledOf({kLockCells, kUnlockCells}), std::vector<CommandID>{kUnlockCells});
    // B3 lacks the style of B2, so the alignments differ and 0 stands for no common one.
    Select(L"B2:B3");
    EXPECT_EQ(area_->GetCommandValueLong(kAlignment), 0);
}

TEST_F(CommandStates, FollowTheKeysThatChooseAnotherCell) {
    tsCellStyle bold;
    bold.font.face[kFaceBold] = tsFlag::kOn;
    sheet_.ApplyStyle(Block(L"B2"), bold);
    sheet_.SetCellValue(At(L"C3"), std::make_unique<VText>(L"x"));
    sheet_.Pictures().AddPicture(At(L"B2"), std::make_unique<VEngineObject>(L"Logo"));
    sheet_.DeselectAll(kChooseCell, RedrawMode::kNone);
    // With a picture selected and no cells, there is nothing to make bold.
    sheet_.Pictures().SelectAll();
    area_->UpdateCommands();
    EXPECT_FALSE(area_->IsCommandEnabled(kBold));

    VKeySwitch remove(0, key::kDelete);
    // Deleting the picture gives the selection back to the bold B2. Control+End then goes to C3,
    // the last cell in use, which is not bold. No update is asked for, as the keys have to see to
    // it.
    sheet_.KeyDown(remove);
    EXPECT_TRUE(area_->IsCommandEnabled(kBold));
    EXPECT_EQ(area_->GetCommandValueLong(kBold), 1);
    VKeySwitch to_the_end(0, key::kEnd, {.control = true});
    sheet_.KeyDown(to_the_end);
    EXPECT_EQ(area_->GetCommandValueLong(kBold), 0);
}

TEST_F(CommandStates, ShowTheViewAndTheHistory) {
    EXPECT_EQ(area_->GetCommandTitle(command_id::kUndo), L"Can't Undo");
    EXPECT_EQ(EnabledOf({kFreezePanes, kUnfreezePanes}), std::vector<CommandID>());
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VText>(L"x"));
    sheet_.SetZoom(58);
    // Just notes that the states are out of date; asking for the zoom below works them out.
    area_->DeferCommandUpdate();
    EXPECT_EQ(area_->GetCommandValueLong(kZoom), 58);
    EXPECT_EQ(area_->GetCommandTitle(command_id::kUndo), L"Undo Entry");
    // What the host asks for every few moments leaves the title.
    area_->UpdateEditCommands(RedrawMode::kInvalidate);
    EXPECT_EQ(area_->GetCommandTitle(command_id::kUndo), L"Undo Entry");
}

TEST_F(CommandStates, AreNotWorkedOutUntilSomebodyAsks) {
    // Holds the command itself, because asking the area would work out the state that is to be
    // seen waiting.
    const VCommand& move = *area_->FindCommand(kMoveCells);
    Select(L"C3", SelectionChange::kAdd);
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VText>(L"x"));
    EXPECT_FALSE(move.IsEnabled());
    area_->DispatchIdle(false);
    EXPECT_TRUE(move.IsEnabled());
}

}  // namespace
