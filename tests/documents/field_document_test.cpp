#include "documents/field_document.h"

#include "devhost/database/database.h"
#include "devhost/services/alerts.h"
#include "devhost/window/area_window.h"
#include "sheet/shared_state.h"
#include "support/test_host.h"
#include "support/test_sheet.h"

namespace {

/// An area named "Plan" in the form of a table with the BLOB field "Plan_" and two records.
class FieldDocument : public testing::Test {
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
