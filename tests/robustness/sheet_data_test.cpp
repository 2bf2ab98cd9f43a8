// Damaged data of the kinds that a sheet reads. The outcome is a result or a language error, and an area that
// still works.

#include "area/sheet_area.h"
#include "documents/block_stream.h"
#include "documents/legacy/legacy_formula.h"
#include "documents/sylk/sylk_import.h"
#include "graphics/print/print_session.h"
#include "model/language_error.h"
#include "model/styles/cell_style.h"
#include "robustness/grown_documents.h"
#include "robustness/sample_documents.h"
#include "robustness/scripted_area.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/printing/sheet_printing.h"
#include "support/exchanged_data.h"
#include "support/legacy_sample.h"
#include "support/printer_defaults.h"
#include "support/sample_database.h"
#include "values/arrays/string_array.h"
#include "values/streams/ptr_stream.h"

namespace {

using devhost::Value;

/// Reads, computes, moves and writes whatever the sheet now holds.
constexpr std::string_view kUseOfContent = R"(
    RunAreaCommand $s $Recalculate
    CellsToArray $s 0 1 2 $texts 3
    text = GetCellFormula $s 1 2
    text = GetCellFormula $s 2 2
    InsertRows $s 1 1
    DeleteColumns $s 1 1
    saved = DocumentToBlob $s
)";

/// An area in a window and one off screen. Whatever touches a window waits for the system, so most cases go
/// to the other.
class Areas : public ScriptedArea {
public:
    // The base has made its own area known as `$s` by now. Its value is copied here because
    // Choose() overwrites that variable, and only this copy leads back to the window.
    Areas() : in_window_(Variable(L"s")) {
        ShowBars(false);  // Drawing them takes far longer than the sheet.
        Run("off_screen = NewOffscreenArea");
    }
    // Choose(true) comes first: ShowBars() works on `$s`, which the last case may have left at the
    // area off screen. The base is destroyed after this body, so scripts still run here.
    ~Areas() {
        Choose(true);
        ShowBars(true);  // As the person's preferences keep it.
        Run("DeleteOffscreenArea $off_screen");
    }

    /// Makes one of them `$s`.
    void Choose(bool window) {
        // Assigns and tests the flag in one step, so that is_window_ and `$s` change together.
        // DrawIfInWindow() and Chosen() rely on their agreement.
        Variable(L"s") = (is_window_ = window) ? in_window_ : Variable(L"off_screen");
    }
    void Choose(Case& current) {
        Choose(current.OneIn(32));
        current.Note(is_window_ ? "in a window" : "off screen");
    }
    // Follows `$s`, whereas Sheet() of the base keeps to the area in the window whatever has been
    // chosen. The result of Find is used without a check, so the chosen area must be open.
    [[nodiscard]] tsPlugIn& Chosen() const { return *tsPlugIn::Find(Variable(L"s").AsLong()); }
    void DrawIfInWindow() {
        if (is_window_) Draw();
    }

private:
    void ShowBars(bool shown) {
        // Both ends are included, so one call runs six scripts, from "SetAreaOption $s 25 0" to
        // "SetAreaOption $s 30 0" when the bars are to go.
        for (int bar = 25; bar <= 30; ++bar) {
            Run("SetAreaOption $s " + std::to_string(bar) + (shown ? " 1" : " 0"));
        }
    }

    Value in_window_;
    bool is_window_ = true;
};

TEST(Damaged, Documents) {
    PrinterDefaults printer_defaults;
    const SampleDatabase database;
    const Corpus documents(SampleDocuments());
    Areas areas;
    // Sets `list` anew, so that a load starts from the same three numbers whatever the case before
    // left there. True means that BlobToDocument raised no language error.
    const auto load = [&](const Bytes& bytes) {
        areas.Variable(L"list") = Value::RealArray({1, 2, 3});
        areas.Variable(L"bytes") = Value::Blob(bytes);
        return areas.Try("BlobToDocument $s $bytes") == 0;
    };
    // The undamaged samples must load first. If one were refused already, a refusal in the cases
    // below would tell nothing about the damage.
    for (const Sample& sample : documents.Samples()) ASSERT_TRUE(load(sample.bytes)) << sample.name;

    RunCases(600, [&](Case& current) {
        areas.Choose(current);
        // A refusal usually ends the case, but now and then the area is used all the same, to see
        // that a refused document leaves it fit for use. After a successful load OneIn(8) is not
        // asked.
        if (!load(documents.Damage(current).bytes) && !current.OneIn(8)) return;
        areas.DrawIfInWindow();
        if (current.OneIn(2)) areas.Try(kUseOfContent);
        if (current.OneIn(8)) areas.ExpectWorking();
    });
}

