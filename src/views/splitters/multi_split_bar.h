#pragma once

#include <optional>
#include <vector>

#include "views/splitters/split_bars.h"

namespace oldpack {

class VPaneSplitter;

/// Lies under the panes of a `VPaneSplitter`: holds the positions of all its splits, draws their bars and
/// tracks the mouse on them. It contains only the points that are on a bar.
///
/// Along each axis, split n is the n-th by position, from 1, and lies between the panes n and n + 1.
class VMultiSplitBar : public VFrame {
public:
    explicit VMultiSplitBar(VPaneSplitter* splitter);

    [[nodiscard]] int32_t GetSplitCount(Axis axis) const {
        return static_cast<int32_t>(splits_[axis].size());
    }
    /// The position of the bar's left or top edge.
    [[nodiscard]] int32_t GetSplit(Axis axis, int32_t number) const {
        return splits_[axis].at(number - 1).position;
    }
    [[nodiscard]] std::vector<int32_t> GetSplits(Axis axis) const;
    /// The number of the split at exactly that position.
    [[nodiscard]] std::optional<int32_t> FindSplit(Axis axis, int32_t position) const;

    /// `fixed` is for the pane before the new split.
    void AddSplit(Axis axis, int32_t position, bool fixed);
    /// Moves the split at a position, if there is one. It may pass others, and takes its flag along.
    void MoveSplit(Axis axis, int32_t from, int32_t to);
    /// Gives the splits new positions, which are in ascending order.
    void SetSplits(Axis axis, const std::vector<int32_t>& positions);
    void RemoveSplit(Axis axis, int32_t number);

    /// A fixed pane keeps its size when the splitter is resized, and its bar cannot be dragged.
    [[nodiscard]] bool IsFixed(Axis axis, int32_t pane) const;
    void SetFixed(Axis axis, int32_t pane, bool fixed);

    /// How far a bar can go before it meets its neighbours, the edge or the scroll bar.
    [[nodiscard]] VBandDragger::Travel GetTravel(Axis axis, int32_t number) const;

    /// A bar as a notice names it: its position, negated for a bar between pane rows.
    [[nodiscard]] static int32_t EncodeBar(Axis axis, int32_t position) {
        return axis == Axis::kRows ? -position : position;
    }
    struct Bar {
        Axis axis;
        int32_t number;
    };
    [[nodiscard]] std::optional<Bar> DecodeBar(int32_t code) const;

    [[nodiscard]] bool ContainsPoint(const VPoint& point) const override;
    [[nodiscard]] bool ContainsParentPoint(const VPoint& point) const override;
    [[nodiscard]] VFrame* FindFrameAt(const VPoint& point, bool mouse_enabled_only) override;
    [[nodiscard]] CursorID GetCursorAt(const VPoint& point) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;

private:
    struct Split {
        int32_t position;
        bool fixed;
    };

    [[nodiscard]] std::optional<Bar> HitBar(VPoint point) const;
    [[nodiscard]] bool CanDrag(Bar bar) const;

    VPaneSplitter& splitter_;
    PerAxis<std::vector<Split>> splits_;
    PerAxis<bool> last_pane_fixed_;
};

}  // namespace oldpack
