/*
 * Checks plain text and HTML, the two formats that carry what cells show and not their formulas.
 * Text is exported and imported, mostly on the same sheet, and compared byte by byte, which fixes
 * its separators, its character set and the treatment of marks in front. HTML is just exported.
 * SYLK is called in for contrast, where hidden contents or far cells go out that the other two
 * leave out or refuse.
 */
#include "model/borders/edge_list.h"
#include "support/exchanged_data.h"
#include "support/test_sheet.h"

using namespace document_kind;
using namespace std::string_literals;

TEST(PlainText, RowsGoOutAsShownAndComeBackAsConstants) {
    const TestSheet sheet;
    EXPECT_EQ(Exported(*sheet, kText), "");
    sheet.Enter(L"A1", L"1");
    sheet.Enter(L"B1", L"café\rau lait");
    sheet.Enter(L"B2", L"=A1*2");
    const std::string text = Exported(*sheet, kText);
    // A tab ends each field, also the last of a line, and a blank cell leaves its tab. The line
    // break within B1 goes out as a line feed alone, so it is not taken for the end of a row. The
    // letter é is the single byte E9.
    EXPECT_EQ(text, "1\tcaf\xE9\nau lait\t\r\n\t2\t\r\n");
    sheet->SavedSelection() = tsRangeList({Block(L"B2"), Block(L"A1")});
    EXPECT_EQ(Exported(*sheet, kText, tsExportScope::kExportRanges), "2\t\r\n1\t\r\n");

    // This cell is blank in the text, so it must be gone after the import: the data replace the
    // sheet and are not merged into it.
    sheet.Enter(L"A2", L"old");
    ASSERT_EQ(Import(*sheet, kText, text), kErrorNone);
    // The formula has become its result, the constant 2.
    EXPECT_EQ(sheet->GetCellNumber(At(L"B2")), 2);
    EXPECT_EQ(sheet.Typed(L"B1"), L"café\nau lait");
    EXPECT_EQ(sheet->GetCellData(At(L"A2")), nullptr);
}

// Which other program has written the file, and what it may have meant, is anyone's guess.
TEST(PlainText, FieldsAreReadWithoutGuessing) {
    const TestSheet sheet;
    // Numbers lose their leading zeros and exponents, but quotes stay as characters and do not
    // protect the line break between them: "a ends one row, and the next begins with a tab. The
    // two bytes of ü are taken as two characters, since no mark announces UTF-8, and go out
    // unchanged.
    ASSERT_EQ(Import(*sheet, kText, "007\t12E4\t\"5\"\t'5\t M\xC3\xBC\r\n\"a\r\n\tb\""s), kErrorNone);
    EXPECT_EQ(Exported(*sheet, kText),
              "7\t120000\t\"5\"\t'5\t M\xC3\xBC\t\r\n\"a\t\t\t\t\t\r\n\tb\"\t\t\t\t\r\n");
}

// Who remembers columns or all cells means what stands in them. Thousands of blank rows would follow, and a
// whole grid may have more positions than these formats can spell out.
TEST(PlainText, RememberedColumnsRowsAndSheetsEndWithTheLastUsedCellAsInHtml) {
    const TestSheet sheet;
    // Ten thousand million positions, so an export that visits all of them would not come to an
    // end in reasonable time.
    sheet->SetGridSize(100'000, 100'000);
    sheet.Enter(L"A1", L"1");
    sheet.Enter(L"C3", L"3");
    const auto exported = [&](const tsRange& remembered, OSType kind) {
        sheet->SavedSelection() = tsRangeList({remembered});
        return Exported(*sheet, kind, tsExportScope::kExportRanges);
    };
    // The used cells are A1:C3. A whole column ends at row 3, even column E, which has no
    // contents, and whole rows end at column C, even row 5. So the result may be blank, but it is
    // never longer than the data require.
    const std::pair<tsRange, const wchar_t*> cases[] = {
        {{3, 1, 3, kEndOfSheet}, L"C1:C3"}, {{1, 2, kEndOfSheet, 3}, L"A2:C3"},
        {tsRange::WholeSheet(), L"A1:C3"},  {{5, 1, 5, kEndOfSheet}, L"E1:E3"},
        {{1, 5, kEndOfSheet, 5}, L"A5:C5"},
    };
    for (const auto& [whole, used] : cases) {
        SCOPED_TRACE(testing::PrintToString(used));
        for (const OSType kind : {kText, kHtml})
            EXPECT_EQ(exported(whole, kind), exported(Block(used), kind));
    }
    EXPECT_EQ(exported(Block(L"C3:D4"), kText), "3\t\t\r\n\t\t\r\n") << "blank cells that were chosen stay";
}

