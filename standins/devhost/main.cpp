#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "devhost/command_line.h"
#include "devhost/database/database.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/script/script_file.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "devhost/window/area_window.h"

namespace devhost {
namespace {

constexpr int kFailureStatus = 2;
constexpr wchar_t kTitle[] = L"Tessera";

ScriptOutcome OpenDocument(Host& host, const std::wstring& path) {
    host.Get<Variables>().Set(L"document", Value::Text(std::filesystem::absolute(path).wstring()));
    return RunScriptOnConsole(host, "OpenDocument $area $document 0", Encode(path, Encoding::kUtf8));
}

void AskThroughMessageBoxes(User& user, HWND owner) {
    user.alert = [owner](const std::wstring& message) {
        ::MessageBoxW(owner, message.c_str(), kTitle, MB_OK | MB_ICONWARNING);
    };
    user.confirm = [owner](const std::wstring& question) {
        return ::MessageBoxW(owner, question.c_str(), kTitle, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    };
}

ScriptOutcome RunWithArea(Host& host, const CommandLine& line) {
    AreaWindow window(host, kTitle);
    host.Get<Variables>().Set(L"area", Value::Long(static_cast<int32_t>(window.Reference())));

    ScriptOutcome outcome = line.document ? OpenDocument(host, *line.document) : ScriptOutcome::kSuccess;
    if (outcome != ScriptOutcome::kSuccess) return outcome;
    if (line.script || !line.document) {
        outcome = RunScriptFile(host, line.script.value_or(ProgramFolder() + L"Example.script"));
    }
    if (outcome == ScriptOutcome::kNotUnderstood) return outcome;

    if (line.screenshot) {
        window.SaveScreenshot(*line.screenshot);
    } else {
        host.Get<Pasteboards>().UseWindowsClipboard();
        AskThroughMessageBoxes(host.Get<Alerts>().GetUser(), window.Handle());
        host.Get<Forms>().SetUserPresent(true);
        window.Run();
    }
    return outcome;
}

ScriptOutcome Run(const CommandLine& line) {
    Host host(PlugInLibrary::Load(ProgramFolder() + L"Tessera.dll"));
    AddSampleTables(host.Get<Database>());
    if (!host.GetPlugIn().Start()) throw std::runtime_error("the plug-in refused to start");
    return line.HasArea() ? RunWithArea(host, line) : RunScriptFile(host, *line.script);
}

}  // namespace
}  // namespace devhost

int main() {
    ::SetConsoleOutputCP(CP_UTF8);
    const auto line = devhost::CommandLine::Parse(devhost::ProgramArguments());
    if (!line) {
        std::fputs(devhost::CommandLine::kUsage, stderr);
        return devhost::kFailureStatus;
    }
    try {
        return static_cast<int>(devhost::Run(*line));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "devhost: %s\n", error.what());
        return devhost::kFailureStatus;
    }
}
