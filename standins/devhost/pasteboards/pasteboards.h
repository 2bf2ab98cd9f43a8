#pragma once

#include <map>
#include <memory>
#include <utility>

#include "abi/service_record.h"
#include "abi/services.h"
#include "devhost/pasteboards/pasteboard.h"

namespace devhost {

class Host;
class Pictures;
class ServiceTable;

/// The clipboard and the pasteboards of drags.
class Pasteboards {
public:
    explicit Pasteboards(Host& host);
    void AddServices(ServiceTable& services);

    /// Makes the clipboard one with that of Windows. Until then it is the host's own, so that tests that
    /// run side by side do not disturb each other.
    void UseWindowsClipboard();

    [[nodiscard]] Pasteboard& Clipboard() { return *clipboard_; }
    /// Answers the former one. For tests of a clipboard that fails.
    [[nodiscard]] std::unique_ptr<Pasteboard> ExchangeClipboard(std::unique_ptr<Pasteboard> clipboard) {
        return std::exchange(clipboard_, std::move(clipboard));
    }
    /// Enters a drag that is not known yet.
    [[nodiscard]] Pasteboard& OfDrag(void* drag) { return drags_[drag]; }
    void ForgetDrag(void* drag) { drags_.erase(drag); }

private:
    [[nodiscard]] Pasteboard* Find(void* reference);
    /// Adds a service that fails unless the record names a pasteboard and the handler answers true.
    template <class Handler>
    void AddPasteboardService(ServiceTable& services, Service service, Handler handler);
    void AddDataServices(ServiceTable& services);
    void AddPictureServices(ServiceTable& services);

    Pictures& pictures_;
    std::unique_ptr<Pasteboard> clipboard_;
    std::map<void*, Pasteboard> drags_;
};

}  // namespace devhost
