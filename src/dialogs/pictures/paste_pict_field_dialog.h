#pragma once

#include <memory>
#include <optional>

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"
#include "host/engine/engine_object.h"
#include "host/plugin_strings.h"
#include "sheet/pictures/picture.h"

/// Asks for the source of a floating picture: a picture field, or an expression of the host. One that the
/// sheet does not allow, or that gives no picture, is refused with an alert.
class tsPastePictFieldDialog : public VDialOrbis {
public:
    /// `preset` may be null.
    tsPastePictFieldDialog(const tsTessera& sheet, const VEngineObject* preset);

    /// With the chosen source, and what that has given. Null, also after an accepted run, when none was
    /// chosen.
    [[nodiscard]] std::unique_ptr<tsPicture> TakePicture() { return std::move(result_); }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    /// Makes the picture; the answer tells why it cannot be made.
    [[nodiscard]] std::optional<tsMessage> TakeChosenSource();
    /// Null when none is chosen.
    [[nodiscard]] std::unique_ptr<VEngineObject> GetChosenSource();

    const tsTessera& sheet_;
    bool has_preset_;
    HostField preset_field_;
    std::wstring preset_text_;
    std::unique_ptr<tsPicture> result_;
};
