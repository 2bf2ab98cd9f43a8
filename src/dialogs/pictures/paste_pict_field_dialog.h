#pragma once

#include <memory>

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"
#include "host/engine/engine_object.h"

/// Asks for the source of a floating picture: a picture field, or an expression of the host.
class tsPastePictFieldDialog : public VDialOrbis {
public:
    /// `preset` may be null.
    explicit tsPastePictFieldDialog(const VEngineObject* preset);

    /// Null, also after an accepted run, unless the user has chosen something that can be a source.
    [[nodiscard]] std::unique_ptr<VEngineObject> TakeEngineObject() { return std::move(result_); }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ApplyDialog() override;

    bool has_preset_;
    HostField preset_field_;
    std::wstring preset_text_;
    std::unique_ptr<VEngineObject> result_;
};
