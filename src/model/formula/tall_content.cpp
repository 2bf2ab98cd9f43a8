/*
 * Judges a formula by its volatility and tokens, and a plain value by its kind and text. Whatever
 * the checks do not recognise as flat counts as tall.
 */
#include "model/formula/tall_content.h"

#include "graphics/painter/text_layout.h"
#include "model/cells/cell_value.h"
#include "model/formula/formula_cell.h"

namespace {

bool HasLineEnd(std::wstring_view text) {
    return text.find_first_of(kLineEnds) != text.npos;
}

bool IsTall(const VValue& value) {
    switch (value.GetKind()) {
        case ValueKind::kReal:
        case ValueKind::kBoolean:
        case ValueKind::kDate:
        case ValueKind::kHour:
        case ValueKind::kLong8: return false;
        case ValueKind::kString: return HasLineEnd(TextOf(value).View());
        default: return true;
    }
}

/// Whether the formula can get it from the host, another area or a text of its own.
bool MayBeTall(const tsCellFormula& formula) {
    // Volatility that comes only from names does not settle it: the tokens are searched as for
    // other formulas, and a qualified one makes the answer yes.
    if (formula.IsVolatile() && !formula.IsVolatileOnlyByNames()) return true;
    for (const tsToken token : formula.GetCode().Tokens()) {
        const TSFormulaToken code = token.Code();
        if (IsQualifiedToken(code) || (code == TSFormulaToken::kString && HasLineEnd(token.Text())))
            return true;
    }
    return false;
}

}  // namespace

bool MayBringTallContent(const tsCellData& cell) {
    if (cell.IsFormula()) return MayBeTall(static_cast<const tsCellFormula&>(cell));
    // Settles numbers and empty cells first. The check after it guards the cast to `tsCellValue`
    // further down.
    if (cell.PeekNumber() || cell.IsEmpty()) return false;
    if (!cell.IsValue()) return true;
    const tsHeldValue::View value = static_cast<const tsCellValue&>(cell).GetValue();
    return value && IsTall(*value);
}
