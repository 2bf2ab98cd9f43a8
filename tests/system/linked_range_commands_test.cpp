/*
 * Runs the commands that copy table fields into cells or link a range of the sheet to arrays or
 * fields, and checks what they show, refuse and leave alone. The fixture provides two tables and a
 * few arrays; scripts link them to $s, change the source or the cells around it, and read cells
 * back. Refusals come in two kinds: kErrorCellIsLinked for storing into a linked cell,
 * kErrorTouchesLinkedRange for moving, deleting or sorting cells in a way that would disturb the
 * list. After a refusal or an Undo, tests read the cells again to show that nothing was left half
 * done.
 */
#include <tuple>

#include "devhost/database/database.h"
#include "system/command_fixture.h"

namespace {

/// Table 1, [Items], has a name, a price, a BLOB and a time, and three records. Table 2 has no records.
class LinkedRangeCommands : public CommandTest {
protected:
    LinkedRangeCommands() {
        using devhost::Value;
        auto& database = host_.Get<devhost::Database>();
        devhost::Table& items = database.AddTable(L"Items", {{L"Name", HostKind::kText},
                                                             {L"Price", HostKind::kReal},
                                                             {L"Data", HostKind::kBlob},
                                                             {L"Due", HostKind::kTime}});
        items.AddRecord({Value::Text(L"nut"), Value::Real(1), {}, Value::Time(3661)});
        // The shorter lists leave the last fields of these records without a value. The third name
        // looks like a formula, which shows where a text is evaluated and where it is taken as it
        // stands.
        items.AddRecord({Value::Text(L"bolt"), Value::Real(2)});
        items.AddRecord({Value::Text(L"=2*3"), Value::Real(4)});
        database.AddTable(L"Empty", {{L"Name", HostKind::kText}});
        // The first three arrays have equal sizes and can stand side by side in one list. The
        // fourth has one element more, for the cases in which sizes must be refused.
        Run("a = [1 2]\nb = [3 4]\nc = [5 6]\nlonger = [1 2 3]");
    }

