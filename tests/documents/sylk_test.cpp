/*
 * Checks what SYLK export writes and what import makes of it, with records held in strings. The
 * fixture keeps one sheet: export is compared as text, and import is checked through typed
 * entries, shown texts, value kinds and styles. The producer named in the ID record decides how
 * formulas are understood, so several tests read the same records once as foreign and once as our
 * own. Round trips go from a local source sheet into the fixture's sheet. Tests that change the
 * host's syntax or attach linked columns undo this before they end.
 */
#include <sstream>

#include "core/scope_exit.h"
#include "devhost/services/alerts.h"
#include "documents/sylk/sylk_import.h"
#include "documents/sylk/sylk_palette.h"
#include "documents/sylk/sylk_records.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/host_syntax.h"
#include "model/styles/display_format.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/undo/undo_manager.h"
#include "support/exchanged_data.h"
#include "support/processor_time.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_sheet.h"
#include "values/numbers.h"

namespace {

using document_kind::kSylk;

class Sylk : public testing::Test {
protected:
    /// The records after the header.
    std::string Cells() const {
        // Cuts after the last picture record: rfind finds the line break before the last "P;", and
        // the next line break ends that record. Without any such record npos + 1 wraps to 0, and
        // just the first line is dropped.
        const std::string all = Exported(*sheet_, kSylk, tsExportScope::kExportRanges);
        return all.substr(all.find('\n', all.rfind("\nP;") + 1) + 1);
    }
    TSLanguageErrorKind Read(const std::string& records, const std::string& producer = "TESSERA") const {
        // Records are parted by a bare carriage return and need none at their end, since the one
        // before E is added here. The default producer stands for our own files, whose formulas
        // are read by other rules than those of "Other".
        return Import(*sheet_, kSylk, "ID;P" + producer + "\r" + records + "\rE");
    }
    void ExpectTyped(std::initializer_list<std::pair<const wchar_t*, const wchar_t*>> cells) const {
        for (const auto& [cell, text] : cells) EXPECT_EQ(sheet_.Typed(cell), text);
    }

    const TestSheet sheet_;
};

}  // namespace

TEST_F(Sylk, CellsGoOutRowByRow) {
    EXPECT_EQ(Cells(), "E\r\n");
    sheet_.Enter(L"A1", L"100000");
    sheet_.Enter(L"C1", L"=IF(A1>1;\"a;b\";$A$1)");
    sheet_.Enter(L"A2", L"3/1/1900");
    sheet_.Enter(L"B2", L"6:00:00");
    sheet_.Enter(L"B3", L"'007");
    sheet_.Enter(L"C3", L"12/31/1899");
    // X and Y are left out while they stay the same: B3 follows B2, so its record names Y3 alone,
    // and a cell whose F record has already moved there names neither. References are relative to
    // the cell, so A1 seen from C1 is RC[-2], and a semicolon within a text is doubled. 3/1/1900
    // is day 61, and 6:00:00 a quarter of a day. 12/31/1899 lies before day 1 and goes out as a
    // text.
    EXPECT_EQ(Cells(),
              "C;X1;Y1;K100000\r\nC;X3;K\"a;;b\";EIF(RC[-2]>1,\"a;;b\",R1C1)\r\n"
              "F;P19;X1;Y2\r\nC;K61\r\nF;P35;X2\r\nC;K0.25\r\n"
              "C;Y3;K\"007\"\r\nC;X3;K\"12/31/1899\"\r\nE\r\n");
    // The blocks go out in the order of the selection, not of the sheet, and the empty B1 leaves
    // no record.
    sheet_->SavedSelection() = tsRangeList({Block(L"B3"), Block(L"A1:B1")});
    EXPECT_EQ(Cells(), "C;X2;Y3;K\"007\"\r\nC;X1;Y1;K100000\r\nE\r\n");
}

