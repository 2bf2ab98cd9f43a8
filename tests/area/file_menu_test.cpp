/*
 * Tests the File menu of an area: new, open, save, export, page setup and print, with their
 * dialogs, files and alerts. A DialogUser made before a call answers the dialogs that open during
 * it, and its steps can change or close the sheet while a dialog is up. Results are then read from
 * the sheet, from the file in a scratch folder and from the alerts that the test host has
 * collected. Those alerts are shared by all tests and taken away by reading them, so a check has
 * to read them right after the step that it judges.
 */
#include "area/file_menu.h"

#include "devhost/services/alerts.h"
#include "documents/document_file.h"
#include "documents/native/native_document.h"
#include "graphics/print/print_session.h"
#include "host/plugin_strings.h"
#include "sheet/area_command.h"
#include "sheet/content/sheet_document.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/language_errors.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/view/display_options.h"
#include "support/dialog_user.h"
#include "support/printer_defaults.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/streams/handle_stream.h"

namespace {

using Texts = std::vector<std::wstring>;

// The order of the members matters: the path is made from the folder, and the area goes before the
// folder does, which releases an open document file in time.
class FileMenu : public testing::Test {
protected:
    FileMenu() {
        sheet_.Settings().ask_to_save = false;
        // Drops the alerts that earlier tests have left in the shared host, or they would count
        // for this one.
        TakeAlerts();
    }

    static Texts TakeAlerts() { return TestHost().Get<devhost::Alerts>().TakeShown(); }
    void Type(std::wstring_view text) { sheet_.SetCellValue({1, 1}, std::make_unique<VText>(text)); }
    VText Shown() { return sheet_.GetCellText({1, 1}); }
    void Open() {
        // Has to exist before DoOpen runs, since that returns only after the dialog has closed.
        const DialogUser user = {Enter(path_.c_str())};
        DoOpen(sheet_);
    }
    // Writes the document and then hands the file over to the sheet, so that later saves go there
    // without a dialog. The title stays as it was; tests that depend on it set it themselves.
    void SaveAsOwnFile() {
        auto file = std::make_unique<VFile>(path_);
        WriteDocumentFile(sheet_, *file, document_kind::kDocument);
        AdoptDocumentFile(sheet_, std::move(file));
    }

    const ScratchFolder folder_;
    const std::wstring path_ = folder_.Path(L"Plan.TES");
    OffScreenArea area_;
    tsTessera& sheet_ = area_.Sheet();
};

}  // namespace

TEST_F(FileMenu, SavingAsksForAFileOnceAndLeavesNoOldTail) {
    const std::wstring untitled = area_->GetTitle()->ToWide();
    // Much longer than the text saved next, so that a file that was overwritten but not shortened
    // would still hold some of these letters.
    Type(std::wstring(2000, L'x'));
    {
        const DialogUser user = {Enter(path_.c_str())};
        ASSERT_TRUE(DoSave(sheet_));
    }
    EXPECT_EQ(area_->GetTitle()->ToWide(), L"Plan");
    Type(L"short");
    // Nobody is there to answer a dialog now: the sheet has to remember its file from the first
    // save.
    ASSERT_TRUE(DoSave(sheet_));
    EXPECT_FALSE(sheet_.IsModified());

    // Also lets go of the file before its bytes are read.
    ASSERT_TRUE(DoNew(sheet_));
    EXPECT_EQ(area_->GetTitle()->ToWide(), untitled);
    EXPECT_EQ(Shown(), L"");
    // Looks for two letters x as 16-bit characters. The length is given because the text contains
    // zeros and would otherwise end at the first one.
    EXPECT_EQ(folder_.Read(L"Plan.TES").find(std::string("x\0x\0", 4)), std::string::npos);

    Open();
    EXPECT_EQ(Shown(), L"short");
    EXPECT_FALSE(sheet_.IsModified());
    EXPECT_EQ(TakeAlerts(), Texts());
}

