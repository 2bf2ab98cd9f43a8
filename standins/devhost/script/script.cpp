/*
 * Runs scripts one statement at a time, with one Interpreter for the script and another for each
 * call of a method that it defines. A statement is parsed, evaluated into value_, and then
 * assigned, returned or printed, with alerts reported before anything is printed. Commands of the
 * plug-in go through Call, and those of the host through RunInHost. All interpreters of a run
 * share the listener and outcome in ScriptState::Run, which RunScript or CallMethod sets up first.
 * A ScriptMistake is reported with its line and ends the whole run.
 */
#include "devhost/script/script.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <list>
#include <optional>
#include <utility>

#include "devhost/database/links.h"
#include "devhost/encoding.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/script/argument.h"
#include "devhost/script/host_commands.h"
#include "devhost/script/name_map.h"
#include "devhost/script/reals.h"
#include "devhost/script/script_file.h"
#include "devhost/script/script_state.h"
#include "devhost/script/script_values.h"
#include "devhost/script/statement.h"
#include "devhost/services/alerts.h"
#include "devhost/services/methods.h"
#include "devhost/services/variables.h"

namespace devhost {
namespace {

// Each level keeps a whole Interpreter with its argument storage on the stack, so endless
// recursion has to be stopped early.
constexpr int kMostRunningMethods = 16;
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
/// The plug-in's alert for a language error goes on with the code, a return and the text.
constexpr std::string_view kErrorAlert = "Error: ";

/// Looking for changes reads every linked array whole, which is too dear after each of many printed cells.
bool OnlyPrints(const Statement& statement) {
    // A host command may change variables even when its value is only printed, so it never counts
    // as mere printing.
    if (statement.kind != Statement::Kind::kPrint || statement.host_command) return false;
    for (size_t index = 0; statement.command && index < statement.command->arguments.size(); ++index) {
        if (statement.command->Writes(index)) return false;
    }
    return true;
}

/// Gives a variable another value for a scope.
template <typename Thing>
class Replacement {
public:
    Replacement(Thing& variable, Thing value)
        : variable_(variable), outer_(std::exchange(variable, std::move(value))) {}
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;
    // Runs on every way out of the scope, exceptions included. The variable itself must outlive
    // this object.
    ~Replacement() { variable_ = std::move(outer_); }

private:
    Thing& variable_;
    Thing outer_;
};

/// A method of the host that a script defines.
struct ScriptMethod {
    std::wstring name;
    std::vector<std::wstring> parameters;
    int head_line;
    std::string body = {};
};

// Declared ahead because the Interpreter binds it into the methods it defines, while its body
// needs the complete Interpreter.
Value CallMethod(Host& host, const ScriptMethod& method, const std::vector<Value>& arguments);

/// Runs a script, or one call of a method.
class Interpreter {
public:
    // The run in ScriptState must be set already, as its listener and outcome are bound here as
    // references.
    Interpreter(Host& host, const ScriptMethod* method)
        : host_(host),
          plug_in_(host.GetPlugIn()),
          variables_(host.Get<Variables>()),
          alerts_(host.Get<Alerts>()),
          forms_(host.Get<Forms>()),
          links_(host.Get<Links>()),
          listener_(host.Get<ScriptState>().run->listener),
          outcome_(host.Get<ScriptState>().run->outcome),
          is_method_(method != nullptr),
          line_(method ? method->head_line : 0) {}

    /// Answers what a method returns.
    Value Run(const ScriptSource& source) {
        // The source hands over the text piece by piece, and an empty piece means the end. Only
        // the first piece can begin with a byte order mark.
        std::string_view lines = source();
        if (lines.starts_with(kByteOrderMark)) lines.remove_prefix(kByteOrderMark.size());
        try {
            // The outcome is shared, so a mistake inside a called method also stops the statements
            // of its caller.
            while (!lines.empty() && !result_ && outcome_ != ScriptOutcome::kNotUnderstood) {
                RunFirstOf(lines);
                if (lines.empty()) lines = source();
            }
            if (definition_) throw ScriptMistake("a method has no end");
        } catch (const ScriptMistake& mistake) {
            // Caught here, in the interpreter where it arose, so that it does not travel through
            // the plug-in's code when a method was called from there.
            listener_.Mistake(line_, mistake.what());
            outcome_ = ScriptOutcome::kNotUnderstood;
        }
        return std::move(result_).value_or(Value());
    }

private:
    using Kind = Statement::Kind;

