// Random things that a person does to a sheet, as lines of a script.
#pragma once

#include <string>
#include <vector>

#include "robustness/cases.h"

/// What has been typed is told apart by a number, which stands in a text (`t12x`), in a number (7700012) or
/// in a formula (`="t12x"`).
struct PersonsStep {
    std::string script;
    /// The host's program or another user does it, and not the person.
    bool is_hosts = false;
    /// Dialogs that the person answers at random while the script runs. What is done to them is then noted in
    /// it.
    bool answers_dialogs = false;
    /// From now on, a method of the program answers what the person does.
    bool sets_method = false;
};

class PersonsSteps {
public:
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
    [[nodiscard]] PersonsStep ChooseCommand();
    [[nodiscard]] PersonsStep PressKey();
    [[nodiscard]] PersonsStep PasteText();
    [[nodiscard]] PersonsStep LookAway();
    [[nodiscard]] PersonsStep ChangeHostData();

    Case& current_;
    const std::vector<int32_t>& commands_;
    int typed_ = 0;
    int changes_ = 0;
};
