/*
 * Checks linked ranges, blocks of rows whose cells are not stored in the sheet but come from
 * database records, host arrays or methods of the host. A test fills items_, variables_ or
 * methods_, attaches columns through links_ and compares what cells and formulas show with what
 * the host holds, or counts how often the host was asked. Changes in the host arrive with
 * host_links_.Notify(); while the host is busy the rows wait, and links_.RefreshIfDue() catches
 * up. Tests that wrap or refuse services of the host, or define methods, have to put things back,
 * because the host outlives them.
 */
#include "abi/host_array.h"
#include "abi/mac_layer/memory.h"
#include "devhost/database/sample_photos.h"
#include "devhost/services/alerts.h"
#include "devhost/services/pictures.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "model/host_refusals.h"
#include "model/stored_form.h"
#include "model/styles/styled_text.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/search.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/host_data_fixture.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sort_records.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/view/text_range.h"
#include "support/canvas.h"
#include "support/test_area.h"
#include "values/numbers.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

// Adds to the host fixture a method called Squares and short ways to attach columns, draw cells
// and store a range. links_ refers into sheet_, which is a member of the base class and therefore
// built before this class's members and destroyed after them.
class LinkedRange : public HostDataTest {
protected:
    using Call = std::pair<int32_t, int32_t>;

    // A source of table 0 names no field: the second number is then the kind of the values, here
    // reals, and the method named beside it fills them in.
    static tsRecordSource Squares() {
        return {{0, static_cast<int16_t>(HostKind::kReal)}, VText(L"Squares")};
    }

    LinkedRange() {
        // Called with the first record wanted as argument 4 and the number of records as argument
        // 5. It fills an array that has its size already: asked for two records from the third on,
        // it writes 9 and 16. Each call is noted in calls_, so that tests can tell which rows were
        // asked for.
        methods_.Define(L"Squares", [this](const std::vector<Value>& arguments) {
            const int32_t first = arguments[4].AsLong();
            calls_.emplace_back(first, arguments[5].AsLong());
            Value& array = variables_.At(L"__TS_XR__");
            for (int32_t index = 1; index <= array.Size(); ++index) {
                const int32_t record = first + index - 1;
                VEngine::SetArrayElementReal(array.Record(), index, record * record);
            }
            // Runs after the array is filled, so that a test can replace the values, or read and
            // change the sheet from within the method.
            if (in_method_) in_method_();
            return Value();
        });
    }
    // The host would otherwise keep a function that refers to a destroyed test.
    ~LinkedRange() override { methods_.Remove(L"Squares"); }

    // Attaches columns of table 1 side by side, from column A on.
    void LinkRecords(int32_t first_row, const std::vector<tsRecordSource>& sources) {
        links_.AttachColumns(first_row, 1, MakeRecordColumns(1, 1, sources));
    }
    // Puts names in column A, prices in B and times in C. Record n shows item n, 10 n and 60 n
    // seconds.
    void LinkFields(int32_t first_row) { LinkRecords(first_row, {{kName, {}}, {kPrice, {}}, {kReady, {}}}); }
    // Arrays belong to no table, which the 0 says. They begin in row 1, the first name in column
    // A.
    void LinkArrays(const std::vector<VText>& names) {
        links_.AttachColumns(1, 0, MakeArrayColumns(*sheet_, 1, names, std::nullopt));
    }
    /// In a bound cell, of a record that is not saved then.
    void EnterPriceOfFirstItem(double price) {
        AddItems(3);
        LinkFields(1);
        // A bound cell writes to the current record, so the first one has to be current before the
        // price is entered.
        items_.Goto(1);
        EXPECT_TRUE(sheet_->SetFieldCell(At(L"E9"), kPrice));
        EXPECT_TRUE(sheet_->SetCellValue(At(L"E9"), std::make_unique<VReal>(price)));
    }

    /// Draws a cell as the first pane does.
    void Draw(tsCellPosition cell) {
        Canvas canvas(100, 20);
        const tsCellStyle style = sheet_->GetCellStyle(cell);
        // Passes the pane on. With it the range fetches the rows in view together and keeps them,
        // which reading a cell's text alone does not ask for.
        sheet_->GetContent(cell)->Draw({*sheet_, canvas, cell, style, {0, 0, 100, 20}, &Pane()});
        EXPECT_FALSE(canvas.Ink().IsEmpty());
    }
    VCellScrolledView& Pane() { return *VCellView::GetPartView(sheet_->GetCurrentPane()); }

    [[nodiscard]] Bytes Stored() const { return StoredForm(*links_.GetRange()); }
    // Makes a range from its stored bytes. The byte order has to be set before reading, and bytes
    // that end too early make the constructor throw.
    static std::shared_ptr<tsLinkedRange> Read(const Bytes& bytes) {
        VPtrStream stream(bytes);
        stream.SetByteOrders(ByteOrder::kBigEndian);
        stream.OpenReading();
        return std::make_shared<tsLinkedRange>(stream);
    }

    devhost::Methods& methods_ = TestHost().Get<devhost::Methods>();
    tsSheetLinks& links_ = sheet_->Links();
    // The first record and the number of records of each call of Squares, in the order of the
    // calls.
    std::vector<Call> calls_;
    std::function<void()> in_method_;
};

TEST_F(LinkedRange, RowsAndFormulasFollowTheSelection) {
    AddItems(3);
    sheet_.Enter(L"B1", L"Price");
    // Stands right below the title, where the list begins. The three records push it down to B5
    // instead of covering it.
    sheet_.Enter(L"B2", L"End");
    LinkFields(2);
    sheet_.Enter(L"E1", L"=SUM(B2:B4)");
    // The larger of 10 and 20, plus 10, makes 30.
    sheet_.Enter(L"F1", L"=MAX(B2:B3)+B2");
    EXPECT_EQ(Column(2, 5), L"Price|10|20|30|End");
    EXPECT_EQ(sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"F1"), L"60 30");
    // To formulas a time of a record is its number of seconds, although the cell shows it with
    // colons.
    EXPECT_EQ(sheet_->GetCellNumber(At(L"C2")), 60);
    EXPECT_NE(sheet_.Shown(L"C2").find(L':'), std::wstring::npos);
    // The seconds of a time count in a total as they do by themselves.
    sheet_.Enter(L"G1",
                 L"=TEXT(SUM(C2:C4))+' '+TEXT(C2+C3+C4)+' '+TEXT(AVERAGE(C2:C3))+' '+TEXT(MAX(C2:C4))");
    // 60 + 120 + 180 makes 360 both ways, the average of the first two is 90, and the largest is
    // 180.
    EXPECT_EQ(sheet_.Shown(L"G1"), L"360 360 90 180");

    AddItems(1);
    host_links_.Notify();
    // The new record gets a row of its own, so what stands below moves on to B6.
    EXPECT_EQ(Column(2, 6), L"Price|10|20|30|40|End");

    // A busy host puts off the change of rows: End stays in B6 although only three records are
    // selected now.
    items_.settings.idle = false;
    items_.Select([](const devhost::Record& record) { return record[1].AsReal() > 10; });
    host_links_.Notify();
    links_.RefreshIfDue();
    EXPECT_EQ(sheet_.Shown(L"B6"), L"End");
    items_.settings.idle = true;
    links_.RefreshIfDue();
    EXPECT_EQ(Column(2, 5), L"Price|20|30|40|End");
    // The first two prices are 20 and 30 now, so the formula gives 30 + 20.
    EXPECT_EQ(sheet_.Shown(L"F1"), L"50");

    links_.CloseUpLinkedColumns(1, 3);
    EXPECT_FALSE(links_.GetRange());
    // The columns are empty after the range is gone, but the rows stay, and so does the text below
    // them.
    EXPECT_EQ(Column(2, 5), L"Price||||End");
}

// 8 o'clock became 28800 in a copy, and in the sheet itself once it was converted. And only as that was it
// found.
TEST_F(LinkedRange, TimesStayTimesWhereverTheyAreTaken) {
    AddItems(2);
    LinkFields(1);
    sheet_.Select(Block(L"C1:C2"));
    CopySelection(*sheet_);
    sheet_.Select(L"G1");
    PasteClipboard(*sheet_, {});
    EXPECT_EQ(Column(7, 2), L"00:01:00|00:02:00");
    // The search goes through the stored cells first and the linked ones after them. That is how
    // C2 can follow G2 without starting over.
    EXPECT_EQ(FindNext(*sheet_, {.text = tsSearchText{VText(L"00:02:00")}}, At(L"G2"), false), At(L"C2"));
    ConvertToValues(*sheet_);
    // The cells are ordinary ones now and still have to be times, not 60 and 120.
    EXPECT_EQ(Column(3, 2), L"00:01:00|00:02:00");
}

// What a method gives as a time shows as the number that it is.
TEST_F(LinkedRange, TimesOfAMethodStayNumbers) {
    // The method gives its times through an array of longs, so 3600 is a plain number by the time
    // the sheet gets it.
    methods_.Define(L"Seconds", [this](const std::vector<Value>&) {
        VEngine::SetArrayElementLong(variables_.At(L"__TS_XL__").Record(), 1, 3600);
        return Value();
    });
    AddItems(1);
    LinkRecords(1, {{{0, static_cast<int16_t>(HostKind::kTime)}, VText(L"Seconds")}});
    const std::wstring shown = Column(1, 1);
    ConvertToValues(*sheet_);
    // Compares the text before and after the conversion, which must not turn the number into
    // 01:00:00.
    EXPECT_EQ(shown + L' ' + Column(1, 1), L"3600 3600");
    methods_.Remove(L"Seconds");
}

TEST_F(LinkedRange, MayShowAPartOfTheSelection) {
    AddItems(5);
    LinkFields(1);
    // From the second record on, three of them. The rows still begin in row 1.
    links_.SetLinkedWindow(2, 3);
    EXPECT_EQ(Column(2, 5), L"20|30|40||");
    EXPECT_TRUE(sheet_->SetCellValue(At(L"B2"), std::make_unique<VReal>(35)));
    // Row 2 of a window that begins at record 2 is record 3. The entry has to go there and not to
    // the record with the number of the row.
    EXPECT_EQ(items_.Selected(3)[1].AsReal(), 35);
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(items_.Selected(3)[1].AsReal(), 30);
    links_.LoadRecordOf(At(L"B3"));
    EXPECT_EQ(items_.Position(), 4);
    // A count of -1 means all records from the fourth on, here two.
    links_.SetLinkedWindow(4, -1);
    EXPECT_EQ(Column(2, 3), L"40|50|");
    // Begins after the last of the five records, which leaves no rows rather than failing.
    links_.SetLinkedWindow(6, 1);
    EXPECT_EQ(Column(2, 1), L"");
    // Two zeros end the window and show the whole selection again.
    links_.SetLinkedWindow(0, 0);
    EXPECT_EQ(Column(2, 5), L"10|20|30|40|50");
}

TEST_F(LinkedRange, FormulasNameTheFirstAndLastRecordAndReadAroundThem) {
    AddItems(3);
    sheet_.Enter(L"B1", L"5");
    sheet_.Enter(L"B2", L"15");
    LinkFields(2);
    // The average passes over the names in column A and is (10 + 20 + 30) / 3 = 20. The sum
    // includes the 5 above the list and gives 65. B5 is the 15 that the records have pushed down,
    // so the smallest value is 10.
    sheet_.Enter(L"E1", L"=TEXT(AVERAGE(A{1}:B{N}))+' '+TEXT(SUM(B1:B{N}))+' '+TEXT(MIN(B2:B5))+' '+A{N}");
    // 15 lies between the prices 10 and 20. The search stops at the first value that is not
    // smaller, 20, beside which stands item 2.
    sheet_.Enter(L"F1", L"=LOOKUP(B5;B1:B4;A1:A4)");
    sheet_.Enter(L"G1", L"=VARIANCE(B1:B2)");
    // Covers a stored 5 and a linked 10: both lie 2.5 from their mean, and 2.5 squared is 6.25.
    EXPECT_EQ(sheet_.Shown(L"G1"), L"6.25");
    EXPECT_EQ(sheet_.Shown(L"E1") + L'|' + sheet_.Shown(L"F1"), L"20 65 10 item 3|item 2");

    // A change of the stored cell alone has to reach a formula whose range is mostly linked.
    sheet_.Enter(L"B1", L"6");
    EXPECT_EQ(sheet_.Shown(L"E1"), L"20 66 10 item 3");
    AddItems(1);
    host_links_.Notify();
    // {N} means the fourth record now. The average is 25, and the sum is 6 + 100.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"25 106 10 item 4");
}

