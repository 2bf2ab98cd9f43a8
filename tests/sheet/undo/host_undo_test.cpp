#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <sstream>

#include "devhost/services/alerts.h"
#include "host/scrap/clip_scrap.h"
#include "model/host_refusals.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/paste_text.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/host_data_fixture.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sort_records.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "views/commands/command.h"

namespace {

class HostUndo : public HostDataTest {
protected:
    /// Whether some of the host's data were left alone.
    bool Undo() { return Run(&tsUndoMgr::Undo); }
    bool Redo() { return Run(&tsUndoMgr::Redo); }

    [[nodiscard]] double Price(int32_t position) const { return items_.Selected(position)[1].AsReal(); }

    void LinkRecords() { LinkRecords(*sheet_); }
    static void LinkRecords(tsTessera& sheet) {
        const std::vector<tsRecordSource> sources{{kName, {}}, {kPrice, {}}};
        sheet.Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    }
    void LinkAllFields() {
        const std::vector<tsRecordSource> sources{{kName, {}}, {kPrice, {}}, {kReady, {}}};
        sheet_->Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    }

    /// Name, price and time of each record of the table.
    [[nodiscard]] std::wstring ListItems() const {
        std::wstring items;
        for (const devhost::Record& item : items_.Records()) {
            items += item[0].AsText() + L' ' + std::to_wstring(std::lround(item[1].AsReal())) + L' ' +
                     std::to_wstring(item[2].AsLong()) + L'|';
        }
        return items;
    }

    /// As `ListItems` gives them.
    void AddListedItems(const std::wstring& items) {
        std::wistringstream all(items);
        for (std::wstring item; std::getline(all, item, L'|');) {
            std::wistringstream numbers(item.substr(item.find(L' ')));
            double price = 0;
            int32_t time = 0;
            numbers >> price >> time;
            items_.AddRecord(
                {Value::Text(item.substr(0, item.find(L' '))), Value::Real(price), Value::Time(time)});
        }
    }

    /// Pastes it over all prices.
    void FillPrices(TestSheet& sheet, const std::wstring& price) {
        std::wstring text;
        for (int32_t row = 1; row <= items_.SelectionSize(); ++row) text += price + L'\r';
        sheet.Select(L"B1");
        PasteText(*sheet, text);
        host_links_.Notify();
    }

    void Change(int32_t position, HostField field, const Value& value) {
        items_.Goto(position);
        items_.Set(field.field, value);
        items_.Save();
    }

    void Delete(int32_t position) {
        items_.Goto(position);
        items_.DeleteRecord();
    }

    void DeleteItems() {
        items_.SelectAll();
        while (items_.Goto(1)) items_.DeleteRecord();
    }

    void SortBy(HostField field, bool is_ascending = true) {
        items_.Reorder(database_.SortedPositions(field.table, {{field, is_ascending}}));
    }

    void CopyOver(std::wstring_view from, std::wstring_view to) const {
        sheet_.Select(from);
        CopySelection(*sheet_);
        sheet_.Select(to);
        PasteClipboard(*sheet_, {});
    }

private:
    bool Run(void (tsUndoMgr::*operation)()) {
        const StHostRefusals refusals;
        (sheet_->UndoMgr().*operation)();
        return refusals.Any();
    }
};

// Both records hold the same price, so the value alone does not tell them apart. Which one is current is up
// to the program or the form, which may have entries in it that are not saved yet. So the step goes to no
// other.
TEST_F(HostUndo, AStepForAFieldWritesIntoItsOwnRecordOnly) {
    AddItems(1);
    items_.AddRecord({Value::Text(L"item 2"), Value::Real(1000)});
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_.Enter(L"A1", L"1000");
    items_.Save();

    // The step waits for its record to come back.
    items_.Goto(2);
    EXPECT_TRUE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 1000);

    items_.Goto(1);
    EXPECT_FALSE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 10);
    EXPECT_FALSE(Redo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 1000);
    items_.Save();

    // Another selection puts the other record in the same place.
    items_.Reorder({2, 1});
    host_links_.Notify();
    EXPECT_TRUE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 1000);
}

// A record is not known by its name alone.
TEST_F(HostUndo, AStepForAFieldLeavesANamesakeAlone) {
    AddItems(1);
    items_.AddRecord({Value::Text(L"item 1"), Value::Real(1000), Value::Time(7)});
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_.Enter(L"A1", L"1000");
    items_.Save();
    items_.Goto(2);
    EXPECT_TRUE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 1000);

    // Nor does it take the one that has come to its place.
    Delete(1);
    items_.Goto(1);
    (void)Undo();
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 1000);
}

TEST_F(HostUndo, WhoAsksAgainGetsBeyondAStepThatWaitsForItsRecord) {
    AddItems(2);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_.Enter(L"B1", L"older");
    sheet_.Enter(L"A1", L"1000");
    items_.Save();
    items_.Goto(2);
    EXPECT_TRUE(Undo());
    EXPECT_FALSE(Undo());
    EXPECT_EQ(sheet_.Shown(L"B1"), L"");
    items_.Goto(1);
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(1, 1), L"10");

    items_.Save();
    items_.Goto(2);
    EXPECT_TRUE(Redo());
    EXPECT_FALSE(Redo());
    EXPECT_EQ(sheet_.Shown(L"B1"), L"older");
    items_.Goto(1);
    EXPECT_FALSE(Redo());
    EXPECT_EQ(Column(1, 1), L"1000");
}

// What the field held before could not be had again otherwise.
TEST_F(HostUndo, AStepWaitsForItsRecordThoughThePersonGoesOnMeanwhile) {
    AddItems(2);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_.Enter(L"B1", L"older");
    for (const wchar_t* price : {L"1000", L"2000"}) sheet_.Enter(L"A1", price);
    items_.Save();
    items_.Goto(2);
    for (int times = 0; times < 2; ++times) (void)Undo();
    EXPECT_EQ(sheet_.Shown(L"B1"), L"");
    sheet_.Enter(L"C1", L"newer");
    items_.Goto(1);
    for (int times = 0; times < 3; ++times) EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(1, 1), L"10");
}

// A record is known by its other fields, which a step that runs out of turn changes too.
TEST_F(HostUndo, AFieldIsUndoneThoughAnotherOfItsRecordWaitsForALock) {
    AddItems(2);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_->SetFieldCell(At(L"B1"), kReady);
    const auto shown = [&](const wchar_t* cell) { return sheet_.Shown(cell); };
    const std::wstring before = shown(L"A1") + shown(L"B1");
    for (const auto& [first, second] : {std::pair(L"A1", L"B1"), std::pair(L"B1", L"A1")}) {
        SCOPED_TRACE(testing::PrintToString(std::wstring(first)));
        sheet_->UndoMgr().Clear();
        const std::wstring former = shown(first);
        for (const wchar_t* cell : {first, second}) sheet_.Enter(cell, L"0:07:00");
        const std::wstring entered = shown(second);
        const auto lock = [&](tsFlag flag) {
            const StUndoSuspension unrecorded(sheet_->UndoMgr());
            sheet_->ApplyStyle(Block(second), {.locked = flag});
        };
        lock(tsFlag::kOn);
        for (int times = 0; times < 2; ++times) EXPECT_FALSE(Undo());
        EXPECT_EQ(shown(first), former);
        EXPECT_EQ(shown(second), entered);
        sheet_.Enter(L"C1", L"newer");
        lock(tsFlag::kOff);
        for (int times = 0; times < 2; ++times) EXPECT_FALSE(Undo());
        EXPECT_EQ(shown(L"A1") + shown(L"B1"), before);
    }
}

// A program may lock a price once an order has gone out. Undo gets round no lock.
TEST_F(HostUndo, ALockedCellOfAListKeepsItsRecord) {
    AddItems(2);
    LinkRecords();
    sheet_.Enter(L"B2", L"5");
    const auto lock = [&](tsFlag flag) {
        const StUndoSuspension unrecorded(sheet_->UndoMgr());
        sheet_->ApplyStyle(Block(L"B2"), {.locked = flag});
    };
    lock(tsFlag::kOn);
    Undo();
    EXPECT_EQ(Price(2), 5);
    lock(tsFlag::kOff);
    Undo();
    EXPECT_NE(Price(2), 5);
}

// Nobody could unlock anything there.
TEST_F(HostUndo, ARowThatStaysForItsRecordIsNotCalledLocked) {
    AddItems(2);
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 2, 1}, AdjustSelection::kYes);
    sheet_->SetFieldCell(At(L"A2"), kPrice);
    sheet_.Enter(L"A2", L"1000");
    items_.Save();
    items_.Goto(2);
    TestHost().Get<devhost::Alerts>().TakeShown();
    EXPECT_TRUE(Undo());
    for (int times = 0; times < 2; ++times) EXPECT_FALSE(Undo()) << "they have heard of it";
    EXPECT_TRUE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
}

// The field does not hold what that has left there until then.
TEST_F(HostUndo, AnOlderEntryWaitsForANewerOneThatTheHostRefusesToUndo) {
    AddItems(1);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_->UndoMgr().Clear();
    for (const wchar_t* price : {L"1000", L"2000"}) sheet_.Enter(L"A1", price);
    TestHost().Services().Refuse(Service::kSetFieldValue, 2);
    for (int times = 0; times < 2; ++times) EXPECT_TRUE(Undo());
    TestHost().Services().Refuse(Service::kSetFieldValue, 0);
    sheet_.Enter(L"C1", L"newer");
    for (int times = 0; times < 3; ++times) EXPECT_FALSE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 10);
}

