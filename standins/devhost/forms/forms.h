#pragma once

#include <list>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "devhost/encoding.h"
#include "devhost/forms/form.h"
#include "devhost/forms/visit.h"

namespace devhost {

class ServiceTable;

/// The host's form engine. A form's design is the file Forms/NAME.form beside the program.
///
/// An open form is served by the visit that a test has announced for it, else by the user if there is one.
/// Failing both it is cancelled and reported, so nothing blocks.
class Forms {
public:
    explicit Forms(Host& host) : host_(host) {}

    void AddServices(ServiceTable& services);

    /// Gives a form a design in place of its file.
    void AddDesign(const std::wstring& name, std::string_view source);
    void SetUserPresent(bool present) { is_user_present_ = present; }
    /// Announces the visit to the next form of that name to open.
    Visit& Expect(std::wstring form_name) { return expected_.emplace_back(std::move(form_name)); }
    /// What has gone otherwise than expected since the last call.
    std::vector<std::wstring> TakeReports() { return std::exchange(reports_, {}); }
    [[nodiscard]] bool HasReports() const { return !reports_.empty(); }
    /// Reports a dialog that was cancelled because there is nobody to answer.
    void ReportUnanswered(const std::wstring& dialog);
    /// Forgets the expected forms that have not opened, with a report for each.
    void GiveUpExpected();

    /// Hears of each click but a cancelling one, and answers whether it ends the form.
    using StepHandler = std::function<bool(Form&, const Form::Step&)>;
    /// Runs a form of the host's own. Answers it closed, to be read, or null when it was cancelled.
    std::shared_ptr<Form> Ask(const std::wstring& name, const std::function<void(Form&)>& prepare,
                              const StepHandler& handle = nullptr);

    /// Null for a reference that names no form.
    [[nodiscard]] Form* Find(HostForm reference) const;
    /// Has the modeless forms deal with what was done to them. The host's loop calls this.
    void ServeModeless();

private:
    struct Instance {
        std::shared_ptr<Form> form;
        std::optional<Visit> visit = std::nullopt;
        int dismissals = 0;
    };

    void AddLifeServices(ServiceTable& services);
    void AddStepServices(ServiceTable& services);
    void Open(Form& form, ServiceRecord& record);
    void AwaitVisit(Form& form);
    [[nodiscard]] Form::Step NextStep(Form& form, FormEventProc procedure);
    void Close(Form& form);
    [[nodiscard]] const FormDesign& DesignOf(const std::wstring& name);
    /// False when no visit has anything left to do.
    bool ActAsVisitor(Instance& instance);
    void WaitForAction(Instance& instance);
    void Dismiss(Instance& instance);
    void Report(const std::wstring& form_name, std::string_view problem);

    Host& host_;
    std::map<std::wstring, FormDesign, NameOrder> designs_;
    std::map<HostForm, Instance> instances_;
    std::list<Visit> expected_;
    std::vector<std::wstring> reports_;
    bool is_user_present_ = false;
};

}  // namespace devhost
