#pragma once

#include <functional>

#include "model/cells/range_index.h"
#include "model/revision.h"
#include "model/styles/cell_style.h"

class tsStyleSheetList;

struct tsRangeStyle {
    tsRange range;
    tsCellStyle style;
};

inline constexpr int32_t kStoredRangeStyleSize = kStoredRangeSize + kStoredStyleSize;

/// Reads one stored range style. Throws `tsLanguageError`.
[[nodiscard]] tsRangeStyle ReadRangeStyle(VStream& stream);
void WriteRangeStyle(const tsRangeStyle& range_style, VStream& stream);

/// The styles of blocks too large to style cell by cell. Applying and clearing keep the ranges apart, and
/// keep no entry that adds nothing to `base`, the style that all cells have anyway.
class tsRangeStyleList {
public:
    [[nodiscard]] const tsRangeIndex<tsRangeStyle>& GetEntries() const { return entries_; }
    [[nodiscard]] int32_t GetCount() const { return entries_.GetCount(); }
    [[nodiscard]] uint64_t GetRevision() const { return revision_.Get(); }

    /// The entry that covers the cell, or null. Valid until the list changes.
    [[nodiscard]] const tsRangeStyle* FindAt(tsCellPosition cell) const;

    /// Receives a part of a range with its range style, or null where it has none. Answers true to stop.
    using PartVisitor = std::function<bool(const tsRange& part, const tsCellStyle* style)>;
    /// Splits the range into parts that each have at most one range style. Answers whether `visit` stopped.
    bool ForEachPart(const tsRange& range, const PartVisitor& visit) const;

    /// Appends an entry as it is.
    void Add(const tsRangeStyle& entry);
    void Clear();

    /// Lays `style` over what the range has. A style that names one of `style_sheets` replaces it instead.
    void ApplyStyle(const tsCellStyle& base, const tsRange& range, const tsCellStyle& style,
                    const tsStyleSheetList& style_sheets);
    /// Gives the range what it has in another list, and leaves the rest alone.
    void CopyFrom(const tsRangeStyleList& other, const tsRange& range);
    /// Where another list has other styles.
    [[nodiscard]] VCellRangeList FindDifferences(const tsRangeStyleList& other) const;
    /// Removes the attributes named by the `tsStyleMask` bits inside the range.
    void ClearAttributes(const tsCellStyle& base, const tsRange& range, uint32_t mask);

    void InsertLines(const tsLineSpan& inserted);
    void DeleteLines(const tsLineSpan& deleted);

    /// Appends the stored entries. Throws `tsLanguageError`.
    void Read(VStream& stream);
    void Write(VStream& stream) const;

private:
    void AddUnlessRedundant(const tsRangeStyle& entry, const tsCellStyle& base);

    tsRangeIndex<tsRangeStyle> entries_;
    tsRevision revision_;
};
