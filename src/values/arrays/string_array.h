#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "values/arrays/array_of.h"
#include "values/strings/text.h"

namespace oldpack {

class VResourceFile_base;
class VResourceFile_rw;

/// Strings that the array owns. An element may be missing: it then reads as zero or an empty text, and sorts
/// first. Of the setters, only FromString always keeps a sorted array sorted.
class VArrayString final : public VArrayOf<std::unique_ptr<VString>> {
public:
    explicit VArrayString(int32_t count = 0) : VArrayOf(count) {}
    VArrayString(std::initializer_list<std::wstring_view> texts);

    std::unique_ptr<VValue> Clone() const override;
    ValueKind GetKind() const override { return ValueKind::kStringArray; }

    /// Null for a missing element. The string lives until the element changes.
    [[nodiscard]] VString* GetStringPtr(int32_t index) const;
    /// A copy of the element's text.
    [[nodiscard]] VText GetText(int32_t index) const;
    /// Leaves the element missing.
    [[nodiscard]] std::unique_ptr<VString> DetachString(int32_t index);
    /// `SetStringAt` and `AppendString` take the string over, and never sort.
    void SetStringAt(std::unique_ptr<VString> string, int32_t index);
    int32_t AppendString(std::unique_ptr<VString> string, Propagate propagate = Propagate::kNo);
    /// AppendPtr with a VText.
    int32_t AppendText(std::wstring_view text, Propagate propagate = Propagate::kNo);

    /// Case is ignored. The modes that look for an element before the text also stop at a missing one.
    [[nodiscard]] int32_t FindString(const VString& text, VArraySearch search = {}) const;
    int32_t FindValue(const VValue& value, VArraySearch search = {}) const override;

    // 'STR#' resources.
    void LoadStringList(VResourceFile_base& file, int16_t list_id);
    void AppendStringList(VResourceFile_base& file, int16_t list_id);
    /// Replaces the list of that id, and answers the id used.
    int16_t SaveStringList(VResourceFile_rw& file, int16_t list_id, std::wstring_view name = {}) const;

private:
    bool BooleanAt(int32_t index) const override;
    int32_t LongAt(int32_t index) const override;
    int32_t HourAt(int32_t index) const override;
    double RealAt(int32_t index) const override;
    DateRecord DateAt(int32_t index) const override;
    void TextAt(int32_t index, VString& target, const VValue* format) const override;
    void PlainValueAt(int32_t index, VValue& target) const override { ValueAt(index, target); }
    void ValueAt(int32_t index, VValue& target) const override;
    int32_t CompareAt(int32_t index, const VValue& other, CaseMode mode) const override;
    void SetBooleanAt(int32_t index, bool flag) override;
    void SetLongAt(int32_t index, int32_t number) override;
    void SetHourAt(int32_t index, int32_t seconds) override;
    void SetRealAt(int32_t index, double number) override;
    void SetDateAt(int32_t index, DateRecord date) override;
    void SetTextAt(int32_t index, const VString& source) override;
    void SetPlainValueAt(int32_t index, const VValue& source) override;
    void SetValueAt(int32_t index, const VValue& source) override;

    int32_t CompareElements(int32_t slot_a, int32_t slot_b) const override;
    int64_t GetLeastStreamSize(int64_t count) const override { return count * int64_t{sizeof(StorageKind)}; }
    void LoadElements(VStream& stream) override;
    void SaveElements(VStream& stream) const override;

    /// Lets `write` change the element's string, which is a new `Fresh` when it was missing.
    template <class Fresh, class Write>
    void Change(int32_t index, Resort resort_if_present, Write write);
};

}  // namespace oldpack
