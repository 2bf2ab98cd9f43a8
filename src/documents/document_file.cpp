#include "documents/document_file.h"

#include "files/fs/file_replacement.h"
#include "files/fs/file_stream.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/open_document.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/sheet_document.h"
#include "sheet/input/output.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

namespace {

/// Lets go of the document's file for a scope, in case that is the very file to be read or replaced.
class StFileReleased {
public:
    explicit StFileReleased(tsTessera& sheet) : document_(sheet.Document()) {
        if (document_.file) document_.file->Close();
    }
    StFileReleased(const StFileReleased&) = delete;
    StFileReleased& operator=(const StFileReleased&) = delete;
    ~StFileReleased() {
        if (document_.file && !document_.file->IsOpen()) document_.file->Open(VFile::Access::kReadWrite);
    }

private:
    tsSheetDocument& document_;
};

tsFileState StateOf(const VFile& file) {
    return {VFile(file).GetSize(), file.GetTimeStamp(VFile::Stamp::kLastWrite).file_time};
}

OSType KindOf(const VFile& file, OSType given, VStream& stream) {
    const OSType kind = given == document_kind::kUnknown ? file.GetType() : given;
    return kind == 0 || kind == document_kind::kUnknown ? GuessDocumentKind(stream) : kind;
}

/// Answers the file's kind.
OSType ReadDocumentFile(tsTessera& sheet, VFile& file, OSType given_kind) {
    VFileStream stream(file);
    if (stream.OpenReading() != kNoError) throw tsLanguageError(kErrorFileAccess);
    const int32_t earlier_failures = file.GetErrors().GetCount();
    try {
        const OSType kind = KindOf(file, given_kind, stream);
        ReadDocumentOfKind(sheet, stream, kind);
        return kind;
    } catch (const tsLanguageError&) {
        // To the reader, bytes that the system fails to deliver look like a damaged document.
        if (file.GetErrors().GetCount() > earlier_failures) throw tsLanguageError(kErrorFileAccess);
        throw;
    }
}

}  // namespace

bool OpenDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file, OSType kind, tsOpenAs open_as) {
    const StFileReleased released(sheet);
    const uint32_t new_document = sheet.Document().serial_number + 1;
    {
        const StReplacingDocument replacing(sheet);
        const bool is_native = document_kind::IsNativeDocument(ReadDocumentFile(sheet, *file, kind));
        // A method has opened another one, which does not belong into this file.
        if (sheet.Document().serial_number != new_document) return false;

        sheet.SetModified();
        if (is_native && open_as == tsOpenAs::kDocument) AdoptDocumentFile(sheet, std::move(file));
        sheet.UpdateEntryBar();
        if (tsSheetOwner* area = sheet.GetArea()) area->RequestCommandUpdate();
    }
    return sheet.Document().serial_number == new_document;
}

void WriteDocumentFile(tsTessera& sheet, VFile& file, OSType kind, tsExportScope scope) {
    sheet.StoreEntry();
    const tsOpenDocument document(sheet);
    const StOutput output(sheet);
    ComputeReadersOfOtherAreas(sheet);
    // A formula's method has opened another one, which does not belong into this file.
    RequireDirectly(document.IsStillInSheet(), kErrorFileAccess);

    const StFileReleased released(sheet);
    bool has_all_letters = true;
    const auto write = [&](VStream& stream) {
        has_all_letters = WriteDocumentOfKind(sheet, stream, kind, scope);
        return stream.GetError();
    };
    RequireDirectly(ReplaceFileContents(file, write) == kNoError, kErrorFileAccess);
    RequireDirectly(has_all_letters, kErrorLettersLost);
}

void AdoptDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file) {
    tsSheetDocument& document = sheet.Document();
    document.file = std::move(file);
    // A file that is read-only stays closed; saving to it will say so.
    if (!document.file->IsOpen()) document.file->Open(VFile::Access::kReadWrite);
    document.file_state = StateOf(*document.file);
    document.is_ahead_of_file = false;
    sheet.SetModified(false);
}

bool HasNewerFile(const tsTessera& sheet) {
    const tsSheetDocument& document = sheet.Document();
    if (!document.file) return false;
    VFile file(*document.file);
    // A share may have gone and come back since anybody has looked.
    file.ResetState();
    return file.Exists() && StateOf(file) != document.file_state;
}
