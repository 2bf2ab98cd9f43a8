// Errors, call-backs, areas and options.

#include "abi/command_table.h"
#include "system/command_fixture.h"

namespace {

using devhost::Value;
using Arguments = std::vector<Value>;
using Dispatcher = CommandTest;
using AreaCommands = CommandTest;

TEST_F(Dispatcher, RefusesNumbersWithoutACommand) {
    for (const char* number : {"0", "11", "18", "44", "270", "1999", "2001", "2147483647"}) {
        EXPECT_EQ(ErrorOf(number), 1) << number;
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
        // Error 1 is for the commands that are not available.
        EXPECT_TRUE(does_nothing ? error == 0 : error == 14 || error == 1) << line << ": " << error;
    }
}

TEST_F(Dispatcher, RemembersTheLastErrorUntilTheNextCommand) {
    const std::string_view codes = "25 0 $all $text\n25 $s $own $text\nprint $all\nprint $own";
    ErrorOf("GetCellReal $s 1 0");
    EXPECT_EQ(Run(codes), "61|61");
    EXPECT_EQ(Run("print $text"), "The row lies outside the sheet.");
    // An error that is raised directly does not reach the sheet.
    ErrorOf("GetColumnWidth $s -1");
    EXPECT_EQ(Run(codes), "60|0");
    ErrorOf("InsertRows $s 1 0");
    EXPECT_EQ(Run(codes), "64|64");
    Run("RefreshArea $s");
    EXPECT_EQ(Run(codes), "0|0");
    EXPECT_EQ(Run("25 99 $own $text\nprint $own"), "14");
}

TEST_F(Dispatcher, AFailedCommandAnswersAnEmptyResult) {
    ErrorOf(
        "t = GetCellText $s 0 0\nd = GetCellDate $s 0 0\np = GetCellPicture $s 0 0\nb = DocumentToBlob 7");
    EXPECT_EQ(Run("print $t\nprint $d"), "|0000-00-00");
    EXPECT_NE(Variable(L"p").Record().picture, nullptr);
    EXPECT_NE(Variable(L"b").Record().blob.handle, nullptr);
    EXPECT_TRUE(Variable(L"b").AsBytes().empty());
}

TEST_F(Dispatcher, AnyOtherExceptionIsError1) {
    const WideServiceSpy failing(Service::kGetProcessVariable, [](auto&) { throw std::bad_alloc(); });
    EXPECT_EQ(ErrorOf("SetCellVariable $s 1 1 \"v\"\nGetCellReal $s 1 1"), 1);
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
    EXPECT_EQ(calls[0][2].AsText(), L"The column lies outside the sheet.");
    EXPECT_EQ(calls[1][0].AsLong(), 0);
}

TEST_F(Dispatcher, TheErrorMethodMayFailAndRemoveItself) {
    int calls = 0;
    DefineMethod(L"OnError", [&](const Arguments&) {
        ++calls;
        EXPECT_EQ(ErrorOf("RefreshArea 99\nSetErrorMethod \"\""), 14);
        return Value();
    });
    Run("SetErrorMethod \"OnError\"\n11");
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(ErrorOf("11"), 1);
}

TEST_F(AreaCommands, AMethodMayDeleteTheAreaOnWhichACommandRuns) {
    DefineMethod(L"OnSelection", [&](const Arguments&) {
        Run("SetEventMethod $s 7 \"\"\nDeleteOffscreenArea $s");
        return Value();
    });
    Run("SetEventMethod $s 7 \"OnSelection\"\nSelectRange $s 1 1 3 3 0");
    ExpectErrors({{"RefreshArea $s", 14}, {"DeleteOffscreenArea $s", 14}});
}

TEST_F(AreaCommands, KeepMethodsForOneAreaAndForAll) {
    ExpectOutputs({
        {"19 0 15 \"All\"\n19 $s 15 \"Own\"\nprint 20 0 15\nprint 20 $s 15\nprint 20 $s 14", "All|Own|"},
        {"21 -1 8 \"All\"\n21 $s 235 \"Own\"\nprint 22 0 8\nprint 22 $s 235\nprint 22 $s 8", "All|Own|"},
        {"19 0 15 \"\"\n21 $s 235 \"\"\nprint 20 0 15\nprint 22 $s 235", "|"},
    });
    ExpectErrors({{"19 99 16 \"x\"", 5},
                  {"20 0 -1", 5},
                  {"21 $s 9 \"x\"", 2},
                  {"22 0 236", 2},
                  {"30 $s 8", 2},
                  {"31 $s 137 1", 2},
                  {"32 $s 0 $e $v $n", 2}});
}

TEST_F(AreaCommands, ADisabledCommandIsSkipped) {
    Run("SelectCell $s 1 1 0");
    ExpectOutputs({
        {"31 $s 0 0\n30 $s 185\nprint 84 $s 1 1 0\n32 $s 185 $on $value $name\nprint $on\nprint $name",
         "0|0|Lock Cells"},
        // Once they are locked, the command no longer applies.
        {"31 $s 185 1\n30 $s 185\nprint 84 $s 1 1 0\n32 $s 185 $on $value $name\nprint $on\n32 $s 119 $on "
         "$value $name\nprint $value",
         "1|0|1"},
    });
}

TEST_F(AreaCommands, OptionsAndTheirDefaults) {
    ExpectOutputs({
        {"7 $s \"Budget\"\nprint 8 $s\nt = 2\nprint 8 $t", "Budget|Untitled 2"},
        {"5 $s 39 1\nprint 6 $s 39\n5 $s 36 57\nprint 6 $s 36", "0|57"},
        {"5 0 15 2\n5 0 38 1\nt = 2\nprint 6 $t 15\nprint 6 $s 15", "2|0"},
        {"print 27 2\nprint 27 3\n26 2 10\n26 3 20\nt = 2\nprint 40 $t 0\nprint 40 $t 1", "2048|65535|10|20"},
        {"26 4 65537\n26 6 0\nprint 27 4\nprint 27 5\nprint 27 6\nprint 27 0", "1|100|0|1"},
    });
    ExpectErrors({{"5 0 40 1", 28},
                  {"5 0 0 10", 30},
                  {"5 0 10 1", 29},
                  {"5 $s 38 1", 28},
                  {"5 $s 8 5", 32},
                  {"6 $s 41", 28},
                  {"26 7 0", 28},
                  {"27 -1", 28}});
}

TEST_F(AreaCommands, ColoursAndThePalette) {
    ExpectOutputs({
        {"c = MakeColor 1 2 255\nprint $c\nSplitColor $c $r $g $b\nprint $r\nprint $g\nprint $b",
         "16712193|1|2|255"},
        {"print 249 0\nprint 249 1\nprint 249 255", "16777215|13434879|0"},
        {"print 248 13434879\nprint 248 13500414\nprint 248 65793", "1|1|255"},
    });
    ExpectErrors({{"249 256", 46}, {"249 -1", 46}});
}

TEST_F(AreaCommands, NameListsComeBackWhole) {
    for (const wchar_t* name : {L"First", L"Second"})
        DefineMethod(name, [](const Arguments&) { return Value(); });
    ExpectOutputs({
        {"a = [\"kept\"]\n265 $s $a\nprint $a", "kept"},
        {"264 $s [\"b\" \"C\" \"a\"]\n265 $s $a\nprint $a", "a b C"},
        {"266 $s [\"Second\" \"First\"]\n267 $s $methods\nprint $methods", "First Second"},
        {"268 $s [30 4]\n269 $s $commands\nprint $commands", "4 30"},
        {"254 $s [\"drag\"]\n256 $s [\"drop\" \"too\"]\n255 $s $a\nprint $a\n257 $s $a\nprint $a",
         "drag|drop too"},
    });
    ExpectErrors({{"254 $s [1]", 9},
                  {"257 $s [1]", 9},
                  {"264 $s [1]", 9},
                  {"267 $s [1]", 9},
                  {"268 $s 1", 7},
                  {"269 $s 1", 7}});
}

}  // namespace
