/*
 * Makes the cells and headers that the grid stores, and keeps titles and page breaks in the
 * headers. Default settings create no header, and reading a line without one gives the defaults.
 */
#include "model/cells/cell_empty.h"
#include "sheet/content/header.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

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

// The cast relies on what CreateColumnData and CreateRowData make, so a type returned there has to
// remain a tsHeader.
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
    // A title that is set but empty still counts as a title. Without one, row 7 is called 7.
    if (const tsHeader* header = GetHeader(axis, line); header && header->settings.title)
        return *header->settings.title;
    return VText(axis == Axis::kColumns ? MakeColumnName(line) : std::to_wstring(line));
}

void tsTessera::SetLineTitle(Axis axis, int32_t line, const VString* title, bool own_title) {
    // The settings are replaced as a whole, so the page break is read back and passed on.
    // Otherwise a new title would remove it.
    SetHeaderSettings(
        axis, line,
        {title ? std::optional<VText>(*title) : std::nullopt, own_title, HasPageBreak(axis, line)});
}

bool tsTessera::HasPageBreak(Axis axis, int32_t line) const {
    const tsHeader* header = GetHeader(axis, line);
    return header && header->settings.page_break;
}