TEST_F(LinkedRange, ManySearchesFetchTheirColumnOnce) {
    constexpr int32_t kSearches = 10;
    AddItems(300);
    LinkFields(1);
    // Rows that fit themselves need the texts of their cells, and that would work out the formulas
    // outside the counted part.
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    sheet_.Enter(L"H200", L"7");
    sheet_.Enter(L"F1", L"2000");
    sheet_.Enter(L"F2", L"item 3");
    for (int32_t row = 1; row <= kSearches; ++row) {
        // The price 2000 is that of record 200, beside which H200 holds the 7.
        sheet_.Enter(L"I" + std::to_wstring(row), L"=LOOKUP(F1;B1:B300;H1:H300)");
        sheet_.Enter(L"J" + std::to_wstring(row), L"=LOOKUP(F2;A3:A300;B3:B300)");
    }
    const int fetches = database_.fetch_count;
    // Lives as long as the searches. Within it they share what has been fetched, so ten searches
    // cost as much as one.
    const StCalcRequest request;
    for (int32_t row = 1; row <= kSearches; ++row) EXPECT_EQ(sheet_->GetCellText({9, row}), L"7");
    // The search for 2000 ends at record 200, so the column is fetched in parts until the price is
    // found.
    EXPECT_EQ(database_.fetch_count - fetches, 3) << "a part at a time";
    for (int32_t row = 1; row <= kSearches; ++row) EXPECT_EQ(sheet_->GetCellText({10, row}), L"30");
    // The second group adds one fetch for the names, whose match is the first row of the range,
    // and one for the price beside it.
    EXPECT_EQ(database_.fetch_count - fetches, 3 + 1 + 1) << "with the answer";
}

TEST_F(LinkedRange, FormulasBesideTheirRecordsFetchThemTogether) {
    AddItems(300);
    LinkFields(1);
    sheet_.Enter(L"E1", L"=B1*2+C1*0");
    sheet_.Select(L"E1:E300");
    FillCurrentRange(*sheet_, Axis::kRows);
    sheet_.Enter(L"G1", L"=SUM(E1:E300)");
    // Gives up the results so far, so that the sum below has to work out all 300 formulas.
    sheet_->Recalculate(tsRecalculation::kAll);
    const int fetches = database_.fetch_count;
    // Each formula gives 20 n, and 20 * (300 * 301 / 2) is 300 * 301 * 10.
    EXPECT_EQ(sheet_->GetCellNumber(At(L"G1")), 300 * 301 * 10);
    // One fetch per formula and column would be 600. What is fetched has to grow with each
    // request, for both columns.
    EXPECT_LE(database_.fetch_count - fetches, 2 * 10) << "more and more of each column";
}

TEST_F(LinkedRange, SearchesAndTotalsSeeWhatAMethodHasJustChanged) {
    variables_.Set(L"sizes", Value::RealArray({1, 2, 9}));
    // Changes the array in the middle of a formula, between two reads of the same cells.
    methods_.Define(L"Grow", [this](const std::vector<Value>&) {
        variables_.Set(L"sizes", Value::RealArray({1, 6, 9}));
        return Value::Real(0);
    });
    LinkArrays({VText(L"sizes")});
    sheet_.Enter(L"F1", L"5");
    sheet_.Enter(L"E1", L"=LOOKUP(F1;A1:A3;A1:A3)*100+Grow(0)+LOOKUP(F1;A1:A3;A1:A3)");
    // The first search for 5 finds 9 among 1, 2 and 9. After Grow the array is 1, 6 and 9, so the
    // second one finds 6: 900 + 0 + 6. What was fetched for the first search must not serve the
    // second.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"906");
    // Working out the formula above has changed the array, so the next one needs the old values
    // back.
    variables_.Set(L"sizes", Value::RealArray({1, 2, 9}));
    sheet_.Enter(L"E1", L"=SUM(A{1}:A{N})*100+Grow(0)+SUM(A{1}:A{N})");
    // 1 + 2 + 9 is 12 before the method runs and 1 + 6 + 9 is 16 after it: 1200 + 16.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"1216");
    methods_.Remove(L"Grow");
}

// Each record's share of the total, or the balance down to it, would otherwise read all records for each of
// them.
TEST_F(LinkedRange, TotalsBesideTheRecordsReadEachOfThemOnce) {
    constexpr int32_t kFormulas = 10;
    AddItems(100);
    LinkFields(1);
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    for (int32_t row = 1; row <= kFormulas; ++row) {
        const std::wstring number = std::to_wstring(row);
        // Three shapes: one fixed range that all rows share, a running total, and one over all
        // records. The number added at the end makes each formula different, so that only the
        // total can be shared.
        sheet_.Enter(L"I" + number, L"=SUM(B$2:B$99)+" + number);
        sheet_.Enter(L"J" + number, L"=SUM(B$1:B" + number + L")");
        sheet_.Enter(L"K" + number, L"=MAX(B{1}:B{N})+" + number);
    }
    int totals = 0;  // Of all records, which the host works out by itself.
    devhost::ServiceTable& services = TestHost().Services();
    // Add hands back the handler it replaces. It is taken out first and then put inside one that
    // counts.
    const auto compute = services.Add(Service::kComputeFieldValue, nullptr);
    services.Add(Service::kComputeFieldValue, [&](ServiceRecord& record) { ++totals, compute(record); });
    const int fetches = database_.fetch_count;
    const StCalcRequest request;
    for (int32_t row = 1; row <= kFormulas; ++row) {
        SCOPED_TRACE(row);
        // The numbers from 2 to 99 add up to 4949, and each price is ten times its number.
        EXPECT_EQ(sheet_->GetCellText({9, row}), std::to_wstring(49490 + row));
        EXPECT_EQ(sheet_->GetCellText({10, row}), std::to_wstring(5 * row * (row + 1)));
        EXPECT_EQ(sheet_->GetCellText({11, row}), std::to_wstring(1000 + row));
    }
    // One fetch for the range that all ten formulas share, and one for each step of the running
    // total.
    EXPECT_EQ(database_.fetch_count - fetches, 1 + kFormulas);
    EXPECT_EQ(totals, 1);
    // The counting handler refers to variables of this test, so the host must not keep it.
    services.Add(Service::kComputeFieldValue, compute);
}

// The host's own total of a year of 19.99 a day lacks its last digits.
TEST_F(LinkedRange, TotalsDoNotDrift) {
    constexpr int32_t kDays = 365;
    for (int32_t day = 0; day < kDays; ++day)
        items_.AddRecord({Value::Text(L""), Value::Real(19.99), Value::Time(0)});
    LinkFields(1);
    sheet_.Enter(L"I1", L"=TEXT(SUM(B{1}:B{N}))+' '+TEXT(SUM(B2:B251))");
    // 365 * 19.99 is 7296.35, and B2 to B251 are 250 days, 4997.5. Added up as plain binary
    // fractions both would collect small errors.
    EXPECT_EQ(sheet_.Shown(L"I1"), L"7296.35 4997.5");

    variables_.Set(L"ledger", Value::RealArray({995.92, 904.49, -1900.41}));
    LinkArrays({VText(L"ledger")});
    sheet_.Enter(L"I1", L"=TEXT(SUM(A{1}:A{N}))");
    // 995.92 + 904.49 is exactly 1900.41. None of the three has an exact binary form, so a naive
    // sum would leave a tiny remainder in place of 0.
    EXPECT_EQ(sheet_.Shown(L"I1"), L"0");
}

TEST_F(LinkedRange, RunningTotalsGoOnFromTheRowAbove) {
    constexpr int32_t kRows = 12;
    // One record more than there are rows with formulas. So even the last range is not all of the
    // records, for which the host could give the total.
    AddItems(kRows + 1);
    LinkFields(1);
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    for (int32_t row = 1; row <= kRows; ++row) {
        const std::wstring number = std::to_wstring(row);
        const std::wstring prices = L"(B$1:B" + number + L")";
        // The variance is multiplied by 12 to make it a whole number in the last row: prices from
        // 10 to 120 have the variance 100 * (144 - 1) / 12, and 12 times that is 14300.
        sheet_.Enter(L"I" + number, L"=TEXT(SUM" + prices + L")+' '+TEXT(MIN" + prices + L")+' '+TEXT(MAX" +
                                        prices + L")+' '+TEXT(VARIANCE" + prices + L"*12)");
    }
    const int64_t records = database_.fetched_records;
    const StCalcRequest request;
    EXPECT_EQ(sheet_->GetCellText({9, 1}), L"10 10 10 0");
    // Works out the rows in between in their order, each from the state that the row above has
    // left.
    for (int32_t row = 2; row < kRows; ++row) static_cast<void>(sheet_->GetCellText({9, row}));
    EXPECT_EQ(sheet_->GetCellText({9, kRows}), L"780 10 120 14300");
    // Each of the four functions reads each of the twelve records once. Starting over in every row
    // would take 1 + 2 + ... + 12 = 78 records for each function.
    EXPECT_EQ(database_.fetched_records - records, 4 * kRows);
}

// The height of each row needs its total. From the last one up, each would read all records above it again.
TEST_F(LinkedRange, UndoAndReplaceAllFitRowsToRunningTotalsFromTheTop) {
    constexpr int32_t kRows = 12;
    AddItems(kRows + 1);
    LinkFields(1);
    for (int32_t row = 1; row <= kRows; ++row)
        sheet_.Enter(L"I" + std::to_wstring(row), L"=SUM(B$1:B" + std::to_wstring(row) + L")");
    sheet_.Select(L"I1:I12");
    // Removes the formulas, so that the undo has to work them out again for the heights of their
    // rows.
    ClearSelection(*sheet_, {});
    int64_t records = database_.fetched_records;
    sheet_->UndoMgr().Undo();
    // Twelve records, one for each row, if the rows are fitted from the top. Reading each range by
    // itself would take 78.
    EXPECT_EQ(database_.fetched_records - records, kRows);
    EXPECT_EQ(sheet_.Shown(L"I12"), L"780");

    records = database_.fetched_records;
    ReplaceAll(*sheet_, {tsSearchText{L"SUM", true, true}}, {L"MAX"});
    // The changed formulas are new ones to the sheet and still have to build on each other, from
    // MAX(B$1:B1) down.
    EXPECT_EQ(database_.fetched_records - records, kRows);
    EXPECT_EQ(sheet_.Shown(L"I12"), L"120");
}

TEST_F(LinkedRange, ATotalThatTheHostRefusesIsAskedForAgain) {
    AddItems(9);
    LinkFields(1);
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    for (int32_t row = 2; row <= 6; ++row)
        sheet_.Enter(L"I" + std::to_wstring(row), L"=SUM(B$2:B" + std::to_wstring(row) + L")");
    // The refusal strikes once in the middle of the running totals and once in the first of them,
    // on which the others build.
    for (const int32_t refused : {3, 2}) {
        sheet_->Recalculate(tsRecalculation::kAll);
        const StCalcRequest request;
        for (int32_t row = 2; row <= 6; ++row) {
            // Refuses a single request, so the next row can already read again.
            if (row == refused) TestHost().Services().Refuse(Service::kSelectionToArrays, 1);
            const std::wstring shown = sheet_->GetCellText({9, row}).ToWide();
            // The refused row itself may show anything. What counts is that the rows after it do
            // not carry on from a total that lacks records.
            if (row == refused) continue;
            // The sum begins at record 2, so 10 is taken off the total from the first: in row 3
            // that is 60 - 10 = 20 + 30.
            EXPECT_EQ(shown, std::to_wstring(5 * row * (row + 1) - 10));
        }
    }
}

