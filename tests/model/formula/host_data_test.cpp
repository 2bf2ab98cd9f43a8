#include <gtest/gtest.h>

#include "devhost/services/methods.h"
#include "model/formula/formula_sheet.h"
#include "support/sample_database.h"

namespace {

using devhost::Value;

class FormulaHostData : public FormulaTest {
protected:
    SampleDatabase database_;
};

TEST_F(FormulaHostData, FieldsAreReadInTheCurrentRecordAndShownByTheirNames) {
    database_.Products().Goto(2);
    sheet_.Set("A1", L"=[products]price*[Products]Stock");
    EXPECT_EQ(sheet_.Value("A1"), "540");
    EXPECT_EQ(sheet_.Text("A1"), L"=[Products]Price*[Products]Stock");

    database_->Clear();
    EXPECT_EQ(sheet_.Text("A1"), L"=[?\?]?\?*[?\?]?\?");
}

TEST_F(FormulaHostData, CommandsAndMethodsReceiveTheirArguments) {
    auto& methods = TestHost().Get<devhost::Methods>();
    methods.Define(L"Twice", [](const std::vector<Value>& arguments) {
        return Value::Real(2 * arguments.at(0).AsReal());
    });
    sheet_.Set("B1", L"say \"a\\b\"");
    ExpectValues({
        {L"=Twice(4)+1", "9"},
        {L"=Uppercase(B1)", "'SAY \"A\\B\"'"},
    });
    methods.Remove(L"Twice");
}

}  // namespace
