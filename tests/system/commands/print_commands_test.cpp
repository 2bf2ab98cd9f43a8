// Tests that run on the printer of scripts/wine: letter paper, a border of a quarter inch.
#include "devhost/database/database.h"
#include "devhost/forms/forms.h"
#include "devhost/services/printing.h"
#include "support/dialog_user.h"
#include "support/printer_defaults.h"
#include "support/scratch_folder.h"
#include "system/command_fixture.h"

#include <sstream>

namespace {

// Drives the print commands through scripts and judges the jobs by their error codes and by the
// PostScript files that they leave. A test fills the sheet $s, chooses a destination, prints, and
// then counts pages in the file or reads a setting back. Where dialogs come up, a DialogUser lists
// the answers in the order in which the dialogs open, and it has to be in scope while the script
// runs. Options stay with the sheet from one script to the next, so later steps of a test build on
// earlier ones. After each test TearDown expects the host to have no job owner, also where
// printing has failed.
class PrintCommands : public CommandTest {
protected:
    void TearDown() override { EXPECT_EQ(host_.Get<devhost::Printing>().JobOwner(), 0); }

    // The path goes in by a script variable, so its backslashes and spaces are not parsed as
    // script text. The destination stays with the sheet: later PrintSheet calls write to the same
    // file until the option is set again.
    void PrintTo(std::wstring_view name) {
        Variable(L"path") = devhost::Value::Text(folder_.Path(name));
        Run("SetPrintOption $s $Destination 5 $path");
    }

    // Each page of a PostScript file ends with the word showpage, so counting the word counts the
    // pages. The search resumes one character after the last match, which also means that a match
    // at position 0 would not count; a script starts with its own header, so none is there.
    size_t PagesIn(std::wstring_view name) const {
        const std::string script = folder_.Read(name);
        size_t count = 0;
        for (size_t at = 0; (at = script.find("showpage", at + 1)) != std::string::npos;) ++count;
        return count;
    }

    /// Prints to a file, and runs scripts while the dialog is open, and then the one for the file.
    size_t CountPagesPrinted(std::string_view meanwhile, std::string_view later = {}) {
        const std::wstring path = folder_.Path(L"sheet.PRN");
        // The first answer is for the print dialog and the second for the one that asks for the
        // file name. Each script runs before its dialog is accepted, so its change reaches the
        // sheet while the command is still waiting.
        const DialogUser user = {[&](HWND dialog) {
                                     Run(meanwhile);
                                     AcceptWith(chx1)(dialog);
                                 },
                                 [&](HWND dialog) {
                                     Run(later);
                                     Enter(path.c_str())(dialog);
                                 }};
        Run("RunAreaCommand $s $Print");
        return PagesIn(L"sheet.PRN");
    }

    /// Where the lines end, in rows of dots, as they were drawn.
    std::vector<std::string> LinesIn(std::wstring_view name) const {
        std::istringstream script(folder_.Read(name));
        std::vector<std::string> rows;
        // PostScript puts operands before the operator, and last is updated after the body, so at
        // lineto it holds the second coordinate: "100 250 lineto" gives "250". The rows stay text,
        // and equal rows have to be spelled alike.
        for (std::string last, word; script >> word; last = word) {
            if (word == "lineto") rows.push_back(last);
        }
        return rows;
    }