TEST_F(FileMenu, ItsCommandsSaveOpenSetUpThePageAndPrint) {
    PrinterDefaults defaults;
    const auto run = [&](CommandID command, const DialogUser::Step& answer) {
        const DialogUser user = {answer};
        area_->ExecuteAreaCommand(nullptr, command);
    };
    Type(L"kept");
    run(area_command::kSaveAs, Enter(path_.c_str()));
    area_->ExecuteAreaCommand(nullptr, area_command::kNewDocument);
    EXPECT_EQ(Shown(), L"");
    run(area_command::kOpenDocument, Enter(path_.c_str()));
    EXPECT_EQ(Shown(), L"kept");

    // Cancelling must not mark the sheet as modified, whereas OK does so even if no margin has
    // changed.
    run(area_command::kPageSetup, Press(IDCANCEL));
    EXPECT_FALSE(sheet_.IsModified());
    constexpr int16_t kTwoCentimetres = 75;
    int16_t& margin = sheet_.Printing().Settings().margins.left;
    margin = kTwoCentimetres;
    // The dialog shows millimetres, and 75 is not a whole number of them. A margin that nobody
    // edited must come back as exactly 75 and not as the rounded value converted again.
    run(area_command::kPageSetup, Press(IDOK));
    EXPECT_EQ(margin, kTwoCentimetres);
    EXPECT_TRUE(sheet_.IsModified());
    area_->ExecuteAreaCommand(nullptr, area_command::kSave);
    EXPECT_FALSE(sheet_.IsModified());

    const std::wstring job = folder_.Path(L"job.ps");
    // Sends the print to a file, where the page count can be checked without a printer.
    sheet_.Printing().GetPrintSession()->SetOutput(PrintOutput::kFile, VText(job));
    run(area_command::kPrint, Press(IDOK));
    EXPECT_NE(folder_.Read(L"job.ps").find("%%Pages: 1"), std::string::npos);
    EXPECT_EQ(TakeAlerts(), Texts());
}

// Whoever may not set up pages did so with the first one that they printed.
TEST_F(FileMenu, TheFirstPrintSetsUpNoPageWhereThatIsForbidden) {
    const PrinterDefaults defaults;
    const OffScreenArea area;
    area.Sheet().SetCellValue({1, 1}, std::make_unique<VText>(L"plan"));
    area.Sheet().SetAreaCommandAllowed(area_command::kPageSetup, false);
    // The print dialog normally has the margin fields too. Looking for one of them tells whether
    // the page setup has found its way in, and Cancel ends the test without printing.
    const DialogUser user = {[](HWND dialog) {
        EXPECT_FALSE(::GetDlgItem(dialog, edt4)) << "a margin";
        Press(IDCANCEL)(dialog);
    }};
    area->ExecuteAreaCommand(nullptr, area_command::kPrint);
}

// The print is scaled, the margins on the paper are not.
TEST_F(FileMenu, ThePageSetupShowsAndTakesTheMarginsOfThePaperAtAnyScale) {
    PrinterDefaults defaults;
    tsPrintMargins& margins = sheet_.Printing().Settings().margins;
    margins = {.left = 75, .top = 75, .right = 75, .bottom = 75};  // 2 cm
    // If the scale were applied to the margins, the dialog would not show 20 for 75. The 30 that
    // is typed has to arrive as 113, and the top margin, which is not touched, has to stay 75.
    sheet_.Printing().GetPrintSession()->SetScale(50);
    const DialogUser user = {[](HWND dialog) {
        EXPECT_EQ(::GetDlgItemInt(dialog, edt4, nullptr, FALSE), 20u);
        ::SetDlgItemInt(dialog, edt4, 30, FALSE);
        Press(IDOK)(dialog);
    }};
    area_->ExecuteAreaCommand(nullptr, area_command::kPageSetup);
    EXPECT_EQ(margins.left, 113);
    EXPECT_EQ(margins.top, 75);
}

// Otherwise a person would get the view that a program keeps from them, and could not change it back.
TEST_F(FileMenu, ANewSheetKeepsWhatAPersonMayNotChangeInTheView) {
    Type(L"plan");
    // Saved while both parts of the view are still shown. This is why opening the file later
    // brings both back, although the sheet has hidden them by then.
    SaveAsOwnFile();
    constexpr std::pair<tsDisplayOption, CommandID> kView[] = {
        {tsDisplayOption::kColumnHeadersShown, area_command::kShowColumnHeaders},
        {tsDisplayOption::kHorizontalScrollBars, area_command::kShowHorizontalScrollBars}};
    for (const auto& [option, command] : kView) {
        SetDisplayOption(sheet_, option, 0);
        sheet_.SetAreaCommandAllowed(command, false);
    }
    const auto shown = [&] {
        return std::ranges::count_if(kView, [&](auto& each) { return GetDisplayOption(sheet_, each.first); });
    };
    ASSERT_TRUE(DoNew(sheet_));
    EXPECT_EQ(shown(), 0);
    // Carrying the view over to the new sheet is no change that a person would have to save.
    EXPECT_FALSE(sheet_.IsModified());
    Open();
    EXPECT_EQ(shown(), 2) << "a document has a view of its own";
}

