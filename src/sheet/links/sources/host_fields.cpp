#include "sheet/links/sources/host_fields.h"

#include "host/engine/engine.h"
#include "values/streams/stream.h"

HostKind TypeOfField(HostField field) {
    return gEngine->GetFieldType(field).value_or(HostKind::kUndefined);
}

VText FieldReference(HostField field, FieldNumbering numbering) {
    if (numbering == FieldNumbering::kStored) return VText(gEngine->GetFieldReference(field));
    gEngine->MapFieldToDisplayed(field);
    return VText(gEngine->GetFieldReference(field, HostVariant::kAlternate));
}

namespace {

bool IsCalledWritable(HostField field) {
    if (gEngine->IsTableReadOnly(field.table).Or(true) ||
        !gEngine->TableState533(field.table, TableState::kWritable) || !gEngine->IsFieldEnterable(field)) {
        return false;
    }
    return gEngine->IsFieldAlwaysEnterable(field) ||
           gEngine->GetTableAccessMode(field.table) == kTableOpenForEntry;
}

}  // namespace

// A question that the host refuses just then must not pass for a lock: the first key of an entry would be
// lost, and the others would make another number.
bool IsFieldWritable(HostField field) {
    return IsCalledWritable(field) || IsCalledWritable(field);
}

bool CanBeEmptied(HostKind type) {
    return type == HostKind::kAlpha || type == HostKind::kText || type == HostKind::kPictureField;
}

bool StoreInField(HostField field, const VValue& value) {
    const bool clears_text = value.GetKind() == ValueKind::kEmpty &&
                             VEngine::GetValueKindOfHostKind(TypeOfField(field)) == ValueKind::kString;
    return clears_text ? gEngine->SetFieldValue(VText(), field) : gEngine->SetFieldValue(value, field);
}

HostField ReadField(VStream& stream) {
    return {stream.GetWord(), stream.GetWord()};
}

void WriteField(HostField field, VStream& stream) {
    stream.PutWord(field.table);
    stream.PutWord(field.field);
}
