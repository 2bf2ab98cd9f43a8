// What a person types is stored, whatever the person or the program does meanwhile.

#include <regex>
#include <set>
#include <sstream>

#include "devhost/services/alerts.h"
#include "devhost/services/methods.h"
#include "support/scratch_folder.h"
#include "system/person_fixture.h"

namespace {

using Typing = PersonTest;

TEST_F(Typing, GoesOnAfterAChoiceInABar) {
    const std::string choose_size = "ClickAt 296 57\nPressKey 65 256\nTypeText \"14\\r\"\n";
    EXPECT_EQ(Run("TypeText \"Head\"\n" + choose_size +
                  "TypeText \"line\\r\"\nprint GetCellText $area 1 1\nprint GetCellAttribute $area 1 1 20"),
              "Headline|14");
}

// All that a person does beside typing ends the entry, and it is stored.
TEST_F(Typing, EndsWhereThePersonDoesSomethingElse) {
    Run("method File\nend\nSetCommandMethod $area $Save \"File\"");
    for (const char* act : {"PressKey 83 256", "SwitchAway", "TurnPage", "Choose 120"}) {
        EXPECT_EQ(
            Run("SetCellText $area 4 4 \"\"\nSelectCell $area 4 4 0\nTypeText \"12\"\n" + std::string(act) +
                "\nprint GetCellReal $area 4 4\nTypeText \"34\\r\"\nprint GetCellReal $area 4 4"),
            "12|34")
            << act;
    }
}

// A timer of the program saves the document or adds a row. If the next key began another entry, "1250" would
// become "50" without a word.
TEST_F(Typing, GoesOnWhereAProgramHasStoredIt) {
    const std::string shown = "\na = [0]\nCellsToArray $area 1 4 4 $a 3\nprint $a";
    const std::string clear = "SelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\n";
    Run("method Take $sheet\nblob = DocumentToBlob $sheet\nreturn Evaluate \"True\"\nend");
    // What was there when a click opened the editor stays too.
    EXPECT_EQ(Run("SetAreaOption $area 6 9\nSetCellText $area 4 4 \"Oak\"\nClickCell 4 4\n"
                  "blob = DocumentToBlob $area\nTypeText \"s\\r\"\nprint GetCellText $area 4 4\n"
                  "SetAreaOption $area 6 19"),
              "Oaks");
    for (const auto& [command, result] : std::initializer_list<Printed>{
             {"blob = DocumentToBlob $area", "1250 0 0"},
             {"InsertRows $area 9 1", "1250 0 0"},
             {"InsertRows $area 2 1", "0 1250 0"},
             {"InsertCells $area 4 2 1 1", "0 1250 0"},
             // The neighbour that has come into its place stays.
             {"SetCellReal $area 4 4 9\nSetCellReal $area 4 5 7\nSortByKey $area 4 4 4 5 1 4 0", "7 1250 0"},
             {"SplitPaneRow $area 1 200 0", "1250 0 0"},
             {"RemovePaneRow $area 1", "1250 0 0"},
             {"SplitPaneRow $area 1 200 0\nRemovePaneRow $area 2", "1250 0 0"},
             // A program works in another place, and comes back to where the person is.
             {"blob = DocumentToBlob $area\nSetCurrentCell $area 1 1\nInsertRows $area 2 1\n"
              "SetCurrentCell $area 4 5",
              "0 1250 0"},
             // A key of the program's own, such as one that saves.
             {"SetEventMethod $area 6 \"Take\"\nPressKey 116\nSetEventMethod $area 6 \"\"", "1250 0 0"},
             // The program refreshes what is there, or goes to another place and stays.
             {"SetCellReal $area 4 4 7", "1250 0 0"},
             {"blob = DocumentToBlob $area\nSetCellReal $area 4 4 7", "1250 0 0"},
             {"blob = DocumentToBlob $area\nSetCurrentCell $area 4 6\nSetCellReal $area 4 6 12", "1250 0 12"},
             // Only this means the end of the entry.
             {"EndEditing $area", "50 0 0"},
         }) {
        EXPECT_EQ(Run(clear + "SelectCell $area 4 4 0\nTypeText \"12\"\n" + std::string(command) +
                      "\nTypeText \"50\\r\"" + shown),
                  result)
            << command;
    }
    // The caret stays where it was.
    EXPECT_EQ(Run(clear +
                  "SelectCell $area 4 4 0\nTypeText \"129\"\nblob = DocumentToBlob $area\n"
                  "PressKey 8\nTypeText \"50\\r\"" +
                  shown),
              "1250 0 0");
    EXPECT_EQ(Run(clear +
                  "method Save $sheet\nblob = DocumentToBlob $sheet\nend\n"
                  "SetEventMethod $area 6 \"Save\"\nSelectCell $area 4 4 0\n"
                  "TypeText \"1250\\r\"\nSetEventMethod $area 6 \"\"" +
                  shown),
              "1250 0 0");
}

// Otherwise a file, a page or a picture has the amount from before, and the totals that were made of it.
TEST_F(Typing, IsInWhateverAProgramWritesOrPrintsMeanwhile) {
    // A page may draw its cells in another order.
    const auto write = [&](const std::string& output) {
        const ScratchFolder folder;
        Variable(L"path") = devhost::Value::Text(folder.Path(L"Plan.TXT"));
        Run(output);
        std::istringstream file(folder.Read(folder.Names().at(0)));
        std::multiset<std::string> lines;
        for (std::string line; std::getline(file, line);) lines.insert(line);
        return lines;
    };
    struct Cell {
        std::string place;
        const char* setup;
        const char* former;
        const char* entry;
    };
    for (const Cell& cell : {
             Cell{"1 1", "SetCellFormula $area 2 1 \"=A1*2\"", "100", "250"},
             Cell{"1 2", "SetCellAttribute $area 1 2 33 1", "Oak", "an oak desk that takes several lines"},
             Cell{"1 3",
                  "price = 1.0\nSetCellVariable $area 1 3 \"price\"\nSetCellVariable $area 3 3 \"Price\"\n"
                  "ArrayToCells $area 1 2 3 1 [\"=A3*2\" \"=PRICE*2\" \"=C3*2\"]",
                  "100", "250"},
             Cell{"6 4",
                  "InsertFieldColumns $area 5 3 1 [1 1 1] [1 2 2] 0\n"
                  "ArrayToCells $area 1 8 1 1 [\"=SUM(F3:F7)\" \"=F4*2\" \"=VARIANCE(F3:F7)\" "
                  "\"=[Products]Price*2\" \"=SUM(G3:G7)\"]",
                  "100", "250"},
             Cell{"1 1", "SetCellField $area 1 1 1 2", "100", "250"},
         }) {
        Run(cell.setup);
        const std::string type = "SelectCell $area " + cell.place + " 0\nTypeText \"";
        const std::string read =
            "print GetCellReal $area " + cell.place + "\nprint GetCellText $area " + cell.place +
            "\nprint GetCellReal $area 2 1\nprint GetCellReal $area 2 3\nprint GetCellReal $area 8 1\n"
            "picture = RangeToPicture $area 1 1 8 8 0\nprint $picture";
        for (const char* output : {"SaveDocument $area $path 0 1 1", "SaveDocument $area $path 0 1 2",
                                   "SaveDocument $area $path 0 1 3", "ExportDocument $area $path 1 1",
                                   "SetPrintOption $area $Destination 5 $path\nPrintSheet $area"}) {
            SCOPED_TRACE(cell.place + ' ' + output);
            // Return would lead to the next record.
            Run(type + cell.former + "\"\nEndEditing $area");
            const std::string former = Run(read);
            const auto before = write(output);
            Run(type + cell.entry + '"');
            const auto meanwhile = write(output);
            EXPECT_EQ(Run(read), former) << "for a program";
            Run("EndEditing $area");
            EXPECT_TRUE(meanwhile == write(output));
            EXPECT_TRUE(meanwhile != before);
        }
    }
}

// A program that has gone to another record meanwhile would write the price of one product for another.
TEST_F(Typing, IsWrittenForItsOwnRecordOnly) {
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"Prices"));
    Run("InsertFieldColumns $area 3 2 1 [1 1] [2 2] [\"\" \"\"]\nSetCellField $area 1 1 1 2\n"
        "SetCellFormula $area 2 1 \"=[Products]Price\"\nSelectCell $area 3 4 0\nTypeText \"250\"\n"
        "found = GotoRecord \"Products\" 1\nExportDocument $area $path 1 1");
    EXPECT_EQ(folder.Read(folder.Names().at(0)),
              "24.5\t24.5\t\t\t\r\n\t\t24.5\t24.5\t\r\n\t\t180\t180\t\r\n\t\t250\t250\t\r\n"
              "\t\t2.75\t2.75\t\r\n\t\t42\t42\t\r\n");
}

// A formula's method runs as the sheet is written, and may do anything, or leave the person time to go on.
TEST_F(Typing, GoesOnWhateverHappensWhileAProgramWritesTheSheet) {
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"Plan.TXT"));
    std::string due;
    DefineMethod(L"Act", [&](const std::vector<devhost::Value>&) {
        Run(std::exchange(due, ""));
        return devhost::Value::Long(1);
    });
    const std::string show = "\nprint GetCellReal $area 4 4\n";
    for (const auto& [act, result] : std::initializer_list<std::pair<const char*, Lines>>{
             {"", {"100", "1250", "100", "0"}},
             {"SetCellReal $area 4 4 180",
              {"180", "1250", "180",
               "The data have changed since then, so some of them stay as they are now.", "180"}},
             {"EndEditing $area", {"12", "50", "12", "100"}},
             {"PressKey 27", {"100", "50", "100", "0"}},
             {"PressKey 40", {"12", "12", "12", "100"}},
             {"SaveDocument $area $path 0 1 1", {"100", "1250", "100", "0"}},
             {"InsertRows $area 9 1", {"100", "1250", "100", "0"}},
         }) {
        Run("SelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\nSetCellReal $area 2 9 7\n"
            "SetCellFormula $area 9 8 \"=Act()\"\nSelectCell $area 4 4 0\nTypeText \"=B9+93\\r\"\n"
            "SelectCell $area 4 4 0\nTypeText \"12\"");
        due = act;
        Run("ExportDocument $area $path 1 1");
        EXPECT_EQ(due, "") << "not run";
        EXPECT_EQ(
            RunWithAlerts(show + "TypeText \"50\\r\"" + show + "Choose $Undo" + show + "Choose $Undo" + show),
            result)
            << act;
    }
}

