#pragma once

// The strings of Mac and ANSI bytes: the counterparts of those in "values/strings/text.h". Lengths and
// positions count bytes, and a character that the set lacks becomes "?".

#include <cstdint>
#include <memory>
#include <string_view>

#include "values/strings/string.h"
#include "values/strings/string_storage.h"

namespace oldpack {

class VByteString : public VString {
public:
    /// The view and the pointers are valid until the length next changes.
    [[nodiscard]] std::string_view View() const [[clang::lifetimebound]] {
        return {GetCPointer(), static_cast<size_t>(GetLength())};
    }
    [[nodiscard]] const char* GetCPointer() const [[clang::lifetimebound]] {
        return static_cast<const char*>(GetUnits());
    }
    [[nodiscard]] char* GetCPointer() [[clang::lifetimebound]] { return static_cast<char*>(GetUnits()); }

protected:
    using CountedUnit = uint8_t;
    using VString::VString;
};

class VMacString : public VByteString {
protected:
    VMacString(Storage storage, void* units, int32_t room)
        : VByteString(CharSet::kMac, storage, units, room) {}
};

class VAnsiString : public VByteString {
protected:
    VAnsiString(Storage storage, void* units, int32_t room)
        : VByteString(CharSet::kAnsi, storage, units, room) {}
};

using VMacStrInMem = VStringInMem<VMacString>;
using VAnsiStrInMem = VStringInMem<VAnsiString>;

template <int32_t kCapacity>
using VMacStr = VFixedString<VMacString, kCapacity>;
template <int32_t kCapacity>
using VAnsiStr = VFixedString<VAnsiString, kCapacity>;

class VMacText final : public VGrowingString<VMacString> {
public:
    using VGrowingString::VGrowingString;

    std::unique_ptr<VValue> Clone() const override { return CloneNotNull(*this); }
};

class VAnsiText final : public VGrowingString<VAnsiString> {
public:
    using VGrowingString::VGrowingString;

    std::unique_ptr<VValue> Clone() const override { return CloneNotNull(*this); }
};

}  // namespace oldpack