/// Whatever is imported can be drawn, used, and saved in a form that opens again.
void ImportDamaged(OSType kind, std::vector<Sample> samples) {
    // The undamaged samples go into the area in the window, which is what Sheet() means, and must
    // import without error. The damaged ones go into the chosen area.
    const SampleDatabase database;
    const Corpus corpus(std::move(samples));
    Areas areas;
    for (const Sample& sample : corpus.Samples())
        ASSERT_EQ(Import(areas.Sheet(), kind, sample.bytes), kErrorNone) << sample.name;
    RunCases(300, [&](Case& current) {
        areas.Choose(current);
        // The result is ignored on purpose: after a refused import the sheet is drawn and used
        // just like after a successful one.
        Import(*areas.Chosen().GetSheet(), kind, corpus.Damage(current).bytes);
        areas.DrawIfInWindow();
        if (current.OneIn(2)) areas.Try(kUseOfContent);
        // Run, not Try as in the line before: damaged content may fail when it is used, but what
        // DocumentToBlob has written must open again without a language error.
        if (current.OneIn(4)) areas.Run("saved = DocumentToBlob $s \n BlobToDocument $s $saved");
        if (current.OneIn(8)) areas.ExpectWorking();
    });
}

// The first line serves as the name in failure messages: "ID;PTESSERA\rP;FArial" would be called
// "ID;PTESSERA". Without a line end find_first_of answers npos, and substr then takes the whole
// text.
Sample TextSample(const std::string& text) {
    return {text.substr(0, text.find_first_of("\r\n")), {text.begin(), text.end()}};
}

std::vector<Sample> SylkSamples() {
    // The third sample is written by hand, with rows and columns such as Y222222222 and X22222222
    // and a relative reference in a formula. ImportDamaged() asserts that it too imports without
    // error before any damage is done.
    return {
        TextSample(Fixture("gnumeric.slk")), TextSample(Fixture("libreoffice.slk")),
        TextSample("ID;PTESSERA\rP;FArial;M2400;SBI;L3\rF;DG0C888;N1 12;Z3;L2;G;H;E\rF;SDSLRTBM1;F$2C;X2;Y2\r"
                   "F;P19;C444\rF;P35;R33333\rF;M30000;R3\rF;W1 22 1000\rO;C;F;M\rNN;Nrate;ER1111111C22222\r"
                   "C;X444;Y1;K45356999\rC;X1;Y33333;K0.5E10\rC;X22222222;Y222222222;Erate*R[-1]C+$A$1\rE")};
}

TEST(Damaged, LegacyDocuments) {
    PrinterDefaults printer_defaults;
    // A sample whose bytes are not in native order names its order as third member. The first
    // sample leaves it out.
    ImportDamaged(document_kind::kLegacy,
                  {{"version 4", LegacySample(4, ByteOrder::kNative)},
                   {"version 15", LegacySample(15, ByteOrder::kBigEndian), ByteOrder::kBigEndian}});
}

TEST(Damaged, LegacyFormulas) {
    constexpr std::string_view kOpcodes =
        "^/*&\\-+|<=>%!iLcBCszFdtnSA0IR\xD0\xC2\xA9\xA7\xD6\x01\x02\x7F\x80\xFF";
    const SampleDatabase database;
    const ScriptedArea area(ScriptedArea::OffScreen{});
    RunCases(1000, [&](Case& current) {
        // Mostly short codes, with a longer one at times. The zeros are only filling: the loop
        // below replaces each byte with one from kOpcodes.
        std::string code(current.Below(current.OneIn(8) ? 256 : 24), 0);
        for (char& byte : code) byte = current.OneOf(kOpcodes);
        // The position given to the conversion is also the cell that takes the text, so relative
        // references are read from the place for which they were written.
        const std::wstring text = legacy::ConvertLegacyFormula(code, ByteOrder::kBigEndian, {3, 3});
        area.Sheet().SetCellValue({3, 3}, std::make_unique<VText>(text));
    });
}

