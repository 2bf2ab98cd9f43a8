/*
 * Turns stored tokens back into text, either in the local syntax or in the English one for
 * interchange. TextWriter goes through the tokens once and appends each as a value, a call or
 * punctuation. In English it first reports each token's offset to tsPowerParentheses, whose marks
 * go in once the text is finished. References and literals are written by the free functions at
 * the end, which append to the caller's string and can be used alone. Commands and fields for
 * which the host gives no name get a substitute text.
 */
#include "model/formula/syntax/formula_text.h"

#include <algorithm>
#include <charconv>

#include "model/formula/host_access.h"
#include "model/formula/syntax/exchange_parentheses.h"
#include "model/formula/syntax/name_tables.h"
#include "model/formula/syntax/nameless.h"
#include "model/formula/syntax/operator_symbols.h"
#include "model/formula/syntax/scanners.h"
#include "model/host_syntax.h"
#include "values/date.h"
#include "values/host_services.h"
#include "values/strings/text.h"
#include "views/grid/a1_notation.h"

namespace {

using enum TSFormulaToken;

constexpr std::wstring_view kDeadReferenceText = L"#REF!";
constexpr wchar_t kLastAscii = L'\x7F';
constexpr int16_t kLiteralDateFormat = 7;
constexpr int16_t kLiteralTimeFormat = 1;

void WriteMarks(std::wstring& text, std::wstring_view marks) {
    for (const wchar_t mark : marks) text += LocalizeFormulaChar(mark);
}

void WriteBetween(std::wstring& text, wchar_t mark, std::wstring_view literal) {
    (text += mark).append(literal) += mark;
}

wchar_t LetterOf(Axis axis) {
    return axis == Axis::kColumns ? L'C' : L'R';
}

// Writes a linked row as {1} or {N}, a bracketed part as letter and number, as in C[2], and
// anything else by the index it designates from the formula's cell, with "$" before an absolute
// one.
void WriteLocalPart(std::wstring& text, const tsRefPart& part, Axis axis, int32_t origin) {
    if (axis == Axis::kRows && part.mode == tsRefMode::kLinkedRow) {
        WriteMarks(text, part.value == kLastLinkedRow ? L"{N}" : L"{1}");
    } else if (part.mode == tsRefMode::kBracketed) {
        text += LocalizeFormulaChar(LetterOf(axis));
        WriteMarks(text, L"[");
        text += std::to_wstring(part.value);
        WriteMarks(text, L"]");
    } else {
        if (part.mode == tsRefMode::kAbsolute) WriteMarks(text, L"$");
        const int32_t index = part.Designated(origin);
        text += axis == Axis::kColumns ? MakeColumnName(index) : std::to_wstring(index);
    }
}

// In a row, an offset of 2 gives R[+2], one of -1 gives R[-1], and an absolute 3 gives R3. A value
// of 0 leaves the bare letter, which WriteReferences has to watch for.
void WriteEnglishPart(std::wstring& text, const tsRefPart& part, Axis axis, tsLinkedRows linked_rows) {
    text += LetterOf(axis);
    if (part.mode == tsRefMode::kLinkedRow) {
        text += std::to_wstring(part.LinkedRow(linked_rows));
    } else if (part.value != 0) {
        if (part.IsOffset()) text += L'[';
        if (part.IsOffset() && part.value > 0) WriteMarks(text, L"+");
        text += std::to_wstring(part.value);
        if (part.IsOffset()) text += L']';
    }
}

/// Whether the part is written as a letter or number that no column or row has.
bool LiesBeforeSheet(const tsRefPart& part, int32_t origin, tsSyntax syntax) {
    // A relative part is written as an index only in the local syntax. One column to the left of
    // column 1 would be column 0, which has no letter, while the English syntax can still write
    // C[-1].
    const bool by_index = part.mode == tsRefMode::kAbsolute ||
                          (part.mode == tsRefMode::kRelative && syntax == tsSyntax::kLocal);
    return by_index && part.Designated(origin) < 1;
}

// Serves one formula, as Write may move the text out. The options are held by reference and must
// outlive the writer.
class TextWriter {
public:
    explicit TextWriter(const tsTextOptions& options) : options_(options) {}

