#pragma once

#include "area/doc_mgr.h"
#include "forms/area/output_plug_in.h"

/// A sheet area in a list of records, where it has no sheet and shows nothing.
class tsOutputPlugIn final : public VOutputPlugIn {
public:
    using VOutputPlugIn::VOutputPlugIn;

    void Draw(VPainter&) override {}

protected:
    [[nodiscard]] std::unique_ptr<VPlugInDocMgr> CreateDocMgr() override {
        return std::make_unique<tsDocMgr>(nullptr);
    }
};
