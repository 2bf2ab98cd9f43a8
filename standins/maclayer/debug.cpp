#include "abi/mac_layer/debug.h"

#include <cstdio>
#include <utility>

#include "abi/win32.h"

namespace mac {
namespace {

DebugMessageHandler gHandler = nullptr;

}  // namespace

void DebugMessage(const uint8_t* counted_text) {
    const std::string text(counted_text + 1, counted_text + 1 + counted_text[0]);
    if (gHandler) {
        gHandler(text.c_str());
        return;
    }
    ::OutputDebugStringA(text.c_str());
    std::fprintf(stderr, "%s\n", text.c_str());
}

DebugMessageHandler SetDebugMessageHandler(DebugMessageHandler handler) {
    return std::exchange(gHandler, handler);
}

}  // namespace mac
