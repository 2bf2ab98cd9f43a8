// Tests that run on the printer of scripts/wine: 300 dots per inch, letter paper, a border of a quarter inch.
#include "graphics/print/print_session.h"

#include <gtest/gtest.h>

#include "devhost/services/printing.h"
#include "graphics/graphics.h"
#include "graphics/print/paper_sizes.h"
#include "support/canvas.h"
#include "support/printer_defaults.h"
#include "support/scratch_folder.h"
#include "support/test_host.h"
#include "values/stored_bytes.h"

namespace oldpack {

// The test library finds this by the namespace of its argument, so it has to stay outside the
// unnamed one below.
void PrintTo(const VPageMargins& margins, std::ostream* out) {
    *out << margins.left << ' ' << margins.top << ' ' << margins.right << ' ' << margins.bottom;
}

namespace {

// Lengths are in hundredths of a millimetre, 2540 to the inch: 8.5 by 11 inches here, and 635 for
// the quarter inch of the border.
constexpr VExtent kLetter = {21590, 27940};
constexpr int32_t kBorder = 635;
constexpr wchar_t kNoSuchPrinter[] = L"No such printer";

// Places in the stored form.
constexpr size_t kScaleAt = 40;
// A block is a four-letter tag, a 32-bit length and then its data, which is why the record starts
// 8 bytes further on and its length stands 4 bytes before it.
constexpr size_t kRecordBlockAt = 46;
constexpr size_t kRecordAt = kRecordBlockAt + 8;

StoredBytes Saved(const VPrintSession& session, ByteOrder order = ByteOrder::kNative) {
    return BytesWrittenBy([&](VStream& stream) { EXPECT_EQ(session.SaveToStream(stream), kNoError); }, order);
}

// The reader is set to native order; data in the other order must be recognised by the loading
// itself.
VError Load(VPrintSession& session, const StoredBytes& bytes) {
    StoredBytesReader stream(bytes, ByteOrder::kNative);
    return session.LoadFromStream(stream);
}

// The search goes on one character after each find, so overlapping finds count too: "xx" occurs
// twice in "xxx".
size_t Occurrences(const std::string& text, const std::string& word) {
    size_t count = 0;
    for (size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + 1)) ++count;
    return count;
}

/// Presses a button of each common dialog that shows during its life.
class DialogAnswer {
public:
    explicit DialogAnswer(int button) {
        button_ = button;
        // A timer without a window is served by the message loop of its thread, and a modal dialog
        // runs such a loop, so the callback fires while the test waits inside the dialog call. It
        // posts the button again every 20 milliseconds until the dialog has gone.
        timer_ = ::SetTimer(nullptr, 0, 20, [](HWND, UINT, UINT_PTR, DWORD) {
            if (const HWND dialog = ::FindWindowW(L"#32770", nullptr))
                ::PostMessageW(dialog, WM_COMMAND, button_, 0);
        });
    }
    ~DialogAnswer() { ::KillTimer(nullptr, timer_); }

private:
    // Static, because a timer callback cannot capture anything. Two answers alive at once would
    // therefore share the button of the later one.
    static inline int button_;
    UINT_PTR timer_;
};

// Tests stop in SetUp when there is no default printer to work with, and TearDown checks that none
// of them leaves a print job open. The defaults are declared first, so they are set up before the
// session and outlive it.
class PrintSession : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(session_.HasPrinter()); }
    void TearDown() override { EXPECT_EQ(TestHost().Get<devhost::Printing>().JobOwner(), 0); }

    PrinterDefaults defaults_;
    VPrintSession session_;
};

TEST(PaperSizes, AreFoundByCodeAndBySize) {
    EXPECT_EQ(PaperSizeForCode(DMPAPER_LEDGER), (VExtent{43180, 27940}));
    EXPECT_FALSE(PaperSizeForCode(24));
    EXPECT_EQ(PaperCodeForSize({21000, 29700}), 9);
    // Each side is 9 too long, under a tenth of a millimetre, and still counts as letter.
    EXPECT_EQ(PaperCodeForSize({21599, 27949}), 1);
    EXPECT_EQ(PaperCodeForSize({21590, 35560}), 5);
    EXPECT_EQ(PaperCodeForSize({18415, 26670}), 7);
    // No paper is that long; the answer is letter, code 1, and not a failure.
    EXPECT_EQ(PaperCodeForSize({21590, 50000}), 1);
}

