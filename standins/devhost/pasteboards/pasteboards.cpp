#include "devhost/pasteboards/pasteboards.h"

#include "abi/mac_layer/memory.h"
#include "devhost/host.h"
#include "devhost/pasteboards/windows_clipboard.h"
#include "devhost/services/pictures.h"
#include "devhost/value.h"

namespace devhost {

Pasteboards::Pasteboards(Host& host)
    : pictures_(host.Get<Pictures>()), clipboard_(std::make_unique<Pasteboard>()) {}

void Pasteboards::UseWindowsClipboard() {
    clipboard_ = std::make_unique<WindowsClipboard>();
}

/// The clipboard's reference is this object, which outlives a change of clipboard; a drag's is its
/// pasteboard, or the drag's own.
Pasteboard* Pasteboards::Find(void* reference) {
    if (reference == this) return clipboard_.get();
    for (auto& drag : drags_) {
        if (reference == &drag.second || (reference && reference == drag.first)) return &drag.second;
    }
    return nullptr;
}

template <class Handler>
void Pasteboards::AddPasteboardService(ServiceTable& services, Service service, Handler handler) {
    services.AddWide(service, [this, handler](WideServiceRecord& record) {
        Pasteboard* pasteboard = Find(record.pointer);
        FailUnless(pasteboard && handler(*pasteboard, record), record.main);
    });
}

void Pasteboards::AddServices(ServiceTable& services) {
    using Record = WideServiceRecord;
    services.AddWide(Service::kGetClipboard, [this](Record& record) { record.pointer = this; });
    services.AddWide(Service::kGetDragPasteboard,
                     [this](Record& record) { record.second_pointer = &OfDrag(record.pointer); });
    AddPasteboardService(services, Service::kClearScrap,
                         [](Pasteboard& pasteboard, Record&) { return pasteboard.Clear(); });
    AddPasteboardService(services, Service::kGetPasteboardValue, [](Pasteboard& pasteboard, Record& record) {
        record.main.param2 = pasteboard.value;
        return true;
    });
    AddPasteboardService(services, Service::kSetPasteboardValue, [](Pasteboard& pasteboard, Record& record) {
        pasteboard.value = static_cast<int32_t>(record.main.param2);
        return true;
    });
    AddDataServices(services);
    AddPictureServices(services);
}

void Pasteboards::AddDataServices(ServiceTable& services) {
    using Record = WideServiceRecord;
    AddPasteboardService(services, Service::kScrapHasData, [](Pasteboard& pasteboard, Record& record) {
        record.main.param2 = pasteboard.Has(record.first_text);
        return true;
    });
    AddPasteboardService(services, Service::kGetScrapDataSize, [](Pasteboard& pasteboard, Record& record) {
        const auto data = pasteboard.Get(record.first_text);
        record.main.param2 = data ? std::ssize(*data) : 0;
        return true;
    });
    AddPasteboardService(services, Service::kGetScrapData, [](Pasteboard& pasteboard, Record& record) {
        const auto data = pasteboard.Get(record.first_text);
        record.main.handle =
            data ? mac::NewHandleFromData(data->data(), static_cast<uint32_t>(data->size())) : nullptr;
        return true;
    });
    AddPasteboardService(services, Service::kPutScrapData, [](Pasteboard& pasteboard, Record& record) {
        return pasteboard.Put(record.first_text, {static_cast<const uint8_t*>(record.main.handle),
                                                  static_cast<size_t>(record.main.param2)});
    });
    AddPasteboardService(services, Service::kGetScrapTypes, [](Pasteboard& pasteboard, Record& record) {
        Value types = Value::TextArray(pasteboard.Types());
        record.main.param2 = types.Size();
        *static_cast<HostValue*>(record.main.handle) = types.Release();
        return true;
    });
}

void Pasteboards::AddPictureServices(ServiceTable& services) {
    using Record = WideServiceRecord;
    AddPasteboardService(services, Service::kGetScrapPicture, [this](Pasteboard& pasteboard, Record& record) {
        const auto data = pasteboard.Get(Pasteboard::kPicture);
        record.picture = data ? pictures_.New(*data) : nullptr;
        return true;
    });
    AddPasteboardService(services, Service::kPutScrapPicture, [this](Pasteboard& pasteboard, Record& record) {
        return pictures_.Exists(record.picture) &&
               pasteboard.Put(Pasteboard::kPicture, pictures_.BytesOf(record.picture));
    });
}

}  // namespace devhost
