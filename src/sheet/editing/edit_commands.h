// Cutting, pasting and clearing as the user asks for them. `tsTessera::Notify` leads here.
#pragma once

class tsTessera;

/// With the Shift key held, these two ask which parts of the cells to take.
void DoCut(tsTessera& sheet);
void DoPaste(tsTessera& sheet);
/// Always asks.
void PasteSpecial(tsTessera& sheet);

/// Deletes the selected pictures, or else runs the area command that asks what to clear.
void ClearSelectionOrPictures(tsTessera& sheet);
