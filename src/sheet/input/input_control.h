#pragma once

#include "core/framework.h"
#include "core/may_run_host.h"
#include "views/controls/control.h"

class tsInputEditor;
class tsTessera;

/// The entry bar: a tool-bar item that frames its editor and fills the rest of the bar. Dragging its lower
/// edge shows more lines.
class tsInputControl final : public VControl {
public:
    /// Names the entry bar among a bar's items.
    static constexpr OSType kItemType = FourCC("FOED");
    static constexpr int32_t kMostTextLines = 8;

    /// Makes the item for `sheet`. The painter only measures.
    tsInputControl(VView* bar, VPainter& painter, CommandID command, tsTessera& sheet);

    /// Makes this bar's editor the sheet's entry editor. A copy does so too, and so does a bar that is shown
    /// again when its copy has gone.
    void AttachSheet();

    [[nodiscard]] int32_t GetLineCount() const { return line_count_; }
    /// Shows so many lines of text, and lays the bars out again.
    void SetLineCount(int32_t count);

    [[nodiscard]] OSType GetKind() const override;
    VFrame* Clone(VView* parent) const override;
    void CopyFrom(const VFrame& model) override;
    void SetHidden(bool hidden) override;
    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;
    void ParentMoved() override;
    void Draw(VPainter& painter) override;
    MAY_RUN_HOST bool MouseDown(VClic& click) override;
    [[nodiscard]] CursorID GetCursorAt(const VPoint& point) override;
    VValue* GetValue() override;

private:
    [[nodiscard]] int32_t GetWantedHeight() const;
    [[nodiscard]] bool IsOnLowerEdge(VPoint point) const;
    void PlaceEditor();

    tsTessera& sheet_;
    tsInputEditor* editor_ = nullptr;
    std::wstring font_name_;
    int32_t line_count_ = 1;
    int32_t line_height_ = 0;
};