// To formulas they are seconds, but 28800 is no time to another program.
TEST_F(Sylk, TimesOfLinkedRecordsGoOutAsTimes) {
    const SampleDatabase database;
    sheet_->Links().AttachColumns(
        1, SampleDatabase::kSuppliers,
        MakeRecordColumns(SampleDatabase::kSuppliers, 1,
                          std::vector<tsRecordSource>{{SampleDatabase::kOpens, {}}}));
    // The 28800 seconds are divided by the 86400 of a day, which gives a third, and the cell gets
    // picture 35, the one for times.
    EXPECT_TRUE(Cells().starts_with("F;P35;X1;Y1\r\nC;K0.33333333333333\r\n")) << Cells();
    // The fixture's sheet outlives the local database, so the document with the links is replaced
    // while the database still exists.
    StartNewDocument(*sheet_);
}

TEST_F(Sylk, PicturesKeepTheirNumbersBesideCustomFormats) {
    sheet_->Styles().custom_formats.GetOrAdd(L"0;E0");
    std::istringstream records(Exported(*sheet_, kSylk));
    std::vector<std::string> pictures;
    for (std::string record; std::getline(records, record);) {
        // Drops the three characters "P;P" in front and the carriage return that getline leaves at
        // the end. "P;Pm/d/yyyy\r" has 12 characters, of which 8 remain.
        if (record.starts_with("P;P")) pictures.push_back(record.substr(3, record.size() - 4));
    }
    // F records refer to pictures by position, counted from 0. The fixed ones fill 0 to 39, so the
    // custom format must come behind them as number 40. If it came earlier, the numbers 19 and 35
    // would mean other formats.
    ASSERT_EQ(pictures.size(), 41u);
    EXPECT_EQ(pictures[17], R"("Positive";;"Negative";;"Zero")");
    EXPECT_EQ(pictures[19], "m/d/yyyy");
    EXPECT_EQ(pictures[35], "hh:mm:ss");
    EXPECT_EQ(pictures[40], "0;;E0");
}

TEST_F(Sylk, WhatGoesOutComesBack) {
    // Extremes of what a cell can hold: numbers that need all their digits, texts that look like
    // numbers or consist of separators, line breaks, a formula that fails and one that cannot be
    // parsed.
    const std::wstring kEntries[] = {L"-1.5E-300",
                                     L"0.30000000000000004",
                                     L"True",
                                     L"3/1/2100",
                                     L"13:30:15",
                                     L"'007",
                                     L"''x",
                                     L"a;;b;",
                                     L"two\rlines",
                                     std::wstring(2000, L';'),
                                     L"=A1+1",
                                     L"=ROUND(A2;1)",
                                     L"=IF(A3;PI;\"a;\rb\")",
                                     L"=1/0",
                                     L"=1+;"};
    const TestSheet source;
    // Formats that say nothing about the values, and must not change them.
    tsCellStyle as_time, as_date;
    as_time.formats.date_time = 17;
    as_date.formats.date_time = 3;
    // The formats are crossed on purpose: A4 holds a date under a time format, and A5 a time under
    // a date format.
    source->ApplyStyle(Block(L"A1:A4"), as_time);
    source->ApplyStyle(Block(L"A5:A6"), as_date);
    const auto cell_of = [&](const std::wstring& entry) {
        // Works out the row from the entry's address, so it must be given an element of kEntries
        // itself and not a copy. The first element gives A1.
        return L"A" + std::to_wstring(&entry - kEntries + 1);
    };
    for (const std::wstring& entry : kEntries) source.Enter(cell_of(entry), entry);

    ASSERT_EQ(Import(*sheet_, kSylk, Exported(*source, kSylk)), kErrorNone);
    for (const std::wstring& entry : kEntries) {
        const tsCellPosition cell = At(cell_of(entry));
        // The kind is compared as well as the number, since a date, a time and a plain number
        // could agree in the number alone. Numbers must match to the last bit, without a
        // tolerance.
        EXPECT_EQ(sheet_->GetValueKindAt(cell), source->GetValueKindAt(cell)) << entry;
        EXPECT_EQ(sheet_->GetCellNumber(cell), source->GetCellNumber(cell)) << entry;
        EXPECT_EQ(sheet_.Typed(cell_of(entry)), source.Typed(cell_of(entry)));
    }
}

