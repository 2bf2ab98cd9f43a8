#pragma once

#include <utility>

#include "core/may_run_host.h"
#include "sheet/content/open_document.h"

/// From the first change to the last, while another document takes the place of a sheet's. The host has no
/// turn then: a method that hears of the sheet would keep half a document, or open yet another into it. When
/// the new one is whole, it hears of the current cell and of the selection.
class StReplacingDocument {
public:
    explicit StReplacingDocument(tsTessera& sheet);
    StReplacingDocument(StReplacingDocument&& other) noexcept
        : sheet_(std::exchange(other.sheet_, nullptr)), former_(other.former_) {}
    StReplacingDocument(const StReplacingDocument&) = delete;
    StReplacingDocument& operator=(const StReplacingDocument&) = delete;
    MAY_RUN_HOST ~StReplacingDocument();

private:
    tsTessera* sheet_;  ///< Null once another scope goes on.
    const tsOpenDocument former_;
};
