/*
 * Keeps a table's records in memory and leads a current record through a selection. The selection
 * holds indices into `records_`, so selecting and reordering leave the records where they are.
 * `Set` writes to a copy in `edited_`, which `Get` reads first and `Save` puts back; moving to
 * another position drops it.
 */
#include "devhost/database/table.h"

#include <utility>

#include "devhost/database/values.h"
#include "devhost/encoding.h"

namespace devhost {

Table::Table(std::wstring name, std::vector<Field> fields)
    : name_(std::move(name)), fields_(std::move(fields)), field_revisions_(fields_.size()) {
    // An empty record grows to one converted default per field, so `fields_` has to be filled by
    // now.
    blank_ = Conformed({});
}

const Field* Table::FindField(int16_t number) const {
    return number >= 1 && number <= CountFields() ? &fields_[number - 1] : nullptr;
}

int16_t Table::NumberOfField(std::wstring_view name) const {
    // The search runs down from the last field, so 0 falls out when none matches, and the later of
    // two equal names wins.
    int16_t number = CountFields();
    while (number > 0 && !IsSameName(fields_[number - 1].name, name)) --number;
    return number;
}

Record Table::Conformed(Record values) const {
    values.resize(fields_.size());
    for (size_t i = 0; i < values.size(); ++i) values[i] = ForField(std::move(values[i]), fields_[i].type);
    return values;
}

void Table::AddRecord(Record values) {
    selection_.push_back(records_.size());
    records_.push_back(Conformed(std::move(values)));
    locked_.push_back(false);
    ++selection_revision_;
    if (position_ == 0) Goto(SelectionSize());
}

bool Table::DeleteRecord() {
    if (position_ == 0) return false;
    const size_t deleted = selection_[position_ - 1];
    records_.erase(records_.begin() + deleted);
    locked_.erase(locked_.begin() + deleted);
    std::erase(selection_, deleted);
    // Indices above the gap move down by one. With record 2 deleted, a selection {4, 2, 1} becomes
    // {4, 1} and then {3, 1}.
    for (size_t& index : selection_) index -= index > deleted;
    ++selection_revision_;
    Goto(0);
    return true;
}

void Table::SelectAll() {
    Select([](const Record&) { return true; });
}

void Table::Select(const std::function<bool(const Record&)>& wanted) {
    std::vector<size_t> selection;
    for (size_t i = 0; i < records_.size(); ++i) {
        if (wanted(records_[i])) selection.push_back(i);
    }
    StartSelection(std::move(selection));
}

void Table::Reorder(const std::vector<int32_t>& positions) {
    std::vector<size_t> selection;
    // `at` throws for a position outside the selection, before anything has changed.
    for (int32_t position : positions) selection.push_back(selection_.at(position - 1));
    StartSelection(std::move(selection));
}

void Table::StartSelection(std::vector<size_t> selection) {
    selection_ = std::move(selection);
    ++selection_revision_;
    // `Goto` keeps the edits when the position stays the same, so a selection that starts at 1
    // again would otherwise show the old record's edits.
    edited_.reset();
    Goto(1);
}

bool Table::Goto(int32_t position) {
    if (position != position_) edited_.reset();
    position_ = position >= 1 && position <= SelectionSize() ? position : 0;
    return position_ != 0;
}

const Value& Table::Get(int16_t field) const {
    if (edited_) return (*edited_)[field - 1];
    return position_ != 0 ? Selected(position_)[field - 1] : Blank(field);
}

bool Table::Set(int16_t field, Value value) {
    if (position_ == 0 || !FindField(field)) return false;
    // The first change copies the whole saved record; later ones add to that copy.
    if (!edited_) edited_ = Selected(position_);
    (*edited_)[field - 1] = ForField(std::move(value), fields_[field - 1].type);
    ++field_revisions_[field - 1];
    return true;
}

void Table::SetLocked(bool is_locked) {
    if (position_ != 0) locked_[selection_[position_ - 1]] = is_locked;
}

bool Table::IsReadOnly() const {
    return settings.read_only || (position_ != 0 && locked_[selection_[position_ - 1]]);
}

bool Table::Save() {
    if (position_ == 0 || IsReadOnly()) return false;
    // Taking the copy out also ends the editing. Without changes there is nothing to write, and
    // saving still succeeds.
    if (edited_) records_[selection_[position_ - 1]] = *std::exchange(edited_, std::nullopt);
    return true;
}

}  // namespace devhost
