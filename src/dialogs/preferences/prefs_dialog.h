#pragma once

#include <optional>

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
    [[nodiscard]] ColorRef GetGridColor() const;
    /// What has been typed, held to the limits.
    [[nodiscard]] int32_t GetLineCount(Axis axis) const;
    void CorrectLineCount(Axis axis);
    void ApplyLineCount(Axis axis);

    tsTessera& sheet_;
    /// Until the user chooses one, the horizontal and the vertical lines each keep their own.
    std::optional<ColorRef> chosen_color_;
    PerAxis<int32_t> shown_counts_ = {};
};
