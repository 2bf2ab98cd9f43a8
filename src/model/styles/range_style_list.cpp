/*
 * Keeps styles for whole ranges and edits them by splitting. `ApplyStyle`, `ClearAttributes` and
 * `ForEachPart` each work through a stack of parts: they take a part, find the first entry that
 * meets it, deal with the overlap and push what is left around it. The editing methods cut an
 * entry out of the index before adding its changed overlap, which keeps ranges from overlapping.
 * Each change advances the revision, even if it turns out to alter nothing.
 */
#include "model/styles/range_style_list.h"

#include <algorithm>

#include "model/stored_data.h"
#include "model/styles/document_lists.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
/// A stored bound from here on is a moved `kEndOfSheet`.
constexpr int32_t kNearEndOfSheet = 0x7FFF0000;

using Entries = tsRangeIndex<tsRangeStyle>;

/// A part of a range that is still to be worked on.
class Part {
public:
    explicit Part(const tsRange& range) : range_(range) {}

    [[nodiscard]] const tsRange& Range() const { return range_; }

    /// The first entry that meets the part.
    std::optional<Entries::Id> FirstMet(const Entries& entries) {
        // Candidates may be out of date: the entry may have been cut since, or may have met only
        // the parent part. Those are dropped, and the index is searched again only when none
        // remain.
        while (!candidates_.empty()) {
            const tsRangeStyle* entry = entries.Find(candidates_.back());
            if (entry && entry->range.Intersects(range_)) return candidates_.back();
            candidates_.pop_back();
        }
        candidates_ = entries.FindIntersecting(range_);
        if (candidates_.empty()) return std::nullopt;
        // The earliest entry goes to the back, where it can be taken off cheaply.
        std::reverse(candidates_.begin(), candidates_.end());
        return candidates_.back();
    }

    /// What is left around `done`: left, right, above, below. The largest piece inherits the candidates, so
    /// that working through n entries does not search n times among all of them.
    std::vector<Part> Without(const tsRange& done) && {
        std::vector<Part> pieces;
        for (const tsRange& piece : PartsOutside(range_, done)) pieces.emplace_back(piece);
        const auto largest = std::max_element(pieces.begin(), pieces.end(), [](const Part& a, const Part& b) {
            return CellCount(a.range_) < CellCount(b.range_);
        });
        // There is no largest piece when `done` covers the whole part. The other pieces start
        // without candidates and search for themselves.
        if (largest != pieces.end()) largest->candidates_ = std::move(candidates_);
        return pieces;
    }

private:
    tsRange range_;
    std::vector<Entries::Id> candidates_;  ///< Entries that met this part or its parent, the earliest last.
};

/// Takes the last item off a stack.
template <typename T>
T Pop(std::vector<T>& stack) {
    T item = std::move(stack.back());
    stack.pop_back();
    return item;
}

}  // namespace

tsRangeStyle ReadRangeStyle(VStream& stream) {
    tsRange range = ReadRange(stream);
    for (const Axis axis : kBothAxes) {
        if (range.Last(axis) >= kNearEndOfSheet) range.Last(axis) = kEndOfSheet;
    }
    return {range, ReadCellStyle(stream, tsStyleForm::kBare)};
}

void WriteRangeStyle(const tsRangeStyle& range_style, VStream& stream) {
    WriteRange(range_style.range, stream);
    WriteCellStyle(range_style.style, stream, tsStyleForm::kBare);
}

const tsRangeStyle* tsRangeStyleList::FindAt(tsCellPosition cell) const {
    return entries_.FindContaining(cell);
}

void tsRangeStyleList::Add(const tsRangeStyle& entry) {
    revision_.Advance();
    entries_.Add(entry);
}

void tsRangeStyleList::Clear() {
    revision_.Advance();
    entries_.Clear();
}

VCellRangeList tsRangeStyleList::FindDifferences(const tsRangeStyleList& other) const {
    // Only the styles are compared, so a block that is merely split into other ranges does not
    // count as different.
    return entries_.FindDifferences(other.entries_, [](const tsRangeStyle& one, const tsRangeStyle& two) {
        return one.style == two.style;
    });
}

bool tsRangeStyleList::ForEachPart(const tsRange& range, const PartVisitor& visit) const {
    if (range.IsEmpty()) return false;
    for (std::vector<Part> parts{Part(range)}; !parts.empty();) {
        Part part = Pop(parts);
        const std::optional<Entries::Id> met = part.FirstMet(entries_);
        const tsRangeStyle* entry = met ? entries_.Find(*met) : nullptr;
        // Without an entry the whole part is reported at once, and nothing remains of it to push.
        const tsRange covered = entry ? entry->range.Intersection(part.Range()) : part.Range();
        if (visit(covered, entry ? &entry->style : nullptr)) return true;
        for (Part& piece : std::move(part).Without(covered)) parts.push_back(std::move(piece));
    }
    return false;
}

