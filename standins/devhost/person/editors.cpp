/*
 * Runs the host's dialogs for texts, formulas, queries, sorting and reports. Each function hands
 * Forms::Ask the name of a form and a callback that fills it; some add a second callback, which
 * sees the steps taken in the form and answers whether it may close. Most functions act on the
 * form that Ask returns, and do nothing if there is none. EditQuery instead changes the selection
 * from within its step callback.
 */
#include "devhost/person/editors.h"

#include <algorithm>

#include "devhost/database/database.h"
#include "devhost/database/reports.h"
#include "devhost/database/sort.h"
#include "devhost/database/values.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/language/expression.h"

namespace devhost {
namespace {

// Pairs the title shown in the list with a test on the result of Compare. Values that have no
// order between them, such as a NaN and a number, pass only the "is not" test.
struct Comparison {
    const wchar_t* title;
    bool (*holds)(std::partial_ordering);
};

constexpr Comparison kComparisons[] = {
    {L"is", [](std::partial_ordering order) { return order == 0; }},
    {L"is not", [](std::partial_ordering order) { return order != 0; }},
    {L"is less than", [](std::partial_ordering order) { return order < 0; }},
    {L"is greater than", [](std::partial_ordering order) { return order > 0; }},
};

constexpr int64_t kSumStatistic = 1;

// The number of a list is its chosen position, counted from one. The first element added to a list
// with nothing chosen becomes the choice, while a choice of 3 stays 3.
void Append(FormObject& list, FormObject::Element element) {
    list.elements.push_back(std::move(element));
    list.number = std::max(list.number, 1.0);
}

FormObject::Element Chosen(const FormObject& list) {
    return list.ElementAt(static_cast<int64_t>(list.number));
}

/// Lists the fields that can be compared and listed. The elements name the field only, and not its table.
void ListFields(FormObject& list, const Table& table) {
    // Fields count from one but the values of a record from zero, hence the field - 1 wherever a
    // record is indexed below.
    for (int16_t number = 1; number <= table.CountFields(); ++number) {
        const Field& field = *table.FindField(number);
        if (field.type == HostKind::kPictureField || field.type == HostKind::kBlob) continue;
        Append(list, {.text = field.name, .field = {0, number}});
    }
}

/// Shows the problem unless the condition holds, and answers the condition.
bool Demand(Form& form, bool condition, const wchar_t* problem) {
    // The message is cleared as soon as the condition holds, so an old complaint does not linger.
    form.At(L"vProblem").text = condition ? L"" : problem;
    return condition;
}

/// A text stands as it is typed, and anything else as the host's language writes it.
std::optional<Value> TypedValue(Host& host, const std::wstring& typed, const Value& blank) {
    // The blank value only supplies the kind of the field. Numbers of different kinds suit each
    // other; otherwise the kinds must be equal, and a mismatch counts as no value.
    if (IsText(blank)) return Value::Text(typed);
    std::optional<Value> value = RunStatement(typed, host);
    const bool suits = value && (value->Kind() == blank.Kind() || (IsNumber(*value) && IsNumber(blank)));
    return suits ? value : std::nullopt;
}

}  // namespace

std::optional<std::wstring> RequestText(Host& host, const std::wstring& question,
                                        const std::wstring& offered) {
    const auto form = host.Get<Forms>().Ask(L"HostRequest", [&](Form& request) {
        request.At(L"vQuestion").text = question;
        request.At(L"vAnswer").text = offered;
    });
    // A cancelled dialog gives no value, which differs from an answer left empty.
    return form ? std::optional(form->At(L"vAnswer").text) : std::nullopt;
}

std::optional<std::wstring> EditFormula(Host& host, const std::wstring& formula) {
    const auto form = host.Get<Forms>().Ask(
        L"HostFormula", [&](Form& editor) { editor.At(L"vFormula").text = formula; },
        [&](Form& editor, const Form::Step& step) {
            const std::wstring& text = editor.At(L"vFormula").text;
            // The formula is checked only when the form is about to close. An empty one passes; an
            // unreadable one answers false, which keeps the form open with the message showing.
            return step.closing &&
                   Demand(editor, text.empty() || IsStatement(text, host), L"The host cannot read this.");
        });
    return form ? std::optional(form->At(L"vFormula").text) : std::nullopt;
}

void EditQuery(Host& host, Table& table) {
    const auto prepare = [&](Form& form) {
        ListFields(form.At(L"vField"), table);
        for (const Comparison& comparison : kComparisons) Append(form.At(L"vComparison"), {comparison.title});
    };
    const auto select = [&](Form& form, const Form::Step& step) {
        if (step.object == L"bAll") table.SelectAll();
        const int16_t field = Chosen(form.At(L"vField")).field.field;
        // Steps other than OK, and OK without a field, need no value and leave closing to the
        // form. After bAll the selection has already been made at this point.
        if (step.object != L"bOK" || field == 0) return step.closing;
        const std::optional<Value> value = TypedValue(host, form.At(L"vValue").text, table.Blank(field));
        if (!Demand(form, value.has_value(), L"Write values like 12.5, !3/5/2024!, 9:30:00 or True."))
            return false;
        // The list was filled in the order of the array, so the choice 1 is index 0, "is".
        const Comparison& comparison = kComparisons[static_cast<size_t>(form.At(L"vComparison").number) - 1];
        table.Select(
            [&](const Record& record) { return comparison.holds(Compare(record[field - 1], *value)); });
        return true;
    };
    host.Get<Forms>().Ask(L"HostQuery", prepare, select);
}

void EditSort(Host& host, Table& table) {
    const auto form =
        host.Get<Forms>().Ask(L"HostSort", [&](Form& editor) { ListFields(editor.At(L"vField"), table); });
    const int16_t field = form ? Chosen(form->At(L"vField")).field.field : 0;
    if (field == 0) return;
    SortColumn column = {.values = {}, .ascending = form->At(L"vDescending").number == 0};
    for (int32_t position = 1; position <= table.SelectionSize(); ++position) {
        // The column holds the addresses of values inside the records, not copies, so the order
        // has to be worked out before anything moves or changes them.
        column.values.push_back(&table.Selected(position)[field - 1]);
    }
    table.Reorder(SortedOrder(table.SelectionSize(), {column}));
}

bool EditReport(Host& host, Report& report) {
    const Table* table = host.Get<Database>().FindTable(report.table);
    if (!table) return false;
    const auto form = host.Get<Forms>().Ask(
        L"HostReport", [&](Form& editor) { ListFields(editor.At(L"vFields"), *table); },
        [](Form& editor, const Form::Step& step) {
            FormObject& columns = editor.At(L"vColumns");
            const FormObject::Element field = Chosen(editor.At(L"vFields"));
            if (step.object == L"bAdd" && field.field.field != 0) Append(columns, field);
            if (step.object == L"bClear") columns.elements.clear();
            // A step that does not close the form passes this test and clears the message; closing
            // with no columns is refused.
            return Demand(editor, !step.closing || !columns.elements.empty(), L"Add a column first.") &&
                   step.closing;
        });
    if (!form) return false;

    report.columns.clear();
    for (const FormObject::Element& element : form->At(L"vColumns").elements) {
        // Only the first column can group, because the list is empty only then, and a grouping
        // column is not summed. With both boxes set, a text column followed by two numeric ones
        // gives one group and two sums.
        const bool groups = report.columns.empty() && form->At(L"vGroup").number != 0;
        const bool sums =
            !groups && form->At(L"vSum").number != 0 && IsNumber(table->Blank(element.field.field));
        report.columns.push_back({.field = {report.table, element.field.field},
                                  .groups = groups,
                                  .statistics = sums ? kSumStatistic : 0});
    }
    return true;
}

}  // namespace devhost
