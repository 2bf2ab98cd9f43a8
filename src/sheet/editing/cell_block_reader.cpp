#include "core/may_run_host.h"
#include "core/scope_exit.h"
#include "model/cells/cell_move.h"
#include "model/cells/cell_value.h"
#include "model/formula/formula_cell.h"
#include "model/language_error.h"
#include "model/sheet_value.h"
#include "model/stored_data.h"
#include "sheet/content/given_style.h"
#include "sheet/content/open_document.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/cell_block_format.h"
#include "sheet/editing/copied_cells.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/locks.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/store_in_host.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"
#include "views/grid/range_joining.h"

namespace cell_block {
namespace {

tsRange Moved(const tsRange& range, tsCellPosition origin) {
    const tsCellPosition first = MovedCell(range.TopLeft(), origin);
    const tsCellPosition last = MovedCell(range.BottomRight(), origin);
    return {first.column, first.row, last.column, last.row};
}

int32_t Length(const tsRange& range, Axis axis) {
    return range.Last(axis) - range.First(axis) + 1;
}

/// Where a block goes.
struct Target {
    VCellRangeList ranges;  ///< All that the block covers, within the grid.
    tsRange first_tile;     ///< Equals `tiled` unless the block is repeated.
    tsRange tiled;
};

/// Nothing when the block does not suit the selection.
std::optional<Target> ChooseTarget(const tsTessera& sheet, const Content& content, tsCellPosition origin) {
    const auto within_grid = [&](const VCellRangeList& ranges, tsCellPosition offset) {
        VCellRangeList clipped;
        for (const tsRange& range : ranges) {
            if (const tsRange part = sheet.ClipToGrid(Moved(range, offset)); !part.IsEmpty())
                clipped.push_back(part);
        }
        return JoinRanges(clipped);
    };
    const VCellRangeList block = within_grid(content.ranges, origin);
    const VCellRangeList selection = within_grid(sheet.GetSelection(), kNoCell);
    const Target once{block, tsRange::OfCell(origin), tsRange::OfCell(origin)};

    if (selection.empty() || (selection.size() == 1 && selection[0].IsSingleCell())) return once;
    // What the sheet's edge cuts off would be lost without a word where the rest happens to fit.
    const bool sticks_out = std::ranges::any_of(content.cells, [&](const Cell& cell) {
        const auto place = tsRange::OfCell(MovedCell(cell.position, origin));
        return !cell.data->IsEmpty() && sheet.ClipToGrid(place).IsEmpty();
    });
    if (sticks_out) return std::nullopt;
    if (selection.size() != 1 || block.size() != 1) {
        return SymmetricDifference(block, selection).empty() ? std::optional(once) : std::nullopt;
    }
    for (const Axis axis : kBothAxes) {
        if (Length(selection[0], axis) % Length(block[0], axis) != 0) return std::nullopt;
    }
    return Target{selection, block[0], selection[0]};
}

[[nodiscard]] MAY_RUN_HOST bool MayPaste(tsTessera& sheet, const VCellRangeList& cells,
                                         const tsContentFlags& what) {
    const tsEditGate gate(sheet);
    if ((what.values || what.other_contents) && !MayEdit(sheet, gate.WhyNotEnter(cells))) return false;
    return !what.styles || MayEdit(sheet, gate.WhyNotChange(cells));
}

/// Appends what the grid lacks for the cells of a block that is pasted once. One that fills a selection fits
/// it. False if they are locked, which leaves the grid as it is.
[[nodiscard]] MAY_RUN_HOST bool MakeRoom(tsTessera& sheet, const Content& content, tsCellPosition origin,
                                         const tsContentFlags& what) {
    const VCellRangeList& selection = sheet.GetSelection();
    if (selection.size() > 1 || (selection.size() == 1 && !selection[0].IsSingleCell())) return true;
    tsCellPosition last = origin;
    for (const Cell& cell : content.cells) {
        for (const Axis axis : kBothAxes)
            last[axis] = std::max(last[axis], MovedBound(cell.position[axis], origin[axis]));
    }
    if (!sheet.ClipToGrid(tsRange::OfCell(last)).IsEmpty()) return true;
    RequirePossibleCell(last);
    for (const Cell& cell : content.cells) {
        const tsRange place = tsRange::OfCell(MovedCell(cell.position, origin));
        if (!tsLocks(sheet).HasTitles(place) && !MayPaste(sheet, {place}, what)) return false;
    }
    GrowGridToHold(sheet, last);
    return true;
}

/// Turns the ids in the block's styles into those of the document, which gains what it lacks.
class StyleTranslator {
public:
    StyleTranslator(tsTessera& sheet, const Content& content) : styles_(sheet.Styles()), content_(content) {
        style_sheet_ids_.resize(content.style_sheets.size());
        for (size_t i = style_sheet_ids_.size(); i-- > 0;) {
            const auto& [name, style] = content.style_sheets[i];
            const tsCellStyle translated = WithOwnFontAndFormats(style, /*formats=*/true);
            const int32_t known_count = styles_.style_sheets.GetCount();
            style_sheet_ids_[i] = sheet.GetOrAddStyleSheet(name);
            if (styles_.style_sheets.GetCount() > known_count)
                styles_.style_sheets.SetStyle(style_sheet_ids_[i], translated);
        }
    }

