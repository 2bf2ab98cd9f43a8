#include "text/engine/links.h"

#include <algorithm>
#include <string>

#include "abi/win32.h"

#include <shellapi.h>

namespace oldpack {

bool IsOpenableLink(std::wstring_view link) {
    constexpr std::wstring_view kSchemes[] = {L"http://", L"https://", L"mailto:"};
    // A quote or a space would let the link add arguments to the program that opens it.
    if (std::ranges::any_of(link, [](wchar_t unit) { return unit <= L' ' || unit == L'"'; })) return false;
    return std::ranges::any_of(kSchemes, [link](std::wstring_view scheme) {
        const auto length = static_cast<int>(scheme.size());
        return link.size() > scheme.size() &&
               ::CompareStringOrdinal(link.data(), length, scheme.data(), length, TRUE) == CSTR_EQUAL;
    });
}

void OpenLink(std::wstring_view link) {
    if (IsOpenableLink(link))
        ::ShellExecuteW(nullptr, nullptr, std::wstring(link).c_str(), nullptr, nullptr, SW_SHOWNORMAL);
}

}  // namespace oldpack
