/*
 * Tests searching, replacing, sorting and moving selections on one small sheet, which is filled
 * anew for each test. Within a test the scripts build on each other, since cells and script
 * variables last between runs.
 */
#include "model/language_error.h"
#include "system/command_fixture.h"

namespace {

/// Fruit in column A, with counts beside them and their sum in C1.
class EditingCommands : public CommandTest {
protected:
    EditingCommands() {
        Run(R"(SetCellText $s 1 1 "pear"
               SetCellText $s 1 2 "apple"
               SetCellText $s 1 3 "pear"
               SetCellReal $s 2 1 3
               SetCellReal $s 2 2 2
               SetCellReal $s 2 3 1
               SetCellFormula $s 3 1 "=B1*10")");
    }

    std::string Column(int column) {
        std::string script;
        for (const char* row : {" 1\n", " 2\n", " 3\n"})
            script += "print GetCellText $s " + std::to_string(column) + row;
        return Run(script);
    }
};

}  // namespace

TEST_F(EditingCommands, FindGoesOnFromItsLastAnswerAndReplaceChangesTheMatches) {
    // The column and row are both the start of the search and its answer. From row 2 it passes
    // "apple" and stops at A3, and a column of 0 means no match.
    const char* find = "FindNext $s \"EAR\" 1 0 $column $row\nprint $column\nprint $row";
    // A search from the first cell tests that cell, too.
    ExpectOutputs({{find, "1|1"},
                   {find, "1|1"},
                   {"row = 2.0\n" + std::string(find), "1|3"},
                   {"FindNext $s \"plum\" 1 0 $column $row\nprint $column", "0"},
                   {"FindAll $s \"pear\" 1 1\nListSelectedRanges $s $l $t $r $b\nprint $t", "3 1"}});
    // Starting from column 1, row 2, it changes only A3 and leaves the "pear" in A1.
    Run("ReplaceNext $s \"ear\" \"lum\" 1 0 1 2");
    EXPECT_EQ(Column(1), "pear|apple|plum");
    Run("ReplaceAll $s \"p\" \"P\" 1 0");
    EXPECT_EQ(Column(1), "Pear|aPPle|Plum");
}

TEST_F(EditingCommands, SortsByOneOrSeveralKeysAndRecalculates) {
    // The counts decide between the two pears: apple 2, pear 1, pear 3.
    Run("SortByKeys $s 1 1 2 3 1 [1 2] [0 0]\ncounts = [0]");
    EXPECT_EQ(Run("CellsToArray $s 1 2 1 $counts 3\nprint $counts"), "2 1 3");
    Run("SortByKey $s 1 1 2 3 1 2 1");
    EXPECT_EQ(Column(1), "pear|apple|pear");
    Run("SortByKey $s 1 1 2 3 1 2 0");
    // C1 lies outside the sorted range but follows B1, which is now 1.
    EXPECT_EQ(Run("print GetCellReal $s 3 1"), "10");
    ExpectErrors({{"SortByKey $s 1 1 2 3 1 3 0", kErrorColumnOutside},
                  {"SortByKeys $s 1 1 2 3 1 [1 2] [0]", kErrorArraySizesDiffer},
                  {"SortByColumn $s 1 7", kErrorBadChoice}});
}

TEST_F(EditingCommands, TheSelectionMovesThroughABlobAndTheClipboard) {
    Run(R"(SelectRange $s 2 1 3 1 0
           block = SelectionToBlob $s
           SelectCell $s 2 5 0
           BlobToSelection $s $block 1 1 1 1)");
    // The copied formula refers to its new row, where B5 is 3.
    EXPECT_EQ(Run("print GetCellFormula $s 3 5\nprint GetCellReal $s 3 5"), "=B5*10|30");

    Run(R"(SelectRange $s 1 1 1 3 0
           CutSelection $s 1 1 1 1
           SelectCell $s 4 1 0
           PasteIntoSelection $s 1 1 1 1)");
    EXPECT_EQ(Column(1), "||");
    EXPECT_EQ(Column(4), "pear|apple|pear");

    Run("SelectCell $s 2 1 0\nClearSelection $s 1 1 1 1");
    // C1 still has its formula, which now multiplies an empty cell.
    EXPECT_EQ(Run("print GetCellReal $s 3 1"), "0");
}
