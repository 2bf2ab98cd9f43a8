#include "devhost/services/cursors.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "abi/event_record.h"
#include "abi/mac_layer/memory.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

constexpr int kSide = 16;
using Bits = std::array<uint8_t, kSide * kSide / 8>;

/// A 'CURS' resource. A set bit of the image is black inside the mask and inverts outside it.
struct CursorData {
    Bits image;
    Bits mask;
    HostPoint hot_spot;
};
static_assert(sizeof(CursorData) == 68);

HCURSOR MakeCursor(mac::Handle handle) {
    CursorData data;
    if (mac::GetHandleSize(handle) < sizeof data) return nullptr;
    std::memcpy(&data, *handle, sizeof data);

    Bits kept;
    Bits inverted;
    for (size_t i = 0; i < kept.size(); ++i) {
        kept[i] = ~data.mask[i];
        inverted[i] = data.mask[i] ^ data.image[i];
    }
    return ::CreateCursor(nullptr, data.hot_spot.h, data.hot_spot.v, kSide, kSide, kept.data(),
                          inverted.data());
}

HCURSOR SystemCursor(const void* id) {
    return ::LoadCursorW(nullptr, static_cast<LPCWSTR>(id));
}

}  // namespace

Cursors::Cursors()
    : standard_{SystemCursor(IDC_ARROW), SystemCursor(IDC_IBEAM), SystemCursor(IDC_CROSS),
                SystemCursor(IDC_CROSS), SystemCursor(IDC_WAIT)},
      current_(standard_.front()) {}

Cursors::~Cursors() {
    Set(nullptr);
}

void Cursors::AddServices(ServiceTable& services) {
    services.AddWide(Service::kCursorOperation, [this](WideServiceRecord& wide) {
        ServiceRecord record = wide.main;
        if (!Run(record)) record.error = kServiceFailed;
        wide.main = record;
    });
}

bool Cursors::Run(ServiceRecord& record) {
    switch (static_cast<CursorOperation>(record.param1)) {
        case CursorOperation::kGetStandard:
            if (record.param2 < 0 || record.param2 >= std::ssize(standard_)) return false;
            record.handle = &standard_[record.param2];
            return true;
        case CursorOperation::kSet: return Set(record.handle);
        case CursorOperation::kSetShown: shown_ = record.param3 != 0; [[fallthrough]];
        case CursorOperation::kRestore: ::SetCursor(Current()); return true;
    }
    return false;
}

bool Cursors::Set(void* handle) {
    if (!handle) handle = &standard_.front();
    const auto standard =
        std::ranges::find(standard_, handle, [](HCURSOR& cursor) -> void* { return &cursor; });
    const HCURSOR made = standard == standard_.end() ? MakeCursor(static_cast<mac::Handle>(handle)) : nullptr;
    if (standard == standard_.end() && !made) return false;

    current_ = made ? made : *standard;
    ::SetCursor(Current());
    if (const HCURSOR previous = std::exchange(made_, made)) ::DestroyCursor(previous);
    return true;
}

}  // namespace devhost