// A formula may read the refused data through others, or pass over them.
TEST_F(LinkedRange, AResultThatLacksRefusedDataIsNotKept) {
    AddItems(3);
    LinkFields(1);
    TestHost().Services().Refuse(Service::kSelectionToArrays, 1000);
    // Entered while the host refuses. I1 reads the records itself, I2 and I3 only through other
    // formulas, and J1 and J2 give a result that looks valid in spite of the missing data.
    for (const auto& [cell, formula] : {std::pair{L"I1", L"=B1*2+1"},
                                        {L"I2", L"=I1+1"},
                                        {L"I3", L"=SUM(I1:I2)"},
                                        {L"J1", L"=SUM(B1:B2)"},
                                        {L"J2", L"=IF(B2>5;\"some\";\"none\")"}})
        sheet_.Enter(cell, formula);
    const auto shown = [&] {
        std::wstring all;
        for (const wchar_t* cell : {L"I3", L"J1", L"J2"}) all += sheet_.Shown(cell) + L"|";
        return all;
    };
    // The prices count as nothing here: I1 is 1, I2 is 2, and their sum is 3.
    EXPECT_EQ(shown(), L"3|0|none|");
    TestHost().Services().Refuse(Service::kSelectionToArrays, 0);
    // No recalculation is asked for in between. With the prices back I1 is 21 and I2 is 22, which
    // makes 43.
    EXPECT_EQ(shown(), L"43|30|some|");
    // The formula counts as settled only now that everything beneath it could be read.
    EXPECT_EQ(dynamic_cast<tsCellFormula*>(sheet_->GetCellData(At(L"I3")))->GetState(),
              tsFormulaState::kSettled);
}

// A sum passes over what is no number, and a field or a variable without a value counts as empty.
TEST_F(LinkedRange, AFormulaReadsAgainWhatTheHostHasRefusedIt) {
    AddItems(3);
    LinkFields(1);
    // The bound cell and the formula over the field both read the current record, so there has to
    // be one.
    items_.Goto(1);
    variables_.Set(L"rate", Value::Real(3));
    sheet_->SetFieldCell(At(L"K1"), kPrice);
    // Each of these is needed by other formulas of the four, so the loop goes through the ways in
    // which data can be missing.
    for (const Service refused :
         {Service::kDescribeField, Service::kGetFieldValue, Service::kGetProcessVariable}) {
        SCOPED_TRACE(static_cast<int>(refused));
        sheet_.Enter(L"I1", L"=SUM(B1:B5)");
        sheet_.Enter(L"I2", L"=MAX(K1:K2)");
        sheet_.Enter(L"I3", L"=[Items]Price+1");
        sheet_.Enter(L"I4", L"=rate*2");
        // A variable can be read by two services. The direct one is refused each time, so that it
        // cannot stand in for the other.
        for (const Service service : {refused, Service::kGetVariableDirect})
            TestHost().Services().Refuse(service, 1000);
        sheet_->Recalculate(tsRecalculation::kAll);
        // At least one of the results has to suffer, or the refusal would test nothing.
        EXPECT_NE(Column(9, 4), L"60|10|11|6");
        for (const Service service : {refused, Service::kGetVariableDirect})
            TestHost().Services().Refuse(service, 0);
        // The cells are only read again, without a recalculation, and must not hold on to what
        // they gave under the refusal.
        EXPECT_EQ(Column(9, 4), L"60|10|11|6");
    }
}

// An array that the host does not give now is not an empty one.
TEST_F(LinkedRange, AnArrayThatTheHostDoesNotGiveIsAskedForAgainAndStaysBesideTheOthers) {
    constexpr Service kWays[] = {Service::kGetProcessVariable, Service::kGetVariableDirect};
    devhost::ServiceTable& services = TestHost().Services();
    bool is_refused = false;
    std::map<Service, devhost::ServiceTable::WideHandler> give;
    for (const Service way : kWays) {
        // AddWide hands back the former handler. The new one fails for the array prices alone, as
        // long as is_refused is set, and passes all other requests on, so that names can still be
        // read beside it.
        give[way] = services.AddWide(way, [&, way](WideServiceRecord& record) {
            if (is_refused && std::wstring_view(record.first_text) == L"prices") {
                record.main.error = 1;
            } else {
                give.at(way)(record);
            }
        });
    }
    variables_.Set(L"names", Value::TextArray({L"b", L"a"}));
    variables_.Set(L"prices", Value::RealArray({20, 10}));
    LinkArrays({VText(L"names"), VText(L"prices")});
    is_refused = true;
    sheet_.Enter(L"E1", L"=SUM(B1:B2)");
    // A total over an array that is not given is 0 for the moment, and must not be kept as the
    // answer.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"0");
    is_refused = false;
    EXPECT_EQ(sheet_.Shown(L"E1"), L"30");

    is_refused = true;
    const StHostRefusals refusals;
    // Sorting the names without the prices would pair them wrongly, so nothing is sorted at all
    // and the refusal is noted.
    EXPECT_FALSE(SortRecords(*sheet_, 1, true, tsLinkedSortMode::kSort));
    EXPECT_TRUE(refusals.Any());
    is_refused = false;
    EXPECT_EQ(Column(1, 2) + L' ' + Column(2, 2), L"b|a 20|10");

    // Nor has one been sorted that the host leaves as it is.
    services.Refuse(Service::kSortArrays, 1);
    EXPECT_FALSE(SortRecords(*sheet_, 1, true, tsLinkedSortMode::kSort));
    // The one refusal is used up, so the same request works now and moves both arrays together: a
    // with 10, b with 20.
    EXPECT_TRUE(SortRecords(*sheet_, 1, true, tsLinkedSortMode::kSort));
    EXPECT_EQ(Column(1, 2) + L' ' + Column(2, 2), L"a|b 10|20");
    // Puts the host's own handlers back, as the ones of this test refer to its local variables.
    for (const Service way : kWays) services.AddWide(way, std::move(give.at(way)));
}

TEST_F(LinkedRange, AFormulaFollowsACellThatItsColumnsMethodChanges) {
    AddItems(3);
    LinkRecords(2, {Squares()});
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    sheet_.Enter(L"E1", L"1");
    // The squares of the first three records add up to 14.
    sheet_.Enter(L"F1", L"=E1*100+SUM(A2:A4)");
    sheet_.Enter(L"G1", L"=SUM(F1:F40)+1");
    // The method changes E1 while F1 is being worked out, after the formula has already read the 1
    // there. A result of 114 would be out of date at once, so F1 has to be worked out again: 500 +
    // 14.
    in_method_ = [this] { sheet_.Enter(L"E1", L"5"); };
    EXPECT_EQ(sheet_.Shown(L"F1"), L"514");

    // Sets the 1 again, which the method has overwritten, so that the same thing happens below
    // while another formula asks for F1.
    sheet_.Enter(L"E1", L"1");
    {
        const StCalcRequest request;
        // G1 reads F1 through a range and adds 1. It has to wait for the final 514 as well.
        EXPECT_EQ(sheet_.Shown(L"G1") + L' ' + sheet_.Shown(L"F1"), L"515 514");
    }
}

TEST_F(LinkedRange, TextRunsOverAPlainColumnBetweenLinkedOnes) {
    AddItems(3);
    links_.AttachColumns(1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{kName, {}}}));
    // Leaves column B between the two linked ones without a source.
    links_.AttachColumns(1, 1, MakeRecordColumns(1, 3, std::array{tsRecordSource{kPrice, {}}}));
    const tsTextOverflow rightwards{Axis::kHorizontal, false, true, 500};
    // The text would need 500, but it may run over the empty column B only and has to stop at the
    // prices in C: two columns of 108.
    EXPECT_EQ(sheet_->ExtendTextRect(At(L"A2"), {0, 0, 108, 20}, rightwards, Zoom::kUnzoomed).width, 2 * 108);

    sheet_->DeleteLines(Axis::kColumns, 3, 1, AdjustSelection::kYes);
    // Without the prices the names are the last thing drawn, in column A.
    EXPECT_EQ(GetDrawnExtent(*sheet_), At(L"A3"));
    // Makes column A too narrow for a name, so the text is drawn into column B.
    sheet_->ResizeLine(Axis::kColumns, 1, 20);
    EXPECT_EQ(GetDrawnExtent(*sheet_), At(L"B3")) << "paper ends where the records' texts do";
    // Paper cut off a long text below the first records.
    AddItems(27);
    // Record 31, far below the first ones, has the longest text. Its 60 letters reach beyond
    // column D.
    items_.AddRecord({Value::Text(std::wstring(60, L'w'))});
    host_links_.Notify();
    EXPECT_GT(GetDrawnExtent(*sheet_)->column, 4);
}

// The search goes round the records as well as the stored cells.
TEST_F(LinkedRange, ASearchFindsOneMatchAfterTheOther) {
    AddItems(3);
    LinkFields(1);
    sheet_.Enter(L"E2", L"an item");
    sheet_.Enter(L"F1", L"items");
    // Matches a part of a cell as well, so that "an item" and "items" are found beside the names.
    const tsSearch search{tsSearchText{.text = L"item", .part_of_cell = true}};
    // Each cell from which to search and the one to be found next: the stored cells, then the
    // records from top to bottom, then the stored cells again.
    for (const auto& [after, next] : {std::pair(L"E1", L"E2"),
                                      {L"E2", L"F1"},
                                      {L"F1", L"A1"},
                                      {L"A1", L"A2"},
                                      {L"A2", L"A3"},
                                      {L"A3", L"E2"}}) {
        EXPECT_EQ(FindNext(*sheet_, search, At(after), /*wrap=*/true), At(next)) << after;
    }
    // Without starting over the last record ends the search.
    EXPECT_EQ(FindNext(*sheet_, search, At(L"A3"), /*wrap=*/false), std::nullopt);
}

TEST_F(LinkedRange, ScrollingFetchesOnlyWhatComesIntoView) {
    AddItems(120);
    LinkRecords(1, {{kName, {}}, Squares()});
    // A current record away from both ends, to see below that fetching does not move it.
    items_.Goto(7);
    const int fetches = database_.fetch_count;
    const int32_t shown = Pane().GetVisibleRange().bottom;
    // Draws column B in odd rows and column A in even ones, so both columns are asked for without
    // any cell being drawn twice.
    for (int32_t row = 1; row <= shown; ++row) Draw({1 + row % 2, row});
    // One call for all the rows in view, made for the first cell that is drawn.
    EXPECT_EQ(calls_, (std::vector<Call>{{1, shown}}));

    sheet_->SetCurrentCell({1, shown + 5}, ScrollIntoView::kYes, RedrawMode::kNone);
    const tsRange visible = Pane().GetVisibleRange();
    for (int32_t row = visible.top; row <= visible.bottom; ++row) Draw({2, row});
    // Five rows have come into view, so the second call begins after the last row of the first one
    // and asks for nothing again.
    EXPECT_EQ(calls_, (std::vector<Call>{{1, shown}, {shown + 1, visible.bottom - shown}}));
    EXPECT_EQ(sheet_->GetCellNumber({2, shown + 2}), (shown + 2) * (shown + 2));
    EXPECT_EQ(sheet_->GetCellText({1, shown + 2}), L"item " + std::to_wstring(shown + 2));
    // Two fetches of names for the two views. The texts read in the line above came from what was
    // kept.
    EXPECT_EQ(database_.fetch_count - fetches, 2);

    EXPECT_EQ(sheet_.Shown(L"A120"), L"item 120");
    EXPECT_EQ(items_.Position(), 7);
    // The array that carries the values of the method is emptied after use.
    EXPECT_EQ(variables_.At(L"__TS_XR__").Size(), 0);
}

