// Errors, call-backs, areas and options.

#include "abi/command_table.h"
#include "devhost/services/alerts.h"
#include "system/command_fixture.h"

namespace {

using devhost::Value;
using Arguments = std::vector<Value>;
using Dispatcher = CommandTest;
using AreaCommands = CommandTest;

TEST_F(Dispatcher, RefusesNumbersWithoutACommand) {
    std::vector<int32_t> numbers = {0, std::end(kCommandTable)[-1].number + 1, INT32_MAX};
    for (size_t index = 1; index < std::size(kCommandTable); ++index) {
        const int32_t next = kCommandTable[index - 1].number + 1;
        if (next != kCommandTable[index].number) numbers.push_back(next);
    }
    for (const int32_t number : numbers) {
        EXPECT_EQ(ErrorOf(std::to_string(number)), kErrorCommandFailed) << number;
    }
}

TEST_F(Dispatcher, NoCommandTrustsAnAreaReference) {
    for (const CommandInfo& command : kCommandTable) {
        if (!command.arguments.starts_with('a') || command.name == "GetLastError") continue;
        std::string line = std::string(command.name) + " 12345";
        for (size_t index = 1; index < command.arguments.size(); ++index) {
            const bool is_long = command.KindOf(index) == ArgumentKind::kLong && !command.Writes(index);
            line += is_long ? " 1" : " $" + std::string(command.name) + std::to_string(index);
        }
        const bool does_nothing = command.number == 201 || command.number == 207 || command.number == 214;
        const int error = ErrorOf(line);
        EXPECT_TRUE(does_nothing ? error == 0 : error == 14) << line << ": " << error;
    }
}

TEST_F(Dispatcher, RemembersTheLastErrorUntilTheNextCommand) {
    const std::string_view codes =
        "GetLastError 0 $all $text\nGetLastError $s $own $text\nprint $all\nprint $own";
    ErrorOf("GetCellReal $s 1 0");
    EXPECT_EQ(Run(codes), "61|61");
    EXPECT_EQ(Run("print $text"), "The row or the number of rows lies outside the sheet.");
    // An error that is raised directly does not reach the sheet.
    ErrorOf("GetColumnWidth $s -1");
    EXPECT_EQ(Run(codes), "60|0");
    ErrorOf("InsertRows $s 1 0");
    EXPECT_EQ(Run(codes), "64|64");
    Run("RefreshArea $s");
    EXPECT_EQ(Run(codes), "0|0");
    EXPECT_EQ(Run("GetLastError 99 $own $text\nprint $own"), "14");
}

TEST_F(Dispatcher, AFailedCommandAnswersAnEmptyResult) {
    ErrorOf(
        "t = GetCellText $s 0 0\nd = GetCellDate $s 0 0\np = GetCellPicture $s 0 0\n"
        "b = DocumentToBlob 7");
    EXPECT_EQ(Run("print $t\nprint $d"), "|0000-00-00");
    EXPECT_NE(Variable(L"p").Record().picture, nullptr);
    EXPECT_NE(Variable(L"b").Record().blob.handle, nullptr);
    EXPECT_TRUE(Variable(L"b").AsBytes().empty());
}

TEST_F(Dispatcher, AnyOtherExceptionIsError1) {
    const WideServiceSpy failing(Service::kGetProcessVariable, [](auto&) { throw std::bad_alloc(); });
    EXPECT_EQ(ErrorOf("SetCellVariable $s 1 1 \"v\"\nGetCellReal $s 1 1"), kErrorCommandFailed);
}

TEST_F(Dispatcher, TheErrorMethodTakesThePlaceOfTheAlert) {
    std::vector<Arguments> calls;
    DefineMethod(L"OnError", [&](const Arguments& arguments) {
        calls.push_back(arguments);
        return Value();
    });
    EXPECT_EQ(Run("SetErrorMethod \"OnError\"\nprint GetErrorMethod\nGetCellReal $s 0 1\nRefreshArea 99"),
              "OnError");
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0][0].AsLong(), Variable(L"s").AsLong());
    EXPECT_EQ(calls[0][1].AsLong(), 60);
    EXPECT_EQ(calls[0][2].AsText(), L"The column or the number of columns lies outside the sheet.");
    EXPECT_EQ(calls[1][0].AsLong(), 0);
}