TEST_F(Sylk, AFormulaHasOneMeaningEverywhere) {
    // Each formula is typed in A1, so A9 is written as R[+8]C. Where programs may disagree about
    // the order of operations, parentheses are written: -A9^2 goes out as -(R[+8]C^2), and 2^A9^2
    // as (2^R[+8]C)^2. They remain when the formula is read back. The two characters <> between
    // operands are the unequal sign, but in front of a name they are the lozenge.
    static constexpr struct {
        const wchar_t* typed;
        const char* written;
        const wchar_t* read;
    } kFormulas[] = {
        {L"=A9<>1", "R[+8]C<>1", L"=A9\u22601"},
        {L"=A9\u22651", "R[+8]C>=1", L"=A9>=1"},
        {L"=A9\u22641", "R[+8]C<=1", L"=A9<=1"},
        {L"=\u25CArate+1", "<>rate+1", L"=\u25CArate+1"},
        {L"=-A9^2", "-(R[+8]C^2)", L"=-(A9^2)"},
        {L"=1-A9^2", "1-R[+8]C^2", L"=1-A9^2"},
        {L"=2^A9^2*3", "(2^R[+8]C)^2*3", L"=(2^A9)^2*3"},
        {L"=2*-A9^2", "2*(-R[+8]C)^2", L"=2*(-A9)^2"},
        {L"=IF(A9;-SUM(A9;1)^2;-(2)^3%)", "IF(R[+8]C,-(SUM(R[+8]C,1)^2),-((2)^3%))",
         L"=IF(A9;-(SUM(A9;1)^2);-((2)^3%))"},
    };
    for (const auto& [typed, written, read] : kFormulas) {
        SCOPED_TRACE(typed);
        const TestSheet source;
        source.Enter(L"A1", typed);
        const std::string records = Exported(*source, kSylk);
        // The field's letter in front and the line's end behind make sure that the whole formula
        // is compared and not a part of it.
        EXPECT_NE(records.find(";E" + std::string(written) + "\r\n"), std::string::npos) << records;
        ASSERT_EQ(Import(*sheet_, kSylk, records), kErrorNone);
        EXPECT_EQ(sheet_.Typed(L"A1"), read);
    }
}

TEST_F(Sylk, OtherProgramsBindASignMoreTightlyThanAPower) {
    // A sign in front of an operand goes with it before the power does, so -A1^2 is (-A1)^2, or 9
    // for 3. The minus of 1-A1^2 stands between two operands and is left as it is. The sign may be
    // followed by a blank or a parenthesis, signs may be nested, and "-(" within a text must not
    // be touched.
    const std::string records =
        "C;X1;Y1;K3\rC;X2;E-RC[-1]^2\rC;X3;E1-RC[-2]^2\rC;X4;EIF(TRUE,- SUM(R1C1,\"-(\")^2^1,-1)\r"
        "C;X5;E-(-R1C1^2)^3\rC;X6;E\"a\"\"b\"";
    ASSERT_EQ(Read(records, "Other"), kErrorNone);
    ExpectTyped({{L"B1", L"=(-A1)^2"},
                 {L"C1", L"=1-A1^2"},
                 {L"D1", L"=IF(TRUE;(-SUM($A$1;\"-(\"))^2^1;-1)"},
                 {L"E1", L"=(-((-$A$1)^2))^3"},
                 {L"F1", L"='a\"b'"}});
    EXPECT_EQ(sheet_.Shown(L"B1"), L"9");
    // The same records under our own name: the power comes first, and -(3^2) is -9.
    ASSERT_EQ(Read(records), kErrorNone);
    EXPECT_EQ(sheet_.Shown(L"B1"), L"-9");
}

