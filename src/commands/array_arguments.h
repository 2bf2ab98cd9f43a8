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

/// These answer the array, or raise `kErrorNotANumericArray` or `kErrorNotATextArray` through the sheet.
HostValue& CheckNumericArray(tsTessera& sheet, HostValue& array);
HostValue& CheckTextArray(tsTessera& sheet, HostValue& array);

/// The elements from 1 on.
[[nodiscard]] std::vector<int32_t> ReadLongs(const HostValue& array);
[[nodiscard]] std::vector<VText> ReadTexts(const HostValue& array);

/// These replace the array's elements. It keeps its kind. They throw `tsLanguageError` when the host has no
/// room.
void StoreArray(const VArrayValue& elements, HostValue& array);
void StoreLongs(std::span<const int32_t> numbers, HostValue& array);
void StoreTexts(std::span<const VText> texts, HostValue& array);
