/*
 * Keeps the looks of cells in two layers: a style object of the cell's own, and range styles that
 * lie over many cells. A style for a few cells goes to their own objects and one for more to the
 * range styles, after which, unless it comes from stored data, the cells give up what it sets so
 * that it shows. Changes to a cell's own style go through SetCellStyleObject, which forgets cached
 * answers and marks the sheet as modified. The common style of a selection is folded from both
 * layers, the cell's own being the stronger.
 */
#include "host/plugin_strings.h"
#include "model/cells/cell_empty.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/area_command.h"
#include "sheet/content/given_style.h"
#include "sheet/gate/locks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"
#include "values/arrays/string_array.h"
#include "views/commands/command.h"

namespace {

/// A style for more cells than this is kept as a range style.
constexpr uint64_t kMostCellsStyledSingly = 6;

/// The style without the name of a style sheet that does not exist.
tsCellStyle WithKnownStyleSheet(tsCellStyle style, const tsStyleSheetList& style_sheets) {
    if (!style_sheets.FindById(style.style_sheet)) style.style_sheet = kIdNotSet;
    return style;
}

/// The next rows of an empty list, if a program means them with these cells, too. What a person gives to
/// whole columns is there once the rows are, and an Undo takes it back.
tsLastRow* FindNextRows(const tsTessera& sheet, const tsRange& cells) {
    return sheet.Turn().IsProgramAtWork() ? sheet.Links().FindLastRowIn(cells) : nullptr;
}

/// Whether formulas read a text such as 007 as it stands.
tsFlag KeepsTexts(const tsStyleObject* style) {
    return style ? style->GetStyle().formats.forced_text : tsFlag::kNotSet;
}

/// Folds the styles of cells into what they have in common.
class StyleGatherer {
public:
    explicit StyleGatherer(const tsTessera& sheet) : sheet_(sheet) {}

    [[nodiscard]] tsCellStyle Result() const { return common_.value_or(tsCellStyle()); }

    /// `range_style`, which may be null, covers the whole part. True once nothing is common.
    bool AddPart(const tsRange& part, const tsCellStyle* range_style) {
        // If each cell has a style of its own, the range style or default shows nowhere and must
        // stay out of the result. With 4 cells and 4 own styles it is left out; with 3 it is added
        // once for the rest.
        uint64_t styled_cells = 0;
        // Reset for each part, since the same object is merged with another range style in the
        // next one.
        const tsStyleObject* previous = nullptr;
        for (const auto [position, cell] : sheet_.CellsIn(part)) {
            const tsStyleObject* own = OwnStyleOf(cell);
            if (!own) continue;
            ++styled_cells;
            if (own == std::exchange(previous, own)) continue;
            tsCellStyle style = own->GetStyle();
            if (range_style) MergeCellStyle(style, *range_style);
            if (Add(style)) return true;
        }
        if (styled_cells == CellCount(part)) return false;
        return Add(range_style ? *range_style : sheet_.Styles().default_cell);
    }

private:
    bool Add(const tsCellStyle& style) { return sheet_.Styles().AccumulateCommonStyle(style, common_); }

    const tsTessera& sheet_;
    std::optional<tsCellStyle> common_;
};

}  // namespace

tsCellStyle tsTessera::GetCommonStyle(const VCellRangeList& ranges) const {
    const auto gather = [&] {
        StyleGatherer gatherer(*this);
        const auto add_part = [&](const tsRange& part, const tsCellStyle* style) {
            return gatherer.AddPart(part, style);
        };
        for (const tsRange& range : ranges) {
            // True means that nothing is common any more, so the remaining ranges cannot change
            // the result.
            if (styles_.range_styles.ForEachPart(ClipToGrid(range), add_part)) break;
        }
        return gatherer.Result();
    };
    // SetStyleSheetStyle replaces the default by plain assignment, so the default is part of the
    // key. Cells' own styles are not; SetCellStyleObject forgets the answer instead.
    return common_style_.Answer({ranges, GetGridEnd(), styles_.GetFormatRevision(), styles_.default_cell},
                                gather);
}

// Three ids name styles kept outside the list of style sheets. SetStyleSheetStyle has the same
// cases, and the two must stay in step.
const tsCellStyle* tsTessera::GetStyleSheetStyle(uint16_t id) const {
    switch (id) {
        case kStyleIdDefaultCell: return &styles_.default_cell;
        case kStyleIdDefaultHeader: return &styles_.default_header;
        case kStyleIdPrint: return &printing_->Settings().style;
        default: return styles_.style_sheets.GetStyle(id);
    }
}

void tsTessera::SetStyleSheetStyle(uint16_t id, const tsCellStyle& style) {
    switch (id) {
        case kStyleIdDefaultCell: styles_.default_cell = style; break;
        case kStyleIdDefaultHeader: styles_.default_header = style; break;
        case kStyleIdPrint: printing_->Settings().style = style; break;
        default: styles_.style_sheets.SetStyle(id, style);
    }
}

