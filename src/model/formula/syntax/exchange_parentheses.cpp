/*
 * Finds where a formula's text needs parentheses so that signs and powers keep their meaning
 * between programs, and puts them in. tsPowerParentheses follows tokens while a text is written,
 * and needs a token such as kEnd behind the last operand. WithSignedBasesEnclosed goes through the
 * characters of a finished text instead. Both keep a stack with one operand for each open level
 * and only collect marks, so that offsets remain those of the unchanged text until PutInto.
 */
#include "model/formula/syntax/exchange_parentheses.h"

#include <algorithm>
#include <utility>

using enum TSFormulaToken;

void tsParenthesesToAdd::Put(size_t begin, size_t end) {
    marks_.push_back({begin, L'('});
    marks_.push_back({end, L')'});
}

std::wstring tsParenthesesToAdd::PutInto(std::wstring_view text) {
    // Pairs that enclose each other arrive out of order. For "=-2^2^3" the pairs are 2 to 5 and 2
    // to 7, which gives "=-((2^2)^3)".
    std::ranges::stable_sort(marks_, {}, &Mark::offset);
    std::wstring result;
    size_t written = 0;
    for (const Mark& mark : marks_) {
        result.append(text.substr(written, mark.offset - written)) += mark.character;
        written = mark.offset;
    }
    return result.append(text.substr(written));
}

void tsPowerParentheses::Before(TSFormulaToken code, size_t offset) {
    Operand& operand = operands_.back();
    switch (code) {
        case kFormulaStart:
        case kFormulaStartHost:
        case kPercent: return;
        case kOpenParen:
            Begin(offset);
            operands_.emplace_back();
            return;
        case kCloseParen:
            End(offset);
            if (operands_.size() > 1) operands_.pop_back();
            operands_.back().is_complete = true;
            return;
        case kPower:
            // What stands to the left is already a power or tightly signed, so it is enclosed up
            // to here: with kUnaryMinus at offset 3, "=2*-3^2" becomes "=2*(-3)^2".
            if (operand.is_composite) found_.Put(operand.begin, offset);
            operand.is_composite = operand.is_power = true;
            operand.is_complete = false;
            return;
        case kTilde:
        case kUnaryPlus:
        case kUnaryMinus:
            if (!operand.has_begun) operand.is_composite = true;
            return Begin(offset);
        case kPlus:
        case kMinus:
            // Behind a complete operand this is the binary operator and ends it. Otherwise it is a
            // leading sign, which stays outside the operand: what follows sets the beginning.
            if (operand.is_complete) break;
            operand.is_negated |= code == kMinus && !operand.has_begun;
            return;
        default:
            if (!IsValueToken(code) && !IsCallToken(code)) break;
            Begin(offset);
            operand.is_complete = true;
            return;
    }
    End(offset);
}

void tsPowerParentheses::Begin(size_t offset) {
    Operand& operand = operands_.back();
    if (!std::exchange(operand.has_begun, true)) operand.begin = offset;
}

void tsPowerParentheses::End(size_t offset) {
    const Operand ended = std::exchange(operands_.back(), {});
    // In "=-2^2" the power begins at 2 and ends at 5, which gives "=-(2^2)".
    if (ended.is_negated && ended.is_power) found_.Put(ended.begin, offset);
}

std::wstring WithSignedBasesEnclosed(std::wstring_view formula) {
    constexpr size_t kNone = std::wstring_view::npos;
    constexpr std::wstring_view kOperators = L"*/&=<>,;";
    /// What is being read between two parentheses or brackets.
    struct Operand {
        size_t sign = kNone;
        bool has_begun = false;
    };
    std::vector<Operand> operands(1);
    tsParenthesesToAdd found;
    for (size_t i = formula.starts_with(L'='); i < formula.size(); ++i) {
        const wchar_t unit = formula[i];
        Operand& operand = operands.back();
        switch (unit) {
            case L' ': break;
            case L'(':
            case L'[':
            case L'{':
                operand.has_begun = true;
                operands.emplace_back();
                break;
            case L')':
            case L']':
            case L'}':
                if (operands.size() > 1) operands.pop_back();
                break;
            case L'^':
                if (operand.has_begun && operand.sign != kNone) found.Put(operand.sign, i);
                operand = {};
                break;
            case L'+':
            case L'-':
                if (operand.has_begun) {
                    // This sign is binary. In "2--3^2" the first minus comes here and the second,
                    // at offset 2, is the sign, so the result is "2-(-3)^2".
                    operand = {};
                } else if (operand.sign == kNone) {
                    operand.sign = i;
                }
                break;
            case L'"':
            case L'\'':
                operand.has_begun = true;
                // Without a closing mark, find answers npos, which the loop's increment would turn
                // into 0, so that reading started over.
                i = std::min(formula.find(unit, i + 1), formula.size());
                break;
            default:
                operand.has_begun = kOperators.find(unit) == kNone;
                if (!operand.has_begun) operand.sign = kNone;
        }
    }
    return found.PutInto(formula);
}
