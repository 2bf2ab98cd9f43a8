/*
 * Draws an area's place in the form editor and answers the editor's requests about the area's
 * stored data. The constructor reads the event and, for opening and drawing, joins the host's
 * window; RouteEvent then acts on that event. An object that stays open gets the later kOpenDesign
 * events, while the others must take what they need from their single event. Both drawing events
 * meet in DrawForHost, which calls Draw. The document manager decides whether stored data is used
 * and which label appears.
 */
#include "forms/area/design_plug_in.h"

#include <cstring>

#include "abi/design_record.h"
#include "abi/mac_layer/form_printing.h"
#include "abi/mac_layer/windows.h"
#include "core/byte_order.h"
#include "core/memory/memory_manager.h"
#include "files/resources/resource_file.h"
#include "forms/area/area_creation.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "forms/area/plug_in_properties.h"
#include "graphics/painter/painter_guards.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

/// In its items "$" stands for the field's name.
constexpr int16_t kFieldStatusList = 11000;
constexpr int32_t kIconMargin = 3;

}  // namespace

VDesignPlugIn::VDesignPlugIn(int32_t kind, AreaParameters& parameters)
    : VPassivePlugIn(kind, AreaRole::kDesign, parameters, PlaceOf(*parameters.event)) {
    // Takes the scope off the name; ComposeLabel puts "<>" back for interprocess objects. This
    // must happen before the first EnsureDocMgr, which binds the manager to object_name_ once.
    object_name_ = std::wstring(ParseVariableScope(object_name_, VariableScope::kFromName).name);
    const AreaEvent code = AreaEventOf(*parameters.event);
    if (code == AreaEvent::kDesignOpen) *parameters.reference = GetAreaReference();
    if (code == AreaEvent::kDesignOpen || code == AreaEvent::kDesignDraw) JoinWindow(*parameters.event);
}

VDesignPlugIn::~VDesignPlugIn() {
    if (!window_) return;
    Reparent(nullptr);
    // An area that is made anew for every drawing must not ask for the next.
    ::ValidateRect(window_->GetNativeWindow(), nullptr);
}

// Static, since the base constructor needs the result before this object exists. A draw event
// carries the table in modifiers and the flag in the low byte of where.v, so 0x0100 there means
// false. Events other than draw and open give table 0.
VPassivePlugIn::Place VDesignPlugIn::PlaceOf(const EventRecord& event) {
    if (AreaEventOf(event) == AreaEvent::kDesignDraw)
        return {static_cast<int16_t>(event.modifiers), static_cast<uint8_t>(event.where.v) != 0};
    const auto* record = ParamAddress<const AreaDesignRecord>(event.message);
    if (AreaEventOf(event) != AreaEvent::kDesignOpen || !record) return {};
    return {record->area.table, record->is_interprocess != 0};
}

void VDesignPlugIn::JoinWindow(const EventRecord& event) {
    const auto* record = ParamAddress<const AreaDesignRecord>(event.message);
    if (!record || record->area.version < AreaDesignRecord::kVersionWithWindow) return;
    const mac::Port port = mac::GetWindowPort(record->window);
    if (!port) return;
    // The origin is read before Reparent and set again afterwards, so the frame keeps its place
    // whatever the new parent does to it.
    const VPoint origin = GetWindowOrigin();
    window_.reset(new VWindow(nullptr, port));
    Reparent(window_.get());
    VPassivePlugIn::SetPosition(origin.x, origin.y, RedrawMode::kNone);
}

void VDesignPlugIn::RouteEvent(AreaParameters& parameters) {
    EventRecord& event = *parameters.event;
    switch (AreaEventOf(event)) {
        case AreaEvent::kDesignOpen: return SetAreaData(GivenData(event));
        case AreaEvent::kDesignClose: return WillClose();
        case AreaEvent::kDesignDraw:
            // The object is new for this event, so stored data must be loaded before drawing; an
            // open area got it at kDesignOpen.
            if (const std::span data = GivenData(event); !data.empty()) InitContent(data);
            return DrawForHost(mac::GetPort(), mac::GetPortDC(mac::GetPort()), parameters);
        case AreaEvent::kOpenDesignDraw:
            FollowHostBounds(*parameters.bounds, RedrawMode::kInvalidate);
            if (const auto* record = ParamAddress<const AreaDesignRecord>(event.message))
                DrawForHost(record->port, record->dc, parameters);
            return;
        case AreaEvent::kDesignQueryData:
        case AreaEvent::kOpenDesignQueryData:
            if (EnsureDocMgr().TakesAreaData()) Answer(event, AreaAnswer::kHasProperties);
            return;
        case AreaEvent::kDesignEditProperties:
        case AreaEvent::kOpenDesignEditProperties: return OnEditProperties(event);
        case AreaEvent::kDesignReleaseData:
        case AreaEvent::kOpenDesignReleaseData: return ReleaseData(ParamAddress<void>(event.message));
        default: return;
    }
}

std::span<const uint8_t> VDesignPlugIn::GivenData(const EventRecord& event) {
    const auto* record = ParamAddress<const AreaCreationRecord>(event.message);
    return record && EnsureDocMgr().TakesAreaData() ? DataOf(*record) : std::span<const uint8_t>();
}

