#include "files/resources/resource_names.h"

#include "files/resources/resource_file.h"
#include "host/system/system.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"

namespace oldpack {

std::wstring ReadCountedName(std::span<const uint8_t> field, CharSet set) {
    if (field.empty()) return {};
    const std::string_view room(reinterpret_cast<const char*>(field.data()) + 1, field.size() - 1);
    return GetDefaultIntlMgr().BytesToUni(set, room.substr(0, field[0]));
}

void WriteCountedName(std::span<uint8_t> field, std::wstring_view name) {
    std::ranges::fill(field, 0);
    VText(name).ToPString(field);
}

int16_t DrawFreeResourceID(int16_t lowest, const std::function<bool(int16_t)>& is_taken) {
    constexpr int32_t kIDLimit = 32000;
    const int32_t range = kIDLimit - lowest;
    const int32_t start = VSystem::GetRandomInRange(0, range);
    for (int32_t step = 0; step < range; ++step) {
        const auto id = static_cast<int16_t>(lowest + (start + step) % range);
        if (!is_taken(id)) return id;
    }
    return kNoResourceID;
}

}  // namespace oldpack