TEST_F(LinkedRange, AnEditSavesItsOwnRecordOrNothing) {
    AddItems(3);
    LinkRecords(1, {{kPrice, {}}, Squares()});
    // Has the range keep the rows in view, so that a refused entry could show up as a wrong value
    // in them.
    Draw(At(L"A1"));
    const auto store = [&](std::wstring_view cell, double number) {
        return sheet_->SetCellValue(At(cell), std::make_unique<VReal>(number));
    };
    // Looks at the table and not at the sheet, to see what has really been saved.
    const auto saved = [&](int32_t position) { return items_.Selected(position)[1].AsReal(); };

    EXPECT_TRUE(store(L"A3", 5));
    // What a method makes has no place in the host to which an entry could go.
    EXPECT_FALSE(store(L"B3", 5));
    items_.settings.idle = false;
    // While the host is busy the record of row 2 cannot be made current, so the entry has nowhere
    // to go.
    EXPECT_FALSE(store(L"A2", 6));
    items_.settings = {.read_only = true};
    EXPECT_FALSE(store(L"A1", 7));
    // A form shows the record now, and cannot save it either.
    items_.settings.idle = false;
    EXPECT_EQ(items_.Position(), 1);
    EXPECT_FALSE(store(L"A1", 7));
    // The price in the current record is back at 10. An entry that could not be saved must not
    // stay behind there, since the next save would take it along.
    EXPECT_EQ(items_.Get(2).AsReal(), 10);
    EXPECT_EQ(Column(1, 3), L"10|20|5");
    EXPECT_EQ((std::vector{saved(1), saved(2), saved(3)}), (std::vector{10.0, 20.0, 5.0}));

    items_.settings = {};
    host_links_.Notify();
    sheet_->UndoMgr().Undo();
    // The refused entries have left no step, so a single undo reaches the one for A3.
    EXPECT_EQ(saved(3), 30);

    // The step finds its record again after a sort.
    EXPECT_TRUE(store(L"A1", 25));
    // Prices have no index here, only names do, so a sort that relies on one is refused.
    EXPECT_FALSE(SortRecords(*sheet_, 1, true, tsLinkedSortMode::kIndexedOnly));
    EXPECT_FALSE(SortRecords(*sheet_, 2, false, tsLinkedSortMode::kSort)) << "a method's values";
    EXPECT_TRUE(SortRecords(*sheet_, 1, false, tsLinkedSortMode::kSort));
    EXPECT_EQ(Column(1, 3), L"30|25|20");
    sheet_->UndoMgr().Undo();
    // The record that was changed from 10 to 25 stands in row 2 since the sort. Undo restores its
    // price there and does not touch the record that is in row 1 now.
    EXPECT_EQ(Column(1, 3), L"30|10|20");
}

// The host does not tell where they have gone, so a lock would stay behind and guard another one.
TEST_F(LinkedRange, APersonSortsNoRecordsOfWhichSomeAreLockedOrHidden) {
    AddItems(3);
    LinkFields(1);
    // Allows a person to sort by a click on the title, so that a refusal below comes from the
    // locks alone.
    sheet_->Settings().sort_by_title_click = tsLinkedSortMode::kSort;
    // Allowed are only rows that are all alike. One locked row of three is refused, all three are
    // allowed, B2 unlocked is refused, B2 locked again is allowed, and a hidden cell in C is
    // refused.
    const std::pair<const wchar_t*, tsCellStyle> steps[] = {{L"B1", {.locked = tsFlag::kOn}},
                                                            {L"B1:B3", {.locked = tsFlag::kOn}},
                                                            {L"B2", {.locked = tsFlag::kOff}},
                                                            {L"B2", {.locked = tsFlag::kOn}},
                                                            {L"C3", {.hidden = tsFlag::kOn}}};
    bool is_allowed = false;
    for (const auto& [cells, style] : steps) {
        sheet_->ApplyStyle(Block(cells), style);
        // The expected answer changes from step to step, beginning with a refusal, which is why
        // is_allowed is turned round at the end of each round.
        EXPECT_EQ(SortByColumn(*sheet_, 2, false), is_allowed) << cells;
        is_allowed = !is_allowed;
    }
    EXPECT_EQ(Column(2, 3), L"30|20|10");
}

// A total reads the records anew, and has to agree with what the rows show.
TEST_F(LinkedRange, WhatAMethodMakesOfARecordFollowsEntriesAndRecalculation) {
    AddItems(1);
    LinkRecords(1, {{kPrice, {}}, Squares()});
    double rate = 2;
    // Replaces the square by price times rate, so that the result depends on another field of the
    // record and on something the sheet cannot see.
    in_method_ = [&] {
        const double price = items_.Selected(1)[1].AsReal();
        VEngine::SetArrayElementReal(variables_.At(L"__TS_XR__").Record(), 1, price * rate);
    };
    sheet_.Enter(L"E1", L"=SUM(B1:B1)");
    // Draws the cell first, so that the range keeps its value, and then sets it beside a total
    // that reads the record itself. If the two disagree, an old value was kept.
    const auto shown = [&] {
        Draw(At(L"B1"));  // Which keeps the record.
        return sheet_.Shown(L"B1") + L' ' + sheet_.Shown(L"E1");
    };
    EXPECT_EQ(shown(), L"20 20");
    // The entry goes to column A, but column B is made from the same record and has to be fetched
    // again: 50 * 2.
    sheet_.Enter(L"A1", L"50");
    EXPECT_EQ(shown(), L"100 100");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(shown(), L"20 20");
    // Nothing reports that the rate is another one. Only a full recalculation, or the Refetch
    // further down, has the method asked again.
    rate = 3;
    sheet_->Recalculate(tsRecalculation::kAll);
    EXPECT_EQ(shown(), L"30 30");
    rate = 4;
    links_.Refetch();
    EXPECT_EQ(shown(), L"40 40");
}

// Many tables look something up as a record is saved, such as the price of its article.
TEST_F(LinkedRange, WhatTheHostChangesInARecordAsItSavesAnEntryShows) {
    AddItems(2);
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    sheet_.Enter(L"E1", L"=B1*2");
    sheet_.Enter(L"E2", L"=SUM(B1:B2)");
    Draw(At(L"B1"));
    EXPECT_EQ(sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"E2"), L"20 30");
    // Stands for a trigger: as the name is saved, the host sets the price to 50 and then saves the
    // record itself.
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Set(kPrice.field, Value::Real(50));
        items_.Save();
    });
    sheet_.Enter(L"A1", L"better item");
    host_links_.Notify();
    // Only the name was entered, yet the price and both formulas follow: 50 * 2 = 100 and 50 + 20
    // = 70.
    EXPECT_EQ(sheet_.Shown(L"B1") + L' ' + sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"E2"), L"50 100 70");
}

// To read records has the host forget what it has yet to report of them. The formula over the changed record
// would keep its value for good.
TEST_F(LinkedRange, AChangeThatTheSheetReadsBeforeTheHostReportsItReachesAllFormulas) {
    AddItems(3);
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    EXPECT_TRUE(sheet_->SetFieldCell(At(L"E9"), kPrice));
    sheet_.Enter(L"E1", L"=B2*2");
    // Depends on the list through a range, on a plain cell, and on the bound cell E9, whose value
    // is multiplied by 0 so that it has no effect on the result.
    sheet_.Enter(L"E2", L"=MAX(B2:B3)+D1+E9*0");
    // Changes and saves record 2 as a program does, and leaves it as the current one.
    const auto change_second = [&](double price) {
        items_.Goto(2);
        items_.Set(kPrice.field, Value::Real(price));
        items_.Save();
    };
    const auto shown = [&] {
        return sheet_.Shown(L"B2") + L' ' + sheet_.Shown(L"E1") + L' ' + sheet_.Shown(L"E2");
    };
    // The order matters. The formulas are worked out first, then the change is made, and then one
    // of them is read before the host reports anything. That read must not swallow the report that
    // comes after it.
    const auto shown_after = [&](const std::function<void()>& change) {
        Draw(At(L"B1"));
        std::ignore = shown();
        change();
        std::ignore = sheet_.Shown(L"E2");
        host_links_.Notify();
        tsLinkedData::HearDueReports();
        return shown();
    };
    EXPECT_EQ(shown_after([&] {
                  // Saving the entry in row 3 makes the host change record 2 as well, in the
                  // middle of the sheet's own edit.
                  const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
                      items_.Save();
                      change_second(50);
                  });
                  sheet_.Enter(L"A3", L"better item");
              }),
              L"50 100 50");
    EXPECT_EQ(shown_after([&] {
                  change_second(60);  // As a method does that hears of an entry.
                  // An entry beside the list makes E2 be worked out again, which reads the records
                  // before their change is reported: 60 + 1.
                  sheet_.Enter(L"D1", L"1");
              }),
              L"60 120 61");
    // Record 2 is still current, so the entry in the bound cell goes there. It is saved only when
    // the formulas need the list.
    EXPECT_EQ(shown_after([&] { sheet_.Enter(L"E9", L"70"); }), L"70 140 71") << "not saved until it is read";

    methods_.Define(L"Reprice", [&](const std::vector<Value>&) {
        change_second(80);
        return Value();
    });
    // Has the host's method run after each entry in a cell, so here the change comes from within
    // the entry.
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), VText(L"Reprice"));
    EXPECT_EQ(shown_after([&] {
                  sheet_.Enter(L"F1", L"note");
                  EXPECT_FALSE(*tsLinkedContent::LoadAndCheckLock(*sheet_, At(L"B1")))
                      << "which goes to its record";
              }),
              L"80 160 81");
    methods_.Remove(L"Reprice");
}

// Nobody reads a record out of sight again, and formulas over it would keep its old value until somebody
// scrolls there.
TEST_F(LinkedRange, FormulasFollowARecordOutOfSightThatTheHostChangesInAnswer) {
    AddItems(300);
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    // Record 250 is far below the rows in view, and only formulas read it: by its cell, through a
    // range, and through many copies.
    sheet_.Enter(L"E1", L"=B250*2");
    sheet_.Enter(L"E2", L"=MAX(B240:B260)+E1*0");
    sheet_.Enter(L"H1", L"=$B$250*2");
    sheet_.Select(L"H1:AA1");
    FillCurrentRange(*sheet_, Axis::kColumns);
    sheet_.Select(L"H1:AA300");
    // H to AA are 20 columns, over 300 rows: 6000 formulas that all read the same price.
    FillCurrentRange(*sheet_, Axis::kRows);
    sheet_.Enter(L"E3", L"=SUM(H1:AA300)");
    double price = 5000;
    // Gives record 250 a price that it has not had before and goes back to the record that was
    // current, so that the change leaves no other trace.
    const auto change_far_record = [&] {
        const int32_t here = items_.Position();
        items_.Goto(250);
        items_.Set(kPrice.field, Value::Real(++price));
        items_.Save();
        items_.Goto(here);
    };
    const auto expect_new_price = [&](const char* edit) {
        host_links_.Notify();
        tsLinkedData::HearDueReports();
        Draw(At(L"B1"));
        EXPECT_EQ(sheet_->GetCellNumber(At(L"E1")), 2 * price) << edit;
        // The changed price starts above 5000, far beyond the other prices in the range, so it is
        // the largest of them.
        EXPECT_EQ(sheet_->GetCellNumber(At(L"E2")), price) << edit;
        EXPECT_EQ(sheet_->GetCellNumber(At(L"E3")), 6000 * 2 * price) << edit << ", thousands of formulas";
    };
    {
        // The far record changes while the entry in row 3 is saved. Undo saves that record too,
        // and so changes the far one once more.
        const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
            items_.Save();
            change_far_record();
        });
        sheet_.Enter(L"B3", L"7");
        expect_new_price("entry in the list, as its record is saved");
        sheet_->UndoMgr().Undo();
        expect_new_price("its Undo");
    }
    methods_.Define(L"Reprice", [&](const std::vector<Value>&) {
        change_far_record();
        return Value();
    });
    sheet_->HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), VText(L"Reprice"));
    // Kept in order to count the runs of the method from here on.
    const double before = price;
    sheet_.Enter(L"F1", L"note");
    std::ignore = tsLinkedContent::LoadAndCheckLock(*sheet_, At(L"B1"));  // Which goes to its record.
    expect_new_price("entry beside the list");
    sheet_->UndoMgr().Undo();
    std::ignore = tsLinkedContent::LoadAndCheckLock(*sheet_, At(L"B1"));
    expect_new_price("its Undo");
    // One run for the entry and one for its undo. Going to the record of B1 has caused none.
    EXPECT_EQ(price, before + 2);
    methods_.Remove(L"Reprice");
}

