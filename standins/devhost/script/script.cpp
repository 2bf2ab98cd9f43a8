#include "devhost/script/script.h"

#include <array>
#include <charconv>
#include <unordered_map>
#include <utility>

#include "devhost/database/links.h"
#include "devhost/encoding.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/script/argument.h"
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

    ScriptOutcome Run(std::string_view script) {
        if (script.starts_with(kByteOrderMark)) script.remove_prefix(kByteOrderMark.size());
        try {
            while (!script.empty()) {
                ++line_;
                const std::string_view line = script.substr(0, script.find('\n'));
                script.remove_prefix(std::min(line.size() + 1, script.size()));
                Execute(parser_.Parse(line));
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
        Value value = Evaluate(statement);
        if (statement.kind == Statement::Kind::kAssign) VariableNamed(statement.variable) = std::move(value);
        if (!OnlyPrints(statement)) links_.Notify();
        ReportAlerts();
        if (statement.kind == Statement::Kind::kPrint) {
            printed_.clear();
            AppendPrinted(value, printed_);
            listener_.Print(printed_);
        }
    }

    Value Evaluate(const Statement& statement) {
        if (!statement.command) {
            const Term& term = statement.terms.front();
            return term.kind == Term::Kind::kVariable ? VariableNamed(term.name) : ValueOfLiteral(term);
        }
        const CommandInfo& command = *statement.command;
        // What follows an unknown number cannot be typed, and is not passed.
        if (!command.name.empty()) CheckForm(statement);
        return Call(command, statement.terms);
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

    Value Call(const CommandInfo& command, const std::vector<Term>& terms) {
        const size_t count = command.arguments.size();
        std::array<void*, kMostCommandArguments> addresses = {};
        for (size_t index = 0; index < count; ++index)
            addresses[index] = Prepare(command, index, terms[index]);

        ResultSlot result(command.ResultKind());
        plug_in_.Call(command.number, addresses.data(), result.Address());
        for (size_t index = 0; index < count; ++index) arguments_[index].Finish();
        return result.Take();
    }

    void* Prepare(const CommandInfo& command, size_t index, const Term& term) try {
        Value* variable = term.kind == Term::Kind::kVariable ? &VariableNamed(term.name) : nullptr;
        return arguments_[index].Prepare(command.KindOf(index), command.Writes(index), term, variable);
    } catch (const ScriptMistake& mistake) {
        throw ScriptMistake("argument " + std::to_string(index + 1) + " of " + std::string(command.name) +
                            ": " + mistake.what());
    }

    Value& VariableNamed(std::string_view name) {
        Value*& variable = known_variables_[name];
        if (!variable) variable = &variables_.At(Decode(name, Encoding::kUtf8));
        return *variable;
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
    /// By their names as the script spells them.
    std::unordered_map<std::string_view, Value*> known_variables_;
    std::string printed_;
    int line_ = 0;
    ScriptOutcome outcome_ = ScriptOutcome::kSuccess;
};

}  // namespace

ScriptOutcome RunScript(Host& host, std::string_view script, ScriptListener& listener) {
    return Interpreter(host, listener).Run(script);
}

}  // namespace devhost