// The rest of the step runs at once. Nobody is told again of what waits while older steps run, but they are
// once nothing else can.
TEST_F(HostUndo, TheValueOfABoundCellWaitsForItsRecordThoughTheRestOfItsStepHasRun) {
    for (const bool is_deleted : {false, true}) {
        DeleteItems();
        AddItems(2);
        items_.Goto(1);
        sheet_->SetFieldCell(At(L"A1"), kName);
        sheet_->UndoMgr().Clear();
        for (const wchar_t* cell : {L"C1", L"C2", L"A2"}) sheet_.Enter(cell, L"old");
        sheet_.Select(L"A1:A2");
        ClearSelection(*sheet_, {});
        items_.Save();
        if (is_deleted) items_.DeleteRecord();
        items_.Goto(is_deleted ? 1 : 2);
        EXPECT_TRUE(Undo());
        EXPECT_EQ(sheet_.Shown(L"A2"), L"old");
        sheet_.Enter(L"B1", L"newer");
        for (const wchar_t* cell : {L"B1", L"A2", L"C2", L"C1"}) {
            EXPECT_NE(sheet_.Shown(cell), L"");
            EXPECT_FALSE(Undo());
            EXPECT_EQ(sheet_.Shown(cell), L"");
        }
        EXPECT_TRUE(Undo());
        EXPECT_EQ(items_.Get(kName.field).AsText(), L"item 2");
        if (is_deleted) continue;
        items_.Goto(1);
        EXPECT_FALSE(Undo());
        EXPECT_EQ(items_.Get(kName.field).AsText(), L"item 1");
    }
}

// A program that waits for the end of the history would go on for ever otherwise.
TEST_F(HostUndo, AProgramThatUndoesAllStepsComesToAnEndThoughOneWaits) {
    AddItems(2);
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    tsUndoMgr& undo = sheet.UndoMgr();
    sheet.SetFieldCell(At(L"A1"), kPrice);
    undo.Clear();
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"1000"));
    items_.Save();
    items_.Goto(2);
    {
        const StTurn busy(*area, tsActor::kProgram);
        for (int times = 0; times < 5 && undo.CanUndo(); ++times) undo.Undo();
        EXPECT_FALSE(undo.CanUndo());
    }
    items_.Goto(1);
    sheet.SetCellValue(At(L"C1"), std::make_unique<VText>(L"newer"));
    for (int times = 0; times < 2; ++times) undo.Undo();
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 10);
}

TEST_F(HostUndo, AStepLeavesWhatTheProgramHasStoredSince) {
    AddItems(1);
    variables_.Set(L"total", Value::Long(4));
    sheet_->SetVariableCell(At(L"A1"), L"total");
    sheet_->SetFieldCell(At(L"A2"), kPrice);
    sheet_.Enter(L"A1", L"5");
    sheet_.Enter(L"A2", L"6");
    // What is worked out from the entry does not make it another record.
    items_.Set(kReady.field, Value::Time(0));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 10);

    // The next attempt went by the cell that the first had found, and looked below it.
    {
        const StUndoSuspension unrecorded(sheet_->UndoMgr());
        sheet_->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kNo);
    }
    variables_.Set(L"total", Value::Long(9));
    EXPECT_TRUE(Undo());
    EXPECT_EQ(variables_.At(L"total").AsLong(), 9);

    variables_.Set(L"total", Value::Long(5));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(variables_.At(L"total").AsLong(), 4);
}

TEST_F(HostUndo, AStepForAnArrayKnowsItsElementByWhatStandsBesideIt) {
    variables_.Set(L"names", Value::TextArray({L"a", L"b"}));
    variables_.Set(L"sizes", Value::RealArray({5, 7}));
    variables_.Set(L"totals", Value::RealArray({50, 70}));
    const std::vector<VText> arrays{VText(L"names"), VText(L"sizes"), VText(L"totals")};
    sheet_->Links().AttachColumns(1, 0, MakeArrayColumns(*sheet_, 1, arrays, std::nullopt));
    sheet_.Enter(L"B1", L"7");

    // What is worked out from the entry does not make it another element.
    variables_.Set(L"totals", Value::RealArray({70, 70}));
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(2, 2), L"5|7");
    EXPECT_FALSE(Redo());

    // A program sorts the arrays together.
    variables_.Set(L"names", Value::TextArray({L"b", L"a"}));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(2, 2), L"7|5");

    variables_.Set(L"names", Value::TextArray({L"b", L"c"}));
    EXPECT_TRUE(Redo());
    EXPECT_EQ(Column(2, 2), L"7|5");
}

// Amounts and the like repeat themselves, and a program may delete a line of the list, or add one. Nobody can
// tell which of them has gone, and so each is known by its place alone, while there are as many lines.
TEST_F(HostUndo, AStepForAnArrayKnowsItsElementAmongItsEqualsByItsPlace) {
    const std::vector<double> entered{2, 1, 1, 4, 1, 3};
    struct Trial {
        std::vector<double> now;
        std::vector<double> undone;  ///< Empty if that is refused.
    };
    const Trial trials[] = {{entered, {2, 1, 1, 4, 5, 3}}, {{2, 7, 1, 4, 1, 3}, {2, 7, 1, 4, 5, 3}},
                            {{2, 1, 1, 4, 7, 3}, {}},      {{2, 1, 1, 4, 7, 9}, {}},
                            {{2, 1, 1, 4, 3}, {}},         {{1, 1, 4, 1, 3}, {}},
                            {{2, 1, 1, 4, 1}, {}},         {{1, 2, 1, 1, 4, 1, 3}, {}}};
    const std::vector<VText> arrays{VText(L"amounts")};
    const auto amounts = [&] {
        std::vector<double> all;
        for (const Value& amount : variables_.At(L"amounts").Items()) all.push_back(amount.AsReal());
        return all;
    };
    for (const bool is_pasted : {false, true})
        for (const Trial& trial : trials) {
            SCOPED_TRACE(testing::PrintToString(trial.now) + (is_pasted ? " after a paste" : ""));
            variables_.Set(L"amounts", Value::RealArray({2, 1, 1, 4, 5, 3}));
            sheet_->Links().LeaveRange();
            sheet_->Links().AttachColumns(1, 0, MakeArrayColumns(*sheet_, 1, arrays, std::nullopt));
            if (is_pasted) {
                sheet_.Select(L"A4");
                PasteText(*sheet_, L"4\r1\r");
            } else {
                sheet_.Enter(L"A5", L"1");
            }
            ASSERT_EQ(amounts(), entered);
            variables_.Set(L"amounts", Value::RealArray(trial.now));
            host_links_.Notify();
            EXPECT_EQ(Undo(), trial.undone.empty());
            EXPECT_EQ(amounts(), trial.undone.empty() ? trial.now : trial.undone);
            if (trial.undone.empty()) continue;
            EXPECT_FALSE(Redo());
            EXPECT_EQ(amounts(), trial.now);
        }
}

// A step goes to its cell before it writes, and the program may keep the list sorted whenever somebody comes
// to another one.
TEST_F(HostUndo, AStepFindsWhatAMethodHasMovedAsItsCellBecameCurrent) {
    AddItems(2);
    variables_.Set(L"names", Value::TextArray({L"b", L"a"}));
    variables_.Set(L"sizes", Value::RealArray({5, 7}));
    const std::vector<VText> arrays{VText(L"names"), VText(L"sizes")};
    const RecordingMethod sort(L"Sort", [&] {
        items_.Reorder({2, 1});
        variables_.Set(L"names", Value::TextArray({L"a", L"z"}));
        variables_.Set(L"sizes", Value::RealArray({7, 5}));
        return Value();
    });
    tsCallbackTable& events = sheet_->HostHooks().events;
    constexpr auto kEvent = static_cast<int32_t>(tsHostEvent::kCurrentCellChanged);
    sheet_->Links().AttachColumns(1, 0, MakeArrayColumns(*sheet_, 1, arrays, std::nullopt));
    for (const wchar_t* undone : {L"a|b", L"item 1|item 2"}) {
        sheet_.Enter(L"A1", L"z");
        sheet_->SetCurrentCell(At(L"E1"), ScrollIntoView::kNo, RedrawMode::kNone);
        events.Set(kEvent, sort.Name());
        EXPECT_FALSE(Undo());
        events.Set(kEvent, VText());
        EXPECT_EQ(Column(1, 2), undone);
        sheet_->Links().LeaveRange();
        LinkRecords();
    }
}

// A program may since have linked another text beside it, have unlinked or cut one there, or have written
// the time beside the entry.
TEST_F(HostUndo, AStepForAnArrayKnowsItsElementWhateverStandsBesideItSince) {
    const auto link = [&](int32_t column, std::vector<VText> arrays) {
        sheet_->Links().AttachColumns(1, 0, MakeArrayColumns(*sheet_, column, arrays, std::nullopt));
    };
    const auto texts = [](std::wstring_view letters) {
        std::vector<std::wstring> all;
        for (const wchar_t letter : letters) all.emplace_back(1, letter);
        return Value::TextArray(std::move(all));
    };
    const auto times = [](int32_t second) {
        return Value::Array(HostKind::kTimeArray, {Value::Time(0), Value::Time(second), Value::Time(0)});
    };
    const auto sort = [&] {
        SortRecords(*sheet_, sheet_->Links().GetRange()->GetFirstColumn(), false, tsLinkedSortMode::kSort);
    };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"links", [&] { link(4, {VText(L"notes")}); }},
        {"links and sorts", [&] { link(4, {VText(L"notes")}), sort(); }},
        {"links in place", [&] { link(1, {VText(L"notes")}); }},
        {"unlinks", [&] { sheet_->Links().CloseUpLinkedColumns(1, 1); }},
        {"unlinks and clears",
         [&] { sheet_->Links().CloseUpLinkedColumns(1, 1), variables_.Set(L"a", texts(L"")); }},
        {"unlinks and sorts", [&] { sheet_->Links().CloseUpLinkedColumns(1, 1), sort(); }},
        {"cuts", [&] { variables_.Set(L"a", texts(L"x")); }},
        {"writes the time", [&] { variables_.Set(L"times", times(9)); }},
    };
    for (const auto& [name, change] : changes) {
        for (const bool is_redo : {false, true}) {
            SCOPED_TRACE(testing::Message() << name << (is_redo ? " before Redo" : ""));
            variables_.Set(L"a", texts(L"xyz"));
            variables_.Set(L"names", texts(L"bca"));
            variables_.Set(L"times", times(0));
            variables_.Set(L"notes", texts(L"123"));
            sheet_->Links().LeaveRange();
            link(1, {VText(L"a"), VText(L"names"), VText(L"times")});
            sheet_.Enter(L"B2", L"typed");
            EXPECT_FALSE(is_redo && Undo());
            change();
            host_links_.Notify();
            EXPECT_FALSE(is_redo ? Redo() : Undo());
            std::set<std::wstring> left;
            for (int32_t n = 1; n <= 3; ++n) left.insert(variables_.At(L"names").Element(n).AsText());
            EXPECT_EQ(left, (std::set<std::wstring>{L"a", L"b", is_redo ? L"typed" : L"c"}));
        }
    }
}

