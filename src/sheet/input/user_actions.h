#pragma once

#include <cstdint>

namespace oldpack {
class VClic;
class VKeySwitch;
}  // namespace oldpack
class tsTessera;

// What the sheet's keys and clicks have in common.

/// Its bits of `click_kind`.
[[nodiscard]] int32_t GetClickKind(const oldpack::VClic& click);

/// After the user has moved the current cell: loads its record, repeats the key (which may be null) if the
/// host asks for that meanwhile, and opens the editor if arriving does.
void CurrentCellMoved(tsTessera& sheet, oldpack::VKeySwitch* key);
