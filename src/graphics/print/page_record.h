// The settings of a printed page. Lengths are in hundredths of a millimetre.
#pragma once

#include <cstdint>

#include "graphics/geometry/point.h"

namespace oldpack {

/// The scale, in per cent, of a print at its actual size.
inline constexpr int16_t kActualScale = 100;

/// Other paper codes are the DMPAPER_ numbers of Windows.
inline constexpr int16_t kCustomPaper = 0;
inline constexpr int16_t kNoPaper = -1;

/// Distances from the edges of the paper.
struct VPageMargins {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;

    friend bool operator==(const VPageMargins&, const VPageMargins&) = default;
};

/// Lengths are those of the logical page: the physical one times 100 over the scale.
struct VPageRecord {
    int16_t paper_code = kCustomPaper;
    bool landscape = false;
    VExtent paper;                 ///< As it is oriented.
    VPageMargins printer_margins;  ///< What the printer cannot reach.
    VPageMargins margins;
    int16_t scale = kActualScale;
    uint16_t horizontal_resolution = 0;  ///< In dots per inch; 0 until a printer supplies it.
    uint16_t vertical_resolution = 0;
};

/// Each length times `numerator` over `denominator`, cut toward zero.
[[nodiscard]] VExtent Rescaled(VExtent size, int32_t numerator, int32_t denominator);
[[nodiscard]] VPageMargins Rescaled(const VPageMargins& margins, int32_t numerator, int32_t denominator);

/// The larger margin of each side.
[[nodiscard]] VPageMargins WiderMargins(const VPageMargins& a, const VPageMargins& b);

/// Turns a portrait size into a landscape one, and back.
[[nodiscard]] constexpr VExtent Oriented(VExtent size, bool landscape) {
    return landscape ? VExtent{size.height, size.width} : size;
}

/// Whether both have the same paper, orientation, scale and printer margins.
[[nodiscard]] bool SameRecord(const VPageRecord& a, const VPageRecord& b);
/// Whether both have the same paper, orientation and scale, and margins of the same whole millimetres.
[[nodiscard]] bool SameRecordToMillimetre(const VPageRecord& a, const VPageRecord& b);

}  // namespace oldpack
