#pragma once

#include "model/styles/document_lists.h"
#include "model/styles/range_style_list.h"
#include "model/styles/style_id_list.h"

/// The line in which headers stand: as a column, the row headers; as a row, the column headers.
inline constexpr int32_t kHeaderLine = -1;
inline constexpr int32_t kSecondHeaderRow = -2;

/// Whether the default styles fill the attributes that nothing else sets.
enum class tsStyleDefaults : bool { kWithout, kWith };

/// Every style of a document but those on single cells, and the lists they refer to.
struct tsDocumentStyles {
    tsCellStyle default_cell;
    tsCellStyle default_header;

    tsStyleSheetList style_sheets;
    tsFontNameList fonts;
    tsCustomFormatList custom_formats;
    tsInputFilterList input_filters;

    tsRangeStyleList range_styles;
    PerAxis<tsStyleIDList> line_styles;
    tsStyleIDList column_header_styles;
    tsStyleIDList second_header_styles;

    /// Changes whenever a list does that has a say in how cells show their values.
    [[nodiscard]] uint64_t GetFormatRevision() const;

    /// The style in force at a cell or header, given the cell's own style, if any. The strongest source comes
    /// first: the cell, its row, its column, its range style, the style sheet these name, the default.
    [[nodiscard]] tsCellStyle EffectiveStyle(tsCellPosition cell, const tsStyleObject* own,
                                             tsStyleDefaults defaults) const;

    /// `base` under the chain of style sheets that `style` names, under the style's own attributes. A chain
    /// that comes back to a style sheet ends there.
    [[nodiscard]] tsCellStyle ResolveCellStyle(const tsCellStyle& style, const tsCellStyle& base = {}) const;

    /// Folds what cells with this style look like into `common`, which starts without a value. True once
    /// nothing is common.
    bool AccumulateCommonStyle(const tsCellStyle& style, std::optional<tsCellStyle>& common) const;

    /// The style that a new document starts with. Its font is added to the list; without a name or a size it
    /// is Courier at 9 points.
    [[nodiscard]] tsCellStyle MakeDefaultCellStyle(const VStringView& font_name, uint8_t font_size);
};