// The formula's references would be those of other cells.
TEST_F(Typing, IsOverForAFormulaBeforeAProgramMovesCells) {
    const std::string begin =
        "SelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\n"
        "ArrayToCells $area 1 1 1 0 [4 1 3 2]\nSelectCell $area 2 1 0\nTypeText ";
    for (const auto& [move, result] : std::initializer_list<Printed>{
             {"InsertRows $area 1 1\nprint GetCellFormula $area 2 2", "=A2*2"},
             {"InsertCells $area 1 1 1 1\nprint GetCellFormula $area 2 1", "=A2*2"},
             {"SortByKey $area 1 1 2 4 1 1 0\nprint GetCellFormula $area 2 4", "=A4*2"}}) {
        EXPECT_EQ(Run(begin + "\"=A1*2\"\n" + std::string(move)), result) << move;
    }
    // What is typed on does not replace it.
    EXPECT_EQ(RunWithAlerts(begin + "\"=A1*2\"\nInsertRows $area 1 1\nTypeText \"5\\r\"\n"
                                    "print GetCellFormula $area 2 2"),
              (Lines{"Your entry was not kept: 5", "=A2*2"}));
    // Nobody knows what it was to become.
    EXPECT_EQ(RunWithAlerts(begin + "\"=A1*\"\nInsertRows $area 1 1\nTypeText \"2\\r\"\n"
                                    "print GetCellFormula $area 2 2"),
              (Lines{"Your entry was not kept: =A1*2", ""}));
}

// A timer of the program acts in the midst of a word. That is then whole in its place, or given back whole,
// and no part of it is anywhere else.
TEST_F(Typing, LeavesNoHalfOfAWordWhateverAProgramDoes) {
    Run("fresh = DocumentToBlob $area");
    const std::string begin =
        "EndEditing $area\nBlobToDocument $area $fresh\nwoods = [\"Ash\" \"Oak\"]\n"
        "ArrayToCells $area 1 1 1 0 [\"c\" \"a\" \"b\" \"d\"]\n"
        "ArrayToCells $area 1 3 1 0 [\"c3\" \"a3\" \"b3\" \"d3\"]\n";
    const std::string end =
        "TypeText \"York\\r\"\nEndEditing $area\nprint Evaluate \"woods{0}\"\na = [\"\"]\n"
        "CellsToArray $area 1 1 1 $a 5\nprint $a\nCellsToArray $area 1 2 1 $a 5\nprint $a\n"
        "CellsToArray $area 1 3 1 $a 5\nprint $a";
    const std::string combo_box = "SetCellControl $area 2 2 5 \"woods\" \"\" \"\"\n";
    for (const std::string place : {"ClickCell 2 2", "ClickCell 2 2\nClickAt 300 82", "combo box"}) {
        for (const std::string act :
             {"SortByKey $area 1 1 3 4 1 1 0", "ScrollArea $area 1 40 2", "FindAll $area \"d3\" 0 0",
              "FindAll $area \"none\" 0 0", "ReplaceAll $area \"d3\" \"e3\" 0 0", "InsertRows $area 1 1",
              "InsertCells $area 2 1 1 1", "DeleteRows $area 2 1", "DeleteColumns $area 2 1",
              "SetRowsHeight $area 2 2 0", "SetCellText $area 2 2 \"new\"", "woods = [\"Elm\"]",
              "SetCellControl $area 2 2 5 \"woods\" \"\" \"\"", "BlobToDocument $area $fresh",
              "SplitPaneRow $area 1 100 0\nRemovePaneRow $area 1", "SelectCell $area 3 3 0"}) {
            const bool is_control = place == "combo box";
            std::string all;
            for (const std::string& line :
                 RunWithAlerts(begin + (is_control ? combo_box + "ClickCell 2 2" : place) +
                               "\nTypeText \"New \"\n" + act + '\n' + end))
                all += line + '|';
            const size_t word = all.find("New York");
            EXPECT_NE(word, all.npos) << place << ", " << act << ": " << all;
            if (word != all.npos) all.erase(word, 8);
            EXPECT_FALSE(std::regex_search(all, std::regex("New|York")))
                << place << ", " << act << ": " << all;
        }
    }
}

// A key that is pressed in an open entry means that. Otherwise Left would lead to the next cell, where the
// rest would replace what is there, and Delete would empty the cell.
TEST_F(Typing, IsLeftAndCorrectedAsUsualWhileAProgramStoresIt) {
    // A click opens the editor.
    Run("SetAreaOption $area 6 9\nmethod Save $sheet\nblob = DocumentToBlob $sheet\nend");
    const std::string shown =
        "\na = [\"\"]\nCellsToArray $area 1 3 3 $a 4\nprint $a\n"
        "CellsToArray $area 1 4 3 $a 4\nprint $a\nCellsToArray $area 1 5 3 $a 4\nprint $a";
    for (const std::string typed : {
             "TypeText \"Oax\"\nPressKey 8\nTypeText \"k\\rElm\\tAsh\\r\"",
             "TypeText \"129\"\nPressKey 37\nTypeText \"5\"\nPressKey 46\nTypeText \"0\\r\"",
             "TypeText \"text\"\nPressKey 36\nTypeText \"A \"\nPressKey 35\nTypeText \"s\\r\"",
             "TypeText \"ab\"\nPressKey 65 256\nTypeText \"c\\r\"",
             "TypeText \"1\"\nPressKey 8\nTypeText \"\\rElm\\r\"",
             "TypeText \"Oak\\r\"\nClickCell 1 1\nClickCell 4 4\nPressKey 35\nTypeText \"s\\r\"",
             "ClickAt 300 82\nTypeText \"129\"\nPressKey 37\nPressKey 40\nTypeText \"5\\r\"",
             "TypeText \"=SUM(\"\nClickCell 3 4\nClickCell 4 3\nTypeText \")\\r\"",
         }) {
        const std::string with_timer =
            std::regex_replace(typed, std::regex("\n"), "\nblob = DocumentToBlob $$area\n");
        std::string usual;
        for (const auto& [method, script] :
             std::initializer_list<Printed>{{"", typed}, {"Save", typed}, {"", with_timer}}) {
            const std::string result = Run(
                "SelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\n"
                "SetCellText $area 3 4 \"left\"\nSetCellText $area 4 5 \"below\"\nSelectCell $area 4 4 0\n"
                "SetEventMethod $area 6 \"" +
                std::string(method) + "\"\n" + std::string(script) + "\nSetEventMethod $area 6 \"\"" + shown +
                "\nprint GetCellFormula $area 4 4\nChoose $Undo" + shown);
            if (usual.empty()) usual = result;
            EXPECT_EQ(result, usual) << script;
        }
    }
}

// A method that keeps a total would miss what a timer of the program has stored to its last digit. It hears
// once, when the person goes on to something else, and its answer goes back with the entry.
TEST_F(Typing, IsHeardOfOnceFinishedThoughAProgramHasStoredIt) {
    Run("SetAreaOption $area 6 9\n"
        "method Hear $sheet $event $keys $column $row\n"
        "print $column\nprint $row\nSetCellReal $sheet 9 9 7\nend\n"
        "SetEventMethod $area 9 \"Hear\"");
    const auto type = [&](const std::string& next) {
        return Run(
            // With this option, a click may have opened a cell for typing.
            "EndEditing $area\nSelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\n"
            "SelectCell $area 4 4 0\n"
            "TypeText \"12\"\n" +
            next +
            "\nprint GetCellReal $area 4 4\nprint GetCellReal $area 9 9\n"
            "Choose $Undo\nprint GetCellReal $area 4 4\nprint GetCellReal $area 9 9");
    };
    for (const std::string finish :
         {"TypeText \"\\r\"", "TypeText \"\\t\"", "ClickCell 1 1", "LeaveArea",
          "PressKey 37\nTypeText \"\\r\"", "SetCurrentCell $area 6 6\nTypeText \"\\r\""}) {
        const std::string usual = type(finish);
        EXPECT_EQ(usual.substr(0, 9), "4|4|12|7|") << finish;
        EXPECT_EQ(type("blob = DocumentToBlob $area\n" + finish), usual) << finish;
    }
    const std::string usual = type("PressKey 8\nPressKey 8\nTypeText \"\\r\"");
    EXPECT_EQ(usual.substr(0, 8), "4|4|0|7|");
    EXPECT_EQ(type("PressKey 8\nPressKey 8\nblob = DocumentToBlob $area\nTypeText \"\\r\""), usual);
}

// What is there has not changed again, so no Undo is spent on that.
TEST_F(Typing, TakesOneUndoWhereAProgramHasStoredIt) {
    Run("method Move $sheet\nSetEventMethod $sheet 8 \"\"\nSetCellReal $sheet 9 9 8\nend\n"
        "SetCellReal $area 4 4 12");
    EXPECT_EQ(Run("SelectCell $area 4 4 0\nSetEventMethod $area 8 \"Move\"\nTypeText \"13\"\n"
                  "blob = DocumentToBlob $area\nTypeText \"\\r\"\nprint GetCellReal $area 9 9\n"
                  "Choose $Undo\nprint GetCellReal $area 4 4\nprint GetCellReal $area 9 9"),
              "8|12|0");
    EXPECT_EQ(Run("SelectCell $area 4 4 0\nTypeText \"14\"\nblob = DocumentToBlob $area\n"
                  "SetCellAttribute $area 9 9 22 1\nTypeText \"\\r\"\nChoose $Undo\n"
                  "print GetCellReal $area 4 4"),
              "12");
}

// Undo would pass over the cell as one that the program has changed, and what was there before would be lost.
TEST_F(Typing, IsUndoneThoughAProgramThatHasStoredItSuspendsUndo) {
    EXPECT_EQ(Run("method Hear $sheet\nprint \"heard\"\nend\nSetCellReal $area 4 4 55\n"
                  "SelectCell $area 4 4 0\nSetEventMethod $area 9 \"Hear\"\nTypeText \"12\"\n"
                  "blob = DocumentToBlob $area\nSetAreaOption $area 39 0\nTypeText \"\\r\"\n"
                  "SetAreaOption $area 39 1\nSetEventMethod $area 9 \"\"\nprint GetCellReal $area 4 4\n"
                  "Choose $Undo\nprint GetCellReal $area 4 4"),
              "heard|12|55");
}

