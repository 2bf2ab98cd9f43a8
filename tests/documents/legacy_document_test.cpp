/*
 * Imports sample documents of the older format and checks the cells, layout and print settings
 * that arrive in the sheet. The same expectations serve several versions, both byte orders and,
 * for the cells, a sheet that was saved in the current format and loaded again. Other tests change
 * single bytes of a sample to see what is accepted and what is refused. The last one converts
 * formula code directly, without a document, and compares the text.
 */
#include "documents/legacy/legacy_formula.h"
#include "graphics/print/print_session.h"
#include "model/borders/edge_list.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "support/exchanged_data.h"
#include "support/legacy_sample.h"
#include "support/printer_defaults.h"
#include "support/saved_document.h"
#include "support/test_sheet.h"

namespace {

using document_kind::kLegacy;
using namespace std::string_literals;

// The version matters only for the colour of odd rows, so one set of expectations covers the
// imported sheets and the converted one.
void ExpectCellsOfSample(const TestSheet& sheet, uint16_t version) {
    EXPECT_EQ(sheet->GetGridEnd(), At(L"IV8190"));
    EXPECT_EQ(sheet.Typed(L"B1"), L"=$A$1*rate");
    EXPECT_EQ(sheet.Shown(L"B1"), L"84.0");
    EXPECT_EQ(sheet.Shown(L"IV8190"), L"café");
    EXPECT_EQ(sheet->GetLineTitle(Axis::kColumns, 2), L"Total");
    EXPECT_EQ(sheet->GetLineTitle(Axis::kRows, 3), L"Total");
    // Row 4 has no title of its own and falls back to its number.
    EXPECT_EQ(sheet->GetLineTitle(Axis::kRows, 4), L"4");

    const tsCellStyle styled = sheet->GetCellStyle(At(L"B1"));
    EXPECT_EQ(styled.font.size, 14);
    EXPECT_EQ(styled.locked, tsFlag::kOn);
    EXPECT_EQ(styled.placement.horizontal, tsHorizontalAlignment::kRight);
    EXPECT_EQ(styled.back_color.odd, version < 15 ? 0xFFFFFFu : 0xEEEEEEu);
    EXPECT_EQ(sheet->GetCellStyle(At(L"A8190")).formats.date_time, 4);
    const tsCellStyle plain = sheet->GetCellStyle(At(L"A1"));
    // The id in a style must lead to a font in the sheet's own list; a right size alone would not
    // show that.
    EXPECT_NE(sheet->Styles().fonts.FindById(plain.font.id), nullptr);
    EXPECT_EQ(plain.font.size, 11);
    EXPECT_EQ(plain.font.minus_color, tsColorPair::Both(0x0000FF));
}

void ExpectLayoutOfSample(const TestSheet& sheet) {
    EXPECT_EQ(sheet->GetColumnWidth(1, Zoom::kUnzoomed), 80);
    EXPECT_EQ(sheet->GetColumnWidth(2, Zoom::kUnzoomed), 200);
    EXPECT_EQ(sheet->GetRowHeight(3, Zoom::kUnzoomed), 40);
    EXPECT_EQ(sheet->GetRowHeaderWidth(Zoom::kUnzoomed), 44);
    EXPECT_EQ(sheet->GetCurrentCell(), At(L"B3"));
    EXPECT_EQ(sheet->GetSelection(), std::vector{Block(L"B2:C3")});
    EXPECT_EQ(sheet->Settings().grid_lines.vertical.color, 0x7F7F7Fu);
    EXPECT_EQ(sheet->Edges().GetLineAt(Axis::kRows, At(L"B4")), (tsBorderLine{6, 255, 0, 0}));
    EXPECT_EQ(sheet->Edges().GetLineAt(Axis::kColumns, At(L"B3")).style, 2);

    ASSERT_EQ(sheet->Pictures().GetCount(), 1);
    const tsPictureSettings& picture = sheet->Pictures().GetPicture(1)->Settings();
    EXPECT_EQ(picture.anchor, At(L"C5"));
    EXPECT_EQ(picture.size, (PerAxis<double>{96, 96}));

    const tsPrintSettings& printing = sheet->Printing().Settings();
    EXPECT_EQ(printing.print_area.GetRanges(), std::vector{Block(L"A1:D5")});
    EXPECT_EQ(printing.GetText(tsPageTextPosition::kBottomCenter).value_or(VText()), L"Page #p");
    EXPECT_TRUE(printing.print_headers && !printing.centered && printing.compact && !printing.page_border);
    const auto [left, top, right, bottom] = printing.margins;
    // Four different numbers, so that two sides mixed up on import would be noticed.
    EXPECT_EQ((std::array<int, 4>{left, top, right, bottom}), (std::array{22, 11, 44, 33}));
}

}  // namespace

