// The services for the values, texts, states and pictures of a form's objects.

#include "abi/mac_layer/memory.h"
#include "devhost/forms/form_services.h"
#include "devhost/forms/form_window.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"
#include "devhost/services/pictures.h"
#include "devhost/value.h"

namespace devhost {
namespace {

using Request = const ObjectRequest&;
using Text = FormServices::Text;

// A limit of another kind gives nullopt, so setting it removes the object's minimum or maximum
// instead of making it 0.
std::optional<double> LimitOf(const ServiceRecord& record) {
    if (record.param2 != static_cast<int64_t>(FormLimit::kReal)) return std::nullopt;
    return double{record.real};
}

void AddValueServices(const FormServices& services) {
    // Both services share one handler, and numbers of either sort end up in the same field as
    // reals do. Setting a long and reading it back as a real therefore works.
    for (const Service service : {Service::kSetObjectValue, Service::kSetObjectLong}) {
        services.AddSetter(service,
                           [](FormObject& object, Request set) { object.SetNumber(set.record.long_value); });
    }
    for (const Service service : {Service::kGetObjectValue, Service::kGetObjectLong}) {
        services.AddGetter(service, [](const FormObject& object, ServiceRecord& record) {
            record.long_value = Value::Real(object.number).AsLong();
        });
    }
    services.AddSetter(Service::kSetObjectReal,
                       [](FormObject& object, Request set) { object.SetNumber(set.record.real); });
    services.AddGetter(Service::kGetObjectReal,
                       [](const FormObject& object, ServiceRecord& record) { record.real = object.number; });
    services.AddSetter(Service::kSetObjectDate,
                       [](FormObject& object, Request set) { object.date = set.record.date; });
    services.AddGetter(Service::kGetObjectDate,
                       [](const FormObject& object, ServiceRecord& record) { record.date = object.date; });
    services.AddSetter(Service::kSetObjectMinimum,
                       [](FormObject& object, Request set) { object.minimum = LimitOf(set.record); });
    services.AddSetter(Service::kSetObjectMaximum,
                       [](FormObject& object, Request set) { object.maximum = LimitOf(set.record); });
}

void AddTextServices(const FormServices& services) {
    // One lambda serves the plain and wide records of both text services, as the text arrives
    // ready in set.text. Edit objects take it through SetTyped, others directly; shows_number is
    // cleared for both.
    const auto set_text = [](FormObject& object, Request set) {
        object.shows_number = false;
        if (object.kind == ObjectKind::kEdit) return object.SetTyped(set.text);
        object.text = set.text;
    };
    const auto get_text = [](const FormObject& object, ServiceRecord&) { return object.text; };
    services.AddSetter(Service::kSetObjectText, set_text);
    services.AddSetter(Service::kSetObjectLongText, set_text);
    services.AddWideSetter(Service::kSetObjectText, Text::kField, set_text);
    services.AddWideSetter(Service::kSetObjectLongText, Text::kHostText, set_text);
    services.AddTextGetter(Service::kGetObjectText, Text::kField, get_text);
    services.AddTextGetter(Service::kGetObjectLongText, Text::kHostText, get_text);
    services.AddWide(Service::kGetEditedText, [](Form& form, WideServiceRecord& record) {
        const FormObject* edited = form.Focused();
        // With no focused edit object, or an empty one, host_text stays as the caller left it.
        // NewText takes a slot that stays live until DisposeText, so an empty text takes none.
        if (edited && edited->kind == ObjectKind::kEdit && !edited->text.empty()) {
            record.host_text = NewText(edited->text);
        }
    });
    services.AddSetter(Service::kSetObjectFormat, [](FormObject& object, Request set) {
        object.format = set.text;
        // Passes the present number through SetNumber again, so that a format set after the value
        // still reaches it. An object without text is skipped and stays empty.
        if (!object.text.empty()) object.SetNumber(object.number);
    });
}

void AddStateServices(const FormServices& services) {
    services.AddSetter(Service::kEnableObject,
                       [](FormObject& object, Request set) { object.enabled = set.record.flag; });
    // The flag is inverted: 1 makes the object enterable. Enabling is kept apart from this, so an
    // enabled object can still be read-only.
    services.AddSetter(Service::kSetObjectEnterable,
                       [](FormObject& object, Request set) { object.is_read_only = !set.record.flag; });
    // Both services write the same field, so the later call wins: showing an object also undoes an
    // earlier kSetObjectPresent with 0.
    for (const Service service : {Service::kShowObject, Service::kSetObjectPresent}) {
        services.AddSetter(service,
                           [](FormObject& object, Request set) { object.visible = set.record.param2; });
    }
    services.AddSetter(Service::kSetObjectThreeState,
                       [](FormObject& object, Request set) { object.three_state = set.record.param2; });
    services.AddSetter(Service::kAttachArea, [](FormObject& object, Request set) {
        object.area_procedure = reinterpret_cast<FormAreaProc>(set.record.param4);
    });
    services.Add(Service::kGotoObject, [](Form& form, ServiceRecord& record) {
        FormObject* object = form.Find(FormServices::ObjectName(record));
        // An unknown name or a form without a window fails here, before any focus has moved.
        if (!FailUnless(object && form.Window(), record)) return;
        form.Focus(*object);
        form.Window()->Refresh();
        form.Window()->MoveFocusTo(*object);
    });
    services.AddGetter(Service::kGetObjectRect, [](const FormObject& object, ServiceRecord& record) {
        *ParamAddress<HostRect>(record.param2) = object.bounds;
    });
    services.Add(Service::kSetObjectRect, [](Form& form, ServiceRecord& record) {
        // The rectangle is copied into the lambda before Apply runs, so param2 must point to a
        // HostRect even when the name matches no object.
        form.Apply(FormServices::ObjectName(record), [bounds = *ParamAddress<HostRect>(record.param2)](
                                                         FormObject& object) { object.bounds = bounds; });
    });
}

void AddPictureServices(const FormServices& services, Host& host) {
    services.Add(Service::kSetObjectPicture, [](Form& form, ServiceRecord& record) {
        const mac::OwnedHandle given(static_cast<mac::Handle>(record.handle));
        // A handle's block may move unless locked, so the bytes are copied under the lock. As the
        // later declaration, the lock is also released before `given` is destroyed.
        const mac::HandleLock lock(given.get());
        const std::vector<uint8_t> bytes(lock.Bytes().begin(), lock.Bytes().end());
        form.Apply(FormServices::ObjectName(record), [bytes](FormObject& object) { object.picture = bytes; });
    });
    // The answer is built in form.lent_value, so the form keeps what the record refers to. The
    // next such call for the same form replaces it, and the caller must have finished with the
    // earlier answer by then.
    services.AddWide(Service::kGetObjectHostValue, [&host](Form& form, WideServiceRecord& record) {
        const FormObject* object = form.Find(record.second_text);
        if (!FailUnless(object, record.main)) return;
        if (object->kind == ObjectKind::kPicture) {
            form.lent_value =
                object->picture.empty() ? Value() : Value::Picture(host.Get<Pictures>().New(object->picture));
        } else if (object->HasElements() || !object->elements.empty()) {
            // HasElements is asked as well as the list itself, so an emptied list still answers an
            // array and does not fall through to its number.
            form.lent_value = Value::TextArray(object->ElementTexts());
        } else {
            // Edits and labels answer their text; anything else left answers its number, so a box
            // that is on gives the real 1.
            const bool is_text = object->kind == ObjectKind::kEdit || object->kind == ObjectKind::kLabel;
            form.lent_value = is_text ? Value::Text(object->text) : Value::Real(object->number);
        }
        *static_cast<HostValue*>(record.main.handle) = form.lent_value.Record();
    });
}

}  // namespace

// Only the picture group needs the host. It calls Get<Pictures>() when the service runs, not here,
// so that topic need not exist yet, but the host must outlive the registered handlers.
void AddObjectServices(const FormServices& services, Host& host) {
    AddValueServices(services);
    AddTextServices(services);
    AddStateServices(services);
    AddPictureServices(services, host);
}

}  // namespace devhost