    /// The numbers of the first columns of a row.
    std::string Numbers(int row, int columns) {
        // A cell with a text or nothing in it counts as 0 in the result, so "0" for a name column
        // does not mean that it is blank.
        std::string script;
        for (int column = 1; column <= columns; ++column) {
            script += "print GetCellReal $s " + std::to_string(column) + ' ' + std::to_string(row) + '\n';
        }
        return Run(script);
    }
};

TEST_F(LinkedRangeCommands, CopyFieldsIntoCells) {
    // The leading 0 lays the three records side by side in a row. In row 1 the third name is
    // evaluated to 6; the call for row 2 differs in the flag after the cell, and there the name
    // stays a text and reads as 0.
    Run("FieldToCells $s 0 1 1 0 1 1 1");
    Run("FieldToCells $s 0 1 2 1 1 1 1");
    EXPECT_EQ(Numbers(1, 3), "0|0|6");
    EXPECT_EQ(Numbers(2, 3), "0|0|0");
    // The columns start in rows 5 and 6, so row 7 shows the third price, 4, in the first and the
    // second price, 2, in the other.
    Run("FieldsToCells $s 1 [1 2] [5 6] [0 0] 1 [1 1] [2 2]");
    EXPECT_EQ(Numbers(7, 2), "4|2");
    Run("FieldToCells $s 1 1 9 1 1 1 4\nFieldsToCells $s 1 [2] [9] [0] 1 [1] [4]");
    EXPECT_EQ(Run("print GetCellTime $s 1 9\nprint GetCellTime $s 2 9"), "3661|3661");

    // Three records need three cells, so a start at column 2047 would end at 2049, and one at the
    // largest 32-bit row would run past the range of the number. Both are refused.
    ExpectErrors({
        {"FieldToCells $s 1 1 1 0 3 1 1", kErrorNoSuchTable},
        {"FieldToCells $s 1 1 1 0 1 1 9", kErrorUnusableField},
        {"FieldToCells $s 1 1 1 0 1 1 3", kErrorBadFieldType},
        {"FieldToCells $s 1 1 1 0 2 2 1", kErrorEmptySelection},
        {"FieldToCells $s 0 2047 1 0 1 1 1", kErrorColumnOutside},
        {"FieldToCells $s 1 1 2147483647 0 1 1 1", kErrorRowOutside},
        {"FieldsToCells $s 1 [1 2] [1] [0 0] 1 [1 1] [2 2]", kErrorArraySizesDiffer},
        {"FieldsToCells $s 1 [1 2] [12 12] [0 0] 1 [1 1] [2 9]", kErrorBadFieldType},
    });
    // In the last call above, the first field is sound and the second is not. Row 12 stays blank
    // because the fields are checked before a cell is written; otherwise the first price, 1, would
    // stand here.
    EXPECT_EQ(Numbers(12, 1), "0");
}

TEST_F(LinkedRangeCommands, CheckTheFieldsOfAReport) {
    ExpectErrors({
        {R"(InsertReport $s 0 1 1 1 1 0 1 2 0 0 "")", kErrorColumnOutside},
        {R"(InsertReport $s 1 1 3 1 1 0 1 2 0 0 "")", kErrorNoSuchTable},
        {R"(InsertReport $s 1 1 1 1 9 0 1 2 0 0 "")", kErrorBadFieldType},
        {R"(InsertReport $s 1 1 1 1 1 1 1 1 0 0 "")", kErrorBadMode},
        {R"(InsertReport $s 1 1 1 1 1 5 1 2 0 0 "")", kErrorBadMode},
        {R"(InsertReportOfFields $s 1 1 1 1 9 [0] [1] [2] 0 0 "")", kErrorUnusableField},
        {R"(InsertReportOfFields $s 1 1 1 1 1 [0 0] [1] [2] 0 0 "")", kErrorArraySizesDiffer},
    });
    // Other modes are as 1.
    const auto report_in_mode = [&](const std::string& mode) {
        // The mode also becomes the last digit of the column: mode 9 goes to column 29, mode 1 to
        // 21 and mode 0 to 20. So the reports do not overwrite each other, and their first three
        // rows can be compared.
        const std::string at = " $s 2" + mode;
        return Run("InsertReport" + at + " 1 1 1 1 0 1 2 0 " + mode + R"( "")" + "\nprint GetCellText" + at +
                   " 1\nprint GetCellText" + at + " 2\nprint GetCellText" + at + " 3");
    };
    EXPECT_EQ(report_in_mode("9"), report_in_mode("1"));
    // Without this, the comparison above would also hold if the mode had no effect at all.
    EXPECT_NE(report_in_mode("9"), report_in_mode("0"));
}

TEST_F(LinkedRangeCommands, InsertAndRemoveColumnsWhereTheRangeStands) {
    // The b column goes in between a and c. LinkArrays then adds a column on the right, since the
    // list already shows arrays; over a list of table fields it replaces the source, as in the
    // test ChangeTheSourceOnlyWhenTheNewOneIsSound. Row 4 holds the second elements: 2, 4, 6 and
    // again 2.
    Run(R"(InsertArrayColumns $s 1 3 ["a" "c"])");
    Run(R"(InsertArrayColumns $s 2 3 ["b"])");
    Run(R"(LinkArrays $s ["a"])");
    Run("SetCellReal $s 5 4 9");
    EXPECT_EQ(Numbers(4, 5), "2|4|6|2|9");
    // The first two linked columns go and the others close up to 6 and 2. The 9 in column 5 is no
    // part of the list and does not move.
    Run("RemoveLinkedColumns $s 1 2");
    EXPECT_EQ(Numbers(4, 5), "6|2|0|0|9");

    // The list starts in row 3, so columns cannot be inserted at row 1. From column 2, a count of
    // 2147483647 would end one past the largest 32-bit number, while from column 1 it just fits,
    // as used below. Deleting touches the list even with a count of 0.
    ExpectErrors({
        {R"(InsertArrayColumns $s 1 1 ["a"])", kErrorNotFirstLinkedRow},
        {R"(InsertArrayColumns $s 0 3 ["a"])", kErrorColumnOutside},
        {R"(LinkArrays $s ["longer"])", kErrorArraySizesDiffer},
        {R"(LinkArrays $s ["nothing"])", kErrorNoSuchVariable},
        {"RemoveLinkedColumns $s 2 2147483647", kErrorColumnOutside},
        {"DeleteColumns $s 1 0", kErrorTouchesLinkedRange},
        {"DeleteRows $s 3 0", kErrorTouchesLinkedRange},
    });

    // A count of 0 is accepted here and removes nothing.
    Run("RemoveLinkedColumns $s 2 0");
    EXPECT_EQ(Numbers(4, 2), "6|2");
    Run("RemoveLinkedColumns $s 1 2147483647");  // To the end of the sheet.
    EXPECT_EQ(Numbers(4, 5), "0|0|0|0|9");
}

// The cells of the sheet stay as they are, and so do the formulas that read them.
TEST_F(LinkedRangeCommands, OnlyTheLinksCloseAGap) {
    // The formula keeps its text, but the c array moves from column C to B beneath it. So the sum
    // changes from 3 + 4 + 5 + 6 = 18 to 5 + 6 = 11, with column C blank.
    Run(R"x(InsertArrayColumns $s 1 3 ["a" "b" "c"]
            SetCellFormula $s 5 1 "=SUM(B3:C4)"
            RemoveLinkedColumns $s 2 1)x");
    EXPECT_EQ(Numbers(3, 3), "1|5|0");
    EXPECT_EQ(Run("print GetCellFormula $s 5 1\nprint GetCellReal $s 5 1"), "=SUM(B3:C4)|11");
}

TEST_F(LinkedRangeCommands, ChangeTheSourceOnlyWhenTheNewOneIsSound) {
    Run(R"(LinkArrays $s ["a" "b"])");
    ExpectErrors({
        {R"(LinkFields $s 3 [1] [2] [""])", kErrorNoSuchTable},
        {R"(LinkFields $s 1 [1 1] [2] [""])", kErrorArraySizesDiffer},
        {R"(LinkFields $s 1 [1] [9] [""])", kErrorNoSuchField},
        {R"(LinkFields $s 1 [1] [3] [""])", kErrorBadFieldType},
        {R"(LinkFields $s 1 [0] [7] [""])", kErrorBadCallbackType},
    });
    // Row 2 still shows the second elements of both arrays, so none of the refused calls has
    // replaced the source or a part of it.
    EXPECT_EQ(Numbers(2, 2), "2|4");

    Run(R"(LinkFields $s 1 [1] [2] [""])");
    Run(R"(InsertFieldColumns $s 1 1 1 [1] [1] [""])");
    ExpectErrors({{R"(LinkFields $s 2 [2] [1] [""])", kErrorOtherTableLinked},
                  {R"(LinkArrays $s ["a" "longer"])", kErrorArraySizesDiffer}});
    // The third name reads as 0 because a linked field is not evaluated as a formula, unlike with
    // FieldToCells.
    EXPECT_EQ(Numbers(3, 2), "0|4");

    host_.Get<devhost::Database>().FindTable(1)->Reorder({3, 2, 1});
    // The new order reaches the cells with the refresh. The third row then shows the first item,
    // whose price is 1.
    Run("RefreshLinkedRange $s");
    EXPECT_EQ(Numbers(3, 2), "0|1");
    Run(R"(LinkArrays $s ["c"])");
    // The one array with two elements replaces both field columns and all three records, so
    // nothing is left in the second column or the third row.
    EXPECT_EQ(Numbers(2, 2) + ' ' + Numbers(3, 2), "6|0 0|0");
}

/// Three rows of column A show the array `longer`, with content beside and below them.
constexpr std::string_view kLinkWithNotes = R"script(
    LinkArrays $s ["longer"]
    SetCellFormula $s 2 2 "=A2*10"
    SetCellText $s 2 3 "note"
    SetCellFormula $s 3 5 "=SUM(A1:A3)"
    saved = DocumentToBlob $s)script";
