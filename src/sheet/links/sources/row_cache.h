#pragma once

#include <map>
#include <memory>
#include <vector>

#include "host/engine/selection_request.h"
#include "sheet/links/sources/linked_column.h"

/// The values of a stretch of records: an array for each field column and call-back column that gave one.
struct tsRowBlock {
    tsRecordSpan records;
    VHostArraySet field_arrays;
    std::vector<std::shared_ptr<const VHostArraySet>> call_back_arrays;
    /// Descriptions of the arrays in these sets.
    std::map<const tsLinkedColumn*, HostValue> arrays;
};

/// Keeps the blocks of records that panes show, so that scrolling fetches only what comes into view.
/// Blocks do not overlap.
class tsRowCache {
public:
    /// Null when no block holds the record.
    [[nodiscard]] std::shared_ptr<tsRowBlock> Find(int32_t record) const;

    /// Notes what a pane shows now, and drops the blocks that no pane shows any more. Answers the stretches
    /// of the window that no block holds.
    [[nodiscard]] std::vector<tsRecordSpan> MoveWindow(const void* pane, tsRecordSpan window);
    /// The block must fill one of those stretches.
    void Add(std::shared_ptr<tsRowBlock> block);
    void Clear();

    /// Differs after every `Clear`.
    [[nodiscard]] uint32_t GetGeneration() const { return generation_; }

private:
    std::map<int32_t, std::shared_ptr<tsRowBlock>> blocks_;  ///< By their last record.
    std::map<const void*, tsRecordSpan> windows_;
    uint32_t generation_ = 0;
};
