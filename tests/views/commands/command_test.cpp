/*
 * Exercises the commands that controls share: how the manager loads them, how a group and its
 * members keep each other's values in step, and how controls are told of a change. The fixture
 * loads two lists, of which the second holds the members of group 12. Gauge controls are attached
 * to single commands and record each refresh, so a test can check both the number of notifications
 * and the value at that moment.
 */
#include <gtest/gtest.h>

#include "support/test_resources.h"
#include "support/test_window.h"
#include "values/arrays/string_array.h"
#include "values/numbers.h"
#include "views/controls/control.h"

namespace oldpack {
namespace {

/// Writes down the value that it finds at each refresh.
class Gauge : public VControl {
public:
    using VControl::VControl;
    // The value is read during the call, so an entry shows what a control sees at that moment and
    // not the final value.
    void Refresh(RedrawMode) override { seen.push_back(GetCommand()->GetValueLong()); }

    std::vector<int32_t> seen;
};

class CommandTest : public testing::Test {
protected:
    CommandTest() { area.commands.LoadCommands(resources, 1); }
    VCommand& Command(CommandID id) { return *area.commands.GetCommand(id); }
    std::vector<int32_t> GroupValues() {
        return {Command(12).GetValueLong(), Command(13).GetValueLong(), Command(14).GetValueLong()};
    }

