// What takes back how cells look.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "core/may_run_host.h"
#include "model/borders/edge_list.h"
#include "model/styles/document_styles.h"
#include "sheet/content_flags.h"
#include "sheet/sheet_types.h"
#include "sheet/undo/undo_manager.h"

/// The lines around and between the cells of some ranges.
class tsUndoBorder final : public tsUndo {
public:
    tsUndoBorder(tsTessera& sheet, VCellRangeList ranges);
    void NoteAfter(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    VCellRangeList ranges_;
    tsEdgeList former_;  ///< Those of the whole sheet, which cost nothing to keep.
    tsEdgeList left_;
};

/// Why cells get other styles. Those that move take their own along.
enum class tsStyling : uint8_t { kChosen, kWithContents, kOfMovedCells };

/// The range styles, and the cells' own styles, in the selection or in some ranges.
class tsUndoStyle final : public tsUndo {
public:
    explicit tsUndoStyle(tsTessera& sheet);
    tsUndoStyle(tsTessera& sheet, VCellRangeList ranges, tsStyling why = tsStyling::kWithContents);
    void NoteAfter(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    /// Whether the change has locked or opened any cells, and whether it has hidden or shown any contents.
    [[nodiscard]] std::array<bool, 2> FindChangedLocks(const tsTessera& sheet) const;
    /// Whether a person may not take back what the change has locked or opened.
    [[nodiscard]] bool IsGuarded(const tsTessera& sheet) const;
    [[nodiscard]] VCellRangeList FindChangedOwnStyles(const tsTessera& sheet) const;

    VCellRangeList ranges_;
    tsStyling why_;
    tsRangeStyleList former_;  ///< Those of the whole sheet, which cost nothing to keep.
    tsRangeStyleList left_;
    std::vector<tsStyleCell> former_own_;
    std::vector<tsStyleCell> left_own_;
    bool is_programs_own_;                 ///< Whether a program has made the change unasked.
    std::array<bool, 2> guards_;           ///< Whether who made the change could also have opened the cells.
    std::array<bool, 2> changed_locks_{};  ///< As of the change itself.
};

/// Records what a change in its scope makes of the styles and the borders of cells, as far as the flags have
/// it change them.
class StRecordedLooks {
public:
    StRecordedLooks(tsUndoMgr& undo, const VCellRangeList& cells, const tsContentFlags& what = {}) {
        if (what.styles) styles_.emplace(undo, cells);
        if (what.borders) borders_.emplace(undo, cells);
    }

private:
    std::optional<StRecorded<tsUndoStyle>> styles_;
    std::optional<StRecorded<tsUndoBorder>> borders_;
};

/// The list of fonts, where a style may bring a new one.
class tsUndoFontName final : public tsUndo {
public:
    explicit tsUndoFontName(tsTessera& sheet);
    void NoteAfter(tsTessera& sheet);
    std::optional<tsMessage> Run(tsTessera& sheet) override;
    bool IsWorthAStep() const override { return false; }

private:
    tsFontNameList former_;
    tsFontNameList left_;
};

/// The id of a font, which the document's list gets if it lacks it. For a style that cells get next, in the
/// same step of Undo.
uint16_t GetOrAddFont(tsTessera& sheet, const VStringView& name);

/// The default styles, and the lists that styles refer to.
class tsUndoStyleSheet final : public tsUndo {
public:
    /// `is_redo` tells that the change repeats what somebody has done.
    explicit tsUndoStyleSheet(tsTessera& sheet, bool is_redo = false)
        : tsUndo(tsUndoAction::kStyleSheets), is_redo_(is_redo), former_(sheet), left_(former_) {}
    void NoteAfter(tsTessera& sheet) { left_ = Lists(sheet); }
    MAY_RUN_HOST std::optional<tsMessage> Run(tsTessera& sheet) override;

private:
    struct Lists {
        explicit Lists(const tsTessera& sheet);

        std::map<uint16_t, tsCellStyle> defaults;
        tsCustomFormatList formats;
        tsInputFilterList filters;
        tsStyleSheetList style_sheets;
    };

    bool is_redo_;
    Lists former_;
    Lists left_;
};
