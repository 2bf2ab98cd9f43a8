#include "documents/field_document.h"

#include "commands/area_locker.h"
#include "documents/native/native_document.h"
#include "host/engine/engine.h"
#include "host/engine/record_stream.h"
#include "host/plugin_strings.h"
#include "plugin/tessera_package.h"
#include "sheet/events/language_errors.h"

namespace {

void CheckDocumentField(HostField field) {
    RequireDirectly(IsBetween(field.table, 1, gEngine->CountTables()), kErrorNoSuchTable);
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    RequireDirectly(type != HostKind::kUndefined, kErrorUnusableField);
    RequireDirectly(type == HostKind::kBlob, kErrorBadFieldType);
    RequireDirectly(gEngine->GetSelectedRecordNumber(field.table) >= 1, kErrorNoCurrentRecord);
}

/// The document may follow a prefix, of whose length the field's first two bytes keep only the low 16 bits.
void SkipToDocument(VStream& stream) {
    constexpr int64_t kLengthModulus = 0x10000;
    const auto starts_at = [&](int64_t position) {
        stream.SetPosition(static_cast<uint32_t>(position));
        const OSType magic = stream.GetUnsignedLong();
        stream.SetPosition(static_cast<uint32_t>(position));
        return ClassifyMagic(magic) != tsDocumentMagic::kUnknown;
    };
    if (starts_at(0)) return;
    for (int64_t position = stream.GetWord(); position >= 0 && position < stream.GetSize();
         position += kLengthModulus) {
        if (starts_at(position)) return;
    }
    throw tsLanguageError(kErrorNotADocument);
}

/// These leave a new record's area with an empty sheet, as they should.
bool MeansNoDocument(TSLanguageErrorKind error) {
    return error == kErrorNoCurrentRecord || error == kErrorBadDocumentKind;
}

bool ConfirmConversion() {
    // TODO: ask with the conversion dialog, in which the user can also settle the question for good.
    return !tsPackage::Get().MustAskBeforeConverting() ||
           gEngine->Confirm(MessageText(tsMessage::kConvertDocument));
}

}  // namespace

uint32_t LoadDocumentFromField(tsTessera& sheet, HostField field) {
    CheckDocumentField(field);
    VRecordStream stream(field);
    if (stream.OpenReading() != kNoError) {
        const bool is_empty = gEngine->GetFieldData(field).has_value();
        throw tsLanguageError(is_empty ? kErrorBadDocumentKind : kErrorFileAccess);
    }
    SkipToDocument(stream);
    return ReadDocument(sheet, stream);
}

void SaveDocumentToField(tsTessera& sheet, HostField field) {
    sheet.EndEditing(tsEditEnd::kStore);
    CheckDocumentField(field);
    VRecordStream stream(field);
    RequireDirectly(stream.OpenWriting() == kNoError, kErrorCommandFailed);
    WriteDocument(sheet, stream);
    RequireDirectly(stream.CloseWriting() == kNoError, kErrorFileAccess);
}

void tsDocMgr::LoadDocument() {
    if (!area_) return;
    const tsAreaLocker sheet(tsPackage::Get(), area_->GetAreaReference());
    sheet->ClearDocument();
    sheet->ResetToNewDocument();
    stored_ = Stored::kCurrent;
    // TODO: without a document in a field, start from the area's template.
    if (!IsBound()) return sheet.UpdateCommands();

    TSLanguageErrorKind failure = kErrorNone;
    try {
        if (LoadDocumentFromField(*sheet, {GetTable(), GetField()}) < kDocumentVersion)
            stored_ = Stored::kOlderFormat;
    } catch (const tsLanguageError& error) {
        if (!MeansNoDocument(error.Kind())) failure = error.Kind();
    }
    sheet->SetModified(false);
    sheet.Refresh();
    if (failure == kErrorNone) return;
    stored_ = Stored::kUnreadable;
    Report(failure);
}

void tsDocMgr::StoreDocument() {
    if (!area_ || !IsBound() || !area_->GetSheet()) return;
    const tsAreaLocker sheet(tsPackage::Get(), area_->GetAreaReference());
    sheet->EndEditing(tsEditEnd::kStore);
    if (stored_ == Stored::kUnreadable && !sheet->IsModified()) return;
    if (stored_ == Stored::kOlderFormat && !ConfirmConversion()) return;
    try {
        SaveDocumentToField(*sheet, {GetTable(), GetField()});
        stored_ = Stored::kCurrent;
    } catch (const tsLanguageError& error) {
        Report(error.Kind());
    }
}

void tsDocMgr::Report(TSLanguageErrorKind error) const {
    tsPackage::Get().GetLastError() = {error, area_->GetAreaReference()};
    ReportLastError(tsPackage::Get());
}
