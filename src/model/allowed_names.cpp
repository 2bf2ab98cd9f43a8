#include "model/allowed_names.h"

#include <algorithm>

#include "core/ascii.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"

namespace {

/// The host answers 0 for a name that it does not know, also while a list is made, and for any statement.
bool Lists(const std::optional<std::vector<int16_t>>& list, int16_t number) {
    return number != 0 && list && IsOneOf(number, *list);
}

/// The host looks a text up by no more of it than a name can have, but runs all of it.
bool IsWholeName(const VStringView& text, std::wstring_view name) {
    return text.View().size() == name.size() && VText(name).CompareTextNoWildcard(text) == 0;
}

bool IsWholeNumber(std::wstring_view text) {
    return std::ranges::all_of(text, IsAsciiDigit);
}

}  // namespace

void tsAllowedNames::SetRestriction(bool restricted) {
    restricted_by_host_ = restricted;
    restricted_by_document_ = false;
}

bool tsAllowedNames::AllowsVariable(tsAsker asker, const VStringView& name) const {
    if (IsFree(asker)) return true;
    // There are two ways to write the prefix of an interprocess variable.
    const ScopedName wanted = ParseVariableScope(name.View(), VariableScope::kFromName);
    return variables && std::ranges::any_of(*variables, [&](const VText& allowed) {
               const ScopedName listed = ParseVariableScope(allowed.View(), VariableScope::kFromName);
               return listed.scope == wanted.scope && IsWholeName(wanted.name, listed.name);
           });
}

bool tsAllowedNames::AllowsMethod(tsAsker asker, const VStringView& name) const {
    return IsFree(asker) || Lists(methods, gEngine->FindMethodByName(name));
}

bool tsAllowedNames::AllowsCommand(tsAsker asker, int16_t number) const {
    return IsFree(asker) || Lists(commands, number);
}

bool tsAllowedNames::AllowsExpression(tsAsker asker, const VStringView& expression) const {
    if (AllowsVariable(asker, expression) || IsWholeNumber(expression.View())) return true;
    const int16_t method = gEngine->FindMethodByName(expression);
    return Lists(methods, method) && IsWholeName(expression, gEngine->GetMethodName(method));
}

bool tsAllowedNames::AllowsSource(tsAsker asker, const VEngineObject& source) const {
    return source.GetField().IsSet() || AllowsExpression(asker, source.GetText());
}

bool tsAllowedNames::AllowsStatement(tsAsker asker, const VStringView& statement) const {
    if (IsFree(asker)) return true;
    const int16_t command = gEngine->FindCommandByName(statement);
    return Lists(commands, command) && IsWholeName(statement, gEngine->GetCommandName(command));
}
