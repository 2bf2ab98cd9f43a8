#include "sheet/tessera.h"

// TODO: ask the area for its count of running commands, and call the registered host methods.
bool tsTessera::IsCommandRunning() const {
    return false;
}

bool tsTessera::CallHostAreaEvent(tsHostEvent, tsCellPosition) {
    return false;
}
