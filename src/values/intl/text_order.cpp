#include "values/intl/text_order.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "abi/win32.h"
#include "core/ascii.h"

namespace oldpack {
namespace {

/// The system compares two characters as it does the bytes of their keys.
std::string SortKeyOf(wchar_t unit) {
    constexpr DWORD kFlags = LCMAP_SORTKEY | NORM_IGNOREKANATYPE | NORM_IGNOREWIDTH | NORM_IGNORECASE;
    std::array<wchar_t, 32> key = {};
    const int size = ::LCMapStringW(LOCALE_USER_DEFAULT, kFlags, &unit, 1, key.data(), sizeof key);
    return {reinterpret_cast<const char*>(key.data()), static_cast<size_t>(size)};
}

/// The same unit for all those that the system finds equal, and one that compares by code if there is any.
wchar_t FirstUnitLike(wchar_t unit) {
    static std::unordered_map<std::string, wchar_t> firsts = [] {
        std::unordered_map<std::string, wchar_t> by_key;
        for (wchar_t simple = 1; simple < kSimpleOrderLimit; ++simple)
            by_key.emplace(SortKeyOf(simple), ToAsciiUpper(simple));
        return by_key;
    }();
    static std::unordered_map<wchar_t, wchar_t> known;
    const auto [entry, is_new] = known.try_emplace(unit);
    if (is_new) entry->second = firsts.emplace(SortKeyOf(unit), unit).first->second;
    return entry->second;
}

/// The last sort key before those of the letters, or one beyond all keys where the system has the letters A
/// to Z in another order than their codes.
std::string LastKeyBeforeLetters() {
    std::string last;
    for (wchar_t unit = 1; unit < L'A'; ++unit) last = std::max(last, SortKeyOf(unit));
    std::string previous = last;
    for (wchar_t letter = L'A'; letter <= L'Z'; ++letter) {
        std::string key = SortKeyOf(letter);
        if (key <= previous) return "\xFF";
        previous = std::move(key);
    }
    return last;
}

/// For a character that compares as the system says.
bool IsAmongLetters(wchar_t unit) {
    static const std::string last_before = LastKeyBeforeLetters();
    static std::unordered_map<wchar_t, bool> known;
    const auto [entry, is_new] = known.try_emplace(unit);
    if (is_new) entry->second = SortKeyOf(unit) > last_before;
    return entry->second;
}

}  // namespace

TextOrders TextOrders::Of(std::wstring_view text) {
    TextOrders orders;
    for (const wchar_t unit : text) {
        if (unit < kSimpleOrderLimit) {
            orders.by_letter &= ToAsciiUpper(unit) <= L'Z';
        } else {
            orders = {false, orders.by_letter && IsAmongLetters(unit)};
        }
    }
    return orders;
}

std::wstring GetCompareKey(std::wstring_view text) {
    std::wstring key(text.substr(0, text.find(L'\0')));
    for (wchar_t& unit : key) unit = unit < kSimpleOrderLimit ? ToAsciiUpper(unit) : FirstUnitLike(unit);
    return key;
}

}  // namespace oldpack
