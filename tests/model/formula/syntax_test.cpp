/*
 * Compiles formula texts for a cell and checks the stored words, the error code, and the text
 * written back in the local and English syntaxes. Most tests go through one fixture: Compiled
 * builds a fresh formula, WordsOf exposes its encoding, and Local and English turn it back into
 * text. Equal words are the measure of equal meaning, so a text is judged right when recompiling
 * it yields the same words. Some tests change process-wide settings such as the host's marks, the
 * locale or the name tables, and must put them back before the next test runs.
 */
#include <gtest/gtest.h>

#include "core/scope_exit.h"
#include "devhost/formats/date_time_format.h"
#include "host/system/system.h"
#include "model/formula/formula_sheet.h"
#include "model/formula/syntax/cell_name_rule.h"
#include "model/formula/syntax/formula_text.h"
#include "model/formula/syntax/name_tables.h"
#include "model/host_syntax.h"
#include "support/test_resources.h"

namespace {

// The column comes first, then the row. Relative references in the expected texts count from here,
// so A1 is R[-1]C[-1].
constexpr tsCellPosition kB2{2, 2};

class FormulaSyntax : public FormulaTest {
protected:
    // A malformed text still gives a formula, which holds the error and the text, so the tests can
    // ask for both.
    std::unique_ptr<tsCellFormula> Compiled(const std::wstring& text, tsSyntax syntax = tsSyntax::kLocal,
                                            tsReferenceShift shift = {}) {
        auto formula = std::make_unique<tsCellFormula>();
        formula->Compile(*sheet_, text, kB2, syntax, shift);
        return formula;
    }
    std::wstring Local(const tsCellFormula& formula) { return formula.GetFormulaText(kB2).ToWide(); }
    std::wstring English(const tsCellFormula& formula) {
        return formula.GetExportText(*sheet_, kB2).ToWide();
    }
    uint32_t ErrorOf(const std::wstring& text) {
        return static_cast<uint32_t>(Compiled(text)->GetSyntaxError());
    }
};

std::vector<int16_t> WordsOf(const tsCellFormula& formula) {
    const std::vector<uint8_t> bytes = formula.GetCode().ToStoredBlock(false);
    std::vector<int16_t> words(bytes.size() / 2);
    std::copy(bytes.begin(), bytes.end(), reinterpret_cast<uint8_t*>(words.data()));
    return words;
}

TEST_F(FormulaSyntax, EncodesTokensAndProgram) {
    // The first two words count the words of the tokens and of the program. The program names
    // tokens by their index, operands first, and a negative word -(n + 1) before an operator or
    // function gives its n arguments; -1000 ends it. For PI+PI*PI it reads 1 3 5, then -3 4
    // (multiply two), then -3 2 (add two). OR takes its arguments from last to first: FALSE at 6
    // precedes TRUE at 4.
    const std::pair<std::wstring, std::vector<int16_t>> cases[] = {
        {L"=1", {7, 2, 1, 772, 0, 0, 0, 0x3FF0, 0, 1, -1000}},
        {L"='ab'", {7, 2, 1, 771, 2, 'a', 'b', 0, 0, 1, -1000}},
        {L"=A$1", {8, 2, 1, 1031, -1, -1, 1, 0, 0x0102, 0, 1, -1000}},
        {L"=PI+PI*PI", {7, 8, 1, 770, 520, 770, 524, 770, 0, 1, 3, 5, -3, 4, -3, 2, -1000}},
        {L"=OR(~TRUE;FALSE)", {9, 7, 1, 1282, 257, 530, 768, 256, 769, 258, 0, 6, 4, -2, 3, -3, 1, -1000}},
        {L"=IF(TRUE;PI;FALSE)",
         {10, 9, 1, 1280, 257, 768, 256, 770, 256, 769, 258, 0, 3, -2, 1, 4, 7, -2000, 2, 5, -1000}},
    };
    for (const auto& [text, words] : cases) EXPECT_EQ(WordsOf(*Compiled(text)), words) << text;
}

TEST_F(FormulaSyntax, WritesBothSyntaxesSoThatTheyCompileBack) {
    // An empty local text means that it equals the typed one, and an empty English text that it
    // equals the local one.
    struct Case {
        std::wstring typed, local, english;
    };
    const Case cases[] = {
        {L"= a1 + 2", L"=A1+2", L"=R[-1]C[-1]+2"},
        {L"$A$1*$C2/B$3", L"=$A$1*$C2/B$3", L"=R1C1*RC3/R3C"},
        {L"=B1+1", L"=B1+1", L"=R[-1]C[0]+1"},
        {L"=B1-1+B2", L"=B1-1+B2", L"=R[-1]C-1+RC"},
        {L"=sum(A1:aa3;1,000.5)", L"=SUM(A1:AA3;1000.5)", L"=SUM(R[-1]C[-1]:R[+1]C[+25],1000.5)"},
        {L"=if(1<>2;pi;-3%)", L"=IF(1\u22602;PI;-3%)", L"=IF(1<>2,PI,-3%)"},
        {L"=IF(~TRUE;LENGTH(\"ab\");RANDOM)", L"", L"=IF(~TRUE,LENGTH(\"ab\"),RANDOM)"},
        {L"=(1\u22642)&~(1\u22652)|(7\u00F72\\3^2=1)", L"=(1<=2)&~(1>=2)|(7\u00F72\\3^2=1)", L""},
        {L"=_x+1", L"", L""},
        {L"='a'+'say \"b\"'", L"=\"a\"+'say \"b\"'", L""},
        {L"=100000000000000000000+0.000001+0.1234567890123456", L"", L""},
        {L"=!1/31/2000!+?9:05?+!!", L"=!01/31/2000!+\u202009:05:00\u2020+!00/00/0000!",
         L"=!2000-01-31!+\u202009:05:00\u2020+!0000-00-00!"},
        {L"=Other.$A$1+Other.A1B+SUM(Other.B2:C2)", L"", L"=Other.R1C1+Other.A1B+SUM(Other.RC:RC[+1])"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.typed));
        const auto formula = Compiled(c.typed);
        const std::wstring local = c.local.empty() ? c.typed : c.local;
        const std::wstring english = c.english.empty() ? local : c.english;
        EXPECT_EQ(Local(*formula), local);
        EXPECT_EQ(English(*formula), english);
        // Both written forms must compile to the words of the typed text, each in its own syntax.
        // That catches a text that looks right but has changed its meaning.
        EXPECT_EQ(WordsOf(*Compiled(local)), WordsOf(*formula));
        EXPECT_EQ(WordsOf(*Compiled(english, tsSyntax::kEnglish)), WordsOf(*formula));
    }
}

