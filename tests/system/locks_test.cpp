// What the host's program has locked, against a person who undoes.

#include "devhost/services/alerts.h"
#include "devhost/services/printing.h"
#include "graphics/print/printer.h"
#include "sheet/area_command.h"
#include "support/dialog_user.h"
#include "support/scratch_folder.h"
#include "system/person_fixture.h"
#include "views/commands/command.h"

namespace {

class Locks : public PersonTest {
protected:
    /// What the script prints, where locked cells refuse what it types.
    std::string RunRefusing(const std::string& script) {
        std::string output;
        for (const std::string& line : RunWithAlerts(script)) {
            if (line != "Locked cells cannot be changed.") output += (output.empty() ? "" : "|") + line;
        }
        return output;
    }
};

// The entry is the person's all the same, and its Undo waits until the cell is open again. A change of the
// program's own would be left to the program.
TEST_F(Locks, HoldBackTheUndoOfAnEntryThoughAProgramHasEndedIt) {
    const auto lock = [](const std::string& locked) {
        return "SetAreaOption $area $UndoRecording 0\nSetCellAttribute $area 2 3 0 " + locked +
               "\nSetAreaOption $area $UndoRecording 1\n";
    };
    const std::string undo = "PressKey 90 256\nprint GetCellText $area 2 3";
    Run("SetCellText $area 2 3 \"older\"\nSelectCell $area 2 3 0\nTypeText \"newer\"\n"
        "EndEditing $area");
    EXPECT_EQ(RunWithAlerts(lock("1") + undo), (Lines{"Locked cells cannot be changed.", "newer"}));
    EXPECT_EQ(RunWithAlerts(lock("0") + undo), Lines{"older"});
}

// An answer in a locked cell must not be the last step that a person gets to.
TEST_F(Locks, LeaveAPersonTheStepsBeforeWhatAMethodAnswers) {
    Run("SetCellText $area 1 10 \"total\"\nSetCellAttribute $area 1 10 0 1\nClickCell 2 2\nTypeText "
        "\"entry\\r\"\nClickCell 3 3");
    DefineMethod(L"Total", [this](auto&&...) {
        Run("SetCellText $area 1 10 \"new total\"");
        return devhost::Value();
    });
    EXPECT_EQ(
        Run("SetEventMethod $area 9 \"Total\"\nClickCell 2 2\nPressKey 46\nprint GetCellText $area 2 2\n"
            "Choose $Undo\nprint GetCellText $area 2 2\nprint GetCellText $area 1 10"),
        "|entry|new total");
}

// Many a method locks the time that it writes beside an entry. The entry goes back without a word of that.
TEST_F(Locks, LeaveAPersonTheEntryBesideWhichAMethodLocksItsAnswer) {
    Run("method Stamp $sheet $event $keys $column $row\nSetCellText $sheet 6 $row \"now\"\n"
        "SetCellAttribute $sheet 6 $row 0 1\nend\nSetEventMethod $area 9 \"Stamp\"\nSelectCell $area 1 3 0\n"
        "TypeText \"entry\\r\"");
    EXPECT_EQ(RunWithAlerts("Choose $Undo\nprint GetCellText $area 1 3\nprint GetCellText $area 6 3\n"
                            "print Choose $Undo"),
              (Lines{"", "now", "0"}));
}

// The total that comes back with the first entry is from before the second one, which waits.
TEST_F(Locks, HaveAMethodCorrectATotalThatComesBackBesideANewerEntry) {
    Run("SelectCell $area 1 1 0\nmethod Total $sheet $event $keys $column $row\nx = GetCellReal $sheet 1 1\n"
        "y = GetCellReal $sheet 1 2\nsum = Evaluate \"x+y\"\ntarget = Evaluate \"2+7*(column-1)\"\n"
        "SetCellReal $sheet $target 1 $sum\nend\nSetEventMethod $area 9 \"Total\"\nTypeText \"5\\r7\\r\"\n"
        "SetCellAttribute $area 1 2 0 1");
    EXPECT_EQ(RunWithAlerts("Choose $Undo"), Lines{"Locked cells cannot be changed."});
    EXPECT_EQ(Run("Choose $Undo\nprint GetCellText $area 1 1\nprint GetCellReal $area 2 1"), "|7");
}

// A form of ten rows, of which the last one may have an open cell. What the grid lacks is locked like all
// that nobody has opened, and no Undo would take new rows away.
TEST_F(Locks, CoverTheRowsThatAFormLacks) {
    Run("SetSheetProperty $area 1 10\nArrayToCells $area 1 1 1 0 [\"a\" \"b\" \"c\"]\n"
        "SetRangeAttribute $area 1 1 1 3 0 0\nSetStyleSheetAttribute $area -1 0 1\nSelectRange $area 1 1 1 3 "
        "0\n"
        "Choose $Copy");
    const std::pair<const char*, const char*> edits[] = {
        {"1", "SelectCell $area 1 10 0\nChoose $Paste"},
        {"0", "SelectCell $area 1 10 0\nChoose $Paste"},
        {"0", "SelectRange $area 1 1 1 3 0\nClickCell 1 10 256\nChoose $MoveCells"},
        {"0", "SelectCell $area 1 10 0\nAnswerForm \"TSImportFields\" \"bOK\"\nChoose $ImportFields"}};
    for (const auto& [locked, edit] : edits) {
        Run("SetCellAttribute $area 1 10 0 " + std::string(locked));
        EXPECT_EQ(RunWithAlerts(edit + std::string("\nprint GetSheetProperty $area 1")),
                  (Lines{"Locked cells cannot be changed.", "10"}))
            << edit;
        Run("SetSheetProperty $area 1 10");
    }
}

TEST_F(Locks, ThatAProgramSetsAreNotUndone) {
    Run("SetCellText $area 2 2 \"guarded\"\nSetCellAttribute $area 2 2 0 1\nSelectCell $area 2 2 0\n"
        "block = SelectionToBlob $area\nSetCellAttribute $area 2 2 0 0");
    EXPECT_EQ(Run("ClickCell 4 4\nTypeText \"entry\\r\"\nSelectCell $area 2 2 0\n"
                  "BlobToSelection $area $block 1 1 1 1\nChoose $Undo\nprint GetCellAttribute $area 2 2 0\n"
                  "print GetCellText $area 2 2\nprint GetCellText $area 4 4"),
              "1|guarded|");
}

// Ctrl+Z left the lock, and took the entry before it. Whoever may not unlock cells does not by Undo either.
TEST_F(Locks, ThatAreChosenFromAHostsMenuAreAStep) {
    const std::string show = "\nprint GetCellAttribute $area 2 2 0\nprint GetCellText $area 4 4";
    for (const std::string lock : {"RunAreaCommand $area $LockCells", "ClickCell 1 9"}) {
        Run("method Lock\nRunAreaCommand $area $LockCells\nend\nSetCellControl $area 1 9 1 \"pressed\" "
            "\"Lock\" "
            "\"\"\nClickCell 4 4\nTypeText \"entry\\r\"\nClickCell 2 2");
        EXPECT_EQ(Run(lock + show + "\nChoose $Undo" + show), "1|entry|0|entry") << lock;
        EXPECT_EQ(RunRefusing("EnableAreaCommand $area 186 0\n" + lock + "\nChoose $Undo" + show), "1|entry");
        Run("EnableAreaCommand $area 186 1\nSetCellAttribute $area 2 2 0 0");
    }
}

// The amount that somebody had typed replaced the approved one. What a button does behind an older lock is
// taken back: see `UndoBesideAProgram`.
TEST_F(Locks, KeepWhatAProgramPutsBehindThem) {
    const std::string show = "print GetCellReal $area 1 1\nprint GetCellReal $area 1 2";
    for (const auto& [change, left] : std::initializer_list<std::pair<std::string, const char*>>{
             {"SetRangeAttribute $area 1 1 1 2 0 1\nSetCellReal $area 1 1 3000", "3000|20"},
             {"SetRangeAttribute $area 1 1 1 2 1 1\nSetCellReal $area 1 1 3000", "3000|20"},
             {"SetRangeAttribute $area 1 1 1 2 0 1\nSortByKey $area 1 1 1 2 1 1 0", "20|5000"},
             {"SetRangeAttribute $area 1 1 1 2 0 1\nReplaceAll $area \"5000\" \"3000\" 1 0", "3000|20"},
             {"SetRangeAttribute $area 1 1 1 2 0 1\nDeleteRows $area 1 1", "20|0"},
             {"SetCellReal $area 3 1 3000\nSetCellAttribute $area 3 1 0 1\nSelectCell $area 3 1 0\n"
              "approved = SelectionToBlob $area\nSelectCell $area 1 1 0\n"
              "BlobToSelection $area $approved 1 1 1 0",
              "3000|20"},
             {"method Approve\nSetRangeAttribute $area 1 1 1 2 0 1\nSetCellReal $area 1 1 3000\nend\n"
              "SetCommandMethod $area $Bold \"Approve\"\nChoose $Bold\nSetCommandMethod $area $Bold \"\"",
              "3000|20"},
         }) {
        Run("SelectCell $area 1 1 0\nTypeText \"5000\\r20\\r\"\n" + change);
        EXPECT_EQ(RunWithAlerts("PressKey 90 256").size(), 1u) << change;
        EXPECT_EQ(Run(show), left) << change;
        Run("SetRangeAttribute $area 1 1 1 2 0 0\nSetRangeAttribute $area 1 1 1 2 1 0");
    }
}

// A formula in a locked cell may read by them.
TEST_F(Locks, CoverTheNamesThatAProgramHasGiven) {
    EXPECT_EQ(
        Run("ClickCell 4 4\nTypeText \"entry\\r\"\nSetCellReal $area 2 2 5\nSetCellName $area 2 2 \"Rate\" "
            "1\nSetCellFormula $area 2 3 \"=Rate*2\"\nSetRangeAttribute $area 2 2 2 3 0 1\nChoose $Undo\n"
            "print GetCellReal $area 2 3\nprint GetCellText $area 4 4"),
        "10|");
}

// A person could read there what the cells do not show.
TEST_F(Locks, KeepHiddenFormulasOutOfAPersonsListing) {
    for (int row = 1; row <= 100; ++row) Run("SetCellFormula $area 2 " + std::to_string(row) + " \"=1+1\"");
    Run("SetRangeAttribute $area 2 1 2 100 1 1");
    const ScratchFolder folder;
    const std::wstring path = folder.Path(L"listing.ps");
    const oldpack::OwnedDC device = oldpack::VPrinter::OpenDefault().value().CreateContext();
    const DOCINFOW document = {sizeof document, L"Host", path.c_str(), nullptr, 0};
    ASSERT_GT(::StartDocW(device.get(), &document), 0);
    host_.Get<devhost::Printing>().SetPrinterDC(device.get());
    const DialogUser user = {Press(IDOK), Press(IDOK)};
    Run("Choose $PrintCellListing");
    ::EndDoc(device.get());
    const std::string script = folder.Read(L"listing.ps");
    const size_t first_page = script.find("showpage");
    EXPECT_NE(first_page, script.npos);
    EXPECT_EQ(script.find("showpage", first_page + 1), script.npos) << "a hundred lines take two pages";
}

// Whoever may not see them could guess them letter by letter.
TEST_F(Locks, KeepHiddenContentsOutOfAPersonsSearch) {
    Run(R"(SetCellFormula $area 2 2 "=\"se\"+\"cret\"")");
    for (const char* guess : {R"("s1" "vToFind=secr")", R"("s2" "vToFind=\"se\"+")"}) {
        const std::string search = R"(SelectCell $area 1 9 0
            AnswerForm "TSSearch" "r2" )" +
                                   std::string(guess) + R"( "bSelect" "bCancel"
            Choose $Find
            GetCurrentCell $area $column $row
            print $row)";
        EXPECT_EQ(Run("SetCellAttribute $area 2 2 1 0\n" + search), "2") << guess;
        EXPECT_EQ(RunWithAlerts("SetCellAttribute $area 2 2 1 1\n" + search),
                  (Lines{"Nothing was found.", "9"}))
            << guess;
    }
}

