#pragma once

// What values and strings need from the host, the system services and the resource files above them.

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "abi/four_cc.h"
#include "abi/text_services.h"
#include "values/intl/locale_settings.h"

struct KeyboardBlock;

namespace oldpack {

class VString;

/// The user's settings; those of en-US until the system services exist.
[[nodiscard]] const LocaleSettings& GetLocaleSettings();
void GetBooleanWord(VString& word, bool flag);

struct DateAndTime {
    DateRecord date;
    int32_t seconds;
};
[[nodiscard]] DateAndTime GetLocalDateAndTime();

/// The host's formatters; null while it offers none.
[[nodiscard]] const TextRoutines* GetHostTextRoutines();
/// 0 for a text that the host cannot read.
[[nodiscard]] int32_t HostTextToTime(const VString& text);
/// The year that the host takes a year from 0 to 99 to mean.
[[nodiscard]] int16_t ExpandTwoDigitYear(int16_t year);

/// The tables stay valid until they are returned.
[[nodiscard]] std::optional<ConversionTables> BorrowConversionTables(int32_t script_group);
void ReturnConversionTables(int32_t script_group);

/// Lends `read` the host's keyboard settings, unless the host has none.
void ReadHostKeyboardSettings(const std::function<void(const KeyboardBlock&)>& read);
void RegisterKeyboardSettings(void* settings);

/// A resource of the emulation layer's chain of files; empty when there is none.
[[nodiscard]] std::vector<uint8_t> ReadChainResource(OSType type, int16_t id);
/// A resource of the plug-in's own file or, while that is not open, of the chain.
[[nodiscard]] std::vector<uint8_t> ReadPlugInResource(OSType type, int16_t id);

}  // namespace oldpack