// Otherwise the next code would be added to the last one.
TEST_F(Typing, BeginsAnewWhereThePersonHasFinishedWhatAProgramStored) {
    const std::string shown = "\nTypeText \"Elm\\r\"\nprint GetCellText $area 4 4";
    for (const std::string finish : {"LeaveArea", "RunAreaCommand $area 222",
                                     "SetCellControl $area 6 6 1 \"\" \"\" \"Go\"\nClickCell 6 6"}) {
        EXPECT_EQ(Run("SetCellText $area 4 4 \"\"\nSelectCell $area 4 4 0\nTypeText \"Oak\"\n"
                      "blob = DocumentToBlob $area\n" +
                      finish + shown),
                  "Elm")
            << finish;
    }
    EXPECT_EQ(Run("method Scan $sheet $event $keys $column $row $character\n"
                  "blob = DocumentToBlob $sheet\nreturn Evaluate \"character=13\"\nend\n"
                  "SelectCell $area 4 4 0\nSetEventMethod $area 6 \"Scan\"\nTypeText \"Oak\\r\"" +
                  shown + "\nSetEventMethod $area 6 \"\""),
              "Elm");
}

// The method takes the Return after a barcode, and goes to the cell for the next one. Or it is that of a
// menu's command, for the next line.
TEST_F(Typing, BeginsAnewWhereAMethodForAKeyOrACommandHasLedOn) {
    EXPECT_EQ(Run("method Next $sheet $event $keys $column $row $character\nSetEventMethod $sheet 6 \"\"\n"
                  "SetCurrentCell $sheet 5 4\nreturn Evaluate \"True\"\nend\n"
                  "method Hear $sheet $event $keys $column $row\nprint GetCellText $sheet $column $row\nend\n"
                  "SetEventMethod $area 9 \"Hear\"\nSelectCell $area 4 4 0\nTypeText \"Oak\"\n"
                  "SetEventMethod $area 6 \"Next\"\nTypeText \"\\rElm\\r\"\n"
                  "print GetCellText $area 4 4\nprint GetCellText $area 5 4"),
              "Oak|Elm|Oak|Elm");
    EXPECT_EQ(Run("SetEventMethod $area 9 \"\"\nSetCommandMethod $area $ShowGridLines \"Next\"\nSelectCell "
                  "$area 4 4 0\n"
                  "TypeText \"Ash\"\nChoose $ShowGridLines\nTypeText \"Fir\\r\"\n"
                  "print GetCellText $area 4 4\nprint GetCellText $area 5 4"),
              "Ash|Fir");
    // One that only hides the cell leads nowhere.
    EXPECT_EQ(Run("method Hide $sheet\nSetEventMethod $sheet 6 \"\"\nRunAreaCommand $sheet $HideRows\nend\n"
                  "SetCellReal $area 4 5 7\nSelectCell $area 4 4 0\nTypeText \"12\"\n"
                  "SetEventMethod $area 6 \"Hide\"\nTypeText \"50\\r\"\n"
                  "print GetCellReal $area 4 4\nprint GetCellReal $area 4 5\n"
                  "SelectRows $area 4 4 0\nRunAreaCommand $area $ShowRows\nSetCellText $area 4 5 \"\""),
              "1250|7");
    // One that goes on from there leads to the next entry.
    EXPECT_EQ(Run("method Next $sheet\nSetEventMethod $sheet 6 \"\"\nRunAreaCommand $sheet $HideRows\n"
                  "SetCurrentCell $sheet 4 7\nend\n"
                  "SelectCell $area 4 4 0\nTypeText \"12\"\n"
                  "SetEventMethod $area 6 \"Next\"\nTypeText \"\\r50\\r\"\n"
                  "print GetCellReal $area 4 4\nprint GetCellReal $area 4 8\n"
                  "SelectRows $area 4 4 0\nRunAreaCommand $area $ShowRows\nSetCellText $area 4 8 \"\""),
              "12|50");
    // A new line before the edited one moves that on.
    EXPECT_EQ(Run("method Add $sheet\nInsertRows $sheet 4 1\nSetCurrentCell $sheet 4 4\nend\n"
                  "SetCommandMethod $area $ShowGridLines \"Add\"\nSelectCell $area 4 4 0\n"
                  "TypeText \"Yew\"\nChoose $ShowGridLines\nTypeText \"Elm\\r\"\n"
                  "print GetCellText $area 4 4\nprint GetCellText $area 4 5"),
              "Elm|Yew");
}

// The last entry of an order that had been filed was in the next one.
TEST_F(Typing, IsOverWhereAMethodForSaveEmptiesTheForm) {
    for (const std::string empty :
         {"SelectAll $sheet 0\nClearSelection $sheet 1 1 1 1\nSetCurrentCell $sheet 4 3",
          "SetCellText $sheet 4 4 \"\"", "DeleteRows $sheet 4 1", "BlobToDocument $sheet $blank"}) {
        EXPECT_EQ(Run("blank = DocumentToBlob $area\nfiled = \"\"\n"
                      "method File $sheet\nfiled = GetCellText $sheet 4 4\n" +
                      empty +
                      "\nend\nSetCommandMethod $area $Save \"File\"\nSelectCell $area 4 4 0\n"
                      "TypeText \"Oak\"\nChoose $Save\nSelectCell $area 4 3 0\nTypeText \"Elm\\r\"\n"
                      "print $filed\nprint GetCellText $area 4 3\nprint GetCellText $area 4 4\n"
                      "SetCellText $area 4 3 \"\""),
                  "Oak|Elm|")
            << empty;
        EXPECT_EQ(host_.Get<devhost::Alerts>().TakeShown(), std::vector<std::wstring>()) << empty;
    }
    // The same in the host's own data. For another record, the person was told that nothing had been stored.
    EXPECT_EQ(RunWithAlerts("name = \"\"\nmethod File\nfiled = Evaluate \"name\"\nname = \"\"\nend\n"
                            "SetCellVariable $area 4 4 \"name\"\nSelectCell $area 4 4 0\n"
                            "TypeText \"Oak\"\nChoose $Save\nTypeText \"\\r\"\nprint $filed\nprint $name"),
              (Lines{"Oak", ""}));
    EXPECT_EQ(RunWithAlerts("method File\nSaveRecord \"Products\"\nGotoRecord \"Products\" 2\nend\n"
                            "GotoRecord \"Products\" 1\nSetCellField $area 4 4 1 1\nSelectCell $area 4 4 0\n"
                            "TypeText \"Oak\"\nChoose $Save\nTypeText \"\\r\"\n"
                            "print GetCellText $area 4 4\nGotoRecord \"Products\" 1\n"
                            "print GetCellText $area 4 4"),
              (Lines{"Desk", "Oak"}));
}

// A timer had stored the amount. The file lacked its price, which was worked out after somebody had saved and
// closed the document.
TEST_F(Typing, IsHeardOfBeforeASaveThoughAProgramHasStoredIt) {
    EXPECT_EQ(Run("method Price $sheet\nSetCellText $sheet 5 5 \"priced\"\nprint \"heard\"\nend\n"
                  "method Save $sheet\nprint GetCellText $sheet 5 5\nend\nSetEventMethod $area 9 \"Price\"\n"
                  "SetCommandMethod $area $Save \"Save\"\nTypeText \"5\"\nblob = DocumentToBlob $area\n"
                  "PressKey 83 256\nTypeText \"\\r\""),
              "heard|priced");
}

// The rest would otherwise go into the record that is there now.
TEST_F(Typing, IsGivenBackWhereAnotherRecordHasComeSinceAProgramStoredIt) {
    auto& alerts = host_.Get<devhost::Alerts>();
    const auto given_back = [&](const std::string& begin, const std::wstring& rest) {
        Run(begin);
        person_.Act([&](devhost::AreaUser& person) { person.Type(rest); });
        const auto shown = alerts.TakeShown();
        return shown.size() == 1 ? shown.front().substr(shown.front().rfind(L' ') + 1) : L"";
    };
    Run("LinkFields $area 1 [1] [1] [\"\"]");
    devhost::Table& products = *host_.Get<devhost::Database>().FindTable(1);
    bool is_sorted = true;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        if (!std::exchange(is_sorted, true)) products.Reorder({3, 2, 1, 4, 5});
    });
    EXPECT_EQ(given_back("SelectCell $area 1 2 0\nTypeText \"Be\"\nblob = DocumentToBlob $area", L"d\r"),
              L"");
    is_sorted = false;
    EXPECT_EQ(given_back("SelectCell $area 1 1 0\nTypeText \"Sto\"\nblob = DocumentToBlob $area", L"ol\r"),
              L"");
    EXPECT_EQ(Run("a = [\"\"]\nCellsToArray $area 1 1 1 $a 5\nprint $a"), "Chair Bed Stool Bulb Shelf");

    EXPECT_EQ(given_back("AddRecord \"Products\" \"Stool\" 19.5 1\nAddRecord \"Products\" \"Stand\" 19.5 7\n"
                         "SetCellField $area 5 1 1 3\nSelectCell $area 5 1 0\nTypeText \"1\"\n"
                         "blob = DocumentToBlob $area\nFindRecords \"Products\" \"Stool\"\n"
                         "found = GotoRecord \"Products\" 1",
                         L"5\r"),
              L"15");
    EXPECT_NE(Run("print Evaluate \"[Products]Stock\""), "15");
}

// The row went with its record, and the rest of the word was stored beside another one.
TEST_F(Typing, GoesOnInItsRowWhateverAProgramFindsInTheList) {
    Run("LinkFields $area 1 [1 1] [1 2] [\"\" \"\"]\nSetAreaOption $area 20 1");
    const std::string all = "FindRecords \"Products\" \"\"\nRefreshArea $area\n";
    const std::string some = "\nFindRecords \"Products\" \"a\"\n";
    for (const char* refresh : {"RefreshArea $area", "RefreshLinkedRange $area"}) {
        EXPECT_EQ(RunWithAlerts(all + "ClickCell 4 5\nTypeText \"12\"" + some + refresh +
                                "\nTypeText \"34\\r\"\na = [0]\nCellsToArray $area 1 4 1 $a 6\nprint $a\n"
                                "SetCellText $area 4 5 \"\""),
                  Lines{"0 0 0 0 1234 0"})
            << refresh;
        // The row goes after all where the entry comes to nothing.
        EXPECT_EQ(
            RunWithAlerts(all + "SetCellText $area 5 6 \"below\"\nClickCell 4 5\nTypeText \"12\"" + some +
                          refresh + "\nPressKey 27\nRefreshArea $area\nprint GetCellText $area 5 3"),
            Lines{"below"})
            << refresh;
    }
    // A sort is refused, as over a note: the entry would stand beside another record.
    for (const std::string& search : {std::string("\n"), some}) {
        const Lines sorted = RunWithAlerts(all + "ClickCell 4 5\nTypeText \"12\"" + search +
                                           "SortByColumn $area 1 2\nTypeText \"34\\r\"\n"
                                           "print GetCellReal $area 4 5\nSetCellText $area 4 5 \"\"");
        ASSERT_EQ(sorted.size(), 2U);
        EXPECT_EQ(sorted[1], "1234");
    }
    // An entry for a record that has gone is for no other one.
    const Lines told = RunWithAlerts(all + "ClickCell 2 5\nTypeText \"12\"" + some +
                                     "RefreshArea $area\nTypeText \"34\\r\"\n" + all +
                                     "a = [0]\nCellsToArray $area 1 2 1 $a 5\nprint $a");
    ASSERT_EQ(told.size(), 2U);
    EXPECT_TRUE(told[0].ends_with(" 1234")) << told[0];
    EXPECT_EQ(told[1], "24.5 180 75.25 2.75 42");
}