// The way back to the current record would have the host forget what it has yet to report of the others.
TEST_F(LinkedRange, FormulasFollowARecordThatAProgramHasChangedBeforeItReadsAnother) {
    AddItems(3);
    LinkRecords(1, {{kPrice, {}}});
    sheet_.Enter(L"C1", L"=A2*2");
    EXPECT_EQ(sheet_.Shown(L"C1"), L"40");

    // A program changes and saves record 2, and the host has not reported it yet.
    items_.Goto(2);
    items_.Set(kPrice.field, Value::Real(50));
    items_.Save();
    // Reading the list in between has to leave the report about record 2 intact, since the formula
    // in C1 depends on it.
    EXPECT_EQ(sheet_.Shown(L"A1"), L"10");
    host_links_.Notify();
    EXPECT_EQ(sheet_.Shown(L"C1"), L"100");
}

TEST_F(LinkedRange, FormulasOverAnEntryWaitForRecalculationWhereThatIsNotAutomatic) {
    AddItems(1);
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    sheet_.Enter(L"E1", L"=B1*2");
    EXPECT_EQ(sheet_.Shown(L"E1"), L"20");
    // From here on formulas wait, although the list itself takes the entry at once.
    sheet_->SetAutoRecalc(false);
    sheet_.Enter(L"B1", L"50");
    EXPECT_EQ(sheet_.Shown(L"E1"), L"20");
    // Works out only what is waiting, which must include the formula over the entry: 50 * 2.
    sheet_->Recalculate(tsRecalculation::kPending);
    EXPECT_EQ(sheet_.Shown(L"E1"), L"100");
}

// Another sheet's form may show the present record, and save its own document with whichever is current.
TEST_F(LinkedRange, WhileAFormShowsARecordNoOtherBecomesCurrent) {
    AddItems(3);
    LinkFields(1);
    items_.Goto(2);
    // Says that a form is open, which makes its record, the second, the one that must stay
    // current.
    items_.settings.idle = false;
    links_.LoadRecordOf({1, 3});
    // Sorting would change the current record as well, so it has to wait too.
    EXPECT_FALSE(SortRecords(*sheet_, 1, false, tsLinkedSortMode::kSort));
    EXPECT_EQ(items_.Position(), 2);
    items_.settings.idle = true;
    // The same request is carried out once the form is closed.
    links_.LoadRecordOf({1, 3});
    EXPECT_EQ(items_.Position(), 3);
}

// The host keeps what a bound cell enters until somebody saves the record, and drops it with a change of
// record.
TEST_F(LinkedRange, AnEntryInABoundCellOutlastsAChangeOfRecord) {
    EnterPriceOfFirstItem(99);
    // Goes to record 3. The 99 is not saved yet and would be lost with the change unless the sheet
    // saves it first.
    links_.LoadRecordOf({1, 3});
    items_.Goto(1);
    EXPECT_EQ(items_.Selected(1)[1].AsReal(), 99);
}

TEST_F(LinkedRange, AnEntryInABoundCellOutlastsAListThatBeginsLater) {
    AddItems(3);
    items_.Goto(1);
    // Bound and filled in before there is a list. The sheet has to know of the unsaved entry when
    // the list makes another record current later.
    ASSERT_TRUE(sheet_->SetFieldCell(At(L"E9"), kPrice));
    sheet_.Enter(L"E9", L"99");
    LinkFields(1);
    links_.LoadRecordOf({1, 3});
    EXPECT_EQ(items_.Position(), 3);
    EXPECT_EQ(items_.Selected(1)[1].AsReal(), 99);
}

// The program may be about to delete that record.
TEST_F(LinkedRange, AProgramKeepsTheRecordThatItHasChosen) {
    AddItems(3);
    // A second sheet, whose list is over the same table as that of a program's records.
    const OffScreenArea area;
    area.Sheet().Links().AttachColumns(1, 1,
                                       MakeRecordColumns(1, 1, std::vector<tsRecordSource>{{kName, {}}}));
    items_.Goto(2);
    {
        // For the time of this block the sheet works on behalf of a program, so showing another
        // row must not change the program's record.
        const StTurn program(*area, tsActor::kProgram);
        area.Sheet().Links().LoadRecordOf({1, 3});
    }
    EXPECT_EQ(items_.Position(), 2);
    // The turn is over, and the same request goes to the record of row 3.
    area.Sheet().Links().LoadRecordOf({1, 3});
    EXPECT_EQ(items_.Position(), 3);
}

// The host may load the supplier of each product that becomes current.
TEST_F(LinkedRange, AnEntryInABoundCellOfARelatedTableOutlastsAChangeOfRecord) {
    AddItems(3);
    LinkFields(1);
    devhost::Table& suppliers = database_.AddTable(L"Suppliers", {{L"Name", HostKind::kText}});
    for (const wchar_t* name : {L"Alder", L"North"}) suppliers.AddRecord({Value::Text(name)});
    ASSERT_TRUE(sheet_->SetFieldCell(At(L"E9"), {2, 1}));
    sheet_.Enter(L"E9", L"Elder");
    // Carries out the request itself, whose position counts from 0, and also makes another
    // supplier current, as an automatic relation would. The unsaved Elder would be dropped there.
    const ServiceSpy go(Service::kGotoSelectedRecord, [&](ServiceRecord& record) {
        items_.Goto(record.position + 1);
        suppliers.Goto(2);
    });
    links_.LoadRecordOf({1, 3});
    EXPECT_EQ(suppliers.Selected(1)[0].AsText(), L"Elder");
    // The entry belongs to the first supplier. Saved too late, it would have gone to this one.
    EXPECT_EQ(suppliers.Selected(2)[0].AsText(), L"North");
}

// A trigger may refuse it, or act on it. The entry has gone with the record that the program left.
TEST_F(LinkedRange, ARecordThatAProgramFillsIsNotSavedForAnEntryInAnother) {
    EnterPriceOfFirstItem(99);
    sheet_.Enter(L"F2", L"=SUM(B1:B3)");
    // Makes an entry in the bound cell, lets the program go on to another record and put 7 into
    // that one, and then has the list read. The result is true if the 7 is still in the record and
    // has not been saved.
    const auto enter_and_read_after = [&](const std::function<void()>& go_on) {
        items_.SelectAll();
        sheet_->SetCellValue(At(L"E9"), std::make_unique<VReal>(99));
        go_on();
        items_.Set(kPrice.field, Value::Real(7));
        sheet_->Recalculate(tsRecalculation::kAll);
        std::ignore = sheet_.Shown(L"F2");
        // Get gives what the current record holds now, and Selected gives what is saved in the
        // table. They have to differ.
        return items_.Get(kPrice.field).AsReal() == 7 && items_.Selected(items_.Position())[1].AsReal() != 7;
    };
    EXPECT_TRUE(enter_and_read_after([&] { items_.Goto(3); }));
    EXPECT_TRUE(enter_and_read_after([&] {
        // A new selection can have another record at the same position, so the position alone does
        // not tell whether it is the record of the entry.
        items_.Select([](const devhost::Record& record) { return record[0].AsText() == L"item 2"; });
    })) << "found in the same place";
    EXPECT_TRUE(enter_and_read_after([&] {
        // A new record without values, which the program is about to fill.
        items_.AddRecord({});
        items_.Goto(items_.SelectionSize());
    }));
}

// To save it for that has the host forget to report it, and the host itself totals only what has been saved.
TEST_F(LinkedRange, FormulasOverTheListFollowAnEntryInABoundCell) {
    AddItems(3);
    LinkFields(1);
    items_.Goto(1);
    const OffScreenArea other;
    // Both sheets have a cell for the same field, but only the first one has the list and the
    // formulas.
    for (tsTessera* sheet : {&*sheet_, &other.Sheet()}) ASSERT_TRUE(sheet->SetFieldCell(At(L"E9"), kPrice));
    sheet_.Enter(L"F1", L"=B1*2");
    sheet_.Enter(L"F2", L"=SUM(B1:B3)");
    // Makes an entry in the given sheet, then goes to the given row of the list. The formulas are
    // worked out beforehand, so that an old result would show.
    const auto shown_after = [&](tsTessera& sheet, double entry, int32_t next_row) {
        std::ignore = sheet_.Shown(L"F1") + sheet_.Shown(L"F2");
        items_.Goto(1);
        sheet.SetCellValue(At(L"E9"), std::make_unique<VReal>(entry));
        links_.LoadRecordOf({1, next_row});
        host_links_.Notify();
        tsLinkedData::HearDueReports();
        const std::wstring total = sheet_.Shown(L"F2");
        return sheet_.Shown(L"F1") + L' ' + total;
    };
    // Twice the entry, and the entry plus the 20 and 30 of the other two records.
    EXPECT_EQ(shown_after(*sheet_, 100, 3), L"200 150") << "gone on to another record";
    // Row 1 is the record of the entry itself, so here no change of record leads to saving it.
    EXPECT_EQ(shown_after(*sheet_, 200, 1), L"400 250");
    // The entry comes from the other sheet, and the list has to follow it all the same.
    EXPECT_EQ(shown_after(other.Sheet(), 300, 3), L"600 350") << "as a method does that hears of the cell";
}

TEST_F(LinkedRange, AnEntryInABoundCellOutlastsAHostThatReadsFromRecordToRecord) {
    EnterPriceOfFirstItem(99);
    devhost::ServiceTable& services = TestHost().Services();
    // Declared before the call, because the new handler refers to it and passes the request on to
    // the handler that AddWide returns.
    devhost::ServiceTable::WideHandler read;
    read = services.AddWide(Service::kSelectionToArrays, [&](WideServiceRecord& record) {
        // Imitates a host that moves through the records as it reads them, which drops what is
        // unsaved in the current one.
        items_.Goto(3);
        read(record);
    });
    links_.Refetch();
    EXPECT_EQ(Column(1, 1), L"item 1");
    services.AddWide(Service::kSelectionToArrays, read);
    // The record that was current before is current again, and its entry has been saved before the
    // reading began.
    EXPECT_EQ(items_.Position(), 1);
    EXPECT_EQ(items_.Selected(1)[1].AsReal(), 99);
}

// A trigger may read the sheet as the host saves the record, and that would have it saved again, without end.
TEST_F(LinkedRange, AnEntryInABoundCellIsSavedOnceThoughTheHostReadsATotalAsItSaves) {
    EnterPriceOfFirstItem(50);
    sheet_.Enter(L"F2", L"=SUM(B1:B3)");
    sheet_.Enter(L"F3", L"=MAX(B1:B3)");
    int saves = 0;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        // Reads a formula over the list from within the save. The limit of five ends the test with
        // a wrong count rather than an endless recursion.
        if (++saves < 5) std::ignore = sheet_->GetCellNumber(At(L"F3"));
        items_.Save();
    });
    EXPECT_TRUE(sheet_->SetCellValue(At(L"E9"), std::make_unique<VReal>(99)));
    sheet_->Recalculate(tsRecalculation::kAll);
    // The total includes the entry, which has to be saved for that, once.
    EXPECT_EQ(sheet_->GetCellNumber(At(L"F2")), 99 + 20 + 30);
    EXPECT_EQ(saves, 1);
}

// A method that sorts at each save would move the list as somebody types there.
TEST_F(LinkedRange, ARecordThatAFormHasSavedIsNotSavedAgain) {
    items_.settings.idle = false;
    EnterPriceOfFirstItem(99);
    // The form saves the record itself while it is open, so nothing is left for the sheet to save.
    items_.Save();
    items_.settings.idle = true;
    const ServiceSpy saves(Service::kSaveRecord);
    links_.LoadRecordOf({1, 3});
    EXPECT_EQ(items_.Position(), 3);
    // The change of record must not save again, although the entry was made in a bound cell.
    EXPECT_TRUE(saves.Calls().empty());
}

