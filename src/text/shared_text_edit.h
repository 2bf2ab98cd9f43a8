// Measuring and drawing a text with the program's one shared editor, which keeps the last text and style that
// it was given. The calls must not nest. A null painter stands for the current port and its font.
#pragma once

#include <optional>
#include <span>

#include "graphics/font.h"
#include "text/frame_text_edit.h"

namespace oldpack {

/// How a text is laid out in a rectangle. One that is higher than a line and a half makes it wrap.
struct TextInRectOptions {
    HorizontalAlign horizontal = HorizontalAlign::kLeft;
    VerticalAlign vertical = VerticalAlign::kTop;
    /// A text that is too wide is cut, and ends in "...".
    bool truncate = false;
    /// One line, in the middle of the rectangle's height.
    bool centre_line = false;
    /// The font's size in points is taken as it is rather than turned into pixels.
    bool size_in_points = false;
    TextMeasuring measuring = {};
    /// The script of the text, by default the user's.
    std::optional<int16_t> script_code = {};
};

/// The font name, size, bold, italic and underline of a part of a text.
struct TextStyleRun {
    TextRange range;
    NativeTextStyle style;
};

struct TextFlow {
    bool multi_line = false;
    bool word_wrap = false;
};

[[nodiscard]] VExtent MeasureTextInRect(VPainter* painter, const VStringView& text, const VRect& rect,
                                        const TextInRectOptions& options = {});
void DrawTextInRect(VPainter* painter, const VStringView& text, const VRect& rect,
                    const TextInRectOptions& options = {});
/// The size of a text of whose parts the runs, in their order, change the painter's style.
[[nodiscard]] VExtent MeasureStyledText(VPainter* painter, const VStringView& text, const VRect& rect,
                                        TextFlow flow, std::span<const TextStyleRun> runs,
                                        TextMeasuring measuring = {});

/// The longest start of a text that fits with "..." after it, in the shared editor's present style.
[[nodiscard]] std::wstring TruncateTextWithEllipsis(std::wstring_view text, int32_t max_width);

/// Deletes the shared editor, which is made when it is first needed, for the shut-down.
void StopTextEditing();

}  // namespace oldpack
