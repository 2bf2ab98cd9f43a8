/*
 * Sets and reads host variables through the engine and calls host methods through VEngineCallback.
 * The host's own tables of variables and methods serve as the other side: tests fill them directly
 * and look there for what the engine did. Both tables are shared by the whole test run, so the
 * fixture clears the variables after a test, and the method tests remove what they defined.
 */
#include "devhost/services/variables.h"

#include <gtest/gtest.h>

#include "core/framework.h"
#include "devhost/services/methods.h"
#include "host/engine/engine.h"
#include "host/engine/engine_callback.h"
#include "support/test_host.h"
#include "values/blob.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace {

using devhost::Value;
using Scope = devhost::Variables::Scope;

class HostVariables : public testing::Test {
protected:
    void TearDown() override { variables_.Clear(); }

    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
};

TEST_F(HostVariables, ThePrefixOfANameChoosesItsScope) {
    const HostLeakCheck leaks;
    EXPECT_TRUE(gEngine->SetVariable(VLong(1), L"count"));
    EXPECT_TRUE(gEngine->SetVariable(VText(L"first"), L"<>count"));
    // The lozenge is another spelling of the prefix "<>", so this overwrites "first" in the same
    // interprocess variable.
    EXPECT_TRUE(gEngine->SetVariable(VText(L"second"), L"\u25CAcount"));
    // With the scope given, the prefix is not interpreted. This makes a process variable whose
    // name is literally "<>count".
    EXPECT_TRUE(gEngine->SetVariable(VLong(4), L"<>count", VariableScope::kProcess));
    EXPECT_FALSE(gEngine->SetVariable(VText(L"local"), L"$count"));

    EXPECT_EQ(variables_.At(L"count").AsLong(), 1);
    EXPECT_EQ(variables_.At(L"count", Scope::kInterprocess).AsText(), L"second");
    EXPECT_EQ(variables_.At(L"<>count").AsLong(), 4);
    // Without a scope the prefix counts again, so this reads the interprocess text and not the
    // number 4.
    EXPECT_EQ(TextOf(*gEngine->GetVariableValue(L"<>count")), L"second");
    EXPECT_EQ(gEngine->GetVariableValue(L"$count"), nullptr);

    HostValue direct;
    ASSERT_TRUE(gEngine->GetVariableDirect(direct, L"<>count"));
    EXPECT_EQ(direct.kind, HostKind::kUnicodeText);
    // TearDown would be too late, because the leak check ends with this body while the variables
    // would still hold their texts.
    variables_.Clear();
}

TEST_F(HostVariables, AValueThatTheHostCannotTakeLeavesTheVariableAlone) {
    variables_.Set(L"kept", Value::Long(7));
    // An empty blob becomes an undefined record, which must not replace the 7.
    EXPECT_FALSE(gEngine->SetVariable(VBlob(), L"kept"));
    EXPECT_EQ(variables_.At(L"kept").AsLong(), 7);
}

TEST_F(HostVariables, AnArrayIsChangedInPlaceAndHandedBack) {
    variables_.Set(L"names", Value::TextArray({L"a"}));
    HostValue array;
    // Names are found regardless of case.
    ASSERT_TRUE(gEngine->GetVariable(array, L"NAMES"));
    // Changes only the record in hand. The variable gets the new element when the record is set
    // below.
    gEngine->AppendArrayElementText(array, L"b");
    ASSERT_TRUE(gEngine->SetVariableFromHostValue(array, L"names", VariableScope::kFromName, true));
    EXPECT_EQ(variables_.At(L"names").Element(1).AsText(), L"a");
    EXPECT_EQ(variables_.At(L"names").Element(2).AsText(), L"b");
}

TEST_F(HostVariables, StatusVariablesAreNamedByTheResources) {
    gEngine->SetStatusVariable(true);
    gEngine->SetStatusTextVariable(L"C:\\a.TES");
    EXPECT_EQ(variables_.At(L"OK").AsLong(), 1);
    EXPECT_EQ(variables_.At(L"Document").AsText(), L"C:\\a.TES");
}

TEST(HostMethods, ArgumentsAndResultTravelAndAreReleased) {
    const HostLeakCheck leaks;
    std::vector<HostKind> kinds;
    // The method refers to the local list of kinds, so it has to be removed before the test
    // returns.
    TestHost().Get<devhost::Methods>().Define(L"Greet", [&](const std::vector<Value>& arguments) {
        for (const Value& argument : arguments) kinds.push_back(argument.Kind());
        return Value::Text(L"Hello " + (arguments.empty() ? L"" : arguments[0].AsText()));
    });

    VEngineCallback greet(L"greet");
    EXPECT_EQ(TextOf(*greet.CallFunction(VText(L"you"), VWord(-3), VBlob())), L"Hello you");
    // A VWord is widened to kLong for a method, unlike in a plain conversion, and an empty blob
    // arrives as undefined.
    EXPECT_EQ(kinds, (std::vector{HostKind::kUnicodeText, HostKind::kLong, HostKind::kUndefined}));
    // Passes no arguments, which is why the method tests for an empty list. The text it answers is
    // not wanted here but must still be released.
    greet.CallProcedure();
    TestHost().Get<devhost::Methods>().Remove(L"Greet");
}

TEST(HostMethods, ANameIsAskedForUntilTheHostKnowsIt) {
    auto& methods = TestHost().Get<devhost::Methods>();
    const WideServiceSpy lookups(Service::kGetMethodNumber);
    // Without a name there is nothing to look up, so this call must not appear among the lookups.
    EXPECT_EQ(VEngineCallback().CallFunction(), nullptr);

    VEngineCallback late(L"Late");
    EXPECT_EQ(late.CallFunction(), nullptr);
    methods.Define(L"Late", [](const auto&) { return Value::Long(1); });
    EXPECT_EQ(late.CallFunction()->GetLong(), 1);
    EXPECT_EQ(late.CallFunction()->GetLong(), 1);
    // One lookup failed and one succeeded. The third call used the number remembered from the
    // second, and a failure is not remembered.
    EXPECT_EQ(lookups.Calls().size(), 2u);

    // A new name must drop the remembered number, or the next call would still run "Late" and
    // answer 1.
    late.SetMethodName(L"Other");
    EXPECT_EQ(late.CallFunction(), nullptr);
    methods.Remove(L"Late");
}

}  // namespace
