#pragma once

#include <memory>

#include "files/fs/file.h"
#include "sheet/content/doc_info.h"

namespace oldpack {
class VEngineReport;
}

/// What tells whether somebody else has written a file since.
struct tsFileState {
    int32_t size = -1;
    uint64_t last_write = 0;
    bool operator==(const tsFileState&) const = default;
};

/// What a sheet knows about its document as a whole.
struct tsSheetDocument {
    tsDocInfo info;
    /// Counts up whenever the sheet is cleared for another document.
    uint32_t serial_number = 0;
    int32_t replacements = 0;  ///< How many scopes of `StReplacingDocument` there are now.
    /// Where Save writes; null for a document without a file. It is kept open, so that others leave it alone,
    /// and let go of when the sheet is cleared for another document.
    std::unique_ptr<VFile> file;
    /// The state of `file` when it was read or written for this document. Others write it where it cannot be
    /// kept open.
    tsFileState file_state;
    /// Whether a program has called changes saved that the file lacks, as it has saved the sheet's record.
    bool is_ahead_of_file = false;
    /// The report that the user laid out last; may be null. It is not saved.
    std::shared_ptr<VEngineReport> report;
};
