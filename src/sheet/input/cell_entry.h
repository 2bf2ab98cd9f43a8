#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/may_run_host.h"
#include "core/value.h"
#include "host/engine/answer.h"
#include "host/plugin_strings.h"
#include "model/cells/range.h"
#include "sheet/content/open_document.h"
#include "sheet/links/record_finder.h"

class tsPlacedEntry;
class tsTessera;

/// What somebody sees behind a cell that shows the host's data. Nothing for any other.
using tsSeenRecord = std::optional<VAnswer<tsKnownRecord>>;

/// Why a person cannot type in a cell: it is locked or hidden, or see `WhyNotReplace`. Nothing if they can.
[[nodiscard]] MAY_RUN_HOST std::optional<tsMessage> WhyNotType(tsTessera& sheet, tsCellPosition cell);

/// What a person is entering by hand: for which cell and which record of the host, and how it gets there.
class tsCellEntry {
public:
    explicit tsCellEntry(tsTessera& sheet) : sheet_(sheet) {}

    /// Begins another entry. `content` is what the editor shows at first, or null.
    void Begin(tsCellPosition cell, tsSeenRecord record, const VValue* content);
    [[nodiscard]] tsCellPosition GetCell() const { return cell_; }
    /// Has the entry go along with its cell.
    void SetCell(tsCellPosition cell) { cell_ = cell; }
    /// Whether the cell showed the host's data as the entry began.
    [[nodiscard]] bool IsForHost() const { return record_.has_value(); }
    /// Notes whether the cell is locked as a person's event begins. A method that hears of the event may lock
    /// it before the event ends the edit: the entry was done by then.
    void EventBegins();

    /// Whether `text`, the editor's, is what it has opened with, and would still open with.
    [[nodiscard]] MAY_RUN_HOST bool IsUnchanged(std::wstring_view text) const;
    /// Stores what has been typed. An entry for the host's data goes only to the record for which it was
    /// typed, and none goes into a cell that has been locked meanwhile. False if it is not stored, and the
    /// person has got it back.
    [[nodiscard]] MAY_RUN_HOST bool Store(std::unique_ptr<VValue> value) const;
    /// Puts the value into its cell for whoever writes the sheet out in the midst of typing. False if the
    /// cell would not take it.
    [[nodiscard]] MAY_RUN_HOST bool PutInto(tsPlacedEntry& place, std::unique_ptr<VValue> value);
    /// Whether it was ever put there, so that somebody may have the first half of the entry.
    [[nodiscard]] bool IsWritten() const { return is_written_; }

private:
    /// Why the cell does not take any entry now. Nothing if it does.
    [[nodiscard]] MAY_RUN_HOST std::optional<tsMessage> WhyNotStore() const;
    /// Writes a value into the cell. False if the host or the memory does not take it.
    [[nodiscard]] bool Write(std::unique_ptr<VValue> value) const;

    tsTessera& sheet_;
    tsCellPosition cell_;
    tsSeenRecord record_;
    /// How the editor showed a number, a date or the like at first. It may say less than the cell holds,
    /// which therefore stays as it is if that is the entry, and still how the cell would be shown.
    std::optional<std::wstring> offered_text_;
    bool is_recorded_ = true;  ///< Unless a program had suspended the undo history by then.
    bool was_locked_ = false;  ///< When the last event began.
    bool is_written_ = false;  ///< See `IsWritten`.
};

/// The way on from an entry for the host's data, when that is stored.
///
/// In a linked list, who goes to another row means the record that they see there, and who stays in the row
/// means the record of the entry. The host may sort the list as it saves the entry, so these may have moved.
class tsWayFromEntry {
public:
    /// Notes the records before the entry is stored. `next` is where a key or a click leads, if anywhere.
    MAY_RUN_HOST tsWayFromEntry(tsTessera& sheet, tsCellPosition entered, StPlace& next);

    /// Has the current cell and `next` go along with their records, after the entry has been stored. False if
    /// the person has been told that the record ahead cannot be found.
    MAY_RUN_HOST bool FollowRecords();

private:
    tsTessera& sheet_;
    StPlace entered_;
    StPlace& next_;
    bool is_bound_;         ///< Beside the list, to a field of its current record.
    bool leads_to_record_;  ///< Whether `next` shows another record than the entry's.
    tsKnownRecord record_;  ///< The one to which it leads.
};
