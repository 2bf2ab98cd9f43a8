#pragma once

#include "model/cells/range.h"

class tsTessera;

/// The last line with content, hidden or not, with a linked cell, a name, a border or a picture. 0 without
/// any.
[[nodiscard]] int32_t GetLastUsedLine(const tsTessera& sheet, Axis axis);

/// Throws `kErrorColumnOutside` or `kErrorRowOutside` unless a sheet may have that cell.
void RequirePossibleCell(tsCellPosition cell);

/// Appends the columns and rows that the grid lacks up to a possible cell. Whatever may need room calls this
/// before its first change. Undo leaves them, since others may fill them meanwhile.
void GrowGridToHold(tsTessera& sheet, tsCellPosition cell);