TEST_F(Sylk, ADateWithATimeKeepsBoth) {
    const VDate day({31, 12, 2026});
    // Moments are counted in seconds, and 3661 is one hour, one minute and one second. A1 has no
    // format of its own, B1 has one for times that would hide the day, and C1 is midnight, whose
    // serial number has no fraction and could be taken for a plain date.
    const std::pair<const wchar_t*, int64_t> kMoments[] = {
        {L"A1", day.GetSeconds() + 3661}, {L"B1", day.GetSeconds() + 3661}, {L"C1", day.GetSeconds()}};
    const TestSheet source;
    source->ApplyStyle(Block(L"B1"), {.formats = {.date_time = kFormatFirstTime}});
    source->ApplyStyle(Block(L"D1"), {.formats = {.date_time = kFormatShortDateAndTime}});
    for (const auto& [cell, moment] : kMoments)
        source->SetCellValue(At(cell), std::make_unique<VLong8>(moment));
    source->SetCellValue(At(L"D1"), day.Clone());
    ASSERT_EQ(Import(*sheet_, kSylk, Exported(*source, kSylk)), kErrorNone);
    for (const auto& [cell, moment] : kMoments) {
        SCOPED_TRACE(cell);
        EXPECT_EQ(sheet_->GetValueKindAt(At(cell)), ValueKind::kLong8);
        EXPECT_EQ(sheet_->GetCellValueCopy(At(cell))->GetLong8(), moment);
    }
    EXPECT_EQ(sheet_->GetValueKindAt(At(L"D1")), ValueKind::kDate) << "though its format has a time";
    EXPECT_EQ(sheet_.Shown(L"A1"), L"12/31/2026 01:01:01");
}

// A price times 1.125 became one times 1125 in Germany.
TEST_F(Sylk, FormulasOfOtherProgramsHaveTheirOwnDecimalSign) {
    // The lambda runs before exchange assigns anything, so it copies the syntax that is still in
    // force and changes just the two separators.
    const tsHostSyntax saved = std::exchange(gHostSyntax, [] {
        tsHostSyntax german = gHostSyntax;
        german.decimal_separator = L',';
        german.thousands_separator = L'.';
        return german;
    }());
    // This syntax is global. It must be put back even when an assertion leaves the test early, or
    // later tests would read numbers in the German way.
    const ScopeExit back([&] { gHostSyntax = saved; });
    // References come in both styles, A1 and R1C1. Within a field the doubled semicolon is a
    // single one, here the separator of arguments. The point in 1.125 must be read as a decimal
    // sign although the host's is a comma.
    const std::string records =
        "C;X1;Y1;K10\rC;X2;EROUND(A1*1.125;;2)\rC;X3;ESUM($A$1:B1)*2.5\rC;X4;EROUND(R1C1*1.125,2)";
    ASSERT_EQ(Read(records, "Other"), kErrorNone);
    ExpectTyped(
        {{L"B1", L"=ROUND(A1*1,125;2)"}, {L"C1", L"=SUM($A$1:B1)*2,5"}, {L"D1", L"=ROUND($A$1*1,125;2)"}});
    // What stood at A1 lands on B3, so references move by one column and two rows, even absolute
    // ones: $A$1 becomes $B$3.
    InsertSylkAtCell(*sheet_, "ID;POther\r" + records + "\rE", {.cell = At(L"B3")});
    ExpectTyped({{L"C3", L"=ROUND(B3*1,125;2)"}, {L"D3", L"=SUM($B$3:C3)*2,5"}});
}

TEST_F(Sylk, DaysCountFrom1900AsIfItWereALeapYear) {
    // Dates are given as day, month and year. Day 60 is 29 February 1900, which the calendar does
    // not have, so from 1 March 1900 on the numbers are one higher than a true count of days.
    const std::pair<int32_t, DateRecord> kDays[] = {{1, {1, 1, 1900}},     {60, {29, 2, 1900}},
                                                    {61, {1, 3, 1900}},    {367, {1, 1, 1901}},
                                                    {45356, {5, 3, 2024}}, {73110, {1, 3, 2100}}};
    for (const auto& [serial, date] : kDays) {
        SCOPED_TRACE(serial);
        EXPECT_EQ(sylk::DateToSylkSerial(date), serial);
        EXPECT_EQ(sylk::SylkSerialToDate(serial), date);
    }
    EXPECT_FALSE(sylk::SylkSerialToDate(0));
}

