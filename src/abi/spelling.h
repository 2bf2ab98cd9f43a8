#pragma once

// The host's spell checker, which Service::kGetSpellChecker answers, and its way back to a text.
//
// Both sides call by position in the table of virtual functions: their order is fixed, and no destructor may
// come before them. Texts are zero-terminated, and buffer sizes count bytes.

#include <cstdint>

/// A text that is being checked. Positions count as its `GetTextBounds` does.
class INLSAPISpellCheckerComBridge {
public:
    virtual bool ReplaceText(const wchar_t* text, uint32_t first, uint32_t last) = 0;
    virtual void SelectRange(uint32_t first, uint32_t last) = 0;
    virtual void GetTextBounds(uint32_t* first, uint32_t* last) = 0;
    virtual void GetText(uint32_t first, uint32_t last, wchar_t* buffer, uint32_t buffer_size) = 0;
    virtual void BeginCheck() = 0;
    virtual void EndCheck(bool flag) = 0;
    virtual void Notify(uintptr_t first_word, uintptr_t second_word) = 0;
    virtual ~INLSAPISpellCheckerComBridge() = default;
};

class IHostSpellChecker {
public:
    /// False when it refuses the text. Null detaches.
    virtual bool Attach(INLSAPISpellCheckerComBridge* bridge) = 0;
    /// Goes through the attached text with the user.
    virtual void Run() = 0;
    virtual bool CheckRange(uint32_t first, uint32_t last) = 0;
    virtual bool CheckAll() = 0;
    virtual void PrepareAlternatives(const wchar_t* word, bool flag) = 0;
    /// False when there is no more.
    virtual bool NextAlternative(wchar_t* buffer, uint32_t buffer_size) = 0;
    virtual void LearnWord(const wchar_t* word, bool flag) = 0;
    virtual void IgnoreWord(const wchar_t* word, bool flag) = 0;
    virtual uintptr_t CallOption(uintptr_t first, uintptr_t second, uintptr_t third) = 0;
    virtual bool SetOption(uint32_t option) = 0;
    /// Once, when the plug-in stops.
    virtual void Shutdown() = 0;

protected:
    ~IHostSpellChecker() = default;
};