// The former column may show something else by then, and that may hold the same as the entry.
TEST_F(HostUndo, AStepFollowsItsFieldAndItsArrayToAnotherColumn) {
    AddItems(2);
    Change(2, kReady, Value::Time(60));
    LinkRecords();
    sheet_.Enter(L"B2", L"60");
    const std::vector<tsRecordSource> ready{{kReady, {}}};
    sheet_->Links().AttachColumns(1, 1, MakeRecordColumns(1, 2, ready));
    EXPECT_TRUE(Undo());
    EXPECT_EQ(items_.Selected(2)[2].AsLong(), 60);
    const std::vector<tsRecordSource> price{{kPrice, {}}};
    sheet_->Links().AttachColumns(1, 1, MakeRecordColumns(1, 3, price));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Price(2), 20);
    sheet_->Links().CloseUpLinkedColumns(1, 1);
    EXPECT_FALSE(Redo());
    EXPECT_EQ(Price(2), 60);
}

// A record is in its place, or it is the only one that agrees in all its fields. Else the step leaves the
// list alone.
TEST_F(HostUndo, AStepFindsItsRecordOrLeavesTheListAlone) {
    LinkAllFields();
    const auto select = [&](std::wstring_view positions) {
        std::vector<int32_t> order;
        for (const wchar_t digit : positions) order.push_back(digit - L'0');
        items_.Reorder(order);
    };
    const struct {
        const char* what;  ///< The host's program does, once the record is saved.
        const wchar_t* before;
        const wchar_t* cell;
        const wchar_t* entry;
        std::function<void()> change;
        const wchar_t* undone;  ///< What the table holds after the Undo.
        bool is_found = true;
        std::function<void()> method = [] {};  ///< What its method does before it saves the record.
    } trials[] = {
        {"sorts the list", L"a 1 60|b 2 120|c 3 180|", L"B1", L"2", [&] { select(L"213"); },
         L"a 1 60|b 2 120|c 3 180|"},
        {"finds all but this one, and another of its name and price", L"a 1 60|b 2 120|", L"B1", L"2",
         [&] { AddListedItems(L"a 2 7|"), select(L"23"); }, L"a 2 60|b 2 120|a 2 7|", false},
        {"finds all again", L"a 1 60|b 2 120|", L"B1", L"2",
         [&] { select(L"2"), host_links_.Notify(), items_.SelectAll(); }, L"a 1 60|b 2 120|"},
        {"puts another of its name and price in its place", L"a 1 60|a 5 120|", L"B1", L"5",
         [&] { select(L"21"); }, L"a 1 60|a 5 120|"},
        {"puts another in its place that only a price tells from it", L" 1 60| 2 120| 3 60|", L"C1",
         L"0:02:00", [&] { select(L"213"); }, L" 1 60| 2 120| 3 60|"},
        {"works out another of its fields", L"a 1 60|a 5 120|", L"B1", L"5",
         [&] { Change(1, kReady, Value::Time(7)); }, L"a 1 7|a 5 120|"},
        {"deletes it, and adds another of its name and price", L"a 1 60|a 5 120|", L"B1", L"5",
         [&] { Delete(1), AddListedItems(L"a 5 180|"); }, L"a 5 120|a 5 180|", false},
        {"deletes it, and enters the same into the next one", L" 1 60| 2 60|", L"C1", L"0:02:00",
         [&] { Delete(1), Change(1, kReady, Value::Time(120)); }, L" 2 120|", false},
        {"renames it or its double, and adds another", L"bolt 5 60|bolt 4 60|", L"B2", L"5",
         [&] { Change(2, kName, Value::Text(L"nut")), AddListedItems(L"screw 9 60|"); },
         L"bolt 5 60|nut 5 60|screw 9 60|", false},
        {"gives it or its double another price, and sorts them", L"bolt 5 60|bolt 4 60|", L"B2", L"5",
         [&] { Change(2, kPrice, Value::Real(4)), SortBy(kPrice); }, L"bolt 5 60|bolt 4 60|", false},
        {"has sorted in a new one where it stood", L"a 1 60|b 2 120|", L"B2", L"3", [] {},
         L"a 1 60|b 2 120|new 1 0|", true,
         [&] { items_.Save(), AddListedItems(L"new 1 0|"), SortBy(kPrice); }},
        {"has renamed it, and another has its former name", L"a 1 120|a 3 120|", L"B1", L"3", [] {},
         L"stamp 1 120|a 3 120|", true, [&] { items_.Set(kName.field, Value::Text(L"stamp")); }},
    };
    for (const auto& trial : trials) {
        SCOPED_TRACE(trial.what);
        DeleteItems();
        AddListedItems(trial.before);
        host_links_.Notify();
        {
            const ServiceSpy save(Service::kSaveRecord,
                                  [&](ServiceRecord&) { trial.method(), items_.Save(); });
            sheet_.Enter(trial.cell, trial.entry);
        }
        trial.change();
        host_links_.Notify();
        const std::wstring entered = ListItems();
        EXPECT_EQ(Undo(), !trial.is_found);
        EXPECT_EQ(ListItems(), trial.undone);
        if (!trial.is_found) continue;
        EXPECT_FALSE(Redo());
        EXPECT_EQ(ListItems(), entered);
    }
}

// What the host writes along with an entry tells the record from its namesakes like all else in it.
TEST_F(HostUndo, AStepForALinkedRecordTellsNamesakesByWhatItHasChangedInThem) {
    int32_t time = 1000;
    const ServiceSpy trigger(Service::kFieldChanged, [&](ServiceRecord&) {
        items_.Set(kReady.field, Value::Time(++time));
        items_.Save();
    });
    const auto prices = [&] { return std::vector{Price(1), Price(2), Price(3)}; };
    for (const double price : {1, 5, 5, 5})
        items_.AddRecord({Value::Text(L"Miller"), Value::Real(price), Value::Time(++time)});
    LinkRecords();
    sheet_.Enter(L"B1", L"5");
    items_.Reorder({2, 1, 3, 4});
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ(prices(), (std::vector{5.0, 1.0, 5.0}));
    EXPECT_FALSE(Redo());

    Delete(2);
    host_links_.Notify();
    EXPECT_TRUE(Undo());
    EXPECT_EQ(prices(), (std::vector{5.0, 5.0, 5.0}));
}

// Each value that goes back moves the records of the others.
TEST_F(HostUndo, AStepFindsItsRecordsWhileAMethodSortsThem) {
    AddItems(5);
    LinkRecords();
    sheet_.Select(L"A1");
    PasteText(*sheet_, L"a\t5\rb\t4\rc\t3\rd\t2\re\t1\r");
    const ServiceSpy method(Service::kFieldChanged, [&](ServiceRecord&) { items_.Reorder({5, 1, 2, 3, 4}); });
    for (const bool is_undone : {true, false, true}) {
        EXPECT_FALSE(is_undone ? Undo() : Redo());
        for (int32_t n = 1; n <= 5; ++n) {
            const devhost::Record& item = items_.Records()[n - 1];
            EXPECT_EQ(item[0].AsText(),
                      is_undone ? L"item " + std::to_wstring(n) : std::wstring(1, L'`' + n));
            EXPECT_EQ(item[1].AsReal(), is_undone ? 10 * n : 6 - n);
        }
    }
}

TEST_F(HostUndo, AMethodMayEndTheListThatAStepReads) {
    AddItems(2);
    LinkRecords();
    sheet_.Enter(L"B1", L"5");
    devhost::ServiceTable& services = TestHost().Services();
    devhost::ServiceTable::WideHandler read;
    read = services.AddWide(Service::kSelectionToArrays, [&](WideServiceRecord& record) {
        read(record);
        sheet_->DeleteLines(Axis::kColumns, 1, 2, AdjustSelection::kYes);
    });
    EXPECT_TRUE(Undo());
    services.AddWide(Service::kSelectionToArrays, read);
    EXPECT_EQ(Price(1), 5);
}

// The step finds those records too that have moved beyond the former end of the list.
TEST_F(HostUndo, ALargeStepFindsAllItsRecords) {
    constexpr int32_t kCount = 700;
    AddItems(kCount);
    LinkRecords();
    std::wstring text;
    for (int32_t row = 1; row <= kCount; ++row) text += L"new\t" + std::to_wstring(row % 9) + L'\r';
    sheet_.Select(L"A1");
    PasteText(*sheet_, text);
    AddItems(5);
    host_links_.Notify();
    std::vector<int32_t> order;
    for (int32_t position = items_.SelectionSize(); position > 0; --position) order.push_back(position);

    for (const bool is_undone : {true, false, true}) {
        items_.Reorder(order);
        host_links_.Notify();
        EXPECT_FALSE(is_undone ? Undo() : Redo());
        for (int32_t n = 1; n <= kCount; ++n) {
            const devhost::Record& item = items_.Records()[n - 1];
            ASSERT_EQ(item[0].AsText(), is_undone ? L"item " + std::to_wstring(n) : L"new");
            ASSERT_EQ(item[1].AsReal(), is_undone ? 10 * n : n % 9);
        }
    }
}

