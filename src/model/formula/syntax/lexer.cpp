/*
 * Turns a formula's text into tokens, and can look up the names again in a formula that is already
 * encoded. ReadToken chooses a reader by the next characters; the readers move the shared cursor
 * and write through Put, which also keeps the counts and the previous code by which signs and
 * prefixes are told from operators. Names take the longest way: the same letters can be a
 * reference, a cell, a function or something of the host's, and the order of the attempts decides.
 * Syntax and encoding errors are thrown and end in Write, which turns them into the result's
 * error.
 */
#include "model/formula/syntax/lexer.h"

#include "core/ascii.h"
#include "core/framework.h"
#include "model/cells/cell_names.h"
#include "model/formula/host_access.h"
#include "model/formula/syntax/cell_name_rule.h"
#include "model/formula/syntax/nameless.h"
#include "model/formula/syntax/operator_symbols.h"
#include "model/formula/syntax/scanners.h"
#include "model/host_syntax.h"
#include "model/sheet_access.h"
#include "values/strings/text.h"

namespace {

using enum TSFormulaToken;

/// After one of these, "+" and "-" are signs.
bool IsArithmeticOperator(TSFormulaToken code) {
    // Depends on the order of the enumeration: whatever lies between kPower and kBackslash counts
    // as arithmetic, so the place of a new operator decides how a sign behind it is read.
    return code == kPlus || code == kMinus || (code >= kPower && code <= kBackslash);
}

TSFormulaToken TokenOfFunctionName(tsFunction function) {
    switch (function) {
        case tsFunction::kTrue: return kTrue;
        case tsFunction::kFalse: return kFalse;
        case tsFunction::kPi: return kPi;
        default: return FunctionToken(function);
    }
}

class Lexer {
public:
    Lexer(tsTessera& sheet, std::wstring_view text, const tsReferenceNotation& notation,
          tsTokenizedFormula& result)
        : sheet_(sheet), cursor_(text), notation_(notation), result_(result) {}

    void Tokenize() {
        Write([&] {
            // The host's prefix is tried only when there is no "=". A text with neither still gets
            // kFormulaStart.
            const bool host_prefix =
                !cursor_.Accept(L'=') && cursor_.AcceptKeyword(gHostSyntax.formula_prefix);
            Put(host_prefix ? kFormulaStartHost : kFormulaStart);
            while (!cursor_.AtEnd()) ReadToken();
        });
    }

    void LookUpNames(const tsEncodedFormula& formula) {
        Write([&] {
            for (const tsToken token : formula.Tokens()) {
                if (token.Code() == kUnknownName || token.Code() == kCellName) {
                    // The cursor only views this string, so ReadToken must run while it is in
                    // scope. It runs once: one token takes the place of the old one, and text that
                    // is left over is dropped.
                    const std::wstring name = token.CalledText();
                    cursor_ = tsFormulaCursor(name);
                    ReadToken();
                } else {
                    // Goes through Put as well, so that volatile tokens are counted again and
                    // previous_ is right for the next name.
                    Put(token.Code()).PutData(token);
                }
            }
        });
    }

private:
    template <typename Tokens>
    void Write(Tokens put_tokens) {
        // kEnd is put only on success. After an error, the tokens read so far stay in the result,
        // so callers have to look at the error first.
        try {
            put_tokens();
            Put(kEnd);
        } catch (const tsSyntaxError& error) {
            result_.error = error.code;
        } catch (const tsEncodeError&) {
            result_.error = tsFormulaError::kUnreadable;
        }
    }

    // The class writes its codes only here. A token's data must follow at once through the writer,
    // before the next code is put.
    tsTokenWriter& Put(TSFormulaToken code) {
        if (code == kUnknownName) ++result_.unresolved_count;
        if (IsVolatileToken(code)) ++result_.volatile_count;
        previous_ = code;
        writer_.PutCode(code);
        return writer_;
    }

