/*
 * Keeps the items in a linked list, with a hash map from each item to its node and an index that
 * is built when an item is asked for by number. Walks share ownership of this state and are
 * counted in it. While one runs, removed nodes are only emptied, so that its position stays valid,
 * and the last walk to end erases them. Serial numbers let a walk tell later additions apart.
 */
#include "views/frames/walk_list.h"

#include <unordered_map>
#include <vector>

namespace oldpack {

struct VWalkListBase::State {
    using Position = std::list<Node>::iterator;

    /// A node that a walk may be standing on stays, emptied, until the last walk ends.
    void Retire(Position node) {
        index.clear();
        if (walks == 0) {
            nodes.erase(node);
            return;
        }
        node->item = nullptr;
        retired.push_back(node);
    }

    std::list<Node> nodes;
    std::unordered_map<const void*, Position> positions;
    std::vector<Position> retired;
    /// The items in order, when it has as many as the list.
    std::vector<void*> index;
    uint64_t next_serial = 0;
    int walks = 0;
};

size_t VWalkListBase::Count() const {
    return state_ ? state_->positions.size() : 0;
}

void VWalkListBase::Clear() {
    if (!state_) return;
    for (const auto& [item, node] : state_->positions) state_->Retire(node);
    state_->positions.clear();
}

bool VWalkListBase::InsertItem(void* item, const void* before) {
    // Null is refused because a null item marks a removed node.
    if (!item || ContainsItem(item)) return false;
    if (!state_) state_ = std::make_shared<State>();
    State& state = *state_;

    const auto successor = state.positions.find(before);
    const bool appends = successor == state.positions.end();
    // A complete index stays complete: with 3 items and 3 entries, both grow to 4. After a removal
    // it is empty, so it waits for `ItemAt` to rebuild it.
    if (appends && state.index.size() == Count()) {
        state.index.push_back(item);
    } else {
        state.index.clear();
    }
    const Node node{item, state.next_serial++};
    state.positions.emplace(item, state.nodes.insert(appends ? state.nodes.end() : successor->second, node));
    return true;
}

bool VWalkListBase::RemoveItem(const void* item) {
    if (!ContainsItem(item)) return false;
    state_->Retire(state_->positions.extract(item).mapped());
    return true;
}

bool VWalkListBase::ContainsItem(const void* item) const {
    return state_ && state_->positions.contains(item);
}

void* VWalkListBase::ItemAt(size_t index) const {
    if (index >= Count()) return nullptr;
    if (state_->index.empty()) {
        for (const Node& node : state_->nodes) {
            if (node.item) state_->index.push_back(node.item);
        }
    }
    return state_->index[index];
}

VWalkListBase::Walk::Walk(const VWalkListBase& list, bool backward, const void* after)
    : state_(list.state_), backward_(backward) {
    // A list that never held an item has no state, and the walk is at its end from the start.
    if (!state_) return;
    ++state_->walks;
    serial_limit_ = state_->next_serial;
    // From the end position, the first step leads to the first node, or to the last when walking
    // backward.
    const auto start = after ? state_->positions.find(after) : state_->positions.end();
    node_ = start == state_->positions.end() ? state_->nodes.end() : start->second;
    Advance();
}

VWalkListBase::Walk::~Walk() {
    if (!state_ || --state_->walks > 0) return;
    for (const State::Position node : state_->retired) state_->nodes.erase(node);
    state_->retired.clear();
}

// The list is walked as a ring: its end lies between the last node and the first.
void VWalkListBase::Walk::Advance() {
    std::list<Node>& nodes = state_->nodes;
    do {
        if (backward_) {
            node_ = node_ == nodes.begin() ? nodes.end() : std::prev(node_);
        } else {
            node_ = node_ == nodes.end() ? nodes.begin() : std::next(node_);
        }
    } while (node_ != nodes.end() && (!node_->item || node_->serial >= serial_limit_));
    // Kept as a copy, so removing the current item does not make the walk look finished.
    item_ = node_ == nodes.end() ? nullptr : node_->item;
}

}  // namespace oldpack
