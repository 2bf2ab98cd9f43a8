/*
 * Runs scripts against a freshly loaded plug-in and turns what they print, and the errors they
 * raise, into values that tests compare. `Run` and `ErrorOf` both go through `Transcribe` and
 * differ in what they take from the transcript. State stays in the host between scripts, so later
 * ones see the variables and cells of earlier ones.
 */
#include "system/command_fixture.h"

#include "devhost/script/script.h"
#include "support/script_names.h"

namespace {

struct Transcript : devhost::ScriptListener {
    void Print(std::string_view line) override { lines.emplace_back(line); }
    void LanguageError(int, int code, std::string_view) override { errors.push_back(code); }
    // Language errors are only collected, since tests may expect them; an alert or a mistake in
    // the script fails the test at once.
    void Alert(int line, std::string_view text) override { ADD_FAILURE() << "line " << line << ": " << text; }
    void Mistake(int line, std::string_view text) override { Alert(line, text); }

    std::vector<std::string> lines;
    std::vector<int> errors;
};

Transcript Transcribe(devhost::Host& host, std::string_view script) {
    SCOPED_TRACE(script);
    Transcript transcript;
    devhost::RunScript(host, script, transcript);
    return transcript;
}

}  // namespace

// `leaks_` is declared before `host_`, so handles and texts are counted before the DLL is loaded
// and compared after the host is gone.
CommandTest::CommandTest() : host_(devhost::PlugInLibrary::Load(devhost::ProgramFolder() + L"Tessera.dll")) {
    EXPECT_TRUE(host_.GetPlugIn().Start());
    NameNumbers(host_.Get<devhost::Variables>());
    Run("s = NewOffscreenArea");
}

std::string CommandTest::Run(std::string_view script) {
    const Transcript transcript = Transcribe(host_, script);
    EXPECT_EQ(transcript.errors, std::vector<int>()) << script;
    std::string output;
    // Lines "x" and "" become "x||" and then "x|", so an empty last line still shows. A single
    // empty line looks like no output.
    for (const std::string& line : transcript.lines) output += line + '|';
    if (!output.empty()) output.pop_back();
    return output;
}

int CommandTest::ErrorOf(std::string_view script) {
    const Transcript transcript = Transcribe(host_, script);
    return transcript.errors.empty() ? 0 : transcript.errors.front();
}

void CommandTest::ExpectOutputs(std::initializer_list<Printed> cases) {
    for (const auto& [script, output] : cases) EXPECT_EQ(Run(script), output) << script;
}

void CommandTest::ExpectErrors(std::initializer_list<Refused> cases) {
    for (const auto& [script, error] : cases) EXPECT_EQ(ErrorOf(script), error) << script;
}
