/*
 * Runs scripts against a sheet $s and an offscreen area $t and compares what they print or the
 * error they raise. The fixture fills $s and points the script variable path into a scratch
 * folder. The tests then send documents through blobs, files and exports and read them back, often
 * in the other area. Script variables and cells last from one Run to the next within a test, so
 * the order of the calls matters, and printed lines come back joined by bars.
 */
#include "devhost/database/database.h"
#include "devhost/forms/forms.h"
#include "model/language_error.h"
#include "support/legacy_sample.h"
#include "support/scratch_folder.h"
#include "system/command_fixture.h"

namespace {

class DocumentCommands : public CommandTest {
protected:
    DocumentCommands() {
        Variable(L"path") = devhost::Value::Text(folder_.Path(L"Plan.TES"));
        // Cells are given as column, then row. So A1 gets 21 and A2 the formula, whose result 42
        // is what later tests look for.
        Run("SetCellReal $s 1 1 21\nSetCellFormula $s 1 2 \"=A1*2\"\nt = NewOffscreenArea");
    }

    // It is constructed before the body of the constructor runs, which already takes a path from
    // it.
    const ScratchFolder folder_;
};

}  // namespace

TEST_F(DocumentCommands, ValuesAndBindingsTravelThroughABlob) {
    // The tables have to be there before the script binds a cell to one of their fields.
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    Run(R"(SetCellDate $s 2 1 2026-12-31
           SetCellTime $s 2 2 3600
           SetCellBoolean $s 2 3 1
           SetCellText $s 2 4 "text"
           note = "bound"
           SetCellVariable $s 2 5 "note"
           SetCellField $s 2 6 1 2
           SetDocumentInfo $s "Title" "Subject" "Author" "Company" "Note"
           blob = DocumentToBlob $s
           BlobToDocument $t $blob)");
    for (const char* probe : {"GetCellFormula $ 1 2", "GetCellReal $ 1 2", "GetCellDate $ 2 1",
                              "GetCellTime $ 2 2", "GetCellBoolean $ 2 3", "GetCellText $ 2 4",
                              "GetCellVariable $ 2 5", "GetCellText $ 2 5", "GetCellReal $ 2 6"}) {
        const auto on = [&](const char* area) {
            std::string line = std::string("print ") + probe;
            // The area's name goes in right behind the dollar sign: "GetCellReal $ 1 2" becomes
            // "print GetCellReal $t 1 2".
            return Run(line.insert(line.find('$') + 1, area));
        };
        EXPECT_EQ(on("t"), on("s")) << probe;
        // Two empty answers would be equal as well, so each probe must also print something.
        EXPECT_NE(on("t"), "") << probe;
    }
    EXPECT_EQ(Run("GetDocumentInfo $t $a $b $c $d $e $f $g $h $i\nprint $a\nprint $e"), "Title|Note");
}

// The row of the third price stays, as the array may only be filled in a moment, and so the total stays below
// it.
TEST_F(DocumentCommands, ALinkedRangeShowsTheHostsPresentDataAfterLoading) {
    // The blob is made while the array has three elements. After loading, A2 shows 20, A3 reads 0
    // and the sum in A4 is 10+20+0 = 30, not the 6 from before.
    Run(R"~(prices = [1 2 3]
           u = NewOffscreenArea
           LinkArrays $u ["prices"]
           SetCellFormula $u 1 4 "=SUM(A1:A3)"
           blob = DocumentToBlob $u
           DeleteOffscreenArea $u
           prices = [10 20]
           BlobToDocument $t $blob)~");
    EXPECT_EQ(Run("print GetCellReal $t 1 2\nprint GetCellReal $t 1 3\nprint GetCellReal $t 1 4"), "20|0|30");
}

TEST_F(DocumentCommands, AFileIsSavedOpenedAndReplacedOnlyOnRequest) {
    // The 5 makes A2 10 in the sheet while the file still has 42, so the two versions can be told
    // apart.
    Run("SaveDocument $s $path 0 0 0\nSetCellReal $s 1 1 5");
    EXPECT_EQ(ErrorOf("SaveDocument $s $path 0 0 0"), kErrorFileExists);
    Run("SaveDocument $s $path 0 1 0\nDeleteOffscreenArea $s");
    // The sheet is gone by now, so the 10 can only come from the file, and only from the second
    // save.
    EXPECT_EQ(Run("OpenDocument $t $path 0\nprint GetCellReal $t 1 2\nprint $OK"), "10|1");
    // Replacing must not leave a temporary or backup file beside the document.
    EXPECT_EQ(folder_.Names(), std::vector<std::wstring>{L"Plan.TES"});
}

