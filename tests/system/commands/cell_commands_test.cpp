// Values, formulas, bindings and arrays.

#include "devhost/database/database.h"
#include "devhost/services/pictures.h"
#include "system/command_fixture.h"

namespace {

using devhost::Value;
using CellCommands = CommandTest;

// Each row sets the same cell and reads it in six ways: type, text, number, date, time and
// Boolean. A getter of another kind gives its zero value and no error. One exception is a date
// with a time, which also reads as seconds: 0000-01-02 and 3600 give 86400 + 3600 = 90000.
TEST_F(CellCommands, AValueReadsOnlyAsItsOwnKind) {
    const std::string read_all =
        "\nprint GetCellValueType $s 1 1\nprint GetCellString $s 1 1\nprint GetCellReal $s 1 1\n"
        "print GetCellDate $s 1 1\nprint GetCellTime $s 1 1\nprint GetCellBoolean $s 1 1";
    // The text "12" becomes the number 12 of type 1, because `SetCellString` enters it as a user
    // would, while a word set by `SetCellText` stays text.
    for (const auto& [set, output] : std::initializer_list<Printed>{
             {"SetCellReal $s 1 1 2.5", "1||2.5|0000-00-00|0|0"},
             {"SetCellText $s 1 1 \"héllo\"", "2|héllo|0|0000-00-00|0|0"},
             {"SetCellString $s 1 1 \"12\"", "1||12|0000-00-00|0|0"},
             {"SetCellTime $s 1 1 90000", "3||0|0000-00-00|90000|0"},
             {"SetCellDate $s 1 1 2024-02-29", "4||0|2024-02-29|0|0"},
             {"SetCellDateTime $s 1 1 0000-01-02 3600", "5||90000|0000-01-02|3600|0"},
             {"SetCellBoolean $s 1 1 2", "6||0|0000-00-00|0|1"},
             {"SetCellString $s 1 1 \"\"", "0||0|0000-00-00|0|0"},
         }) {
        EXPECT_EQ(Run(std::string(set) + read_all), output) << set;
    }
    EXPECT_EQ(Run("SetCellDateTime $s 1 1 2026-12-31 86399\nGetCellDateTime $s 1 1 $d $t\nprint $d\n"
                  "print $t"),
              "2026-12-31|86399");
    // Rows count from 1. The failed call also resets both results, so the date and time of the
    // call before cannot be mistaken for an answer.
    EXPECT_EQ(ErrorOf("GetCellDateTime $s 1 0 $d $t"), kErrorRowOutside);
    EXPECT_EQ(Run("print $d\nprint $t"), "0000-00-00|0");
}

TEST_F(CellCommands, PicturesAreCopiedBothWays) {
    devhost::Pictures& pictures = host_.Get<devhost::Pictures>();
    const std::array<uint8_t, 3> bytes = {1, 2, 3};
    Variable(L"given") = Value::Picture(pictures.New(bytes));
    EXPECT_EQ(Run("SetCellPicture $s 1 1 $given\nprint GetCellValueType $s 1 1\nprint GetCellPicture $s 1 1"),
              "7|(picture of 3 bytes)");
    // `$none` has never been given a value; setting it leaves the cell without content, of type 0.
    EXPECT_EQ(Run("SetCellPicture $s 1 1 $none\nprint GetCellValueType $s 1 1\nprint GetCellPicture $s 1 1"),
              "0|(picture of 0 bytes)");
    Run("DeleteOffscreenArea $s");
    // The cell and the getters worked on copies. With the area deleted, only the picture held by
    // `$given` may be left.
    EXPECT_EQ(pictures.Count(), 1u);
}

TEST_F(CellCommands, Formulas) {
    // The cases build on one another. B2 sums A1 and A2 and adds 1, so entering "=2*3" in A1 makes
    // it 6 + 1 = 7. The bar at the end of the first output is the empty line for A1, which has no
    // formula. Once the attribute is set on C3, the same entry stays text.
    ExpectOutputs({
        {"SetCellFormula $s 2 2 \"=sum(a1:a2)+1\"\nprint GetCellFormula $s 2 2\n"
         "print GetCellFormula $s 1 1",
         "=SUM(A1:A2)+1|"},
        {"SetCellString $s 1 1 \"=2*3\"\nprint GetCellReal $s 2 2", "7"},
        {"SetCellAttribute $s 3 3 32 1\nSetCellString $s 3 3 \"=2*3\"\nprint GetCellString $s 3 3", "=2*3"},
    });
    // Column 2049 with row 0 is wrong in both, and the column is the one reported. `GetCellDate`
    // differs from `GetCellReal` in raising no error for a column outside the sheet.
    ExpectErrors({{"SetCellFormula $s 2 2 \"1\"", kErrorBadFormula},
                  {"SetCellFormula $s 2 2 \"\"", kErrorBadFormula},
                  {"SetCellDate $s 1 1 2026-02-31", kErrorBadChoice},
                  {"SetCellDateTime $s 1 1 2026-04-31 0", kErrorBadChoice},
                  {"SetCellReal $s 2049 0 1", kErrorColumnOutside},
                  {"SetCellReal $s 1 65536 1", kErrorRowOutside},
                  {"GetCellReal $s 2147483647 1", kErrorColumnOutside},
                  {"GetCellDate $s 2147483647 1", kErrorNone},
                  {"GetCellFormula $s 1 0", kErrorRowOutside}});
    // The refused formulas have left the one in B2 and its value as they were.
    EXPECT_EQ(Run("print GetCellReal $s 2 2"), "7");
}

TEST_F(CellCommands, BoundCellsFollowTheHost) {
    // Supplies the tables and the "Products" records that the field bindings below refer to.
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    Variable(L"whole") = Value::Integer(-7);
    // Run in order on one host. The formula in A2 doubles A1, which is bound to `v`, so it gives 3
    // for 1.5 and 8 as soon as the script assigns 4. Writing 7 to A1 goes through to `v`, and the
    // cell stays bound. In the fourth case `n` changes from a text to the number 2, so "n+1" is 3.
    ExpectOutputs({
        {"SetCellVariable $s 4 1 \"whole\"\nprint GetCellReal $s 4 1", "-7"},
        {"v = 1.5\nSetCellVariable $s 1 1 \"v\"\nSetCellFormula $s 1 2 \"=A1*2\"\n"
         "print GetCellReal $s 1 2\nv = 4.0\nprint GetCellReal $s 1 2",
         "3|8"},
        {"SetCellReal $s 1 1 7\nprint $v\nprint GetCellVariable $s 1 1\n"
         "print GetCellVariable $s 1 2",
         "7|v|"},
        // A program may mean to make a number of a text.
        {"n = \"old\"\nSetCellVariable $s 1 3 \"n\"\nSetCellReal $s 1 3 2\nprint Evaluate \"n+1\"", "3"},
        {"SetCellVariable $s 2 1 \"<>shared\"\nprint GetCellVariable $s 2 1", "<>shared"},
        {"SetCellField $s 3 1 1 2\nGetCellField $s 3 1 $t $f\nprint $t\nprint $f\n"
         "GetCellField $s 1 1 $t $f\nprint $f",
         "1|2|0"},
        // A program's block replaces a bound cell, and leaves the record alone.
        {"GotoRecord \"Products\" 1\nSetCellReal $s 6 1 9\nSelectCell $s 6 1 0\nblock = SelectionToBlob $s\n"
         "SetCellField $s 7 1 1 2\nSelectCell $s 7 1 0\nBlobToSelection $s $block 1 1 1 1\n"
         "GetCellField $s 7 1 $t $f\nprint $f\nprint GetCellReal $s 7 1",
         "0|9"},
    });
    // C1 is still bound to field 2 of table 1 from the cases above, so writing to it means writing
    // to the record. The restricted sheet comes last because nothing here lifts the restriction
    // again.
    ExpectErrors(
        {{"SetCellField $s 1 1 9 1", kErrorNoSuchField},
         // A price would become 342026, or 0. Nor can it be empty.
         {"GotoRecord \"Products\" 1\nSetCellText $s 3 1 \"3/4/2026\"", kErrorBadFormula},
         {"SetCellText $s 3 1 \"n/a\"", kErrorBadFormula},
         {"SetCellDate $s 3 1 2026-03-04", kErrorCommandFailed},
         {"GotoRecord \"Products\" 1\nSelectCell $s 3 1 0\nClearSelection $s 1 1 0 0", kErrorCommandFailed},
         {"SetCellField $s 1 1 1 8", kErrorBadFieldType},
         {"SetSheetProperty $s $Restricted 1\nSetCellString $s 1 1 \"refused\"", kErrorBadFormula}});
}

// The number of a scanned article became a stock of -2147483648. Decimals are cut.
TEST_F(CellCommands, WholeNumbersOfTheHostTakeNoneThatIsTooLarge) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    // The host's two whole-number kinds have different limits: 32767 at most for `word`,
    // 2147483647 for `long`. The other two variables hold reals that no whole number can stand
    // for.
    Variable(L"word") = Value::Integer(4);
    Variable(L"long") = Value::Long(4);
    Variable(L"endless") = Value::Real(std::numeric_limits<double>::infinity());
    Variable(L"none") = Value::Real(std::numeric_limits<double>::quiet_NaN());
    Run("GotoRecord \"Products\" 1\nSetCellVariable $s 1 1 \"word\"\n"
        "SetCellVariable $s 2 1 \"long\"\nSetCellField $s 3 1 1 3\nSetCellField $s 4 1 2 3\n"
        "GotoRecord \"Suppliers\" 1");
    const std::string read = "print $word\nprint $long\nprint GetCellReal $s 3 1\nprint GetCellTime $s 4 1";
    // Taken before the refused writes, to show afterwards that none of them changed a variable or
    // a record.
    const std::string before = Run(read);
    for (const std::string column : {"1", "2", "3", "4"}) {
        // Both numbers are out of range for every one of the four cells: the second is cut to
        // -2147483649, one below the lowest 32-bit value.
        for (const std::string number : {"3112711612198", "-2147483649.5", "$endless", "$none"})
            EXPECT_EQ(ErrorOf("SetCellReal $s " + column + " 1 " + number), kErrorBadFormula)
                << column << number;
    }
    // These would fit elsewhere but not here: 32768 is one too many for `word`, and so are 86399
    // seconds. The date with a time counts as seconds from the year 0, some 64 billion, which is
    // too much even for `long`.
    ExpectErrors({{"SetCellReal $s 1 1 32768", kErrorBadFormula},
                  {"SetCellTime $s 1 1 86399", kErrorBadFormula},
                  {"SetCellDateTime $s 2 1 2026-12-31 0", kErrorBadFormula}});
    EXPECT_EQ(Run(read), before);
    // Decimals are cut towards zero before the range is checked. So -32768.9 is accepted as -32768
    // and 2147483647.9 as 2147483647, although both lie beyond the limits as they stand.
    EXPECT_EQ(Run("SetCellReal $s 1 1 -32768.9\nSetCellReal $s 2 1 2147483647.9\nSetCellReal $s 3 1 60.9\n"
                  "SetCellReal $s 4 1 70.9\n" +
                  read),
              "-32768|2147483647|60|70");

