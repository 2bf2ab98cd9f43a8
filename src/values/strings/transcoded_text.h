#pragma once

#include <string>
#include <string_view>

#include "values/intl/char_set.h"

namespace oldpack {

class VIntlMgr;

/// The memory of a UTF-16 text.
[[nodiscard]] inline std::string_view RawBytes(std::wstring_view units) {
    return {reinterpret_cast<const char*>(units.data()), units.size() * sizeof(wchar_t)};
}

/// The memory of a text in the character set that is wanted. It is a view of the source when that is in the
/// set already, so keep it as a temporary.
class TranscodedText {
public:
    /// `converter` is the default manager unless given. Between Mac and ANSI it is not used.
    TranscodedText(std::string_view source, CharSet from, CharSet to, const VIntlMgr* converter = nullptr)
        : bytes_(source) {
        if (from != to) Convert(from, to, converter);
    }
    TranscodedText(std::wstring_view source, CharSet to, const VIntlMgr* converter = nullptr)
        : TranscodedText(RawBytes(source), CharSet::kUtf16, to, converter) {}
    TranscodedText(const TranscodedText&) = delete;
    TranscodedText& operator=(const TranscodedText&) = delete;

    operator std::string_view() const { return bytes_; }
    /// False for malformed UTF-8.
    [[nodiscard]] bool Succeeded() const { return succeeded_; }

private:
    void Convert(CharSet from, CharSet to, const VIntlMgr* converter);
    void Decode(CharSet from, const VIntlMgr& converter);

    std::string_view bytes_;
    std::string narrow_;
    std::wstring wide_;
    bool succeeded_ = true;
};

}  // namespace oldpack
