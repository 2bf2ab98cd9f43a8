#pragma once

namespace devhost {

class AreaWindow;
class Host;

/// Leads to the form of the first table, which must exist: in the form editor, in a list and running.
void AddFormsMenu(Host& host, AreaWindow& window);

}  // namespace devhost
