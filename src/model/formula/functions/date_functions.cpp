/*
 * Answers the current date and time of day, and shifts a date by days, months and years.
 */
#include "model/formula/functions/functions.h"
#include "values/date.h"
#include "values/hour.h"

using enum tsOperand::Kind;

tsOperand EvalNow(tsCall&) {
    VDate today;
    today.SetToday();
    return tsOperand::Date(today.GetDate());
}

tsOperand EvalCurrentTime(tsCall&) {
    VHour now;
    now.SetNow();
    return tsOperand::Time(now.GetHour());
}

tsOperand EvalAddToDate(tsCall& call) {
    const tsOperand& start = call[0];
    if (!start.Is(kDate) && !start.Is(kDateTime)) return start.AsError();
    VDate day;
    day.SetFromSeconds(start.AsLong8());
    // Set apart so that the shift by the calendar works on the day, and added back to the result
    // afterwards.
    const int64_t time_of_day = WrappingAdd(start.AsLong8(), -day.GetSeconds());

    int32_t days = 0;
    int32_t months = 0;
    int32_t years = 0;
    // In the order of the call's arguments, which is not that of GetSecondsAfter. What is left out
    // stays 0: the amounts 10 and 1 mean 10 days, 1 month and 0 years.
    int32_t* const amounts[] = {&days, &months, &years};
    for (int32_t index = 1; index < call.Count(); ++index) {
        if (!call[index].Is(kReal)) return call[index].AsError();
        *amounts[index - 1] = call[index].AsLong();
    }

    const int64_t seconds = WrappingAdd(day.GetSecondsAfter(years, months, days), time_of_day);
    return start.Is(kDate) ? tsOperand::DateOfSeconds(seconds) : tsOperand::DateTime(seconds);
}
