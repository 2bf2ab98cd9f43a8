// Random things that a person does to a sheet, as lines of a script.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "abi/win32.h"
#include "model/cells/range.h"
#include "robustness/cases.h"

/// What has been typed is told apart by a number, which stands in a text (`t12x`), in a number (7700012) or
/// in a formula (`="t12x"`).
struct PersonsStep {
    std::string script;
    /// The host's program or another user does it, and not the person.
    bool is_hosts = false;
    /// Whether the script may move what the person has typed.
    bool moves_cells = false;
    /// Dialogs that the person answers at random while the script runs. What is done to them is then noted in
    /// it.
    bool answers_dialogs = false;
    /// From now on, a method of the program answers what the person does.
    bool sets_method = false;
    /// From now on, a clock of the program writes into this cell whenever the host is idle.
    std::optional<tsCellPosition> clock = {};
    /// Whether the script goes to another record without saving what a person has entered in the one before.
    bool drops_entries = false;
    /// Whether the script may take characters out of an open entry, which has no Undo of its own.
    bool edits_entry = false;
    /// Whether the script may take out such characters as long as the person stays in the cell.
    bool edits_if_staying = false;
    /// The number of what the person types before anything comes in between, and into which cell.
    int typed = 0;
    int32_t column = 0;
    int32_t row = 0;
    /// How many steps are then undone and done again, after which the sheet is as it was.
    int undone = 0;
    /// The mouse is pressed at the first point of the window, dragged through the others and released.
    std::vector<POINT> path = {};
    uint16_t modifiers = 0;
};

class PersonsSteps {
public:
    /// The column of the program's clock and of what it notes for each key: who types there has it written
    /// over again and again.
    static constexpr int32_t kProgramsColumn = 8;

    /// `commands` are the numbers of those that the person can choose.
    PersonsSteps(Case& current, const std::vector<int32_t>& commands)
        : current_(current), commands_(commands) {}

    /// Cells linked to arrays or records, hidden and locked ones, in a small grid, and perhaps a method.
    [[nodiscard]] PersonsStep MakeScene();
    [[nodiscard]] PersonsStep Make();
    [[nodiscard]] PersonsStep Type();

private:
    [[nodiscard]] std::string Line(int32_t last) { return std::to_string(current_.Below(last) + 1); }
    [[nodiscard]] std::string Cell();
    [[nodiscard]] std::string Selection();
    [[nodiscard]] std::string NewText();
    [[nodiscard]] std::string Arrays();
    [[nodiscard]] std::string Method();
    /// What a button in another window does.
    [[nodiscard]] std::string FillBlock();
    /// What a program does to the sheet while a person is at work, perhaps in the very cell.
    [[nodiscard]] std::string Meddle();
    /// What the script does while a host refuses a service.
    [[nodiscard]] std::string Refused(const std::string& script);
    [[nodiscard]] PersonsStep ChooseCommand();
    [[nodiscard]] PersonsStep PressKey();
    /// Without leaving what they were doing, as by a click in the middle of an entry.
    [[nodiscard]] PersonsStep GoOn();
    /// Over the cells, their headers and what lies around them.
    [[nodiscard]] PersonsStep Drag();
    [[nodiscard]] PersonsStep PasteText();
    [[nodiscard]] PersonsStep LookAway();
    [[nodiscard]] PersonsStep ChangeHostData();

    Case& current_;
    const std::vector<int32_t>& commands_;
    int typed_ = 0;
    int changes_ = 0;
    /// The sheet is in a record, and not in a window of its own.
    bool is_form_ = false;
    std::string control_;  ///< The cell that had one at first.
};
