#pragma once

// The three ways in which a string keeps its units, each written once for all character sets. `Base` is
// `VUniString`, `VMacString` or `VAnsiString`.

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "values/strings/string.h"

namespace oldpack {

/// A string in a buffer that belongs to someone else: a length unit, the text, a zero unit.
template <typename Base>
class VStringInMem : public Base {
public:
    using CountedUnit = typename Base::CountedUnit;

    /// Shows the text that `buffer` holds. The buffer has `capacity` + 2 units and outlives the string.
    VStringInMem(CountedUnit* buffer, int32_t capacity)
        : Base(VString::Storage::kCounted, buffer + 1, std::min(capacity, kMaxCapacity)) {}

    /// The text with its length in front.
    [[nodiscard]] const CountedUnit* GetPString() const { return GetBuffer(); }

    /// A second string on the same buffer.
    std::unique_ptr<VValue> Clone() const override {
        return std::make_unique<VStringInMem>(GetBuffer(), this->GetCapacity());
    }

private:
    static constexpr int32_t kMaxCapacity = std::numeric_limits<CountedUnit>::max();

    CountedUnit* GetBuffer() const { return static_cast<CountedUnit*>(this->GetUnits()) - 1; }
};

/// A string of at most `kCapacity` units, held in the object.
template <typename Base, int32_t kCapacity>
class VFixedString : public VStringInMem<Base> {
    static_assert(kCapacity > 0 && kCapacity <= VString::kMaxPStringLength);

public:
    VFixedString() : VStringInMem<Base>(buffer_, kCapacity) { buffer_[0] = buffer_[1] = 0; }
    VFixedString(const VFixedString& other) : VFixedString() { this->FromString(other); }
    VFixedString(const VString& other) : VFixedString() { this->FromString(other); }
    VFixedString(std::wstring_view text) : VFixedString() { this->FromString(text); }
    VFixedString(const std::wstring& text) : VFixedString() { this->FromString(text); }
    VFixedString(const wchar_t* text) : VFixedString() { this->FromUniCString(text); }
    VFixedString(std::string_view bytes, CharSet set) : VFixedString() { this->FromBytes(bytes, set); }

    VFixedString& operator=(const VFixedString& other) {
        this->FromString(other);
        return *this;
    }

    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VFixedString>(*this); }

private:
    typename Base::CountedUnit buffer_[kCapacity + 2];
};

/// A string that grows as needed. A short one allocates nothing, and moving never does.
template <typename Base>
class VGrowingString : public Base {
public:
    VGrowingString() : Base(VString::Storage::kInline, inline_units_, kInlineRoom) { inline_units_[0] = 0; }
    VGrowingString(const VGrowingString& other) : VGrowingString() { this->CopyUnits(other); }
    VGrowingString(VGrowingString&& other) noexcept : VGrowingString() { *this = std::move(other); }
    VGrowingString(const VString& other) : VGrowingString() { this->FromString(other); }
    VGrowingString(std::wstring_view text) : VGrowingString() { this->FromString(text); }
    VGrowingString(const std::wstring& text) : VGrowingString() { this->FromString(text); }
    VGrowingString(const wchar_t* text) : VGrowingString() { this->FromUniCString(text); }
    VGrowingString(std::string_view bytes, CharSet set) : VGrowingString() { this->FromBytes(bytes, set); }

    VGrowingString& operator=(const VGrowingString& other) {
        this->CopyUnits(other);
        return *this;
    }
    VGrowingString& operator=(VGrowingString&& other) noexcept {
        this->MoveUnits(other, other.inline_units_, kInlineRoom);
        return *this;
    }

protected:
    template <typename Concrete>
    static std::unique_ptr<VValue> CloneNotNull(const Concrete& text) {
        auto clone = std::make_unique<Concrete>(text);
        clone->SetNull(false);
        return clone;
    }

private:
    using CountedUnit = typename Base::CountedUnit;
    // Sized so that the object and its heap header fill one cache line.
    static constexpr int32_t kInlineBytes = 24;
    static constexpr int32_t kInlineRoom = kInlineBytes / sizeof(CountedUnit) - 1;

    CountedUnit inline_units_[kInlineRoom + 1];
};

}  // namespace oldpack