// The error method may log the error in a sheet. Whoever has run the command would take a missing file for a
// written one.
TEST_F(Dispatcher, AFailedCommandsErrorOutlastsWhatTheErrorMethodRuns) {
    DefineMethod(L"OnError", [&](const Arguments&) {
        Run("SetCellText $s 1 1 \"failed\"");
        return Value();
    });
    EXPECT_EQ(Run("SetErrorMethod \"OnError\"\nGetCellReal $s 1 0\nGetLastError 0 $all $text\n"
                  "GetLastError $s $own $text\nprint $all\nprint $own\nRefreshArea $s\n"
                  "GetLastError 0 $all $text\nprint $all"),
              "61|61|0");
}

TEST_F(Dispatcher, TheErrorMethodMayFailAndRemoveItself) {
    int calls = 0;
    DefineMethod(L"OnError", [&](const Arguments&) {
        ++calls;
        EXPECT_EQ(Run("RefreshArea 99\nGetLastError 0 $code $text\nprint $code"), "14");
        Run("SetErrorMethod \"\"");
        return Value();
    });
    Run("SetErrorMethod \"OnError\"\n0");
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(host_.Get<devhost::Alerts>().TakeShown().empty()) << "where a job at night would stand still";
    EXPECT_EQ(ErrorOf("0"), kErrorCommandFailed);
}

TEST_F(AreaCommands, AMethodMayDeleteTheAreaOnWhichACommandRuns) {
    DefineMethod(L"OnSelection", [&](const Arguments&) {
        Run("SetEventMethod $s 7 \"\"\nDeleteOffscreenArea $s");
        return Value();
    });
    Run("SetEventMethod $s 7 \"OnSelection\"\nSelectRange $s 1 1 3 3 0");
    ExpectErrors({{"RefreshArea $s", kErrorNoSuchArea}, {"DeleteOffscreenArea $s", kErrorNoSuchArea}});
}

TEST_F(AreaCommands, KeepMethodsForOneAreaAndForAll) {
    ExpectOutputs({
        {"SetEventMethod 0 15 \"All\"\nSetEventMethod $s 15 \"Own\"\nprint GetEventMethod 0 15\n"
         "print GetEventMethod $s 15\nprint GetEventMethod $s 14",
         "All|Own|"},
        {"SetCommandMethod -1 8 \"All\"\nSetCommandMethod $s $ClearSpecial \"Own\"\n"
         "print GetCommandMethod 0 8\nprint GetCommandMethod $s $ClearSpecial\nprint GetCommandMethod $s 8",
         "All|Own|"},
        {"SetEventMethod 0 15 \"\"\nSetCommandMethod $s $ClearSpecial \"\"\nprint GetEventMethod 0 15\n"
         "print GetCommandMethod $s $ClearSpecial",
         "|"},
    });
    ExpectErrors({{"SetEventMethod 99 16 \"x\"", kErrorBadChoice},
                  {"GetEventMethod 0 -1", kErrorBadChoice},
                  {"SetCommandMethod $s -1 \"x\"", kErrorNotAnAreaCommand},
                  {"GetCommandMethod 0 2147483647", kErrorNotAnAreaCommand},
                  {"RunAreaCommand $s 8", kErrorNotAnAreaCommand},
                  {"EnableAreaCommand $s -1 1", kErrorNotAnAreaCommand},
                  {"GetAreaCommandState $s 0 $e $v $n", kErrorNotAnAreaCommand}});
}

TEST_F(AreaCommands, ADisabledCommandIsSkipped) {
    Run("SelectCell $s 1 1 0");
    ExpectOutputs({
        {"EnableAreaCommand $s 0 0\nRunAreaCommand $s $LockCells\nprint GetCellAttribute $s 1 1 0\n"
         "GetAreaCommandState $s $LockCells $on $value $name\nprint $on\nprint $name",
         "0|0|Lock Cells"},
        // Once they are locked, the command no longer applies.
        {"EnableAreaCommand $s $LockCells 1\nRunAreaCommand $s $LockCells\nprint GetCellAttribute $s 1 1 0\n"
         "GetAreaCommandState $s $LockCells $on $value $name\nprint $on\n"
         "GetAreaCommandState $s $AutoRecalc $on $value $name\nprint $value",
         "1|0|1"},
    });
}

