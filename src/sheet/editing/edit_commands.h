// Cutting, pasting and clearing as the user asks for them. `tsTessera::Notify` leads here.
#pragma once

#include "core/may_run_host.h"

class tsTessera;

/// `DoCut` and `DoPaste` ask which parts of the cells to take if the Shift key is held.
MAY_RUN_HOST void DoCut(tsTessera& sheet);
MAY_RUN_HOST void DoPaste(tsTessera& sheet);
/// Asks which parts of the cells to take, and pastes them.
MAY_RUN_HOST void PasteSpecial(tsTessera& sheet);

/// Deletes the selected pictures, or else runs the area command that asks what to clear.
MAY_RUN_HOST void ClearSelectionOrPictures(tsTessera& sheet);