TEST_F(HostUndo, APersonHearsOnceOfAWholeStepThatWasNotTakenBack) {
    variables_.Set(L"one", Value::Long(1));
    variables_.Set(L"two", Value::Long(2));
    sheet_->SetVariableCell(At(L"A1"), L"one");
    sheet_->SetVariableCell(At(L"B1"), L"two");
    PasteText(*sheet_, L"8\t9\tplain");
    variables_.Set(L"one", Value::Long(0));
    variables_.Set(L"two", Value::Long(0));

    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet_->Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    EXPECT_EQ(sheet_.Shown(L"A1") + sheet_.Shown(L"B1") + sheet_.Shown(L"C1"), L"00");
}

TEST_F(HostUndo, ClearingRecordsIsAllOrNothing) {
    AddItems(2);
    LinkRecords();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();

    sheet_.Select(L"A1:C2");
    EXPECT_FALSE(ClearSelection(*sheet_, {}));
    EXPECT_EQ(Column(1, 2), L"item 1|item 2");
    const std::vector<std::wstring> shown = alerts.TakeShown();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown.front().ends_with(L" B1:B2"));

    sheet_.Select(L"A1:A2");
    EXPECT_TRUE(ClearSelection(*sheet_, {}));
    EXPECT_EQ(Column(1, 2), L"|");
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(1, 2), L"item 1|item 2");
}

// Undo could not bring it back.
TEST_F(HostUndo, WhatTheHostDoesNotGiveIsNotOverwritten) {
    AddItems(1);
    LinkRecords();
    const struct {
        const wchar_t* cell;
        Service refused;
    } cases[] = {
        {L"A1", Service::kSelectionToArrays},
        {L"D1", Service::kGetFieldValue},
        {L"D1", Service::kGetSelectedRecordNumber},
        {L"D1", Service::kGetMaxFieldNumber},
    };
    for (const auto& [cell, refused] : cases) {
        for (const auto& [count, is_entry] :
             {std::pair{1, false}, {100, false}, {1, true}, {2, true}, {100, true}}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(refused) << ", " << count << " times");
            sheet_->SetFieldCell(At(L"D1"), kName);
            sheet_.Select(cell);
            const StHostRefusals refusals;
            TestHost().Services().Refuse(refused, count);
            if (is_entry) {
                sheet_.Enter(cell, L"new");
            } else {
                ClearSelection(*sheet_, {});
            }
            TestHost().Services().Refuse(refused, 0);
            if (!refusals.Any()) Undo();
            EXPECT_EQ(items_.Get(kName.field).AsText(), L"item 1");
        }
    }
}

// A deleted field leaves its number unused. Nobody could enter anything in such a table if that counted as a
// refusal.
TEST_F(HostUndo, AnEntryIsTakenAndUndoneInATableWithADeletedField) {
    AddItems(1);
    LinkRecords();
    sheet_->SetFieldCell(At(L"D1"), kName);
    const ServiceSpy last_number(Service::kGetMaxFieldNumber,
                                 [](ServiceRecord& record) { record.param1 = 4; });
    for (const wchar_t* cell : {L"A1", L"D1"}) {
        sheet_.Enter(cell, L"new");
        EXPECT_EQ(items_.Get(kName.field).AsText(), L"new") << cell;
        EXPECT_FALSE(Undo());
        EXPECT_EQ(items_.Get(kName.field).AsText(), L"item 1") << cell;
    }
}

// An entry without a step would cost the value that it has replaced.
TEST_F(HostUndo, AnEntryCanBeUndoneThoughTheHostFallsSilentWhenItHasIt) {
    AddItems(2);
    LinkRecords();
    sheet_->SetFieldCell(At(L"D1"), kName);
    devhost::ServiceTable& services = TestHost().Services();
    std::function<void()> stored = [] {};
    const devhost::ServiceTable::WideHandler store = services.AddWide(
        Service::kSetFieldValue, [&](WideServiceRecord& record) { store(record), stored(); });
    const auto name = [&] { return items_.Get(kName.field).AsText(); };
    for (const wchar_t* cell : {L"A1", L"D1"}) {
        for (const Service refused : {Service::kDescribeField, Service::kGetMaxFieldNumber,
                                      Service::kGetFieldValue, Service::kSelectionToArrays}) {
            for (const int32_t count : {1, 2, 100}) {
                SCOPED_TRACE(testing::Message() << static_cast<int>(refused) << ", " << count << " times");
                stored = [&] { services.Refuse(refused, count); };
                sheet_.Enter(cell, L"new");
                stored = [] {};
                services.Refuse(refused, 0);
                EXPECT_EQ(name(), L"new");

                // The step waits while the host takes nothing.
                services.Refuse(Service::kSetFieldValue, 1);
                EXPECT_TRUE(Undo());
                EXPECT_FALSE(Undo());
                EXPECT_EQ(name(), L"item 1");
                EXPECT_FALSE(Redo());
                EXPECT_EQ(name(), L"new");
                EXPECT_FALSE(Undo());
                EXPECT_EQ(name(), L"item 1");
            }
        }
    }
    services.AddWide(Service::kSetFieldValue, store);
}

// What stands in the record's place afterwards has another name, or is another record.
TEST_F(HostUndo, AnEntryCanBeUndoneThoughAMethodRenamesItsRecordOrSortsTheListAsItIsSaved) {
    AddItems(3);
    LinkAllFields();
    const auto content = [&] {
        std::vector<double> values;
        for (const devhost::Record& item : items_.Records())
            values.insert(values.end(), {item[1].AsReal(), static_cast<double>(item[2].AsLong())});
        return values;
    };
    int32_t stamp = 0;
    bool renames = true;
    bool sorts = false;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        if (renames) items_.Set(kName.field, Value::Text(L"stamp " + std::to_wstring(++stamp)));
        items_.Save();
        if (sorts) items_.Reorder({2, 3, 1});
    });
    const std::vector<double> before = content();
    for (const int32_t row : {1, 2}) {
        // Other records have the first two prices.
        for (const int32_t price : {20, 30, 7}) {
            for (const bool is_sorted : {false, true}) {
                SCOPED_TRACE(testing::Message()
                             << price << " in row " << row << (is_sorted ? ", sorted" : ""));
                items_.SelectAll();
                host_links_.Notify();
                sorts = is_sorted;
                renames = !is_sorted;
                sheet_.Enter(row == 1 ? L"B1" : L"B2", std::to_wstring(price));
                const std::vector<double> entered = content();
                EXPECT_FALSE(Undo());
                EXPECT_EQ(content(), before);
                EXPECT_FALSE(Redo());
                EXPECT_EQ(content(), entered);
                EXPECT_FALSE(Undo());
                EXPECT_EQ(content(), before);
            }
        }
    }

    // A step of several cells, after another one in the same record.
    sorts = false;
    renames = true;
    items_.SelectAll();
    host_links_.Notify();
    sheet_.Enter(L"B1", L"20");
    sheet_.Select(L"B1");
    PasteText(*sheet_, L"30\t0:05:00\r40\t0:06:00\r");
    const std::vector<double> pasted = content();
    EXPECT_EQ(pasted, (std::vector<double>{30, 300, 40, 360, 30, 180}));
    EXPECT_FALSE(Undo());
    EXPECT_FALSE(Undo());
    EXPECT_EQ(content(), before);
    EXPECT_FALSE(Redo());
    EXPECT_FALSE(Redo());
    EXPECT_EQ(content(), pasted);
}

// The first value moves its record. The next ones are not for those that have come into its place.
TEST_F(HostUndo, ABlockGoesIntoTheRecordsOfItsRowsThoughAMethodSortsTheListAtEachSave) {
    AddItems(4);
    LinkAllFields();
    sheet_.Enter(L"F1", L"35");
    sheet_.Enter(L"G1", L"0:07:00");
    sheet_.Enter(L"F2", L"5");
    sheet_.Enter(L"G2", L"0:08:00");
    bool is_ascending = true;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        SortBy(kPrice, is_ascending);
    });
    const auto show_all = [&] {
        items_.SelectAll();
        host_links_.Notify();
    };
    const std::wstring before = ListItems();
    const std::wstring pasted = L"item 1 35 420|item 2 5 480|item 3 30 180|item 4 40 240|";
    const auto paste_text = [&] {
        sheet_.Select(L"B1");
        PasteText(*sheet_, L"35\t0:07:00\r5\t0:08:00\r");
    };
    const auto clear_names = [&] {
        is_ascending = false;
        sheet_.Select(L"A1:A2");
        ClearSelection(*sheet_, {});
        is_ascending = true;
    };
    const std::pair<std::function<void()>, std::wstring> edits[] = {
        {paste_text, pasted},
        {[&] { CopyOver(L"F1:G2", L"B1"); }, pasted},
        {clear_names, L" 10 60| 20 120|item 3 30 180|item 4 40 240|"}};
    const StHostRefusals refusals;
    for (const auto& [edit, expected] : edits) {
        show_all();
        edit();
        EXPECT_EQ(ListItems(), expected);
        EXPECT_FALSE(Undo());
        EXPECT_EQ(ListItems(), before);
    }
    show_all();
    const StUndoSuspension no_undo(sheet_->UndoMgr());
    paste_text();
    EXPECT_EQ(ListItems(), pasted);
    EXPECT_FALSE(refusals.Any());
}