TEST_F(AreaCommands, OptionsAndTheirDefaults) {
    ExpectOutputs({
        {"SetAreaTitle $s \"Budget\"\nprint GetAreaTitle $s\nt = NewOffscreenArea\n"
         "print GetAreaTitle $t",
         "Budget|Untitled 2"},
        {"SetAreaOption $s $UndoRecording 1\nprint GetAreaOption $s $UndoRecording\n"
         "SetAreaOption $s $Zoom 57\nprint GetAreaOption $s $Zoom",
         "0|57"},
        {"SetAreaOption 0 15 2\nSetAreaOption 0 38 1\nt = NewOffscreenArea\n"
         "print GetAreaOption $t 15\nprint GetAreaOption $s 15",
         "2|0"},
        {"print GetPackageOption 2\nprint GetPackageOption 3\nSetPackageOption 2 10\n"
         "SetPackageOption 3 20\nt = NewOffscreenArea\nprint GetSheetProperty $t $ColumnCount\n"
         "print GetSheetProperty $t $RowCount",
         "2048|65535|10|20"},
        {"SetPackageOption 4 65537\nSetPackageOption 6 0\nprint GetPackageOption 4\n"
         "print GetPackageOption 5\nprint GetPackageOption 6\nprint GetPackageOption 0",
         "1|100|0|1"},
    });
    ExpectErrors({{"SetAreaOption 0 40 1", kErrorBadSelector},
                  {"SetAreaOption 0 0 10", kErrorBadSelectionMode},
                  {"SetAreaOption 0 10 1", kErrorReadOnlyOption},
                  {"SetAreaOption $s 38 1", kErrorBadSelector},
                  {"SetAreaOption $s 8 5", kErrorBadReturnKeyMode},
                  {"SetAreaOption $s $ColumnHeaderHeight -5", kErrorBadHeight},
                  {"GetAreaOption $s 41", kErrorBadSelector},
                  {"SetPackageOption 7 0", kErrorBadSelector},
                  {"GetPackageOption -1", kErrorBadSelector}});
}

TEST_F(AreaCommands, AnOptionReadsAsItWasSet) {
    constexpr std::array kNotZeroOrOne = {10, 11, 21, 22, 36, 38, 39};
    for (int option = 0; option <= 40; ++option) {
        if (std::ranges::find(kNotZeroOrOne, option) != kNotZeroOrOne.end()) continue;
        const std::string number = std::to_string(option);
        for (const char* value : {"0", "1", "0"}) {
            EXPECT_EQ(Run("SetAreaOption $s " + number + " " + value + "\nprint GetAreaOption $s " + number),
                      value)
                << option;
        }
    }
}

TEST_F(AreaCommands, ColoursAndThePalette) {
    ExpectOutputs({
        {"c = MakeColor 1 2 255\nprint $c\nSplitColor $c $r $g $b\nprint $r\nprint $g\nprint $b",
         "16712193|1|2|255"},
        {"print PaletteIndexToColor 0\nprint PaletteIndexToColor 1\nprint PaletteIndexToColor 255",
         "16777215|13434879|0"},
        {"print ColorToPaletteIndex 13434879\nprint ColorToPaletteIndex 13500414\n"
         "print ColorToPaletteIndex 65793",
         "1|1|255"},
    });
    ExpectErrors({{"PaletteIndexToColor 256", kErrorBadPaletteIndex},
                  {"PaletteIndexToColor -1", kErrorBadPaletteIndex}});
}

TEST_F(AreaCommands, NameListsComeBackWhole) {
    for (const wchar_t* name : {L"First", L"Second"})
        DefineMethod(name, [](const Arguments&) { return Value(); });
    ExpectOutputs({
        {"a = [\"kept\"]\nGetAllowedVariables $s $a\nprint $a", "kept"},
        {"SetAllowedVariables $s [\"b\" \"C\" \"a\"]\nGetAllowedVariables $s $a\nprint $a", "a b C"},
        {"SetAllowedMethods $s [\"Second\" \"First\"]\na = [\"\" \"\" \"\"]\nGetAllowedMethods $s $a\nprint "
         "$a",
         "First Second"},
        {"a = [\"\"]\nGetAllowedMethods $s $a\nprint $a\nGetAllowedMethods $s $none\nprint $none", "First|"},
        {"SetAllowedCommands $s [30 4]\na = [1]\nGetAllowedCommands $s $a\nprint $a", "4 30"},
        {"a = [\"\"]\nGetAllowedCommands $s $a\nprint $a", "Lowercase"},
        {"SetDragSignatures $s [\"drag\"]\nSetDropSignatures $s [\"drop\" \"too\"]\n"
         "GetDragSignatures $s $a\nprint $a\nGetDropSignatures $s $a\nprint $a",
         "drag|drop too"},
    });
    ExpectErrors({{"SetDragSignatures $s [1]", kErrorNotATextArray},
                  {"GetDropSignatures $s [1]", kErrorNotATextArray},
                  {"SetAllowedVariables $s [1]", kErrorNotATextArray},
                  {"GetAllowedMethods $s [1]", kErrorNotATextArray},
                  {"SetAllowedCommands $s 1", kErrorBadArrayKind},
                  {"GetAllowedCommands $s 1", kErrorBadArrayKind}});
}

}  // namespace
