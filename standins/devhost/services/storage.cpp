#include "devhost/services/storage.h"

#include "abi/mac_layer/memory.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

template <typename Blocks, typename Key>
void AnswerBlock(ServiceRecord& record, const Blocks& blocks, const Key& key) {
    const auto found = blocks.find(key);
    record.handle =
        found == blocks.end()
            ? nullptr
            : mac::NewHandleFromData(found->second.data(), static_cast<uint32_t>(found->second.size()));
    if (!record.handle) record.error = kServiceFailed;
}

std::pair<int64_t, int64_t> GivenIndex(const ServiceRecord& record) {
    return {int64_t{record.param3}, int64_t{record.param4}};
}

}  // namespace

void Storage::AddServices(ServiceTable& services) {
    services.AddWide(Service::kReadHostData, [this](WideServiceRecord& record) {
        AnswerBlock(record.main, named_, std::wstring_view(record.first_text));
    });
    services.AddWide(Service::kWriteHostData, [this](WideServiceRecord& record) {
        const auto* bytes = static_cast<const uint8_t*>(record.main.handle);
        named_[record.first_text].assign(bytes, bytes + record.main.param2);
    });
    services.AddWide(Service::kHostDataExists, [this](WideServiceRecord& record) {
        record.main.param1 = named_.contains(std::wstring_view(record.first_text));
    });
    services.Add(Service::kLoadPackageData,
                 [this](ServiceRecord& record) { AnswerBlock(record, indexed_, GivenIndex(record)); });
    services.Add(Service::kSavePackageData, [this](ServiceRecord& record) {
        const mac::HandleLock data(static_cast<mac::Handle>(record.handle));
        indexed_[GivenIndex(record)].assign(data.Bytes().begin(), data.Bytes().end());
    });
}

}  // namespace devhost
