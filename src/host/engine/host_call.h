#pragma once

// The way to the host's two service entries. The type of the record chooses the entry.

#include <cstring>
#include <string>
#include <vector>

#include "abi/service_record.h"
#include "abi/services.h"
#include "host/engine/engine_types.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VArrayString;

/// Keeps the entries for all later calls. Start-up does this before anything else.
void SetHostEntries(MainServiceEntry main_entry, WideServiceEntry wide_entry);

/// Runs a service; true when the host reports no failure, or has answered where `TellsFailure` is false. A
/// service without an answer may then seem to have failed. Without an entry the error word is set.
bool CallHost(Service service, ServiceRecord& record);
bool CallHost(Service service, WideServiceRecord& record);

/// Runs a service whose answer may look like none. When it seems to have failed, `mark` puts in the place of
/// the answer what no host answers, and the service runs again.
template <typename Record, typename Mark>
bool CallHostForAnswer(Service service, Record& record, Mark mark) {
    const Record request = record;
    if (CallHost(service, record)) return true;
    record = request;
    mark(record);
    return CallHost(service, record);
}

/// Runs a main-entry service that takes at most two parameters, and hands back its answers.
ServiceRecord CallHost(Service service, int64_t param1 = 0, int64_t param2 = 0);

/// `text` in Mac Roman, cut to 255 characters.
[[nodiscard]] CountedText255 ToCountedText(const VStringView& text);
/// `ToCountedText` for the name of something that the host is to find. The name ends at a zero, which only
/// that of a damaged document has.
[[nodiscard]] CountedText255 ToCountedName(const VStringView& name);

/// Sets `text` from the characters of a counted text.
void FromMacRoman(std::string_view characters, VString& text);

/// Fills one of the text fields of a WideServiceRecord, cutting `text` to 254 characters.
void ToTextField(const VStringView& text, wchar_t (&field)[256]);
void FromTextField(const wchar_t (&field)[256], VString& text);
[[nodiscard]] std::wstring FromTextField(const wchar_t (&field)[256]);

/// Runs a service that answers a host text, and releases that. False, with `text` unchanged, on a failure.
bool TakeHostText(Service service, WideServiceRecord& record, VString& text);

/// Appends the items of a text array that the host has answered, and releases it.
void TakeTextArray(HostValue& array, VArrayString& texts);

/// The size of the data that an answer's `data_handle` brings.
[[nodiscard]] uint32_t SizeOfData(const ServiceRecord& answer);

/// A record that names a field or, without a field number, a table.
[[nodiscard]] ServiceRecord RecordFor(HostField field, HostVariant variant = {});
/// A record with a variable's bare name, flagged when the variable is interprocess.
[[nodiscard]] ServiceRecord RecordFor(const ScopedName& variable);

/// The bytes of a record that is a head followed by items.
template <typename Head, typename Item>
[[nodiscard]] std::vector<uint8_t> PackRecord(const Head& head, const std::vector<Item>& items) {
    std::vector<uint8_t> bytes(sizeof head + items.size() * sizeof(Item));
    std::memcpy(bytes.data(), &head, sizeof head);
    std::memcpy(bytes.data() + sizeof head, items.data(), items.size() * sizeof(Item));
    return bytes;
}

}  // namespace oldpack
