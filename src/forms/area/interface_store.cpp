/*
 * Finds or builds the block of interface resources that an area works with. Load reads the wanted
 * version from the package's list resource and takes a stored block with that version, or else has
 * BuildBlock copy the listed resources into a file in memory and stamp it. RecordBarLayout writes
 * the state of the bars into such a block, and Store puts a block into a file under a name.
 */
#include "forms/area/interface_store.h"

#include <cstring>
#include <map>
#include <tuple>
#include <utility>

#include "core/byte_reader.h"
#include "core/memory/handle_bytes.h"
#include "files/resources/mem_res_file.h"
#include "host/engine/host_moment.h"
#include "host/package/package.h"
#include "host/package/preference_seeding.h"
#include "values/strings/text.h"
#include "views/bars/dock_view.h"
#include "views/bars/status_bar.h"
#include "views/bars/tool_bar.h"

namespace oldpack {
namespace {

// Resource 0 of this type is the block's version stamp: BuildBlock writes it and HasVersion checks
// it.
constexpr OSType kVersionType = FourCC("XDVE");
constexpr OSType kDockType = FourCC("XDOK");

/// What a block holds when no list says otherwise.
constexpr OSType kInterfaceTypes[] = {
    FourCC("XBAR"), FourCC("XBUT"), FourCC("XCAT"), FourCC("XCCH"), FourCC("XCHK"), FourCC("XCOM"),
    FourCC("XDOK"), FourCC("XDRP"), FourCC("XEDT"), FourCC("XIC#"), FourCC("XICO"), FourCC("XKEY"),
    FourCC("XKLI"), FourCC("XLCH"), FourCC("XMBA"), FourCC("XMBU"), FourCC("XMNU"), FourCC("XPRO"),
    FourCC("XRAD"), FourCC("XTH#"), FourCC("XTHM"), FourCC("XTXT"), FourCC("STR#"),
};

std::optional<int16_t> FindNamedResource(VResourceFile_base& file, OSType type, std::wstring_view name) {
    const VText wanted(name);
    for (const int16_t id : file.GetResourceIDs(type)) {
        if (wanted.CompareTextNoWildcard(file.GetResourceName(type, id)) == 0) return id;
    }
    return std::nullopt;
}

/// Empty when there is no such resource.
VInterfaceBlock ReadNamedResource(VResourceFile_base& file, OSType type, std::wstring_view name) {
    const std::optional<int16_t> id = FindNamedResource(file, type, name);
    if (!id) return {};
    const VLockedResource resource(file, type, *id);
    return {resource.Bytes().begin(), resource.Bytes().end()};
}

/// 0 for a missing resource.
uint32_t ReadFirstNumber(VResourceFile_base& file, OSType type, int16_t id) {
    const VLockedResource resource(file, type, id);
    return VByteReader(resource.Bytes(), ByteOrder::kNative).U32();
}

bool HasVersion(const VInterfaceBlock& block, uint32_t version) {
    VMemResFile file(block);
    // The existence test matters when the wanted version is 0: ReadFirstNumber gives 0 for a
    // missing resource too, so a block without a stamp would pass.
    return file.ResourceExists(kVersionType, 0) && ReadFirstNumber(file, kVersionType, 0) == version;
}

std::vector<ResourceRange> ListInterfaceResources(VResourceFile_base& source, int16_t id) {
    if (const VLockedResource list(source, kResourceListType, id); list)
        return ReadResourceRanges(list.Bytes());
    std::vector<ResourceRange> ranges;
    for (const OSType type : kInterfaceTypes) ranges.push_back({type, ResourceRange::kWholeType, 0});
    return ranges;
}

VInterfaceBlock BuildBlock(VResourceFile_base& source, std::wstring_view name, int16_t id, uint32_t version) {
    VInterfaceBlock ready_made = ReadNamedResource(source, VInterfaceStore::kDialogBlockType, name);
    // No stamp is added to a ready-made block, so it needs its own to be accepted when it is read
    // back from a file.
    if (!ready_made.empty()) return ready_made;

    const VOwnedHandle handle(gMemoryMgr->NewEmptyHandle());
    VMemResFile block(handle.Get(), VMemResFile::Content::kStartEmpty);
    for (const ResourceRange& range : ListInterfaceResources(source, id)) {
        CopyResourceRange(source, block, range);
    }
    block.AddResource(kVersionType, 0, {}, {reinterpret_cast<const uint8_t*>(&version), sizeof version});
    block.UpdateFile();
    // UpdateFile had to come first, as the copy is taken from the handle and not from the file
    // object.
    return CopyOfBytes(handle.Get());
}

// Overwrites the ids in place and keeps the resource's size and count. A resource of 12 bytes has
// room for (12 - 6) / 2 = 3 ids; further bars are skipped, as is the menu tool bar, which has its
// own slot in front.
void RecordBarOrder(const VDockView& dock, VResourceFile_rw& file) {
    // The list of bars follows the ids of the menu tool bar and the status bar, and its own count.
    constexpr size_t kListOffset = 3 * sizeof(int16_t);
    const VLockedResource resource(file, kDockType, static_cast<int16_t>(dock.GetID()));
    if (resource.Bytes().size() < kListOffset) return;
    const int16_t menu_bar = VByteReader(resource.Bytes(), ByteOrder::kNative).I16();

    std::span<uint8_t> room = resource.Bytes().subspan(kListOffset);
    for (const VToolBar* bar : dock.GetAllBars()) {
        const auto id = static_cast<int16_t>(bar->GetID());
        if (id == menu_bar || room.size() < sizeof id) continue;
        std::memcpy(room.data(), &id, sizeof id);
        room = room.subspan(sizeof id);
    }
    file.WriteResource(resource.GetHandle());
}

}  // namespace

VInterfaceBlock VInterfaceStore::Load() const {
    VResourceFile_base& source = gPackage->GetResourceFile();
    const uint32_t version = ReadFirstNumber(source, kResourceListType, id);
    for (const Place& place : places) {
        VInterfaceBlock stored =
            place.file ? ReadNamedResource(*place.file, type, place.name) : VInterfaceBlock();
        if (stored.empty()) continue;
        if (HasVersion(stored, version)) return stored;
        // A stored block of another version ends the search; the later places are not tried.
        break;
    }
    // Off-screen areas have no file to keep their block in, and programs make many of them.
    static std::map<std::tuple<std::wstring, int16_t, uint32_t>, VInterfaceBlock> built;
    static uint64_t start = 0;
    if (std::exchange(start, HostStart()) != HostStart()) built.clear();
    VInterfaceBlock& block = built[{std::wstring(area_name), id, version}];
    if (block.empty()) block = BuildBlock(source, area_name, id, version);
    // Runs for a block taken from the map as well, so an outdated copy in the cache is replaced in
    // either case.
    Store(cache, area_name, block);
    // Returns a copy, so bar changes made by the caller do not reach the map.
    return block;
}

void VInterfaceStore::Store(VResourceFile_rw* file, std::wstring_view name,
                            const VInterfaceBlock& block) const {
    if (!file) return;
    // Removing the old resource first keeps a later search by name from finding it instead of the
    // new one.
    if (const std::optional<int16_t> old = FindNamedResource(*file, type, name)) {
        file->RemoveResourceByID(type, *old);
    }
    file->AddResource(type, kNoResourceID, name, block);
    file->UpdateFile();
}

void RecordBarLayout(const VDockView& dock, VInterfaceBlock& block) {
    // Works on a copy, so the block stays as it was if there is no handle or UpdateFile fails. The
    // handle is declared before the file and so outlives it.
    const VOwnedHandle handle = VOwnedHandle::FromBytes(block);
    if (!handle) return;
    VMemResFile file(handle.Get(), VMemResFile::Content::kRead);
    RecordBarOrder(dock, file);
    for (VToolBar* bar : dock.GetAllBars()) bar->SaveState(file);
    if (auto* status_bar = dynamic_cast<VStatusBar*>(dock.GetStatusBar())) status_bar->SaveState(file);
    if (file.UpdateFile() == kNoError) block = CopyOfBytes(handle.Get());
}

}  // namespace oldpack