TEST_F(FormulaSyntax, KeepsTheFormOfBracketedAndLinkedReferences) {
    EXPECT_EQ(Local(*Compiled(L"=c[+1]r[-1]+R[0]C[2]")), L"=R[-1]C[1]+R[0]C[2]");
    const auto linked = Compiled(L"=SUM($a{1}:C[1]{n})");
    EXPECT_EQ(Local(*linked), L"=SUM($A{1}:C[1]{N})");
    // The numbers in the list stand in for the braces: {1} takes the first, row 3, and {N} the
    // last, row 11.
    EXPECT_EQ(FormulaToText(linked->GetCode(), {kB2, tsSyntax::kEnglish, {3, 9, 11}}),
              L"=SUM(R3C1:R11C[+1])");
}

TEST_F(FormulaSyntax, WritesRelativeReferencesForWhereTheFormulaStands) {
    const auto formula = Compiled(L"=A1+$A$1");
    EXPECT_EQ(formula->GetFormulaText({3, 2}).ToWide(), L"=B1+$A$1");
    // A1 lies one column left of B2. Seen from column 1 that would be column 0, so the reference
    // is lost, while $A$1 does not move.
    EXPECT_EQ(formula->GetFormulaText({1, 2}).ToWide(), L"=#REF!+$A$1");
}

TEST_F(FormulaSyntax, EnglishSyntaxHasItsOwnNamesAndIgnoresTheLocale) {
    // The shift adds 2 columns and 5 rows to $A$1, giving $C$6, and to $A1 likewise. R3C4 is left
    // alone and becomes $D$3.
    EXPECT_EQ(Local(*Compiled(L"=SUM(1,2)+R3C4+$A$1+$A1", tsSyntax::kEnglish, {2, 5})),
              L"=SUM(1;2)+$D$3+$C$6+$C6");
    EXPECT_EQ(Local(*Compiled(L"=TRUE()", tsSyntax::kEnglish)), L"=True()") << "the host's command";

    // The marks are global, so the copy is put back at the end for the tests that follow.
    const tsHostSyntax saved = gHostSyntax;
    gHostSyntax.decimal_separator = L',';
    gHostSyntax.thousands_separator = L' ';
    EXPECT_EQ(English(*Compiled(L"=MAX(1 000,5 ; 2 + 3)")), L"=MAX(1000.5,2+3)");
    EXPECT_EQ(Local(*Compiled(L"=MAX(1.5,2)", tsSyntax::kEnglish)), L"=MAX(1,5;2)");
    gHostSyntax = saved;
}

