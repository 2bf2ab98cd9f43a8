/*
 * Registers service handlers wrapped in lookups, so that a handler runs only with a form already
 * found. Add and AddWide look the form up by param1 and fail the record if there is none; setters
 * and getters are built on these two. A setter goes through Form::Apply, while a getter reads one
 * object at once.
 */
#include "devhost/forms/form_services.h"

#include "devhost/host_texts.h"

namespace devhost {

void FormServices::Add(Service service, std::function<void(Form&, ServiceRecord&)> handler) const {
    // Captures the forms by reference and not this object, so the forms must outlive the table's
    // entry, but this object need not.
    table_.Add(service, [&forms = forms_, handler](ServiceRecord& record) {
        if (Form* form = forms.Find(record.param1); FailUnless(form, record)) handler(*form, record);
    });
}

void FormServices::AddWide(Service service, std::function<void(Form&, WideServiceRecord&)> handler) const {
    table_.AddWide(service, [&forms = forms_, handler](WideServiceRecord& record) {
        if (Form* form = forms.Find(record.main.param1); FailUnless(form, record.main))
            handler(*form, record);
    });
}

void FormServices::AddSetter(Service service, Setter setter) const {
    Add(service, [setter](Form& form, ServiceRecord& record) {
        const ObjectRequest request = {record, Decode(record.name)};
        // The request is captured by value, as the setter may run long after the caller's record
        // has gone.
        form.Apply(ObjectName(record), [setter, request](FormObject& object) { setter(object, request); });
    });
}

void FormServices::AddWideSetter(Service service, Text text, Setter setter) const {
    AddWide(service, [text, setter](Form& form, WideServiceRecord& record) {
        const ObjectRequest request = {
            record.main, text == Text::kField ? record.first_text : std::wstring(TextOf(record.host_text))};
        form.Apply(record.second_text, [setter, request](FormObject& object) { setter(object, request); });
    });
}

void FormServices::AddGetter(Service service,
                             std::function<void(const FormObject&, ServiceRecord&)> getter) const {
    Add(service, [getter](Form& form, ServiceRecord& record) {
        if (const FormObject* object = form.Find(ObjectName(record)); FailUnless(object, record)) {
            getter(*object, record);
        }
    });
}

void FormServices::AddTextGetter(
    Service service, Text text, std::function<std::wstring(const FormObject&, ServiceRecord&)> getter) const {
    AddWide(service, [text, getter](Form& form, WideServiceRecord& record) {
        const FormObject* object = form.Find(record.second_text);
        if (!FailUnless(object, record.main)) return;
        const std::wstring answer = getter(*object, record.main);
        if (text == Text::kField) {
            // A longer answer is cut, and the last character of the field stays untouched.
            answer.copy(record.first_text, std::size(record.first_text) - 1);
        } else {
            record.host_text = NewText(answer);
        }
    });
}

std::wstring FormServices::ObjectName(const ServiceRecord& record) {
    return Decode(PlainText(record.short_text), Encoding::kAnsi);
}

}  // namespace devhost
