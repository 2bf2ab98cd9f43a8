/*
 * Drives ImportRecordFields from a host table that the fixture fills, and reads the result back
 * from the cells. The records land below one another from the current cell on, with one column for
 * each field. The tests go on to Undo, to texts that look like numbers or formulas, and to a host
 * that changes its current record while it is being read.
 */
#include "sheet/editing/import_fields.h"

#include "sheet/links/host_data_fixture.h"
#include "sheet/undo/undo_manager.h"

namespace {

using ImportFields = HostDataTest;

TEST_F(ImportFields, FillsAColumnForEachFieldAndMakesRoomForAllRecords) {
    AddItems(3);
    sheet_->SetRowCount(3);
    sheet_.Select(L"B2");
    sheet_.Enter(L"C3", L"9");
    const HostField fields[] = {kName, kPrice};
    ImportRecordFields(*sheet_, 1, fields);
    EXPECT_EQ(Column(2, 4), L"|item 1|item 2|item 3");
    EXPECT_EQ(Column(3, 4), L"|10|20|30");

    // In a row that did not grow, only the last line of a customer's address would show.
    items_.AddRecord({Value::Text(L"12 High Street\rLeeds")});
    ImportRecordFields(*sheet_, 1, fields);
    EXPECT_GT(sheet_->GetRowHeight(5, Zoom::kUnzoomed), sheet_->GetRowHeight(4, Zoom::kUnzoomed));
    // Each import is one step: this Undo takes back the second, the next one the first, which also
    // gives C3 its 9 again.
    sheet_->UndoMgr().Undo();

    sheet_->UndoMgr().Undo();
    EXPECT_EQ(Column(2, 4), L"|||");
    EXPECT_EQ(Column(3, 4), L"||9|");
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(Column(3, 4), L"|10|20|30");
}

TEST_F(ImportFields, TextsStayTheTextsThatTheRecordsHold) {
    for (const std::wstring_view name : {L"007", L"=1+1", L""}) items_.AddRecord({Value::Text(name)});
    const HostField fields[] = {kName};
    sheet_.Select(L"A1");
    ImportRecordFields(*sheet_, 1, fields);
    EXPECT_EQ(Column(1, 3), L"007|=1+1|");
    EXPECT_EQ(sheet_->GetValueKindAt(At(L"A3")), ValueKind::kEmpty);
}

// The host may go from record to record as it reads them, and drops an entry that nobody has saved.
TEST_F(ImportFields, LeavesTheCurrentRecordToTheCellsThatAreBoundToIt) {
    AddItems(3);
    items_.Goto(2);
    sheet_->SetFieldCell(At(L"A1"), kPrice);
    sheet_.Enter(L"A1", L"99");
    devhost::ServiceTable& services = TestHost().Services();
    devhost::ServiceTable::WideHandler read;
    // AddWide hands back the handler that it replaces. The new one calls that through read, a
    // local variable, so the former handler has to be put back before the test ends.
    read = services.AddWide(Service::kSelectionToArrays, [&](WideServiceRecord& record) {
        items_.Goto(3);
        read(record);
    });
    sheet_.Select(L"B1");
    const HostField fields[] = {kName};
    ImportRecordFields(*sheet_, 1, fields);
    services.AddWide(Service::kSelectionToArrays, read);
    EXPECT_EQ(items_.Position(), 2);
    EXPECT_EQ(items_.Selected(2)[1].AsReal(), 99);
}

}  // namespace