// Each value is for the record that stood in its row as the paste began, or for none.
TEST_F(HostUndo, ABlockGoesIntoTheRecordsOfItsRowsOrIsLeftOut) {
    LinkAllFields();
    const auto and_go_back = [&](const std::function<void()>& method) {
        return [this, method] {
            const int32_t position = items_.Position();
            method();
            items_.Goto(position);
        };
    };
    const std::function<void()> sort = and_go_back([&] { SortBy(kPrice); });
    const std::function<void()> delete_b = and_go_back([&] {
        if (items_.Get(kName.field).AsText() == L"b") items_.DeleteRecord();
    });
    const std::function<void()> replace_c = [&] {
        if (items_.Records()[2][0].AsText() == L"c") Delete(3), AddListedItems(L"new 4 0|");
    };
    const struct {
        const wchar_t* before;
        const wchar_t* cell;
        const wchar_t* pasted;
        std::function<void()> method;  ///< Once it has saved a record.
        const wchar_t* stored;
        const wchar_t* lost = L"";     ///< Of the block.
        const wchar_t* undone = {};    ///< As before, unless it is given.
        const wchar_t* unfound = L"";  ///< What the Undo cannot put back.
    } trials[] = {
        {L"a 3 60|b 1 120|b 1 120|b 2 120|b 1 120|", L"A1", L"c", sort,
         L"c 3 60|b 1 120|b 1 120|b 2 120|b 1 120|"},
        {L"a 9 60|b 1 120|c 2 180|d 3 240|e 4 300|f 5 360|g 6 420|x 7 60|", L"A8", L"a\t8", sort,
         L"a 9 60|b 1 120|c 2 180|d 3 240|e 4 300|f 5 360|g 6 420|a 8 60|"},
        {L" 0 0| 0 0| 0 0| 0 0|a 1 60|b 2 60|c 3 60|d 4 60|", L"B5", L"-5", sort,
         L" 0 0| 0 0| 0 0| 0 0|a -5 60|b 2 60|c 3 60|d 4 60|"},
        // A double of those above it comes into its place.
        {L"a 3 60|a 3 60|a 3 60|a 3 60|a 3 60|b 4 60|c 5 60|d 6 60|", L"B5", L"2", sort,
         L"a 3 60|a 3 60|a 3 60|a 3 60|a 2 60|b 4 60|c 5 60|d 6 60|"},
        // Beside their names, all have the same.
        {L"a 9 60|b 8 60|c 7 60|d 6 60|e 5 60|f 4 60|g 3 60|x 1 60|", L"A1", L"x\t2", sort,
         L"x 2 60|b 8 60|c 7 60|d 6 60|e 5 60|f 4 60|g 3 60|x 1 60|"},
        // The record changes places with one far from it, and all others stay.
        {L"a 9 60|b 2 60|c 3 60|d 4 60|e 5 60|f 6 60|g 7 60|z 1 60|", L"A1", L"x\t5", sort,
         L"x 5 60|b 2 60|c 3 60|d 4 60|e 5 60|f 6 60|g 7 60|z 1 60|"},
        {L"a 10 60|b 20 120|c 30 180|d 40 240|", L"B2", L"35\t0:07:00\r5\t0:08:00\r", sort,
         L"a 10 60|b 35 420|c 5 480|d 40 240|"},
        // The first value leaves its record in place, and others change places around it.
        {L"a 3 60|a 1 60|a 2 60|b 3 60|a 3 60|b 3 60|", L"A3", L"a\rc\r", [&] { SortBy(kName); },
         L"a 3 60|a 1 60|a 2 60|b 3 60|a 3 60|b 3 60|", L"A4: c"},
        // What has come into its place holds the same.
        {L"a 1 60|b 2 120|c 3 180|", L"B2", L"3", delete_b, L"a 1 60|c 3 180|", L"", L"a 1 60|c 3 180|",
         L"2"},
        {L"a 1 60|b 2 120|c 3 180|", L"B2", L"5\t0:07:00\r6\t0:08:00\r", delete_b, L"a 1 60|c 6 480|",
         L"C2: 0:07:00", L"a 1 60|c 3 180|", L"2"},
        // As where a method closes an order and opens the next one.
        {L"a 1 60|b 2 120|c 3 180|", L"B2", L"5\r6\r", replace_c, L"a 1 60|b 5 120|new 4 0|", L"B3: 6",
         L"a 1 60|b 2 120|new 4 0|"},
    };
    for (const auto& trial : trials) {
        SCOPED_TRACE(testing::Message() << trial.pasted << " over " << trial.before);
        DeleteItems();
        AddListedItems(trial.before);
        host_links_.Notify();
        const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) { items_.Save(), trial.method(); });
        sheet_.Select(trial.cell);
        PasteText(*sheet_, trial.pasted);
        EXPECT_EQ(ListItems(), trial.stored);
        EXPECT_EQ(tsSharedState::Get().LostEntries().Take(), trial.lost);
        if (ListItems() == trial.before) continue;
        EXPECT_EQ(Undo(), *trial.unfound != L'\0');
        EXPECT_EQ(ListItems(), trial.undone ? trial.undone : trial.before);
        EXPECT_EQ(tsSharedState::Get().LostEntries().Take(), trial.unfound);
    }
}

// The first save moves a new record from the end of the list to its place in the middle, far from the saved
// one.
TEST_F(HostUndo, ABlockGoesIntoTheRecordsOfItsRowsThoughOnlyDistantOnesMove) {
    constexpr int32_t kCount = 24;
    LinkRecords();
    for (const bool goes_back : {false, true}) {
        SCOPED_TRACE(goes_back);
        DeleteItems();
        std::wstring text;
        for (int32_t number = 1; number <= kCount; ++number) {
            const std::wstring name(1, static_cast<wchar_t>(number < kCount ? L'a' + number : L'p'));
            items_.AddRecord({Value::Text(name + (number < kCount ? L"" : L"+")), Value::Real(0)});
            text += std::to_wstring(number) + L'\r';
        }
        host_links_.Notify();
        const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
            const int32_t position = items_.Position();
            items_.Save();
            SortBy(kName);
            if (goes_back) items_.Goto(position);
        });
        sheet_.Select(L"B1");
        PasteText(*sheet_, text);
        for (int32_t number = 1; number <= kCount; ++number)
            EXPECT_EQ(items_.Records()[number - 1][1].AsReal(), number);
        EXPECT_FALSE(Undo());
        for (const devhost::Record& item : items_.Records()) EXPECT_EQ(item[1].AsReal(), 0);
    }
}

// The record's neighbours are the same as before, and in a long list nobody looks at all the others before an
// entry.
TEST_F(HostUndo, ABlockGoesIntoItsRecordThoughThatChangesPlacesWithOneFarFromItInALongList) {
    constexpr int32_t kCount = 1'700;
    for (int32_t number = 1; number <= kCount; ++number) {
        const double price = number == 1 ? kCount : number == kCount ? 1 : number;
        items_.AddRecord(
            {Value::Text(L"item " + std::to_wstring(number)), Value::Real(price), Value::Time(60)});
    }
    LinkRecords();
    const std::wstring before = ListItems();
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        SortBy(kPrice);
    });
    sheet_.Select(L"A1");
    PasteText(*sheet_, L"new\t5000");
    EXPECT_EQ(ListItems(), L"new 5000 60" + before.substr(before.find(L'|')));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(ListItems(), before);
}

// The record itself is no longer as it was entered, and the other one is.
TEST_F(HostUndo, AStampedRecordOfALongListIsNotTakenForOneThatHoldsWhatWasEntered) {
    devhost::Table& notes = database_.AddTable(L"Notes", {{L"Text", HostKind::kText},
                                                          {L"Count", HostKind::kLong},
                                                          {L"Changed", HostKind::kLong},
                                                          {L"By", HostKind::kText}});
    constexpr int32_t kCount = 5'100;
    for (int32_t number = 1; number <= kCount; ++number) {
        const std::wstring text = number == kCount ? L"note 1" : L"note " + std::to_wstring(number);
        notes.AddRecord({Value::Text(text), Value::Long(number), Value::Long(0), Value::Text(L"")});
    }
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        notes.Set(3, Value::Long(7));
        notes.Set(4, Value::Text(L"me"));
        notes.Save();
    });
    const std::vector<tsRecordSource> sources{{{2, 1}, {}}, {{2, 2}, {}}};
    sheet_->Links().AttachColumns(1, 2, MakeRecordColumns(2, 1, sources));
    sheet_.Enter(L"B1", std::to_wstring(kCount));
    EXPECT_FALSE(Undo());
    EXPECT_EQ(notes.Selected(1)[1].AsLong(), 1);
    EXPECT_EQ(notes.Selected(kCount)[1].AsLong(), kCount);
}

// What somebody has entered into a field of another table is saved before the list, and its method may sort
// that.
TEST_F(HostUndo, AStepFindsItsRecordThoughTheSheetFirstSavesAnEntryThatSortsTheList) {
    AddItems(3);
    LinkRecords();
    sheet_.Enter(L"G1", L"lamp");
    sheet_.Enter(L"G2", L"desk");
    CopyOver(L"G1:G2", L"A1");
    devhost::Table& rates = database_.AddTable(L"Rates", {{L"Rate", HostKind::kReal}});
    rates.AddRecord({Value::Real(1)});
    rates.Goto(1);
    ASSERT_TRUE(sheet_->SetFieldCell(At(L"E9"), {2, 1}));
    sheet_.Enter(L"E9", L"2");
    bool has_sorted = false;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        if (!std::exchange(has_sorted, true)) items_.Reorder({2, 3, 1});
    });
    while (sheet_->UndoMgr().CanUndo()) EXPECT_FALSE(Undo());
    EXPECT_TRUE(has_sorted);
    EXPECT_EQ(ListItems(), L"item 1 10 60|item 2 20 120|item 3 30 180|");
}

