#pragma once

#include <cstdint>
#include <optional>

#include "views/menus/menu.h"

namespace oldpack {

/// The entry that a native identifier stands for. Identifiers are process-wide, from 1 to 32,767.
struct WinMenuLine {
    VMenu* menu = nullptr;
    MenuItemNumber number = 0;

    /// Answers the lowest free identifier, or 0 when there is none.
    [[nodiscard]] static uint16_t Add(WinMenuLine line);
    static void Remove(uint16_t id);
    static void RemoveAll();
    [[nodiscard]] static std::optional<WinMenuLine> LookUp(uint32_t id);
};

}  // namespace oldpack
