#include "sheet/tessera.h"

// TODO: freeze panes.
void tsTessera::UpdateFrozenArea(Axis) {}
