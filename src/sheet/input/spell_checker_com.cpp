/*
 * Gives a spell checker numbered access to an editor's text; without an editor, the bounds are 1
 * to 0 and replacing does nothing.
 */
#include "sheet/input/spell_checker_com.h"

#include <algorithm>

namespace {

struct Part {
    size_t offset;
    size_t count;
};

// Bounds outside the text are clamped, so `substr` and `replace` cannot throw. In "Hello", 2 to 4
// gives offset 1, count 3; 4 to 2 gives count 0.
Part PartOf(const std::wstring& text, VNLSAPISpellCheckerCom::Bounds bounds) {
    const size_t offset = std::min<size_t>(std::max(bounds.first, 1u) - 1, text.size());
    return {offset, std::clamp<size_t>(bounds.last, offset, text.size()) - offset};
}

}  // namespace

tsSpellCheckerCom::Bounds tsSpellCheckerCom::GetTextBounds() const {
    return {1, static_cast<uint32_t>(GetWholeText().size())};
}

std::wstring tsSpellCheckerCom::GetText(Bounds bounds) const {
    const std::wstring whole = GetWholeText();
    const Part part = PartOf(whole, bounds);
    return whole.substr(part.offset, part.count);
}

bool tsSpellCheckerCom::ReplaceText(std::wstring_view text, Bounds bounds) {
    std::wstring whole = GetWholeText();
    const Part part = PartOf(whole, bounds);
    if (editor_) editor_->ReplaceText(whole.replace(part.offset, part.count, text), TextScope::kWholeText);
    return false;
}
