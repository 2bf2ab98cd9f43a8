// Columns, rows, panes and the selection.

#include "devhost/window/area_window.h"
#include "system/command_fixture.h"

namespace {

using LineCommands = CommandTest;
using SelectionCommands = CommandTest;

TEST_F(LineCommands, SizesTitlesAndProperties) {
    ExpectOutputs({
        {"65 $s 0 0 50\n65 $s 2 3 0\nprint 66 $s 0\nprint 66 $s 1\nprint 66 $s 3", "50|50|0"},
        {"75 $s 4 4 32000\nprint 76 $s 4\nprint 84 $s 1 4 101", "32000|32000"},
        {"85 $s 1 1 2147483647 1 100 60\n85 $s 9 1 2147483647 1 100 70\nprint 66 $s 0\nprint 66 $s 2048",
         "60|70"},
        {"67 $s 27 \"Name\"\n68 $s 27 $t\nprint $t\n67 $s 27 \"\"\n68 $s 27 $t\nprint $t", "Name|AA"},
        {"77 $s 2 \"Sum\"\nprint 78 $s 2\nprint 78 $s 3", "Sum|3"},
        {"39 $s 4 256\nprint 40 $s 4\n39 $s 3 5\nprint 40 $s 3\nprint 40 $s 4\nprint 40 $s 2", "0|1|1|0"},
        {"39 $s 0 0\n63 $s 5 2\nprint 40 $s 0", "2"},
    });
    ExpectErrors({{"39 $s 0 -1", 60},
                  {"39 $s 1 268435456", 61},
                  {"39 $s 2 0", 29},
                  {"39 $s 5 0", 28},
                  {"40 $s 5", 28},
                  {"65 $s 0 1 10", 60},
                  {"65 $s 1 1 32001", 67},
                  {"75 $s 2 1 10", 61},
                  {"75 $s 1 1 -1", 68},
                  {"66 $s 3", 60},
                  {"67 $s 2147483647 \"x\"", 60},
                  {"78 $s 0", 61}});
}

TEST_F(LineCommands, CountsThatNameNoPlaceAreRefused) {
    ExpectErrors({{"63 $s 2049 1", 60},
                  {"63 $s 1 0", 64},
                  {"73 $s 2 2147483647", 64},
                  {"64 $s 2048 2", 60},
                  {"64 $s 5 0", 60},
                  {"74 $s 2 2147483647", 61},
                  {"74 $s 5 -1", 61},
                  {"80 $s 1 1 -1 0", 60},
                  {"80 $s 2147483647 1 1 0", 60},
                  {"80 $s 1 2 65534 1", 61},
                  {"81 $s 1 1 0 3", 61},
                  {"80 $s 1 1 1 2", 5},
                  {"81 $s 1 1 1 1", 5}});
    EXPECT_EQ(Run("print 40 $s 0\nprint 40 $s 1"), "2048|65535");
}

TEST_F(LineCommands, EachShiftIsOneUndoStep) {
    Run("SelectCell $s 9 9 0\n127 $s 0 1 1 0 [1 2 3]\n127 $s 1 1 2 0 [4 5]");
    const std::string look = "\n128 $s 0 1 1 $a 4\nprint $a\n128 $s 1 1 1 $a 4\nprint $a";
    for (const auto& [shift, output] : std::initializer_list<Printed>{
             {"InsertColumns $s 2 1", "1 0 2 3|1 4 5 0"},
             {"DeleteColumns $s 1 2", "3 0 0 0|3 0 0 0"},
             {"InsertRows $s 1 1", "0 0 0 0|0 1 4 5"},
             {"DeleteRows $s 2 1", "1 2 3 0|1 5 0 0"},
             {"InsertCells $s 1 1 1 0", "0 1 2 3|0 4 5 0"},
             {"InsertCells $s 1 2 1 1", "1 2 3 0|1 0 4 5"},
             {"DeleteCells $s 1 1 2 2", "3 0 0 0|3 4 5 0"},
             {"DeleteCells $s 1 1 1 3", "4 2 3 0|4 5 0 0"},
         }) {
        EXPECT_EQ(Run(std::string(shift) + look), output) << shift;
        EXPECT_EQ(Run("RunAreaCommand $s 1" + look), "1 2 3 0|1 4 5 0") << shift;
    }
}

TEST_F(LineCommands, AShiftThatIsNotRecordedEmptiesTheHistory) {
    const std::string can_undo = "\nGetAreaCommandState $s 1 $enabled $value $name\nprint $enabled";
    for (const char* shift : {"39 $s 1 10", "5 $s 39 0\nInsertRows $s 1 1\n5 $s 39 1"}) {
        EXPECT_EQ(Run("SetCellReal $s 1 5 1" + can_undo), "1");
        EXPECT_EQ(Run(shift + can_undo), "0") << shift;
    }
}

TEST_F(SelectionCommands, TheCurrentCell) {
    const std::string where = "\nprint $c\nprint $r";
    EXPECT_EQ(Run("SelectAll $s 1\n146 $s $c $r" + where), "0|0");
    EXPECT_EQ(Run("148 $s 0 $c $r" + where), "1|1");
    EXPECT_EQ(Run("149 $s 2 3\n150 $s 0\n150 $s 1\n146 $s $c $r" + where), "3|4");
    EXPECT_EQ(Run("151 $s $c $r" + where), "3|3");
    EXPECT_EQ(Run("150 $s 2\n150 $s 3\n147 $s\n152 $s\n99 $s 2 2 1\n148 $s 3 $c $r" + where), "2|1");
    EXPECT_EQ(Run("182 $s 5 6 0\n146 $s $c $r" + where), "1|5");
    EXPECT_EQ(Run("174 $s 1 1 0\n174 $s 1 1 2\n146 $s $c $r" + where), "0|0");
    ExpectErrors({{"148 $s 4 $c $r", 5}, {"150 $s -1", 39}, {"149 $s 1 0", 61}});
}

TEST_F(SelectionCommands, Ranges) {
    ExpectOutputs({
        {"176 $s 1 1 2 2 0\n176 $s 3 1 3 5 1\nprint 177 $s 1 1 3 2\nprint 177 $s 1 1 3 3\nprint 175 $s 3 5",
         "1|0|1"},
        {"180 $s 2 3 0\n179 $s $l $t $r $b\nprint $r\nprint $b\nprint 181 $s 3\nprint 183 $s 1",
         "3|65535|1|0"},
        {"178 $s [1 5] [1 5] [2 6] [2 6] 0\n178 $s [5] [5] [6] [5] 2\nprint 175 $s 5 5\nprint 175 $s 5 6",
         "0|1"},
        {"184 $s 0\nprint 185 $s\nprint 183 $s 9\n182 $s 9 9 2\nprint 185 $s\n184 $s 1\n179 $s $l $t $r "
         "$b\nprint $l",
         "1|1|0|"},
    });
    ExpectErrors({{"174 $s 0 0 3", 31},
                  {"175 $s 0 1", 60},
                  {"176 $s 2 1 1 1 0", 63},
                  {"176 $s 2 1 2147483647 1 0", 0},
                  {"177 $s 1 1 1 65536", 63},
                  {"178 $s [\"1\"] [1] [1] [1] 0", 8},
                  {"178 $s [] [] [] [] 0", 10},
                  {"178 $s [1] [1] [1] [1 2] 0", 11},
                  {"178 $s [1 0] [1 1] [1 1] [1 1] 0", 63},
                  {"179 $s $l $t $r [\"\"]", 8},
                  {"180 $s 2 1 0", 60},
                  {"182 $s 1 65536 0", 61},
                  {"181 $s 0", 60},
                  {"184 $s 2", 31}});
}

class PaneCommands : public CommandTest {
protected:
    PaneCommands() {
        Variable(L"s") = devhost::Value::Long(static_cast<int32_t>(window_.Reference()));
        Run("SetAreaOption $s 37 0\nSetColumnsWidth $s 0 0 50\nSetRowsHeight $s 0 0 20");
    }

