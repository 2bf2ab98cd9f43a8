/*
 * Takes back changes of borders, cell styles, fonts and style sheets. Each Undo here copies the
 * state before the change when it is constructed and the state after it in `NoteAfter`, which must
 * come before `Run`. For borders and cell styles, `Run` first brings both copies in line with the
 * present rows and columns. It then compares the sheet with what the change left: what differs has
 * been changed since and stays, and the rest goes back. Each `Run` records its own reversal before
 * it touches the sheet, so that this can be taken back in turn.
 */
#include "sheet/editing/undo_looks.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "sheet/area_command.h"
#include "sheet/content/follow_change.h"
#include "sheet/editing/line_looks.h"
#include "sheet/gate/locks.h"
#include "sheet/tessera.h"

namespace {

/// What keeps persons from cells, and the command with which they take it off.
struct Lock {
    tsFlag tsCellStyle::*flag;
    CommandID opener;
};
constexpr Lock kLocks[] = {{&tsCellStyle::locked, area_command::kUnlockCells},
                           {&tsCellStyle::hidden, area_command::kShowContents}};

// Empty for moved cells, so that `tsUndoStyle` neither compares nor restores own styles for them.
std::vector<tsStyleCell> OwnStylesIn(const tsTessera& sheet, const VCellRangeList& ranges, tsStyling why) {
    std::vector<tsStyleCell> styles;
    if (why == tsStyling::kOfMovedCells) return styles;
    for (const tsRange& range : ranges)
        std::ranges::move(sheet.SaveCellStyles(range), std::back_inserter(styles));
    return styles;
}

// An entry counts as soon as it sets the flag at all, be it on or off.
bool KeepsTexts(const tsRangeStyleList& styles) {
    bool any = false;
    styles.GetEntries().ForEach(
        [&](const tsRangeStyle& entry) { any |= entry.style.formats.forced_text != tsFlag::kNotSet; });
    return any;
}

/// What of the ranges is outside these. They may overlap.
VCellRangeList PartsLeft(const VCellRangeList& ranges, const VCellRangeList& changed) {
    // If a range covers columns 1 to 3 of a row and column 2 has changed since, columns 1 and 3
    // are left. Each range is cut by itself, so a cell in two ranges comes out twice, which does
    // no harm to callers that copy by range.
    VCellRangeList left;
    for (const tsRange& range : ranges)
        std::ranges::move(Difference({range}, changed), std::back_inserter(left));
    return left;
}

/// What styles have of the document's lists. Cells may have got a new font or format from a program too, and
/// would lose it with the list's entry.
struct UsedIds {
    std::set<uint16_t> fonts;
    std::set<uint16_t> formats;
    std::set<uint16_t> filters;
};

// Goes through every place here that holds a style: the standard styles, style sheets, ranges,
// lines, headers and the cells' own. A new place for styles must be added too, or `TakeBack` would
// not learn that its fonts, formats and filters are in use.
UsedIds FindUsedIds(const tsTessera& sheet) {
    const tsDocumentStyles& styles = sheet.Styles();
    UsedIds used;
    const auto note = [&](const tsCellStyle& style) {
        used.fonts.insert(style.font.id);
        used.formats.insert({style.formats.numeric, style.formats.string, style.formats.boolean});
        used.filters.insert(style.input_filter);
    };
    for (const uint16_t standard : {kStyleIdDefaultCell, kStyleIdDefaultHeader, kStyleIdPrint})
        note(*sheet.GetStyleSheetStyle(standard));
    for (const auto& [id, name] : styles.style_sheets.GetEntries()) note(*styles.style_sheets.GetStyle(id));
    styles.range_styles.GetEntries().ForEach([&](const tsRangeStyle& entry) { note(entry.style); });
    for (const tsStyleIDList* list : {&styles.line_styles[Axis::kColumns], &styles.line_styles[Axis::kRows],
                                      &styles.column_header_styles, &styles.second_header_styles}) {
        for (const auto& [line, style] : list->GetEntries()) note(style->GetStyle());
    }
    for (const auto& [cell, style] : sheet.SaveCellStyles()) note(style->GetStyle());
    return used;
}

/// Has a list that an Undo keeps, and the cells that it speaks of, go by the present lines.
template <typename List>
void FollowSince(tsTessera& sheet, const tsUndo& undo, VCellRangeList& ranges,
                 std::initializer_list<List*> lists) {
    // The ranges and the lists have to follow the same changes, as they are compared with each
    // other and with the present sheet afterwards.
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(undo);
    ranges = RangesAfter(std::move(ranges), changes);
    for (List* list : lists) FollowLines(*list, changes);
}

}  // namespace

