/*
 * Reads and writes a host field on behalf of a sheet cell, which itself keeps nothing but the
 * field's identity, so a value comes from whichever record is current at that moment. Reading goes
 * straight to the sheet access or the engine. An entry takes the longer path through StoreValue:
 * store, perhaps save, then report the change.
 */
#include "sheet/links/sources/cell_field.h"

#include "host/engine/engine.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/sheet_access.h"
#include "model/stored_data.h"
#include "model/styles/display_format.h"
#include "sheet/links/sources/host_fields.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
}

tsCellField::tsCellField(VStream& stream) {
    ReadVersion(stream, kVersion);
    field_ = ReadField(stream);
    CheckStream(stream);
}

void tsCellField::WriteToStream(VStream& stream) const {
    stream.PutLong(kFieldCellCode);
    stream.PutWord(kVersion);
    WriteField(field_, stream);
}

bool tsCellField::IsReadOnly() const {
    return IsFieldLocked(field_).Or(false);
}

VText tsCellField::GetLinkName(FieldNumbering numbering) const {
    return FieldReference(field_, numbering);
}

tsHostState tsCellField::GetHostState(tsTessera&, const tsSharedFields& known) const {
    return StateOfCurrentRecord(field_, known);
}

ValueKind tsCellField::GetValueKind(tsTessera&, tsCellPosition) {
    return VEngine::GetValueKindOfHostKind(TypeOfField(field_));
}

std::unique_ptr<VValue> tsCellField::GetValueCopy(tsTessera& sheet, tsCellPosition) {
    return sheet_access::GetFieldValue(sheet, field_);
}

std::optional<VText> tsCellField::GetEditText(tsTessera& sheet, tsCellPosition position) {
    const std::unique_ptr<VValue> value = GetValueCopy(sheet, position);
    return value ? std::optional(TextToEdit(*value)) : std::nullopt;
}

bool tsCellField::StoreValue(tsTessera& sheet, tsCellPosition, std::unique_ptr<VValue> value) {
    // StoreInField takes a reference, so a null value is turned into an empty one first.
    if (!value) value = std::make_unique<VEmpty>();
    // To save the record may run a method, which may take the cell away.
    const HostField field = field_;
    // Kept so that the field can be put back if the save fails. Without a former value the field
    // stays as stored.
    const std::unique_ptr<VValue> former = gEngine->GetFieldValue(field);
    if (!StoreInField(field, *value)) return false;
    // Whoever goes on to a list of these records makes another one current, and so may a formula's method.
    // The host would drop the entry. A form saves its record itself.
    const bool may_be_left = tsLinkedData::AreListed(field.table) || sheet.Dependencies().MayCallHost();
    // A refused answer counts as not idle. The record is then neither saved nor noted here, but
    // the change is still reported.
    const bool is_idle = gEngine->IsTableIdle(field.table).Or(false);
    if (may_be_left && is_idle) {
        if (!SaveField(field)) {
            if (former) StoreInField(field, *former);
            return false;
        }
        tsLinkedData::ReportChangesOfLists(field.table);
    } else if (is_idle) {
        // Nothing is about to leave the record, so the entry stays in it unsaved and is merely
        // noted.
        NoteUnsavedEntry(field);
    }
    gEngine->FieldChanged(field);
    return true;
}

bool tsCellField::RegisterLink(const HostLink& link) {
    gEngine->LinkField(link, field_);
    return true;
}
