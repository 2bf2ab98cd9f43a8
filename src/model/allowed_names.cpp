#include "model/allowed_names.h"

#include <algorithm>

#include "core/is_one_of.h"

void tsAllowedNames::SetRestriction(bool restricted) {
    restricted_by_host_ = restricted;
    restricted_by_document_ = false;
}

bool tsAllowedNames::IsVariableAllowed(const VStringView& name) const {
    if (!IsRestricted()) return true;
    return variables && std::any_of(variables->begin(), variables->end(), [&](const VText& allowed) {
               return allowed.CompareTextNoWildcard(name) == 0;
           });
}

bool tsAllowedNames::Allows(const std::optional<std::vector<int16_t>>& list, int16_t number) const {
    // The host answers 0 for a listed name that it does not know, and also for any statement.
    return !IsRestricted() || (number != 0 && list && IsOneOf(number, *list));
}