    PrinterDefaults defaults_;
    ScratchFolder folder_;
};

TEST_F(PrintCommands, TextsAndOptionsAreKeptAndChecked) {
    Variable(L"long") = devhost::Value::Text(std::wstring(100, L'x'));
    // A text that is too long is no error: of the 100 characters the first 80 are kept.
    EXPECT_EQ(Run("SetPageText $s 6 $long \n print GetPageText $s 6"), std::string(80, 'x'));
    // Only the first pair needs its type; it settles the element type for the bare braces after
    // it.
    for (const auto& [option, value] : {std::pair{0, 40},
                                        {3, -2},
                                        {5, 2},
                                        {6, 7},
                                        {7, 100000},
                                        {9, 1},
                                        {12, 0},
                                        {19, 1},
                                        {20, 50},
                                        {21, 3},
                                        {22, 4},
                                        {23, 2},
                                        {24, 4},
                                        {28, 2},
                                        {29, 9}}) {
        // The common part of both command names, so option 3 gives "SetPrintOption $s 3 -2" and
        // then "GetPrintOption $s 3 $t".
        const std::string head = "PrintOption $s " + std::to_string(option) + ' ';
        EXPECT_EQ(Run("Set" + head + std::to_string(value) + " \"\" \n print Get" + head + "$t"),
                  std::to_string(value))
            << option;
    }
    // The rows share one sheet and run in order. The first shows that the command writes the value
    // it has settled on back into the variable: 150.0 goes in and 100 comes out. The 18 beside it
    // is the printer's border in points, a quarter of 72. In the last row the 1 can come only from
    // the blob, since Landscape was set to 0 after the blob was made.
    ExpectOutputs({
        {"v = 150.0 \n SetPrintOption $s $Scale $v \"\" \n print $v \n print GetPrintOption $s $PrinterLeft "
         "$t",
         "100|18"},
        {"SetPrintOption $s 6 -1 \"\" \n print GetPrintOption $s 6 $t", "-1"},
        {"SetPrintOption $s $JobName 0 \"\" \n print GetPrintOption $s $JobName $t \n print $t", "0|Tessera"},
        {"SetPrintOption $s $Duplex 1 \"\" \n print GetPrintOption $s $Binding $t", "9"},
        {"SetPrintOption $s $Binding 8 \"\" \n print GetPrintOption $s $Binding $t", "8"},
        {"SetPrintOption $s $Duplex 0 \"\" \n SetPrintOption $s $Binding 1 \"\" \n"
         "print GetPrintOption $s $Duplex $t",
         "0"},
        {"b = PrintSettingsToBlob $s \n SetPrintOption $s $Landscape 0 \"\" \n BlobToPrintSettings $s $b \n"
         "print GetPrintOption $s $Landscape $t",
         "1"},
    });
    // Several values lie just past an accepted one: header item 6 and option 29 work above, 7 and
    // 30 do not. The margin 65552 is 65536 + 16, so it would pass as 16 if it were cut to 16 bits
    // before the check.
    ExpectErrors({
        {"SetPageText $s 7 \"\"", kErrorBadHeaderItem},
        {"x = GetPrintOption $s 30 $t", kErrorBadSelector},
        {"SetPrintOption $s -1 0 \"\"", kErrorBadSelector},
        {"SetPrintOption $s $PrinterLeft 0 \"\"", kErrorReadOnlyOption},
        {"SetPrintOption $s $LeftMargin 65552 \"\"", kErrorBadPrintOption},
        {"SetPrintOption $s $Copies 0 \"\"", kErrorBadPrintOption},
        {"SetPrintOption $s $PaperSource 16 \"\"", kErrorBadPrintOption},
        {"b = DocumentToBlob $s \n BlobToPrintSettings $s $b", kErrorNotPrintSettings},
    });
}

TEST_F(PrintCommands, DamagedSettingsChangeNothing) {
    Run("SetPrintOption $s $Landscape 1 \"\" \n SetPrintOption $s $Scale 70 \"\" \n b = PrintSettingsToBlob "
        "$s");
    std::vector<uint8_t> bytes = Variable(L"b").AsBytes();
    // The first half is kept, so the blob still begins like a good one and the damage shows only
    // in what is absent. A reader that applied options as it went would have touched the sheet by
    // then.
    bytes.resize(bytes.size() / 2);
    Variable(L"b") = devhost::Value::Blob(bytes);
    EXPECT_EQ(ErrorOf("BlobToPrintSettings $s $b"), kErrorNotPrintSettings);
    EXPECT_EQ(Run("print GetPrintOption $s $Landscape $t \n print GetPrintOption $s $Scale $t"), "1|70");
}

TEST_F(PrintCommands, TheChosenPagesReachTheFile) {
    EXPECT_EQ(ErrorOf("PrintSheet $s"), kErrorNothingToPrint);
    // Ten rows of 500 come out two to a page, which makes five pages. Other tests here count on
    // the same numbers.
    Run("SetCellReal $s 1 10 1 \n SetRowsHeight $s 1 10 500");
    PrintTo(L"all.ps");
    Run("PrintSheet $s");
    EXPECT_EQ(PagesIn(L"all.ps"), 5u);
    PrintTo(L"some.ps");
    // Both ends are included, so pages 2 to 3 are two pages.
    Run("SetPrintOption $s $FirstPage 2 \"\" \n SetPrintOption $s $LastPage 3 \"\" \n PrintSheet $s");
    EXPECT_EQ(PagesIn(L"some.ps"), 2u);

    PrintTo(L"no folder\\job.ps");
    EXPECT_EQ(ErrorOf("PrintSheet $s"), kErrorFileAccess);
    // The destination is still the one that cannot be opened, yet the error is about the option,
    // so the margin is found out before the file is tried.
    EXPECT_EQ(ErrorOf("SetPrintOption $s $LeftMargin 900 \"\" \n PrintSheet $s"), kErrorBadPrintOption);
}

TEST_F(PrintCommands, AJobWithoutPagesOrWithoutItsDataFails) {
    // The sheet has five pages, so a first page of 6 leaves none to print.
    Run("SetCellReal $s 1 10 1 \n SetRowsHeight $s 1 10 500 \n SetPrintOption $s $FirstPage 6 \"\"");
    PrintTo(L"none.ps");
    EXPECT_EQ(ErrorOf("PrintSheet $s"), kErrorNothingToPrint);

    host_.Get<devhost::Database>()
        .AddTable(L"Items", {{L"Price", HostKind::kReal}})
        .AddRecord({devhost::Value::Real(2.5)});
    Run("SetPrintOption $s $FirstPage 1 \"\" \n SetCellField $s 2 1 1 1");
    PrintTo(L"part.ps");
    // The cell is bound to the host's record, and the refused service keeps its value from being
    // fetched. Each script refuses it anew; a second argument of 0 lifts that again, and the same
    // destination then receives all five pages.
    EXPECT_EQ(ErrorOf("RefuseService -17 99 \n PrintSheet $s"), kErrorCommandFailed);
    EXPECT_EQ(ErrorOf("RefuseService -17 99 \n picture = RangeToPicture $s 1 1 2 2 0"), kErrorCommandFailed);
    EXPECT_EQ(PagesIn(L"part.ps"), 0u);
    Run("RefuseService -17 0 \n PrintSheet $s");
    EXPECT_EQ(PagesIn(L"part.ps"), 5u);
}

TEST_F(PrintCommands, APersonIsAskedWhetherToPrintWithoutWhatIsMissing) {
    host_.Get<devhost::Database>()
        .AddTable(L"Items", {{L"Price", HostKind::kReal}})
        .AddRecord({devhost::Value::Real(2.5)});
    Run("SetCellField $s 1 1 1 1 \n SetPrintOption $s $Destination 4 \"\"");
    const std::wstring path = folder_.Path(L"sheet.PRN");
    // The refusal has to come first. Both passes use one file name, so pages printed by the other
    // pass would still be there to be counted when 0 are expected.
    for (const bool prints : {false, true}) {
        // Answers the host's question with the value of this pass. A new spy for each pass starts
        // its count afresh, so exactly one question is expected per print.
        const WideServiceSpy questions(Service::kConfirm,
                                       [=](WideServiceRecord& record) { record.main.param2 = prints; });
        const DialogUser user = {AcceptWith(chx1), Enter(path.c_str())};
        Run("RefuseService -17 99 \n RunAreaCommand $s $Print \n RefuseService -17 0");
        EXPECT_EQ(questions.Calls().size(), 1u);
        EXPECT_EQ(PagesIn(L"sheet.PRN"), prints ? 1u : 0u);
    }
}

// A catalogue goes from record to record, and its bound cells follow by themselves.
TEST_F(PrintCommands, AFloatingPictureIsPrintedAsItsVariableHasItNow) {
    // The picture is added by the name of its variable, and the variable gets a wider range
    // afterwards. No RefreshArea comes in between, so the print itself has to look at photo again.
    Run("photo = RangeToPicture $s 1 1 1 1 0 \n AddPicture $s $none \"photo\" 0 0 \n"
        "photo = RangeToPicture $s 1 1 2 1 0");
    PrintTo(L"photo.ps");
    EXPECT_EQ(Run("PrintSheet $s \n print GetPictureProperty $s 1 4"), "222");
    EXPECT_EQ(
        Run("SetPictureProperty $s 1 6 90 \n PrintSheet $s \n RefreshArea $s \n "
            "print GetPictureProperty $s 1 6 \n photo = RangeToPicture $s 1 1 1 1 0 \n PrintSheet $s \n "
            "print GetPictureProperty $s 1 6"),
        "90|114")
        << "it keeps the size that somebody has given it, but another picture does not";
    // Recalculating puts 90 back to 114 at first. Once property 10 is 1, the 90 that is set after
    // it survives the same command.
    EXPECT_EQ(Run("SetPictureProperty $s 1 6 90 \n RunAreaCommand $s $Recalculate \n "
                  "print GetPictureProperty $s 1 6 \n SetPictureProperty $s 1 10 1 \n "
                  "SetPictureProperty $s 1 6 90 \n RunAreaCommand $s $Recalculate \n "
                  "print GetPictureProperty $s 1 6"),
              "114|90")
        << "unless its size is to be kept, it is its own again";
}

// The host's paper is neither turned nor scaled for the sheet.
TEST_F(PrintCommands, InTheHostsOwnJobPagesFitTheHostsPaper) {
    Run("SetCellReal $s 30 200 1");
    PrintTo(L"own.ps");
    Run("PrintSheet $s");
    const size_t pages = PagesIn(L"own.ps");
    // With a single page the comparisons below would prove little, because half the scale or
    // turned paper might give one page as well.
    EXPECT_GT(pages, 4u);
    for (const std::string option : {"$Scale 50", "$Landscape 1", "14 3000"}) {
        SCOPED_TRACE(option);
        Variable(L"path") = devhost::Value::Text(folder_.Path(L"host.ps"));
        // Inside the host's document the sheet's own destination does not count: the pages go to
        // the file that StartDocument has opened.
        Run("StartDocument $path \n SetPrintOption $s " + option + " \"\" \n PrintSheet $s \n EndDocument");
        EXPECT_EQ(PagesIn(L"host.ps"), pages);
        // Undoes the first two options so that each is tried alone. Option 14 comes last and needs
        // no undoing.
        Run("SetPrintOption $s $Scale 100 \"\" \n SetPrintOption $s $Landscape 0 \"\"");
    }
}

// All pages that came after it were lost.
TEST_F(PrintCommands, TheHostsDocumentOutlastsAValueThatIsNotGiven) {
    host_.Get<devhost::Database>()
        .AddTable(L"Items", {{L"Price", HostKind::kReal}})
        .AddRecord({devhost::Value::Real(2.5)});
    Run("SetCellField $s 1 1 1 1 \n SetPrintOption $s $Scale 100 \"\"");
    Variable(L"path") = devhost::Value::Text(folder_.Path(L"host.ps"));
    // The script fails between StartDocument and EndDocument, so the host's document is still open
    // for the next one. A sheet with one cell takes one page; the two in the file are that of the
    // failed print and that of the good one.
    EXPECT_EQ(ErrorOf("StartDocument $path \n RefuseService -17 9 \n PrintSheet $s"), kErrorCommandFailed);
    Run("RefuseService -17 0 \n PrintSheet $s \n EndDocument");
    EXPECT_EQ(PagesIn(L"host.ps"), 2u);
}

// A printer's fonts are not as high as the window's, by which the cells are placed.
TEST_F(PrintCommands, TheLineOfAHeaderIsNotBehindTheFirstGridLine) {
    Run("SetCellReal $s 1 1 1 \n SetPageText $s 1 \"Title\"");
    PrintTo(L"page.ps");
    Run("PrintSheet $s");
    const std::vector<std::string> lines = LinesIn(L"page.ps");
    // Guards front() and makes sure that there are grid lines to compare with. The header's line
    // is taken to be drawn first, so its row must occur once: "300 350 400" passes, "300 300 350"
    // does not.
    ASSERT_GT(lines.size(), 1u);
    EXPECT_EQ(std::ranges::count(lines, lines.front()), 1);
}

TEST_F(PrintCommands, TheUserPrintsSingleJobsToFiles) {
    Run("SetCellFormula $s 1 1 \"=1\" \n SetPrintOption $s $Destination 4 \"\"");
    const std::wstring sheet = folder_.Path(L"sheet.PRN");
    const std::wstring listing = folder_.Path(L"listing.PRN");
    const DialogUser user = {AcceptWith(chx1), Enter(sheet.c_str()),  // the sheet
                             Press(IDOK), AcceptWith(chx1), Enter(listing.c_str())};
    Run("RunAreaCommand $s $Print \n RunAreaCommand $s $PrintCellListing");
    EXPECT_EQ(PagesIn(L"sheet.PRN"), 1u);
    EXPECT_EQ(PagesIn(L"listing.PRN"), 1u);
    // Printing to a file was ticked in the dialog for one job, and the sheet's own destination is
    // not replaced by it.
    EXPECT_EQ(Run("print GetPrintOption $s $Destination $t"), "4");
}

// The second job would replace the first one's file without a word.
TEST_F(PrintCommands, EachJobAsksForItsOwnFile) {
    for (const std::string command : {"$Print", "$PrintCellListing"}) {
        SCOPED_TRACE(command);
        // A new sheet for each command, because the dialog answered by the first IDOK comes once
        // per sheet. The second job therefore starts with the print dialog.
        Run("s = NewOffscreenArea \n SetCellFormula $s 1 1 \"=1\"");
        const std::wstring first = folder_.Path(L"first.PRN");
        const std::wstring second = folder_.Path(L"second.PRN");
        const DialogUser user = {Press(IDOK), AcceptWith(chx1), Enter(first.c_str()), AcceptWith(chx1),
                                 Enter(second.c_str())};
        Run("RunAreaCommand $s " + command + " \n RunAreaCommand $s " + command);
        // Deleting succeeds only if the file exists, so this proves that both jobs wrote one, and
        // it clears the names for the next pass.
        for (const std::wstring& path : {first, second}) EXPECT_TRUE(::DeleteFileW(path.c_str()));
    }

    // Destination 5 with an empty path asks for the file name alone, without the print dialog,
    // hence one answer per job.
    Run("SetCellReal $s 1 1 1 \n SetPrintOption $s $Destination 5 \"\"");
    const std::wstring first = folder_.Path(L"first.PRN");
    const std::wstring second = folder_.Path(L"second.PRN");
    const DialogUser user = {Enter(first.c_str()), Enter(second.c_str())};
    Run("PrintSheet $s \n PrintSheet $s");
    EXPECT_EQ(PagesIn(L"first.PRN") + PagesIn(L"second.PRN"), 2u)
        << "a program leaves the choice to the user";
}

TEST_F(PrintCommands, ARowThatIsTallerThanThePageHasOneOfItsOwnAndNoRowChanges) {
    PrintTo(L"tall.ps");
    // Attribute 33 wraps the text of A3, which repeats B1. The long name put into B1 later would
    // make row 3 grow, and it comes in the same script as the print, so printing meets it fresh.
    // Rows 1, 2 and 3 take a page each.
    Run("SetCellReal $s 1 1 1 \n SetCellReal $s 1 2 12.5 \n SetRowsHeight $s 2 2 2000 \n"
        "SetCellAttribute $s 1 3 33 1 \n SetCellFormula $s 1 3 \"=B1\"");
    const std::string heights = "print GetRowHeight $s 2 \n print GetRowHeight $s 3";
    const std::string before = Run(heights);
    Run("SetCellText $s 2 1 \"a name that takes several lines in a column\" \n PrintSheet $s");
    EXPECT_EQ(PagesIn(L"tall.ps"), 3u);
    EXPECT_EQ(Run(heights), before);
}

// The last articles and their total would be missing on the paper.
TEST_F(PrintCommands, RowsThatComeWhileTheDialogIsOpenArePrinted) {
    Run("SetRowsHeight $s 1 10 500 \n SetCellReal $s 1 1 1 \n SetPrintOption $s $Destination 4 \"\"");
    // The sheet starts with one filled row. Row 8 comes during the print dialog and would make
    // four pages; row 10 comes during the file dialog and makes five, so the extent has to be
    // taken after both.
    EXPECT_EQ(CountPagesPrinted("SetCellReal $s 1 8 1", "SetCellReal $s 1 10 1"), 5u);
}

TEST_F(PrintCommands, RowsThatComeWhileAProgramsFileIsChosenArePrinted) {
    Run("SetRowsHeight $s 1 10 500 \n SetCellReal $s 1 1 1 \n SetPrintOption $s $Destination 5 \"\"");
    const std::wstring path = folder_.Path(L"sheet.PRN");
    const DialogUser user = {[&](HWND dialog) {
        Run("SetCellReal $s 1 10 1");
        Enter(path.c_str())(dialog);
    }};
    Run("PrintSheet $s");
    EXPECT_EQ(PagesIn(L"sheet.PRN"), 5u);
}

TEST_F(PrintCommands, APrintAreaHasTheRowsThatComeMeanwhile) {
    Run("SetRowsHeight $s 1 10 500 \n SetCellReal $s 1 1 1 \n SetCellReal $s 1 4 1 \n SelectRange $s 1 1 1 4 "
        "0 \n RunAreaCommand $s $SetPrintArea \n SetPrintOption $s $Destination 4 \"\"");
    // The area covers four rows, or two pages. Two more rows inserted within it make six, and
    // three pages.
    EXPECT_EQ(CountPagesPrinted("InsertRows $s 2 2 \n SetRowsHeight $s 2 3 500"), 3u);
}

TEST_F(PrintCommands, ALongFormulaIsListedOnAsManyLinesAsItTakes) {
    std::wstring formula = L"=1";
    for (int term = 0; term < 30; ++term) formula += L" + 12345";
    Variable(L"formula") = devhost::Value::Text(formula);
    const std::wstring path = folder_.Path(L"listing.PRN");
    const DialogUser user = {Press(IDOK), AcceptWith(chx1), Enter(path.c_str())};
    // Each formula has 2 + 30 * 8 = 242 characters. At one line each, 40 of them would fit on one
    // page, as a hundred short ones take two in the last test.
    for (int row = 1; row <= 40; ++row) Run("SetCellFormula $s 1 " + std::to_string(row) + " $formula");
    Run("RunAreaCommand $s $PrintCellListing");
    EXPECT_EQ(PagesIn(L"listing.PRN"), 2u);
}

TEST_F(PrintCommands, AListingHasNoNinthPage) {
    Run("SetCellFormula $s 1 1 \"=1\"");
    const auto choose_ninth_page = [](HWND dialog) {
        ::SendDlgItemMessageW(dialog, rad3, BM_CLICK, 0, 0);
        // From and to are both 9, while a single formula fills one page. The job is refused
        // although a file has been named.
        for (const int field : {edt1, edt2}) ::SetDlgItemInt(dialog, field, 9, FALSE);
        AcceptWith(chx1)(dialog);
    };
    const std::wstring path = folder_.Path(L"listing.PRN");
    const DialogUser user = {Press(IDOK), choose_ninth_page, Enter(path.c_str())};
    EXPECT_EQ(ErrorOf("PrintCellListing $s"), kErrorNothingToPrint);
    EXPECT_EQ(PagesIn(L"listing.PRN"), 0u);
}

TEST_F(PrintCommands, ThePreviewOffersTheShownPageAndAChoiceIsForOneJob) {
    Run("SetCellReal $s 1 10 1 \n SetRowsHeight $s 1 10 500");
    const std::wstring path = folder_.Path(L"page.PRN");
    // The preview opens on page 1, so one step forward makes page 2 the one that the print dialog
    // has to offer.
    host_.Get<devhost::Forms>().Expect(L"TSPrintPreview").Click(L"bNext").Click(L"bPrint").Escape();
    const auto accept_shown_page = [](HWND dialog) {
        EXPECT_EQ(::IsDlgButtonChecked(dialog, rad3), BST_CHECKED);
        for (const int field : {edt1, edt2}) EXPECT_EQ(::GetDlgItemInt(dialog, field, nullptr, FALSE), 2u);
        ::SetDlgItemInt(dialog, edt3, 4, FALSE);
        AcceptWith(chx1)(dialog);
    };
    const DialogUser user = {accept_shown_page, Enter(path.c_str())};
    Run("RunAreaCommand $s $PrintPreview");
    // Four copies were asked for, but the file has the page once.
    EXPECT_EQ(PagesIn(L"page.PRN"), 1u);
    PrintTo(L"all.ps");
    Run("PrintSheet $s");
    EXPECT_EQ(PagesIn(L"all.ps"), 5u) << "the person chose a page for one job";
    EXPECT_EQ(Run("print GetPrintOption $s $Copies $t"), "1");
}

TEST_F(PrintCommands, WithoutAPrinterSettingsAreKeptButNothingPrints) {
    host_.Get<devhost::Printing>().SetPrinterName(L"No such printer");
    EXPECT_EQ(ErrorOf("SetCellReal $s 1 1 1 \n PrintSheet $s"), kErrorCommandFailed);
    Run("b = PrintSettingsToBlob $s \n BlobToPrintSettings $s $b");
}

TEST_F(PrintCommands, AMethodThatClearsTheSheetEndsTheJob) {
    Run("empty = DocumentToBlob $s \n SetCellReal $s 1 10 1 \n SetRowsHeight $s 2 10 500");
    PrintTo(L"job.ps");
    bool printing = false;
    // The flag is captured by reference: the calls made while the sheet is being filled do
    // nothing, and the same method clears the sheet once printing is set. The blob was taken while
    // the sheet was still empty.
    DefineMethod(L"Meddle", [&](auto&&...) {
        if (printing) Run("BlobToDocument $s $empty");
        return devhost::Value::Real(1);
    });
    Run("SetCellFormula $s 1 1 \"=Meddle(A10)\" \n SetCellReal $s 1 10 2 \n SetRowsHeight $s 2 10 500");
    printing = true;
    EXPECT_EQ(ErrorOf("PrintSheet $s"), kErrorCommandFailed);
}

TEST_F(PrintCommands, TheListingAsksForThePaperOnceAndListsOnlyFormulas) {
    for (int row = 1; row <= 100; ++row) {
        Run("SetCellReal $s 1 " + std::to_string(row) + " 1");
        Run("SetCellFormula $s 2 " + std::to_string(row) + " \"=A1\"");
    }
    const std::wstring path = folder_.Path(L"host.ps");
    const oldpack::OwnedDC device = oldpack::VPrinter::OpenDefault().value().CreateContext();
    const DOCINFOW document = {sizeof document, L"Host", path.c_str(), nullptr, 0};
    ASSERT_GT(::StartDocW(device.get(), &document), 0);
    host_.Get<devhost::Printing>().SetPrinterDC(device.get());

    // Three answers serve two listings: OK and Cancel for the first, a lone OK for the second,
    // which skips the question already answered. The pages come from the second, and two are
    // enough because the hundred plain numbers in column 1 are left out.
    const DialogUser user = {Press(IDOK), Press(IDCANCEL), Press(IDOK)};
    Run("PrintCellListing $s \n PrintCellListing $s");
    ::EndDoc(device.get());
    EXPECT_EQ(PagesIn(L"host.ps"), 2u);
}

}  // namespace
