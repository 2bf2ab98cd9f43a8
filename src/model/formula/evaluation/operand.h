#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "core/value.h"
#include "model/cells/held_value.h"
#include "model/cells/range.h"
#include "model/formula/formula_error.h"

class tsTessera;

/// A cell of some sheet, before its value is read.
struct tsCellRef {
    tsTessera* sheet = nullptr;
    tsCellPosition position;
};

/// A block of some sheet, with its corners in order.
struct tsCellRange {
    tsTessera* sheet = nullptr;
    tsRange bounds;
};

/// What a formula computes with: a value, a reference, or the reason why there is neither. Numbers, dates and
/// times are held in place, so arithmetic allocates nothing.
class tsOperand {
public:
    enum class Kind : uint8_t {
        kEmpty,
        kBoolean,
        kReal,  ///< Any number: whole ones of the host compute like all others.
        kTime,
        kDate,
        kDateTime,  ///< A long8: seconds since the date origin.
        kText,
        kOther,  ///< A value of any further kind, which is only passed along.
        kCellRef,
        kCellRange,
        kFailure,
        kInterruption,  ///< See `tsCall::Read`.
    };

    /// The empty value.
    tsOperand() : integer_(0) {}
    tsOperand(tsCellRef cell);
    tsOperand(const tsCellRange& range);
    tsOperand(tsFormulaError error) : tsOperand(Kind::kFailure, static_cast<int64_t>(error)) {}

    static tsOperand Boolean(bool flag) { return {Kind::kBoolean, flag}; }
    /// A time; fails for more seconds than one can hold.
    static tsOperand Time(int64_t seconds) {
        return seconds == static_cast<int32_t>(seconds) ? tsOperand(Kind::kTime, seconds)
                                                        : tsFormulaError::kOutOfDomain;
    }
    /// The day in which that second falls; fails for one beyond all dates.
    static tsOperand DateOfSeconds(int64_t seconds);
    static tsOperand DateTime(int64_t seconds) { return {Kind::kDateTime, seconds}; }
    static tsOperand Real(double number);
    static tsOperand Date(DateRecord date);
    static tsOperand Text(std::wstring_view text);
    static tsOperand Interruption() { return {Kind::kInterruption, 0}; }
    /// A value that cannot be copied, as an empty picture of the host, gives the empty one.
    static tsOperand CopyOf(const VValue& value);
    /// Takes the value over. Null gives the empty one.
    static tsOperand Adopt(std::unique_ptr<VValue> value);

    [[nodiscard]] Kind GetKind() const { return kind_; }
    [[nodiscard]] bool Is(Kind kind) const { return kind_ == kind; }

    [[nodiscard]] bool AsBoolean() const { return integer_ != 0; }
    /// The number of the empty value, a real, a time or a date-time. `AsLong` and `AsLong8` cut a real toward
    /// zero.
    [[nodiscard]] double AsReal() const {
        return kind_ == Kind::kReal ? real_ : static_cast<double>(integer_);
    }
    [[nodiscard]] int32_t AsLong() const;
    /// A whole number, or the seconds of a date since the date origin.
    [[nodiscard]] int64_t AsLong8() const;
    [[nodiscard]] VString& AsText() const;
    /// For `kText` and `kOther`.
    [[nodiscard]] const VValue& AsValue() const { return *value_; }
    [[nodiscard]] tsCellRef AsCellRef() const { return {sheet_, bounds_.TopLeft()}; }
    /// A single cell answers the block of just itself.
    [[nodiscard]] tsCellRange AsCellRange() const { return {sheet_, bounds_}; }
    /// Why a routine cannot use this operand: its own failure, or else `kWrongKind`.
    [[nodiscard]] tsFormulaError AsError() const {
        return Is(Kind::kFailure) ? static_cast<tsFormulaError>(integer_) : tsFormulaError::kWrongKind;
    }

    /// `number` in the kind of this real or time, cut toward zero for a time, which may fail. The empty value
    /// stays empty.
    [[nodiscard]] tsOperand InOwnKind(double number) const;

    /// Cells hand out a text of their own such as 007 with an apostrophe, unless they are formatted to keep
    /// texts. A linked one, or a formula's, has none.
    [[nodiscard]] bool HasApostrophe() const;
    /// Takes that apostrophe off. Leaves all else as it is.
    void DropApostrophe();

    /// Gives up the operand as a framework value. What is no value gives the empty one.
    [[nodiscard]] std::unique_ptr<VValue> TakeValue();
    /// Gives up the operand as a value that a cell can hold. What is no value gives the empty one.
    [[nodiscard]] tsHeldValue TakeHeldValue() {
        return Is(Kind::kReal) && !value_ ? tsHeldValue(real_) : TakeValue();
    }

private:
    tsOperand(Kind kind, int64_t integer) : kind_(kind), integer_(integer) {}

    /// Everything but the text or other value, which is left to the caller.
    static tsOperand Unboxed(const VValue& value);
    [[nodiscard]] bool NeedsBox(const VValue& value) const;

    Kind kind_ = Kind::kEmpty;
    union {
        int64_t integer_;
        double real_;
        DateRecord date_;
        tsRange bounds_;
    };
    tsTessera* sheet_ = nullptr;
    std::unique_ptr<VValue> value_;  // Also for a null value of a kind held in place, to pass it on as null.
};

/// Sums of integers wrap in two's complement.
[[nodiscard]] constexpr int64_t WrappingAdd(int64_t a, int64_t b) {
    return static_cast<int64_t>(static_cast<uint64_t>(a) + static_cast<uint64_t>(b));
}
