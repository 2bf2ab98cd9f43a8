#pragma once

#include <cstdint>

namespace oldpack {

/// Builds what all painters share. Call it once the host engine and the system object exist; no painter
/// may be made before.
void InitGraphics();

/// Frees it again. Nothing may draw afterwards.
void TermGraphics();

/// The screen's horizontal resolution in pixels per inch, as it was at start-up.
extern int32_t gScreenDpiX;

/// A length as documents store it, to the nearest pixel. On many screens a pixel is no whole number of twips,
/// and what is cut then would make everything smaller each time that a document is saved and opened.
[[nodiscard]] double PixelsFromTwips(double twips);

}  // namespace oldpack
