#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "core/containers/value_multiple.h"

namespace oldpack {

enum class SortOrder : uint8_t { kAscending, kDescending };

/// Whether an append also adds an empty element to the arrays that are linked with this one.
enum class Propagate : uint8_t { kNo, kToLinked };

/// Whether an insertion into an array that keeps itself sorted sorts it.
enum class Resort : uint8_t { kIfSorted, kNo };

/// How the element looked for relates to the value given. A string array mirrors the relation: there,
/// kGreater finds an element that sorts before the text.
enum class FindMode : int8_t { kGreaterOrEqual = -2, kGreater = -1, kEqual = 0, kLess = 1, kLessOrEqual = 2 };

/// Where and how a search looks.
struct VArraySearch {
    int32_t start = 1;
    bool forward = true;
    FindMode mode = FindMode::kEqual;
};

/// The base of the arrays of values of one kind.
///
/// Indexes start at 1, and kCurrent stands for the current element, on which the plain value interface acts
/// too. With an index that names no element, getters answer zero or an empty text and setters do nothing.
class VArrayValue : public VValueMultiple {
public:
    static constexpr int32_t kCurrent = -1;
    static constexpr int32_t kNotFound = -1;

    ~VArrayValue() override;

    bool IsArray() const final { return true; }
    bool IsComparable() const override { return true; }
    [[nodiscard]] ValueKind GetElementKind() const;

    // Elements.

    /// Added elements are zero, or missing. False, and no change, when memory is short.
    bool SetCount(int32_t count);
    void Clear() final { SetCount(0); }
    /// Opens empty elements in front of `index`, or at the end when it names no element. Inserting and
    /// deleting do not reach the linked arrays.
    bool InsertElements(int32_t index, int32_t count, Resort resort = Resort::kIfSorted);
    /// The part of the range that lies beyond the end is ignored.
    void DeleteElements(int32_t index, int32_t count = 1);
    /// Moves elements over others, leaving empty ones behind. Both ranges must lie within the array.
    void MoveElements(int32_t from, int32_t to, int32_t count);
    /// Takes the elements and the current element of an array of the same kind; ignores any other.
    void CopyArray(const VArrayValue& other);

    /// 0 for none.
    [[nodiscard]] int32_t GetCurrentElement() const { return current_; }
    void SetCurrentElement(int32_t index);
    /// Resolves kCurrent. When `index` names no element, it becomes -1 and the answer is false.
    bool NormalizeIndex(int32_t& index) const;

    // Order.

    /// The current element and the linked arrays follow. Does nothing while a linked array has another count.
    /// Equal elements may change places.
    virtual void Sort(SortOrder order = SortOrder::kAscending);
    /// Makes the array sort itself now, and after most changes.
    void SetSorted(bool sorted);
    [[nodiscard]] bool IsSorted() const { return keep_sorted_; }
    /// Puts the elements in the opposite order. The current element and the linked arrays stay as they are.
    virtual void Reverse() = 0;
    /// Element i becomes the former element `positions[i]`, both counted from 0. Takes a permutation, and
    /// leaves the current element and the linked arrays as they are.
    virtual void Reorder(std::span<const uint32_t> positions) = 0;

    /// Leaves the present group of parallel arrays and joins that of `other`, if given.
    void LinkWith(VArrayValue* other);
    [[nodiscard]] bool IsLinked() const { return group_ && group_->size() > 1; }

    /// The first element from `search.start` on that matches, or kNotFound. With the default search, an array
    /// that keeps itself sorted is searched by halving, which finds any one of several equal elements.
    [[nodiscard]] virtual int32_t FindValue(const VValue& value, VArraySearch search = {}) const = 0;

    // Reading an element as any kind.

    [[nodiscard]] bool GetBoolean(int32_t index) const { return BooleanAt(index); }
    [[nodiscard]] int16_t GetWord(int32_t index) const { return static_cast<int16_t>(LongAt(index)); }
    [[nodiscard]] int32_t GetLong(int32_t index) const { return LongAt(index); }
    [[nodiscard]] int32_t GetHour(int32_t index) const { return HourAt(index); }
    [[nodiscard]] double GetReal(int32_t index) const { return RealAt(index); }
    [[nodiscard]] DateRecord GetDate(int32_t index) const { return DateAt(index); }
    void GetString(VString& target, const VValue* format, int32_t index) const {
        TextAt(index, target, format);
    }
    void GetValue(VValue& target, int32_t index) const { PlainValueAt(index, target); }
    void CopyValueInto(VValue& target, int32_t index) const { ValueAt(index, target); }
    [[nodiscard]] int32_t CompareTo(const VValue& other, CaseMode mode, int32_t index) const {
        return CompareAt(index, other, mode);
    }

    // Writing an element from any kind.

    void FromBoolean(bool flag, int32_t index) { SetBooleanAt(index, flag); }
    void FromWord(int16_t number, int32_t index) { SetLongAt(index, number); }
    void FromLong(int32_t number, int32_t index) { SetLongAt(index, number); }
    void FromHour(int32_t seconds, int32_t index) { SetHourAt(index, seconds); }
    void FromReal(double number, int32_t index) { SetRealAt(index, number); }
    void FromDate(DateRecord date, int32_t index) { SetDateAt(index, date); }
    void FromString(const VString& source, int32_t index) { SetTextAt(index, source); }
    void FromNumericValue(const VValue& source, int32_t index) { SetPlainValueAt(index, source); }
    void FromValue(const VValue& source, int32_t index) { SetValueAt(index, source); }

    // Appending. Each answers the index at which the new element ended up; 0 when memory is short.