    std::wstring Write(const tsEncodedFormula& formula) {
        for (const tsToken token : formula.Tokens()) {
            // Has to come before the token is appended, while the length of the text is still the
            // offset at which the token will begin.
            if (IsEnglish()) powers_.Before(token.Code(), text_.size());
            if (IsValueToken(token.Code())) {
                WriteValue(token);
            } else if (IsCallToken(token.Code())) {
                WriteCall(token);
            } else {
                WritePunctuation(token.Code());
            }
        }
        if (!IsEnglish()) return std::move(text_);
        // The loop does not meet kEnd, but without it a negated power at the end of the formula,
        // as in -2^2, would never be enclosed.
        powers_.Before(kEnd, text_.size());
        return powers_.PutInto(text_);
    }

private:
    [[nodiscard]] bool IsEnglish() const { return options_.syntax == tsSyntax::kEnglish; }

    void WritePunctuation(TSFormulaToken code) {
        if (code == kFormulaStart) WriteMarks(text_, L"=");
        if (code == kFormulaStartHost && !IsEnglish()) text_ += gHostSyntax.formula_prefix;
        if (code == kSeparator) text_ += LocalizeFormulaChar(ArgumentSeparator(options_.syntax));
        const std::wstring_view symbol = SymbolOf(code);
        text_ += symbol;
        // Only symbols of one character are localised; longer ones stay as the table has them.
        if (symbol.size() == 1) text_.back() = LocalizeFormulaChar(text_.back());
    }

    /// For interchange, a symbol in ASCII if there is one. Empty for a token that is no operator.
    [[nodiscard]] std::wstring_view SymbolOf(TSFormulaToken code) const {
        std::wstring_view found;
        for (const tsOperatorSymbol& symbol : kOperatorSymbols) {
            // A code can have several symbols. The first one stays, except that in English a later
            // one replaces it as long as what was found begins outside ASCII.
            const bool is_better = found.empty() || (IsEnglish() && found.front() > kLastAscii);
            if (symbol.code == code && is_better) found = symbol.text;
        }
        return found;
    }

    void WriteCall(tsToken token) {
        if (const tsFunction function = FunctionOf(token.Code()); function != tsFunction::kNone) {
            return WriteFunctionName(function);
        }
        if (IsHostMethod(token.Code())) {
            text_ += token.Text();
            return;
        }
        const auto command = static_cast<int16_t>(TokenOffset(token.Code(), kHostCommandBase));
        const std::wstring name = command > 0 ? host_access::GetCommandName(command) : L"";
        // A command without a name gets a text made from its number, so that the formula can still
        // be written.
        text_ += name.empty() ? TextOfNameless(command) : name;
    }

    void WriteFunctionName(tsFunction function) {
        const std::wstring_view english = IsEnglish() ? GetEnglishFunctionName(function) : L"";
        text_ += english.empty() ? GetFunctionName(function) : english;
    }

    void WriteValue(tsToken token) {
        // A qualified token has its area as its first text, whatever follows the point:
        // references, or a name that is stored as text 1.
        if (IsQualifiedToken(token.Code())) text_.append(token.Text()) += L'.';
        if (token.ReferenceCount() > 0) return WriteReferences(token);

        switch (token.Code()) {
            case kTrue: return WriteFunctionName(tsFunction::kTrue);
            case kFalse: return WriteFunctionName(tsFunction::kFalse);
            case kPi: return WriteFunctionName(tsFunction::kPi);
            case kString: return WriteStringLiteral(text_, token.Text());
            case kNumber: return WriteNumberLiteral(text_, token.Number(), options_.syntax);
            case kDate: return WriteDate(token.DateSeconds());
            case kTime: return WriteTime(token.TimeSeconds());
            case kField: return WriteFieldReference(text_, token.Field());
            case kQualifiedName: text_ += token.Text(1); return;
            case kInterprocessVariable:
                text_ += IsEnglish() ? kPlainInterprocessPrefix : gHostSyntax.interprocess_prefix;
                [[fallthrough]];
            default: text_ += token.Text();
        }
    }

