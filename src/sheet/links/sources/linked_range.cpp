#include "sheet/links/sources/linked_range.h"

#include <algorithm>
#include <set>
#include <utility>

#include "host/engine/sorts.h"
#include "model/cells/range.h"
#include "model/language_error.h"
#include "model/stored_data.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/field_column.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
/// A code, a version and a column.
constexpr int32_t kLeastStoredColumnSize = 10;

bool ShowsRecords(const std::shared_ptr<tsLinkedColumn>& column) {
    return column->GetSource() != tsColumnSource::kArray;
}

}  // namespace

tsLinkedRange::tsLinkedRange(int32_t first_row, int16_t table) : first_row_(first_row) {
    selection_.SetTable(table);
}

tsLinkedRange::tsLinkedRange(VStream& stream) {
    if (ReadVersion(stream, kVersion) < 0) throw tsLanguageError(kErrorNewerVersion);
    first_row_ = stream.GetLong();
    record_count_ = stream.GetLong();
    selection_.SetTable(static_cast<int16_t>(stream.GetLong()));
    if (first_row_ < 1 || first_row_ > kLastLinkableLine || record_count_ < 0 ||
        record_count_ > kLastLinkableLine) {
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
    stream.PutLong(record_count_);
    stream.PutLong(static_cast<uint16_t>(GetTable()));
    stream.PutLong(static_cast<int32_t>(columns_.size()));
    for (const auto& column : columns_) column->Write(stream);
}

std::unique_ptr<tsLinkedRange> tsLinkedRange::Clone() const {
    auto copy = std::make_unique<tsLinkedRange>(first_row_, GetTable());
    copy->record_count_ = record_count_;
    for (const auto& column : columns_) copy->columns_.push_back(column->Clone());
    return copy;
}

void tsLinkedRange::SetTable(int16_t table) {
    if (table == GetTable()) return;
    selection_.SetTable(table);
    SetNeedsRecount();
}

void tsLinkedRange::SetRecordSpan(int32_t first, int32_t count) {
    selection_.SetRecordSpan(first, count);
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
        if (auto* field = dynamic_cast<tsLinkedFieldColumn*>(column.get())) field->SetArrayNumber(++number);
    }
}

void tsLinkedRange::ForgetValues() {
    cache_.Clear();
    prefetched_.reset();
}

bool tsLinkedRange::CanRefreshAtOnce() const {
    return std::all_of(columns_.begin(), columns_.end(),
                       [](const auto& column) { return column->CanRefreshAtOnce(); });
}

bool tsLinkedRange::Update(tsTessera& sheet) {
    if (std::none_of(columns_.begin(), columns_.end(), ShowsRecords)) SetTable(0);
    if (GetTable() != 0 && selection_.GetLinkId() == 0) selection_.Link(sheet);
    if (!std::exchange(needs_recount_, false)) return false;

    NumberFieldColumns();
    ForgetValues();
    record_count_ = std::clamp(CountRecords(sheet), 0, kLastLinkableLine);
    return true;
}

int32_t tsLinkedRange::CountRecords(tsTessera& sheet) const {
    if (GetTable() != 0) return selection_.CountRecords();
    for (const auto& column : tsLinkedColumns(columns_)) {
        if (const int32_t count = column->GetSourceCount(sheet)) return count;
    }
    return 0;
}

void tsLinkedRange::Detach() {
    selection_.Unlink();
    for (const auto& column : columns_) column->Unlink();
    ColumnsChanged();
}

std::vector<int32_t> tsLinkedRange::Sort(tsTessera& sheet, tsLinkedColumn& key, bool ascending) {
    SetNeedsRecount();
    if (const auto* field = dynamic_cast<const tsLinkedFieldColumn*>(&key)) {
        VSelectionSort sort(GetTable());
        sort.AddKey(field->GetField(), ascending);
        sort.Sort();
        return {};
    }

    using Order = VMultiArraySort::Order;
    VMultiArraySort sort;
    std::set<HostHandle> added;  // Two columns may show the same array.
    const auto add = [&](tsLinkedColumn& column, Order order) {
        auto* source = dynamic_cast<tsLinkedArrayColumn*>(&column);
        const std::optional<HostValue> array = source ? source->Resolve(sheet) : std::nullopt;
        if (array && added.insert(HostHandle{array->array.elements}).second) {
            sort.AddArray(source->GetResolvedName(), source->GetScope(), order);
        }
    };
    add(key, ascending ? Order::kAscending : Order::kDescending);
    for (const auto& column : tsLinkedColumns(columns_)) add(*column, Order::kCarried);

    VArrayLong positions;
    sort.Sort(&positions);
    return {positions.Elements().begin(), positions.Elements().end()};
}
