// The host's own dialogs, whose forms are named Host.... What is cancelled changes nothing.
#pragma once

#include <optional>
#include <string>

namespace devhost {

class Host;
class Table;
struct Report;

std::optional<std::wstring> RequestText(Host& host, const std::wstring& question,
                                        const std::wstring& offered);
/// Accepts only what the host's language can read, or nothing at all.
std::optional<std::wstring> EditFormula(Host& host, const std::wstring& formula);
/// Selects all records, or those that pass one comparison.
void EditQuery(Host& host, Table& table);
/// Sorts the selection by one field.
void EditSort(Host& host, Table& table);
bool EditReport(Host& host, Report& report);

}  // namespace devhost
