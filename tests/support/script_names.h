#pragma once

namespace devhost {
class Variables;
}

/// Sets variables of the host to the numbers of area commands, area options, sheet properties and print
/// options, under the plug-in's names for them: a test's script can say `RunAreaCommand $s $InsertRows`.
/// Names that no test uses yet are missing, and count as 0 like any variable that is not set.
void NameNumbers(devhost::Variables& variables);
