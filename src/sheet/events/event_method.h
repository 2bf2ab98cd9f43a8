#pragma once

#include "host/engine/engine_callback.h"
#include "sheet/host_event.h"

class tsTessera;

/// The host method that hears of an event in this sheet, or in all. Null without one.
[[nodiscard]] VEngineCallback* FindEventMethod(const tsTessera& sheet, tsHostEvent event);
