/*
 * Supplies the values that a linked range shows, reading records from the host in blocks and
 * handing out single elements of their arrays. A lookup tries the blocks kept for panes and the
 * one fetched ahead; failing that, it fetches what the pane shows, or reads on for the one column
 * asked for. These ways meet in FetchBlock, which reads fields in one request and has call-back
 * columns compute theirs. A fetch may run methods that change the range, so the cache's generation
 * or the host moment is compared afterwards, and an outdated block is not kept.
 */
#include <algorithm>

#include "host/engine/engine.h"
#include "host/engine/host_moment.h"
#include "model/formula/own_changes.h"
#include "model/host_refusals.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/call_back_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"
#include "views/grid/cell_scrolled_view.h"

namespace {

/// `pane` is a pane of the sheet, or the part of one that shows the cells.
tsRange VisibleRangeOf(const VView& pane) {
    const auto* whole = dynamic_cast<const VSplittedPane*>(&pane);
    const auto* cells = whole ? VCellView::GetPartView(whole) : dynamic_cast<const VCellScrolledView*>(&pane);
    return cells ? cells->GetVisibleRange() : tsRange();
}

std::optional<tsHostElement> ElementIn(const std::shared_ptr<tsRowBlock>& block, const tsLinkedColumn& column,
                                       int32_t record) {
    if (!block || !block->records.Contains(record)) return std::nullopt;
    const auto found = block->arrays.find(&column);
    if (found == block->arrays.end()) return std::nullopt;
    // Elements count from 1: in a block that starts at record 10, record 12 is element 3.
    return tsHostElement::Of(found->second, record - block->records.first + 1, block);
}

}  // namespace

std::optional<tsHostElement> tsLinkedRange::FetchElement(tsTessera& sheet, const tsLinkedColumn& column,
                                                         int32_t record, const VView* pane) {
    if (record > GetLastRecord()) return std::nullopt;
    // What is fetched while a method runs may lack that method's column, and so is not kept.
    if (pane && !FindBlock(record) && !sheet.Links().IsCallingHost()) FetchWindow(sheet, *pane);
    // Looked up again, because the window may not have been fetched, and need not include this
    // record.
    std::shared_ptr<tsRowBlock> block = FindBlock(record);
    if (!block) block = FetchInTurn(sheet, column, record);
    return ElementIn(block, column, record);
}

// Reads on for one column. Records asked for in order double the block each time: from record 1
// on, the blocks are 1, 2 to 3, 4 to 7 and so on, up to 1,000 records at once. A record that
// neither lies in the last block nor follows it starts again with a block of one.
std::shared_ptr<tsRowBlock> tsLinkedRange::FetchInTurn(tsTessera& sheet, const tsLinkedColumn& column,
                                                       int32_t record) {
    constexpr int32_t kMostAtOnce = 1'000;
    if (std::exchange(moment_, HostMoment()) != HostMoment()) in_turn_.clear();
    const std::shared_ptr<tsRowBlock> last = in_turn_[&column];
    if (last && last->records.Contains(record)) return last;
    const bool goes_on = last && last->records.last + 1 == record;
    const int32_t count = goes_on ? std::min(2 * last->records.Count(), kMostAtOnce) : 1;
    std::shared_ptr<tsRowBlock> block =
        FetchBlock(sheet, {record, std::min(record + count - 1, GetLastRecord())}, &column);
    // If the host moment has changed meanwhile, the block answers this call but is not kept. A
    // refused fetch leaves null, so the next starts with one record.
    if (moment_ == HostMoment()) in_turn_[&column] = block;
    return block;
}

void tsLinkedRange::UpdateCachedValue(const tsLinkedColumn& column, int32_t record, const VValue& value) {
    // The window's blocks and the one fetched ahead may both hold the record, and then both need
    // the new value.
    for (const auto& block : {cache_.Find(record), prefetched_}) {
        if (std::optional<tsHostElement> element = ElementIn(block, column, record)) element->Store(value);
    }
}

void tsLinkedRange::RecordsMayHaveChanged(tsTessera& sheet) {
    cache_.Clear();
    prefetched_.reset();
    sheet.RequestRedraw();
    sheet.ContentChanged(sheet.GetLinkedExtent());
}

std::shared_ptr<tsRowBlock> tsLinkedRange::FindBlock(int32_t record) const {
    if (std::shared_ptr<tsRowBlock> block = cache_.Find(record)) return block;
    return prefetched_ && prefetched_->records.Contains(record) ? prefetched_ : nullptr;
}

tsRecordSpan tsLinkedRange::RecordsOfRows(const tsRange& rows) const {
    return {RecordOfRow(std::max(rows.top, first_row_)),
            std::min(RecordOfRow(std::max(rows.bottom, 0)), GetLastRecord())};
}

