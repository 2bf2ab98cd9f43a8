#include "values/strings/find_literally.h"

#include <algorithm>

#include "values/intl/intl_manager.h"

namespace oldpack {

int32_t FindLiterally(std::wstring_view text, std::wstring_view pattern, int32_t start) {
    const VIntlMgr& manager = GetDefaultIntlMgr();
    for (size_t offset = std::max(start, 1) - 1;
         offset < text.size() && pattern.size() <= text.size() - offset; ++offset) {
        const std::wstring_view place = text.substr(offset, pattern.size());
        if (manager.CompareUnits(place, pattern, CaseMode::kIgnore) == 0)
            return static_cast<int32_t>(offset) + 1;
    }
    return 0;
}

}  // namespace oldpack