TEST_F(PrintSession, StartsWithThePrintersPageAndKeepsItsPhysicalSizeUnderAScale) {
    const VPageMargins printer_margins = {kBorder, kBorder, kBorder, kBorder};
    EXPECT_EQ(session_.GetPaperSize(), kLetter);
    EXPECT_EQ(session_.GetPrinterMargins(), printer_margins);
    EXPECT_EQ(session_.GetMargins(), (VPageMargins{1000, 1000, 1000, 1000}));
    EXPECT_EQ(session_.GetPageRecord().horizontal_resolution, 300);

    // The scale of 0 leaves no trace: the sizes below are those of 50 percent alone.
    session_.SetScale(0);
    session_.SetScale(50);
    session_.ValidateSettings();
    // At half scale twice as much fits on the sheet, so 21590 becomes 21590 * 100 / 50 = 43180.
    // The physical values are converted back and stay as they were.
    EXPECT_EQ(session_.GetPaperSize(), (VExtent{43180, 55880}));
    EXPECT_EQ(session_.GetPhysicalPrinterMargins(), printer_margins);
    EXPECT_EQ(session_.GetPhysicalMargins(), (VPageMargins{1000, 1000, 1000, 1000}));
    EXPECT_EQ(session_.GetPhysicalPrintableSize(),
              (VExtent{kLetter.width - 2 * kBorder, kLetter.height - 2 * kBorder}));

    EXPECT_TRUE(session_.MarginsWithinPrinter());
    // One margin of 100 is narrower than the border of 635, so it lies where the printer cannot
    // print.
    session_.SetPhysicalMargins({1000, 1000, 1000, 100});
    EXPECT_FALSE(session_.MarginsWithinPrinter());
}

// A program may scale one report of many.
TEST_F(PrintSession, ThePaperKeepsItsSizeHoweverOftenTheScaleChanges) {
    // At 45 percent the width is 47977.8 and has to be rounded. If each change started from the
    // last rounded value, the error could grow; after twenty changes, the last of them to the
    // actual scale, the paper must be exact.
    for (int change = 0; change < 20; ++change) session_.SetScale(change % 2 == 0 ? 45 : kActualScale);
    EXPECT_EQ(session_.GetPaperSize(), kLetter);
    EXPECT_EQ(session_.GetPrinterMargins(), (VPageMargins{kBorder, kBorder, kBorder, kBorder}));
}

TEST_F(PrintSession, WithoutAPrinterOnlyTheSettingsWork) {
    // A session for an unknown printer is still a usable object: it has its own default margins
    // and refuses dialogs and jobs without failing.
    VPrintSession session(kNoSuchPrinter);
    EXPECT_EQ(session.GetPaperCode(), kNoPaper);
    EXPECT_EQ(session.GetMargins(), (VPageMargins{500, 500, 500, 500}));
    EXPECT_EQ(session.GetPaperSource(), DMBIN_AUTO);
    EXPECT_FALSE(session.DoPageSetupDialog());
    EXPECT_FALSE(session.DoPrintDialog(nullptr));
    EXPECT_EQ(session.StartJob(L"Job"), nullptr);

    // Passing through such a machine loses nothing.
    session_.SetLandscape(true);
    // The session cannot use the printer's record, yet it has to keep it and write it back byte
    // for byte.
    EXPECT_EQ(Load(session, Saved(session_)), kNoError);
    EXPECT_EQ(Saved(session), Saved(session_));
}

TEST_F(PrintSession, APageThatNoPrinterHasSeenSurvivesSaving) {
    VPrintSession session(kNoSuchPrinter);
    session.SetPaperSizeInPixels({400, 600});
    session.SetScale(50);
    session.SetLandscape(true);
    // The loading session has no printer either, so nothing may adapt the page and the load
    // reports no error.
    VPrintSession loaded(kNoSuchPrinter);
    EXPECT_EQ(Load(loaded, Saved(session)), kNoError);
    EXPECT_EQ(Saved(loaded), Saved(session));
}

