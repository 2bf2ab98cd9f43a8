/*
 * Turns framework values into operands and back. The kind tells which member of the union holds
 * the content; texts, values of further kinds and null values stay boxed in `value_`. CopyOf and
 * Adopt both unpack with Unboxed and then ask NeedsBox whether the box must be kept, and TakeValue
 * reverses this.
 */
#include "model/formula/evaluation/operand.h"

#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/rounding.h"
#include "values/strings/text.h"

tsOperand::tsOperand(tsCellRef cell)
    : kind_(Kind::kCellRef), bounds_(tsRange::OfCell(cell.position)), sheet_(cell.sheet) {}

tsOperand::tsOperand(const tsCellRange& range)
    : kind_(Kind::kCellRange), bounds_(range.bounds), sheet_(range.sheet) {}

tsOperand tsOperand::Real(double number) {
    tsOperand operand(Kind::kReal, 0);
    operand.real_ = number;
    return operand;
}

tsOperand tsOperand::Date(DateRecord date) {
    tsOperand operand(Kind::kDate, 0);
    operand.date_ = date;
    return operand;
}

tsOperand tsOperand::DateOfSeconds(int64_t seconds) {
    // The last day of year 32767, the highest that a 16-bit year can hold. Seconds outside these
    // bounds are refused before they are converted.
    static const int64_t kMost = VDate({.day = 31, .month = 12, .year = INT16_MAX}).GetSeconds();
    if (seconds < -kMost || seconds > kMost) return tsFormulaError::kOutOfDomain;
    VDate date;
    date.SetFromSeconds(seconds);
    return Date(date.GetDate());
}

tsOperand tsOperand::Text(std::wstring_view text) {
    return Adopt(std::make_unique<VText>(text));
}

// For a string or a further kind the result has no value yet, and AsText or AsValue must not be
// called until the caller has attached the box.
tsOperand tsOperand::Unboxed(const VValue& value) {
    switch (value.GetKind()) {
        case ValueKind::kEmpty: return {};
        case ValueKind::kBoolean: return Boolean(value.GetBoolean());
        case ValueKind::kWord:
        case ValueKind::kLong:
        case ValueKind::kReal: return Real(value.GetReal());
        case ValueKind::kHour: return Time(value.GetHour());
        case ValueKind::kDate: return Date(value.GetDate());
        case ValueKind::kLong8: return DateTime(value.GetLong8());
        case ValueKind::kString: return {Kind::kText, 0};
        default: return {Kind::kOther, 0};
    }
}

// A null real, for example, would look like an ordinary number if its box were dropped. The empty
// kind needs none.
bool tsOperand::NeedsBox(const VValue& value) const {
    return Is(Kind::kText) || Is(Kind::kOther) || (!Is(Kind::kEmpty) && value.IsNull());
}

tsOperand tsOperand::CopyOf(const VValue& value) {
    tsOperand operand = Unboxed(value);
    return operand.NeedsBox(value) ? Adopt(value.Clone()) : std::move(operand);
}

tsOperand tsOperand::Adopt(std::unique_ptr<VValue> value) {
    if (!value) return {};
    tsOperand operand = Unboxed(*value);
    if (operand.NeedsBox(*value)) operand.value_ = std::move(value);
    return operand;
}

int32_t tsOperand::AsLong() const {
    return Is(Kind::kReal) ? Truncate<int32_t>(real_) : static_cast<int32_t>(integer_);
}

int64_t tsOperand::AsLong8() const {
    if (Is(Kind::kDate)) return VDate(date_).GetSeconds();
    return Is(Kind::kReal) ? Truncate<int64_t>(real_) : integer_;
}

// Valid for `kText` alone and before TakeValue: the cast checks neither the kind nor whether the
// box is still there.
VString& tsOperand::AsText() const {
    return static_cast<VString&>(*value_);
}

bool tsOperand::HasApostrophe() const {
    return Is(Kind::kText) && VStringView(AsText()).View().starts_with(L'\'');
}

void tsOperand::DropApostrophe() {
    if (!HasApostrophe()) return;
    // A copy, because the assignment below frees the text that the view looks into. '007 becomes
    // 007, as the rest reads as a value; 'abc keeps its apostrophe.
    const VText plain(VStringView(AsText()).View().substr(1));
    if (plain.GuessValue()) *this = Text(plain.View());
}

// Meant for a real, a time or the empty value, as any other kind would come out as a time. For a
// time, 2.9 gives 2 seconds, and more than 32 bits of seconds give `kOutOfDomain`.
tsOperand tsOperand::InOwnKind(double number) const {
    if (Is(Kind::kReal)) return Real(number);
    return Is(Kind::kEmpty) ? tsOperand() : Time(Truncate<int64_t>(number));
}

std::unique_ptr<VValue> tsOperand::TakeValue() {
    // The box goes first, so a null value leaves as null in its own kind. The operand keeps its
    // kind but is used up: a second call on a text gives the empty value.
    if (value_) return std::move(value_);
    switch (kind_) {
        case Kind::kBoolean: return std::make_unique<VBoolean>(AsBoolean());
        case Kind::kReal: return std::make_unique<VReal>(real_);
        case Kind::kTime: return std::make_unique<VHour>(AsLong());
        case Kind::kDate: return std::make_unique<VDate>(date_);
        case Kind::kDateTime: return std::make_unique<VLong8>(integer_);
        default: return std::make_unique<VEmpty>();
    }
}
