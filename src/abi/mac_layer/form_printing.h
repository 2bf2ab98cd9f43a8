// The ports in which the host prints a form: on a printer, or into a picture.
#pragma once

#include "abi/event_record.h"
#include "abi/mac_layer/ports.h"

namespace mac {

/// Whether what is drawn in the port goes into a picture.
MACLAYER_API bool IsPortRecording(Port port);
/// Stretches the metafile, which stays the caller's, over a rectangle of the port.
MACLAYER_API void DrawMetafileInPort(Port port, HENHMETAFILE metafile, const HostRect& bounds);

/// Where the corner of the host's page lies on the printer, in its pixels.
MACLAYER_API POINT GetPrintingOffset(Port port);
MACLAYER_API void SetPrintingOffset(Port port, POINT offset);

}  // namespace mac
