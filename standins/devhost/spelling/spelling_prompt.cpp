/*
 * Asks about one unknown word in a form, filled beforehand with suggestions from the spell
 * checker, and turns the buttons pressed into an answer.
 */
#include "devhost/spelling/spelling_prompt.h"

#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/spelling/spelling.h"

namespace devhost {

std::optional<std::wstring> AskSpelling(Host& host, const std::wstring& word) {
    Spelling& spelling = host.Get<Spelling>();
    const auto prepare = [&](Form& form) {
        FormObject& list = form.At(L"vAlternatives");
        for (const std::wstring& text : spelling.AlternativesTo(word))
            list.elements.push_back({.text = text});
        // One when there are suggestions, the first of which also goes into the answer field
        // below; zero when there are none.
        list.number = !list.elements.empty();
        form.At(L"vWord").text = word;
        form.At(L"vAnswer").text = list.elements.empty() ? word : list.elements.front().text;
    };
    // Stays the word itself unless `bChange` is pressed, so a learnt word goes back unaltered.
    std::wstring answer = word;
    const auto handle = [&](Form& form, const Form::Step& step) {
        const FormObject& list = form.At(L"vAlternatives");
        std::wstring& typed = form.At(L"vAnswer").text;
        if (step.object == L"vAlternatives") typed = list.ElementAt(static_cast<int64_t>(list.number)).text;
        if (step.object == L"bChange") answer = typed;
        if (step.object == L"bLearn") spelling.LearnWord(word.c_str(), false);
        return step.closing;
    };
    if (!host.Get<Forms>().Ask(L"HostSpelling", prepare, handle)) return std::nullopt;
    return answer;
}

}  // namespace devhost
