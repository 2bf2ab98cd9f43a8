#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "abi/area_event.h"
#include "abi/mac_layer/ports.h"

namespace devhost {

class DragSite;
class Host;

/// The plug-in's first selector is its kind of area.
inline constexpr int32_t kAreaSelector = 1;
inline constexpr int16_t kCreationRecordVersion = 0x700;
/// The interface look of the Windows that it runs on.
inline constexpr int16_t kSystemLook = 6;

/// What a form says about its plug-in area.
struct AreaSetup {
    std::wstring object_name = L"Sheet";
    int16_t table = 0;
    int16_t form_page = -1;
    /// What the form editor stored with the area.
    std::vector<uint8_t> stored_data = {};
};

/// The host's end of one area: opens it in a port, sends it events and closes it.
class FormArea {
public:
    /// Throws when the plug-in makes no area. The port has to outlive this object.
    FormArea(Host& host, mac::Port port, HostRect bounds, AreaSetup setup);
    FormArea(const FormArea&) = delete;
    FormArea& operator=(const FormArea&) = delete;
    /// Closes the area whatever it says.
    ~FormArea();

    /// 0 once the area is closed.
    [[nodiscard]] uint32_t Reference() const { return reference_; }

    /// The area's title. The plug-in forgets its last error when it is asked.
    [[nodiscard]] std::wstring Title() const;

    /// Sends an event, and answers the record as the area left it. An update draws in `port`, by default the
    /// area's own.
    EventRecord Send(EventRecord event, mac::Port port = nullptr);
    EventRecord Send(AreaEvent code) { return Send(MakeAreaEvent(code)); }

    void SetBounds(HostRect bounds);
    /// Tells the area that its form turns to a page, where 0 is none. That also ends a change of expansion.
    void ShowPage(int16_t new_page, int16_t old_page);
    /// Gives the area the focus of its form, if it can take it.
    void Focus();
    /// Tells the area that its window has become, or is no longer, the active one.
    void Activate(bool active);
    /// False when the area wants to stay open, which it cannot when `forced`.
    bool Close(bool forced = false);

    /// Runs right before the area is told to close.
    std::function<void()> will_close;

private:
    Host& host_;
    mac::Port port_;
    HostRect bounds_;
    CountedText255 name_;
    uint32_t reference_ = 0;
    int32_t depth_ = 0;
    std::shared_ptr<DragSite> drag_site_;
};

}  // namespace devhost
