// A host may refuse any service at any call: a record is locked, a table is busy, memory is short. What a
// person had in the record and in the sheet is still there afterwards, or has been spoken of.

#include <map>
#include <stdexcept>

#include "devhost/called_services.h"
#include "devhost/forms/forms.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "devhost/table_forms/record_window.h"
#include "graphics/print/print_session.h"
#include "host/engine/engine_object.h"
#include "model/formula/formula_cell.h"
#include "model/host_refusals.h"
#include "refusals/harmless_services.h"
#include "sheet/area_command.h"
#include "sheet/content/sheet_document.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "support/test_sheet.h"

namespace {

enum class Moment { kLoading, kEditing, kLeaving, kReturning, kNever };

constexpr tsCellPosition kPlan{1, 1}, kTyped{1, 2}, kPrice{2, 1}, kFirstSupplier{3, 5}, kNote{4, 6},
    kNewNote{4, 5}, kPhoto{6, 1}, kFormula{7, 1}, kRate{8, 1}, kShout{9, 1};

void Enter(tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    sheet.SetCellValue(cell, std::make_unique<VText>(text));
}

tsTessera& SheetOf(devhost::RecordWindow& record) {
    return *tsSharedState::FindSheet(record.Window().Reference());
}

std::wstring Text(devhost::RecordWindow& record, tsCellPosition cell) {
    return SheetOf(record).GetCellText(cell).ToWide();
}

/// Has a cell bound to the record's price, and a note beside the second supplier.
std::vector<uint8_t> MakeSheet() {
    const SampleDatabase database;
    devhost::RecordWindow record(TestHost(), {});
    tsTessera& sheet = SheetOf(record);
    Enter(sheet, kPlan, L"plan");
    sheet.SetFieldCell(kPrice, SampleDatabase::kPrice);
    sheet.SetFieldCell(kPhoto, SampleDatabase::kPhoto);
    sheet.SetVariableCell(kRate, L"rate");
    Enter(sheet, kFormula, L"=Length([Products]Name)*rate");
    sheet.Pictures().AddPicture({2, 12}, std::make_unique<VEngineObject>(L"[Products]Photo"));
    sheet.Printing().GetPrintSession()->SetLandscape(true);
    sheet.Links().AttachColumns(
        kFirstSupplier.row, SampleDatabase::kSuppliers,
        MakeRecordColumns(SampleDatabase::kSuppliers, kFirstSupplier.column,
                          std::array{tsRecordSource{SampleDatabase::kSupplierName, {}}}));
    Enter(sheet, kNote, L"calls back");
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    return database.Products().Get(SampleDatabase::kSheet.field).AsBytes();
}

/// Whether anybody was told of anything.
bool WasTold() {
    TestHost().Get<devhost::Forms>().GiveUpExpected();
    const bool by_form = !TestHost().Get<devhost::Forms>().TakeReports().empty();
    return !TestHost().Get<devhost::Alerts>().TakeShown().empty() || by_form;
}

constexpr std::wstring_view kShoutFormula = L"=Uppercase([Products]Name)";

/// Types into all kinds of cells, and into a dialog.
void Edit(tsTessera& sheet) {
    Enter(sheet, kTyped, L"typed");
    Enter(sheet, kNewNote, L"is closed");
    Enter(sheet, kPrice, L"99");
    Enter(sheet, kRate, L"3");
    Enter(sheet, {kFirstSupplier.column, kFirstSupplier.row + 1}, L"renamed");
    Enter(sheet, kShout, kShoutFormula);
    TestHost().Get<devhost::Forms>().Expect(L"TSDocInfo").Type(L"vTitle", L"title").Click(L"bOK");
    sheet.GetArea()->ExecuteAreaCommand(nullptr, area_command::kDocumentInfo);
}

struct Found {
    std::wstring plan, note, other_plan;
    int32_t pictures = 0;
    bool has_all_entries = false;
    /// False when the host did not take something.
    bool is_done = false;
};

using Calls = std::map<Moment, std::set<Service>>;

/// Works with the record, while the host refuses one service for one moment, and then looks through the
/// records. Nothing when there is no area to work with.
std::optional<Found> Work(const SampleDatabase& database, Service refused, Moment when, int32_t count,
                          Calls& calls) try {
    Moment present = Moment::kNever;
    const auto begin = [&](Moment moment) {
        calls[std::exchange(present, moment)].merge(devhost::TakeCalledServices());
        TestHost().Services().Refuse(refused, moment == when ? count : 0);
    };
    const StHostRefusals refusals;
    begin(Moment::kLoading);
    devhost::RecordWindow record(TestHost(), {});
    begin(Moment::kEditing);
    Edit(SheetOf(record));
    begin(Moment::kLeaving);
    record.Goto(2);
    begin(Moment::kReturning);
    record.Goto(1);
    begin(Moment::kNever);

    record.Goto(2);
    Found found{.other_plan = Text(record, kPlan), .is_done = !refusals.Any()};
    record.Goto(1);
    found.plan = Text(record, kPlan);
    found.note = Text(record, kNote);
    tsTessera& sheet = SheetOf(record);
    found.pictures = sheet.Pictures().GetCount();
    const tsCellFormula* shout = AsFormula(sheet.GetCellData(kShout));
    found.has_all_entries =
        Text(record, kTyped) == L"typed" && Text(record, kNewNote) == L"is closed" && shout &&
        shout->GetFormulaText(kShout) == VText(kShoutFormula) &&
        sheet.Document().info.GetTitle() == L"title" &&
        database.Products().Get(SampleDatabase::kPrice.field).AsReal() == 99 &&
        database->FindTable(SampleDatabase::kSuppliers)->Selected(2)[1].AsText() == L"renamed" &&
        TestHost().Get<devhost::Variables>().At(L"rate").AsReal() == 3;
    return found;
} catch (const std::runtime_error&) {
    TestHost().Services().Refuse(refused, 0);
    return std::nullopt;
}

}  // namespace

