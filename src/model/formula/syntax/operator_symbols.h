#pragma once

#include <string_view>

#include "model/formula/code/token_code.h"
#include "model/formula/syntax/syntax.h"

struct tsOperatorSymbol {
    std::wstring_view text;
    TSFormulaToken code;
};

/// How operators and parentheses are spelled. The lexer takes the first symbol that matches, and a token is
/// written back as the first symbol that has its code.
inline constexpr tsOperatorSymbol kOperatorSymbols[] = {
    {L"+", TSFormulaToken::kPlus},
    {L"-", TSFormulaToken::kMinus},
    {L"*", TSFormulaToken::kTimes},
    {L"/", TSFormulaToken::kDivide},
    {L"(", TSFormulaToken::kOpenParen},
    {L")", TSFormulaToken::kCloseParen},
    {{&kNotEqualSign, 1}, TSFormulaToken::kNotEqual},
    {L"<>", TSFormulaToken::kNotEqual},
    {L"<=", TSFormulaToken::kLessEqual},
    {{&kLessEqualSign, 1}, TSFormulaToken::kLessEqual},
    {L">=", TSFormulaToken::kGreaterEqual},
    {{&kGreaterEqualSign, 1}, TSFormulaToken::kGreaterEqual},
    {L"=", TSFormulaToken::kEqual},
    {L"<", TSFormulaToken::kLess},
    {L">", TSFormulaToken::kGreater},
    {L"|", TSFormulaToken::kBar},
    {L"^", TSFormulaToken::kPower},
    {{&kDivisionSign, 1}, TSFormulaToken::kDivideSign},
    {L"\\", TSFormulaToken::kBackslash},
    {L"&", TSFormulaToken::kAmpersand},
    {L"%", TSFormulaToken::kPercent},
    {L"~", TSFormulaToken::kTilde},
    {L"+", TSFormulaToken::kUnaryPlus},
    {L"-", TSFormulaToken::kUnaryMinus},
};
