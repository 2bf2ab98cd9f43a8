// Documents of 100 KB in which thousands of alike records overlap at random. Such a document must not take
// longer to open, or to be refused, than a sound one of a hundred times its size.
#pragma once

#include "robustness/mutation.h"

[[nodiscard]] Bytes GrownNativeDocument(Case& current);
[[nodiscard]] Bytes GrownLegacyDocument(Case& current);
[[nodiscard]] Bytes GrownSylk(Case& current);
[[nodiscard]] Bytes GrownText(Case& current);
[[nodiscard]] Bytes GrownCellBlock(Case& current);
