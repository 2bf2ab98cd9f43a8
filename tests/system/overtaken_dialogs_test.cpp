// What the host's program changes while a person has a dialog open.

#include "devhost/forms/forms.h"
#include "system/person_fixture.h"

namespace {

/// A heading in row 1, and three articles below it.
class OvertakenDialog : public PersonTest {
protected:
    OvertakenDialog() { Run("other = DocumentToBlob $area"); }

    /// The person chooses the command, and answers its dialog only once the program has run `meanwhile`.
    void Choose(const std::string& command, std::wstring form, const std::string& meanwhile,
                const std::function<void(devhost::Visit&)>& answer) {
        devhost::Visit& visit = host_.Get<devhost::Forms>().Expect(std::move(form));
        visit.Then([this, meanwhile](devhost::Form&) { Run(meanwhile); });
        answer(visit);
        Run("Choose " + command);
    }
    void Fill() {
        Run("BlobToDocument $area $other\nSetAreaOption $area $AskToSave 0\n"
            "ArrayToCells $area 1 1 1 0 [\"Article\" \"door\" \"arm\" \"cap\"]");
    }
    std::string Articles() { return Run("a = [\"\"]\nCellsToArray $area 1 1 1 $a 7\nprint $a"); }
};

constexpr auto kOk = [](devhost::Visit& visit) { visit.Click(L"bOK"); };

// The cells would be sorted together with their heading, or deleted in the place of others.
TEST_F(OvertakenDialog, MeansTheCellsThatWereSelectedWhereverTheyAreByNow) {
    const struct {
        std::string selection, command;
        std::wstring form;
        std::string articles;
    } cases[] = {
        {"1 2 1 4", "$Sort", L"TSSort", "  Article arm cap door "},
        {"1 2 1 3", "$DeleteCells", L"TSDeleteCells", "  Article cap   "},
        {"1 2 1 2", "$InsertCells", L"TSInsertCells", "  Article  door arm cap"},
    };
    for (const auto& [selection, command, form, articles] : cases) {
        Fill();
        Run("SelectRange $area " + selection + " 0");
        Choose(command, form, "InsertRows $area 1 2", kOk);
        EXPECT_EQ(Articles(), articles) << command;
    }

    Fill();
    Run("SelectCell $area 1 3 0");
    Choose("$CellNames", L"TSCellName", "InsertRows $area 1 2",
           [](devhost::Visit& visit) { visit.Type(L"vName", L"Best").Click(L"bOK"); });
    EXPECT_EQ(Run("print GetCellName $area 1 5"), "Best");
    Choose("$GoToName", L"TSGotoName", "InsertRows $area 1 1",
           [](devhost::Visit& visit) { visit.Choose(L"arNames", 1).Click(L"bOK"); });
    EXPECT_EQ(Run("GetCurrentCell $area $column $row\nprint $row"), "6");

    Run("p = \"bound\"\nSelectCell $area 2 6 0");
    Choose("$LinkCells", L"TSLinkedCells", "InsertRows $area 1 1", [](devhost::Visit& visit) {
        visit.Click(L"t2").Type(L"vVarName", L"p").Click(L"bAdd").Click(L"bOK");
    });
    EXPECT_EQ(Run("print GetCellVariable $area 2 7"), "p");
    // Now the bound cell is unbound, and one that is typed takes its place.
    Choose("$LinkCells", L"TSLinkedCells", "InsertRows $area 1 1", [](devhost::Visit& visit) {
        visit.Click(L"bClear").Click(L"t2").Type(L"vVarName", L"p");
        visit.Click(L"r2").Type(L"vCell", L"C7").Click(L"bAdd").Click(L"bOK");
    });
    EXPECT_EQ(Run("print GetCellVariable $area 2 8\nprint GetCellVariable $area 3 8"), "|p");
}

// The method that hears of an entry inserts a row above it, before the command that has ended the entry
// begins.
TEST_F(OvertakenDialog, NorDoesTheMethodOfAnEntryHaveACommandTakeOtherCells) {
    int32_t count = 0;
    DefineMethod(L"Insert", [&](auto&) {
        if (++count == 1) Run("InsertRows $area 1 1");
        return devhost::Value();
    });
    const std::pair<const char*, std::string> cases[] = {
        {"SelectCell $area 1 3 0\nTypeText \"bin\"\nChoose $InsertRows", " Article door  bin cap "},
        {"SelectCell $area 1 3 0\nTypeText \"bin\"\nAnswerForm \"TSDeleteCells\" \"bOK\"\nChoose "
         "$DeleteCells",
         " Article door cap   "},
        {"SelectRange $area 1 2 1 4 0\nTypeText \"oil\"\nChoose $SortAscending", " Article arm cap oil  "},
        {"SelectRange $area 1 3 1 3 0\nSelectRange $area 1 7 1 7 1\nTypeText \"bin\"\nChoose $MoveCells",
         " Article door  cap  "},
    };
    for (const auto& [script, articles] : cases) {
        Fill();
        Run("SetEventMethod $area 9 \"Insert\"");
        count = 0;
        Run(script);
        EXPECT_EQ(Articles(), articles) << script;
        Run("SetEventMethod $area 9 \"\"");
    }
}

// Another article would be cut than the one on the clipboard.
TEST_F(OvertakenDialog, NorDoesAFormulasMethodHaveCutClearOtherCells) {
    bool inserts = false;
    DefineMethod(L"Insert", [&](auto&) {
        if (std::exchange(inserts, false)) Run("InsertRows $area 1 1");
        return devhost::Value::Long(1);
    });
    Fill();
    Run("SetCellFormula $area 2 3 \"=Insert+C3\"\nSelectRange $area 1 3 2 3 0\nSetCellReal $area 3 3 5");
    inserts = true;
    Run("Choose $Cut");
    EXPECT_FALSE(inserts);
    EXPECT_EQ(Articles(), " Article door  cap  ");
    Run("SelectCell $area 1 7 0\nChoose $Paste");
    EXPECT_EQ(Articles(), " Article door  cap  arm");
}

// The list would be put over the heading that a program has inserted above it.
TEST_F(OvertakenDialog, LeavesALinkedListWhereItIsByNow) {
    Run("p = [\"a\" \"b\"]\nq = [\"c\" \"d\"]\nSplitPaneRow $area 1 40 0\nFreezePanes $area 0\nLinkArrays "
        "$area [\"p\"]");
    Choose("$LinkArrays", L"TSLinkedColumns", "InsertRows $area 1 1\nSetCellText $area 1 2 \"Articles\"",
           [](devhost::Visit& visit) { visit.Type(L"vVarName", L"q").Click(L"bAdd").Click(L"bOK"); });
    EXPECT_EQ(Articles(), " Articles  a b  ");
    EXPECT_EQ(Run("print GetCellText $area 2 4"), "c");
}

// What the person has chosen was meant for the document that they saw.
TEST_F(OvertakenDialog, ChangesNoOtherDocument) {
    Fill();
    Run("SelectRange $area 1 1 1 4 0\nfilled = DocumentToBlob $area");
    Choose("$ClearSpecial", L"TSClipBoard", "BlobToDocument $area $filled", kOk);
    EXPECT_EQ(Articles(), "Article door arm cap   ");
    Choose("$ClearSpecial", L"TSClipBoard", "", kOk);
    EXPECT_EQ(Articles(), "      ");
}

// The same holds where the method of an entry, or of a formula that is being copied, opens the other
// document.
TEST_F(OvertakenDialog, NorDoesACommandChangeADocumentThatAMethodOpens) {
    bool opens = false;
    DefineMethod(L"Load", [&](auto&) {
        if (std::exchange(opens, false)) Run("BlobToDocument $area $filled");
        return devhost::Value::Long(1);
    });
    Fill();
    Run("SelectRange $area 1 2 1 4 0\nfilled = DocumentToBlob $area");
    for (const char* command : {"$InsertRows", "$SortAscending", "$FillDown", "$ClearAll", "$NewDocument"}) {
        Fill();
        Run("SetEventMethod $area 9 \"Load\"\nSelectRange $area 1 2 1 4 0\nTypeText \"bin\"");
        opens = true;
        Run(std::string("Choose ") + command);
        EXPECT_FALSE(opens);
        EXPECT_EQ(Articles(), "Article door arm cap   ") << command;
        Run("SetEventMethod $area 9 \"\"");
    }
    Fill();
    Run("SetCellFormula $area 2 3 \"=Load+C3\"\nSelectRange $area 1 3 2 3 0\nSetCellReal $area 3 3 5\n"
        "SetCellText $area 1 2 \"bin\"");
    opens = true;
    Run("Choose $Cut");
    EXPECT_FALSE(opens);
    EXPECT_EQ(Articles(), "Article door arm cap   ");
}

}  // namespace
