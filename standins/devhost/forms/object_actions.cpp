/*
 * Carries out the actions that a form's design attaches to its objects, finding targets and
 * sources by name. RunActions handles one used object, while AddTypedTexts runs just the adding
 * actions of all objects. Number changes go through SetValue, which keeps the objects that stand
 * for the same target in agreement.
 */
#include "devhost/forms/object_actions.h"

#include "devhost/forms/form.h"

namespace devhost {
namespace {

using Verb = ObjectAction::Verb;

int32_t ValueOf(const FormObject& object) {
    return static_cast<int32_t>(object.number);
}

/// Sets the object's number, and brings the buttons and boxes that stand for it in line.
void SetValue(Form& form, FormObject& target, int32_t value) {
    target.SetNumber(value);
    for (FormObject& object : form.Objects()) {
        for (const ObjectAction& action : object.actions) {
            if (action.target != target.name) continue;
            // On for the one matching number, so setting 2 turns off an object whose action number
            // is 1.
            if (action.verb == Verb::kSets) object.number = value == action.number;
            // Tests bits: a value of 6 turns on the object for 2 and turns off the one for 1.
            if (action.verb == Verb::kToggles) object.number = (value & action.number) != 0;
        }
    }
}

void AddElement(FormObject& list, FormObject& edit) {
    if (edit.text.empty()) return;
    list.elements.push_back({edit.text});
    // Emptying the box keeps the same text from being added again by AddTypedTexts or a second
    // click.
    edit.SetTyped({});
}

void RemoveSelectedElement(FormObject& list) {
    // Rows count from 1, so 0 means no selection and removes nothing.
    const int32_t row = ValueOf(list);
    if (row < 1 || row > std::ssize(list.elements)) return;
    list.elements.erase(list.elements.begin() + (row - 1));
    list.number = 0;
}

}  // namespace

void AddTypedTexts(Form& form) {
    for (const FormObject& object : form.Objects()) {
        for (const ObjectAction& action : object.actions) {
            if (action.verb == Verb::kAdds) AddElement(form.At(action.target), form.At(action.source));
        }
    }
}

void RunActions(Form& form, const FormObject& used) {
    // Read before the loop, as SetValue may change the number of the used object itself.
    const bool is_on = used.number != 0;
    for (const ObjectAction& action : used.actions) {
        FormObject& target = form.At(action.target);
        switch (action.verb) {
            case Verb::kSets: SetValue(form, target, action.number); break;
            case Verb::kToggles:
                // Changes only the action's own bits: with action number 2, a target of 5 becomes
                // 7 when on, and 7 becomes 5 when off.
                SetValue(form, target, (ValueOf(target) & ~action.number) | (is_on ? action.number : 0));
                break;
            // Turns a row counted from 1 into an index from 0; no selection gives -1.
            case Verb::kIndexes: SetValue(form, target, ValueOf(used) - 1); break;
            case Verb::kOpens:
                target.enabled = is_on;
                target.is_read_only = !is_on;
                break;
            case Verb::kAdds: AddElement(target, form.At(action.source)); break;
            case Verb::kRemoves: RemoveSelectedElement(target); break;
        }
    }
}

}  // namespace devhost