    for (const HostKind kind : {HostKind::kIntegerArray, HostKind::kLongArray, HostKind::kTimeArray}) {
        Variable(L"a") = Value::Array(kind);
        // The value that does not fit leaves a 0 in its element and makes the command fail, but
        // the array is still filled: the second element is 7.9 cut to 7.
        EXPECT_EQ(ErrorOf("ArrayToCells $s 1 5 1 0 [3112711612198 7.9]\nCellsToArray $s 1 5 1 $a 2"),
                  kErrorCommandFailed);
        EXPECT_EQ(Run("print $a"), "0 7");
    }
}

TEST_F(CellCommands, TheTextOfACellCanBeEnteredAgain) {
    // The apostrophe marks the entry as text; without it, 007 would be entered as the number 7.
    Run("SetCellText $s 1 1 \"'007\"");
    EXPECT_EQ(
        Run("t = GetCellText $s 1 1\nprint $t\nSetCellText $s 5 1 $t\nprint GetCellText $s 5 1\n"
            "a = [\"\"]\nCellsToArray $s 1 1 1 $a 1\nArrayToCells $s 1 5 1 1 $a\nprint GetCellText $s 5 1"),
        "'007|'007|'007");
}

// With an apostrophe, no record would be found by the article number that its list shows, and what a formula
// has formatted would be stored with it.
TEST_F(CellCommands, TextsOfTheHostAndOfFormulasAreReadAsTheyAre) {
    // Three cells show the same digits as text from the host: A1 by a bound variable, A2 by a
    // formula on A1, and C5 by a linked array column. None was typed, so none may gain an
    // apostrophe when read.
    Run("codes = [\"4711\"]\ncode = \"4711\"\nSetCellVariable $s 1 1 \"code\"\n"
        "SetCellFormula $s 1 2 \"=A1\"\nInsertArrayColumns $s 3 5 [\"codes\"]");
    for (const std::string place : {"1 1", "1 2", "3 5"}) {
        EXPECT_EQ(Run("print GetCellText $s " + place + "\na = [\"\"]\nCellsToArray $s 1 " + place +
                      " $a 1\nprint $a"),
                  "4711|4711")
            << place;
    }
}

