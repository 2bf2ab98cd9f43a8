#include "devhost/script/script.h"

#include <array>
#include <charconv>
#include <utility>

#include "devhost/database/links.h"
#include "devhost/encoding.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/script/argument.h"
#include "devhost/script/name_map.h"
#include "devhost/script/reals.h"
#include "devhost/script/script_values.h"
#include "devhost/script/statement.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"

namespace devhost {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
/// The plug-in's alert for a language error goes on with the code, a return and the text.
constexpr std::string_view kErrorAlert = "Error: ";

/// Looking for changes reads every linked array whole, which is too dear after each of many printed cells.
bool OnlyPrints(const Statement& statement) {
    if (statement.kind != Statement::Kind::kPrint) return false;
    for (size_t index = 0; statement.command && index < statement.command->arguments.size(); ++index) {
        if (statement.command->Writes(index)) return false;
    }
    return true;
}

class Interpreter {
public:
    Interpreter(Host& host, ScriptListener& listener)
        : plug_in_(host.GetPlugIn()),
          variables_(host.Get<Variables>()),
          alerts_(host.Get<Alerts>()),
          forms_(host.Get<Forms>()),
          links_(host.Get<Links>()),
          listener_(listener),
          absent_user_(std::exchange(alerts_.GetUser(), {})) {
        // What went wrong with earlier dialogs is not this script's to report.
        forms_.TakeReports();
    }
    ~Interpreter() { alerts_.GetUser() = std::move(absent_user_); }

    ScriptOutcome Run(const ScriptSource& source) {
        std::string_view lines = source();
        if (lines.starts_with(kByteOrderMark)) lines.remove_prefix(kByteOrderMark.size());
        try {
            while (!lines.empty()) {
                ++line_;
                Execute(parser_.TakeStatement(lines));
                if (lines.empty()) lines = source();
            }
        } catch (const ScriptMistake& mistake) {
            listener_.Mistake(line_, mistake.what());
            return ScriptOutcome::kNotUnderstood;
        }
        return outcome_;
    }

private:
    void Execute(const Statement& statement) {
        if (statement.kind == Statement::Kind::kNothing) return;
        Evaluate(statement);
        if (statement.kind == Statement::Kind::kAssign) VariableNamed(statement.variable) = std::move(value_);
        if (!OnlyPrints(statement)) links_.Notify();
        if (forms_.HasReports() || alerts_.HasShown()) ReportAlerts();
        if (statement.kind == Statement::Kind::kPrint) PrintValue();
        if (value_.Kind() != HostKind::kUndefined && !IsNumber(value_.Kind())) value_ = {};
    }

    void Evaluate(const Statement& statement) {
        if (!statement.command) {
            const Term& term = statement.terms.front();
            value_ = term.kind == Term::Kind::kVariable ? VariableNamed(term.name) : ValueOfLiteral(term);
            return;
        }
        const CommandInfo& command = *statement.command;
        if (command.name.empty()) {
            // An unknown number has no result. What follows it cannot be typed, and is not passed.
            value_ = {};
        } else {
            CheckForm(statement);
        }
        Call(command, statement.terms);
    }

    void PrintValue() {
        if (IsNumber(value_.Kind())) return listener_.Print(PrintedReal(value_.AsReal()).View());
        printed_.clear();
        AppendPrinted(value_, printed_);
        listener_.Print(printed_);
    }

    static void CheckForm(const Statement& statement) {
        const CommandInfo& command = *statement.command;
        if (statement.terms.size() != command.arguments.size()) {
            throw ScriptMistake(std::string(command.name) + " takes " +
                                std::to_string(command.arguments.size()) + " arguments, not " +
                                std::to_string(statement.terms.size()));
        }
        if (statement.kind != Statement::Kind::kRun && command.ResultKind() == ArgumentKind::kNone) {
            throw ScriptMistake(std::string(command.name) + " has no result");
        }
    }

    void Call(const CommandInfo& command, std::span<const Term> terms) {
        const size_t count = command.arguments.size();
        for (size_t index = 0; index < count; ++index)
            addresses_[index] = Prepare(command, index, terms[index]);

        ResultSlot result(command.ResultKind(), value_);
        plug_in_.Call(command.number, addresses_.data(), result.Address());
        for (size_t index = 0; index < count; ++index) arguments_[index].Finish();
        result.Finish();
    }

    void* Prepare(const CommandInfo& command, size_t index, const Term& term) try {
        Value* variable = term.kind == Term::Kind::kVariable ? &VariableNamed(term.name) : nullptr;
        return arguments_[index].Prepare(command.KindOf(index), command.Writes(index), term, variable);
    } catch (const ScriptMistake& mistake) {
        throw ScriptMistake("argument " + std::to_string(index + 1) + " of " + std::string(command.name) +
                            ": " + mistake.what());
    }

    Value& VariableNamed(std::string_view name) {
        if (const auto known = known_variables_.find(name); known != known_variables_.end())
            return *known->second;
        Value& variable = variables_.At(Decode(name, Encoding::kUtf8));
        known_variables_.emplace(name, &variable);
        return variable;
    }

    void ReportAlerts() {
        for (const std::wstring& report : forms_.TakeReports())
            listener_.Alert(line_, Encode(report, Encoding::kUtf8));
        for (const std::wstring& shown : alerts_.TakeShown()) {
            const std::string text = Encode(shown, Encoding::kUtf8);
            const size_t end_of_code = text.find('\r');
            if (!text.starts_with(kErrorAlert) || end_of_code == text.npos) {
                listener_.Alert(line_, text);
                continue;
            }
            int code = 0;
            std::from_chars(&text[kErrorAlert.size()], &text[end_of_code], code);
            listener_.LanguageError(line_, code, std::string_view(text).substr(end_of_code + 1));
            outcome_ = ScriptOutcome::kLanguageErrors;
        }
    }

    PlugIn& plug_in_;
    Variables& variables_;
    Alerts& alerts_;
    Forms& forms_;
    Links& links_;
    ScriptListener& listener_;
    User absent_user_;

    StatementParser parser_;
    std::array<Argument, kMostCommandArguments> arguments_;
    std::array<void*, kMostCommandArguments> addresses_ = {};
    NameMap<Value*> known_variables_;
    /// The statement's value. A number stays for the next one to overwrite, as a value is large and dear to
    /// make.
    Value value_;
    std::string printed_;
    int line_ = 0;
    ScriptOutcome outcome_ = ScriptOutcome::kSuccess;
};

}  // namespace

ScriptOutcome RunScript(Host& host, const ScriptSource& source, ScriptListener& listener) {
    return Interpreter(host, listener).Run(source);
}

ScriptOutcome RunScript(Host& host, std::string_view script, ScriptListener& listener) {
    return RunScript(
        host, [&] { return std::exchange(script, {}); }, listener);
}

}  // namespace devhost
