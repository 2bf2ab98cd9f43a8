// Values, formulas, bindings and arrays.

#include "devhost/database/database.h"
#include "devhost/services/pictures.h"
#include "system/command_fixture.h"

namespace {

using devhost::Value;
using CellCommands = CommandTest;

TEST_F(CellCommands, AValueReadsOnlyAsItsOwnKind) {
    const std::string read_all =
        "\nprint 94 $s 1 1\nprint 96 $s 1 1\nprint 100 $s 1 1\nprint 102 $s 1 1\nprint 104 $s 1 1\nprint 108 "
        "$s 1 1";
    for (const auto& [set, output] : std::initializer_list<Printed>{
             {"99 $s 1 1 2.5", "1||2.5|0000-00-00|0|0"},
             {"97 $s 1 1 \"héllo\"", "2|héllo|0|0000-00-00|0|0"},
             {"95 $s 1 1 \"12\"", "1||12|0000-00-00|0|0"},
             {"103 $s 1 1 90000", "3||0|0000-00-00|90000|0"},
             {"101 $s 1 1 2024-02-29", "4||0|2024-02-29|0|0"},
             {"105 $s 1 1 0000-01-02 3600", "5||90000|0000-01-02|3600|0"},
             {"107 $s 1 1 2", "6||0|0000-00-00|0|1"},
             {"95 $s 1 1 \"\"", "0||0|0000-00-00|0|0"},
         }) {
        EXPECT_EQ(Run(std::string(set) + read_all), output) << set;
    }
    EXPECT_EQ(Run("105 $s 1 1 2026-12-31 86399\n106 $s 1 1 $d $t\nprint $d\nprint $t"), "2026-12-31|86399");
    EXPECT_EQ(ErrorOf("106 $s 1 0 $d $t"), 61);
    EXPECT_EQ(Run("print $d\nprint $t"), "0000-00-00|0");
}

TEST_F(CellCommands, PicturesAreCopiedBothWays) {
    devhost::Pictures& pictures = host_.Get<devhost::Pictures>();
    const std::array<uint8_t, 3> bytes = {1, 2, 3};
    Variable(L"given") = Value::Picture(pictures.New(bytes));
    EXPECT_EQ(Run("109 $s 1 1 $given\nprint 94 $s 1 1\nprint 110 $s 1 1"), "7|(picture of 3 bytes)");
    EXPECT_EQ(Run("109 $s 1 1 $none\nprint 94 $s 1 1\nprint 110 $s 1 1"), "0|(picture of 0 bytes)");
    Run("3 $s");
    EXPECT_EQ(pictures.Count(), 1u);
}

TEST_F(CellCommands, Formulas) {
    ExpectOutputs({
        {"123 $s 2 2 \"=sum(a1:a2)+1\"\nprint 124 $s 2 2\nprint 124 $s 1 1", "=SUM(A1:A2)+1|"},
        {"95 $s 1 1 \"=2*3\"\nprint 100 $s 2 2", "7"},
        {"83 $s 3 3 32 1\n95 $s 3 3 \"=2*3\"\nprint 96 $s 3 3", "=2*3"},
    });
    ExpectErrors({{"123 $s 2 2 \"1\"", 66},
                  {"123 $s 2 2 \"\"", 66},
                  {"99 $s 2049 0 1", 60},
                  {"99 $s 1 65536 1", 61},
                  {"100 $s 2147483647 1", 60},
                  {"102 $s 2147483647 1", 0},
                  {"124 $s 1 0", 61}});
    EXPECT_EQ(Run("print 100 $s 2 2"), "7");
}

TEST_F(CellCommands, BoundCellsFollowTheHost) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    ExpectOutputs({
        {"v = 1.5\n119 $s 1 1 \"v\"\n123 $s 1 2 \"=A1*2\"\nprint 100 $s 1 2\nv = 4.0\nprint 100 $s 1 2",
         "3|8"},
        {"99 $s 1 1 7\nprint $v\nprint 120 $s 1 1\nprint 120 $s 1 2", "7|v|"},
        {"119 $s 2 1 \"<>shared\"\nprint 120 $s 2 1", "<>shared"},
        {"121 $s 3 1 1 2\n122 $s 3 1 $t $f\nprint $t\nprint $f\n122 $s 1 1 $t $f\nprint $f", "1|2|0"},
    });
    ExpectErrors({{"121 $s 1 1 9 1", 75}, {"121 $s 1 1 1 8", 78}, {"39 $s 3 1\n95 $s 1 1 \"refused\"", 66}});
}

