#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "model/formula/code/token_code.h"

/// Parentheses around parts of a text, which goes on being written or read meanwhile.
class tsParenthesesToAdd {
public:
    void Put(size_t begin, size_t end);
    [[nodiscard]] std::wstring PutInto(std::wstring_view text);

private:
    struct Mark {
        size_t offset;
        wchar_t character;
    };
    std::vector<Mark> marks_;
};

/// Most programs bind a sign to its operand before they compute a power, so that their -2^2 is 4. Here it is
/// -4. Nor do they agree on 2^3^2. This finds the parentheses with which a formula of ours has one meaning
/// everywhere, while its text is written token by token.
class tsPowerParentheses {
public:
    /// Tells that the token's text will begin at this offset.
    void Before(TSFormulaToken code, size_t offset);
    [[nodiscard]] std::wstring PutInto(std::wstring_view text) { return found_.PutInto(text); }

private:
    /// The operand that is being written in an expression, perhaps a power.
    struct Operand {
        bool has_begun = false;
        size_t begin = 0;
        bool is_composite = false;  ///< It is itself a power, or has a sign that binds as tightly.
        bool is_power = false;
        bool is_negated = false;  ///< By a sign before it that is applied to the power as a whole.
        bool is_complete = false;
    };

    void Begin(size_t offset);
    void End(size_t offset);

    std::vector<Operand> operands_ = std::vector<Operand>(1);
    tsParenthesesToAdd found_;
};

/// A formula that another program has written, with parentheses around each signed base of a power.
[[nodiscard]] std::wstring WithSignedBasesEnclosed(std::wstring_view formula);
