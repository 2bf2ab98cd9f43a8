#include "devhost/pasteboards/pasteboard.h"

#include <algorithm>

namespace devhost {

bool Pasteboard::Clear() {
    data_.clear();
    return true;
}

bool Pasteboard::Put(const std::wstring& type, std::span<const uint8_t> data) {
    data_[type].assign(data.begin(), data.end());
    return true;
}

std::optional<Pasteboard::Bytes> Pasteboard::Get(const std::wstring& type) const {
    const auto found = data_.find(type);
    if (found == data_.end()) return std::nullopt;
    return found->second;
}

std::vector<std::wstring> Pasteboard::Types() const {
    std::vector<std::wstring> types;
    for (const auto& entry : data_) types.push_back(entry.first);
    return types;
}

bool Pasteboard::Has(const std::wstring& type) const {
    const std::vector<std::wstring> types = Types();
    return std::find(types.begin(), types.end(), type) != types.end();
}

bool Pasteboard::PutText(std::wstring_view text) {
    return Put(kUnicodeText, BytesOfText(text));
}

std::wstring Pasteboard::GetText() const {
    return TextOfBytes(Get(kUnicodeText).value_or(Bytes()));
}

std::span<const uint8_t> BytesOfText(std::wstring_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size() * sizeof(wchar_t)};
}

std::wstring TextOfBytes(std::span<const uint8_t> bytes) {
    std::wstring text(bytes.size() / sizeof(wchar_t), L'\0');
    std::copy_n(bytes.begin(), text.size() * sizeof(wchar_t), reinterpret_cast<uint8_t*>(text.data()));
    return text;
}

}  // namespace devhost
