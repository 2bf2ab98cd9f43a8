#include <algorithm>

#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/package/package.h"
#include "host/package/preference_seeding.h"

namespace oldpack {
namespace {

constexpr wchar_t kPreferencesSuffix[] = L" Prefs v14";

/// Opens or creates a resource file that every user of the machine may read and write. Its lookups stay
/// inside it: they must not find the plug-in's own resources.
std::unique_ptr<VMacResFile> OpenSharedFile(const std::wstring& path) {
    auto file = std::make_unique<VMacResFile>(path, VMacResFile::IfMissing::kCreate);
    if (!file->IsOpen()) return nullptr;
    file->SetOneFileOnly(true);
    VFile(VMacResFile::GetResourceFilePath(path), 0, 0, VFile::Extension::kKeep).GrantAccessToEveryone();
    return file;
}

/// The file for the open database in the folder `name` of the preferences folder.
std::unique_ptr<VMacResFile> OpenKindResourceFile(std::wstring_view name) {
    const std::unique_ptr<VFolder> preferences = gEngine->GetPreferencesFolder();
    if (!preferences) return nullptr;
    VFolder folder(*preferences, name);
    if (!folder.Exists()) {
        if (folder.Create(VFolder::IfExists::kFail) != kNoError) return nullptr;
        folder.GrantAccessToEveryone();
    }
    return OpenSharedFile(folder.GetPathString() + gEngine->GetDatabaseName());
}

}  // namespace

VMacResFile* VPackage::GetPreferencesFile() {
    if (!preferences_) OpenPreferences();
    return preferences_.get();
}

void VPackage::OpenPreferences() {
    preferences_.reset();
    if (const std::unique_ptr<VFolder> folder = gEngine->GetPreferencesFolder()) {
        preferences_ = OpenSharedFile(folder->GetPathString() + name_ + kPreferencesSuffix);
    }
    if (preferences_) SeedPreferences(resource_file_, *preferences_, name_);
}

VMacResFile* VPackage::AcquireKindResourceFile(uint16_t kind_id, std::wstring_view name) {
    if (!kind_files_.contains(kind_id)) {
        std::unique_ptr<VMacResFile> file = OpenKindResourceFile(name);
        if (!file) return nullptr;
        kind_files_[kind_id] = {std::move(file), 0};
    }
    KindFile& shared = kind_files_[kind_id];
    ++shared.use_count;
    return shared.file.get();
}

void VPackage::ReleaseKindResourceFile(const VMacResFile* file) {
    const auto found =
        std::ranges::find(kind_files_, file, [](const auto& entry) { return entry.second.file.get(); });
    if (found != kind_files_.end() && --found->second.use_count == 0) kind_files_.erase(found);
}

}  // namespace oldpack
