// Somebody types amounts beside the names of a list, corrects them, and gives them up or takes them back,
// while the host's program stores, sorts, inserts and deletes, writes the document or goes elsewhere between
// any two keys. Each name has the amount that was entered beside it, and no other cell changes.

#include <map>
#include <set>

#include "devhost/services/alerts.h"
#include "robustness/cases.h"
#include "robustness/scripted_area.h"
#include "support/test_host.h"

namespace {

enum Column { kNames = 1, kAmounts = 2 };
constexpr int32_t kLastRow = 40;

class ListAtWork {
public:
    explicit ListAtWork(Case& current) : current_(current) {
        Do("ArrayToCells $s 1 1 1 0 [\"Ash\" \"Elm\" \"Fir\" \"Oak\" \"Yew\"]");
        for (const std::wstring& name : {L"Ash", L"Elm", L"Fir", L"Oak", L"Yew"}) amounts_[name] = L"";
        area_.Sheet().UndoMgr().Clear();
    }
    ~ListAtWork() { area_.Sheet().SetModified(false); }

    void TakeStep() {
        EnterAmount();
        if (current_.OneIn(3)) TakeBack();
        while (current_.OneIn(3)) ActAsProgram();
    }

private:
    using Amounts = std::map<std::wstring, std::wstring>;

    void Do(const std::string& script) {
        current_.Note(script);
        area_.Run(script);
    }
    void Press(UINT key, uint16_t modifiers = 0) {
        current_.Note("press " + std::to_string(key));
        area_.Window().PressKey(key, modifiers);
    }

    [[nodiscard]] std::wstring At(int column, int32_t row) const {
        return area_.Sheet().GetCellText({column, row}).ToWide();
    }
    [[nodiscard]] int32_t RowOf(const std::wstring& name) const {
        int32_t row = 1;
        while (row < kLastRow && At(kNames, row) != name) ++row;
        return row;
    }
    [[nodiscard]] Amounts Read() const {
        Amounts amounts;
        for (int32_t row = 1; row <= kLastRow; ++row) {
            const std::wstring name = At(kNames, row);
            if (!name.empty()) amounts[name] = At(kAmounts, row);
            if (name.empty()) EXPECT_EQ(At(kAmounts, row), L"") << "beside no name, in row " << row;
        }
        return amounts;
    }
    /// No two are the same, so that one in a wrong line is noticed.
    [[nodiscard]] std::wstring NewAmount() { return std::to_wstring(last_amount_ += 1 + current_.Below(9)); }
    void SetAmount(const std::wstring& name, const std::wstring& amount) {
        held_[name].insert(amounts_[name] = amount);
    }

    void ActAsProgram() {
        const std::wstring name = std::next(amounts_.begin(), current_.Below(amounts_.size()))->first;
        const std::string row = std::to_string(RowOf(name));
        switch (current_.Below(7)) {
            case 0: {
                const std::wstring amount = NewAmount();
                Do("SetCellReal $s 2 " + row + " " + std::string(amount.begin(), amount.end()));
                SetAmount(name, amount);
                break;
            }
            case 1: Do("SortByKey $s 1 1 2 12 1 1 " + std::to_string(current_.Below(2))); break;
            case 2: Do("InsertRows $s " + row + " 1"); break;
            case 3:
                if (amounts_.size() < 3 || !current_.OneIn(3)) break;
                Do("DeleteRows $s " + row + " 1");
                amounts_.erase(name);
                break;
            case 4: Do("SetCurrentCell $s 5 " + row); break;
            default: Do("blob = DocumentToBlob $s");
        }
        EXPECT_EQ(Read(), amounts_);
    }

    void EnterAmount() {
        const std::wstring name = std::next(amounts_.begin(), current_.Below(amounts_.size()))->first;
        Do("SelectCell $s 2 " + std::to_string(RowOf(name)) + " 0");
        std::wstring typed;
        for (const wchar_t digit : NewAmount()) {
            if (current_.OneIn(5)) {
                Press('7');
                Press(VK_BACK);
            }
            Press(digit);
            typed += digit;
            while (current_.OneIn(2)) ActAsProgram();
            if (!amounts_.contains(name)) return ExpectGivenBack(typed);
        }
        constexpr UINT kEnds[] = {VK_RETURN, VK_TAB, VK_DOWN, VK_ESCAPE};
        const UINT end = current_.OneOf(kEnds);
        Press(end);
        if (end != VK_ESCAPE) SetAmount(name, typed);
        EXPECT_EQ(Read(), amounts_);
    }
    /// The rest of it goes into no other cell.
    void ExpectGivenBack(const std::wstring& typed) {
        alerts_.TakeShown();
        Press('7');
        EXPECT_FALSE(alerts_.HasShown());
        Press(VK_RETURN);
        EXPECT_TRUE(alerts_.HasShown() && alerts_.TakeShown().back().ends_with(typed + L'7'));
        EXPECT_EQ(Read(), amounts_);
    }

    /// Undoes a step. That may bring back what a program has replaced or deleted, but each name has only what
    /// it has held.
    void TakeBack() {
        Press('Z', kEventCommandKey);
        alerts_.TakeShown();
        amounts_ = Read();
        for (const auto& [name, amount] : amounts_)
            EXPECT_TRUE(amount.empty() || held_[name].contains(amount))
                << std::string(name.begin(), name.end());
    }

    Case& current_;
    ScriptedArea area_;
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
    Amounts amounts_;
    std::map<std::wstring, std::set<std::wstring>> held_;
    size_t last_amount_ = 100;
};

TEST(TypingBesideAProgram, GoesWhereItWasMeant) {
    constexpr int kSteps = 25;
    RunCases(10, [](Case& current) {
        ListAtWork list(current);
        for (int step = 0; step < kSteps && !testing::Test::HasFailure(); ++step) list.TakeStep();
    });
}

}  // namespace