// Both formats promise what the cells show.
TEST(PlainText, HiddenContentsStayOutOfItAndOfHtml) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"salary");
    sheet.Enter(L"B1", L"name");
    sheet->ApplyStyle(Block(L"A1"), {.hidden = tsFlag::kOn});
    // The hidden cell keeps its tab, so that the name stays in its column.
    EXPECT_EQ(Exported(*sheet, kText), "\tname\t\r\n");
    EXPECT_EQ(Exported(*sheet, kHtml).find("salary"), std::string::npos);
    // SYLK passes on the contents themselves, including those of hidden cells.
    EXPECT_NE(Exported(*sheet, kSylk).find("salary"), std::string::npos);
}

TEST(PlainText, OnlyACarriageReturnEndsALine) {
    const TestSheet sheet;
    // Wherever the line's end falls in what is read at once.
    for (const size_t length : {1, 0xFFFE, 0xFFFF, 0x10000, 0x30000}) {
        SCOPED_TRACE(length);
        const std::string first(length, 'x');
        // A carriage return ends the row, with or without a line feed behind it. A line feed alone
        // belongs to the cell, so "b\nc" is one field in row 3. The lengths around 0x10000 put the
        // two characters on either side of a 64K limit, where a pair could be mistaken for two
        // line ends.
        ASSERT_EQ(Import(*sheet, kText, first + "\r\n\rb\nc\t=1"), kErrorNone);
        // A very long text may be shown cut off, so the part to skip is the shorter of the two
        // lengths. The typed text below must still be complete.
        EXPECT_EQ(Exported(*sheet, kText).substr(std::min<size_t>(length, sheet.Shown(L"A1").size())),
                  "\t\t\r\n\t\t\r\nb\nc\t=1\t\r\n");
        EXPECT_EQ(sheet.Typed(L"A1").size(), length);
    }
    // The Macintosh kind of text has its own character set, in which é is 8E and not E9.
    ASSERT_EQ(Import(*sheet, FourCC("MTXT"), "caf\x8E"s), kErrorNone);
    EXPECT_EQ(sheet.Shown(L"A1"), L"café");
}

// Other spreadsheets begin a text so. With the mark in it, a number in A1 would be a text that totals miss.
TEST(PlainText, TheMarkOfUtf8IsNoContent) {
    const TestSheet sheet;
    ASSERT_EQ(Import(*sheet, kText, "\xEF\xBB\xBF"s + "12\tcaf\xC3\xA9\r\n"), kErrorNone);
    EXPECT_EQ(sheet->GetCellNumber(At(L"A1")), 12);
    EXPECT_EQ(sheet.Typed(L"B1"), L"café");
    // The byte F8 is not valid UTF-8, although the mark promises it. The text is then read byte by
    // byte, and the mark is still taken off.
    ASSERT_EQ(Import(*sheet, kText, "\xEF\xBB\xBFM\xF8"s + "bel\t7"), kErrorNone);
    EXPECT_EQ(sheet.Typed(L"A1"), L"Møbel") << "or all but its first letter is lost";
    ASSERT_EQ(Import(*sheet, kText, "\xEF\xBB\xBF"s), kErrorNone);
    EXPECT_EQ(Exported(*sheet, kText), "");
}

// The bytes of such a text would be rubbish in the cells.
TEST(PlainText, ATextInUtf16IsRefusedAndLeavesTheSheetAsItWas) {
    const TestSheet sheet;
    ASSERT_EQ(Import(*sheet, kText, "kept"s), kErrorNone);
    // The first two begin with a mark of either byte order, and the third is known by its zero
    // bytes alone. The suffix s keeps those zeros in the strings. In the third, \000 ends after
    // three digits, so the 7 behind it is a character.
    for (const std::string& text : {"\xFF\xFE"
                                    "x\0y\0"s,
                                    "\xFE\xFF\0x\0y"s, "x\0\t\0007\0\r\0\n\0"s})
        EXPECT_EQ(Import(*sheet, kText, text), kErrorBadDocumentKind);
    EXPECT_EQ(sheet.Typed(L"A1"), L"kept");
}