// 3 April had become 4 March across the Atlantic, and no time with colons compiled in Finland.
TEST_F(FormulaSyntax, DatesAndTimesMeanTheSameInEveryCountry) {
    // Written before any country is set, so 4/3 is read as April 3. The words of this text are
    // what the other countries must reproduce.
    const std::wstring written = English(*Compiled(L"=!4/3/2026!+?9:05:00?"));
    const auto moment = WordsOf(*Compiled(written, tsSyntax::kEnglish));
    const auto settle_in = [](LCID country, devhost::DateStyle dates) {
        gSystem->ReadLocaleSettings(country);
        devhost::UserDateStyle() = dates;
    };
    // Declared before the loop, so the US settings return even if a comparison throws.
    const ScopeExit back([&] { settle_in(MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_US), {}); });
    for (const auto& [country, dates] :
         {std::pair{MAKELANGID(LANG_FINNISH, SUBLANG_DEFAULT), devhost::DateStyle{"dmy", '.', '.'}},
          {MAKELANGID(LANG_ENGLISH, SUBLANG_ENGLISH_UK), {"dmy", '/', ':'}}}) {
        settle_in(country, dates);
        const auto formula = Compiled(written, tsSyntax::kEnglish);
        EXPECT_EQ(WordsOf(*formula), moment);
        EXPECT_EQ(English(*formula), written);
        // The local text differs by country, yet typing it back there must give the same moment.
        EXPECT_EQ(WordsOf(*Compiled(Local(*formula))), moment);
    }
}

TEST_F(FormulaSyntax, RefusesMalformedTextsAndKeepsThem) {
    // The number is the error that the texts beside it must give. 13 covers unbalanced brackets as
    // well as a separator outside a call, and 17 covers what cannot be read as a token, such as an
    // unclosed quote or a time of 25:99.
    const std::pair<uint32_t, std::vector<std::wstring>> cases[] = {
        {1, {L"=1 2", L"=SUM 1", L"=2(3)", L"=PI()"}},
        {2, {L"=$", L"=$1", L"=$A$0", L"=$A$1B", L"=$A$99999999999", L"=$AAAAAAAAAA1"}},
        {4, {L"=*2", L"=%", L"=1+*2"}},
        {5, {L"=-"}},
        {8, {L"=", L"=()", L"=SUM(1;;2)", L"=IF(TRUE;1)"}},
        {9, {L"=1~2"}},
        {13, {L"=1;2", L"=1)", L"=(1", L"=SUM(1", L"=(1;2)"}},
        {14, {L"=IF(TRUE;1;2;3)"}},
        {15, {L"=1+", L"=2*-"}},
        {17,
         {L"='a", L"=1.", L"=SUM(1,2)", L"=SUM(1.5,250)", L"=SUM(10.20.30)", L"=A1,", L"=?25:99?",
          L"=!31/12/2020!", L"=!soon!", L"=A1:", L"=A{2}", L"=R[1]", L"=C[x]", L"=#", L"=Area.",
          L"=A1:A99999999999", L"=[Nowhere", L"=[Nowhere]", L"=1" + std::wstring(400, L'0')}},
        // Another country's decimal sign, and its separator between arguments.
        {17, {L"=A1*0,075", L"=SUM(1,2,300)"}},
    };
    for (const auto& [code, texts] : cases) {
        for (const std::wstring& text : texts) {
            EXPECT_EQ(ErrorOf(text), code) << text;
            // A refused text comes back exactly as typed, so the user can correct it.
            EXPECT_EQ(Local(*Compiled(text)), text);
        }
    }
}

TEST_F(FormulaSyntax, LimitsTheTokenWordsButNotTheNesting) {
    const auto text_of = [](size_t length) { return L"='" + std::wstring(length, L'x') + L"'"; };
    // The text 'ab' takes five words beside its letters in the encoding test. Counted alike, 4091
    // letters come to 4096 words, and one letter more is too many.
    EXPECT_EQ(ErrorOf(text_of(4091)), 0u);
    EXPECT_EQ(ErrorOf(text_of(4092)), 17u);
    EXPECT_EQ(sheet_.Eval(L"=" + std::wstring(2040, L'(') + L"7" + std::wstring(2040, L')')), "7");

    const auto call_of = [](int count) {
        std::wstring text = L"=AND(TRUE";
        while (--count > 0) text += L";TRUE";
        return text + L")";
    };
    // 999 arguments would need the marker -(999 + 1) = -1000, which is the end of the program.
    // With 1000 the marker is -1001 and the call works; 1001 still compiles but fails when
    // evaluated.
    EXPECT_EQ(ErrorOf(call_of(999)), 14u) << "its marker would end the program";
    EXPECT_EQ(sheet_.Eval(call_of(1000)), "true");
    EXPECT_EQ(sheet_.Eval(call_of(1001)), "#too-many-values");
}

