// What an area, in any of its forms, learns from the host when it is made.
#pragma once

#include <span>
#include <string>

#include "abi/area_event.h"
#include "graphics/looks/look_types.h"

namespace oldpack {

inline constexpr size_t kMaxAreaNameLength = 40;
/// The look of areas in hosts that name none.
inline constexpr LookKind kStandardAreaLook = LookKind::kWindows2;

/// The kind's item among the package's command names, without the mark in front of it.
[[nodiscard]] std::wstring NameOfAreaKind(int32_t kind);
/// The name of the area's form object; empty when the host gives none.
[[nodiscard]] std::wstring ReadObjectName(const AreaParameters& parameters);
[[nodiscard]] LookKind LookOf(const AreaCreationRecord& record);
/// What the form editor stored with the area, unchecked.
[[nodiscard]] std::span<const uint8_t> DataOf(const AreaCreationRecord& record);

}  // namespace oldpack
