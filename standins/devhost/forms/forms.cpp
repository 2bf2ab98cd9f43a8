/*
 * Serves the plug-in's form calls and the host's own dialogs from one table of instances, keyed by
 * form reference. A form enters the table first; opening it then finds its design and claims a
 * waiting visit. NextStep alternates between delivering a step and WaitForAction, where the form's
 * visit acts first, then a present user, and Dismiss comes last. Modeless forms are driven by
 * ServeModeless through the procedure they registered. Stepping and closing look the instance up
 * with at(), which throws for a form outside the table, so a form is erased only after Close.
 */
#include "devhost/forms/forms.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "abi/mac_layer/windows.h"
#include "devhost/forms/form_services.h"
#include "devhost/forms/form_window.h"
#include "devhost/plug_in_library.h"

namespace devhost {
namespace {

constexpr DWORD kIdleMilliseconds = 15;
// Counted per opening, as Close resets the count. The fifth attempt throws, so a form that ignores
// cancellation cannot keep NextStep looping for ever.
constexpr int kMostDismissals = 4;

/// Services that mean nothing to this host, which answers zeros.
constexpr Service kIdleServices[] = {
    Service::kSetFormNumbers, Service::kSendTextList, Service::kGetFormDrag, Service::kSetElementPicture,
    Service::kForm215,        Service::kForm216,      Service::kForm394,     Service::kForm395,
    Service::kForm396,        Service::kForm405,      Service::kObject224,   Service::kObject225,
    Service::kObject241,      Service::kObject245,    Service::kObject247,   Service::kObject329,
    Service::kObject398,      Service::kObject399,    Service::kObject406,   Service::kObject428,
    Service::kObject447,      Service::kObject528,    Service::kObject529,   Service::kObject587,
    Service::kObject588,      Service::kObject589,    Service::kObject590,   Service::kObject594,
    Service::kAnnounceForm};

FormEventProc EventProcedure(const ServiceRecord& record) {
    return reinterpret_cast<FormEventProc>(record.param2);
}

// An empty object name gives an empty short_text and an integer_value of 0, while any other name
// gives 1. Cancelling and closing travel in separate flags.
void Answer(const Form::Step& step, ServiceRecord& record) {
    record.short_text.Assign(Encode(step.object, Encoding::kAnsi));
    record.integer_value = !step.object.empty();
    record.flag = step.cancelled;
    record.second_flag = step.closing;
}

}  // namespace

void Forms::AddServices(ServiceTable& services) {
    AddLifeServices(services);
    AddStepServices(services);
    AddObjectServices({services, *this}, host_);
    AddArrayServices({services, *this}, host_);
    for (const Service service : kIdleServices) {
        services.Add(service,
                     [](ServiceRecord& record) { record.param1 = record.param2 = record.param3 = 0; });
    }
    services.AddWide(Service::kObject340, [](WideServiceRecord&) {});
}

void Forms::AddLifeServices(ServiceTable& table) {
    const FormServices services(table, *this);
    // Goes on the table itself, as there is no form yet for the record to name. The plug-in gets
    // only the reference; the instance keeps the form alive.
    table.Add(Service::kNewForm, [this](ServiceRecord& record) {
        const auto form = std::make_shared<Form>(host_);
        instances_[form->Reference()].form = form;
        record.param1 = form->Reference();
    });
    services.Add(Service::kDisposeForm, [this](Form& form, ServiceRecord&) {
        // Close looks the instance up, so erasing it first would make Close throw.
        Close(form);
        instances_.erase(form.Reference());
    });
    services.Add(Service::kOpenForm, [this](Form& form, ServiceRecord& record) { Open(form, record); });
    for (const Service service :
         {Service::kCloseForm, Service::kCloseModelessForm, Service::kAbandonModelessForm}) {
        // The instance stays in the table, so the reference still finds the closed form until it
        // is disposed of.
        services.Add(service, [this](Form& form, ServiceRecord&) { Close(form); });
    }
    // Only unhooks the procedure, so ServeModeless passes the form by while its window and visit
    // stay as they are.
    services.Add(Service::kCloseFormKeepingIt,
                 [](Form& form, ServiceRecord&) { form.modeless_procedure = nullptr; });
    services.Add(Service::kSetFormUserData, [](Form& form, ServiceRecord& record) {
        form.user_data = ParamAddress<void>(record.param2);
    });
    services.Add(Service::kGetFormUserData,
                 [](Form& form, ServiceRecord& record) { record.param2 = AddressParam(form.user_data); });
    services.Add(Service::kGetFormWindow, [](Form& form, ServiceRecord& record) {
        record.param2 = AddressParam(form.Window() ? form.Window()->Port() : nullptr);
    });
    services.Add(Service::kSizeFormWindow, [](Form& form, ServiceRecord& record) {
        if (!FailUnless(form.Window(), record)) return;
        mac::SizeWindowContent(form.Window()->Port(), static_cast<int16_t>(record.param2),
                               static_cast<int16_t>(record.param3));
    });
    table.Add(Service::kGetFormOfWindow, [this](ServiceRecord& record) {
        record.param1 = 0;
        for (const auto& [reference, instance] : instances_) {
            const FormWindow* window = instance.form->Window();
            // Forms without a window are skipped, and param1 stays 0 when no window's port
            // matches.
            if (window && AddressParam(window->Port()) == record.param2) record.param1 = reference;
        }
    });
}

void Forms::AddStepServices(ServiceTable& table) {
    const FormServices services(table, *this);
    services.Add(Service::kRunFormStep, [this](Form& form, ServiceRecord& record) {
        // WaitForAction dereferences the window, so a form without one answers cancelled and
        // closing at once, which also lets the caller's loop end.
        if (!form.Window()) return Answer({L"", true, true}, record);
        Answer(NextStep(form, EventProcedure(record)), record);
    });
    services.Add(Service::kRunModelessStep, [](Form& form, ServiceRecord& record) {
        // Read before Deliver, which may use up what is pending. Nothing waits here: without a
        // step, the name and flags are left as they came.
        record.long_value = form.HasPending();
        if (const auto step = form.Deliver(EventProcedure(record))) Answer(*step, record);
    });
    services.Add(Service::kRegisterModelessForm, [](Form& form, ServiceRecord& record) {
        form.modeless_procedure = reinterpret_cast<FormWindowProc>(record.param2);
    });
    table.Add(Service::kEndForm, [this](ServiceRecord& record) {
        if (Form* form = Find(AddressParam(record.handle)); FailUnless(form, record)) form->End();
    });
    services.Add(Service::kBeginFormUpdate, [](Form& form, ServiceRecord&) { form.SetUpdating(true); });
    services.Add(Service::kEndFormUpdate, [](Form& form, ServiceRecord&) { form.SetUpdating(false); });
    services.Add(Service::kGetFormPage,
                 [](Form& form, ServiceRecord& record) { record.param2 = form.Page(); });
    services.Add(Service::kSetFormPage, [](Form& form, ServiceRecord& record) {
        form.SetPage(static_cast<int16_t>(record.param2));
    });
}

void Forms::AddDesign(const std::wstring& name, std::string_view source) {
    // The source is parsed before the map is touched, so if parsing throws, an earlier design of
    // that name stays in place.
    designs_.insert_or_assign(name, ParseFormDesign(source));
}

// Reads the file on first use only, so a design from AddDesign wins over the file. A missing file
// throws before anything is stored, and the next call looks for it again.
const FormDesign& Forms::DesignOf(const std::wstring& name) {
    if (!designs_.contains(name)) {
        std::ifstream file(std::filesystem::path(ProgramFolder() + L"Forms\\" + name + L".form"));
        if (!file) throw std::runtime_error("there is no such form");
        AddDesign(name, std::string(std::istreambuf_iterator<char>(file), {}));
    }
    return designs_.at(name);
}

Form* Forms::Find(HostForm reference) const {
    const auto found = instances_.find(reference);
    return found == instances_.end() ? nullptr : found->second.form.get();
}

void Forms::Open(Form& form, ServiceRecord& record) {
    const std::wstring name = Decode(PlainText(record.name), Encoding::kMacRoman);
    try {
        form.Open(name, DesignOf(name), Decode(record.short_text), *ParamAddress<HostRect>(record.param2));
    } catch (const std::runtime_error& error) {
        record.error = kServiceFailed;
        return Report(name, error.what());
    }
    // Reached only after a successful opening. A failed one leaves its visit in expected_, for a
    // later form of that name or for GiveUpExpected.
    AwaitVisit(form);
}

// Takes the first match, so two visits announced for one name serve its first and second opening
// in that order. The reference that Expect returned dies with the list entry, so a visit must be
// complete before its form opens.
void Forms::AwaitVisit(Form& form) {
    if (const auto visit = std::ranges::find(expected_, form.Name(), &Visit::FormName);
        visit != expected_.end()) {
        instances_.at(form.Reference()).visit = std::move(*visit);
        expected_.erase(visit);
    }
}

Form::Step Forms::NextStep(Form& form, FormEventProc procedure) {
    // A visit does one action per round, so Deliver gets its turn between any two of them.
    std::optional<Form::Step> step;
    while (!(step = form.Deliver(procedure))) WaitForAction(instances_.at(form.Reference()));
    return *step;
}

std::shared_ptr<Form> Forms::Ask(const std::wstring& name, const std::function<void(Form&)>& prepare,
                                 const StepHandler& handle) {
    // This share keeps the form alive after its instance is erased, so that it can be returned for
    // reading.
    const auto form = std::make_shared<Form>(host_);
    instances_[form->Reference()].form = form;
    form->Open(name, DesignOf(name), {}, {});
    AwaitVisit(*form);
    prepare(*form);
    Form::Step step;
    do {
        // Repeated each round, so that changes made by prepare or handle are taken up before the
        // next wait. A cancelled step ends the loop without reaching handle; without a handler,
        // step.closing decides.
        form->Refresh();
        step = NextStep(*form, nullptr);
    } while (!step.cancelled && !(handle ? handle(*form, step) : step.closing));
    Close(*form);
    instances_.erase(form->Reference());
    return step.cancelled ? nullptr : form;
}

// Readies the instance for another opening. The visit is dropped once reported, so closing twice
// reports it only once.
void Forms::Close(Form& form) {
    Instance& instance = instances_.at(form.Reference());
    if (instance.visit && !instance.visit->IsOver()) Report(form.Name(), "closed before the visit was over");
    instance.visit.reset();
    instance.dismissals = 0;
    form.modeless_procedure = nullptr;
    form.Close();
}

bool Forms::ActAsVisitor(Instance& instance) {
    if (!instance.visit || instance.visit->IsOver()) return false;
    try {
        instance.visit->ActOn(*instance.form);
    } catch (const std::runtime_error& error) {
        Report(instance.form->Name(), error.what());
    }
    // True even after a failure, because ActOn has then emptied the visit. The next call answers
    // false, and the form falls to the user or to Dismiss.
    return true;
}

void Forms::WaitForAction(Instance& instance) {
    if (ActAsVisitor(instance)) return;
    if (!is_user_present_) return Dismiss(instance);
    FormWindow& window = *instance.form->Window();
    window.Show(true);
    window.Pump();
    // Asked after pumping, so that input just handled is delivered without a sleep. Otherwise new
    // messages or the time limit end the wait.
    if (!instance.form->HasPending())
        ::MsgWaitForMultipleObjects(0, nullptr, FALSE, kIdleMilliseconds, QS_ALLINPUT);
}

void Forms::Dismiss(Instance& instance) {
    Form& form = *instance.form;
    if (instance.dismissals == 0) ReportUnanswered(form.Name());
    if (++instance.dismissals > kMostDismissals) throw std::runtime_error("a dialog refuses to be cancelled");
    // Goes from mildest to harshest: each way is tried only if the one before it answered false.
    if (!form.Escape() && !form.ClickButtonThat(&ObjectDesign::is_fallback)) form.Abandon();
}

void Forms::ServeModeless() {
    // Procedures may open or dispose of forms, which changes instances_. The copied pointers keep
    // the walk valid and each form alive until its turn is over.
    std::vector<std::shared_ptr<Form>> forms;
    for (const auto& entry : instances_) forms.push_back(entry.second.form);
    for (const std::shared_ptr<Form>& form : forms) {
        // The procedure is tested anew each round and before at(), because Close clears it. A form
        // disposed of by its own procedure thus ends the loop instead of making at() throw. The
        // visit acts only when nothing is pending.
        while (form->modeless_procedure &&
               (form->HasPending() || ActAsVisitor(instances_.at(form->Reference())))) {
            // A zero answer ends this form's turn; what is still pending waits for the next call.
            if (form->HasPending() && !form->modeless_procedure(form->Reference(), nullptr)) break;
        }
    }
}

void Forms::Report(const std::wstring& form_name, std::string_view problem) {
    reports_.push_back(L"dialog " + form_name + L": " + Decode(problem, Encoding::kUtf8));
}

void Forms::ReportUnanswered(const std::wstring& dialog) {
    Report(dialog, "cancelled, as there is nobody to answer");
}

void Forms::GiveUpExpected() {
    for (const Visit& visit : std::exchange(expected_, {}))
        Report(visit.FormName(), "expected, but did not open");
}

}  // namespace devhost
