#include "documents/field_document.h"

#include "area/file_menu.h"
#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "devhost/window/area_window.h"
#include "documents/templates/area_template.h"
#include "files/resources/mac_res_file.h"
#include "host/package/package.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "support/dialog_test.h"
#include "support/test_sheet.h"

namespace {

/// An area named "Plan" in the form of a table with the BLOB field "Plan_" and two records.
class FieldDocument : public DialogTest {
protected:
    static constexpr int16_t kField = 1;

    FieldDocument() {
        table_.AddRecord({});
        table_.AddRecord({});
        window_.emplace(TestHost(), L"Form", devhost::AreaSetup{.object_name = L"Plan", .table = 1});
    }
    ~FieldDocument() override {
        window_.reset();
        TestHost().Get<devhost::Database>().Clear();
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

    devhost::Table& table_ =
        TestHost().Get<devhost::Database>().AddTable(L"Jobs", {{L"Plan_", HostKind::kBlob}});
    std::optional<devhost::AreaWindow> window_;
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
    EXPECT_EQ(chosen(), own);
}

TEST_F(FieldDocument, UnreadableDataIsReportedAndOnlyAnEditReplacesIt) {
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
    Accept();
    Show(1);
    EXPECT_EQ(Shown(), L"anew");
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
}

TEST_F(FieldDocument, AnOlderFormatIsConvertedOnlyWithConsent) {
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

TEST_F(FieldDocument, AFieldThatTheHostFailsToReadIsNotTakenForAnEmptyOne) {
    Enter(L"first");
    Accept();
    {
        const WideServiceSpy failing(Service::kGetFieldValue, [](auto& record) { record.main.error = 1; });
        Show(1);
    }
    EXPECT_EQ(tsSharedState::Get().GetLastError().code, kErrorFileAccess);
    Accept();
    Show(1);
    EXPECT_EQ(Shown(), L"first");
}