TEST_F(FormulaSyntax, ALanguageMayHaveItsOwnCharacterForAnOperator) {
    TestResources resources("resource 'STR#' 12257 { \"\u00A7\"; \"*\" }");
    VResourceFile* const chain = std::exchange(gResourceChainFile, &resources);
    // Declared after the resources, so it runs before they are destroyed and the chain never
    // points at a dead object. The tables are read from the chain, hence the reload after each
    // switch.
    const ScopeExit restore([=] {
        gResourceChainFile = chain;
        LoadFunctionNameTables();
    });
    LoadFunctionNameTables();
    const auto formula = Compiled(L"=2\u00A73");
    // The asterisk still compiles while the other sign is in place, and to the same words.
    EXPECT_EQ(WordsOf(*formula), WordsOf(*Compiled(L"=2*3")));
    EXPECT_EQ(Local(*formula), L"=2\u00A73");
}

TEST_F(FormulaSyntax, ReadsATextByTheColumnInWhichItStands) {
    sheet_->SetColumnCount(100);
    // One object is compiled again for each column, so anything it kept from the column before
    // would show. The offset to B1 runs from +1 in column 1 to -96 in column 98.
    tsCellFormula formula;
    for (int32_t column = 1; column < 99; ++column) {
        const tsCellPosition cell{column, 1};
        formula.Compile(*sheet_, L"=B1", cell, tsSyntax::kLocal);
        EXPECT_EQ(formula.GetFormulaText(cell), L"=B1") << column;
    }
}

// What is known of the text above must not show.
TEST_F(FormulaSyntax, ReadsATextBelowAnotherAsItWouldByItself) {
    sheet_->SetRowCount(20);
    // Compiles both texts into one formula, in rows 2 and 3, so that the second may profit from
    // the first.
    const auto words_below = [&](const wchar_t* above, const wchar_t* text) {
        tsCellFormula formula;
        formula.Compile(*sheet_, above, {2, 2}, tsSyntax::kLocal);
        formula.Compile(*sheet_, text, {2, 3}, tsSyntax::kLocal);
        return WordsOf(formula);
    };
    // In some pairs the digits that grow by one are row numbers, and in others they belong to a
    // function name, an exponent, a quoted text or a cell name. A2*C2 above A3*C3 has the same
    // relative offsets; A3*C4 does not.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"=A2*C2+10", L"=A3*C3+10"},
        {L"=A2*C2+10", L"=A3*C4+10"},
        {L"=A2+A$9", L"=A3+A$9"},
        {L"=A2+A$9", L"=A3+A$10"},
        {L"=LOG10(A10)", L"=LOG11(A11)"},
        {L"=1E5*A5", L"=1E6*A6"},
        {L"=A2", L"=A3_X"},
        {L"=A2+'A2'", L"=A3+'A3'"},
        {L"=SUM(A1:A2)", L"=SUM(A2:A3)"},
        {L"=A20", L"=A21"},
        {L"=A1", L"=A2"},
        {L"=tax2*A2", L"=tax3*A3"},
    };
    // Below =0 there is nothing to reuse, so that result is the reference.
    for (const auto& [above, below] : cases)
        EXPECT_EQ(words_below(above, below), words_below(L"=0", below)) << below;

    const auto known = words_below(L"=PI*A2", L"=PI*A3");
    sheet_->AddCellName({1, 1}, VText(L"PI"));
    // Once a cell is named PI, the same pair must compile differently: what was learnt from
    // earlier texts may not outlive a change of names.
    EXPECT_NE(words_below(L"=PI*A2", L"=PI*A3"), known);
}

TEST_F(FormulaSyntax, TellsNamesFromReferences) {
    const auto first_token = [&](const wchar_t* text) { return Compiled(text)->GetCode().TokenAt(1).Code(); };
    EXPECT_EQ(first_token(L"=BZT1"), TSFormulaToken::kCellRef);
    EXPECT_EQ(first_token(L"=TAX1"), TSFormulaToken::kCellName);
    EXPECT_EQ(first_token(L"=A1_X"), TSFormulaToken::kUnknownName);
    // 4294967297 is 2^32 + 1, which would wrap to row 1 in 32 bits and pass for A1.
    EXPECT_EQ(first_token(L"=A4294967297"), TSFormulaToken::kUnknownName);
    sheet_->AddCellName({1, 1}, VText(L"Sum"));
    EXPECT_EQ(first_token(L"=sum"), TSFormulaToken::kCellName);
    // The bracket decides, even after a space: with it sum is the function, without it the cell's
    // name.
    EXPECT_EQ(first_token(L"=sum (A1:A2)"), FunctionToken(tsFunction::kSum));

    for (const wchar_t* refused : {L"x1", L"ab1", L"a_b", L"a.b", L"a\u00D7b"}) {
        VText name(refused);
        EXPECT_FALSE(IsValidCellName(name, *sheet_)) << name.ToWide();
    }
    // The check edits its argument, taking the space out, which is why the names here are
    // variables.
    VText spaced(L"ab c1");
    EXPECT_TRUE(IsValidCellName(spaced, *sheet_));
    EXPECT_EQ(spaced.ToWide(), L"abc1");
}

}  // namespace