    // Group 12 finds its members in the list whose name equals its title. The title ":7,1" stands
    // for the first string of list 7.
    TestResources resources{R"(
        resource 'STR#' 7 { "A title of more than thirty-one characters" }
        resource 'XCOM' 1 { command 1 "Undo"; command 3 "Cut"; command 5 ":7,1"; group 12 "Sides"; group 2000000000 "None" }
        resource 'XCOM' 2 name="Sides" { command 13 "Left"; group 14 "Right" }
    )"};
    TestArea area;
};

TEST_F(CommandTest, ManagerLoadsCommandsAndGroups) {
    EXPECT_EQ(Command(5).GetTitle(), L"A title of more than thirty-one characters");
    EXPECT_TRUE(Command(12).IsGroup());
    EXPECT_EQ(Command(14).GetGroup(), &Command(12));
    // A group inside the list of another group is loaded as a plain member.
    EXPECT_FALSE(Command(14).IsGroup());
    // No list has the name of this group, and it is there and enabled all the same.
    EXPECT_TRUE(area.commands.IsCommandEnabled(2000000000));
    for (const CommandID missing : {-1, 0, 2, 15}) EXPECT_EQ(area.commands.GetCommand(missing), nullptr);

    // An id that is in use and the id 0 are both refused with a null pointer, and the existing
    // command is kept.
    EXPECT_EQ(area.commands.AddCommand(3, L"Again"), nullptr);
    EXPECT_EQ(area.commands.AddCommand(0), nullptr);
    EXPECT_NE(area.commands.AddCommand(500), nullptr);
    // Adding 500 creates no commands in between.
    EXPECT_EQ(area.commands.GetCommand(499), nullptr);
}

TEST_F(CommandTest, DamagedListGivesItsWholeRecords) {
    // What is left is the start of 2 bytes, one record of 36 and part of the next. Loading again
    // also discards the commands of the constructor, or command 3 would still be found.
    resources.Truncate(FourCC("XCOM"), 1, 2 + 36 + 20);
    area.commands.LoadCommands(resources, 1);
    EXPECT_NE(area.commands.GetCommand(1), nullptr);
    EXPECT_EQ(area.commands.GetCommand(3), nullptr);
}

TEST_F(CommandTest, GroupAndMembersFollowEachOther) {
    auto& left = area.MakeSubFrame<Gauge>(13);
    Command(12).SetValueLong(nullptr, 13);
    // The value of a group is the id of the selected member, whose own value is 1.
    EXPECT_EQ(GroupValues(), (std::vector{13, 1, 0}));
    EXPECT_TRUE(left.seen.empty());

    // A value other than 0 selects the member and is kept as 1, so the 7 is not seen again.
    Command(14).SetValueLong(nullptr, 7);
    EXPECT_EQ(GroupValues(), (std::vector{14, 0, 1}));
    EXPECT_EQ(left.seen, std::vector{0});

    // Switching a member off leaves the group's value at 14, with no member on.
    Command(14).SetValueLong(nullptr, 0);
    EXPECT_EQ(GroupValues(), (std::vector{14, 0, 0}));
    Command(12).SetValueLong(nullptr, command_value::kMixedGroup);
    EXPECT_EQ(GroupValues(), (std::vector{-97, 2, 2}));

    // The group must go on working without the deleted member, and the control attached to it
    // loses its command instead of keeping a stale pointer.
    area.commands.DeleteCommand(13);
    Command(14).SetValueLong(nullptr, 1);
    EXPECT_EQ(Command(12).GetValueLong(), 14);
    EXPECT_EQ(left.GetCommand(), nullptr);
}

TEST_F(CommandTest, DependentsHearOfChangesButNotOfTheirOwn) {
    auto& sender = area.MakeSubFrame<Gauge>(5);
    auto& other = area.MakeSubFrame<Gauge>(5);
    Command(5).SetValueLong(&sender, 4);
    // Setting the same value again notifies nobody, so `other` hears of the 4 once.
    Command(5).SetValueLong(&sender, 4);
    EXPECT_TRUE(sender.seen.empty());
    EXPECT_EQ(other.seen, std::vector{4});

    Command(5).SetValue(VLong(6));
    EXPECT_EQ(sender.seen, (std::vector{4, 6})) << "once before the change and once after";
    Command(5).SetEnabled(false);
    EXPECT_FALSE(other.IsEnabled());
}

TEST_F(CommandTest, TextsAndChoices) {
    VCommand& command = Command(5);
    // Choices count from 1, and 0 means that the value is not in the list or that there is no
    // list.
    EXPECT_EQ(command.FindChoice(), 0);
    command.SetChoiceList(
        std::make_unique<VArrayString>(std::initializer_list<std::wstring_view>{L"one", L"two"}));
    command.SetValueFromChoice(nullptr, 2);
    EXPECT_EQ(command.GetValueText(), L"two");
    EXPECT_EQ(command.FindChoice(), 2);

    VCommand copy(0);
    // The copy takes the list and the value along, and changes to either command afterwards leave
    // the other alone.
    copy = command;
    EXPECT_EQ(copy.FindChoice(), 2);
    copy.SetValueFromChoice(nullptr, 1);

    command.ClearValue(nullptr);
    EXPECT_TRUE(command.IsValueNull());
    EXPECT_EQ(copy.GetValueText(), L"one");
    // Setting a text ends the null state, even when the text is none of the choices.
    command.SetValueString(nullptr, L"three");
    EXPECT_FALSE(command.IsValueNull());
    EXPECT_EQ(command.FindChoice(), 0);
}

TEST_F(CommandTest, EditCommandsFollowTheFlags) {
    const EditFlags present = edit_flag::kUndo | edit_flag::kCut | edit_flag::kPaste;
    // The result is false although the title changes, while the call below, which disables the
    // undo command, gives true.
    EXPECT_FALSE(area.commands.UpdateEditCommands(present, L"Undo Typing", L"", RedrawMode::kNone));
    EXPECT_EQ(Command(1).GetTitle(), L"Undo Typing");

    EXPECT_TRUE(
        area.commands.UpdateEditCommands(edit_flag::kCut, area.GetUndoText(), L"", RedrawMode::kNone));
    EXPECT_EQ(Command(1).GetTitle(), L"Undo");
    EXPECT_FALSE(Command(1).IsEnabled());
    EXPECT_TRUE(Command(3).IsEnabled());
}

}  // namespace
}  // namespace oldpack