    int32_t AppendByte(bool flag, Propagate propagate = Propagate::kNo);
    int32_t AppendWord(int16_t number, Propagate propagate = Propagate::kNo);
    int32_t AppendLong(int32_t number, Propagate propagate = Propagate::kNo);
    int32_t AppendHour(int32_t seconds, Propagate propagate = Propagate::kNo);
    int32_t AppendReal(double number, Propagate propagate = Propagate::kNo);
    int32_t AppendDate(DateRecord date, Propagate propagate = Propagate::kNo);
    int32_t AppendNumericValue(const VValue& source, Propagate propagate = Propagate::kNo);
    /// Appends a copy of the text.
    int32_t AppendPtr(const VString& text, Propagate propagate = Propagate::kNo);

    /// A 32-bit count, then the elements. A count that the stream cannot hold fails it, and empties the
    /// array.
    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    // The value interface, on the current element.

    bool GetBoolean() const final { return GetBoolean(kCurrent); }
    int16_t GetWord() const final { return GetWord(kCurrent); }
    int32_t GetLong() const final { return GetLong(kCurrent); }
    int32_t GetHour() const final { return GetHour(kCurrent); }
    double GetReal() const final { return GetReal(kCurrent); }
    DateRecord GetDate() const final { return GetDate(kCurrent); }
    void GetString(VString& target, const VValue* format = nullptr) const final {
        GetString(target, format, kCurrent);
    }
    void GetValue(VValue& target) const final { GetValue(target, kCurrent); }
    void CopyValueInto(VValue& target) const final { CopyValueInto(target, kCurrent); }
    int32_t CompareTo(const VValue& other, CaseMode mode = CaseMode::kIgnore) const final {
        return CompareTo(other, mode, kCurrent);
    }
    void FromBoolean(bool flag) final { FromBoolean(flag, kCurrent); }
    void FromWord(int16_t number) final { FromWord(number, kCurrent); }
    void FromLong(int32_t number) final { FromLong(number, kCurrent); }
    void FromHour(int32_t seconds) final { FromHour(seconds, kCurrent); }
    void FromReal(double number) final { FromReal(number, kCurrent); }
    void FromDate(DateRecord date) final { FromDate(date, kCurrent); }
    void FromString(const VString& source) final { FromString(source, kCurrent); }
    void FromNumericValue(const VValue& source) final { FromNumericValue(source, kCurrent); }
    void FromValue(const VValue& source) final { FromValue(source, kCurrent); }

protected:
    VArrayValue() = default;
    /// A copy is not linked, keeps itself sorted if the other does, and has its last element current.
    VArrayValue(const VArrayValue& other);
    VArrayValue& operator=(const VArrayValue& other);

    // The conversions of each kind of array. `index` is the caller's, and may name no element.
    [[nodiscard]] virtual bool BooleanAt(int32_t /*index*/) const { return false; }
    [[nodiscard]] virtual int32_t LongAt(int32_t /*index*/) const { return 0; }
    [[nodiscard]] virtual int32_t HourAt(int32_t index) const { return LongAt(index); }
    [[nodiscard]] virtual double RealAt(int32_t /*index*/) const { return 0.0; }
    [[nodiscard]] virtual DateRecord DateAt(int32_t /*index*/) const { return {}; }
    virtual void TextAt(int32_t index, VString& target, const VValue* format) const;
    virtual void PlainValueAt(int32_t /*index*/, VValue& target) const { target.FromValue(*this); }
    virtual void ValueAt(int32_t index, VValue& target) const = 0;
    [[nodiscard]] virtual int32_t CompareAt(int32_t index, const VValue& other, CaseMode mode) const = 0;
    virtual void SetBooleanAt(int32_t index, bool flag) { SetLongAt(index, flag); }
    virtual void SetLongAt(int32_t /*index*/, int32_t /*number*/) {}
    virtual void SetHourAt(int32_t index, int32_t seconds) { SetLongAt(index, seconds); }
    virtual void SetRealAt(int32_t /*index*/, double /*number*/) {}
    virtual void SetDateAt(int32_t /*index*/, DateRecord /*date*/) {}
    virtual void SetTextAt(int32_t /*index*/, const VString& /*source*/) {}
    virtual void SetPlainValueAt(int32_t /*index*/, const VValue& /*source*/) {}
    virtual void SetValueAt(int32_t index, const VValue& source) = 0;

    // The storage of each kind of array. Slots count from 0 and are valid.
    virtual void Resize(int32_t count) = 0;
    virtual void MoveSlots(int32_t from, int32_t to, int32_t count) = 0;
    virtual void CopySlots(const VArrayValue& same_kind) = 0;
    [[nodiscard]] virtual int32_t CompareElements(int32_t slot_a, int32_t slot_b) const = 0;
    /// The fewest bytes that so many elements take on a stream.
    [[nodiscard]] virtual int64_t GetLeastStreamSize(int64_t count) const = 0;
    virtual void LoadElements(VStream& stream) = 0;
    virtual void SaveElements(VStream& stream) const = 0;

    void SortIfKeptSorted();
    /// Whether `search` may be made by halving.
    [[nodiscard]] bool CanHalve(VArraySearch search) const;

    /// Adds an element and has `store` fill it as the current one, which a sort moves along.
    template <class Store>
    int32_t Append(Propagate propagate, Store store) {
        const int32_t former_current = current_;
        if (!OpenLastElement(propagate)) return 0;
        store();
        const int32_t index = current_;
        current_ = former_current;
        return index;
    }

private:
    bool OpenLastElement(Propagate propagate);

    int32_t current_ = 0;
    bool keep_sorted_ = false;
    std::shared_ptr<std::vector<VArrayValue*>> group_;  ///< All its members, this array among them.
};

}  // namespace oldpack
