/*
 * Runs host expressions from text, from fields and from stored records, and compares what they
 * show. EvaluateHostExpression handles plain statements, while VEngineObject pairs an expression
 * or field with its formats and can be saved and loaded again. OlderRecord builds big-endian
 * records by hand so that conversion and damaged lengths can be tested. Spies on the host's
 * services count how often an expression is swapped or run.
 */
#include <gtest/gtest.h>

#include "core/framework.h"
#include "devhost/services/variables.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"
#include "support/sample_database.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

using devhost::Value;
using Sample = SampleDatabase;

class HostExpressions : public testing::Test {
protected:
    // Variables belong to the shared test host, so they must be cleared here or they would stay
    // for the next test. This runs before the members are destroyed; leaks_ is declared first and
    // therefore goes last, after the database.
    void TearDown() override { variables_.Clear(); }

    HostLeakCheck leaks_;
    SampleDatabase database_;
    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
};

// A null pointer is how the engine reports a failed expression; it is shown as "error" so that
// failures fit in the same tables as results.
std::wstring Shown(const std::unique_ptr<VValue>& value) {
    return value ? std::wstring(TextOf(*value).View()) : L"error";
}

/// A record in the big-endian order of the older documents.
VOwnedHandle OlderRecord(int16_t format_code, uint32_t expression_size, std::string_view expression) {
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    stream.SetByteOrders(ByteOrder::kBigEndian);
    stream.OpenWriting();
    stream.PutLong(FourCC("4OBJ"));
    stream.PutWord(3);
    stream.PutWord(0);
    stream.PutWord(format_code);
    stream.PutObject(VText());
    // The length is written apart from the bytes, so a caller can claim more than the record
    // holds.
    stream.PutLong(static_cast<int32_t>(expression_size));
    stream.PutBlock(expression.data(), static_cast<uint32_t>(expression.size()));
    stream.CloseWriting();
    return bytes;
}

