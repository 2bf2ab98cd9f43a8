#include "devhost/script/script_values.h"

#include <charconv>
#include <cmath>
#include <cstdio>

#include "abi/host_array.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/pictures.h"

namespace devhost {
namespace {

/// The fewest digits that read back as the number, with an exponent only when it is very large or small.
void AppendReal(double number, std::string& line) {
    constexpr double kSmallestFixed = 1e-6;
    constexpr double kSmallestWithExponent = 1e21;
    const double size = std::abs(number);
    const bool fixed = size == 0 || (size >= kSmallestFixed && size < kSmallestWithExponent);
    char digits[40];
    const auto form = fixed ? std::chars_format::fixed : std::chars_format::scientific;
    line.append(digits, std::to_chars(digits, std::end(digits), number, form).ptr);
}

void AppendDate(DateRecord date, std::string& line) {
    char text[24];
    line.append(text, std::snprintf(text, sizeof text, "%04d-%02d-%02d", date.year, date.month, date.day));
}

void AppendSize(std::string_view what, size_t size, std::string& line) {
    line += "(" + std::string(what) + " of " + std::to_string(size) + " bytes)";
}

}  // namespace

Value ValueOfLiteral(const Term& term, ArgumentKind wanted) {
    switch (term.kind) {
        case Term::Kind::kText: return Value::Text(term.text);
        case Term::Kind::kDate: return Value::Date(term.date);
        case Term::Kind::kArray: break;
        default: return Value::Real(term.number);
    }
    const bool of_texts =
        term.items.empty() ? wanted == ArgumentKind::kTextArray : term.items[0].kind == Term::Kind::kText;
    std::vector<Value> items;
    items.reserve(term.items.size());
    for (const Term& item : term.items) items.push_back(ValueOfLiteral(item));
    return Value::Array(of_texts ? HostKind::kUnicodeTextArray : HostKind::kRealArray, items);
}

Value EmptyValueOf(ArgumentKind kind) {
    switch (kind) {
        case ArgumentKind::kReal: return Value::Real(0);
        case ArgumentKind::kText: return Value::Text(L"");
        case ArgumentKind::kDate: return Value::Date({});
        case ArgumentKind::kTime: return Value::Time(0);
        case ArgumentKind::kBlob:
        case ArgumentKind::kPointer: return Value::Adopt(HostValue(HostKind::kBlob));
        case ArgumentKind::kPicture: return Value::Picture(nullptr);
        case ArgumentKind::kTextArray: return Value::Array(HostKind::kUnicodeTextArray);
        case ArgumentKind::kNumberArray:
        case ArgumentKind::kAnyArray: return Value::Array(HostKind::kRealArray);
        default: return Value::Long(0);
    }
}

void AppendPrinted(const Value& value, std::string& line) {
    if (IsHostArray(value.Kind())) {
        for (int32_t index = 1; index <= value.Size(); ++index) {
            if (index > 1) line += ' ';
            AppendPrinted(value.Element(index), line);
        }
        return;
    }
    switch (value.Kind()) {
        case HostKind::kUndefined: break;
        case HostKind::kAlpha:
        case HostKind::kString:
        case HostKind::kText:
        case HostKind::kUnicodeText: line += Encode(value.AsText(), Encoding::kUtf8); break;
        case HostKind::kDate: AppendDate(value.AsDate(), line); break;
        case HostKind::kBlob: AppendSize("BLOB", value.AsBytes().size(), line); break;
        case HostKind::kPicture:
            AppendSize("picture", Host::Current().Get<Pictures>().BytesOf(value.Record().picture).size(),
                       line);
            break;
        default: AppendReal(value.AsReal(), line);
    }
}

}  // namespace devhost
