#include "documents/field_document.h"

#include "area/file_menu.h"
#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "devhost/window/area_window.h"
#include "documents/document_file.h"
#include "documents/templates/area_template.h"
#include "files/resources/mac_res_file.h"
#include "host/package/package.h"
#include "sheet/events/host_hooks.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "support/dialog_test.h"
#include "support/dialog_user.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_sheet.h"

namespace {

/// An area named "Plan" in the form of a table with the BLOB field "Plan_" and two records.
class FieldDocument : public DialogTest {
protected:
    static constexpr int16_t kField = 1;

    FieldDocument() {
        // Records that are alike in all fields would be in doubt.
        for (const int32_t number : {1, 2})
            table_.AddRecord({devhost::Value::Blob({}), devhost::Value::Long(number)});
        OpenWindow();
    }
    ~FieldDocument() override {
        window_.reset();
        TestHost().Get<devhost::Database>().Clear();
    }

    void OpenWindow() {
        window_.emplace(TestHost(), L"Form", devhost::AreaSetup{.object_name = L"Plan", .table = 1});
    }
    tsTessera& Sheet() const { return *tsSharedState::FindSheet(window_->Reference()); }
    void Show(int32_t record) {
        table_.Goto(record);
        window_->Area().Send(AreaEvent::kLoadDocument);
    }
    void Accept() {
        window_->Area().Send(AreaEvent::kStoreDocument);
        table_.Save();
    }
    void Enter(std::wstring_view text) const { Sheet().SetCellValue({1, 1}, std::make_unique<VText>(text)); }
    VText Shown() const { return Sheet().GetCellText({1, 1}); }

    devhost::Table& table_ = TestHost().Get<devhost::Database>().AddTable(
        L"Jobs", {{L"Plan_", HostKind::kBlob}, {L"Number", HostKind::kLong}});
    std::optional<devhost::AreaWindow> window_;
};

/// Says yes to every question of the host.
class Consent {
public:
    Consent() {
        Answer() = [](const std::wstring&) { return true; };
    }
    ~Consent() { Answer() = nullptr; }

private:
    static std::function<bool(const std::wstring&)>& Answer() {
        return TestHost().Get<devhost::Alerts>().GetUser().confirm;
    }
};

}  // namespace

TEST_F(FieldDocument, EachRecordKeepsItsOwnSheet) {
    Enter(L"=6*7");
    Accept();
    Show(2);
    EXPECT_EQ(Shown(), L"");
    Enter(L"second");
    Accept();
    Show(1);
    EXPECT_EQ(Shown(), L"42");
    EXPECT_FALSE(Sheet().IsModified());
}

// A method that keeps the sheet at each change would keep the former record's, or none.
TEST_F(FieldDocument, AMethodHearsOfTheNextRecordsSheetOnceThatIsWhole) {
    Enter(L"first");
    Accept();
    Show(2);
    std::vector<VText> seen;
    const RecordingMethod method(L"Keep", [&] { return seen.push_back(Shown()), devhost::Value(); });
    constexpr auto kEvent = static_cast<int32_t>(tsHostEvent::kCurrentCellChanged);
    Sheet().HostHooks().events.Set(kEvent, method.Name());
    Show(1);
    EXPECT_EQ(seen, std::vector<VText>{VText(L"first")});
    Sheet().HostHooks().events.Set(kEvent, L"");
}

// File > New keeps these settings, for a person who goes on with the same kind of sheet. A record is another
// customer's.
TEST_F(FieldDocument, ARecordWithoutASheetStartsWithTheDefaults) {
    const auto chosen = [&] {
        const tsPrintSettings& printing = Sheet().Printing().Settings();
        const tsSheetSettings& settings = Sheet().Settings();
        return std::tuple(printing.GetText(tsPageTextPosition::kTopLeft).value_or(VText()).ToWide(),
                          printing.titles[Axis::kRows].last, settings.grid_lines_shown,
                          settings.grid_lines[Axis::kRows].color, Sheet().IsAutoRecalc(),
                          Sheet().LineOptions(Axis::kRows).auto_fit);
    };
    const auto defaults = chosen();
    const auto choose = [&] {
        Sheet().Printing().Settings().SetText(tsPageTextPosition::kTopLeft, VText(L"Offer to Lamp Ltd"));
        Sheet().Printing().Settings().titles[Axis::kRows] = {1, 2};
        Sheet().Settings().grid_lines_shown = false;
        Sheet().Settings().grid_lines[Axis::kRows].color = 0x0000FF;
        Sheet().SetAutoRecalc(false);
        Sheet().LineOptions(Axis::kRows).auto_fit = false;
        Sheet().SetModified();  // As the dialogs do.
        return chosen();
    };
    const auto own = choose();
    Accept();
    Show(2);
    EXPECT_EQ(chosen(), defaults);
    Accept();
    Show(1);
    EXPECT_EQ(chosen(), own);

    Sheet().Settings().ask_to_save = false;
    DoNew(Sheet());
    auto kept = own;
    std::get<4>(kept) = true;  // Whoever goes on would not expect totals that stand still.
    EXPECT_EQ(chosen(), kept);
}