// No native document holds it yet, so whoever closes the sheet is asked.
TEST_F(FileMenu, ATextThatHasBeenOpenedCountsAsModified) {
    // The position of text in the list of file types when opening. The list for exporting differs,
    // where text is entry 3.
    constexpr int kTextEntry = 4;
    const std::wstring text = folder_.Write(L"list.txt", "a\tb");
    const DialogUser user = {Pick(kTextEntry), Enter(text.c_str())};
    DoOpen(sheet_);
    EXPECT_EQ(Shown(), L"a");
    EXPECT_TRUE(sheet_.IsModified());
}

// Otherwise the next Save would put the new document over the one in the file, and its totals would stand
// still.
TEST_F(FileMenu, WhateverReplacesADocumentLetsGoOfItsFileAndCalculates) {
    const std::wstring untitled = area_->GetTitle()->ToWide();
    // Holds a document in memory, so that the case of a BLOB involves no file at all. It is closed
    // after writing and opened again for reading when its turn comes.
    VOwnedHandle other;
    VHandleStream blob(other);
    blob.OpenWriting();
    WriteDocument(sheet_, blob);
    blob.CloseWriting();
    const std::wstring text = folder_.Write(L"list.txt", "a\tb");
    const auto open = [&](const std::wstring& path, tsOpenAs open_as) {
        OpenDocumentFile(sheet_, std::make_unique<VFile>(path), document_kind::kUnknown, open_as);
    };
    // Four ways to replace a document, none of which may leave the sheet tied to its earlier file.
    // A template is a copy to start from, so even the sheet's own file is let go.
    const std::pair<const char*, std::function<void()>> replacements[] = {
        {"File > New", [&] { DoNew(sheet_); }},
        {"a BLOB", [&] { blob.OpenReading(), ReadStoredDocument(sheet_, blob); }},
        {"an imported file", [&] { open(text, tsOpenAs::kDocument); }},
        {"a template, even of the same file", [&] { open(path_, tsOpenAs::kTemplate); }},
    };
    for (const auto& [name, replace] : replacements) {
        // Each round starts with a file, a title and calculation turned off, the opposite of what
        // is expected afterwards. A replacement that forgot one of them would be noticed.
        SaveAsOwnFile();
        area_->SetTitle(VText(L"Plan"));
        sheet_.SetAutoRecalc(false);
        replace();
        EXPECT_FALSE(sheet_.Document().file) << name;
        EXPECT_EQ(area_->GetTitle()->ToWide(), untitled) << name;
        EXPECT_TRUE(sheet_.IsAutoRecalc()) << name;
    }
}

