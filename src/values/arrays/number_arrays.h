#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "values/arrays/array_of.h"

namespace oldpack {

/// What the arrays of numbers share. Reals are cut toward zero to become integers, and integers lose their
/// high bits. An array that keeps itself sorted sorts after every change of an element.
template <class Number>
class VNumberArray : public VArrayOf<Number> {
public:
    bool IsNumeric() const override { return true; }
    int32_t FindValue(const VValue& value, VArraySearch search = {}) const override;

protected:
    using VArrayOf<Number>::VArrayOf;

    /// The value through the getter of the elements' own kind.
    [[nodiscard]] virtual Number Read(const VValue& value) const = 0;

    [[nodiscard]] Number NumberAt(int32_t index) const;
    void SetNumberAt(int32_t index, Number number);
    /// Keeps the first `kept` elements and puts `numbers`, which must not be this array's own, after them.
    void ReplaceAfter(int32_t kept, std::span<const Number> numbers);

    bool BooleanAt(int32_t index) const override { return NumberAt(index) != 0; }
    int32_t LongAt(int32_t index) const override;
    double RealAt(int32_t index) const override { return NumberAt(index); }
    void TextAt(int32_t index, VString& target, const VValue* format) const override;
    void PlainValueAt(int32_t index, VValue& target) const override { target.FromLong(LongAt(index)); }
    int32_t CompareAt(int32_t index, const VValue& other, CaseMode mode) const override;
    void SetLongAt(int32_t index, int32_t number) override {
        SetNumberAt(index, static_cast<Number>(number));
    }
    void SetRealAt(int32_t index, double number) override;
    void SetTextAt(int32_t index, const VString& source) override;
    void SetPlainValueAt(int32_t index, const VValue& source) override { SetLongAt(index, source.GetLong()); }
    void SetValueAt(int32_t index, const VValue& source) override { SetNumberAt(index, Read(source)); }

    int32_t CompareElements(int32_t slot_a, int32_t slot_b) const override;
    int64_t GetLeastStreamSize(int64_t count) const override { return count * int64_t{sizeof(Number)}; }
    void LoadElements(VStream& stream) override;
    void SaveElements(VStream& stream) const override;
};

extern template class VNumberArray<uint8_t>;
extern template class VNumberArray<int16_t>;
extern template class VNumberArray<int32_t>;
extern template class VNumberArray<double>;

/// Flags, each held as 0 or 1 and streamed as one bit. It has no order of its own, but follows a linked
/// array.
class VArrayBoolean final : public VNumberArray<uint8_t> {
public:
    explicit VArrayBoolean(int32_t count = 0) : VNumberArray(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kBooleanArray; }
    bool IsNumeric() const override { return false; }
    void Sort(SortOrder = SortOrder::kAscending) override {}
    void Reverse() override {}
    /// Looks for an equal flag, whatever the mode.
    int32_t FindValue(const VValue& value, VArraySearch search = {}) const override;

private:
    uint8_t Read(const VValue& value) const override { return value.GetBoolean(); }
    void TextAt(int32_t index, VString& target, const VValue* format) const override;
    void ValueAt(int32_t index, VValue& target) const override { target.FromBoolean(BooleanAt(index)); }
    void SetLongAt(int32_t index, int32_t number) override { SetNumberAt(index, number != 0); }
    void SetRealAt(int32_t index, double number) override { SetNumberAt(index, number != 0.0); }

    /// The flags left behind keep their values.
    void MoveSlots(int32_t from, int32_t to, int32_t count) override;
    int64_t GetLeastStreamSize(int64_t count) const override;
};

class VArrayWord final : public VNumberArray<int16_t> {
public:
    explicit VArrayWord(int32_t count = 0) : VNumberArray(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kWordArray; }

    void SetWords(std::span<const int16_t> words) { ReplaceAfter(0, words); }
    [[nodiscard]] int32_t FindWord(int16_t word, VArraySearch search = {}) const;
    /// -32768 for an empty array.
    [[nodiscard]] int16_t GetMaxWord() const;

private:
    int16_t Read(const VValue& value) const override { return value.GetWord(); }
    void ValueAt(int32_t index, VValue& target) const override { target.FromWord(NumberAt(index)); }
};

class VArrayLong final : public VNumberArray<int32_t> {
public:
    explicit VArrayLong(int32_t count = 0) : VNumberArray(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kLongArray; }

    void SetLongs(std::span<const int32_t> longs) { ReplaceAfter(0, longs); }

private:
    int32_t Read(const VValue& value) const override { return value.GetLong(); }
    void ValueAt(int32_t index, VValue& target) const override { target.FromLong(NumberAt(index)); }
};

/// Times of day, in seconds.
class VArrayHour final : public VNumberArray<int32_t> {
public:
    explicit VArrayHour(int32_t count = 0) : VNumberArray(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kHourArray; }

private:
    int32_t Read(const VValue& value) const override { return value.GetHour(); }
    void TextAt(int32_t index, VString& target, const VValue* format) const override;
    void ValueAt(int32_t index, VValue& target) const override { target.FromHour(NumberAt(index)); }
    void SetPlainValueAt(int32_t index, const VValue& source) override { SetValueAt(index, source); }
};

class VArrayReal final : public VNumberArray<double> {
public:
    explicit VArrayReal(int32_t count = 0) : VNumberArray(count) {}

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kRealArray; }

    void SetReals(std::span<const double> reals) { ReplaceAfter(0, reals); }
    void AppendReals(std::span<const double> reals) { ReplaceAfter(GetCount(), reals); }

    // Statistics of the elements, each 0 for an empty array.
    [[nodiscard]] double GetSum() const;
    [[nodiscard]] double GetAverage() const;
    [[nodiscard]] double GetSumOfSquaredDeviations() const;
    /// The variance of the elements as a whole population.
    [[nodiscard]] double GetVariance() const;

private:
    double Read(const VValue& value) const override { return value.GetReal(); }
    void PlainValueAt(int32_t index, VValue& target) const override { ValueAt(index, target); }
    void ValueAt(int32_t index, VValue& target) const override { target.FromReal(NumberAt(index)); }
    void SetPlainValueAt(int32_t index, const VValue& source) override { SetValueAt(index, source); }
};

}  // namespace oldpack
