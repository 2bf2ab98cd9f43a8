/*
 * Runs the sheet's commands for templates and reports against the test host. A template is saved
 * from a window of a given name and shows up when another window of that name opens. It is kept in
 * a file or in the host's storage, depending on the host's identity. Reports are imported through
 * a dialog whose answers are lined up beforehand, and the host's service then does the layout.
 * Folders, alerts and services belong to the shared host, so what a test changes there has to be
 * put back.
 */
#include "core/scope_exit.h"
#include "devhost/service_table.h"
#include "devhost/services/alerts.h"
#include "devhost/services/folders.h"
#include "devhost/services/storage.h"
#include "files/fs/file.h"
#include "host/engine/host_call.h"
#include "sheet/area_command.h"
#include "sheet/shared_state.h"
#include "support/dialog_test.h"
#include "support/exchanged_data.h"
#include "support/legacy_sample.h"
#include "support/printer_defaults.h"
#include "support/sample_database.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_sheet.h"

namespace {

using Names = std::vector<std::wstring>;

class Templates : public testing::Test {
protected:
    // The member initializers have run by now, so former_folder_ already holds the folder that was
    // set before.
    Templates() { folders_.SetDatabaseFolder(folder_.Path()); }
    // The host outlives the test, so its folder and stored blocks are reset. The answer to
    // questions must go too, because a test may have set one that captures this fixture.
    ~Templates() override {
        folders_.SetDatabaseFolder(former_folder_);
        stored_.clear();
        alerts_.GetUser().confirm = nullptr;
    }

    /// Answers how many alerts and questions that took.
    size_t Save(const std::wstring& area_name, std::wstring_view text) {
        // The window lives until the end of this call. A template kept under its name is loaded at
        // the start, and B1 is then overwritten with the new text before the command saves it.
        const SheetWindow window({.object_name = area_name});
        sheet_ = &window.Sheet();
        window.Sheet().SetCellValue(At(L"B1"), std::make_unique<VText>(text));
        // Discards earlier alerts, so that the result counts those of this command alone.
        alerts_.TakeShown();
        window.PlugIn().ExecuteAreaCommand(nullptr, area_command::kTemplates);
        window.Sheet().SetModified(false);
        return alerts_.TakeShown().size();
    }
    // Opens a new window of that name and reads what its template puts in B1, which is empty if
    // there is none. A sheet that starts from a template must not count as modified.
    static std::wstring StartOf(const std::wstring& area_name) {
        const SheetWindow window({.object_name = area_name});
        EXPECT_FALSE(window.Sheet().IsModified());
        return window.Sheet().GetCellText(At(L"B1")).ToWide();
    }

    // Points into the window of the last Save and dangles once that returns. It is meant for
    // answers to questions, which are given while the command runs.
    tsTessera* sheet_ = nullptr;  ///< That is being saved.
    const ScratchFolder folder_;
    devhost::Folders& folders_ = TestHost().Get<devhost::Folders>();
    // Must stand behind folders_, from which it is initialized.
    const std::wstring former_folder_ = folders_.DatabaseFolder();
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
    decltype(TestHost().Get<devhost::Storage>().NamedBlocks()) stored_ =
        TestHost().Get<devhost::Storage>().NamedBlocks();
};

using Reports = DialogTest;

}  // namespace

TEST_F(Templates, AreReplacedOnlyOnRequestWhereverTheyAreKept) {
    for (const devhost::HostIdentity& identity :
         {devhost::HostIdentity{}, {.version = 1666}, {.has_storage = true}}) {
        const RestartedPlugIn restarted(identity);
        // Gives each host a name of its own: 5120, 1666 and 5121. Otherwise the template of one
        // round would already exist in the next, and its first save would raise a question.
        const std::wstring name = L"Prices" + std::to_wstring(identity.version + identity.has_storage);
        alerts_.GetUser().confirm = nullptr;
        EXPECT_EQ(Save(name, L"first"), 0u);
        // Without an answer set, the question counts as declined, and the first text must survive.
        EXPECT_EQ(Save(name, L"declined"), 1u);
        EXPECT_EQ(StartOf(name), L"first");
        alerts_.GetUser().confirm = [](const std::wstring&) { return true; };
        EXPECT_EQ(Save(name, L"second"), 1u);
        EXPECT_EQ(StartOf(name), L"second");
        // Nobody has agreed to replace it by another document.
        alerts_.GetUser().confirm = [this](const std::wstring&) { return StartNewDocument(*sheet_), true; };
        // The answer is yes, but it has put a new document in the sheet. A second alert follows,
        // and the template stays as it was.
        EXPECT_EQ(Save(name, L"third"), 2u);
        EXPECT_EQ(StartOf(name), L"second");
        EXPECT_EQ(StartOf(L"Other"), L"");
        EXPECT_EQ(stored_.contains(name + L"_"), identity.has_storage);
    }
    // The third host has storage, so its template, Prices5121, leaves no file in the folder.
    EXPECT_EQ(folder_.Names(), (Names{L"Prices1666_.TES", L"Prices5120_.TES"}));
}