// A method that keeps the sheet at each change would keep half a document. If it opens another document, the
// rest would go into that one, and Save would write it over the other file.
TEST_F(FileMenu, AMethodHearsOfADocumentOnceThatIsWhole) {
    Type(L"prices");
    SaveAsOwnFile();
    const auto open = [&](const std::wstring& path) {
        OpenDocumentFile(sheet_, std::make_unique<VFile>(path), document_kind::kUnknown, tsOpenAs::kDocument);
    };
    // Both files put "letter" into row 3, the last text to be read. A method that is called too
    // early finds this cell still empty.
    const std::wstring letter = folder_.Write(L"letter.txt", "a\rb\rletter");
    const std::wstring sylk = folder_.Write(L"letter.slk", "ID\nC;X1;Y3;K\"letter\"\nE\n");
    const std::pair<std::function<void()>, std::wstring_view> ways[] = {
        {[&] { DoNew(sheet_); }, L""},
        {[&] { open(letter); }, L"letter"},
        {[&] { open(sylk); }, L"letter"},
        {[&] { open(path_); }, L""},
    };
    tsCallbackTable& events = sheet_.HostHooks().events;
    for (const auto& [replace, last_text] : ways) {
        SCOPED_TRACE(&replace - &ways[0].first);
        std::vector<std::wstring> seen;
        bool opens = false;
        const RecordingMethod method(L"Hear", [&] {
            // Notes the text in row 3 together with the current row. For the letter this gives
            // "letter1".
            seen.push_back(sheet_.GetCellText({1, 3}).ToWide() +
                           std::to_wstring(sheet_.GetCurrentCell().row));
            // Opens the other document once only. Opening it raises the same events, and without
            // the reset the method would call itself again and again.
            if (std::exchange(opens, false)) open(path_);
            return devhost::Value();
        });
        for (const tsHostEvent event : {tsHostEvent::kSelectionChanged, tsHostEvent::kCurrentCellChanged})
            events.Set(static_cast<int32_t>(event), method.Name());
        replace();
        // Exactly two entries, one for each event, and both made when the last text was in place.
        EXPECT_EQ(seen, Texts(2, std::wstring(last_text) + L'1'));

        opens = true;
        replace();
        // By now the method has put the document at path_ in the place of the one being opened, so
        // this save writes to that file. Reading it again shows whether anything of the other
        // document got into it.
        EXPECT_TRUE(DoSave(sheet_));
        open(path_);
        EXPECT_EQ(Shown(), L"prices");
        // The method and its list end with this round, so the events must not name it any longer.
        for (const tsHostEvent event : {tsHostEvent::kSelectionChanged, tsHostEvent::kCurrentCellChanged})
            events.Set(static_cast<int32_t>(event), L"");
    }
}

// The person replaces the file of the document that they saw as the dialog opened.
TEST_F(FileMenu, ADocumentThatTakesItsPlaceMeanwhileIsNotSavedUnderItsName) {
    Type(L"plan");
    SaveAsOwnFile();
    const std::string before = folder_.Read(L"Plan.TES");
    // The first step replaces the document while the dialog is open and then names the existing
    // file. The second step agrees to the question whether to replace that file.
    const DialogUser user = {[&](HWND dialog) {
                                 DoNew(sheet_);
                                 Enter(path_.c_str())(dialog);
                             },
                             Press(IDYES)};
    EXPECT_FALSE(SaveWithDialog(sheet_, tsSaveAs::kDocument));
    EXPECT_EQ(TakeAlerts(), Texts{MessageText(tsMessage::kCannotOpenFile)});
    // Agreeing to replace the file is not enough: the consent was for the earlier document, so not
    // a byte may change.
    EXPECT_EQ(folder_.Read(L"Plan.TES"), before);
}

TEST_F(FileMenu, ADocumentThatTakesItsPlaceMeanwhileKeepsItsOwnMargins) {
    const PrinterDefaults defaults;
    SaveAsOwnFile();
    const DialogUser user = {[&](HWND dialog) {
        // Puts another document into the sheet behind the open dialog. The 30 that follows was
        // meant for the earlier one, so the new document keeps its standard margin.
        OpenDocumentFile(sheet_, std::make_unique<VFile>(path_), document_kind::kUnknown,
                         tsOpenAs::kTemplate);
        ::SetDlgItemInt(dialog, edt4, 30, FALSE);
        Press(IDOK)(dialog);
    }};
    area_->ExecuteAreaCommand(nullptr, area_command::kPageSetup);
    EXPECT_EQ(sheet_.Printing().Settings().margins.left, tsPrintMargins::kStandard);
}

// What they type is in no other place by then.
TEST_F(FileMenu, AFormThatClosesWhileAPersonNamesItsFileIsSavedThere) {
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    sheet.Settings().ask_to_save = false;
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    const DialogUser user = {[&](HWND dialog) {
        // The area is closed while its own dialog is still open, and the dialog is answered only
        // after that.
        EXPECT_TRUE(window.Area().Close());
        Enter(path_.c_str())(dialog);
    }};
    {
        // Has to last for the whole call, because the sheet is still written after its area has
        // closed. The file is then read back in the other area of the fixture.
        const tsPlugIn::Use command(window.PlugIn());
        EXPECT_TRUE(SaveWithDialog(sheet, tsSaveAs::kDocument));
    }
    EXPECT_EQ(TakeAlerts(), Texts());
    Open();
    EXPECT_EQ(Shown(), L"typed");
}

