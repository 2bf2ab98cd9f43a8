#include "devhost/services/printing.h"

#include <winspool.h>

#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/processes.h"

namespace devhost {
namespace {

/// Empty when there is no printer.
std::wstring DefaultPrinterName() {
    wchar_t name[MAX_PATH] = {};
    DWORD size = MAX_PATH;
    return ::GetDefaultPrinterW(name, &size) ? name : L"";
}

}  // namespace

Printing::Printing(Host& host) : processes_(host.Get<Processes>()) {}

void Printing::AddServices(ServiceTable& services) {
    // Answers the earlier owner, so that a process that holds the job already does not open it twice.
    services.Add(Service::kOpenPrintJob, [this](ServiceRecord& record) {
        record.param1 = job_owner_;
        record.param4 = 0;
        if (job_owner_ == 0) job_owner_ = processes_.Current();
    });
    services.Add(Service::kClosePrintJob, [this](ServiceRecord&) { job_owner_ = 0; });
    services.Add(Service::kGetPrintJobOwner, [this](ServiceRecord& record) { record.param1 = job_owner_; });
    services.Add(Service::kAnnounceDialog, [](ServiceRecord&) {});
    services.AddWide(Service::kGetPrinterName, [this](WideServiceRecord& record) {
        ToTextField(printer_name_.empty() ? DefaultPrinterName() : printer_name_, record.first_text);
    });
    services.AddWide(Service::kSetPrinterName,
                     [this](WideServiceRecord& record) { printer_name_ = record.first_text; });
    services.Add(Service::kGetPrinterDC, [this](ServiceRecord& record) {
        record.param1 = printer_ != nullptr;
        record.param2 = AddressParam(printer_);
    });
}

}  // namespace devhost
