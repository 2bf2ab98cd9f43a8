#include <gtest/gtest.h>

#include "devhost/formats/date_time_format.h"
#include "devhost/formats/display_format.h"

namespace devhost {
namespace {

TEST(HostFormats, ShapeNumbers) {
    const std::array<std::string_view, 3> cases[] = {
        {"1234567.891", "#,##0.00", "1,234,567.89"},
        {"12", "#,##0", "12"},
        {"999.995", "$#,##0.00", "$1,000.00"},
        {"-5", "$0", "-$5"},
        {"-5", "0;(0);nil", "(5)"},
        {"0", "0;(0);nil", "nil"},
        {"-0.001", "0.00", "0.00"},
        {"0.5", "#.##", ".5"},
        {"3", "0.## kg", "3 kg"},
        {"42", "^,^^^", "   42"},
        {"42", "*,***.00", "***42.00"},
        {"7", "0,000", "0,007"},
        {"50", "####0 %", "50 %"},
        {"5551234", "###-####", "555-1234"},
        {"1.5E-03", "0.0000", "0.0015"},
        {"1E+15", "#,###", "1,000,000,000,000,000"},
        {"4", "no. 0", "no. 4"},
        {"NaN", "0", "NaN"},
    };
    for (const auto& [number, format, text] : cases) EXPECT_EQ(FormatNumber(number, format), text) << format;
}

TEST(HostFormats, ShapeTexts) {
    EXPECT_EQ(FormatText("5551234x", "(###) ##-##"), "(555) 12-34x");
    EXPECT_EQ(FormatText("a", "#.#."), "a..");
    EXPECT_EQ(FormatText("True", "Yes;No"), "Yes");
}

TEST(HostFormats, WriteDates) {
    const std::string_view texts[] = {
        "3/5/2024", "3/5/2024",      "Tue, Mar 5, 2024", "Tuesday, March 5, 2024",
        "03/05/24", "March 5, 2024", "Mar 5, 2024",      "03/05/2024",
        "3/5/2024"};
    for (int16_t format = 0; format < std::ssize(texts); ++format) {
        EXPECT_EQ(FormatDate({5, 3, 2024}, format), texts[format]);
    }
    EXPECT_EQ(FormatDate({5, 3, 2024}, 0, {"dmy", '.'}), "5.3.2024");
    EXPECT_EQ(FormatDate({5, 3, 2024}, 7, {"ymd", '-'}), "2024-03-05");
    EXPECT_EQ(ParseDate("2024-03-05", {"ymd", '-'}), (DateRecord{5, 3, 2024}));
    EXPECT_EQ(ParseDate("5.3.2024"), std::nullopt);
    EXPECT_EQ(FormatDate({5, 3, 2024}, 6, {"ymd", '-'}), "Mar 5, 2024");
    EXPECT_EQ(FormatDate({}, 7), "00/00/0000");
    EXPECT_EQ(FormatDate({1, 257, 2024}, 3), "");
}

TEST(HostFormats, WriteAndReadTimes) {
    const std::string_view texts[] = {"01:05:07", "01:05:07",         "01:05",
                                      "1:05:07",  "1 hour 5 minutes", "1:05 AM"};
    for (int16_t format = 0; format < std::ssize(texts); ++format)
        EXPECT_EQ(FormatTime(3907, format), texts[format]);
    EXPECT_EQ(FormatTime(-60, 5), "11:59 PM");
    EXPECT_EQ(FormatTime(43200, 5), "12:00 PM");

    for (const int32_t seconds : {0, -61, 90000, INT32_MAX})
        EXPECT_EQ(ParseTime(FormatTime(seconds, 1)), seconds);
    EXPECT_EQ(ParseTime("12:15 am"), 900);
    EXPECT_EQ(ParseTime("noon"), std::nullopt);
    const DateStyle danish = {"dmy", '-', '.'};
    EXPECT_EQ(FormatTime(3907, 3, danish), "1.05.07");
    EXPECT_EQ(ParseTime("1.05.07", danish), 3907);
}

}  // namespace
}  // namespace devhost