TEST_F(FileMenu, AFormThatClosesWhileAPersonChoosesThePagesIsPrinted) {
    const PrinterDefaults defaults;
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    sheet.Settings().ask_to_save = false;
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    // Set before the area closes, as the print session is used after that.
    sheet.Printing().GetPrintSession()->SetOutput(PrintOutput::kFile, VText(folder_.Path(L"job.ps")));
    const DialogUser user = {[&](HWND dialog) {
        EXPECT_TRUE(window.Area().Close());
        Press(IDOK)(dialog);
    }};
    // Here too the plug-in is kept in use until the command returns, since the pages are printed
    // from a sheet whose area is already closed.
    const tsPlugIn::Use command(window.PlugIn());
    window.PlugIn().ExecuteAreaCommand(nullptr, area_command::kPrint);
    EXPECT_NE(folder_.Read(L"job.ps").find("%%Pages: 1"), std::string::npos);
}

TEST_F(FileMenu, ASaveThatFailsIsReportedAndTheSheetStaysModified) {
    SaveAsOwnFile();
    // As long as the sheet held the file open, the save would not have to open it again and could
    // not fail on that.
    sheet_.Document().file->Close();
    const std::string before = folder_.Read(L"Plan.TES");
    // Shares the file for reading only, so opening it for writing fails until this handle is
    // closed. The same save then succeeds, which shows that the failure left the sheet usable.
    const HANDLE other_user =
        ::CreateFileW(path_.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, nullptr);
    Type(L"new");
    EXPECT_FALSE(DoSave(sheet_));
    ::CloseHandle(other_user);

    EXPECT_EQ(TakeAlerts(), Texts{MessageText(tsMessage::kCannotOpenFile)});
    EXPECT_TRUE(sheet_.IsModified());
    EXPECT_EQ(folder_.Read(L"Plan.TES"), before);
    EXPECT_TRUE(DoSave(sheet_));
}

// Where the file could not be kept open, nothing else keeps two windows apart.
TEST_F(FileMenu, WhatSomebodyElseHasSavedMeanwhileIsReplacedOnlyOnRequest) {
    // The question whether to replace a file goes through this function, and it is listed among
    // the alerts as well.
    auto& confirm = TestHost().Get<devhost::Alerts>().GetUser().confirm;
    for (const bool replaces : {false, true}) {
        Type(L"plan");
        SaveAsOwnFile();
        // Lets somebody else write to the file, which the sheet would notice only by comparing it
        // with what it saved last.
        sheet_.Document().file->Close();
        folder_.Write(L"Plan.TES", "a colleague's");
        Type(L"new");
        confirm = [&](const std::wstring&) { return replaces; };
        EXPECT_EQ(DoSave(sheet_), replaces);
        EXPECT_EQ(folder_.Read(L"Plan.TES") == "a colleague's", !replaces);
        EXPECT_EQ(TakeAlerts(), Texts{MessageText(tsMessage::kReplaceNewerSheet)});
        // After a replacement the file is the sheet's own again and no question comes. After a
        // refusal the other version is still there, so the question comes once more.
        EXPECT_EQ(DoSave(sheet_), replaces);
        EXPECT_EQ(TakeAlerts().size(), replaces ? 0u : 1u);
    }
    // The function belongs to the shared host and refers to a variable of the loop.
    confirm = nullptr;
}

// A save that had failed meanwhile left the file as missing, and the colleague's was replaced without a word.
TEST_F(FileMenu, AFileIsLookedUpAnewAfterItsShareWasAway) {
    Type(L"plan");
    SaveAsOwnFile();
    VFile& file = *sheet_.Document().file;
    file.Close();
    // Deleted through a second object, so that the one held by the sheet does not learn of it by
    // itself.
    EXPECT_EQ(VFile(path_).Delete(), kNoError);
    // Makes the object look again and remember that the file is missing. A missing file does not
    // count as newer.
    file.ResetState();
    EXPECT_FALSE(file.Exists());
    EXPECT_FALSE(HasNewerFile(sheet_));
    folder_.Write(L"Plan.TES", "a colleague's");
    // No reset comes before this one: the check itself must look at the disk instead of relying on
    // what was remembered.
    EXPECT_TRUE(HasNewerFile(sheet_));
}