// With the array [1 2 3], this reads 2*10 = 20, the note and 1 + 2 + 3 = 6. Tests use it to show
// that the rows, their neighbours and the references still belong together.
constexpr std::string_view kReadNotes = R"(
    print GetCellReal $s 2 2
    print GetCellText $s 2 3
    print GetCellReal $s 3 5)";

// Arrays are filled, and selections made, after a form has opened, so a document's rows never depend on what
// the host has at that moment.
TEST_F(LinkedRangeCommands, ADocumentKeepsItsRowsWhateverTheHostHasWhenItOpens) {
    using devhost::Value;
    Run(kLinkWithNotes);
    const Value states[] = {Value::Text(L"no array"), Value::RealArray({}), Value::RealArray({7})};
    for (const Value& state : states) {
        SCOPED_TRACE(state.Size());
        Variable(L"longer") = state;
        // The document is saved again while the array is missing, empty or too short, and the next
        // state starts from that blob. The rows beside which something is stored must outlast
        // this, or the note would lose its place when the array is full again.
        Run("BlobToDocument $s $saved \n RefreshLinkedRange $s \n saved = DocumentToBlob $s");
        EXPECT_EQ(Run("print GetCellText $s 2 3"), "note");
        Run("BlobToDocument $s $saved \n longer = [1 2 3] \n RefreshLinkedRange $s");
        EXPECT_EQ(Run(kReadNotes), "20|note|6");
    }
}

