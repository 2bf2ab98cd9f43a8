#include "files/fs/mac_file_info.h"

#include "core/byte_order.h"
#include "files/fs/path_text.h"
#include "files/fs/win32_support.h"

namespace oldpack {
namespace {

struct AfpInfo {
    char signature[4] = "AFP";
    uint32_t version = 0x00010000;
    uint32_t reserved = 0;
    uint32_t backup_time = 0x80000000;
    /// The type and the creator are big-endian.
    OSType type = 0;
    OSType creator = 0;
    uint8_t finder_info[24] = {};
    uint8_t prodos_info[12] = {4};
};
static_assert(sizeof(AfpInfo) == 60 && offsetof(AfpInfo, type) == 16 && offsetof(AfpInfo, prodos_info) == 48);

}  // namespace

bool HasNamedStreams(void* open_file) {
    DWORD features = 0;
    ::GetVolumeInformationByHandleW(open_file, nullptr, 0, nullptr, nullptr, &features, nullptr, 0);
    return (features & FILE_NAMED_STREAMS) != 0;
}

void WriteMacFileInfo(std::wstring_view path, OSType type, OSType creator) {
    const std::wstring name = MakeWin32Path(std::wstring(path) + L":AFP_AfpInfo");
    const VKernelHandle stream = AdoptFileHandle(::CreateFileW(
        name.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
    const AfpInfo info = {.type = ByteSwapped(type), .creator = ByteSwapped(creator)};
    DWORD written = 0;
    if (stream) ::WriteFile(stream.get(), &info, sizeof info, &written, nullptr);
}

}  // namespace oldpack
