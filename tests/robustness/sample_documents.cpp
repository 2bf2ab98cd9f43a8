/*
 * Builds its data by furnishing sheets, largely through scripts, and writing them to memory in the
 * byte order wanted. Present documents, cell blocks and print settings go through the program's
 * own writers. Older layouts are put together field by field, so the order of the calls in
 * OlderWriter is the format itself and cannot be changed freely. All of them end in MakeSample,
 * which runs a write function and keeps the bytes, so a sample needs nothing of the sheet it came
 * from.
 */
#include "robustness/sample_documents.h"

#include "documents/native/native_document.h"
#include "documents/native/native_format.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/print/print_session.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "robustness/scripted_area.h"
#include "sheet/content/sheet_document.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/line_looks.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/page_breaks.h"
#include "sheet/printing/sheet_printing.h"
#include "values/streams/stream.h"

namespace {

constexpr ByteOrder kLittle = ByteOrder::kNative;
constexpr ByteOrder kBig = ByteOrder::kBigEndian;

/// What `ScriptedArea::Furnish` leaves out.
constexpr std::string_view kMoreFurniture = R"script(
    SetDocumentInfo $s "Title" "Subject" "Author" "Company" "Note"
    SetCellDate $s 4 1 2026-12-31
    SetCellTime $s 4 2 3600
    SetCellField $s 4 3 1 2
    SetCellFormula $s 1 4 "=[Products]Price+bound*?9:05:00?-LENGTH(Uppercase(Nowhere.A1))"
    id = AddFont $s "Tahoma"
    SetCellAttribute $s 2 4 19 $id
    id = AddFilter $s "&9"
    SetCellAttribute $s 2 4 5 $id
    SetCellAttribute $s 2 4 31 1
    SetCellControl $s 5 1 1 "pressed" "OnPress" "OK"
    SetCellControl $s 5 2 3 "<>flags{2}" "" "Paid"
    SetCellAttribute $s 5 2 31 1
    SetCellControl $s 5 3 5 "choices" "" ""
    SetRowTitle $s 3 "Third"
    SetColumnsWidth $s 2 2 50
    SelectRange $s 1 1 4 4 0
)script";

// The last line of kMoreFurniture selects A1:D4. Both the print area of the full documents and the
// first cell block are taken from that selection.
void FurnishFully(ScriptedArea& area) {
    area.Furnish();
    area.Run(kMoreFurniture);
}

void FurnishPages(tsTessera& sheet) {
    sheet.Printing().SetPrintAreaFromSelection();
    tsPrintSettings& settings = sheet.Printing().Settings();
    settings.SetText(tsPageTextPosition::kTopLeft, VText(L"Page #p"));
    settings.SetText(tsPageTextPosition::kBottomRight, VText(L"#D"));
    settings.titles = {{1, 1}, {1, 2}};
    // A toggle: a second call for the same sheet would take the breaks away again.
    for (const Axis axis : kBothAxes) TogglePageBreak(sheet, axis, 3);
}

Sample MakeSample(std::string name, ByteOrder order, const std::function<void(VStream&)>& write) {
    // Written runs the function at once, so it may refer to the caller's locals. The order is kept
    // with the bytes for whoever reads them.
    return {name + (order == kBig ? ", big-endian" : ""), Written(write, order), order};
}

Sample Document(std::string name, tsTessera& sheet, ByteOrder order) {
    return MakeSample(name, order, [&](VStream& stream) { WriteDocument(sheet, stream); });
}

/// Writes the layouts that are only read.
struct OlderWriter {
    static constexpr int32_t kLines = 20;
    static constexpr int32_t kTwips = 300;

    // OlderDocument fills these four by position, so their order counts.
    tsTessera& sheet;
    VStream& stream;
    OSType magic;
    int32_t version;

    void Write() {
        Put({static_cast<int32_t>(magic), version});
        sheet.Document().info.WriteToStream(stream);
        WriteGrid();
        Put({0, 2});  // No linked range, and two cells.
        // As many cells as the count just written.
        for (const wchar_t* cell : {L"A1", L"A2"}) WriteCell(At(cell));
        WriteLists();
        WriteView();
        Put({0});
    }