// A sheet in a record has no other copy. So one that could not be read is replaced with consent only, and
// what was typed meanwhile can go to a file, as the host does not wait for an answer before it shows the next
// record.
TEST_F(FieldDocument, UnreadableDataIsReportedAndReplacedOnlyWithConsent) {
    Enter(L"first");
    Accept();
    std::vector<uint8_t> damaged = table_.Get(kField).AsBytes();
    damaged.resize(damaged.size() / 2);
    table_.Set(kField, devhost::Value::Blob(damaged));
    table_.Save();

    Show(1);
    EXPECT_EQ(tsSharedState::Get().GetLastError().code, kErrorDamagedData);
    Accept();
    EXPECT_EQ(table_.Get(kField).AsBytes(), damaged);

    Enter(L"anew");
    Expect(L"TSDirtyDocument").Then(IsDisabled(L"b1")).Screenshot(L"KeepInFile").Click(L"b2");
    Accept();
    EXPECT_EQ(table_.Get(kField).AsBytes(), damaged);

    const ScratchFolder folder;
    const std::wstring path = folder.Path(L"Kept.TES");
    {
        const DialogUser user = {Press(IDCANCEL), ::Enter(path.c_str())};
        Expect(L"TSDirtyDocument").Click(L"b0");
        Expect(L"TSDirtyDocument").Click(L"b0");
        Accept();
    }
    EXPECT_EQ(table_.Get(kField).AsBytes(), damaged);
    EXPECT_NE(folder.Read(L"Kept.TES"), "");
    EXPECT_EQ(window_->Area().Title(), L"Plan");

    Enter(L"replaced");
    const Consent consent;
    Accept();
    Show(1);
    EXPECT_EQ(Shown(), L"replaced");
}

// Paging through the records would else put the template over a sheet that a newer version could still read.
TEST_F(FieldDocument, ChangesOfTheHostsDataReplaceNoUnreadableSheet) {
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    variables.Set(L"rate", devhost::Value::Real(1));
    variables.Set(L"list", devhost::Value::RealArray({1, 2}));
    Sheet().SetVariableCell({1, 1}, L"rate");
    const std::vector<VText> arrays{VText(L"list")};
    Sheet().Links().AttachColumns(3, 0, MakeArrayColumns(Sheet(), 1, arrays, std::nullopt));
    ASSERT_TRUE(SaveTemplate(Sheet(), L"Plan_"));
    const std::vector<uint8_t> unreadable(100, 7);
    table_.Set(kField, devhost::Value::Blob(unreadable));
    table_.Save();

    Show(1);
    EXPECT_EQ(Shown(), L"1");
    variables.Set(L"rate", devhost::Value::Real(2));
    variables.Set(L"list", devhost::Value::RealArray({1, 2, 3}));
    TestHost().Get<devhost::Links>().Notify();
    EXPECT_EQ(Sheet().GetCellText({1, 5}), L"3");
    Accept();
    EXPECT_EQ(table_.Get(kField).AsBytes(), unreadable);
    variables.Clear();
    StartNewDocument(Sheet());
    ASSERT_TRUE(SaveTemplate(Sheet(), L"Plan_"));
}

// What its formulas had read of the host belongs to the record in which it was saved.
TEST_F(FieldDocument, ARecordThatStartsFromATemplateComputesItsOwnResults) {
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    variables.Set(L"rate", devhost::Value::Real(1));
    Sheet().SetCell({1, 1}, Sheet().MakeFormulaCell({1, 1}, VText(L"=rate*2")));
    EXPECT_EQ(Shown(), L"2");
    ASSERT_TRUE(SaveTemplate(Sheet(), L"Plan_"));

    variables.Set(L"rate", devhost::Value::Real(3));
    Show(2);
    EXPECT_EQ(Shown(), L"6");
    variables.Clear();
    StartNewDocument(Sheet());
    ASSERT_TRUE(SaveTemplate(Sheet(), L"Plan_"));
}

// The next change of record stores whatever has replaced it, and no other copy exists.
TEST_F(FieldDocument, ARecordsSheetIsNotReplacedWithoutAQuestion) {
    Enter(L"only copy");
    Accept();
    Show(1);
    ASSERT_FALSE(Sheet().IsModified());
    Expect(L"TSDirtyDocument").Click(L"b1");
    EXPECT_FALSE(DoNew(Sheet()));
    EXPECT_EQ(Shown(), L"only copy");
    Expect(L"TSDirtyDocument").Click(L"b2");
    EXPECT_TRUE(DoNew(Sheet()));
    EXPECT_EQ(Shown(), L"");
    EXPECT_TRUE(DoNew(Sheet()));  // Now there is nothing to lose.
    Sheet().SetModified();        // By a page header, which somebody has typed though no cell holds it.
    Expect(L"TSDirtyDocument").Click(L"b1");
    EXPECT_FALSE(DoNew(Sheet()));
    // Nor is a file a copy that lacks the latest entries.
    const ScratchFolder folder;
    auto file = std::make_unique<VFile>(folder.Path(L"Plan.TES"), document_kind::kDocument);
    WriteDocumentFile(Sheet(), *file, document_kind::kDocument);
    AdoptDocumentFile(Sheet(), std::move(file));
    Enter(L"latest");
    Accept();
    Expect(L"TSDirtyDocument").Click(L"b1");
    EXPECT_FALSE(DoNew(Sheet()));
    EXPECT_EQ(Shown(), L"latest");
    // The host's program may want no questions.
    Sheet().Settings().ask_to_save = 0;
    EXPECT_TRUE(DoNew(Sheet()));
    EXPECT_EQ(Shown(), L"");
}

