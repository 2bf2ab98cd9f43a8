/*
 * Keeps ids and texts in two parallel vectors, so that a form can show the texts and turn a chosen
 * item back into an id. `Add` and `Remove` change both vectors together, which the lookups by
 * index depend on. Items count from 1 and indexes from 0.
 */
#include "dialogs/styles/id_choices.h"

#include <algorithm>

#include "host/plugin_strings.h"
#include "model/styles/text_list.h"

void tsIdChoices::Add(uint16_t id, std::wstring text) {
    ids_.push_back(id);
    texts_.push_back(std::move(text));
}

void tsIdChoices::AddStringList(int16_t list) {
    // Ids follow the position in the string list, not the item: after an earlier "none" entry, the
    // first string has id 1 but is item 2.
    for (uint16_t id = 1; std::wstring & text : gResourceChainFile->GetStringList(list))
        Add(id++, std::move(text));
}

void tsIdChoices::AddEntries(const tsTextList& entries, Order order) {
    // The pointers lead into `entries`, so sorting copies no texts; equal texts keep the order in
    // which the entries came.
    std::vector<std::pair<uint16_t, const VText*>> ordered;
    for (const auto& [id, text] : entries.GetEntries()) ordered.emplace_back(id, &text);
    if (order == Order::kOfTexts) {
        std::ranges::stable_sort(ordered, [](const auto& a, const auto& b) {
            return a.second->CompareTextNoWildcard(*b.second) < 0;
        });
    }
    for (const auto& [id, text] : ordered) Add(id, text->ToWide());
}

void tsIdChoices::Remove(int32_t item) {
    // An item out of range is ignored. Item 1 erases index 0.
    if (!IdAt(item)) return;
    ids_.erase(ids_.begin() + (item - 1));
    texts_.erase(texts_.begin() + (item - 1));
}

std::optional<uint16_t> tsIdChoices::IdAt(int32_t item) const {
    return item >= 1 && item <= GetCount() ? std::optional(ids_[item - 1]) : std::nullopt;
}

std::wstring tsIdChoices::TextAt(int32_t item) const {
    return IdAt(item) ? texts_[item - 1] : std::wstring();
}

int32_t tsIdChoices::ItemOfId(uint16_t id) const {
    const auto found = std::ranges::find(ids_, id);
    return found == ids_.end() ? 0 : static_cast<int32_t>(found - ids_.begin()) + 1;
}

int32_t tsIdChoices::ItemOfText(std::wstring_view text) const {
    const VText wanted(text);
    const auto found = std::ranges::find_if(
        texts_, [&](const std::wstring& held) { return wanted.CompareTextNoWildcard(held) == 0; });
    return found == texts_.end() ? 0 : static_cast<int32_t>(found - texts_.begin()) + 1;
}
