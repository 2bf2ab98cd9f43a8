#include "host/tasks/orbis_event.h"

namespace oldpack {
namespace {

constexpr int kMaskBits = 16;
constexpr int kHighLevelBit = 10;

uint32_t gEventCount = 0;

}  // namespace

VOrbisEvent::VOrbisEvent(const EventRecord& record, const MSG& native_message)
    : is_keyboard_(record.what == EventCode::kKeyDown || record.what == EventCode::kAutoKey),
      record_(record),
      native_message_(native_message),
      serial_number_(++gEventCount) {}

bool VOrbisEvent::HandleOnce() {
    if (handled_) return true;
    const bool answer = HandleEvent();
    handled_ = true;
    return answer;
}

bool VOrbisEvent::MatchesMask(EventCode code, EventMask mask) {
    const int bit = code == EventCode::kHighLevel ? kHighLevelBit : static_cast<int>(code);
    return mask == kEveryEvent || (bit < kMaskBits && (mask >> bit & 1) != 0);
}

}  // namespace oldpack
