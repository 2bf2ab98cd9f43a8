#pragma once

#include <cstdint>

/// What `SetPrintOption` and `GetPrintOption` number.
namespace print_option {

enum Option : int32_t {
    // Kept in the print settings.
    kLeftMargin = 0,
    kFirstTitleColumn = 4,
    kPrintHeaders = 8,
    // Kept in the print session.
    kPaperWidth = 13,
    kPaperHeight,
    kPrinterLeft,
    kPrinterTop,
    kPrinterRight,
    kPrinterBottom,
    kLandscape,
    kScale,
    kCopies,
    kPaperSource,
    kColor,
    kDestination,
    kDuplex,
    kBinding,
    kJobName,
    kFirstPage,
    kLastPage,
};

}  // namespace print_option
