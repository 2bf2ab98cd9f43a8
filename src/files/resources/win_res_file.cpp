#include "files/resources/win_res_file.h"

#include <algorithm>

#include "core/ascii.h"
#include "core/byte_order.h"
#include "core/memory/memory_manager.h"
#include "files/fs/file.h"

namespace oldpack {
namespace {

constexpr size_t kLongestNameAsked = 30;
constexpr size_t kLongestNameListed = 31;

std::string NameOfType(OSType type) {
    if (type <= UINT16_MAX) return "#" + std::to_string(type);
    std::string name(sizeof type, 0);
    StoreScalar(name.data(), type, ByteOrder::kBigEndian);
    return IsAsciiDigit(name.front()) ? "_" + name : name;
}

OSType TypeOfName(const char* name) {
    if (IS_INTRESOURCE(name)) return static_cast<OSType>(reinterpret_cast<uintptr_t>(name));
    std::string code = name[0] == '_' ? name + 1 : name;
    code.resize(sizeof(OSType));
    return LoadScalar<OSType>(code.data(), ByteOrder::kBigEndian);
}

std::wstring WideNameOfType(OSType type) {
    const std::string name = NameOfType(type);
    std::wstring wide(name.size(), 0);
    wide.resize(::MultiByteToWideChar(CP_ACP, 0, name.data(), name.size(), wide.data(), wide.size()));
    return wide;
}

BOOL CALLBACK CollectType(HMODULE, LPSTR name, LONG_PTR types) {
    reinterpret_cast<std::vector<OSType>*>(types)->push_back(TypeOfName(name));
    return TRUE;
}

BOOL CALLBACK CollectName(HMODULE, LPCWSTR, LPWSTR name, LONG_PTR names) {
    reinterpret_cast<std::vector<std::wstring>*>(names)->push_back(
        IS_INTRESOURCE(name) ? L"#" + std::to_wstring(reinterpret_cast<uintptr_t>(name))
                             : std::wstring(name));
    return TRUE;
}

HRSRC ToModule(VResourceHandle resource) {
    return reinterpret_cast<HRSRC>(resource);
}

}  // namespace

VWinResFile::VWinResFile(std::wstring_view path)
    : module_(::LoadLibraryExW(std::wstring(path).c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE)),
      owns_module_(true) {}

VWinResFile::VWinResFile(const VFile& file) : VWinResFile(file.GetSystemPath()) {}

VWinResFile::~VWinResFile() {
    if (owns_module_ && module_) ::FreeLibrary(module_);
}

VResourceHandle VWinResFile::GetNamedResource(OSType type, std::wstring_view name, bool* host_flag) {
    if (host_flag) *host_flag = true;
    if (!module_) return nullptr;
    return reinterpret_cast<VResourceHandle>(
        ::FindResourceW(module_, std::wstring(name).c_str(), WideNameOfType(type).c_str()));
}

VResourceHandle VWinResFile::GetResourceByNameOrID(OSType type, std::wstring_view text, bool* host_flag) {
    return GetNamedResource(type, text.substr(0, kLongestNameAsked), host_flag);
}

VResourceHandle VWinResFile::GetIndResource(OSType type, int32_t index, bool*) {
    const std::vector<std::wstring> names = ListNames(type);
    return index >= 1 && index <= std::ssize(names) ? GetNamedResource(type, names[index - 1]) : nullptr;
}

void* VWinResFile::LockResource(VResourceHandle resource) {
    return resource ? ::LockResource(::LoadResource(module_, ToModule(resource))) : nullptr;
}

VHandle VWinResFile::DetachResource(VResourceHandle resource) {
    const void* data = LockResource(resource);
    return data ? gMemoryMgr->NewHandleFromData(data, GetResourceSize(resource)) : nullptr;
}

int32_t VWinResFile::GetResourceSize(VResourceHandle resource) {
    return resource ? static_cast<int32_t>(::SizeofResource(module_, ToModule(resource))) : 0;
}

int32_t VWinResFile::CountResources(OSType type) {
    return static_cast<int32_t>(ListNames(type).size());
}

std::vector<OSType> VWinResFile::GetResourceTypes() {
    std::vector<OSType> types;
    if (module_) ::EnumResourceTypesA(module_, CollectType, reinterpret_cast<LONG_PTR>(&types));
    return types;
}

std::vector<std::wstring> VWinResFile::GetResourceNames(OSType type) {
    std::vector<std::wstring> names = ListNames(type);
    for (std::wstring& name : names) name.resize(std::min(name.size(), kLongestNameListed));
    return names;
}

std::vector<std::wstring> VWinResFile::ListNames(OSType type) const {
    std::vector<std::wstring> names;
    if (module_) {
        ::EnumResourceNamesW(module_, WideNameOfType(type).c_str(), CollectName,
                             reinterpret_cast<LONG_PTR>(&names));
    }
    return names;
}

}  // namespace oldpack
