#pragma once

#include <optional>

#include "abi/event_record.h"
#include "devhost/services/native_events.h"

namespace devhost {

/// What a window procedure is given, with its time and the pointer's place.
[[nodiscard]] MSG WholeMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
/// The point of a mouse message.
[[nodiscard]] POINT PointOf(const MSG& message);
/// Pairs a key press, with Alt or without, with the character that it typed, which is taken out of the queue.
[[nodiscard]] NativeEvents::Event InputOf(const MSG& message);
/// Says that nothing has happened, and where the pointer is.
[[nodiscard]] EventRecord NullEvent();

/// The area event for a key, a mouse message or the end of a composition. Nothing for any other message,
/// and for the modifier keys.
[[nodiscard]] std::optional<EventRecord> TranslateInput(const NativeEvents::Event& input);

}  // namespace devhost