tsUndoBorder::tsUndoBorder(tsTessera& sheet, VCellRangeList ranges)
    : tsUndo(tsUndoAction::kBorders), ranges_(std::move(ranges)), former_(sheet.Edges()) {}

void tsUndoBorder::NoteAfter(tsTessera& sheet) {
    left_ = sheet.Edges();
}

std::optional<tsMessage> tsUndoBorder::Run(tsTessera& sheet) {
    FollowSince(sheet, *this, ranges_, {&former_, &left_});
    // This looks at the whole sheet, not only at the ranges of this Undo, which is what allows the
    // choice between the two ways of restoring below.
    const VCellRangeList changed = sheet.Edges().FindDifferences(left_);
    const VCellRangeList ranges = PartsLeft(ranges_, changed);
    // Everything has been changed since, so nothing is restored and no step is recorded.
    if (ranges.empty()) return {};
    const StRecorded<tsUndoBorder> recorded(sheet.UndoMgr(), ranges_);
    // If nothing differs anywhere, the whole former list is right for the whole sheet. Otherwise
    // it would also overwrite later changes, so only the untouched parts are copied.
    if (changed.empty()) {
        sheet.Edges() = former_;
    } else {
        for (const tsRange& range : ranges) sheet.Edges().CopyFrom(former_, range);
    }
    sheet.MarkChanged();
    return {};
}

tsUndoStyle::tsUndoStyle(tsTessera& sheet) : tsUndoStyle(sheet, sheet.GetSelection(), tsStyling::kChosen) {}

// `ranges_` is declared before `former_own_` and so is filled by the time `OwnStylesIn` reads it.
// The parameter has been moved from by then and must not be used in its place.
tsUndoStyle::tsUndoStyle(tsTessera& sheet, VCellRangeList ranges, tsStyling why)
    : tsUndo(tsUndoAction::kStyle),
      ranges_(std::move(ranges)),
      why_(why),
      former_(sheet.Styles().range_styles),
      former_own_(OwnStylesIn(sheet, ranges_, why)),
      is_programs_own_(sheet.Turn().IsProgramByItself() && !sheet.UndoMgr().IsRunning()) {
    // Notes for each lock whether it could have been opened at the time of the change: either its
    // command was allowed, or the style was chosen while locks did not hold. The distance from the
    // start of `kLocks` is the index here and in `changed_locks_`.
    for (const Lock& lock : kLocks)
        guards_[&lock - kLocks] = (why == tsStyling::kChosen && !sheet.Turn().DoLocksHold()) ||
                                  sheet.IsAreaCommandAllowed(lock.opener);
}

void tsUndoStyle::NoteAfter(tsTessera& sheet) {
    left_ = sheet.Styles().range_styles;
    left_own_ = OwnStylesIn(sheet, ranges_, why_);
    // Has to come last, since it compares the former styles with the two copies just taken.
    changed_locks_ = FindChangedLocks(sheet);
}

// Compares the former with the left styles by the locks that result once style sheets and the
// default cell are resolved. As it resolves them by the present style sheets, a later call can
// give another answer than the one kept in `changed_locks_`.
std::array<bool, 2> tsUndoStyle::FindChangedLocks(const tsTessera& sheet) const {
    const tsDocumentStyles& styles = sheet.Styles();
    const tsCellStyle no_style;
    std::array<bool, 2> changed{};
    const auto compare = [&](const tsCellStyle* former, const tsCellStyle* left) {
        const tsCellStyle& one = former ? *former : no_style;
        const tsCellStyle& other = left ? *left : no_style;
        // Resolving is spared where both styles have the same flags and the same style sheet, as
        // their locks then come out alike.
        if (one.locked == other.locked && one.hidden == other.hidden && one.style_sheet == other.style_sheet)
            return;
        const tsCellStyle shown = styles.ResolveCellStyle(one, styles.default_cell);
        const tsCellStyle shown_after = styles.ResolveCellStyle(other, styles.default_cell);
        // Only `kOn` counts as locked or hidden. Going from `kNotSet` to `kOff` is therefore no
        // change, but going from either to `kOn` is.
        for (const Lock& lock : kLocks)
            changed[&lock - kLocks] |=
                (shown.*lock.flag == tsFlag::kOn) != (shown_after.*lock.flag == tsFlag::kOn);
    };
    // Cuts each range where the former style changes, and each of these parts again where the left
    // style does, so that one comparison serves for a whole part.
    for (const tsRange& range : ranges_) {
        former_.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* former) {
            return left_.ForEachPart(part, [&](const tsRange&, const tsCellStyle* left) {
                compare(former, left);
                return false;
            });
        });
    }
    // Index 0 is the former and index 1 the left style. A new entry starts with two null pointers,
    // so a side that stays null marks a cell that had no style of its own then.
    std::map<tsCellPosition, std::array<const tsCellStyle*, 2>> cells;
    const auto note = [&](size_t side, const std::vector<tsStyleCell>& own) {
        for (const auto& [cell, style] : own) cells[cell][side] = &style->GetStyle();
    };
    note(0, former_own_);
    note(1, left_own_);
    // A cell without a style of its own has that of its range.
    for (auto& [cell, own] : cells) {
        for (const size_t side : {0, 1}) {
            if (own[side]) continue;
            const tsRangeStyle* beneath = (side == 0 ? former_ : left_).FindAt(cell);
            if (beneath) own[side] = &beneath->style;
        }
        compare(own[0], own[1]);
    }
    return changed;
}

