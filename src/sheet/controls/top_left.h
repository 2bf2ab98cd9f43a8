#pragma once

#include "core/framework.h"
#include "core/may_run_host.h"
#include "views/frames/frame.h"

class tsTessera;

/// The corner between the two headers. Unless the host takes the event, a click on it selects the whole
/// sheet, and a double click fits the used columns and rows to their contents.
class tsTopLeft final : public VFrame {
public:
    tsTopLeft(VView* pane, tsTessera& sheet) : VFrame(pane), sheet_(sheet) {}

    void Draw(VPainter& painter) override;
    MAY_RUN_HOST bool MouseDown(VClic& click) override;
    MAY_RUN_HOST bool ContextMouseDown(VClic& click) override;

private:
    tsTessera& sheet_;
};
