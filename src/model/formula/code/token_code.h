#pragma once

#include <cstdint>

/// The first word of a token. The numbers are stored in documents.
enum class TSFormulaToken : uint16_t {
    kEnd = 0,
    kFormulaStart = 1,
    kFormulaStartHost = 2,  ///< The text began with the host's formula prefix.

    kSeparator = 256,
    kOpenParen,
    kCloseParen,

    kEqual = 514,
    kNotEqual,
    kGreater,
    kLess,
    kGreaterEqual,
    kLessEqual,
    kPlus,   ///< Also a sign that follows no arithmetic operator.
    kMinus,  ///< Likewise.
    kBar,
    kPower,
    kTimes,
    kDivide,
    kDivideSign,
    kBackslash,
    kAmpersand,
    kPercent,
    kTilde,
    kUnaryPlus,
    kUnaryMinus,

    kTrue = 768,
    kFalse,
    kPi,
    kString,
    kNumber,
    kDate,
    kTime,

    kUnknownName = 1024,
    kMarkedMethod,
    kInterprocessVariable,
    kProcessVariable,
    kField,
    kMethod,
    kCellName,
    kCellRef,
    kCellRange,
    kQualifiedName,  ///< This and the next two begin with the name of another area.
    kQualifiedCellRef,
    kQualifiedCellRange,
    kUnderscoreName,

    kFunctionBase = 1279,     ///< Plus a `tsFunction`.
    kHostCommandBase = 1535,  ///< Plus the host's command number.
    kLastHostCommand = 8191,
};

/// The built-in functions, numbered as the items of the list of their names.
enum class tsFunction : uint16_t {
    kNone = 0,
    kIf,
    kAnd,
    kOr,
    kTrue,
    kFalse,
    kNot,
    kIsEmpty,
    kText,
    kSubstring,
    kLength,
    kNow,
    kAddToDate,
    kCurrentTime,
    kMin,
    kMax,
    kAverage,
    kSum,
    kCount,
    kVariance,
    kStandardDeviation,
    kRandom,
    kAbs,
    kRound,
    kSqrt,
    kLn,
    kExp,
    kPi,
    kSin,
    kCos,
    kTan,
    kAsin,
    kAcos,
    kAtan,
    kArea,
    kType,
    kLookup,
    kFind,
    kColumn,
    kRow,
    kCell,
    kRange,
    kEvaluate,
    kAnnuityPresent,
    kPresentValue,
    kAnnuityFuture,
    kFutureValue,
    kAnnuityPeriods,
    kGrowthPeriods,
    kAnnuityRate,
    kGrowthRate,
    kPayment,
};

inline constexpr int32_t kFunctionCount = static_cast<int32_t>(tsFunction::kPayment);
static_assert(kFunctionCount == 51);

/// How far `code` lies past `base`.
[[nodiscard]] constexpr int32_t TokenOffset(TSFormulaToken code, TSFormulaToken base) {
    return static_cast<int32_t>(code) - static_cast<int32_t>(base);
}

[[nodiscard]] constexpr TSFormulaToken TokenAfter(TSFormulaToken base, int32_t offset) {
    return static_cast<TSFormulaToken>(static_cast<int32_t>(base) + offset);
}

[[nodiscard]] constexpr TSFormulaToken FunctionToken(tsFunction function) {
    return TokenAfter(TSFormulaToken::kFunctionBase, static_cast<int32_t>(function));
}

/// The built-in function that the token calls; `kNone` without one.
[[nodiscard]] constexpr tsFunction FunctionOf(TSFormulaToken code) {
    const int32_t item = TokenOffset(code, TSFormulaToken::kFunctionBase);
    return item > 0 && item <= kFunctionCount ? static_cast<tsFunction>(item) : tsFunction::kNone;
}

/// The host's number of the command; 0 for a token that calls none.
[[nodiscard]] constexpr int16_t HostCommandOf(TSFormulaToken code) {
    if (code <= TSFormulaToken::kHostCommandBase || code > TSFormulaToken::kLastHostCommand) return 0;
    return static_cast<int16_t>(TokenOffset(code, TSFormulaToken::kHostCommandBase));
}

[[nodiscard]] constexpr bool IsOperatorToken(TSFormulaToken code) {
    return code >= TSFormulaToken::kEqual && code <= TSFormulaToken::kUnaryMinus;
}

[[nodiscard]] constexpr bool IsHostMethod(TSFormulaToken code) {
    return code == TSFormulaToken::kMarkedMethod || code == TSFormulaToken::kMethod;
}

/// A function that only later versions have. It has its place between the built-in ones and the commands.
[[nodiscard]] constexpr bool IsLaterFunction(TSFormulaToken code) {
    return TokenOffset(code, TSFormulaToken::kFunctionBase) > kFunctionCount &&
           code < TSFormulaToken::kHostCommandBase;
}

/// A function, a host method or a host command.
[[nodiscard]] constexpr bool IsCallToken(TSFormulaToken code) {
    return IsHostMethod(code) || FunctionOf(code) != tsFunction::kNone || IsLaterFunction(code) ||
           HostCommandOf(code) != 0;
}

/// Whether computing the token has the host run something.
[[nodiscard]] constexpr bool CallsHost(TSFormulaToken code) {
    return IsHostMethod(code) || HostCommandOf(code) != 0 || FunctionOf(code) == tsFunction::kEvaluate;
}

/// A literal, a name or a reference.
[[nodiscard]] constexpr bool IsValueToken(TSFormulaToken code) {
    using enum TSFormulaToken;
    return (code >= kTrue && code <= kTime) ||
           (code >= kUnknownName && code <= kUnderscoreName && !IsCallToken(code));
}

[[nodiscard]] constexpr bool IsQualifiedToken(TSFormulaToken code) {
    return code >= TSFormulaToken::kQualifiedName && code <= TSFormulaToken::kQualifiedCellRange;
}

/// Whether the token's value can change while no cell that it names does.
[[nodiscard]] constexpr bool IsVolatileToken(TSFormulaToken code) {
    switch (FunctionOf(code)) {
        using enum tsFunction;
        case kNow:
        case kCurrentTime:
        case kRandom:
        case kCell:
        case kRange:
        case kEvaluate: return true;
        default: break;
    }
    return (code >= TSFormulaToken::kUnknownName && code <= TSFormulaToken::kCellName) ||
           code == TSFormulaToken::kQualifiedName || HostCommandOf(code) != 0;
}