// Refuses in two cases: a lock would change now that the change itself did not touch, or whoever
// made the change could open the cells then and the command is forbidden now. If the lock could
// not be opened even then, as with locked cells that came with contents, the change may still be
// taken back.
bool tsUndoStyle::IsGuarded(const tsTessera& sheet) const {
    if (!sheet.Turn().DoLocksHold()) return false;
    const std::array<bool, 2> changed = FindChangedLocks(sheet);
    return std::ranges::any_of(kLocks, [&](const Lock& lock) {
        const size_t index = &lock - kLocks;
        // A program may have locked a style sheet since that the cells have got.
        return changed[index] &&
               (!changed_locks_[index] || (guards_[index] && !sheet.IsAreaCommandAllowed(lock.opener)));
    });
}

std::optional<tsMessage> tsUndoStyle::Run(tsTessera& sheet) {
    // Comes before anything is altered, so that a refusal leaves this Undo and the sheet as they
    // were. The check can do without `FollowSince`, as it compares only the two copies, which
    // still go by the same lines.
    if (IsGuarded(sheet)) return tsMessage::kCellsAreLocked;
    FollowSince(sheet, *this, ranges_, {&former_, &left_});
    for (std::vector<tsStyleCell>* styles : {&former_own_, &left_own_}) {
        for (tsStyleCell& entry : *styles)
            entry.cell = PositionAfter(entry.cell, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
        std::erase_if(*styles, [](const tsStyleCell& entry) { return !entry.cell.IsCell(); });
    }
    tsRangeStyleList& present = sheet.Styles().range_styles;
    // Collects what has to stay: ranges whose style differs from what the change left, then cells
    // whose own style does.
    VCellRangeList changed = present.FindDifferences(left_);
    std::ranges::move(FindChangedOwnStyles(sheet), std::back_inserter(changed));
    // A lock that came with a block which a program has pasted holds like one that it sets.
    if (is_programs_own_) {
        // What `FindOpen` leaves out of a range is locked, and counts as changed so that it keeps
        // its present look.
        for (const tsRange& range : ranges_)
            std::ranges::move(Difference({range}, tsLocks(sheet).FindOpen(range)),
                              std::back_inserter(changed));
    }
    const VCellRangeList ranges = PartsLeft(ranges_, changed);
    if (ranges.empty()) return {};
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), ranges_, why_);
    if (changed.empty()) {
        present = former_;
    } else {
        for (const tsRange& range : ranges) present.CopyFrom(former_, range);
    }
    const auto is_as_left = [&](tsCellPosition cell) {
        return std::ranges::none_of(changed, [&](const tsRange& range) { return range.Contains(cell); });
    };
    // The own styles that the change left go first and the former ones come after. In the other
    // order, a cell with an own style both before and after would lose the one just restored.
    for (const auto& [cell, style] : left_own_) {
        if (is_as_left(cell)) sheet.SetCellStyleObject(cell, nullptr);
    }
    for (const auto& [cell, style] : former_own_) {
        if (is_as_left(cell)) sheet.SetCellStyleObject(cell, style);
    }
    // Formulas read some texts otherwise in cells that keep entries as texts.
    if (KeepsTexts(former_) || KeepsTexts(left_)) {
        // Either state is reason enough, since texts are read anew both when the setting comes and
        // when it goes.
        for (const tsRange& range : ranges) sheet.ContentChanged(range);
    }
    sheet.MarkChanged();
    return {};
}

