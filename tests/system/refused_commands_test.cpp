#include "devhost/database/database.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "system/person_fixture.h"

namespace {

using devhost::Value;

/// Table 1 has a name, a price and a photo, and one record. A1 is bound to the price, B1 to a real and C1 to
/// a date.
class RefusedCommands : public CommandTest {
protected:
    RefusedCommands() {
        items_.AddRecord({Value::Text(L"nut"), Value::Real(1)});
        Run("total = 2.5\nday = 2026-12-31\ntexts = [\"a\" \"b\"]\n"
            "SetCellField $s 1 1 1 2\nSetCellVariable $s 2 1 \"total\"\nSetCellVariable $s 3 1 \"day\"");
    }

    devhost::Table& items_ = host_.Get<devhost::Database>().AddTable(
        L"Items",
        {{L"Name", HostKind::kText}, {L"Price", HostKind::kReal}, {L"Photo", HostKind::kPictureField}});
};

// A program that hears of no error goes on as if its data were there.
TEST_F(RefusedCommands, FailWhenTheHostDoesNotTakeOrGiveTheirData) {
    ExpectErrors({
        {"RefuseService -18 1\nSetCellReal $s 1 1 7", kErrorCommandFailed},
        {"RefuseService -18 1\nSetCellText $s 1 1 \"7\"", kErrorBadFormula},
        {"RefuseService -20 1\nSetCellReal $s 2 1 7", kErrorCommandFailed},
        {"RefuseService -6 2\nLinkFields $s 1 [1] [1] 0", kErrorCommandFailed},
        {"RefuseService -6 2\nFieldToCells $s 1 5 1 0 1 1 1", kErrorCommandFailed},
        {"RefuseService 526 1\nInsertReport $s 5 1 1 1 1 0 1 2 0 0 \"\"", kErrorCommandFailed},
        {"SetCellReal $s 9 5 1\nSetCellFormula $s 9 1 \"=[Items]Price*I5\"\nSetCellReal $s 9 5 2\n"
         "RefuseService -12 1\nRunAreaCommand $s $ConvertToValues",
         kErrorCommandFailed},
        {"RefuseService 522 1\nInsertReport $s 5 1 1 1 1 0 1 2 0 0 \"\"", kErrorCommandFailed},
        {"RefuseService -17 1\nCellsToArray $s 1 1 1 $texts 1", kErrorCommandFailed},
        {"RefuseService -17 1\nprice = GetCellReal $s 1 1", kErrorCommandFailed},
        {"RefuseService -17 1\nReplaceAll $s \"1\" \"2\" 1 0", kErrorCommandFailed},
        {"RefuseService -676 1\npicture = RangeToPicture $s 1 1 1 1 0", kErrorCommandFailed},
        {"font = AddFont $s \"Arial\"\nRefuseService -612 2\nids = [1]\nListFonts $s $ids $texts",
         kErrorCommandFailed},
        {"SetCellVariable $s 4 1 \"total\"\nSelectCell $s 4 1 0\nRefuseService -20 1\n"
         "ClearSelection $s 1 1 0 0",
         kErrorCommandFailed},
        {"SetCellField $s 7 1 1 2\nSetCellReal $s 7 2 0\nRefuseService -17 1\nSortByKey $s 7 1 7 2 1 7 0",
         kErrorCommandFailed},
        {"LinkFields $s 1 [1] [1] 0\nSelectCell $s 1 1 0\nRefuseService 504 9\nCutSelection $s 1 1 0 0",
         kErrorCommandFailed},
        {"RefuseService 504 9\nblock = SelectionToBlob $s", kErrorCommandFailed},
    });
    EXPECT_EQ(items_.Get(2).AsReal(), 1);
    EXPECT_EQ(Run("print $total\nprint GetCellText $s 5 1"), "2.5|");
}

// Beside a list, an entry is saved at once.
TEST_F(RefusedCommands, LeaveAPictureThatTheHostDoesNotSave) {
    Run("LinkFields $s 1 [1] [1] 0\nSetCellField $s 9 1 1 3\nblank = GetCellPicture $s 9 1\n"
        "first = RangeToPicture $s 1 1 1 1 0\nsecond = RangeToPicture $s 1 1 9 9 0\n"
        "SetCellPicture $s 9 1 $first");
    const std::string shown = Run("print GetCellPicture $s 9 1");
    for (const std::string picture : {"second", "blank"}) {
        EXPECT_EQ(ErrorOf("RefuseService -2 1\nSetCellPicture $s 9 1 $" + picture), kErrorCommandFailed);
        EXPECT_EQ(Run("print GetCellPicture $s 9 1"), shown);
    }
    EXPECT_NE(Run("SetCellPicture $s 9 1 $blank\nprint GetCellPicture $s 9 1"), shown);
}

// No plug-in gets to see a method's local variables, and no cell shows an empty BLOB.
TEST_F(RefusedCommands, ReadACellOfAVariableWithoutAValueAsEmpty) {
    host_.Get<devhost::Variables>().Set(L"data", Value::Blob({}));
    for (const std::string name : {"$mine", "data", "unknown"}) {
        EXPECT_EQ(Run("SetCellVariable $s 2 1 \"" + name +
                      "\"\nCellsToArray $s 1 2 1 $texts 1\nprint GetCellText $s 2 1"),
                  "")
            << name;
    }
}

TEST_F(RefusedCommands, PutADateWithATimeIntoABoundDate) {
    Run("SetCellDateTime $s 3 1 2027-01-02 3600");
    EXPECT_EQ(Run("print $day"), "2027-01-02");
}

// What a text leaves out is gone once that has been entered again.
TEST_F(RefusedCommands, KeepTheFieldsAndCommandsOfAFormulaThatTheHostDoesNotName) {
    const auto enter_again = [](int service) {
        return "RefuseService " + std::to_string(service) +
               " 1000\ntext = GetCellFormula $s 4 1\nSetCellFormula $s 4 1 $text\n"
               "RefuseService " +
               std::to_string(service) + " 0";
    };
    Run("SetCellFormula $s 4 1 \"=Uppercase([Items]Name)\"");
    const char* shown = "print GetCellFormula $s 4 1\nprint GetCellText $s 4 1";
    const std::string before = Run(shown);
    for (const int service : {-11, -12, -507}) {
        Run(enter_again(service));
        EXPECT_EQ(Run(shown), before) << service;
    }
}

using RefusedPerson = PersonTest;

// Blanks would be stored over what stands there.
TEST_F(RefusedPerson, FillsNoCellWithWhatTheHostDoesNotGive) {
    Run("LinkFields $area 1 [1] [1] [\"\"]\nSetCellText $area 2 1 \"kept\"\nSelectRange $area 1 1 2 1 0\n"
        "RefuseService 504 1000\nx = Choose 135\nRefuseService 504 0");
    EXPECT_EQ(Run("print GetCellText $area 2 1"), "kept");
}

// The sheet saves it at once, as it may go on to a record of the list.
TEST_F(RefusedPerson, IsGivenBackAnEntryInABoundCellWhoseRecordIsNotSaved) {
    Run("SetCellField $area 1 1 1 2\nInsertFieldColumns $area 3 2 1 [1 1] [1 2] [\"\" \"\"]");
    const std::string price = Run("print GetCellReal $area 1 1");
    auto& alerts = host_.Get<devhost::Alerts>();
    alerts.TakeShown();
    Run("SelectCell $area 1 1 0\nRefuseService -2 1");
    person_.Act([](devhost::AreaUser& person) { person.Type(L"7250\r"); });
    EXPECT_EQ(alerts.TakeShown(), std::vector<std::wstring>{L"The database did not take your entry: 7250"});
    EXPECT_EQ(Run("print GetCellReal $area 1 1"), price);
}

}  // namespace
