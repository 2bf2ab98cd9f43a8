#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/object.h"
#include "views/input/key_codes.h"

namespace oldpack {

class VClic;
class VKeySwitch;
class VNatifEditFrame;

/// Decides, character by character, what may be typed into an edit frame. Pasting bypasses it.
///
/// A place is an index into the text, from 0. A filter with a template keeps one place selected and
/// overwrites it.
class VInputFilter : public VObject {
public:
    static constexpr int32_t kNoPlace = -1;
    static constexpr wchar_t kStandardPlaceholder = L'_';

    /// Whether the character can be typed at the place. May change it.
    [[nodiscard]] virtual bool IsCharAccepted(wchar_t& character, int32_t place) const = 0;

    virtual void SetText(std::wstring_view text, VNatifEditFrame& frame) const;
    [[nodiscard]] virtual std::wstring GetText(const VNatifEditFrame& frame) const;

    /// The fixed characters and the placeholders; empty for a filter that takes any length.
    [[nodiscard]] virtual std::wstring_view GetTemplate() const { return {}; }
    [[nodiscard]] virtual wchar_t GetPlaceholder(int32_t /*place*/) const { return kStandardPlaceholder; }
    /// The nearest editable place from `place` on, or back; `kNoPlace` when there is none.
    [[nodiscard]] virtual int32_t NextEditablePosition(int32_t place) const { return place; }
    [[nodiscard]] virtual int32_t PreviousEditablePosition(int32_t place) const { return place; }

    /// Types a key, unless it is refused. Moving past an end of a template asks for the focus to move.
    KeyResult FilterKeyDown(VKeySwitch& key, VNatifEditFrame& frame) const;
    void FilterMouseDown(VClic& click, VNatifEditFrame& frame) const;

private:
    KeyResult TypeCharacter(VKeySwitch& key, VNatifEditFrame& frame) const;
    KeyResult EditTemplate(VKeySwitch& key, VNatifEditFrame& frame) const;
    KeyResult Erase(int32_t place, VNatifEditFrame& frame) const;
};

/// Takes digits everywhere, and some other characters at the first place or at the later ones. It never looks
/// at the rest of the text.
class VNumberInputFilter : public VInputFilter {
public:
    [[nodiscard]] bool IsCharAccepted(wchar_t& character, int32_t place) const override;

protected:
    enum class Sign : bool { kPositive, kAny };

    /// The locale's thousands separator is always among the later characters.
    VNumberInputFilter(Sign sign, std::wstring later_characters);
    [[nodiscard]] static std::wstring DecimalSeparator();

private:
    Sign sign_;
    std::wstring later_characters_;
};

struct VIntegerInputFilter : VNumberInputFilter {
    VIntegerInputFilter() : VNumberInputFilter(Sign::kAny, {}) {}
};

struct VPositiveIntegerInputFilter : VNumberInputFilter {
    VPositiveIntegerInputFilter() : VNumberInputFilter(Sign::kPositive, {}) {}
};

struct VRealInputFilter : VNumberInputFilter {
    VRealInputFilter() : VNumberInputFilter(Sign::kAny, DecimalSeparator()) {}
};

struct VPositiveRealInputFilter : VNumberInputFilter {
    VPositiveRealInputFilter() : VNumberInputFilter(Sign::kPositive, DecimalSeparator()) {}
};

/// For a count of points or lines.
struct VPositiveIntegerAndUnitInputFilter : VNumberInputFilter {
    VPositiveIntegerAndUnitInputFilter() : VNumberInputFilter(Sign::kPositive, L"pPlL") {}
};

/// Takes the characters from `lowest` to `highest`, both included.
class VRangeInputFilter : public VInputFilter {
public:
    VRangeInputFilter(wchar_t lowest, wchar_t highest) : lowest_(lowest), highest_(highest) {}

    [[nodiscard]] bool IsCharAccepted(wchar_t& character, int32_t) const override {
        return character >= lowest_ && character <= highest_;
    }

private:
    wchar_t lowest_;
    wchar_t highest_;
};

/// How a control's resource names a filter.
enum class InputFilterKind : int16_t {
    kInteger = -1,
    kPositiveInteger = -2,
    kReal = -3,
    kPositiveReal = -4,
    kPositiveIntegerAndUnit = -5,
};

/// The filter of a kind; null for any other number.
[[nodiscard]] std::shared_ptr<const VInputFilter> MakeInputFilter(InputFilterKind kind);

}  // namespace oldpack