void VDesignPlugIn::SetAreaData(std::span<const uint8_t> data) {
    if (!data.empty()) InitContent(data);
}

void VDesignPlugIn::EditProperties(AreaCreationRecord& record) {
    VPlugInProperties(*this, EnsureDocMgr(), record).ShowDialog();
}

void VDesignPlugIn::OnEditProperties(EventRecord& event) {
    auto* record = ParamAddress<AreaCreationRecord>(event.message);
    if (!record || !EnsureDocMgr().TakesAreaData()) return;
    // The block is compared by address: an override that changes the host's block in place is
    // reported as 0, so new settings need a new block. A new but empty block also gives 0.
    const void* host_block = record->data;
    EditProperties(*record);
    event.modifiers = record->data != host_block && !DataOf(*record).empty() ? kAreaHasData : 0;
}

// Frees a block whose first four bytes are the manager's data type and leaves others alone, so a
// block must hold at least four bytes. Both byte orders count: type 0x41424344 also matches
// 0x44434241.
void VDesignPlugIn::ReleaseData(void* block) {
    const VPlugInDocMgr& manager = EnsureDocMgr();
    if (!block || !manager.TakesAreaData()) return;
    OSType type = 0;
    std::memcpy(&type, block, sizeof type);
    if (type == manager.GetDataType() || ByteSwapped(type) == manager.GetDataType())
        gMemoryMgr->DisposePtr(block);
}

// A recording port gets a picture drawn from 0, 0, which RecordForHost places at the bounds;
// direct output shifts the origin to the area's place instead. The look is read at each drawing,
// so a changed host look shows next time.
void VDesignPlugIn::DrawForHost(mac::Port port, HDC dc, AreaParameters& parameters) {
    const auto draw = [this](VPainter& painter) {
        painter.SetLook(static_cast<LookKind>(gEngine->GetInterfaceLook()));
        Draw(painter);
    };
    if (mac::IsPortRecording(port)) {
        RecordForHost(port, *parameters.bounds, {GetWidth(), GetHeight()}, draw);
    } else {
        VPainter painter(dc, true);
        const StOrigin origin(painter, GetWindowOrigin());
        draw(painter);
    }
    mac::FlushPort(port);
    Answer(*parameters.event, AreaAnswer::kDrawn);
}

// The reason for a failure is sought only when the manager is not bound. One that accepts just
// blobs then gives kNotBlob with field 7 and kNoBlobField with field 0.
VDesignPlugIn::FieldStatus VDesignPlugIn::GetFieldStatus() {
    using enum FieldStatus;
    VPlugInDocMgr& manager = EnsureDocMgr();
    const bool takes_picture = manager.AcceptsPictureField();
    const bool takes_blob = manager.AcceptsBlobField();
    if (!takes_picture && !takes_blob) return kTakesNoField;
    if (manager.IsBound()) return kBound;
    const bool has_field = manager.GetField() >= 1;
    if (takes_picture && takes_blob) return has_field ? kNeitherType : kNoField;
    if (takes_picture) return has_field ? kNotPicture : kNoPictureField;
    return has_field ? kNotBlob : kNoBlobField;
}

std::wstring VDesignPlugIn::ComposeLabel(VResourceFile_base& file, FieldStatus status) {
    const std::wstring name = (place_.is_interprocess ? L"<>" : L"") + object_name_;
    if (status == FieldStatus::kTakesNoField) return name;
    std::wstring remark = file.GetString(kFieldStatusList, static_cast<int16_t>(status));
    if (const size_t mark = remark.find(L'$'); mark != remark.npos) {
        const VPlugInDocMgr& manager = EnsureDocMgr();
        // Relies on the order of FieldStatus: from kNoField on there is no field to name, so an
        // area "Map" turns "$" into "Map_". Lower values use the host's name for the field.
        remark.replace(mark, 1,
                       status >= FieldStatus::kNoField
                           ? object_name_ + L'_'
                           : gEngine->GetFieldName({manager.GetTable(), manager.GetField()}));
    }
    return name + L": " + kind_name_ + remark;
}

void VDesignPlugIn::Draw(VPainter& painter) {
    VResourceFile& file = gPackage->GetResourceFile();
    DrawPart(painter, LookPart::kEditField);
    VIcon icon(&file, static_cast<int16_t>(GetID()));
    icon.SetPosition(kIconMargin, kIconMargin);
    painter.DrawIcon(icon);

    const FieldStatus status = GetFieldStatus();
    // The text starts at the icon's right edge: an icon 32 wide, placed at 3, ends at 35.
    const int32_t indent = icon.Width() + kIconMargin;
    painter.SetLookFont(LookFont::kMenuTitle);
    painter.SetTextColor(status <= FieldStatus::kBound ? LookColor::kBlack : LookColor::kRed);
    painter.DrawTextBox(ComposeLabel(file, status), HorizontalAlign::kCenter, VerticalAlign::kCenter,
                        VRect(indent, 0, GetWidth() - indent, GetHeight()), TextFit::kWrap);
}

}  // namespace oldpack
