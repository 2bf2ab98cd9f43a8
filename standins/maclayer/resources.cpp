/*
 * Implements the resource calls over a chain of open files, newest first, with the system's file
 * at the end. A lookup picks files by Scope, finds the first matching entry and passes it to
 * HandOut, which has the file supply the handle. Calls that are given a handle find its entry
 * again through Require. Outcomes go into the one error value that ResError returns, mostly by way
 * of Report.
 */
#include "abi/mac_layer/resources.h"

#include <cctype>

#include "abi/color_icon.h"
#include "maclayer/resource_file.h"

namespace mac {
namespace {

using Entry = ResourceFile::Entry;

constexpr ResFileRef kFirstFileRef = 2;
constexpr int16_t kFirstUniqueID = 128;

struct OpenFile {
    ResFileRef ref;
    std::unique_ptr<ResourceFile> file;
};

struct Manager {
    Manager() { chain.push_back({kSystemResFile, ResourceFile::OpenSystemResources()}); }

    /// The open files, newest first.
    std::vector<OpenFile> chain;
    ResFileRef current = kSystemResFile;
    bool load = true;
    int16_t error = kResNoError;
};

Manager& TheManager() {
    // Never destroyed: the handle heap may be gone before it when the process ends.
    static Manager& manager = *new Manager;
    return manager;
}

// A success is recorded too and clears the previous error. The result lets callers use it as a
// condition.
bool Report(int16_t error) {
    TheManager().error = error;
    return error == kResNoError;
}

auto FindInChain(ResFileRef ref) {
    return std::ranges::find(TheManager().chain, ref, &OpenFile::ref);
}

ResourceFile* RequireFile(ResFileRef ref) {
    const auto found = FindInChain(ref);
    return Report(found == TheManager().chain.end() ? kResFileNotOpen : kResNoError) ? found->file.get()
                                                                                     : nullptr;
}

enum class Scope { kCurrentFile, kSearch, kAllFiles };

// kSearch covers the current file and the system's, not the others that are open. Chain order puts
// the system's last, so a resource in the current file hides a system one of the same type and ID.
std::vector<ResourceFile*> FilesIn(Scope scope) {
    const Manager& manager = TheManager();
    std::vector<ResourceFile*> files;
    for (const OpenFile& open : manager.chain) {
        const bool searched = scope == Scope::kSearch && open.ref == kSystemResFile;
        if (scope == Scope::kAllFiles || open.ref == manager.current || searched)
            files.push_back(open.file.get());
    }
    return files;
}

struct Found {
    ResourceFile* file = nullptr;
    Entry* entry = nullptr;

