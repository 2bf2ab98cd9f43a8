#include "text/shared_text_edit.h"

#include <cmath>

#include "abi/mac_layer/ports.h"
#include "graphics/painter/painter.h"
#include "text/engine/native_text_edit.h"
#include "text/engine/text_device.h"
#include "values/intl/intl_manager.h"
#include "values/strings/whole_characters.h"

namespace oldpack {
namespace {

using namespace text_option;

constexpr std::wstring_view kEllipsis = L"...";
constexpr TextMargins kMargins = {1, 1};

VOwnedFrame<VFrameTextEdit> gSharedTextEdit;

VFrameTextEdit& SharedEditor() {
    if (!gSharedTextEdit) {
        gSharedTextEdit.reset(
            new VFrameTextEdit(nullptr, kTransparent | kAutoScrollVertically | kRichText, VRect(), kMargins));
    }
    return *gSharedTextEdit;
}

struct PainterTextStyle {
    NativeTextStyle style;
    int32_t line_height = 0;
};

PainterTextStyle StyleOfPainter(VPainter& painter, int32_t resolution) {
    const double size = painter.GetFontSize() * resolution / kPointsPerInch;
    return {{.font_name = painter.GetFontName(),
             .size = resolution == kPointsPerInch ? std::trunc(size) : std::round(size),
             .bold = painter.HasFontStyle(kFontBold),
             .italic = painter.HasFontStyle(kFontItalic),
             .underline = painter.HasFontStyle(kFontUnderline),
             .strikeout = painter.HasFontStyle(kFontOutline),
             .color = painter.GetTextColor()},
            painter.GetLineHeight()};
}

PainterTextStyle StyleOfDevice(HDC dc, int32_t resolution) {
    wchar_t name[LF_FACESIZE] = {};
    ::GetTextFaceW(dc, LF_FACESIZE, name);
    TEXTMETRICW metrics = {};
    ::GetTextMetricsW(dc, &metrics);
    return {{.font_name = name,
             .size = ::MulDiv(metrics.tmHeight - metrics.tmInternalLeading, resolution,
                              ::GetDeviceCaps(dc, LOGPIXELSY)),
             .bold = metrics.tmWeight >= FW_BOLD,
             .italic = metrics.tmItalic != 0,
             .underline = metrics.tmUnderlined != 0,
             .strikeout = metrics.tmStruckOut != 0,
             .color = ::GetTextColor(dc)},
            metrics.tmHeight + metrics.tmExternalLeading};
}

PainterTextStyle GetPainterTextStyle(VPainter* painter, bool size_in_points) {
    const HDC port = mac::GetPortDC(mac::GetPort());
    const int32_t resolution = size_in_points ? kPointsPerInch : ::GetDeviceCaps(port, LOGPIXELSY);
    return painter ? StyleOfPainter(*painter, resolution) : StyleOfDevice(port, resolution);
}

Justification ToJustification(HorizontalAlign align) {
    switch (align) {
        case HorizontalAlign::kLeft: return Justification::kLeft;
        case HorizontalAlign::kCenter: return Justification::kCenter;
        case HorizontalAlign::kRight: return Justification::kRight;
        case HorizontalAlign::kDefault: break;
    }
    return Justification::kDefault;
}

struct Layout {
    bool rich_text = false;
    TextFlow flow = {};
    int16_t script_code = kUserLanguage;
};

VFrameTextEdit& Load(const VStringView& text, const VRect& rect, const Layout& layout,
                     const NativeTextStyle& style) {
    VFrameTextEdit& editor = SharedEditor();
    // The text services change between plain and rich only while they are empty.
    editor.SetText(L"");
    editor.SetOption(kRichText, layout.rich_text);
    editor.SetScript(layout.script_code);
    editor.SetOption(kRightToLeft, IsRightToLeftLanguage(layout.script_code));
    editor.SetOption(kMultiLine, layout.flow.multi_line);
    editor.SetOption(kWordWrap, layout.flow.word_wrap);
    editor.SetBounds(rect, RedrawMode::kNone);
    editor.SetTextStyle(style, TextScope::kWholeText);
    editor.SetText(text);
    editor.ClearUndo();
    return editor;
}

/// Leaves the text in the shared editor, and answers its size.
VExtent LayOutInRect(VPainter* painter, const VStringView& text, const VRect& rect,
                     const TextInRectOptions& options) {
    auto [style, line_height] = GetPainterTextStyle(painter, options.size_in_points);
    style.justification = ToJustification(options.horizontal);
    const bool wraps = !options.centre_line && rect.height > (line_height + 1) * 3 / 2;
    VFrameTextEdit& editor =
        Load(text, rect, {.flow = {wraps, wraps}, .script_code = options.script_code.value_or(kUserLanguage)},
             style);

    const VExtent size = editor.GetTextExtent(options.measuring);
    if (!options.truncate || size.width <= rect.width) return size;
    editor.SetText(TruncateTextWithEllipsis(text, rect.width));
    return editor.GetTextExtent(options.measuring);
}

}  // namespace

std::wstring TruncateTextWithEllipsis(std::wstring_view text, int32_t max_width) {
    const auto width_of = [&editor = SharedEditor()](std::wstring_view part) {
        editor.SetText(part);
        editor.ClearUndo();
        return editor.GetTextExtent().width;
    };
    const int32_t room = max_width - width_of(kEllipsis);
    size_t fitting = 0;
    for (size_t too_long = text.size(); too_long - fitting > 1;) {
        const size_t middle = (fitting + too_long) / 2;
        (width_of(text.substr(0, middle)) > room ? too_long : fitting) = middle;
    }
    // Where not even the dots fit, the first character tells more than they do.
    if (room < 0 && text.size() > 1) fitting = 1;
    if (IsInsideCharacter(text, fitting)) --fitting;
    return std::wstring(text.substr(0, fitting)).append(kEllipsis);
}

VExtent MeasureTextInRect(VPainter* painter, const VStringView& text, const VRect& rect,
                          const TextInRectOptions& options) {
    return LayOutInRect(painter, text, rect, options);
}

void DrawTextInRect(VPainter* painter, const VStringView& text, const VRect& rect,
                    const TextInRectOptions& options) {
    const int32_t height = LayOutInRect(painter, text, rect, options).height;
    const int32_t spare = rect.height - height;
    VRect place = rect;
    if (options.centre_line) {
        place = {rect.left, rect.top + rect.height / 2 - height / 2 - 1, rect.width, height};
    } else if (options.vertical == VerticalAlign::kCenter) {
        place.top += spare / 2 + 1;
        place.height = rect.Bottom() - place.top;
    } else if (options.vertical == VerticalAlign::kBottom) {
        place.top += spare;
        place.height = height;
    }
    SharedEditor().DrawInto(painter, place, options.measuring.for_device);
}

VExtent MeasureStyledText(VPainter* painter, const VStringView& text, const VRect& rect, TextFlow flow,
                          std::span<const TextStyleRun> runs, TextMeasuring measuring) {
    NativeTextStyle style = GetPainterTextStyle(painter, false).style;
    style.justification = Justification::kDefault;
    VFrameTextEdit& editor = Load(text, rect, {.rich_text = true, .flow = flow}, style);
    for (const TextStyleRun& run : runs) {
        editor.SetSelection(run.range.start, run.range.end);
        editor.SetTextStyle(run.style);
    }
    return editor.GetTextExtent(measuring);
}

void StopTextEditing() {
    gSharedTextEdit.reset();
    NativeTextEdit::UnregisterWindowClass();
}

}  // namespace oldpack