TEST_F(CellCommands, ABlockOfValuesTakesThePlaceOfBoundCells) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    // An element in braces is how a linked cell names its source, but it cannot be bound by hand
    // while no such array exists.
    ExpectErrors({{"SetCellVariable $s 1 2 \"a{2}\"", kErrorNoSuchVariable}});
    // Each of these commands covers A2. The first, for one, writes 24.5 to A1 and 7 to A2; if A2
    // stayed bound, the 7 would end up in `v`.
    for (const std::string command :
         {"ArrayToCells $s 1 1 1 0 [24.5 7]", "FieldToCells $s 1 1 1 1 1 1 2",
          "FieldsToCells $s 1 [1] [1] [1] 1 [1] [2]", "InsertReport $s 1 1 1 1 1 -1 1 2 0 1 \"\""}) {
        // A2 is bound anew every time, as the command before has removed the binding. The empty
        // first line shows that it is gone again, and 1.5 that the variable was not written.
        EXPECT_EQ(Run("v = 1.5\nSetCellVariable $s 1 2 \"v\"\n" + command +
                      "\nprint GetCellVariable $s 1 2\nprint $v"),
                  "|1.5")
            << command;
    }
}

TEST_F(CellCommands, TheLinkedRangeIsReadButNotWritten) {
    // Links B3 to B5 to the three elements of `a`.
    Run("a = [5 6 7]\nInsertArrayColumns $s 2 3 [\"a\"]");
    // B5 is the third row from B3, hence element 3. Reading the cells into another array is
    // allowed.
    EXPECT_EQ(Run("print GetCellVariable $s 2 5\nCellsToArray $s 1 2 3 $values 3\nprint $values"),
              "a{3}|5 6 7");
    // Row 6 is the first below the range and can be written. Inserting or deleting is refused
    // wherever it would shift or split the linked cells.
    ExpectErrors({{"SetCellReal $s 2 3 1", kErrorCellIsLinked},
                  {"SetCellString $s 2 5 \"x\"", kErrorCellIsLinked},
                  {"SetCellVariable $s 2 4 \"v\"", kErrorCellIsLinked},
                  {"SetCellReal $s 2 6 1", kErrorNone},
                  {"InsertColumns $s 2 1", kErrorTouchesLinkedRange},
                  {"DeleteRows $s 4 1", kErrorTouchesLinkedRange},
                  {"InsertCells $s 2 4 1 0", kErrorTouchesLinkedRange}});
}