    explicit operator bool() const { return entry != nullptr; }
};

template <class Predicate>
Found FindFirst(Scope scope, Predicate matches) {
    for (ResourceFile* file : FilesIn(scope)) {
        for (Entry& entry : file->Entries()) {
            if (matches(entry)) return {file, &entry};
        }
    }
    return {};
}

Found FindByID(Scope scope, OSType type, int16_t id) {
    return FindFirst(scope, [&](const Entry& entry) { return entry.type == type && entry.id == id; });
}

// Reads a length byte and that many characters: 3, 'A', 'B', 'C' gives "ABC". Null gives an empty
// name.
std::string NameOf(const uint8_t* name) {
    return name ? std::string(name + 1, name + 1 + name[0]) : std::string();
}

// An empty name finds nothing; it would otherwise match the unnamed resources.
Found FindByName(Scope scope, OSType type, const uint8_t* name) {
    const std::string wanted = NameOf(name);
    const auto fold = [](unsigned char character) { return std::tolower(character); };
    return FindFirst(scope, [&](const Entry& entry) {
        return entry.type == type && !wanted.empty() &&
               std::ranges::equal(entry.name, wanted, {}, fold, fold);
    });
}

// The index starts at 1 and runs on across the files of the scope. `count` grows just for entries
// of the type, because && stops before it for others. With two in the current file and one in the
// system's, index 3 gives the system's.
Found FindByIndex(Scope scope, OSType type, int32_t index) {
    int32_t count = 0;
    return FindFirst(scope, [&](const Entry& entry) { return entry.type == type && ++count == index; });
}

// All files are searched, since the handle may come from one that is no longer current. Null is
// refused, because entries that were never looked up hold null handles and would match it.
Found Require(Handle resource) {
    const Found found = FindFirst(Scope::kAllFiles, [&](const Entry& entry) {
        return resource != nullptr && entry.handle.get() == resource;
    });
    Report(found ? kResNoError : kResNotFound);
    return found;
}

// If Require fails, the second Report is not reached and kResNotFound stands.
Found RequireWritable(Handle resource) {
    const Found found = Require(resource);
    return found && Report(found.file->IsWritable() ? kResNoError : kResFileReadOnly) ? found : Found();
}

Handle HandOut(Found found) {
    const bool fetched = Report(found ? found.file->Fetch(*found.entry, TheManager().load) : kResNotFound);
    return fetched ? found.entry->handle.get() : nullptr;
}

// A type and ID present in both files counts twice, in step with FindByIndex.
int32_t Count(Scope scope, OSType type) {
    Report(kResNoError);
    int32_t count = 0;
    for (ResourceFile* file : FilesIn(scope))
        count += std::ranges::count(file->Entries(), type, &Entry::type);
    return count;
}

std::vector<OSType> TypesIn(Scope scope) {
    Report(kResNoError);
    std::vector<std::reference_wrapper<const oldpack::fork_format::Reference>> references;
    for (ResourceFile* file : FilesIn(scope)) {
        references.insert(references.end(), file->Entries().begin(), file->Entries().end());
    }
    return oldpack::fork_format::TypesOf(references);
}

OSType TypeAt(Scope scope, int32_t index) {
    const std::vector<OSType> types = TypesIn(scope);
    return index >= 1 && index <= std::ssize(types) ? types[index - 1] : 0;
}

// The counter is wider than an ID so that it can pass INT16_MAX and end the loop. The result is -1
// when the IDs from 128 up are all taken.
int16_t FreeID(Scope scope, OSType type) {
    Report(kResNoError);
    for (int32_t id = kFirstUniqueID; id <= INT16_MAX; ++id) {
        if (!FindByID(scope, type, id)) return id;
    }
    return -1;
}

}  // namespace

void CreateResFile(const wchar_t* path) {
    Report(ResourceFile::Create(path));
}

ResFileRef OpenResFile(const wchar_t* path, ResAccess access) {
    Manager& manager = TheManager();
    std::unique_ptr<ResourceFile> file = ResourceFile::Open(path, access, manager.error);
    if (!file) return kNoResFile;
    // Takes the lowest free number from 2 up: with 2, 3 and 4 opened and 3 closed again, the next
    // file gets 3.
    ResFileRef ref = kFirstFileRef;
    while (FindInChain(ref) != manager.chain.end()) ++ref;
    manager.chain.insert(manager.chain.begin(), {ref, std::move(file)});
    return manager.current = ref;
}

// A failed write is reported, but the file is closed all the same. The handles its entries still
// own are freed with it.
void CloseResFile(ResFileRef ref) {
    ResourceFile* file = RequireFile(ref);
    if (!file || ref == kSystemResFile) return;
    Report(file->Update());
    Manager& manager = TheManager();
    // There is an older file to move to, as the system's sits last and is not closed.
    const auto older = manager.chain.erase(FindInChain(ref));
    if (manager.current == ref) manager.current = older->ref;
}

void UpdateResFile(ResFileRef ref) {
    if (ResourceFile* file = RequireFile(ref)) Report(file->Update());
}

// Applies to later loads and stores; handles already filled are not swapped again. The system's
// file is left out because its data are native already.
void SetResSwapProc(ResFileRef ref, ResSwapProc procedure) {
    ResourceFile* file = RequireFile(ref);
    if (file && ref != kSystemResFile) file->SetSwapProc(procedure);
}

void UseResFile(ResFileRef ref) {
    Manager& manager = TheManager();
    // The plug-in goes back to the host's file after every call, and has mostly left it current.
    if (ref == manager.current) return;
    if (FindInChain(ref) == manager.chain.end()) {
        Report(kResFileNotOpen);
    } else {
        manager.current = ref;
    }
}

// clang-format off
ResFileRef CurResFile() { return TheManager().current; }
int16_t ResError() { return TheManager().error; }
// While this is off, a lookup can return a handle whose data are not there yet; LoadResourceData
// fills it.
void SetResLoad(bool load) { TheManager().load = load; }

Handle GetResource(OSType type, int16_t id) { return HandOut(FindByID(Scope::kSearch, type, id)); }
Handle Get1Resource(OSType type, int16_t id) { return HandOut(FindByID(Scope::kCurrentFile, type, id)); }
Handle GetPicture(int16_t id) { return GetResource(FourCC("PICT"), id); }
int32_t CountResources(OSType type) { return Count(Scope::kSearch, type); }
int32_t Count1Resources(OSType type) { return Count(Scope::kCurrentFile, type); }
int32_t CountTypes() { return std::ssize(TypesIn(Scope::kSearch)); }
int32_t Count1Types() { return std::ssize(TypesIn(Scope::kCurrentFile)); }
OSType GetIndType(int32_t index) { return TypeAt(Scope::kSearch, index); }
OSType Get1IndType(int32_t index) { return TypeAt(Scope::kCurrentFile, index); }
int16_t UniqueID(OSType type) { return FreeID(Scope::kSearch, type); }
int16_t Unique1ID(OSType type) { return FreeID(Scope::kCurrentFile, type); }
// clang-format on

Handle GetNamedResource(OSType type, const uint8_t* name) {
    return HandOut(FindByName(Scope::kSearch, type, name));
}

Handle Get1NamedResource(OSType type, const uint8_t* name) {
    return HandOut(FindByName(Scope::kCurrentFile, type, name));
}

Handle GetIndResource(OSType type, int32_t index) {
    return HandOut(FindByIndex(Scope::kSearch, type, index));
}

Handle Get1IndResource(OSType type, int32_t index) {
    return HandOut(FindByIndex(Scope::kCurrentFile, type, index));
}

ResInfo GetResInfo(Handle resource) {
    const Found found = Require(resource);
    if (!found) return {};
    ResInfo info{found.entry->type, found.entry->id};
    // `copy` returns how many characters it took, at most 255, and that becomes the length byte.
    info.name[0] = found.entry->name.copy(reinterpret_cast<char*>(info.name + 1), UINT8_MAX);
    return info;
}

void SetResInfo(Handle resource, int16_t id, const uint8_t* name) {
    const Found found = RequireWritable(resource);
    if (!found) return;
    found.entry->id = id;
    // A null name keeps the old one, while a length byte of 0 clears it.
    if (name) found.entry->name = NameOf(name);
    // Marked directly, since Store notes just changes of data.
    found.file->MarkModified();
}

uint16_t GetResAttrs(Handle resource) {
    const Found found = Require(resource);
    return found && found.entry->changed ? kResChanged : 0;
}

int32_t GetResourceSizeOnDisk(Handle resource) {
    const Found found = Require(resource);
    if (!found) return 0;
    return found.entry->changed ? GetHandleSize(resource) : found.entry->data.size();
}

void LoadResourceData(Handle resource) {
    if (const Found found = Require(resource)) Report(found.file->Fetch(*found.entry, true));
}

// A changed resource keeps its handle, so edits not yet written survive. Otherwise the handle is
// freed, and a later lookup makes a new one.
void ReleaseResource(Handle resource) {
    if (const Found found = Require(resource); found && !found.entry->changed) found.entry->handle.reset();
}

// Passes ownership of the handle to the caller. The data are loaded even when loading is off, and
// pending changes are stored while the entry still has the handle. A later lookup gives the entry
// a new one.
void DetachResource(Handle resource) {
    const Found found = Require(resource);
    if (!found || !Report(found.file->Fetch(*found.entry, true))) return;
    found.file->Store(*found.entry);
    std::ignore = found.entry->handle.release();
    if (found.entry->type != kColorIconType) return;
    const std::vector<uint8_t> wide = WidenColorIcon(HandleLock(resource).Bytes());
    UnlockHandle(resource);
    if (SetHandleSize(resource, static_cast<uint32_t>(wide.size())))
        std::copy(wide.begin(), wide.end(), *resource);
}

void AddResource(Handle data, OSType type, int16_t id, const uint8_t* name) {
    // Not empty, since `current` names a file in the chain: opening sets it, closing moves it on
    // and UseResFile checks it.
    ResourceFile& file = *FilesIn(Scope::kCurrentFile).front();
    // For a new handle Require leaves kResNotFound behind, which the Report below replaces. An ID
    // used just in the system's file is no obstacle.
    const bool acceptable = IsLiveHandle(data) && !Require(data) && !FindByID(Scope::kCurrentFile, type, id);
    if (Report(!file.IsWritable() ? kResFileReadOnly : acceptable ? kResNoError : kResAddFailed)) {
        file.Add(data, type, id, NameOf(name));
    }
}

// The entry takes its handle with it, so the caller's copy is dead afterwards.
void RemoveResource(Handle resource) {
    if (const Found found = RequireWritable(resource)) found.file->Remove(*found.entry);
}

// Copies nothing yet: the caller may go on editing until an update stores the data.
void ChangedResource(Handle resource) {
    if (const Found found = RequireWritable(resource)) found.entry->changed = true;
}

// Writes the whole file, so other pending changes in it go out too.
void WriteResource(Handle resource) {
    if (const Found found = RequireWritable(resource)) Report(found.file->Update());
}

}  // namespace mac