TEST_F(Sylk, CellRecordsAreReadFieldByField) {
    // Records may end with or without a line feed, and fields may come in any order. A missing X
    // or Y keeps its last value, also one set by an F record. Of K and E the later one counts
    // here: C2 becomes a formula, while A2 becomes the constant 1. X0 is no column and its record
    // is passed over, and so is what follows the E record.
    ASSERT_EQ(Read("C;Y1;X1;K5\r\nC;X2;K6\rC;X3;N;K7;S;R1;C1\rC;Y2;K1;ESUM(R1C1,RC[-1])\rC;X1;ESUM(1);K1\r"
                   "F;P19;X1;Y3\rC;K\"text\"\rF;P19;X2\rC;K1E99\rC;X0;K1\r"
                   "NN;Nrate;ER1C2\rNN;Nrange;ER1C1:R1C2\rC;X3;Erate*2\rE\rC;X9;K1"),
              kErrorNone);
    // The name stands for two cells, and so it does not become the name of a cell. "rate" stands
    // for B1 alone, so C3 gives 6 * 2 = 12.
    EXPECT_FALSE(sheet_->CellNames().FindCellByName(L"range"));
    ExpectTyped({{L"A1", L"5"},
                 {L"B1", L"6"},
                 {L"C1", L"7"},
                 {L"C2", L"=SUM($A$1;B2)"},
                 {L"A2", L"1"},
                 {L"A3", L"text"},
                 {L"I3", L""}});
    // B3 has a date's picture, but 1E99 is far beyond any date and must stay a number.
    EXPECT_EQ(sheet_->GetCellNumber(At(L"B3")), 1e99);
    EXPECT_EQ(sheet_.Shown(L"C3"), L"12");
    // Importing a document replaces the old one and leaves no undo step, unlike an insertion.
    EXPECT_FALSE(sheet_->UndoMgr().CanUndo());
}

TEST_F(Sylk, APlusBehindAColumnIsASumUnlessTheFileIsOurOwn) {
    const std::string records = "C;X2;Y2;ER[-1]C+1\rC;Y3;EIF(R1C+1>0,\"C+1\",R1C1)";
    ASSERT_EQ(Read(records, "Other"), kErrorNone);
    // R[-1]C is the cell above in the same column, and the plus adds to its value. The "C+1"
    // within quotes stays a text.
    ExpectTyped({{L"B2", L"=B1+1"}, {L"B3", L"=IF(B$1+1>0;\"C+1\";$A$1)"}});
    ASSERT_EQ(Read(records), kErrorNone);
    // Here C+1 names column 1 itself, so the same record in B2 refers to $A1 and adds nothing.
    ExpectTyped({{L"B2", L"=$A1"}});
}

TEST_F(Sylk, FormatRecordsShapeTheSheet) {
    ASSERT_EQ(Read("P;PGeneral\rP;FArial;M240;SI;L3\rF;SDSLM1;F%0C;X2;Y2\rF;P3;C4\rF;M300;R3\rF;SD;M300;R4\r"
                   "F;W1 2 0\rF;G;L2\rO;M\rC;X2;Y2;K50"),
              kErrorNone);
    const tsCellStyle style = sheet_->GetCellStyle(At(L"B2"));
    EXPECT_EQ(*sheet_->Styles().fonts.FindById(style.font.id), L"Arial");
    EXPECT_EQ(style.font.size, 12);
    EXPECT_EQ(GetStyleFace(style.font.face), 0b11);
    EXPECT_EQ(style.font.text_color, tsColorPair::Both(0x0000FF));
    EXPECT_EQ(style.back_color, tsColorPair::Both(0xC6C6C6));
    EXPECT_EQ(style.placement.horizontal, tsHorizontalAlignment::kCenter);
    EXPECT_EQ(sheet_.Shown(L"B2"), L"50%");
    EXPECT_TRUE(sheet_->Edges().GetLineAt(Axis::kColumns, At(L"B2")).IsSet());
    EXPECT_EQ(sheet_->GetCellStyle(At(L"D999")).formats.numeric, 3);
    EXPECT_EQ(sheet_->GetRowHeight(3, Zoom::kUnzoomed), 20);
    EXPECT_EQ(sheet_->GetRowHeight(4, Zoom::kUnzoomed), sheet_->GetRowHeight(5, Zoom::kUnzoomed));
    // A width of 0 does not make the column vanish; 4 remain.
    EXPECT_EQ(sheet_->GetColumnWidth(2, Zoom::kUnzoomed), 4);
    // Kept for the end of the test, where a default width of 20 characters must give more than
    // this.
    const int32_t narrow = sheet_->GetColumnWidth(5, Zoom::kUnzoomed);
    EXPECT_FALSE(sheet_->Settings().grid_lines.vertical.shown || sheet_->IsAutoRecalc());

    // This file has no P records, so the numbers of its pictures must be understood without a
    // list: 26 shows 0.5 as noon.
    ASSERT_EQ(Read("F;P26;X1;Y1\rC;K0.5\rF;P14;F%2G;X2\rC;K0.19\rF;P13;X3\rC;K0.19", "WXL"), kErrorNone);
    EXPECT_EQ(sheet_.Shown(L"A1"), L"12:00:00");
    EXPECT_TRUE(sheet_->IsAutoRecalc()) << "this one has no word on it";
    for (const wchar_t* rate : {L"B1", L"C1"}) EXPECT_EQ(sheet_.Shown(rate), L"0.19") << "0% would show";
    EXPECT_EQ(sylk::FindNearestPaletteIndex(0x008400), 18);

    // The D field sets the default for cells and columns without a format of their own, so E5 is
    // checked, which no record mentions.
    ASSERT_EQ(Read("F;DG0R20;X1;Y1\rC;K1"), kErrorNone);
    EXPECT_EQ(sheet_->GetCellStyle(At(L"E5")).placement.horizontal, tsHorizontalAlignment::kRight);
    EXPECT_GT(sheet_->GetColumnWidth(5, Zoom::kUnzoomed), narrow);
}