TEST_F(LinkedRange, AColumnOfAnotherTableOnlyShows) {
    AddItems(2);
    database_.AddTable(L"Others", {{L"Name", HostKind::kText}}).AddRecord({Value::Text(L"other")});
    // As a document may have it, whose columns were chosen with another table on show.
    LinkRecords(1, {{kPrice, {}}});
    // Adds a column of table 2 to a list over table 1. It can show values, but its rows do not
    // stand for the records of the list.
    links_.AttachColumns(1, 1, {std::make_shared<tsLinkedFieldColumn>(2, 2, HostField{2, 1})});
    EXPECT_FALSE(sheet_->SetCellValue(At(L"B1"), std::make_unique<VText>(L"renamed")));
    EXPECT_EQ(database_.FindTable(2)->Selected(1)[0].AsText(), L"other");
    // No cell is locked, and nobody could unlock one.
    sheet_->SetCurrentCell(At(L"B1"), ScrollIntoView::kNo, RedrawMode::kNone);
    // The message says that the data take no entries, and does not speak of a lock.
    EXPECT_EQ(PasteText(*sheet_, L"renamed"), tsMessage::kDataNotForEntries);
}

TEST_F(LinkedRange, NamesInAnyScriptAreStored) {
    variables_.Set(L"цены", Value::RealArray({7, 8}));
    links_.AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(1, L"цены")});
    // Stores the range, reads it back and takes it over. A name in Cyrillic letters has to come
    // through unchanged to find its array.
    links_.AdoptStoredRange(Read(Stored()));
    EXPECT_EQ(Column(1, 2), L"7|8");
}

TEST_F(LinkedRange, FillingTakesItsValuesAndLeavesItsCellsAlone) {
    AddItems(2);
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    // A fill to the right takes its values from column A. Column B is linked and keeps its prices,
    // while column C receives the names.
    sheet_.Select(L"A1:C2");
    FillCurrentRange(*sheet_, Axis::kColumns);
    EXPECT_EQ(Column(2, 2), L"10|20");
    EXPECT_EQ(Column(3, 2), L"item 1|item 2");
    // With linked cells in the selection neither cutting nor clearing is offered.
    EXPECT_EQ(sheet_->GetEditFlags() & (edit_flag::kCut | edit_flag::kClear), 0u);
}

TEST_F(LinkedRange, AMethodMayReadItsOwnColumnOrEndTheRange) {
    AddItems(3);
    LinkRecords(1, {Squares(), Squares()});
    // How many calls are running within each other. Reading the other column from the first call
    // starts a second one, in which both columns are being filled and show nothing.
    int depth = 0;
    in_method_ = [&] {
        // Each column shows nothing while it is filled, and the other one its values.
        const std::wstring shown = ++depth == 1 ? L"1" : L"";
        EXPECT_EQ(sheet_.Shown(L"A1") + sheet_.Shown(L"B1"), shown);
        --depth;
    };
    sheet_.Enter(L"D1", L"=SUM(A1:A3)+B2");
    // 1 + 4 + 9 from column A, and 4 from the second row of column B.
    EXPECT_EQ(sheet_.Shown(L"D1"), L"18");

    in_method_ = [&] { links_.CloseUpLinkedColumns(1, 2); };
    // The method ends the range while it fills a column for it. The value that was asked for still
    // arrives, and nothing may touch the range that has gone.
    EXPECT_EQ(sheet_.Shown(L"A3"), L"9");
    EXPECT_FALSE(links_.GetRange());
}

TEST_F(LinkedRange, ArraysAreReadEditedAndSortedInPlace) {
    variables_.Set(L"names", Value::TextArray({L"b", L"c", L"a"}));
    variables_.Set(L"sizes",
                   Value::Array(HostKind::kLongArray, {Value::Long(2), Value::Long(3), Value::Long(1)}));
    LinkArrays({VText(L"names"), VText(L"sizes")});
    sheet_.Enter(L"D1", L"=SUM(B1:B3)");
    sheet_.Enter(L"B2", L"7");
    // A number stored in an array of texts becomes the text 5.
    sheet_->SetCellValue(At(L"A1"), std::make_unique<VReal>(5));
    EXPECT_EQ(variables_.At(L"sizes").Element(2).AsLong(), 7);
    // 2 + 7 + 1, with the entry included.
    EXPECT_EQ(sheet_.Shown(L"D1"), L"10");

    EXPECT_TRUE(SortRecords(*sheet_, 2, true, tsLinkedSortMode::kSort));
    // The sort by sizes carries the names along: the 5 stood beside the 2, and c beside the 7.
    EXPECT_EQ(Column(1, 3), L"a|5|c");
    EXPECT_EQ(Column(2, 3), L"1|2|7");

    // The variable is no array any more. Its column turns empty and takes no entry, while the
    // sizes beside it stay.
    variables_.Set(L"names", Value::Real(1));
    EXPECT_EQ(Column(1, 3), L"||");
    EXPECT_FALSE(sheet_->SetCellValue(At(L"A1"), std::make_unique<VReal>(5)));
    // Other values, another kind and one element more, all at once. The rows and the total of 1 +
    // 2 + 4 + 8 follow.
    variables_.Set(L"sizes", Value::RealArray({1, 2, 4, 8}));
    host_links_.Notify();
    EXPECT_EQ(sheet_->GetLinkedExtent(), Block(L"A1:B4"));
    EXPECT_EQ(sheet_.Shown(L"D1"), L"15");
}

// SUM over a timesheet was 0, and AVERAGE of dates was no number.
TEST_F(LinkedRange, TotalsOfLinkedTimesAndDatesAreSuch) {
    variables_.Set(L"hours",
                   Value::Array(HostKind::kTimeArray, {Value::Time(3600), Value::Time(60), Value::Time(0)}));
    variables_.Set(L"days", Value::Array(HostKind::kDateArray, {Value::Date({3, 5, 2024}), Value::Date({}),
                                                                Value::Date({1, 5, 2024})}));
    LinkArrays({VText(L"hours"), VText(L"days")});
    // 3600 and 60 seconds make 01:01:00, and half of that is 00:30:30. The empty date is passed
    // over, so the 1st and the 3rd of May have the 2nd as their average, and it is not the
    // smallest date either. Dates in a sum of times are left out.
    for (const auto& [formula, shown] : {std::pair{L"=SUM(A1:A2)", L"01:01:00"},
                                         {L"=AVERAGE(A1:A2)", L"00:30:30"},
                                         {L"=MIN(A1:A2)", L"00:01:00"},
                                         {L"=AVERAGE(B1:B3)", L"5/2/2024"},
                                         {L"=SUM(A1:B2)", L"01:01:00"},
                                         {L"=MIN(B1:B3)", L"5/1/2024"},
                                         {L"=MAX(B1:B2)", L"5/3/2024"},
                                         {L"=LOOKUP(A1;A1:A2;A1:A2)", L"01:00:00"}}) {
        sheet_.Enter(L"D1", formula);
        EXPECT_EQ(sheet_.Shown(L"D1"), shown);
    }
}

// A cell's own text 007 is '007 to formulas, but not a linked one: the price of the first article came for
// each.
TEST_F(LinkedRange, ATypedNumberOfAnArticleIsFoundAmongLinkedTexts) {
    variables_.Set(L"codes", Value::TextArray({L"005", L"007", L"A12"}));
    variables_.Set(L"sizes", Value::RealArray({1, 2, 4}));
    LinkArrays({VText(L"codes"), VText(L"sizes")});
    sheet_.Enter(L"E1", L"'007");
    sheet_.Enter(L"E2", L"'010");
    // The key E1 holds '007 and the linked text 007, and both have to count as equal in either
    // direction. A result keeps the form of the cell that it is taken from, which is why the third
    // formula gives the apostrophe.
    for (const auto& [formula, shown] : {std::pair{L"=LOOKUP(E1;A1:A3;B1:B3)", L"2"},
                                         {L"=E1=A2", L"True"},
                                         {L"=LOOKUP(A2;E1:E2;E1:E2)", L"'007"},
                                         {L"=E1=A1", L"False"},
                                         {L"=ROW(FIND(A2;E1:E3))", L"1"}}) {
        sheet_.Enter(L"F1", formula);
        EXPECT_EQ(sheet_.Shown(L"F1"), shown) << formula;
    }

    // Nor has a formula's text an apostrophe, or that of a cell which is formatted to keep texts.
    sheet_->ApplyStyle(Block(L"H1:H3"), {.formats = {.forced_text = tsFlag::kOn}});
    for (const wchar_t* row : {L"1", L"2", L"3"}) {
        sheet_.Enter(std::wstring(L"G") + row, std::wstring(L"=A") + row);
        sheet_.Enter(std::wstring(L"H") + row, sheet_.Shown(std::wstring(L"A") + row));
    }
    // Four keys and three lists of codes, from linked, typed, calculated and formatted cells. Each
    // of the twelve pairs has to find the second row, whose size is 2.
    for (const wchar_t* key : {L"A2", L"E1", L"G2", L"H2"}) {
        for (const wchar_t* codes : {L"A1:A9", L"G1:G9", L"H1:H9"}) {
            sheet_.Enter(L"F1", std::wstring(L"=LOOKUP(") + key + L';' + codes + L";B1:B9)");
            EXPECT_EQ(sheet_.Shown(L"F1"), L"2") << key << " " << codes;
        }
    }
}

// Whoever makes hours of it relies on that, and a number beside a time is an error anywhere.
TEST_F(LinkedRange, ATimeOfARecordIsTheNumberOfItsSecondsToFormulas) {
    AddItems(2);
    LinkFields(1);
    // C1 and C2 are 60 and 120 seconds. So 120 / 60 is 2, and the sum with a further 60 is 240.
    // The last formula sets such a number beside a real time, which is an error.
    for (const auto& [formula, shown] : {std::pair{L"=C2/60", L"2"},
                                         {L"=C2+1", L"121"},
                                         {L"=SUM(C1:C2;60)", L"240"},
                                         {L"=MAX(C1:C2;5)", L"120"},
                                         {L"=C2>?0:01:59?", L"Error: a value is of the wrong kind"}}) {
        sheet_.Enter(L"E1", formula);
        EXPECT_EQ(sheet_.Shown(L"E1"), shown) << formula;
    }
}

// A program may resize one array after the other. The longest decides, whichever was linked last.
TEST_F(LinkedRange, ShowsEveryElementOfArraysOfUnequalLength) {
    variables_.Set(L"names", Value::TextArray({L"a", L"b"}));
    variables_.Set(L"sizes", Value::RealArray({1, 2}));
    LinkArrays({VText(L"names"), VText(L"sizes")});
    // Two rows are linked, so the formula stands below them with an empty row between.
    sheet_.Enter(L"B4", L"=SUM(B1:B2)");
    variables_.Set(L"names", Value::TextArray({L"a", L"b", L"c"}));
    host_links_.Notify();
    // The names need a third row. It pushes the formula to B5, and since the sizes have nothing
    // for that row its total stays 3.
    EXPECT_EQ(Column(1, 4) + L' ' + Column(2, 5), L"a|b|c| 1|2|||3");
    variables_.Set(L"sizes", Value::RealArray({1, 2, 4, 8}));
    host_links_.Notify();
    // Now the sizes are the longer array, with a fourth row. The formula moves to B6, and its
    // range has grown along: 1 + 2 + 4 + 8.
    EXPECT_EQ(Column(1, 5) + L' ' + Column(2, 6), L"a|b|c|| 1|2|4|8||15");
}

