#pragma once

#include <cstdint>
#include <string_view>

/// The two ways to write a formula.
enum class tsSyntax : uint8_t {
    /// What users type and read: local function names and number separators, ";" between arguments, and A1
    /// references. Converted legacy formulas use it too.
    kLocal,
    /// For interchange: English function names, "." in numbers, "," between arguments, R1C1 references. What
    /// other programs write may have ";" and A1 references as well.
    kEnglish,
};

/// By how much a formula is imported at an offset, which A1 references have to follow.
struct tsReferenceShift {
    int32_t columns = 0;
    int32_t rows = 0;

    friend bool operator==(const tsReferenceShift&, const tsReferenceShift&) = default;
};

// The characters of the syntax that lie outside ASCII.
inline constexpr wchar_t kNotEqualSign = L'\u2260';
inline constexpr wchar_t kLessEqualSign = L'\u2264';
inline constexpr wchar_t kGreaterEqualSign = L'\u2265';
inline constexpr wchar_t kDivisionSign = L'\u00F7';
inline constexpr wchar_t kTimeMark = L'\u2020';
inline constexpr wchar_t kMethodMark = L'\u00A9';
inline constexpr wchar_t kFieldOpenMark = L'\u00AB';
inline constexpr wchar_t kFieldCloseMark = L'\u00BB';

/// Marks an interprocess variable for interchange, whatever the host's own mark is.
inline constexpr std::wstring_view kPlainInterprocessPrefix = L"<>";

[[nodiscard]] constexpr wchar_t ArgumentSeparator(tsSyntax syntax) {
    return syntax == tsSyntax::kEnglish ? L',' : L';';
}
