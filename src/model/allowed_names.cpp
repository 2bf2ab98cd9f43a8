#include "model/allowed_names.h"

#include <algorithm>

#include "core/ascii.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"
#include "values/numbers.h"

namespace {

/// The host answers 0 for a name that it does not know, also while a list is made, and for any statement.
bool Lists(const std::optional<std::vector<int16_t>>& list, int16_t number) {
    return number != 0 && list && IsOneOf(number, *list);
}

/// The host looks a text up by no more of it than a name can have, but runs all of it. It tells apart what
/// people take for the same: a wide letter names another variable.
bool IsWholeName(const VStringView& text, std::wstring_view name) {
    const std::wstring_view given = text.View();
    return given.size() == name.size() &&
           (name.empty() || ::CompareStringOrdinal(given.data(), static_cast<int>(given.size()), name.data(),
                                                   static_cast<int>(name.size()), TRUE) == CSTR_EQUAL);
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

std::wstring tsAllowedNames::FindListedMethod(const VStringView& expression) const {
    const int16_t method = gEngine->FindMethodByName(expression);
    if (!Lists(methods, method)) return {};
    std::wstring name = gEngine->GetMethodName(method);
    return IsWholeName(expression, name) ? name : std::wstring();
}

bool tsAllowedNames::AllowsExpression(tsAsker asker, const VStringView& expression) const {
    return AllowsVariable(asker, expression) || IsWholeNumber(expression.View()) ||
           !FindListedMethod(expression).empty();
}

std::unique_ptr<VValue> tsAllowedNames::Evaluate(tsAsker asker, const VStringView& expression) const {
    if (IsFree(asker)) return VEngineObject(expression).GetValue();
    if (IsWholeNumber(expression.View())) return std::make_unique<VLong>(VText(expression.View()).GetLong());
    // Where a method and a variable share a name, an expression finds the method.
    if (const std::wstring method = FindListedMethod(expression); !method.empty())
        return VEngineObject(method).GetValue();
    return AllowsVariable(asker, expression) ? gEngine->GetVariableValue(expression) : nullptr;
}

bool tsAllowedNames::AllowsSource(tsAsker asker, const VEngineObject& source) const {
    return source.GetField().IsSet() || AllowsExpression(asker, source.GetText());
}

std::unique_ptr<VValue> tsAllowedNames::GetValueOf(tsAsker asker, const VEngineObject& source) const {
    const bool as_it_stands = IsFree(asker) || source.GetField().IsSet();
    return as_it_stands ? source.GetValue() : Evaluate(asker, source.GetText());
}

bool tsAllowedNames::AllowsStatement(tsAsker asker, const VStringView& statement) const {
    if (IsFree(asker)) return true;
    const int16_t command = gEngine->FindCommandByName(statement);
    return Lists(commands, command) && IsWholeName(statement, gEngine->GetCommandName(command));
}
