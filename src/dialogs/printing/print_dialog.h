#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"

class tsTessera;

/// Shows the header and footer texts, the margins, the titles and the print flags, and stores them in the
/// sheet when confirmed.
class tsPrintDialog : public VDialOrbis {
public:
    explicit tsPrintDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    tsTessera& sheet_;
};
