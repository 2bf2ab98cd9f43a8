/*
 * Moves the elements of host arrays into vectors and back. Commands check the kind of an array
 * first; the store functions then wrap a whole vector in one array value, which the engine hands
 * to the host in a single call.
 */
#include "commands/array_arguments.h"

#include "host/engine/engine.h"
#include "sheet/tessera.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"

HostValue& CheckNumericArray(tsTessera& sheet, HostValue& array) {
    if (!VEngine::IsNumericArrayKind(array)) sheet.RaiseError(kErrorNotANumericArray);
    return array;
}

HostValue& CheckTextArray(tsTessera& sheet, HostValue& array) {
    if (!VEngine::IsTextArrayKind(array)) sheet.RaiseError(kErrorNotATextArray);
    return array;
}

std::vector<int32_t> ReadLongs(const HostValue& array) {
    std::vector<int32_t> numbers;
    // Element 1 of the host's array lands at index 0 of the vector, and an array of size 0 gives
    // an empty vector.
    for (int32_t index = 1; index <= VEngine::GetArraySize(array); ++index) {
        numbers.push_back(VEngine::GetArrayElementLong(array, index));
    }
    return numbers;
}

std::vector<VText> ReadTexts(const HostValue& array) {
    std::vector<VText> texts;
    for (int32_t index = 1; index <= VEngine::GetArraySize(array); ++index) {
        // The new text is appended first and filled in place through the reference that
        // `emplace_back` returns.
        VEngine::GetArrayElementText(array, index, texts.emplace_back());
    }
    return texts;
}

void StoreArray(const VArrayValue& elements, HostValue& array) {
    // Thrown, not raised, because no sheet is at hand here.
    if (!gEngine->ValueToHostValue(elements, array)) throw tsLanguageError(kErrorCommandFailed);
}

void StoreLongs(std::span<const int32_t> numbers, HostValue& array) {
    VArrayLong value;
    value.SetLongs(numbers);
    StoreArray(value, array);
}

void StoreTexts(std::span<const VText> texts, HostValue& array) {
    VArrayString value;
    for (const VText& text : texts) value.AppendText(text);
    StoreArray(value, array);
}