// A few bytes set the widths of all columns, and there may be thousands of such fields.
TEST_F(Sylk, WideSpansOfColumnsCostNoMoreThanNarrowOnes) {
    std::string records;
    // Set column by column, this would be 9000 * 16384, or about 147 million steps. A span has to
    // be handled as one piece.
    for (int field = 0; field < 9000; ++field) records += "F;W1 16384 9\r";
    // Processor time, so that other programs running on the machine do not make the test fail.
    const double start = ProcessorSeconds();
    ASSERT_EQ(Read(records + "F;W3 4 20\rC;X16384;K1"), kErrorNone);
    EXPECT_LT(ProcessorSeconds() - start, 5);
    const auto width = [&](int32_t column) { return sheet_->GetColumnWidth(column, Zoom::kUnzoomed); };
    // The later field for columns 3 and 4 splits the wide span, and the columns on both sides of
    // it must keep their width.
    EXPECT_EQ(width(2), width(16384));
    EXPECT_GT(width(3), width(2));
    EXPECT_EQ(width(3), width(4));
    EXPECT_EQ(width(5), width(2));
}

TEST_F(Sylk, DataThatCannotBeTakenLeavesTheSheetAlone) {
    sheet_.Enter(L"A1", L"kept");
    // A file needs its ID record to be taken for SYLK. The list of customers begins with the same
    // two letters and still has to be refused.
    EXPECT_EQ(Import(*sheet_, kSylk, std::string("C;X1;Y1;K1")), kErrorNotSylk);
    EXPECT_EQ(Import(*sheet_, kSylk, std::string()), kErrorNotSylk);
    EXPECT_EQ(Import(*sheet_, kSylk, std::string("ID;Name;Street\r\n1;Miller;Mill Lane\r\n")), kErrorNotSylk)
        << "a list of customers";
    // The number exceeds 32 bits and must be reported as outside, not wrap around to some valid
    // column. The same holds for the row of a name.
    EXPECT_EQ(Read("C;X99999999999999;K1"), kErrorColumnOutside);
    EXPECT_EQ(Read("NN;Nfar;ER300000000C1"), kErrorRowOutside);
    // An insertion reports its failure by an exception, where Import returns an error.
    EXPECT_THROW(InsertSylkAtCell(*sheet_, "C;K1", {At(L"A1")}), tsLanguageError);
    EXPECT_EQ(sheet_.Shown(L"A1"), L"kept");

    // Far positions within the limits are taken, and a span of widths that runs past the last
    // column does not make the import fail.
    ASSERT_EQ(Read("C;X5000;Y200000000;K1\rF;W1 99999999999 5"), kErrorNone);
    EXPECT_EQ(sheet_->GetCellNumber({5000, 200000000}), 1);
}

