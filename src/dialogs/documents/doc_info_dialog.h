#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"

class tsTessera;

/// Shows the document's information, and stores the edited texts in the sheet when confirmed.
class tsDocInfoDialog : public VDialOrbis {
public:
    explicit tsDocInfoDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    tsTessera& sheet_;
};
