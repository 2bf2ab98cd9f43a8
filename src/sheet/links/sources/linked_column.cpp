#include "sheet/links/sources/linked_column.h"

#include <algorithm>
#include <numeric>

#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/call_back_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/tessera.h"
#include "values/date.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;

int32_t ReadColumnNumber(VStream& stream) {
    if (ReadVersion(stream, kVersion) < 0) throw tsLanguageError(kErrorNewerVersion);
    const int32_t column = stream.GetLong();
    // Inserted columns may have pushed it beyond `kLastLinkableLine`.
    if (column < 1 || column == kEndOfSheet) throw tsLanguageError(kErrorDamagedData);
    return column;
}

}  // namespace

std::unique_ptr<tsLinkedColumn> tsLinkedColumn::Read(VStream& stream) {
    switch (static_cast<tsColumnSource>(stream.GetUnsignedLong())) {
        using enum tsColumnSource;
        case kArray: return std::make_unique<tsLinkedArrayColumn>(ReadColumnNumber(stream), stream);
        case kField: return std::make_unique<tsLinkedFieldColumn>(ReadColumnNumber(stream), stream);
        case kCallBack: return std::make_unique<tsLinkedCallBackColumn>(ReadColumnNumber(stream), stream);
    }
    throw tsLanguageError(kErrorDamagedData);
}

void tsLinkedColumn::Write(VStream& stream) const {
    stream.PutLong(static_cast<int32_t>(GetSource()));
    stream.PutWord(kVersion);
    stream.PutLong(column_);
    WriteSource(stream);
}

bool tsLinkedColumn::CanSort(tsTessera& sheet, bool) {
    const ValueKind kind = KindOfValues(GetHostType(sheet));
    return kind >= ValueKind::kBoolean && kind <= ValueKind::kString && kind != ValueKind::kBigLong;
}

std::vector<double> tsLinkedColumn::GetNumbers(Context context, tsRecordSpan records) {
    const ValueKind kind = KindOfValues(GetHostType(context.sheet));
    if (!IsOneOf(kind, {ValueKind::kReal, ValueKind::kWord, ValueKind::kLong, ValueKind::kHour})) return {};
    const std::optional<tsElements> elements = Fetch(context, records);
    if (!elements) return {};
    const int32_t last = elements->first + records.Count() - 1;
    if (elements->array.kind != HostKind::kTimeArray)
        return NumbersOfElements(elements->array, elements->first, last);
    std::vector<double> seconds;
    for (int32_t index = elements->first; index <= std::min(last, elements->array.array.count); ++index)
        seconds.push_back(VEngine::GetArrayElementTime(elements->array, index));
    return seconds;
}

std::optional<sheet_access::LinkedTotal> tsLinkedColumn::Aggregate(Context context, tsRecordSpan records,
                                                                   FieldAggregate aggregate) {
    const HostKind type = GetHostType(context.sheet);
    const bool are_dates = KindOfValues(type) == ValueKind::kDate;
    const std::vector<double> numbers =
        are_dates ? GetSecondsOfDates(context, records) : GetNumbers(context, records);
    if (numbers.empty()) return std::nullopt;
    sheet_access::LinkedTotal total{.count = static_cast<int32_t>(numbers.size())};
    // The times of records are plain seconds to formulas.
    if (are_dates || type == HostKind::kTimeArray) total.kind = KindOfValues(type);
    total.value = aggregate == FieldAggregate::kSum ? std::accumulate(numbers.begin(), numbers.end(), 0.0)
                  : aggregate == FieldAggregate::kSmallest ? std::ranges::min(numbers)
                                                           : std::ranges::max(numbers);
    return total;
}

std::vector<double> tsLinkedColumn::GetSecondsOfDates(Context context, tsRecordSpan records) {
    std::vector<double> seconds;
    const std::optional<tsElements> elements = Fetch(context, records);
    if (!elements) return seconds;
    const int32_t last = std::min(elements->first + records.Count() - 1, elements->array.array.count);
    for (int32_t index = elements->first; index <= last; ++index) {
        const DateRecord date = VEngine::GetArrayElementDate(elements->array, index);
        if (date != DateRecord{}) seconds.push_back(static_cast<double>(VDate(date).GetSeconds()));
    }
    return seconds;
}

std::vector<tsHostState> tsLinkedColumn::GetHostStates(Context, tsRecordSpan, const tsSharedFields&) {
    return {};
}

void tsLinkedColumn::HostDataChanged(tsTessera& sheet) {
    if (const auto& range = sheet.Links().GetRange()) range->SetNeedsRecount();
}
