#pragma once

#include <cstdint>

#include "devhost/plug_in_library.h"

namespace devhost {

class ServiceTable;

/// What the host tells a plug-in about itself when it starts it.
struct HostIdentity {
    uint16_t version = 0x1400;
    bool has_typed_parameters = false;
    /// Whether the host offers to keep templates and other data itself.
    bool has_storage = false;
    std::wstring database_name = L"DevHost";
};

/// The host's end of one plug-in: starts it, calls it and stops it.
class PlugIn {
public:
    explicit PlugIn(PlugInLibrary library) : library_(std::move(library)) {}
    PlugIn(const PlugIn&) = delete;
    PlugIn& operator=(const PlugIn&) = delete;

    void AddServices(ServiceTable& services);

    /// What the host says of itself. Changes count from the next Start.
    [[nodiscard]] HostIdentity& Identity() { return identity_; }
    [[nodiscard]] PlugInLibrary& Library() { return library_; }

    /// False when the plug-in refuses to run; it has to be stopped all the same.
    bool Start(Selector selector = Selector::kStart);
    /// Has the plug-in close its off-screen areas, and stops it. Does nothing unless it was started.
    void Stop(Selector selector = Selector::kStop);
    [[nodiscard]] bool IsRunning() const { return data_ != nullptr; }
    /// Whether the plug-in has announced its start, and not yet its end.
    [[nodiscard]] bool IsAnnounced() const { return is_announced_; }
    /// What the plug-in answered to the host's interface version.
    [[nodiscard]] uint32_t SupportedVersion() const { return supported_version_; }

    void Call(int32_t selector, void* parameters, void* result = nullptr);
    void Call(Selector selector, void* parameters = nullptr, void* result = nullptr);

    /// The plug-in's resource file in the emulation layer; open from Start to Stop.
    [[nodiscard]] mac::ResFileRef ResourceFile() const { return resource_file_; }

private:
    void DescribeHost(WideServiceRecord& record) const;
    void ListResourceFiles(WideServiceRecord& record);

    PlugInLibrary library_;
    HostIdentity identity_;
    void* data_ = nullptr;
    bool is_started_ = false;
    bool is_announced_ = false;
    uint32_t supported_version_ = 0;
    mac::ResFileRef resource_file_ = mac::kNoResFile;
    HostText listed_path_ = {};
};

}  // namespace devhost
