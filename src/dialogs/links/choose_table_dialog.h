#pragma once

#include "dialogs/links/listed_tables.h"
#include "forms/dialog/dial_orbis.h"

/// Asks for one of the host's tables. Does not open when the host has none.
class tsChooseTableDialog : public VDialOrbis {
public:
    explicit tsChooseTableDialog(int16_t preset) : VDialOrbis(nullptr, "TSChooseTable"), table_(preset) {}

    /// The chosen table after an accepted run, else the preset.
    [[nodiscard]] int16_t GetTable() const { return table_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    [[nodiscard]] int16_t SelectedTable() const { return tables_.TableOfRow(GetObjectValue("ListTables")); }

    tsListedTables tables_;
    int16_t table_;
};
