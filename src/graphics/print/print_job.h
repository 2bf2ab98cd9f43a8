#pragma once

#include <memory>
#include <optional>
#include <string>

#include "files/fs/file_replacement.h"
#include "graphics/painter/printer_painter.h"
#include "graphics/print/printer.h"

namespace oldpack {

/// The pages of one document on their way to a printer. `End` it before deleting it.
class VPrintJob {
public:
    /// Begins a document on `device` and the first of at most `page_count` pages; null when that fails.
    /// `output_path` names a file to print to. What the file held comes back unless the whole document is
    /// printed.
    static std::unique_ptr<VPrintJob> Start(OwnedDC device, uint32_t page_count, const std::wstring& name,
                                            const std::optional<std::wstring>& output_path);
    /// Begins the first of at most `page_count` pages in a document that somebody else has started, and will
    /// end; null when that fails.
    static std::unique_ptr<VPrintJob> Join(HDC device, uint32_t page_count);

    /// The painter of all pages. It draws in pixels of the screen, from the corner of the paper.
    [[nodiscard]] VPainter& Painter() { return painter_; }
    /// Ends the page and, unless it was the last, starts the next.
    bool NextPage();
    /// Whether the device took the whole document.
    bool End(bool abort);

private:
    VPrintJob(HDC device, uint32_t page_count) : device_(device), pages_left_(page_count) {}

    bool StartPage();
    bool EndPage();

    /// Null for a job that goes to the printer. Some drivers write over an old file and leave its end.
    std::unique_ptr<VEmptiedFile> output_;
    OwnedDC own_device_;  ///< Null for a document that was joined.
    HDC device_;
    VPrinterPainter painter_{nullptr};
    uint32_t pages_left_;
    bool page_open_ = false;
};

}  // namespace oldpack
