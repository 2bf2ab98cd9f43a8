#pragma once

#include <optional>

#include "abi/event_record.h"
#include "devhost/services/native_events.h"

namespace devhost {

/// The area event for a key, a mouse message or the end of a composition. Nothing for any other message,
/// and for the modifier keys.
[[nodiscard]] std::optional<EventRecord> TranslateInput(const NativeEvents::Event& input);

}  // namespace devhost
