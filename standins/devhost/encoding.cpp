#include "devhost/encoding.h"

#include "abi/service_record.h"

namespace devhost {

std::wstring Decode(std::string_view bytes, Encoding encoding) {
    const int size = static_cast<int>(bytes.size());
    std::wstring text(bytes.size(), L'\0');
    text.resize(::MultiByteToWideChar(static_cast<UINT>(encoding), 0, bytes.data(), size, text.data(), size));
    return text;
}

std::string Encode(std::wstring_view text, Encoding encoding) {
    constexpr size_t kMostBytesPerUnit = 3;
    std::string bytes(text.size() * kMostBytesPerUnit, '\0');
    bytes.resize(::WideCharToMultiByte(static_cast<UINT>(encoding), 0, text.data(),
                                       static_cast<int>(text.size()), bytes.data(),
                                       static_cast<int>(bytes.size()), nullptr, nullptr));
    return bytes;
}

CountedText255 ToCounted(std::wstring_view text) {
    CountedText255 counted = {};
    counted.Assign(Encode(text, Encoding::kMacRoman));
    return counted;
}

void ToTextField(std::wstring_view text, wchar_t (&field)[256]) {
    field[text.copy(field, WideServiceRecord::kMaxTextLength)] = L'\0';
}

bool NameOrder::operator()(std::wstring_view first, std::wstring_view second) const {
    if (first.empty() || second.empty()) return first.size() < second.size();
    return ::CompareStringOrdinal(first.data(), static_cast<int>(first.size()), second.data(),
                                  static_cast<int>(second.size()), /*bIgnoreCase=*/TRUE) == CSTR_LESS_THAN;
}

bool IsSameName(std::wstring_view first, std::wstring_view second) {
    return !NameOrder()(first, second) && !NameOrder()(second, first);
}

}  // namespace devhost
