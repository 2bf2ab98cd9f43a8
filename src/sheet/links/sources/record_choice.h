#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "abi/database.h"
#include "core/framework.h"
#include "core/value.h"

class tsTessera;

/// Whether the sheet may make another record of the table current. Never while the area's own form shows the
/// present one, with which the form is going to save what it holds, the sheet's document included.
[[nodiscard]] bool MayChooseRecord(const tsTessera& sheet, int16_t table);

// A bound cell changes the current record and leaves it to the form, or the program, to save it. When a sheet
// makes another one current instead, that would lose the entry. It cannot stay on a record that the host does
// not save, or nobody could leave one that is locked. So what a person has entered there is given back.

/// `former` is what the field held before; null when the host has not told.
void NoteEntryInRecord(const tsTessera& sheet, HostField field, const VValue* former, const VValue& value);
/// Before another record becomes current.
void SaveEntriesInRecord(int16_t table);
/// Before the host reads the selection, for which it may go from record to record. Not beneath a form.
void SaveEntriesBeforeReading(int16_t table);
/// The same for the sheet's linked records, before a method that computes something: it may go through them.
void SaveEntriesBeforeMethod(const tsTessera& sheet);
/// While a formula has the host run something, which may look at other records and come back. The host drops
/// what is unsaved then, and nobody may save a record for that which a person may yet cancel.
void KeepEntriesDuring(const std::function<void()>& call);
