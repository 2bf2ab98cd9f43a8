#include "documents/templates/area_template.h"

#include "documents/document_file.h"
#include "documents/native/native_document.h"
#include "files/fs/folder.h"
#include "host/engine/engine.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace {

constexpr OSType kCreator = FourCC("ORSP");
constexpr std::wstring_view kFolderName = L"TesseraTemplates";
constexpr std::wstring_view kOtherExtension = L".OTS";

/// A name that cannot lead out of its folder, and is still no other's: what a path would read in it is
/// spelled as "%" and its code.
std::wstring AsPathPart(std::wstring_view name, std::wstring_view also_spelled = {}) {
    constexpr std::wstring_view kSpelled = L"\\/:*?\"<>|%";
    // Windows drops these from the end of a name, and so finds ".." in ".. ".
    const size_t kept_end = name.find_last_not_of(L". ") + 1;
    VText part;
    for (size_t index = 0; const wchar_t unit : name) {
        if (index++ < kept_end && unit >= L' ' && kSpelled.find(unit) == name.npos &&
            also_spelled.find(unit) == name.npos) {
            part += unit;
        } else {
            (part += L'%').AppendLong(unit, NumberFormat::kHex2);
        }
    }
    return part.ToWide();
}

/// With its closing backslash.
std::wstring TemplatesFolder() {
    VText root;
    if (!gEngine->HasHostStorage()) {
        gEngine->GetHostFolder(root);
        return root.ToWide();
    }
    gEngine->GetHostFolderPath(root);
    return root.ToWide().append(kFolderName) + L'\\' + AsPathPart(gEngine->GetDatabaseName()) + L'\\';
}

/// Without an extension, for which a dot in the name would be taken.
std::wstring TemplatePath(std::wstring_view name) {
    return TemplatesFolder() + AsPathPart(name, L".");
}

VFile TemplateFile(std::wstring_view name) {
    return VFile(TemplatePath(name), document_kind::kDocument, kCreator);
}

bool SaveInHost(tsTessera& sheet, std::wstring_view name) {
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    if (stream.OpenWriting() != kNoError) return false;
    WriteDocument(sheet, stream);
    return stream.CloseWriting() == kNoError &&
           gEngine->WriteHostData(VHandleLock(bytes.Get()).Bytes(), name, document_kind::kDocument, kCreator);
}

bool SaveAsFile(tsTessera& sheet, std::wstring_view name) {
    if (gEngine->HasHostStorage()) VFolder::CreatePath(TemplatesFolder());
    VFile file = TemplateFile(name);
    try {
        WriteDocumentFile(sheet, file, document_kind::kDocument);
        return true;
    } catch (const tsLanguageError&) {
        return false;
    }
}

/// False when the host has none. Throws when it has one and refuses to give it.
bool LoadFromHost(tsTessera& sheet, std::wstring_view name) {
    if (!gEngine->HasHostStorage() || !tsSharedState::Get().Options().read_templates_from_host) return false;
    for (const OSType kind : {document_kind::kDocument, document_kind::kLegacy}) {
        std::vector<uint8_t> bytes;
        if (!gEngine->ReadHostData(bytes, name, kind, kCreator) || bytes.empty()) continue;
        VPtrStream stream(bytes);
        stream.OpenReading();
        ReadStoredDocument(sheet, stream);
        return true;
    }
    RequireDirectly(!gEngine->HostDataExists(name).Or(false), kErrorFileAccess);
    return false;
}

void LoadFromFile(tsTessera& sheet, std::wstring_view name) {
    auto file = std::make_unique<VFile>(TemplateFile(name));
    if (!file->Exists()) file = std::make_unique<VFile>(TemplatePath(name).append(kOtherExtension));
    if (file->Exists())
        OpenDocumentFile(sheet, std::move(file), document_kind::kUnknown, tsOpenAs::kTemplate);
}

}  // namespace

bool SavesTemplatesInHost() {
    return gEngine->HasHostStorage() && tsSharedState::Get().Options().save_templates_in_host;
}

bool HasSavedTemplate(std::wstring_view name) {
    return SavesTemplatesInHost() ? gEngine->HostDataExists(name).Or(true) : TemplateFile(name).Exists();
}

bool SaveTemplate(tsTessera& sheet, std::wstring_view name) {
    return SavesTemplatesInHost() ? SaveInHost(sheet, name) : SaveAsFile(sheet, name);
}

bool LoadAreaTemplate(tsTessera& sheet, std::wstring_view name) {
    bool is_given = true;
    try {
        if (!LoadFromHost(sheet, name)) LoadFromFile(sheet, name);
        // What its formulas have read of the host belongs to the record in which it was saved.
        sheet.Dependencies().KeepResultsOverAreas(false);
        sheet.RecalcVolatileCells();
    } catch (const tsLanguageError& error) {
        // A form opens with what could be read rather than not at all.
        is_given = error.Kind() != kErrorFileAccess;
    }
    sheet.SetModified(false);
    return is_given;
}
