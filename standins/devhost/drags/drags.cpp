/*
 * Runs drags between registered sites, one at a time. `Run` fills `record_` and hands control to
 * `hand` or `FollowMouse`, which call `MoveTo` for each point. `MoveTo` begins the drag at its
 * first call, looks for a site under the point, asks whether it accepts, and reports entering,
 * moving and leaving. In the end `Run` drops on the last target or leaves it. Plug-ins start drags
 * and ask about them through the services, which share `drag_` and `record_` with the rest.
 */
#include "devhost/drags/drags.h"

#include <algorithm>
#include <bit>

#include "abi/host_pointer.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/services/areas.h"
#include "devhost/services/windows.h"

namespace devhost {
namespace {

constexpr size_t kDragSignatures = 0;
constexpr size_t kDropSignatures = 1;
constexpr DWORD kPollMilliseconds = 15;

AreaDescription Describe(const DragSite& site) {
    HostVariablePointer pointer = {};
    pointer.is_variable = true;
    pointer.scope = kProcessPointerScope;
    pointer.name.Assign(ToCounted(site.Name()).View());
    pointer.element = -1;
    return std::bit_cast<AreaDescription>(pointer);
}

bool ShowsAt(const DragSite& site, POINT point) {
    const HWND window = site.Window();
    // The window found is the one on top, so a site covered by a foreign window does not count. A
    // child window counts as part of its site's window.
    const HWND found = ::WindowFromPoint(point);
    if (!window || (found != window && !::IsChild(window, found))) return false;
    ::ScreenToClient(window, &point);
    // The bounds are in the window's coordinates, hence the conversion of the point before the
    // test.
    const RECT bounds = site.Bounds();
    return ::PtInRect(&bounds, point);
}

bool IsButtonDown() {
    // The key state tells of the physical buttons, so with swapped buttons the main one is the
    // right. A negative result means that it is down.
    return ::GetAsyncKeyState(::GetSystemMetrics(SM_SWAPBUTTON) ? VK_RBUTTON : VK_LBUTTON) < 0;
}

bool IsBeyondClick(POINT start, POINT point) {
    // Each axis is tested by itself. With a system distance of 4, moving by 4 is still a click and
    // moving by 5 is a drag.
    return std::abs(point.x - start.x) > ::GetSystemMetrics(SM_CXDRAG) ||
           std::abs(point.y - start.y) > ::GetSystemMetrics(SM_CYDRAG);
}

/// Takes the waiting keys out of the queue.
bool WasEscapePressed() {
    for (MSG message; ::PeekMessageW(&message, nullptr, WM_KEYFIRST, WM_KEYLAST, PM_REMOVE);) {
        const bool is_press = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
        // Keys taken before Escape are discarded; those after it stay in the queue.
        if (is_press && message.wParam == VK_ESCAPE) return true;
    }
    return false;
}

}  // namespace

void Drags::AddServices(ServiceTable& services) {
    services.Add(Service::kGetAreaRect, [this](ServiceRecord& record) {
        const std::shared_ptr<DragSite> site = FindArea(record.param1);
        if (FailUnless(site != nullptr, record))
            *static_cast<AreaDescription*>(record.handle) = Describe(*site);
    });
    services.Add(Service::kMayDropOnArea, [this](ServiceRecord& record) {
        // A drag must be running before `IsWelcomeIn` is asked, since that reads `drag_`. The
        // comparison turns away questions about an earlier drag.
        record.param3 = drag_ && record.param2 == AddressParam(record_.drag) &&
                        IsWelcomeIn(static_cast<uint32_t>(record.param1));
    });
    services.Add(Service::kStartDrag, [this](ServiceRecord& record) { StartFromArea(record); });
}

void Drags::StartFromArea(ServiceRecord& record) {
    const std::shared_ptr<DragSite> source = FindArea(record.param2);
    const POINT start = {static_cast<LONG>(record.param3), static_cast<LONG>(record.param4)};
    const bool dropped = FailUnless(source && !drag_, record) && Run(source, record.long_value, start);
    // The caller gets the address of the member itself, whose contents the next drag overwrites.
    record.param1 = dropped ? AddressParam(&record_) : 0;
    record.position = dropped;
}

/// The area's option word has to allow one of the actions. An area with drop signatures also wants one of
/// them from the source.
bool Drags::IsWelcomeIn(uint32_t reference) const {
    const Areas::Area& area = host_.Get<Areas>().At(reference);
    const std::vector<std::wstring>& wanted = area.lists[kDropSignatures];
    // One common bit is enough: options 6 and actions 2 share the bit 2, while options 4 and
    // actions 2 share none.
    return (area.options & record_.actions) != 0 &&
           (wanted.empty() ||
            std::ranges::find_first_of(wanted, drag_->signatures, IsSameName) != wanted.end());
}

void Drags::Add(const std::shared_ptr<DragSite>& site) {
    // Sites that are gone are cleared out here, so the list does not grow with every form opened.
    std::erase_if(sites_, [](const auto& known) { return known.expired(); });
    sites_.push_back(site);
}

std::shared_ptr<DragSite> Drags::FindSite(const std::function<bool(const DragSite&)>& is_it) const {
    // Where sites overlap, the one added first wins. The shared pointer keeps the site alive while
    // the caller uses it.
    for (const auto& known : sites_) {
        if (std::shared_ptr<DragSite> site = known.lock(); site && is_it(*site)) return site;
    }
    return nullptr;
}

std::shared_ptr<DragSite> Drags::FindArea(int64_t reference) const {
    // Objects of the host's own have the reference 0, so without this test a search for 0 would
    // find one of them.
    return FindSite(
        [&](const DragSite& site) { return reference != 0 && site.AreaReference() == reference; });
}

int16_t Drags::NumberOf(const DragSite& site) const {
    return static_cast<int16_t>(host_.Get<Windows>().At(site.Window()).process);
}

bool Drags::Run(const std::shared_ptr<DragSite>& source, uint32_t actions, POINT start) {
    if (drag_) return false;
    drag_ = Drag{.source = source};
    if (const uint32_t area = source->AreaReference())
        drag_->signatures = host_.Get<Areas>().At(area).lists[kDragSignatures];
    // The old drag number is carried over because `Begin` needs it to forget that drag's
    // pasteboard. The fields left out, such as the destination, return to their defaults.
    record_ = {.source_marker = 1,
               .source_number = NumberOf(*source),
               .drag = record_.drag,
               .actions = actions,
               .source_object = source->AreaReference(),
               .source = Describe(*source)};

    const bool released = hand ? hand(start) : FollowMouse(start);
    // The target may have gone since the last move; then nothing is dropped.
    const std::shared_ptr<DragSite> target = released ? drag_->target.lock() : nullptr;
    if (target) {
        // `drag_` is still set during the drop, so the site may ask about the drag, and a second
        // `Run` is refused.
        target->Drop(record_);
    } else {
        // After Escape a target may still be marked, and this tells it that the drag has left.
        Leave();
    }
    drag_.reset();
    return target != nullptr;
}

/// A click that does not move begins nothing.
bool Drags::FollowMouse(POINT start) {
    ::SetCapture(drag_->source.lock()->Window());
    const HCURSOR cursor = ::GetCursor();
    // Empty while the drag goes on, true after a release, false after Escape.
    std::optional<bool> released;
    while (!released) {
        // Before the queue is read, in which a release then shows.
        const bool is_held = IsButtonDown();
        MSG message;
        if (WasEscapePressed()) {
            released = false;
        } else if (::PeekMessageW(&message, nullptr, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE)) {
            // The release message also passes through here, so the target is the one under the
            // point of release. Once begun, a drag goes on even back at its start.
            if (drag_->has_begun || IsBeyondClick(start, message.pt))
                ::SetCursor(::LoadCursorW(nullptr, MoveTo(message.pt) ? IDC_HAND : IDC_NO));
            if (message.message == WM_LBUTTONUP) released = true;
        } else if (!is_held) {
            // The queue is empty and the button was already up, so no release message will come;
            // without this the loop would not end.
            released = true;
        } else {
            ::MsgWaitForMultipleObjects(0, nullptr, FALSE, kPollMilliseconds, QS_KEY | QS_MOUSE);
        }
    }
    ::SetCursor(cursor);
    ::ReleaseCapture();
    return *released;
}

void Drags::Begin() {
    drag_->has_begun = true;
    host_.Get<Pasteboards>().ForgetDrag(record_.drag);
    // The drag is known by a running number in the form of an address. Counting up first makes the
    // first one 1, so it is not null.
    record_.drag = ParamAddress<void>(++count_);
    // Called for its effect alone, before the source fills the pasteboard.
    std::ignore = host_.Get<Pasteboards>().OfDrag(record_.drag);
    if (const std::shared_ptr<DragSite> source = drag_->source.lock()) source->Begin(record_.drag);
}

bool Drags::MoveTo(POINT point) {
    if (!drag_->has_begun) Begin();
    // The vertical coordinate comes first, and both are cut to 16 bits.
    record_.where = {static_cast<int16_t>(point.y), static_cast<int16_t>(point.x)};
    std::shared_ptr<DragSite> site = FindSite([&](const DragSite& known) { return ShowsAt(known, point); });
    // The destination is described first because `Accepts` gets the same record.
    if (site) DescribeDestination(*site);
    if (site && !site->Accepts(record_)) site = nullptr;

    // Two empty pointers count as the same, so moving over bare ground reports nothing. Going from
    // one site to another sends the first a leave and the second an enter; the next point there is
    // a move.
    const bool is_new = site != drag_->target.lock();
    if (is_new) Leave();
    if (!site) return false;
    drag_->target = site;
    // A mark that is drawn by inverting must not be painted over.
    ::UpdateWindow(site->Window());
    Track(*site, is_new ? drag_state::kEnter : drag_state::kMove);
    return true;
}

void Drags::DescribeDestination(const DragSite& site) {
    record_.destination_marker = 1;
    record_.destination_number = NumberOf(site);
    record_.destination_object = site.AreaReference();
    record_.destination = Describe(site);
}

void Drags::Leave() {
    // The target is cleared before it is told, so a second call does nothing.
    const std::shared_ptr<DragSite> site = std::exchange(drag_->target, {}).lock();
    if (!site) return;
    Track(*site, drag_state::kLeave);
    ::UpdateWindow(site->Window());
}

void Drags::Track(DragSite& site, int16_t state) const {
    site.Track({.actions = record_.actions, .where = record_.where, .state = state, .drag = record_.drag});
}

}  // namespace devhost