// The system's dialog has room for folder and name together, and fails if they do not fit.
TEST_F(FileMenu, ADocumentWithALongTitleIsSavedUnderAsMuchOfItAsFits) {
    // 250 letters leave almost no room for a folder within the 260 characters of a classic Windows
    // path.
    area_->SetTitle(VText(std::wstring(250, L'x')));
    const DialogUser user = {Press(IDOK)};
    ASSERT_TRUE(DoSave(sheet_));
    // The file lies where the dialog suggested, outside the scratch folder, so the test takes it
    // from the sheet and deletes it itself.
    const std::unique_ptr<VFile> file = std::move(sheet_.Document().file);
    EXPECT_TRUE(area_->GetTitle()->ToWide().starts_with(L"xxxx"));
    file->Close();
    EXPECT_EQ(file->Delete(), kNoError);
}

TEST_F(FileMenu, AFileThatCannotBeReadLeavesTheSheetWithItsOwnFile) {
    Type(L"kept");
    SaveAsOwnFile();
    area_->SetTitle(VText(L"Plan"));
    const std::string whole = folder_.Read(L"Plan.TES");
    const std::wstring other = folder_.Path(L"Other.TES");
    // The first content fails at once. The second is the first half of a genuine document and may
    // fail only after part of it has been read, so the sheet must keep or get back all that it
    // had.
    for (const std::string& content :
         {std::string("no document at all"), whole.substr(0, whole.size() / 2)}) {
        SCOPED_TRACE(content);
        folder_.Write(L"Other.TES", content);
        const DialogUser user = {Enter(other.c_str())};
        DoOpen(sheet_);
        EXPECT_EQ(TakeAlerts(), Texts{MessageText(tsMessage::kCannotReadDocument)});
        EXPECT_EQ(Shown(), L"kept");
        EXPECT_EQ(area_->GetTitle()->ToWide(), L"Plan");
    }
    Type(L"saved");
    // Goes to Plan.TES, the file that the sheet had before the failed attempts, and needs no
    // dialog.
    EXPECT_TRUE(DoSave(sheet_));
    EXPECT_NE(folder_.Read(L"Plan.TES"), whole);
}

// "цена" becomes "????", and nobody would look at a file that was reported as written.
TEST_F(FileMenu, AnExportThatLosesLettersSaysSo) {
    const std::wstring path = folder_.Path(L"Report.2026-12");
    // Writes A1 alone in the given format and answers the kind of error, or kErrorNone. The
    // extension is added by the file object, which gets the format along with the path.
    const auto outcome = [&](std::wstring_view text, OSType kind) {
        Type(text);
        VFile file(path, kind);
        try {
            WriteDocumentFile(sheet_, file, kind);
            return kErrorNone;
        } catch (const tsLanguageError& error) {
            return error.Kind();
        }
    };
    for (const OSType kind : {document_kind::kText, document_kind::kSylk}) {
        SCOPED_TRACE(kind);
        // The question mark is part of the text and the euro sign can be written, so neither may
        // be taken for a lost letter.
        EXPECT_EQ(outcome(L"How much? 5 €", kind), kErrorNone);
        EXPECT_EQ(outcome(L"цена", kind), kErrorLettersLost);
    }
    EXPECT_EQ(outcome(L"цена", document_kind::kHtml), kErrorNone);
    // The name keeps what looks like an extension, or it would be that of another month's report.
    EXPECT_EQ(folder_.Names(), (Texts{L"Report.2026-12.HTM", L"Report.2026-12.SLK", L"Report.2026-12.TXT"}));
    // The file was written in spite of the error. The error reports what was lost, and does not
    // prevent the export.
    EXPECT_EQ(folder_.Read(L"Report.2026-12.TXT"), "????\t\r\n");

    const std::wstring chosen = folder_.Path(L"list.txt");
    constexpr int kTextEntry = 3;
    const DialogUser user = {Pick(kTextEntry), Enter(chosen.c_str())};
    // The sheet still holds the text in Cyrillic letters. The dialog counts the export as done,
    // and the loss is reported in an alert instead of by the result.
    EXPECT_TRUE(SaveWithDialog(sheet_, tsSaveAs::kExport));
    EXPECT_EQ(TakeAlerts(), Texts{LanguageErrorText(kErrorLettersLost)});
}