uint16_t tsTessera::GetOrAddStyleSheet(const VStringView& name) {
    const uint16_t id = styles_.style_sheets.GetOrAdd(name);
    UpdateStyleSheetCommand();
    return id;
}

void tsTessera::UpdateStyleSheetCommand() {
    VCommand* command = FindCommand(area_command::kStyleSheet);
    if (!command) return;
    auto choices = std::make_unique<VArrayString>();
    choices->AppendText(MessageText(tsMessage::kNone));
    for (const auto& [id, name] : styles_.style_sheets.GetEntries()) choices->AppendText(name);
    command->SetChoiceList(std::move(choices));
}

void tsTessera::ApplyStyleToRange(const tsRange& range, const tsStyleRef& style, tsStyleSource source) {
    if (tsLastRow* row = FindNextRows(*this, range)) row->ApplyStyle(*this, range, style->GetStyle());
    // The range counts as given, before it is clipped: 2 by 3 cells are styled singly, while a
    // whole column becomes a range style even in a grid of three rows.
    if (CellCount(range) > kMostCellsStyledSingly) {
        styles_.range_styles.ApplyStyle(styles_.default_cell, range, style->GetStyle(), styles_.style_sheets);
        if (source == tsStyleSource::kStoredData) return;
        YieldCellStylesTo(range, style->GetStyle());
        if (KeepsTexts(style.Get()) != tsFlag::kNotSet) ContentChanged(range);
        return;
    }

    const tsCellStyle applied = WithKnownStyleSheet(style->GetStyle(), styles_.style_sheets);
    const tsRange cells = ClipToGrid(range);
    if (cells.IsEmpty()) return;
    tsStyleSharer sharer(style);
    for (int32_t column = cells.left; column <= cells.right; ++column) {
        for (int32_t row = cells.top; row <= cells.bottom; ++row)
            ApplyStyleToCell({column, row}, applied, source, sharer);
    }
}

void tsTessera::ApplyStyleToCell(tsCellPosition cell, tsCellStyle style, tsStyleSource source,
                                 tsStyleSharer& sharer) {
    const bool names_style_sheet = style.style_sheet != kIdNotSet;
    const tsStyleObject* own = OwnStyleOf(GetCell(cell));
    // What the new style leaves open is kept from the cell's own, but a style sheet starts afresh.
    if (own && !names_style_sheet) MergeCellStyle(style, own->GetStyle());

    const tsRangeStyle* covering = styles_.range_styles.FindAt(cell);
    // An edit without a range style beneath is compared with an empty style, so a style that
    // equals the default is still stored as the cell's own.
    const tsCellStyle without = source == tsStyleSource::kStoredData ? styles_.default_cell : tsCellStyle();
    const tsCellStyle& beneath = covering ? covering->style : without;
    // A style sheet replaces whatever else the range style sets.
    if (names_style_sheet ? style == beneath : CellStyleMatches(style, beneath)) {
        return SetCellStyleObject(cell, nullptr);
    }
    if (!own || own->GetStyle() != style) SetCellStyleObject(cell, sharer.ObjectFor(style));
    // Comes last, as `beneath` refers into the range style that is cut here.
    if (covering && names_style_sheet) RemoveRangeStyles(tsRange::OfCell(cell));
}

// A cell's own style is stronger than a range style, so it gives up what the new range style sets.
void tsTessera::YieldCellStylesTo(const tsRange& range, const tsCellStyle& style) {
    const tsCellStyle applied = WithKnownStyleSheet(style, styles_.style_sheets);
    tsStyleSharer sharer;
    for (const auto [position, cell] : CellsIn(range)) {
        const tsStyleObject* own = OwnStyleOf(cell);
        if (!own) continue;
        // A new style sheet clears the cell's own style altogether. Otherwise, in a cell without a
        // style sheet, an own style of bold and red under a new range style of green keeps bold
        // only.
        tsCellStyle kept = applied.style_sheet == kIdNotSet ? own->GetStyle() : tsCellStyle();
        if (kept.style_sheet == kIdNotSet) {
            RemoveCellStyleAttributes(kept, applied);
        } else {
            // What only repeats the default is no range style, and would not undo the cell's style sheet.
            OverlayCellStyle(kept, applied);
        }
        if (kept != own->GetStyle()) {
            // An empty style is kept as no object, which lets AddPart take the cell as unstyled.
            SetCellStyleObject(position, CellStyleIsEmpty(kept) ? nullptr : sharer.ObjectFor(kept));
        }
    }
}

void tsTessera::ApplyStyle(const tsRange& range, const tsCellStyle& style) {
    ApplyStyleToRange(range, MakeRef<tsStyleObject>(style));
}

