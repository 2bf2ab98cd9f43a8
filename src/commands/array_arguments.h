// The arrays that the host passes to commands.
#pragma once

#include <span>
#include <vector>

#include "abi/host_value.h"
#include "core/framework.h"
#include "values/strings/text.h"

namespace oldpack {
class VArrayValue;
}

class tsTessera;

// A check answers the array, or raises `kErrorNotANumericArray` or `kErrorNotATextArray` through the sheet.
HostValue& CheckNumericArray(tsTessera& sheet, HostValue& array);
HostValue& CheckTextArray(tsTessera& sheet, HostValue& array);

/// The array's elements from 1 on.
[[nodiscard]] std::vector<int32_t> ReadLongs(const HostValue& array);
[[nodiscard]] std::vector<VText> ReadTexts(const HostValue& array);

// Storing replaces the array's elements, not its kind. It throws `tsLanguageError` when the host has no room.
void StoreArray(const VArrayValue& elements, HostValue& array);
void StoreLongs(std::span<const int32_t> numbers, HostValue& array);
void StoreTexts(std::span<const VText> texts, HostValue& array);
