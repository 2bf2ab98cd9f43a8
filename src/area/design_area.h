#pragma once

#include "core/framework.h"
#include "forms/area/design_plug_in.h"
#include "forms/area/plug_in_properties.h"

/// A sheet area's advanced properties, which become its option block.
class tsPlugInProperties final : public VPlugInProperties {
public:
    using VPlugInProperties::VPlugInProperties;

    void ShowDialog() override;
};

/// A sheet area in the host's form editor.
class tsDesignPlugIn final : public VDesignPlugIn {
public:
    using VDesignPlugIn::VDesignPlugIn;

protected:
    void EditProperties(AreaCreationRecord& record) override;
    [[nodiscard]] std::unique_ptr<VPlugInDocMgr> CreateDocMgr() override;
};