// The locked cells stay where they are, and nobody who sorts a whole column means them.
TEST_F(Locks, OfBlankCellsBelowKeepNobodyFromSorting) {
    Run("SetRangeAttribute $area 1 9 9 99 0 1");
    for (const char* sort : {"Choose $SortAscending", "AnswerForm \"TSSort\" \"bOK\"\nChoose $Sort"}) {
        EXPECT_EQ(
            Run("SetCellText $area 1 1 \"b\"\nSetCellText $area 1 2 \"a\"\nSelectColumns $area 1 1 0\n" +
                std::string(sort) + "\nprint GetCellText $area 1 1"),
            "a")
            << sort;
    }
}

// Behind the lock, what the entry has replaced could not come back.
TEST_F(Locks, ThatAPersonSetsWhileTypingComeAfterTheEntry) {
    Run("id = AddStyleSheet $area \"Closed\"\nSetStyleSheetAttribute $area $id 0 1");
    for (const auto& [attribute, lock] : {
             std::pair("0", "Choose $LockCells"),
             {"0", "Choose 122"},
             {"0", "AnswerForm \"TSStyles\" \"vTab#Entry\" \"chkLocked\" \"bOK\"\nChoose 187"},
             {"1", "AnswerForm \"TSStyles\" \"vTab#Entry\" \"chkHidden\" \"bOK\"\nChoose 187"},
             {"0", "AnswerForm \"TSStyles\" \"arBaseStyles#Closed\" \"bOK\"\nChoose 187"},
             {"0", "AnswerForm \"TSDefaultStyles\" \"vTab#Entry\" \"chkLocked\" \"bOK\"\nChoose 188"},
         }) {
        EXPECT_EQ(Run("SelectCell $area 2 2 0\nTypeText \"former\\r\"\nSelectCell $area 2 2 0\n"
                      "TypeText \"latter\"\n" +
                      std::string(lock) + "\nprint GetCellAttribute $area 2 2 " + attribute +
                      "\nprint GetCellText $area 2 2\nPressKey 90 256\nPressKey 90 256\n"
                      "print GetCellText $area 2 2"),
                  "1|latter|former")
            << lock;
    }
    // The lock may also be that of the style sheet that the cell has, or what another one leaves to the
    // default.
    Run("open = AddStyleSheet $area \"Open\"\nSetStyleSheetAttribute $area $open 0 0\n"
        "id = AddStyleSheet $area \"Plain\"");
    for (const char* lock :
         {"AnswerForm \"TSDefaultStyles\" \"arStyles#Open\" \"vTab#Entry\" \"chkLocked\" \"bOK\"\nChoose 188",
          "AnswerForm \"TSDefaultStyles\" \"vTab#Entry\" \"chkLocked\" \"bOK\"\nChoose 188\n"
          "AnswerForm \"TSStyles\" \"arBaseStyles#Plain\" \"bOK\"\nChoose 187"}) {
        EXPECT_EQ(Run("SetStyleSheetAttribute $area $open 0 0\nSetCellAttribute $area 2 2 4 $open\n"
                      "SelectCell $area 2 2 0\nTypeText \"last\"\n" +
                      std::string(lock) +
                      "\nprint GetCellAttribute $area 2 2 0\nprint GetCellText $area 2 2\n"
                      "SetCellText $area 2 2 \"\""),
                  "1|last")
            << lock;
    }
}

