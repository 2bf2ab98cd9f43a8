// A host may refuse any service at any call: a record is locked, a table is busy, memory is short. What a
// person had in the record and in the sheet is still there afterwards, or has been spoken of.

#include <stdexcept>

#include "devhost/called_services.h"
#include "devhost/forms/forms.h"
#include "devhost/services/alerts.h"
#include "devhost/table_forms/record_window.h"
#include "sheet/content/sheet_document.h"
#include "sheet/events/area_command.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "support/test_sheet.h"

namespace {

// The phases of `Work` in which a service can be refused. `kNever` stands for the final look
// through the records, and as a test case for a run whose four working phases meet no refusal.
enum class Moment { kLoading, kEditing, kLeaving, kReturning, kNever };

// Positions are column first, then row. Supplier names start in column 3, row 5, so `kNote` at {4,
// 6} is beside the second supplier and `kNewNote` at {4, 5} beside the first.
constexpr tsCellPosition kPlan{1, 1}, kTyped{1, 2}, kPrice{2, 1}, kFirstSupplier{3, 5}, kNote{4, 6},
    kNewNote{4, 5};

void Enter(tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
    sheet.SetCellValue(cell, std::make_unique<VText>(text));
}

// Looks the sheet up afresh by the area's reference, so `Work` holds no sheet reference across a
// change of record. The window must already have an area with a sheet.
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
    sheet.Links().AttachColumns(
        kFirstSupplier.row, SampleDatabase::kSuppliers,
        MakeRecordColumns(SampleDatabase::kSuppliers, kFirstSupplier.column,
                          std::array{tsRecordSource{SampleDatabase::kSupplierName, {}}}));
    Enter(sheet, kNote, L"calls back");
    // Storing puts the document into the record's field. The bytes read on the next line would
    // lack the cells entered above if this were left out.
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    return database.Products().Get(SampleDatabase::kSheet.field).AsBytes();
}

/// Whether anybody was told of anything.
bool WasTold() {
    // Taking empties both lists, and both must be emptied on each call. The reports are therefore
    // taken first into a variable: with `by_form` on the left of the `||`, a true value would
    // leave the alerts to be counted for the next case.
    const bool by_form = !TestHost().Get<devhost::Forms>().TakeReports().empty();
    return !TestHost().Get<devhost::Alerts>().TakeShown().empty() || by_form;
}

// `plan` and `note` were in the stored sheet beforehand, while `typed`, `new_note` and `price` are
// the changes made during the run. They are judged differently: the old content must survive, the
// new may be missing if that was made known.
struct Found {
    std::wstring plan, note, typed, new_note, other_plan;
    double price = 0;
    /// False when the host did not take something.
    bool is_done = false;
};

/// Works with the record, while the host refuses one service for one moment, and then looks through the
/// records. Nothing when there is no area to work with.
std::optional<Found> Work(const devhost::Table& products, Service refused, Moment when, int32_t count) try {
    // Each phase sets the count anew, so a refusal not used up in the chosen phase is cancelled by
    // the 0 of the next. With `kEditing` and 1000, for example, leaving the record starts with
    // nothing refused.
    const auto begin = [&](Moment moment) {
        TestHost().Services().Refuse(refused, moment == when ? count : 0);
    };
    // Has to exist before the window is opened, so that refusals during loading are gathered as
    // well.
    const StHostRefusals refusals;
    begin(Moment::kLoading);
    devhost::RecordWindow record(TestHost(), {});
    begin(Moment::kEditing);
    Enter(SheetOf(record), kTyped, L"typed");
    Enter(SheetOf(record), kNewNote, L"is closed");
    Enter(SheetOf(record), kPrice, L"99");
    begin(Moment::kLeaving);
    record.Goto(2);
    begin(Moment::kReturning);
    record.Goto(1);
    begin(Moment::kNever);

    // Going away and back once more makes the texts come from what was stored, not from a sheet
    // still holding the edits. On the way, the second record shows whether the first one's sheet
    // was carried into it.
    record.Goto(2);
    Found found{.other_plan = Text(record, kPlan), .is_done = !refusals.Any()};
    record.Goto(1);
    found.plan = Text(record, kPlan);
    found.note = Text(record, kNote);
    found.typed = Text(record, kTyped);
    found.new_note = Text(record, kNewNote);
    // Read from the table and not from the cell, because a cell could show 99 without the field
    // having received it.
    found.price = products.Get(SampleDatabase::kPrice.field).AsReal();
    // The handler below belongs to the whole function. The window and `begin` are already
    // destroyed when it runs, but the parameters are still usable, so it cancels the refusal
    // directly.
    return found;
} catch (const std::runtime_error&) {
    TestHost().Services().Refuse(refused, 0);
    return std::nullopt;
}

}  // namespace

