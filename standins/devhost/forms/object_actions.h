#pragma once

namespace devhost {

class Form;
struct FormObject;

/// Does what the form's design says for an object that the user has just used.
void RunActions(Form& form, const FormObject& used);
/// Adds to their lists what has been typed for them, as their buttons would.
void AddTypedTexts(Form& form);

}  // namespace devhost
