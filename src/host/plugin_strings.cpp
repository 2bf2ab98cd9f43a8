#include "host/plugin_strings.h"

#include <map>
#include <utility>

#include "host/engine/host_moment.h"

std::wstring PlugInString(int16_t list, int16_t item) {
    // The menus ask for some of them after every command, and to find one in the file takes longest.
    static std::map<std::pair<int16_t, int16_t>, std::wstring> known;
    static std::pair<uint64_t, VResourceFile*> source;
    if (!gResourceChainFile) return {};
    const std::pair present(HostStart(), gResourceChainFile);
    if (std::exchange(source, present) != present) known.clear();
    std::wstring& text = known[{list, item}];
    if (text.empty()) text = gResourceChainFile->GetString(list, item);
    return text;
}