TEST(RefusedServices, LoseNothingOfARecordInSilence) {
    const std::vector<uint8_t> sheet = MakeSheet();
    std::set<Service> called;
    // `kNever` must come first: its run collects the services that the later moments refuse. With
    // an empty `called` they would test nothing.
    for (const Moment moment :
         {Moment::kNever, Moment::kLoading, Moment::kEditing, Moment::kLeaving, Moment::kReturning}) {
        // A copy, because `called` grows inside the loop. A service first called as the result of
        // a refusal is tried from the next moment on.
        const std::set<Service> refused = moment == Moment::kNever ? std::set<Service>{Service{}} : called;
        for (const Service service : refused) {
            // One refusal tests whether a single failure is survived or retried; 1000 is meant to
            // outlast any retry within the phase.
            for (const int32_t count : {1, 1000}) {
                SCOPED_TRACE(testing::Message() << "service " << static_cast<int>(service) << ", moment "
                                                << static_cast<int>(moment) << ", times " << count);
                const SampleDatabase database;
                database.Products().Set(SampleDatabase::kSheet.field, devhost::Value::Blob(sheet));
                database.Products().Save();
                // Drops messages and calls left by earlier runs and by filling the database, so
                // that what follows counts for this run alone.
                WasTold();
                devhost::TakeCalledServices();
                const std::optional<Found> found = Work(database.Products(), service, moment, count);
                called.merge(devhost::TakeCalledServices());
                const bool is_told = WasTold();
                if (!found) continue;

                EXPECT_EQ(found->plan, L"plan");
                EXPECT_EQ(found->note, L"calls back");
                EXPECT_EQ(found->other_plan, L"");
                const bool is_whole =
                    found->typed == L"typed" && found->new_note == L"is closed" && found->price == 99;
                // A lost change is accepted if somebody was told or the host's refusal was noted.
                // If `typed` is missing, no message appeared and `is_done` is true, the loss was
                // silent and the test fails.
                EXPECT_TRUE(is_whole || is_told || !found->is_done);
                EXPECT_TRUE(is_whole || moment != Moment::kNever);
            }
        }
    }
    // Guards against passing with hardly any services collected, when the loops would have little
    // to refuse.
    EXPECT_GT(called.size(), 20u);
}

// What could not be read is no empty text and no margin of 0. None of these can be undone.
TEST(RefusedServices, KeepWhatADialogWouldReplace) {
    SheetWindow window;
    tsTessera& sheet = window.Sheet();
    Enter(sheet, {1, 1}, L"cost");
    sheet.Document().info.SetTitle(L"Plan");
    tsPrintSettings& printing = sheet.Printing().Settings();
    printing.SetText(tsPageTextPosition::kTopLeft, VText(L"Offer"));
    printing.margins.left = 55;

    // The print settings appear twice because their texts and their numbers are read through
    // different services, and each has to fail by itself.
    const struct {
        CommandID command;
        const wchar_t* form;
        const wchar_t* button;
        Service refused;
    } cases[] = {
        {area_command::kDocumentInfo, L"TSDocInfo", L"bOK", Service::kGetObjectLongText},
        {area_command::kPrintSettings, L"TSPrintSettings", L"bOK", Service::kGetObjectLongText},
        {area_command::kPrintSettings, L"TSPrintSettings", L"bOK", Service::kGetObjectValue},
        {area_command::kReplace, L"TSReplace", L"bReplaceAll", Service::kGetObjectText},
    };
    for (const auto& [command, form, button, refused] : cases) {
        SCOPED_TRACE(testing::Message()
                     << "command " << command << ", service " << static_cast<int>(refused));
        WasTold();
        devhost::Visit& visit = TestHost().Get<devhost::Forms>().Expect(form);
        // The search text matches cell {1, 1}, so a replacement that went ahead with an unread
        // text would alter that cell.
        if (command == area_command::kReplace) visit.Type(L"vToFind", L"cost");
        // The refusal is set up once the form is open, so it meets the reading after the button
        // click and not the filling of the form.
        visit.Then([&](devhost::Form&) { TestHost().Services().Refuse(refused, 1); }).Click(button).Escape();
        sheet.GetArea()->ExecuteAreaCommand(nullptr, command);
        // Cancels a refusal that was not used up, which would otherwise hit the next case.
        TestHost().Services().Refuse(refused, 0);
        EXPECT_TRUE(WasTold());
        EXPECT_EQ(sheet.GetCellText({1, 1}), L"cost");
        EXPECT_EQ(sheet.Document().info.GetTitle(), L"Plan");
        EXPECT_EQ(printing.GetText(tsPageTextPosition::kTopLeft), VText(L"Offer"));
        EXPECT_EQ(printing.margins.left, 55);
    }
}