TEST(LegacyDocument, EveryVersionAndByteOrderReadsTheSame) {
    const PrinterDefaults printer_defaults;
    // One sheet, so that nothing of a document may stay for the next.
    const TestSheet sheet;
    // These versions lie on both sides of two differences: only version 4 brings no saved
    // selection, and only 15 has its own colour for odd rows.
    for (const uint16_t version : {4, 9, 14, 15}) {
        for (const ByteOrder order : {ByteOrder::kNative, ByteOrder::kBigEndian}) {
            SCOPED_TRACE(testing::Message() << version << " " << static_cast<int>(order));
            // The sample has no page border. Setting one first shows that the import replaces the
            // settings of the sheet instead of keeping what it finds.
            sheet->Printing().Settings().page_border = true;
            ASSERT_EQ(Import(*sheet, kLegacy, LegacySample(version, order)), kErrorNone);
            ExpectCellsOfSample(sheet, version);
            ExpectLayoutOfSample(sheet);
            EXPECT_EQ(sheet->SavedSelection().IsEmpty(), version < 5);
        }
    }
    // The sheet still holds the last sample, version 15, which is why the cells are compared with
    // that version after saving and loading.
    const TestSheet converted;
    ASSERT_EQ(Load(converted, Saved(sheet)), kErrorNone);
    ExpectCellsOfSample(converted, 15);
}

TEST(LegacyDocument, ItsCellsMayBeJoined) {
    constexpr std::string_view kJoined = "OARA";
    constexpr size_t kHeaderSize = 8;
    Bytes document = LegacySample(15, ByteOrder::kBigEndian);
    const auto chunk = std::search(document.begin(), document.end(), kJoined.begin(), kJoined.end());
    // The header is a tag and a big-endian number of four bytes each, so index 7 is the lowest
    // byte of the number. It now announces the one byte inserted behind the header. This must come
    // before the insertion, which makes the iterator invalid.
    chunk[kHeaderSize - 1] = 1;
    document.insert(chunk + kHeaderSize, 0);
    const TestSheet sheet;
    ASSERT_EQ(Import(*sheet, kLegacy, document), kErrorNone);
    EXPECT_EQ(sheet->GetCellStyle(At(L"C9")).grid_join, tsFlag::kOn);
}

TEST(LegacyDocument, DamageIsRefusedBeforeTheSheetIsTouched) {
    const Bytes sound = LegacySample(15, ByteOrder::kBigEndian);
    // The offset counts from the first letter of the tag: 0 spoils the tag itself, 4 the highest
    // byte of the big-endian number after it, which 0xFF makes negative.
    const struct {
        std::string_view tag;
        size_t offset;
        TSLanguageErrorKind error;
    } kCases[] = {
        {"Obss", 0, kErrorBadLegacyHeader}, {"Obss", 4, kErrorBadLegacyHeader},
        {"REC ", 0, kErrorDamagedData},     {"MIDC", 8, kErrorDamagedData},   // The count.
        {"LINK", 4, kErrorDamagedData},                                       // A negative length.
        {"DATA", 21, kErrorDamagedData},    {"NAME", 12, kErrorDamagedData},  // Offsets into pools.
        {"PICT", 0, kErrorDamagedData},     {"PREF", 0, kErrorNone},
    };
    for (const auto& [tag, offset, error] : kCases) {
        Bytes damaged = sound;
        // Each tag must occur in the sample, as the result of the search is used without a check.
        // The first place found is the one changed.
        std::search(damaged.begin(), damaged.end(), tag.begin(), tag.end())[offset] = 0xFF;
        const TestSheet sheet;
        // Tells a refused import from an accepted one: the entry has to survive the former and to
        // be gone after the latter, as with "PREF", whose spoiled tag is no error.
        sheet.Enter(L"Z1", L"before");
        EXPECT_EQ(Import(*sheet, kLegacy, damaged), error) << tag << offset;
        EXPECT_EQ(sheet.Shown(L"Z1"), error == kErrorNone ? L"" : L"before") << tag << offset;
    }
}

