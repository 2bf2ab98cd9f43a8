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
    if (!start.Is(kDate) && !start.Is(kDateTime)) return start.Refusal();
    VDate day;
    day.SetFromSeconds(start.AsLong8());
    const int64_t time_of_day = WrappingAdd(start.AsLong8(), -day.GetSeconds());

    DateRecord date = day.GetDate();
    int16_t* const fields[] = {&date.day, &date.month, &date.year};
    for (int32_t index = 1; index < call.Count(); ++index) {
        if (!call[index].IsNumber()) return call[index].Refusal();
        int16_t& field = *fields[index - 1];
        field = static_cast<int16_t>(int64_t{field} + call[index].AsLong());
    }

    const int64_t seconds = WrappingAdd(VDate(date).GetSeconds(), time_of_day);
    return start.Is(kDate) ? tsOperand::DateOfSeconds(seconds) : tsOperand::DateTime(seconds);
}
