#include "sheet/links/sources/linked_range.h"

#include <algorithm>
#include <set>
#include <utility>

#include "host/engine/engine.h"
#include "host/engine/sorts.h"
#include "model/cells/range.h"
#include "model/host_refusals.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
/// A code, a version and a column.
constexpr int32_t kLeastStoredColumnSize = 10;

bool ShowsRecords(const std::shared_ptr<tsLinkedColumn>& column) {
    return column->GetSource() != tsColumnSource::kArray;
}

}  // namespace

tsLinkedRange::tsLinkedRange(int32_t first_row, int16_t table) : first_row_(first_row), table_(table) {}

tsLinkedRange::tsLinkedRange(VStream& stream) {
    if (ReadVersion(stream, kVersion) < 0) throw tsLanguageError(kErrorNewerVersion);
    first_row_ = stream.GetLong();
    row_count_ = stream.GetLong();
    table_ = static_cast<int16_t>(stream.GetLong());
    if (first_row_ < 1 || first_row_ > kLastLinkableLine || row_count_ < 0 ||
        row_count_ > kLastLinkableLine) {
        throw tsLanguageError(kErrorDamagedData);
    }

    std::set<int32_t> taken;
    for (int32_t left = ReadCount(stream, kLeastStoredColumnSize); left > 0; --left) {
        columns_.push_back(tsLinkedColumn::Read(stream));
        if (!taken.insert(columns_.back()->GetColumn()).second) throw tsLanguageError(kErrorDamagedData);
    }
    NumberFieldColumns();
}

void tsLinkedRange::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    stream.PutLong(first_row_);
    stream.PutLong(row_count_);
    stream.PutLong(static_cast<uint16_t>(GetTable()));
    stream.PutLong(static_cast<int32_t>(columns_.size()));
    for (const auto& column : columns_) column->Write(stream);
}

std::unique_ptr<tsLinkedRange> tsLinkedRange::Clone() const {
    auto copy = std::make_unique<tsLinkedRange>(first_row_, GetTable());
    copy->row_count_ = row_count_;
    copy->filled_count_ = filled_count_;
    for (const auto& column : columns_) copy->columns_.push_back(column->Clone());
    return copy;
}

void tsLinkedRange::SetRowCount(int32_t count) {
    row_count_ = count;
    if (filled_count_ <= count) return;
    filled_count_ = count;
    SetNeedsRecount();
}

void tsLinkedRange::SetCounts(int32_t row_count, int32_t record_count) {
    row_count_ = row_count;
    filled_count_ = record_count;
}

void tsLinkedRange::SetTable(int16_t table) {
    if (table == GetTable()) return;
    Unlink();
    table_ = table;
    // The records that filled the rows have not gone: these are others.
    filled_count_ = 0;
    SetNeedsRecount();
}

int32_t tsLinkedRange::GetFirstColumn() const {
    int32_t first = kEndOfSheet;
    for (const auto& column : columns_) first = std::min(first, column->GetColumn());
    return first;
}

int32_t tsLinkedRange::GetLastColumn() const {
    int32_t last = 0;
    for (const auto& column : columns_) last = std::max(last, column->GetColumn());
    return last;
}

void tsLinkedRange::AddColumn(std::shared_ptr<tsLinkedColumn> column) {
    columns_.push_back(std::move(column));
    ColumnsChanged();
}

void tsLinkedRange::RemoveColumn(const tsLinkedColumn& column) {
    std::erase_if(columns_, [&](const auto& listed) { return listed.get() == &column; });
    ColumnsChanged();
}

void tsLinkedRange::ShiftColumns(int32_t from, int32_t delta) {
    for (const auto& column : columns_) {
        if (column->GetColumn() >= from) column->SetColumn(MovedBound(column->GetColumn(), delta));
    }
}

void tsLinkedRange::ColumnsChanged() {
    ForgetValues();
    SetNeedsRecount();
}

void tsLinkedRange::NumberFieldColumns() {
    int16_t number = 0;
    for (const auto& column : columns_) {
        if (auto* field = dynamic_cast<tsLinkedFieldColumn*>(column.get()))
            field->JoinRange(GetTable(), ++number);
    }
}