TEST_F(LinkedRangeCommands, AnArrayShowsInARestrictedSheet) {
    Run(kLinkWithNotes);
    // No variable is allowed explicitly, and yet the linked array must show after the restricted
    // document has been opened. From here on $s is the new area, so the read below and the final
    // deletion refer to that one.
    Run(R"(SetSheetProperty $s $Restricted 1
           saved = DocumentToBlob $s
           s = NewOffscreenArea
           BlobToDocument $s $saved
           RefreshLinkedRange $s)");
    EXPECT_EQ(Run(kReadNotes), "20|note|6");
    Run("DeleteOffscreenArea $s");
}

TEST_F(LinkedRangeCommands, ARowThatAwaitsItsRecordCanBeDeleted) {
    Run(kLinkWithNotes);
    // With a single element, row 1 has its record and rows 2 and 3 wait for theirs. So row 1
    // cannot be deleted, but row 2 can, and the note moves up from B3 to B2.
    Run("longer = [1] \n BlobToDocument $s $saved");
    EXPECT_EQ(ErrorOf("DeleteRows $s 1 1"), kErrorTouchesLinkedRange);
    Run("DeleteRows $s 2 1");
    EXPECT_EQ(Run("print GetCellText $s 2 2"), "note");
    Run("RunAreaCommand $s $Undo \n longer = [1 2 3] \n RefreshLinkedRange $s");
    EXPECT_EQ(Run(kReadNotes), "20|note|6");

    Run("longer = [1] \n BlobToDocument $s $saved");
    Run("DeleteRows $s 2 1 \n longer = [1 2 3] \n RefreshLinkedRange $s");
    EXPECT_EQ(Run("print GetCellText $s 2 2") + ' ' + Numbers(3, 1), "note 3")
        << "The third record gets a new row.";
}

TEST_F(LinkedRangeCommands, AListWithoutRecordsTakesHeadings) {
    // The inserted row pushes the list down to row 2. As the table has no records and no row waits
    // for one, a text can be stored there too. NothingIsStoredWhereTheListHasOrAwaitsRecords shows
    // the opposite case.
    Run(R"(LinkFields $s 2 [2] [1] [""]
           InsertRows $s 1 1
           SetCellText $s 1 1 "Name"
           SetCellText $s 1 2 "none")");
    EXPECT_EQ(Run("print GetCellText $s 1 1\nprint GetCellText $s 1 2"), "Name|none");
}

// As an order form does, whose program goes from order to order.
TEST_F(LinkedRangeCommands, FillAListAgainAndAgainAboveWhatAProgramWritesBelowIt) {
    Run(R"(InsertFieldColumns $s 1 2 1 [1 1] [1 2] ["" ""]
           SetCellText $s 1 1 "Name"
           SetAreaOption $s 20 1
           saved = DocumentToBlob $s)");
    // Each entry has the text to look for, the number of items found, and the expected five cells
    // of column A with the total after them. Blank cells account for the spaces before the bar.
    const std::tuple<const char*, int, const char*> searches[] = {{"", 3, "Name =2*3 bolt nut Total|7"},
                                                                  {"t", 2, "Name bolt nut Total |3"},
                                                                  {"none", 0, "Name Total   |0"},
                                                                  {"nut", 1, "Name nut Total  |1"}};
    for (int round = 0; round < 20; ++round) {
        // The factor makes the searches come in the order 0, 3, 2, 1, so the list goes through 3,
        // 1, 0 and 2 records and has to shrink as well as grow.
        const auto& [text, count, shown] = searches[round * 7 % 4];
        SCOPED_TRACE(testing::Message() << round << ' ' << text);
        // Every third round opens the document anew while one item is selected, so the rows it was
        // saved with do not match the records at hand.
        if (round % 3 == 2) Run("FindRecords \"Items\" \"nut\"\nBlobToDocument $s $saved");
        const std::string below = std::to_string(count + 2);
        // The records begin in row 2, so three of them give =SUM(B2:B4). Without records the range
        // would end at B1, above its start, so a plain 0 is entered.
        const std::string total = count > 0 ? "=SUM(B2:B" + std::to_string(count + 1) + ')' : "0";
        EXPECT_EQ(ErrorOf("FindRecords \"Items\" \"" + std::string(text) + "\"\nSetCellText $s 1 " + below +
                          " \"Total\""),
                  kErrorNone);
        EXPECT_EQ(ErrorOf("SetCellText $s 2 " + below + " \"" + total + '"'), kErrorNone);
        EXPECT_EQ(ErrorOf("SortByColumn $s 1 2"), kErrorNone);
        EXPECT_EQ(Run("GotoRecord \"Items\" 1\ncells = [\"\"]\nCellsToArray $s 1 1 1 $cells 5\n"
                      "print $cells\nprint GetCellReal $s 2 " +
                      below),
                  shown);
    }
}