TEST(RefusedServices, LoseNothingOfARecordInSilence) {
    const std::vector<uint8_t> sheet = MakeSheet();
    Calls calls;
    std::set<Service> unknown = TestHost().Services().GetServices();
    const auto work = [&](Service service, Moment moment, int32_t count, Calls& made) {
        SCOPED_TRACE(testing::Message() << "service " << static_cast<int>(service) << ", moment "
                                        << static_cast<int>(moment) << ", times " << count);
        const SampleDatabase database;
        database.Products().Set(SampleDatabase::kSheet.field, devhost::Value::Blob(sheet));
        database.Products().Save();
        TestHost().Get<devhost::Variables>().Set(L"rate", devhost::Value::Real(2));
        WasTold();
        devhost::TakeCalledServices();
        const std::optional<Found> found = Work(database, service, moment, count, made);
        const bool is_told = WasTold();
        if (!found) return;

        EXPECT_EQ(found->plan, L"plan");
        EXPECT_EQ(found->note, L"calls back");
        EXPECT_EQ(found->other_plan, L"");
        EXPECT_EQ(found->pictures, 1);
        // What a form does not tell keeps its value.
        const bool may_be_kept = service == Service::kGetObjectLongText;
        EXPECT_TRUE(found->has_all_entries || is_told || !found->is_done || may_be_kept);
        EXPECT_TRUE(found->has_all_entries || moment != Moment::kNever);
    };
    work(Service{}, Moment::kNever, 0, calls);
    for (const Moment moment : {Moment::kLoading, Moment::kEditing, Moment::kLeaving, Moment::kReturning}) {
        for (const Service service : calls[moment]) {
            unknown.erase(service);
            Calls others;
            for (const int32_t count : {1, 2, 1000}) work(service, moment, count, others);
        }
    }
    TestHost().Get<devhost::Variables>().Clear();
    for (const Service service : kHarmlessServices) unknown.erase(service);
    for (const Service service : unknown)
        ADD_FAILURE() << "Service " << static_cast<int>(service) << " is neither refused here nor harmless.";
}
