#include "values/strings/find_literally.h"

#include <algorithm>
#include <vector>

#include "values/intl/intl_manager.h"

namespace oldpack {
namespace {

bool IsSame(wchar_t a, wchar_t b) {
    return a == b || GetDefaultIntlMgr().CompareChar(a, b, CaseMode::kIgnore) == 0;
}

}  // namespace

/// As Knuth, Morris and Pratt have it: no character of the text is looked at for each place before it.
int32_t FindLiterally(std::wstring_view text, std::wstring_view pattern, int32_t start) {
    const size_t first = std::max(start, 1) - 1;
    if (pattern.empty()) return first < text.size() ? static_cast<int32_t>(first) + 1 : 0;

    // How much of the pattern's beginning a match of so many characters ends with.
    std::vector<size_t> kept(pattern.size() + 1);
    const auto extend = [&](size_t matched, wchar_t next) {
        while (matched > 0 && !IsSame(pattern[matched], next)) matched = kept[matched];
        return IsSame(pattern[matched], next) ? matched + 1 : 0;
    };
    for (size_t length = 1; length < pattern.size(); ++length)
        kept[length + 1] = extend(kept[length], pattern[length]);

    size_t matched = 0;
    for (size_t offset = first; offset < text.size(); ++offset) {
        matched = extend(matched, text[offset]);
        if (matched == pattern.size()) return static_cast<int32_t>(offset + 2 - matched);
    }
    return 0;
}

}  // namespace oldpack
