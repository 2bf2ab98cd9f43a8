#include "documents/document_file.h"

#include <algorithm>

#include "documents/native/native_document.h"
#include "files/fs/file_replacement.h"
#include "sheet/area/sheet_area.h"
#include "sheet/content/sheet_document.h"
#include "sheet/tessera.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

constexpr std::array kNativeKinds{document_kind::kDocument, FourCC("SSET"), FourCC("TESK"), FourCC("KSET"),
                                  FourCC("OTS7")};
constexpr std::array kTemplateKinds{document_kind::kTemplate, FourCC("TEKM")};

bool IsAmong(OSType kind, std::span<const OSType> kinds) {
    return std::find(kinds.begin(), kinds.end(), kind) != kinds.end();
}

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

std::vector<uint8_t> ContentsOf(VFile& file) {
    if (file.Open(VFile::Access::kRead) != kNoError) throw tsLanguageError(kErrorFileAccess);
    const int32_t size = file.GetSize();
    std::vector<uint8_t> bytes(std::max(size, 0));
    const bool read = size == 0 || (size > 0 && file.ReadBlockAt(bytes.data(), size, 0) == kNoError);
    file.Close();
    if (!read) throw tsLanguageError(kErrorFileAccess);
    return bytes;
}

OSType KindOf(const VFile& file, OSType given, std::span<const uint8_t> bytes) {
    OSType kind = given == document_kind::kUnknown ? file.GetType() : given;
    if ((kind == 0 || kind == document_kind::kUnknown) && bytes.size() >= sizeof kind)
        std::memcpy(&kind, bytes.data(), sizeof kind);
    return kind;
}

}  // namespace

void OpenDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file, OSType kind, tsOpenAs open_as) {
    const StFileReleased released(sheet);
    const std::vector<uint8_t> bytes = ContentsOf(*file);
    kind = KindOf(*file, kind, bytes);
    const bool is_template = IsAmong(kind, kTemplateKinds);
    // TODO: import legacy documents, SYLK, text and the host's reports.
    if (!is_template && !IsAmong(kind, kNativeKinds)) throw tsLanguageError(kErrorBadDocumentKind);

    VPtrStream stream(bytes);
    stream.OpenReading();
    CheckDocumentStart(stream);
    sheet.Document().file.reset();
    ReadDocument(sheet, stream);
    sheet.SetModified();
    if (!is_template && open_as == tsOpenAs::kDocument) AdoptDocumentFile(sheet, std::move(file));

    sheet.UpdateEntryBar();
    if (tsPlugIn* area = sheet.GetArea()) area->RequestCommandUpdate();
}

void WriteDocumentFile(tsTessera& sheet, VFile& file, OSType kind) {
    // TODO: export as text, SYLK and HTML.
    if (kind != document_kind::kDocument && kind != document_kind::kTemplate)
        throw tsLanguageError(kErrorBadDocumentKind);
    sheet.EndEditing(tsEditEnd::kStore);

    // The writer goes back to fill in a length for every cell, which is cheap only in memory.
    VOwnedHandle bytes;
    VHandleStream memory(bytes);
    memory.OpenWriting();
    WriteDocument(sheet, memory);
    if (memory.CloseWriting() != kNoError) throw tsLanguageError(kErrorFileAccess);

    const StFileReleased released(sheet);
    const auto write = [&](VStream& stream) { return stream.PutBlock(VHandleLock(bytes.Get()).Bytes()); };
    if (ReplaceFileContents(file, write) != kNoError) throw tsLanguageError(kErrorFileAccess);
}

void AdoptDocumentFile(tsTessera& sheet, std::unique_ptr<VFile> file) {
    sheet.Document().file = std::move(file);
    // A file that is read-only stays closed; saving to it will say so.
    sheet.Document().file->Open(VFile::Access::kReadWrite);
    sheet.SetModified(false);
}