// Where each cell that somebody reaches opens its editor, there is always one.
TEST_F(Typing, HoldsUpNoTotalAndNoRowBeyondItsCell) {
    const std::string total = "\nprint GetCellReal $area 5 1\n";
    EXPECT_EQ(Run("LinkFields $area 1 [1 1] [1 2] [\"\" \"\"]\nSetCellText $area 4 6 \"below\"\n"
                  "SetCellFormula $area 5 1 \"=SUM(B{1}:B{N})\"\nSetCellField $area 6 1 1 2" +
                  total +
                  "SelectCell $area 4 1 0\nTypeText \"note\"\nSetCellReal $area 6 1 1000\n"
                  "SaveRecord \"Products\"" +
                  total + "EndEditing $area"),
              "324.5|1300");
    for (const auto& [opening, go_on, sum] :
         {std::tuple("5", "\nTypeText \"\\r\"", "1400"), {"9", "\nClickCell 4 5", "1500"}}) {
        const std::string begin =
            "found = FindRecords \"Products\" \"\"\nRefreshArea $area\nSetAreaOption $area 6 " +
            std::string(opening) + "\nSelectCell $area 4 4 0\nTypeText \"note\"\n";
        EXPECT_EQ(Run(begin + "AddRecord \"Products\" \"Stool\" 100 4" + go_on + total +
                      "ClickCell 1 9\nEndEditing $area"),
                  sum);
        // The next word would replace what has come into the place of its cell.
        const Lines told = RunWithAlerts(begin + "found = FindRecords \"Products\" \"La\"" + go_on +
                                         "\nTypeText \"next\\r\"\nprint GetCellText $area 4 5");
        ASSERT_EQ(told.size(), 2U) << opening << ": " << told[0];
        EXPECT_EQ(told[1], "below") << opening;
    }
}

// The sum of three prices out of five would never have been true.
TEST_F(Typing, LeavesTotalsAsTheyAreWhereARecordLacksItsRow) {
    Run("prices = [1 2 3]\nv = 5.0\nLinkArrays $area [\"prices\"]\nSetCellVariable $area 4 2 \"v\"\n"
        "SetCellFormula $area 5 1 \"=SUM(A{1}:A{N})\"");
    const ScratchFolder folder;
    Variable(L"path") = devhost::Value::Text(folder.Path(L"Prices.TXT"));
    const std::string total = "\nprint GetCellReal $area 5 1\n";
    const std::string grow = "prices = [10 20 30 40 50]\nExportDocument $area $path 1 1" + total;
    for (const std::string cell : {"4 9", "4 2"}) {
        EXPECT_EQ(
            Run("prices = [1 2 3]\nRefreshArea $area" + total + "ClickCell " + cell + "\nTypeText \"7\"\n" +
                grow + "prices = [10 20]" + total + grow + "TypeText \"\\r\"" + total),
            "6|6|30|30|150")
            << cell;
    }
    // Once all have their rows, a total takes in what is being typed.
    Run("ClickCell 1 1\nTypeText \"500\"\nExportDocument $area $path 1 1\nPressKey 27");
    EXPECT_NE(folder.Read(L"Prices.TXT").find("640"), std::string::npos);
    // The rows themselves show what the host has, also those that have been fetched for the window.
    Run("LinkFields $area 1 [1] [2] [\"\"]\nSetCellField $area 4 1 1 2");
    window_.Show();
    window_.Pump();
    EXPECT_EQ(Run("ClickCell 4 9\nTypeText \"note\"\nAddRecord \"Products\" \"Stool\" 100 4\n"
                  "found = GotoRecord \"Products\" 1\nSetCellReal $area 4 1 2000\nSaveRecord \"Products\"\n"
                  "print GetCellReal $area 1 1"),
              "2000");
}

// Its rows wait until the form closes.
TEST_F(Typing, HoldsUpNoTotalAfterItHasEndedBesideAnOpenForm) {
    Run("LinkFields $area 1 [1 1] [2 2] [\"\" \"\"]\nSetCellFormula $area 5 1 \"=SUM(B{1}:B{N})\"\n"
        "ClickCell 1 2\nTypeText \"500\\r\"\ntotal = GetCellReal $area 5 1\nClickCell 4 9\nTypeText "
        "\"note\"\n"
        "AddRecord \"Products\" \"Stool\" 100 4\nfound = GotoRecord \"Products\" 2\nform = OpenForm");
    EXPECT_EQ(Run("RunAreaCommand $area $Undo\nRunAreaCommand $area $Undo\nprint GetCellReal $area 5 1\n"
                  "CloseForm\nprint GetCellReal $area 5 1"),
              "324.5|424.5");
}

// What the method writes is a change of the host's, too. It ran until somebody had typed to the end.
TEST_F(Typing, RunsNoMethodOfAColumnWhoseListHasNotChanged) {
    Run("runs = 0.0\nclock = 0.0\nmethod Prices $sheet $column $type $array $first\n"
        "runs = Evaluate \"runs+1\"\nFillArray $array \"Products\" $first \"[Products]Price\"\nend\n"
        "LinkFields $area 1 [0] [1] [\"Prices\"]\nSetCellVariable $area 4 1 \"runs\"\n"
        "SetCellVariable $area 4 2 \"clock\"\nSetCellFormula $area 5 1 \"=SUM(A1:A5)\"\n"
        "total = GetCellReal $area 5 1\nClickCell 4 9\nTypeText \"note\"\nclock = 1.0");
    for (int turn = 0; turn < 9; ++turn) {
        window_.Pump();
        Run("total = GetCellReal $area 5 1");
    }
    EXPECT_EQ(Run("print $runs"), "1");
}

// It takes the place of one that goes with its record, so the host hears of it only after the Return.
TEST_F(Typing, BeginsInNoCellThatAMethodRefuses) {
    Run("method Leave $sheet\nSetEventMethod $sheet 8 \"Lose\"\nend\n"
        "method Lose $sheet\nSetEventMethod $sheet 8 \"Refuse\"\nend\n"
        "method Refuse $sheet\nRefuseEntry $sheet\nSetEventMethod $sheet 8 \"\"\nend\n"
        "LinkFields $area 1 [1] [1] [\"\"]\nSetAreaOption $area 6 5\nSelectCell $area 4 4 0\n"
        "TypeText \"note\"\nSetEventMethod $area 8 \"Leave\"\nfound = FindRecords \"Products\" \"La\"");
    EXPECT_EQ(RunWithAlerts("TypeText \"\\rnext\\r\"\nprint GetCellText $area 4 1").back(), "");
}

// Beside a list, too, whose row would have the record of another name renamed.
TEST_F(Typing, IsForTheRecordThatABoundCellShows) {
    Run("LinkFields $area 1 [1] [1] [\"\"]\nSetCellField $area 4 1 1 1");
    for (const auto& [go, names] : std::initializer_list<Printed>{
             {"SelectCell $area 4 1 0\nfound = GotoRecord \"Products\" 3", "Lamp Desk Stool Bulb Shelf"},
             {"SelectCell $area 4 4 0\nfound = GotoRecord \"Products\" 4\nClickCell 4 1",
              "Lamp Desk Stool Stool Shelf"},
             {"SelectCell $area 1 2 0\nfound = GotoRecord \"Products\" 5\nSelectCell $area 4 2 0\nPressKey "
              "38",
              "Lamp Desk Stool Stool Stool"}}) {
        Run(std::string(go) + "\nTypeText \"Stool\\r\"");
        EXPECT_EQ(Run("a = [\"\"]\nCellsToArray $area 1 1 1 $a 5\nprint $a"), names) << go;
    }
}

// It is for no record, and to look for one crashed the host.
TEST_F(Typing, IsGivenBackFromABoundCellThatShowsAVariableByNow) {
    const std::string bind = "p = \"p\"\nSetCellVariable $area 4 1 \"p\"\n";
    for (const auto& [act, given_back] :
         {std::pair("TypeText \"Elm\\r\"\n" + bind + "PressKey 90 256\n", ": Lamp"),
          {"TypeText \"El\"\n" + bind + "TypeText \"m\\r\"\n", ": Elm"}}) {
        const Lines told = RunWithAlerts(
            "found = GotoRecord \"Products\" 1\nSetCellField $area 4 1 1 1\n"
            "SelectCell $area 4 1 0\n" +
            act + "print $p");
        ASSERT_EQ(told.size(), 2U) << act;
        EXPECT_TRUE(told[0].ends_with(given_back)) << told[0];
        EXPECT_EQ(told[1], "p") << act;
    }
}

// A program stores both at each key, and the first part of a date is none.
TEST_F(Typing, IsUndoneAloneThoughTheHostHasRefusedItsFirstPart) {
    Run("due = 2026-01-02\nSetCellVariable $area 1 2 \"due\"\nSelectCell $area 1 1 0\n"
        "method Save $sheet\nblob = DocumentToBlob $sheet\nend\nSetEventMethod $area 6 \"Save\"");
    person_.Act([](devhost::AreaUser& person) { person.Type(L"Oak\r12/24/2026\r"); });
    EXPECT_EQ(
        Run("SetEventMethod $area 6 \"\"\nprint $due\nChoose $Undo\nprint $due\nprint GetCellText $area 1 1"),
        "2026-12-24|2026-01-02|Oak");
}

// Whoever has got an entry back types it anew at once, which went into the next record.
TEST_F(Typing, StaysInTheRecordWhoseEntryTheHostDoesNotTake) {
    Run("LinkFields $area 1 [1 1] [1 2] [\"\" \"\"]");
    const auto type = [&](const std::wstring& keys) {
        person_.Act([&](devhost::AreaUser& person) { person.Type(keys); });
        return host_.Get<devhost::Alerts>().TakeShown();
    };
    for (const std::wstring key : {L"\r", L"\t"}) {
        Run("SelectCell $area 2 2 0");
        EXPECT_EQ(type(L"12,50" + key),
                  std::vector<std::wstring>{L"The database did not take your entry: 12,50"});
        EXPECT_EQ(type(L"12.5\r"), std::vector<std::wstring>());
        EXPECT_EQ(Run("print GetCellReal $area 2 2\nprint GetCellReal $area 2 3"), "12.5|75.25");
        Run("SetCurrentCell $area 1 1");
    }
}

