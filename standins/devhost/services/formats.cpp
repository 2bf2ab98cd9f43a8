/*
 * Answers the services that bring dates, times, numbers and text into their display form, and
 * reads times back from text. A plug-in can fetch a table of routines and call them directly, or
 * have a single value converted through the service record, which works for times only. The user's
 * date style and number marks are asked for at each conversion.
 */
#include "abi/host_value.h"
#include "abi/text_services.h"
#include "devhost/formats/date_time_format.h"
#include "devhost/formats/display_format.h"
#include "devhost/service_table.h"
#include "devhost/services/stateless.h"

namespace devhost {
namespace {

// Two-digit years lie between 1930 and 2029.
constexpr int64_t kCenturyPivot = 30;
// The century of the years from the pivot up: 30 gives 1930, while 29 falls in the century after
// it and gives 2029.
constexpr int64_t kCenturyBase = 19;

// The lambdas capture nothing, so they convert to plain function pointers. A plug-in gets a copy
// of the table, in which `present` still points to this one.
constexpr TextRoutines kRoutines = {
    .present = &kRoutines,
    .format_date = [](const DateRecord* date, CountedText255* text,
                      int16_t format) { text->Assign(FormatDate(*date, format, UserDateStyle())); },
    .format_time = [](int32_t seconds, CountedText255* text,
                      int16_t format) { text->Assign(FormatTime(seconds, format, UserDateStyle())); },
    .format_number =
        [](CountedText255* text, const CountedText255* format) {
            text->Assign(FormatNumber(text->View(), format->View(), UserNumberMarks()));
        },
    .format_text =
        [](CountedText255* text, const CountedText255* format) {
            text->Assign(FormatText(text->View(), format->View()));
        },
};

// Any kind but time takes the same way as text that cannot be parsed: the service fails and
// `long_value` stays as it was.
void TextToValue(ServiceRecord& record) {
    const bool wants_time = record.param1 == static_cast<int64_t>(HostKind::kTime);
    if (const auto seconds =
            wants_time ? ParseTime(record.short_text.View(), UserDateStyle()) : std::nullopt) {
        record.long_value = *seconds;
    } else {
        record.error = kServiceFailed;
    }
}

}  // namespace

void AddFormatServices(ServiceTable& services) {
    services.Add(Service::kGetTextRoutines,
                 [](ServiceRecord& record) { *ParamAddress<TextRoutines>(record.param1) = kRoutines; });
    services.Add(Service::kTextToValue, TextToValue);
    services.Add(Service::kValueToText, [](ServiceRecord& record) {
        if (!FailUnless(record.param1 == static_cast<int64_t>(HostKind::kTime), record)) return;
        record.short_text.Assign(
            FormatTime(record.long_value, static_cast<int16_t>(record.param2), UserDateStyle()));
    });
    services.Add(Service::kGetDefaultCentury, [](ServiceRecord& record) {
        record.param1 = kCenturyPivot;
        record.param2 = kCenturyBase;
    });
}

}  // namespace devhost
