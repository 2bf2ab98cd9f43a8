#pragma once

#include <vector>

#include "sheet/pictures/picture_handles.h"
#include "views/dragging/dragger.h"

/// Follows the mouse with dotted outlines of pictures, and changes nothing itself. Clicks and rectangles are
/// in the coordinates of the view's content.
class tsPictureDragger : public VDragger {
public:
    /// How far the mouse has gone over the content.
    [[nodiscard]] VPoint GetDistance() const { return distance_; }
    /// Inverts the outlines, so a second call takes them away.
    void ShowFeedback(bool shown) override;

protected:
    tsPictureDragger(VScrolledView& view, const VClic& click, std::vector<VRect> outlines);

    [[nodiscard]] const std::vector<VRect>& GetOutlines() const { return outlines_; }
    /// Where an outline is now, after a step of the mouse.
    [[nodiscard]] virtual VRect Follow(const VRect& outline, VPoint step) const = 0;
    /// Keeps the outlines under the mouse while the content moves. Nothing scrolls without
    /// `SetAutoScrollView`.
    void AutoScroll(int32_t dx, int32_t dy) override;

private:
    void BeginTracking(DragDropInfo& info) override;
    void TrackMouse(VFrame* old_target, VFrame* new_target, int32_t dx, int32_t dy,
                    DragDropInfo& info) override;
    void EndTracking(VFrame* target, DragDropInfo& info) override;
    void Advance(VPoint step);

    std::vector<VRect> outlines_;
    VPoint distance_;
};

/// Drags one handle of a picture. With Shift, that keeps its proportions.
class tsPictSizer final : public tsPictureDragger {
public:
    tsPictSizer(VScrolledView& view, const VClic& click, const VRect& picture, tsPictureHandle handle);

    [[nodiscard]] VRect GetRect() const { return GetOutlines().front(); }

private:
    [[nodiscard]] VRect Follow(const VRect& outline, VPoint step) const override;

    VRect start_rect_;
    VPoint start_point_;
    tsPictureHandle handle_;
};

/// Drags pictures to another place.
class tsSelectedPictsMover final : public tsPictureDragger {
public:
    tsSelectedPictsMover(VScrolledView& view, const VClic& click, std::vector<VRect> pictures)
        : tsPictureDragger(view, click, std::move(pictures)) {}

private:
    [[nodiscard]] VRect Follow(const VRect& outline, VPoint step) const override {
        return outline.MovedBy(step);
    }
};
