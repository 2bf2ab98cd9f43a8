#include "sheet/area/sheet_area.h"

bool tsPlugIn::ExecuteAreaCommand(VObject* /*sender*/, CommandID command, int32_t /*parameter*/) {
    // TODO: run the command's built-in routine when no host method takes its place.
    return RunCommandCallback(command);
}
