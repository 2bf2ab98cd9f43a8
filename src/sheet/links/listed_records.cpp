#include "sheet/links/listed_records.h"

#include <algorithm>
#include <string>
#include <utility>

#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

int32_t CountListedRecords(tsTessera& sheet) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    return range ? range->CountRecords(sheet).value_or(0) : 0;
}

std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column, tsRecordSpan records,
                                           const tsSharedFields& known) {
    const std::shared_ptr<tsLinkedRange> range = sheet.Links().GetRange();
    const std::shared_ptr<tsLinkedColumn> link = sheet.Links().GetColumn(column);
    return range && link ? link->GetHostStates({sheet, *range}, records, known) : std::vector<tsHostState>();
}

tsHostState ReadListedRecord(tsTessera& sheet, int32_t column, int32_t number, const tsSharedFields& known) {
    std::vector<tsHostState> states = ReadListedRecords(sheet, column, {number, number}, known);
    return states.empty() ? tsHostState() : std::move(states.front());
}

std::vector<size_t> HashListedRecords(tsTessera& sheet, int32_t column, tsRecordSpan records,
                                      const tsSharedFields& known) {
    std::vector<size_t> hashes;
    for (const tsHostState& state : ReadListedRecords(sheet, column, records, known))
        hashes.push_back(HashOfRecord(state));
    return hashes;
}

size_t HashOfRecord(const tsHostState& state) {
    if (!state.IsOfTable()) {
        std::string all = state.name + BytesOf(state.value.get());
        for (const auto* signs : {&state.signs.entries, &state.signs.worked_out}) {
            for (const size_t sign : *signs) all += ' ' + std::to_string(sign);
        }
        return std::hash<std::string>()(all);
    }
    size_t sum = 0;
    const auto add = [&sum](int32_t field, size_t sign) {
        constexpr size_t kSpread = 0x9E37'79B9'7F4A'7C15;
        const size_t mixed = ((sign & ~kWorkedOut) ^ static_cast<size_t>(field)) * kSpread;
        sum += mixed ^ (mixed >> 32);
    };
    add(state.fields->own.Packed(), HashOf(state.value.get()));
    ForEachSign(state, add);
    return sum;
}

void ReadEachListedRecord(tsTessera& sheet, int32_t column, tsRecordSpan records, const tsSharedFields& known,
                          const std::function<void(int32_t number, tsHostState state)>& take) {
    if (records.Count() > kMostListedRecords) return;
    const std::shared_ptr<tsLinkedColumn> link = sheet.Links().GetColumn(column);
    const bool has_pictures = link && link->GetHostType(sheet) == HostKind::kPictureField;
    const int32_t read_at_once = has_pictures ? 100 : 10'000;
    for (int32_t first = records.first; first <= records.last; first += read_at_once) {
        const tsRecordSpan part{first, std::min(first + read_at_once - 1, records.last)};
        std::vector<tsHostState> states = ReadListedRecords(sheet, column, part, known);
        if (std::ssize(states) != part.Count()) return;
        int32_t number = part.first;
        for (tsHostState& state : states) take(number++, std::move(state));
    }
}
