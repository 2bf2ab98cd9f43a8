#include "host/package/area_object.h"
#include "sheet/tessera.h"

uint32_t tsTessera::GetAreaReference() const {
    const auto* area = dynamic_cast<const IAreaObject*>(GetParent());
    return area ? area->GetAreaReference() : 0;
}

// TODO: ask the area for its count of running commands, and call the registered host methods.
bool tsTessera::IsCommandRunning() const {
    return false;
}

bool tsTessera::CallHostAreaEvent(tsHostEvent, tsCellPosition) {
    return false;
}
