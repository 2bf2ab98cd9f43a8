/*
 * Has a method of the host compute a column's values for a span of records, and passes them
 * through a process variable that is emptied afterwards. Fetch goes to FetchRows, which turns away
 * what is not allowed and what is already running, then tries a result kept from before, and lets
 * RunMethod call the method last. The runs under way stand in one map shared by all columns,
 * because a method may read other columns whose methods need the same variable.
 */
#include "sheet/links/sources/call_back_column.h"

#include <algorithm>
#include <map>
#include <utility>

#include "abi/host_array.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/formula/own_changes.h"
#include "model/formula/under_way.h"
#include "model/host_refusals.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/variable_name.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "values/numbers.h"
#include "values/pointer.h"
#include "values/streams/stream.h"

namespace {

constexpr int32_t kLongestMethodName = 31;

/// The process variable that a method fills with values of one type.
struct TemporaryArray {
    HostKind type;
    HostKind kind;
    std::wstring_view name;
};

// Several types share a variable: alphas go with strings, and times travel as longs. A column of
// times and one of longs can therefore get in each other's way, which is why fillings are compared
// by the kind of array and not by type.
constexpr TemporaryArray kTemporaryArrays[] = {
    {HostKind::kAlpha, HostKind::kStringArray, L"__TS_XA__"},
    {HostKind::kString, HostKind::kStringArray, L"__TS_XA__"},
    {HostKind::kReal, HostKind::kRealArray, L"__TS_XR__"},
    {HostKind::kText, HostKind::kTextArray, L"__TS_XT__"},
    {HostKind::kPictureField, HostKind::kPictureArray, L"__TS_XP__"},
    {HostKind::kPicture, HostKind::kPictureArray, L"__TS_XP__"},
    {HostKind::kDate, HostKind::kDateArray, L"__TS_XD__"},
    {HostKind::kBoolean, HostKind::kBooleanArray, L"__TS_XB__"},
    {HostKind::kInteger, HostKind::kIntegerArray, L"__TS_XI__"},
    {HostKind::kLong, HostKind::kLongArray, L"__TS_XL__"},
    {HostKind::kTime, HostKind::kLongArray, L"__TS_XL__"},
};

/// A temporary array that a method is filling, and for which column.
struct Filling {
    int32_t process;
    HostKind kind;
    const tsLinkedCallBackColumn* column;

    // Leaves out the column on purpose: two columns with the same kind in the same process fill
    // the same variable.
    [[nodiscard]] bool UsesArrayOf(const Filling& other) const {
        return process == other.process && kind == other.kind;
    }
    auto operator<=>(const Filling&) const = default;
};
// The pointers lead to locals of RunMethod, which removes its entry before its local goes.
std::map<Filling, const tsUnderWay*> gFillings;

const TemporaryArray* TemporaryArrayFor(uint32_t type) {
    for (const TemporaryArray& array : kTemporaryArrays) {
        if (static_cast<uint32_t>(array.type) == type) return &array;
    }
    return nullptr;
}

bool SetToBlanks(const TemporaryArray& temporary, int32_t count, bool release_old_value) {
    HostValue array(temporary.kind);
    return gEngine->ResizeArray(array, count) &&
           gEngine->SetVariableFromHostValue(array, temporary.name, VariableScope::kProcess,
                                             release_old_value);
}

/// Leaves the variable an empty array. Nothing when it is no array any more.
std::optional<HostValue> TakeContents(const TemporaryArray& temporary) {
    HostValue array;
    const bool found = temporary.kind == HostKind::kPictureArray
                           ? gEngine->GetVariable(array, temporary.name, VariableScope::kProcess)
                           : gEngine->GetVariableDirect(array, temporary.name, VariableScope::kProcess);
    // The old value is not released here, because what was read goes on to the caller.
    if (!found || !IsHostArray(array.kind) || !SetToBlanks(temporary, 0, false)) return std::nullopt;
    return array;
}

}  // namespace

// The type is taken as it comes. A number without a row in the table above loads all the same, and
// the column then shows nothing.
tsLinkedCallBackColumn::tsLinkedCallBackColumn(int32_t column, VStream& stream)
    : tsLinkedColumn(column), type_(stream.GetUnsignedLong()), chooser_(tsAsker::kDocument) {
    VStr<kLongestMethodName> name;
    name.LoadFromStream(stream);
    CheckStream(stream);
    method_.SetMethodName(name);
}

void tsLinkedCallBackColumn::WriteSource(VStream& stream) const {
    stream.PutLong(static_cast<int32_t>(type_));
    WriteHostName(GetSourceName(), stream);
}

bool tsLinkedCallBackColumn::CanDeliver(int32_t type) {
    return TemporaryArrayFor(static_cast<uint32_t>(type)) != nullptr;
}

HostKind tsLinkedCallBackColumn::GetHostType(tsTessera&) {
    const TemporaryArray* temporary = TemporaryArrayFor(type_);
    return temporary ? temporary->type : HostKind::kUndefined;
}

