#include "sheet/links/sources/call_back_column.h"

#include <algorithm>
#include <set>
#include <utility>

#include "abi/host_array.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "model/allowed_names.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/record_choice.h"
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

    [[nodiscard]] bool UsesArrayOf(const Filling& other) const {
        return process == other.process && kind == other.kind;
    }
    auto operator<=>(const Filling&) const = default;
};
std::set<Filling> gFillings;

/// Beyond a few, methods wait for each other only so often while a column is filled, and not once one has led
/// back to a column that waits: those that all read each other's columns would run in every order.
constexpr size_t kAlwaysMayWait = 3;
constexpr int32_t kMostDeepRuns = 500;
int32_t gDeepRuns = 0;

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
    if (!found || !IsHostArray(array.kind) || !SetToBlanks(temporary, 0, false)) return std::nullopt;
    return array;
}

}  // namespace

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

bool tsLinkedCallBackColumn::FetchRows(tsTessera& sheet, VHostArraySet& arrays, tsRecordSpan records) {
    SaveEntriesBeforeMethod(sheet);
    const TemporaryArray* temporary = TemporaryArrayFor(type_);
    if (!temporary || !IsAllowed(sheet)) return false;
    const Filling filling{gEngine->GetCurrentProcess(), temporary->kind, this};
    if (gFillings.contains(filling)) {
        gDeepRuns = kMostDeepRuns;
        // No formula keeps what it makes of that, though the method need not hear of it.
        const StUnreadData unheard;
        StUnreadData::Note();
        return false;
    }
    // The method of another column reads this one, and goes on with the array afterwards.
    const bool is_shared =
        std::ranges::any_of(gFillings, [&](const Filling& other) { return other.UsesArrayOf(filling); });
    std::optional<HostValue> half_filled;
    if (is_shared) {
        if (gFillings.size() >= kAlwaysMayWait && gDeepRuns++ >= kMostDeepRuns) return false;
        if (!(half_filled = TakeContents(*temporary))) return false;
    }
    gFillings.insert(filling);
    // The method may close the area, whose cells a formula of another one may be reading.
    std::optional<VPlugIn::Use> in_use;
    if (tsSheetOwner* area = sheet.GetArea()) in_use.emplace(*area);
    sheet.Links().BeginCallBack();
    const ScopeExit end_use([&] {
        sheet.Links().EndCallBack();
        gFillings.erase(filling);
        if (gFillings.empty()) gDeepRuns = 0;
        if (half_filled &&
            !gEngine->SetVariableFromHostValue(*half_filled, temporary->name, VariableScope::kProcess, true))
            StUnreadData::Note();
    });

    if (!SetToBlanks(*temporary, records.Count(), true)) return false;
    const VPointer array(VText(temporary->name), VPointer::kWholeVariable,
                         static_cast<int16_t>(VariableScope::kProcess));
    const StColumnMethod running;
    method_.CallProcedure(VLong(static_cast<int32_t>(sheet.GetAreaReference())), VLong(GetColumn()),
                          VLong(static_cast<int32_t>(type_)), array, VLong(records.first),
                          VLong(records.Count()));
    const std::optional<HostValue> filled = TakeContents(*temporary);
    if (filled) arrays.Append(*filled);
    return filled.has_value();
}

std::optional<tsHostElement> tsLinkedCallBackColumn::FindElement(Context context, int32_t record,
                                                                 const VView* pane) {
    return context.range.FetchElement(context.sheet, *this, record, pane);
}

std::vector<double> tsLinkedCallBackColumn::GetNumbers(Context context, tsRecordSpan records) {
    VHostArraySet arrays;
    if (!CanBeTotalled(GetHostType(context.sheet)) || !FetchRows(context.sheet, arrays, records)) return {};
    return NumbersOfElements(*arrays.GetArray(1), 1, records.Count());
}
