// The controls that show a cell's text beside an arrow, which opens a menu. Whoever links a column may give
// it one.
#pragma once

#include <vector>

#include "core/may_run_host.h"
#include "sheet/links/column_control.h"

class tsColumnPopup : public tsColumnControl {
public:
    tsColumnControlKind GetControlKind() const final { return tsColumnControlKind::kPopup; }
    void DrawCell(const tsCellDrawing& drawing, const VText& text, bool flag) const final;
    int32_t GetCellWidth(const tsTessera& sheet, const VText& text, VPainter& painter,
                         const tsCellStyle& style) const final;
    /// The hot spot is the arrow.
    bool HitTest(VPoint point, VExtent cell) const final;
    MAY_RUN_HOST void Click(const tsColumnClick& press) final;

private:
    /// Shows the menu with its top right corner at a screen point, and answers the value that the user
    /// chooses; null for none or the current one. `current` is null for a cell without a value.
    [[nodiscard]] virtual std::unique_ptr<VValue> Choose(tsTessera& sheet, const VValue* current,
                                                         VPoint corner) const = 0;

    MAY_RUN_HOST static void ClickText(const tsColumnClick& press);
    MAY_RUN_HOST void OpenMenu(const tsColumnClick& press);

    /// Whether a click opens the menu. Not the one that has just closed it.
    bool armed_ = true;
};

class tsColumnTextPopup final : public tsColumnPopup {
public:
    /// Offers the texts that the host's array has now.
    explicit tsColumnTextPopup(const HostValue& array);

private:
    std::unique_ptr<VValue> Choose(tsTessera& sheet, const VValue* current, VPoint corner) const override;

    std::vector<VText> texts_;
};

class tsColumnDatePopup final : public tsColumnPopup {
    std::unique_ptr<VValue> Choose(tsTessera& sheet, const VValue* current, VPoint corner) const override;
};

class tsColumnTimePopup final : public tsColumnPopup {
    std::unique_ptr<VValue> Choose(tsTessera& sheet, const VValue* current, VPoint corner) const override;
};
