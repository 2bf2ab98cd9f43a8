#include "files/fs/mac_location.h"

#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

std::wstring NameIn(const mac::FileLocation& location) {
    VText name;
    name.FromBytes(location.name.View(), CharSet::kMac);
    return name.ToWide();
}

}  // namespace

std::optional<mac::FileLocation> GetMacLocation(const VFolder& folder) {
    const mac::FileLocation location = mac::GetFolderLocation(folder.GetPathString().c_str());
    return location.folder == 0 ? std::nullopt : std::optional(location);
}

std::optional<mac::FileLocation> GetMacLocation(const VFile& file) {
    const std::unique_ptr<VFolder> folder = file.GetParent();
    std::optional<mac::FileLocation> location = folder ? GetMacLocation(*folder) : std::nullopt;
    if (!location) return std::nullopt;
    const std::wstring name = file.GetName() + file.GetExtension();
    VText(name).ToPString(location->name.bytes);
    return NameIn(*location) == name ? location : std::nullopt;
}

std::wstring GetPathOfMacLocation(const mac::FileLocation& location) {
    const wchar_t* folder = mac::GetLocationFolder(&location);
    return folder ? folder + NameIn(location) : std::wstring();
}

}  // namespace oldpack
