#pragma once

#include <functional>
#include <memory>

#include "devhost/person/area_user.h"
#include "devhost/table_forms/record_window.h"

namespace devhost {

/// The person whose part a script plays: in the main window or, while that is open, in the form of
/// [Products]. Scripts have it for as long as it lives.
class ScriptedPerson {
public:
    ScriptedPerson(Host& host, AreaWindow& main);
    ScriptedPerson(const ScriptedPerson&) = delete;
    ScriptedPerson& operator=(const ScriptedPerson&) = delete;
    ~ScriptedPerson();

    /// The person at the area in which they work.
    [[nodiscard]] AreaUser& User() { return form_ ? form_->user : main_user_; }
    /// Has the person do something in their area. A form that a method closes meanwhile goes only afterwards,
    /// as a host first ends the event.
    void Act(const std::function<void(AreaUser&)>& deed);

    /// Opens the form for the current record, and answers its area. Closes one that is open, unless the
    /// person is at work in it.
    uint32_t OpenForm();
    /// Null while none is open.
    [[nodiscard]] RecordWindow* Form() { return form_ ? &form_->window : nullptr; }
    void CloseForm();

private:
    struct OpenedForm {
        explicit OpenedForm(Host& host) : window(host, TableForm()), user(host, window.Window()) {}

        RecordWindow window;
        AreaUser user;
        int deeds = 0;  ///< More than one when a method has the person do something.
        bool must_close = false;
    };

    Host& host_;
    AreaWindow& main_;
    AreaUser main_user_;
    std::unique_ptr<OpenedForm> form_;
};

}  // namespace devhost