void tsRangeStyleList::ApplyStyle(const tsCellStyle& base, const tsRange& range, const tsCellStyle& style,
                                  const tsStyleSheetList& style_sheets) {
    revision_.Advance();
    if (range.IsEmpty()) return;
    tsCellStyle applied = style;
    // A style sheet id that the document lacks is taken out of `applied`, so that no entry comes
    // to name it. The other attributes are then laid over as usual.
    const bool replaces = applied.style_sheet != kIdNotSet && style_sheets.FindById(applied.style_sheet);
    if (!replaces) applied.style_sheet = kIdNotSet;

    for (std::vector<Part> parts{Part(range)}; !parts.empty();) {
        // The part stays on the stack while its entries are cut out, so it keeps its candidates
        // for the next round. Each round either cuts an entry out of it or takes it off, which
        // ends the loop.
        const std::optional<Entries::Id> met = parts.back().FirstMet(entries_);
        if (!met) {
            AddUnlessRedundant({Pop(parts).Range(), applied}, base);
            continue;
        }
        tsRangeStyle overlap = entries_.Cut(*met, parts.back().Range());
        // Say rows 1 to 10 get a style and an entry covers 4 to 6. If that entry still contributes
        // something, the result is 1 to 3, 4 to 6 and 7 to 10; if not, its overlap is dropped and
        // 1 to 10 becomes one entry.
        OverlayCellStyle(overlap.style, applied);
        // Where the old style adds nothing, the part stays in one piece.
        if (replaces || CellStyleMatches(overlap.style, applied)) continue;

        for (Part& piece : Pop(parts).Without(overlap.range)) parts.push_back(std::move(piece));
        // The pieces just pushed exclude this range, so the added entry is not met again.
        AddUnlessRedundant(overlap, base);
    }
}

void tsRangeStyleList::CopyFrom(const tsRangeStyleList& other, const tsRange& range) {
    revision_.Advance();
    // The range is emptied first, so places without a style in `other` end up without one here
    // too. `other` must be a different list, or its entries would be gone before they are copied.
    for (const auto id : entries_.FindIntersecting(range)) entries_.Cut(id, range);
    for (const auto id : other.entries_.FindIntersecting(range)) {
        const tsRangeStyle& entry = *other.entries_.Find(id);
        entries_.Add({entry.range.Intersection(range), entry.style});
    }
}

void tsRangeStyleList::ClearAttributes(const tsCellStyle& base, const tsRange& range, uint32_t mask) {
    revision_.Advance();
    if (range.IsEmpty()) return;
    // An overlap is added again after the pieces around it are done, and those are done in order.
    using Task = std::variant<Part, tsRangeStyle>;
    for (std::vector<Task> tasks{Part(range)}; !tasks.empty();) {
        // The task is moved off the stack before others are pushed, since pushing may move the
        // stack's storage. A part that meets no entry has nothing to clear and is simply dropped.
        Task task = Pop(tasks);
        Part* part = std::get_if<Part>(&task);
        if (!part) {
            AddUnlessRedundant(std::get<tsRangeStyle>(task), base);
        } else if (const std::optional<Entries::Id> met = part->FirstMet(entries_)) {
            tsRangeStyle overlap = entries_.Cut(*met, part->Range());
            ClearCellStyleByMask(overlap.style, mask);
            tasks.emplace_back(overlap);
            // The overlap is already on the stack, so it comes up after these pieces. They are
            // pushed from last to first, which puts the first on top.
            std::vector<Part> pieces = std::move(*part).Without(overlap.range);
            while (!pieces.empty()) tasks.emplace_back(Pop(pieces));
        }
    }
}

void tsRangeStyleList::InsertLines(const tsLineSpan& inserted) {
    revision_.Advance();
    entries_.AdjustRanges([&](tsRange& range) { InsertInRange(range, inserted); });
}

void tsRangeStyleList::DeleteLines(const tsLineSpan& deleted) {
    revision_.Advance();
    entries_.AdjustRanges([&](tsRange& range) { DeleteFromRange(range, deleted); });
}

void tsRangeStyleList::Read(VStream& stream) {
    ReadVersion(stream, kVersion);
    // Entries are added to those already there, without a check for overlaps or redundancy.
    for (int32_t left = ReadCount(stream, kStoredRangeStyleSize); left > 0; --left)
        Add(ReadRangeStyle(stream));
}

void tsRangeStyleList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(GetCount());
    entries_.ForEach([&](const tsRangeStyle& entry) { WriteRangeStyle(entry, stream); });
}

void tsRangeStyleList::AddUnlessRedundant(const tsRangeStyle& entry, const tsCellStyle& base) {
    // An entry that only repeats `base` is left out, as the cells look the same without it.
    if (!CellStyleMatches(entry.style, base)) Add(entry);
}
