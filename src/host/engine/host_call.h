#pragma once

// The way to the host's two service entries. The type of the record chooses the entry.

#include "abi/service_record.h"
#include "abi/services.h"
#include "values/strings/string_view.h"

namespace oldpack {

/// Keeps the entries for all later calls. Start-up does this before anything else.
void SetHostEntries(MainServiceEntry main_entry, WideServiceEntry wide_entry);

[[nodiscard]] bool HasMainEntry();

/// Runs a service; true when the host reports no failure. Without an entry the error word is set.
bool CallHost(Service service, ServiceRecord& record);
bool CallHost(Service service, WideServiceRecord& record);

/// Runs a main-entry service that takes at most two parameters, and hands back its answers.
ServiceRecord CallHost(Service service, int64_t param1 = 0, int64_t param2 = 0);

/// `text` in Mac Roman, cut to 255 characters.
[[nodiscard]] CountedText255 ToCountedText(const VStringView& text);

/// Sets `text` from the characters of a counted text.
void FromMacRoman(std::string_view characters, VString& text);

/// Fills one of the text fields of a WideServiceRecord, cutting `text` to 254 characters.
void ToTextField(const VStringView& text, wchar_t (&field)[256]);
void FromTextField(const wchar_t (&field)[256], VString& text);

}  // namespace oldpack
