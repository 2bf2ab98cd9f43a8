/*
 * Makes texts of values, cuts pieces out of texts and measures them for formulas. The three
 * evaluators check the kinds of their operands and answer a new operand or an error. Making a text
 * starts from the plain text of the value, which a format then replaces or changes, and the format
 * comes as a number or as a text.
 */
#include "model/formula/functions/functions.h"
#include "model/sheet_access.h"
#include "model/sheet_value.h"
#include "model/styles/display_format.h"
#include "values/rounding.h"
#include "values/strings/text.h"

namespace {

using enum tsOperand::Kind;

/// The number formats come first, and the date and time formats behind them.
tsStyleFormats FormatsOfNumber(int32_t number) {
    constexpr int32_t kNumberFormatCount = 18;
    tsStyleFormats formats;
    // Up to 18 it is a number format; beyond, the count starts again, so 20 gives date_time 2. A
    // number past the last time format leaves both fields as they were made.
    if (number <= kNumberFormatCount) {
        formats.numeric = static_cast<uint16_t>(number);
    } else if (number - kNumberFormatCount <= kFormatLastTime) {
        formats.date_time = static_cast<uint16_t>(number - kNumberFormatCount);
    }
    return formats;
}

void ApplyFormatText(VString& text, ValueKind kind, const VString& format) {
    // This relies on the numeric kinds being neighbours in ValueKind, from kWord to kReal.
    if (kind >= ValueKind::kWord && kind <= ValueKind::kReal) {
        text.ApplyNumberFormat(AsUserWrites(format));
    } else {
        text.ApplyTextFormat(format);
    }
}

/// A position or a count in a text. One beyond every text, such as the 9999999999 of somebody who wants the
/// rest, stays beyond it.
int32_t AsTextPosition(const tsOperand& number) {
    // The limit has to come before the truncation, because 9999999999 does not fit an int32_t; it
    // becomes 2147483647.
    constexpr double kBeyondEveryText = std::numeric_limits<int32_t>::max();
    return Truncate<int32_t>(std::min(number.AsReal(), kBeyondEveryText));
}

}  // namespace

tsOperand EvalToText(tsCall& call) {
    const std::unique_ptr<VValue> value = call[0].TakeValue();
    if (!value->IsComparable()) return tsFormulaError::kWrongKind;

    // With a single argument, this text is already the answer.
    auto text = std::make_unique<VText>(GetTextOf(*value));
    if (call.Count() == 2 && call[1].Is(kReal)) {
        sheet_access::FormatValue(call.Sheet(), FormatsOfNumber(call[1].AsLong()), *value, *text);
        return tsOperand::Adopt(std::move(text));
    }
    if (call.Count() == 2) {
        if (!call[1].Is(kText)) return tsFormulaError::kWrongKind;
        ApplyFormatText(*text, value->GetKind(), call[1].AsText());
    }
    return tsOperand::Adopt(std::move(text));
}

tsOperand EvalSubstring(tsCall& call) {
    const bool has_count = call.Count() == 3;
    if (!call[0].Is(kText) || !call[1].Is(kReal) || (has_count && !call[2].Is(kReal))) {
        return tsFormulaError::kWrongKind;
    }
    const VStringView text(call[0].AsText());
    const int32_t count = has_count ? AsTextPosition(call[2]) : text.GetLength();
    if (count < 0) return tsFormulaError::kOutOfDomain;

    // A start below 1 counts as 1, and one past the end skips the whole text, since substr throws
    // beyond the length. Of "Hello", start 2 and count 3 skip 1 and give "ell"; start 9 skips 5
    // and gives an empty text.
    const int32_t skipped = std::min(std::max(AsTextPosition(call[1]), 1) - 1, text.GetLength());
    return tsOperand::Text(text.View().substr(skipped, count));
}

tsOperand EvalLength(tsCall& call) {
    return call[0].Is(kText) ? tsOperand::Real(call[0].AsText().GetLength()) : call[0].AsError();
}