    // Tells the two layouts apart. The older kind has no cell lengths and no number about names,
    // but from version 4 a style after each cell, and in its view one more byte and a last pair of
    // numbers.
    [[nodiscard]] bool IsOlderKind() const { return magic == native_format::kOlderMagic; }

    void Put(std::initializer_list<int32_t> numbers) { stream.PutLongs(numbers.begin(), numbers.size()); }
    void PutStyle() { WriteCellStyle(sheet.Styles().default_cell, stream, tsStyleForm::kWithVersion); }

    void WriteGrid() {
        // Two sizes share the third number, 300 in the upper and 300 in the lower half, which
        // makes 19661100.
        Put({kLines, kLines, kTwips << 16 | kTwips, kTwips, kTwips});
        if (!IsOlderKind()) Put({0});  // Names are not restricted.
        for ([[maybe_unused]] const Axis axis : kBothAxes) {
            Put({1, 3, kTwips});  // Line 3 is hidden.
            stream.PutByte(false);
            if (version >= 2) Put({0});  // No titles.
        }
    }

    void WriteCell(tsCellPosition position) {
        const auto write_body = [&](VStream& body) {
            for (const Axis axis : kBothAxes) body.PutLong(position[axis]);
            // Each cell has to have content, which Furnish provides: a number in A1 and a formula
            // in A2.
            sheet.GetContent(position)->WriteToStream(body);
        };
        // The body is written once to measure it and once for good. The length is four more than
        // its size, so a body of 20 bytes gets 24.
        if (!IsOlderKind()) stream.PutLong(sizeof(int32_t) + Written(write_body).size());
        write_body(stream);
        // Of the samples, version 9 of the older kind gets beyond this: a byte that says a style
        // follows, and the style.
        if (version < 4) return;
        stream.PutByte(IsOlderKind());
        if (IsOlderKind()) PutStyle();
    }

    void WriteLists() {
        const tsDocumentStyles& styles = sheet.Styles();
        sheet.CellNames().Write(stream);
        styles.custom_formats.Write(stream);
        // An empty list, although the furnished sheet has borders.
        tsEdgeList().Write(stream);
        PutStyle();
        sheet.SavedSelection().Write(stream);
        styles.fonts.Write(stream);
        styles.input_filters.Write(stream);
        sheet.Pictures().WriteToStream(stream);
        Put({0});  // No print session.
        sheet.Printing().Settings().WriteToStream(stream);
        styles.range_styles.Write(stream);
        styles.style_sheets.Write(stream);
    }

    void WriteView() {
        constexpr size_t kFlagsAndColors = 20;
        // The parentheses make this 20 bytes of value 1, or 21 for the older kind, as true adds
        // one.
        stream.PutBlock(Bytes(kFlagsAndColors + IsOlderKind(), 1));
        PutStyle();
        Put({1, 1, 1, 2, 2, 1, 1});  // A selected range and the current cell.
        if (IsOlderKind()) Put({kLines, kLines});
    }
};

Sample OlderDocument(tsTessera& sheet, OSType magic, int32_t version, ByteOrder order) {
    const std::string kind = magic == native_format::kOlderMagic ? "older kind, version " : "version ";
    return MakeSample(kind + std::to_string(version), order, [&](VStream& stream) {
        OlderWriter{sheet, stream, magic, version}.Write();
    });
}

void AddFullDocuments(std::vector<Sample>& samples) {
    ScriptedArea area;
    FurnishFully(area);
    area.Run("SplitPaneRow $s 1 60 0 \n SplitPaneColumn $s 1 90 0");
    tsTessera& sheet = area.Sheet();
    FurnishPages(sheet);
    sheet.ShowLine(Axis::kRows, 6, false);
    sheet.SaveSelection();
    // One picture of each kind of data, so that both are in the document.
    sheet.Pictures().AddPictureFromData(At(L"B2"), std::make_unique<VPictData>(*MakeSmallMetafile()));
    sheet.Pictures().AddPictureFromData(At(L"A3"), MakeSmallMetafile());
    for (const ByteOrder order : {kLittle, kBig}) samples.push_back(Document("full", sheet, order));
}