    void RunFirstOf(std::string_view& lines) {
        // Counted before parsing, so that a mistake found by the parser carries the right line.
        ++line_;
        const std::string_view start = lines;
        const Statement& statement = parser_.TakeStatement(lines);
        // Within a definition statements are gathered and not run. The parser has moved the front
        // of the text on, and the difference in size gives the raw text of this statement.
        if (definition_) return AddToDefinition(statement, start.substr(0, start.size() - lines.size()));
        if (statement.kind == Kind::kEnd || (statement.kind == Kind::kReturn && !is_method_)) {
            throw ScriptMistake("no method has begun");
        }
        statement.kind == Kind::kMethod ? BeginDefinition(statement) : Execute(statement);
    }

    void BeginDefinition(const Statement& head) {
        definition_ = {Decode(head.name, Encoding::kUtf8), {}, line_};
        for (const Term& term : head.terms)
            definition_->parameters.push_back(Decode(term.name, Encoding::kUtf8));
    }

    void AddToDefinition(const Statement& statement, std::string_view line) {
        if (statement.kind == Kind::kMethod) throw ScriptMistake("the method before has no end");
        // Wrong arguments are reported where the method is defined, not at its first call. A
        // command without a name is unknown and has no signature to check.
        if (statement.command && !statement.command->name.empty()) CheckSignature(statement);
        if (statement.kind != Kind::kEnd) {
            definition_->body += line;
            return;
        }
        // Taking the definition out ends the gathering, so the next statement runs again. The
        // bound function holds its own copy of the method and thus outlives this interpreter, but
        // the host only by reference.
        const ScriptMethod method = *std::exchange(definition_, std::nullopt);
        host_.Get<Methods>().Define(method.name, std::bind_front(CallMethod, std::ref(host_), method));
    }

    void Execute(const Statement& statement) {
        if (statement.kind == Kind::kNothing) return;
        Evaluate(statement);
        // Assigned before links are notified, so that the new value is already in place when they
        // look for changes.
        if (statement.kind == Kind::kAssign) VariableNamed(statement.name) = std::move(value_);
        if (statement.kind == Kind::kReturn) result_ = std::move(value_);
        // A method runs within a service, where no change is reported.
        if (!is_method_ && !OnlyPrints(statement)) links_.Notify();
        if (forms_.HasReports() || alerts_.HasShown()) ReportAlerts();
        if (statement.kind == Kind::kPrint) PrintValue();
        // Releases texts, arrays and other large values at once, instead of holding them until the
        // next statement.
        if (value_.Kind() != HostKind::kUndefined && !IsNumber(value_.Kind())) value_ = {};
    }

    void Evaluate(const Statement& statement) {
        if (!statement.command) {
            // With no command of either sort, the statement has a single term, and that is its
            // value.
            value_ = statement.host_command ? RunInHost(*statement.host_command, statement.terms)
                                            : ValueOf(statement.terms.front());
            return;
        }
        const CommandInfo& command = *statement.command;
        if (command.name.empty()) {
            // An unknown number has no result. What follows it cannot be typed, and is not passed.
            value_ = {};
        } else {
            CheckSignature(statement);
        }
        Call(command, statement);
    }

    Value ValueOf(const Term& term) {
        return term.kind == Term::Kind::kVariable ? VariableNamed(term.name) : ValueOfLiteral(term);
    }

    Value RunInHost(const HostCommand& command, std::span<const Term> terms) {
        // The functions of host commands rely on this check when they index their arguments.
        if (terms.size() < command.fewest_arguments || terms.size() > command.most_arguments) {
            throw ScriptMistake("the wrong number of arguments for " + std::string(command.name));
        }
        std::vector<Value> arguments;
        // Commands get values and not the variables themselves, which is why FillArray asks for a
        // pointer to its array.
        for (const Term& term : terms) arguments.push_back(ValueOf(term));
        return command.run(host_, arguments);
    }

