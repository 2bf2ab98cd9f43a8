#include "abi/mac_layer/form_printing.h"

#include "maclayer/port_record.h"

namespace mac {

bool IsPortRecording(Port port) {
    return ::GetObjectType(GetPortDC(port)) == OBJ_ENHMETADC;
}

void DrawMetafileInPort(Port port, HENHMETAFILE metafile, const HostRect& bounds) {
    const RECT place = {bounds.left, bounds.top, bounds.right, bounds.bottom};
    if (const HDC dc = GetPortDC(port)) ::PlayEnhMetaFile(dc, metafile, &place);
}

POINT GetPrintingOffset(Port port) {
    return FindPortRecord(port) ? port->printing_offset : POINT{};
}

void SetPrintingOffset(Port port, POINT offset) {
    if (FindPortRecord(port)) port->printing_offset = offset;
}

}  // namespace mac
