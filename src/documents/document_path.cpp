/*
 * Keeps a path whose parent folder exists, and otherwise puts the host file's folder in front of
 * it, or changes nothing when that file has no parent folder.
 */
#include "documents/document_path.h"

#include "core/framework.h"
#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "host/engine/engine.h"
#include "values/strings/text.h"

std::wstring ResolveDocumentPath(std::wstring_view path) {
    if (const auto folder = VFile(path).GetParent(); folder && folder->Exists()) return std::wstring(path);
    VText host_file;
    gEngine->GetHostFilePath(host_file);
    const auto host_folder = VFile(host_file.View()).GetParent();
    return host_folder ? host_folder->GetPathString() + std::wstring(path) : std::wstring(path);
}
