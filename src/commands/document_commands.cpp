// The commands that move a whole document to and from BLOBs and files, and those of its information.

#include "area/file_menu.h"
#include "commands/blob_streams.h"
#include "commands/command_groups.h"
#include "documents/document_file.h"
#include "documents/document_path.h"
#include "documents/native/native_document.h"
#include "documents/sylk/sylk_import.h"
#include "files/resources/mac_res_file.h"
#include "forms/area/plug_in_doc_mgr.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/sheet_document.h"
#include "sheet/input/output.h"
#include "values/streams/stream.h"

namespace {

struct FileFormat {
    OSType kind;
    OSType creator;
};

constexpr OSType kOwnCreator = FourCC("TSDC");
/// By the commands' format numbers.
constexpr FileFormat kFormats[] = {
    {document_kind::kDocument, kOwnCreator},
    {document_kind::kText, kOwnCreator},
    {document_kind::kSylk, document_kind::kUnknown},
    {document_kind::kHtml, FourCC("MOSS")},
};
constexpr FileFormat kTemplateFormat{document_kind::kTemplate, kOwnCreator};

FileFormat FormatOf(const tsAreaLocker& sheet, int32_t number, int32_t lowest) {
    sheet.Require(IsBetween(number, lowest, std::ssize(kFormats) - 1), kErrorBadDocumentKind);
    return kFormats[number];
}

void SaveToPath(const tsAreaLocker& sheet, std::wstring_view path, FileFormat format, bool replace,
                tsExportScope scope) {
    auto file = std::make_unique<VFile>(ResolveDocumentPath(path), format.kind, format.creator);
    sheet.Require(replace || !file->Exists(), TSLanguageErrorKind::kErrorFileExists);
    RaisingThroughSheet(sheet, [&] { WriteDocumentFile(*sheet, *file, format.kind, scope); });
    if (format.kind == document_kind::kDocument) AdoptDocumentFile(*sheet, std::move(file));
}

template <auto kRead>
void ReadBlob(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    ReadBlobArgument(call, 2, sheet, [&](VStream& stream) {
        stream.OpenReading();
        RaisingThroughSheet(sheet, [&] { kRead(*sheet, stream); });
    });
    sheet.Refresh();
}

void DocumentToBlob(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const StOutput output(*sheet);
    ComputeReadersOfOtherAreas(*sheet);
    const VOwnedHandle copy = ReturnWrittenBlob(call, sheet, [&](VStream& stream) {
        stream.OpenWriting();
        WriteDocument(*sheet, stream);
        return stream.CloseWriting();
    });
    if (tsSheetOwner* area = sheet->GetArea()) area->GetDocMgr().NoteCopy(VHandleLock(copy.Get()).Bytes());
}

void OpenDocument(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const VText path = call.Text(2);
    VSystem::ChosenFile chosen;
    if (path.IsEmpty()) {
        chosen = VSystem::GetFile(*gEngine->GetResFile(), kOpenTypeList);
    } else {
        chosen = {std::make_unique<VFile>(ResolveDocumentPath(path)), document_kind::kUnknown};
        if (!chosen.file->Exists()) chosen.file.reset();
    }
    ReportChosenFile(chosen.file.get());
    if (!chosen.file) return sheet.Require(path.IsEmpty(), TSLanguageErrorKind::kErrorFileNotFound);

    const tsOpenAs open_as = call.Flag(3) ? tsOpenAs::kTemplate : tsOpenAs::kDocument;
    RaisingThroughSheet(sheet, [&] {
        try {
            gEngine->SetStatusVariable(
                OpenDocumentFile(*sheet, std::move(chosen.file), chosen.kind, open_as));
        } catch (...) {
            gEngine->SetStatusVariable(false);  // A dialog that its reader has shown was confirmed.
            throw;
        }
    });
    sheet.Refresh();
}

void SaveDocument(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    gEngine->SetStatusVariable(false);
    const FileFormat format = FormatOf(sheet, call.Long(5), 0);
    const bool as_template = call.Flag(3);
    if (const VText path = call.Text(2); !path.IsEmpty()) {
        SaveToPath(sheet, path, as_template ? kTemplateFormat : format, call.Flag(4),
                   tsExportScope::kWholeSheet);
        return sheet->SetModified(false);
    }
    SaveWithDialog(*sheet, as_template ? tsSaveAs::kTemplate : tsSaveAs::kDocument);
}

/// The document stays modified: no export holds all of it, so closing must still offer to save it.
void ExportDocument(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    gEngine->SetStatusVariable(false);
    const FileFormat format = FormatOf(sheet, call.Long(4), 1);
    if (const VText path = call.Text(2); !path.IsEmpty())
        return SaveToPath(sheet, path, format, call.Flag(3), tsExportScope::kExportRanges);
    SaveWithDialog(*sheet, tsSaveAs::kExport);
}

void SetDocumentInfo(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    tsDocInfo& info = sheet->Document().info;
    info.Reset();
    info.SetTitle(call.Text(2));
    info.SetSubject(call.Text(3));
    info.SetAuthor(call.Text(4));
    info.SetCompany(call.Text(5));
    info.SetNote(call.Text(6));
    sheet->SetModified();
}

void GetDocumentInfo(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsDocInfo& info = sheet->Document().info;
    call.SetText(2, info.GetTitle());
    call.SetText(3, info.GetSubject());
    call.SetText(4, info.GetAuthor());
    call.SetText(5, info.GetCompany());
    call.SetText(6, info.GetNote());
    call.SetDate(7, info.GetCreationDate().GetDate());
    call.SetLong(8, info.GetCreationTime().GetHour());
    call.SetDate(9, info.GetModificationDate().GetDate());
    call.SetLong(10, info.GetModificationTime().GetHour());
}

}  // namespace

tsCommandGroup DocumentCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"BlobToDocument", ReadBlob<ReadStoredDocument>},
        {"DocumentToBlob", DocumentToBlob},
        {"OpenDocument", OpenDocument},
        {"SaveDocument", SaveDocument},
        {"ExportDocument", ExportDocument},
        {"SetDocumentInfo", SetDocumentInfo},
        {"GetDocumentInfo", GetDocumentInfo},
        {"ImportSylk", ReadBlob<ImportSylk>},
    };
    return kHandlers;
}