// Styles are compared by value, so an equal style in another object is no change. If cells 1 and 2
// had own styles after the change and 2 and 3 have them now, with 2 unaltered, then 3 is reported
// as new and 1, still in the map at the end, as lost.
VCellRangeList tsUndoStyle::FindChangedOwnStyles(const tsTessera& sheet) const {
    std::map<tsCellPosition, const tsStyleObject*> left;
    for (const auto& [cell, style] : left_own_) left[cell] = style.Get();
    const std::vector<tsStyleCell> present = OwnStylesIn(sheet, ranges_, why_);
    VCellRangeList changed;
    for (const auto& [cell, style] : present) {
        const auto then = left.find(cell);
        const bool is_as_left = then != left.end() && then->second->GetStyle() == style->GetStyle();
        if (!is_as_left) changed.push_back(tsRange::OfCell(cell));
        if (then != left.end()) left.erase(then);
    }
    for (const auto& [cell, style] : left) changed.push_back(tsRange::OfCell(cell));
    return changed;
}

tsUndoFontName::tsUndoFontName(tsTessera& sheet)
    : tsUndo(tsUndoAction::kNone), former_(sheet.Styles().fonts), left_(former_) {}

void tsUndoFontName::NoteAfter(tsTessera& sheet) {
    left_ = sheet.Styles().fonts;
}

std::optional<tsMessage> tsUndoFontName::Run(tsTessera& sheet) {
    // With equal counts the change has added no font, which is the usual case when a style names a
    // known one.
    if (former_.GetCount() == left_.GetCount()) return {};
    const StRecorded<tsUndoFontName> recorded(sheet.UndoMgr());
    sheet.Styles().fonts.TakeBack(former_, left_, FindUsedIds(sheet).fonts);
    return {};
}

uint16_t GetOrAddFont(tsTessera& sheet, const VStringView& name) {
    // The return value is computed before `recorded` goes out of scope, so the new font falls
    // within the recorded change.
    const StRecorded<tsUndoFontName> recorded(sheet.UndoMgr());
    return sheet.Styles().fonts.GetOrAdd(name);
}

tsUndoStyleSheet::Lists::Lists(const tsTessera& sheet)
    : formats(sheet.Styles().custom_formats),
      filters(sheet.Styles().input_filters),
      style_sheets(sheet.Styles().style_sheets) {
    for (const uint16_t id : {kStyleIdDefaultCell, kStyleIdDefaultHeader, kStyleIdPrint})
        defaults[id] = *sheet.GetStyleSheetStyle(id);
}

// Takes back each part only as far as it is still as the change left it or no longer needed. The
// style sheets must go before the ids in use are gathered, because `FindUsedIds` counts what they
// refer to.
std::optional<tsMessage> tsUndoStyleSheet::Run(tsTessera& sheet) {
    using namespace area_command;
    // Whoever may not open the dialog gets round no lock by a change of it from before.
    if (sheet.Turn().DoLocksHold() && !sheet.IsAreaCommandAllowed(kDefaultStyles))
        return tsMessage::kCellsAreLocked;
    // The flag flips with each run: the reversal of a first change is a redo, and the reversal of
    // that is none.
    const StRecorded<tsUndoStyleSheet> recorded(sheet.UndoMgr(), !is_redo_);
    for (const auto& [id, style] : former_.defaults) {
        // A default style that has been set anew since differs from the left one and is kept.
        if (*sheet.GetStyleSheetStyle(id) == left_.defaults[id]) sheet.SetStyleSheetStyle(id, style);
    }
    if (former_.defaults != left_.defaults)
        SetHeaderSizes(sheet, sheet.GetHeaderSizes(sheet.GetZoomFactor()));
    tsDocumentStyles& styles = sheet.Styles();
    // First, as a new style sheet may be all that needs the others.
    styles.style_sheets.TakeBack(former_.style_sheets, left_.style_sheets, {});
    // What somebody has deleted goes again, though cells have it.
    const UsedIds used = is_redo_ ? UsedIds() : FindUsedIds(sheet);
    styles.custom_formats.TakeBack(former_.formats, left_.formats, used.formats);
    styles.input_filters.TakeBack(former_.filters, left_.filters, used.filters);
    sheet.UpdateStyleSheetCommand();
    sheet.MarkChanged();
    return {};
}
