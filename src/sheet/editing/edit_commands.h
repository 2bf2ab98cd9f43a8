// Cutting, pasting and clearing as the user asks for them. `tsTessera::Notify` leads here.
#pragma once

class tsTessera;

/// `DoCut` and `DoPaste` ask which parts of the cells to take if the Shift key is held.
void DoCut(tsTessera& sheet);
void DoPaste(tsTessera& sheet);
/// Asks which parts of the cells to take, and pastes them.
void PasteSpecial(tsTessera& sheet);

/// Deletes the selected pictures, or else runs the area command that asks what to clear.
void ClearSelectionOrPictures(tsTessera& sheet);
