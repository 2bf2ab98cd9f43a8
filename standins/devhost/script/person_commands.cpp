/*
 * Lets a script act as the person at the window: it types, clicks, chooses from menus, turns forms
 * and fills the clipboard. The commands for the area pass a lambda to ScriptedPerson::Act, which
 * supplies the AreaUser to act with. Answers to forms and questions work the other way round: they
 * are laid down beforehand and used when the host asks, so they must precede the statement that
 * brings up the dialog.
 */
#include "devhost/script/person_commands.h"

#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/person/scripted_person.h"
#include "devhost/script/script_state.h"
#include "devhost/script/statement.h"
#include "devhost/services/alerts.h"

namespace devhost {
namespace {

using Arguments = std::span<const Value>;

// The person is null when the program has no window. Every command that acts on the area or the
// record form comes through here, and so fails with one message.
ScriptedPerson& PersonOf(Host& host) {
    ScriptedPerson* person = host.Get<ScriptState>().person;
    if (!person) throw ScriptMistake("there is no window for a person");
    return *person;
}

/// The modifiers of an event may be left out.
uint16_t ModifiersAt(Arguments arguments, size_t index) {
    // An absent argument counts as 0, which means no modifiers, and of a given number only the low
    // 16 bits are kept. The index is 1 for a key and 2 after the two coordinates of a click.
    return index < arguments.size() ? static_cast<uint16_t>(arguments[index].AsLong()) : 0;
}

Value TypeText(Host& host, Arguments arguments) {
    PersonOf(host).Act([&](AreaUser& user) { user.Type(arguments[0].AsText()); });
    return {};
}

Value PressKey(Host& host, Arguments arguments) {
    PersonOf(host).Act([&](AreaUser& user) { user.Press(arguments[0].AsLong(), ModifiersAt(arguments, 1)); });
    return {};
}

Value ClickCell(Host& host, Arguments arguments) {
    PersonOf(host).Act([&](AreaUser& user) {
        user.ClickCell(arguments[0].AsLong(), arguments[1].AsLong(), ModifiersAt(arguments, 2));
    });
    return {};
}

Value ClickAt(Host& host, Arguments arguments) {
    PersonOf(host).Act([&](AreaUser& user) {
        user.Click({arguments[0].AsLong(), arguments[1].AsLong()}, ModifiersAt(arguments, 2));
    });
    return {};
}

Value Choose(Host& host, Arguments arguments) {
    const int32_t command = arguments[0].AsLong();
    // The lambda sets this through its reference, and it is read as soon as Act returns.
    MenuChoice choice = MenuChoice::kNoMenu;
    PersonOf(host).Act([&](AreaUser& user) { choice = user.Choose(command); });
    if (choice == MenuChoice::kNoMenu) throw ScriptMistake("the area shows no menus");
    if (choice == MenuChoice::kNoEntry) throw ScriptMistake("no menu has command " + std::to_string(command));
    // A missing menu or entry is a mistake in the script, but an entry that was found and not
    // chosen only gives false, so that a script can test for it.
    return Value::Boolean(choice == MenuChoice::kChosen);
}

Value LeaveArea(Host& host, Arguments) {
    PersonOf(host).Act([&](AreaUser& user) { user.LeaveAndReturn(); });
    return {};
}

Value SwitchAway(Host& host, Arguments) {
    PersonOf(host).Act([&](AreaUser& user) { user.SwitchAwayAndBack(); });
    return {};
}

Value TurnPage(Host& host, Arguments) {
    PersonOf(host).Act([&](AreaUser& user) { user.TurnPageAndBack(); });
    return {};
}

Value OpenForm(Host& host, Arguments) {
    return Value::Long(static_cast<int32_t>(PersonOf(host).OpenForm()));
}

Value TurnForm(Host& host, Arguments arguments) {
    // Asked for anew each time, as the form may have been closed since the last command.
    RecordWindow* form = PersonOf(host).Form();
    if (!form) throw ScriptMistake("no form is open");
    const int32_t position = arguments[0].AsLong();
    // Position 0 stands for a new record; any other number goes to the record there.
    position == 0 ? form->AddRecord() : form->Goto(position);
    form->Window().Pump();
    return {};
}

Value CloseForm(Host& host, Arguments) {
    PersonOf(host).CloseForm();
    return {};
}

/// An action is the name of an object, which is clicked, or "object=text" to type, or "object#element" to
/// choose.
void Plan(Visit& visit, const std::wstring& action) {
    // The first of the two signs decides, and the rest is taken as it is: "Name=a#b" types "a#b"
    // into Name. An object whose own name contains either sign cannot be addressed.
    const size_t end = action.find_first_of(L"=#");
    const std::wstring object = action.substr(0, end);
    if (end == action.npos) {
        visit.Click(object);
    } else if (action[end] == L'=') {
        visit.Type(object, action.substr(end + 1));
    } else {
        visit.Choose(object, action.substr(end + 1));
    }
}

Value AnswerForm(Host& host, Arguments arguments) {
    // The actions are added to the visit in the order of the arguments, after all of the form's
    // name. With no actions the form is still expected.
    Visit& visit = host.Get<Forms>().Expect(arguments[0].AsText());
    for (const Value& action : arguments.subspan(1)) Plan(visit, action.AsText());
    return {};
}

Value ForgetAnswers(Host& host, Arguments) {
    host.Get<Forms>().GiveUpExpected();
    return {};
}

Value AnswerQuestions(Host& host, Arguments arguments) {
    const bool answer = arguments[0].AsLong() != 0;
    // The answer is captured by value because the function is called long after this command has
    // returned. It holds for all later questions until the next AnswerQuestions, or until
    // RunScript puts the former user back.
    host.Get<Alerts>().GetUser().confirm = [answer](const std::wstring&) { return answer; };
    return {};
}

Value SetClipboardText(Host& host, Arguments arguments) {
    Pasteboard& clipboard = host.Get<Pasteboards>().Clipboard();
    const std::wstring text = arguments[0].AsText();
    const std::string plain = Encode(text, Encoding::kMacRoman);
    // Clearing comes first so that nothing older stays beside the new text. The same text is then
    // put twice, as wide characters and as Mac Roman bytes, for readers of either form.
    clipboard.Clear();
    clipboard.PutText(text);
    clipboard.Put(Pasteboard::kMacText,
                  std::span(reinterpret_cast<const uint8_t*>(plain.data()), plain.size()));
    return {};
}

// The limits let the modifiers be left out: ClickCell takes a column and row pair alone or with a
// third number.
constexpr HostCommand kPersonCommands[] = {
    {"TypeText", 1, 1, TypeText},
    {"PressKey", 1, 2, PressKey},
    {"ClickCell", 2, 3, ClickCell},
    {"ClickAt", 2, 3, ClickAt},
    {"Choose", 1, 1, Choose},
    {"LeaveArea", 0, 0, LeaveArea},
    {"SwitchAway", 0, 0, SwitchAway},
    {"TurnPage", 0, 0, TurnPage},
    {"OpenForm", 0, 0, OpenForm},
    {"TurnForm", 1, 1, TurnForm},
    {"CloseForm", 0, 0, CloseForm},
    {"AnswerForm", 1, SIZE_MAX, AnswerForm},
    {"ForgetAnswers", 0, 0, ForgetAnswers},
    {"AnswerQuestions", 1, 1, AnswerQuestions},
    {"SetClipboardText", 1, 1, SetClipboardText},
};

}  // namespace

std::span<const HostCommand> PersonCommands() {
    // The span refers to a static array, so pointers to its entries may be kept.
    return kPersonCommands;
}

}  // namespace devhost
