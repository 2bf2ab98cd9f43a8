// Scripts that act as a person, in a window that is never shown.
#pragma once

#include "devhost/database/database.h"
#include "devhost/person/scripted_person.h"
#include "system/command_fixture.h"

/// `$area` is the window's area. The sample tables are there.
class PersonTest : public CommandTest {
protected:
    PersonTest() {
        devhost::AddSampleTables(host_.Get<devhost::Database>());
        Variable(L"area") = devhost::Value::Long(static_cast<int32_t>(window_.Reference()));
        Run("SetAreaOption $area $AskToSave 0");
        window_.Area().ShowPage(1, 0);
        window_.Area().Focus();
    }

    devhost::AreaWindow window_{host_, L"Person", {.display_mode = 1}};
    devhost::ScriptedPerson person_{host_, window_};
};