bool tsLinkedCallBackColumn::IsAllowed(const tsTessera& sheet) const {
    return sheet.AllowedNames().AllowsMethod(chooser_, method_.GetMethodName());
}

std::shared_ptr<const VHostArraySet> tsLinkedCallBackColumn::FetchRows(tsTessera& sheet,
                                                                       tsRecordSpan records) {
    const TemporaryArray* temporary = TemporaryArrayFor(type_);
    if (!temporary || !IsAllowed(sheet)) return nullptr;
    // Found when the column's own method reads the column. Running it again would never end, so
    // the reader gets nothing, and the run under way takes note of the reading.
    const auto running = gFillings.find({gEngine->GetCurrentProcess(), temporary->kind, this});
    if (running != gFillings.end()) {
        running->second->NoteReading();
        return nullptr;
    }
    // Else columns that all read each other would have their methods run in every order.
    const bool is_known = early_.records.first == records.first && early_.records.last == records.last;
    // The span has to match exactly: values kept for records 1 to 10 do not serve a request for 1
    // to 20, which runs the method again. Whoever reads them also takes over what they hang on.
    if (is_known && !early_.hangs_on.empty() && tsUnderWay::IsGoodEnough(early_.hangs_on)) {
        tsUnderWay::NoteReading(early_.hangs_on);
        return early_.values;
    }
    return RunMethod(sheet, records);
}

// Counts on FetchRows having found a temporary array for the type and no run of this column in
// this process. Runs for different columns may be nested.
std::shared_ptr<const VHostArraySet> tsLinkedCallBackColumn::RunMethod(tsTessera& sheet,
                                                                       tsRecordSpan records) {
    const TemporaryArray* temporary = TemporaryArrayFor(type_);
    const Filling filling{gEngine->GetCurrentProcess(), temporary->kind, this};
    // The method of another column reads this one, and goes on with the array afterwards.
    const bool is_shared =
        std::ranges::any_of(gFillings, [&](const auto& other) { return other.first.UsesArrayOf(filling); });
    std::optional<HostValue> half_filled;
    // Sets aside what the outer method has filled so far. If that fails, nothing has been
    // registered yet and there is nothing to undo.
    if (is_shared && !(half_filled = TakeContents(*temporary))) return nullptr;
    tsUnderWay under_way;
    under_way.Begin();
    // Entered before the call, so that a read from within the method finds it.
    gFillings[filling] = &under_way;
    // The method may close the area, whose cells a formula of another one may be reading.
    std::optional<VPlugIn::Use> in_use;
    if (tsSheetOwner* area = sheet.GetArea()) in_use.emplace(*area);
    sheet.Links().BeginCallBack();
    // Runs on each way out from here, also when the method leaves no array. It puts the outer
    // method's half-filled array back in the variable. As it is declared after `in_use`, the area
    // is still held meanwhile.
    const ScopeExit end_use([&] {
        sheet.Links().EndCallBack();
        gFillings.erase(filling);
        if (half_filled &&
            !gEngine->SetVariableFromHostValue(*half_filled, temporary->name, VariableScope::kProcess, true))
            StUnreadData::Note();
    });

    // One blank for each record, so what the method does not fill stays blank. For records 41 to
    // 60 it gets 20 elements, with 41 as the first record and 20 as the count.
    if (!SetToBlanks(*temporary, records.Count(), true)) return nullptr;
    const VPointer array(VText(temporary->name), VPointer::kWholeVariable,
                         static_cast<int16_t>(VariableScope::kProcess));
    const StColumnMethod running;
    method_.CallProcedure(VLong(static_cast<int32_t>(sheet.GetAreaReference())), VLong(GetColumn()),
                          VLong(static_cast<int32_t>(type_)), array, VLong(records.first),
                          VLong(records.Count()));
    const std::optional<HostValue> filled = TakeContents(*temporary);
    if (!filled) return nullptr;
    auto values = std::make_shared<VHostArraySet>();
    values->Append(*filled);
    // Values that hang on no other run are not kept, and the next fetch calls the method again.
    early_ = {};
    if (!under_way.HangsOn().empty()) early_ = {records, values, under_way.HangsOn()};
    return values;
}

// Leaves a single record to the range, instead of running the method for it here.
std::optional<tsHostElement> tsLinkedCallBackColumn::FindElement(Context context, int32_t record,
                                                                 const VView* pane) {
    return context.range.FetchElement(context.sheet, *this, record, pane);
}

std::optional<tsElements> tsLinkedCallBackColumn::Fetch(Context context, tsRecordSpan records) {
    const std::shared_ptr<const VHostArraySet> values = FetchRows(context.sheet, records);
    // The array holds just the records asked for, so the first of them is element 1 whatever its
    // number. The set goes along to keep the array alive while its elements are in use.
    return values ? std::optional(tsElements{*values->GetArray(1), 1, values}) : std::nullopt;
}
