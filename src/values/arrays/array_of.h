#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "values/arrays/array_value.h"

namespace oldpack {

/// The storage of a value array. `Element` is a plain datum, or a `std::unique_ptr` to a value.
template <class Element>
class VArrayOf : public VArrayValue {
public:
    int32_t GetCount() const final { return static_cast<int32_t>(elements_.size()); }

    /// Valid until the count changes. Writing through it does not sort.
    [[nodiscard]] std::span<Element> Elements() { return elements_; }
    [[nodiscard]] std::span<const Element> Elements() const { return elements_; }

    void Reverse() override { std::reverse(elements_.begin(), elements_.end()); }

    void Reorder(std::span<const uint32_t> positions) final {
        if (positions.size() != elements_.size()) return;
        std::vector<Element> reordered;
        reordered.reserve(positions.size());
        for (const uint32_t position : positions) reordered.push_back(std::move(elements_[position]));
        elements_ = std::move(reordered);
    }

protected:
    explicit VArrayOf(int32_t count) : elements_(std::max(count, 0)) {}
    VArrayOf(const VArrayOf& other) : VArrayValue(other) { CopySlots(other); }
    VArrayOf& operator=(const VArrayOf& other) {
        if (this != &other) CopySlots(other);
        VArrayValue::operator=(other);
        return *this;
    }

    /// Null when `index` names no element.
    [[nodiscard]] const Element* Find(int32_t index) const {
        return NormalizeIndex(index) ? &elements_[index - 1] : nullptr;
    }
    [[nodiscard]] Element* Find(int32_t index) {
        return const_cast<Element*>(std::as_const(*this).Find(index));
    }

    /// The index of the first element on the way of `search` that `matches`.
    template <class Matches>
    [[nodiscard]] int32_t Scan(VArraySearch search, Matches matches) const {
        for (int32_t index = search.start; index >= 1 && index <= GetCount();
             index += search.forward ? 1 : -1) {
            if (matches(elements_[index - 1])) return index;
        }
        return kNotFound;
    }

    /// `compare` answers 0 for the element looked for, and a positive number for one that comes after it.
    template <class Compare>
    [[nodiscard]] int32_t Halve(Compare compare) const {
        for (int32_t low = 0, high = GetCount() - 1; low <= high;) {
            const int32_t middle = low + (high - low) / 2;
            const int32_t order = compare(elements_[middle]);
            if (order == 0) return middle + 1;
            if (order > 0) {
                high = middle - 1;
            } else {
                low = middle + 1;
            }
        }
        return kNotFound;
    }

    /// FindValue for elements that `Less` orders. A NaN matches nothing.
    template <class Less>
    [[nodiscard]] int32_t FindOrdered(const Element& wanted, VArraySearch search, Less less) const {
        if (CanHalve(search)) {
            return Halve([&](const Element& held) {
                return held == wanted ? 0 : less(wanted, held) ? 1 : -1;
            });
        }
        return Scan(search, [&](const Element& held) {
            switch (search.mode) {
                case FindMode::kGreaterOrEqual: return less(wanted, held) || held == wanted;
                case FindMode::kGreater: return less(wanted, held);
                case FindMode::kEqual: return held == wanted;
                case FindMode::kLess: return less(held, wanted);
                case FindMode::kLessOrEqual: return less(held, wanted) || held == wanted;
            }
            return false;
        });
    }

    void Resize(int32_t count) final { elements_.resize(count); }

    void MoveSlots(int32_t from, int32_t to, int32_t count) override {
        const auto source = elements_.begin() + from;
        const auto target = elements_.begin() + to;
        const auto empty = [] { return Element{}; };
        if (to < from) {
            std::generate(std::move(source, source + count, target), source + count, empty);
        } else {
            std::generate(source, std::move_backward(source, source + count, target + count), empty);
        }
    }

    void CopySlots(const VArrayValue& same_kind) final {
        const std::vector<Element>& others = static_cast<const VArrayOf&>(same_kind).elements_;
        if constexpr (std::is_copy_constructible_v<Element>) {
            elements_ = others;
        } else {
            elements_.clear();
            for (const Element& other : others) {
                VValue* clone = other ? other->Clone().release() : nullptr;
                elements_.emplace_back(static_cast<typename Element::pointer>(clone));
            }
        }
    }

private:
    std::vector<Element> elements_;
};

}  // namespace oldpack
