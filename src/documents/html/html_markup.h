// The markup of an exported page.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "model/borders/border_line.h"
#include "model/styles/cell_style.h"

namespace html {

inline constexpr std::string_view kPageEnd = "</body></html>";
inline constexpr std::string_view kTableEnd = "</table>\r\n";
inline constexpr std::string_view kRowStart = "<tr>\r\n";
inline constexpr std::string_view kRowEnd = "</tr>\r\n";

/// The page's head and the start of its body. An empty title is left out.
[[nodiscard]] std::string PageStart(std::wstring_view title);
[[nodiscard]] std::string TableStart(int32_t column_count);

/// What sets a cell apart from the others of its style. Sizes are pixels.
struct CellFrame {
    int32_t width = 0;
    std::optional<int32_t> height = {};
    tsBorderLine top = {};
    tsBorderLine left = {};
    tsBorderLine right = {};
    tsBorderLine bottom = {};
};

/// Writes the cells of one complete style in the even or in the odd rows.
class CellWriter {
public:
    CellWriter(const tsCellStyle& style, std::wstring_view font_name, bool even_row);

    [[nodiscard]] const tsCellStyle& GetStyle() const { return style_; }
    void Append(std::string& page, const CellFrame& frame, std::wstring_view text) const;

private:
    tsCellStyle style_;
    std::string attributes_;
    std::string before_text_;
    std::string after_text_;
};

}  // namespace html
