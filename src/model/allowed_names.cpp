#include "model/allowed_names.h"

#include <algorithm>

#include "core/is_one_of.h"
#include "host/engine/engine_types.h"

void tsAllowedNames::SetRestriction(bool restricted) {
    restricted_by_host_ = restricted;
    restricted_by_document_ = false;
}

bool tsAllowedNames::IsVariableAllowed(const VStringView& name) const {
    if (!IsRestricted()) return true;
    // There are two ways to write the prefix of an interprocess variable.
    const ScopedName wanted = ParseVariableScope(name.View(), VariableScope::kFromName);
    return variables && std::ranges::any_of(*variables, [&](const VText& allowed) {
               const ScopedName listed = ParseVariableScope(allowed.View(), VariableScope::kFromName);
               return listed.scope == wanted.scope &&
                      VText(listed.name).CompareTextNoWildcard(wanted.name) == 0;
           });
}

bool tsAllowedNames::Allows(const std::optional<std::vector<int16_t>>& list, int16_t number) const {
    // The host answers 0 for a listed name that it does not know, and also for any statement.
    return !IsRestricted() || (number != 0 && list && IsOneOf(number, *list));
}
