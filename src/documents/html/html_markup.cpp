/*
 * Builds the HTML for pages, tables and cells as strings. A `CellWriter` prepares all that depends
 * on the style alone once, in three pieces, and `Append` puts a cell's size, borders and text
 * between them. The pieces only make a valid cell in that order, because the second one starts by
 * closing the opening tag.
 */
#include "documents/html/html_markup.h"

#include <algorithm>

#include "core/framework.h"
#include "values/intl/html_text.h"

namespace html {
namespace {

struct FaceTag {
    tsFaceTrait trait;
    std::string_view opening;
    std::string_view closing;
};
constexpr FaceTag kFaceTags[] = {
    {kFaceBold, "<b>", "</b>"}, {kFaceItalic, "<i>", "</i>"}, {kFaceUnderline, "<u>", "</u>"}};

std::string FontSizeOf(uint16_t points) {
    // Gives the first size whose limit is not below the points: 9 points go to the limit 10 and
    // become size 2, and anything above 24 becomes size 7.
    constexpr uint16_t kLargestOfEachSize[] = {8, 10, 12, 14, 18, 24};
    return std::to_string(std::ranges::lower_bound(kLargestOfEachSize, points) - kLargestOfEachSize + 1);
}

/// For a value between apostrophes.
std::string AttributeText(std::wstring_view text) {
    std::string escaped;
    // An apostrophe in a font name would otherwise end the attribute early.
    for (const char byte : TextToHtml(text)) byte == '\'' ? escaped += "&#39;" : escaped += byte;
    return escaped;
}

std::string NameOf(tsHorizontalAlignment alignment) {
    using enum tsHorizontalAlignment;
    return alignment == kCenter ? "center" : alignment == kRight ? "right" : "left";
}

std::string NameOf(tsVerticalAlignment alignment) {
    using enum tsVerticalAlignment;
    return alignment == kTop ? "top" : alignment == kMiddle ? "center" : "bottom";
}

void AppendBorder(std::string& declarations, std::string_view side, const tsBorderLine& line) {
    constexpr uint32_t kBlack = 0;
    if (line.style == kBorderNone || line.style > kBorderLastStyle) return;
    // Up to `kBorderThickest` the style's number is its width in pixels; later styles get one
    // pixel, or the word "double" without a width.
    const int width = line.style <= kBorderThickest ? line.style : 1;
    const uint32_t color = GetBorderColorCode(line);
    declarations.append("border-").append(side).append(": ");
    declarations += IsDoubleBorderStyle(line.style) ? "double " : std::to_string(width) + "px solid ";
    // A line without a color of its own is drawn black.
    declarations.append(ColorToHtml(color == kColorNotSet ? kBlack : color)).append(";");
}

}  // namespace

std::string PageStart(std::wstring_view title) {
    std::string start =
        "<html>\r\n<head>\r\n"
        "<meta http-equiv=Content-Type content=\"text/html; charset=windows-1252\">\r\n"
        "<meta name=Generator content=\"Tessera\">";
    if (!title.empty()) start.append("<title>").append(TextToHtml(title)).append("</title>");
    return start + "</head><body>\r\n";
}

std::string TableStart(int32_t column_count) {
    return "<table cellpadding=0 cellspacing=0 border=0 cols=" + std::to_string(column_count) + ">\r\n";
}

CellWriter::CellWriter(const tsCellStyle& style, std::wstring_view font_name, bool even_row) : style_(style) {
    // Picks the color for one row parity, which is why a writer must not serve rows of the other.
    const auto color_of = [&](const tsColorPair& pair) {
        return ColorToHtml(pair.ForRow(even_row), HtmlQuoting::kQuoted);
    };
    attributes_ = " bgcolor=" + color_of(style.back_color) + " valign=\"" +
                  NameOf(style.placement.GetVerticalAlignment()) + '"';
    // The leading `>` ends the `<td` tag that `Append` leaves open for the border style.
    before_text_ = "><p align=\"" + NameOf(style.placement.horizontal) + "\"><font face='" +
                   AttributeText(font_name) + "' size=" + FontSizeOf(style.font.size) +
                   " color=" + color_of(style.font.text_color) + '>';
    after_text_ = "</font></p></td>\r\n";
    for (const FaceTag& tag : kFaceTags) {
        if (style.font.face[tag.trait] != tsFlag::kOn) continue;
        before_text_ += tag.opening;
        // Closing tags go in front of the earlier ones so that they nest: bold and italic open as
        // `<b><i>` and close as `</i></b>`, still inside the font tag. This needs `after_text_` to
        // be set before the loop.
        after_text_.insert(0, tag.closing);
    }
}

// Adds to what `page` already holds, so a caller that wants one cell alone clears it first.
void CellWriter::Append(std::string& page, const CellFrame& frame, std::wstring_view text) const {
    std::string borders;
    AppendBorder(borders, "top", frame.top);
    AppendBorder(borders, "left", frame.left);
    AppendBorder(borders, "right", frame.right);
    AppendBorder(borders, "bottom", frame.bottom);

    page.append("<td width=").append(std::to_string(frame.width));
    // Left out when the frame has none, as another cell of the row can set it.
    if (frame.height) page.append(" height=").append(std::to_string(*frame.height));
    page += attributes_;
    if (!borders.empty()) page.append(" style= \"").append(borders).append("\"");
    page += before_text_;
    // Some browsers draw no border around nothing.
    page += text.empty() && !borders.empty() ? "&nbsp;" : TextToHtml(text);
    page += after_text_;
}

}  // namespace html