TEST_F(Templates, NoNameLeadsOutOfTheirFolder) {
    // Both the database and the area have names that would lead to a parent folder if they were
    // used in a path as they are.
    const RestartedPlugIn restarted({.has_storage = true, .database_name = L".."});
    // The host could store templates itself, but this test is about the names of files.
    tsSharedState::Get().Options().save_templates_in_host = false;
    EXPECT_EQ(Save(L"..\\a", L"text"), 0u);
    EXPECT_EQ(StartOf(L"..\\a"), L"text");
    // Dots and the backslash are written as their codes, so "..\a" becomes %2E%2E%5Ca, a single
    // plain name. The name of the database becomes a folder in the same way.
    EXPECT_TRUE(VFile(folders_.RunFolder() + L"TesseraTemplates\\%2E%2E\\%2E%2E%5Ca_.TES").Exists());
}

TEST_F(Templates, OlderOnesAreReadAndDamagedOnesPassedOverInSilence) {
    const PrinterDefaults printer_defaults;
    // The same sample serves twice: whole as "Old", and cut to its first half as "Bad".
    std::vector<uint8_t> older = LegacySample(15, ByteOrder::kBigEndian);
    folder_.Write(L"Old_.OTS", older);
    older.resize(older.size() / 2);
    folder_.Write(L"Bad_.OTS", older);
    alerts_.TakeShown();
    EXPECT_EQ(StartOf(L"Old"), L"84.0");
    // A template that cannot be read gives an empty sheet, as if there were none, and opening the
    // area raises no alert.
    EXPECT_EQ(StartOf(L"Bad"), L"");
    EXPECT_FALSE(alerts_.HasShown());
}

TEST_F(Reports, TheUsersReportGoesToTheCurrentCell) {
    const SampleDatabase database;
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"kept"));
    sheet.SetCurrentCell(At(L"B3"), ScrollIntoView::kNo, RedrawMode::kNone);
    // Must come before the command, which does not return until the dialog is closed.
    Expect(L"TSChooseTable").Choose(L"ListTables", 2).Click(L"bOK");
    area->ExecuteAreaCommand(nullptr, area_command::kImportReport);
    // The report starts at B3, so the heading of its second column falls on C3. A1 lies outside
    // and is kept.
    EXPECT_EQ(sheet.GetCellText(At(L"C3")), L"Name");
    EXPECT_EQ(sheet.GetCellText(At(L"A1")), L"kept");

    // The dialog opens with the table chosen last time, and Escape then leaves without a report.
    Expect(L"TSChooseTable").Then(ShowsValue(L"ListTables", 2)).Escape();
    area->ExecuteAreaCommand(nullptr, area_command::kImportReport);

    // The report was not meant for the document that the host's program opens while the user lays it out.
    devhost::ServiceTable& services = TestHost().Services();
    // Add returns the handler that it replaces. Setting none for a moment is the way to get hold
    // of the present one, which is put back at the end of the test.
    const auto design = services.Add(Service::kDesignReport, nullptr);
    const ScopeExit restore([&] { services.Add(Service::kDesignReport, design); });
    // Lets the real handler finish the report first and then replaces the document, as a host's
    // program might do while the user is busy.
    services.Add(Service::kDesignReport, [&](ServiceRecord& record) {
        design(record);
        StartNewDocument(sheet);
    });
    Expect(L"TSChooseTable").Click(L"bOK");
    area->ExecuteAreaCommand(nullptr, area_command::kImportReport);
    // The finished report must be dropped, so the new document stays empty.
    EXPECT_FALSE(sheet.GetContentExtent().has_value());
}

TEST_F(Reports, AFileRunsOverTheChosenTableIfTheHostTakesIt) {
    const SampleDatabase database;
    const OffScreenArea area;
    const std::string layout = "layout";
    area.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"kept"));
    Expect(L"TSChooseTable").Escape();
    // Escape is the user's choice and no error, but nothing is imported.
    EXPECT_EQ(Import(area.Sheet(), document_kind::kReport, layout), kErrorNone);
    Expect(L"TSChooseTable").Choose(L"ListTables", 2).Click(L"bOK");
    // Without a handler for kLoadReport the host cannot take the file. The import then fails and
    // leaves the sheet alone.
    EXPECT_EQ(Import(area.Sheet(), document_kind::kReport, layout), kErrorBadDocumentKind);
    EXPECT_EQ(area.Sheet().GetCellText(At(L"A1")), L"kept");

    const ServiceSpy load(Service::kLoadReport, [&](ServiceRecord& record) {
        // The layout arrives as bytes in handle with their count in param1, so the view is built
        // from both and needs no terminating zero.
        EXPECT_EQ(
            std::string_view(static_cast<const char*>(static_cast<void*>(record.handle)), record.param1),
            layout);
        // The handle has done its part as input and is cleared. The same record then goes to the
        // design service, whose report becomes the result of the load.
        record.handle = nullptr;
        CallHost(Service::kDesignReport, record);
    });
    Expect(L"TSChooseTable").Choose(L"ListTables", 2).Click(L"bOK");
    EXPECT_EQ(Import(area.Sheet(), document_kind::kReport, layout), kErrorNone);
    // The report starts at A1 here, so the second heading is in B1.
    EXPECT_EQ(area.Sheet().GetCellText(At(L"B1")), L"Name");
}