TEST(LegacyFormula, TheTextMeansWhatTheCodeDoes) {
    // A name is the letter C, a byte with its length and its characters.
    const std::string a = "C\1a", b = "C\1b", c = "C\1c", minus = "\xD0";
    // The suffix s keeps the zero bytes, at the first of which a plain literal would end. Both
    // words of "above" have their top bit set and count from the formula's cell: seen from C3,
    // 0xFFFF is one row up and 0x8000 the same column, hence C2. The zeros of "a1" give $A$1 from
    // anywhere.
    const std::string a1 = "\0\0\0\0"s, above = "\xFF\xFF\x80\0"s;
    // In the code, operators follow their operands. For a b + c * the sum is made first and then
    // becomes the left side of the product, so it needs parentheses: (a+b)*c. They are left out
    // where the text means the same without them, as in a+b-c for a b c - +. In the last two cases
    // operands are missing, and () takes their place.
    const std::pair<std::string, std::wstring_view> kCases[] = {
        {"c" + a1 + "c" + above + "+", L"=$A$1+C2"},
        {a + b + "+" + c + "*", L"=(a+b)*c"},
        {a + b + c + "*+", L"=a+b*c"},
        {a + b + c + "-+", L"=a+b-c"},
        {a + b + c + "/*", L"=a*b/c"},
        {a + b + c + "--", L"=a-(b-c)"},
        {a + b + c + "//", L"=a/(b/c)"},
        {a + b + c + "\xD6*", L"=a*(b÷c)"},
        {a + b + c + "\\" + a + "**", L"=a*(b\\c*a)"},
        {a + b + c + "<=", L"=a=(b<c)"},
        {a + b + "+%", L"=(a+b)%"},
        {a + "%" + b + "-", L"=a%-b"},
        {a + b + minus + "&", L"=a&(-b)"},
        {a + minus + b + "^", L"=(-a)^b"},
        {a + b + minus + "^", L"=a^(-b)"},
        {a + b + "^" + minus, L"=-(a^b)"},
        {a + minus + b + "*", L"=-a*b"},
        {a + "\xC2i!x", L"=NOT (a)"},
        {a + "RD\xB9I+", L"=a+IF(RANDOM;NOW;PI)"},
        {"\xA7\2" + a1 + above + a1 + a1, L"=SUM($A$1:C2;$A$1)"},
        {a + "L" + a1 + a1 + above + above, L"=LOOKUP(a;$A$1;C2)"},
        {"B\1s\3a\"b\xA9\3Run\2", L"=Run(True;'a\"b')"},
        {"s\6'\"a\"'b" + a + "*", L"=(\"'\"+'\"a\"'+\"'b\")*a"},
        {"C\5x_y_z", L"=x.y_z"},
        {"n\x3F\xFF\xC0\0\0\0\0\0\0\0"s, L"=1.5"},
        {"d\0\0\0\0\0\1\x51\x80"s, L"=!01/02/1904!"},
        {"t\0\0\0\0\0\1\x51\x81"s, L"=†00:00:01†"},
        // Code that does not add up.
        {a + b + "+\xFE" + c + "*", L"=a+b;()"},
        {a + "+", L"=()+a"},
    };
    // The cell matters only to relative references, such as the C2 in the first case. The date and
    // time cases hold seconds: 0x15180 is 86400, one day after the start of 1904, and 0x15181
    // shows as one second past midnight.
    for (const auto& [code, text] : kCases)
        EXPECT_EQ(legacy::ConvertLegacyFormula(code, ByteOrder::kBigEndian, At(L"C3")), text);
}