// Behind the lock, no Undo could bring back what the entry would replace.
TEST_F(Locks, ThatAProgramSetsWhileSomebodyTypesKeepWhatTheyGuard) {
    for (const char* lock : {"SetCellAttribute $area 2 2 0 1", "SetCellAttribute $area 2 2 1 1",
                             "SetRangeAttribute $area 2 1 2 100 0 1"}) {
        Run("SelectCell $area 2 2 0\nTypeText \"former\\r\"\nSelectCell $area 2 2 0\nTypeText \"lat\"\n" +
            std::string(lock));
        host_.Get<devhost::Alerts>().TakeShown();
        person_.Act([](devhost::AreaUser& person) { person.Type(L"ter\r"); });
        EXPECT_EQ(
            host_.Get<devhost::Alerts>().TakeShown(),
            std::vector<std::wstring>{L"This cell has been locked since you began to type. Your entry was "
                                      L"not stored: latter"})
            << lock;
        EXPECT_EQ(Run("print GetCellText $area 2 2\nSetRangeAttribute $area 2 1 2 100 0 0\n"
                      "SetRangeAttribute $area 2 1 2 100 1 0"),
                  "former")
            << lock;
    }
}

// The entry would be out of reach of Undo as soon as it is stored.
TEST_F(Locks, OfTitlesKeepWhatTheyGuardFromWhoTypesAsTheyAreFrozen) {
    Run("SplitPaneRow $area 1 60 0\nSetCellText $area 2 2 \"former\"\nSelectCell $area 2 2 0\nTypeText "
        "\"latter\"");
    EXPECT_EQ(RunWithAlerts("FreezePanes $area 1\nTypeText \"\\r\"\nprint GetCellText $area 2 2"),
              (Lines{"This cell has been locked since you began to type. Your entry was not stored: latter",
                     "former"}));
}

