// The sheet's selection and the clipboard.
#pragma once

#include "abi/four_cc.h"
#include "core/framework.h"
#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "sheet/content_flags.h"

class tsTessera;

inline constexpr OSType kCellBlockFlavor = FourCC("TESS");

/// Copies the first selected floating picture, or else the selected cells. False, with nothing copied, when
/// the clipboard does not take them: a person is told, and a program's command fails.
MAY_RUN_HOST bool CopySelection(tsTessera& sheet);

/// Copies everything, and clears what the flags name, but nothing that is not on the clipboard then. Bound
/// cells take their binding along, and the host keeps its value. A selected picture goes instead; a person
/// cannot cut several, of which the clipboard would hold one.
MAY_RUN_HOST void CutSelection(tsTessera& sheet, const tsContentFlags& what);

/// Pastes the richest flavour there is, as one undo step: a cell block, to which the flags apply, a text or a
/// picture. A damaged cell block pastes nothing, nor does a clipboard that refuses the flavour: a poorer one
/// would be something else than what was copied. A person is told, and a program's command fails.
MAY_RUN_HOST void PasteClipboard(tsTessera& sheet, const tsContentFlags& what);

/// Selects all floating pictures when one is selected, or else all cells. Does nothing for a person where
/// only one cell or line can be selected.
void SelectEverything(tsTessera& sheet);
