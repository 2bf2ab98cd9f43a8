#pragma once

#include <memory>

#include "forms/dialog/dial_orbis.h"
#include "host/engine/engine_object.h"
#include "sheet/pictures/picture.h"

/// Edits the place, the size, the settings and the source of a floating picture.
class tsPictureDialog : public VDialOrbis {
public:
    tsPictureDialog(tsTessera& sheet, tsPicture& picture);

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    bool TakeEntry() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ApplyDialog() override;

    /// Where a person may not unlock cells, pictures stay locked too.
    [[nodiscard]] bool MayUnlock() const;
    void ShowPlacement();
    void ShowNumber(Name name, const VStringView& format, double value, double minimum, double maximum);
    void TakeSize(Axis axis);
    /// Makes the other side follow this one, if the proportions are to be kept.
    void KeepProportions(Axis axis);
    void ChooseSource();

    tsTessera& sheet_;
    /// The host's program may delete it while the dialog is open.
    VWeakRef<tsPicture> picture_;
    // In unzoomed pixels.
    VRect given_rect_;
    PerAxis<int32_t> position_;
    PerAxis<int32_t> size_;
    PerAxis<int32_t> natural_size_;
    /// The sizes are shown in per cent of the natural ones.
    bool is_relative_ = false;
    /// Has the new source, if one was chosen.
    std::unique_ptr<tsPicture> new_picture_;
};
