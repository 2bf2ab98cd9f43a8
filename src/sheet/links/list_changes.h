#pragma once

#include <cstdint>
#include <vector>

#include "sheet/links/sources/host_state.h"

// What has become of a list of records while one of them was saved. A method may have sorted it, and have
// worked out something in any of them.

/// Whether each record is where it was: none has changed but the one in `place`, or the fields in which
/// nothing has changed anywhere tell all of them apart. Then a method has only worked out something in them.
[[nodiscard]] bool HaveStayed(const std::vector<tsHostState>& before, const std::vector<tsHostState>& now,
                              size_t place);
/// Whether `present` may be what a method has made of the saved record, and not one that it has added in its
/// place.
[[nodiscard]] bool MayBeSaved(const tsHostState& saved, const tsHostState& present);
/// The number of the record that was not in the list before, if it may be the saved one. `before` has the
/// saved one under its former number, as it was to be saved. 0 for none, and for several.
[[nodiscard]] int32_t FindNewRecord(const std::vector<tsHostState>& before,
                                    const std::vector<tsHostState>& now, int32_t former_number);
