#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "devhost/command_line.h"
#include "devhost/database/database.h"
#include "devhost/drags/side_windows.h"
#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/person/person.h"
#include "devhost/person/scripted_person.h"
#include "devhost/script/script_file.h"
#include "devhost/services/folders.h"
#include "devhost/services/variables.h"
#include "devhost/table_forms/forms_menu.h"
#include "devhost/window/area_window.h"

namespace devhost {
namespace {

constexpr int kFailureStatus = 2;
constexpr wchar_t kTitle[] = L"Tessera";
constexpr int16_t kPage = 1;

/// Throws std::runtime_error when it cannot.
void OpenDocument(Host& host, const std::filesystem::path& path) {
    struct : ScriptListener {
        void Print(std::string_view) override {}
        void LanguageError(int, int, std::string_view text) override { problem = text; }
        void Alert(int, std::string_view text) override { problem = text; }
        void Mistake(int, std::string_view text) override { problem = text; }
        std::string problem;
    } listener;
    host.Get<Variables>().Set(L"document", Value::Text(std::filesystem::absolute(path).wstring()));
    host.Get<Variables>().Set(L"documentName", Value::Text(path.stem().wstring()));
    const ScriptOutcome outcome =
        RunScript(host, "OpenDocument $area $document 0\nSetAreaTitle $area $documentName", listener);
    const std::string report = Encode(path.wstring(), Encoding::kUtf8) + ": " + listener.problem;
    if (outcome != ScriptOutcome::kSuccess) throw std::runtime_error(report);
    if (!listener.problem.empty()) std::fprintf(stderr, "devhost: %s\n", report.c_str());
}

ScriptOutcome RunWithArea(Host& host, const CommandLine& line) {
    AreaWindow window(host, kTitle, {.form_page = kPage});
    SideWindows side_windows(host, window);
    ScriptedPerson person(host, window);
    window.Area().ShowPage(kPage, 0);
    window.Area().Focus();
    host.Get<Variables>().Set(L"area", Value::Long(static_cast<int32_t>(window.Reference())));

    if (line.document) OpenDocument(host, *line.document);
    ScriptOutcome outcome = ScriptOutcome::kSuccess;
    if (line.script || !line.document) {
        outcome = RunScriptFile(host, line.script.value_or(ProgramFolder() + L"Example.script"));
    }
    if (outcome == ScriptOutcome::kNotUnderstood || !line.HasArea()) return outcome;

    person.CloseForm();
    if (line.screenshot) {
        window.SaveScreenshot(*line.screenshot);
    } else {
        host.Get<Pasteboards>().UseWindowsClipboard();
        side_windows.Show();
        AskPerson(host);
        AddFormsMenu(host, window);
        window.Run();
    }
    return outcome;
}

ScriptOutcome Run(const CommandLine& line) {
    Host host(PlugInLibrary::Load(ProgramFolder() + L"Tessera.dll"));
    AddSampleTables(host.Get<Database>());
    // A person finds the bars and the preferences as they were left. Scripts and screenshots start afresh.
    if (line.HasArea() && !line.screenshot)
        host.Get<Folders>().SetPreferencesFolder(ProgramFolder() + L"Preferences\\");
    if (!host.GetPlugIn().Start()) throw std::runtime_error("the plug-in refused to start");
    return RunWithArea(host, line);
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
