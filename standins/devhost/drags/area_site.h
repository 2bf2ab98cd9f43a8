#pragma once

#include <memory>
#include <string>

namespace devhost {

class DragSite;
class FormArea;
class Host;

/// Makes an open area draggable and droppable. Let the site go when the area closes.
[[nodiscard]] std::shared_ptr<DragSite> AddAreaSite(Host& host, FormArea& area, std::wstring name);

}  // namespace devhost