// An alert would take the rest of the keys.
TEST_F(Typing, GoesOnWithoutAnAlertWhereTheHostHasRefusedItsFirstPart) {
    Run("due = 2026-01-02\nSetCellVariable $area 1 1 \"due\"\nSelectCell $area 1 1 0");
    auto& alerts = host_.Get<devhost::Alerts>();
    const auto type = [&](const std::string& begin, const std::wstring& rest) {
        Run("SelectCell $area 1 1 0\nTypeText \"" + begin + "\"\nblob = DocumentToBlob $area");
        EXPECT_EQ(alerts.TakeShown(), std::vector<std::wstring>()) << begin;
        person_.Act([&](devhost::AreaUser& person) { person.Type(rest); });
        return alerts.TakeShown();
    };
    EXPECT_EQ(type("12", L"/24/2026\r"), std::vector<std::wstring>());
    EXPECT_EQ(Run("print $due"), "2026-12-24");
    EXPECT_EQ(type("12", L"\r"), std::vector<std::wstring>{L"The database did not take your entry: 12"});
    EXPECT_EQ(type("12", L""), std::vector<std::wstring>());
    person_.Act([](devhost::AreaUser& person) { person.Press(VK_ESCAPE); });
    EXPECT_EQ(alerts.TakeShown(), std::vector<std::wstring>());
    EXPECT_EQ(type("12", L""), std::vector<std::wstring>());
    constexpr char kClickCancel[] = "ClickAt 10 82";
    Run(kClickCancel);
    EXPECT_EQ(alerts.TakeShown(), std::vector<std::wstring>());
    EXPECT_EQ(Run("print $due"), "2026-12-24");
    // The cell is as it was before, so methods hear of nothing.
    EXPECT_EQ(Run("method Hear $sheet $event $keys $column $row\nheard = $row\nend\nSetEventMethod $area 9 "
                  "\"Hear\"\n"
                  "SelectCell $area 1 5 0\nTypeText \"Oak\"\nblob = DocumentToBlob $area\n" +
                  std::string(kClickCancel) + "\nprint $heard"),
              "");
}

// Event 9 comes for the entry, and event 8 when the person goes on to another cell.
TEST_F(Typing, IsOneUndoAwayWhenTheMethodThatHearsOfItWritesThere) {
    const std::string writes[] = {"SetCellText $sheet 1 5 \"LOUD\"", "ArrayToCells $sheet 1 1 5 0 [\"LOUD\"]",
                                  "InsertRows $sheet 3 1\nSetCellText $sheet 1 6 \"LOUD\"",
                                  "InsertRows $sheet 3 1\nArrayToCells $sheet 1 1 6 0 [\"LOUD\"]",
                                  "SetAreaOption $sheet $UndoRecording 0\nSetCellText $sheet 1 5 \"LOUD\"\n"
                                  "SetAreaOption $sheet $UndoRecording 1"};
    const std::string shown = "a = [\"\"]\nCellsToArray $area 1 1 5 $a 2\nprint $a";
    for (const std::string& write : writes) {
        for (const std::string event : {"8", "9"}) {
            for (const std::string end : {"\\r\"", "\\t\"", "\"\nClickCell 3 7"}) {
                Run("SelectRange $area 1 1 9 9 0\nRunAreaCommand $area $ClearAll\nmethod Shout $sheet\n"
                    "SetEventMethod $sheet " +
                    event + " \"\"\n" + write +
                    "\nend\nSelectCell $area 1 5 0\n"
                    "SetEventMethod $area " +
                    event + " \"Shout\"\nTypeText \"quiet" + end);
                EXPECT_NE(Run(shown).find("LOUD"), std::string::npos);
                EXPECT_NE(Run("Choose $Undo\n" + shown).find("quiet"), std::string::npos)
                    << "event " << event << ", " << write << ", " << end;
            }
        }
    }
}

TEST_F(Typing, ComesBackWithAllCellsOfAPasteThatAMethodOverwrites) {
    Run("method Both $sheet\nSetEventMethod $sheet 9 \"\"\n"
        "ArrayToCells $sheet 1 1 1 0 [\"p\" \"q\"]\nend\n"
        "SetCellText $area 1 1 \"old1\"\nSetCellText $area 1 2 \"old2\"\n"
        "SetCellText $area 3 1 \"new1\"\nSetCellText $area 3 2 \"new2\"\n"
        "SelectRange $area 3 1 3 2 0\nChoose 4\nSetEventMethod $area 9 \"Both\"\n"
        "SelectCell $area 1 1 0\nPressKey 86 256");
    const std::string shown = "print GetCellText $area 1 1\nprint GetCellText $area 1 2";
    EXPECT_EQ(Run(shown), "p|q");
    EXPECT_EQ(Run("Choose $Undo\n" + shown), "new1|new2");
    EXPECT_EQ(Run("Choose $Undo\n" + shown), "old1|old2");
}

// The same holds for what a filled cell held, and however often the method writes there.
TEST_F(Typing, ComesBackThoughAMethodWritesUnrecordedOverWhatHasReplacedIt) {
    const std::string shown = "\nprint GetCellText $area 1 2";
    const std::string write = "\nArrayToCells $sheet 1 1 2 0 [\"LOUD\"]";
    for (const std::string& writes : {write, write + write}) {
        for (const std::string edit :
             {"SelectCell $area 1 2 0\nTypeText \"new\\r\"", "SelectRange $area 1 1 1 2 0\nChoose $FillDown",
              "SelectCell $area 1 1 0\nChoose $Copy\nSelectRange $area 1 1 1 2 0\nChoose $Paste"}) {
            SCOPED_TRACE(edit + writes);
            Run("SetCellText $area 1 1 \"new\"\nSelectCell $area 1 2 0\nTypeText \"typed\\r\"\n"
                "method Loud $sheet\nSetAreaOption $sheet $UndoRecording 0" +
                writes + "\nSetAreaOption $sheet $UndoRecording 1\nend\nSetEventMethod $area 9 \"Loud\"\n" +
                edit + "\nSetEventMethod $area 9 \"\"");
            EXPECT_EQ(Run("print GetCellText $area 1 2"), "LOUD");
            EXPECT_EQ(Run("Choose $Undo" + shown), "new");
            EXPECT_EQ(Run("Choose $Undo" + shown), "typed");
        }
    }
}

// The method hears of each cell, and writes into the same place of its own again and again.
TEST_F(Typing, TakesOneUndoWithWhatAMethodWritesBesideEachCell) {
    Run("method Note $sheet $event $modifiers $column $row\n"
        "SetCellText $sheet 5 $row \"noted\"\nSetCellText $sheet 5 9 \"last\"\nend\n"
        "SetCellText $area 1 1 \"a\"\nSetCellText $area 2 1 \"b\"\n"
        "SelectRange $area 1 1 2 1 0\nChoose 4");
    const std::string shown =
        "a = [\"\"]\nCellsToArray $area 0 1 1 $a 5\nprint $a\nprint GetCellText $area 5 9";
    for (const std::string edit :
         {"PressKey 88 256", "PressKey 46", "SelectCell $area 2 1 0\nPressKey 86 256"}) {
        SCOPED_TRACE(edit);
        Run("SelectRange $area 1 1 2 1 0\nSetEventMethod $area 9 \"Note\"\n" + edit +
            "\nSetEventMethod $area 9 \"\"");
        EXPECT_NE(Run(shown).find("noted|last"), std::string::npos);
        EXPECT_EQ(Run("Choose $Undo\n" + shown), "a b   |");
    }
}

// A cell is selected in place of the picture, of which the method hears.
TEST_F(Typing, TakesOneUndoWithWhatAMethodWritesAsAPictureIsDeleted) {
    Run("picture = RangeToPicture $area 9 9 9 9 0\nSelectCell $area 2 2 0\n"
        "number = AddPicture $area $picture \"\" 0 0\nClickCell 2 2\n"
        "method Note $sheet\nSetEventMethod $sheet 8 \"\"\nSetCellText $sheet 5 1 \"noted\"\nend\n"
        "SetEventMethod $area 8 \"Note\"\nPressKey 46");
    const std::string shown = "print GetSheetProperty $area 2\nprint GetCellText $area 5 1";
    EXPECT_EQ(Run(shown), "0|noted");
    EXPECT_EQ(Run("Choose $Undo\n" + shown), "1|");
}

// Cells that move on the way do not make the note one that is written over the entry.
TEST_F(Typing, TakesOneUndoWithTheRowsThatAMethodMovesAndItsNotes) {
    const std::string shown =
        "all = [\"\"]\nCellsToArray $area 1 1 4 $all 4\nprint $all\nprint GetCellText $area 5 1";
    for (const std::string move :
         {"InsertRows $sheet 3 1", "InsertRows $sheet 5 1", "DeleteRows $sheet 1 1",
          "SortByKey $sheet 1 4 1 6 1 1 0", "InsertRows $sheet 3 1\nSetRowTitle $sheet 3 \"new\"",
          "SetBorderLines $sheet 4 1 0\nInsertRows $sheet 3 1\n"
          "ApplyBorders $sheet 1 3 3 3"}) {
        SCOPED_TRACE(move);
        Run("SetCellText $area 1 4 \"a\"\nSetCellText $area 1 5 \"b\"\nSetCellText $area 1 6 \"c\"\n"
            "method Note $sheet\nSetEventMethod $sheet 9 \"\"\n" +
            move +
            "\nSetCellText $sheet 5 1 \"noted\"\nSetCellText $sheet 5 1 \"again\"\nend\n"
            "SelectCell $area 1 5 0\nSetEventMethod $area 9 \"Note\"\nTypeText \"typed\\r\"");
        EXPECT_NE(Run(shown).find("|again"), std::string::npos);
        EXPECT_EQ(Run("Choose $Undo\n" + shown), "a b c |");
    }
}

TEST_F(Typing, ComesBackWhereAMethodFillsTheCellFromWhichItWasDeleted) {
    Run("SelectCell $area 1 1 0\nTypeText \"typed\\r\"\nmethod Fill $sheet\n"
        "ArrayToCells $sheet 1 1 1 0 [\"none\"]\nend\nSetEventMethod $area 9 \"Fill\"\n"
        "SelectCell $area 1 1 0\nPressKey 46\nSetEventMethod $area 9 \"\"");
    const std::string shown = "\nprint GetCellText $area 1 1";
    EXPECT_EQ(Run(shown), "none");
    EXPECT_EQ(Run("Choose $Undo" + shown), "typed");
}

