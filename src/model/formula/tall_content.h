#pragma once

class tsCellData;

/// Whether the cell can bring several lines of text or a picture into its sheet: one that it holds, or one
/// that its formula has from a constant, the host or another area. What a formula takes from this sheet's
/// cells does not count. This computes nothing.
[[nodiscard]] bool MayBringTallContent(const tsCellData& cell);
