// The argument types of the sheet's operations on its content.
#pragma once

#include "model/cells/range.h"
#include "model/styles/cell_style.h"
#include "model/styles/style_object.h"
#include "views/commands/command_id.h"

/// How a text is entered. `kAsTyped` makes a formula, a number, a date or a boolean of it where it reads as
/// one, unless the cell keeps entries as text.
enum class tsEntry : bool { kAsTyped, kRaw };

/// Whether the host hears of a changed cell.
enum class tsReport : bool { kNo, kYes };

/// Whether rows grow with what is written into them, if the sheet fits its rows at all.
enum class tsFitRows : bool { kNo, kYes };

/// Where a style comes from. One from stored data leaves the styles of cells alone, and is compared with the
/// default only.
enum class tsStyleSource : bool { kEdit, kStoredData };

/// Whether the frozen panes are laid out again.
enum class tsFrozenLayout : bool { kLeave, kUpdate };

/// Whether Undo and Redo show a cell. Of the many cells of one step only the last needs that.
enum class tsMakeCurrent : bool { kNo, kYes };

/// Whether what a command puts into cells can be undone by itself. What a method does in answer to an edit,
/// or because a person has asked it to, is recorded in any case, and comes and goes with that.
enum class tsOwnUndo : bool { kNo, kYes };

/// Which formulas are computed again.
enum class tsRecalculation : bool {
    kPending,  ///< The volatile cells, and what waits while recalculation is not automatic.
    kAll,
};

/// The styles that are no style sheets, but are named by an id like them.
inline constexpr uint16_t kStyleIdDefaultCell = 0xFFFF;
inline constexpr uint16_t kStyleIdDefaultHeader = 0xFFFE;
inline constexpr uint16_t kStyleIdPrint = 0xFFFD;

/// The width of the columns of a new document.
inline constexpr int32_t kStandardColumnWidth = 108;

/// The last area command that can be repeated on another selection, with what it applied.
struct tsRepeatCommand {
    CommandID command = command_id::kNone;
    int32_t size = 0;        ///< Of columns or rows.
    tsCellStyle style = {};  ///< Of the style commands.
};

/// A cell's own style, with its position.
struct tsStyleCell {
    tsCellPosition cell;
    tsStyleRef style;
};
