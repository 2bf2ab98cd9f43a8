#include "graphics/painter/port_setter.h"
#include "host/package/package.h"

namespace oldpack {
namespace {

/// What the host asks for with AreaEvent::kInitialize or AreaEvent::kCreate.
AreaRole RoleToCreate(const EventRecord& event) {
    const auto* creation = ParamAddress<const AreaCreationRecord>(event.message);
    if (!creation) {
        const auto mode = static_cast<int16_t>(event.modifiers);
        return mode > 0 ? AreaRole::kForm : mode == 0 ? AreaRole::kOutput : AreaRole::kPrinting;
    }
    if (creation->is_printing) return AreaRole::kPrinting;
    return AreaEventOf(event) == AreaEvent::kCreate && creation->is_enterable ? AreaRole::kForm
                                                                              : AreaRole::kOutput;
}

/// Sends an event of the package's own making, in the middle of the host's event for any area.
void SendFocusEvent(IAreaObject& area, AreaEvent code, AreaParameters parameters) {
    EventRecord event = MakeAreaEvent(code);
    uint32_t reference = area.GetAreaReference();
    parameters.event = &event;
    parameters.reference = &reference;
    area.HandleAreaEvent(parameters);
}

/// The wheel over any area, or a page that shows again, must not take the keyboard from somebody in the midst
/// of a word.
bool OnlyLooks(const EventRecord& event) {
    const AreaEvent code = AreaEventOf(event);
    return code == AreaEvent::kMouseWheel ||
           (code == AreaEvent::kShowOrHide && static_cast<int16_t>(event.when) == event.where.h);
}

}  // namespace

void VPackage::DispatchAreaEvent(int32_t kind, AreaParameters& parameters) {
    EventRecord& event = *parameters.event;
    switch (AreaEventOf(event)) {
        case AreaEvent::kInitialize:
        case AreaEvent::kCreate: OpenArea(RoleToCreate(event), kind, parameters); break;
        case AreaEvent::kDesignOpen: OpenArea(AreaRole::kDesign, kind, parameters); break;
        case AreaEvent::kDesignDraw:
        case AreaEvent::kDesignEditProperties:
        case AreaEvent::kDesignReleaseData:
        case AreaEvent::kDesignQueryData:
            if (const NewArea design = CreateArea(AreaRole::kDesign, kind, parameters)) {
                design->HandleAreaEvent(parameters);
                design->Shutdown();
            }
            break;
        case AreaEvent::kGetToolIcon:
            if (const int16_t icon = GetPlugInToolIconID(kind)) {
                event.message = static_cast<int64_t>(AreaEvent::kGetToolIcon);
                event.when = icon;
            }
            break;
        case AreaEvent::kClose:
        case AreaEvent::kDesignClose: CloseArea(parameters); break;
        default: Deliver(parameters);
    }
}

VPackage::NewArea VPackage::CreateArea(AreaRole role, int32_t kind, AreaParameters& parameters) {
    const StPortSetter restore_port(mac::GetPort());
    switch (role) {
        case AreaRole::kDesign: return DoCreateDesignPlugIn(kind, parameters);
        case AreaRole::kOutput: return DoCreateOutputPlugIn(kind, parameters);
        case AreaRole::kPrinting: return DoCreatePrintingPlugIn(kind, parameters);
        default: return DoCreatePlugIn(kind, parameters);
    }
}

void VPackage::OpenArea(AreaRole role, int32_t kind, AreaParameters& parameters) {
    // From here on the object is known by its reference, until the host closes it.
    if (IAreaObject* area = CreateArea(role, kind, parameters).release()) area->HandleAreaEvent(parameters);
}

/// False when the reference names no object that takes the host's events.
bool VPackage::Deliver(AreaParameters& parameters) {
    const uint32_t reference = *parameters.reference;
    IAreaObject* area = FindObject(reference);
    if (!area || RoleOfReference(reference) == AreaRole::kOffScreen) return false;

    if (RoleOfReference(reference) == AreaRole::kForm) {
        SendToPlugIn(*area, parameters);
    } else {
        area->HandleAreaEvent(parameters);
    }
    return true;
}

void VPackage::CloseArea(AreaParameters& parameters) {
    const uint32_t reference = *parameters.reference;
    if (!Deliver(parameters)) return;
    IAreaObject* area = FindObject(reference);
    if (area && (RoleOfReference(reference) != AreaRole::kForm || area->HasClosed())) area->Dispose();
}

void VPackage::SendToPlugIn(IAreaObject& area, AreaParameters& parameters) {
    const uint32_t reference = area.GetAreaReference();
    TrackCurrentArea(area, parameters);
    // A change of focus runs host methods, which may have closed the area.
    if (FindObject(reference)) area.HandleAreaEvent(parameters);
}

void VPackage::TrackCurrentArea(IAreaObject& area, const AreaParameters& parameters) {
    const EventRecord& event = *parameters.event;
    const uint32_t reference = area.GetAreaReference();
    const bool is_current = &area == current_area_;
    const bool concerns_window = event.message == kWindowFocusChange;
    const auto deactivate_current = [&] {
        if (current_area_) SendFocusEvent(*current_area_, AreaEvent::kGiveUpFocus, parameters);
    };
    if (OnlyLooks(event) && current_area_ && current_area_->IsTypedIn()) return;
    switch (AreaEventOf(event)) {
        case AreaEvent::kMouseDown:
        case AreaEvent::kMouseWheel:
            if (is_current) break;
            deactivate_current();
            current_area_ = FindObject(reference);
            if (current_area_) SendFocusEvent(area, AreaEvent::kTakeFocus, parameters);
            break;
        case AreaEvent::kTakeFocus:
            // All areas of a form may hear that its window has come to the front.
            if (is_current || (concerns_window && FindFocusedArea(area.GetWindow()))) break;
            deactivate_current();
            if (!concerns_window) current_area_ = FindObject(reference);
            break;
        case AreaEvent::kGiveUpFocus:
            if (!concerns_window) current_area_ = nullptr;
            break;
        case AreaEvent::kShowOrHide:
            if (!is_current) break;
            deactivate_current();
            current_area_ = nullptr;
            break;
        default: break;
    }
}

}  // namespace oldpack
