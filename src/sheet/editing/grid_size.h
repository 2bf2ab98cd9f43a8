#pragma once

#include "model/cells/range.h"

class tsTessera;

/// Appends columns or rows, which needs no undo, or deletes the last ones, as an undo step. It is none when a
/// program does it before anything else can be undone: that is how it sets up its sheets, and no person
/// should come back to what was before.
void ChangeLineCount(tsTessera& sheet, Axis axis, int32_t count);

/// The last line with content, hidden or not, with a linked cell, a border or a picture. 0 without any.
[[nodiscard]] int32_t GetLastUsedLine(const tsTessera& sheet, Axis axis);

/// Throws `kErrorColumnOutside` or `kErrorRowOutside` unless a sheet may have that cell.
void RequirePossibleCell(tsCellPosition cell);

/// Appends the columns and rows that the grid lacks up to a possible cell. Whatever may need room calls this
/// before its first change. Undo leaves them, since others may fill them meanwhile.
void GrowGridToHold(tsTessera& sheet, tsCellPosition cell);
