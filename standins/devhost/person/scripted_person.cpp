/*
 * Switches a script's person between the main window and a form. CloseForm only marks a form in
 * which deeds are running, and the last Act to finish there closes it.
 */
#include "devhost/person/scripted_person.h"

#include "abi/mac_layer/system.h"
#include "devhost/host.h"
#include "devhost/script/script_state.h"

namespace devhost {

ScriptedPerson::ScriptedPerson(Host& host, AreaWindow& main)
    : host_(host), main_(main), main_user_(host, main) {
    host_.Get<ScriptState>().person = this;
}

ScriptedPerson::~ScriptedPerson() {
    host_.Get<ScriptState>().person = nullptr;
    // With the count cleared, CloseForm closes the form at once instead of marking it.
    if (form_) form_->deeds = 0;
    CloseForm();
}

void ScriptedPerson::Act(const std::function<void(AreaUser&)>& deed) {
    OpenedForm* form = form_.get();
    // The count stops CloseForm from deleting the form under the running deed.
    if (form) ++form->deeds;
    deed(User());
    if (form && --form->deeds == 0 && form->must_close) CloseForm();
}

uint32_t ScriptedPerson::OpenForm() {
    CloseForm();
    if (!form_) {
        main_.Area().Activate(false);
        form_ = std::make_unique<OpenedForm>(host_);
    }
    return form_->window.Window().Reference();
}

void ScriptedPerson::CloseForm() {
    if (!form_) return;
    form_->must_close = form_->deeds > 0;
    if (form_->must_close) return;
    form_.reset();
    mac::SetMainWindow(main_.Handle());
    main_.Area().Activate(true);
}

}  // namespace devhost