    void PrintValue() {
        // Numbers are printed from a small buffer on the stack and need no string.
        if (IsNumber(value_.Kind())) return listener_.Print(PrintedReal(value_.AsReal()).View());
        printed_.clear();
        AppendPrinted(value_, printed_);
        listener_.Print(printed_);
    }

    static void CheckSignature(const Statement& statement) {
        const CommandInfo& command = *statement.command;
        if (statement.terms.size() != command.arguments.size()) {
            throw ScriptMistake("command " + std::to_string(command.number) + ", " +
                                std::string(command.name) + ", takes " +
                                std::to_string(command.arguments.size()) + " arguments, not " +
                                std::to_string(statement.terms.size()));
        }
        // Only a statement that merely runs a command may name one without a result; printing,
        // assigning or returning it needs a value.
        if (statement.kind != Kind::kRun && command.ResultKind() == ArgumentKind::kNone) {
            throw ScriptMistake(std::string(command.name) + " has no result");
        }
    }

    void Call(const CommandInfo& command, const Statement& statement) {
        const size_t count = command.arguments.size();
        // All arguments are prepared before the call, so a mistake in the last one still prevents
        // it.
        for (size_t index = 0; index < count; ++index)
            addresses_[index] = Prepare(command, index, statement.terms[index]);

        ResultSlot result(command.ResultKind(), value_);
        plug_in_.Call(command.number, addresses_.data(), result.Address());
        // Written variables are updated here, and an assignment follows later in Execute. If one
        // variable is both written to and assigned, it ends with the command's result.
        for (size_t index = 0; index < count; ++index) arguments_[index].Finish();
        result.Finish();
    }

    // The try covers the whole function, so mistakes from here and from Argument both gain the
    // position, counted from 1: index 0 is reported as "argument 1".
    void* Prepare(const CommandInfo& command, size_t index, const Term& term) try {
        Value* variable = term.kind == Term::Kind::kVariable ? &VariableNamed(term.name) : nullptr;
        // Without a window this variable is never set, and an empty value would hide the cause. A
        // command that writes to it may still have it.
        if (variable && variable->Kind() == HostKind::kUndefined && term.name == "area" &&
            !command.Writes(index)) {
            throw ScriptMistake("there is no window, and so no $area");
        }
        return arguments_[index].Prepare(command.KindOf(index), command.Writes(index), term, variable);
    } catch (const ScriptMistake& mistake) {
        throw ScriptMistake("argument " + std::to_string(index + 1) + " of " + std::string(command.name) +
                            ": " + mistake.what());
    }

    Value& VariableNamed(std::string_view name) {
        // The cache holds addresses and saves decoding the name each time. It relies on variables
        // staying where they are as others are added; a Replacement changes only the value at the
        // address.
        if (const auto known = known_variables_.Find(name)) return **known;
        Value& variable = variables_.At(Decode(name, Encoding::kUtf8));
        known_variables_.Add(name, &variable);
        return variable;
    }

    void ReportAlerts() {
        for (const std::wstring& report : forms_.TakeReports())
            listener_.Alert(line_, Encode(report, Encoding::kUtf8));
        for (const std::wstring& shown : alerts_.TakeShown()) {
            const std::string text = Encode(shown, Encoding::kUtf8);
            // An alert such as "Error: 54", a return and "Wrong type" is reported as code 54 with
            // the text "Wrong type". Without the prefix or the return it is an ordinary alert.
            const size_t end_of_code = text.find('\r');
            if (!text.starts_with(kErrorAlert) || end_of_code == text.npos) {
                listener_.Alert(line_, text);
                continue;
            }
            int code = 0;
            // Reading stops at the first character that is no digit; if there is no number at all,
            // the code stays 0.
            std::from_chars(&text[kErrorAlert.size()], &text[end_of_code], code);
            listener_.LanguageError(line_, code, std::string_view(text).substr(end_of_code + 1));
            // The maximum keeps an outcome that ranks higher, so a language error does not cover
            // it up.
            outcome_ = std::max(outcome_, ScriptOutcome::kLanguageErrors);
        }
    }