    devhost::AreaWindow window_{host_, L"Panes"};
};

TEST_F(PaneCommands, SplittingAndFreezing) {
    ExpectErrors({{"45 $s 1", 0},
                  {"48 $s 1", 57},
                  {"48 $s 0", 55},
                  {"56 $s 2", 56},
                  {"47 $s 1 5000 0", 58},
                  {"55 $s 1 -100 0", 59},
                  {"10 $s 3", 5}});
    EXPECT_EQ(Run("47 $s 1 200 0\n47 $s 2 200 1\n55 $s 1 100 0\nprint 10 $s 1\nprint 10 $s 2"), "2|1");
    EXPECT_EQ(Run("print 50 $s 1 3\nprint 58 $s 1 3\nprint 50 $s 2 1\nprint 50 $s 1 1"), "200|100|1|0");
    ExpectErrors({{"45 $s 0", 91}, {"48 $s 2\n45 $s 0", 0}, {"47 $s 9 100 0", 92}, {"46 $s\n56 $s 1", 0}});
    EXPECT_EQ(Run("print 10 $s 1\nprint 10 $s 2"), "1|0");
}

TEST_F(PaneCommands, Properties) {
    Run("47 $s 1 200 0\n55 $s 1 100 0");
    ExpectOutputs({
        {"49 $s 1 3 225\nprint 50 $s 1 3\nprint 50 $s 1 5", "225|5"},
        {"49 $s 1 5 3\nprint 50 $s 1 5\n57 $s 1 5 4\nprint 58 $s 1 5", "3|4"},
        {"49 $s 2 4 11\nprint 50 $s 2 4\nprint 50 $s 2 6\nprint 50 $s 1 4", "11|500|1"},
        {"57 $s 2 6 200\n57 $s 2 7 40\nprint 58 $s 2 4\n57 $s 2 4 100\nprint 58 $s 2 6", "13|1980"},
        {"49 $s 2 2 0\nprint 50 $s 2 2\n49 $s 2 2 1\nprint 50 $s 2 2", "0|1"},
        {"57 $s 1 0 1\n57 $s 1 1 1\nprint 58 $s 1 0\nprint 58 $s 2 0\nprint 58 $s 1 1", "1|0|1"},
    });
    ExpectErrors({{"49 $s 1 3 5000", 67},
                  {"49 $s 2 3 2000", 67},
                  {"57 $s 1 3 -1", 68},
                  {"57 $s 1 4 0", 61},
                  {"49 $s 1 5 2049", 60},
                  {"50 $s 1 7", 28},
                  {"49 $s 1 8 0", 28},
                  {"49 $s 1 6 -2147483648", 0}});
}

TEST_F(PaneCommands, ScrollingTheCurrentPane) {
    const std::string position = "\nprint 50 $s 1 6\nprint 58 $s 1 6";
    EXPECT_EQ(Run("9 $s 3 11 2" + position), "100|200");
    EXPECT_EQ(Run("9 $s 50 -40 1" + position), "150|160");
    EXPECT_EQ(Run("9 $s 0 20 0" + position), "0|20");
    ExpectErrors({{"9 $s 0 0 3", 5}, {"9 $s 0 1 2", 60}, {"9 $s 2147483647 2147483647 1", 0}});
}

}  // namespace