// Programs go by the variable as well as by the error.
TEST_F(DocumentCommands, AFileThatCannotBeOpenedLeavesTheSheetAlone) {
    // Nothing has been saved yet, so the path names no file.
    EXPECT_EQ(ErrorOf("OpenDocument $s $path 0"), kErrorFileNotFound);
    folder_.Write(L"Plan.TES", "no document at all");
    EXPECT_EQ(ErrorOf("OpenDocument $s $path 0"), kErrorNotADocument);
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nprint $OK"), "42|0");

    devhost::AddSampleTables(host_.Get<devhost::Database>());
    folder_.Write(L"Plan.ORP", "no report at all");
    Variable(L"path") = devhost::Value::Text(folder_.Path(L"Plan.ORP"));
    // The answer is set up before the command that brings up the form, as the command waits for
    // it.
    host_.Get<devhost::Forms>().Expect(L"TSChooseTable").Choose(L"ListTables", 1).Click(L"bOK");
    EXPECT_EQ(ErrorOf("OpenDocument $s $path 0"), kErrorBadDocumentKind);
    EXPECT_EQ(Run("print $OK"), "0") << "though the table was chosen";
}

TEST_F(DocumentCommands, AFileIsKnownByItsExtensionOrElseByItsFirstBytes) {
    // The array fills A1 to A3, so B2 is 3*14 = 42. All three commands get the path of Plan.TES,
    // and each puts the extension of its own format in place of that one.
    Run(R"(a = [1 2 3]
           LinkArrays $t ["a"]
           SetCellFormula $t 2 2 "=A3*14"
           ExportDocument $t $path 0 1
           ExportDocument $t $path 0 2
           SaveDocument $t $path 0 0 3)");
    EXPECT_EQ(folder_.Names(), (std::vector<std::wstring>{L"Plan.HTM", L"Plan.SLK", L"Plan.TXT"}));
    folder_.Write(L"sylk.dat", folder_.Read(L"Plan.SLK"));
    folder_.Write(L"text.dat", folder_.Read(L"Plan.TXT"));
    const auto open = [&](const wchar_t* name) {
        Variable(L"path") = devhost::Value::Text(folder_.Path(name));
        // B2 is set to 0 before each opening. Otherwise the 42 of the file before could pass for
        // that of a file that was never read.
        return ErrorOf("SetCellReal $s 2 2 0\nOpenDocument $s $path 0");
    };
    // The last name has no telling extension, so that file must be known by its content.
    for (const wchar_t* name : {L"Plan.TXT", L"Plan.SLK", L"sylk.dat"}) {
        SCOPED_TRACE(name);
        EXPECT_EQ(open(name), 0);
        EXPECT_EQ(Run("print GetCellReal $s 2 2"), "42");
    }
    // Text has no telling first bytes and is refused without its extension. HTML is refused even
    // with its own.
    EXPECT_EQ(open(L"text.dat"), kErrorBadDocumentKind);
    EXPECT_EQ(open(L"Plan.HTM"), kErrorBadDocumentKind);
}

TEST_F(DocumentCommands, BlobsMayHoldOlderDocumentsAndSylk) {
    // The record puts 5 into column 2, row 1. A1 is not mentioned and must read 0 after the
    // import.
    const std::string_view sylk = "ID\nC;X2;Y1;K5\n";
    Variable(L"sylk") = devhost::Value::Blob(std::vector<uint8_t>(sylk.begin(), sylk.end()));
    Variable(L"older") = devhost::Value::Blob(LegacySample(14, oldpack::ByteOrder::kBigEndian));
    ExpectOutputs({{"BlobToDocument $s $older\nprint GetCellReal $s 2 1", "84"},
                   {"ImportSylk $s $sylk\nprint GetCellReal $s 2 1\nprint GetCellReal $s 1 1", "5|0"}});
    // Each command gets the blob meant for the other, and the error names the format it wanted.
    ExpectErrors({{"ImportSylk $s $older", kErrorNotSylk}, {"BlobToDocument $s $sylk", kErrorNotADocument}});
}