void tsLinkedRange::FetchWindow(tsTessera& sheet, const VView& pane) {
    const uint32_t generation = cache_.GetGeneration();
    // The gaps are a list of their own, which stays whole when the cache is cleared meanwhile. A
    // gap left by a refusal is found again next time.
    for (const tsRecordSpan gap : cache_.MoveWindow(&pane, RecordsOfRows(VisibleRangeOf(pane)))) {
        std::shared_ptr<tsRowBlock> block = FetchBlock(sheet, gap, nullptr);
        // A method may have changed the range.
        if (!block || cache_.GetGeneration() != generation) return;
        cache_.Add(std::move(block));
    }
}

bool tsLinkedRange::PrefetchRows(tsTessera& sheet, tsRecordSpan records) {
    // With 20 records, 15 to 30 becomes 15 to 20, while 25 to 30 leaves nothing to fetch.
    records = {std::max(records.first, 1), std::min(records.last, GetLastRecord())};
    if (prefetched_ || records.Count() < 1) return false;
    const uint32_t generation = cache_.GetGeneration();
    std::shared_ptr<tsRowBlock> block = FetchBlock(sheet, records, nullptr);
    if (cache_.GetGeneration() == generation) prefetched_ = std::move(block);
    return prefetched_ != nullptr;
}

std::shared_ptr<tsRowBlock> tsLinkedRange::FetchBlock(tsTessera& sheet, tsRecordSpan records,
                                                      const tsLinkedColumn* only) {
    std::vector<const tsLinkedColumn*> field_columns;
    std::vector<HostField> fields;
    // Gathered and shared before any of them runs: a method may change the range's columns, and
    // the loop below must not walk a list that changes.
    std::vector<std::shared_ptr<tsLinkedCallBackColumn>> call_backs;
    for (const auto& column : columns_) {
        if (only && column.get() != only) continue;
        if (const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column.get())) {
            field_columns.push_back(field);
            fields.push_back(field->GetField());
        } else if (auto call_back = std::dynamic_pointer_cast<tsLinkedCallBackColumn>(column)) {
            call_backs.push_back(std::move(call_back));
        }
    }

    auto block = std::make_shared<tsRowBlock>();
    block->records = records;
    if (!fields.empty()) {
        std::optional<VHostArraySet> fetched = FetchFields(fields, records);
        if (!fetched) return nullptr;
        block->field_arrays = std::move(*fetched);
    }
    // Arrays are numbered from 1 in the order of the fields. The number also advances past a field
    // that gave no array, or the later columns would get their neighbours' values.
    int32_t number = 0;
    for (const tsLinkedColumn* column : field_columns) {
        if (const HostValue* array = block->field_arrays.GetArray(++number)) block->arrays[column] = *array;
    }
    for (const auto& column : call_backs) {
        if (std::shared_ptr<const VHostArraySet> computed = column->FetchRows(sheet, records)) {
            block->arrays[column.get()] = *computed->GetArray(1);
            block->call_back_arrays.push_back(std::move(computed));
        }
    }
    return block;
}

std::optional<VHostArraySet> tsLinkedRange::FetchFields(const std::vector<HostField>& fields,
                                                        tsRecordSpan records) {
    VSelectionToArrayRequest request(GetTable());
    for (const HostField field : fields) request.AddField(field);
    // The host may move the record as it reads. Without the way back, a form would save its data in another
    // one.
    const VAnswer<int32_t> current = gEngine->GetSelectedRecordNumber(GetTable());
    std::optional<VHostArraySet> arrays;
    // Without the current record's number there is no way back, so the read then needs
    // TableService537 to answer true; a refusal counts as false.
    if (!current.IsRefused() || gEngine->TableService537(GetTable()).Or(false))
        arrays = request.Execute(records.first, records.Count());
    if (!arrays) {
        StUnreadData::Note();
    } else if (!current.IsRefused() && *current > 0) {
        GoToRecord(*current);
    }
    return arrays;
}

void tsLinkedRange::GoToRecord(int32_t record) const {
    const int16_t table = GetTable();
    if (gEngine->GetSelectedRecordNumber(table).Or(0) == record) return;
    // A second refusal leaves another record current, of which the fields' links then tell. A form's sheet
    // knows its record (`tsRecordMark`).
    if (gEngine->GotoSelectedRecord(table, record) != 0 && gEngine->GotoSelectedRecord(table, record) != 0)
        return;
    // The same record is current as before the read, so what the links of this table's fields have
    // noted is cleared. Columns of other tables keep theirs.
    for (const auto& column : columns_) {
        const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(column.get());
        if (field && field->GetField().table == table) field->ClearLinkChange();
    }
}
