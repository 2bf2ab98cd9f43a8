/*
 * Keeps an object's text, number and elements consistent with each other. `SetNumber` writes the
 * text from the number, `SetTyped` reads the number from the text, and `ApplyLimits` settles both
 * once typing is over, so half-typed input is left alone until then. The remaining functions reach
 * elements, counted from 1, and decide which objects belong together by group or by name pattern.
 */
#include "devhost/forms/form_object.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cwchar>

#include "devhost/encoding.h"
#include "devhost/formats/display_format.h"

namespace devhost {
namespace {

// Keeps a stray index from making `SetElement` grow the array without bound.
constexpr int64_t kMostElements = 1'000'000;

/// 0 for an empty text, and nothing for what is no number.
std::optional<double> ReadNumber(std::wstring typed) {
    const auto grouping = static_cast<wchar_t>(UserNumberMarks().grouping);
    // Grouping marks must go before the decimal mark is replaced. Where they are "." and ",",
    // "1.234,5" becomes "1234,5" and then "1234.5".
    std::erase_if(typed, [=](wchar_t unit) { return unit == L' ' || unit == grouping; });
    std::ranges::replace(typed, static_cast<wchar_t>(UserNumberMarks().decimal_point), L'.');
    wchar_t* end = nullptr;
    const double value = std::wcstod(typed.c_str(), &end);
    // Text after the digits is accepted, so "12 kg" reads as 12 and a shown unit does no harm.
    // Infinity and overflow count as no number.
    const bool is_read = std::isfinite(value) && (typed.empty() || end != typed.c_str());
    return is_read ? std::optional(value) : std::nullopt;
}

}  // namespace

FormObject::FormObject(const ObjectDesign& design) : ObjectDesign(design), text(title), number(value) {
    for (const std::wstring& item : items) elements.push_back({item});
}

void FormObject::SetNumber(double value_to_set) {
    number = value_to_set;
    if (kind != ObjectKind::kEdit && kind != ObjectKind::kLabel) return;
    shows_number = true;
    char digits[32];
    // Writes the shortest digits that read back as the same number, which fit in the buffer. With
    // the format "#0.00 kg", 12.5 shows as "12.5 kg".
    text.assign(digits, std::to_chars(digits, std::end(digits), number).ptr);
    std::ranges::replace(text, L'.', static_cast<wchar_t>(UserNumberMarks().decimal_point));
    // Only the unit of a format is shown: what follows the digits.
    if (const size_t last = format.find_last_of(L"#0"); last != format.npos) text += format.substr(last + 1);
}

void FormObject::SetTyped(std::wstring typed) {
    text = std::move(typed);
    const std::optional<double> read = ReadNumber(text);
    // An object that shows a number keeps its last one when the text cannot be read; any other
    // gets 0.
    if (read || !shows_number) number = read.value_or(0);
}

void FormObject::ApplyLimits() {
    // Typing "abc" over 5 brings back 5. The limits follow, the maximum last, so it wins if the
    // two conflict.
    if (shows_number && !ReadNumber(text)) SetNumber(number);
    if (minimum && number < *minimum) SetNumber(*minimum);
    if (maximum && number > *maximum) SetNumber(*maximum);
}

void FormObject::SetElement(int64_t index, Element element) {
    if (index < 1 || index > kMostElements) return;
    // Setting element 5 of 2 leaves elements 3 and 4 empty.
    if (index > std::ssize(elements)) elements.resize(static_cast<size_t>(index));
    elements[static_cast<size_t>(index - 1)] = std::move(element);
}

FormObject::Element FormObject::ElementAt(int64_t index) const {
    return index >= 1 && index <= std::ssize(elements) ? elements[static_cast<size_t>(index - 1)] : Element();
}

std::vector<std::wstring> FormObject::ElementTexts() const {
    std::vector<std::wstring> texts;
    for (const Element& element : elements) texts.push_back(element.text);
    return texts;
}

bool FormObject::HasElements() const {
    return kind == ObjectKind::kPopUp || kind == ObjectKind::kList || kind == ObjectKind::kTabs;
}

bool FormObject::IsRadioBeside(const FormObject& other) const {
    // Radio buttons without a group name form one group together, whereas lists without one stand
    // alone.
    return this != &other && kind == ObjectKind::kRadio && other.kind == kind && other.group == group;
}

bool FormObject::IsListBeside(const FormObject& other) const {
    return this != &other && kind == ObjectKind::kList && other.kind == kind && !group.empty() &&
           other.group == group;
}

bool MatchesName(std::wstring_view name, std::wstring_view pattern) {
    const size_t wildcard = pattern.find(L'@');
    if (wildcard == pattern.npos) return IsSameName(name, pattern);
    if (!IsSameName(name.substr(0, wildcard), pattern.substr(0, wildcard))) return false;
    // Tries each tail of the name, the empty one included, against what follows the wildcard: for
    // "a@c" and "abbc" these are "bbc", "bc" and "c". The recursion handles further wildcards.
    for (size_t rest = wildcard; rest <= name.size(); ++rest) {
        if (MatchesName(name.substr(rest), pattern.substr(wildcard + 1))) return true;
    }
    return false;
}

}  // namespace devhost
