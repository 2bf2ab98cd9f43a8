// The standard papers of Windows, by their DMPAPER_ codes. Sizes are in hundredths of a millimetre.
#pragma once

#include <cstdint>
#include <optional>

#include "graphics/geometry/point.h"

namespace oldpack {

/// The unturned paper; nothing for a code without a standard size.
[[nodiscard]] std::optional<VExtent> PaperSizeForCode(int32_t code);

/// The first paper of about that size. Programs give sizes in whole pixels of the screen.
[[nodiscard]] std::optional<int16_t> StandardPaperOfSize(VExtent size);

/// The first paper of that size, to a tenth of a millimetre. Failing that, the first one for which the
/// product of the differences in width and in height is least.
[[nodiscard]] int16_t PaperCodeForSize(VExtent size);

}  // namespace oldpack