TEST_F(FieldDocument, AnOlderFormatIsConvertedOnlyWithConsent) {
    Enter(L"old");
    Accept();
    std::vector<uint8_t> older = table_.Get(kField).AsBytes();
    std::ranges::replace(std::span(older).subspan(4, 4), 9, 8);
    const auto is_converted = [&] {
        table_.Set(kField, devhost::Value::Blob(older));
        table_.Save();
        Show(1);
        Accept();
        return table_.Get(kField).AsBytes() != older;
    };
    Expect(L"TSConvertDoc").Screenshot().Click(L"chkDisplayNextTime").Escape();
    EXPECT_FALSE(is_converted());
    Expect(L"TSConvertDoc").Click(L"bOK");
    EXPECT_TRUE(is_converted());
    Expect(L"TSConvertDoc").Click(L"chkDisplayNextTime").Click(L"bOK");
    EXPECT_TRUE(is_converted());
    EXPECT_TRUE(is_converted());

    gPackage->GetPreferencesFile()->RemoveAllResources(FourCC("COCD"));
    tsSharedState::Get().Options().ask_before_converting = true;
}

// A refusal says nothing of what the record holds.
TEST_F(FieldDocument, ARecordsSheetOutlivesWhateverIsRefusedWhileItLoads) {
    Enter(L"first");
    Accept();
    constexpr Service kAsked[] = {Service::kCountTables, Service::kCountFields, Service::kDescribeField,
                                  Service::kGetSelectedRecordNumber, Service::kGetFieldValue};
    for (const Service service : kAsked) {
        for (const int32_t count : {1, 2, 100}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(service) << ", " << count << " times");
            TestHost().Services().Refuse(service, count);
            Show(1);
            TestHost().Services().Refuse(service, 0);
            const bool is_shown = Shown() == L"first";
            if (!is_shown) {
                Enter(L"typed over nothing");
                Expect(L"TSDirtyDocument").Click(L"b2");
            }
            Accept();
            Show(1);
            EXPECT_EQ(Shown(), L"first");
        }
    }
}

TEST_F(FieldDocument, ANewRecordWaitsForATemplateThatIsRefused) {
    window_.reset();
    const RestartedPlugIn restarted({.has_storage = true});
    OpenWindow();
    Enter(L"template");
    ASSERT_TRUE(SaveTemplate(Sheet(), L"Plan_"));
    TestHost().Services().Refuse(Service::kReadHostData, 1000);
    Show(2);
    TestHost().Services().Refuse(Service::kReadHostData, 0);
    EXPECT_EQ(Shown(), L"");
    EXPECT_EQ(tsSharedState::Get().GetLastError().code, kErrorFileAccess);
    Accept();
    Show(2);
    EXPECT_EQ(Shown(), L"template");
    window_.reset();
}

// The form's area is made once, and would else neither load nor store as long as it lives.
TEST_F(FieldDocument, AFieldThatWasNotFoundIsLookedForAgain) {
    Enter(L"first");
    Accept();
    for (const Service service : {Service::kCountFields, Service::kDescribeField}) {
        window_.reset();
        table_.Goto(1);
        TestHost().Services().Refuse(service, 1);
        OpenWindow();
        EXPECT_EQ(Shown(), L"first") << static_cast<int>(service);
        Enter(L"first");
        Accept();
    }
}

TEST_F(FieldDocument, ASheetThatTheRecordDoesNotTakeIsNotGivenUpInSilence) {
    for (const Service service : {Service::kCountTables, Service::kDescribeField, Service::kSetFieldValue}) {
        SCOPED_TRACE(static_cast<int>(service));
        Enter(L"kept " + std::to_wstring(static_cast<int>(service)));
        TestHost().Services().Refuse(service, 100);
        Expect(L"TSDirtyDocument").Click(L"b2");
        Accept();
        TestHost().Services().Refuse(service, 0);
        // Without the tables, nobody knows the record. Then the question is all that is said.
        if (service != Service::kCountTables) EXPECT_NE(tsSharedState::Get().GetLastError().code, kErrorNone);
        // The record is still the same one.
        Accept();
        Show(1);
        EXPECT_EQ(Shown(), L"kept " + std::to_wstring(static_cast<int>(service)));
    }
}
