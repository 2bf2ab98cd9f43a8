#pragma once

#include "forms/area/passive_plug_in.h"

namespace oldpack {

/// An area in a form that the host prints, on a printer or into a picture. The host asks how tall it still
/// is and gives it one band after another. The host measures in points, the hooks in pixels of the screen.
class VPrintingPlugIn : public VPassivePlugIn {
public:
    VPrintingPlugIn(int32_t kind, AreaParameters& parameters)
        : VPassivePlugIn(kind, AreaRole::kPrinting, parameters) {}

protected:
    void RouteEvent(AreaParameters& parameters) override;

    /// Prepares the printing; false when there is nothing to print.
    virtual bool BeginPrinting() = 0;
    /// The height of what is left to print. `is_first_call` asks to start over.
    [[nodiscard]] virtual int32_t GetPrintHeight(bool is_first_call) = 0;
    /// Draws the next band, from (0, 0) on, into a frame of that size.
    virtual void PrintArea(VPainter& painter, VExtent size) = 0;

private:
    void PrintBand(const HostRect& bounds);
    void PrintOnDevice(mac::Port port, const HostRect& bounds, VExtent size);

    bool is_first_call_ = true;
};

}  // namespace oldpack
