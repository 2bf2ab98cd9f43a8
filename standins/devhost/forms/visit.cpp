/*
 * Records a test's actions as a queue of closures and plays them back on a form one at a time. The
 * builder methods only append, so names are looked up and checked when an action runs, against the
 * form as it then stands. The closures hold copies of their arguments, as the caller's may be gone
 * by then.
 */
#include "devhost/forms/visit.h"

#include <algorithm>
#include <stdexcept>

#include "devhost/encoding.h"
#include "devhost/forms/form.h"
#include "devhost/forms/form_window.h"

namespace devhost {
namespace {

// Being read-only rules out clicks and choices too, not just typing.
FormObject& Usable(Form& form, const std::wstring& name) {
    FormObject& object = form.At(name);
    if (!form.IsUsable(object) || object.is_read_only) {
        throw std::runtime_error(Encode(name, Encoding::kUtf8) + " cannot be used");
    }
    return object;
}

void ChooseExisting(Form& form, FormObject& object, ptrdiff_t element) {
    if (element < 1 || element > std::ssize(object.elements)) {
        throw std::runtime_error(Encode(object.name, Encoding::kUtf8) + " has no such element");
    }
    form.Choose(object, static_cast<int32_t>(element));
}

}  // namespace

Visit& Visit::Click(std::wstring object) {
    return Then([object](Form& form) { form.Click(Usable(form, object)); });
}

Visit& Visit::Type(std::wstring object, std::wstring text) {
    // The plug-in hears that the last box has been left before anything is typed.
    Then([object](Form& form) { form.Focus(Usable(form, object)); });
    // Looks the object up again, because the plug-in may have hidden or disabled it on hearing of
    // the focus change.
    return Then([object, text](Form& form) { form.Type(Usable(form, object), text); });
}

Visit& Visit::Choose(std::wstring object, int32_t element) {
    return Then([object, element](Form& form) { ChooseExisting(form, Usable(form, object), element); });
}

Visit& Visit::Choose(std::wstring object, std::wstring element) {
    return Then([object, element](Form& form) {
        FormObject& array = Usable(form, object);
        const auto found = std::ranges::find(array.elements, element, &FormObject::Element::text);
        // A text that is not found gives one more than the count, such as 4 for three elements,
        // which ChooseExisting refuses.
        ChooseExisting(form, array, found - array.elements.begin() + 1);
    });
}

Visit& Visit::DoubleClick(std::wstring object) {
    return Then([object](Form& form) { form.DoubleClick(Usable(form, object)); });
}

Visit& Visit::ClickArea(std::wstring object, POINT where) {
    return Then([object, where](Form& form) { form.Window()->ClickArea(Usable(form, object), where); });
}

Visit& Visit::PressKeyInArea(std::wstring object, UINT virtual_key) {
    return Then([=](Form& form) { form.Window()->PressKeyInArea(Usable(form, object), virtual_key); });
}

Visit& Visit::Escape() {
    // The result is dropped, so a form that does not take the escape raises no report here.
    return Then([](Form& form) { form.Escape(); });
}

Visit& Visit::Screenshot(std::wstring name) {
    return Then([name](Form& form) {
        const wchar_t* folder = ::_wgetenv(L"TESSERA_SCREENSHOTS");
        if (folder)
            form.Window()->SaveScreenshot(folder + (L"/" + (name.empty() ? form.Name() : name)) + L".png");
    });
}

Visit& Visit::Then(std::function<void(Form&)> action) {
    actions_.push_back(std::move(action));
    return *this;
}

void Visit::ActOn(Form& form) try {
    // Taken off the queue before it runs, so the visit already counts as over during its last
    // action.
    const auto action = std::move(actions_.front());
    actions_.pop_front();
    action(form);
} catch (...) {
    // Later actions rely on the failed one, so they are dropped too.
    actions_.clear();
    throw;
}

}  // namespace devhost
