#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"

/// Warns that a document of an older format is about to be stored in the current one.
class tsCalcConvertDocDialog : public VDialOrbis {
public:
    tsCalcConvertDocDialog() : VDialOrbis(nullptr, "TSConvertDoc") {}

    /// After an accepted run: the user does not want to be warned again.
    [[nodiscard]] bool IsSettledForGood() const { return settled_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void ApplyDialog() override;

    bool settled_ = false;
};
