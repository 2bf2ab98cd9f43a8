#pragma once

// All that formulas ask of the host, in the formula engine's own terms.

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "abi/database.h"
#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "values/strings/text.h"

namespace host_access {

/// Rises whenever the host's data may have changed.
[[nodiscard]] uint64_t GetMoment();

// Methods and commands. Their numbers are 0 for a name that the host does not know.

[[nodiscard]] int16_t FindMethod(const VString& name);
[[nodiscard]] std::wstring GetMethodName(int16_t method);
/// What the method answers; null when there is no such method or it answers nothing.
[[nodiscard]] std::unique_ptr<VValue> CallMethod(const VString& name,
                                                 std::span<const VValue* const> arguments);
[[nodiscard]] int16_t FindCommand(const VString& name);
[[nodiscard]] std::wstring GetCommandName(int16_t command);
/// What the statement answers; null when the host reports an error.
[[nodiscard]] std::unique_ptr<VValue> ExecuteStatement(const VString& statement);

// Variables, by their bare names.

/// As much of a name as the host looks at.
using VariableName = VStr<40>;

[[nodiscard]] bool IsProcessVariable(const VString& name);
/// The variable's value. Null when it has none that a cell could show, or the host refuses it, which is noted
/// as unread data.
[[nodiscard]] std::unique_ptr<VValue> GetVariableValue(const VString& name, VariableScope scope);

// Fields.

[[nodiscard]] std::optional<HostField> FindField(const VString& reference);
/// The field as a formula's text has it; empty when it is unknown.
[[nodiscard]] std::wstring GetFieldReference(HostField field);
/// Whether the field exists and is of a type that holds a value.
[[nodiscard]] bool IsReadableField(HostField field);
[[nodiscard]] bool HasCurrentRecord(int16_t table);
/// The field's value in the current record of its table. Null when there is none, or the host refuses it,
/// which is noted as unread data.
[[nodiscard]] std::unique_ptr<VValue> GetFieldValue(HostField field);

}  // namespace host_access