void tsLinkedRange::ForgetValues() {
    cache_.Clear();
    prefetched_.reset();
    in_turn_.clear();
}

bool tsLinkedRange::CanRefreshAtOnce() const {
    return std::all_of(columns_.begin(), columns_.end(),
                       [](const auto& column) { return column->CanRefreshAtOnce(); });
}

bool tsLinkedRange::RegisterLink(const HostLink& link) {
    return table_ != 0 && gEngine->LinkTable(link, table_);
}

void tsLinkedRange::HostDataChanged(tsTessera& sheet) {
    sheet.Links().RecordsReplaced();
}

bool tsLinkedRange::LinkAgain(tsTessera& sheet) {
    if (GetTable() == 0 || GetLinkId() != 0) return false;
    Link(sheet);
    SetNeedsRecount();
    return GetLinkId() != 0;
}

bool tsLinkedRange::Update(tsTessera& sheet) {
    if (std::none_of(columns_.begin(), columns_.end(), ShowsRecords)) SetTable(0);
    static_cast<void>(LinkAgain(sheet));
    return needs_recount_;
}

std::optional<int32_t> tsLinkedRange::Recount(tsTessera& sheet) {
    NumberFieldColumns();
    ForgetValues();
    // Before the host is asked, since it may change the records meanwhile.
    needs_recount_ = false;
    const std::optional<int32_t> count = CountRecords(sheet);
    is_count_missing_ = !count;
    if (!count) {
        SetNeedsRecount();
        return std::nullopt;
    }
    return std::clamp(*count, 0, kLastLinkableLine);
}

std::optional<int32_t> tsLinkedRange::CountRecords(tsTessera& sheet) const {
    if (table_ > gEngine->CountTables()) return std::nullopt;
    if (table_ != 0) return gEngine->CountRecordsInSelection(table_).ToOptional();
    // The longest array decides, so that every element shows. One that cannot tell may have as many as it
    // had.
    std::optional<int32_t> most;
    bool is_certain = true;
    for (const auto& column : tsLinkedColumns(columns_)) {
        const std::optional<int32_t> count = column->GetSourceCount(sheet);
        is_certain &= count.has_value();
        if (count) most = std::max(most.value_or(0), *count);
    }
    if (is_certain) return most.value_or(0);
    return most.value_or(0) > 0 ? std::optional(std::max(*most, filled_count_)) : std::nullopt;
}

void tsLinkedRange::Detach() {
    Unlink();
    for (const auto& column : columns_) column->Unlink();
    filled_count_ = 0;
    ColumnsChanged();
}

std::optional<std::vector<int32_t>> tsLinkedRange::Sort(tsTessera& sheet, tsLinkedColumn& key,
                                                        bool ascending) {
    SetNeedsRecount();
    if (const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(&key)) {
        VSelectionSort sort(GetTable());
        sort.AddKey(field->GetField(), ascending);
        return sort.Sort() ? std::optional(std::vector<int32_t>()) : std::nullopt;
    }

    using Order = VMultiArraySort::Order;
    VMultiArraySort sort;
    bool are_allowed = true;
    std::set<HostHandle> added;  // Two columns may show the same array.
    const auto add = [&](tsLinkedColumn& column, Order order) {
        auto* source = dynamic_cast<tsLinkedArrayColumn*>(&column);
        are_allowed &= !source || source->IsAllowed(sheet);
        const std::optional<HostValue> array = source ? source->Resolve(sheet) : std::nullopt;
        if (array && added.insert(HostHandle{array->array.elements}).second) {
            sort.AddArray(source->GetResolvedName(), source->GetScope(), order);
        }
    };
    // Without one that is not allowed, or that the host does not give now, the others would part from its
    // elements for good.
    const StUnreadData unread;
    add(key, ascending ? Order::kAscending : Order::kDescending);
    for (const auto& column : tsLinkedColumns(columns_)) add(*column, Order::kCarried);

    VArrayLong positions;
    if (!are_allowed || unread.Any() || !sort.Sort(&positions)) return std::nullopt;
    return std::vector<int32_t>(positions.Elements().begin(), positions.Elements().end());
}
