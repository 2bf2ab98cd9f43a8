/*
 * Stores only the lines that are hidden or have their own size, in a treap ordered by line, and
 * counts all others at the default size. A node's line number is not stored but follows from the
 * line counts summed on the way to it. Edits split the tree at a line, correct the gap at the
 * start of the upper part and join the parts again. Queries walk down from the root and add up the
 * totals of what they pass. Lines count from 1, and default lines after the last special one
 * appear nowhere in the tree.
 */
#include "views/grid/line_sizes.h"

#include <algorithm>
#include <utility>

namespace oldpack {

/// Sums over a run of consecutive lines.
struct VLineSizes::Totals {
    // Special and default lines together.
    int64_t lines = 0;
    int64_t size = 0;         ///< Of the special lines alone.
    int64_t zoomed_size = 0;  ///< Likewise.
    int32_t special = 0;      ///< Lines that are hidden or have their own size.
    int32_t hidden = 0;

    Totals operator+(const Totals& other) const {
        return {lines + other.lines, size + other.size, zoomed_size + other.zoomed_size,
                special + other.special, hidden + other.hidden};
    }
};

/// A treap node: one special line and the default lines before it. Nodes hold distances and not line
/// numbers, so that inserting or deleting lines changes one path only.
struct VLineSizes::Node {
    Tree before;
    Tree after;
    Totals totals;  ///< Of the whole subtree.
    // Default lines between the previous special line and this one.
    int32_t gap = 0;
    int32_t size = 0;
    int32_t zoomed_size = 0;
    // No node has a higher priority than its parent, which keeps the tree shallow on average.
    uint32_t priority = 0;
    bool hidden = false;

    static Totals TotalsOf(const Tree& tree) { return tree ? tree->totals : Totals{}; }
    [[nodiscard]] Totals Own() const { return {int64_t{gap} + 1, size, zoomed_size, 1, hidden ? 1 : 0}; }
    // Needs correct totals in both children, so changes are carried from the bottom up.
    void Update() { totals = TotalsOf(before) + Own() + TotalsOf(after); }

    /// Separates the nodes of the lines up to `last` from the others. The default lines between the
    /// two halves stay with the first node of the second.
    static std::pair<Tree, Tree> Split(Tree tree, int64_t last) {
        if (!tree) return {};
        // Counted from the start of this subtree, which is why `last` is reduced by it on the way
        // into `after`.
        const int64_t line = TotalsOf(tree->before).lines + tree->Own().lines;
        const bool goes_first = line <= last;
        Tree& child = goes_first ? tree->after : tree->before;
        auto [first, second] = Split(std::move(child), goes_first ? last - line : last);
        child = std::move(goes_first ? first : second);
        tree->Update();
        (goes_first ? first : second) = std::move(tree);
        return {std::move(first), std::move(second)};
    }

    // All lines of `first` must come before those of `second`. The root with the higher priority
    // stays on top, and gaps remain valid because they count from the end of `first`.
    static Tree Join(Tree first, Tree second) {
        if (!first || !second) return std::move(first ? first : second);
        if (first->priority > second->priority) {
            first->after = Join(std::move(first->after), std::move(second));
            first->Update();
            return first;
        }
        second->before = Join(std::move(first), std::move(second->before));
        second->Update();
        return second;
    }