TEST(Damaged, Text) {
    // The three line ends "\r\n", "\n" and "\r" all occur, as do an empty first field and an empty
    // last one. The byte \xE9 is no complete UTF-8 character, and 99999999999 does not fit into 32
    // bits.
    ImportDamaged(document_kind::kText,
                  {TextSample("1\t-2.5e300\t3/5/2024\t9:05:07\r\n\tTrue\tcaf\xE9\n=A1\t\r99999999999")});
}

TEST(Damaged, Sylk) {
    ImportDamaged(document_kind::kSylk, SylkSamples());
}

TEST(Damaged, InsertedSylk) {
    const Corpus corpus(SylkSamples());
    ScriptedArea area(ScriptedArea::OffScreen{});
    RunCases(200, [&](Case& current) {
        const Bytes bytes = corpus.Damage(current).bytes;
        // Import() answers an error code, but this function reports bad data by an exception. Both
        // outcomes lead to the same checks below.
        try {
            InsertSylkAtCell(area.Sheet(), std::string(bytes.begin(), bytes.end()),
                             {{2, 2}, current.OneIn(2), current.OneIn(2)});
        } catch (const tsLanguageError&) {
        }
        // Try, because a refused insertion may have left nothing to undo.
        area.Try("RunAreaCommand $s $Undo \n RunAreaCommand $s $Redo");
        area.ExpectWorking();
    });
}

/// The watchdog ends the program if any of them takes long to open, or to be refused.
TEST(Damaged, GrownDocuments) {
    // The pointer is null if the variable is not set, so it is tested before strstr reads it.
    const char* channels = std::getenv("WINEDEBUG");
    if (channels && std::strstr(channels, "+heap"))
        GTEST_SKIP()
            << "Under Wine's heap checks, time tells nothing; `grown_documents` runs it without them";

    const std::pair<OSType, Bytes (*)(Case&)> kKinds[] = {{document_kind::kDocument, GrownNativeDocument},
                                                          {document_kind::kLegacy, GrownLegacyDocument},
                                                          {document_kind::kSylk, GrownSylk},
                                                          {document_kind::kText, GrownText}};
    PrinterDefaults printer_defaults;
    ScriptedArea area(ScriptedArea::OffScreen{});
    RunCases(60, [&](Case& current) {
        if (current.OneIn(8)) {
            area.Run("SelectCell $s 1 1 0");
            area.Variable(L"bytes") = Value::Blob(GrownCellBlock(current));
            area.Try("BlobToSelection $s $bytes 1 1 1 1");
            return;
        }
        // The kind follows from the number of the case, so the kinds take turns instead of being
        // drawn: number 6 gives 6 % 4 = 2, which is SYLK.
        const auto& [kind, grow] = kKinds[current.Number() % std::size(kKinds)];
        Import(area.Sheet(), kind, grow(current));
    });
}

TEST(Damaged, CellBlocks) {
    const SampleDatabase database;
    const Corpus blocks(SampleCellBlocks());
    Areas areas;
    // The sample at index 1 needs the selection of two ranges, whatever `repeated` says. For the
    // other, `repeated` selects a range instead of a single cell. The selection is made with Run,
    // since only the paste itself may fail.
    const auto paste = [&](size_t sample, const Bytes& bytes, bool repeated) {
        areas.Run(sample == 1 ? kTwoRanges : repeated ? "SelectRange $s 1 1 8 4 0" : "SelectCell $s 1 1 0");
        areas.Variable(L"bytes") = Value::Blob(bytes);
        return areas.Try("BlobToSelection $s $bytes 1 1 1 1") == 0;
    };
    for (const size_t sample : {0, 1})
        ASSERT_TRUE(paste(sample, blocks.Samples()[sample].bytes, false)) << sample;

    RunCases(600, [&](Case& current) {
        areas.Choose(current);
        // Damage also tells which sample it started from, and paste() needs that index to select
        // suitable cells.
        const auto [sample, bytes] = blocks.Damage(current);
        if (!paste(sample, bytes, current.OneIn(4))) return;
        areas.DrawIfInWindow();
        if (current.OneIn(4)) areas.Try("RunAreaCommand $s $Undo \n RunAreaCommand $s $Redo");
        if (current.OneIn(2)) areas.Try(kUseOfContent);
        areas.ExpectWorking();
    });
}

