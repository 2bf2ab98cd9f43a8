#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"
#include "views/grid/axis.h"

class tsTessera;

/// Shows the header and footer texts, the margins, the titles and the print flags, and stores them in the
/// sheet when confirmed.
class tsPrintDialog : public VDialOrbis {
public:
    explicit tsPrintDialog(tsTessera& sheet);

private:
    bool PrepareDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    // The first or last title. Columns go by their letters, as in the headers, and take numbers as well.

    void ShowLine(Axis axis, std::string_view object, int32_t line);
    [[nodiscard]] int32_t GetLine(Axis axis, std::string_view object) const;

    tsTessera& sheet_;
};