TEST_F(LinkedRange, AnIndexInBracesShowsOneRowOfAnArrayOfArrays) {
    // Packed, because the elements lie in memory as two bytes of kind followed directly by the
    // array, without padding.
    struct [[gnu::packed]] Row {
        int16_t kind;
        HostArray array;
    };
    const Value first = Value::RealArray({1, 2});
    const Value second =
        Value::Array(HostKind::kTextArray, {Value::Text(L"a"), Value::Text(L"b"), Value::Text(L"c")});
    const Value third = Value::Array(HostKind::kUnicodeTextArray, {Value::Text(L"\u03A9")});
    // Room for the indices 0 to 3, as the elements are stored by an index that begins at 1.
    const mac::OwnedHandle entries(mac::NewHandleClear(4 * sizeof(Row)));
    HostValue rows(HostKind::kArrayOfArrays);
    rows.array.count = 3;
    rows.array.elements = entries.get();
    for (const auto& [index, row] : {std::pair(1, &first), std::pair(2, &second), std::pair(3, &third)}) {
        StoreHostElement(rows.array, index, Row{static_cast<int16_t>(row->Kind()), row->Record().array});
    }
    variables_.Set(L"rows", Value::Adopt(rows));
    variables_.Set(L"plain", Value::RealArray({5, 6}));

    links_.AttachColumns(1, 0,
                         {std::make_shared<tsLinkedArrayColumn>(1, L"rows{2}"),
                          std::make_shared<tsLinkedArrayColumn>(2, L"rows{1}"),
                          std::make_shared<tsLinkedArrayColumn>(3, L"rows{3}"),
                          std::make_shared<tsLinkedArrayColumn>(4, L"rows{4}"),
                          std::make_shared<tsLinkedArrayColumn>(5, L"plain{1}")});
    EXPECT_EQ(Column(1, 3), L"a|b|c");
    EXPECT_EQ(Column(2, 3), L"1|2|");
    EXPECT_EQ(Column(3, 3), L"\u03A9||");
    // The array has no fourth row, and plain is no array of arrays, so both columns stay empty
    // without an error.
    EXPECT_EQ(Column(4, 3) + Column(5, 3), L"||||");
}

TEST_F(LinkedRange, APictureColumnHandsOutCopiesAndReleasesWhatItReplaces) {
    auto& pictures = TestHost().Get<devhost::Pictures>();
    // Counted before the first picture is made, to see at the end that none has been left behind.
    const size_t before = pictures.Count();
    const Bytes bytes(64, 1);
    variables_.Set(L"icons", Value::Array(HostKind::kPictureArray, {Value::Picture(pictures.New(bytes))}));
    LinkArrays({VText(L"icons")});
    {
        const std::unique_ptr<VValue> copy = sheet_->GetCellValueCopy(At(L"A1"));
        EXPECT_EQ(copy->GetKind(), ValueKind::kPicture);
        // Storing nothing empties the element and has to release the picture in it, while the copy
        // taken above stays valid.
        EXPECT_TRUE(sheet_->GetContent(At(L"A1"))->StoreValue(*sheet_, At(L"A1"), nullptr));
        EXPECT_EQ(pictures.Count(), before + 1) << "only the copy is left";
    }
    // The copy owned a picture of its own, which went with it at the end of the block.
    EXPECT_EQ(pictures.Count(), before);
}

TEST_F(LinkedRange, DeletingLinkedColumnsAndConvertingToValuesCanBeUndone) {
    AddItems(2);
    // Stands beside the list and not in it, but the two records push it down to E3 all the same,
    // as whole rows come in.
    sheet_.Enter(L"E1", L"below");
    LinkRecords(1, {{kName, {}}, {kPrice, {}}});
    sheet_.Enter(L"E2", L"=B2+1");
    const auto shown = [&] { return Column(1, 2) + L' ' + Column(2, 2) + L' ' + Column(5, 3); };
    const std::wstring before = L"item 1|item 2 10|20 |21|below";
    ASSERT_EQ(shown(), before);

    const std::function<void()> changes[] = {
        [&] { sheet_->DeleteLines(Axis::kColumns, 1, 1, AdjustSelection::kYes); },
        [&] { sheet_->DeleteLines(Axis::kColumns, 1, 2, AdjustSelection::kYes); },
        [&] { ConvertToValues(*sheet_); },
    };
    // After the first change the prices stand in column A, and what was in column E has moved out
    // of sight to D. After the second nothing is left of the list. The conversion changes no text.
    const std::wstring_view afterwards[] = {L"10|20 | ||", L"| | ||", before};
    for (size_t index = 0; index < std::size(changes); ++index) {
        SCOPED_TRACE(index);
        changes[index]();
        // Checks each change twice, the second time as a redo, since redo and the undo after it go
        // through states that undo has restored.
        for (int round = 0; round < 2; ++round) {
            if (round > 0) sheet_->UndoMgr().Redo();
            EXPECT_EQ(shown(), afterwards[index]) << index;
            // Only the deletion of one of the two columns leaves a range behind.
            EXPECT_EQ(links_.GetRange() != nullptr, index == 0);
            sheet_->UndoMgr().Undo();
            // The rows of a range that undo brings back are filled once a refresh is due, so the
            // texts are compared after that.
            links_.RefreshIfDue();
            EXPECT_EQ(shown(), before) << index;
            // No link with the host may be lost or doubled by going back and forth.
            EXPECT_EQ(host_links_.Count(), 3u);
            EXPECT_EQ(sheet_.Typed(L"E2"), L"=B2+1");
        }
    }
}

TEST_F(LinkedRange, ARangeThatUndoBringsBackKeepsItsRows) {
    const auto fill = [&] { variables_.Set(L"sizes", Value::RealArray({7, 8, 9})); };
    fill();
    LinkArrays({VText(L"sizes")});
    sheet_.Enter(L"B3", L"note");
    for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(round);
        // The array is shortened in each round, so it has to be made whole again before the next.
        fill();
        links_.Refetch();
        ConvertToValues(*sheet_);
        // Shortens the array while the range is gone and its cells are plain values.
        variables_.Set(L"sizes", Value::RealArray({7}));
        sheet_->UndoMgr().Undo();
        links_.RefreshIfDue();
        // The range returns with its three rows, two of them empty now. Had it taken only the one
        // row that the array needs, the note in B3 would have lost its place.
        EXPECT_EQ(Column(1, 3) + Column(2, 3), L"7||||note");
        sheet_->UndoMgr().Redo();
        // Redo brings back the values as they were converted, 7, 8 and 9, and not what the array
        // holds now.
        EXPECT_EQ(Column(1, 3) + Column(2, 3), L"7|8|9||note");
        sheet_->UndoMgr().Undo();
    }
}

TEST_F(LinkedRange, FormulasPassOverTheRowsThatAwaitARecord) {
    AddItems(4);
    LinkFields(1);
    // Stored with four rows, of which the selection below fills only two.
    const Bytes stored = Stored();
    items_.Select([](const devhost::Record& record) { return record[1].AsReal() > 20; });
    sheet_.Enter(L"E1", L"=TEXT(SUM(B1:B4))+' '+TEXT(AVERAGE(B1:B4))+' '+TEXT(MIN(B1:B4))+' '+A{N}");
    links_.AdoptStoredRange(Read(stored));
    EXPECT_EQ(Column(2, 4), L"30|40||");
    // The two empty rows count neither in the average, (30 + 40) / 2, nor as the smallest value,
    // and {N} is the last record rather than the last row.
    EXPECT_EQ(sheet_.Shown(L"E1"), L"70 35 30 item 4");
    const int fetches = database_.fetch_count;
    // Row 4 belongs to the list but has no record, so the entry goes nowhere and the host is not
    // even asked.
    sheet_.Enter(L"A4", L"x");
    EXPECT_EQ(sheet_.Shown(L"A4"), L"");
    EXPECT_EQ(database_.fetch_count, fetches);
}

TEST_F(LinkedRange, AMethodFillsItsColumnAgainOnceTheDeletionIsUndone) {
    AddItems(2);
    LinkRecords(1, {Squares()});
    sheet_->DeleteLines(Axis::kColumns, 1, 1, AdjustSelection::kYes);
    EXPECT_FALSE(links_.GetRange());
    sheet_->UndoMgr().Undo();
    links_.RefreshIfDue();
    // The values of a method are not kept for undo. The method is called again, and gives 1 and 4.
    EXPECT_EQ(Column(1, 2), L"1|4");
}

TEST_F(LinkedRange, AStoredRangeFindsItsRowsAndKeepsToTheAllowedNames) {
    AddItems(2);
    variables_.Set(L"sizes", Value::RealArray({7, 8}));
    LinkRecords(1, {{kPrice, {}}, Squares()});
    links_.AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(3, L"sizes")});
    sheet_.Enter(L"A3", L"End");
    const Bytes stored = Stored();
    // Joins the second row without separators: the price 20, the square 4 and the size 8 make
    // 2048.
    const auto second_row = [&] { return sheet_.Shown(L"A2") + sheet_.Shown(L"B2") + sheet_.Shown(L"C2"); };

    sheet_->AllowedNames().SetRestriction(true);
    // The columns were attached before the restriction and go on showing their values.
    EXPECT_EQ(second_row(), L"2048");
    links_.AdoptStoredRange(Read(stored));
    // The method's column is kept out of use, not thrown away: stored again, the range gives the
    // same bytes.
    EXPECT_EQ(Stored(), stored);
    // Read from a document under the restriction, the method is not run, and its cell is empty
    // between 20 and 8.
    EXPECT_EQ(second_row(), L"208");
    // Methods are allowed by their number here. The column fills at once, without the range being
    // read again.
    sheet_->AllowedNames().methods = {{static_cast<int16_t>(methods_.NumberOf(L"Squares"))}};
    EXPECT_EQ(second_row(), L"2048");

    AddItems(1);
    links_.AdoptStoredRange(Read(stored));
    // The range was stored with two rows and finds three records. The third gets a row, and End
    // moves down to A4.
    EXPECT_EQ(Column(1, 4), L"10|20|30|End");

    // Cuts the stored form off at each possible length. Every one has to end in an error that the
    // caller can handle, never in half a range.
    for (size_t size = 0; size < stored.size(); ++size) {
        EXPECT_THROW(Read(Bytes(stored.begin(), stored.begin() + size)), tsLanguageError) << size;
    }
}

// The other arrays would part from the elements of that one for good.
TEST_F(LinkedRange, NoArraysAreSortedWithoutOneWhoseIndexIsNotAllowed) {
    variables_.Set(L"names", Value::TextArray({L"b", L"a"}));
    variables_.Set(L"which", Value::Long(1));
    links_.AttachColumns(1, 0,
                         {std::make_shared<tsLinkedArrayColumn>(1, L"names"),
                          std::make_shared<tsLinkedArrayColumn>(2, L"prices{which}")});
    const Bytes stored = Stored();
    sheet_->AllowedNames().SetRestriction(true);
    links_.AdoptStoredRange(Read(stored));
    // Sorting the names alone would be possible, but is refused as a whole.
    EXPECT_FALSE(SortRecords(*sheet_, 1, true, tsLinkedSortMode::kSort));
    EXPECT_EQ(Column(1, 2), L"b|a");
}

// Whether the record in the form is saved is up to whoever fills it in.
TEST_F(LinkedRange, AnEntryInAnArraySavesNoRecord) {
    AddItems(1);
    items_.Goto(1);
    variables_.Set(L"sizes", Value::RealArray({7, 8}));
    LinkArrays({VText(L"sizes")});
    // The bound cell holds an entry of 66 that nobody has saved yet.
    ASSERT_TRUE(sheet_->SetFieldCell(At(L"E9"), kPrice));
    sheet_.Enter(L"E9", L"66");
    sheet_.Enter(L"A1", L"9");
    EXPECT_EQ(Column(1, 2), L"9|8");
    EXPECT_EQ(sheet_.Shown(L"E9"), L"66");
    // The saved record still has its 10. An entry in a list of arrays has nothing to do with
    // records and gives no reason to save one.
    EXPECT_EQ(items_.Records()[0][1].AsReal(), 10);
}

TEST_F(LinkedRange, AStoredColumnOutsideTheGridIsDropped) {
    AddItems(2);
    LinkFields(1);
    const Bytes stored = Stored();
    // The third column of the stored range, the times, has no place in the grid any more.
    sheet_->SetLineCount(Axis::kColumns, 2);
    links_.AdoptStoredRange(Read(stored));
    EXPECT_EQ(links_.GetRange()->GetLastColumn(), 2);
    EXPECT_EQ(Column(2, 2), L"10|20");
}

