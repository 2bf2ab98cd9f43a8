#pragma once

#include "model/cells/range.h"
#include "model/styles/document_styles.h"

class tsTessera;

/// What a cell has been given: its own style over its range style, without those of its style sheet and the
/// defaults. To copy the look of a cell takes all of it, because a style that names a style sheet resets
/// every other attribute where it is applied.
[[nodiscard]] tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell);

/// Whether a style locks the cells that get it, or hides their contents. One that names a style sheet takes
/// the place of all that they were given before, and leaves the rest to the default.
[[nodiscard]] bool LocksCells(const tsDocumentStyles& styles, const tsCellStyle& style);
