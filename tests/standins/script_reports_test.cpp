#include "devhost/script/script.h"
#include "devhost/services/alerts.h"
#include "sheet/controls/control_cell.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "views/frames/frame.h"

namespace {

/// What is said of the script's mistakes, and in its alerts.
struct Reports : devhost::ScriptListener {
    explicit Reports(std::string_view script) { devhost::RunScript(TestHost(), script, *this); }

    void Print(std::string_view) override {}
    void LanguageError(int, int, std::string_view text) override { said.emplace_back(text); }
    void Alert(int, std::string_view text) override { said.emplace_back(text); }
    void Mistake(int, std::string_view text) override { said.emplace_back(text); }

    std::vector<std::string> said;
};

TEST(ScriptReports, DigitsAloneThatRunNoCommandAreMeantAsAValue) {
    for (const std::string number : {"0", "1", "5", "99999999999"}) {
        const std::vector<std::string> said = Reports("orders = " + number + "  # so far").said;
        ASSERT_EQ(said.size(), 1u) << number;
        EXPECT_NE(said[0].find("write " + number + ".0 "), std::string::npos) << said[0];
    }
    EXPECT_EQ(Reports("orders = 0.0\nmethod = 24").said, std::vector<std::string>());
}

TEST(ScriptReports, AMissingMethodOfAButtonOrAnEventIsNamedOnce) {
    const SheetWindow window;
    const std::string area = std::to_string(window.Reference());
    EXPECT_EQ(Reports("SetCellControl " + area + " 1 1 1 \"\" \"NoClick\" \"Press\"\nSetEventMethod " + area +
                      " 6 \"NoKey\"")
                  .said,
              std::vector<std::string>());
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    std::vector<std::wstring> expected{L"There is no method \"NoKey\".", L"There is no method \"NoClick\"."};
    for (int round = 0; round < 2; ++round) {
        window.PressKey(VK_DOWN);
        window.Sheet().GetAttachedView({1, 1})->Notify(nullptr, tsControlSettings::kCommand);
        window.Send(AreaEvent::kIdle);  // The method of a button waits for it.
        EXPECT_EQ(alerts.TakeShown(), std::exchange(expected, {}));
    }
}

}  // namespace