TEST_F(PrintSession, TakesOverThePageOfAnother) {
    VPageRecord page;
    page.paper_code = DMPAPER_A4;
    page.landscape = true;
    // A4 on its side, 29700 by 21000, doubled by the scale of 50 percent.
    page.paper = {59400, 42000};
    page.margins = {100, 1300, 1500, 2000};
    page.scale = 50;
    session_.SetPageRecord(page);
    // The left margin of 100 is raised to the border, which at this scale measures 2 * 635 = 1270.
    // The others are wider than that and stay.
    EXPECT_EQ(session_.GetMargins(), (VPageMargins{2 * kBorder, 1300, 1500, 2000}));
    session_.ValidateSettings();
    EXPECT_EQ(session_.GetPaperSize(), page.paper) << "the printer knows it too";

    session_.SetPaperSizeInPixels({gScreenDpiX * 4, gScreenDpiX * 6});
    // Pixels are turned into inches by the screen's resolution; the tolerance of 2 allows for
    // rounding.
    EXPECT_NEAR(session_.GetPaperSize().width, 4 * 2540, 2);
    EXPECT_NEAR(session_.GetPaperSize().height, 6 * 2540, 2);
}

TEST_F(PrintSession, ItsInformationContextIsRenewedWithTheSettings) {
    // Serves only as an address that differs from the owner so far; there is no painter behind it.
    const VPainter* const measurer = reinterpret_cast<VPainter*>(this);
    const HDC before = session_.GetInfoDC();
    EXPECT_EQ(::GetDeviceCaps(before, LOGPIXELSX), 300);
    // True means that the owner has changed and the font must be selected anew. Asking again gives
    // false, but validating the settings renews the context, and with it the answer is true once
    // more.
    EXPECT_TRUE(session_.SetFontOwner(measurer));
    EXPECT_FALSE(session_.SetFontOwner(measurer));
    session_.ValidateSettings();
    EXPECT_TRUE(session_.SetFontOwner(measurer));
    EXPECT_EQ(VPrintSession(kNoSuchPrinter).GetInfoDC(), nullptr);
}

TEST_F(PrintSession, SettingsSurviveSavingInEitherByteOrder) {
    session_.SetLandscape(true);
    session_.SetScale(200);
    session_.SetCopies(3);
    session_.SetColorMode(DMCOLOR_MONOCHROME);
    // A mode that does not exist is ignored: monochrome is what comes back after loading.
    session_.SetColorMode(3);
    session_.SetMargins({1100, 1200, 1300, 1400});
    const StoredBytes native = Saved(session_);
    // 46 bytes of settings, 8 for the head of the block and 156 for the record make 210.
    ASSERT_EQ(native.size(), kRecordAt + 156);
    EXPECT_EQ(std::string(native.begin(), native.begin() + 12), std::string("IRPX\3\0\0\0IRPU", 12));
    EXPECT_EQ(LoadScalar<int32_t>(&native[28]), 1300) << "the right margin follows the left one";

    for (StoredBytes bytes : {native, Saved(session_, ByteOrder::kBigEndian)}) {
        // A number that belongs to the next reader, in native order in both rounds. After
        // big-endian settings the stream must be back in its own order, or 7 would read as
        // 0x07000000.
        bytes.insert(bytes.end(), {7, 0, 0, 0});
        StoredBytesReader stream(bytes, ByteOrder::kNative);
        defaults_.Restore();
        VPrintSession loaded;
        // The settings count as adapted even though they come back with the same values, so
        // callers must not take this code for a failed load.
        EXPECT_EQ(loaded.LoadFromStream(stream), kErrorPrintSettingsAdapted);
        EXPECT_EQ(stream.GetLong(), 7) << "what follows is left for its own reader";
        EXPECT_TRUE(SameRecordToMillimetre(loaded.GetPageRecord(), session_.GetPageRecord()));
        EXPECT_EQ(loaded.GetPhysicalPaperSize(), Oriented(kLetter, true));
        EXPECT_EQ(loaded.GetCopies(), 3);
        EXPECT_EQ(loaded.GetColorMode(), DMCOLOR_MONOCHROME);
    }
}

