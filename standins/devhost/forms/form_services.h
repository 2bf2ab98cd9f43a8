// How the form engine's services find the form and the object that a record names.
#pragma once

#include <functional>

#include "devhost/forms/forms.h"
#include "devhost/service_table.h"

namespace devhost {

/// What a service says, whichever entry it came through.
struct ObjectRequest {
    ServiceRecord record;
    std::wstring text;
};

/// Adds services that fail unless their record names a form.
class FormServices {
public:
    /// Where a service of the second entry carries its text.
    enum class Text { kField, kHostText };
    using Setter = std::function<void(FormObject&, const ObjectRequest&)>;

    FormServices(ServiceTable& table, Forms& forms) : table_(table), forms_(forms) {}

    void Add(Service service, std::function<void(Form&, ServiceRecord&)> handler) const;
    void AddWide(Service service, std::function<void(Form&, WideServiceRecord&)> handler) const;

    /// A setter changes every object that matches the name, perhaps only once the form opens.
    void AddSetter(Service service, Setter setter) const;
    void AddWideSetter(Service service, Text text, Setter setter) const;
    /// A getter reads the first object that matches, and fails when there is none.
    void AddGetter(Service service, std::function<void(const FormObject&, ServiceRecord&)> getter) const;
    void AddTextGetter(Service service, Text text,
                       std::function<std::wstring(const FormObject&, ServiceRecord&)> getter) const;

    [[nodiscard]] static std::wstring ObjectName(const ServiceRecord& record);

private:
    ServiceTable& table_;
    Forms& forms_;
};

void AddObjectServices(const FormServices& services, Host& host);
void AddArrayServices(const FormServices& services, Host& host);

}  // namespace devhost
