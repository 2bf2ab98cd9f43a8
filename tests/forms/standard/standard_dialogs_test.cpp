/*
 * Drives the dialogs through scripted visits to their forms: a visit is queued first, with its
 * checks, choices and clicks, and the dialog call that follows plays it and returns whether the
 * user accepted. The object being edited belongs to the fixture, so within a test each dialog
 * starts from what the one before it stored. The assertions then read the text and formats back
 * from that object.
 */
#include "devhost/services/alerts.h"
#include "forms/standard/engine_object_dialog.h"
#include "forms/standard/message_dialogs.h"
#include "host/engine/engine_object.h"
#include "support/dialog_test.h"
#include "support/sample_database.h"

using namespace oldpack;

namespace {

class StandardDialogs : public DialogTest {
protected:
    // The user is a reference into the host's alerts service, so this assignment clears the
    // service's own copy and no formula hook outlives its test.
    ~StandardDialogs() override { user_ = {}; }
    devhost::Visit& Visit() { return Expect(L"EditEngineObject"); }

    SampleDatabase database_;
    devhost::User& user_ = TestHost().Get<devhost::Alerts>().GetUser();
    VEngineObject object_;
};

TEST_F(StandardDialogs, AFieldTakesAFormatOfItsType) {
    Visit()
        .Then(ShowsValue(L"vFields", 1))
        .Choose(L"vFields", L"[Products]Added")
        .Choose(L"vFormats", 3)
        .Screenshot()
        .Click(L"bOK");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetText(), L"[Products]Added");
    EXPECT_EQ(object_.GetDateFormat(), 3);
    EXPECT_TRUE(object_.GetFormat().IsEmpty());

    // A typed format displaces the numbered one: the date format goes from 3 to 0.
    Visit().Then(ShowsValue(L"vFormats", 3)).Type(L"vFormat", L"odd").Click(L"bOK");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetDateFormat(), 0);

    // The formula page without a formula, then a cancelled change.
    Visit().Choose(L"vTab", 2).Click(L"bOK");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    Visit().Choose(L"vFields", 1).Escape();
    EXPECT_FALSE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetText(), L"[Products]Added");

    // A double click on the field list accepts the dialog without bOK.
    Visit().Choose(L"vFields", L"[Products]Name").DoubleClick(L"vFields");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetText(), L"[Products]Name");
}

TEST_F(StandardDialogs, AFormulaTakesAnyFormat) {
    user_.edit_formula = [](const std::wstring&, int16_t) { return L"ready"; };
    Visit()
        .Choose(L"vTab", 2)
        .Click(L"bEdit")
        .Choose(L"vFormats", L"HH:MM")
        .Choose(L"vFormats", L"Long")
        .Click(L"bOK");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetText(), L"ready");
    // The second choice keeps the first, as one sets the time format (2) and the other the date
    // format (3).
    EXPECT_EQ(std::pair(object_.GetDateFormat(), object_.GetTimeFormat()), std::pair(3, 2));

    // Declared after the first dialog, so only the second one runs within its lifetime.
    const HostLeakCheck leaks;
    Visit()
        .Then(ShowsValue(L"vTab", 2))
        .Choose(L"vFormats", L"Yes;No")
        .Screenshot(L"EditEngineObject-formula")
        .Click(L"bOK");
    ASSERT_TRUE(RunEngineObjectDialog(object_));
    EXPECT_EQ(object_.GetText(), L"ready");
    EXPECT_EQ(object_.GetFormat().ToWide(), L"Yes;No");
    // The text format has displaced the time format chosen before, 2.
    EXPECT_EQ(object_.GetTimeFormat(), 0);
}

TEST_F(StandardDialogs, ThePlainOnesHaveTheirForms) {
    // All three visits are queued before a dialog runs, in the order of the calls below.
    for (const wchar_t* form : {L"xp_Ask", L"xp_Alert", L"xp_Confirm"})
        Expect(form).Screenshot().Click(L"bOK");
    EXPECT_TRUE(VAskDialog(nullptr).Run());
    EXPECT_TRUE(VAlertDialog(nullptr).Run());
    EXPECT_TRUE(VConfirmDialog(nullptr).Run());
}

}  // namespace
