#include "host/plugin_strings.h"

#include <map>
#include <utility>

std::wstring PlugInString(int16_t list, int16_t item) {
    // The menus ask for some of them after every command, and to find one in the file takes longest.
    static std::map<std::pair<int16_t, int16_t>, std::wstring> known;
    static const VResourceFile* source = nullptr;
    if (!gResourceChainFile) return {};
    if (std::exchange(source, gResourceChainFile) != gResourceChainFile) known.clear();
    std::wstring& text = known[{list, item}];
    if (text.empty()) text = gResourceChainFile->GetString(list, item);
    return text;
}
