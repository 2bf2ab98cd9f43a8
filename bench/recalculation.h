// What a change or a reader of many formulas costs, and formulas over the data of the host.
#pragma once

#include <cstdint>

namespace devhost {
class Host;
}

namespace bench {

class Stopwatch;

/// Searches a linked column for keys scattered over it, with a `LOOKUP` for each row, in one recalculation.
/// The column shows a field, or an array.
void SearchRecords(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);
void SearchArray(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);

/// Changes a cell as often as there are formulas that read it, and reads these at the end.
void ChangeUnderManyReaders(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);

/// Reads formulas that go in a circle, cell by cell.
void ReadCircle(devhost::Host& host, int32_t rows, Stopwatch& stopwatch);

}  // namespace bench