// The stamped record also leaves its place.
TEST_F(HostUndo, ABlockLeavesARecordAloneThatHoldsWhatWasEnteredInAStampedOneOfALongList) {
    devhost::Table& notes = database_.AddTable(L"Notes", {{L"Text", HostKind::kText},
                                                          {L"Count", HostKind::kLong},
                                                          {L"Changed", HostKind::kLong},
                                                          {L"By", HostKind::kText}});
    constexpr int32_t kCount = 5'100;
    for (int32_t number = 1; number <= kCount; ++number) {
        const std::wstring text = number == kCount ? L"new" : L"a" + std::to_wstring(number);
        notes.AddRecord({Value::Text(text), Value::Long(1), Value::Long(0), Value::Text(L"")});
    }
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        notes.Set(3, Value::Long(7));
        notes.Set(4, Value::Text(L"me"));
        notes.Save();
        notes.Reorder(database_.SortedPositions(2, {{{2, 1}, true}}));
    });
    const std::vector<tsRecordSource> sources{{{2, 1}, {}}, {{2, 2}, {}}};
    sheet_->Links().AttachColumns(1, 2, MakeRecordColumns(2, 1, sources));
    const StHostRefusals refusals;
    sheet_.Select(L"A1");
    PasteText(*sheet_, L"new\t5");
    EXPECT_TRUE(refusals.Any()) << "the method has left little of what was entered";
    EXPECT_EQ(notes.Records()[0][1].AsLong(), 1);
    EXPECT_EQ(notes.Records()[kCount - 1][1].AsLong(), 1);
}

// Many tables keep the time of a record's last change. It makes the record no other one, also where the list
// is sorted at each save, or searched before the Undo.
TEST_F(HostUndo, AStepFindsItsRecordThoughAMethodStampsItAndSortsTheList) {
    AddItems(8);
    LinkRecords();
    int32_t time = 1000;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Set(kReady.field, Value::Time(++time));
        items_.Save();
        SortBy(kPrice);
    });
    const auto prices = [&] {
        std::vector<double> all;
        for (const devhost::Record& item : items_.Records()) all.push_back(item[1].AsReal());
        return all;
    };
    const std::vector<double> before = prices();
    const std::vector<double> pasted{95, 5, 85, 40, 50, 60, 70, 80};
    sheet_.Select(L"B1");
    PasteText(*sheet_, L"95\r5\r85\r");
    EXPECT_EQ(prices(), pasted);
    EXPECT_FALSE(Undo());
    EXPECT_EQ(prices(), before);
    EXPECT_FALSE(Redo());
    EXPECT_EQ(prices(), pasted);

    items_.Select([](const devhost::Record& item) { return item[1].AsReal() < 10 || item[1].AsReal() > 80; });
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ(prices(), before);
}

// Without an index, the record is another one once a form has saved it with the time of the change. To guess
// would be worse than to leave it, but the person is to know what stood there.
TEST_F(HostUndo, WhatNobodyCanPutBackIsNamed) {
    devhost::Table& notes =
        database_.AddTable(L"Notes", {{L"Text", HostKind::kText}, {L"Changed", HostKind::kLong}});
    for (const wchar_t* text : {L"first", L"second"}) notes.AddRecord({Value::Text(text)});
    sheet_->Links().AttachColumns(1, 2, MakeRecordColumns(2, 1, std::vector<tsRecordSource>{{{2, 1}, {}}}));
    sheet_.Enter(L"A1", L"typed");
    sheet_.Enter(L"A2", L"too");
    for (const int32_t record : {1, 2}) {
        notes.Goto(record);
        notes.Set(2, Value::Long(7));
        notes.Save();
    }
    notes.AddRecord({Value::Text(L"third")});
    notes.Reorder({3, 2, 1});
    host_links_.Notify();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    for (const wchar_t* former : {L": second", L": first\rsecond"}) {
        sheet_->Notify(nullptr, command_id::kUndo);
        const std::vector<std::wstring> shown = alerts.TakeShown();
        ASSERT_EQ(shown.size(), 1u);
        EXPECT_TRUE(shown[0].ends_with(former)) << testing::PrintToString(shown[0]);
    }
    EXPECT_EQ(Column(1, 3), L"third|too|typed");
}

// A record that somebody goes on to fill in is such a one. Once another may have come into its place, it is
// in doubt.
TEST_F(HostUndo, AStepKnowsItsRecordByItsPlaceOnlyWhileTheListStays) {
    const HostKind text = HostKind::kText;
    devhost::Table& notes = database_.AddTable(L"Notes", {{L"Text", text, true}, {L"Author", text}});
    notes.AddRecord({Value::Text(L"first"), Value::Text(L"Ann")});
    sheet_->Links().AttachColumns(1, 2, MakeRecordColumns(2, 1, std::vector<tsRecordSource>{{{2, 1}, {}}}));
    ASSERT_TRUE(sheet_->SetFieldCell(At(L"D1"), {2, 1}));
    for (const wchar_t* cell : {L"A1", L"D1"}) {
        for (const bool is_replaced : {false, true}) {
            SCOPED_TRACE(testing::Message() << cell << is_replaced);
            sheet_.Enter(cell, L"typed");
            notes.Save();
            if (is_replaced) {
                notes.DeleteRecord();
                notes.AddRecord({Value::Text(L"typed")});
            }
            notes.Goto(1);
            notes.Set(2, Value::Text(is_replaced ? L"Bob" : L"Eve"));
            notes.Save();
            host_links_.Notify();
            EXPECT_EQ(Undo(), is_replaced);
            EXPECT_EQ(Column(1, 1), is_replaced ? L"typed" : L"first");
            notes.Set(1, Value::Text(L"first"));
            notes.Save();
            host_links_.Notify();
        }
    }
}

// Where the record stood, another one does by now, into which a person who read of that cell put the value.
TEST_F(HostUndo, WhatStaysIsNamedWithItsCellOnlyWhileThatShowsItsRecord) {
    AddItems(3);
    LinkRecords();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    const auto undo = [&] {
        host_links_.Notify();
        alerts.TakeShown();
        sheet_->Notify(nullptr, command_id::kUndo);
        const std::vector<std::wstring> shown = alerts.TakeShown();
        return shown.empty() ? std::wstring() : shown.front().substr(shown.front().rfind(L"back: "));
    };
    sheet_.Enter(L"B3", L"7");
    Change(3, kPrice, Value::Real(8));
    EXPECT_EQ(undo(), L"back: B3: 30");
    sheet_.Enter(L"B1", L"7");
    Delete(1);
    EXPECT_EQ(undo(), L"back: 10");
}

// Each record is as another one since, so that nobody can tell them apart. The paste was the only one to know
// what they held.
TEST_F(HostUndo, AnOverwrittenListThatCannotComeBackIsOnTheClipboard) {
    constexpr int32_t kCount = 50;
    AddItems(2 * kCount);
    LinkAllFields();
    sheet_.Select(L"A1:C50");
    CopySelection(*sheet_);
    const std::wstring former = gClipScrap->GetText().value().ToWide();
    CopyOver(L"A51:C100", L"A1");
    Delete(1);
    host_links_.Notify();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet_->Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    EXPECT_EQ(gClipScrap->GetText().value().ToWide() + L'\r', former);
}

// The sheet went to each cell in turn, and the host heard of all.
TEST_F(HostUndo, RedoOfAPastedBlockGoesToNoneOfItsCells) {
    AddItems(4);
    LinkRecords();
    CopyOver(L"A3:B4", L"A1");
    EXPECT_FALSE(Undo());
    sheet_.Select(L"D9");
    EXPECT_FALSE(Redo());
    EXPECT_EQ(Column(1, 2), L"item 3|item 4");
    EXPECT_EQ(sheet_->GetCurrentCell(), At(L"D9"));
}

// Where it stood, and as it was, there may be another one by now. So it has to be either in its place or as
// it was.
TEST_F(HostUndo, AStepLeavesARecordAloneThatHasChangedAndMovedSince) {
    AddItems(3);
    LinkRecords();
    sheet_.Enter(L"A2", L"new");
    const auto reprice = [&](int32_t position, double price) {
        Change(position, kPrice, Value::Real(price));
        SortBy(kPrice);
        host_links_.Notify();
    };
    reprice(2, 7);
    EXPECT_TRUE(Undo());
    EXPECT_EQ(ListItems(), L"item 1 10 60|new 7 120|item 3 30 180|");
    reprice(1, 20);
    EXPECT_FALSE(Undo());
    EXPECT_EQ(ListItems(), L"item 1 10 60|item 2 20 120|item 3 30 180|");
}

// The last value stays, as there are two records like its own. So nobody takes the older ones for those of a
// third.
TEST_F(HostUndo, AStepLeavesARecordAloneThatIsAsItsOwnWasBeforeAValueThatStays) {
    AddListedItems(L"nut 1 60|bolt 2 120|");
    LinkAllFields();
    sheet_.Select(L"A1");
    PasteText(*sheet_, L"bolt\t2\t0:02:00\r");
    AddListedItems(L"bolt 1 60|");
    host_links_.Notify();
    EXPECT_TRUE(Undo());
    EXPECT_EQ(ListItems(), L"bolt 2 120|bolt 2 120|bolt 1 60|");
}

// While the other one was like it, the step's own held what a later entry had left there.
TEST_F(HostUndo, AStepLeavesARecordAloneThatWasOnceAsItsOwnIsAgain) {
    AddListedItems(L"bolt 7 60|nut 4 60|");
    TestSheet other;
    LinkRecords();
    LinkRecords(*other);
    for (const wchar_t* price : {L"7", L"9"}) sheet_.Enter(L"B2", price);
    for (const wchar_t* name : {L"nut", L"bolt"}) other.Enter(L"A1", name);
    SortBy(kPrice, /*is_ascending=*/false);
    host_links_.Notify();
    for (int times = 0; times < 2; ++times) EXPECT_FALSE(Undo());
    EXPECT_EQ(ListItems(), L"bolt 7 60|nut 4 60|");
}

// Each entry may have been in any of them.
TEST_F(HostUndo, StepsFindTheirRecordsAmongManyLookAlikesThatAreFilledAgainAndAgain) {
    constexpr int32_t kCount = 40;
    for (int32_t n = 0; n < kCount; ++n) AddListedItems(L"bolt 0 60|");
    TestSheet other;
    LinkRecords();
    LinkRecords(*other);
    std::vector<std::wstring> former;
    for (const wchar_t* price : {L"1", L"2", L"1", L"2"}) {
        former.push_back(ListItems());
        FillPrices(sheet_, price);
    }
    for (; !former.empty(); former.pop_back()) {
        EXPECT_FALSE(Undo());
        host_links_.Notify();
        EXPECT_EQ(ListItems(), former.back());
    }

    sheet_.Enter(L"B1", L"1");
    for (const wchar_t* price : {L"1", L"2", L"1"}) FillPrices(other, price);
    SortBy(kPrice);
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Price(1), 0);
    EXPECT_EQ(Price(2), 1);
}

