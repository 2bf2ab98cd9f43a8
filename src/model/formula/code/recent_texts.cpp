#include "model/formula/code/recent_texts.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "core/ascii.h"
#include "model/cells/cell_names.h"
#include "model/sheet_access.h"

namespace {

/// Whether nothing but a cell's name could give the token another meaning.
bool IsPlain(tsToken token) {
    const TSFormulaToken code = token.Code();
    return code == TSFormulaToken::kString ||
           (LayoutOf(code).texts == 0 && code != TSFormulaToken::kField && !IsVolatileToken(code));
}

/// Reads a formula by its characters, and whole what may be the row of a relative reference.
class Reader {
public:
    explicit Reader(std::wstring_view text) : text_(text) {}

    [[nodiscard]] bool IsAtEnd() const { return place_ == text_.size(); }
    [[nodiscard]] bool IsAtRow() const {
        return IsAsciiDigit(text_[place_]) && place_ > 0 && IsAsciiLetter(text_[place_ - 1]);
    }
    [[nodiscard]] wchar_t TakeCharacter() { return text_[place_++]; }
    [[nodiscard]] int64_t TakeRow() {
        int64_t row = 0;
        for (; !IsAtEnd() && IsAsciiDigit(text_[place_]); ++place_)
            row = std::min<int64_t>(row * 10 + (text_[place_] - L'0'), kEndOfSheet);
        return row;
    }

private:
    std::wstring_view text_;
    size_t place_ = 0;
};

}  // namespace

tsEncodedFormula tsRecentTexts::Find(tsTessera& sheet, std::wstring_view text,
                                     tsCellPosition position) const {
    const Slot& slot = slots_[position.column % slots_.size()];
    // The letters of a relative column mean another distance in another column.
    if (!slot.code || slot.origin.column != position.column || !sheet_access::GetCellNames(sheet).IsEmpty() ||
        slot.extent != sheet_access::GetExtent(sheet))
        return {};
    Reader known(slot.text);
    Reader reader(text);
    while (!known.IsAtEnd() && !reader.IsAtEnd()) {
        if (known.IsAtRow()) {
            const int64_t row = known.TakeRow() + position.row - slot.origin.row;
            // What is not on the sheet counts as a name.
            const bool is_there = row >= 1 && row <= slot.extent.last_cell.row;
            if (!is_there || !reader.IsAtRow() || reader.TakeRow() != row) return {};
        } else if (known.TakeCharacter() != reader.TakeCharacter()) {
            return {};
        }
    }
    return known.IsAtEnd() && reader.IsAtEnd() ? slot.code : tsEncodedFormula();
}

void tsRecentTexts::Remember(tsTessera& sheet, std::wstring_view text, tsCellPosition position,
                             const tsEncodedFormula& code) {
    // What looks like a row may be a part of LOG10 or of a text.
    std::vector<int64_t> distances;
    for (Reader reader(text); !reader.IsAtEnd();) {
        if (reader.IsAtRow()) {
            distances.push_back(reader.TakeRow() - position.row);
        } else {
            std::ignore = reader.TakeCharacter();
        }
    }
    std::vector<int64_t> relative_rows;
    for (const tsToken token : code.Tokens()) {
        if (!IsPlain(token)) return;
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            const tsRefPart row = token.Reference(index).row;
            if (row.mode == tsRefMode::kRelative) relative_rows.push_back(row.value);
        }
    }
    if (relative_rows == distances) {
        slots_[position.column % slots_.size()] = {std::wstring(text), position,
                                                   sheet_access::GetExtent(sheet), code};
    }
}
