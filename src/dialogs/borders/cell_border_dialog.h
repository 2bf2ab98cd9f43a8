#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"
#include "model/borders/border_line.h"
#include "views/frames/weak_ref.h"

class tsBorderChooser;
class tsBorderViewer;

/// Lets the user change the six border lines of the selection.
class tsCellBorderDialog : public VDialOrbis {
public:
    /// `spans` tells whether the selection has several columns, and several rows.
    tsCellBorderDialog(const tsBorders& borders, PerAxis<bool> spans);

    [[nodiscard]] const tsBorders& GetBorders() const { return edited_; }

private:
    bool PrepareDialog() override;
    std::unique_ptr<VPlugIn> CreateAreaObject(const VObjectName& name, AreaParameters& parameters) override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    /// Draws and erases lines, given as `tsBorderSide` bits. The other lines stay.
    void ApplyPreset(uint8_t drawn_sides, uint8_t erased_sides);
    [[nodiscard]] bool HasSides(uint8_t sides) const;
    [[nodiscard]] tsBorderLine CurrentLineFor(tsBorderSide side) const;

    tsBorders given_;
    tsBorders edited_;
    PerAxis<bool> spans_;
    VWeakRef<tsBorderChooser> chooser_;
    VWeakRef<tsBorderViewer> viewer_;
};
