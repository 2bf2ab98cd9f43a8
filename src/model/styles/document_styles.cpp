/*
 * Works out which style is in force by laying sources over one another, strongest first: each
 * later source only fills attributes that are still unset. `EffectiveStyle` does so for a position
 * in the document, `ResolveCellStyle` for a loose style and its chain of style sheets.
 * `AccumulateCommonStyle` builds on the latter to compare many cells.
 */
#include "model/styles/document_styles.h"

#include <set>

#include "graphics/looks/look_table.h"

namespace {
constexpr wchar_t kFallbackFontName[] = L"Courier";
constexpr uint8_t kFallbackFontSize = 9;
}  // namespace

tsCellStyle tsDocumentStyles::EffectiveStyle(tsCellPosition cell, const tsStyleObject* own,
                                             tsStyleDefaults defaults) const {
    // Most cells have a single source, which is then only copied.
    const tsCellStyle* style = nullptr;
    // Holds a value only once a second source turns up. From then on `style` points into it, so
    // later checks see the merged attributes.
    std::optional<tsCellStyle> merged;
    const auto fill_from = [&](const tsCellStyle& source) {
        if (!style) {
            style = &source;
            return;
        }
        if (!merged) style = &merged.emplace(*style);
        MergeCellStyle(*merged, source);
    };
    const auto fill_from_object = [&](const tsStyleObject* object) {
        if (object) fill_from(object->GetStyle());
    };

    if (cell.IsCell()) {
        fill_from_object(own);
        fill_from_object(line_styles[Axis::kRows].GetStyleObject(cell.row));
        fill_from_object(line_styles[Axis::kColumns].GetStyleObject(cell.column));
    } else if (cell.row == kHeaderLine) {
        fill_from_object(column_header_styles.GetStyleObject(cell.column));
    } else if (cell.row == kSecondHeaderRow) {
        fill_from_object(second_header_styles.GetStyleObject(cell.column));
    }
    if (const tsRangeStyle* covering = range_styles.FindAt(cell)) fill_from(covering->style);
    // This has to follow the cell, row, column and range, since any of them may supply the style
    // sheet id, and the strongest that names one wins.
    if (style && style->style_sheet != kIdNotSet) {
        if (const tsCellStyle* named = style_sheets.GetStyle(style->style_sheet)) fill_from(*named);
    }
    if (defaults == tsStyleDefaults::kWith) {
        fill_from(cell.column == kHeaderLine || cell.row == kHeaderLine ? default_header : default_cell);
    }
    return style ? *style : tsCellStyle();
}

tsCellStyle tsDocumentStyles::ResolveCellStyle(const tsCellStyle& style, const tsCellStyle& base) const {
    tsCellStyle resolved = style;
    std::set<uint16_t> met;
    // `met` ends a circular chain: with 3 naming 5 and 5 naming 3, both are merged once, and the
    // second 3 stops the loop. `resolved.style_sheet` ends up as the last id reached, here 5.
    for (uint16_t id = style.style_sheet; id != kIdNotSet && met.insert(id).second;) {
        resolved.style_sheet = id;
        const tsCellStyle* named = style_sheets.GetStyle(id);
        if (!named) break;
        MergeCellStyle(resolved, *named);
        id = named->style_sheet;
    }
    MergeCellStyle(resolved, base);
    return resolved;
}

bool tsDocumentStyles::AccumulateCommonStyle(const tsCellStyle& style,
                                             std::optional<tsCellStyle>& common) const {
    const tsCellStyle resolved = ResolveCellStyle(style, default_cell);
    // The first style becomes the common one whole, so only later calls can answer true. Resolving
    // first lets cells agree that get the same look from different sources.
    if (common) return IntersectCellStyle(*common, resolved);
    common = resolved;
    return false;
}

tsCellStyle tsDocumentStyles::MakeDefaultCellStyle(const VStringView& font_name, uint8_t font_size) {
    // The fallback has both a name and a size, so this calls itself once at most.
    if (font_name.IsEmpty() || font_size == 0)
        return MakeDefaultCellStyle(kFallbackFontName, kFallbackFontSize);

    tsCellStyle style;
    style.locked = style.hidden = style.grid_join = style.spell_check = style.fifth_flag = tsFlag::kOff;
    style.wrap = style.formats.forced_text = tsFlag::kOff;
    style.input_filter = 0;
    style.back_color = tsColorPair::Both(kTransparentColor);
    style.font.id = fonts.GetOrAdd(font_name);
    style.font.size = font_size;
    style.font.face.fill(tsFlag::kOff);
    style.font.text_color = tsColorPair::Both(GetLookColor(LookColor::kBlack));
    style.font.zero_color = tsColorPair::Both(GetLookColor(LookColor::kBlue));
    style.font.minus_color = tsColorPair::Both(GetLookColor(LookColor::kRed));
    style.placement = {tsHorizontalAlignment::kByKind, tsVerticalAlignment::kStandard, tsRotation::kNone};
    ResetStyleFormats(style.formats);
    return style;
}

// The maximum shows a change in one list only if that list's new revision exceeds those of all the
// others. Fonts, input filters and header styles are not counted.
uint64_t tsDocumentStyles::GetFormatRevision() const {
    return std::max({style_sheets.GetRevision(), custom_formats.GetRevision(), range_styles.GetRevision(),
                     line_styles[Axis::kColumns].GetRevision(), line_styles[Axis::kRows].GetRevision()});
}
