#pragma once

#include <deque>
#include <functional>
#include <string>

#include "abi/win32.h"

namespace devhost {

class Form;

/// What a test does to a form in the user's place, by the objects' names. Each action runs once the plug-in
/// has dealt with the one before. Acting on an object that is missing, hidden or disabled ends the visit
/// with a report.
///
///     forms.Expect(L"TSColRowSize").Type(L"vValue", L"30").Click(L"bOK");
class Visit {
public:
    explicit Visit(std::wstring form_name) : form_name_(std::move(form_name)) {}

    Visit& Click(std::wstring object);
    Visit& Type(std::wstring object, std::wstring text);
    /// Selects an element by its number, from 1, or by its text.
    Visit& Choose(std::wstring object, int32_t element);
    Visit& Choose(std::wstring object, std::wstring element);
    Visit& DoubleClick(std::wstring object);
    Visit& ClickArea(std::wstring object, POINT where);
    Visit& PressKeyInArea(std::wstring object, UINT virtual_key);
    Visit& Escape();
    /// Saves FORM.png, or `name`.png, in the folder that TESSERA_SCREENSHOTS names, if it names one.
    Visit& Screenshot(std::wstring name = {});
    /// Anything else, such as a look at the objects.
    Visit& Then(std::function<void(Form&)> action);

    [[nodiscard]] const std::wstring& FormName() const { return form_name_; }
    [[nodiscard]] bool IsOver() const { return actions_.empty(); }
    /// Throws std::runtime_error, and is then over, when the action cannot be done.
    void ActOn(Form& form);

private:
    std::wstring form_name_;
    std::deque<std::function<void(Form&)>> actions_;
};

}  // namespace devhost
