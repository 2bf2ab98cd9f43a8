// What the controls of linked columns have in common.
#pragma once

#include "sheet/links/column_control.h"

/// The bits of `click_kind` that the sheet's settings name for working a control.
[[nodiscard]] int32_t GetTrigger(const tsTessera& sheet);
/// Whether the trigger is one kind of double click, and nothing else.
[[nodiscard]] bool IsDoubleClickTrigger(int32_t trigger);
[[nodiscard]] bool MatchesDoubleClick(const VClic& click, int32_t trigger);

void DrawLabel(const tsCellDrawing& drawing, const VStringView& text, const VRect& box);
/// With its padding, in the style's font.
[[nodiscard]] double GetLabelWidth(const tsTessera& sheet, const VStringView& text, VPainter& painter,
                                   const tsCellStyle& style);

void TrackSelection(const tsColumnClick& press);
/// Leaves a cell alone that the user may not write.
void StorePressed(const tsColumnClick& press, std::unique_ptr<VValue> value);
