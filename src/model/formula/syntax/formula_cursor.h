#pragma once

#include <cstddef>
#include <string_view>

#include "core/ascii.h"
#include "core/framework.h"
#include "model/formula/syntax/name_tables.h"

/// A position in a formula's text. It is a value: a scanner tries a form on a copy and assigns that back.
class tsFormulaCursor {
public:
    /// The text ends at its first zero unit.
    explicit tsFormulaCursor(std::wstring_view text) : rest_(text.substr(0, text.find(L'\0'))) {}

    [[nodiscard]] bool AtEnd() const { return rest_.empty(); }
    /// What is left, as it was typed.
    [[nodiscard]] std::wstring_view Rest() const { return rest_; }
    /// A normalised character; 0 past the end.
    [[nodiscard]] wchar_t Peek(size_t ahead = 0) const {
        if (ahead >= rest_.size()) return L'\0';
        return has_substitutes_ ? NormalizeFormulaChar(rest_[ahead]) : ToAsciiUpper(rest_[ahead]);
    }

    /// Steps over `count` characters and answers them as they were typed.
    std::wstring_view Take(size_t count = 1) {
        const std::wstring_view taken = rest_.substr(0, count);
        rest_.remove_prefix(taken.size());
        return taken;
    }

    /// Steps over the next character if it normalises to `unit`.
    bool Accept(wchar_t unit) { return Peek() == unit && !Take().empty(); }

    /// Whether one of the host's keywords comes next, exactly as the host spells it.
    [[nodiscard]] bool MatchesKeyword(std::wstring_view keyword) const {
        return !keyword.empty() && keyword.size() <= kMaxKeywordLength && rest_.starts_with(keyword);
    }
    bool AcceptKeyword(std::wstring_view keyword) {
        return MatchesKeyword(keyword) && !Take(keyword.size()).empty();
    }

private:
    static constexpr size_t kMaxKeywordLength = 4;

    std::wstring_view rest_;
    bool has_substitutes_ = HasFormulaSubstitutes();
};
