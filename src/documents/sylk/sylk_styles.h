#pragma once

#include <vector>

#include "documents/import_target.h"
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
    /// Sizes the columns, after the last record.
    void ApplyColumnWidths();

private:
    struct Font {
        VText name;
        uint16_t id = kIdNotSet;  ///< In the sheet's list, once the font has been used.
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

    /// The font of that number; null for an unknown one.
    [[nodiscard]] Font* FindFont(int32_t number);
    void SetFontId(tsStyleFont& style, Font* font);
    void SetColumnWidths(Field field);
    void SetDefaultColumnWidthInChars(int32_t count);

    tsTessera& sheet_;
    const PictureNumbering numbering_;
    const bool with_formats_;
    std::vector<Font> fonts_;
    tsStyleSharer styles_;
    tsStylingLimit styling_limit_{sheet_};
    static constexpr int32_t kOwnWidth = -1;
    /// The widths in characters. They are applied once, as records may set wide spans again and again.
    std::vector<int32_t> column_widths_;
};

}  // namespace sylk
