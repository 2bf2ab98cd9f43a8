#pragma once

#include <memory>
#include <optional>

#include "core/value.h"
#include "model/cells/cell_data.h"
#include "model/cells/sheet_change.h"
#include "sheet/links/sources/host_state.h"

class tsTessera;

/// What somebody is still typing, in its cell for as long as the sheet is written out. It is no edit: the
/// history and the host's methods do not hear of it, and at the end the cell is as it was.
class tsPlacedEntry {
public:
    tsPlacedEntry(tsTessera& sheet, tsCellPosition cell) : sheet_(sheet), cell_(cell) {}
    tsPlacedEntry(const tsPlacedEntry&) = delete;
    tsPlacedEntry& operator=(const tsPlacedEntry&) = delete;
    ~tsPlacedEntry();

    /// Has the cell hold this content. Only once.
    void Put(std::unique_ptr<tsCellData> content);
    /// Has the sheet show this in place of what the host has, which does not get it.
    void Show(tsHostState entry);
    /// Makes the row as tall as the entry needs, unless rows keep their heights. Its last lines would be cut
    /// off on paper.
    void GrowRow(int32_t height);

    [[nodiscard]] tsCellPosition GetCell() const { return cell_; }
    /// Goes along with the cell, or ends with it.
    void Follow(const tsSheetChange& change);

private:
    enum class Place : uint8_t { kNone, kSheet, kHost };

    /// Gives the cell the content that is kept here, and keeps the cell's.
    void Exchange();
    void TakeBack();

    tsTessera& sheet_;
    tsCellPosition cell_;
    Place place_ = Place::kNone;
    std::unique_ptr<tsCellData> kept_;
    std::optional<int32_t> row_height_;  ///< That of before, if the row has grown.
};
