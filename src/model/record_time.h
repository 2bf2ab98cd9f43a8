#pragma once

#include "values/numbers.h"

/// A time of the host's records. Formulas and programs count with its seconds, so that `A1/3600` are hours.
/// Beside a time or a date, and wherever it is kept, it is the time that its cell shows.
class tsRecordTime final : public oldpack::VPlainValue<double> {
public:
    explicit tsRecordTime(int32_t seconds) : VPlainValue(seconds) {}
};
