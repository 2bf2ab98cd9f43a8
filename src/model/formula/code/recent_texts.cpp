#include "model/formula/code/recent_texts.h"

#include <algorithm>

#include "core/ascii.h"
#include "model/sheet_access.h"

namespace {

/// Whether nothing but a cell's name could give the token another meaning.
bool IsPlain(tsToken token) {
    const TSFormulaToken code = token.Code();
    return code == TSFormulaToken::kString ||
           (LayoutOf(code).texts == 0 && code != TSFormulaToken::kField && !IsVolatileToken(code));
}

/// What is not on the sheet counts as a name.
bool IsOnSheet(tsToken token, tsCellPosition position, const tsSheetExtent& extent) {
    for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
        if (!IsReferenceOnSheet(token.Reference(index), position, extent)) return false;
    }
    return true;
}

}  // namespace

void tsRecentTexts::Pattern::Set(std::wstring_view formula, int32_t row) {
    text.clear();
    distances.clear();
    for (size_t place = 0; place < formula.size();) {
        const bool is_row = place > 0 && IsAsciiDigit(formula[place]) && IsAsciiLetter(formula[place - 1]);
        text += is_row ? L'\0' : formula[place++];
        if (!is_row) continue;
        int64_t number = 0;
        for (; place < formula.size() && IsAsciiDigit(formula[place]); ++place)
            number = std::min<int64_t>(number * 10 + (formula[place] - L'0'), kEndOfSheet);
        distances.push_back(static_cast<int32_t>(number - row));
    }
}

tsEncodedFormula tsRecentTexts::Find(tsTessera& sheet, std::wstring_view text, tsCellPosition position) {
    slot_ = position.column % slots_.size();
    sought_.Set(text, position.row);
    const auto& [pattern, code] = slots_[slot_];
    if (!code || pattern != sought_ || sheet_access::HasCellNames(sheet)) return {};
    const tsSheetExtent extent = sheet_access::GetExtent(sheet);
    for (const tsToken token : code.Tokens()) {
        if (!IsOnSheet(token, position, extent)) return {};
    }
    return code;
}

void tsRecentTexts::Remember(const tsEncodedFormula& code) {
    // What looks like a row may be a part of LOG10 or of a text.
    std::vector<int32_t> relative_rows;
    for (const tsToken token : code.Tokens()) {
        if (!IsPlain(token)) return;
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            const tsRefPart row = token.Reference(index).row;
            if (row.mode == tsRefMode::kRelative) relative_rows.push_back(row.value);
        }
    }
    if (relative_rows == sought_.distances) slots_[slot_] = {sought_, code};
}