// A form may have one open cell at a time, and would lose each entry that ends with a click.
TEST_F(Locks, ThatAMethodSetsInAnswerToAClickComeAfterTheEntryThatItEnds) {
    EXPECT_EQ(Run("method Clicked $sheet $event $keys $column $row\nSetRangeAttribute $sheet 1 1 50 50 0 1\n"
                  "SetCellAttribute $sheet $column $row 0 0\nend\nSetEventMethod $area 2 \"Clicked\"\n"
                  "ClickCell 2 3\nTypeText \"entry\"\nClickCell 2 5\nprint GetCellAttribute $area 2 3 0\n"
                  "print GetCellText $area 2 3"),
              "1|entry");
}

// What a person may not select, a program still may, also in answer to their click.
TEST_F(Locks, OfTheSelectionLeaveThatOfAMethodAlone) {
    Run("SetAreaOption $area 0 7");
    for (const char* event : {"7", "8"}) {
        bool is_selecting = false;
        DefineMethod(L"SelectLine", [&](auto&&...) {
            if (!std::exchange(is_selecting, true)) Run("SelectRows $area 5 5 0");
            return devhost::Value();
        });
        const std::string set = "SetEventMethod $area " + std::string(event);
        EXPECT_EQ(Run(set + " \"SelectLine\"\nClickCell 3 3\nprint IsRowSelected $area 5\n" + set + " \"\""),
                  "1")
            << event;
        Run("ClickCell 1 1");
    }
}

// Without a current cell, what is pasted begins at the first one.
TEST_F(Locks, OfTheSelectionKeepAPasteOut) {
    Run("SetCellText $area 1 1 \"title\"\nSetClipboardText \"pasted\"");
    const std::pair<const char*, const char*> kCases[] = {
        {"SetAreaOption $area 0 0", "title"},
        {"SetAreaOption $area 0 9\nSetColumnsWidth $area 1 1 0", "title"},
        {"SetColumnsWidth $area 1 1 50", "pasted"},
    };
    for (const auto& [set, text] : kCases) {
        EXPECT_EQ(
            Run(std::string("SelectAll $area 1\n") + set + "\nPressKey 86 256\nprint GetCellText $area 1 1"),
            text)
            << set;
    }
}

// The menu always asked. Some keys, dialogs and other commands went past the ban, or past the method.
TEST_F(Locks, OfACommandHoldForEveryWayToIt) {
    using namespace area_command;
    const ScratchFolder folder;
    Variable(L"file") = devhost::Value::Text(folder.Path(L"Stock.tes"));
    const std::string text = "print GetCellText $area 1 1";
    struct {
        CommandID command;
        std::string way;
        std::string look;  ///< Tells whether the command has run.
    } const ways[] = {
        {kBold, "Choose $Bold", "print GetCellAttribute $area 1 1 22"},
        {kBold, "ClickAt 368 56", "print GetCellAttribute $area 1 1 22"},
        {kFillDown, "SelectRange $area 1 1 1 2 0\nPressKey 68 256", "print GetCellText $area 1 2"},
        {command_id::kSelectAll, "ClickCell 3 3\nClickAt 30 102", "print IsRowSelected $area 9"},
        {kInsertRows, "SelectRows $area 1 1 0\nChoose $InsertCells", text},
        {kClearSpecial, "AnswerForm \"TSClipBoard\" \"bOK\"\nChoose $Clear", text},
        {kShowGridLines, "AnswerForm \"TSPrefs\" \"chkVGrid\" \"bOK\"\nChoose $Preferences",
         "print GetAreaOption $area 32"},
    };
    Run("method Own $area $command $keys\nprint $command\nend");
    for (const auto& [command, way, look] : ways) {
        SCOPED_TRACE(way);
        const std::string number = std::to_string(command);
        Run("SetCellText $area 1 1 \"typed\"\nSaveDocument $area $file 0 1 0\nSelectCell $area 1 1 0\n"
            "SetAreaOption $area $AskToSave 1\nSetSheetProperty $area 4 1");
        const std::string before = Run(look);
        const auto count_calls = [&] {
            return std::ranges::count(RunWithAlerts(way + "\nForgetAnswers"), number);
        };
        Run("EnableAreaCommand $area " + number + " 0");
        EXPECT_EQ(count_calls(), 0);
        EXPECT_EQ(Run(look), before) << "forbidden";
        Run("EnableAreaCommand $area " + number + " 1\nSelectCell $area 1 1 0\nSetCommandMethod $area " +
            number + " \"Own\"");
        EXPECT_EQ(count_calls(), command == kShowGridLines ? 0 : 1) << "the box is not offered";
        EXPECT_EQ(Run(look), before) << "replaced";
        Run("SetCommandMethod $area " + number + " \"\"\nSelectCell $area 1 1 0");
        count_calls();
        EXPECT_NE(Run(look), before);
    }
}

// Repeat does again what the command has done, whatever method a program has put in its place since.
TEST_F(Locks, OfACommandHoldWhereItIsRepeated) {
    const std::string repeat = "\nChoose 122\nprint GetCellAttribute $area 1 2 22";
    EXPECT_EQ(
        Run("method Own\nprint \"asked\"\nend\nSelectCell $area 1 1 0\nChoose 196\n"
            "SetCommandMethod $area 196 \"Own\"\nSelectCell $area 1 2 0\nEnableAreaCommand $area 196 0" +
            repeat + "\nEnableAreaCommand $area 196 1" + repeat),
        "0|1");
}

// The formats' box in the bar would be a last way to change something.
TEST_F(Locks, OfAllCommandsIncludeTheFormats) {
    const std::string choose = "ClickAt 600 32\nPressKey 65 256\nTypeText \"0.00\\r\"\n";
    EXPECT_EQ(
        Run("SelectCell $area 1 1 0\n" + choose + "SelectCell $area 2 2 0\nEnableAreaCommand $area 0 0\n" +
            choose + "print GetCellAttribute $area 1 1 7\nprint GetCellAttribute $area 2 2 7"),
        "3|0");
}

