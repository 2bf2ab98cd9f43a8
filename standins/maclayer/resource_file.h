#pragma once

#include <list>
#include <memory>
#include <string>

#include "abi/mac_layer/resources.h"
#include "files/resources/fork_format.h"

namespace mac {

/// One file of the resource manager. It is read whole when opened and written whole when updated, and
/// nothing keeps it open on disk in between. Errors are those of ResError.
class ResourceFile {
public:
    struct Entry : oldpack::fork_format::Resource {
        /// Null until the resource is looked up; unloaded if loading was off then.
        OwnedHandle handle;
        /// The handle holds newer data than `data`.
        bool changed = false;
    };

    static int16_t Create(const std::wstring& path);
    /// Null, with the reason in `error`, on failure.
    static std::unique_ptr<ResourceFile> Open(const std::wstring& path, ResAccess access, int16_t& error);
    /// The system's own resources, whose data are in native byte order from the start.
    static std::unique_ptr<ResourceFile> OpenSystemResources();

    [[nodiscard]] bool IsWritable() const { return !path_.empty(); }
    [[nodiscard]] std::list<Entry>& Entries() { return entries_; }
    void SetSwapProc(ResSwapProc procedure) { swap_ = procedure; }

    /// Gives the entry a handle if it has none, and with `load` fills it if it is empty.
    int16_t Fetch(Entry& entry, bool load);
    /// Takes the data of a changed entry from its handle.
    void Store(Entry& entry);
    /// Takes the handle over.
    void Add(Handle data, OSType type, int16_t id, std::string name);
    void Remove(const Entry& entry);
    void MarkModified() { modified_ = true; }
    /// Writes the file if anything in it has changed. A failure leaves the file on disk as it was.
    int16_t Update();

private:
    /// Where the file is on disk; empty for one that cannot be written.
    std::wstring path_;
    std::list<Entry> entries_;
    ResSwapProc swap_ = nullptr;
    bool modified_ = false;
};

}  // namespace mac
