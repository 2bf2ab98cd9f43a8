#pragma once

class tsTessera;

/// After the user has moved the current cell: loads its record. False when no editor may open there, because
/// of its pane or because the host has refused the cell.
bool ArriveAtCurrentCell(tsTessera& sheet);
/// The same, and opens the editor if arriving does.
void CurrentCellMoved(tsTessera& sheet);