// What an entry has left is another content than what its Undo finds, as each save changes the time.
TEST_F(HostUndo, StepsFindTheirRecordsAmongManyLookAlikesThatAMethodStampsWithTheTime) {
    for (int32_t n = 0; n < 30; ++n) AddListedItems(L"bolt 0 60|");
    LinkRecords();
    int32_t minute = 1;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Set(kReady.field, Value::Time(60 * minute));
        items_.Save();
    });
    for (const wchar_t* price : {L"1", L"2", L"3"}) {
        ++minute;
        FillPrices(sheet_, price);
    }
    for (int32_t price = 2; price >= 0; --price) {
        ++minute;
        EXPECT_FALSE(Undo());
        host_links_.Notify();
        for (int32_t position = 1; position <= items_.SelectionSize(); ++position)
            ASSERT_EQ(Price(position), price);
    }
}

// The program does so after the record has been saved, so the sheet does not hear of it.
TEST_F(HostUndo, AStepFindsItsRecordThoughAProgramWorksOutThePriceAfterEachEntry) {
    AddListedItems(L"bolt 60 60|nut 3 60|");
    const std::vector<tsRecordSource> sources{{kName, {}}, {kReady, {}}};
    sheet_->Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    const auto work_out_price = [&] {
        Change(1, kPrice, Value::Real(items_.Get(kReady.field).AsLong()));
        host_links_.Notify();
    };
    sheet_.Enter(L"A1", L"screw");
    sheet_.Enter(L"B1", L"0:02:00");
    work_out_price();
    EXPECT_EQ(ListItems(), L"screw 120 120|nut 3 60|");
    for (int times = 0; times < 2; ++times) {
        EXPECT_FALSE(Undo());
        work_out_price();
    }
    EXPECT_EQ(ListItems(), L"bolt 60 60|nut 3 60|");
}

TEST_F(HostUndo, AStepFindsItsRecordThoughAProgramHasUndoneTheNextOne) {
    AddListedItems(L"bolt 7 60|nut 4 60|");
    const OffScreenArea area;
    tsTessera& sheet = area.Sheet();
    LinkRecords(sheet);
    sheet.SetCellValue(At(L"B1"), std::make_unique<VText>(L"9"));
    sheet.SetCellValue(At(L"A1"), std::make_unique<VText>(L"screw"));
    {
        const StTurn busy(*area, tsActor::kProgram);
        sheet.UndoMgr().Undo();
    }
    host_links_.Notify();
    EXPECT_EQ(ListItems(), L"bolt 9 60|nut 4 60|");
    sheet.UndoMgr().Undo();
    EXPECT_EQ(ListItems(), L"bolt 7 60|nut 4 60|");
}

// To save the first may move the second, which nobody could find again.
TEST_F(HostUndo, ABlockWritesNothingIntoRecordsThatTheHostDoesNotTellOf) {
    AddItems(3);
    LinkRecords();
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        SortBy(kPrice);
    });
    const std::wstring before = ListItems();
    sheet_.Select(L"B2");
    TestHost().Services().Refuse(Service::kSelectionToArrays, 1);
    const StHostRefusals refusals;
    PasteText(*sheet_, L"95\r5\r");
    EXPECT_TRUE(refusals.Any());
    EXPECT_EQ(ListItems(), before);
}

// Among doubles, nobody can tell whether a record has moved. It cannot be looked for as it was entered where
// a method changes that: another one may be so.
TEST_F(HostUndo, AnEntryThatAMethodChangesIsNotTakenForARecordThatIsAsItWasToBe) {
    for (int32_t count = 10; count > 0; --count)
        items_.AddRecord({Value::Text(L"a"), Value::Real(count > 1 ? 5 : 9), Value::Time(60)});
    LinkRecords();
    {
        const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
            items_.Set(kName.field, Value::Text(L"x"));
            items_.Set(kPrice.field, Value::Real(2));
            items_.Save();
        });
        sheet_.Select(L"B1");
        PasteText(*sheet_, L"9\r9\r9\r9\r9\r9\r9\r9\r");
    }
    EXPECT_TRUE(Undo());
    EXPECT_EQ(Price(10), 9);
}

// Nobody could tell them apart any more: they have one name, and the method has stamped them as well.
TEST_F(HostUndo, ABlockLeavesNamesakesAloneThatHaveChangedPlacesAroundASavedOne) {
    AddListedItems(L"bolt 1 60|bolt 2 120|bolt 3 180|bolt 4 240|");
    LinkRecords();
    sheet_->Links().SetLinkedWindow(1, 3);
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        for (const int32_t position : {2, 3}) {
            Change(position, kReady, Value::Time(0));
        }
        items_.Reorder({1, 3, 2, 4});
    });
    sheet_.Select(L"B1");
    PasteText(*sheet_, L"5\r6\r7\r");
    EXPECT_EQ(ListItems(), L"bolt 5 60|bolt 2 0|bolt 3 0|bolt 4 240|");
    EXPECT_EQ(tsSharedState::Get().LostEntries().Take(), L"B2: 6\rB3: 7");
}

// Such records can no longer be found by what they held, nor need they be: they stand where they did. A bound
// cell beside a list stays there, even if that is sorted.
TEST_F(HostUndo, ABlockGoesIntoItsRowsThoughAMethodWorksOutTheOtherRecordsAnew) {
    AddItems(3);
    LinkRecords();
    variables_.Set(L"total", Value::Real(0));
    sheet_->SetVariableCell(At(L"D3"), L"total");
    for (const bool is_sorted : {false, true}) {
        SCOPED_TRACE(is_sorted);
        const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
            items_.Save();
            if (is_sorted) return items_.Reorder({2, 3, 1});
            for (const int32_t position : {1, 2, 3}) {
                Change(position, kReady, Value::Time(items_.Get(kReady.field).AsLong() + 60));
            }
        });
        const StHostRefusals refusals;
        sheet_.Select(L"B1");
        PasteText(*sheet_, is_sorted ? L"1\r2\r3\t\t4\r" : L"5\r6\r7\t\t8\r");
        std::vector<double> values;
        for (const devhost::Record& item : items_.Records()) values.push_back(item[1].AsReal());
        values.push_back(variables_.At(L"total").AsReal());
        EXPECT_EQ(values, is_sorted ? (std::vector<double>{1, 2, 3, 4}) : (std::vector<double>{5, 6, 7, 8}));
        EXPECT_FALSE(refusals.Any());
    }
}

// A method may work out something in all records, like a balance, and leaves them where they are. It need not
// go back to the entered one.
TEST_F(HostUndo, AnEntryCanBeUndoneThoughAMethodWorksOutTheOtherRecordsAnew) {
    bool goes_back = true;
    AddItems(3);
    LinkRecords();
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        const int32_t saved = items_.Position();
        double balance = 0;
        for (int32_t position = 1; items_.Goto(position); ++position) {
            balance += items_.Get(kPrice.field).AsReal();
            items_.Set(kReady.field, Value::Time(static_cast<int32_t>(balance)));
            items_.Save();
        }
        if (goes_back) items_.Goto(saved);
    });
    for (const bool is_led_back : {true, false}) {
        goes_back = is_led_back;
        sheet_.Enter(L"B2", L"5");
        sheet_.Enter(L"B1", L"7");
        for (int32_t count = 0; count < 2; ++count) {
            host_links_.Notify();
            EXPECT_FALSE(Undo());
        }
        EXPECT_EQ((std::vector{Price(1), Price(2), Price(3)}), (std::vector{10.0, 20.0, 30.0}));
    }
}

// As where a blank record is always to be the last one.
TEST_F(HostUndo, AnEntryInTheLastRecordCanBeUndoneThoughAMethodAddsOne) {
    AddItems(3);
    LinkRecords();
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        const int32_t saved = items_.Position();
        items_.Set(kReady.field, Value::Time(static_cast<int32_t>(items_.Get(kPrice.field).AsReal())));
        items_.Save();
        if (items_.SelectionSize() == 3) items_.AddRecord({});
        items_.Goto(saved);
    });
    sheet_.Enter(L"B3", L"5");
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Price(3), 30);
}

// What has come into that place is not taken for the entered record.
TEST_F(HostUndo, AStepSeesThatItsRecordHasLeftTheFirstPlace) {
    const auto count_new = [&] {
        return std::ranges::count_if(items_.Records(),
                                     [](const auto& item) { return item[0].AsText() == L"new"; });
    };
    bool puts_last_first = false;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        items_.Save();
        std::vector<int32_t> order(items_.SelectionSize());
        std::iota(order.begin(), order.end(), 1);
        std::ranges::rotate(order, puts_last_first ? order.end() - 1 : order.begin() + 1);
        items_.Reorder(order);
    });
    for (int32_t blank = 0; blank < 60; ++blank) items_.AddRecord({});
    LinkRecords();
    sheet_.Enter(L"A1", L"new");
    EXPECT_FALSE(Undo());
    EXPECT_EQ(count_new(), 0);

    // While the step runs, the list has no row for the record that has come since.
    while (items_.SelectionSize() > 2 && items_.Goto(1)) items_.DeleteRecord();
    host_links_.Notify();
    sheet_.Enter(L"A1", L"new");
    items_.AddRecord({Value::Text(L"new"), Value::Real(5)});
    items_.Reorder({2, 1, 3});
    host_links_.Notify();
    puts_last_first = true;
    EXPECT_FALSE(Undo());
    EXPECT_EQ(count_new(), 1);
    host_links_.Notify();
    EXPECT_TRUE(Redo()) << "there are two blank records";
    EXPECT_EQ(count_new(), 1);
}

