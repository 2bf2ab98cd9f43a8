#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "abi/host_value.h"

namespace devhost {

/// Whether it is one of the kinds of single text.
[[nodiscard]] constexpr bool IsText(HostKind kind) {
    using enum HostKind;
    return kind == kUnicodeText || kind == kText || kind == kAlpha || kind == kString;
}

/// Releases the texts, handles and pictures that a record holds, and leaves it undefined.
void DisposeContents(HostValue& record);

/// A host value record that owns what it holds. Copies are deep.
class Value {
public:
    /// An undefined value.
    Value() = default;
    Value(const Value& other) : Value(CopyOf(other.record_)) {}
    Value(Value&& other) noexcept : record_(other.Release()) {}
    Value& operator=(Value other) noexcept;
    ~Value() { DisposeContents(record_); }

    [[nodiscard]] static Value Real(double number);
    [[nodiscard]] static Value Long(int32_t number);
    [[nodiscard]] static Value Integer(int16_t number);
    [[nodiscard]] static Value Boolean(bool flag);
    [[nodiscard]] static Value Date(DateRecord date);
    [[nodiscard]] static Value Time(int32_t seconds);
    [[nodiscard]] static Value Text(std::wstring_view text);
    [[nodiscard]] static Value Blob(std::span<const uint8_t> bytes);
    /// Takes over the picture.
    [[nodiscard]] static Value Picture(HostPicture picture);
    /// An array with the items converted to its kind. String arrays have elements of 256 bytes.
    [[nodiscard]] static Value Array(HostKind kind, const std::vector<Value>& items = {});
    [[nodiscard]] static Value RealArray(const std::vector<double>& items);
    [[nodiscard]] static Value TextArray(const std::vector<std::wstring>& items);
    [[nodiscard]] static Value TextArrayOfViews(std::span<const std::wstring_view> items);

    /// Takes over what the record holds.
    [[nodiscard]] static Value Adopt(const HostValue& record);
    [[nodiscard]] static Value CopyOf(const HostValue& record);
    /// Hands the contents to the caller and becomes undefined.
    HostValue Release();

    // Much cheaper than assigning a new value, when the kind stays the same.
    void SetReal(double number);
    void SetLong(int32_t number);

    [[nodiscard]] HostKind Kind() const { return record_.kind; }
    /// What is stored into the record becomes the value's.
    [[nodiscard]] HostValue& Record() { return record_; }
    [[nodiscard]] const HostValue& Record() const { return record_; }

    /// Any number, boolean or time; 0 for other kinds.
    [[nodiscard]] double AsReal() const;
    /// Cut toward zero and held to the range of a long.
    [[nodiscard]] int32_t AsLong() const;
    [[nodiscard]] bool AsBoolean() const { return AsReal() != 0; }
    // A date, a text or bytes; empty for other kinds.
    [[nodiscard]] DateRecord AsDate() const;
    [[nodiscard]] std::wstring AsText() const;
    [[nodiscard]] std::vector<uint8_t> AsBytes() const;

    /// The number of an array's items; 0 for other kinds.
    [[nodiscard]] int32_t Size() const;
    /// A copy of element 0 to Size(); undefined outside.
    [[nodiscard]] Value Element(int32_t index) const;
    /// Copies of the elements 1 to Size().
    [[nodiscard]] std::vector<Value> Items() const;

private:
    HostValue record_;
};

}  // namespace devhost
