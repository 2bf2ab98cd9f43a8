#pragma once

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/services/methods.h"
#include "devhost/services/variables.h"
#include "support/test_host.h"
#include "support/test_sheet.h"

/// A sheet under a host whose table 1, [Items], is still empty.
class HostDataTest : public testing::Test {
protected:
    using Value = devhost::Value;

    static constexpr HostField kName{1, 1};
    static constexpr HostField kPrice{1, 2};
    static constexpr HostField kReady{1, 3};

    /// Record n is named "item n", costs 10 n and is ready n minutes after midnight.
    void AddItems(int32_t count) {
        for (; count > 0; --count) {
            const auto n = static_cast<int32_t>(items_.Records().size()) + 1;
            items_.AddRecord(
                {Value::Text(L"item " + std::to_wstring(n)), Value::Real(10.0 * n), Value::Time(60 * n)});
        }
    }

    /// What the first rows of a column show, joined by "|".
    [[nodiscard]] std::wstring Column(int32_t column, int32_t rows) const {
        std::wstring shown;
        for (int32_t row = 1; row <= rows; ++row) {
            shown += (row > 1 ? L"|" : L"") + sheet_->GetCellText({column, row}).ToWide();
        }
        return shown;
    }

    /// Leaves the host as it was, after the sheet has gone.
    struct CleanHost {
        ~CleanHost() {
            EXPECT_EQ(TestHost().Get<devhost::Links>().Count(), 0u);
            TestHost().Get<devhost::Database>().Clear();
            TestHost().Get<devhost::Variables>().Clear();
        }
    };

    /// Reading a first word loads a resource that stays, and is no leak.
    std::unique_ptr<VValue> first_word_ = VText(L"word").GuessValue();
    HostLeakCheck leaks_;
    CleanHost clean_;
    devhost::Database& database_ = TestHost().Get<devhost::Database>();
    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
    devhost::Links& host_links_ = TestHost().Get<devhost::Links>();
    devhost::Table& items_ = database_.AddTable(
        L"Items",
        {{L"Name", HostKind::kText, true}, {L"Price", HostKind::kReal}, {L"Ready", HostKind::kTime}});
    TestSheet sheet_;
};
