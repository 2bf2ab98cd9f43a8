// An area's life, its place in the host's window, its title and its expansion.

#include "forms/area/plug_in.h"

#include "abi/mac_layer/ports.h"
#include "files/resources/mem_res_file.h"
#include "forms/area/area_creation.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "graphics/painter/painter.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "values/strings/text.h"
#include "views/frames/focus_mgr.h"
#include "views/windows/native_window.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr int32_t kOffScreenSide = 200;

/// Only one area at a time may wait for its expansion.
VWeakRef<VPlugIn> gExpandingArea;

}  // namespace

// The last Use to end carries out a Dispose that came meanwhile; the area may be gone after this.
VPlugIn::Use::~Use() {
    if (--area_.use_count_ == 0 && area_.disposed_) area_.Dispose();
}

VPlugIn::VPlugIn(int32_t kind, AreaRole role)
    : VDockView(nullptr),
      kind_(kind),
      host_process_(gEngine->GetCurrentProcess()),
      focus_mgr_(std::make_unique<VFocusMgr>(*this)) {
    if (kind == kDialogKind) return;
    area_name_ = NameOfAreaKind(kind);
    SetID(gPackage->GetResourceID() + kind);
    reference_ = gPackage->RegisterObject(role, *this);
}

VPlugIn::VPlugIn(int32_t kind, AreaParameters& parameters) : VPlugIn(kind, AreaRole::kForm) {
    JoinHost(parameters);
    kind_file_ = gPackage->AcquireKindResourceFile(static_cast<uint16_t>(GetID()), area_name_);
}

VPlugIn::VPlugIn(int32_t kind) : VPlugIn(kind, AreaRole::kOffScreen) {
    off_screen_ = true;
    VDockView::SetSize(kOffScreenSide, kOffScreenSide, RedrawMode::kNone);
}

VPlugIn::VPlugIn(IAreaDialog* dialog, std::wstring_view name, AreaParameters& parameters)
    : VPlugIn(kDialogKind, AreaRole::kForm) {
    in_dialog_ = true;
    dialog_ = dialog;
    area_name_ = name.substr(0, kMaxAreaNameLength);
    JoinHost(parameters);
}

// Shutdown comes first, while the frames still have their window and the kind's file.
VPlugIn::~VPlugIn() {
    VPlugIn::Shutdown();
    LeaveHost();
    gPackage->ReleaseKindResourceFile(kind_file_);
}

void VPlugIn::Shutdown() {
    closed_ = true;
    VDockView::Shutdown();
}

// While a Use is alive, the area leaves the host but stays in memory, and ~Use calls again at
// count 0. disposed_ is cleared before deletion because a Use begun and ended by a dying frame
// would otherwise bring the count to 0 and delete the area twice.
void VPlugIn::Dispose() {
    if (use_count_ > 0) {
        closed_ = disposed_ = true;
        LeaveHost();
        return;
    }
    // The frames may still use the area as they go.
    disposed_ = false;
    DeleteFrame(this);
}

void VPlugIn::JoinHost(AreaParameters& parameters) {
    window_ = ShareWindow(mac::GetPort());
    *parameters.reference = reference_;
    SetParent(window_.get());

    const EventRecord& event = *parameters.event;
    interprocess_ = static_cast<uint8_t>(event.where.v) != 0;
    if (AreaEventOf(event) == AreaEvent::kInitialize) {
        // UINT32_MAX gives table 0; the bare cast would give -1.
        table_ = static_cast<int16_t>(event.when == UINT32_MAX ? 0 : event.when);
        form_page_ = event.where.h;
    } else if (const auto* creation = ParamAddress<const AreaCreationRecord>(event.message)) {
        table_ = creation->table;
        form_page_ = creation->form_page;
    }
    object_name_ = ReadObjectName(parameters);

    const HostRect& bounds = *parameters.bounds;
    VPlugIn::SetPosition(bounds.left, bounds.top, RedrawMode::kInvalidate);
    // An area that fills the window is one unit taller than its bounds: 300 becomes 301.
    VDockView::SetSize(bounds.right - bounds.left, bounds.bottom - bounds.top + (FillsWindow() ? 1 : 0),
                       RedrawMode::kInvalidate);
}

