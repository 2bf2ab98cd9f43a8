#pragma once

#include <vector>

#include "dialogs/paired_lists.h"
#include "forms/dialog/dial_orbis.h"
#include "model/cells/cell_names.h"

/// A dialog that lists cell names, in their order, beside their cells.
class tsNameListDialog : public VDialOrbis {
protected:
    tsNameListDialog(std::string_view form_name, const tsCellNameList& names)
        : VDialOrbis(nullptr, form_name), names_(names.GetNames()) {}

    [[nodiscard]] static bool IsList(const VObjectName& name) {
        return name == "arNames" || name == "arCells";
    }
    void FillLists();

    /// One for each row of `lists_`.
    std::vector<tsCellName> names_;
    tsPairedLists lists_{*this, "arNames", "arCells"};
};
