// The native format, pinned by one document whose bytes are written out.
#include <sstream>

#include "graphics/pictures/image_data.h"
#include "model/allowed_names.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "sheet/content/header.h"
#include "sheet/content/sheet_document.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "support/saved_document.h"

namespace {

/// Neighbouring fields differ, so that no two can change places unnoticed.
constexpr tsCellStyle kStyle{
    .locked = tsFlag::kOn,
    .hidden = tsFlag::kOff,
    .spell_check = tsFlag::kOn,
    .fifth_flag = tsFlag::kOff,
    .wrap = tsFlag::kOn,
    .input_filter = 1,
    .back_color = {0x110001, 0x110002},
    .font = {.id = 1,
             .size = 9,
             .face = {tsFlag::kOn, tsFlag::kOff, tsFlag::kNotSet, tsFlag::kOn, tsFlag::kOn, tsFlag::kOff,
                      tsFlag::kOff},
             .text_color = {0x220001, 0x220002},
             .zero_color = {0x330001, 0x330002},
             .minus_color = {0x440001, 0x440002}},
    .placement = {tsHorizontalAlignment::kRight, tsVerticalAlignment::kTop, tsRotation::kUpsideDown},
    .formats = {
        .numeric = 4, .string = 5, .boolean = 6, .date_time = 7, .picture = 8, .forced_text = tsFlag::kOff}};

// The size tells the styles of the document apart: 9 is the style of cell D5, 10 the default cell,
// 11 the default header, 12 a range, 13 the style sheet and 14 the print style. Two of them stored
// in each other's place would thus show in the bytes.
tsCellStyle OfSize(uint16_t size) {
    tsCellStyle style = kStyle;
    style.font.size = size;
    return style;
}

void FurnishGrid(const TestSheet& sheet) {
    sheet->LineOptions(Axis::kColumns).auto_fit = true;
    sheet->LineOptions(Axis::kRows).auto_fit = false;
    sheet->SetLineCount(Axis::kColumns, 20);
    sheet->SetLineCount(Axis::kRows, 30);
    // Sizes are given in pixels and stored in twips, 15 to a pixel at 96 pixels an inch. The 21
    // here become 315, pinned as 3B01 with the low byte first, and the 52 become 780, pinned as
    // 0C03.
    sheet->SetBandSize(PanePart::kColumnHeader, 21);
    sheet->SetBandSize(PanePart::kRowHeader, 52);
    sheet->AllowedNames().SetRestriction(true);
    const VText title(L"T");
    for (const auto& [axis, standard, line, size] :
         {std::tuple{Axis::kColumns, 70, 2, 80}, {Axis::kRows, 18, 3, 40}}) {
        sheet->ResizeLine(axis, 0, standard);
        sheet->ResizeLine(axis, line, size);
        sheet->SetHeaderSettings(axis, line + 2, {.title = title, .page_break = true});
    }
    // Hiding row 3 keeps its size: the pinned record has 600 twips for its 40 pixels and then 00,
    // where the shown column 2 has 01.
    sheet->ShowLine(Axis::kRows, 3, false);
}

void FurnishContents(const TestSheet& sheet) {
    sheet.Enter(L"A2", L"2.5");
    sheet.Enter(L"B1", L"=A2*2");
    EXPECT_EQ(sheet.Shown(L"B1"), L"5");
    sheet.Enter(L"C4", L"\u00FC");
    sheet->SetCellStyleObject(At(L"D5"), MakeRef<tsStyleObject>(kStyle));
    sheet->AddCellName(At(L"A2"), L"N");
    sheet->Edges().SetEdges(Axis::kRows, Block(L"B3:D3"), {2, 10, 20, 30});
    sheet->Edges().SetEdges(Axis::kColumns, Block(L"E6:E7"), {3, 40, 50, 60});
    sheet->SavedSelection() = tsRangeList({Block(L"A2:C4")});

    tsDocumentStyles& styles = sheet->Styles();
    // Emptied first, so that F is the one font in the pinned list.
    styles.fonts.DeleteAll();
    styles.fonts.GetOrAdd(L"F");
    styles.custom_formats.GetOrAdd(L"0");
    styles.input_filters.GetOrAdd(L"9");
    styles.default_cell = OfSize(10);
    styles.default_header = OfSize(11);
    sheet->ApplyStyle(Block(L"F7:H12"), OfSize(12));
    sheet->SetStyleSheetStyle(sheet->GetOrAddStyleSheet(L"S"), OfSize(13));

    tsPictureList& pictures = sheet->Pictures();
    // Without data the picture is stored by its settings alone. Offset and size become twips as
    // the line sizes do: 1 and 2 pixels are pinned as 0F and 1E, 3 and 4 as 2D and 3C.
    pictures.GetPicture(pictures.AddPictureFromData(At(L"B5"), nullptr))->Settings() = {.anchor = At(L"B5"),
                                                                                        .offset = {1, 2},
                                                                                        .size = {3, 4},
                                                                                        .display_mode = 6,
                                                                                        .behind_cells = true,
                                                                                        .locked = true};
}

void FurnishPresentation(const TestSheet& sheet) {
    tsPrintSettings& print = sheet->Printing().Settings();
    print.style = OfSize(14);
    print.print_area = tsRangeList({Block(L"B3:D5")});
    print.margins = {11, 12, 13, 14};
    // Columns 1 to 2 and rows 3 to 4 are repeated. The document has the rows first, so the pinned
    // numbers run 3, 4, 1, 2.
    print.titles = {{1, 2}, {3, 4}};
    print.print_headers = print.compact = print.print_grid = true;
    print.centered = print.page_border = false;
    print.SetText(tsPageTextPosition::kTopRight, VText(L"H"));

    tsSheetSettings& settings = sheet->Settings();
    settings.grid_lines[Axis::kRows] = {.shown = true, .color = 0x550001, .pattern = 2};
    settings.grid_lines[Axis::kColumns] = {.shown = false, .color = 0x550002, .pattern = 3};
    sheet->SetScrollBars(Axis::kVertical, false, Relayout::kYes);
    // The row header of 52, column 1 with the default 70 and column 2 with 80 make 202, so the
    // pane ends exactly with column 2. A change to the sizes in FurnishGrid must be followed here,
    // and in the pinned origin of the next pane, 70 + 80 = 150 or 96 in hexadecimal.
    sheet->CreateSplit(Axis::kColumns, 1, 202);
    sheet->FreezePanes(/*restrict_editing=*/true);
    sheet->ShowHeaders(Axis::kColumns, false, /*force=*/true, tsFrozenLayout::kUpdate);
    // The current cell is not the first of the range, so the document must state it apart from the
    // selection.
    sheet->SetSelection(Block(L"C5:D6"), SelectionChange::kReplace, At(L"D5"), RedrawMode::kNone);
}

/// Groups of hexadecimal bytes; "*N" is N zeros.
void Put(Bytes& out, const std::string& groups) {
    std::istringstream words(groups);
    for (std::string word; words >> word;) {
        if (word.starts_with('*')) {
            out.resize(out.size() + std::stoul(word.substr(1)));
            continue;
        }
        // Two digits make a byte, so each group needs an even number of them; a single digit left
        // over would become a byte of its own. The spaces between groups are for the reader alone.
        for (size_t at = 0; at < word.size(); at += 2)
            out.push_back(static_cast<uint8_t>(std::stoul(word.substr(at, 2), nullptr, 16)));
    }
}

// The 62 bytes of kStyle, with the size as four digits, low byte first: 9 is "0900". Colours are
// turned round likewise, 0x110001 to 01001100. Where a style is stored by itself the callers put
// 0100 in front, which makes the 64 bytes that OlderDocument in the other test counts with; range
// styles and style sheets go without.
std::string StyleOfSize(const std::string& size) {
    return "010002010000 FFFF 0100 01001100 02001100 0100 " + size +
           " 4049 01002200 02002200 01003300 02003300 01004400 02004400 030102 40 0400 0500 0600 0700 0800";
}

/// On a screen of 96 pixels an inch.
Bytes PinnedDocument() {
    Bytes out;
    // Magic, version
    Put(out, "53534554 09000000");
    // Information: title, subject
    Put(out, "0100 01000000 02000000 74000000 01000000 02000000 73000000");
    // Author, company
    Put(out, "01000000 02000000 61000000 01000000 02000000 63000000");
    // Note
    Put(out, "01000000 02000000 6E000000");
    // Created, modified
    Put(out, "D107 0200 0300 04000000 D207 0500 0600 07000000");
    // Columns, rows; header sizes; default sizes; restricted
    Put(out, "14000000 1E000000 3B01 0C03 1A040000 0E010000 01000000");
    // Column sizes, titles
    Put(out, "01000000 02000000 B0040000 01 01000000 04000000 01000000 02000000 54000000");
    // Row sizes, titles
    Put(out, "01000000 03000000 58020000 00 01000000 05000000 01000000 02000000 54000000");
    // No linked range; four cells
    Put(out, "00000000 04000000");
    // A2
    Put(out, "1E000000 01000000 02000000 4C415656 0100 05000000 0000000000000440 00");
    // B1, with its result
    Put(out, "50000000 02000000 01000000 4D524F46 0300 00000000 00000000 00000000 00000000");
    // The formula's code
    Put(out, "2A000000 0E000500 01000704 FFFFFFFF 01000000 02020C02 04030000 00000000 00400000 01000800");
    // The code is 2A or 42 bytes long, 36 of them above and 6 here. The last 00 says that the cell
    // has no style of its own, where D5 below has 01. It is not counted in the size of the record,
    // 50 or 80 bytes.
    Put(out, "FDFF0700 18FC00");
    // C4
    Put(out, "26000000 03000000 04000000 4C415656 0100 08000000 02000000 01000000 02000000 FC000000 00");
    // D5, with a style
    Put(out, "12000000 04000000 05000000 54504D45 0100 01 44000000");
    // The 44 just before is the size of this style, 68 bytes: 4 for the size itself, 2 for the
    // 0100 and 62 for the fields.
    Put(out, "0100 " + StyleOfSize("0900"));
    // Cell names
    Put(out, "0200 01000000 01000000 02000000 01000000 02000000 4E000000");
    // Custom formats
    Put(out, "0100 0101 01000000 0001 0100 30 *81");
    // Borders between rows
    Put(out, "0100 01000000 020A141E 02000000 03000000 04000000 03000000");
    // Between columns
    Put(out, "01000000 0328323C 05000000 06000000 05000000 07000000");
    // Default cell style
    Put(out, "0100 " + StyleOfSize("0A00"));
    // Saved selection
    Put(out, "0100 01000000 01000000 02000000 03000000 04000000");
    // Fonts
    Put(out, "0100 0300 01000000 0200 0100 46 *121");
    // Input filters
    Put(out, "0100 0200 01000000 0100 0100 39 *121");
    // Pictures
    Put(out, "0100 01000000 0200 02000000 05000000 2D000000 3C000000 06 010001 0F000000 1E000000");
    Put(out, "00000000 00000000");
    // No print session; margins, options
    Put(out, "00000000 0100 0B00 0C00 0D00 0E00 0001010001");
    // Repeated rows, columns
    Put(out, "03000000 04000000 01000000 02000000");
    // Print area, style
    Put(out, "0100 01000000 02000000 03000000 04000000 05000000");
    Put(out, "0100 " + StyleOfSize("0E00"));
    // Page texts
    Put(out, "00000000 00000000 08000000 02000000 01000000 02000000 48000000 00000000 00000000 00000000");
    // Range styles
    Put(out, "0100 01000000 06000000 07000000 08000000 0C000000");
    Put(out, StyleOfSize("0C00"));
    // Style sheets
    Put(out, "0100 0200 01000000 0100 0100 53 *81");
    Put(out, StyleOfSize("0D00"));
    // Grid lines; pictures, page breaks; headers; scroll bars
    Put(out, "01 00 0100 0203 01005500 02005500 0100 0001 0100");
    // Default header style
    Put(out, "0100 " + StyleOfSize("0B00"));
    // Selection, current cell
    Put(out, "01000000 03000000 05000000 04000000 06000000 04000000 05000000");
    // Frozen panes
    Put(out, "49505346 19060000 0101 00000000 007D0000 95000000 007D0000");
    // The panes' origins
    Put(out, "02000000 02000000 00000000 96000000 02000000 00000000 00000000");
    // Pane columns
    Put(out, "49505356 3C060000 02000000 02000000 C900 5602 02000000 00 02000000 01 02000000 00");
    // Pane rows
    Put(out, "49505348 48060000 00000000");
    // Page breaks
    Put(out, "424C4F43 58060000 01000000 04000000 42574F52 68060000 01000000 05000000");
    // Preferences; the end
    Put(out, "53465250 78060000 01000100 64000000 *24");
    // A block is a tag of four letters, the position of its end and its content. The pane columns
    // end at 063C and the pane rows, 12 bytes long, at 0648. A byte added or removed anywhere
    // ahead therefore changes the ends of all blocks after it, and these must be corrected by
    // hand.
    return out;
}

TEST(NativeFormat, IsWrittenAsPinned) {
    const TestSheet sheet;
    // Blocks state their ends as positions, which count these texts.
    sheet->Document().info.SetTitle(L"t");
    sheet->Document().info.SetSubject(L"s");
    sheet->Document().info.SetAuthor(L"a");
    sheet->Document().info.SetCompany(L"c");
    sheet->Document().info.SetNote(L"n");
    // The grid comes first, because the split made in FurnishPresentation is measured by its
    // column sizes.
    FurnishGrid(sheet);
    FurnishContents(sheet);
    FurnishPresentation(sheet);
    EXPECT_EQ(Body(Saved(sheet)), Body(PinnedDocument()));
}

TEST(NativeFormat, IsReadAsPinned) {
    const TestSheet sheet;
    ASSERT_EQ(Load(sheet, PinnedDocument()), kErrorNone);
    const tsDocInfo& info = sheet->Document().info;
    // Each text is a single letter of its own, so the joined string shows at once which two fields
    // have changed places.
    std::wstring texts;
    for (const VText& text :
         {info.GetTitle(), info.GetSubject(), info.GetAuthor(), info.GetCompany(), info.GetNote()})
        texts += text.ToWide();
    EXPECT_EQ(texts, L"tsacn");
    // The month is the 0200 after the year in the creation date, and the hour the 07000000 that
    // ends the modification date.
    EXPECT_EQ(info.GetCreationDate().GetDate().month, 2);
    EXPECT_EQ(info.GetModificationTime().GetHour(), 7);
    EXPECT_EQ(Body(Saved(sheet)), Body(PinnedDocument()));
}

}  // namespace
