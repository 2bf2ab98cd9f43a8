/*
 * Turns formula text into encoded formulas, with two caches on the way. The text is looked up
 * first, then the words it is tokenized into, and only when both fail is a program built.
 * Compiling again starts from a formula's code instead of its text, and so skips the first cache.
 */
#include "model/formula/syntax/compiler.h"

#include <algorithm>

#include "model/formula/code/recent_formulas.h"
#include "model/formula/code/recent_texts.h"
#include "model/formula/syntax/lexer.h"
#include "model/formula/syntax/parser.h"

namespace {

tsRecentFormulas gRecentFormulas;
tsRecentTexts gRecentTexts;

tsCompiledFormula Parse(const tsTokenizedFormula& lexed) {
    tsCompiledFormula formula{{}, lexed.error, lexed.unresolved_count, lexed.volatile_count};
    if (formula.error != tsFormulaError::kNone) return formula;
    const std::span tokens = lexed.tokens.GetWords();
    formula.code = gRecentFormulas.Find(tokens);
    if (formula.code) return formula;

    const tsParsedFormula parsed = BuildProgram(tokens);
    formula.error = parsed.error;
    if (formula.error != tsFormulaError::kNone) return formula;
    formula.code = tsEncodedFormula(tokens, parsed.program);
    // A formula with an error never gets here, so it is parsed anew each time.
    gRecentFormulas.Remember(formula.code);
    return formula;
}

}  // namespace

tsCompiledFormula CompileFormula(tsTessera& sheet, std::wstring_view text,
                                 const tsReferenceNotation& notation) {
    // Texts are remembered by sheet, text and origin alone, so a notation with another syntax or a
    // shift must neither read nor fill that cache.
    const bool may_be_known = notation.syntax == tsSyntax::kLocal && notation.shift == tsReferenceShift();
    if (may_be_known) {
        if (tsEncodedFormula known = gRecentTexts.Find(sheet, text, notation.origin))
            return {std::move(known)};
    }
    tsCompiledFormula formula = Parse(TokenizeFormula(sheet, text, notation));
    if (may_be_known && formula.code) gRecentTexts.Remember(sheet, text, notation.origin, formula.code);
    return formula;
}

tsCompiledFormula CompileAgain(tsTessera& sheet, const tsEncodedFormula& formula, tsCellPosition position) {
    const tsTokenizedFormula found = LookUpNames(sheet, formula, position);
    // When the names still give the same words, the old code is kept, but the counts come from the
    // new lookup.
    if (std::ranges::equal(found.tokens.GetWords(), formula.TokenWords()))
        return {formula, tsFormulaError::kNone, found.unresolved_count, found.volatile_count};
    return Parse(found);
}
