/*
 * Runs the script commands that the host carries out itself, such as those for records, arrays,
 * lists and printing. FindHostCommand looks a name up in the table at the end and then among the
 * person's commands. The interpreter compares the number of arguments with the limits in the table
 * before it calls a function, so the functions index their arguments without asking. They reach
 * the database and the other services through the host, and report bad input by throwing
 * ScriptMistake.
 */
#include "devhost/script/host_commands.h"

#include <algorithm>

#include "abi/host_array.h"
#include "abi/host_pointer.h"
#include "abi/mac_layer/memory.h"
#include "devhost/database/database.h"
#include "devhost/database/values.h"
#include "devhost/drags/side_windows.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/language/expression.h"
#include "devhost/script/person_commands.h"
#include "devhost/script/refuse_service.h"
#include "devhost/script/script_state.h"
#include "devhost/script/statement.h"
#include "devhost/services/printing.h"
#include "devhost/services/variables.h"
#include "devhost/table_forms/form_printing.h"

namespace devhost {
namespace {

using Arguments = std::span<const Value>;

[[noreturn]] void Fail(std::string_view message, const Value& subject) {
    throw ScriptMistake(std::string(message) + ": " + Encode(subject.AsText(), Encoding::kUtf8));
}

// Scripts give the bare name, and the brackets make a table reference of it: "Orders" is looked up
// as "[Orders]". The reference answered belongs to the host's database, so changes to the current
// record or the selection remain after the command.
Table& TableNamed(Host& host, const Value& name) {
    Database& database = host.Get<Database>();
    Table* table = database.FindTable(database.FindReference(L"[" + name.AsText() + L"]").table);
    if (!table) Fail("not a table", name);
    return *table;
}

Value GotoRecord(Host& host, Arguments arguments) {
    return Value::Boolean(TableNamed(host, arguments[0]).Goto(arguments[1].AsLong()));
}

Value AddRecord(Host& host, Arguments arguments) {
    Table& table = TableNamed(host, arguments[0]);
    // The first argument is the table, so a table of 3 fields takes at most 4 arguments. Fewer
    // values than fields are accepted.
    if (std::ssize(arguments) - 1 > table.CountFields()) Fail("more values than fields", arguments[0]);
    table.AddRecord({arguments.begin() + 1, arguments.end()});
    // Makes the last record of the selection the current one, and answers whether that worked.
    return Value::Boolean(table.Goto(table.SelectionSize()));
}

Value DeleteRecord(Host& host, Arguments arguments) {
    return Value::Boolean(TableNamed(host, arguments[0]).DeleteRecord());
}

Value SaveRecord(Host& host, Arguments arguments) {
    return Value::Boolean(TableNamed(host, arguments[0]).Save());
}

// Selects the records in which some text field contains the text, with upper and lower case told
// apart. Fields of other kinds are passed over, even if they would print as the text. Answers the
// size of the new selection.
Value FindRecords(Host& host, Arguments arguments) {
    Table& table = TableNamed(host, arguments[0]);
    const std::wstring text = arguments[1].AsText();
    table.Select([&](const Record& record) {
        return std::ranges::any_of(record, [&](const Value& value) {
            return IsText(value) && value.AsText().find(text) != std::wstring::npos;
        });
    });
    return Value::Long(table.SelectionSize());
}

Value Evaluate(Host& host, Arguments arguments) {
    // The text is run as a statement of the host's own language, not of scripts. An empty optional
    // means that it could not be evaluated, which is a mistake here.
    std::optional<Value> value = RunStatement(arguments[0].AsText(), host);
    if (!value) Fail("the host cannot evaluate", arguments[0]);
    return std::move(*value);
}

SideWindows& SideWindowsOf(Host& host) {
    SideWindows* windows = host.Get<ScriptState>().side_windows;
    if (!windows) throw ScriptMistake("this needs the window: use --window");
    return *windows;
}

Value OpenSecondArea(Host& host, Arguments) {
    return Value::Long(static_cast<int32_t>(SideWindowsOf(host).OpenArea()));
}

Value OpenList(Host& host, Arguments arguments) {
    if (!IsHostArray(arguments[0].Kind())) throw ScriptMistake("expected an array");
    std::vector<std::wstring> elements;
    for (const Value& element : arguments[0].Items()) elements.push_back(element.AsText());
    SideWindowsOf(host).OpenList(elements, arguments[1].AsText());
    return {};
}

// Follows a pointer value to the array it stands for. The record's pointer field is a handle to a
// description with the variable's name, hence the two steps of dereferencing. A value of another
// kind, a null handle, another scope, an unknown name and a variable that is no array all end in
// the same mistake.
Value& ArrayBehind(Host& host, const Value& pointer) {
    const auto handle =
        pointer.Kind() == HostKind::kPointer ? static_cast<mac::Handle>(pointer.Record().pointer) : nullptr;
    const auto* target = handle ? reinterpret_cast<const HostVariablePointer*>(*handle) : nullptr;
    const bool is_process_variable = target && target->is_variable && target->scope == kProcessPointerScope;
    Value* array = is_process_variable ? host.Get<Variables>().Find(Decode(target->name)) : nullptr;
    if (!array || !IsHostArray(array->Kind())) throw ScriptMistake("expected a pointer to an array");
    return *array;
}

// Evaluates one expression on successive records and puts the results into an array, whose size
// decides how many records are visited. An array of 3 elements with a first position of 5 takes
// records 5, 6 and 7.
Value FillArray(Host& host, Arguments arguments) {
    Value& array = ArrayBehind(host, arguments[0]);
    Table& table = TableNamed(host, arguments[1]);
    const int32_t current = table.Position();
    std::vector<Value> items;
    for (int32_t position = arguments[2].AsLong(); std::ssize(items) < array.Size(); ++position) {
        table.Goto(position);
        // Evaluate reads its first argument, so the span has to begin at the expression.
        items.push_back(Evaluate(host, arguments.subspan(3)));
    }
    // The loop has moved the current record, and the script expects to find it where it was.
    table.Goto(current);
    array = Value::Array(array.Kind(), items);
    return {};
}

Value PrintTableForm(Host& host, Arguments arguments) {
    // Called for its check alone: an unknown table is a mistake before any printing begins.
    TableNamed(host, arguments[0]);
    const TableForm form = {host.Get<Database>().FindReference(L"[" + arguments[0].AsText() + L"]").table};
    const std::wstring file = arguments.size() > 1 ? arguments[1].AsText() : L"";
    try {
        // The ending is compared exactly, so "page.PNG" goes to PrintForm, as does the empty name
        // that stands for a missing argument.
        file.ends_with(L".png") ? PrintFormToPicture(host, form, file) : PrintForm(host, form, file);
    } catch (const std::runtime_error& failure) {
        // Turned into a mistake so that the interpreter reports it with the script's line.
        throw ScriptMistake(failure.what());
    }
    return {};
}

Value StartDocument(Host& host, Arguments arguments) {
    if (!host.Get<Printing>().StartDocument(arguments[0].AsText())) Fail("the printer refuses", arguments[0]);
    return {};
}

Value EndDocument(Host& host, Arguments) {
    return Value::Boolean(host.Get<Printing>().EndDocument());
}

// Each entry has the name, the fewest and the most arguments, and the function. SIZE_MAX leaves
// the number open; AddRecord then sets its own limit by the table's fields.
constexpr HostCommand kHostCommands[] = {
    {"OpenSecondArea", 0, 0, OpenSecondArea}, {"OpenList", 2, 2, OpenList},
    {"GotoRecord", 2, 2, GotoRecord},         {"AddRecord", 1, SIZE_MAX, AddRecord},
    {"DeleteRecord", 1, 1, DeleteRecord},     {"SaveRecord", 1, 1, SaveRecord},
    {"FindRecords", 2, 2, FindRecords},       {"Evaluate", 1, 1, Evaluate},
    {"FillArray", 4, 4, FillArray},           {"PrintForm", 1, 2, PrintTableForm},
    {"StartDocument", 1, 1, StartDocument},   {"EndDocument", 0, 0, EndDocument},
    {"RefuseService", 2, 2, RefuseService},
};

}  // namespace

const HostCommand* FindHostCommand(std::string_view name) {
    // The host's own table comes first and would win if a name stood in both. The spans are
    // temporary, but the entries they show are static, so the pointer stays valid.
    for (const auto commands : {std::span<const HostCommand>(kHostCommands), PersonCommands()}) {
        const auto found = std::ranges::find(commands, name, &HostCommand::name);
        if (found != commands.end()) return &*found;
    }
    return nullptr;
}

}  // namespace devhost
