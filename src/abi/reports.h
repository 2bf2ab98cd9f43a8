#pragma once

// The words of Service::kSetReportProperty. A report's columns are numbered from 1 as they are added.

#include <cstdint>

#include "abi/four_cc.h"

/// The `param1` of Service::kSetReportProperty.
enum class ReportProperty : OSType {
    kShow = FourCC("SHOW"),
    kHide = FourCC("HIDE"),
    kStatistic = FourCC("STAT"),
    kTitle = FourCC("TITL"),
    kRepeat = FourCC("REPT"),
};

// The lines of a report that can be hidden. The line that ends a group has the number of its level.
constexpr int32_t kReportHeadings = -1;
constexpr int32_t kReportDetails = -2;
constexpr int32_t kReportGrandTotal = -3;

/// The statistic n travels as the bit n.
constexpr int32_t kReportStatisticCount = 5;
