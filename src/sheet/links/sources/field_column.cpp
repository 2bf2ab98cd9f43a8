/*
 * Supplies a linked column with one field's values for the records of a table's selection. Reading
 * goes through the range, which fetches host arrays for a span of records; counting is left to the
 * host where its result can stand for the whole span. Writing goes through SetValue, which relies
 * on LoadAndCheckLock to make the right record current before it touches the field. Whether the
 * table is idle decides if a failed save is undone or left to the form that has the record open.
 */
#include "sheet/links/sources/field_column.h"

#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "model/stored_data.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/links/sources/linked_range.h"
#include "sheet/tessera.h"
#include "values/host_services.h"
#include "values/streams/stream.h"

namespace {

using sheet_access::LinkedAggregate;

// When both words are equally long, the one for false is taken.
VText LongerBooleanWord() {
    VText no;
    VText yes;
    GetBooleanWord(no, false);
    GetBooleanWord(yes, true);
    return yes.GetLength() > no.GetLength() ? yes : no;
}

}  // namespace

// Members are initialised in the order of their declaration, so the table is read before the
// field, as WriteSource puts them. Swapping the two declarations would break the reading of stored
// columns.
tsLinkedFieldColumn::tsLinkedFieldColumn(int32_t column, VStream& stream)
    : tsLinkedColumn(column), record_table_(stream.GetWord()), field_(ReadField(stream)) {
    stream.GetWord();  // The range gives the array number anew.
    CheckStream(stream);
}

void tsLinkedFieldColumn::WriteSource(VStream& stream) const {
    stream.PutWord(record_table_);
    WriteField(field_, stream);
    stream.PutWord(array_number_);
}

VText tsLinkedFieldColumn::GetSourceName() const {
    return FieldReference(field_, FieldNumbering::kDisplayed);
}

std::optional<int32_t> tsLinkedFieldColumn::GetSourceCount(tsTessera&) {
    return gEngine->CountRecordsInSelection(record_table_).ToOptional();
}

HostKind tsLinkedFieldColumn::GetHostType(tsTessera&) {
    return TypeOfField(field_);
}

bool tsLinkedFieldColumn::CanSort(tsTessera& sheet, bool indexed_only) {
    if (!tsLinkedColumn::CanSort(sheet, indexed_only)) return false;
    if (!indexed_only) return true;
    // The engine changes the field it is given, so it works on a copy and the column's own field
    // stays as it is.
    HostField displayed = field_;
    gEngine->MapFieldToDisplayed(displayed);
    return gEngine->IsFieldIndexed(displayed, HostVariant::kAlternate);
}

bool tsLinkedFieldColumn::CanRefreshAtOnce() const {
    return gEngine->IsTableIdle(field_.table).Or(false);
}

std::optional<VText> tsLinkedFieldColumn::GetWidthSample() const {
    switch (TypeOfField(field_)) {
        case HostKind::kAlpha:
        case HostKind::kText:
        case HostKind::kString:
        // No value means that the kind has no typical width, whereas the default case below
        // returns an empty text.
        case HostKind::kPictureField: return std::nullopt;
        case HostKind::kReal: return VText(L"999 999 999.99");
        case HostKind::kDate: return VText(L" 99/99/9999");
        case HostKind::kBoolean: return VText(LongerBooleanWord().ToWide() + L' ');
        case HostKind::kInteger: return VText(L"9 999 999");
        case HostKind::kLong: return VText(L"999 999 999");
        case HostKind::kTime: return VText(L" 99:99:99");
        default: return VText();
    }
}

std::optional<tsHostElement> tsLinkedFieldColumn::FindElement(Context context, int32_t record,
                                                              const VView* pane) {
    std::optional<tsHostElement> element = context.range.FetchElement(context.sheet, *this, record, pane);
    // The type is asked for once and then kept. If the host does not tell it, the next call asks
    // again.
    if (!type_) type_ = gEngine->GetFieldType(field_);
    if (element) element->SetLongAsTime(type_ == HostKind::kTime);
    return element;
}

std::optional<tsElements> tsLinkedFieldColumn::Fetch(Context context, tsRecordSpan records) {
    std::optional<VHostArraySet> arrays = context.range.FetchFields({field_}, records);
    if (!arrays || !arrays->GetArray(1)) return std::nullopt;
    // The elements refer to an array inside the set, so the set moves to shared ownership and
    // travels along with them.
    const auto owner = std::make_shared<const VHostArraySet>(std::move(*arrays));
    return tsElements{*owner->GetArray(1), 1, owner};
}

tsTally tsLinkedFieldColumn::Count(Context context, tsRecordSpan records, LinkedAggregate aggregate) {
    const HostKind type = TypeOfField(field_);
    // The host would add up reals in its own way, and drift.
    const bool is_exact = IsNumericType(type) && aggregate != LinkedAggregate::kVariance &&
                          (aggregate != LinkedAggregate::kSum || type != HostKind::kReal);
    // The host computes over the whole selection of the field's own table, so the span must be
    // exactly that: with 500 records selected, 1 to 500 qualifies, but 1 to 499 or 2 to 500 does
    // not.
    if (is_exact && field_.table == context.range.GetTable() && records.first == 1 &&
        records.Count() == gEngine->CountRecordsInSelection(field_.table).Or(0)) {
        const VAnswer<double> answer = gEngine->ComputeFieldValue(
            field_, aggregate == LinkedAggregate::kSum   ? FieldAggregate::kSum
                    : aggregate == LinkedAggregate::kMin ? FieldAggregate::kSmallest
                                                         : FieldAggregate::kLargest);
        if (!answer.IsRefused()) {
            tsTally tally;
            // The host's result enters as if it were a single number, and the next line then sets
            // the counts to those of the span. A sum of 1200 over 500 records gives a tally with
            // 1200 as its one number and 500 as its counts.
            tally.AddNumbers({&*answer, 1});
            tally.filled = tally.numbers = records.Count();
            return tally;
        }
    }
    // Reached for inexact cases, partial spans and related fields, and also when the host refuses
    // to compute.
    return tsLinkedColumn::Count(context, records, aggregate);
}

