#pragma once

// All that formulas ask of the host, in the formula engine's own terms.

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "host/engine/engine_types.h"
#include "model/formula/code/token.h"
#include "values/strings/text.h"

namespace host_access {

// Methods and commands. Their numbers are 0 for a name that the host does not know.

[[nodiscard]] int32_t FindMethod(const VString& name);
[[nodiscard]] std::wstring GetMethodName(int32_t method);
/// Null when there is no such method or it answers nothing.
[[nodiscard]] std::unique_ptr<VValue> CallMethod(const VString& name,
                                                 std::span<const VValue* const> arguments);
[[nodiscard]] int32_t FindCommand(const VString& name);
[[nodiscard]] std::wstring GetCommandName(int32_t command);
/// Null when the host reports an error.
[[nodiscard]] std::unique_ptr<VValue> ExecuteStatement(const VString& statement);

// Variables, by their bare names.

/// As much of a name as the host looks at.
using VariableName = VStr<40>;

[[nodiscard]] bool IsProcessVariable(const VString& name);
/// Null when there is no such variable.
[[nodiscard]] std::unique_ptr<VValue> GetVariableValue(const VString& name, VariableScope scope);

// Fields.

[[nodiscard]] std::optional<tsTokenField> FindField(const VString& reference);
/// Empty when the field is unknown.
[[nodiscard]] std::wstring GetFieldReference(tsTokenField field);
/// Whether the field exists and is of a type that holds a value.
[[nodiscard]] bool IsReadableField(tsTokenField field);
/// Its value in the table's current record; null when there is none.
[[nodiscard]] std::unique_ptr<VValue> GetFieldValue(tsTokenField field);

}  // namespace host_access
