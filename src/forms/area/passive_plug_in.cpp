/*
 * Runs the life of an area without input: the constructor registers the object with the package,
 * HandleAreaEvent brings host events to the subclass's RouteEvent, and Dispose ends it.
 * HandleRecordEvent serves subclasses that show a record's document. The document manager is made
 * at first need and bound once to the object's place and name, which must be final by then.
 * RecordForHost serves ports that record a picture.
 */
#include "forms/area/passive_plug_in.h"

#include "abi/mac_layer/form_printing.h"
#include "core/scope_exit.h"
#include "forms/area/area_creation.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/painter/port_setter.h"
#include "host/engine/engine.h"
#include "host/package/package.h"

namespace oldpack {
namespace {

// Without a creation record, the low 16 bits of event.when are the table number.
int16_t TableOf(const EventRecord& event) {
    const auto* creation = ParamAddress<const AreaCreationRecord>(event.message);
    return creation ? creation->table : static_cast<int16_t>(event.when);
}

LookKind HostLook() {
    return static_cast<LookKind>(gEngine->GetInterfaceLook());
}

}  // namespace

VPassivePlugIn::VPassivePlugIn(int32_t kind, AreaRole role, const AreaParameters& parameters, Place place)
    : VFrame(nullptr),
      kind_name_(NameOfAreaKind(kind)),
      object_name_(ReadObjectName(parameters)),
      place_(place),
      reference_(gPackage->RegisterObject(role, *this)) {
    SetID(gPackage->GetResourceID() + kind);
    if (parameters.bounds) FollowHostBounds(*parameters.bounds, RedrawMode::kNone);
}

VPassivePlugIn::VPassivePlugIn(int32_t kind, AreaRole role, AreaParameters& parameters)
    : VPassivePlugIn(kind, role, parameters,
                     {TableOf(*parameters.event), static_cast<uint8_t>(parameters.event->where.v) != 0}) {
    *parameters.reference = reference_;
}

VPassivePlugIn::~VPassivePlugIn() {
    gPackage->UnregisterObject(reference_);
}

// The reference goes at once, the object itself when no event is running.
void VPassivePlugIn::Dispose() {
    gPackage->UnregisterObject(reference_);
    disposed_ = true;
    if (running_events_ == 0) DeleteFrame(this);
}

void VPassivePlugIn::HandleAreaEvent(AreaParameters& parameters) {
    const StPortSetter restore_port(mac::GetPort());
    ++running_events_;
    // Ends a Dispose that came during an event. With two nested events the count goes from 2 to 1
    // to 0, and the object is deleted at 0. This guard runs before restore_port, which still sets
    // the port back; nothing after it may touch members.
    const ScopeExit finish([this] {
        if (--running_events_ == 0 && disposed_) Dispose();
    });
    RouteEvent(parameters);
}

void VPassivePlugIn::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (GetWindowOrigin() == VPoint{left, top}) return;
    window_x_ = left;
    window_y_ = top;
    Invalidate(mode);
}

void VPassivePlugIn::FollowHostBounds(const HostRect& bounds, RedrawMode mode) {
    SetPosition(bounds.left, bounds.top, mode);
    SetSize(bounds.right - bounds.left, bounds.bottom - bounds.top, mode);
}

// Not for use in a constructor, where the virtual CreateDocMgr would not reach a subclass's
// version.
VPlugInDocMgr& VPassivePlugIn::EnsureDocMgr() {
    if (!doc_mgr_) {
        doc_mgr_ = CreateDocMgr();
        doc_mgr_->Bind(place_.table, object_name_, place_.is_interprocess);
    }
    return *doc_mgr_;
}

std::unique_ptr<VPlugInDocMgr> VPassivePlugIn::CreateDocMgr() {
    return std::make_unique<VPlugInDocMgr>();
}

void VPassivePlugIn::HandleRecordEvent(EventRecord& event) {
    VPlugInDocMgr& manager = EnsureDocMgr();
    switch (AreaEventOf(event)) {
        case AreaEvent::kInitialize: return Open(HostLook(), {});
        case AreaEvent::kCreate:
            if (const auto* creation = ParamAddress<const AreaCreationRecord>(event.message);
                creation && manager.TakesAreaData()) {
                Open(LookOf(*creation), manager.AcceptedData(*creation));
            } else {
                Open(HostLook(), {});
            }
            // Set in both cases, even when no stored data was used.
            event.modifiers = kAreaHasData;
            return;
        case AreaEvent::kClose: return WillClose();
        case AreaEvent::kIsFocusable: return Answer(event, AreaAnswer::kNotFocusable);
        case AreaEvent::kStoreDocument:
            if (manager.IsBound()) manager.StoreDocument();
            return;
        default: event.modifiers = static_cast<uint16_t>(AreaAnswer::kNotUsed);
    }
}

void VPassivePlugIn::Open(LookKind look, std::span<const uint8_t> data) {
    SetLook(look);
    InitContent(data);
    // Comes after InitContent, so that the content is set up when the document arrives.
    if (EnsureDocMgr().IsBound()) EnsureDocMgr().LoadDocument();
}

// The recorder draws in the picture's own coordinates from 0, 0; the bounds matter just for
// placing it. If EndRecording yields no metafile, nothing reaches the port.
void VPassivePlugIn::RecordForHost(mac::Port port, const HostRect& bounds, VExtent size,
                                   const std::function<void(VPainter&)>& draw) {
    VPictureRecorder recorder(mac::GetPortDC(port), VRect(0, 0, size.width, size.height));
    draw(recorder);
    if (const HENHMETAFILE metafile = recorder.EndRecording()) {
        mac::DrawMetafileInPort(port, metafile, bounds);
        ::DeleteEnhMetaFile(metafile);
    }
}

}  // namespace oldpack
