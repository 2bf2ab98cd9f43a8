#include "sheet/links/entry_check.h"

#include "sheet/editing/edit_gate.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/host_refusals.h"
#include "sheet/tessera.h"

namespace {

VAnswer<bool> IsLockedByHost(tsTessera& sheet, tsCellPosition cell) {
    if (sheet.IsLinkedCell(cell)) return tsLinkedContent::IsLocked(sheet, cell);
    const auto* bound = dynamic_cast<const tsCellField*>(sheet.GetCellData(cell));
    return bound ? IsFieldLocked(bound->GetField()) : false;
}

}  // namespace

bool SpellsValueOfKind(const VString& text, ValueKind kind) {
    using enum ValueKind;
    const std::unique_ptr<VValue> spelled = text.GuessValue();
    const ValueKind spelled_kind = spelled ? spelled->GetKind() : kString;
    const bool is_number = spelled_kind == kLong || spelled_kind == kReal;
    switch (kind) {
        case kReal: return is_number;
        case kLong: return is_number && text.GetLong() == text.GetReal();
        case kWord: return is_number && text.GetWord() == text.GetReal();
        case kDate:
        case kHour: return spelled_kind == kind;
        case kBoolean:
            return spelled_kind == kBoolean || text.GetBoolean() || text.CompareText(L"0") == 0 ||
                   text.CompareText(L"false") == 0;
        default: return kind != kPicture && kind != kHostPictureKind;
    }
}

VAnswer<bool> IsCellWritable(tsTessera& sheet, tsCellPosition cell) {
    const tsEditGate gate(sheet);
    if (gate.HasLockedStyle({tsRange::OfCell(cell)}) || gate.HasTitles(tsRange::OfCell(cell))) return false;
    const tsCellData* content = sheet.IsLinkedCell(cell) ? nullptr : sheet.GetCellData(cell);
    if (content && content->HasCellControl(sheet)) return false;
    const VAnswer<bool> is_locked = IsLockedByHost(sheet, cell);
    if (is_locked.IsRefused()) return std::nullopt;
    return !*is_locked;
}

bool CheckEntryForHost(tsTessera& sheet, tsCellPosition cell, const VValue& entry) {
    const tsCellData* content = sheet.GetContent(cell);
    if (!content || !content->IsLinked() || entry.GetKind() != ValueKind::kString) return true;
    const auto& text = static_cast<const VString&>(entry);
    const ValueKind kind = sheet.GetValueKindAt(cell);
    // Only a variable may have no kind yet. That of a field is one that the host does not tell.
    const bool is_untold = kind == ValueKind::kEmpty && content->IsField();
    if (text.IsEmpty() || (!is_untold && SpellsValueOfKind(text, kind))) return true;
    StHostRefusals::Note();
    return false;
}