void tsTessera::ApplyStyleToSelection(const tsCellStyle& style) {
    const tsStyleRef object = MakeRef<tsStyleObject>(style);
    for (tsRange& range : selection_) {
        // `range` is the entry in the selection itself, so narrowing it also narrows what stays
        // selected, unless it is put back at the end.
        const tsRange selected = range;
        range = tsLocks(*this).WithoutTitles(range);
        for (const Axis axis : kBothAxes) {
            const int32_t frozen = IsFrozen() ? settings_.frozen[axis].count : 0;
            // With 2 frozen rows, selected whole columns are styled from row 3 on.
            if (selected.IsWholeLines(Across(axis)))
                range.First(axis) = std::max(range.First(axis), frozen + 1);
        }
        if (style.style_sheet == kNoStyleSheet) RemoveStyleSheet(*this, range);
        ApplyStyleToRange(range, object);
        if (range == selected) continue;
        // Who locks the whole sheet means its titles too. They only keep their look.
        const tsFlag locked = styles_.ResolveCellStyle(style, tsCellStyle()).locked;
        if (locked == tsFlag::kNotSet) continue;
        for (const tsRange& titles : Difference({selected}, {range})) ApplyStyle(titles, {.locked = locked});
        range = selected;  // Unlock Cells means them too, if it is chosen next.
    }
    editor_->SelectionStyleChanged();
}

void tsTessera::RemoveRangeStyles(const tsRange& range, uint32_t mask) {
    // Asked before the attributes are cleared, as nothing would show afterwards that texts had
    // been read as they stand.
    const bool kept_texts =
        styles_.range_styles.ForEachPart(range, [](const tsRange&, const tsCellStyle* style) {
            return style && style->formats.forced_text != tsFlag::kNotSet;
        });
    styles_.range_styles.ClearAttributes(styles_.default_cell, range, mask);
    if (kept_texts) ContentChanged(range);
}

void tsTessera::ClearStyles(const tsRange& range) {
    if (tsLastRow* row = FindNextRows(*this, range)) row->ClearStyles(range);
    RemoveRangeStyles(range);
    // These cells exist, so SetCellStyleObject changes them in place and adds none during the
    // walk.
    for (const auto [position, cell] : CellsIn(range)) SetCellStyleObject(position, nullptr);
}

void tsTessera::SetCellStyleObject(tsCellPosition cell, tsStyleRef style) {
    dependencies_->Memos().Forget(cell);
    common_style_.Forget();
    if (tsCellData* data = GetCellData(cell)) {
        // Compared before the new style is moved in. Formulas need to hear of the cell only if its
        // text now reads otherwise.
        const bool reads_as_before = KeepsTexts(data->GetStyleObject().Get()) == KeepsTexts(style.Get());
        data->SetStyleObject(std::move(style));
        PurgeCell(cell);
        if (!reads_as_before) ContentChanged(tsRange::OfCell(cell));
    } else if (style) {
        // Only a style makes a cell; a null style for an empty place adds nothing.
        VCellView::SetCell(cell, std::make_unique<tsCellEmpty>(std::move(style)));
    }
    SetModified();
}

std::vector<tsStyleCell> tsTessera::SaveCellStyles(const tsRange& range) const {
    std::vector<tsStyleCell> styles;
    for (const auto [position, cell] : CellsIn(range)) {
        // Holds a reference, so the style outlives its removal from the cell.
        if (tsStyleObject* own = OwnStyleOf(cell)) styles.push_back({position, tsStyleRef::Share(own)});
    }
    return styles;
}

void tsTessera::ReorderStylesAfterSort(int32_t first_row, std::span<const int32_t> old_places) {
    if (old_places.empty()) return;
    const auto count = static_cast<int32_t>(old_places.size());
    std::vector<int32_t> new_rows(count);
    // Inverts the order: with old places 3, 1, 2 and first row 5, the old row 7 goes to 5, row 5
    // to 6 and row 6 to 7. The places count from 1 and must each occur once, or a row would be
    // left at 0.
    for (int32_t i = 0; i < count; ++i) new_rows.at(old_places[i] - 1) = first_row + i;

    if (settings_.row_styles_follow_sort) styles_.line_styles[Axis::kRows].Permute(old_places, first_row);
    if (!settings_.cell_styles_follow_sort) return;

    std::vector<tsStyleCell> moved;
    for (const auto [position, cell] :
         CellsIn(tsRange::OfLines(Axis::kRows, first_row, first_row + count - 1))) {
        tsStyleObject* own = OwnStyleOf(cell);
        if (!own) continue;
        moved.push_back({{position.column, new_rows[position.row - first_row]}, tsStyleRef::Share(own)});
        // All styles are lifted before any is put down, or one set into a row still ahead would be
        // moved twice.
        SetCellStyleObject(position, nullptr);
    }
    for (auto& [cell, style] : moved) SetCellStyleObject(cell, std::move(style));
}