TEST(PlainText, TheGridGrowsAsFarAsTheData) {
    const TestSheet sheet;
    // 70000 line ends and 3000 tabs put the 7 in column 3001 of row 70001. The tab and the blank
    // line behind it must not make the grid any larger.
    ASSERT_EQ(Import(*sheet, kText, std::string(70000, '\r') + std::string(3000, '\t') + "7\t\r\r"),
              kErrorNone);
    EXPECT_EQ(sheet->GetGridEnd(), (tsCellPosition{3001, 70001}));
    EXPECT_EQ(sheet->GetCellNumber({3001, 70001}), 7);

    // Both formats spell out blank cells too, here about 210 million of them, and refuse. SYLK
    // names the position of the cell and needs one record.
    EXPECT_THROW(Exported(*sheet, kText), tsLanguageError);
    EXPECT_THROW(Exported(*sheet, kHtml), tsLanguageError);
    EXPECT_TRUE(Exported(*sheet, kSylk).ends_with("C;X3001;Y70001;K7\r\nE\r\n"));
}

TEST(Html, ACellCarriesItsSizeStyleAndBordersAndNoMarkupOfItsOwn) {
    const TestSheet sheet;
    const std::string head =
        "<html>\r\n<head>\r\n<meta http-equiv=Content-Type content=\"text/html; charset=windows-1252\">\r\n"
        "<meta name=Generator content=\"Tessera\"></head><body>\r\n";
    EXPECT_EQ(Exported(*sheet, kHtml), head + "</body></html>");

    sheet.Enter(L"A2", L"<é\r&  x");
    tsCellStyle style;
    // Row 1 takes the odd color and row 2 the even one. Red is in the lowest byte, so 0x0000FF is
    // red, and 0x030201 becomes #010203.
    style.back_color = {.even = 0x030201, .odd = 0x0000FF};
    // A font's name may hold any characters. Unescaped, the quote would end the attribute and the
    // bracket would end the tag.
    style.font.id = sheet->Styles().fonts.GetOrAdd(L"'><x");
    style.font.size = 36;
    SetStyleFace(style.font.face, 0b101);
    style.placement = {tsHorizontalAlignment::kRight, tsVerticalAlignment::kTop};
    sheet->ApplyStyle(Block(L"A1:A2"), style);
    sheet->SetLineSize(Axis::kRows, 1, 20);
    sheet->SetLineSize(Axis::kRows, 2, 50);
    // Lines belong to the edge before a cell: the one left of B1 comes out as the right border of
    // A1, and the one above A3 as the bottom border of A2.
    sheet->Edges().SetEdges(Axis::kColumns, Block(L"B1"), {2, 0, 0, 255});
    sheet->Edges().SetEdges(Axis::kRows, Block(L"A3"), {kBorderFirstDouble});

    const std::string font = "><p align=\"right\"><font face='&#39;&gt;&lt;x' size=7 color=black><b><u>";
    const std::string end = "</u></b></font></p></td>\r\n</tr>\r\n";
    // The empty A1 gets a non-breaking space as its content. In A2 the carriage return becomes a
    // br tag, and special characters become entities. The 36-point font is given as 7, the largest
    // size that HTML knows.
    EXPECT_EQ(
        Exported(*sheet, kHtml),
        head + "<table cellpadding=0 cellspacing=0 border=0 cols=1>\r\n" +
            "<tr>\r\n<td width=108 height=20 bgcolor=red valign=\"top\" style= \"border-right: 2px solid "
            "blue;\"" +
            font + "&nbsp;" + end + "<tr>\r\n<td width=108 height=50 bgcolor=\"#010203\" valign=\"top\"" +
            " style= \"border-bottom: double black;\"" + font + "&lt;&eacute;<br>&amp;  x" + end +
            "</table>\r\n</body></html>");
}
