// What the controls of linked columns have in common.
#pragma once

#include "core/may_run_host.h"
#include "sheet/links/column_control.h"

/// The bits of `click_kind` that the sheet's settings name for working a control.
[[nodiscard]] int32_t GetTrigger(const tsTessera& sheet);
/// Whether the trigger is one kind of double click, and nothing else.
[[nodiscard]] bool IsDoubleClickTrigger(int32_t trigger);
/// Whether the trigger is one kind of double click, and the click is of that kind.
[[nodiscard]] bool MatchesDoubleClick(const VClic& click, int32_t trigger);

/// Draws the text beside a control in its cell.
void DrawLabel(const tsCellDrawing& drawing, const VStringView& text, const VRect& box);
/// The width of a label with its padding, in the style's font.
[[nodiscard]] double GetLabelWidth(const tsTessera& sheet, const VStringView& text, VPainter& painter,
                                   const tsCellStyle& style);

/// Selects cells from the pressed one on, as the mouse is dragged.
void TrackSelection(const tsColumnClick& press);
/// Stores a value in the pressed cell, unless the user may not change that.
MAY_RUN_HOST void StorePressed(const tsColumnClick& press, std::unique_ptr<VValue> value);