// An area that finds no VWindow makes one, and later areas copy that area's pointer: a second
// shared_ptr made from the raw pointer would keep its own count and delete the window twice. A
// window without an area comes back in a pointer that tests true but owns nothing, so resetting it
// deletes nothing.
std::shared_ptr<VWindow> VPlugIn::ShareWindow(mac::Port port) {
    VWindow* window = VWindow::FindWindowByNative(mac::GetPortWindow(port));
    if (!window) return std::make_shared<VWindow>(this, port);
    for (const VFrame* frame : window->GetSubFrames()) {
        if (const auto* area = dynamic_cast<const VPlugIn*>(frame)) return area->window_;
    }
    // No area made it, so it has an owner of its own.
    return {std::shared_ptr<VWindow>(), window};
}

// May run twice, from a postponed Dispose and again from the destructor. So the reference is given
// up only while it still leads to this area, and a missing window ends the method.
void VPlugIn::LeaveHost() {
    if (gPackage->FindObject(reference_) == this) gPackage->UnregisterObject(reference_);
    if (!window_) return;
    Reparent(nullptr);
    // Other areas may keep the window alive, so it must not go on naming this one as its owner.
    window_->ClearOwner(*this);
    if (const HWND native = window_->GetNativeWindow()) InvalidateWindowRect(native, nullptr, true);
    window_.reset();
}

// Binds once, so JoinHost must have set the table, name and scope before the first call.
VPlugInDocMgr& VPlugIn::GetDocMgr() {
    if (!doc_mgr_) {
        doc_mgr_ = CreateDocMgr();
        doc_mgr_->Bind(table_, object_name_, interprocess_);
    }
    return *doc_mgr_;
}

std::unique_ptr<VPlugInDocMgr> VPlugIn::CreateDocMgr() {
    return std::make_unique<VPlugInDocMgr>();
}

void VPlugIn::ApplyTitle() {
    SetTitle(title_text_);
}

void VPlugIn::SetTitle(const VStringView& title) {
    VDockView::SetTitle(title);
    if (window_ && size_state_ == SizeState::kExpanded) window_->SetTitle(title);
}

void VPlugIn::SetMinimumSize(uint16_t width, uint16_t height) {
    minimum_width_ = width;
    minimum_height_ = height;
    UpdateSizeState();
}

void VPlugIn::UpdateSizeState() {
    if (FillsWindow() || size_state_ == SizeState::kExpanded) return;
    // Both sides must fit: with a minimum of 100 by 50, an area of 120 by 40 is kTooSmall.
    const bool fits = GetWidth() >= minimum_width_ && GetHeight() >= minimum_height_;
    size_state_ = fits ? SizeState::kNormal : SizeState::kTooSmall;
}

bool VPlugIn::BeginExpansion() {
    // The host would never answer for an area that it does not show.
    if (off_screen_ || gExpandingArea || size_state_ > SizeState::kNormal) return false;
    size_state_ = SizeState::kExpanding;
    gExpandingArea = this;
    return true;
}

void VPlugIn::RequestExpand() {
    // The state is set before the host is asked, so an answer within the call finds kExpanding.
    if (BeginExpansion()) gEngine->SetAreaExpanded(reference_, true);
}

void VPlugIn::RequestCollapse() {
    if (size_state_ != SizeState::kExpanded) return;
    size_state_ = SizeState::kCollapsing;
    gExpandingArea = nullptr;
    gEngine->SetAreaExpanded(reference_, false);
}

// Expanded() runs when the state is already kExpanded, Collapsed() while it is still kCollapsing,
// so a title set in Collapsed() does not reach the window. In other states the call does nothing.
void VPlugIn::FinishExpansionChange() {
    if (size_state_ == SizeState::kExpanding) {
        size_state_ = SizeState::kExpanded;
        gExpandingArea = nullptr;
        Expanded();
    } else if (size_state_ == SizeState::kCollapsing) {
        Collapsed();
        size_state_ = SizeState::kNormal;
        gExpandingArea = nullptr;
    }
}

}  // namespace oldpack