TEST_F(DocumentCommands, AnExportThatFailsLeavesTheOldFileWhole) {
    folder_.Write(L"Plan.TXT", "old");
    // One cell in column 2000, row 60000 stretches the sheet to 120 million cells. Replacing is
    // allowed here, so the error comes from the export itself and not from the file that exists.
    EXPECT_EQ(ErrorOf("SetCellReal $s 2000 60000 1\nExportDocument $s $path 1 1"), kErrorCommandFailed);
    EXPECT_EQ(folder_.Read(L"Plan.TXT"), "old");
    EXPECT_EQ(folder_.Names().size(), 1u);

    // A list would go out empty if the host did not count its records.
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    EXPECT_EQ(ErrorOf("LinkFields $t 1 [1] [1] 0\nRefuseService -6 9\nRefreshLinkedRange $t\nExportDocument "
                      "$t $path 1 1"),
              kErrorCommandFailed);
    EXPECT_EQ(folder_.Read(L"Plan.TXT"), "old");
    // With the refusal lifted, the same export succeeds. So it was the refusal, not the list, that
    // made it fail.
    Run("RefuseService -6 0\nExportDocument $t $path 1 1");
    EXPECT_NE(folder_.Read(L"Plan.TXT").find("Lamp"), std::string::npos);
}

// A method may close the area in the midst of it. What others put into the list still belongs into the file.
TEST_F(DocumentCommands, AnExportIsWholeThoughItsAreaCloses) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    Run(R"x(method Names $sheet $column $type $array $first
             FillArray $array "Products" $first "[Products]Name"
           end
           method Close $x
             DeleteOffscreenArea $u
           end
           u = NewOffscreenArea
           InsertFieldColumns $u 1 2 1 [0] [2] ["Names"]
           SetCellFormula $u 1 1 "=Close(B1)"
           SetCellReal $u 2 1 5
           ExportDocument $u $path 0 1)x");
    // The script never spells out this name. It must come from the records, though calculating A1
    // deletes the area that holds the formula.
    EXPECT_NE(folder_.Read(L"Plan.TXT").find("Lamp"), std::string::npos);
}

TEST_F(DocumentCommands, AnExportDoesNotCountAsSaving) {
    // The fixture's edits have already marked the sheet as modified. The export must leave that
    // mark, and the save must clear it.
    EXPECT_EQ(Run("ExportDocument $s $path 0 1\nprint GetSheetProperty $s $Modified"), "1");
    EXPECT_EQ(Run("SaveDocument $s $path 0 0 2\nprint GetSheetProperty $s $Modified"), "0");
}

TEST_F(DocumentCommands, AReportPushesTheRowsBelowItDown) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    Run(R"(InsertReport $s 2 2 1 1 1 0 1 2 1 0 "")");
    EXPECT_NE(Run("print GetCellText $s 2 2"), "");
    EXPECT_NE(Run("print GetCellReal $s 3 2"), "0");
    // A2 had the 42 of the fixture. It reads 0 once its row has moved down, and a single undo
    // brings it back.
    EXPECT_EQ(Run("print GetCellReal $s 1 2\nRunAreaCommand $s $Undo\nprint GetCellReal $s 1 2"), "0|42");
}

TEST_F(DocumentCommands, AFailedSaveLeavesTheOldFileWhole) {
    folder_.Write(L"Plan.TES", "old");
    // Others may only read the file while this handle is open, so it can be neither written,
    // deleted nor replaced.
    const HANDLE other_user = ::CreateFileW(folder_.Path(L"Plan.TES").c_str(), GENERIC_READ, FILE_SHARE_READ,
                                            nullptr, OPEN_EXISTING, 0, nullptr);
    EXPECT_EQ(ErrorOf("SaveDocument $s $path 0 1 0"), kErrorFileAccess);
    ::CloseHandle(other_user);
    EXPECT_EQ(folder_.Read(L"Plan.TES"), "old");
    EXPECT_EQ(folder_.Names().size(), 1u);
}

TEST_F(DocumentCommands, TheDevHostOpensTheDocumentOnItsCommandLine) {
    Run("SaveDocument $s $path 0 0 0\nDeleteOffscreenArea $s");
    const std::wstring script = folder_.Write(L"show.script", "print GetCellReal $area 1 2");
    const auto quoted = [](const std::wstring& path) { return L" \"" + path + L"\""; };
    // The command interpreter strips the first and the last quote of such a line. The extra outer
    // pair is there for that, so that the quotes around each path survive.
    const std::wstring line = L"\"" + quoted(devhost::ProgramFolder() + L"devhost.exe") + L" --screenshot" +
                              quoted(folder_.Path(L"shown.png")) + L" --script" + quoted(script) +
                              quoted(folder_.Path(L"Plan.TES")) + L" >" + quoted(folder_.Path(L"output")) +
                              L"\"";
    EXPECT_EQ(::_wsystem(line.c_str()), 0);
    EXPECT_EQ(folder_.Read(L"output"), "42\n");
}
