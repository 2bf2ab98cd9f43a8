#include "devhost/host_texts.h"

#include <deque>
#include <string>
#include <vector>

namespace devhost {
namespace {

/// A slot that is given up keeps the memory of a text up to this length for the next one.
constexpr size_t kLongestKeptText = 255;

/// Holds one text after another.
struct Slot {
    std::wstring characters;
    uint32_t number = 0;  ///< Of its present text; 0 while it has none.
};

/// A deque, because short texts lie within their slots, and records point to them.
std::deque<Slot> gSlots;
std::vector<uint32_t> gFreeSlots;
uint32_t gLastNumber = 0;

uint32_t NumberOf(const HostText& text) {
    return text.host_words[0];
}

uint32_t SlotIndexOf(const HostText& text) {
    return text.host_words[1];
}

/// Null for a cleared or released record.
Slot* FindSlot(const HostText& text) {
    if (NumberOf(text) == 0 || SlotIndexOf(text) >= gSlots.size()) return nullptr;
    Slot& slot = gSlots[SlotIndexOf(text)];
    return slot.number == NumberOf(text) ? &slot : nullptr;
}

uint32_t TakeFreeSlot() {
    if (gFreeSlots.empty()) {
        gSlots.emplace_back();
        return static_cast<uint32_t>(gSlots.size() - 1);
    }
    const uint32_t index = gFreeSlots.back();
    gFreeSlots.pop_back();
    return index;
}

HostText RecordOf(const Slot& slot, uint32_t index) {
    return {static_cast<int32_t>(slot.characters.size()), slot.characters.c_str(), {slot.number, index}};
}

}  // namespace

HostText NewText(std::wstring_view characters) {
    const uint32_t index = TakeFreeSlot();
    Slot& slot = gSlots[index];
    slot.characters = characters;
    slot.number = ++gLastNumber;
    return RecordOf(slot, index);
}

void SetText(HostText& text, std::wstring_view characters) {
    Slot* slot = FindSlot(text);
    if (slot) slot->characters = characters;
    text = slot ? RecordOf(*slot, SlotIndexOf(text)) : NewText(characters);
}

void DisposeText(const HostText& text) {
    Slot* slot = FindSlot(text);
    if (!slot) return;
    slot->number = 0;
    slot->characters.clear();
    if (slot->characters.capacity() > kLongestKeptText) slot->characters.shrink_to_fit();
    gFreeSlots.push_back(SlotIndexOf(text));
}

std::wstring_view TextOf(const HostText& text) {
    const Slot* slot = FindSlot(text);
    return slot ? slot->characters : std::wstring_view();
}

HostText Refreshed(const HostText& text) {
    const Slot* slot = FindSlot(text);
    return slot ? RecordOf(*slot, SlotIndexOf(text)) : HostText{};
}

bool IsSameText(const HostText& first, const HostText& second) {
    return NumberOf(first) == NumberOf(second);
}

size_t CountLiveTexts() {
    return gSlots.size() - gFreeSlots.size();
}

}  // namespace devhost