    // Each call must move the cursor or throw, or Tokenize would not end. The interprocess prefix
    // is tried before the operators, because its plain form can also be one.
    void ReadToken() {
        if (AcceptInterprocessPrefix()) return Put(kInterprocessVariable).PutText(ScanFormulaName(cursor_));
        if (cursor_.MatchesKeyword(gHostSyntax.table_open)) return ReadField();
        if (IsAsciiDigit(cursor_.Peek())) {
            return Put(kNumber).PutNumber(ScanFormulaNumber(cursor_, notation_.syntax));
        }
        // Most names begin so, and nothing else does.
        if (IsAsciiUpper(cursor_.Peek())) return ReadName();

        switch (cursor_.Peek()) {
            case L'\t':
            case L'\n':
            case L'\r':
            case L' ': cursor_.Take(); return;
            case L';':
            case L',': return ReadSeparator();
            case L'"':
            case L'\'': return ReadString();
            case L'!': return Put(kDate).PutDateSeconds(ScanFormulaDate(cursor_, notation_.syntax));
            case L'?':
            case kTimeMark: return Put(kTime).PutTimeSeconds(ScanFormulaTime(cursor_, notation_.syntax));
            case L'$': return ReadAbsoluteReference();
            case kFieldOpenMark: return ReadField();
            case kMethodMark: cursor_.Take(); return Put(kMarkedMethod).PutText(ScanFormulaName(cursor_));
            case L'_': return ReadUnderscoreName();
            default:
                if (!ReadOperator()) ReadName();
        }
    }

    bool AcceptInterprocessPrefix() {
        // Behind an operand, the plain prefix is the operator.
        const bool may_be_plain = notation_.syntax == tsSyntax::kEnglish ||
                                  gHostSyntax.interprocess_prefix == kPlainInterprocessPrefix;
        if (may_be_plain && !IsAfterOperand() && cursor_.AcceptKeyword(kPlainInterprocessPrefix)) return true;
        return gHostSyntax.interprocess_prefix != kPlainInterprocessPrefix &&
               cursor_.AcceptKeyword(gHostSyntax.interprocess_prefix);
    }

    [[nodiscard]] bool IsAfterOperand() const {
        return IsValueToken(previous_) || IsCallToken(previous_) || previous_ == kCloseParen ||
               previous_ == kPercent;
    }

    /// Other programs write the mark within a text twice.
    void ReadString() {
        const wchar_t mark = cursor_.Peek();
        std::wstring text(ScanFormulaString(cursor_));
        // In the English syntax, "a""b" is scanned as a and then as b, and joined by the mark to
        // a"b. The local syntax leaves the second literal to the next token.
        while (notation_.syntax == tsSyntax::kEnglish && cursor_.Peek() == mark)
            (text += mark) += ScanFormulaString(cursor_);
        Put(kString).PutText(text);
    }

    void ReadSeparator() {
        const bool is_other_programs = notation_.syntax == tsSyntax::kEnglish && cursor_.Accept(L';');
        if (!is_other_programs && !cursor_.Accept(ArgumentSeparator(notation_.syntax))) throw tsEncodeError();
        Put(kSeparator);
    }

    bool ReadOperator() {
        const wchar_t first = cursor_.Peek();
        // The first match wins, so the table must have a symbol of two characters before the
        // single character with which it begins. The code is a copy, which the lines below may
        // change.
        for (auto [text, code] : kOperatorSymbols) {
            if (text[0] != first || (text.size() > 1 && text[1] != cursor_.Peek(1))) continue;
            cursor_.Take(text.size());
            // In 1+-2 the minus follows kPlus and becomes kUnaryMinus; in 1-2 it follows a number
            // and stays kMinus.
            if (code == kPlus && IsArithmeticOperator(previous_)) code = kUnaryPlus;
            if (code == kMinus && IsArithmeticOperator(previous_)) code = kUnaryMinus;
            Put(code);
            return true;
        }
        return false;
    }

    void ReadField() {
        // Kept so that a field the host does not know can be stored as it was typed, marks
        // included, and be read again by LookUpNames.
        const std::wstring_view start = cursor_.Rest();
        const bool is_marked = cursor_.Accept(kFieldOpenMark);
        const std::optional<HostField> nameless = AcceptNameless(cursor_);
        const std::optional<HostField> field = nameless ? nameless : ScanFieldReference(cursor_);
        if (is_marked && !cursor_.Accept(kFieldCloseMark)) throw tsEncodeError();

        // The host may know it later.
        if (!field) return Put(kUnknownName).PutText(start.substr(0, start.size() - cursor_.Rest().size()));
        if (field->table != 0) return Put(kField).PutField(*field);
        if (!PutHostCommand(field->field)) throw tsEncodeError();
    }

