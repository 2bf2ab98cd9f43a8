#pragma once

#include "forms/dialog/dial_orbis.h"
#include "host/plugin_strings.h"
#include "sheet/content_flags.h"

class tsTessera;

/// Asks which kinds of cell data to cut, paste or clear.
class tsClipBoardDialog : public VDialOrbis {
public:
    tsClipBoardDialog(tsTessera& sheet, tsMessage prompt);

    /// The chosen kinds, after an accepted run.
    [[nodiscard]] const tsContentFlags& GetChoices() const { return choices_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    tsTessera& sheet_;
    tsMessage prompt_;
    tsContentFlags choices_;
};