// The box in the bar applies the style sheet of the current cell. The lock stays on also where the
// selection has several parts.
TEST_F(Locks, OfAStyleSheetAreNotUndoneByWhoeverMayNotUnlockCells) {
    Run("EnableAreaCommand $area 186 0\nid = AddStyleSheet $area \"Done\"\nSetStyleSheetAttribute $area $id "
        "0 1\n"
        "SetCellAttribute $area 2 2 4 $id\nClickCell 4 4\nTypeText \"entry\\r\"\n"
        "SelectCell $area 2 2 0\nSelectCell $area 3 5 1");
    constexpr DWORD kUntilTheBarHasFollowed = 200;
    Sleep(kUntilTheBarHasFollowed);
    window_.Pump();
    EXPECT_EQ(
        RunRefusing("RunAreaCommand $area $StyleSheet\nprint GetCellAttribute $area 3 5 0\nChoose $Undo\n"
                    "Choose $Undo\nprint GetCellAttribute $area 3 5 0\nprint GetCellText $area 4 4"),
        "1|1|");
}

// A cell that tells that it is locked is so for each way to change it.
TEST_F(Locks, OfAStyleSheetHoldThroughThoseThatAreBasedOnIt) {
    EXPECT_EQ(
        RunRefusing("base = AddStyleSheet $area \"Base\"\nid = AddStyleSheet $area \"Done\"\n"
                    "SetStyleSheetAttribute $area $id 4 $base\nSetCellText $area 2 2 \"guarded\"\n"
                    "SetCellAttribute $area 2 2 4 $id\nSetStyleSheetAttribute $area $base 0 1\n"
                    "SelectCell $area 2 2 0\nTypeText \"typed\\r\"\nprint GetCellAttribute $area 2 2 0\n"
                    "print GetCellText $area 2 2"),
        "1|guarded");
}

// The same holds where the step would bring looks back with the texts, or move cells.
TEST_F(Locks, OfManyCellsAtOnceAreNotUndone) {
    Run("empty = DocumentToBlob $area");
    for (const char* lock :
         {"SetStyleSheetAttribute $area 65535 0 1", "SetStyleSheetAttribute $area 65535 1 1",
          "SetStyleSheetAttribute $area $id 0 1", "FreezePanes $area 1"}) {
        for (const char* edit :
             {"SelectCell $area 1 9 0\nChoose $Copy\nSelectCell $area 2 1 0\nPressKey 86 256",
              "SelectRange $area 2 1 2 2 0\nChoose 132"}) {
            const std::string print = "print GetCellText $area 2 1\nprint GetCellText $area 2 2";
            const std::string edited = Run(
                "UnfreezePanes $area\nBlobToDocument $area $empty\nSplitPaneRow $area 1 60 0\n"
                "id = AddStyleSheet $area \"Done\"\nSetRangeAttribute $area 1 1 2 9 4 $id\n"
                "SelectCell $area 2 1 0\nTypeText \"two\\r\"\nSelectCell $area 2 2 0\nTypeText \"one\\r\"\n" +
                std::string(edit) + "\n" + lock + "\n" + print);
            host_.Get<devhost::Alerts>().TakeShown();
            person_.Act([](devhost::AreaUser& person) { person.Choose(oldpack::command_id::kUndo); });
            EXPECT_EQ(host_.Get<devhost::Alerts>().TakeShown(),
                      std::vector<std::wstring>{L"Locked cells cannot be changed."})
                << lock << edit;
            EXPECT_EQ(Run(print), edited) << lock << edit;
        }
    }
    // A column that was inserted before the rows were frozen can still go.
    EXPECT_EQ(Run("UnfreezePanes $area\nBlobToDocument $area $empty\nSplitPaneRow $area 1 60 0\n"
                  "SelectCell $area 2 1 0\nTypeText \"title\\r\"\nSelectColumns $area 1 1 0\n"
                  "Choose $InsertColumns\nFreezePanes $area 1\nChoose $Undo\nprint GetCellText $area 2 1"),
              "title");
}

// A step that would give the cells another style would take the lock off with it.
TEST_F(Locks, StayOnCellsThatAStepWouldStyleAnew) {
    using namespace oldpack::command_id;
    const struct {
        const char* given;
        const char* edit;
        const char* lock;
        oldpack::CommandID command;
    } cases[] = {
        {"SetCellAttribute $area 1 9 4 $id", "PressKey 86 256", "SetStyleSheetAttribute $area $id 0 1",
         kUndo},
        {"SetCellAttribute $area 2 1 4 $id", "Choose 232\nChoose $Undo",
         "SetStyleSheetAttribute $area $id 0 1", kRedo},
        {"SetRangeAttribute $area 1 1 2 9 4 $id\nSetStyleSheetAttribute $area $id 0 0\n"
         "SetStyleSheetAttribute $area 65535 0 1",
         "PressKey 86 256", "DeleteStyleSheet $area $id", kUndo},
    };
    Run("empty = DocumentToBlob $area");
    for (const auto& [given, edit, lock, command] : cases) {
        SCOPED_TRACE(std::string(given) + "; " + lock);
        const std::string print = "print GetCellText $area 2 1\nprint GetCellAttribute $area 2 1 0";
        const std::string locked =
            Run("BlobToDocument $area $empty\nid = AddStyleSheet $area \"Done\"\nSetCellText $area 1 9 "
                "\"copied\"\nSetCellText $area 2 1 \"former\"\n" +
                std::string(given) + "\nSelectCell $area 1 9 0\nChoose $Copy\nSelectCell $area 2 1 0\n" +
                edit + "\n" + lock + "\n" + print);
        EXPECT_EQ(locked.substr(locked.find('|')), "|1");
        person_.Act([command](devhost::AreaUser& person) { person.Choose(command); });
        EXPECT_EQ(host_.Get<devhost::Alerts>().TakeShown(),
                  std::vector<std::wstring>{L"Locked cells cannot be changed."});
        EXPECT_EQ(Run(print), locked);
    }
}