// The list's records would be appended to the grid, and none of them shown.
TEST_F(LinkedRange, AStoredListThatBeginsBelowTheGridIsDropped) {
    AddItems(2);
    LinkFields(1);
    // Pushes the list down, so that it begins in row 5 when it is stored.
    sheet_->InsertLines(Axis::kRows, 1, 4, AdjustSelection::kNo);
    const Bytes stored = Stored();
    const TestSheet other;
    other->SetLineCount(Axis::kRows, 2);
    other->Links().AdoptStoredRange(Read(stored));
    EXPECT_FALSE(other->Links().GetRange());
    // The two rows of the other sheet stay two: the list is dropped before it can add any.
    EXPECT_EQ(other->GetRowCount(), 2);
}

TEST_F(LinkedRange, TheIndexOfAStoredArrayRunsNoExpressionUnderARestriction) {
    int runs = 0;
    // Takes the place of the fixture's method and counts how often it is run.
    methods_.Define(L"Squares", [&](const std::vector<Value>&) { return Value::Long(++runs); });
    links_.AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(1, L"rows{Squares}")});
    const Bytes stored = Stored();
    // Attaching the column has already used the index, and those runs do not count here.
    runs = 0;
    links_.AdoptStoredRange(Read(stored));
    // Without a restriction the index is worked out, which shows that the check at the end can
    // fail at all. The count is set back to 0 in the same step.
    EXPECT_GT(std::exchange(runs, 0), 0);

    sheet_->AllowedNames().SetRestriction(true);
    // The array itself is allowed, so only the method inside the braces is left to stop.
    sheet_->AllowedNames().variables = {{VText(L"rows")}};
    links_.AdoptStoredRange(Read(stored));
    EXPECT_EQ(runs, 0);
}

TEST_F(LinkedRange, APersonsEntryOfTheWrongKindLeavesTheRecordAlone) {
    AddItems(2);
    LinkFields(1);
    variables_.Set(L"count", Value::Long(4));
    sheet_->SetVariableCell(At(L"E1"), L"count");
    // The rows share cells, so each refused entry expects what is there already. Fields of numbers
    // and times take no formula, whereas a text field takes =1+1 as it stands. The variable is a
    // long: 2.5 and 9999999999 do not fit and leave the 4, and an empty entry gives 0.
    for (const auto& [cell, typed, shown] : {std::tuple{L"B1", L"=1+1", L"10"},
                                             {L"B1", L"abc", L"10"},
                                             // Too long for a number, but the field takes nothing else.
                                             {L"B1", L"340123450000000018", L"3.4012345E+17"},
                                             {L"B1", L"1,234.5", L"1234.5"},
                                             {L"C2", L"noon", L"00:02:00"},
                                             {L"C2", L"8:30", L"08:30:00"},
                                             {L"A1", L"=1+1", L"=1+1"},
                                             {L"E1", L"2.5", L"4"},
                                             {L"E1", L"9999999999", L"4"},
                                             {L"E1", L"-7", L"-7"},
                                             {L"E1", L"", L"0"}}) {
        sheet_.Enter(cell, typed);
        EXPECT_EQ(sheet_.Shown(cell), shown) << typed;
    }

    sheet_.Enter(L"G1", L"abc");
    sheet_.Enter(L"H1", L"5:30");
    sheet_.Select(L"G1:H1");
    CopySelection(*sheet_);
    sheet_.Select(L"B2");
    // The record would have another time beside its old price.
    PasteClipboard(*sheet_, {});
    // The price does not take abc, and so the 5:30 beside it is not stored either. C2 keeps the
    // 08:30:00 from the table above.
    EXPECT_EQ(sheet_.Shown(L"B2") + L' ' + sheet_.Shown(L"C2"), L"20 08:30:00");
}

// Older kinds of arrays would keep "???" or the first 255 characters, and nothing would have the rest.
TEST_F(LinkedRange, APersonsTextThatAnArrayCannotHoldLeavesItAlone) {
    // Longer than the 255 characters that an element of the older string arrays can hold.
    const std::wstring long_text(300, L'x');
    // Two of its letters are missing from the older one-byte text, in which café can be written.
    const std::wstring foreign = L"\u0141\u00F3d\u017A";
    // The kind of the array, the entry and what is shown then. The text array refuses the foreign
    // letters but takes the long text, the string array refuses both, and the Unicode array takes
    // the letters.
    for (const auto& [kind, typed, shown] : {std::tuple{HostKind::kTextArray, foreign, std::wstring(L"old")},
                                             {HostKind::kTextArray, L"caf\u00E9", L"caf\u00E9"},
                                             {HostKind::kTextArray, long_text, long_text},
                                             {HostKind::kStringArray, foreign, L"old"},
                                             {HostKind::kStringArray, long_text, L"old"},
                                             {HostKind::kStringArray, L"caf\u00E9", L"caf\u00E9"},
                                             {HostKind::kUnicodeTextArray, foreign, foreign}}) {
        variables_.Set(L"names", Value::Array(kind, {Value::Text(L"old")}));
        LinkArrays({VText(L"names")});
        const StHostRefusals refusals;
        sheet_.Enter(L"A1", typed);
        EXPECT_EQ(sheet_.Shown(L"A1"), shown) << int(kind);
        // A refusal is noted exactly when the entry has not been stored, neither more nor less
        // often.
        EXPECT_EQ(refusals.Any(), typed != shown);
    }
}

TEST_F(LinkedRange, FollowsRowsThatComeAndGoAboveIt) {
    AddItems(3);
    LinkRecords(3, {{kPrice, {}}});
    sheet_.Enter(L"A2", L"Price");
    sheet_.Enter(L"A6", L"=SUM(A3:A5)");
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 1, 1}, AdjustSelection::kYes);
    // The inserted row shifts the title, the records and the formula below them by one, and the
    // sum still covers its three records.
    EXPECT_EQ(Column(1, 7), L"||Price|10|20|30|60");
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 2});
    EXPECT_EQ(Column(1, 5), L"Price|10|20|30|60");
    // A record keeps its row, and what stands beside it.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 2});
    EXPECT_EQ(Column(1, 5), L"Price|10|20|30|60");
    // The deletion before this would have taken the first record along with the title and was
    // refused as a whole. The title alone can go.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 1, 1});
    // Takes back the deletion of the title, the deletion of two rows and the insertion. The
    // refused deletion has made no step, or a fourth would be needed.
    for (int32_t step = 0; step < 3; ++step) sheet_->UndoMgr().Undo();
    EXPECT_EQ(Column(1, 6), L"|Price|10|20|30|60");
}

TEST_F(LinkedRange, WithoutRecordsItStaysInPlaceWhenTheGridGrows) {
    // The list is to begin in row 3, just below the end of this grid, and has no records yet.
    sheet_->SetRowCount(2);
    LinkRecords(3, {{kPrice, {}}});
    sheet_->SetRowCount(50);
    AddItems(2);
    links_.Refetch();
    // The records appear in row 3, where the list was attached, and not in the rows that were
    // added at the end of the grid.
    EXPECT_EQ(Column(1, 4), L"||10|20");
}

TEST_F(LinkedRange, ItsValuesAreNotForcedIntoTexts) {
    AddItems(1);
    LinkFields(1);
    // Asks for two things at once: a format with two decimals, and that the content be kept as
    // text. For a linked price the format counts and the other is passed over.
    sheet_->ApplyStyle(Block(L"B1"),
                       {.formats = {.numeric = sheet_->Styles().custom_formats.GetOrAdd(L"0.00"),
                                    .forced_text = tsFlag::kOn}});
    EXPECT_EQ(sheet_.Shown(L"B1"), L"10.00");
    // For editing the plain number is given, without the decimals of the format.
    EXPECT_EQ(sheet_.Typed(L"B1"), L"10");
}

TEST_F(LinkedRange, FittingAColumnOfWrappedTextsLeavesItsWidth) {
    AddItems(1);
    LinkFields(1);
    sheet_->ApplyStyle(Block(L"A1"), {.wrap = tsFlag::kOn});
    sheet_->ResizeLine(Axis::kColumns, 1, 150);
    // A text that wraps fits any width, so the column keeps the 150 that it was given instead of
    // being fitted to the whole text.
    EXPECT_EQ(sheet_->GetDefaultColumnWidth(1, 1, kEndOfSheet), 150);
}

TEST_F(LinkedRange, FittingAColumnOfBooleansLeavesRoomForEitherWord) {
    devhost::Table& answers = database_.AddTable(L"Answers", {{L"Agreed", HostKind::kBoolean}});
    // Adds an answer to the table, attaches the table as a list and returns the width that fits
    // the column.
    const auto fitted_to = [&](bool agreed) {
        answers.AddRecord({Value::Boolean(agreed)});
        links_.AttachColumns(1, 2, MakeRecordColumns(2, 1, {{{{2, 1}, {}}}}));
        return sheet_->GetDefaultColumnWidth(1, 1, kEndOfSheet);
    };
    const int32_t width = fitted_to(true);
    // Rules out that both widths are equal only because neither leaves room for a word.
    EXPECT_GT(width, 20);
    // The first width was measured with a single answer in the list. It has to suffice for the
    // other word as well.
    EXPECT_EQ(fitted_to(false), width);
}

// The pictures would be cut off.
TEST_F(LinkedRange, FittingAColumnOfPicturesShowsThemWhole) {
    database_.AddTable(L"Photos", {{L"Photo", HostKind::kPictureField}})
        .AddRecord({devhost::SamplePhoto(L"Desk")});
    links_.AttachColumns(1, 2, MakeRecordColumns(2, 1, {{{{2, 1}, {}}}}));
    EXPECT_EQ(sheet_->GetDefaultColumnWidth(1, 1, kEndOfSheet), 48);
}

// The host calls us there, and an exception would end it, with everybody's work.
TEST_F(LinkedRange, AFailureWhileTheHostReportsAChangeIsAnAlert) {
    AddItems(3);
    LinkFields(1);
    auto& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    {
        // Has the host's count of records fail with an exception, in the middle of the sheet's
        // answer to a report.
        const ServiceSpy count(Service::kCountRecordsInSelection,
                               [](ServiceRecord&) { throw std::bad_alloc(); });
        AddItems(1);
        host_links_.Notify();
        // Exactly one alert, and the exception has not come out of Notify, or the test would have
        // ended there.
        EXPECT_EQ(alerts.TakeShown().size(), 1u);
    }
    links_.RefreshIfDue();
    // The failed update was put off and not lost: the fourth row comes with the next refresh.
    EXPECT_EQ(links_.GetRange()->GetRowCount(), 4);
}

// "Refused" is not "none": the notes beside the records would go with their rows.
TEST_F(LinkedRange, KeepsItsRowsAndValuesWhileTheHostRefuses) {
    AddItems(3);
    LinkFields(1);
    sheet_.Enter(L"E3", L"note");
    TestHost().Services().Refuse(Service::kCountRecordsInSelection, 100);
    AddItems(1);
    host_links_.Notify();
    links_.RefreshIfDue();
    // The count is not known, which must not be taken for 0. The three rows stay, and with them
    // the note in column E.
    EXPECT_EQ(links_.GetRange()->GetRowCount(), 3);
    EXPECT_EQ(sheet_.Shown(L"E3"), L"note");
    // The host has no more changes to report.
    TestHost().Services().Refuse(Service::kCountRecordsInSelection, 0);
    host_links_.Notify();
    links_.RefreshIfDue();
    // The sheet itself has to remember that an update is due, and makes it as soon as the host
    // gives the count again.
    EXPECT_EQ(links_.GetRange()->GetRowCount(), 4);

    TestHost().Services().Refuse(Service::kSelectionToArrays, 100);
    // Converting would write empty cells over the list for good, so it ends in an error before
    // anything is changed.
    EXPECT_THROW(ConvertToValues(*sheet_), tsLanguageError);
    TestHost().Services().Refuse(Service::kSelectionToArrays, 0);
    // The list is still linked and shows its records once the host gives them again.
    EXPECT_EQ(Column(1, 3), L"item 1|item 2|item 3");
}

}  // namespace
