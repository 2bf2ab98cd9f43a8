#include "views/menus/menu_lines.h"

#include <set>
#include <vector>

namespace oldpack {
namespace {

/// The line of identifier n is at n - 1; a free one has no menu.
std::vector<WinMenuLine> gLines;
std::set<uint16_t> gFreeIDs;

}  // namespace

uint16_t WinMenuLine::Add(WinMenuLine line) {
    if (!gFreeIDs.empty()) {
        const uint16_t id = gFreeIDs.extract(gFreeIDs.begin()).value();
        gLines[id - 1] = line;
        return id;
    }
    if (gLines.size() == INT16_MAX) return 0;
    gLines.push_back(line);
    return static_cast<uint16_t>(gLines.size());
}

void WinMenuLine::Remove(uint16_t id) {
    if (!LookUp(id)) return;
    gLines[id - 1] = {};
    gFreeIDs.insert(id);
}

void WinMenuLine::RemoveAll() {
    gLines.clear();
    gFreeIDs.clear();
}

std::optional<WinMenuLine> WinMenuLine::LookUp(uint32_t id) {
    if (id < 1 || id > gLines.size() || !gLines[id - 1].menu) return std::nullopt;
    return gLines[id - 1];
}

}  // namespace oldpack
