#pragma once

#include "area/sheet_area.h"
#include "core/may_run_host.h"
#include "forms/area/printing_plug_in.h"
#include "sheet/printing/band_printer.h"

/// A sheet area in a form that the host prints. Its sheet lies in an off-screen area of its own, for which
/// its reference stands in language commands.
class tsPrintingPlugIn final : public VPrintingPlugIn {
public:
    tsPrintingPlugIn(int32_t kind, AreaParameters& parameters);
    ~tsPrintingPlugIn() override;

    /// The off-screen area with the sheet; null once the host has had all of those closed.
    [[nodiscard]] tsPlugIn* GetPlugIn() const { return area_.HasClosed() ? nullptr : &area_; }
    [[nodiscard]] tsSheetOwner* AsSheetArea() override { return GetPlugIn(); }

protected:
    [[nodiscard]] std::unique_ptr<VPlugInDocMgr> CreateDocMgr() override;
    MAY_RUN_HOST void InitContent(std::span<const uint8_t> data) override;
    bool BeginPrinting() override { return true; }
    [[nodiscard]] MAY_RUN_HOST int32_t GetPrintHeight(bool is_first_call) override;
    MAY_RUN_HOST void PrintArea(VPainter& painter, VExtent size) override;

private:
    tsPlugIn& area_ = tsPlugIn::MakeOffScreen();
    /// Whoever else disposes of the area leaves it to this object to delete.
    VPlugIn::Use use_{area_};
    tsBandPrinter bands_{*area_.GetSheet()};
};
