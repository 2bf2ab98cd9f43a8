#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace devhost {

/// Data of several types, each named by a text. This one keeps them to itself.
class Pasteboard {
public:
    using Bytes = std::vector<uint8_t>;

    static constexpr wchar_t kUnicodeText[] = L"utxt";
    static constexpr wchar_t kMacText[] = L"TEXT";
    /// Holds a picture in any form that the host keeps.
    static constexpr wchar_t kPicture[] = L"PICT";

    virtual ~Pasteboard() = default;

    virtual bool Clear();
    /// Replaces the data of that type and leaves the others.
    virtual bool Put(const std::wstring& type, std::span<const uint8_t> data);
    [[nodiscard]] virtual std::optional<Bytes> Get(const std::wstring& type) const;
    [[nodiscard]] virtual std::vector<std::wstring> Types() const;
    [[nodiscard]] bool Has(const std::wstring& type) const;

    bool PutText(std::wstring_view text);
    /// The Unicode text; empty when there is none.
    [[nodiscard]] std::wstring GetText() const;

    /// A number that the plug-in keeps with the pasteboard.
    int32_t value = 0;

private:
    std::map<std::wstring, Bytes> data_;
};

/// A text as the type Pasteboard::kUnicodeText holds it, and back.
[[nodiscard]] std::span<const uint8_t> BytesOfText(std::wstring_view text);
[[nodiscard]] std::wstring TextOfBytes(std::span<const uint8_t> bytes);

}  // namespace devhost
