#pragma once

#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "values/strings/text.h"

/// A text by which formulas and language commands designate one cell.
struct tsCellName {
    tsCellPosition cell;
    VText name;
};

/// The names of a sheet's cells, in alphabetical order. Case is ignored, and a cell may have several names.
class tsCellNameList {
public:
    [[nodiscard]] const std::vector<tsCellName>& GetNames() const { return names_; }

    [[nodiscard]] std::optional<tsCellPosition> FindCellByName(const VStringView& name) const;
    /// The first of the cell's names; empty when it has none.
    [[nodiscard]] VText GetNameOfCell(tsCellPosition cell) const;

    /// Does not check whether the name is taken.
    void Add(tsCellName name);
    /// `position` counts from 1; nothing happens outside the list.
    void RemoveAt(int32_t position);
    void RemoveNamesOfCell(tsCellPosition cell);
    void DeleteAll() { names_.clear(); }

    void InsertLines(const tsLineSpan& inserted);
    /// The names of deleted cells go.
    void DeleteLines(const tsLineSpan& deleted);
    /// Follows the block `source` to its new top left cell. The names of cells that a shift deletes, or that
    /// land beyond the grid's last cell `grid_end`, go.
    void MoveNames(const tsRange& source, tsCellPosition destination, tsMoveKind kind,
                   tsCellPosition grid_end);

    /// Replaces the list. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

private:
    std::vector<tsCellName> names_;
};
