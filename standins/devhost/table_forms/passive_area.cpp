/*
 * Carries events from the host to a plug-in's area that is shown or printed without input. They go
 * through `Send`, which adds the port, bounds, name and reference of the area. Construction sends
 * an opening event and destruction the matching closing one, with a separate pair for design.
 */
#include "devhost/table_forms/passive_area.h"

#include <stdexcept>

#include "devhost/host.h"
#include "devhost/window/area_events.h"
#include "devhost/window/form_area.h"

namespace devhost {
namespace {

constexpr int16_t kPrintLook = 7;

}  // namespace

PassiveArea::PassiveArea(Host& host, Use use, const TableForm& form, mac::Port port, HostRect bounds)
    : host_(host), use_(use), form_(form), port_(port), bounds_(bounds) {
    AreaDesignRecord record = MakeRecord(form_.stored_data);
    // This call has to fill `reference_`. If it does not, the constructor throws, and the
    // destructor with its closing event does not run.
    Send(use == Use::kDesign ? AreaEvent::kDesignOpen : AreaEvent::kCreate, &record);
    if (reference_ == 0) throw std::runtime_error("the plug-in made no area");
}

PassiveArea::~PassiveArea() {
    Send(use_ == Use::kDesign ? AreaEvent::kDesignClose : AreaEvent::kClose);
}

AreaDesignRecord PassiveArea::MakeRecord(std::vector<uint8_t>& stored_data) const {
    const bool prints = use_ == Use::kPrinting;
    // The record points into `stored_data`, which must not be resized or destroyed while the
    // record is in use. The look is passed one higher, so 8 for printing.
    return {.area = {.version = kCreationRecordVersion,
                     .data = stored_data.data(),
                     .data_size = static_cast<int32_t>(stored_data.size()),
                     .is_printing = prints,
                     .table = form_.table,
                     .look = static_cast<int16_t>((prints ? kPrintLook : kSystemLook) + 1)},
            .window = mac::GetPortWindow(port_),
            .port = port_};
}

EventRecord PassiveArea::Send(AreaEvent code, void* message, mac::Port port) {
    EventRecord event = MakeAreaEvent(code);
    event.message = AddressParam(message);
    return SendAreaEvent(host_.GetPlugIn(), event, port ? port : port_, bounds_, form_.object_name,
                         reference_);
}

void PassiveArea::DrawDesign(HDC dc) {
    AreaDesignRecord record = MakeRecord(form_.stored_data);
    record.dc = dc;
    Send(AreaEvent::kOpenDesignDraw, &record);
}

void PassiveArea::EditProperties(std::vector<uint8_t>& stored_data) {
    if (AnswerOf(Send(AreaEvent::kDesignQueryData)) != AreaAnswer::kHasProperties) return;
    AreaDesignRecord record = MakeRecord(stored_data);
    if (Send(AreaEvent::kDesignEditProperties, &record).modifiers != kAreaHasData) return;
    // The record now names the block to keep. It is copied before the release event, after which
    // the pointer must not be used.
    const auto* block = static_cast<const uint8_t*>(record.area.data);
    stored_data.assign(block, block + record.area.data_size);
    Send(AreaEvent::kDesignReleaseData, record.area.data);
}

}  // namespace devhost
