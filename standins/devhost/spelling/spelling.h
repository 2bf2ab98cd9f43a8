#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "abi/spelling.h"
#include "devhost/encoding.h"

namespace devhost {

class ServiceTable;

/// The host's spell checker, which knows a few hundred English words. A word is a run of letters and digits.
/// It passes over those with a digit, and those in capitals, so that formulas are left alone.
class Spelling final : public IHostSpellChecker {
public:
    /// Answers what is to stand for an unknown word; nothing ends the check.
    using Prompt = std::function<std::optional<std::wstring>(const std::wstring& word)>;

    Spelling();
    void AddServices(ServiceTable& services);

    /// The known words that are at most two slips away, the nearest first.
    [[nodiscard]] std::vector<std::wstring> AlternativesTo(const std::wstring& word) const;

    /// Refuses a second text.
    bool Attach(INLSAPISpellCheckerComBridge* bridge) override;
    void Run() override;
    /// `CheckRange` and `CheckAll` answer whether all words are known.
    bool CheckRange(uint32_t first, uint32_t last) override;
    bool CheckAll() override;
    void PrepareAlternatives(const wchar_t* word, bool flag) override;
    bool NextAlternative(wchar_t* buffer, uint32_t buffer_size) override;
    void LearnWord(const wchar_t* word, bool /*flag*/) override { known_.emplace(word); }
    /// Takes the word for known until the plug-in stops. Unlike a learnt word, it is never suggested.
    void IgnoreWord(const wchar_t* word, bool /*flag*/) override { ignored_.emplace(word); }
    /// The checker has no options.
    uintptr_t CallOption(uintptr_t, uintptr_t, uintptr_t) override { return 0; }
    bool SetOption(uint32_t) override { return false; }
    void Shutdown() override {
        ignored_.clear();
        if (when_released) when_released();
    }

    /// Asks for a correction. Without a prompt, a check changes nothing.
    Prompt prompt;
    /// Runs when the plug-in gives the checker back.
    std::function<void()> when_released;

private:
    /// The first unknown word at or after the offset, as a part of `text`; empty when there is none.
    [[nodiscard]] std::wstring_view FindUnknownWord(std::wstring_view text, size_t offset) const;
    [[nodiscard]] std::wstring Read(uint32_t first, uint32_t last) const;
    /// Moves the offset behind the word. False when the check is over.
    bool CorrectNextWord(size_t& offset);

    std::set<std::wstring, NameOrder> known_;
    std::set<std::wstring, NameOrder> ignored_;
    std::deque<std::wstring> alternatives_;
    INLSAPISpellCheckerComBridge* text_ = nullptr;
};

}  // namespace devhost
