/*
 * Compares a form object's name with a pattern and reads the digit in its second character.
 */
#include "forms/dialog/object_name.h"

#include <algorithm>
#include <cctype>

namespace oldpack {

bool VObjectName::operator==(std::string_view pattern) const {
    std::string_view name = name_;
    if (pattern.ends_with('@')) {
        pattern.remove_suffix(1);
        // A name shorter than the pattern stays short, so the lengths differ and the match fails.
        name = name.substr(0, pattern.size());
    }
    return std::ranges::equal(name, pattern,
                              [](uint8_t a, uint8_t b) { return std::tolower(a) == std::tolower(b); });
}

int16_t VObjectName::FamilyDigit() const {
    return static_cast<int16_t>((name_.size() > 1 ? name_[1] : 0) - '0');
}

}  // namespace oldpack
