// The host's events, other than those of the mouse and the keyboard.

#include "abi/mac_layer/system.h"
#include "core/scope_exit.h"
#include "forms/area/area_creation.h"
#include "forms/area/plug_in.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "views/frames/focus_mgr.h"

namespace oldpack {
namespace {

constexpr uint16_t kHostSendsDocumentEvents = 1619;

/// The answer to its creation of an area that has not loaded its document yet.
constexpr uint16_t kAwaitsReloadEvent = 0x900;

/// The time field of an update event.
enum class UpdateKind : uint32_t { kDraw = 0, kNothing = 1, kLoadDocument = 2 };

CommandID EditCommandOf(AreaEvent event) {
    switch (event) {
        case AreaEvent::kUndo: return command_id::kUndo;
        case AreaEvent::kCut: return command_id::kCut;
        case AreaEvent::kCopy: return command_id::kCopy;
        case AreaEvent::kPaste: return command_id::kPaste;
        case AreaEvent::kClear: return command_id::kClear;
        case AreaEvent::kSelectAll: return command_id::kSelectAll;
        case AreaEvent::kRedo: return command_id::kRedo;
        default: return command_id::kNone;
    }
}

VRect VisibleBoundsOf(mac::Port port) {
    RECT box = {};
    ::GetClipBox(mac::GetPortDC(port), &box);
    return VRect(box);
}

}  // namespace

void VPlugIn::HandleAreaEvent(AreaParameters& parameters) {
    const Use use(*this);
    const mac::Context context = mac::SaveContext();
    const VRect outer_visible_rect = std::exchange(visible_rect_, VisibleBoundsOf(mac::GetPort()));
    const ScopeExit restore([&] {
        visible_rect_ = outer_visible_rect;
        mac::RestoreContext(context);
    });
    RouteEvent(parameters);
}

void VPlugIn::RouteEvent(AreaParameters& parameters) {
    EventRecord& event = *parameters.event;
    const AreaEvent code = AreaEventOf(event);
    if (const CommandID command = EditCommandOf(code)) return OnEditCommand(command);
    switch (code) {
        case AreaEvent::kIdle: return OnIdle();
        case AreaEvent::kMouseDown: return OnMouseDown(event);
        case AreaEvent::kMouseUp: return OnMouseUp(event);
        case AreaEvent::kMouseMoved: return OnMouseMoved(event);
        case AreaEvent::kMouseWheel: return OnMouseWheel(event);
        case AreaEvent::kKeyDown:
        case AreaEvent::kAutoKey: return OnKeyDown(event);
        case AreaEvent::kKeyUp: return OnKeyUp();
        case AreaEvent::kUpdate: return OnUpdate(parameters);
        case AreaEvent::kInitialize: return OnInitialize(parameters);
        case AreaEvent::kCreate: return OnCreate(parameters);
        case AreaEvent::kClose: return OnClose(event);
        case AreaEvent::kShowOrHide: return OnShowOrHide(event);
        case AreaEvent::kTakeFocus: return OnTakeFocus(event);
        case AreaEvent::kGiveUpFocus: return OnGiveUpFocus(event);
        case AreaEvent::kChangeFocus: return OnChangeFocus(event);
        case AreaEvent::kIsFocusable:
            return Answer(event, focusable_ ? AreaAnswer::kFocusable : AreaAnswer::kNotFocusable);
        case AreaEvent::kGeometryChanged: FollowHostBounds(*parameters.bounds); return;
        case AreaEvent::kQueryEditState: event.when = UpdateEditCommands(RedrawMode::kNone); return;
        case AreaEvent::kContentChanged: return focus_mgr_->MarkFocusModified();
        case AreaEvent::kLoadDocument:
        case AreaEvent::kStoreDocument:
        case AreaEvent::kReloadDocument: return OnDocumentEvent(event);
        case AreaEvent::kRedraw:
            event.modifiers = FlushPendingRedraw(event.when, static_cast<uint32_t>(event.message));
            return;
        case AreaEvent::kBeginDrag: return OnBeginDrag(event);
        case AreaEvent::kDragOver: return OnDragOver(event);
        case AreaEvent::kDragTracking: return OnDragTracking(event);
        case AreaEvent::kDrop: return OnDrop(event);
        case AreaEvent::kDragLeft: return;
        default: return Answer(event, AreaAnswer::kNotUsed);
    }
}

void VPlugIn::OnInitialize(AreaParameters& parameters) {
    UpdateSizeState();
    SetLook(in_dialog_ ? kStandardAreaLook : static_cast<LookKind>(gEngine->GetInterfaceLook()));
    InitContent({});
    *parameters.reference = reference_;
    ActivateAll(true);
    LoadBoundDocument();
    ScheduleRefresh();
}

void VPlugIn::OnCreate(AreaParameters& parameters) {
    EventRecord& event = *parameters.event;
    const auto* given = ParamAddress<const AreaCreationRecord>(event.message);
    const AreaCreationRecord creation = given ? *given : AreaCreationRecord();
    UpdateSizeState();
    SetLook(in_dialog_ ? kStandardAreaLook : LookOf(creation));
    InitContent(GetDocMgr().AcceptedData(creation));
    *parameters.reference = reference_;

    if (gEngine->GetHostVersion() < kHostSendsReloadEvent) {
        LoadBoundDocument();
        event.modifiers = kAreaHasData;
    } else {
        event.modifiers = kAwaitsReloadEvent;
    }
    // The host shows it when its page comes up.
    if (form_page_ >= 0) SetVisible(false);
}

void VPlugIn::OnClose(EventRecord& event) {
    const bool forced = event.message == kForcedClose;
    PrepareForInput();
    focus_mgr_->Deactivate();
    // A bound document lives in its field, so there is nothing to ask.
    if (!GetDocMgr().IsBound() && !CanClose(!forced) && !forced) return Answer(event, AreaAnswer::kStaysOpen);
    WillClose();
    closed_ = true;
}

void VPlugIn::OnUpdate(AreaParameters& parameters) {
    switch (static_cast<UpdateKind>(parameters.event->when)) {
        case UpdateKind::kDraw: return DrawUpdate(*parameters.bounds);
        case UpdateKind::kNothing: return;
        case UpdateKind::kLoadDocument:
            if (gEngine->GetHostVersion() < kHostSendsDocumentEvents) LoadBoundDocument();
            return;
    }
    Answer(*parameters.event, AreaAnswer::kNotUsed);
}

void VPlugIn::OnDocumentEvent(EventRecord& event) {
    VPlugInDocMgr& manager = GetDocMgr();
    if (AreaEventOf(event) == AreaEvent::kReloadDocument) {
        manager.LoadDocument();
        event.modifiers = kAreaHasData;
    } else if (AreaEventOf(event) == AreaEvent::kLoadDocument) {
        LoadBoundDocument();
        event.modifiers = true;
    } else if (manager.IsBound() &&
               (gEngine->GetHostVersion() >= kHostSendsDocumentEvents || event.when == 0)) {
        // What somebody has typed into a bar is for this document, not for the next record's.
        std::ignore = CanLoseFocus();
        manager.StoreDocument();
    }
}

void VPlugIn::LoadBoundDocument() {
    if (GetDocMgr().IsBound()) GetDocMgr().LoadDocument();
}

void VPlugIn::OnShowOrHide(const EventRecord& event) {
    if (form_page_ < 0) return;
    const auto new_page = static_cast<int16_t>(event.when);
    const int16_t old_page = event.where.h;
    if (form_page_ > 0 || (new_page > 0 && old_page == 0)) {
        SetVisible(true);
    } else if (new_page == 0 && old_page > 0) {
        SetVisible(false);
    }

    if (event.when == 0) {
        if (size_state_ == SizeState::kExpanded) size_state_ = SizeState::kCollapsing;
    } else if (old_page == 0) {
        FinishExpansionChange();
    }
}

void VPlugIn::OnTakeFocus(EventRecord& event) {
    if (size_state_ == SizeState::kTooSmall) return Answer(event, AreaAnswer::kNotUsed);
    PrepareForInput();
    is_given_focus_ = true;
    if (event.when == kWindowFocusChange) {
        ActivateAll(true);
        // All areas of a form may hear of this.
        if (!has_focus_ && gPackage->FindFocusedArea(window_.get())) return;
    }
    if (has_focus_) return;
    if (CanTakeFocus()) {
        GainFocus();
    } else {
        Answer(event, AreaAnswer::kNotUsed);
    }
}

void VPlugIn::OnGiveUpFocus(EventRecord& event) {
    if (size_state_ == SizeState::kTooSmall) return Answer(event, AreaAnswer::kNotUsed);
    PrepareForInput();
    if (event.when == kWindowFocusChange) ActivateAll(false);
    if (!CanLoseFocus()) return Answer(event, AreaAnswer::kKeepsFocus);
    // The host tells of the window's activation and of the focus in two fields, and sets each on its own.
    if (event.message == kWindowFocusChange) {
        Deactivated();
    } else {
        LoseFocus(nullptr);
    }
}

void VPlugIn::OnChangeFocus(EventRecord& event) {
    constexpr uint16_t kGain = 1;
    if (event.modifiers == kGain) return GainFocus();
    if (CanLoseFocus()) {
        LoseFocus(nullptr);
    } else {
        Answer(event, AreaAnswer::kKeepsFocus);
    }
}

void VPlugIn::OnEditCommand(CommandID command) {
    if (!IsCommandEnabled(command)) return;
    VWeakRef<VFrame> target = GetFocusFrame();
    const bool is_history = command == command_id::kUndo || command == command_id::kRedo;
    if (is_history && !(target && target->TakesEditCommands())) target = TakesEditCommands() ? this : nullptr;
    if (!target) return;
    DispatchIdle(true);
    if (target) target->Notify(this, command);
    ScheduleRefresh();
}

}  // namespace oldpack
