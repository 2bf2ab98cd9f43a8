#include "devhost/window/area_events.h"

#include "devhost/host_texts.h"
#include "devhost/plug_in.h"
#include "devhost/window/form_area.h"

namespace devhost {

EventRecord SendAreaEvent(PlugIn& plug_in, EventRecord event, mac::Port port, HostRect& bounds,
                          std::wstring_view name, uint32_t& reference) {
    const mac::Port outer_port = mac::GetPort();
    mac::SetPort(port);
    // The text lasts as long as the event: the plug-in copies what it wants to keep.
    HostText name_text = NewText(name);
    AreaParameters parameters{&event, &bounds, &name_text, &reference};
    plug_in.Call(kAreaSelector, &parameters);
    DisposeText(name_text);
    mac::SetPort(outer_port);
    return event;
}

}  // namespace devhost
