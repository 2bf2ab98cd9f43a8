// What the host has now in the list that the sheet shows, beyond its rows too.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// 0 when the host cannot tell.
[[nodiscard]] int32_t CountListedRecords(tsTessera& sheet);

/// Longer lists are not looked through.
inline constexpr int32_t kMostListedRecords = 200'000;

/// Afresh, to be compared with states that were read by the `known` fields; see
/// `tsLinkedColumn::GetHostStates`. Nothing when the column is not linked.
[[nodiscard]] std::vector<tsHostState> ReadListedRecords(tsTessera& sheet, int32_t column,
                                                         tsRecordSpan records, const tsSharedFields& known);
/// Has no owner where there is no such record.
[[nodiscard]] tsHostState ReadListedRecord(tsTessera& sheet, int32_t column, int32_t number,
                                           const tsSharedFields& known);
/// A hash of all that each of them holds.
[[nodiscard]] std::vector<size_t> HashListedRecords(tsTessera& sheet, int32_t column, tsRecordSpan records,
                                                    const tsSharedFields& known);
/// The same for each field of a record that the state may be about.
[[nodiscard]] size_t HashOfRecord(const tsHostState& state);
/// The same for each of many, up to the first that the host refuses. None of more than `kMostListedRecords`.
void ReadEachListedRecord(tsTessera& sheet, int32_t column, tsRecordSpan records, const tsSharedFields& known,
                          const std::function<void(int32_t number, tsHostState state)>& take);
