#pragma once

#include "core/framework.h"
#include "host/package/package.h"
#include "sheet/shared_state.h"

/// The spreadsheet's package: it makes the areas, runs the language commands and owns what they share.
class tsPackage : public VPackage {
public:
    explicit tsPackage(StartupRecord& startup);
    ~tsPackage() override;

    /// Only resources of a type that is known here, or to the framework, can be loaded.
    bool SwapResource(uint8_t to_native, OSType type, int32_t size, void* data) override;

protected:
    void DoCommand(int32_t selector, void* parameters, void* result) override;
    NewArea DoCreatePlugIn(int32_t kind, AreaParameters& parameters) override;
    NewArea DoCreateDesignPlugIn(int32_t kind, AreaParameters& parameters) override;
    NewArea DoCreateOutputPlugIn(int32_t kind, AreaParameters& parameters) override;
    NewArea DoCreatePrintingPlugIn(int32_t kind, AreaParameters& parameters) override;
    [[nodiscard]] int16_t GetPlugInToolIconID(int32_t kind) const override;

private:
    tsSharedState shared_;
};
