// Scripts that act as a person, in a window that is never shown.
#pragma once

#include "devhost/database/database.h"
#include "devhost/person/scripted_person.h"
#include "devhost/script/script.h"
#include "system/command_fixture.h"

/// `$area` is the window's area. The sample tables are there.
class PersonTest : public CommandTest {
protected:
    using Lines = std::vector<std::string>;

    PersonTest() {
        devhost::AddSampleTables(host_.Get<devhost::Database>());
        Variable(L"area") = devhost::Value::Long(static_cast<int32_t>(window_.Reference()));
        Run("SetAreaOption $area $AskToSave 0");
        window_.Area().ShowPage(1, 0);
        window_.Area().Focus();
    }

    /// What the script prints, and what the person is told meanwhile.
    Lines RunWithAlerts(const std::string& script) {
        struct : devhost::ScriptListener {
            void Print(std::string_view line) override { lines.emplace_back(line); }
            void LanguageError(int, int, std::string_view text) override { lines.emplace_back(text); }
            void Alert(int, std::string_view text) override { lines.emplace_back(text); }
            void Mistake(int, std::string_view text) override { lines.emplace_back(text); }
            Lines lines;
        } listener;
        devhost::RunScript(host_, script, listener);
        return listener.lines;
    }

    devhost::AreaWindow window_{host_, L"Person", {.form_page = 1}};
    devhost::ScriptedPerson person_{host_, window_};
};
