#include "files/dialogs/file_dialogs.h"
#include "files/resources/resource_file.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

void StartIn(VFolder* folder, VFileDialogFilter& filter) {
    if (folder && folder->Exists()) filter.Options().initial_folder = folder;
}

}  // namespace

VSystem::ChosenFile VSystem::GetFile(VResourceFile& resources, int16_t id, VFolder* start_folder) {
    VGetFileDialogFilter filter(resources, id);
    StartIn(start_folder, filter);
    std::unique_ptr<VFile> file = ShowOpenFileDialog(filter);
    const OSType kind = file ? filter.GetChosenMainKind() : 0;
    return {std::move(file), kind};
}

VSystem::ChosenFile VSystem::PutFile(std::wstring_view proposed_name, VResourceFile& resources, int16_t id,
                                     VFolder* start_folder) {
    VPutFileDialogFilter filter(resources, id);
    StartIn(start_folder, filter);
    std::unique_ptr<VFile> file = ShowSaveFileDialog(proposed_name, filter);
    return {std::move(file), filter.GetChosenMainKind()};
}

VSystem::ChosenFile VSystem::GetFileFromResource(VResourceFile& resources, std::wstring_view resource_name,
                                                 VFolder* start_folder) {
    return GetFile(resources,
                   resources.GetResourceIDForName(VGetFileDialogFilter::kResourceType, resource_name),
                   start_folder);
}

VSystem::ChosenFile VSystem::PutFileFromResource(std::wstring_view proposed_name, VResourceFile& resources,
                                                 std::wstring_view resource_name, VFolder* start_folder) {
    const int16_t id = resources.GetResourceIDForName(VPutFileDialogFilter::kResourceType, resource_name);
    return PutFile(proposed_name, resources, id, start_folder);
}

}  // namespace oldpack
