#include "host/system/system.h"
#include "model/cells/cell_empty.h"
#include "sheet/content/header.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "views/grid/a1_notation.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

bool IsPointerOverTitle(const tsTessera& sheet, int32_t column) {
    for (const VSplittedPane* pane : sheet.GetPanes()) {
        const VCellScrolledView* header = VCellView::GetPartView(pane, PanePart::kColumnHeader);
        if (!header) continue;
        const VPoint pointer = header->GetMousePosition();
        if (header->GetVisibleContent().ContainsPoint(pointer))
            return sheet.GetColumnAt(pointer.x, Zoom::kZoomed) == column;
    }
    return false;
}

void ReleaseTitle(tsTessera& sheet) {
    tsSheetSettings& settings = sheet.Settings();
    const int32_t column = std::exchange(settings.pressed_title, 0);
    sheet.Invalidate();
    if (!IsPointerOverTitle(sheet, column)) return;
    const bool ascending = column != settings.sort_column || settings.sort_order == 0;
    if (SortByColumn(sheet, column, ascending))
        sheet.CallHostAreaEvent(tsHostEvent::kSorted, {column, 0}, ascending);
}

}  // namespace

std::unique_ptr<VCell> tsTessera::CreateCell() {
    return std::make_unique<tsCellEmpty>();
}
std::unique_ptr<VCell> tsTessera::CreateColumnData() {
    return std::make_unique<tsColHeader>();
}
std::unique_ptr<VCell> tsTessera::CreateColumnFooterData() {
    return std::make_unique<tsCellEmpty>();
}
std::unique_ptr<VCell> tsTessera::CreateRowData() {
    return std::make_unique<tsHeader>();
}

tsHeader* tsTessera::GetHeader(Axis axis, int32_t line) const {
    return static_cast<tsHeader*>(GetLineData(axis, line));
}

tsHeaderSettings tsTessera::GetHeaderSettings(Axis axis, int32_t line) const {
    const tsHeader* header = GetHeader(axis, line);
    return header ? header->settings : tsHeaderSettings();
}

void tsTessera::SetHeaderSettings(Axis axis, int32_t line, tsHeaderSettings settings) {
    if (settings.IsDefault() && !GetHeader(axis, line)) return;
    static_cast<tsHeader&>(MakeLineData(axis, line)).settings = std::move(settings);
    PurgeCell(tsCellPosition::Along(axis, line, kHeaderMark));
}

VText tsTessera::GetLineTitle(Axis axis, int32_t line) const {
    if (const tsHeader* header = GetHeader(axis, line); header && header->settings.title)
        return *header->settings.title;
    return VText(axis == Axis::kColumns ? MakeColumnName(line) : std::to_wstring(line));
}

void tsTessera::SetLineTitle(Axis axis, int32_t line, const VString* title, bool own_title) {
    SetHeaderSettings(
        axis, line,
        {title ? std::optional<VText>(*title) : std::nullopt, own_title, HasPageBreak(axis, line)});
}

bool tsTessera::HasPageBreak(Axis axis, int32_t line) const {
    const tsHeader* header = GetHeader(axis, line);
    return header && header->settings.page_break;
}

void tsTessera::Idle(bool after_user_event) {
    if (settings_.pressed_title != 0 && !VSystem::IsLeftButtonDown()) ReleaseTitle(*this);
    VCellView::Idle(after_user_event);
}
