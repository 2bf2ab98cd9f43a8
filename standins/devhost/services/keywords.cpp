#include "devhost/encoding.h"
#include "devhost/service_table.h"
#include "devhost/services/stateless.h"

namespace devhost {
namespace {

const wchar_t* Spelling(HostToken token) {
    switch (token) {
        case HostToken::kTableOpen: return L"[";
        case HostToken::kTableClose: return L"]";
        case HostToken::kIndexOpen: return L"{";
        case HostToken::kIndexClose: return L"}";
        case HostToken::kFormulaPrefix: return L":=";
        // Not "<>", which a formula needs as an operator.
        case HostToken::kInterprocessPrefix: return L"\u25CA";
    }
    return nullptr;
}

void GetToken(ServiceRecord& record) {
    const wchar_t* spelling = Spelling(static_cast<HostToken>(record.param1));
    record.name = ToCounted(spelling ? spelling : L"");
    if (!spelling) record.error = kServiceFailed;
}

/// Without regard to case; the first "@" of the second text stands for any ending. Answers 0 for equal,
/// 1 when the first text comes after the second, and 2 when it comes before.
void CompareTexts(ServiceRecord& record) {
    const auto text = [](int64_t address, int64_t length) {
        return Decode({ParamAddress<const char>(address), static_cast<size_t>(length)}, Encoding::kMacRoman);
    };
    std::wstring first = text(record.param1, record.param3);
    std::wstring second = text(record.param2, record.param4);
    if (const size_t wildcard = second.find(L'@'); wildcard != std::wstring::npos) {
        first = first.substr(0, wildcard);
        second.resize(wildcard);
    }
    const NameOrder less;
    record.param1 = less(second, first) ? 1 : less(first, second) ? 2 : 0;
}

}  // namespace

void AddKeywordServices(ServiceTable& services) {
    services.Add(Service::kGetHostToken, GetToken);
    services.Add(Service::kCompareTexts, CompareTexts);
    // The host has no table of localised texts.
    services.AddWide(Service::kGetLocalizedText,
                     [](WideServiceRecord& record) { record.main.error = kServiceFailed; });
}

}  // namespace devhost
