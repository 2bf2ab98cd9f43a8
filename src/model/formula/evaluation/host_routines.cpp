/*
 * Runs the tokens that reach into the host: fields, variables, methods, commands and statements
 * given as text. Each routine first checks that the field is readable or that the sheet's allowed
 * names admit the request, and leaves with an error before the host is asked. Arguments are then
 * turned into framework values or into literals of a statement, and the host's answer becomes an
 * operand. Fields, variables and statement texts go through SheetOperand, which refuses what a
 * sheet cannot take; methods and commands adopt the answer directly.
 */
#include "model/formula/evaluation/host_routines.h"

#include <vector>

#include "model/allowed_names.h"
#include "model/formula/host_access.h"
#include "model/formula/repeats.h"
#include "model/sheet_access.h"
#include "model/sheet_value.h"
#include "values/strings/text.h"

namespace {

using host_access::VariableName;
using Kind = tsOperand::Kind;

/// How the list of allowed variables marks the interprocess ones.
constexpr wchar_t kInterprocessMark = L'\u25CA';

tsOperand SheetOperand(std::unique_ptr<VValue> host_value) {
    std::unique_ptr<VValue> value = ConvertToSheetValue(std::move(host_value));
    return value ? tsOperand::Adopt(std::move(value)) : tsFormulaError::kWrongKind;
}

const tsAllowedNames& AllowedNames(const tsCall& call) {
    return sheet_access::GetAllowedNames(call.Sheet());
}

// The mark goes into the name that is looked up in the list, while the host gets the bare name and
// the scope. Allowing a process variable therefore does not allow the interprocess one of the same
// name.
tsOperand ReadVariable(tsCall& call, VariableScope scope) {
    const VariableName name(call.Token().Text());
    VariableName listed_name;
    if (scope == VariableScope::kInterprocess) listed_name += kInterprocessMark;
    listed_name += name.View();
    if (!AllowedNames(call).AllowsVariable(tsAsker::kDocument, listed_name))
        return tsFormulaError::kNotAllowed;
    return SheetOperand(sheet_access::GetVariableValue(call.Sheet(), name, scope));
}

/// The host has no date-times: it gets their date.
std::unique_ptr<VValue> TakeArgument(tsOperand& argument) {
    // A date-time beyond all dates becomes a failure here, and TakeValue turns that into the empty
    // value. The callers' kind checks then refuse it with `kWrongKind`.
    if (argument.Is(Kind::kDateTime)) argument = tsOperand::DateOfSeconds(argument.AsLong8());
    return argument.TakeValue();
}

bool IsMethodArgument(ValueKind kind) {
    using enum ValueKind;
    return kind == kBoolean || kind == kReal || kind == kHour || kind == kDate || kind == kString;
}

// Operands hold words and longs as reals, so these kinds turn up here just for null values, which
// keep their own box. A big long is passed along boxed as well. Commands take them; methods do
// not.
bool IsCommandArgument(ValueKind kind) {
    using enum ValueKind;
    return IsMethodArgument(kind) || kind == kWord || kind == kLong || kind == kBigLong;
}

// The two tables run in parallel: the character at an index of the first is written as a backslash
// and the letter at that index of the second. A tab becomes \t, and a"b becomes "a\"b". An
// unescaped quote would end the literal early, and the rest would be read as code.
void AppendQuoted(VString& statement, std::wstring_view text) {
    constexpr std::wstring_view kEscaped = L"\"\\\t\r\n";
    constexpr std::wstring_view kEscapeLetters = L"\"\\trn";
    statement += L'"';
    for (const wchar_t unit : text) {
        const size_t escape = kEscaped.find(unit);
        if (escape != kEscaped.npos) statement += L'\\';
        statement += escape != kEscaped.npos ? kEscapeLetters[escape] : unit;
    }
    statement += L'"';
}

// Strings are quoted and dates stand between exclamation marks; other kinds go in as their plain
// text.
void AppendLiteral(VString& statement, const VValue& value) {
    const std::wstring text = TextOf(value).ToWide();
    if (value.GetKind() == ValueKind::kString) return AppendQuoted(statement, text);
    statement.AppendString(value.GetKind() == ValueKind::kDate ? L'!' + text + L'!' : text);
}

}  // namespace

tsOperand EvalField(tsCall& call) {
    const HostField field = call.Token().Field();
    if (!host_access::IsReadableField(field)) return tsFormulaError::kUnusableField;
    return SheetOperand(sheet_access::GetFieldValue(call.Sheet(), field));
}

tsOperand EvalInterprocessVariable(tsCall& call) {
    return ReadVariable(call, VariableScope::kInterprocess);
}

tsOperand EvalProcessVariable(tsCall& call) {
    return ReadVariable(call, VariableScope::kProcess);
}

tsOperand EvalHostMethod(tsCall& call) {
    // The name that is checked is the one that is called, which has at most 31 characters.
    const VStr<31> name(call.Token().Text());
    if (!AllowedNames(call).AllowsMethod(tsAsker::kDocument, name)) return tsFormulaError::kNotAllowed;
    // Has to come before the call, as the method could not be undone once it has run.
    if (tsRepeats::LosesFormula(call.Token(), call.Sheet(), call.Origin())) return tsFormulaError::kCircular;
    std::vector<std::unique_ptr<VValue>> values;
    // Points into `values`, which owns the arguments until the call is over. When that vector
    // grows, the owners move but the values stay where they are.
    std::vector<const VValue*> arguments;
    for (int32_t index = 0; index < call.Count(); ++index) {
        arguments.push_back(values.emplace_back(TakeArgument(call[index])).get());
        if (!IsMethodArgument(arguments.back()->GetKind())) return tsFormulaError::kWrongKind;
    }
    return tsOperand::Adopt(host_access::CallMethod(name, arguments));
}

tsOperand EvalHostCommand(tsCall& call) {
    const int16_t command = HostCommandOf(call.Token().Code());
    if (!AllowedNames(call).AllowsCommand(tsAsker::kDocument, command)) return tsFormulaError::kNotAllowed;

    VText statement(host_access::GetCommandName(command));
    // Without its name, the host would compute the arguments alone.
    if (statement.IsEmpty()) return tsFormulaError::kOutOfDomain;
    for (int32_t index = 0; index < call.Count(); ++index) {
        const std::unique_ptr<VValue> value = TakeArgument(call[index]);
        if (!IsCommandArgument(value->GetKind())) return tsFormulaError::kWrongKind;
        // Two arguments 12 and "a" give the command's name followed by (12;"a"). Without arguments
        // there are no parentheses at all.
        statement += index == 0 ? L'(' : L';';
        AppendLiteral(statement, *value);
    }
    if (call.Count() > 0) statement += L')';
    return tsOperand::Adopt(host_access::ExecuteStatement(statement));
}

// An operand that has failed already keeps its own error, and any other that is not a text gives
// `kWrongKind`. Unlike for a method or a command, a null answer is an error here and not the empty
// value.
tsOperand EvalHostText(tsCall& call) {
    if (!call[0].Is(Kind::kText)) return call[0].AsError();
    const VString& statement = call[0].AsText();
    if (!AllowedNames(call).AllowsStatement(tsAsker::kDocument, statement))
        return tsFormulaError::kNotAllowed;
    if (tsRepeats::LosesFormula(call.Token(), call.Sheet(), call.Origin())) return tsFormulaError::kCircular;
    std::unique_ptr<VValue> answer = host_access::ExecuteStatement(statement);
    return answer ? SheetOperand(std::move(answer)) : tsFormulaError::kOutOfDomain;
}