TEST_F(CellCommands, ArraysGoDownAndAcross) {
    // The first argument after the area gives the direction, 0 across and 1 down. B2 to D2 become
    // 1, 2.5 and 3, and reading five cells from A2 adds a 0 at each end. The flag before the array
    // decides how texts go in: with 1, "=B2+C2" is a formula and gives 3.5; with 0, it stays text
    // and reads back with an apostrophe. Reading three cells also shortens `t` from four elements
    // to three.
    ExpectOutputs({
        {"ArrayToCells $s 0 2 2 0 [1 2.5 3]\nCellsToArray $s 0 1 2 $a 5\nprint $a", "0 1 2.5 3 0"},
        {"ArrayToCells $s 1 1 1 1 [\"=B2+C2\" \"x\"]\nt = [\"old\" \"old\" \"old\" \"old\"]\n"
         "CellsToArray $s 1 1 1 $t 3\nprint $t",
         "3.5 x "},
        {"ArrayToCells $s 1 1 1 0 [\"=B2+C2\"]\nprint GetCellString $s 1 1", "'=B2+C2"},
        // Cut to 14 digits, as by the function TEXT.
        {"SetCellReal $s 1 1 1234567890.12345\nt = [\"\"]\nCellsToArray $s 1 1 1 $t 1\nprint $t",
         "1234567890.1235"},
    });
    // The kind of the array decides the conversion. B2 and C2 hold 1 and 2.5: whole-number kinds
    // cut the second to 2, Booleans make 1 of it, and texts keep it.
    for (const auto& [kind, output] : {std::pair{HostKind::kIntegerArray, "1 2"},
                                       {HostKind::kLongArray, "1 2"},
                                       {HostKind::kTimeArray, "1 2"},
                                       {HostKind::kBooleanArray, "1 1"},
                                       {HostKind::kStringArray, "1 2.5"},
                                       {HostKind::kTextArray, "1 2.5"}}) {
        Variable(L"a") = Value::Array(kind);
        EXPECT_EQ(Run("CellsToArray $s 0 2 2 $a 2\nprint $a"), output) << static_cast<int>(kind);
    }
    // One cell with both parts: a date array takes the day, a time array the 36000 seconds, which
    // are 10 hours, and a text array both.
    for (const auto& [kind, output] : {std::pair{HostKind::kDateArray, "2026-12-31"},
                                       {HostKind::kTimeArray, "36000"},
                                       {HostKind::kTextArray, "12/31/2026 10:00:00"}}) {
        Variable(L"a") = Value::Array(kind);
        EXPECT_EQ(Run("SetCellDateTime $s 5 5 2026-12-31 36000\nCellsToArray $s 1 5 5 $a 1\nprint $a"),
                  output);
    }
    // A text gives an array of numbers or dates what it would be as an entry, and nothing if that is a text.
    Run("ArrayToCells $s 1 6 1 0 [\"(1,193.84)\" \"1,193.84\" \"-2.5\" \"3/4/2026\" \"1:30\" \"K1250\"]");
    // The number in parentheses, the date and "K1250" give 0 in all three kinds, while "1:30"
    // gives 90 minutes, or 5400 seconds. The real array keeps decimals; the others cut 1193.84 to
    // 1193 and -2.5 to -2.
    for (const auto& [kind, output] : {std::pair{HostKind::kRealArray, "0 1193.84 -2.5 0 5400 0"},
                                       {HostKind::kLongArray, "0 1193 -2 0 5400 0"},
                                       {HostKind::kTimeArray, "0 1193 -2 0 5400 0"}}) {
        Variable(L"a") = Value::Array(kind);
        EXPECT_EQ(Run("CellsToArray $s 1 6 1 $a 6\nprint $a"), output) << static_cast<int>(kind);
    }
    Variable(L"pictures") = Value::Array(HostKind::kPictureArray);
    // Three values across from column 2047 would need column 2049, which is outside. The cases
    // with 2147483647 make start plus count exceed 32 bits and must still be reported as outside.
    // An empty list is accepted for writing, but a size of 0 is refused for reading.
    ExpectErrors({{"ArrayToCells $s 0 2047 1 0 [1 2 3]", kErrorColumnOutside},
                  {"ArrayToCells $s 1 1 2147483647 0 [1 2]", kErrorRowOutside},
                  {"ArrayToCells $s 1 2147483647 1 0 [1]", kErrorColumnOutside},
                  {"ArrayToCells $s 0 1 1 0 5", kErrorBadArgumentData},
                  {"ArrayToCells $s 0 1 1 0 []", kErrorNone},
                  {"CellsToArray $s 1 1 1 $a 0", kErrorBadArraySize},
                  {"CellsToArray $s 1 1 2 $a 2147483647", kErrorRowOutside},
                  {"CellsToArray $s 1 1 1 $pictures 1", kErrorBadArgumentData}});
}

