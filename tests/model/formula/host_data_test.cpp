/*
 * Checks how formulas use what the host supplies: fields of the current record, variables,
 * commands and methods. Most of the tests enter formulas, read them, change something in the host
 * or the sheet, and read again. The order of these steps counts, as a result is kept until the
 * sheet changes, while a failure is tried again at the next reading. Method bodies with counters
 * or side effects show how often, and when, a formula is computed.
 */
#include <gtest/gtest.h>

#include "devhost/services/methods.h"
#include "devhost/services/variables.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/formula/formula_sheet.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/undo/undo_manager.h"
#include "support/sample_database.h"
#include "values/numbers.h"

namespace {

using devhost::Value;
using Arguments = std::vector<Value>;

class FormulaHostData : public FormulaTest {
protected:
    // Fitting a row would compute each formula as it is entered.
    FormulaHostData() { sheet_->LineOptions(Axis::kRows).auto_fit = false; }
    // The services belong to the host and not to the fixture. A name left behind, such as
    // tax_rate, would be known to a test that needs it unknown.
    ~FormulaHostData() override {
        for (const std::wstring& name : defined_) methods_.Remove(name);
        variables_.Clear();
    }

    // Notes the name for the destructor and returns the method's number, which the lists of
    // allowed methods take.
    int16_t Define(const std::wstring& name, devhost::Methods::Body body) {
        return static_cast<int16_t>(methods_.Define(defined_.emplace_back(name), std::move(body)));
    }

