// A person means a line, wherever the host's program moves it meanwhile.

#include <map>
#include <sstream>

#include "devhost/services/alerts.h"
#include "system/person_fixture.h"

namespace {

class Places : public PersonTest {
protected:
    /// What stands beside the names in column A.
    using Content = std::map<std::string, std::string>;

    Places() {
        Run("ArrayToCells $area 1 1 1 0 [\"Name\" \"Ash\" \"Bay\" \"Elm\" \"Fir\" \"Oak\" \"Yew\"]\n"
            "ArrayToCells $area 1 2 2 0 [10 20 30 40 50 60]\nstart = DocumentToBlob $area");
    }

    /// Somebody types beside Elm.
    void Begin() {
        Run("SetEventMethod $area 8 \"\"\nSetEventMethod $area 9 \"\"\nPressKey 27");
        Run("BlobToDocument $area $start\nClickCell 4 1\nClickCell 2 4\nTypeText \"35\"");
    }
    std::string GetPlace() { return Run("GetCurrentCell $area $column $row\nprint $column\nprint $row"); }

    /// The person goes on as `act` says, and types an 8 there.
    Content GoOn(const std::string& act) {
        Run(act);
        Run("TypeText \"8\"\nPressKey 13");
        return Read();
    }

    Content Read() {
        constexpr int kRows = 12;
        Content content;
        std::array<std::istringstream, 4> columns;
        for (size_t column = 0; column < columns.size(); ++column)
            columns[column].str(Run("cells = [\"\"]\nCellsToArray $area 1 " + std::to_string(column + 1) +
                                    " 1 $cells " + std::to_string(kRows) + "\nprint $cells"));
        for (int row = 0; row < kRows; ++row) {
            std::string name;
            std::string line;
            std::getline(columns[0], name, ' ');
            for (size_t column = 1; column < columns.size(); ++column) {
                std::string cell;
                std::getline(columns[column], cell, ' ');
                line += cell + '|';
            }
            if (!name.empty() || line != "|||") content[name] += line;
        }
        return content;
    }
};

// Every key and some clicks are tried, and those that lead on are played with all that a program may do: in
// answer to the entry, as somebody arrives, or by a timer after that. Who has arrived stays in the row that a
// program sorts, or into which it moves other cells.
TEST_F(Places, AreWhereAPersonSeesThemWhateverAProgramMoves) {
    constexpr const char* kDeeds[] = {
        "SortByKey $area 1 2 4 7 1 2 1",
        "SortByKey $area 1 2 4 7 1 2 0",
        "InsertRows $area 2 1",
        "InsertRows $area 5 2",
        "InsertColumns $area 5 1",
        "InsertCells $area 1 3 1 1\nInsertCells $area 2 3 1 1\nInsertCells $area 3 3 1 1",
        "DeleteRows $area 2 1",
        "blob = DocumentToBlob $area",
    };
    // Double clicks in quick succession may also select the number, so End follows.
    std::vector<std::string> acts = {"ClickCell 2 6", "ClickCell 3 3", "ClickCell 3 4",
                                     "ClickCell 2 6\nClickCell 2 6\nPressKey 35", "ClickCell 2 3 4096"};
    for (int key = 8; key < 112; ++key) {
        for (const char* held : {"", " 512"}) acts.push_back("PressKey " + std::to_string(key) + held);
    }
    std::erase_if(acts, [&](const std::string& act) {
        Begin();
        Run(act);
        return GetPlace() == "2|4";
    });
    EXPECT_GT(acts.size(), 8U);
    acts.emplace_back("Choose 156");  // Inserts a row in place of theirs.
    for (const std::string& act : acts) {
        SCOPED_TRACE(act);
        Begin();
        Content expected = GoOn(act);
        expected.erase("Ash");
        for (const std::string deed : kDeeds) {
            SCOPED_TRACE(deed);
            Run("method Once $sheet $event\nSetEventMethod $sheet $event \"\"\n" + deed + "\nend");
            const bool moves_cells = deed.starts_with("SortByKey") || deed.starts_with("InsertCells");
            for (const std::string when :
                 {"SetEventMethod $area 9 \"Once\"", "SetEventMethod $area 8 \"Once\"", ""}) {
                if (moves_cells && when != "SetEventMethod $area 9 \"Once\"") continue;
                Begin();
                if (!when.empty()) Run(when);
                Content content = GoOn(when.empty() ? act + '\n' + deed : act);
                content.erase("Ash");
                EXPECT_EQ(content, expected) << when;
            }
        }
    }
}

// Where a program takes away what they have gone to, the cell that they see chosen instead takes what is
// typed next, and no other one.
TEST_F(Places, AreTheCellsThatAPersonSeesChosenInstead) {
    for (const std::string deed : {"SetRowsHeight $area 5 6 0", "SetColumnsWidth $area 3 3 0",
                                   "DeleteRows $area 4 2", "BlobToDocument $area $start"}) {
        Run("method Once $sheet $event\nSetEventMethod $sheet $event \"\"\n" + deed + "\nend");
        for (const std::string act :
             {"PressKey 13", "PressKey 9", "PressKey 40", "ClickCell 3 5", "ClickCell 2 5 4096"}) {
            for (const std::string event : {"9", "8"}) {
                SCOPED_TRACE(deed + '\n' + act + '\n' + event);
                Begin();
                Run("SetEventMethod $area " + event + " \"Once\"\n" + act);
                const Content before = Read();
                Run("TypeText \"8\"\nGetCurrentCell $area $column $row\nPressKey 13");
                EXPECT_EQ(Run("print GetCellReal $area $column $row"), "8");
                EXPECT_NE(Run("print GetColumnWidth $area $column"), "0");
                EXPECT_NE(Run("print GetRowHeight $area $row"), "0");
                Run("PressKey 90 256");
                EXPECT_EQ(Read(), before);
            }
        }
    }
}

// No program is needed: the row of the entry grows, and all below goes down under the mouse.
TEST_F(Places, StayWhereTheMouseWasWhenAnEntryMakesItsRowGrow) {
    const std::string entry = "TypeText \"a remark that is long enough to take several lines of its cell\"\n";
    for (const auto& [act, result] :
         std::initializer_list<Printed>{{"ClickCell 2 5\nTypeText \"9\\r\"", "30 9 50"},
                                        {"ClickAt 222 192\nClickAt 222 192\nTypeText \"9\\r\"", "30 409 50"},
                                        {"ClickAt 20 192\nPressKey 46", "30 0 50"}}) {
        Run("PressKey 27\nBlobToDocument $area $start\nSetCellAttribute $area 3 4 33 1\nClickCell 4 1\n"
            "ClickCell 4 2\nSelectCell $area 3 4 0\n" +
            entry);
        EXPECT_EQ(
            Run(std::string(act) + "\nnumbers = [0]\nCellsToArray $area 1 2 4 $numbers 3\nprint $numbers"),
            result)
            << act;
    }
}

TEST_F(Places, GoOnInTheNextLineWhereAMethodDeletesTheOneThatWasEntered) {
    EXPECT_EQ(Run("method Remove $sheet $event $keys $column $row\nSetEventMethod $sheet 9 \"\"\n"
                  "DeleteRows $sheet $row 1\nend\nSetEventMethod $area 9 \"Remove\"\nSelectCell $area 2 3 0\n"
                  "TypeText \"0\\r70\\r80\\r\"\nnumbers = [0]\nCellsToArray $area 1 2 2 $numbers 5\nprint "
                  "$numbers"),
              "10 70 80 50 60");
}

// Else another row would be fitted, and one that the method has hidden would show.
TEST_F(Places, AreFittedWhereAMethodMovesOrHidesTheLineOfAnEntry) {
    for (const auto& [answer, height] :
         {std::pair{"DeleteRows $sheet $row 1", "90"}, {"SetRowsHeight $sheet $row $row 0", "0"}}) {
        EXPECT_EQ(Run("RunAreaCommand $area $NewDocument\nSetRangeAttribute $area 1 1 5 9 33 1\n"
                      "SetRowsHeight $area 4 4 90\nmethod Answer $sheet $event $keys $column $row\n" +
                      std::string(answer) +
                      "\nend\nSetEventMethod $area 9 \"Answer\"\nSelectCell $area 2 3 0\n"
                      "TypeText \"typed\\r\"\nprint GetRowHeight $area 3"),
                  height);
    }
}

// To measure the row of an entry is to compute its formulas. The entry was in the line above its own then.
TEST_F(Places, AreFollowedByAnEntryWhereAFormulasMethodInsertsRows) {
    EXPECT_EQ(
        Run("SetRangeAttribute $area 1 1 5 9 33 1\nmethod Add $count\nreturn $count\nend\n"
            "SetCellText $area 1 3 \"Oak\"\nSetCellReal $area 4 1 1\nSetCellText $area 5 3 \"=Add(D1)\"\n"
            "SelectCell $area 2 3 0\nTypeText \"typed\"\n"
            "method Add $count\nInsertRows $area 2 1\nreturn $count\nend\nSetCellReal $area 4 1 2\n"
            "TypeText \"\\r\"\ncolumn = 0.0\nrow = 0.0\nFindNext $area \"Oak\" 1 1 $column $row\n"
            "print GetCellText $area 2 $row"),
        "typed");
}

// All columns up to the last one of a linked list went back with the names.
TEST_F(Places, BesideSortedCellsStayAsTheyAreWhenTheSortBelowAListIsUndone) {
    EXPECT_EQ(Run("LinkFields $area 1 [1 1] [1 3] [\"\" \"\"]\n"
                  "ArrayToCells $area 1 1 8 0 [\"pear\" \"apple\" \"fig\"]\n"
                  "ArrayToCells $area 1 2 8 0 [30 10 20]\nSelectRange $area 1 8 1 10 0\nChoose 132\n"
                  "print GetCellText $area 1 8\nChoose $Undo\nprint GetCellText $area 1 8\n"
                  "amounts = [0]\nCellsToArray $area 1 2 8 $amounts 3\nprint $amounts"),
              "apple|pear|30 10 20");
}

// The cell to the right of the entry is blank as yet. A list above reaches further right than what is sorted.
TEST_F(Places, AreFollowedByTabWhereAMethodSortsTheLinesBelowAList) {
    EXPECT_EQ(Run("RunAreaCommand $area $NewDocument\n"
                  "LinkFields $area 1 [1 1 1] [1 2 3] [\"\" \"\" \"\"]\n"
                  "ArrayToCells $area 1 1 8 0 [10 20 30]\nmethod Sort $sheet\n"
                  "SortByKey $sheet 1 8 1 10 1 1 0\nend\nSetEventMethod $area 9 \"Sort\"\n"
                  "SelectCell $area 1 8 0\nTypeText \"40\\t41\\r\"\n"
                  "print GetCellReal $area 1 10\nprint GetCellReal $area 2 10"),
              "40|41");
    // Beside the list they are the records' lines, and stay with those.
    EXPECT_EQ(Run("ArrayToCells $area 1 4 1 0 [30 10 20]\nSelectCell $area 6 1 0\nTypeText \"50\"\n"
                  "SortByKey $area 4 1 4 3 1 4 0\nTypeText \"\\r\"\nprint GetCellReal $area 6 1"),
              "50");
}

// The formula is still in the cell, and its editor is measured anew wherever it goes. The host ended.
TEST_F(Places, AreFollowedByAnEntryThatItsFormulasMethodEnds) {
    EXPECT_EQ(Run("method Price\nEndEditing $area\nreturn 5.0\nend\nSetCellText $area 3 3 \"=Price\"\n"
                  "SelectCell $area 3 3 0\nTypeText \"12\"\nInsertRows $area 1 1\n"
                  "print GetCellReal $area 3 4"),
              "12");
}

// Another document's column would be as wide as the text of the former one.
TEST_F(Places, AreFittedByADoubleClickWhereverAMethodMovesThem) {
    Run("SetCellText $area 2 1 \"a heading that needs more room\"\nfilled = DocumentToBlob $area");
    const std::string fit = "ClickCell 1 1\nClickAt 275 102\nClickAt 275 102\nprint GetColumnWidth $area 2";
    const std::string fitted = Run(fit);
    ASSERT_NE(fitted, "108");
    for (const auto& [answer, widths] : {std::pair{"InsertColumns $sheet 1 1", "108|" + fitted},
                                         {"BlobToDocument $sheet $start", "108|108"}}) {
        EXPECT_EQ(Run("BlobToDocument $area $filled\nmethod Answer $sheet\n" + std::string(answer) +
                      "\nend\nSetEventMethod $area 4 \"Answer\"\n" + fit + "\nprint GetColumnWidth $area 3"),
                  widths)
            << answer;
    }
    // That of a formula which is measured would leave its neighbour with the width.
    Run("BlobToDocument $area $filled\nSetEventMethod $area 4 \"\"\nmethod Add $count\nreturn $count\nend\n"
        "SetCellText $area 2 2 \"=Add(E9)\"\nmethod Add $count\nInsertColumns $area 1 1\nreturn $count\nend\n"
        "SetCellReal $area 5 9 1");
    EXPECT_EQ(Run(fit + "\nprint GetColumnWidth $area 3"), "108|108");
}

// Hidden rows stay in their places, and hide another line then. Who types on without a look would replace an
// amount of a third one. A form that hides what does not apply leads on without a word.
TEST_F(Places, ThatAMethodHasSortedIntoAHiddenRowAreMissedAloud) {
    const auto enter = [&](const std::string& answer) {
        Run("PressKey 27\nSetEventMethod $area 9 \"\"\nBlobToDocument $area $start\n"
            "SetRowsHeight $area 3 3 0\nClickCell 2 2\nmethod Answer $sheet\n" +
            answer + "\nend\nSetEventMethod $area 9 \"Answer\"");
        return RunWithAlerts("TypeText \"35\\r\"").size();
    };
    EXPECT_EQ(enter("SortByKey $sheet 1 2 4 7 1 2 0"), 1U);
    EXPECT_EQ(enter("SetRowsHeight $sheet 4 4 0"), 0U);
    EXPECT_EQ(GetPlace(), "2|5");
}

}  // namespace
