// The emulation layer's reports to developers. They never stop the program.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "abi/mac_layer/api.h"

namespace mac {

/// Reports a message given as a length byte followed by the text.
MACLAYER_API void DebugMessage(const uint8_t* counted_text);

/// Reports a message given as a plain text, which is cut after 255 characters.
inline void DebugMessage(std::string_view text) {
    std::string counted(text.substr(0, UINT8_MAX));
    counted.insert(counted.begin(), static_cast<char>(counted.size()));
    DebugMessage(reinterpret_cast<const uint8_t*>(counted.data()));
}

using DebugMessageHandler = void (*)(const char* text);

/// Sends the messages to `handler`, or, with null, to the debugger and standard error. Answers the former
/// handler.
MACLAYER_API DebugMessageHandler SetDebugMessageHandler(DebugMessageHandler handler);

}  // namespace mac
