#pragma once

#include "forms/dialog/dial_orbis.h"
#include "graphics/color.h"
#include "model/cells/range.h"

class tsTessera;

/// Shows and changes the size of a sheet's grid and how the sheet is displayed.
class tsPrefsDialog : public VDialOrbis {
public:
    explicit tsPrefsDialog(tsTessera& sheet) : VDialOrbis(nullptr, "TSPrefs"), sheet_(sheet) {}

private:
    bool PrepareDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ApplyDialog() override;

    void ShowSheet();
    void ShowStandard();
    void ShowGridColor();
    void ChooseGridColor();
    /// What has been typed, held to the limits.
    [[nodiscard]] int32_t GetLineCount(Axis axis) const;
    void CorrectLineCount(Axis axis);
    void ApplyLineCount(Axis axis);

    tsTessera& sheet_;
    /// For the horizontal and the vertical lines. At first that of the horizontal ones.
    ColorRef grid_color_ = 0;
    PerAxis<int32_t> shown_counts_ = {};
};