TEST_F(LinkedRangeCommands, NothingIsStoredWhereTheListHasOrAwaitsRecords) {
    Run(kLinkWithNotes);
    // The list has three rows each time, but the array fills three, one or none of them. A row
    // that waits for its record must refuse content just like one that shows it, or a later
    // refresh would cover what was stored there.
    for (const char* records : {"[1 2 3]", "[1]", "[]"}) {
        Run("longer = " + std::string(records) + "\nRefreshLinkedRange $s");
        for (const char* change :
             {"SetCellText $s 1 2 \"none found\"", "SetCellReal $s 1 3 5", "SetCellVariable $s 1 2 \"x\"",
              "SetCellField $s 1 2 1 1", "SetCellControl $s 1 2 1 \"x\" \"\" \"\"",
              "ArrayToCells $s 1 1 3 1 $a", "ArrayToCells $s 0 1 3 1 $a", "FieldToCells $s 1 1 2 1 1 1 1",
              "FieldsToCells $s 1 [2 1] [5 3] [0 0] 1 [1 1] [1 2]",
              "InsertReport $s 1 2 1 1 1 0 1 2 0 1 \"\""}) {
            EXPECT_EQ(ErrorOf(change), kErrorCellIsLinked) << records << change;
        }
        for (const char* change : {"InsertRows $s 1 1", "InsertRows $s 2 1", "InsertCells $s 1 2 1 1",
                                   "SortByKey $s 1 1 2 3 1 2 1"})
            EXPECT_EQ(ErrorOf(change), kErrorTouchesLinkedRange) << records << change;
    }
    Run("longer = [1 2 3]\nRefreshLinkedRange $s");
    EXPECT_EQ(Run(kReadNotes), "20|note|6");
}

TEST_F(LinkedRangeCommands, ReplacingTheSourceKeepsWhatStandsBesideIt) {
    Run(kLinkWithNotes);
    Run(R"(SetCellText $s 3 3 "kept"
           LinkFields $s 1 [1] [2] [""])");
    // The table has three records, so the row with the note stays in use and its third cell takes
    // the price 4.
    EXPECT_EQ(Run("print GetCellText $s 3 3") + ' ' + Numbers(3, 1), "kept 4");
    // Only the rows in which nothing is stored go.
    Run(R"(LinkArrays $s ["a"])");
    EXPECT_EQ(Run("print GetCellText $s 3 3") + ' ' + Numbers(2, 1), "kept 2");
    Run(R"(SetCellText $s 3 3 "" 
 SetCellText $s 2 3 "")");
}

TEST_F(LinkedRangeCommands, OtherContentReachesTheRecordsOrStaysOffThem) {
    // The block is made of a name and a formula at E1 and F1, and is pasted over the second
    // record. The formula's result, 9, goes into the price field, and one Undo must put both
    // fields back.
    Run(R"(LinkFields $s 1 [1 1] [1 2] ["" ""]
           ArrayToCells $s 0 5 1 1 ["screw" "=3*3"]
           SelectRange $s 5 1 6 1 0
           block = SelectionToBlob $s
           SelectCell $s 1 2 0
           BlobToSelection $s $block 1 1 1 1)");
    const std::string read_record = "print GetCellText $s 1 2\nprint GetCellReal $s 2 2";
    EXPECT_EQ(Run(read_record), "screw|9");
    EXPECT_EQ(Run("RunAreaCommand $s $Undo\n" + read_record), "bolt|2");

    // The report's rows push the records down, but its last line would lie on the first of them.
    EXPECT_EQ(ErrorOf(R"(InsertReport $s 1 1 1 1 1 0 1 2 1 1 "")"), kErrorCellIsLinked);
    EXPECT_EQ(ErrorOf(R"(InsertReport $s 3 1 1 1 1 0 1 2 0 1 "")"), kErrorNone);
    EXPECT_EQ(Run(read_record), "bolt|2");
}