// Other programs may leave out the last record, and the end of the last line. So may a download that broke
// off.
TEST_F(Sylk, APersonHearsOfAMissingEnd) {
    auto& alerts = TestHost().Get<devhost::Alerts>();
    for (const auto& [end, shown] : {std::pair{"\r\nE", 0u}, {"\r\n", 1u}, {"", 1u}}) {
        // Empties the list, so that the count below covers this import alone.
        alerts.TakeShown();
        // The last record is read even when the text stops right behind it, so K12 is kept in all
        // three cases. The alert does not turn the import into an error.
        ASSERT_EQ(Import(*sheet_, kSylk, "ID;PX\r\nC;X1;Y1;K12" + std::string(end)), kErrorNone);
        EXPECT_EQ(sheet_->GetCellNumber(At(L"A1")), 12);
        EXPECT_EQ(alerts.TakeShown().size(), shown) << end;
    }
}

TEST_F(Sylk, AnInsertionIsOneUndoStep) {
    sheet_.Enter(L"A1", L"=SUM(C1:D9)");
    sheet_.Enter(L"C2", L"100");
    sheet_.Enter(L"C3", L"1000");
    // The data fill two columns and two rows. Placed at C2, its X2;Y2 is D3, and $A$1 and the name
    // "first" move to C2.
    const std::string data = "ID\rF;SD;X1;Y1\rC;K1\rC;X2;Y2;E$A$1*2\rNN;Nfirst;ER1C1\rE";
    const auto expect_inserted = [&] {
        // Two rows of data add one row to the sheet, below the current one: the 100 in C2 is
        // overwritten, and the 1000 moves from C3 to C4. A1 then adds up 1 + 2 + 1000.
        ExpectTyped({{L"C2", L"1"}, {L"D3", L"=$C$2*2"}, {L"C3", L""}, {L"C4", L"1000"}});
        EXPECT_EQ(sheet_.Shown(L"A1"), L"1003");
        EXPECT_EQ(sheet_->CellNames().FindCellByName(L"first"), At(L"C2"));
        EXPECT_EQ(sheet_->GetCellStyle(At(L"C2")).font.face[kFaceBold], tsFlag::kOn);
    };
    InsertSylkAtCell(*sheet_, data, {.cell = At(L"C2"), .insert_rows = true});
    expect_inserted();
    EXPECT_EQ(sheet_->GetSelection(), std::vector{Block(L"C2:D3")});

    // A single undo takes back cells, row, name and style together, and the sum is 100 + 1000
    // again.
    sheet_->UndoMgr().Undo();
    ExpectTyped({{L"C2", L"100"}, {L"C3", L"1000"}, {L"D3", L""}});
    EXPECT_EQ(sheet_.Shown(L"A1"), L"1100");
    EXPECT_TRUE(sheet_->CellNames().IsEmpty());
    EXPECT_EQ(sheet_->GetCellStyle(At(L"C2")).font.face[kFaceBold], tsFlag::kOff);
    sheet_->UndoMgr().Redo();
    expect_inserted();
}

// A method that hears of the selection may select something else.
TEST_F(Sylk, AnInsertionClearsTheCellsThatItFillsAndNoOthers) {
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    for (const wchar_t* cell : {L"A1", L"C2"}) sheet.SetCellValue(At(cell), std::make_unique<VText>(cell));
    const RecordingMethod method(L"GoHome", [&] {
        // The method removes itself first, since selecting A1 on the next line changes the
        // selection again and would call it once more.
        sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kSelectionChanged), L"");
        sheet.SetCurrentCell(At(L"A1"), ScrollIntoView::kNo, RedrawMode::kNone);
        return devhost::Value();
    });
    sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kSelectionChanged), method.Name());
    // The data span C2:D2 with nothing in their first column, so C2 is cleared and D2 filled. A1,
    // which the method has made the current cell meanwhile, must keep its text.
    InsertSylkAtCell(sheet, "ID\rC;X2;Y1;K7\rE", {.cell = At(L"C2")});
    for (const auto& [cell, text] : {std::pair{L"A1", L"A1"}, {L"C2", L""}, {L"D2", L"7"}})
        EXPECT_EQ(sheet.GetCellText(At(cell)), text);

    // A locked cell is not filled, and the insertion passes without an exception.
    sheet.ApplyStyle(Block(L"E5"), {.locked = tsFlag::kOn});
    InsertSylkAtCell(sheet, "ID\rC;X1;Y1;K7\rE", {.cell = At(L"E5")});
    EXPECT_EQ(sheet.GetCellText(At(L"E5")), L"");
}

