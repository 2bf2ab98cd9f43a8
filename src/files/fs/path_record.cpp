#include "files/fs/path_record.h"

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "files/fs/file.h"
#include "files/fs/folder.h"

namespace oldpack {
namespace {

/// The record is this number, which no reader uses, then the item's kind and the units of its system path.
constexpr uint32_t kLeadingNumber = 4096;

enum class ItemKind : uint16_t { kFile, kFolder };

}  // namespace

VOwnedHandle MakeAliasHandle(const VPath& item) {
    VByteWriter record(ByteOrder::kNative);
    record.U32(kLeadingNumber);
    record.Write(item.IsFolder() ? ItemKind::kFolder : ItemKind::kFile);
    for (wchar_t unit : item.GetSystemPath()) record.Write(unit);
    return VOwnedHandle::FromBytes(record.View());
}

std::unique_ptr<VPath> ResolveAliasHandle(VHandle handle) {
    const VHandleLock lock(handle);
    VByteReader record(lock.Bytes(), ByteOrder::kNative);
    record.Skip(sizeof kLeadingNumber);
    const auto kind = record.Read<ItemKind>();
    std::wstring path;
    while (!record.AtEnd()) path += record.Read<wchar_t>();
    if (record.Ok() && kind == ItemKind::kFile) return std::make_unique<VFile>(path);
    if (record.Ok() && kind == ItemKind::kFolder) return std::make_unique<VFolder>(path);
    return nullptr;
}

}  // namespace oldpack
