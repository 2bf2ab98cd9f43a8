#include "devhost/host_texts.h"

#include <string>
#include <unordered_map>

namespace devhost {
namespace {

std::unordered_map<uint32_t, std::wstring> gTexts;
uint32_t gLastNumber = 0;

uint32_t NumberOf(const HostText& text) {
    return text.host_words[0];
}

HostText RecordOf(uint32_t number, const std::wstring& characters) {
    return {static_cast<int32_t>(characters.size()), characters.c_str(), {number, 0}};
}

}  // namespace

HostText NewText(std::wstring_view characters) {
    const uint32_t number = ++gLastNumber;
    return RecordOf(number, gTexts[number] = characters);
}

void SetText(HostText& text, std::wstring_view characters) {
    const auto found = gTexts.find(NumberOf(text));
    text = found == gTexts.end() ? NewText(characters) : RecordOf(found->first, found->second = characters);
}

void DisposeText(const HostText& text) {
    gTexts.erase(NumberOf(text));
}

std::wstring_view TextOf(const HostText& text) {
    const auto found = gTexts.find(NumberOf(text));
    return found == gTexts.end() ? std::wstring_view() : found->second;
}

HostText Refreshed(const HostText& text) {
    const auto found = gTexts.find(NumberOf(text));
    return found == gTexts.end() ? HostText{} : RecordOf(found->first, found->second);
}

bool IsSameText(const HostText& first, const HostText& second) {
    return NumberOf(first) == NumberOf(second);
}

size_t CountLiveTexts() {
    return gTexts.size();
}

}  // namespace devhost