TEST(Damaged, FontSizeIsTakenAsNotSet) {
    // 32768 is one more than a signed 16-bit number can hold. Style and stream are otherwise in
    // order, and both sides use the same form, so the check concerns the size alone.
    const Bytes bytes = Written([](VStream& stream) {
        WriteCellStyle({.font = {.size = 32768}}, stream, tsStyleForm::kWithVersion);
    });
    VPtrStream stream(bytes);
    stream.OpenReading();
    EXPECT_EQ(ReadCellStyle(stream, tsStyleForm::kWithVersion).font.size, kFontSizeNotSet);
}

TEST(Damaged, PrintSettings) {
    PrinterDefaults printer_defaults;
    const Corpus settings(SamplePrintSettings());
    ScriptedArea area;
    area.Furnish();
    TogglePageBreakDisplay(area.Sheet());
    tsSheetPrinting& printing = area.Sheet().Printing();
    RunCases(300, [&](Case& current) {
        const auto [index, bytes] = settings.Damage(current);
        VPtrStream stream(bytes);
        // The order comes from the sample that was damaged, since the stream has to be told it
        // before reading starts.
        stream.SetByteOrders(settings.Samples()[index].order);
        stream.OpenReading();
        try {
            printing.Settings().ReadFromStream(stream);
        } catch (const tsLanguageError&) {
            return;
        }
        // The session follows the settings in the same stream. Damage may have cut it off, and
        // then the session stays as the case before left it.
        if (stream.GetRemaining() > 0) printing.GetPrintSession()->LoadFromStream(stream);
        if (current.OneIn(8)) area.Draw();
        // Whatever was accepted must also be writable, in the order in which it was read:
        // settings, then session. The bytes themselves are of no interest.
        std::ignore = Written([&](VStream& copy) {
            printing.Settings().WriteToStream(copy);
            printing.GetPrintSession()->SaveToStream(copy);
        });
    });
    area.ExpectWorking();
}

// Writes the same content in either byte order. The PRO blocks lie inside the TSAP block, so each
// is closed before the next is opened, and TSAP is closed last.
Bytes MakeOptionBlock(ByteOrder order) {
    const std::pair<OSType, std::vector<int32_t>> groups[] = {
        {FourCC("PRO1"), {0, 0, 0, 0, 1, 0, 1, 1, 1, 0, 1, 55, 1, 33, 1, 1, 0}},
        {FourCC("PRO2"), {0, 1, 2, 0, 1, 1, 2, 4}},
        {FourCC("PRO3"), {7, 3, 0}},
        {FourCC("PRO4"), {8, 16, 32}},
        {FourCC("PRO5"), {1, 0, ';', '\n', '"'}},
    };
    VArrayString signatures;
    signatures.AppendText(L"invoice");
    return Written(
        [&](VStream& stream) {
            stream.PutLong(FourCC("TSDC"));
            stream.PutLong(0x10000);
            tsStreamWriter blocks(stream);
            blocks.OpenBlock(FourCC("TSAP"));
            for (const auto& [tag, numbers] : groups) {
                blocks.OpenBlock(tag);
                for (const int32_t number : numbers) stream.PutLong(number);
                // The comma keeps both calls under the condition: the list is written twice,
                // behind the numbers of PRO3 and before its block is closed.
                if (tag == FourCC("PRO3")) signatures.SaveToStream(stream), signatures.SaveToStream(stream);
                blocks.CloseBlock();
            }
            blocks.CloseBlock();
        },
        order);
}

TEST(Damaged, OptionBlocks) {
    const Corpus blocks({{"little-endian", MakeOptionBlock(ByteOrder::kNative)},
                         {"big-endian", MakeOptionBlock(ByteOrder::kBigEndian), ByteOrder::kBigEndian}});
    Areas areas;
    // Nothing has been chosen yet, so Chosen() is the area in the window. Intact blocks must be
    // accepted in both byte orders; for damaged ones below, either answer will do.
    for (const Sample& sample : blocks.Samples())
        ASSERT_TRUE(areas.Chosen().ApplyOptions(sample.bytes)) << sample.name;

    RunCases(300, [&](Case& current) {
        areas.Choose(current);
        areas.Chosen().ApplyOptions(blocks.Damage(current).bytes);
        areas.DrawIfInWindow();
        if (current.OneIn(4)) areas.ExpectWorking();
    });
}

}  // namespace