// A program may set its locks anew after each edit. Only what they change is in the way of an Undo.
TEST_F(Locks, ThatAreSetAgainKeepNobodyFromUndoing) {
    Run("empty = DocumentToBlob $area");
    for (const char* lock : {"SetRangeAttribute $area 6 1 9 9 0 1", "SetRangeAttribute $area 6 1 9 9 4 $id",
                             "SetRangeAttribute $area 6 1 6 5 4 $id",
                             "SetRangeAttribute $area 6 1 9 9 0 1\nSetCellAttribute $area 7 8 0 0"}) {
        EXPECT_EQ(Run("BlobToDocument $area $empty\nid = AddStyleSheet $area \"Done\"\n"
                      "SetStyleSheetAttribute $area $id 0 1\n" +
                      std::string(lock) +
                      "\nSelectCell $area 1 2 0\nTypeText \"entry\\r\"\nSelectRows $area 2 2 0\n"
                      "Choose $InsertRows\n" +
                      lock + "\nChoose $Undo\nprint GetCellText $area 1 2"),
                  "entry")
            << lock;
    }
}

// Locks elsewhere have no say about a cell of which the lock came with the person's own paste.
TEST_F(Locks, OfOtherCellsKeepNobodyFromUndoing) {
    Run("empty = DocumentToBlob $area");
    for (const char* lock : {"SetStyleSheetAttribute $area $id 0 1", "SetStyleSheetAttribute $area $id 1 1",
                             "SetStyleSheetAttribute $area 65535 0 1\nSetStyleSheetAttribute $area 65535 0 0",
                             "DeleteStyleSheet $area $id", "FreezePanes $area 1"}) {
        EXPECT_EQ(Run("UnfreezePanes $area\nBlobToDocument $area $empty\nSplitPaneRow $area 1 60 0\n"
                      "id = AddStyleSheet $area \"Done\"\nSetRangeAttribute $area 1 1 3 3 4 $id\n"
                      "SetCellText $area 5 9 \"guarded\"\nSetCellAttribute $area 5 9 0 1\n"
                      "SelectCell $area 6 9 0\nTypeText \"typed\\r\"\nSelectCell $area 5 9 0\nChoose $Copy\n"
                      "SelectCell $area 6 9 0\nPressKey 86 256\n" +
                      std::string(lock) + "\nChoose $Undo\nprint GetCellText $area 6 9"),
                  "typed")
            << lock;
    }
}

// Lines that come and go must neither free a title nor guard another row, also where panes have been frozen
// anew in between.
TEST_F(Locks, OfTitlesOutlastLinesThatAreUndone) {
    const std::string one = "SplitPaneRow $area 1 20 0\nFreezePanes $area 0\n";
    const std::string three = "SplitPaneRow $area 1 60 0\nFreezePanes $area 0\n";
    const std::string anew = "UnfreezePanes $area\nRemovePaneRow $area 1\n";
    const std::string insert = "SelectRows $area 3 3 0\nChoose $InsertRows\n";
    const std::string remove = "SelectRows $area 3 3 0\nChoose $DeleteCells\n";
    const std::string undo = "Choose $Undo\n";
    Run("empty = DocumentToBlob $area");
    for (const auto& [steps, expected] : {
             std::pair(remove + three + undo, "a|b|c|x"),
             {three + insert + undo, "a|b|c|x"},
             {three + insert + anew + one + undo, "a|x|x|x"},
             {three + insert + anew + three + undo, "a|b|x|x"},
             {one + insert + undo + anew + three + "Choose $Redo\n" + undo, "a|b|c|x"},
             {three + remove + anew + one + undo, "a|x|x|x"},
             {"SplitPaneColumn $area 1 60 0\n" + one + "SelectRows $area 1 1 0\nChoose $DeleteCells\n" + undo,
              "x|x|x|x"},
         }) {
        std::string script = "BlobToDocument $area $empty\n";
        std::string type = "FreezePanes $area 1\n";
        std::string print;
        for (const char* row : {"1 \"a\"", "2 \"b\"", "3 \"c\"", "4 \"d\""}) {
            script += "SetCellText $area 2 " + std::string(row) + "\n";
            type += "SelectCell $area 2 " + std::string(1, *row) + " 0\nTypeText \"x\\r\"\n";
            print += "print GetCellText $area 2 " + std::string(1, *row) + "\n";
        }
        EXPECT_EQ(RunRefusing(script + steps + type + print), expected) << steps;
    }
}

// Each entry is locked once it is typed. The last one must not keep all that was overwritten before from
// coming back.
//
// Undo tells the person of the lock, and goes on to older steps only when they ask again: they meant the
// entry that they see, and something else would vanish in its place, perhaps far away.
TEST_F(Locks, OfEntriesLeaveAPersonTheStepsBefore) {
    Run("SetCellText $area 4 4 \"former\"\nClickCell 4 4\nTypeText \"latter\\r\"");
    int row = 2;
    DefineMethod(L"Lock", [&](auto&&...) {
        Run("SetCellAttribute $area 2 " + std::to_string(row++) + " 0 1");
        return devhost::Value();
    });
    Run("SetEventMethod $area 9 \"Lock\"\nClickCell 2 2\nTypeText \"one\\r\"\nClickCell 2 3\nTypeText "
        "\"two\\r\"");
    const std::string print =
        "\nprint GetCellText $area 2 2\nprint GetCellText $area 2 3\nprint GetCellText $area 4 4";

    person_.Act([](devhost::AreaUser& person) { person.Choose(oldpack::command_id::kUndo); });
    EXPECT_EQ(host_.Get<devhost::Alerts>().TakeShown(),
              std::vector<std::wstring>{L"Locked cells cannot be changed."});
    EXPECT_EQ(Run(print), "one|two|latter");
    EXPECT_EQ(Run("Choose $Undo" + print), "one|two|former");
    EXPECT_EQ(Run("Choose $Redo" + print), "one|two|latter");
}

