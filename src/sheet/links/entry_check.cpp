#include "sheet/links/entry_check.h"

#include "host/system/system.h"
#include "sheet/tessera.h"

namespace {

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

}  // namespace

bool CheckEntryForHost(tsTessera& sheet, tsCellPosition cell, const VValue& entry) {
    const tsCellData* content = sheet.GetContent(cell);
    if (!content || !content->IsLinked() || entry.GetKind() != ValueKind::kString) return true;
    const auto& text = static_cast<const VString&>(entry);
    if (text.IsEmpty() || SpellsValueOfKind(text, sheet.GetValueKindAt(cell))) return true;
    VSystem::Beep();
    return false;
}