TEST_F(CellCommands, TheLinkedRangeIsReadButNotWritten) {
    Run("a = [5 6 7]\nInsertArrayColumns $s 2 3 [\"a\"]");
    EXPECT_EQ(Run("print 120 $s 2 5\n128 $s 1 2 3 $copy 3\nprint $copy"), "a{3}|5 6 7");
    ExpectErrors({{"99 $s 2 3 1", 62},
                  {"95 $s 2 5 \"x\"", 62},
                  {"119 $s 2 4 \"v\"", 62},
                  {"99 $s 2 6 1", 0},
                  {"63 $s 2 1", 86},
                  {"74 $s 4 1", 86},
                  {"80 $s 2 4 1 0", 86}});
}

TEST_F(CellCommands, ArraysGoDownAndAcross) {
    ExpectOutputs({
        {"127 $s 0 2 2 0 [1 2.5 3]\n128 $s 0 1 2 $a 5\nprint $a", "0 1 2.5 3 0"},
        {"127 $s 1 1 1 1 [\"=B2+C2\" \"x\"]\nt = [\"old\" \"old\" \"old\" \"old\"]\n128 $s 1 1 1 $t 3\nprint "
         "$t",
         "3.5 x "},
        {"127 $s 1 1 1 0 [\"=B2+C2\"]\nprint 96 $s 1 1", "=B2+C2"},
    });
    for (const auto& [kind, output] : {std::pair{HostKind::kIntegerArray, "1 2"},
                                       {HostKind::kLongArray, "1 2"},
                                       {HostKind::kTimeArray, "1 2"},
                                       {HostKind::kBooleanArray, "1 1"},
                                       {HostKind::kStringArray, "1 2.5"},
                                       {HostKind::kTextArray, "1 2.5"}}) {
        Variable(L"a") = Value::Array(kind);
        EXPECT_EQ(Run("128 $s 0 2 2 $a 2\nprint $a"), output) << static_cast<int>(kind);
    }
    Variable(L"pictures") = Value::Array(HostKind::kPictureArray);
    ExpectErrors({{"127 $s 0 2047 1 0 [1 2 3]", 60},
                  {"127 $s 1 1 2147483647 0 [1 2]", 61},
                  {"127 $s 1 2147483647 1 0 [1]", 60},
                  {"127 $s 0 1 1 0 5", 12},
                  {"127 $s 0 1 1 0 []", 0},
                  {"128 $s 1 1 1 $a 0", 10},
                  {"128 $s 1 1 2 $a 2147483647", 61},
                  {"128 $s 1 1 1 $pictures 1", 12}});
}

TEST_F(CellCommands, Names) {
    ExpectOutputs({
        {"99 $s 2 3 5\n87 $s 2 3 \"unit price\" 0\nprint 88 $s 2 3\n123 $s 1 1 \"=unitprice*2\"\nprint 100 "
         "$s 1 1",
         "unitprice|10"},
        {"87 $s 2 3 \"cost\" 0\n87 $s 4 5 \"other\" 1\n89 $s $c $r $n\nprint $c\nprint $r\nprint $n",
         "2 4 2|3 5 3|cost other unitprice"},
        {"87 $s 2 3 \"cost\" 1\n87 $s 4 5 \"\" 1\n89 $s $c $r $n\nprint $n", "cost"},
        {"30 $s 1\n89 $s $c $r $n\nprint $n", "cost other"},
    });
    ExpectErrors({{"87 $s 1 1 \"co st\" 0", 70},
                  {"87 $s 1 1 \"A1\" 0", 69},
                  {"87 $s 1 1 \"\" 0", 69},
                  {"87 $s 1 1 \" \" 1", 69},
                  {"87 $s 1 0 \"x\" 0", 61},
                  {"89 $s $n $r $n", 8},
                  {"89 $s $c $r $r", 9}});
}

}  // namespace