// Not their results, which may be missing or not computed yet.
TEST_F(Sylk, FormulasOfEveryProgramAreCompiled) {
    for (const char* producer : {"TESSERA", "Other", ""}) {
        SCOPED_TRACE(producer);
        // The file claims 0 as the result of both formulas. A3 must show 10 + 20 instead, whoever
        // wrote the file and even if no producer is named.
        ASSERT_EQ(
            Read("C;X1;Y1;K10\rC;Y2;K20\rC;Y3;K0;ESUM(R1C1:R2C1)\rC;Y4;K0;EMEDIAN(R1C1:R2C1)", producer),
            kErrorNone);
        EXPECT_EQ(sheet_.Shown(L"A3"), L"30");
        ExpectTyped({{L"A3", L"=SUM($A$1:$A$2)"}, {L"A4", L"=MEDIAN($A$1:$A$2)"}});
    }
}

// Files that Tessera itself has written.
TEST_F(Sylk, SemicolonsWithinQuotesNeedNotBeDoubled) {
    // A quote followed by a semicolon need not end the text: in A2 a blank comes next, and the
    // text goes on. In A4 the second quote belongs to the text, and the third ends it before the
    // field E. Doubled semicolons still count as one.
    ASSERT_EQ(Read("C;X1;Y1;K\"x;y; z\";EIF(RC[1]=0,\"a;b\",\";\")\rC;Y2;K\"\"x\"; y;;z\"\rC;Y3;K\";\"\r"
                   "C;Y4;K\"5\"\";E'5\"'"),
              kErrorNone);
    ExpectTyped({{L"A1", L"=IF(B1=0;\"a;b\";\";\")"}, {L"A2", L"\"x\"; y;z"}, {L"A3", L";"}});
    EXPECT_EQ(sheet_.Shown(L"A4"), L"5\"");
}

TEST_F(Sylk, ATextIsInQuotesOfEitherKind) {
    // Just the outer pair is taken off, so quotes of the other kind inside remain. Quoted digits
    // stay a text, and a closing quote may be missing.
    ASSERT_EQ(Read("C;X1;Y1;K\"'a'\"\rC;Y2;K'\"b\"'\rC;Y3;K'12'\rC;Y4;K'c"), kErrorNone);
    const std::pair<const wchar_t*, const wchar_t*> texts[] = {
        {L"A1", L"'a'"}, {L"A2", L"\"b\""}, {L"A3", L"12"}, {L"A4", L"c"}};
    for (const auto& [cell, text] : texts) {
        EXPECT_EQ(sheet_.Shown(cell), text);
        EXPECT_EQ(sheet_->GetValueKindAt(At(cell)), ValueKind::kString);
    }
}

TEST_F(Sylk, ReadsWhatOtherProgramsWrite) {
    for (const char* name : {"libreoffice.slk", "gnumeric.slk"}) {
        SCOPED_TRACE(name);
        ASSERT_EQ(Import(*sheet_, kSylk, Fixture(name)), kErrorNone);
        EXPECT_EQ(sheet_.Shown(L"A2"), L"a;b");
        EXPECT_EQ(sheet_->GetCellNumber(At(L"B3")), -2.25e20);
        EXPECT_EQ(sheet_.Shown(L"B4"), L"3");
        EXPECT_EQ(sheet_.Shown(L"D4"), L"x;y");
        // B4 shows that B2 is 1.5, which is too small to change -2.25e20 in double precision. So
        // the sum equals B3 exactly.
        EXPECT_EQ(sheet_->GetCellNumber(At(L"C4")), -2.25e20);
        ExpectTyped({{L"B4", L"=B2*2"}, {L"C4", L"=SUM($B$2:B3)"}, {L"D4", L"=IF(B2>1;\"x;y\";\"n\")"}});
    }
}
