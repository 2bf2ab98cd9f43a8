/*
 * Converts, compares, sums up and prints single values according to their kind. `ForField` brings
 * a value to the kind its field stores, and `ArrayKindOfField` names the array kind that fits such
 * a field. `Compare`, `StatisticsOf` and `DisplayText` read values through the `As...` conversions
 * and change nothing.
 */
#include "devhost/database/values.h"

#include <algorithm>
#include <charconv>
#include <tuple>

#include "devhost/encoding.h"
#include "devhost/formats/date_time_format.h"

namespace devhost {

bool IsText(const Value& value) {
    return IsText(value.Kind());
}

bool IsNumber(const Value& value) {
    using enum HostKind;
    const HostKind kind = value.Kind();
    return kind == kReal || kind == kFloat || kind == kLong || kind == kInteger;
}

Value ForField(Value value, HostKind type) {
    switch (type) {
        case HostKind::kAlpha:
        case HostKind::kText: return Value::Text(value.AsText());
        case HostKind::kReal: return Value::Real(value.AsReal());
        case HostKind::kDate: return Value::Date(value.AsDate());
        case HostKind::kBoolean: return Value::Boolean(value.AsBoolean());
        // The long is cut to its low 16 bits, so 70000 becomes 4464.
        case HostKind::kInteger: return Value::Integer(static_cast<int16_t>(value.AsLong()));
        case HostKind::kLong: return Value::Long(value.AsLong());
        case HostKind::kTime: return Value::Time(value.AsLong());
        case HostKind::kPictureField:
            // A picture is moved through as it is; a value of another kind gives an empty picture.
            return value.Kind() == HostKind::kPicture ? std::move(value) : Value::Picture(nullptr);
        case HostKind::kBlob:
            return value.Kind() == HostKind::kBlob ? std::move(value) : Value::Adopt(HostValue(type));
        default: return {};
    }
}

HostKind ArrayKindOfField(HostKind type) {
    switch (type) {
        case HostKind::kAlpha:
        case HostKind::kText: return HostKind::kUnicodeTextArray;
        case HostKind::kReal: return HostKind::kRealArray;
        case HostKind::kDate: return HostKind::kDateArray;
        case HostKind::kBoolean: return HostKind::kBooleanArray;
        case HostKind::kInteger: return HostKind::kIntegerArray;
        case HostKind::kLong:
        // Times travel as longs, which matches `ForField`, where a time is made from a long.
        case HostKind::kTime: return HostKind::kLongArray;
        case HostKind::kPictureField: return HostKind::kPictureArray;
        default: return HostKind::kUndefined;
    }
}

// The kind of the first value alone picks the way to compare; the second is converted to suit.
std::weak_ordering Compare(const Value& first, const Value& second) {
    if (IsText(first)) {
        const std::wstring a = first.AsText();
        const std::wstring b = second.AsText();
        // Two less-than answers make a three-way one. If `a` sorts before `b`, this is false <=>
        // true, which is less; if neither sorts before the other, both are false and the texts are
        // equivalent.
        return NameOrder()(b, a) <=> NameOrder()(a, b);
    }
    if (first.Kind() == HostKind::kDate) {
        const DateRecord a = first.AsDate();
        const DateRecord b = second.AsDate();
        return std::tie(a.year, a.month, a.day) <=> std::tie(b.year, b.month, b.day);
    }
    // Adding 0 makes the two zeros one.
    return std::weak_order(first.AsReal() + 0.0, second.AsReal() + 0.0);
}

Statistics StatisticsOf(std::span<const Value* const> values) {
    if (values.empty()) return {};
    // The extremes start at the first value, not at 0, or the smallest of 5 and 7 would come out
    // as 0. The sum starts at 0 because the loop visits the first value too.
    Statistics statistics = {0, values.front()->AsReal(), values.front()->AsReal()};
    for (const Value* value : values) {
        statistics.sum += value->AsReal();
        statistics.smallest = std::min(statistics.smallest, value->AsReal());
        statistics.largest = std::max(statistics.largest, value->AsReal());
    }
    return statistics;
}

std::wstring DisplayText(const Value& value) {
    if (value.Kind() == HostKind::kBoolean) return value.AsBoolean() ? L"True" : L"False";
    if (value.Kind() == HostKind::kDate)
        return Decode(FormatDate(value.AsDate(), 0, UserDateStyle()), Encoding::kMacRoman);
    if (value.Kind() == HostKind::kTime)
        return Decode(FormatTime(value.AsLong(), 0, UserDateStyle()), Encoding::kMacRoman);
    // Booleans, dates and times have returned above, so what is no number here goes by its own
    // text.
    if (!IsNumber(value)) return value.AsText();

    constexpr int kSignificantDigits = 15;
    char digits[32];
    // Fifteen digits hide binary rounding: 0.1 + 0.2 prints as 0.3. The buffer has room for them
    // with sign, point and exponent.
    const auto written = std::to_chars(digits, std::end(digits), value.AsReal(), std::chars_format::general,
                                       kSignificantDigits);
    // `to_chars` writes no terminating zero, so the end pointer bounds the text.
    return {digits, written.ptr};
}

}  // namespace devhost