// What a method has moved in answer to an entry stays where it has locked it. That must not keep all that was
// overwritten before from coming back, nor the entry itself, unless that is locked.
TEST_F(Locks, OfWhatAMethodHasMovedLeaveAPersonTheStepsBefore) {
    const struct {
        const char* answer;
        std::vector<std::string> undone;  ///< One Undo after the other. The first may only tell of the lock.
    } cases[] = {
        {"SortByKey $sheet 2 2 2 4 1 2 0\nSetCellAttribute $sheet 2 2 0 1", {"a|b|latter|", "a|b|former|"}},
        {"SortByKey $sheet 2 2 2 4 1 2 0\nSetCellAttribute $sheet 2 3 0 1", {"a|b|latter|", "a|b|former|"}},
        {"InsertRows $sheet 3 1\nSetCellText $sheet 2 3 \"total\"\nSetCellAttribute $sheet 2 3 0 1",
         {"b|total||latter", "b|total||former"}},
    };
    Run("empty = DocumentToBlob $area");
    for (const auto& [answer, undone] : cases) {
        Run("BlobToDocument $area $empty\nSetCellText $area 2 2 \"b\"\nSetCellText $area 2 3 \"c\"\n"
            "SetCellText $area 4 4 \"former\"\nSelectCell $area 4 4 0\nTypeText \"latter\\r\"\n"
            "method Answer $sheet\n" +
            std::string(answer) +
            "\nend\nSetEventMethod $area 9 \"Answer\"\nSelectCell $area 2 4 0\nTypeText \"a\\r\"\n"
            "SetEventMethod $area 9 \"\"");
        for (const std::string& expected : undone) {
            person_.Act([](devhost::AreaUser& person) { person.Choose(oldpack::command_id::kUndo); });
            host_.Get<devhost::Alerts>().TakeShown();
            EXPECT_EQ(Run("print GetCellText $area 2 2\nprint GetCellText $area 2 3\n"
                          "print GetCellText $area 4 4\nprint GetCellText $area 4 5"),
                      expected)
                << answer;
        }
    }
}

// With the row goes nothing but the lock itself.
TEST_F(Locks, OfBlankCellsInAnInsertedRowAreUndoneWithIt) {
    EXPECT_EQ(
        Run("SelectCell $area 4 4 0\nTypeText \"entry\\r\"\nSelectRows $area 3 3 0\nChoose $InsertRows\n"
            "SetCellAttribute $area 2 3 0 1\nChoose $Undo\nprint GetCellText $area 4 4\n"
            "print GetCellAttribute $area 2 3 0"),
        "entry|0");
}

// The row has to stay with the entry. What was overwritten elsewhere before that must not stay away for it.
TEST_F(Locks, OfAnEntryInAnInsertedRowLeaveAPersonTheStepsBefore) {
    Run("empty = DocumentToBlob $area");
    for (const char* guard : {"SetCellAttribute $area 2 2 0 1",
                              "SetAreaOption $area $UndoRecording 0\nSetCellText $area 3 2 \"total\"\n"
                              "SetAreaOption $area $UndoRecording 1"}) {
        Run("BlobToDocument $area $empty\nSetCellText $area 4 4 \"former\"\nSetCellFormula $area 5 4 "
            "\"=D4\"\n"
            "SelectCell $area 4 4 0\nTypeText \"latter\\r\"\nSelectRows $area 2 2 0\nChoose $InsertRows\n"
            "SelectCell $area 2 2 0\nTypeText \"entry\\r\"\n" +
            std::string(guard));
        const std::string print = "\nprint GetCellText $area 4 5\nprint GetCellText $area 5 5";
        // The row is in the way, and the next Undo gets past it.
        for (int times = 0; times < 3 && Run(print) != "former|former"; ++times) {
            person_.Act([](devhost::AreaUser& person) { person.Choose(oldpack::command_id::kUndo); });
            host_.Get<devhost::Alerts>().TakeShown();
        }
        EXPECT_EQ(Run(print), "former|former") << guard;
        EXPECT_EQ(Run("Choose $Redo" + print), "latter|latter") << guard;
    }
}

// The list would show other data in its locked cells, or none, and links have no step of Undo. So who may not
// change all of it chooses none of its columns.
TEST_F(Locks, OfLinkedColumnsCoverTheirLinks) {
    Run("sizes = [11 22]\nothers = [7 8]\nLinkArrays $area [\"sizes\"]\nSetRangeAttribute $area 1 1 1 2 0 1");
    const std::string print = "Choose 219\nprint GetCellReal $area 1 2\nprint GetCellReal $area 2 2";
    for (const char* links : {"\"bClear\"", "\"vVarName=others\" \"bAdd\""}) {
        EXPECT_EQ(RunWithAlerts("AnswerForm \"TSLinkedColumns\" " + std::string(links) +
                                " \"bOK\" \"bCancel\"\n" + print),
                  (Lines{"Locked cells cannot be changed.", "22", "0"}))
            << links;
    }
}

// Methods that fill the columns would do so for other records.
TEST_F(Locks, OfLinkedColumnsCoverTheirTable) {
    EXPECT_EQ(RunWithAlerts(
                  "method Names $sheet $column $type $array $first $count\n"
                  "FillArray $array \"Products\" $first \"[Products]Name\"\nend\n"
                  "InsertFieldColumns $area 1 1 1 [0] [2] [\"Names\"]\nSetRangeAttribute $area 1 1 1 9 0 1\n"
                  "AnswerForm \"TSLinkedColumns\" \"popTables#Suppliers\" \"bOK\" \"bCancel\"\nChoose 218\n"
                  "print GetCellText $area 1 3"),
              (Lines{"Locked cells cannot be changed.", "Chair"}));
}

