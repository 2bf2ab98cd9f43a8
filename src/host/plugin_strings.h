// The plug-in's user-visible texts, which come from the string lists of its resource file.
#pragma once

#include <cstdint>
#include <string>

#include "core/framework.h"
#include "files/resources/resource_file.h"

/// Item `item`, counted from 1, of a string list; empty when there is none.
[[nodiscard]] inline std::wstring PlugInString(int16_t list, int16_t item) {
    return gResourceChainFile ? gResourceChainFile->GetString(list, item) : std::wstring();
}

/// The items of the plug-in's list of messages.
enum class tsMessage : int16_t {
    kNone = 17,
    kUnchanged = 18,
    kError = 31,
};

[[nodiscard]] inline std::wstring MessageText(tsMessage message) {
    constexpr int16_t kMessageList = 12260;
    return PlugInString(kMessageList, static_cast<int16_t>(message));
}
