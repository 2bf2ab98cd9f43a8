#pragma once

#include <cstdint>

class tsTessera;

/// Whether the sheet may make another record of the table current. Never while the area's own form shows the
/// present one, with which the form is going to save what it holds, the sheet's document included.
[[nodiscard]] bool MayChooseRecord(const tsTessera& sheet, int16_t table);
