#pragma once

#include <map>
#include <optional>
#include <vector>

#include "model/cells/sheet_change.h"
#include "model/revision.h"
#include "values/strings/text.h"

/// A text by which formulas and language commands designate one cell.
struct tsCellName {
    tsCellPosition cell;
    VText name;
};

/// The names of a sheet's cells, in alphabetical order. Case is ignored, and a cell may have several names.
class tsCellNameList {
public:
    tsCellNameList() = default;
    tsCellNameList(const tsCellNameList& other) : names_(other.names_) {}
    tsCellNameList(tsCellNameList&&) noexcept = default;
    tsCellNameList& operator=(tsCellNameList&&) noexcept = default;

    [[nodiscard]] bool IsEmpty() const { return names_.empty(); }
    [[nodiscard]] uint64_t GetRevision() const { return revision_.Get(); }
    [[nodiscard]] std::vector<tsCellName> GetNames() const;

    [[nodiscard]] std::optional<tsCellPosition> FindCellByName(const VStringView& name) const;
    [[nodiscard]] std::vector<VText> GetNamesOfCell(tsCellPosition cell) const;
    /// The names in the ranges, each once, though ranges may overlap.
    [[nodiscard]] std::vector<tsCellName> GetNamesIn(const VCellRangeList& ranges) const;
    /// The first of the cell's names; empty when it has none.
    [[nodiscard]] VText GetNameOfCell(tsCellPosition cell) const;

    /// Adds a name, and does not check whether it is taken.
    void Add(tsCellName name);
    void RemoveNamesOfCell(tsCellPosition cell);
    void DeleteAll() { *this = {}; }

    /// Follows lines that come or go. The names of deleted cells go.
    void FollowLines(const tsSheetChange& change);
    /// Follows a block. The names of cells that a shift deletes, or that land beyond the grid's last cell
    /// `grid_end`, go.
    void MoveNames(const tsBlockMove& move, tsCellPosition grid_end);

    /// Replaces the list. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

private:
    struct Order {
        using is_transparent = void;

        bool operator()(const VText& a, const VText& b) const;
        /// A name that is looked for may hold wildcards.
        bool operator()(const VText& held, const VStringView& wanted) const;
    };
    using Names = std::multimap<VText, tsCellPosition, Order>;
    using Places = std::multimap<tsCellPosition, Names::const_iterator>;

    Places& GetPlaces() const;
    /// Gives each name the cell `follow(its cell)`, and drops it when that is nothing.
    template <typename Function>
    void FollowCells(Function follow);

    Names names_;
    tsRevision revision_;
    mutable std::optional<Places> places_;  ///< Built by the first search for a cell, then kept in step.
};