void AddLinkedDocuments(std::vector<Sample>& samples) {
    ScriptedArea area;
    area.Run(R"(SetCellFormula $s 1 2 "=SUM(B1:B3) + 1")");
    area.Run("SplitPaneRow $s 1 60 0 \n SplitPaneColumn $s 1 90 0");
    area.Run("list = [1 2] \n InsertArrayColumns $s 2 1 [\"list\"]");
    area.Run("FreezePanes $s 0 \n SetAreaOption $s $Zoom 150");
    samples.push_back(Document("arrays", area.Sheet(), kLittle));

    area.Run("RemoveLinkedColumns $s 2 1 \n InsertFieldColumns $s 2 1 1 [1 1] [1 2] [\"\" \"\"]");
    // Called for its effect: it makes the session, which is then written with the document.
    std::ignore = area.Sheet().Printing().GetPrintSession();
    samples.push_back(Document("records and a printer", area.Sheet(), kBig));
}

void AddOlderDocuments(std::vector<Sample>& samples) {
    ScriptedArea area;
    area.Furnish();
    // The versions lie on both sides of the tests in OlderWriter: 1 has no titles, 3 has them, and
    // 9 is past the 4 from which cells have styles.
    samples.push_back(OlderDocument(area.Sheet(), native_format::kMagic, 1, kBig));
    samples.push_back(OlderDocument(area.Sheet(), native_format::kMagic, 3, kLittle));
    samples.push_back(OlderDocument(area.Sheet(), native_format::kOlderMagic, 3, kBig));
    samples.push_back(OlderDocument(area.Sheet(), native_format::kOlderMagic, 9, kLittle));
}

/// The first version, whose printer record has two lengths and is followed by another.
void WritePaddedSession(VStream& stream) {
    constexpr int32_t kRecordSize = sizeof(DEVMODEA);
    // What is not named here is zero, among it dmDriverExtra, so the record ends with the
    // structure. It is written as it lies in memory, which suits a little-endian stream.
    const DEVMODEA record = {.dmSize = kRecordSize, .dmFields = DM_COPIES | DM_ORIENTATION};
    for (const OSType number : {VPrintSession::kTag, 1u, FourCC("MPRI"), 4u, 0u, FourCC("WPRI"), 0u})
        stream.PutLong(number);
    stream.PutLong(kRecordSize);
    stream.PutBlock(&record, kRecordSize);
    stream.PutLong(0);
}

}  // namespace

std::vector<Sample> SampleDocuments() {
    std::vector<Sample> samples;
    // Each function closes its area before the next one opens another, as the end of a
    // ScriptedArea clears the host's variables for all.
    AddFullDocuments(samples);
    AddLinkedDocuments(samples);
    AddOlderDocuments(samples);
    return samples;
}

std::vector<Sample> SampleCellBlocks() {
    ScriptedArea area;
    FurnishFully(area);
    const auto write = [&](VStream& stream) {
        stream.CloseWriting();  // A cell block opens its stream itself.
        EXPECT_EQ(WriteCellBlock(area.Sheet(), stream, area.Sheet().GetSelection()), kNoError);
    };
    // The selection is read when the block is written, so this one has to be made before the
    // script selects two ranges.
    const Sample block = MakeSample("one range", kLittle, write);
    area.Run(kTwoRanges);
    return {block, MakeSample("two ranges", kLittle, write)};
}

std::vector<Sample> SamplePrintSettings() {
    const TestSheet sheet;
    FurnishPages(*sheet);
    const auto settings = [&](VStream& stream) { sheet->Printing().Settings().WriteToStream(stream); };
    const auto session = [&](VStream& stream) {
        settings(stream);
        sheet->Printing().GetPrintSession()->SaveToStream(stream);
    };
    const auto padded = [&](VStream& stream) {
        settings(stream);
        WritePaddedSession(stream);
    };
    return {MakeSample("settings", kLittle, settings), MakeSample("settings", kBig, settings),
            MakeSample("session", kLittle, session), MakeSample("session", kBig, session),
            MakeSample("padded session", kLittle, padded)};
}