// The steps before a paste bring back what that has replaced, whoever writes there next.
TEST_F(Typing, ComesBackBeneathAPasteIntoWhichAMethodWritesUnrecorded) {
    const std::string shown = "\nprint GetCellText $area 1 1";
    Run("SelectCell $area 1 1 0\nTypeText \"first\\r\"\nSelectCell $area 1 1 0\nTypeText \"second\\r\"\n"
        "method Loud $sheet $event $keys $column $row\nSetAreaOption $sheet $UndoRecording 0\n"
        "SetCellText $sheet $column $row \"LOUD\"\nSetAreaOption $sheet $UndoRecording 1\nend\n"
        "SetClipboardText \"x\\ry\"\nSelectCell $area 1 1 0\nSetEventMethod $area 9 \"Loud\"\n"
        "Choose $Paste\nSetEventMethod $area 9 \"\"");
    for (const char* const text : {"second", "first"}) EXPECT_EQ(Run("Choose $Undo" + shown), text);
    for (const char* const text : {"second", "LOUD"}) EXPECT_EQ(Run("Choose $Redo" + shown), text);
}

// The program may refresh a column again and again while somebody types there.
TEST_F(Typing, GoesOnWhenAProgramWritesIntoItsCell) {
    Run("SetCellText $area 3 3 \"block\"\nSelectCell $area 3 3 0\nblock = SelectionToBlob $area");
    for (const char* overwrite : {"SetCellText $area 1 1 \"new\"", "SetCellFormula $area 1 1 \"=2\"",
                                  "ArrayToCells $area 1 1 1 0 [\"new\"]", "SetCellText $area 1 1 \"\"",
                                  "blob = DocumentToBlob $area\nSetCellFormula $area 1 1 \"=2\"",
                                  "BlobToSelection $area $block 1 1 1 1",
                                  "SetAreaOption $area $UndoRecording 0\n"
                                  "SetCellText $area 1 1 \"new\"\nSetAreaOption $area $UndoRecording 1"}) {
        EXPECT_EQ(Run("SetCellText $area 1 1 \"\"\nSelectCell $area 1 1 0\nTypeText \"ty\"\n" +
                      std::string(overwrite) + "\nTypeText \"ped\\r\"\nprint GetCellText $area 1 1"),
                  "typed")
            << overwrite;
    }
    // Whoever gives up finds what the program has written.
    EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"ty\"\nSetCellText $area 1 1 \"new\"\nPressKey 27\n"
                  "print GetCellText $area 1 1"),
              "new");
}

// What a program has stored meanwhile was no more than half an entry.
TEST_F(Typing, IsGivenUpWithEscapeThoughAProgramHasStoredIt) {
    Run("method Hear $sheet\nprice = GetCellReal $sheet 1 1\nSetCellReal $sheet 2 1 $price\nend\n"
        "name = \"old\"\nSetCellVariable $area 1 2 \"name\"\nSetCellFormula $area 1 3 \"=2+3\"");
    const std::string give_up =
        "\nTypeText \"12\"\nblob = DocumentToBlob $area\nTypeText \"60\"\nPressKey 27\n";
    EXPECT_EQ(
        Run("SetCellReal $area 1 1 1250\nSetEventMethod $area 9 \"Hear\"\nSelectCell $area 1 1 0" + give_up +
            "SetEventMethod $area 9 \"\"\nprint GetCellReal $area 1 1\nprint GetCellReal $area 2 1"),
        "1250|0");
    // Methods hear of no bound cell.
    EXPECT_EQ(
        Run("heard = 0.0\nmethod Count\nheard = Evaluate \"heard+1\"\nend\nSetEventMethod $area 9 \"Count\"\n"
            "SelectCell $area 1 2 0" +
            give_up + "SetEventMethod $area 9 \"\"\nprint $name\nprint $heard"),
        "old|0");
    EXPECT_EQ(Run("SelectCell $area 1 3 0" + give_up + "print GetCellFormula $area 1 3"), "=2+3");
    EXPECT_EQ(Run("SelectCell $area 1 4 0" + give_up +
                  "print GetCellText $area 1 4\nChoose $Redo\n"
                  "print GetCellText $area 1 4"),
              "|");
    // There is nothing to give up any more.
    EXPECT_EQ(Run("SelectCell $area 1 5 0\nTypeText \"12\"\nblob = DocumentToBlob $area\nTypeText \"\\r\"\n"
                  "RunAreaCommand $area 221\nRunAreaCommand $area 222\nprint GetCellReal $area 1 5"),
              "12");
    // What a method has answered stays, and Undo still leads back to what somebody had typed before.
    EXPECT_EQ(Run("method Correct $sheet\nSetCellText $sheet 1 6 \"Elm\"\nend\n"
                  "SelectCell $area 1 6 0\nTypeText \"Oak\\r\"\nSetEventMethod $area 9 \"Correct\"\n"
                  "SelectCell $area 1 6 0\nTypeText \"elm\"\nSwitchAway\nPressKey 27\n"
                  "print GetCellText $area 1 6\nSetEventMethod $area 9 \"\"\n"
                  "Choose 1\nChoose 1\nprint GetCellText $area 1 6"),
              "Elm|Oak");
}

// The method took the same out of a stock again at the Return, and a record kept what it had refused. Where
// it had filed the line elsewhere, the entry was said to be lost.
TEST_F(Typing, IsHeardOfOnceThoughSomebodyLooksElsewhere) {
    Run("method Refuse $sheet\nstock = Evaluate \"stock-1\"\nSetCellReal $sheet 1 2 0\nend\n"
        "method File $sheet\nstock = Evaluate \"stock-1\"\nDeleteRows $sheet 2 1\nend\nform = OpenForm");
    for (const auto& [method, cell] : {std::pair{"Refuse", "0"}, {"File", "5"}}) {
        for (const char* leave :
             {"SwitchAway\nTypeText \"\\r\"", "SwitchAway\nPressKey 27", "TurnForm 2\nTurnForm 1"}) {
            SCOPED_TRACE(std::string(method) + ", " + leave);
            const Lines shown =
                RunWithAlerts("stock = 9.0\nSetCellReal $form 1 3 5\nSetEventMethod $form 9 \"" +
                              std::string(method) + "\"\nSelectCell $form 1 2 0\nTypeText \"12\"\n" + leave +
                              "\nprint $stock\nprint GetCellReal $form 1 2");
            EXPECT_EQ(shown, Lines({"8", cell}));
        }
    }
}

// A timer has sorted the list, or saved it, meanwhile.
TEST_F(Typing, IsNotHeardOfAfterEscapeThoughAProgramHasComeBetween) {
    for (const auto& [timer, result] :
         std::initializer_list<Printed>{{"SortByKey $area 1 1 2 2 1 1 1", "Oak Ash|70"},
                                        {"blob = DocumentToBlob $area", "Ash Oak|50"}}) {
        EXPECT_EQ(
            Run("method File $sheet $event $keys $column $row\nDeleteRows $sheet $row 1\nend\n"
                "ArrayToCells $area 1 1 1 0 [\"Ash\" \"Oak\"]\nArrayToCells $area 1 2 1 0 [50 70]\n"
                "SetEventMethod $area 9 \"File\"\nSelectCell $area 2 1 0\nTypeText \"12\"\n" +
                std::string(timer) +
                "\nPressKey 27\nSetEventMethod $area 9 \"\"\na = [\"\"]\nCellsToArray $area 1 1 1 $a 2\n"
                "print $a\nprint GetCellReal $area 2 1"),
            result)
            << timer;
    }
}

// What a program has stored of it was only lent. The person is told that nothing of it is in the cell.
TEST_F(Typing, LeavesNoPartBehindWhereItIsNotTaken) {
    const std::string store_part = "\nTypeText \"12\"\nblob = DocumentToBlob $area\n";
    const auto end = [&](const std::string& begin, const std::wstring& rest) {
        Run(begin);
        person_.Act([&](devhost::AreaUser& person) { person.Type(rest); });
        return host_.Get<devhost::Alerts>().TakeShown().size();
    };
    Run("found = GotoRecord \"Products\" 1\nSetCellField $area 1 1 1 2\nSetCellReal $area 1 2 1250");
    const std::string price = Run("print Evaluate \"[Products]Price\"");
    EXPECT_EQ(end("SelectCell $area 1 1 0" + store_part, L" pieces\r"), 1U);
    EXPECT_EQ(Run("print Evaluate \"[Products]Price\""), price);
    EXPECT_EQ(end("SelectCell $area 1 2 0" + store_part + "SetCellAttribute $area 1 2 0 1", L"60\r"), 1U);
    EXPECT_EQ(Run("print GetCellReal $area 1 2"), "1250");
}

TEST_F(Typing, IsOneUndoAwayWhenItsCellIsClearedByAPerson) {
    for (const char* overwrite :
         {"Choose 231", "Choose 234",
          "SetClipboardText \"new\"\nAnswerForm \"TSClipBoard\" \"bOK\"\nChoose 123"}) {
        EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"typed\"\n" + std::string(overwrite) +
                      "\nChoose $Undo\nprint GetCellText $area 1 1"),
                  "typed")
            << overwrite;
        Run("SetCellText $area 1 1 \"\"");
    }
}

// The program's command stores the entry, and means only its own change.
TEST_F(Typing, CanBeUndoneThoughAProgramSuspendsRecordingMeanwhile) {
    EXPECT_EQ(Run("SetCellText $area 1 1 \"old\"\nSelectCell $area 1 1 0\nTypeText \"new\"\n"
                  "SetAreaOption $area $UndoRecording 0\nInsertRows $area 5 1\n"
                  "SetAreaOption $area $UndoRecording 1\nTypeText \"\\r\"\nChoose $Undo\n"
                  "print GetCellText $area 1 1"),
              "old");
}