    /// Adds default lines at the start of a tree, or takes them away.
    static void Shift(const Tree& tree, int64_t lines) {
        // The first node holds the gap, and each node on the way down to it has those lines in its
        // totals. An empty tree has nothing to change.
        for (Node* node = tree.get(); node; node = node->before.get()) {
            node->totals.lines += lines;
            if (!node->before) node->gap = static_cast<int32_t>(node->gap + lines);
        }
    }
};

VLineSizes::VLineSizes(int32_t default_size) : default_size_(default_size) {}

VLineSizes::~VLineSizes() = default;

void VLineSizes::SetZoomFactor(double factor) {
    if (factor == zoom_factor_) return;
    zoom_factor_ = factor;
    Rezoom(root_.get());
}

int32_t VLineSizes::Zoomed(int32_t size, Zoom zoom) const {
    // Rounded down for each line, so a zoomed total is the sum of whole sizes: at factor 1.25, two
    // lines of 17 make 21 + 21 = 42.
    return zoom == Zoom::kZoomed ? static_cast<int32_t>(size * zoom_factor_) : size;
}

void VLineSizes::SetSize(int32_t line, int32_t size) {
    Replace(line, NewNode(size, false));
}

void VLineSizes::SetHidden(int32_t line) {
    Replace(line, NewNode(0, true));
}

void VLineSizes::Reset(int32_t line) {
    Replace(line, nullptr);
}

void VLineSizes::Insert(int32_t before, int32_t count) {
    auto [kept, moved] = Node::Split(std::move(root_), before - 1);
    Node::Shift(moved, count);
    root_ = Node::Join(std::move(kept), std::move(moved));
}

void VLineSizes::Delete(int32_t first, int32_t count) {
    auto [head, moved] = Node::Split(std::move(root_), int64_t{first} + count - 1);
    auto [kept, dropped] = Node::Split(std::move(head), first - 1);
    Node::Shift(moved, Node::TotalsOf(dropped).lines - count);
    root_ = Node::Join(std::move(kept), std::move(moved));
}

int64_t VLineSizes::SizeUpTo(int32_t last, Zoom zoom) const {
    return SizeOf(TotalsUpTo(last), zoom);
}

int32_t VLineSizes::CountHiddenUpTo(int32_t last) const {
    return TotalsUpTo(last).hidden;
}

int64_t VLineSizes::LineAt(int64_t position, Zoom zoom) const {
    if (position < 0) return 0;
    Totals passed;  // The lines that end at or before the position, up to the last special one.
    int64_t next_special = INT64_MAX;
    for (const Node* node = root_.get(); node;) {
        const Totals through = passed + Node::TotalsOf(node->before) + node->Own();
        if (SizeOf(through, zoom) <= position) {
            passed = through;
            node = node->after.get();
        } else {
            // This special line ends after the position, so the answer can't lie beyond it.
            next_special = through.lines;
            node = node->before.get();
        }
    }
    const int32_t default_size = GetDefaultSize(zoom);
    // Without a default size only special lines take up space, and the division below is
    // impossible.
    if (default_size <= 0) return next_special == INT64_MAX ? 0 : next_special;
    return std::min(passed.lines + (position - SizeOf(passed, zoom)) / default_size + 1, next_special);
}

void VLineSizes::Replace(int32_t line, Tree node) {
    auto [head, tail] = Node::Split(std::move(root_), line);
    // `dropped` is the node of this very line, or empty if the line had the default size.
    auto [kept, dropped] = Node::Split(std::move(head), line - 1);
    if (node) {
        node->gap = static_cast<int32_t>(line - 1 - Node::TotalsOf(kept).lines);
        node->Update();
    }
    Node::Shift(tail, Node::TotalsOf(dropped).lines - Node::TotalsOf(node).lines);
    root_ = Node::Join(Node::Join(std::move(kept), std::move(node)), std::move(tail));
}

VLineSizes::Tree VLineSizes::NewNode(int32_t size, bool hidden) {
    constexpr uint64_t kLehmerFactor = 48271;
    constexpr uint64_t kLehmerModulus = 0x7FFFFFFF;
    // The next of a repeatable pseudo-random sequence. The product needs 64 bits.
    priority_seed_ = static_cast<uint32_t>(priority_seed_ * kLehmerFactor % kLehmerModulus);

    auto node = std::make_unique<Node>();
    node->size = size;
    node->zoomed_size = Zoomed(size, Zoom::kZoomed);
    node->hidden = hidden;
    node->priority = priority_seed_;
    return node;
}

VLineSizes::Totals VLineSizes::TotalsUpTo(int32_t last) const {
    Totals passed;
    for (const Node* node = root_.get(); node;) {
        const Totals through = passed + Node::TotalsOf(node->before) + node->Own();
        const bool included = through.lines <= last;
        if (included) passed = through;
        node = (included ? node->after : node->before).get();
    }
    passed.lines = last;
    return passed;
}

int64_t VLineSizes::SizeOf(const Totals& totals, Zoom zoom) const {
    // Hidden lines count as special with size 0, so they add nothing here.
    return (zoom == Zoom::kZoomed ? totals.zoomed_size : totals.size) +
           (totals.lines - totals.special) * GetDefaultSize(zoom);
}

void VLineSizes::Rezoom(Node* node) const {
    if (!node) return;
    // Children come first, because `Update` adds up their new totals.
    Rezoom(node->before.get());
    Rezoom(node->after.get());
    node->zoomed_size = Zoomed(node->size, Zoom::kZoomed);
    node->Update();
}

}  // namespace oldpack
