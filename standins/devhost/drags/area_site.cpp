/*
 * Lets an area of a form take part in drags by turning the calls of a `DragSite` into area events.
 * `Drags` calls the site, `Send` packs the call into an event record, and the area's answer comes
 * back in the event's `modifiers`. Window and bounds are looked up in `Areas` at each call, so the
 * site holds no copy that could grow stale.
 */
#include "devhost/drags/area_site.h"

#include "devhost/drags/drags.h"
#include "devhost/host.h"
#include "devhost/services/areas.h"
#include "devhost/window/form_area.h"

namespace devhost {
namespace {

class AreaSite final : public DragSite {
public:
    AreaSite(Areas& areas, FormArea& area, std::wstring name)
        : areas_(areas), area_(area), name_(std::move(name)) {}

    HWND Window() const override { return areas_.At(AreaReference()).window; }
    RECT Bounds() const override {
        const HostRect bounds = areas_.At(AreaReference()).bounds;
        return {bounds.left, bounds.top, bounds.right, bounds.bottom};
    }
    std::wstring Name() const override { return name_; }
    uint32_t AreaReference() const override { return area_.Reference(); }

    // Here the message is the drag itself, not a record, and no point goes with it.
    void Begin(void* drag) override { Send(AreaEvent::kBeginDrag, drag, {}); }
    bool Accepts(const HostDropRecord& record) override {
        return Send(AreaEvent::kDragOver, &record, record.where) == kDragAccepted;
    }
    void Track(HostTrackingRecord record) override { Send(AreaEvent::kDragTracking, &record, record.where); }
    void Drop(const HostDropRecord& record) override { Send(AreaEvent::kDrop, &record, record.where); }

private:
    uint16_t Send(AreaEvent code, const void* message, HostPoint where) {
        EventRecord event = MakeAreaEvent(code);
        event.message = AddressParam(message);
        event.where = where;
        return area_.Send(event).modifiers;
    }

    Areas& areas_;
    FormArea& area_;
    std::wstring name_;
};

}  // namespace

std::shared_ptr<DragSite> AddAreaSite(Host& host, FormArea& area, std::wstring name) {
    host.Get<Areas>().At(area.Reference()).drop_flags = {true, false, true, false};
    const auto site = std::make_shared<AreaSite>(host.Get<Areas>(), area, std::move(name));
    // `Drags` holds the site by a weak pointer, so the returned pointer is what keeps it alive.
    host.Get<Drags>().Add(site);
    return site;
}

}  // namespace devhost