// A program that only stores the entry means to have it, and may clear the cell.
TEST_F(Typing, IsGivenBackIfAProgramTakesItsCellAway) {
    auto& alerts = host_.Get<devhost::Alerts>();
    const auto given_back_after = [&](const std::string& program) {
        Run("SelectCell $area 1 3 0\nTypeText \"typed\"\n" + program);
        alerts.TakeShown();
        person_.Act([](devhost::AreaUser& person) { person.Press(VK_ESCAPE); });
        const auto shown = alerts.TakeShown();
        return !shown.empty() && shown.back().ends_with(L": typed");
    };
    const std::string suspended = "SetAreaOption $area $UndoRecording 0\n";
    const std::string resumed = "\nSetAreaOption $area $UndoRecording 1";
    Run("saved = DocumentToBlob $area");
    EXPECT_TRUE(given_back_after("BlobToDocument $area $saved"));
    for (const char* const remove : {"DeleteRows $area 3 1", "InsertRows $area 1 1\nDeleteRows $area 4 1"}) {
        EXPECT_TRUE(given_back_after(suspended + remove + resumed)) << remove;
        EXPECT_TRUE(given_back_after(remove)) << remove;
    }
    // The rest of the word does not replace what has come into its place.
    alerts.TakeShown();
    person_.Act([](devhost::AreaUser& person) { person.Press(VK_ESCAPE); });
    Run("SetCellText $area 1 4 \"next\"\nSelectCell $area 1 3 0\nTypeText \"ty\"\nDeleteRows $area 3 1");
    person_.Act([](devhost::AreaUser& person) { person.Type(L"ped\r"); });
    EXPECT_TRUE(alerts.TakeShown().back().ends_with(L": typed"));
    EXPECT_EQ(Run("print GetCellText $area 1 3"), "next");
    // A program that closes an area of its own meanwhile is not its person.
    Run("SetCellText $area 1 4 \"next\"\nSelectCell $area 1 3 0\nTypeText \"ty\"\nDeleteRows $area 3 1\n"
        "copy = NewOffscreenArea\nDeleteOffscreenArea $copy");
    person_.Act([](devhost::AreaUser& person) { person.Type(L"ped\r"); });
    EXPECT_TRUE(alerts.HasShown() && alerts.TakeShown().back().ends_with(L": typed"));
    EXPECT_EQ(Run("print GetCellText $area 1 3"), "next");
    // Nor does what is pasted into it.
    Run("SetClipboardText \"pasted\"\nSetCellText $area 1 4 \"next\"\nSelectCell $area 1 3 0\n"
        "TypeText \"typed\"\nDeleteRows $area 3 1");
    window_.Area().Send(AreaEvent::kPaste);
    EXPECT_TRUE(alerts.HasShown() && alerts.TakeShown().back().ends_with(L": typed"));
    EXPECT_EQ(Run("print GetCellText $area 1 3"), "next");
    // Nor when a method for the next key takes the cell away.
    Run("method Drop $sheet\nSetEventMethod $sheet 6 \"\"\nDeleteRows $sheet 3 1\nend\n"
        "SetCellText $area 1 4 \"next\"\nSelectCell $area 1 3 0\nTypeText \"ty\"\n"
        "SetEventMethod $area 6 \"Drop\"");
    person_.Act([](devhost::AreaUser& person) { person.Type(L"ped"); });
    EXPECT_FALSE(alerts.HasShown());
    // Whoever stops there and looks up is told.
    ::Sleep(1100);
    window_.Pump();
    EXPECT_TRUE(alerts.HasShown() && alerts.TakeShown().back().ends_with(L": typed"));
    EXPECT_EQ(Run("TypeText \"new\\r\"\nprint GetCellText $area 1 3"), "new");
    EXPECT_FALSE(given_back_after(suspended + "EndEditing $area\nSetCellText $area 1 3 \"\"" + resumed));
}

// The document goes unsaved, but the entry was never a part of it.
TEST_F(Typing, ReachesTheHostThoughThePersonBeginsANewDocument) {
    EXPECT_EQ(
        Run("name = \"old\"\nSetCellVariable $area 1 1 \"name\"\nTypeText \"new\"\nChoose $NewDocument\n"
            "print $name"),
        "new");
}

// Until the person leaves a combo box, what they type there is in no variable.
TEST_F(Typing, IsGivenBackFromAComboBoxThatAProgramLocksOrTakesAway) {
    auto& alerts = host_.Get<devhost::Alerts>();
    const auto run_while_typing = [&](const std::string& command) {
        return Run(
            "SetRangeAttribute $area 1 1 2 2 0 0\nwoods = [\"Ash\" \"Oak\"]\n"
            "SetCellText $area 1 1 \"a\"\nSetCellText $area 1 2 \"b\"\n"
            "SetCellControl $area 2 2 5 \"woods\" \"\" \"\"\nClickCell 2 2\nTypeText \"Elm\"\n" +
            command);
    };
    for (const char* command : {"DeleteRows $area 2 1", "SetCellAttribute $area 2 2 0 1", "woods = [1 2]",
                                "SetCellText $area 2 2 \"new\"", "SetSheetProperty $area $Restricted 1"}) {
        run_while_typing(command);
        alerts.TakeShown();
        person_.Act([](devhost::AreaUser& person) { person.ClickCell(4, 4); });
        const auto shown = alerts.TakeShown();
        ASSERT_FALSE(shown.empty()) << command;
        EXPECT_TRUE(shown.back().ends_with(L": Elm")) << command;
    }
}

// Only the sheet knows what an entry in a combo box has replaced, and the person need not go there first.
// What they are typing there stays, as it does in a cell.
TEST_F(Typing, IsUndoneFromWithinAComboBox) {
    const std::string shown = "\nprint Evaluate \"woods{0}\"";
    Run("woods = [\"Ash\" \"Oak\"]\nSetCellControl $area 2 2 5 \"woods\" \"\" \"\"\n"
        "ClickCell 2 2\nTypeText \"Elm\\r\"\nSelectCell $area 2 2 0\nTypeText \"Yew\\r\"\nClickCell 2 2");
    EXPECT_EQ(Run("PressKey 90 256" + shown), "Elm");
    EXPECT_EQ(Run("PressKey 90 256" + shown), "");
    EXPECT_EQ(Run("PressKey 89 256\nTypeText \"x\"\nPressKey 90 256\nPressKey 13" + shown), "x");
}

// The next keys are for the picture that somebody has clicked, but not for a cell where a program has been.
TEST_F(Typing, IsStoredFromAComboBoxByAClickOnAPicture) {
    const std::string begin =
        "woods = [\"Ash\" \"Oak\"]\nSetCellControl $area 4 1 5 \"woods\" \"\" \"\"\n"
        "ClickCell 4 1\nTypeText \"El\"\n";
    Run("LinkFields $area 1 [1] [1] [\"\"]\nSelectCell $area 4 8 0\n"
        "drawn = RangeToPicture $area 1 1 1 1 0\nnumber = AddPicture $area $drawn \"\" 0 0");
    EXPECT_EQ(Run(begin + "ClickCell 4 8\nPressKey 46\nprint Evaluate \"woods{0}\"\n"
                          "print GetSheetProperty $area 2"),
              "El|0");
    EXPECT_EQ(Run(begin + "SetCurrentCell $area 1 5\nfound = FindRecords \"Products\" \"La\"\n"
                          "TypeText \"m\\r\"\nprint Evaluate \"woods{0}\""),
              "Elm");
}

// Nothing of the selection shows, so the click leaves that first, and the method hears of it.
TEST_F(Typing, GoesOnAfterAClickInAPaneThatAMethodRemoves) {
    EXPECT_EQ(Run("method Join $sheet\nSetEventMethod $sheet 7 \"\"\nRemovePaneRow $sheet 1\nend\n"
                  "SplitPaneRow $area 1 100 0\nSelectColumns $area 2 2 0\nChoose $HideColumns\n"
                  "SetEventMethod $area 7 \"Join\"\nClickAt 222 260\nprint CountSplits $area 2\n"
                  "SelectCell $area 3 3 0\nTypeText \"typed\\r\"\nprint GetCellText $area 3 3"),
              "0|typed");
}

TEST_F(Typing, IsInUseForTheDialogThatMakesTheGridSmaller) {
    EXPECT_EQ(Run("SelectCell $area 6 3 0\nTypeText \"typed\"\n"
                  "AnswerForm \"TSPrefs\" \"vColCount=5\" \"bOK\"\nChoose 118\n"
                  "print GetSheetProperty $area 0\nprint GetCellText $area 6 3"),
              "6|typed");
}

// The hidden column must not stay selected beside the one that is clicked.
TEST_F(Typing, StaysInAHiddenColumnWhenOthersAreEmptied) {
    EXPECT_EQ(Run("SetCellText $area 2 1 \"hidden\"\nSelectColumns $area 2 2 0\nChoose $HideColumns\n"
                  "ClickAt 390 102 256\nPressKey 46\nprint GetCellText $area 2 1"),
              "hidden");
}

TEST_F(Typing, KeepsTextsAsAProgramReadsAndWritesThem) {
    Run("SetCellAttribute $area 2 2 32 1");
    for (const auto& [text, expected] : {std::pair{std::string("007"), std::string("007")},
                                         {"=1+1", "=1+1"},
                                         {"'Smith", "Smith"},
                                         {"\\\"Oak\\\" desk", "Oak\" desk"}}) {
        SCOPED_TRACE(text);
        // Into a cell that keeps entries as text, from there to a plain one, and back.
        EXPECT_EQ(Run("SelectCell $area 2 2 0\nTypeText \"" + text +
                      "\\r\"\nt = GetCellText $area 2 2\nprint $t\n"
                      "a = [\"\"]\nCellsToArray $area 1 2 2 $a 1\nprint $a\nArrayToCells $area 1 2 2 1 $a\n"
                      "print GetCellText $area 2 2"),
                  expected + "|" + expected + "|" + expected);
        EXPECT_EQ(Run("ArrayToCells $area 1 1 1 0 $a\nt = GetCellText $area 1 1\nSetCellText $area 1 2 $t\n"
                      "CellsToArray $area 1 1 1 $a 1\nArrayToCells $area 1 1 3 1 $a\nArrayToCells $area 1 1 "
                      "4 0 [\"\"]\n"
                      "SetRangeAttribute $area 1 1 1 3 32 1\nprint GetCellText $area 1 2\nprint GetCellText "
                      "$area 1 3\n"
                      "SetRangeAttribute $area 1 1 1 3 32 0"),
                  expected + "|" + expected);
    }
}

// The click may have waited while the program was busy, and no idle time has passed.
TEST_F(Typing, InTheEntryBarGoesOnFromWhatTheCellHoldsByNow) {
    EXPECT_EQ(Run("SetCellText $area 1 1 \"Oak\"\nSetCellText $area 1 2 \"Elm\"\nClickCell 1 1\n"
                  "SelectCell $area 1 2 0\nClickAt 300 82\nPressKey 35\nTypeText \" desk\\r\"\n"
                  "print GetCellText $area 1 2"),
              "Elm desk");
}

TEST_F(Typing, GoesOnBehindWhatArrivingOpens) {
    EXPECT_EQ(Run("SetCellReal $area 1 2 5\nSetAreaOption $area 6 23\nSelectCell $area 1 1 0\nPressKey 40\n"
                  "TypeText \"7\\r\"\nSetAreaOption $area 6 3\nprint GetCellReal $area 1 2"),
              "57");
}

