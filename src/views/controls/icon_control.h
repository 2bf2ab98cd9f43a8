#pragma once

#include <memory>
#include <vector>

#include "graphics/shapes/icon.h"
#include "views/controls/control.h"

namespace oldpack {

/// Shows the icon that belongs to its command's value, and a title if it has one.
class VIconControl : public VControl {
public:
    explicit VIconControl(VView* parent) : VControl(parent) {}
    /// From an 'XICO' resource.
    VIconControl(VView* parent, const VControlSource& source);

    /// 0 when no entry has the value.
    [[nodiscard]] int16_t CurrentIconID() const;

    VFrame* Clone(VView* parent) const override { return CloneAs<VIconControl>(parent); }
    void CopyFrom(const VFrame& model) override;
    void Draw(VPainter& painter) override;

private:
    struct Entry {
        int16_t value;
        int16_t icon_id;
    };

    /// Null when no entry has the value. It is loaded only when it is another than the last time.
    VIcon* CurrentIcon();
    [[nodiscard]] VExtent MeasureContent(VPainter& painter);

    std::vector<Entry> entries_;
    VResourceFile_base* file_ = nullptr;
    std::unique_ptr<VIcon> icon_;
    int16_t icon_id_ = 0;
};

}  // namespace oldpack