    Host& host_;
    PlugIn& plug_in_;
    Variables& variables_;
    Alerts& alerts_;
    Forms& forms_;
    Links& links_;
    ScriptListener& listener_;
    ScriptOutcome& outcome_;
    const bool is_method_;
    int line_;

    // The parser and the argument storage belong to one interpreter. A method called in the middle
    // of a statement has its own, and leaves the caller's statement and arguments intact.
    StatementParser parser_;
    std::array<Argument, kMostCommandArguments> arguments_;
    std::array<void*, kMostCommandArguments> addresses_ = {};
    NameMap<Value*> known_variables_;
    /// The statement's value. A number stays for the next one to overwrite, as a value is large and dear to
    /// make.
    Value value_;
    std::string printed_;
    /// The method whose lines are being read.
    std::optional<ScriptMethod> definition_;
    // Set by a return statement, which also ends the loop in Run.
    std::optional<Value> result_;
};

Value RunBody(Host& host, const ScriptMethod& method, const std::vector<Value>& arguments) {
    ScriptState& state = host.Get<ScriptState>();
    // With 16 methods running, the next call is refused. The outcome then stops the callers too,
    // one after the other.
    if (state.running_methods == kMostRunningMethods) {
        state.run->listener.Mistake(method.head_line, "methods call one another too deeply");
        state.run->outcome = ScriptOutcome::kNotUnderstood;
        return {};
    }
    const Replacement depth(state.running_methods, state.running_methods + 1);
    // A list, because a Replacement can be neither copied nor moved and has to be built in place.
    // Parameters are ordinary variables of the host, so a method that calls itself gets its own
    // values back when the inner call ends. Missing arguments become undefined, and surplus ones
    // are ignored.
    std::list<Replacement<Value>> parameters;
    for (const std::wstring& name : method.parameters) {
        const size_t index = parameters.size();
        parameters.emplace_back(host.Get<Variables>().At(name),
                                index < arguments.size() ? arguments[index] : Value());
    }
    std::string_view body = method.body;
    // The first call hands over the whole body and the second an empty text, which ends the run.
    return Interpreter(host, &method).Run([&] { return std::exchange(body, {}); });
}

Value CallMethod(Host& host, const ScriptMethod& method, const std::vector<Value>& arguments) {
    ScriptState& state = host.Get<ScriptState>();
    // A method called while a script runs reports to that script. Otherwise, as when the host
    // calls it after the script has ended, it gets a run of its own with a console.
    if (state.run) return RunBody(host, method, arguments);

    if (!state.idle_listener) state.idle_listener = NewLiveConsole("script");
    ScriptState::Run run = {*state.idle_listener};
    // Declared after the run it points to, so the old pointer is back before that run is
    // destroyed.
    const Replacement current(state.run, &run);
    // Forgets the alerts that have been shown so far: a person has seen them.
    host.Get<Alerts>().TakeShown();
    return RunBody(host, method, arguments);
}

}  // namespace

ScriptOutcome RunScript(Host& host, const ScriptSource& source, ScriptListener& listener) {
    ScriptState::Run run = {listener};
    const Replacement current(host.Get<ScriptState>().run, &run);
    // The script starts with a user without prepared answers, and the former one returns at the
    // end.
    const Replacement nobody(host.Get<Alerts>().GetUser(), User());
    // What went wrong with earlier dialogs is not this script's to report.
    host.Get<Forms>().TakeReports();
    Interpreter(host, nullptr).Run(source);
    return run.outcome;
}

ScriptOutcome RunScript(Host& host, std::string_view script, ScriptListener& listener) {
    // Gives the script in one piece, then an empty one as the end.
    return RunScript(
        host, [&] { return std::exchange(script, {}); }, listener);
}

}  // namespace devhost