TEST_F(LinkedRangeCommands, AColumnNeedsNoField) {
    // Field 0 makes a column that belongs to the list but shows nothing. It adds nothing to the
    // total of 1 + 2 + 4 = 7, and its blank cells still refuse a text.
    Run(R"x(LinkFields $s 1 [1 1 1] [1 0 2] ["" "" ""]
            SetCellFormula $s 5 1 "=SUM(A1:C9)")x");
    EXPECT_EQ(Run("print GetCellText $s 1 2\nprint GetCellText $s 2 2\nprint GetCellReal $s 3 2"), "bolt||2");
    EXPECT_EQ(Run("print GetCellReal $s 5 1"), "7");
    EXPECT_EQ(ErrorOf(R"(SetCellText $s 2 2 "typed")"), kErrorCellIsLinked);
}

// Else a record would be a mixture of two.
TEST_F(LinkedRangeCommands, TakeTheBlanksOfAPastedBlockToo) {
    // A2 is left blank between the two texts. Pasting must empty the second element rather than
    // skip it, and Undo has to bring back that element along with the other two.
    Run(R"(names = ["n1" "n2" "n3"]
           InsertArrayColumns $s 2 1 ["names"]
           SetCellText $s 1 1 "x"
           SetCellText $s 1 3 "z"
           SelectRange $s 1 1 1 3 0
           block = SelectionToBlob $s
           SelectCell $s 2 1 0
           BlobToSelection $s $block 1 1 1 1)");
    const std::string read = "print GetCellText $s 2 1\nprint GetCellText $s 2 2\nprint GetCellText $s 2 3";
    EXPECT_EQ(Run(read), "x||z");
    EXPECT_EQ(Run("RunAreaCommand $s $Undo\n" + read), "n1|n2|n3");
}

// No number is left beside a name that has gone.
TEST_F(LinkedRangeCommands, EmptyFieldsOfEachKindForBlanks) {
    // E1, F1 and F2 are blank and E2 holds "rod". Pasted over the first two records, the blanks
    // must empty a text field and set a number field to 0, in Undo and Redo as well.
    Run(R"(LinkFields $s 1 [1 1] [1 2] ["" ""]
           SetCellText $s 5 2 "rod"
           SelectRange $s 5 1 6 2 0
           block = SelectionToBlob $s
           SelectCell $s 1 1 0
           BlobToSelection $s $block 1 1 1 1)");
    const std::string read = R"(print GetCellText $s 1 1
                                print GetCellReal $s 2 1
                                print GetCellText $s 1 2
                                print GetCellReal $s 2 2)";
    EXPECT_EQ(Run(read), "|0|rod|0");
    EXPECT_EQ(Run("RunAreaCommand $s $Undo\n" + read), "nut|1|bolt|2");
    EXPECT_EQ(Run("RunAreaCommand $s $Redo\n" + read), "|0|rod|0");
}

// Made a text or a number of, it would leave the field empty.
TEST_F(LinkedRangeCommands, TakeNoPictureForATextOrANumber) {
    // The picture is pasted once onto a name and once onto a price. Both attempts must fail and
    // leave the record as it was.
    Run(R"(LinkFields $s 1 [1 1] [1 2] ["" ""]
           picture = RangeToPicture $s 1 1 1 1 0
           SetCellPicture $s 5 1 $picture
           SelectCell $s 5 1 0
           block = SelectionToBlob $s)");
    for (const char* cell : {"1 2", "2 2"})
        EXPECT_EQ(ErrorOf(std::string("SelectCell $s ") + cell + " 0\nBlobToSelection $s $block 1 1 1 1"),
                  kErrorCommandFailed);
    EXPECT_EQ(Run("print GetCellText $s 1 2\nprint GetCellReal $s 2 2"), "bolt|2");
}