TEST_F(PrintSession, SettingsNeedNoPrintJob) {
    session_.SetLandscape(true);
    const StoredBytes landscape = Saved(session_);
    defaults_.Restore();
    VPrintSession other;
    // Access to the printer is held for one session while another loads and validates its
    // settings, which must work regardless.
    const StPrinterAccess printing(session_);
    Load(other, landscape);
    EXPECT_TRUE(other.IsLandscape());
    other.SetPaperSizeInPixels({gScreenDpiX * 6, gScreenDpiX * 4});
    other.ValidateSettings();
    // The printer's record holds tenths of a millimetre, so a size that has passed through it may
    // be off by up to 10 of these units.
    EXPECT_NEAR(other.GetPaperSize().height, 4 * 2540, 10);
}

TEST_F(PrintSession, DamagedSettingsAreReportedAndGiveTheDefaults) {
    session_.SetLandscape(true);
    const StoredBytes sound = Saved(session_);
    const auto cut = [&](size_t size) { return StoredBytes(sound.begin(), sound.begin() + size); };
    const auto with_long = [&](size_t at, int32_t value) {
        StoredBytes bytes = sound;
        StoreScalar(&bytes[at], value);
        return bytes;
    };
    // Each case alters one thing in sound settings: the leading tag, the total length, or the
    // length of the printer's record. Negative and huge lengths count as running past the end,
    // while a record that is absent or has 100 of its 156 bytes only makes the settings adapted.
    const std::pair<StoredBytes, VError> cases[] = {
        {with_long(0, 0), kErrorNotPrintSettingsBlock},
        {cut(20), kErrorEndOfStream},
        {cut(sound.size() - 1), kErrorEndOfStream},
        {with_long(kRecordAt - 4, INT32_MAX), kErrorEndOfStream},
        {with_long(kRecordAt - 4, -8), kErrorEndOfStream},
        // Sound, but without a record that a printer could take.
        {cut(kRecordBlockAt), kErrorPrintSettingsAdapted},
        {with_long(kRecordAt - 4, 100), kErrorPrintSettingsAdapted},
    };
    for (const auto& [bytes, error] : cases) {
        SCOPED_TRACE(static_cast<int>(error));
        EXPECT_EQ(Load(session_, bytes), error);
        // The session was landscape before the loop, so upright letter paper shows that the
        // defaults have replaced its page.
        EXPECT_EQ(session_.GetPaperSize(), kLetter);
    }

    VPrintSession printerless(kNoSuchPrinter);
    Load(printerless, with_long(kScaleAt, 0));
    // A stored scale of 0 would make the sizes impossible to compute; it is replaced by 100.
    EXPECT_EQ(printerless.GetScale(), 100);
}

TEST_F(PrintSession, AnotherPlatformsRecordIsPassedOnWithThePageItBelongsTo) {
    session_.SetLandscape(true);
    const StoredBytes own = Saved(session_);
    StoredBytes bytes = own;
    // A block with another tag and 2 bytes of data, placed ahead of the session's own record.
    bytes.insert(bytes.begin() + kRecordBlockAt, {'I', 'R', 'P', 'M', 2, 0, 0, 0, 8, 9});
    VPrintSession loaded;
    Load(loaded, bytes);
    EXPECT_EQ(Saved(loaded), bytes);
    loaded.SetLandscape(false);
    loaded.ValidateSettings();
    loaded.SetLandscape(true);
    // The foreign block describes the page it was loaded with. Once that page has changed it is
    // dropped, and turning the page back does not revive it.
    EXPECT_EQ(Saved(loaded), own);
}

TEST_F(PrintSession, ReadsTheFirstVersionsPaddedRecord) {
    session_.SetLandscape(true);
    StoredBytes bytes = Saved(session_);
    // Byte 4 is the low byte of the version, which is 3 in the form written now. The older form
    // has four more bytes between the length and the record, and further data at its end.
    bytes[4] = 1;
    bytes.insert(bytes.begin() + kRecordAt, {0, 0, 0, 156});
    bytes.insert(bytes.end(), {2, 0, 0, 0, 9, 9});
    VPrintSession loaded;
    EXPECT_EQ(Load(loaded, bytes), kErrorPrintSettingsAdapted);
    EXPECT_TRUE(loaded.IsLandscape());
}