std::vector<tsHostState> tsLinkedFieldColumn::GetHostStates(Context context, tsRecordSpan records,
                                                            const tsSharedFields& known) {
    std::vector<tsHostState> states;
    const tsSharedFields fields = known ? known : FieldsOfRecords(field_);
    if (!fields) return states;
    const std::optional<VHostArraySet> arrays = context.range.FetchFields(fields->all, records);
    if (!arrays) return states;
    // Only the record itself has what a form has not saved yet, and an entry in the list replaces that.
    const int32_t open_position = record_table_ == field_.table && !CanRefreshAtOnce()
                                      ? gEngine->GetSelectedRecordNumber(record_table_).Or(0)
                                      : 0;
    for (int32_t record = records.first; record <= records.last; ++record) {
        const int32_t position = context.range.PositionOf(record);
        std::vector<std::unique_ptr<VValue>> values;
        for (int32_t number = 1; number <= arrays->Count(); ++number) {
            // The fetched arrays begin with the first record of the span: for records 21 to 40,
            // record 23 is element 3.
            const auto element = tsHostElement::Of(*arrays->GetArray(number), record - records.first + 1);
            values.push_back(element ? element->NewValue() : nullptr);
            // Just the column's own field in the open record is replaced by what is unsaved. The
            // other fields and records keep the values of the list.
            if (position != open_position || !values.back() || fields->all[number - 1] != fields->own)
                continue;
            const std::unique_ptr<VValue> unsaved = gEngine->GetFieldValue(field_);
            // If the unsaved value cannot be read, the list's value stays and the gap is noted.
            unsaved ? values.back()->FromValue(*unsaved) : StUnreadData::Note();
        }
        states.push_back(StateOfRecord(position, fields, std::move(values)));
    }
    return states;
}

// Answers true for locked and false for writable, and refuses when the host does not tell or the
// record could not be reached. On the way it may change the table's current record, which SetValue
// depends on.
VAnswer<bool> tsLinkedFieldColumn::LoadAndCheckLock(Context context, int32_t record) {
    if (record_table_ != field_.table || field_.field == 0) return true;
    const std::optional<HostKind> type = gEngine->GetFieldType(field_);
    if (!type) return std::nullopt;
    if (!IsPlainFieldType(*type) && *type != HostKind::kPictureField) return true;

    const VAnswer<bool> is_idle = gEngine->IsTableIdle(field_.table);
    if (is_idle.IsRefused()) return std::nullopt;
    // The selection is moved just when the table is idle and the sheet's links permit it.
    // Otherwise the record can be written only if it happens to be current already.
    const bool may_choose = *is_idle && context.sheet.Links().MayChooseRecord(field_.table);
    const int32_t position = context.range.PositionOf(record);
    if (may_choose) context.range.GoToPosition(position);
    // The host is asked where it really stands, as the move may not have succeeded.
    const VAnswer<int32_t> current = gEngine->GetSelectedRecordNumber(field_.table);
    if (current.IsRefused()) return std::nullopt;
    // A form that shows the record saves it, unless nobody can.
    if (*current == position)
        return *is_idle ? IsFieldLocked(field_) : gEngine->IsTableReadOnly(field_.table);
    // The move was tried in vain: position 7 was wanted, say, but 3 is still current. That is a
    // refusal, while a record that could not be chosen at all counts as locked below.
    if (may_choose) return std::nullopt;
    return true;
}

bool tsLinkedFieldColumn::SetValue(Context context, int32_t record, const VValue& value) {
    // A refusal counts as locked. This call must come before any access to the field, since the
    // engine works on the current record.
    if (LoadAndCheckLock(context, record).Or(true)) return false;
    const std::unique_ptr<VValue> old = gEngine->GetFieldValue(field_);
    // Where there can't be none, a zero stands for no value, as when somebody empties the cell in its editor.
    const bool is_cleared = value.GetKind() == ValueKind::kEmpty && IsPlainFieldType(TypeOfField(field_));
    // The temporary text lives until the end of the whole call, so the reference to it stays valid
    // inside StoreInField.
    if (!StoreInField(field_, is_cleared ? static_cast<const VValue&>(VText()) : value)) return false;
    // A record that is open in a form is saved by that, whatever the host says to this.
    const bool is_saved = SaveField(field_);
    // The table is idle, so no form will save the record later. The old value goes back and the
    // entry fails as a whole.
    if (!is_saved && CanRefreshAtOnce()) {
        if (old) StoreInField(field_, *old);
        return false;
    }
    if (is_saved) {
        // A saved record may alter other rows and related lists, so the range and the relations
        // are both told. An unsaved one changes just the cached value of this row.
        context.range.RecordsMayHaveChanged(context.sheet);
        tsLinkedData::ReportChangesOfRelations();
    } else if (const std::unique_ptr<VValue> stored = gEngine->GetFieldValue(field_)) {
        // What the field has made of the value is what the sheet is to show.
        context.range.UpdateCachedValue(*this, record, *stored);
    }
    gEngine->FieldChanged(field_);
    return true;
}

bool tsLinkedFieldColumn::RegisterLink(const HostLink& link) {
    gEngine->LinkField(link, field_);
    return true;
}
