#pragma once

#include <vector>

#include "documents/sylk/sylk_cursor.h"
#include "documents/sylk/sylk_pictures.h"
#include "model/borders/border_line.h"
#include "model/styles/style_object.h"

class tsTessera;

namespace sylk {

/// Applies the records of one import that say how the sheet looks.
class StyleReader {
public:
    /// Without `with_formats`, only column widths are applied.
    StyleReader(tsTessera& sheet, PictureNumbering numbering, bool with_formats)
        : sheet_(sheet), numbering_(numbering), with_formats_(with_formats) {}

    void ReadSylkFontRecord(Record& record);
    void ReadSylkFormatRecord(Record& record, Cursor& cursor);

private:
    struct Font {
        VText name;
        uint8_t size = kFontSizeNotSet;
        uint8_t face = 0;
        uint32_t color = 0;
    };

    /// What one format record has said so far.
    struct Format {
        tsRange target;
        std::optional<tsCellStyle> style;
        std::optional<tsBorders> borders;
        int32_t row_points = 0;
        int32_t default_width = 0;

        tsCellStyle& Style() { return style ? *style : style.emplace(); }
    };

    void ReadFormatField(Field field, Format& format);
    void ReadSheetField(Field field, Format& format);
    void ReadStyleLetters(Field field, Format& format);
    void Apply(const Format& format, int32_t row);

    /// Null for an unknown number.
    [[nodiscard]] const Font* FindFont(int32_t number) const;
    void SetFontId(tsStyleFont& style, const Font* font);
    void SetColumnWidths(Field field);
    void SetDefaultColumnWidthInChars(int32_t count);

    tsTessera& sheet_;
    const PictureNumbering numbering_;
    const bool with_formats_;
    std::vector<Font> fonts_;
    tsStyleSharer styles_;
};

}  // namespace sylk
