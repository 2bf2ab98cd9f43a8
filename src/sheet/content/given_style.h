#pragma once

#include "model/cells/range.h"
#include "model/styles/document_styles.h"

class tsTessera;

/// What a cell has been given: its own style over its range style, without those of its style sheet and the
/// defaults. To copy the look of a cell takes all of it, because a style that names a style sheet resets
/// every other attribute where it is applied.
[[nodiscard]] tsCellStyle GetGivenStyle(const tsTessera& sheet, tsCellPosition cell);

/// The id by which a style takes the style sheet off the selection. No style sheet has it.
inline constexpr uint16_t kNoStyleSheet = 0;

/// Takes the style sheet off the cells, which keep all other attributes of their own.
void RemoveStyleSheet(tsTessera& sheet, const tsRange& range);
