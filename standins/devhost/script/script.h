// Scripts: language commands, one statement a line. docs/scripts.md describes them.
#pragma once

#include <functional>
#include <string_view>

namespace devhost {

class Host;

/// Hears what a script has to say. Texts are UTF-8, and lines count from 1.
class ScriptListener {
public:
    virtual ~ScriptListener() = default;

    virtual void Print(std::string_view line) = 0;
    /// A command has ended with a language error. The script goes on.
    virtual void LanguageError(int line, int code, std::string_view text) = 0;
    /// Any other alert, or a question, which has been cancelled.
    virtual void Alert(int line, std::string_view text) = 0;
    /// The line cannot be understood, and the script stops.
    virtual void Mistake(int line, std::string_view text) = 0;
};

/// The values are the dev host's exit statuses.
enum class ScriptOutcome { kSuccess = 0, kLanguageErrors = 1, kNotUnderstood = 2 };

/// Answers the next lines of a script, which stay valid until the next call; nothing at its end. A line is
/// never divided between two answers.
using ScriptSource = std::function<std::string_view()>;

/// Runs a UTF-8 script against the host's started plug-in. Nobody is asked anything meanwhile.
ScriptOutcome RunScript(Host& host, const ScriptSource& source, ScriptListener& listener);
ScriptOutcome RunScript(Host& host, std::string_view script, ScriptListener& listener);

}  // namespace devhost