TEST_F(PrintSession, APaperWithoutAStandardSizeHasThatOfTheRecord) {
    VPrinter printer = VPrinter::OpenDefault().value();
    printer.Record().dmOrientation = DMORIENT_LANDSCAPE;
    printer.SetCustomPaperSize({27940, 12700});
    // The record gives the size of the upright sheet in tenths of a millimetre. For a landscape
    // page of 27940 by 12700 its width is therefore the shorter side, 1270.
    EXPECT_EQ(printer.Record().dmPaperWidth, 1270);
    // None of these codes has a size in the table, so the width and height of the record decide.
    for (const short code : {kCustomPaper, short{24}, short{300}}) {
        printer.Record().dmPaperSize = code;
        EXPECT_EQ(printer.GetPaperSize(), (VExtent{27940, 12700}));
    }
}

TEST_F(PrintSession, ALabelsOwnSizeReachesThePrinterAndTheStoredForm) {
    constexpr VExtent kLabel = {10160, 7620};
    session_.SetPaperSizeInPixels({4 * gScreenDpiX, 3 * gScreenDpiX});
    const auto expect_label = [](VPrintSession& session, VExtent size) {
        EXPECT_EQ(session.GetPaperSize(), size);
        // The device must have taken the size as well as the settings: 10160 * 300 / 2540 = 1200
        // dots, give or take one for rounding.
        EXPECT_NEAR(::GetDeviceCaps(session.GetInfoDC(), PHYSICALWIDTH), size.width * 300 / 2540, 1);
        EXPECT_NEAR(::GetDeviceCaps(session.GetInfoDC(), PHYSICALHEIGHT), size.height * 300 / 2540, 1);
    };
    expect_label(session_, kLabel);
    VPrintSession loaded;
    Load(loaded, Saved(session_));
    expect_label(loaded, kLabel);
    loaded.SetLandscape(true);
    loaded.ValidateSettings();
    expect_label(loaded, Oriented(kLabel, true));
    // One answer serves both dialogs, and accepting them unchanged must not swap the sides or fall
    // back to a standard paper.
    const DialogAnswer accept(IDOK);
    EXPECT_TRUE(loaded.DoPageSetupDialog());
    expect_label(loaded, Oriented(kLabel, true));
    EXPECT_TRUE(loaded.DoPrintDialog(nullptr));
    expect_label(loaded, Oriented(kLabel, true));
}

// As a program sets it, which gives the width and the height one after the other.
TEST_F(PrintSession, AStandardPaperGivenBySizeIsWhatThePrinterLoads) {
    const ScratchFolder folder;
    // First the new width with the old height, then the full A4 size in whole pixels. At 96 dots
    // per inch 793 by 1123 is only nearly A4, so the session has to match it to the standard
    // paper.
    session_.SetPaperSizeInPixels({794, 1056});
    session_.SetPaperSizeInPixels({793, 1123});
    session_.SetOutput(PrintOutput::kFile, folder.Path(L"job.ps"));
    ASSERT_NE(session_.StartJob(L"A4"), nullptr);
    EXPECT_TRUE(session_.EndJob(false));
    EXPECT_NE(folder.Read(L"job.ps").find("PageSize A4"), std::string::npos);
    EXPECT_NEAR(::GetDeviceCaps(session_.GetInfoDC(), PHYSICALHEIGHT), 29700 * 300 / 2540, 1);
}

TEST_F(PrintSession, TheDialogsGiveBackWhatTheyShowed) {
    session_.SetLandscape(true);
    session_.SetScale(50);
    session_.SetPhysicalMargins({1000, 1500, 2000, 2500});
    session_.SetFirstPage(3);
    session_.SetLastPage(5);
    session_.SetPageCount(10);
    session_.SetOutput(PrintOutput::kFile, L"kept.ps");
    {
        // The block ends this answer before the next one sets the shared button.
        const DialogAnswer cancel(IDCANCEL);
        EXPECT_FALSE(session_.DoPageSetupDialog());
        EXPECT_FALSE(session_.DoPrintDialog(nullptr));
    }
    const DialogAnswer accept(IDOK);
    EXPECT_TRUE(session_.DoPageSetupDialog());
    EXPECT_TRUE(session_.DoPrintDialog(nullptr));
    EXPECT_EQ(session_.GetPhysicalPaperSize(), Oriented(kLetter, true));
    // Twice the physical margins, since the scale is 50 percent. The dialog works with physical
    // lengths, so they are converted on the way in and again on the way out.
    EXPECT_EQ(session_.GetMargins(), (VPageMargins{2000, 3000, 4000, 5000}));
    EXPECT_EQ(session_.GetFirstPage(), 3);
    EXPECT_EQ(session_.GetLastPage(), 5);
    EXPECT_EQ(session_.GetOutputPath(), L"kept.ps");
}

