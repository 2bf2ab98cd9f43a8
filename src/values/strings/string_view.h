#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace oldpack {

class VString;

/// Any text, seen as UTF-16: the parameter type for a text that is only read, and the way to look at the
/// units of a `VString` whose set is not known. Only a byte string is copied. Like `std::wstring_view`, it
/// must not outlive the text or a change to it.
class VStringView {
public:
    VStringView(const VString& text [[clang::lifetimebound]]);
    VStringView(std::wstring_view text) : units_(text) {}
    VStringView(const std::wstring& text [[clang::lifetimebound]]) : units_(text) {}
    VStringView(const wchar_t* text) : units_(text) {}

    [[nodiscard]] std::wstring_view View() const [[clang::lifetimebound]] { return units_; }
    operator std::wstring_view() const [[clang::lifetimebound]] { return units_; }

    [[nodiscard]] int32_t GetLength() const { return static_cast<int32_t>(units_.size()); }
    [[nodiscard]] bool IsEmpty() const { return units_.empty(); }
    [[nodiscard]] bool IsNull() const { return null_; }
    [[nodiscard]] auto begin() const { return units_.begin(); }
    [[nodiscard]] auto end() const { return units_.end(); }

private:
    std::wstring_view units_;
    std::unique_ptr<std::wstring> converted_;
    bool null_ = false;
};

}  // namespace oldpack
