#pragma once

#include <cstdint>

namespace oldpack {
class VClic;
class VKeySwitch;
}  // namespace oldpack
class tsTessera;

// What the sheet's keys and clicks have in common.

/// The bits for keys in `tsSheetSettings::allowed_actions`.
namespace allowed_action {
inline constexpr int32_t kArrows = 0x1;
inline constexpr int32_t kTab = 0x2;
inline constexpr int32_t kReturn = 0x4;
}  // namespace allowed_action

/// The bits for keys in `tsSheetSettings::edit_start_actions`.
namespace edit_start {
inline constexpr int32_t kTyping = 0x1;
inline constexpr int32_t kEnter = 0x2;
inline constexpr int32_t kArrival = 0x4;
}  // namespace edit_start

/// The bits that stand for a click in each of the settings' sets of actions.
[[nodiscard]] int32_t GetClickKind(const oldpack::VClic& click);

/// After the user has moved the current cell: loads its record, repeats the key (which may be null) if the
/// host asks for that meanwhile, and opens the editor if arriving does.
void CurrentCellMoved(tsTessera& sheet, oldpack::VKeySwitch* key);
