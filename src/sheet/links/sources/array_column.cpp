/*
 * Looks up an array of the host by name and treats its elements as the records of a column.
 * Reading and writing start with Resolve, which checks permission, works out an index in braces
 * and asks the host for the array anew. Between calls just the row number is kept, and a change in
 * the host drops it, so that the next lookup evaluates the index again. To describe records for
 * later comparison, the values of the range's other array columns are added to those of this one.
 */
#include "sheet/links/sources/array_column.h"

#include <algorithm>
#include <functional>
#include <set>

#include "abi/host_array.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/host_refusals.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

#pragma pack(push, 2)
/// An element of an array of arrays.
struct HostArrayRow {
    int16_t kind;
    HostArray array;
};
// Rows are read straight from the host's memory, so the layout has to match to the byte: 2 for the
// kind and 14 for the array, with no padding between them.
static_assert(sizeof(HostArrayRow) == 16);
#pragma pack(pop)

// Rows count from 1. Of three rows, 1 to 3 are found, while 4 is refused, and so is the 0 that
// Resolve passes for an index without a value.
std::optional<HostValue> RowOf(const HostValue& rows, int32_t row) {
    if (rows.kind != HostKind::kArrayOfArrays || !rows.array.elements || row < 1 || row > rows.array.count) {
        return std::nullopt;
    }
    const auto entry = LoadHostElement<HostArrayRow>(rows.array, row);
    HostValue array(static_cast<HostKind>(entry.kind));
    if (!IsHostArray(array.kind)) return std::nullopt;
    array.array = entry.array;
    return array;
}

}  // namespace

// The index goes out as text within the name. The row found for it is not stored, and has to be
// worked out again after loading.
void tsLinkedArrayColumn::WriteSource(VStream& stream) const {
    stream.PutWord(static_cast<int16_t>(name_.scope));
    WriteHostName(name_.bare, stream);
}

// For `rows{i}` this is `i`. It is a view into the name, not a copy. Empty braces give an empty
// text, which still counts as an index.
std::optional<std::wstring_view> tsLinkedArrayColumn::GetIndexText() const {
    const std::wstring_view name = name_.bare.View();
    const size_t open = name.find(L'{');
    // Without an opening brace this search starts past the end and finds nothing either, so one
    // test covers both braces.
    const size_t close = name.find(L'}', open);
    if (close == std::wstring_view::npos) return std::nullopt;
    return name.substr(open + 1, close - open - 1);
}

// With row 3 kept, `rows{i}` becomes `rows{3}`. Row 0 stands for an array without an index and
// adds no braces.
VText tsLinkedArrayColumn::GetResolvedName() const {
    const std::wstring name = name_.WithoutIndex().bare.ToWide();
    return VText(row_.value_or(0) == 0 ? name : name + L'{' + std::to_wstring(*row_) + L'}');
}

bool tsLinkedArrayColumn::IsAllowed(const tsTessera& sheet) const {
    const std::optional<std::wstring_view> index = GetIndexText();
    return !index || sheet.AllowedNames().AllowsExpression(chooser_, *index);
}

std::optional<HostValue> tsLinkedArrayColumn::Resolve(tsTessera& sheet) {
    if (!IsAllowed(sheet)) return std::nullopt;
    const std::optional<std::wstring_view> index = GetIndexText();
    // Evaluating may run code in the host, so it is done just while no row is kept.
    const std::unique_ptr<VValue> index_value =
        index && !row_ ? sheet.AllowedNames().Evaluate(chooser_, *index) : nullptr;
    const int32_t row = row_ ? *row_ : index_value ? index_value->GetLong() : 0;

    std::optional<HostValue> array(std::in_place);
    if (!gEngine->GetVariable(*array, name_.WithoutIndex().bare, name_.scope)) {
        // The host never gives a method's local variables.
        if (name_.scope != VariableScope::kLocal) StUnreadData::Note();
        array.reset();
    } else if (index || !IsHostArray(array->kind)) {
        // Also reached without an index when the variable is no array. The row is 0 then, and
        // RowOf gives nothing.
        array = RowOf(*array, row);
    }
    // An array without an index keeps row 0 here. A failed lookup forgets the row, so the next one
    // evaluates the index afresh.
    row_ = array ? std::optional(row) : std::nullopt;
    return array;
}

std::optional<int32_t> tsLinkedArrayColumn::GetSourceCount(tsTessera& sheet) {
    const std::optional<HostValue> array = Resolve(sheet);
    return array ? std::optional(VEngine::GetArraySize(*array)) : std::nullopt;
}

HostKind tsLinkedArrayColumn::GetHostType(tsTessera& sheet) {
    const std::optional<HostValue> array = Resolve(sheet);
    return array ? array->kind : HostKind::kUndefined;
}

std::optional<tsHostElement> tsLinkedArrayColumn::FindElement(Context context, int32_t record, const VView*) {
    const std::optional<HostValue> array = Resolve(context.sheet);
    return array ? tsHostElement::Of(*array, record) : std::nullopt;
}

