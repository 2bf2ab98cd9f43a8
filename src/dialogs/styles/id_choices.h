#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class tsTextList;

/// The items of a list or a pop-up, each of which stands for an id. Items count from 1.
class tsIdChoices {
public:
    enum class Order { kOfIds, kOfTexts };

    void Add(uint16_t id, std::wstring text);
    /// Adds one of the plug-in's string lists, whose items stand for their numbers.
    void AddStringList(int16_t list);
    void AddEntries(const tsTextList& entries, Order order = Order::kOfIds);
    void Remove(int32_t item);

    [[nodiscard]] const std::vector<std::wstring>& GetTexts() const { return texts_; }
    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(ids_.size()); }
    [[nodiscard]] std::optional<uint16_t> IdAt(int32_t item) const;
    /// The item's text; empty where there is none.
    [[nodiscard]] std::wstring TextAt(int32_t item) const;
    /// The item that stands for the id; 0 for none.
    [[nodiscard]] int32_t ItemOfId(uint16_t id) const;
    /// The item with the text; 0 for none. Case does not matter, and "@" is no wildcard.
    [[nodiscard]] int32_t ItemOfText(std::wstring_view text) const;

private:
    std::vector<uint16_t> ids_;
    std::vector<std::wstring> texts_;
};
