#include "sheet/tessera.h"

tsCellData* tsTessera::GetContent(tsCellPosition cell) const {
    tsCellData* linked = GetLinkedContent(cell);
    return linked ? linked : GetCellData(cell);
}

bool tsTessera::ShowsHostData(tsCellPosition cell) const {
    const tsCellData* content = GetContent(cell);
    return content && content->IsLinked();
}

ValueKind tsTessera::GetValueKindAt(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetValueKind(*this, cell) : ValueKind::kEmpty;
}

std::unique_ptr<VValue> tsTessera::GetCellValueCopy(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetValueCopy(*this, cell) : nullptr;
}

std::unique_ptr<VValue> tsTessera::GetCellContentValue(tsCellPosition cell) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetContentValue(*this, cell) : nullptr;
}

std::optional<double> tsTessera::GetCellNumber(tsCellPosition cell) {
    if (tsCellData* linked = GetLinkedContent(cell)) {
        if (const std::optional<double> number = linked->GetNumber(*this, cell)) return number;
    }
    tsCellData* stored = GetCellData(cell);
    return stored ? stored->GetNumber(*this, cell) : std::nullopt;
}

VText tsTessera::GetCellText(tsCellPosition cell) {
    return GetCellTextWithStyle(cell, GetCellStyle(cell));
}

VText tsTessera::GetCellTextWithStyle(tsCellPosition cell, const tsCellStyle& style) {
    tsCellData* content = GetContent(cell);
    return content ? content->GetDisplayText(*this, cell, style) : VText();
}

tsCellStyle tsTessera::GetCellStyle(tsCellPosition cell, tsStyleDefaults defaults) const {
    return styles_.EffectiveStyle(cell, cell.IsCell() ? OwnStyleOf(GetCell(cell)) : nullptr, defaults);
}
