#pragma once

#include <cstdint>
#include <memory>

namespace oldpack {

/// Whether a size or a position is wanted as stored or multiplied by the grid's zoom factor.
enum class Zoom : bool { kUnzoomed, kZoomed };

/// The sizes of the lines (columns or rows) along one axis, and the positions that follow from them.
///
/// Only lines that are hidden or have a size of their own take memory. Every operation costs a
/// logarithm of their number, except changing the zoom factor. Lines are counted from 1 and have no
/// end; each line is zoomed on its own, truncating.
class VLineSizes {
public:
    explicit VLineSizes(int32_t default_size);
    ~VLineSizes();

    [[nodiscard]] int32_t GetDefaultSize(Zoom zoom) const { return Zoomed(default_size_, zoom); }
    void SetDefaultSize(int32_t size) { default_size_ = size; }

    [[nodiscard]] double GetZoomFactor() const { return zoom_factor_; }
    void SetZoomFactor(double factor);
    [[nodiscard]] int32_t Zoomed(int32_t size, Zoom zoom) const;

    /// Gives a shown line a size of its own.
    void SetSize(int32_t line, int32_t size);
    /// Makes the line measure 0 and count as hidden.
    void SetHidden(int32_t line);
    /// Makes it a shown line of the default size again.
    void Reset(int32_t line);

    /// Moves the lines from `before` on up by `count`.
    void Insert(int32_t before, int32_t count);
    /// Drops `count` lines from `first` on and moves the following ones down.
    void Delete(int32_t first, int32_t count);

    /// The total size of the lines 1 to `last`.
    [[nodiscard]] int64_t SizeUpTo(int32_t last, Zoom zoom) const;
    /// How many of the lines 1 to `last` are hidden.
    [[nodiscard]] int32_t CountHiddenUpTo(int32_t last) const;
    /// The line that covers a position, which is never one of size 0; 0 when there is none.
    [[nodiscard]] int64_t LineAt(int64_t position, Zoom zoom) const;

private:
    struct Totals;
    struct Node;
    using Tree = std::unique_ptr<Node>;

    void Replace(int32_t line, Tree node);
    [[nodiscard]] Tree NewNode(int32_t size, bool hidden);
    [[nodiscard]] Totals TotalsUpTo(int32_t last) const;
    [[nodiscard]] int64_t SizeOf(const Totals& totals, Zoom zoom) const;
    void Rezoom(Node* node) const;

    Tree root_;
    int32_t default_size_;
    double zoom_factor_ = 1.0;
    uint32_t priority_seed_ = 1;
};

}  // namespace oldpack