    tsCellStyle Translate(const tsCellStyle& stored, bool formats) {
        tsCellStyle style = WithOwnFontAndFormats(stored, formats);
        const size_t index = stored.style_sheet - size_t{1};
        style.style_sheet = index < style_sheet_ids_.size() ? style_sheet_ids_[index] : kIdNotSet;
        return style;
    }

private:
    static void TranslateId(uint16_t& id, const tsTextList& from, tsTextList& to) {
        const VText* text = from.FindById(id);
        id = text ? to.GetOrAdd(*text) : kIdNotSet;
    }

    tsCellStyle WithOwnFontAndFormats(tsCellStyle style, bool formats) {
        TranslateId(style.font.id, content_.fonts, styles_.fonts);
        for (uint16_t* id : {&style.formats.string, &style.formats.boolean, &style.formats.numeric}) {
            if (formats && *id >= kFirstCustomFormat)
                TranslateId(*id, content_.formats, styles_.custom_formats);
        }
        return style;
    }

    tsDocumentStyles& styles_;
    const Content& content_;
    std::vector<uint16_t> style_sheet_ids_;
};

/// Whether the flags take anything of a copied cell.
bool IsPasted(const tsCellData& copied, const tsContentFlags& what) {
    return !copied.IsEmpty() && (what.values || (what.other_contents && copied.IsFormula()));
}

/// What the flags take of a copied cell; null for nothing.
std::unique_ptr<tsCellData> PastedContent(const tsCellData& copied, const tsContentFlags& what) {
    if (!IsPasted(copied, what)) return nullptr;
    if (!copied.IsFormula() || what.other_contents) return copied.Clone();
    const auto& formula = static_cast<const tsCellFormula&>(copied);
    // The text that did not compile is the same at any position.
    if (IsSyntaxError(formula.GetSyntaxError()))
        return std::make_unique<tsCellValue>(std::make_unique<VText>(formula.GetFormulaText(kNoCell)));
    const tsHeldValue::View result = formula.GetOutcome().value;
    return result ? std::make_unique<tsCellValue>(result->Clone()) : nullptr;
}

/// What the host gets for a cell that shows its data: the value, or a formula's result. Null for nothing.
MAY_RUN_HOST std::unique_ptr<VValue> ValueForHost(tsTessera& sheet, tsCellPosition cell,
                                                  const tsCellData& copied, const tsContentFlags& what) {
    const auto pasted = PastedContent(copied, {.values = what.values, .other_contents = false});
    if (!pasted) return nullptr;
    const tsHeldValue::View constant = ConstantIn(pasted.get());
    return constant ? constant->Clone() : pasted->GetValueCopy(sheet, cell);
}

/// Calls `paste` with the origin of each repetition.
template <typename Paste>
MAY_RUN_HOST void ForEachTile(const Target& target, Paste paste) {
    const tsRange& tiled = target.tiled;
    for (int32_t column = tiled.left; column <= tiled.right;
         column += Length(target.first_tile, Axis::kColumns)) {
        for (int32_t row = tiled.top; row <= tiled.bottom; row += Length(target.first_tile, Axis::kRows)) {
            paste(tsCellPosition{column, row});
        }
    }
}

/// The cells tied to the host's data for which the block has something. That goes into the host, as if it
/// were typed, unless nobody may type there. The cells are not emptied before: where the host does not take
/// it, they would stay empty. A copied binding takes the place of another one.
struct RefilledCells {
    std::set<tsCellPosition> all;
    std::vector<tsRange> unfit;  ///< The cells whose data in the host cannot become what the block has.
};

/// `stays_bound` is false where the block takes the place of bound cells.
MAY_RUN_HOST RefilledCells FindRefilledCells(tsTessera& sheet, const Content& content, const Target& target,
                                             const tsContentFlags& what, bool stays_bound) {
    RefilledCells refilled;
    ForEachTile(target, [&](tsCellPosition origin) MAY_RUN_HOST {
        for (const Cell& stored : content.cells) {
            const tsCellData& copied = *stored.data;
            const tsCellPosition cell = MovedCell(stored.position, origin);
            const bool is_linked = sheet.IsLinkedCell(cell);
            const tsCellData* const present = stays_bound || is_linked ? sheet.GetContent(cell) : nullptr;
            if (!present || !present->ShowsHostData() || present->IsReadOnly() || !IsPasted(copied, what))
                continue;
            refilled.all.insert(cell);
            if (!what.values || (copied.ShowsHostData() && !is_linked)) continue;
            const std::unique_ptr<VValue> value = ValueForHost(sheet, cell, copied, what);
            if (value && !IsFitForHost(sheet, cell, *value)) refilled.unfit.push_back(tsRange::OfCell(cell));
        }
    });
    return refilled;
}

/// Puts a block into the sheet, as often as it is asked to.
class Paster {
public:
    Paster(StWrittenCells& written, Content& content, const VCellRangeList& ranges,
           const tsContentFlags& what, const std::set<tsCellPosition>& refilled, tsRecordFinder& records)
        : written_(written),
          sheet_(written.GetSheet()),
          content_(content),
          what_(what),
          refilled_(refilled),
          records_(records),
          spares_titles_(std::ranges::none_of(ranges, std::bind_front(&tsLocks::HasTitles, &locks_))) {
        StyleTranslator translator(sheet_, content_);
        for (tsRangeStyle& entry : content_.range_styles)
            entry.style = translator.Translate(entry.style, what.styles);

        tsStyleRef stored;
        tsStyleRef translated;
        for (const Cell& cell : content_.cells) {
            if (const tsStyleRef& own = cell.data->GetStyleObject(); own && own != stored) {
                stored = own;
                translated = MakeRef<tsStyleObject>(translator.Translate(own->GetStyle(), what.styles));
            }
            cell_styles_.push_back(cell.data->GetStyleObject() && what.styles ? translated : nullptr);
            cell.data->SetStyleObject(nullptr);
        }
    }