TEST_F(PrintSession, ATwoPageJobReachesAPostScriptFile) {
    const ScratchFolder folder;
    // A megabyte is longer than the job to come, so any part of the old file that is not removed
    // would show at the end.
    const std::string longer(1 << 20, 'x');
    session_.SetOutput(PrintOutput::kFile, folder.Write(L"job.ps", longer));
    ASSERT_NE(session_.StartJob(L"Abandoned"), nullptr);
    // Abandoning the job leaves the file at the output path as it was.
    session_.EndJob(true);
    EXPECT_EQ(folder.Read(L"job.ps"), longer);
    session_.SetFirstPage(2);
    session_.SetLastPage(3);
    VPainter* painter = session_.StartJob(L"Two pages");
    ASSERT_NE(painter, nullptr);
    // A session runs one job at a time; the first goes on undisturbed.
    EXPECT_EQ(session_.StartJob(L"Another"), nullptr);
    // Spoolers write to the path that they were given, and may do so after the job.
    EXPECT_FALSE(folder.Read(L"job.ps").ends_with('x'));
    for (int page = 0; page < 2; ++page) {
        // An inch of the screen, an inch from the paper's corner, where the device begins a quarter inch in.
        EXPECT_EQ(painter->RectToDevice({96, 96, 96, 96}), VRect(225, 225, 300, 300));
        painter->FrameRect({96, 96, 96, 96});
        painter->MoveTo(96, 90);
        painter->DrawString(L"Tessera");
        // Succeeds after the last page of the range too, so the loop needs no special case for its
        // end.
        EXPECT_TRUE(session_.NextPage());
    }
    EXPECT_TRUE(session_.EndJob(false));

    const std::string script = folder.Read(L"job.ps");
    // Nothing but the finished job may be left in the folder, so any working file has to be gone.
    EXPECT_EQ(folder.Names(), std::vector<std::wstring>{L"job.ps"});
    EXPECT_FALSE(script.ends_with('x')) << "what is left of the old file";
    EXPECT_TRUE(script.starts_with("%!PS"));
    EXPECT_EQ(Occurrences(script, "%%Title: Two pages"), 1u);
    EXPECT_EQ(Occurrences(script, "showpage"), 2u);
    EXPECT_EQ(Occurrences(script, "%%EOF"), 1u);
}

TEST_F(PrintSession, JoinsTheHostsJobAndLeavesItOpen) {
    const ScratchFolder folder;
    const std::wstring path = folder.Path(L"host.ps");
    const OwnedDC device = VPrinter::OpenDefault().value().CreateContext();
    const DOCINFOW document = {sizeof document, L"Host", path.c_str(), nullptr, 0};
    ASSERT_GT(::StartDocW(device.get(), &document), 0);

    // The host offers its device only while the job starts. The session keeps using it afterwards,
    // although the host no longer names it.
    TestHost().Get<devhost::Printing>().SetPrinterDC(device.get());
    VPainter* painter = session_.StartJob(L"Guest");
    TestHost().Get<devhost::Printing>().SetPrinterDC(nullptr);
    ASSERT_NE(painter, nullptr);
    painter->FrameRect({96, 96, 96, 96});
    session_.EndJob(false);

    // EndDoc succeeds only if the session has left the document open. The single showpage tells
    // that the page was finished once and no blank one was added.
    EXPECT_GT(::EndDoc(device.get()), 0);
    EXPECT_EQ(Occurrences(folder.Read(L"host.ps"), "showpage"), 1u);
}

}  // namespace
}  // namespace oldpack
