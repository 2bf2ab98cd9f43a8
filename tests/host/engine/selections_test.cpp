/*
 * These tests run selections, sorts, links and reports of the engine against a small sample
 * database, and some watch the service records with a spy. Requests and sorts are built up first,
 * by adding fields, keys or arrays, and then executed; their effect is read back as arrays or as
 * text. Links work the other way round: changes are gathered until the host notifies, and then
 * arrive through a callback.
 */
#include <gtest/gtest.h>

#include "abi/mac_layer/memory.h"
#include "abi/selection_records.h"
#include "core/framework.h"
#include "devhost/database/links.h"
#include "devhost/database/reports.h"
#include "host/engine/engine.h"
#include "host/engine/engine_report.h"
#include "host/engine/selection_request.h"
#include "host/engine/sorts.h"
#include "support/sample_database.h"
#include "values/numbers.h"
#include "values/strings/text.h"

namespace {

using devhost::Value;
using Sample = SampleDatabase;
using Order = VMultiArraySort::Order;

// The leak check is declared first and so destroyed last, after the database. Variables live in
// the host and would outlast the test, so TearDown clears them before that check ends.
class HostSelections : public testing::Test {
protected:
    void TearDown() override { variables_.Clear(); }

    HostLeakCheck leaks_;
    SampleDatabase database_;
    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
};

// Elements count from 1, and a bar follows each one, so two elements give "Bulb|Shelf|".
std::wstring Listed(const HostValue& array) {
    std::wstring list;
    for (int32_t i = 1; i <= VEngine::GetArraySize(array); ++i) {
        list += TextOf(*VEngine::NewValueFromArrayElement(array, i)).View();
        list += L'|';
    }
    return list;
}

// Reads the whole selection in its present order by asking for more records than there can be and
// relying on the arrays to end with the selection.
std::wstring ProductNames() {
    VSelectionToArrayRequest request(Sample::kProducts);
    request.AddField(Sample::kName);
    return Listed(*request.Execute(1, INT32_MAX)->GetArray(1));
}

TEST_F(HostSelections, AStretchComesAsArraysThatEndWithTheSelection) {
    VSelectionToArrayRequest request(Sample::kProducts);
    // A request without fields has nothing to fetch and fails.
    EXPECT_FALSE(request.Execute(1, 5));
    for (HostField field : {Sample::kName, Sample::kPrice, Sample::kSupplierName, Sample::kPhoto})
        request.AddField(field);

    // Ten records are asked for from the fourth on, but the selection has five, so each array ends
    // after two.
    const std::optional<VHostArraySet> arrays = request.Execute(4, 10);
    ASSERT_TRUE(arrays);
    EXPECT_EQ(Listed(*arrays->GetArray(1)), L"Bulb|Shelf|");
    EXPECT_EQ(Listed(*arrays->GetArray(2)), L"2.75|42|");
    EXPECT_EQ(Listed(*arrays->GetArray(3)), L"North Lights|Alder Woodworks|");
    // Four fields were added, so there is no fifth array.
    EXPECT_EQ(arrays->GetArray(5), nullptr);

    // One field that does not exist makes the whole request fail, not just its own array.
    request.AddField({1, 99});
    EXPECT_FALSE(request.Execute(1, 5));
    // Setting a table drops the fields gathered so far, including the bad one.
    request.SetTable(Sample::kSuppliers);
    EXPECT_EQ(request.CountFields(), 0);
}

TEST_F(HostSelections, TheSortRecordSaysWhenAKeyIsRelated) {
    const ServiceSpy spy(Service::kSortSelection, [](ServiceRecord&) {});
    VSelectionSort sort(Sample::kProducts);
    sort.Sort();
    sort.AddKey(Sample::kPrice, true);
    sort.Sort();
    sort.AddKey(Sample::kSupplierName, true);
    sort.Sort();
    // Three sorts make two calls, because the first had no key and never reached the host. The
    // flag turns to 1 once a supplier's field is among the keys.
    ASSERT_EQ(spy.Calls().size(), 2u);
    EXPECT_EQ(spy.Calls()[0].flag, 0);
    EXPECT_EQ(spy.Calls()[1].flag, 1);
}

// Where other records have the error word, a host may leave something of its own in these.
TEST_F(HostSelections, ASortTakesNothingInItsRecordForAnError) {
    variables_.Set(L"keys", Value::RealArray({2, 1}));
    VMultiArraySort sort;
    sort.AddArray(L"keys", VariableScope::kProcess, Order::kAscending);
    const ServiceSpy spy(Service::kSortArrays, [](ServiceRecord& record) {
        // The items follow the head directly. Index 1 is the one after the single array added
        // above, and its handle takes the positions.
        const auto& answer = reinterpret_cast<const SortItem*>(reinterpret_cast<SortHead*>(&record) + 1)[1];
        // Room for three numbers stands for two positions, as element 0 comes before the first
        // one. The error set next must not make the sort fail.
        mac::SetHandleSize(answer.positions, 3 * sizeof(int32_t));
        record.error = 7;
    });
    VArrayLong positions;
    EXPECT_TRUE(sort.Sort(&positions));
    EXPECT_EQ(positions.GetCount(), 2);
}

TEST_F(HostSelections, LaterSortKeysBreakTies) {
    VSelectionSort sort(Sample::kProducts);
    // The first key decides, and the price counts only between products of one supplier. Shelf,
    // from Alder Woodworks, thus comes before Bulb, from North Lights.
    sort.AddKey(Sample::kSupplierName, true);
    sort.AddKey(Sample::kPrice, false);
    sort.Sort();
    EXPECT_EQ(ProductNames(), L"Desk|Chair|Shelf|Lamp|Bulb|");
}

TEST_F(HostSelections, ArraysAreSortedTogetherAndTellWhereTheirElementsCameFrom) {
    constexpr auto kShared = devhost::Variables::Scope::kInterprocess;
    variables_.Set(L"keys", Value::RealArray({2, 3, 1}));
    variables_.Set(L"names", Value::TextArray({L"two", L"three", L"one"}), kShared);

    VMultiArraySort sort;
    // The prefix makes this an interprocess variable, as the scope is taken from the name. The
    // array is moved along without being compared, even though it was added before the key.
    sort.AddArray(L"<>names", VariableScope::kFromName, Order::kCarried);
    sort.AddArray(L"keys", VariableScope::kProcess, Order::kAscending);
    VArrayLong positions;
    sort.Sort(&positions);
    EXPECT_EQ(Listed(variables_.At(L"names", kShared).Record()), L"one|two|three|");
    const auto elements = [&] {
        return std::vector(positions.Elements().begin(), positions.Elements().end());
    };
    // Keys 2, 3, 1 become 1, 2, 3, so the new first element came from place 3, the second from 1
    // and the third from 2.
    EXPECT_EQ(elements(), (std::vector{3, 1, 2}));

    sort.AddArray(L"missing", VariableScope::kProcess, Order::kCarried);
    sort.Sort(&positions);
    // The keys are in order by now, so a sort that ran would answer 1, 2, 3. The old positions
    // show that a missing array stops it before anything is written.
    EXPECT_EQ(elements(), (std::vector{3, 1, 2}));
}

// Lives outside the test because the link callback captures nothing.
std::vector<uint32_t> gReported;

// Emptied before each notification, so an empty result means that no callback came.
std::vector<uint32_t> Reported() {
    gReported.clear();
    TestHost().Get<devhost::Links>().Notify();
    return gReported;
}

TEST_F(HostSelections, LinksReportEachChangeOnceUnlessItIsCleared) {
    using Ids = std::vector<uint32_t>;
    static constexpr uint32_t kArea = 0x30000007;
    const auto link = [](uint32_t id) {
        return HostLink{kArea, id, 1, [](uint32_t area, const uint32_t* ids, int32_t count) {
                            EXPECT_EQ(area, kArea);
                            // Assigning replaces earlier ids, so links 1 and 2 can be seen
                            // together only if they arrive in one call.
                            gReported.assign(ids, ids + count);
                        }};
    };
    // The length of 30 keeps the null and the words after it in the name. The link must still
    // answer to "total".
    gEngine->LinkVariable(link(1), std::wstring(L"<>total\0 of a damaged document", 30));
    gEngine->LinkField(link(2), Sample::kPrice);
    gEngine->LinkTable(link(3), Sample::kProducts);
    EXPECT_EQ(Reported(), Ids{});

    // Neither change concerns a link: without the prefix this is a process variable, and the stock
    // field is not linked.
    ASSERT_TRUE(gEngine->SetVariable(VLong(1), L"total"));
    ASSERT_TRUE(gEngine->SetFieldValue(VLong(1), Sample::kStock));
    EXPECT_EQ(Reported(), Ids{});
    ASSERT_TRUE(gEngine->SetVariable(VLong(1), L"<>total"));
    ASSERT_TRUE(gEngine->SetFieldValue(VLong(1), Sample::kPrice));
    EXPECT_EQ(Reported(), (Ids{1, 2}));
    EXPECT_EQ(Reported(), Ids{});

    // Moving to another record counts as a change of the linked field, though no value was set.
    ASSERT_EQ(gEngine->GotoSelectedRecord(Sample::kProducts, 2), 0);
    EXPECT_EQ(Reported(), Ids{2});
    ASSERT_EQ(gEngine->GotoSelectedRecord(Sample::kProducts, 3), 0);
    // Clearing takes back the pending change of link 2 before it is reported.
    gEngine->ClearLinkChange(kArea, 2);
    EXPECT_EQ(Reported(), Ids{});

    gEngine->Unlink(kArea, 2);
    database_.Products().SelectAll();
    // A new selection is reported to the link on the table.
    EXPECT_EQ(Reported(), Ids{3});
    for (uint32_t id : {1, 3}) gEngine->Unlink(kArea, id);
    EXPECT_EQ(TestHost().Get<devhost::Links>().Count(), 0u);
}

TEST_F(HostSelections, AReportSumsEachGroupAndIsReleasedWithItsObject) {
    {
        VEngineReport report(Sample::kProducts);
        VText text = L"unchanged";
        // With no field added yet the report has no data, and the caller's text must stay as it
        // was.
        report.ShowElement(kReportDetails, false);
        EXPECT_FALSE(report.GetReportData(text));
        EXPECT_EQ(text.View(), L"unchanged");

        ASSERT_TRUE(report.AddField(Sample::kSupplierName, true, true));
        for (int32_t line : {kReportDetails, kReportHeadings, kReportGrandTotal})
            report.ShowElement(line, false);
        // The number sign is replaced by the value of the group, as in "From Alder Woodworks".
        report.SetTitle(1, 1, L"From #");
        ASSERT_TRUE(report.AddField(Sample::kStock, false, false));
        report.SetStatistic(2, 1, 0);
        ASSERT_TRUE(report.GetReportData(text));
        // The text is in SYLK form, where Y is the row, X the column and K the value. With the
        // details hidden, each supplier gives one row with its title and the sum of its stock, 11
        // and 152.
        EXPECT_EQ(text.View(),
                  L"ID;POrbis\r\nC;Y1;X1;K\"From Alder Woodworks\"\r\nC;Y1;X2;K11\r\n"
                  L"C;Y2;X1;K\"From North Lights\"\r\nC;Y2;X2;K152\r\nE\r\n");

        const ServiceSpy property(Service::kSetReportProperty);
        for (int32_t operation : {3, 7, -1}) report.SetStatistic(2, 1, operation);
        // An operation is sent as a single bit, so 3 becomes 1 << 3 = 8. The values 7 and -1 are
        // sent as 0.
        EXPECT_EQ(int64_t{property.Calls().at(0).param4}, 8);
        EXPECT_EQ(property.Calls().at(1).param4 | property.Calls().at(2).param4, 0);
        report.SetRepeat(2, true);
        EXPECT_EQ(property.Calls().at(3).param2 * 10 + property.Calls().at(3).param3, 21);
    }
    // The report was released when its object left the inner scope.
    EXPECT_EQ(TestHost().Get<devhost::Reports>().Count(), 0u);
}

}  // namespace