    MAY_RUN_HOST void PasteContentsAt(tsCellPosition origin) const {
        for (const Cell& cell : content_.cells) PasteContent(MovedCell(cell.position, origin), *cell.data);
    }

    void PasteLooksAt(tsCellPosition origin) const {
        if (what_.styles) {
            for (const auto& [range, style] : content_.range_styles) {
                const tsRange styled = locks_.WithoutTitles(Moved(range, origin));
                if (IsSpared(styled)) continue;
                sheet_.ApplyStyle(styled, style.style_sheet == kIdNotSet ? style : locks_.KeepOpen(style));
            }
            for (size_t i = 0; i < content_.cells.size(); ++i) {
                const tsCellPosition cell = MovedCell(content_.cells[i].position, origin);
                if (cell_styles_[i] && MayPasteInto(cell)) ApplyOwnStyle(cell, cell_styles_[i]);
            }
        }
        if (!what_.borders) return;
        for (const Axis between : {Axis::kRows, Axis::kColumns}) {
            for (const auto& [line, range] : content_.edges[between])
                sheet_.Edges().SetEdges(between, Moved(range, origin), line);
        }
    }

private:
    /// A copied column fills another one behind its frozen title.
    [[nodiscard]] bool IsSpared(const tsRange& cells) const {
        return spares_titles_ && locks_.HasTitles(cells);
    }
    [[nodiscard]] bool MayPasteInto(tsCellPosition cell) const {
        return cell.column <= sheet_.GetColumnCount() && cell.row <= sheet_.GetRowCount() &&
               !IsSpared(tsRange::OfCell(cell));
    }

