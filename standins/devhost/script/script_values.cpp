/*
 * Turns the literals of a script into host values, supplies values for unset variables, and prints
 * values as text. AppendPrinted passes arrays to AppendElements, which hands most elements back to
 * it one at a time. Both append to the caller's line and leave what it already holds.
 */
#include "devhost/script/script_values.h"

#include <cstdio>

#include "abi/host_array.h"
#include "devhost/array_elements.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/script/reals.h"
#include "devhost/services/pictures.h"

namespace devhost {
namespace {

// Pads with zeros to the form that scripts use for dates: 7 March 2026 gives 2026-03-07, and an
// empty date 0000-00-00.
void AppendDate(DateRecord date, std::string& line) {
    char text[24];
    line.append(text, std::snprintf(text, sizeof text, "%04d-%02d-%02d", date.year, date.month, date.day));
}

void AppendSize(std::string_view what, size_t size, std::string& line) {
    line += "(" + std::string(what) + " of " + std::to_string(size) + " bytes)";
}

// Elements count from 1 and are parted by single spaces; an empty array adds nothing.
void AppendElements(const Value& array, std::string& line) {
    const HostValue& record = array.Record();
    // HasElement is asked once, for the last element, and the loop then loads the doubles straight
    // from the record without making a Value for each.
    const bool has_reals = array.Kind() == HostKind::kRealArray && HasElement(record, array.Size());
    for (int32_t index = 1; index <= record.array.count; ++index) {
        if (index > 1) line += ' ';
        if (has_reals) {
            line += PrintedReal(LoadHostElement<double>(record.array, index)).View();
        } else {
            AppendPrinted(array.Element(index), line);
        }
    }
}

}  // namespace

Value ValueOfLiteral(const Term& term, ArgumentKind wanted) {
    switch (term.kind) {
        case Term::Kind::kText: return Value::Text(term.text);
        case Term::Kind::kDate: return Value::Date(term.date);
        case Term::Kind::kArray: break;
        default: return Value::Real(term.number);
    }
    // The items decide, and the wanted kind matters only for []: it becomes a text array for
    // kTextArray and a real array otherwise, while ["a"] is one of texts whatever is wanted.
    const bool of_texts = !term.texts.empty() || (term.numbers.empty() && wanted == ArgumentKind::kTextArray);
    return of_texts ? Value::TextArrayOfViews(term.texts) : Value::RealArray(term.numbers);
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
        // Kinds without a case of their own get a long zero.
        default: return Value::Long(0);
    }
}

// Numbers of all kinds, times and booleans among them, print as reals. An undefined value adds
// nothing, and a BLOB or picture shows only its size, as in "(BLOB of 12 bytes)".
void AppendPrinted(const Value& value, std::string& line) {
    if (IsHostArray(value.Kind())) return AppendElements(value, line);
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
        default: line += PrintedReal(value.AsReal()).View();
    }
}

}  // namespace devhost
