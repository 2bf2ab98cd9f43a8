#pragma once

#include <cstdint>
#include <string>

#include "abi/win32.h"

namespace devhost {

class Alerts;
class Host;
class Processes;
class ServiceTable;

/// The host's one print job, which a process holds while it prints.
///
/// What a printer has written to a file that is its port is moved to the current folder, and the user is
/// told.
class Printing {
public:
    explicit Printing(Host& host);

    void AddServices(ServiceTable& services);

    /// The process that holds the job; 0 when it is free.
    [[nodiscard]] int32_t JobOwner() const { return job_owner_; }
    void SetPrinterName(std::wstring name) { printer_name_ = std::move(name); }
    /// The device on which the host itself prints; null while it does not.
    void SetPrinterDC(HDC printer) { printer_ = printer; }
    /// Prints a document of the host's own into a file, and adds to it what the plug-in prints. False when
    /// the printer refuses.
    bool StartDocument(const std::wstring& file);
    bool EndDocument();
    [[nodiscard]] std::wstring PrinterName() const;
    /// Moves what a job has printed into a file to the current folder, and tells the user.
    void DeliverPrintedFile();

private:
    Alerts& alerts_;
    Processes& processes_;
    int32_t job_owner_ = 0;
    HDC printer_ = nullptr;
    std::wstring printer_name_;  ///< Empty for the default printer.
};

}  // namespace devhost
