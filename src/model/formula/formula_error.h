#pragma once

#include <cstdint>
#include <string_view>

#include "core/framework.h"

namespace oldpack {
class VString;
}

/// Why a formula has no value. The numbers are stored in documents and pick the text that the cell shows.
enum class tsFormulaError : uint32_t {
    kNone = 0,

    // Syntax errors: the formula itself is at fault, and stays so until it is entered again.
    kOperatorExpected = 1,
    kReferenceExpected = 2,
    kLeftOperandMissing = 4,
    kOperandMissing = 5,
    kTooFewValues = 8,
    kMisplacedPrefix = 9,
    kUnexpectedToken = 13,
    kTooManyValues = 14,
    kIncomplete = 15,
    kUnderscoreName = 16,
    kUnreadable = 17,

    // Runtime errors: they depend on what the formula reads.
    kWrongKind = 19,
    kUnusableField = 20,
    kOutsideSheet = 21,
    kUnknownArea = 22,
    kDivisionByZero = 23,
    kOutOfDomain = 24,
    kNoSolution = 27,
    kCircular = 28,
    kInvalidReference = 29,
    kNotAllowed = 30,
};

inline constexpr tsFormulaError kFirstRuntimeError = tsFormulaError::kWrongKind;

[[nodiscard]] constexpr bool IsSyntaxError(tsFormulaError error) {
    return error != tsFormulaError::kNone && error < kFirstRuntimeError;
}

/// Ends a compilation. It never leaves the lexer or the parser.
struct tsSyntaxError {
    tsFormulaError code;
};

/// Thrown by the scanners for a literal, reference or name that is malformed.
struct tsEncodeError {};

/// Replaces `text` by what a cell in that error shows, which is better told of a function that does not
/// exist.
void FormatFormulaErrorText(VString& text, tsFormulaError error, std::wstring_view unknown_function = {});