// Records and elements share their numbers: a span that begins at record 5 begins at element 5 of
// the whole array.
std::optional<tsElements> tsLinkedArrayColumn::Fetch(Context context, tsRecordSpan records) {
    const std::optional<HostValue> array = Resolve(context.sheet);
    return array ? std::optional(tsElements{*array, records.first}) : std::nullopt;
}

// A key for the array rather than for the column: `rows{i}` and `rows{3}` get the same one while
// `i` is 3. Resolve has to come first, as the resolved name needs its row. Zero means that there
// is no array.
size_t tsLinkedArrayColumn::FindOwnField(tsTessera& sheet) {
    if (!Resolve(sheet)) return 0;
    return std::hash<std::wstring>()(std::to_wstring(static_cast<int>(name_.scope)) + L' ' +
                                     GetResolvedName().ToWide());
}

void tsLinkedArrayColumn::ReadValues(
    tsTessera& sheet, tsRecordSpan records,
    const std::function<void(int32_t record, std::unique_ptr<VValue> value)>& take) {
    const std::optional<HostValue> array = Resolve(sheet);
    for (int32_t record = records.first; array && record <= records.last; ++record) {
        if (const auto element = tsHostElement::Of(*array, record)) take(record, element->NewValue());
    }
}

// Array by array, as finding one takes longer than reading an element, and may run a method: those that were
// found before are good no longer.
std::vector<tsHostState> tsLinkedArrayColumn::GetHostStates(Context context, tsRecordSpan records,
                                                            const tsSharedFields&) {
    const size_t own_key = FindOwnField(context.sheet);
    const std::optional<HostValue> own = Resolve(context.sheet);
    if (!own) return {};
    // A negative count would turn into a huge size. Records past the end of the array keep an
    // empty state.
    std::vector<tsHostState> states(std::max(records.Count(), 0));
    ReadValues(context.sheet, records, [&](int32_t record, std::unique_ptr<VValue> value) {
        tsHostState& state = states[record - records.first];
        state = {.place = record, .own = own_key, .list_size = own->array.count};
        state.signs.push_back({own_key, HashOf(value.get())});
        state.value = std::move(value);
    });
    // Starting with the own key skips this column when the loop meets it, and any other that shows
    // the same array.
    std::set<size_t> read{own_key};
    for (const auto& column : tsLinkedColumns(context.range.GetColumns())) {
        const auto source = std::dynamic_pointer_cast<tsLinkedArrayColumn>(column);
        const std::optional<HostValue> array = source ? source->Resolve(context.sheet) : std::nullopt;
        const size_t key = array ? source->FindOwnField(context.sheet) : 0;
        // The elements of a shorter array do not go with the records in a sort, and say nothing about them.
        if (key == 0 || array->array.count < own->array.count || !read.insert(key).second) continue;
        // Values of these kinds count among the signs of a record, but stay out of `names`.
        const bool is_worked_out = IsOneOf(array->kind, {HostKind::kRealArray, HostKind::kDateArray,
                                                         HostKind::kTimeArray, HostKind::kBooleanArray});
        source->ReadValues(context.sheet, records, [&](int32_t record, std::unique_ptr<VValue> value) {
            tsHostState& state = states[record - records.first];
            state.signs.push_back({key, HashOf(value.get())});
            // Multiplying first makes the order of the columns matter, so two values that change
            // places between columns give another number. The record's value in this column itself
            // is not included.
            if (!is_worked_out) state.names = state.names * 31 + state.signs.back().value;
        });
    }
    return states;
}

// True means locked: the index is not allowed, or the array has no such element. No answer means
// that the array could not be found, which leaves the question open.
VAnswer<bool> tsLinkedArrayColumn::LoadAndCheckLock(Context context, int32_t record) {
    if (!IsAllowed(context.sheet)) return true;
    const std::optional<HostValue> array = Resolve(context.sheet);
    if (!array) return std::nullopt;
    return !tsHostElement::Of(*array, record);
}

// Changes an existing element only. A record past the end fails and does not make the array grow.
bool tsLinkedArrayColumn::SetValue(Context context, int32_t record, const VValue& value) {
    std::optional<HostValue> array = Resolve(context.sheet);
    std::optional<tsHostElement> element = array ? tsHostElement::Of(*array, record) : std::nullopt;
    if (!element) return false;
    if (!element->Store(value)) return false;
    // The array is the host's own, and has the value by now: this only says so.
    static_cast<void>(gEngine->SetVariableFromHostValue(*array, GetResolvedName(), name_.scope, false));
    ReportChangeToOthers(name_);
    return true;
}

// Links the variable as a whole, even where the column shows just one row of it.
bool tsLinkedArrayColumn::RegisterLink(const HostLink& link) {
    gEngine->LinkVariable(link, name_.WithoutIndex().bare, name_.scope);
    return true;
}

// The index may lead to another row by now, so the kept one must go before the records are read
// again.
void tsLinkedArrayColumn::HostDataChanged(tsTessera& sheet) {
    row_.reset();
    sheet.Links().RecordsReplaced();
}