    MAY_RUN_HOST void PasteContent(tsCellPosition cell, const tsCellData& copied) const {
        if (!MayPasteInto(cell)) return;
        if (sheet_.IsLinkedCell(cell) || (refilled_.contains(cell) && !copied.ShowsHostData())) {
            if (std::unique_ptr<VValue> value = ValueForHost(sheet_, cell, copied, what_))
                StoreInHost(written_, cell, std::move(value), tsMakeCurrent::kNo, &records_);
        } else if (std::unique_ptr<tsCellData> content = PastedContent(copied, what_)) {
            StoreInSheet(written_, cell, std::move(content));
        }
    }

    void ApplyOwnStyle(tsCellPosition cell, const tsStyleRef& style) const {
        if (style->GetStyle().style_sheet == kIdNotSet)
            return sheet_.ApplyStyleToRange(tsRange::OfCell(cell), style);
        tsCellStyle with_range_style = style->GetStyle();
        MergeCellStyle(with_range_style, GetGivenStyle(sheet_, cell));
        sheet_.ApplyStyle(tsRange::OfCell(cell), locks_.KeepOpen(with_range_style));
    }

    StWrittenCells& written_;
    tsTessera& sheet_;
    tsLocks locks_{sheet_};
    Content& content_;
    const tsContentFlags& what_;
    const std::set<tsCellPosition>& refilled_;
    tsRecordFinder& records_;
    const bool spares_titles_;
    std::vector<tsStyleRef> cell_styles_;
};

/// The cells, range styles and borders of all repetitions. It stops counting beyond `kMostAtOnce` of these.
uint64_t CountPastedItems(const Content& content, const Target& target) {
    const uint64_t tiles = CellCount(target.tiled) / CellCount(target.first_tile);
    return std::min(tiles, kMostAtOnce + 1) *
           (content.cells.size() + content.range_styles.size() + content.edges.horizontal.size() +
            content.edges.vertical.size());
}

/// The host hears of the selection. Its method may move the cells, with which the target goes along.
MAY_RUN_HOST void SelectTarget(tsTessera& sheet, Target& target) {
    const tsCellPosition start = target.tiled.TopLeft();
    const StCellMoves moves(sheet);
    sheet.SetSelectionList(target.ranges, SelectionChange::kReplace, kChooseCell, RedrawMode::kNone);
    const tsCellPosition present = moves.Follow(start).value_or(start);
    const tsCellPosition offset{present.column - start.column, present.row - start.row};
    for (tsRange* range : {&target.first_tile, &target.tiled}) *range = Moved(*range, offset);
    for (tsRange& range : target.ranges) range = sheet.ClipToGrid(Moved(range, offset));
    std::erase_if(target.ranges, [](const tsRange& range) { return range.IsEmpty(); });
}

MAY_RUN_HOST void Paste(StEdit& edit, Content& content, Target& target, const tsContentFlags& what,
                        tsWhenBound bound) {
    tsTessera& sheet = edit.GetSheet();
    const uint64_t item_count = CountPastedItems(content, target);
    RequireManageable(sheet, item_count);
    target.ranges = tsLocks(sheet).WithoutTitles(std::move(target.ranges));
    if (!MayPaste(sheet, target.ranges, what)) return;
    SelectTarget(sheet, target);
    if (!edit.IsStillOpen()) return;
    sheet.MarkChanged();
    tsRecordFinder records(sheet, target.ranges);
    // Linked cells, and a person's bound ones, take its blanks like its values: else a record would be a
    // mixture of two. Hidden cells are in no block, so that its blanks say nothing about those that it meets.
    const RefilledCells refilled =
        FindRefilledCells(sheet, content, target, what, bound == tsWhenBound::kEmpty);
    const tsClearing room{.spared = refilled.all, .bound = bound, .cells = CopiedParts(sheet, target.ranges)};
    // A record is not to be pasted over by halves: blanks would empty its texts and leave its numbers.
    if (!MayClearCells(sheet, what, room) || !MayPasteOver(sheet, refilled.unfit)) return;
    const bool has_content = what.values || what.other_contents;
    if (!edit.Begin(tsObstacle::kNone, has_content ? tsUndoAction::kCellValue : tsUndoAction::kNone)) return;
    const StRecordedLooks looks(sheet.UndoMgr(), target.ranges, what);
    const std::set<int32_t> wrapped_rows = ClearContents(edit, what, room, records);
    const Paster paster(edit, content, target.ranges, what, refilled.all, records);
    for (const tsRange& range : target.ranges) edit.Add(range);
    if (item_count > 0)
        ForEachTile(target, [&](tsCellPosition origin) MAY_RUN_HOST { paster.PasteContentsAt(origin); });
    // After the contents, which are recorded with the locks that they get past.
    ClearLooks(sheet, *room.cells, what);
    if (item_count > 0) {
        ForEachTile(target, [&](tsCellPosition origin) { paster.PasteLooksAt(origin); });
        edit.UpdateReaders();
        if (what.styles && sheet.LineOptions(Axis::kRows).auto_fit) sheet.AutoFitSelectedRows();
    }
    FitRows(sheet, wrapped_rows);
}

std::optional<Content> ReadUnlessDamaged(VStream& stream, tsCellPosition origin) {
    try {
        return ReadContent(stream, origin);
    } catch (const tsLanguageError& error) {
        if (error.Kind() != kErrorDamagedData) throw;
        return std::nullopt;
    }
}

}  // namespace
}  // namespace cell_block

VError ReadCellBlock(StEdit& edit, VStream& stream, const tsContentFlags& what, tsWhenBound bound) {
    tsTessera& sheet = edit.GetSheet();
    if (const VError error = stream.OpenReading()) return error;
    const ScopeExit close([&] { stream.CloseReading(); });
    if (stream.GetUnsignedLong() != cell_block::kMagic) return kErrorNotACellBlock;
    if (stream.GetUnsignedLong() > cell_block::kVersion) return kErrorNewerCellBlock;

    const tsCellPosition origin = cell_block::OriginOf(sheet.GetSelection());
    std::optional<cell_block::Content> content = cell_block::ReadUnlessDamaged(stream, origin);
    if (!content) return kErrorNotACellBlock;
    sheet.Pictures().SelectOnly(nullptr);
    if (!cell_block::MakeRoom(sheet, *content, origin, what)) return kNoError;
    auto target = cell_block::ChooseTarget(sheet, *content, origin);
    if (!target) return kErrorCellBlockShape;
    cell_block::Paste(edit, *content, *target, what, bound);
    return kNoError;
}
