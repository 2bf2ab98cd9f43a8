#pragma once

#include <memory>
#include <string>

#include "abi/spelling.h"

namespace oldpack {

class VArrayString;

/// The host's spell-checking component, or null. It lives as long as the framework's services.
inline IHostSpellChecker* gSpellChecker = nullptr;

/// An editor's text, as it is lent to the host's spell checker.
class VNLSAPISpellCheckerCom {
public:
    /// A part of the text. Each subclass says whether it counts from 0 or from 1, and includes `last`.
    struct Bounds {
        uint32_t first = 0;
        uint32_t last = 0;
    };

    virtual ~VNLSAPISpellCheckerCom() = default;

    [[nodiscard]] virtual Bounds GetTextBounds() const = 0;
    [[nodiscard]] virtual std::wstring GetText(Bounds bounds) const = 0;
    virtual bool ReplaceText(std::wstring_view text, Bounds bounds) = 0;
    virtual void SelectRange(Bounds) {}
    virtual void BeginCheck() {}
    virtual void EndCheck(bool /*flag*/) {}
    virtual void Notify(uintptr_t /*first_word*/, uintptr_t /*second_word*/) {}
};

/// The host's spell checker, attached to a text for as long as this object lives. Without a component in the
/// host, nothing is done and the answers are false, 0 or empty. Flags and options are the host's.
class VNLSAPISpellChecker {
public:
    [[nodiscard]] static bool IsAvailable() { return gSpellChecker != nullptr; }
    /// Lets go of the host's component when the plug-in stops.
    static void Shutdown();

    /// `text` may be null, or else outlives this object.
    explicit VNLSAPISpellChecker(VNLSAPISpellCheckerCom* text);
    VNLSAPISpellChecker(const VNLSAPISpellChecker&) = delete;
    VNLSAPISpellChecker& operator=(const VNLSAPISpellChecker&) = delete;
    ~VNLSAPISpellChecker();

    // Checking, which needs a text that the host has accepted.

    /// The host may show a dialog, and correct the text.
    void Check();
    bool CheckRange(uint32_t first, uint32_t last);
    bool CheckAll();

    void GetSuggestions(const std::wstring& word, VArrayString& suggestions, bool flag);
    void LearnWord(const std::wstring& word, bool flag);
    void IgnoreWord(const std::wstring& word, bool flag);
    uintptr_t CallOption(uintptr_t first, uintptr_t second, uintptr_t third);
    bool SetOption(uint32_t option);

private:
    /// How the host reaches the text; null unless it has accepted that.
    std::unique_ptr<INLSAPISpellCheckerComBridge> bridge_;
};

}  // namespace oldpack