// The records would push the titles down to where anybody can change them.
TEST_F(Locks, OfTitlesKeepListsFromBeginningAboveThem) {
    EXPECT_EQ(RunWithAlerts("sizes = [11 22]\nSetCellText $area 1 1 \"title\"\nSplitPaneRow $area 1 60 0\n"
                            "FreezePanes $area 1\n"
                            "AnswerForm \"TSLinkedColumns\" \"vVarName=sizes\" \"bAdd\" \"bOK\" \"bCancel\"\n"
                            "Choose 219\nprint GetCellText $area 1 1"),
              (Lines{"Locked cells cannot be changed.", "title"}));
}

// A default style does not go with the copies, and cells with a style of their own would show them.
TEST_F(Locks, OfHiddenContentsGoWhereTheyAreFilled) {
    EXPECT_EQ(RunWithAlerts("SetStyleSheetAttribute $area 65535 1 1\nSetRangeAttribute $area 3 2 9 9 1 0\n"
                            "SetCellText $area 2 2 \"secret\"\nSelectRange $area 2 2 3 2 0\nChoose 135\n"
                            "print GetCellText $area 3 2\nprint GetCellAttribute $area 3 2 1"),
              (Lines{"secret", "1"}));
}

// Whoever has made a list can take it off again, and who could not does not make it.
TEST_F(Locks, KeepListsFromBeingMadeWhereTheyCouldNotBeTakenOff) {
    Run("sizes = [11 22]\nSplitPaneColumn $area 1 80 0");
    for (const char* lock : {"FreezePanes $area 1", "UnfreezePanes $area\nSetCellAttribute $area 1 1 0 1",
                             "SetStyleSheetAttribute $area 65535 0 1\nSetCellAttribute $area 1 1 0 255"}) {
        EXPECT_EQ(
            RunWithAlerts(std::string(lock) +
                          "\nAnswerForm \"TSLinkedColumns\" \"vVarName=sizes\" \"bAdd\" \"bOK\" \"bCancel\"\n"
                          "Choose 219\nprint GetCellReal $area 1 2"),
            (Lines{"Locked cells cannot be changed.", "0"}))
            << lock;
    }
    EXPECT_EQ(
        Run("SetCellAttribute $area 1 1 0 0\nAnswerForm \"TSLinkedColumns\" \"vVarName=sizes\" \"bAdd\" "
            "\"bOK\"\nChoose 219\nprint GetCellReal $area 1 2\nAnswerForm \"TSLinkedColumns\" \"bClear\" "
            "\"bOK\"\nChoose 219\nprint GetCellReal $area 1 2"),
        "22|0");
}

// In a form to be filled in, all is locked but the cells for entries. Whoever cuts or moves one of these, or
// gives it another look, would find it closed, and could not correct what it holds.
TEST_F(Locks, OfTheDefaultStyleStayOffOpenCells) {
    Run("id = AddStyleSheet $area \"Heading\"\nSetCellAttribute $area 1 2 4 $id\n"
        "SetCellText $area 1 1 \"label\"\nSetCellText $area 2 2 \"entry\"\n"
        "SetStyleSheetAttribute $area 65535 0 1\nSetRangeAttribute $area 2 2 3 9 0 0\n"
        "empty = DocumentToBlob $area");
    for (const char* command : {
             "Choose 232",
             "Choose 234",
             "PressKey 88 256",
             "PressKey 46",
             "ClickCell 2 6 256\nChoose 124\nSelectCell $area 2 2 0",
             "SelectCell $area 1 1 0\nChoose $Copy\nSelectCell $area 2 2 0\nPressKey 86 256",
             "SelectCell $area 1 2 0\nChoose $Copy\nSelectCell $area 2 2 0\nPressKey 86 256",
             "SelectRange $area 1 2 2 2 0\nChoose 135\nSelectCell $area 2 2 0",
         }) {
        const std::string print = "\nprint GetCellAttribute $area 2 2 0\nprint GetCellText $area 2 2\n";
        EXPECT_EQ(Run("BlobToDocument $area $empty\nSelectCell $area 2 2 0\n" + std::string(command) +
                      "\nTypeText \"next\r\"" + print + "Choose $Undo\nChoose $Undo" + print +
                      "Choose $Redo\nChoose $Redo" + print),
                  "0|next|0|entry|0|next")
            << command;
    }
}

// A program may close a form by the style sheet that has opened its cells for entries. Whoever had cut, moved
// or cleared one of them before could go on changing it.
TEST_F(Locks, OfAStyleSheetCloseAllCellsThatItHadOpened) {
    Run("id = AddStyleSheet $area \"Entry\"\nSetStyleSheetAttribute $area $id 0 0\n"
        "SetStyleSheetAttribute $area 65535 0 1\nSetRangeAttribute $area 2 2 3 65535 4 $id\n"
        "SetCellAttribute $area 5 2 4 $id\nSetCellText $area 2 2 \"entry\"\nSetCellText $area 1 1 \"label\"\n"
        "empty = DocumentToBlob $area");
    for (const char* command : {
             "PressKey 88 256",
             "Choose 232",
             "SelectRange $area 2 2 3 9 0\nPressKey 88 256",
             "SelectRange $area 2 2 2 3 0\nClickCell 3 6 256\nChoose 124",
             "SelectCell $area 1 1 0\nPressKey 67 256\nSelectCell $area 2 2 0\nPressKey 86 256",
             "AnswerForm \"TSInsertCells\" \"r1\" \"bOK\"\nChoose 154",
             "SelectCell $area 5 2 0\nPressKey 88 256",
         }) {
        EXPECT_EQ(Run("BlobToDocument $area $empty\nSelectCell $area 2 2 0\n" + std::string(command) +
                      "\nTypeText \"next\r\"\nSetStyleSheetAttribute $area $id 0 1\n"
                      "print GetRangeAttribute $area 2 2 3 65535 0\nprint GetCellAttribute $area 5 2 0"),
                  "1|1")
            << command;
    }
}

}  // namespace
