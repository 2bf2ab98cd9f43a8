#pragma once

#include <vector>

#include "dialogs/links/listed_tables.h"
#include "forms/dialog/dial_orbis.h"

class tsTessera;

/// Asks for the fields whose values are to be copied into the sheet, and lets the user select and sort the
/// records. Does not open when the host has no table.
class tsImportDialog : public VDialOrbis {
public:
    explicit tsImportDialog(const tsTessera& sheet) : VDialOrbis(nullptr, "TSImportFields"), sheet_(sheet) {}

    /// The chosen fields: at least one after an accepted run. The records are those of the last one's table.
    [[nodiscard]] std::vector<HostField> GetFields() const;

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void DoClick(const VObjectName& name, int16_t page, const VFormClick& click) override;

    /// The list's selected row; 0 for none.
    [[nodiscard]] int32_t SelectedRow() const;
    /// Puts the field in place of a row's or, for row 0, at the end, and selects the row.
    void PutField(HostField field, int32_t row);
    void DeleteRow(int32_t row);
    void FillList();
    void UpdateButtons();
    void AcceptIfAllExist();

    const tsTessera& sheet_;
    tsListedTables tables_;
    // With displayed numbers.
    std::vector<HostField> fields_;
    HostField copied_;
};
