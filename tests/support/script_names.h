#pragma once

namespace devhost {
class Variables;
}

/// Gives the host's variables the plug-in's names for the numbers of area commands, area options and sheet
/// properties, so that a test's script can say `RunAreaCommand $s $InsertRows`. Those that no test uses yet
/// are missing, and count as 0 like any variable that is not set.
void NameNumbers(devhost::Variables& variables);
