#pragma once

#include "graphics/print/printer.h"

/// Wine's printer driver makes whatever record it checked last its default, for the rest of the process. This
/// puts the default back, on request and at the end of its scope.
class PrinterDefaults {
public:
    ~PrinterDefaults() { Restore(); }

    void Restore() {
        if (printer_) printer_->ApplyDocumentProperties();
    }

private:
    std::optional<oldpack::VPrinter> printer_ = oldpack::VPrinter::OpenDefault();
};
