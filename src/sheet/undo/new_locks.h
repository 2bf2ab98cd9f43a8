// What the undo history hears of locks: a person cannot take back by Undo what a program has locked since.
#pragma once

#include "model/styles/document_styles.h"

class tsTessera;

/// What a style makes of the locks of the cells that get it, and nothing else. One that names a style sheet
/// takes the place of all that they were given before, and leaves the rest to the default.
[[nodiscard]] tsCellStyle LocksIn(const tsDocumentStyles& styles, const tsCellStyle& style);
/// Whether it locks them, or hides their contents.
[[nodiscard]] bool LocksCells(const tsDocumentStyles& styles, const tsCellStyle& style);

/// The cells are about to get the style.
void NoteLocks(tsTessera& sheet, const tsRange& cells, const tsCellStyle& style);
/// The style sheets, or the default style, are no longer those of `former`.
void NoteLocksOfStyleSheets(tsTessera& sheet, const tsDocumentStyles& former);
/// A person has to leave the frozen titles alone from now on.
void NoteLocksOfTitles(tsTessera& sheet);