    void WriteReferences(tsToken token) {
        tsTextOptions options = options_;
        // The two ends of a range need the linked rows that OfRange answers. They are set in a
        // copy, since options_ belongs to the caller.
        if (token.ReferenceCount() > 1) options.linked_rows = options.linked_rows.OfRange();
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            if (index > 0) text_ += L':';
            WriteCellReference(text_, token.Reference(index), options);
        }
        // "RC" with "+1" behind it would read as column 1.
        if (IsEnglish() && text_.back() == LetterOf(Axis::kColumns) && token.Next().Code() == kPlus &&
            token.Next().Next().Code() == kNumber) {
            // The offset [0] means the same column but ends the reference visibly, so RC+1 becomes
            // RC[0]+1. The second Next is evaluated only behind kPlus, so it does not step past
            // the end of the tokens.
            text_ += L"[0]";
        }
    }

    void WriteDate(int64_t seconds) {
        VDate date;
        if (seconds != 0) date.SetFromSeconds(seconds);
        if (!IsEnglish()) return WriteDateLiteral(text_, date.GetDate());
        VText iso;
        date.ToISOText(iso);
        // The ISO text is cut at its "T", so that only the date stands between the marks.
        WriteBetween(text_, L'!', iso.View().substr(0, iso.View().find(L'T')));
    }

    void WriteTime(int32_t seconds) {
        // Only the literal appended from here on may change. Earlier in the text, the locale's
        // separator can have another meaning.
        const size_t start = text_.size();
        WriteTimeLiteral(text_, seconds);
        if (IsEnglish())
            std::replace(text_.begin() + start, text_.end(), GetLocaleSettings().time_separator, L':');
    }

    const tsTextOptions& options_;
    std::wstring text_;
    tsPowerParentheses powers_;
};

}  // namespace

std::wstring FormulaToText(const tsEncodedFormula& formula, const tsTextOptions& options) {
    return TextWriter(options).Write(formula);
}

void WriteCellReference(std::wstring& text, const tsTokenCellRef& reference, const tsTextOptions& options) {
    if (reference.IsDead() || LiesBeforeSheet(reference.column, options.origin.column, options.syntax) ||
        LiesBeforeSheet(reference.row, options.origin.row, options.syntax)) {
        text += kDeadReferenceText;
        return;
    }
    const bool english = options.syntax == tsSyntax::kEnglish;
    // In the local syntax the row's mode decides the order for both parts: a bracketed reference
    // starts with its row, as in R[1]C[2], any other with its column, as in B$3.
    const Axis first = english || reference.row.mode == tsRefMode::kBracketed ? Axis::kRows : Axis::kColumns;
    for (const Axis axis : {first, Across(first)}) {
        if (english) {
            WriteEnglishPart(text, reference[axis], axis, options.linked_rows);
        } else {
            WriteLocalPart(text, reference[axis], axis, options.origin[axis]);
        }
    }
}

void WriteStringLiteral(std::wstring& text, std::wstring_view string) {
    WriteBetween(text, string.find(L'"') == string.npos ? L'"' : L'\'', string);
}

void WriteNumberLiteral(std::wstring& text, double number, tsSyntax syntax) {
    // Enough for any finite double: the largest has 309 digits, and the tiniest take fewer than
    // 330 characters with sign and point.
    constexpr size_t kLongestFixedNotation = 400;
    char digits[kLongestFixedNotation];
    const char* end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr;
    for (const char digit : std::string_view(digits, end)) {
        text += digit == '.' ? DecimalSeparator(syntax) : static_cast<wchar_t>(digit);
    }
}

void WriteDateLiteral(std::wstring& text, DateRecord date) {
    VText literal;
    literal.FromDateFormatted(date, kLiteralDateFormat);
    WriteBetween(text, L'!', literal);
}

void WriteTimeLiteral(std::wstring& text, int32_t seconds) {
    VText literal;
    literal.FromHourFormatted(seconds, kLiteralTimeFormat);
    WriteBetween(text, kTimeMark, literal);
}

void WriteFieldReference(std::wstring& text, HostField field) {
    const std::wstring reference = host_access::GetFieldReference(field);
    text += reference.empty() ? TextOfNameless(field) : reference;
}
