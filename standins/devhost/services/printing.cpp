#include "devhost/services/printing.h"

#include <winspool.h>

#include <filesystem>
#include <utility>
#include <vector>

#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/alerts.h"
#include "devhost/services/processes.h"

namespace devhost {
namespace {

/// Empty when there is no printer.
std::wstring DefaultPrinterName() {
    wchar_t name[MAX_PATH] = {};
    DWORD size = MAX_PATH;
    return ::GetDefaultPrinterW(name, &size) ? name : L"";
}

/// Empty when there is no such printer.
std::wstring PortOf(std::wstring printer_name) {
    HANDLE printer = nullptr;
    if (printer_name.empty() || !::OpenPrinterW(printer_name.data(), &printer, nullptr)) return {};
    constexpr DWORD kLevel = 5;
    DWORD size = 0;
    ::GetPrinterW(printer, kLevel, nullptr, 0, &size);
    std::vector<BYTE> bytes(size);
    const bool found = size > 0 && ::GetPrinterW(printer, kLevel, bytes.data(), size, &size);
    ::ClosePrinter(printer);
    const wchar_t* port = found ? reinterpret_cast<PRINTER_INFO_5W*>(bytes.data())->pPortName : nullptr;
    return port ? port : L"";
}

}  // namespace

Printing::Printing(Host& host) : alerts_(host.Get<Alerts>()), processes_(host.Get<Processes>()) {}

std::wstring Printing::PrinterName() const {
    return printer_name_.empty() ? DefaultPrinterName() : printer_name_;
}

bool Printing::StartDocument(const std::wstring& file) {
    const std::wstring path = std::filesystem::absolute(file).wstring();
    const DOCINFOW document = {sizeof document, L"Host", path.c_str(), nullptr, 0};
    printer_ = ::CreateDCW(nullptr, PrinterName().c_str(), nullptr, nullptr);
    return printer_ && ::StartDocW(printer_, &document) > 0;
}

bool Printing::EndDocument() {
    const HDC printer = std::exchange(printer_, nullptr);
    const bool is_printed = ::EndDoc(printer) > 0;
    ::DeleteDC(printer);
    return is_printed;
}

void Printing::DeliverPrintedFile() {
    const std::filesystem::path port = PortOf(PrinterName());
    std::error_code error;
    if (!port.is_absolute() || !std::filesystem::is_regular_file(port, error)) return;

    std::filesystem::path file;
    for (int number = 1; file.empty() || std::filesystem::exists(file, error); ++number) {
        file = std::filesystem::current_path() /
               (port.stem().wstring() + L'-' + std::to_wstring(number) + port.extension().wstring());
    }
    if (!::MoveFileExW(port.c_str(), file.c_str(), MOVEFILE_COPY_ALLOWED)) file = port;
    alerts_.Alert(L"Printed to " + file.wstring());
}

void Printing::AddServices(ServiceTable& services) {
    // Answers the earlier owner, so that a process that holds the job already does not open it twice.
    services.Add(Service::kOpenPrintJob, [this](ServiceRecord& record) {
        record.param1 = job_owner_;
        record.param4 = 0;
        if (job_owner_ == 0) job_owner_ = processes_.Current();
    });
    services.Add(Service::kClosePrintJob, [this](ServiceRecord&) {
        job_owner_ = 0;
        DeliverPrintedFile();
    });
    services.Add(Service::kGetPrintJobOwner, [this](ServiceRecord& record) { record.param1 = job_owner_; });
    services.Add(Service::kAnnounceDialog, [](ServiceRecord&) {});
    services.AddWide(Service::kGetPrinterName,
                     [this](WideServiceRecord& record) { ToTextField(PrinterName(), record.first_text); });
    services.AddWide(Service::kSetPrinterName,
                     [this](WideServiceRecord& record) { printer_name_ = record.first_text; });
    services.Add(Service::kGetPrinterDC, [this](ServiceRecord& record) {
        record.param1 = printer_ != nullptr;
        record.param2 = AddressParam(printer_);
    });
}

}  // namespace devhost