TEST_F(CellCommands, Names) {
    // Blanks are taken out of a name, so "unit price" is found as `unitprice` in the formula, and
    // 5 * 2 gives 10. With the last argument 0, a name is added, so B3 then has two; with 1, it
    // replaces those the cell had. The list is sorted by name, and its three arrays run in
    // parallel: `cost` is at column 2, row 3. Undo takes back only the last command, so `other`
    // returns while `unitprice` stays gone.
    ExpectOutputs({
        {"SetCellReal $s 2 3 5\nSetCellName $s 2 3 \"unit price\" 0\nprint GetCellName $s 2 3\n"
         "SetCellFormula $s 1 1 \"=unitprice*2\"\nprint GetCellReal $s 1 1",
         "unitprice|10"},
        {"SetCellName $s 2 3 \"cost\" 0\nSetCellName $s 4 5 \"other\" 1\n"
         "ListCellNames $s $c $r $n\nprint $c\nprint $r\nprint $n",
         "2 4 2|3 5 3|cost other unitprice"},
        {"SetCellName $s 2 3 \"cost\" 1\nSetCellName $s 4 5 \"\" 1\nListCellNames $s $c $r $n\n"
         "print $n",
         "cost"},
        {"RunAreaCommand $s $Undo\nListCellNames $s $c $r $n\nprint $n", "cost other"},
    });
    // Names are checked after their blanks are removed: "co st" collides with the existing `cost`,
    // and a lone blank is no name at all. "A1" would be read as a cell. In the last two cases a
    // variable already holds an array of the wrong kind: `$n` has texts and `$r` has numbers from
    // the lists above.
    ExpectErrors({{"SetCellName $s 1 1 \"co st\" 0", kErrorCellNameInUse},
                  {"SetCellName $s 1 1 \"A1\" 0", kErrorBadCellName},
                  {"SetCellName $s 1 1 \"\" 0", kErrorBadCellName},
                  {"SetCellName $s 1 1 \" \" 1", kErrorBadCellName},
                  {"SetCellName $s 1 0 \"x\" 0", kErrorRowOutside},
                  {"ListCellNames $s $n $r $n", kErrorNotANumericArray},
                  {"ListCellNames $s $c $r $r", kErrorNotATextArray}});
}

}  // namespace