    SampleDatabase database_;
    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();

private:
    devhost::Methods& methods_ = TestHost().Get<devhost::Methods>();
    std::vector<std::wstring> defined_;
};

TEST_F(FormulaHostData, FieldsAreReadInTheCurrentRecordAndShownByTheirNames) {
    database_.Products().Goto(2);
    // Either notation and any case of the letters is accepted, but the text comes back in one
    // form. Record 2 has a stock of 3, so a price of 180 makes 540.
    sheet_.Set("A1", L"=[products]price*\u00AB[Products]Stock\u00BB");
    EXPECT_EQ(sheet_.Value("A1"), "540");
    EXPECT_EQ(sheet_.Text("A1"), L"=[Products]Price*[Products]Stock");

    // Without the names of the structure, the text falls back on numbers: table 1, fields 2 and 3.
    database_->Clear();
    EXPECT_EQ(sheet_.Text("A1"), L"=[?1]?2*[?1]?3") << "reads back as the same fields";
}

TEST_F(FormulaHostData, CommandsAndMethodsReceiveTheirArguments) {
    Define(L"Twice", [](const Arguments& arguments) { return Value::Real(2 * arguments.at(0).AsReal()); });
    Define(L"Seven", [](const Arguments&) { return Value::Long(7); });
    Define(L"Q1", [](const Arguments& arguments) { return arguments.at(0); });
    sheet_.Set("B1", L"say \"a\\b\"");
    // B1 now shares its name with a method. With arguments the name means the method, so
    // Twice(4)+1 is 9; without them it means the cell, whose text has 9 characters. Q1(4) is
    // likewise a call, although Q1 alone could be a cell.
    sheet_->AddCellName({2, 1}, VText(L"Twice"));
    ExpectValues({
        {L"=Twice(4)+1", "9"},
        {L"=Q1(4)", "4"},
        {L"=LENGTH(Twice)", "9"},
        {L"=Uppercase(B1)", "'SAY \"A\\B\"'"},
        {L"=\u00A9Unknown(1)", "empty"},
        {L"=Seven/2", "3.5"},
        {L"=Twice(!1/3/2000!-!1/1/2000!)", "4"},
        {L"=String(!1/3/2000!-!1/1/2000!)", "'2'"},
        {L"=Twice(B1:B2)", "#wrong-kind"},
        {L"=EVALUATE('Length(\"abc\")')", "3"},
        {L"=EVALUATE('(')", "#out-of-domain"},
    });
}

TEST_F(FormulaHostData, VariablesAreReadAgainAtEveryChange) {
    variables_.Set(L"Rate", Value::Long(3));
    variables_.Set(L"Rate", Value::Real(0.5), devhost::Variables::Scope::kInterprocess);
    // The same name stands for two variables, and the lozenge selects the interprocess one:
    // 3/2+0.5 = 2, which A2 doubles to 4.
    sheet_.Set("A1", L"=Rate/2+\u25CARate");
    sheet_.Set("A2", L"=A1*2");
    EXPECT_EQ(sheet_.Text("A1"), L"=Rate/2+\u25CARate");
    EXPECT_EQ(sheet_.Value("A2"), "4");

    // The sheet does not notice a new value in the host, so the kept 4 is still shown. Any entry,
    // even in the unrelated H8, has the variables read again: (5/2+0.5)*2 = 6.
    variables_.Set(L"Rate", Value::Long(5));
    EXPECT_EQ(sheet_.Value("A2"), "4");
    sheet_.Set("H8", L"1");
    EXPECT_EQ(sheet_.Value("A2"), "6");
}

// "tax" could also become the name of a cell, and does in the end.
TEST_F(FormulaHostData, AnUnknownNameIsLookedUpAgainAtEveryChange) {
    sheet_.Set("A1", L"=tax_rate*2");
    sheet_.Set("A2", L"=tax*2");
    sheet_.Set("A3", L"=levy*B1");
    EXPECT_EQ(sheet_.Values({"A1", "A2", "A3"}), "#incomplete #outside-sheet #outside-sheet");
    variables_.Set(L"tax_rate", Value::Real(3));
    variables_.Set(L"tax", Value::Real(4));
    // No cell has changed since the failures, so it is the reading itself that tries the names
    // again.
    EXPECT_EQ(sheet_.Values({"A1", "A2", "A3"}), "6 8 #outside-sheet");
    sheet_.Set("B1", L"5");
    sheet_->AddCellName({2, 1}, VText(L"levy"));
    variables_.Set(L"levy", Value::Real(9));
    // A cell's name goes before a variable's: 5*5 = 25, where the variable would have made 9*5 =
    // 45.
    EXPECT_EQ(sheet_.Values({"A1", "A2", "A3"}), "6 8 25");
}

// Otherwise its formulas would go on reading the variable once an Undo has given the cell its name back.
TEST_F(FormulaHostData, ANameThatACellHasLostIsNotTakenForAVariable) {
    sheet_.Set("B1", L"5");
    sheet_->AddCellName({2, 1}, VText(L"levy"));
    sheet_.Set("A1", L"=levy*2");
    EXPECT_EQ(sheet_.Value("A1"), "10");
    variables_.Set(L"levy", Value::Real(9));
    // The named cell goes with its column. Taking the variable instead would give 18 here, and the
    // formula would not follow the name to C1 later, where 6*2 = 12.
    sheet_.Delete({Axis::kColumns, 2, 1});
    EXPECT_EQ(sheet_.Value("A1"), "#outside-sheet");
    sheet_.Set("C1", L"6");
    sheet_->AddCellName({3, 1}, VText(L"levy"));
    EXPECT_EQ(sheet_.Value("A1"), "12");
}

TEST_F(FormulaHostData, AnUnknownNameLeavesDeletedCellsToBeUndone) {
    for (const wchar_t* formula : {L"=tax_rate*A3", L"=tax*A3"}) {
        SCOPED_TRACE(formula);
        // The first round has defined both names, and the second needs them unknown again.
        variables_.Clear();
        sheet_.Set("A1", formula);
        sheet_.Set("A3", L"5");
        EXPECT_NE(sheet_.Value("A1"), "15");
        DeleteLinesAsEdit(*sheet_, {Axis::kRows, 3, 1});
        // This reading makes the formula look for its name while A3 is gone. It must not lose the
        // reference that the Undo restores, or 3*5 = 15 could not come out below.
        EXPECT_NE(sheet_.Value("A1"), "15");
        sheet_->UndoMgr().Undo();
        variables_.Set(L"tax_rate", Value::Real(3));
        variables_.Set(L"tax", Value::Real(3));
        EXPECT_EQ(sheet_.Value("A1"), "15") << formula;
    }
}

// References that lead off the sheet, where a sort has put the formula, stay until its Undo as well.
TEST_F(FormulaHostData, AnUnknownNameLeavesReferencesThatHaveNoTextNow) {
    sheet_.Set("A5", L"=tax_rate*E1");
    // The inner call takes the cell out and the outer one puts it down elsewhere, without
    // adjusting its formula. E1 is four rows above A5, so seen from A1 it lies above the sheet.
    sheet_->SetCell({1, 1}, sheet_->SetCell({1, 5}, nullptr));
    EXPECT_EQ(sheet_.Value("A1"), "#outside-sheet");
    sheet_->SetCell({1, 5}, sheet_->SetCell({1, 1}, nullptr));
    EXPECT_EQ(sheet_.Text("A5"), L"=tax_rate*E1");
}

// A busy host does not tell one from a name that nobody has. A text that was only kept would read other cells
// once rows have come above them, or in a copy.
TEST_F(FormulaHostData, AFormulaComputesOnceTheHostKnowsItsMethodCommandOrField) {
    devhost::ServiceTable& services = TestHost().Services();
    const auto refuse = [&](int32_t count) {
        for (const Service service : {Service::kFindField, Service::kFindCommand, Service::kFindMethod})
            services.Refuse(service, count);
    };
    int calls = 0;
    Define(L"Tally", [&](const Arguments&) { return Value::Real(++calls); });
    variables_.Set(L"Twice", Value::Real(1));
    database_.Products().Goto(2);
    // From here the host refuses to look up fields, commands and methods, until refuse(0) ends it.
    refuse(1000);
    sheet_.Set("B1", L"4");
    sheet_.Set("A1", L"=Twice(B1)");
    sheet_.Set("A2", L"=Uppercase('x')");
    sheet_.Set("A3", L"=[Products]Stock*2");
    sheet_.Set("A4", L"=\u00AB[Products]Stock\u00BB/2");
    sheet_.Set("A5", L"=IF(TRUE;SUM(A1:A4)+Tally;Thrice(1))");
    // These errors have no name in the table of the tests and show as numbers. A5 fails as a
    // whole, though Thrice stands in a branch that is not taken.
    EXPECT_EQ(sheet_.Values({"A1", "A2", "A3", "A4", "A5"}), "#1 #1 #17 #17 #1");
    EXPECT_EQ(sheet_.Shown(L"A1"), L"Error: there is no function Twice");
    sheet_.Insert({Axis::kRows, 1, 1});
    // The reference has moved with its row although the name Twice is still unresolved.
    EXPECT_EQ(sheet_.Text("A2"), L"=Twice(B2)");

    refuse(0);
    // A2 still fails because no method Twice exists yet; the variable of that name does not stand
    // in for it. The stock of 3 gives 6 and 1.5.
    EXPECT_EQ(sheet_.Values({"A2", "A3", "A4", "A5"}), "#1 'X' 6 1.5");
    EXPECT_EQ(sheet_.Text("A5"), L"=[Products]Stock/2");
    Define(L"Twice", [](const Arguments& arguments) { return Value::Real(2 * arguments.at(0).AsReal()); });
    EXPECT_EQ(sheet_.Values({"A2", "A6"}), "8 #1");
    // Tally has not run, because a formula with an unknown function does not start to compute.
    EXPECT_EQ(calls, 0);
    Define(L"Thrice", [](const Arguments&) { return Value::Real(3); });
    // SUM skips the text 'X': 8+6+1.5 = 15.5, and the first call of Tally adds 1.
    EXPECT_EQ(sheet_.Value("A6"), "16.5");
}

TEST_F(FormulaHostData, AFormulaFollowsACellThatItsMethodChanges) {
    int calls = 0;
    const auto set_a1 = [&](double step) {
        // The step is captured by value, since it is a parameter that is gone when the method
        // runs; the counter is shared by reference.
        return [&, step](const Arguments&) {
            ++calls;
            sheet_.Put("A1", VReal(sheet_->GetCellNumber({1, 1}).value_or(0) + step));
            return Value::Real(1);
        };
    };
    Define(L"Touch", set_a1(0));
    Define(L"Bump", set_a1(1));
    sheet_.Set("A1", L"1");
    sheet_.Set("C1", L"=Touch");
    EXPECT_EQ(sheet_.Value("C1"), "1");
    EXPECT_EQ(calls, 1) << "it does not read what changes";

    sheet_->AddCellName({1, 1}, VText(L"Rate"));
    for (const wchar_t* formula : {L"=A1*100+Bump", L"=Rate*100+Bump"}) {
        sheet_.Set("B1", formula);
        // The same start is used twice, so that the second round meets a formula that already has
        // a result.
        for (const wchar_t* start : {L"1", L"1"}) {
            sheet_.Set("A1", start);
            calls = 0;
            // The first pass reads 1 and Bump makes it 2, so the formula is computed again:
            // 2*100+1 = 201. That pass raises A1 to 3, but no third one follows.
            EXPECT_EQ(sheet_.Value("B1"), "201") << formula;
            EXPECT_EQ(calls, 2) << "a method that always changes it is not called for ever";
        }
    }
}

TEST_F(FormulaHostData, ASumTakesInWhatRecoversFromAFailure) {
    sheet_.Set("A1", L"=tax_rate*2");
    sheet_.Set("B1", L"=SUM(A1:A2)");
    // A range leaves out a cell in error, so the sum is a valid 0 and not a failure. It has to be
    // given up once A1 recovers, though no cell was entered in between.
    EXPECT_EQ(sheet_.Value("B1"), "0");
    variables_.Set(L"tax_rate", Value::Real(3));
    EXPECT_EQ(sheet_.Values({"A1", "B1"}), "6 6");
}

TEST_F(FormulaHostData, AFormulaFollowsAMethodThatItReachesOnlyWhenItIsComputedAgain) {
    for (const auto& [name, cell] : {std::pair(L"SetA1", "A1"), std::pair(L"SetA2", "A2")}) {
        Define(name, [&, cell](const Arguments&) {
            // Writing only when needed lets the second pass find A1 unchanged, so the formula
            // settles.
            if (sheet_.Value(cell) != "5") sheet_.Put(cell, VReal(5));
            return Value::Real(1);
        });
    }
    sheet_.Set("B1", L"=A1*100+SetA1");
    sheet_.Set("B2", L"=A2*100+SetA2");
    // With A1 at 0, B1 comes to 1 and B3 has no need of B2. Only after SetA1 has put 5 there does
    // B1 reach 501, and B3 then meets SetA2 as well.
    sheet_.Set("B3", L"=IF(B1>50;B2;0)");
    sheet_.Set("A1", L"0");
    sheet_.Set("A2", L"0");
    EXPECT_EQ(sheet_.Value("B3"), "501");
}

// What is remembered of a column has failures over names that nothing had yet.
TEST_F(FormulaHostData, ASearchFindsWhatRecoversAmongManyFailures) {
    sheet_.Set("C1", L"100");
    for (const int32_t names : {1, 40}) {
        SCOPED_TRACE(names);
        // With one name, all 200 cells wait for the same variable; with 40, only each fortieth row
        // waits for the one that is defined below.
        for (int32_t row = 1; row <= 200; ++row)
            sheet_.Set({1, row}, L"=missing_" + std::to_wstring(names) + L'_' + std::to_wstring(row % names));
        sheet_.Set("A201", L"500");
        sheet_.Set("B1", L"=LOOKUP(C1;A1:A201;A1:A201)");
        sheet_.Set("B2", L"=ROW(FIND(A201;A1:A201))");
        // Repeated readings give the searches time to remember the column while its first 200
        // cells fail. Only A201 can be found.
        for (int reading = 0; reading < 3; ++reading) EXPECT_EQ(sheet_.Values({"B1", "B2"}), "500 '201'");
        variables_.Set(L"missing_" + std::to_wstring(names) + L"_0", Value::Real(500));
        sheet_.Set("H8", L"1");
        // The recovered cells now hold 500 too, and the search returns the first match: row 1 with
        // a single name, row 40 with forty.
        EXPECT_EQ(sheet_.Values({"B1", "B2"}), names == 1 ? "500 '1'" : "500 '40'");
    }
}

// Otherwise a long chain takes the square of its length, when its variable comes.
TEST_F(FormulaHostData, AChainThatRecoversFromAFailureIsComputedOnce) {
    int calls = 0;
    Define(L"One", [&](const Arguments&) {
        ++calls;
        return Value::Real(1);
    });
    sheet_.Set("A1", L"=tax_rate*2");
    for (const char* cell : {"A2", "A3", "A4", "A5"})
        sheet_.Set(cell, std::wstring(L"=A") + static_cast<wchar_t>(cell[1] - 1) + L"+One");
    sheet_.Set("B1", L"=SUM(A1:A5)");
    EXPECT_EQ(sheet_.Values({"A5", "B1"}), "#incomplete 0");
    variables_.Set(L"tax_rate", Value::Real(3));
    // Only the calls made after the recovery count, not those of the failed attempts.
    calls = 0;
    EXPECT_EQ(sheet_.Value("A5"), "10");
    // One call for each of A2 to A5. Their values 7 to 10 and the 6 in A1 add up to 40.
    EXPECT_EQ(calls, 4);
    EXPECT_EQ(sheet_.Value("B1"), "40");
}

TEST_F(FormulaHostData, ARestrictedSheetUsesOnlyWhatItsListsAllow) {
    variables_.Set(L"Rate", Value::Real(3));
    variables_.Set(L"Rate", Value::Real(4), devhost::Variables::Scope::kInterprocess);
    const int16_t method = Define(L"Seven", [](const Arguments&) { return Value::Real(7); });
    tsAllowedNames& allowed = sheet_->AllowedNames();
    allowed.SetRestriction(true);
    for (const wchar_t* formula :
         {L"=Rate", L"=\u25CARate", L"=Seven", L"=String(1)", L"=EVALUATE('Seven')"}) {
        EXPECT_EQ(sheet_.Eval(formula), "#not-allowed") << formula;
    }

    // The list writes the lozenge as "<>". Only the interprocess Rate is allowed by it, so 4+7 =
    // 11, while the plain Rate remains refused.
    allowed.variables = {{VText(L"<>Rate")}};
    allowed.methods = std::vector{method};
    allowed.commands = std::vector{gEngine->FindCommandByName(L"String")};
    ExpectValues({{L"=\u25CARate+Seven", "11"},
                  {L"=Rate", "#not-allowed"},
                  {L"=String(1)", "'1'"},
                  {L"=EVALUATE('String(1)')", "#not-allowed"}});
}

TEST_F(FormulaHostData, ARestrictionLeavesPeopleAndDocumentsNoMoreThanAllowedNames) {
    const int16_t method = Define(L"Logo", [](const Arguments&) { return Value::Real(7); });
    tsAllowedNames allowed;
    EXPECT_TRUE(allowed.AllowsExpression(tsAsker::kPerson, L"secret:=99"));
    allowed.SetRestriction(true);
    allowed.variables = {{VText(L"open"), VText(L"<>open"), VText(L"pi@")}};
    allowed.methods = std::vector{method};
    allowed.commands = std::vector{gEngine->FindCommandByName(L"String")};

    // The host finds a command by the text before a zero, and runs all of it.
    const std::wstring hidden(L"String\0;secret:=99", 18);
    for (const tsAsker asker : {tsAsker::kPerson, tsAsker::kDocument}) {
        for (const wchar_t* expression : {L"open", L"OPEN", L"\u25CAopen", L"logo", L"12"})
            EXPECT_TRUE(allowed.AllowsExpression(asker, expression)) << expression;
        // An allowed name must stand alone: an assignment, operator, index or argument is refused
        // even with open or Logo. The entry "pi@" does not act as a pattern, so neither pi nor
        // pies gets through.
        for (const wchar_t* expression :
             {L"secret", L"$open", L"secret:=99", L"open+1", L"open{1}", L"Logo(1)", L"pi", L"pies", L"-1"})
            EXPECT_FALSE(allowed.AllowsExpression(asker, expression)) << expression;
        EXPECT_TRUE(allowed.AllowsStatement(asker, L"string"));
        // The explicit length of 18 keeps the part behind the zero in the string: 6 characters,
        // the zero and 11 more. The comparison must cover all of them.
        for (const std::wstring& statement : {hidden, std::wstring(L"String(1)"), std::wstring(L"Uppercase")})
            EXPECT_FALSE(allowed.AllowsStatement(asker, statement)) << statement;
    }
    EXPECT_TRUE(allowed.AllowsExpression(tsAsker::kProgram, L"secret:=99"));
    EXPECT_TRUE(allowed.AllowsStatement(tsAsker::kProgram, hidden));
}

TEST_F(FormulaHostData, AMethodRunsOnceWhileItsFormulaWaitsForOthers) {
    int32_t calls = 0;
    Define(L"Tick", [&](const Arguments&) { return Value::Real(++calls); });
    sheet_.Set("A1", L"=1+1");
    sheet_.Set("A2", L"=A1*5");
    // Tick has run when the sum still needs A1 and A2. Its 1 must be kept: 1+(2+10)+0 = 13,
    // whereas a second call would make 14.
    sheet_.Set("B1", L"=Tick+SUM(A1:A2)+IF(TRUE;0;Tick)");
    EXPECT_EQ(sheet_.Values({"B1", "B1"}), "13 13");
}

TEST_F(FormulaHostData, ReadingManyCellsTriesAFailingOneOnce) {
    int32_t calls = 0;
    Define(L"Tick", [&](const Arguments&) { return Value::Real(++calls); });
    sheet_.Set("A1", L"=Tick/0");
    for (int32_t row = 2; row <= 10; ++row) sheet_.Set({1, row}, L"=R[-1]C[0]+1");
    // Measuring the column reads ten cells that all depend on the failing A1, yet Tick runs once
    // within this request.
    EXPECT_GT(sheet_->GetDefaultColumnWidth(1, 1, 10), 0);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(sheet_.Value("A10"), "#division-by-zero");
    EXPECT_EQ(calls, 2) << "the next request tries again";
}

TEST_F(FormulaHostData, AMethodMayReadOrReplaceTheCellThatCallsIt) {
    // The method calls whatever this variable holds at the time, so each step below can give it
    // another side effect. While A1 is being computed, it shows as empty.
    std::function<void()> meddle = [&] { EXPECT_EQ(sheet_.Shown(L"A1"), L""); };
    Define(L"Meddle", [&](const Arguments&) {
        meddle();
        return Value::Real(1);
    });
    const auto start = [&] {
        sheet_.Set("A1", L"=Meddle+1");
        sheet_.Set("B1", L"=A1+10");
        return sheet_.Value("B1");
    };
    EXPECT_EQ(start(), "12");
    meddle = [&] { sheet_.Set("A1", L"5"); };
    // The 5 that the method entered stays, and the result of the replaced formula is dropped: 5+10
    // = 15.
    EXPECT_EQ(start(), "15");
    meddle = [&] { sheet_.Set("A1", L"=Meddle+1"); };
    EXPECT_EQ(start(), "12") << "it stores what is there";
    // The counter lives in the lambda, so each run enters a different formula, which calls the
    // method again.
    meddle = [&, next = 1]() mutable { sheet_.Set("A1", L"=Meddle+" + std::to_wstring(++next)); };
    EXPECT_EQ(start(), "#circular") << "waiting for each new formula would never end";
    meddle = [&] { sheet_.Delete({Axis::kRows, 1, 1}); };
    // Row 1 held both formulas, so B1 no longer has any data to show.
    EXPECT_EQ(start(), "none");
}

}  // namespace
