// The services for the arrays of a form's lists, pop-ups and tabs, and for its lists of fields.

#include <algorithm>

#include "abi/mac_layer/resources.h"
#include "devhost/database/shown_structure.h"
#include "devhost/forms/form_services.h"
#include "devhost/host.h"

namespace devhost {
namespace {

using Request = const ObjectRequest&;
using Text = FormServices::Text;
using Elements = std::vector<FormObject::Element>;

void SetElements(Form& form, const ServiceRecord& record, const Elements& elements) {
    form.Apply(FormServices::ObjectName(record),
               [elements](FormObject& object) { object.elements = elements; });
}

void SetNumberElement(FormObject& object, int64_t index, double number) {
    FormObject shown{ObjectDesign()};
    shown.SetNumber(number);
    object.SetElement(index, {shown.text, number});
}

/// The items of a string list in the plug-in's resource file.
Elements ReadStringList(Host& host, OSType type, int16_t id) {
    const mac::ResFileRef outer_file = mac::CurResFile();
    mac::UseResFile(host.GetPlugIn().ResourceFile());
    const mac::Handle resource = mac::Get1Resource(type, id);
    const mac::OwnedHandle copy(mac::CopyHandle(resource));
    mac::ReleaseResource(resource);
    mac::UseResFile(outer_file);
    const mac::HandleLock list(copy.get());

    Elements elements;
    std::string_view rest(reinterpret_cast<const char*>(list.Data()), list.Size());
    rest.remove_prefix(std::min(sizeof(uint16_t), rest.size()));
    while (!rest.empty()) {
        const std::string_view item = rest.substr(1, static_cast<uint8_t>(rest[0]));
        elements.push_back({Decode(item, Encoding::kMacRoman)});
        rest.remove_prefix(item.size() + 1);
    }
    return elements;
}

/// The listable fields of the listable table at a position or, for 0, those of all, each with its table's
/// name. `left_out` holds the types to leave out, each as its number plus 1.
Elements ListFields(Database& database, int16_t only_position, std::string_view left_out) {
    Elements elements;
    int16_t position = 0;
    for (int16_t number = 1; number <= database.CountTables(); ++number) {
        const Table& table = *database.FindTable(number);
        if (!table.settings.listable || (++position != only_position && only_position != 0)) continue;
        const std::wstring prefix = only_position == 0 ? L"[" + table.Name() + L"]" : L"";
        for (int16_t index = 1; index <= table.CountFields(); ++index) {
            const Field& field = *table.FindField(index);
            const bool is_left_out =
                left_out.find(static_cast<char>(static_cast<int>(field.type) + 1)) != left_out.npos;
            if (is_left_out || (field.attributes & kFieldInvisible) != 0) continue;
            elements.push_back({prefix + field.name, 0, {number, index}});
        }
    }
    return elements;
}

void AddElementServices(const FormServices& services) {
    const auto set_text = [](FormObject& object, Request set) {
        object.SetElement(set.record.param2, {set.text});
    };
    const auto get_text = [](const FormObject& object, ServiceRecord& record) {
        return object.ElementAt(record.param2).text;
    };
    services.AddSetter(Service::kSetElementText, set_text);
    services.AddWideSetter(Service::kSetElementText, Text::kField, set_text);
    services.AddWideSetter(Service::kSetElementLongText, Text::kHostText, set_text);
    services.AddTextGetter(Service::kGetElementText, Text::kField, get_text);
    services.AddTextGetter(Service::kGetElementLongText, Text::kHostText, get_text);
    services.AddSetter(Service::kSetElementLong, [](FormObject& object, Request set) {
        SetNumberElement(object, set.record.param2, static_cast<double>(set.record.param3));
    });
    services.AddSetter(Service::kSetElementReal, [](FormObject& object, Request set) {
        SetNumberElement(object, set.record.param2, set.record.real);
    });
    services.AddGetter(Service::kGetElementLong, [](const FormObject& object, ServiceRecord& record) {
        record.param3 = Value::Real(object.ElementAt(record.param2).number).AsLong();
    });
    services.AddGetter(Service::kGetElementReal, [](const FormObject& object, ServiceRecord& record) {
        record.real = object.ElementAt(record.param2).number;
    });
}

void AddWholeArrayServices(const FormServices& services, Host& host) {
    const auto clear = [](FormObject& object, Request) { object.elements.clear(); };
    services.AddWideSetter(Service::kClearTextArray, Text::kField, clear);
    services.AddWideSetter(Service::kClearLongTextArray, Text::kField, clear);
    for (const Service service :
         {Service::kClearLongArray, Service::kClearRealArray, Service::kReleaseFieldList}) {
        services.AddSetter(service, clear);
    }
    for (const Service service : {Service::kCountElements, Service::kCountListItems}) {
        services.AddGetter(service, [](const FormObject& object, ServiceRecord& record) {
            record.param2 = std::ssize(object.elements);
        });
    }
    services.AddSetter(Service::kDeleteElements, [](FormObject& object, Request set) {
        const int64_t size = std::ssize(object.elements);
        if (set.record.param2 < 1 || set.record.param2 > size) return;
        const auto first = object.elements.begin() + (set.record.param2 - 1);
        object.elements.erase(
            first, first + std::clamp<int64_t>(+set.record.param3, 0, object.elements.end() - first));
    });
    services.AddWide(Service::kFindElement, [](Form& form, WideServiceRecord& record) {
        const FormObject* object = form.Find(record.second_text);
        const int64_t start = std::max<int64_t>(+record.main.param2, 1);
        record.main.param2 = -1;
        for (int64_t index = start; object && index <= std::ssize(object->elements); ++index) {
            if (!IsSameName(object->elements[static_cast<size_t>(index - 1)].text, record.first_text))
                continue;
            record.main.param2 = index;
            break;
        }
    });
    services.Add(Service::kFillArrayFromResource, [&host](Form& form, ServiceRecord& record) {
        SetElements(
            form, record,
            ReadStringList(host, static_cast<OSType>(record.param2), static_cast<int16_t>(record.param3)));
    });
}

void AddFieldListServices(const FormServices& services, Host& host) {
    services.Add(Service::kShowFieldList, [&host](Form& form, ServiceRecord& record) {
        const char* left_out = record.param2 != 0 ? ParamAddress<const char>(record.param2) : "";
        Database& database = host.Get<Database>();
        SetElements(form, record, ListFields(database, StoredFieldOf(database, record).table, left_out));
    });
    services.AddSetter(Service::kSelectFieldInList, [&host](FormObject& object, Request set) {
        const HostField wanted = StoredFieldOf(host.Get<Database>(), set.record);
        const auto found = std::ranges::find(object.elements, wanted, &FormObject::Element::field);
        object.number =
            found == object.elements.end() ? 0 : static_cast<double>(found - object.elements.begin() + 1);
    });
    services.AddGetter(Service::kGetFieldListSelection,
                       [&host](const FormObject& object, ServiceRecord& record) {
                           Database& database = host.Get<Database>();
                           HostField field = object.ElementAt(Value::Real(object.number).AsLong()).field;
                           if (AsksForShown(database, record)) field = ToShown(database, field);
                           record.table = field.table;
                           record.field = field.field;
                       });
    // A list always scrolls to its selection.
    for (const Service service : {Service::kList244, Service::kList416}) {
        services.Add(service, [](Form&, ServiceRecord&) {});
    }
}

}  // namespace

void AddArrayServices(const FormServices& services, Host& host) {
    AddElementServices(services);
    AddWholeArrayServices(services, host);
    AddFieldListServices(services, host);
}

}  // namespace devhost
