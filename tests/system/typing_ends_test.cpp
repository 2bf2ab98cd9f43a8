// All that ends an entry, once in the cell and once in the entry bar: what the cell holds then, and what
// methods hear, in this order. What is typed next is another entry.

#include <functional>

#include "system/person_fixture.h"

namespace {

// Ends an entry in every listed way and checks what the cell holds and which methods ran before
// it. The parameter says where the entry was typed, and each case runs for both places. `EndBy`
// prepares the same sheet and entry each time, performs the act and then types "34" to find out
// whether the old entry was still open.
enum class Typed { kInCell, kInEntryBar };

class TypingEnds : public PersonTest, public testing::WithParamInterface<Typed> {
protected:
    TypingEnds() {
        // `fresh` keeps the sheet as it was before any entry, and `EndBy` goes back to it, so no
        // case depends on another.
        Run("method Gain\nprint \"gained\"\nend\nmethod Lose\nprint \"lost\"\nend\nmethod Move\nprint "
            "\"moved\"\nend\n"
            "method Enter\nprint \"entered\"\nend\nmethod Stand\nprint \"method\"\nend\n"
            "fresh = DocumentToBlob $area");
    }

    /// From "12", typed over 6 in B2.
    std::string EndBy(const std::string& script, const std::function<void()>& act = {}) {
        Run("EndEditing $area\nBlobToDocument $area $fresh\nSetCellReal $area 2 2 6\nClickCell 3 "
            "3\nClickCell 2 2");
        // Selects the 6 in the entry bar, so that "12" replaces it instead of being added to it.
        if (GetParam() == Typed::kInEntryBar) Run("ClickAt 300 82\nPressKey 65 256");
        // The event methods are set only after the typing, so the clicks that prepare the case are
        // not heard.
        Run("TypeText \"12\"\nSetEventMethod $area 0 \"Gain\"\nSetEventMethod $area 1 \"Lose\"\n"
            "SetEventMethod $area 8 \"Move\"\nSetEventMethod $area 9 \"Enter\"");
        std::string heard = Run(script);
        if (act) act();
        heard += heard.empty() ? "" : "|";
        // Takes the methods away first, so the check is not heard. The second number tells where
        // "34" went: 12|34 means a new entry in the same cell, 12|12 one in another cell, 6|1234
        // that the old entry went on, and 6|34 that it was dropped.
        return heard +
               Run("SetEventMethod $area 0 \"\"\nSetEventMethod $area 1 \"\"\nSetEventMethod $area 8 \"\"\n"
                   "SetEventMethod $area 9 \"\"\nprint GetCellReal $area 2 2\nTypeText \"34\"\n"
                   "EndEditing $area\nprint GetCellReal $area 2 2");
    }
};

TEST_P(TypingEnds, ByWhateverAPersonDoesBesideIt) {
    // The two places differ where the act concerns only one of them: a click into the same cell
    // goes on with an entry there but ends one in the bar, and Page Down does the reverse.
    const bool in_cell = GetParam() == Typed::kInCell;
    for (const auto& [act, result] : std::initializer_list<std::pair<const char*, std::string>>{
             {"PressKey 13", "entered|moved|12|12"},
             {"PressKey 9", "entered|moved|12|12"},
             {"PressKey 9 256", "entered|12|34"},
             {"PressKey 27", "6|34"},
             {"ClickCell 5 6", "entered|moved|12|12"},
             {"ClickCell 5 6 4096", "entered|moved|12|12"},
             {"ClickCell 2 2", in_cell ? "6|1234" : "entered|12|34"},
             {"ClickAt 300 106", "entered|moved|12|12"},
             {"ClickAt 10 200", "entered|moved|12|12"},
             {"PressKey 34", in_cell ? "entered|12|34" : "6|1234"},
             {"LeaveArea", "entered|lost|gained|12|34"},
             {"SwitchAway", "lost|entered|gained|12|34"},
             {"TurnPage", "entered|lost|gained|12|34"},
             {"Choose 20", "entered|lost|gained|gained|12|34"},
             {"Choose $Undo", "6|1234"},
             {"Choose $Recalculate", "entered|12|34"},
             {"Choose 121", "entered|12|34"},
             {"Choose $Bold", "6|1234"},
             {"SetCommandMethod $area $Bold \"Stand\"\nChoose $Bold\nSetCommandMethod $area $Bold \"\"",
              "entered|method|12|34"},
             {"SetCommandMethod $area $Save \"Stand\"\nPressKey 83 256\nSetCommandMethod $area $Save \"\"",
              "entered|method|12|34"},
             // No method hears of what a program's command has ended.
             {"EndEditing $area", "12|34"},
             {"RunAreaCommand $area $Recalculate", "12|34"},
         })
        EXPECT_EQ(EndBy(act), result) << act;

    devhost::FormArea& area = window_.Area();
    const auto turn_wheel = [&] {
        EventRecord wheel = MakeAreaEvent(AreaEvent::kMouseWheel);
        POINT where = {300, 300};
        ::ClientToScreen(window_.Handle(), &where);
        // The event takes screen coordinates, vertical first, in 16 bits each.
        wheel.where = {static_cast<int16_t>(where.y), static_cast<int16_t>(where.x)};
        wheel.message = -20;
        area.Send(wheel);
    };
    // The entry bar stays in sight.
    EXPECT_EQ(EndBy("", turn_wheel), in_cell ? "12|34" : "6|1234");
    // A new size of the area ends the entry in both places, unlike the wheel.
    EXPECT_EQ(EndBy("", [&] { area.SetBounds({0, 0, 400, 600}); }), "12|34");
}

INSTANTIATE_TEST_SUITE_P(, TypingEnds, testing::Values(Typed::kInCell, Typed::kInEntryBar));

}  // namespace
