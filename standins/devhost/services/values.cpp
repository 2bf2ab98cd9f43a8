#include "devhost/host_texts.h"
#include "devhost/service_table.h"
#include "devhost/services/stateless.h"
#include "devhost/value.h"

namespace devhost {
namespace {

std::wstring_view GivenCharacters(const WideServiceRecord& record) {
    return record.main.handle ? static_cast<const wchar_t*>(record.main.handle) : L"";
}

void DisposeGivenValue(WideServiceRecord& record) {
    DisposeContents(*static_cast<HostValue*>(record.pointer));
}

}  // namespace

void AddValueServices(ServiceTable& services) {
    services.AddWide(Service::kNewHostText,
                     [](WideServiceRecord& record) { record.host_text = NewText(GivenCharacters(record)); });
    services.AddWide(Service::kSetHostText, [](WideServiceRecord& record) {
        SetText(record.host_text, GivenCharacters(record));
        record.main.param1 = kTextCodeUnicode1;
    });
    services.AddWide(Service::kDisposeHostText,
                     [](WideServiceRecord& record) { DisposeText(record.host_text); });
    services.AddWide(Service::kDisposeHostValue, DisposeGivenValue);
    services.AddWide(Service::kReleaseHostValue, DisposeGivenValue);
}

}  // namespace devhost
