#pragma once

#include <cstdint>
#include <span>

#include "host/engine/engine_types.h"

/// The table whose records are shown with these fields: the preferred one, unless only another of their
/// tables is linked to all the rest. The fields of a table without such a link would stay blank.
[[nodiscard]] int16_t ChooseRecordTable(std::span<const HostField> fields, int16_t preferred);