    bool PutHostCommand(int16_t command) {
        const TSFormulaToken code = TokenAfter(kHostCommandBase, command);
        // Nothing has been written when this answers false, so PutHostName can go on to try a
        // variable.
        if (HostCommandOf(code) == 0 && !IsLaterFunction(code)) return false;
        Put(code);
        return true;
    }

    void ReadUnderscoreName() {
        // With its "_": the formula fails, and whoever mends it has to find what they typed.
        Put(kUnderscoreName).PutText(ScanFormulaName(cursor_));
    }

    /// As users type it, whatever the syntax: counted from where the formula stood before its import.
    [[nodiscard]] std::optional<tsScannedRange> ScanTypedRange(tsFormulaCursor& cursor) const {
        // If the formula stands in row 10 after a shift of 4 rows, its text is read as from row 6,
        // and the scanner gets the shift along with that origin.
        const auto& [syntax, origin, shift] = notation_;
        return ScanCellRange(
            cursor, {tsSyntax::kLocal, {origin.column - shift.columns, origin.row - shift.rows}, shift});
    }

    void ReadAbsoluteReference() {
        const auto range = ScanTypedRange(cursor_);
        if (!range) throw tsSyntaxError{tsFormulaError::kReferenceExpected};
        Put(range->second ? kCellRange : kCellRef);
        PutReferences(*range);
    }

    void PutReferences(const tsScannedRange& range) {
        writer_.PutReference(range.first);
        if (range.second) writer_.PutReference(*range.second);
    }

    /// Whether arguments follow the name that has been read. No cell has any: where one is named "Sum",
    /// SUM(A1:A9) is still a sum, and Q1(5) calls the host's method of that name.
    [[nodiscard]] bool IsCalled() const {
        // Looks ahead on a copy, so the cursor stays right behind the name, where the callers need
        // it.
        tsFormulaCursor next = cursor_;
        while (next.Accept(L' ')) {
        }
        return next.Peek() == L'(';
    }

    void ReadName() {
        // Kept because a reference can reach past the name, as in A1:B2, and has to be scanned
        // from its beginning.
        const tsFormulaCursor start = cursor_;
        const std::wstring_view name = ScanFormulaName(cursor_);
        if (cursor_.Accept(L'.')) return ReadQualified(name);
        if (!IsCalled() && ReadReferenceInstead(start, name.size())) return;
        // Only a cell name can hide a function, and looking for one is dear.
        if (!sheet_access::GetCellNames(sheet_).IsEmpty() || !PutFunction(name)) PutName(VText(name));
    }

    void ReadQualified(std::wstring_view area) {
        const tsFormulaCursor start = cursor_;
        std::optional<tsScannedRange> range = ScanCellRange(cursor_, {notation_.syntax, notation_.origin});
        if (!range) range = ScanCellRange(cursor_, {tsSyntax::kLocal, notation_.origin});
        if (range && !IsNameThere(area, start, *range)) {
            Put(range->second ? kQualifiedCellRange : kQualifiedCellRef).PutText(area);
            PutReferences(*range);
        } else {
            // The scan above may have moved the cursor over the name, which has to be read afresh
            // from behind the point.
            cursor_ = start;
            Put(kQualifiedName).PutText(area);
            writer_.PutText(ScanFormulaName(cursor_));
        }
    }

    /// Whether the area takes what has been read from `start` on for a name, as its own formulas do: TAX1 is
    /// one on a sheet without that cell.
    [[nodiscard]] bool IsNameThere(std::wstring_view area, tsFormulaCursor start,
                                   const tsScannedRange& range) const {
        const std::wstring_view text = start.Rest().substr(0, start.Rest().size() - cursor_.Rest().size());
        // A range, or an area for which no sheet is found, is left as a reference. A single
        // reference is a name only if it lies off that sheet and is a valid cell name there.
        tsTessera* sheet = range.second ? nullptr : sheet_access::FindSheetByAreaName(area, sheet_);
        if (!sheet || IsReferenceOnSheet(range.first, notation_.origin, sheet_access::GetExtent(*sheet)))
            return false;
        VText name(text);
        return IsValidCellName(name, *sheet);
    }

