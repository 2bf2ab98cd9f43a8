#include "text/spell_checker.h"

#include <utility>

#include "host/engine/incoming_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

constexpr size_t kLongestSuggestion = 256;

class VNLSAPISpellCheckerComBridge final : public INLSAPISpellCheckerComBridge {
public:
    explicit VNLSAPISpellCheckerComBridge(VNLSAPISpellCheckerCom& text) : text_(text) {}

    bool ReplaceText(const wchar_t* text, uint32_t first, uint32_t last) override {
        bool is_replaced = false;
        Attempt([&] { is_replaced = text_.ReplaceText(text ? text : L"", {first, last}); });
        return is_replaced;
    }
    void SelectRange(uint32_t first, uint32_t last) override {
        Attempt([&] { text_.SelectRange({first, last}); });
    }
    void GetTextBounds(uint32_t* first, uint32_t* last) override {
        VNLSAPISpellCheckerCom::Bounds bounds;
        Attempt([&] { bounds = text_.GetTextBounds(); });
        *first = bounds.first;
        *last = bounds.last;
    }
    void GetText(uint32_t first, uint32_t last, wchar_t* buffer, uint32_t buffer_size) override {
        const size_t room = buffer_size / sizeof(wchar_t);
        if (room == 0) return;
        size_t length = 0;
        Attempt([&] { length = text_.GetText({first, last}).copy(buffer, room - 1); });
        buffer[length] = 0;
    }
    void BeginCheck() override {
        Attempt([&] { text_.BeginCheck(); });
    }
    void EndCheck(bool flag) override {
        Attempt([&] { text_.EndCheck(flag); });
    }
    void Notify(uintptr_t first_word, uintptr_t second_word) override {
        Attempt([&] { text_.Notify(first_word, second_word); });
    }

private:
    VNLSAPISpellCheckerCom& text_;
};

}  // namespace

void VNLSAPISpellChecker::Shutdown() {
    if (IHostSpellChecker* component = std::exchange(gSpellChecker, nullptr)) component->Shutdown();
}

VNLSAPISpellChecker::VNLSAPISpellChecker(VNLSAPISpellCheckerCom* text) {
    if (!text || !gSpellChecker) return;
    bridge_ = std::make_unique<VNLSAPISpellCheckerComBridge>(*text);
    if (!gSpellChecker->Attach(bridge_.get())) bridge_.reset();
}

VNLSAPISpellChecker::~VNLSAPISpellChecker() {
    // Without a bridge, what the host holds is another checker's.
    if (bridge_ && gSpellChecker) gSpellChecker->Attach(nullptr);
}

void VNLSAPISpellChecker::Check() {
    if (bridge_ && gSpellChecker) gSpellChecker->Run();
}

bool VNLSAPISpellChecker::CheckRange(uint32_t first, uint32_t last) {
    return bridge_ && gSpellChecker && gSpellChecker->CheckRange(first, last);
}

bool VNLSAPISpellChecker::CheckAll() {
    return bridge_ && gSpellChecker && gSpellChecker->CheckAll();
}

void VNLSAPISpellChecker::GetSuggestions(const std::wstring& word, VArrayString& suggestions, bool flag) {
    suggestions.Clear();
    if (!gSpellChecker) return;
    gSpellChecker->PrepareAlternatives(word.c_str(), flag);
    wchar_t buffer[kLongestSuggestion + 1] = {};
    while (gSpellChecker->NextAlternative(buffer, sizeof buffer)) {
        buffer[kLongestSuggestion] = 0;
        suggestions.AppendText(buffer);
    }
}

void VNLSAPISpellChecker::LearnWord(const std::wstring& word, bool flag) {
    if (gSpellChecker) gSpellChecker->LearnWord(word.c_str(), flag);
}

void VNLSAPISpellChecker::IgnoreWord(const std::wstring& word, bool flag) {
    if (gSpellChecker) gSpellChecker->IgnoreWord(word.c_str(), flag);
}

uintptr_t VNLSAPISpellChecker::CallOption(uintptr_t first, uintptr_t second, uintptr_t third) {
    return gSpellChecker ? gSpellChecker->CallOption(first, second, third) : 0;
}

bool VNLSAPISpellChecker::SetOption(uint32_t option) {
    return gSpellChecker && gSpellChecker->SetOption(option);
}

}  // namespace oldpack