// Whatever a look-up does not find would be emptied in its record.
TEST_F(LinkedRangeCommands, KeepWhatTheyHaveWhereAPastedFormulaFails) {
    Run(R"(LinkFields $s 1 [1] [1] [""]
           SetCellText $s 5 1 "rod"
           SetCellFormula $s 5 2 "=1/0"
           SelectRange $s 5 1 5 2 0
           block = SelectionToBlob $s
           SelectCell $s 1 1 0)");
    // The failing formula is left out without an error for the command: "rod" replaces the first
    // name, while the second record keeps "bolt".
    for (const char* what : {"1 1 1 1", "1 0 0 0"}) {
        EXPECT_EQ(ErrorOf(std::string("BlobToSelection $s $block ") + what), kErrorNone);
        EXPECT_EQ(Run("print GetCellText $s 1 1\nprint GetCellText $s 1 2"), "rod|bolt");
    }
}

TEST_F(LinkedRangeCommands, KeepWhatTheHostDoesNotLetAPastedBlockReplace) {
    Run(R"(LinkFields $s 1 [1 1] [1 2] ["" ""]
           ArrayToCells $s 0 5 1 1 ["nut" "7"]
           SelectRange $s 5 1 6 1 0
           block = SelectionToBlob $s
           SelectCell $s 1 2 0)");
    // Another item has that name.
    devhost::Table& items = *host_.Get<devhost::Database>().FindTable(1);
    // The spy stands in for saving and stores a record just when its name is not "nut". The pasted
    // name is therefore refused, but the price 7 is saved, and the command reports a failure
    // although a part of the block has arrived.
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord& record) {
        if (devhost::FailUnless(items.Get(1).AsText() != L"nut", record)) items.Save();
    });
    EXPECT_EQ(ErrorOf("BlobToSelection $s $block 1 1 1 1"), kErrorCommandFailed);
    EXPECT_EQ(Run("print GetCellText $s 1 2\nprint GetCellReal $s 2 2"), "bolt|7");
}

TEST_F(LinkedRangeCommands, NoCellSlidesBeneathTheRecords) {
    Run(R"(InsertArrayColumns $s 2 2 ["a"]
           SetCellText $s 2 1 "above"
           SetCellText $s 1 2 "beside"
           SetCellText $s 2 4 "below")");
    // The records stand in B2 and B3 with texts right above and below. One more cell at B1 would
    // push "above" onto a record, and one less would pull "below" up onto B3. So these moves are
    // refused, though the next test allows some of the same commands when there is room.
    for (const char* change :
         {"InsertCells $s 2 1 1 1", "InsertCells $s 1 2 1 0", "DeleteCells $s 2 1 1 3", "DeleteRows $s 1 2",
          "SortByKey $s 2 2 2 4 1 2 1", "SelectRows $s 3 3 0\nRunAreaCommand $s $DeleteCells"}) {
        EXPECT_EQ(ErrorOf(change), kErrorTouchesLinkedRange) << change;
        EXPECT_EQ(Run("print GetCellText $s 2 1\nprint GetCellText $s 1 2\nprint GetCellText $s 2 4"),
                  "above|beside|below")
            << change;
    }
}

TEST_F(LinkedRangeCommands, CellsAboveBesideAndBelowTheRecordsMove) {
    Run(R"(InsertArrayColumns $s 2 2 ["a"]
           SetCellText $s 1 2 "beside"
           SetCellText $s 2 5 "below")");
    // Apart from the two texts, this reads B3, where the second record must stay whatever moves
    // around it. The calls build on each other, so their order cannot be changed without new row
    // numbers.
    const auto expect_after = [&](const std::string& change, int beside, int below) {
        Run(change);
        EXPECT_EQ(Run("print GetCellText $s 1 " + std::to_string(beside) + "\nprint GetCellText $s 2 " +
                      std::to_string(below) + "\nprint GetCellReal $s 2 3"),
                  "beside|below|2")
            << change;
    };
    // The notes alone may be sorted, and with the records they would go to others.
    EXPECT_EQ(ErrorOf("SortByKey $s 1 2 2 3 1 2 1"), kErrorTouchesLinkedRange);
    // Sorting puts "aside" before "beside", which therefore moves to row 3. The second cell is
    // then blanked again.
    expect_after("SetCellText $s 1 3 \"aside\"\nSortByKey $s 1 2 1 3 1 1 0\nSetCellText $s 1 2 \"\"", 3, 5);
    expect_after("InsertCells $s 2 1 1 1", 3, 6);
    // The range covers three cells, but two of them show records and stay. Just the blank B1 is
    // taken out, so the text below moves up by one row and not by three.
    expect_after("DeleteCells $s 2 1 1 3", 3, 5);
    expect_after("SelectRows $s 4 4 0\nRunAreaCommand $s $InsertRows", 3, 6);
    expect_after("SelectRows $s 4 4 0\nRunAreaCommand $s $DeleteCells", 3, 5);
    // Among the records, what stands beside them would leave them.
    for (const char* command :
         {"RunAreaCommand $s $InsertRows", "RunAreaCommand $s $DeleteCells", "DeleteRows $s 1 2"})
        EXPECT_EQ(ErrorOf(std::string("SelectRows $s 3 3 0\n") + command), kErrorTouchesLinkedRange);
    expect_after("InsertRows $s 1 1\nDeleteRows $s 1 1", 3, 5);
}