TEST_F(HostExpressions, StatementsGiveTheirValueOrNothingForAnError) {
    variables_.Set(L"list", Value::TextArray({L"a", L"b"}));
    // The list has two elements, so list{3} is out of range. The last statement nests 50,000
    // parentheses and must come back as an error instead of using up the stack.
    const std::pair<std::wstring, const wchar_t*> cases[] = {
        {L"1 + 2*(3 - -1)/4", L"3"},
        {L"Uppercase(\"a\\\"\\t\" + list{2})", L"A\"\tB"},
        {L"[Products]Price * 2", L"49"},
        {L"String(!3/5/2024! < [Products]Added) + String(9:05:00)", L"False09:05:00"},
        {L"1 +", L"error"},
        {L"1 + \"a\"", L"error"},
        {L"1/0", L"error"},
        {L"\"open", L"error"},
        {L"unknown", L"error"},
        {L"list{3}", L"error"},
        {L"[Products]Weight", L"error"},
        {std::wstring(50'000, L'(') + L"1", L"error"},
    };
    for (const auto& [statement, result] : cases) {
        EXPECT_EQ(Shown(gEngine->EvaluateHostExpression(statement)), result) << statement.substr(0, 60);
    }

    // An assignment succeeds without a result: it gives an empty value object, which callers must
    // tell apart from the null pointer of an error.
    const auto nothing = gEngine->EvaluateHostExpression(L"total := 6*7");
    EXPECT_EQ(nothing->GetKind(), ValueKind::kEmpty);
    EXPECT_TRUE(nothing->IsNull());
    EXPECT_EQ(variables_.At(L"total").AsReal(), 42);
}

TEST_F(HostExpressions, AnObjectFormatsItsValue) {
    // For a Boolean, the text before the semicolon stands for true and the text after it for
    // false; with no second part, false shows nothing. The same time and date formats are set on
    // each object, yet affect just the two cases that hold a time or a date.
    const struct {
        const wchar_t* expression;
        const wchar_t* format;
        const wchar_t* shown;
    } cases[] = {
        {L"True", L"yes;no", L"yes"},
        {L"False", L"yes;no", L"no"},
        {L"True", L"yes", L"yes"},
        {L"False", L"yes", L""},
        {L"1234.5", L"#,##0.00", L"1,234.50"},
        {L"[Products]Stock", L"000", L"012"},
        {L"?9:05:07?", L"", L"09:05"},
        {L"!3/5/2024!", L"", L"March 5, 2024"},
        {L"1 +", L"", L"error"},
    };
    for (const auto& each : cases) {
        VEngineObject object(each.expression);
        object.SetFormat(each.format);
        object.SetTimeFormat(2);
        object.SetDateFormat(5);
        EXPECT_EQ(Shown(object.GetValue()), each.shown) << each.expression;
    }
    // With no format set, the field's value keeps its own kind instead of becoming text.
    EXPECT_EQ(VEngineObject(Sample::kPrice).GetValue()->GetKind(), ValueKind::kReal);
}

TEST_F(HostExpressions, AnObjectSurvivesBeingStored) {
    VEngineObject field(Sample::kAdded);
    field.SetDateFormat(3);
    // The lock is a temporary that ends with this statement, so the constructor must take in
    // whatever it needs from the bytes.
    const VEngineObject stored_field(VHandleLock(field.SaveToNewHandle()).Bytes());
    EXPECT_EQ(stored_field.GetText(), L"[Products]Added");
    EXPECT_EQ(stored_field.GetDateFormat(), 3);

    VEngineObject expression(L"1 = 1");
    expression.SetFormat(L"on;off");
    const VEngineObject stored_expression(VHandleLock(expression.SaveToNewHandle()).Bytes());
    EXPECT_EQ(stored_expression.GetText(), L"1 = 1");
    EXPECT_EQ(Shown(stored_expression.GetValue()), L"on");
}

TEST(HostObjectFormats, HaveNamesExceptTheDefaultThatShowsWords) {
    VEngineObject object;
    object.SetDateFormat(3);
    EXPECT_EQ(object.GetDateFormatName(), L"Long");
    EXPECT_EQ(object.GetTimeFormatName(), L"");
    EXPECT_EQ(Shown(VEngineObject(L"1 = 1").GetValue()), L"True");
}

TEST_F(HostExpressions, AnOlderRecordInTheOtherByteOrderIsConverted) {
    const ServiceSpy swap(Service::kSwapExpression);
    // One code holds either format: 150 - 100 gives date format 50 and 250 - 200 gives time format
    // 50. Codes 199 and 299 leave both at 0.
    const struct {
        int16_t code;
        int32_t date_format, time_format;
    } cases[] = {{150, 50, 0}, {199, 0, 0}, {250, 0, 50}, {299, 0, 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.code);
        const VEngineObject object(VHandleLock(OlderRecord(each.code, 3, "2+3")).Bytes());
        EXPECT_EQ(object.GetDateFormat(), each.date_format);
        EXPECT_EQ(object.GetTimeFormat(), each.time_format);
        EXPECT_EQ(Shown(object.GetValue()), L"5");
    }
    EXPECT_EQ(swap.Calls().size(), std::size(cases));
}

TEST_F(HostExpressions, ACompiledExpressionIsTakenOverAndRun) {
    // The empty handler replaces the host's swap. The copied expression is already in this
    // machine's byte order, so a real swap would make it unusable; the test needs just the count.
    const ServiceSpy swaps(Service::kSwapExpression, [](auto&) {}), runs(Service::kExecuteExpression);
    const VEngineObject given(L"1+2");
    const VEngineObject adopted(given.CopyExpression(), true);
    adopted.Execute();
    EXPECT_EQ(adopted.GetText(), given.GetText());
    EXPECT_EQ(swaps.Calls().size(), 1u);
    EXPECT_EQ(runs.Calls().size(), 1u);
}

// The record claims 0x7FFFFFF0 bytes but holds 3. Loading must fail and leave the object without
// an expression, hence the null value.
TEST_F(HostExpressions, AnExpressionLongerThanItsRecordIsRefused) {
    const VOwnedHandle record = OlderRecord(0, 0x7FFFFFF0, "2+3");
    const VHandleLock bytes(record);
    VPtrStream stream(bytes.Bytes());
    stream.OpenReading();
    VEngineObject object;
    EXPECT_NE(object.LoadFromStream(stream), kNoError);
    EXPECT_EQ(object.GetValue(), nullptr);
}

TEST_F(HostExpressions, AnIndexInBracesIsEvaluatedAndCut) {
    // An index of -1 means that none was found. Braces count only as an opening one followed by a
    // closing one, so "grid}2{" stays whole, while "grid{+}" is still cut although its index
    // cannot be evaluated.
    const struct {
        const wchar_t* name;
        bool cut;
        int32_t index;
        const wchar_t* rest;
    } cases[] = {
        {L"grid{1+1}", true, 2, L"grid"}, {L"grid{2}", false, 2, L"grid{2}"},
        {L"grid", true, -1, L"grid"},     {L"grid}2{", true, -1, L"grid}2{"},
        {L"grid2}", true, -1, L"grid2}"}, {L"grid{+}", true, -1, L"grid"},
    };
    for (const auto& each : cases) {
        VText name = each.name;
        EXPECT_EQ(gEngine->ExtractBracedIndex(name, each.cut), each.index) << each.name;
        EXPECT_EQ(name.View(), each.rest);
    }
}

}  // namespace