    /// Takes the reference at `start` if it covers the name there. TAX1 is a name on a sheet without that
    /// cell.
    bool ReadReferenceInstead(tsFormulaCursor start, size_t name_length) {
        const size_t available = start.Rest().size();
        std::optional<tsScannedRange> range = ScanCellRange(start, {notation_.syntax, notation_.origin});
        if (!range && notation_.syntax == tsSyntax::kEnglish) range = ScanTypedRange(start);
        // The reference has to cover the whole name. If it takes 2 characters of a name that has
        // 5, it is only the beginning of that name, and the name wins.
        if (!range || available - start.Rest().size() < name_length) return false;
        if (!range->second &&
            !IsReferenceOnSheet(range->first, notation_.origin, sheet_access::GetExtent(sheet_))) {
            return false;
        }
        cursor_ = start;
        Put(range->second ? kCellRange : kCellRef);
        PutReferences(*range);
        return true;
    }

    void PutName(const VText& name) {
        // IsValidCellName gets a copy of its own, and that copy is what kCellName stores.
        // Functions and the host are asked for the name as it was typed.
        VText cell_name = name;
        const bool may_name_cell = IsValidCellName(cell_name, sheet_);
        // A cell that already has the name goes before everything else, unless arguments follow.
        // Then come functions, and after them the host's methods, commands and process variables.
        const bool names_cell =
            may_name_cell && !IsCalled() && sheet_access::GetCellNames(sheet_).FindCellByName(cell_name);
        if (!names_cell && (PutFunction(name) || PutHostName(name))) return;
        if (!may_name_cell || IsCalled()) return Put(kUnknownName).PutText(name);
        // Until a cell gets the name, the host may have something for it.
        if (!names_cell) ++result_.unresolved_count;
        Put(kCellName).PutText(cell_name);
    }

    bool PutFunction(std::wstring_view name) {
        const tsFunction function = FindFunction(name);
        if (function == tsFunction::kNone) return false;
        Put(TokenOfFunctionName(function));
        return true;
    }

    /// The English syntax writes a function that has no English name with its local one. Other programs write
    /// TRUE and FALSE as calls, which the host may understand.
    [[nodiscard]] tsFunction FindFunction(std::wstring_view name) const {
        if (notation_.syntax == tsSyntax::kLocal) return FindFunctionItem(name);
        const tsFunction english = FindEnglishFunctionItem(name);
        if (english != tsFunction::kNone) return english;
        const tsFunction local = FindFunctionItem(name);
        const bool is_constant = TokenOfFunctionName(local) != FunctionToken(local);
        // Without a parenthesis directly behind it, a local name such as that of kTrue is the
        // constant. With one, the answer is kNone, so that PutName goes on to the host.
        return is_constant && cursor_.Peek() == L'(' ? tsFunction::kNone : local;
    }

    bool PutHostName(const VText& name) {
        if (const int16_t method = host_access::FindMethod(name)) {
            // In the host's spelling, if it gives that.
            const std::wstring known = host_access::GetMethodName(method);
            Put(kMethod).PutText(known.empty() ? name.ToWide() : known);
            return true;
        }
        if (PutHostCommand(host_access::FindCommand(name))) return true;
        if (IsCalled() || !host_access::IsProcessVariable(name)) return false;
        Put(kProcessVariable).PutText(name);
        return true;
    }

    tsTessera& sheet_;
    tsFormulaCursor cursor_;
    const tsReferenceNotation& notation_;
    TSFormulaToken previous_ = kEnd;
    tsTokenizedFormula& result_;
    // Has to be declared after result_, since members are initialised in the order of their
    // declaration and this one binds to its tokens.
    tsTokenWriter& writer_ = result_.tokens;
};

}  // namespace

tsTokenizedFormula TokenizeFormula(tsTessera& sheet, std::wstring_view text,
                                   const tsReferenceNotation& notation) {
    // Filled in place, as the words are too many to copy.
    tsTokenizedFormula result;
    Lexer(sheet, text, notation, result).Tokenize();
    return result;
}

tsTokenizedFormula LookUpNames(tsTessera& sheet, const tsEncodedFormula& formula, tsCellPosition position) {
    tsTokenizedFormula result;
    // The Lexer keeps only a reference to this temporary notation, which lives until the end of
    // the statement, so the call has to stay in the same expression.
    Lexer(sheet, {}, {.origin = position}, result).LookUpNames(formula);
    return result;
}