TEST_F(Typing, OutlastsAReturnThatMayNotLeadOn) {
    EXPECT_EQ(
        Run("SetAreaOption $area 7 651\nSelectCell $area 1 1 0\nTypeText \"12\\r\"\n"
            "print GetCellReal $area 1 1\nTypeText \"3\"\nEndEditing $area\nprint GetCellReal $area 1 1"),
        "0|123");
}

TEST_F(Typing, IsStoredWhenAProgramHidesTheEntryBar) {
    EXPECT_EQ(Run("ClickCell 1 1\nClickAt 300 82\nTypeText \"Oak\"\nSetAreaOption $area 30 0\n"
                  "print GetCellText $area 1 1\nTypeText \"Elm\\r\"\nprint GetCellText $area 1 1\n"
                  "Choose $Undo\nprint GetCellText $area 1 1"),
              "Oak|Elm|Oak");
}

// The key that ends one entry begins the next.
TEST_F(Typing, LosesNoKeyToAMethodThatEndsTheEntry) {
    EXPECT_EQ(Run("method Store $sheet\nSetEventMethod $sheet 6 \"\"\nEndEditing $sheet\nend\n"
                  "SelectCell $area 1 1 0\nTypeText \"Oak\"\nSetEventMethod $area 6 \"Store\"\n"
                  "TypeText \"Elm\\r\"\nprint GetCellText $area 1 1\nChoose $Undo\n"
                  "print GetCellText $area 1 1"),
              "Elm|Oak");
    EXPECT_EQ(Run("SelectCell $area 1 1 0\nTypeText \"Oak\"\nSetEventMethod $area 6 \"Store\"\n"
                  "TypeText \"\\rAsh\\r\"\nprint GetCellText $area 1 1\nprint GetCellText $area 1 2"),
              "Oak|Ash");
}

// All rows show, so the key has nowhere to scroll to. What is typed in a row out of reach would be gone.
TEST_F(Typing, ReachesARowBelowFrozenOnesAfterTheKeyEnd) {
    EXPECT_EQ(Run("SetSheetProperty $area 1 12\nSplitPaneRow $area 1 60 0\nFreezePanes $area 0\n"
                  "SelectCell $area 1 4 0\nPressKey 35\nTypeText \"typed\\r\"\nprint GetCellText $area 1 4"),
              "typed");
}

// The cell is higher than the window, and shows only in part after the first scroll.
TEST_F(Typing, KeepsItsFirstLettersWhereTheCellIsFarUp) {
    EXPECT_EQ(Run("SetSheetProperty $area 1 100\nSetRowsHeight $area 4 4 900\nSelectCell $area 3 4 0\n"
                  "PressKey 35\nTypeText \"typed\\r\"\nprint GetCellText $area 3 4"),
              "typed");
}

// The text services ignore the first Backspace in a cell that has just grown with its text.
TEST_F(Typing, IsCorrectedByTheFirstBackspaceAfterADoubleClick) {
    EXPECT_EQ(
        Run("SetCellText $area 1 3 \"zz:zz:zz\"\nSetCurrentCell $area 2 1\nClickCell 1 3\nClickCell 1 3\n"
            "TypeText \"12\"\nPressKey 8\nPressKey 13\nprint GetCellText $area 1 3"),
        "zz:zz:zz1");
}

// The title would swallow the first entry.
TEST_F(Typing, BeginsBehindAFrozenTitleThatIsClicked) {
    EXPECT_EQ(Run("SplitPaneRow $area 1 100 0\nFreezePanes $area 1\nClickAt 222 140\n"
                  "GetCurrentCell $area $column $row\nTypeText \"one\\rtwo\\r\"\n"
                  "a = [\"\"]\nCellsToArray $area 1 2 $row $a 2\nprint $a"),
              "one two");
}

// The column would be selected, and Delete would empty it.
TEST_F(Typing, SelectsNoColumnByAFrozenTitleWhereOnlyRowsCanBeSelected) {
    Run("SetCellText $area 2 9 \"kept\"\nSplitPaneRow $area 1 100 0\nFreezePanes $area 1");
    for (const char* mode : {"1", "2", "3"}) {
        EXPECT_EQ(Run("SetAreaOption $area 0 " + std::string(mode) +
                      "\nSelectRows $area 7 7 0\nClickAt 222 140\nPressKey 46\nprint IsRowSelected $area 7\n"
                      "print GetCellText $area 2 9"),
                  "1|kept")
            << mode;
    }
}

// A program that shows another row once somebody has clicked a title scrolled the titles away, for good.
TEST_F(Typing, LeavesFrozenTitlesInPlaceAsAProgramScrolls) {
    EXPECT_EQ(Run("SplitPaneRow $area 1 40 0\nSplitPaneColumn $area 1 110 0\nFreezePanes $area 0\n"
                  "ClickAt 110 122\nGetCurrentCell $area $column $row\nprint $row\n"
                  "ScrollArea $area 9 60 2\n"
                  "print GetPaneRowProperty $area 1 4\nprint GetPaneRowProperty $area 2 4\n"
                  "print GetPaneColumnProperty $area 1 4\nprint GetPaneColumnProperty $area 2 4"),
              "1|1|60|1|9");
}

// The host does not report what the sheet has changed itself.
TEST_F(Typing, InARecordChangesWhatMethodsAndRelatedRecordsShowBesideIt) {
    Run(R"x(method Worth $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Price*[Products]Stock"
           end
           LinkFields $area 1 [1 1 2 0] [2 6 2 1] ["" "" "" "Worth"]
           ArrayToCells $area 1 6 1 1 ["=SUM(D1:D2)" "=C1+'!'"])x");
    const char* read = "print GetCellReal $area 6 1\nprint GetCellText $area 6 2";
    EXPECT_EQ(Run(read), "834|North Lights!");
    Run("SelectCell $area 1 1 0\nTypeText \"100\\t2\\r\"");
    EXPECT_EQ(Run(read), "1740|Alder Woodworks!");
    Run("Choose $Undo\nChoose $Undo");
    EXPECT_EQ(Run(read), "834|North Lights!");
}

// The method goes through the records, and a total calls it before anybody has saved the entry.
TEST_F(Typing, KeepsAnEntryInABoundCellThoughATotalCallsAColumnsMethod) {
    EXPECT_EQ(Run("method Worth $sheet $column $type $array $first $count\n"
                  "FillArray $array \"Products\" $first \"[Products]Price*[Products]Stock\"\nend\n"
                  "InsertFieldColumns $area 1 4 1 [1 1 1 0] [1 2 3 1] [\"\" \"\" \"\" \"Worth\"]\n"
                  "SetCellFormula $area 5 1 \"=SUM(D4:D8)\"\nSetCellField $area 7 1 1 2\n"
                  "ClickCell 1 6\nClickCell 7 1\nTypeText \"99\\r\"\n"
                  "print GetCellReal $area 5 1\nprint GetCellReal $area 7 1\nprint GetCellReal $area 2 6"),
              "2011|99|99");
}

TEST_F(Typing, KeepsAnEntryInABoundCellThoughAFormulasMethodGoesToAnotherRecord) {
    EXPECT_EQ(Run("method Peek $x\nGotoRecord \"Products\" 3\nGotoRecord \"Products\" 2\n"
                  "return Evaluate \"x+1\"\nend\n"
                  "InsertFieldColumns $area 1 4 1 [1 1] [1 2] 0\nSetCellField $area 7 1 1 2\n"
                  "SetCellFormula $area 7 2 \"=Peek(G1)\"\nClickCell 1 5\nClickCell 7 1\nTypeText \"99\\r\"\n"
                  "print GetCellReal $area 7 2\nprint GetCellReal $area 7 1\nprint GetCellReal $area 2 5"),
              "100|99|99");
}

TEST_F(Typing, KeepsAnEntryInABoundCellWithoutAListThoughAFormulasMethodGoesToAnotherRecord) {
    EXPECT_EQ(Run("method Peek $x\nGotoRecord \"Products\" 3\nGotoRecord \"Products\" 2\n"
                  "return Evaluate \"x+1\"\nend\nGotoRecord \"Products\" 2\nSetCellField $area 1 1 1 2\n"
                  "SetCellFormula $area 1 2 \"=Peek(A1)\"\nSelectCell $area 1 1 0\nTypeText \"99\\r\"\n"
                  "print GetCellReal $area 1 2\nprint GetCellReal $area 1 1"),
              "100|99");
}

// The method may check what somebody types.
TEST_F(Typing, InABoundCellGivesWayToWhatAFormulasMethodEntersThere) {
    EXPECT_EQ(Run("method Check $x\nSetCellReal $area 7 1 180\nreturn Evaluate \"5\"\nend\n"
                  "GotoRecord \"Products\" 2\nSetCellField $area 7 1 1 2\nSelectCell $area 7 1 0\n"
                  "TypeText \"99\\r\"\nSetCellFormula $area 7 3 \"=Check(2)\"\nprint GetCellReal $area 7 3\n"
                  "print GetCellReal $area 7 1"),
              "5|180");
}

// To fit the row or to go on to a linked cell, the sheet reads records before the host has reported the
// change.
TEST_F(Typing, HasFormulasFollowTheRecordThatAMethodChangesInAnswer) {
    auto& methods = host_.Get<devhost::Methods>();
    devhost::Table& products = *host_.Get<devhost::Database>().FindTable(1);
    int32_t price = 1000;
    methods.Define(L"Reprice", [&](const std::vector<devhost::Value>&) {
        const int32_t here = products.Position();
        products.Goto(2);
        products.Set(2, devhost::Value::Real(++price));
        products.Save();
        products.Goto(here);
        return devhost::Value();
    });
    Run("LinkFields $area 1 [1 1] [1 2] [\"\" \"\"]\nArrayToCells $area 1 5 1 1 [\"=B2*2\" \"=MAX(B2:B3)\"]\n"
        "print GetCellReal $area 5 1\nprint GetCellReal $area 5 2\nSetEventMethod $area 9 \"Reprice\"");
    const auto draw = [&] {
        for (int turn = 0; turn < 5; ++turn) window_.Pump();
    };
    window_.Show();
    draw();
    for (const std::string edit : {"SelectCell $area 4 2 0\nTypeText \"7\\r\"",
                                   "SelectCell $area 4 3 0\nTypeText \"7\"\nClickCell 1 3",
                                   "SelectCell $area 2 1 0\nTypeText \"7\\r\"", "Choose $Undo"}) {
        Run(edit);
        draw();
        EXPECT_EQ(Run("print GetCellReal $area 5 1\nprint GetCellReal $area 5 2"),
                  std::to_string(2 * price) + '|' + std::to_string(price))
            << edit;
    }
    methods.Remove(L"Reprice");
}

}  // namespace
