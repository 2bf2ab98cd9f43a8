#pragma once

#include <vector>

#include "views/frames/view.h"

namespace oldpack {

class VProgressIndicator;
class VResourceFile_rw;

/// The strip along the bottom of a dock view: one group of controls from the left and one from the right.
/// It only displays, and takes no clicks.
class VStatusBar : public VView {
public:
    /// From an 'XBAR' resource, in which an 'XTAB' item starts the right group. It becomes the status bar
    /// of its parent, a dock view.
    VStatusBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id);

    void SetFlat(bool flat);
    /// Writes whether the bar is shown into its resource.
    virtual void SaveState(VResourceFile_rw& file);

    /// Puts an indicator in place of the left group, titled by an item of a string list.
    void ShowProgress(VResourceFile_base* file, int16_t list, int16_t item, int32_t total);
    void SetProgress(int32_t increment);
    void HideProgress();

    void LayoutItems();
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void RemoveSubFrame(VFrame& frame) override;
    void Draw(VPainter& painter) override;
    bool DispatchClick(VClic&) override { return true; }

private:
    [[nodiscard]] int32_t RowHeight() const;

    std::vector<VFrame*> left_group_;
    /// The first is the rightmost.
    std::vector<VFrame*> right_group_;
    VWeakRef<VProgressIndicator> indicator_;
};

}  // namespace oldpack
