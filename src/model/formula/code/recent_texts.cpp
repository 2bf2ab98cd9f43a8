#include "model/formula/code/recent_texts.h"

#include <algorithm>
#include <vector>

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

/// Reads a formula, and what may be a relative reference as if it told the distance from the formula's row.
class Reader {
public:
    Reader(std::wstring_view text, int32_t row) : text_(text), row_(row) {}

    [[nodiscard]] bool IsAtEnd() const { return place_ == text_.size(); }
    [[nodiscard]] bool IsAtRow() const {
        return IsAsciiDigit(text_[place_]) && place_ > 0 && IsAsciiLetter(text_[place_ - 1]);
    }
    [[nodiscard]] wchar_t TakeCharacter() { return text_[place_++]; }
    [[nodiscard]] int64_t TakeDistance() {
        int64_t row = 0;
        for (; !IsAtEnd() && IsAsciiDigit(text_[place_]); ++place_)
            row = std::min<int64_t>(row * 10 + (text_[place_] - L'0'), kEndOfSheet);
        return row - row_;
    }

private:
    std::wstring_view text_;
    int32_t row_;
    size_t place_ = 0;
};

bool AreAlike(Reader one, Reader other) {
    while (!one.IsAtEnd() && !other.IsAtEnd()) {
        const bool is_row = one.IsAtRow();
        if (is_row != other.IsAtRow()) return false;
        if (is_row ? one.TakeDistance() != other.TakeDistance()
                   : one.TakeCharacter() != other.TakeCharacter())
            return false;
    }
    return one.IsAtEnd() && other.IsAtEnd();
}

}  // namespace

tsEncodedFormula tsRecentTexts::Find(tsTessera& sheet, std::wstring_view text,
                                     tsCellPosition position) const {
    const auto& [known, origin, code] = slots_[position.column % slots_.size()];
    // The letters of a relative column mean another distance in another column.
    if (!code || origin.column != position.column || !AreAlike({known, origin.row}, {text, position.row}) ||
        sheet_access::HasCellNames(sheet))
        return {};
    const tsSheetExtent extent = sheet_access::GetExtent(sheet);
    for (const tsToken token : code.Tokens()) {
        if (!IsOnSheet(token, position, extent)) return {};
    }
    return code;
}

void tsRecentTexts::Remember(std::wstring_view text, tsCellPosition position, const tsEncodedFormula& code) {
    // What looks like a row may be a part of LOG10 or of a text.
    std::vector<int64_t> distances;
    for (Reader reader(text, position.row); !reader.IsAtEnd();)
        reader.IsAtRow() ? distances.push_back(reader.TakeDistance()) : void(reader.TakeCharacter());
    std::vector<int64_t> relative_rows;
    for (const tsToken token : code.Tokens()) {
        if (!IsPlain(token)) return;
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            const tsRefPart row = token.Reference(index).row;
            if (row.mode == tsRefMode::kRelative) relative_rows.push_back(row.value);
        }
    }
    if (relative_rows == distances)
        slots_[position.column % slots_.size()] = {std::wstring(text), position, code};
}
