#pragma once

// The UTF-16 strings. They are made from literals, standard strings and any other `VString`, copy and move
// like values, and convert to `std::wstring_view`:
//
//     VText title = L"Column ";
//     title.AppendLong(column);
//     if (title == L"Column 7") ::SetWindowTextW(window, title.GetCPointer());

#include <cstdint>
#include <memory>
#include <string_view>

#include "values/strings/string.h"
#include "values/strings/string_storage.h"

namespace oldpack {

/// A string of UTF-16 units.
class VUniString : public VString {
public:
    /// The view and the pointers are valid until the length next changes.
    [[nodiscard]] std::wstring_view View() const [[clang::lifetimebound]] {
        return {GetCPointer(), static_cast<size_t>(GetLength())};
    }
    operator std::wstring_view() const [[clang::lifetimebound]] { return View(); }
    [[nodiscard]] const wchar_t* GetCPointer() const [[clang::lifetimebound]] {
        return static_cast<const wchar_t*>(GetUnits());
    }
    [[nodiscard]] wchar_t* GetCPointer() [[clang::lifetimebound]] {
        return static_cast<wchar_t*>(GetUnits());
    }

protected:
    using CountedUnit = wchar_t;
    VUniString(Storage storage, void* units, int32_t room) : VString(CharSet::kUtf16, storage, units, room) {}
};

using VStrInMem = VStringInMem<VUniString>;

/// Up to `kCapacity` units, held in the object; what is longer is cut.
template <int32_t kCapacity>
using VStr = VFixedString<VUniString, kCapacity>;

/// A text of any length: the string to use unless a limit is wanted.
class VText : public VGrowingString<VUniString> {
public:
    using VGrowingString::VGrowingString;

    std::unique_ptr<VValue> Clone() const override { return CloneNotNull(*this); }
};

/// The text of a file's path.
using VTextPath = VText;

/// The value as text; see `VValue::GetString`.
[[nodiscard]] VText TextOf(const VValue& value, const VValue* format = nullptr);

}  // namespace oldpack
