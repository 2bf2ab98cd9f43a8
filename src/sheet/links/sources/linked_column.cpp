/*
 * Reads and writes the stored form that the kinds of linked column share, and totals a column's
 * records for formulas. A stored column is a source code, a version, a column number and then what
 * the kind itself adds; Read and Write must keep to that order. Count asks the derived class for
 * the host type first and for the elements after, so a column whose kind has no totals is not
 * fetched.
 */
#include "sheet/links/sources/linked_column.h"

#include <algorithm>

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
        // The column number is read before the constructor gets the stream, which then stands at
        // the source's own data.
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
    // Relies on the order of ValueKind: kinds from boolean to string can be sorted, big longs
    // aside.
    const ValueKind kind = KindOfValues(GetHostType(sheet));
    return kind >= ValueKind::kBoolean && kind <= ValueKind::kString && kind != ValueKind::kBigLong;
}

tsTally tsLinkedColumn::Count(Context context, tsRecordSpan records,
                              sheet_access::LinkedAggregate aggregate) {
    using enum ValueKind;
    const bool is_variance = aggregate == sheet_access::LinkedAggregate::kVariance;
    tsTally tally{.has_squares = is_variance};
    const HostKind type = GetHostType(context.sheet);
    const bool are_dates = KindOfValues(type) == kDate && !is_variance;
    if (!are_dates && !IsOneOf(KindOfValues(type), {kReal, kWord, kLong, kHour})) return tally;
    const std::optional<tsElements> elements = Fetch(context, records);
    if (!elements) return tally;

    const HostValue& array = elements->array;
    // The array may end before the records do. Ten records from element 1 of an array of 8 end at
    // 8, and the last two add nothing.
    const int32_t last = std::min(elements->first + records.Count() - 1, array.array.count);
    if (!are_dates && array.kind != HostKind::kTimeArray) {
        tally.AddNumbers(NumbersOfElements(array, elements->first, last));
        return tally;
    }
    for (int32_t index = elements->first; index <= last; ++index) {
        if (are_dates) {
            tally.AddValue(tsOperand::Date(VEngine::GetArrayElementDate(array, index)));
            continue;
        }
        const int32_t seconds = VEngine::GetArrayElementTime(array, index);
        // A time stays a time just where the column's own type is a time array; a variance takes
        // its seconds as a real.
        if (type == HostKind::kTimeArray && !is_variance) {
            tally.AddValue(tsOperand::Time(seconds));
        } else {
            // The times of records are plain seconds to formulas.
            tally.AddValue(tsOperand::Real(seconds));
        }
    }
    return tally;
}

std::vector<tsHostState> tsLinkedColumn::GetHostStates(Context, tsRecordSpan, const tsSharedFields&) {
    return {};
}

void tsLinkedColumn::HostDataChanged(tsTessera& sheet) {
    // The range is only marked here; tsLinkedData::Hear goes through its ids first and then tells
    // the sheet's links once.
    if (const auto& range = sheet.Links().GetRange()) range->SetNeedsRecount();
}
