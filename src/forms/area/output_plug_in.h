#pragma once

#include "forms/area/passive_plug_in.h"

namespace oldpack {

/// An area where the host shows a form without taking input, as in a list of records.
class VOutputPlugIn : public VPassivePlugIn {
public:
    VOutputPlugIn(int32_t kind, AreaParameters& parameters)
        : VPassivePlugIn(kind, AreaRole::kOutput, parameters) {}

    /// A grid of coordinates.
    void Draw(VPainter& painter) override;

protected:
    void RouteEvent(AreaParameters& parameters) override;

private:
    void DrawUpdate(const HostRect& bounds);
};

}  // namespace oldpack
