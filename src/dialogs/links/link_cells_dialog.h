#pragma once

#include <optional>
#include <vector>

#include "dialogs/paired_lists.h"
#include "forms/dialog/dial_orbis.h"
#include "model/cells/range.h"
#include "sheet/content/open_document.h"
#include "sheet/gate/edit_gate.h"

class tsTessera;

/// Binds single cells to variables and fields, and unbinds them. The sheet changes only on acceptance, as one
/// undo step; the changed cells are noted for `SendCellChangedEvents`.
class tsLinkCellsDialog : public VDialOrbis {
public:
    explicit tsLinkCellsDialog(tsTessera& sheet);

private:
    struct Link {
        tsCellPosition cell;
        std::wstring cell_name;
        std::wstring source_name;
        HostField field;  ///< Not set for a variable.
        bool is_new = false;
    };

    bool PrepareDialog() override;
    bool InitDialog() override;
    bool TakeEntry() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoGainFocus(const VObjectName& name, int16_t page) override;
    void DoAfterKeystroke(const VObjectName& name, int16_t page, const VKeySwitch& key) override;
    void DoDoubleClick(const VObjectName& name, int16_t page, VPoint where) override;
    void ApplyDialog() override;

    /// What somebody may type beside the list.
    struct Entry {
        std::wstring variable;
        std::wstring cell;
    };

    [[nodiscard]] Entry ReadEntry();
    /// The cell's row in the list; 0 without one.
    [[nodiscard]] int32_t RowOfCell(tsCellPosition cell) const;
    [[nodiscard]] bool BindsField() const { return GetObjectValue("t1") == 1; }
    void ShowSelectedLink();
    void ShowSourceKind(bool is_field);
    void ShowTypedCell(bool shown);
    void UpdateAddButton();

    /// The cell that is to be bound; nothing when it cannot be.
    [[nodiscard]] std::optional<tsCellPosition> GetTargetCell() const;
    [[nodiscard]] tsObstacle WhyNotApply() const;
    /// Lists the chosen source for the target cell. False when there is one that could not be bound.
    bool AddLink();
    void InsertLink(Link link);
    void DeleteSelectedLink();
    void DeleteAllLinks();

    tsTessera& sheet_;
    /// All cells are where they were as the dialog opened, until it is confirmed.
    StCellMoves moves_{sheet_};
    tsCellPosition current_cell_;
    /// One for each row of `lists_`, in the order of their cells' names.
    std::vector<Link> links_;
    std::vector<tsCellPosition> unbound_;
    /// What the dialog itself has put there, which a person may change.
    Entry given_;
    tsPairedLists lists_{*this, "arLinkNames", "arLinkCells"};
};
