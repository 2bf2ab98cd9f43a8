#pragma once

namespace devhost {

class Form;
struct FormObject;

/// Does what the form's design says for an object that the user has just used.
void RunActions(Form& form, const FormObject& used);

}  // namespace devhost
