#pragma once

#include <memory>

#include "core/framework.h"
#include "core/value.h"

/// A value of the host or of a document as a cell holds it: no value becomes the empty one, and integers
/// become reals. Null for a kind that no cell can hold.
[[nodiscard]] std::unique_ptr<VValue> ConvertToSheetValue(std::unique_ptr<VValue> value);