// The records stay in their rows, whatever a program moves around them.
TEST_F(LinkedRangeCommands, WhatRefersToARecordStaysWithIt) {
    // The array stands in B3 to B5, so the sum is 6, "last" is 3 and "blank" is an empty cell
    // beside it. The formula gives 6*10 + 3 + 0 = 63 and must keep both its text and its result
    // while free cells move.
    Run(R"(InsertArrayColumns $s 2 3 ["longer"]
           SetCellName $s 2 5 "last" 1
           SetCellName $s 1 5 "blank" 1
           SetCellFormula $s 9 9 "=SUM(B3:B5)*10+last+blank"
           SetCellFormula $s 9 10 "=B2+B6")");
    const std::string read = "print GetCellFormula $s 9 9\nprint GetCellReal $s 9 9\n";
    const std::string read_beside = "print GetCellFormula $s 9 10";
    for (const char* change : {"DeleteCells $s 2 1 1 3", "DeleteCells $s 2 2 2 3", "InsertCells $s 2 2 1 1",
                               "InsertCells $s 1 5 1 0"}) {
        EXPECT_EQ(Run(change + ('\n' + read)), "=SUM(B3:B5)*10+last+blank|63") << change;
        EXPECT_EQ(Run("RunAreaCommand $s $Undo\n" + read + read_beside),
                  "=SUM(B3:B5)*10+last+blank|63|=B2+B6")
            << change;
    }
    // The name of a blank cell that is further off stays there, too.
    Run("SetCellReal $s 2 1 5.0\nSetCellName $s 2 2 \"above\" 0\nSetCellFormula $s 9 11 \"=100+above\"");
    // The name has to return to the blank B2. If Undo left it one cell off, at B1, the formula
    // would read the 5 there and give 105.
    EXPECT_EQ(Run("InsertCells $s 2 1 1 1\nRunAreaCommand $s $Undo\nprint GetCellReal $s 9 11"), "100");
}

// While the step runs, the list has its former rows, and those with "beside" are elsewhere.
TEST_F(LinkedRangeCommands, WhatRefersToANewRecordStaysWithItWhenCellsAboveMoveBack) {
    const std::string read = "print GetCellFormula $s 9 20\nprint GetCellReal $s 9 20";
    // The array grows after the step that is to be undone, so the formula refers to rows that the
    // list did not have then. Recording is off while the text and the formula are entered, so that
    // $Undo takes back DeleteCells and not these. The result is (2 + 3 + 4 + 5)*10 + 5 = 145.
    Run(R"(InsertArrayColumns $s 2 3 ["a"]
           DeleteCells $s 2 1 1 3
           a = [1 2 3 4 5]
           RefreshLinkedRange $s
           SetAreaOption $s $UndoRecording 0
           SetCellText $s 3 7 "beside"
           SetCellFormula $s 9 20 "=SUM(B4:B7)*10+B7"
           SetAreaOption $s $UndoRecording 1)");
    for (const char* command : {"$Undo", "$Redo", "$Undo"})
        EXPECT_EQ(Run(std::string("RunAreaCommand $s ") + command + '\n' + read), "=SUM(B4:B7)*10+B7|145")
            << command;
}

TEST_F(LinkedRangeCommands, InsertNoColumnIntoAFullSheet) {
    // The sheet is first given as many columns as it can have, so that even a single linked column
    // finds no room.
    Run("SetSheetProperty $s $ColumnCount 268435455");
    EXPECT_EQ(ErrorOf(R"(InsertArrayColumns $s 1 1 ["a"])"), kErrorBadInsertCount);
}

}  // namespace
