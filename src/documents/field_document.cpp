/*
 * Moves a document between the sheet and a BLOB field. Both directions first check the table, the
 * field's type and the current record, and keep the host's answer about the record to choose the
 * right error later. Loading then finds where the document starts in the field's bytes, while
 * saving writes through a stream onto the field.
 */
#include "documents/field_document.h"

#include "core/is_between.h"
#include "documents/document_stream.h"
#include "documents/native/native_document.h"
#include "host/engine/engine.h"
#include "host/engine/record_stream.h"
#include "sheet/tessera.h"
#include "values/streams/ptr_stream.h"

namespace {

/// Answers whether the host says that there is a current record. It may also refuse when there is none.
bool CheckDocumentField(HostField field) {
    RequireDirectly(IsBetween(field.table, 1, gEngine->CountTables()), kErrorNoSuchTable);
    // A type that the host does not give passes the next check but fails the one for a BLOB, so it
    // ends as `kErrorBadFieldType`.
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    RequireDirectly(type != HostKind::kUndefined, kErrorUnusableField);
    RequireDirectly(type == HostKind::kBlob, kErrorBadFieldType);
    const VAnswer<int32_t> position = gEngine->GetSelectedRecordNumber(field.table);
    RequireDirectly(position.IsRefused() || *position >= 1, kErrorNoCurrentRecord);
    return !position.IsRefused();
}

/// The document may follow a prefix, of whose length the field's first two bytes keep only the low 16 bits.
void SkipToDocument(VStream& stream) {
    constexpr int64_t kLengthModulus = 0x10000;
    // Goes back to the position after the look, so that a match leaves the stream right at the
    // magic number.
    const auto starts_at = [&](int64_t position) {
        stream.SetPosition(static_cast<uint32_t>(position));
        const OSType magic = stream.GetUnsignedLong();
        stream.SetPosition(static_cast<uint32_t>(position));
        return ClassifyMagic(magic) != tsDocumentMagic::kUnknown;
    };
    if (starts_at(0)) return;
    // A prefix of 70000 bytes keeps 4464 as its length, so 4464 is tried first and 70000 next.
    for (int64_t position = stream.GetWord(); position >= 0 && position < stream.GetSize();
         position += kLengthModulus) {
        if (starts_at(position)) return;
    }
    throw tsLanguageError(kErrorNotADocument);
}

}  // namespace

bool LoadDocumentFromField(tsTessera& sheet, HostField field) {
    const bool has_record = CheckDocumentField(field);
    const std::optional<std::vector<uint8_t>> bytes = gEngine->GetFieldData(field);
    // Without a confirmed record, only actual data proves that there is one. This check comes
    // first, so that a missing record is not reported as a failed read or an empty field.
    RequireDirectly(has_record || (bytes && !bytes->empty()), kErrorNoCurrentRecord);
    RequireDirectly(bytes.has_value(), kErrorFileAccess);
    RequireDirectly(!bytes->empty(), kErrorBadDocumentKind);
    VPtrStream stream(*bytes);
    stream.OpenReading();
    SkipToDocument(stream);
    return ReadStoredDocument(sheet, stream);
}

void SaveDocumentToField(tsTessera& sheet, HostField field) {
    const bool has_record = CheckDocumentField(field);
    VRecordStream stream(field);
    RequireDirectly(stream.OpenWriting() == kNoError, kErrorCommandFailed);
    WriteDocument(sheet, stream);
    // A failed close is blamed on the record if the host did not confirm one before.
    RequireDirectly(stream.CloseWriting() == kNoError, has_record ? kErrorFileAccess : kErrorNoCurrentRecord);
}