// An element stays where it is when the record beside it moves.
TEST_F(HostUndo, ArraysBesideRecordsHaveAnOrderOfTheirOwn) {
    for (const double price : {1, 5})
        items_.AddRecord({Value::Text(L"a"), Value::Real(price), Value::Time(60)});
    Change(2, kReady, Value::Time(120));
    LinkRecords();
    variables_.Set(L"notes", Value::TextArray({L"x", L"y"}));
    const std::vector<VText> arrays{VText(L"notes")};
    sheet_->Links().AttachColumns(1, 0, MakeArrayColumns(*sheet_, 3, arrays, std::nullopt));
    sheet_.Select(L"B1");
    PasteText(*sheet_, L"5\tnew\r");
    items_.Reorder({2, 1});
    host_links_.Notify();
    EXPECT_FALSE(Undo());
    EXPECT_EQ((std::vector{Price(1), Price(2)}), (std::vector{5.0, 1.0}));
    EXPECT_EQ(Column(3, 2), L"x|y");
}

// Only the names tell these apart, and the one that is looked for has got another name and another place. A
// short list shows it all the same, as no other record there is new.
TEST_F(HostUndo, AStepLeavesARecordAloneThatOnlyMayBeItsOwn) {
    LinkRecords();
    for (const int32_t count : {3, 7'000}) {
        for (const int32_t row : {1, 2}) {
            DeleteItems();
            for (int32_t number = 1; number <= count; ++number)
                items_.AddRecord({Value::Text(std::to_wstring(number)), Value::Real(number == row ? 1 : 5),
                                  Value::Time(60)});
            host_links_.Notify();
            {
                const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
                    items_.Set(kName.field, Value::Text(L"stamp"));
                    items_.Save();
                    std::vector<int32_t> order(items_.SelectionSize());
                    std::iota(order.begin(), order.end(), 1);
                    std::ranges::rotate(order, order.begin() + 1);
                    items_.Reorder(order);
                });
                sheet_.Enter(row == 1 ? L"B1" : L"B2", L"5");
            }
            const bool is_short = count == 3;
            EXPECT_EQ(Undo(), !is_short);
            for (int32_t number = 1; number <= 3; ++number)
                EXPECT_EQ(items_.Records()[number - 1][1].AsReal(), is_short && number == row ? 1 : 5);
        }
    }
}

// Else a record would get a new name, and keep the price of another article.
TEST_F(HostUndo, ATextIsPastedOverRecordsWholeOrNotAtAll) {
    AddItems(3);
    LinkRecords();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet_.Select(L"A1");
    EXPECT_EQ(PasteText(*sheet_, L"Desk\t180\rChair\tabout 90\rLamp\t?"), std::nullopt);
    std::vector<std::wstring> shown = alerts.TakeShown();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown.front().ends_with(L": B2:B3"));
    EXPECT_EQ(Column(1, 3) + Column(2, 3), L"item 1|item 2|item 310|20|30");

    // What the host refuses as it is to be stored is named, too.
    const WideServiceSpy store(Service::kSetFieldValue,
                               [&](WideServiceRecord& record) { record.main.error = 1; });
    PasteText(*sheet_, L"Desk\t180");
    EXPECT_EQ(tsSharedState::Get().LostEntries().Take(), L"A1: Desk\tB1: 180");
}

// Blanks can empty a name but not a price, and a record must not be of two things at once.
TEST_F(HostUndo, ABlockIsPastedOverARecordWholeOrNotAtAll) {
    AddItems(2);
    LinkRecords();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet_.Enter(L"D1", L"new");
    CopyOver(L"D1:E1", L"A1");
    const std::vector<std::wstring> shown = alerts.TakeShown();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown.front().ends_with(L" B1"));
    EXPECT_EQ(Column(1, 2) + Column(2, 2), L"item 1|item 210|20");

    sheet_.Enter(L"E1", L"word");
    CopyOver(L"D1:E1", L"A1");
    EXPECT_TRUE(alerts.TakeShown().front().ends_with(L": B1"));
    EXPECT_EQ(Column(1, 2) + Column(2, 2), L"item 1|item 210|20");

    sheet_.Enter(L"E1", L"7");
    CopyOver(L"D1:E1", L"A1");
    EXPECT_EQ(Column(1, 2) + Column(2, 2), L"new|item 27|20");
    sheet_.Enter(L"E1", L"");
    CopyOver(L"E1", L"A1");
    EXPECT_EQ(Column(1, 2), L"|item 2");
    EXPECT_TRUE(alerts.TakeShown().empty());
}

// The cell stays bound to it.
TEST_F(HostUndo, ABlockPastedOverABoundCellGoesIntoItsField) {
    AddItems(1);
    sheet_->SetFieldCell(At(L"A1"), kName);
    sheet_->SetFieldCell(At(L"A2"), kPrice);
    sheet_.Enter(L"B1", L"new");
    sheet_.Enter(L"B2", L"7");
    CopyOver(L"B1:B2", L"A1");
    EXPECT_EQ(items_.Get(kName.field).AsText(), L"new");
    EXPECT_EQ(items_.Get(kPrice.field).AsReal(), 7);
    EXPECT_FALSE(Undo());
    EXPECT_EQ(Column(1, 2), L"item 1|10");
    items_.Set(kName.field, Value::Text(L"other"));
    EXPECT_EQ(Column(1, 2), L"other|10");
}

// Typing there is refused, and so is a pasted text.
TEST_F(HostUndo, ABlockIsNotPastedIntoAFieldThatNobodyMayEnter) {
    AddItems(1);
    sheet_->SetFieldCell(At(L"A1"), kName);
    sheet_.Enter(L"B1", L"new");
    items_.settings.access_mode = 0;
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    CopyOver(L"B1", L"A1");
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    EXPECT_EQ(items_.Get(kName.field).AsText(), L"item 1");
    EXPECT_TRUE(sheet_->GetCellData(At(L"A1"))->ShowsHostData());
}

// Until then, no empty picture takes its place in the record or in the step.
TEST(UndoOfAPicture, ThatTheHostDoesNotTakeSucceedsLater) {
    const SampleDatabase database;
    TestSheet sheet;
    sheet->SetFieldCell({1, 1}, SampleDatabase::kPhoto);
    const auto photo = [&] { return BytesOf(sheet->GetCellValueCopy({1, 1}).get()); };
    const std::string before = photo();
    for (const Service refused :
         {Service::kNewPicture, Service::kSetPictureStreamData, Service::kDuplicatePicture}) {
        SCOPED_TRACE(static_cast<int>(refused));
        sheet.Select(L"A1");
        ClearSelection(*sheet, {});
        const StHostRefusals refusals;
        TestHost().Services().Refuse(refused, 100);
        sheet->UndoMgr().Undo();
        TestHost().Services().Refuse(refused, 0);
        EXPECT_TRUE(refusals.Any());
        EXPECT_NE(photo(), before);
        sheet->UndoMgr().Undo();
        EXPECT_EQ(photo(), before);
    }
}

// A picture that is withheld is no empty one, which an Undo would put into the record.
TEST(UndoOfAPicture, ThatTheHostDoesNotCopyLeavesItInItsRecord) {
    const SampleDatabase database;
    TestSheet sheet;
    sheet->Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kPhoto, {}}}));
    const auto photo = [&] { return BytesOf(sheet->GetCellValueCopy({1, 1}).get()); };
    const std::string before = photo();
    for (int32_t count = 1; count <= 4; ++count) {
        sheet.Select(L"A1");
        TestHost().Services().Refuse(Service::kDuplicatePicture, count);
        ClearSelection(*sheet, {});
        TestHost().Services().Refuse(Service::kDuplicatePicture, 0);
        if (photo() != before) sheet->UndoMgr().Undo();
        EXPECT_TRUE(photo() == before) << count << " times";
    }
}

// What it has replaced stands nowhere else.
TEST(UndoOfAPicture, FindsItsRecordThoughAMethodSortsTheListAsItIsSaved) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    TestSheet sheet;
    const std::vector<tsRecordSource> sources{{SampleDatabase::kName, {}}, {SampleDatabase::kPhoto, {}}};
    sheet->Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    const auto photos = [&] {
        products.SelectAll();
        sheet->Links().Refetch();
        std::vector<std::string> all;
        for (int32_t row = 1; row <= 5; ++row)
            all.push_back(BytesOf(sheet->GetCellValueCopy({2, row}).get()));
        return all;
    };
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        products.Reorder({2, 1, 3, 5, 4});
    });
    const std::vector<std::string> before = photos();
    const auto paste_over = [&](std::wstring_view cell) {
        sheet.Select(L"B3");
        CopySelection(*sheet);
        sheet.Select(cell);
        PasteClipboard(*sheet, {});
    };
    // The last record has no picture yet.
    const std::function<void()> edits[] = {[&] { paste_over(L"B1"); }, [&] { paste_over(L"B5"); },
                                           [&] {
                                               sheet.Select(L"B1");
                                               ClearSelection(*sheet, {});
                                           }};
    for (const auto& edit : edits) {
        edit();
        const std::vector<std::string> edited = photos();
        EXPECT_TRUE(edited != before);
        sheet->UndoMgr().Undo();
        EXPECT_TRUE(photos() == before);
        sheet->UndoMgr().Redo();
        EXPECT_TRUE(photos() == edited);
        sheet->UndoMgr().Undo();
        EXPECT_TRUE(photos() == before);
    }
}

// The host takes long to hand out those of a whole list.
TEST(UndoOfAPicture, CopiesNoOthers) {
    const SampleDatabase database;
    TestSheet sheet;
    sheet->Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kPhoto, {}}}));
    const WideServiceSpy copies(Service::kDuplicatePicture);
    sheet.Select(L"A2");
    ClearSelection(*sheet, {});
    sheet->UndoMgr().Undo();
    EXPECT_LT(copies.Calls().size(), 15u);
}

}  // namespace
