/*
 * Copies text into and out of length-byte strings, cutting what does not fit.
 */
#include "values/strings/pstring.h"

#include <algorithm>

namespace oldpack {

void PStrFromBytes(std::span<uint8_t> target, std::string_view bytes) {
    if (target.empty()) return;
    // A 300-byte target gives 255, the most a length byte can count.
    const size_t room = std::min<size_t>(target.size() - 1, UINT8_MAX);
    target[0] = static_cast<uint8_t>(bytes.copy(reinterpret_cast<char*>(target.data() + 1), room));
}

void PStrToCString(const uint8_t* text, std::span<char> target) {
    if (target.empty()) return;
    // Holding one byte back leaves room for the zero.
    target[PStrView(text).copy(target.data(), target.size() - 1)] = '\0';
}

}  // namespace oldpack
