// What bound cells and linked columns both need to know of the host's fields.
#pragma once

#include "abi/host_value.h"
#include "core/framework.h"
#include "core/may_run_host.h"
#include "host/engine/answer.h"
#include "host/engine/engine_types.h"
#include "values/strings/text.h"

/// The type of a field. `HostKind::kUndefined` when the host does not know the field, which is noted as
/// unread data.
[[nodiscard]] HostKind TypeOfField(HostField field);
[[nodiscard]] constexpr bool IsNumericType(HostKind type) {
    return type == HostKind::kReal || type == HostKind::kInteger || type == HostKind::kLong;
}
/// The types that totals take in. To formulas, a time of the host's records is its seconds.
[[nodiscard]] constexpr bool CanBeTotalled(HostKind type) {
    return IsNumericType(type) || type == HostKind::kTime;
}
/// The types of field whose values cells can take and give, other than pictures.
[[nodiscard]] constexpr bool IsPlainFieldType(HostKind type) {
    return IsNumericType(type) || type == HostKind::kAlpha || type == HostKind::kText ||
           type == HostKind::kDate || type == HostKind::kBoolean || type == HostKind::kTime;
}

/// The name of a field, as in "[Table]Field".
[[nodiscard]] VText FieldReference(HostField field, FieldNumbering numbering);

/// Whether the host keeps a person from writing the field of the current record. Refused when it does not
/// tell.
VAnswer<bool> IsFieldLocked(HostField field);
/// Writes the field of the current record; the empty value clears it. False when the host refuses.
bool StoreInField(HostField field, const VValue& value);

/// Saves the current record. False when the selection still has another value in the field.
[[nodiscard]] MAY_RUN_HOST bool SaveField(HostField field);
/// Notes what a bound cell has put into the current record, and left to the program to save.
void NoteUnsavedEntry(HostField field);
/// Saves what bound cells have entered into current records. Call this before the host goes to other records,
/// as it would drop such entries, and those of tables whose records go along. A person gets back what the
/// host does not save. What only a program has put into a record is left to the program.
MAY_RUN_HOST void SaveEntries();

[[nodiscard]] HostField ReadField(VStream& stream);
void WriteField(HostField field, VStream& stream);
