#pragma once

#include "forms/dialog/dial_orbis.h"

namespace oldpack {

class VArrayBoolean;
class VArrayString;

/// Lets the user tick the bars to show. The flags change in place, also when the dialog is cancelled.
class VToolbarsUserDialog : public VDialOrbis {
public:
    VToolbarsUserDialog(VArrayBoolean& flags, VArrayString& titles)
        : VDialOrbis(nullptr, "ToolbarsUser"), flags_(flags), titles_(titles) {}

private:
    bool PrepareDialog() override;
    std::unique_ptr<VPlugIn> CreateAreaObject(const VObjectName& name, AreaParameters& parameters) override;

    VArrayBoolean& flags_;
    VArrayString& titles_;
};

}  // namespace oldpack
