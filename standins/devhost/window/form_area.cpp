#include "devhost/window/form_area.h"

#include <stdexcept>

#include "devhost/database/links.h"
#include "devhost/drags/area_site.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/script/argument.h"
#include "devhost/services/areas.h"
#include "devhost/window/area_events.h"

namespace devhost {
namespace {

constexpr int32_t kGetAreaTitle = 8;

}  // namespace

FormArea::FormArea(Host& host, mac::Port port, HostRect bounds, AreaSetup setup)
    : host_(host), port_(port), bounds_(bounds), name_(ToCounted(setup.object_name)) {
    AreaCreationRecord creation{.version = kCreationRecordVersion,
                                .data = setup.stored_data.data(),
                                .data_size = static_cast<int32_t>(setup.stored_data.size()),
                                .is_enterable = true,
                                .form_page = setup.form_page,
                                .table = setup.table,
                                .look = kSystemLook + 1};
    EventRecord create = MakeAreaEvent(AreaEvent::kCreate);
    create.message = AddressParam(&creation);
    Send(create);
    if (reference_ == 0) throw std::runtime_error("the plug-in made no area");

    Areas::Area& area = host_.Get<Areas>().At(reference_);
    area.window = mac::GetPortWindow(port_);
    area.bounds = bounds_;
    drag_site_ = AddAreaSite(host_, *this, setup.object_name);
    Send(AreaEvent::kReloadDocument);
}

FormArea::~FormArea() {
    Close(true);
}

std::wstring FormArea::Title() const {
    uint32_t area = reference_;
    void* arguments[] = {&area};
    Value title;
    ResultSlot result(ArgumentKind::kText, title);
    if (area != 0) host_.GetPlugIn().Call(kGetAreaTitle, arguments, result.Address());
    return title.AsText();
}

EventRecord FormArea::Send(EventRecord event, mac::Port port) {
    ++depth_;
    event = SendAreaEvent(host_.GetPlugIn(), event, port ? port : port_, bounds_, Decode(name_), reference_);
    --depth_;
    // An update may have been asked for from within a service, where no change is reported.
    if (depth_ == 0 && AreaEventOf(event) != AreaEvent::kUpdate) host_.Get<Links>().Notify();
    return event;
}

void FormArea::SetBounds(HostRect bounds) {
    if (reference_ == 0) return;
    host_.Get<Areas>().At(reference_).bounds = bounds_ = bounds;
    Send(AreaEvent::kGeometryChanged);
}

void FormArea::ShowPage(int16_t new_page, int16_t old_page) {
    EventRecord event = MakeAreaEvent(AreaEvent::kShowOrHide);
    event.when = new_page;
    event.where.h = old_page;
    Send(event);
}

void FormArea::Focus() {
    if (AnswerOf(Send(AreaEvent::kIsFocusable)) == AreaAnswer::kFocusable) Send(AreaEvent::kTakeFocus);
}

void FormArea::Activate(bool active) {
    EventRecord event = MakeAreaEvent(active ? AreaEvent::kTakeFocus : AreaEvent::kGiveUpFocus);
    event.message = event.when = kWindowFocusChange;
    Send(event);
}

bool FormArea::Close(bool forced) {
    if (reference_ == 0) return true;
    if (AnswerOf(Send(AreaEvent::kGiveUpFocus)) == AreaAnswer::kKeepsFocus && !forced) return false;
    if (will_close) will_close();
    EventRecord close = MakeAreaEvent(AreaEvent::kClose);
    if (forced) close.message = kForcedClose;
    if (AnswerOf(Send(close)) == AreaAnswer::kStaysOpen) {
        Focus();
        return false;
    }
    drag_site_.reset();
    host_.Get<Areas>().Forget(std::exchange(reference_, 0));
    return true;
}

}  // namespace devhost
