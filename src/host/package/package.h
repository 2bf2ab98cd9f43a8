#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "abi/entry_point.h"
#include "abi/four_cc.h"
#include "core/object.h"
#include "host/package/area_object.h"

namespace oldpack {

class VMacResFile;
class VResourceFile;

/// The one object that receives every call of the host while the plug-in runs. It sorts the calls into
/// host events, area events and language commands, and keeps the registry of the live area objects.
/// Each topic below is defined in the file that its heading names.
class VPackage : public VObject {
public:
    // ---- Identity and dispatch: package.cpp ----

    /// Answers the host's interface version in `startup`. The engine has to exist.
    explicit VPackage(StartupRecord& startup);
    /// Leaves the registered objects alone.
    ~VPackage() override;

    /// Runs one call of the host, inside a save and restore of the emulation layer's context.
    void DispatchCall(int32_t selector, void* parameters, void* result);

    /// Runs when the package has been made, and again when the first call is dispatched.
    virtual bool Init() { return true; }
    /// Converts a resource of a type that SwapRsrcProc does not know; answers whether this knows it.
    virtual bool SwapResource(uint8_t /*to_native*/, OSType /*type*/, int32_t /*size*/, void* /*data*/) {
        return false;
    }

    /// The id of the command-name list and of the package's other resources.
    [[nodiscard]] int32_t GetResourceID() const { return resource_id_; }
    [[nodiscard]] const std::wstring& GetName() const { return name_; }
    [[nodiscard]] VResourceFile& GetResourceFile() const { return resource_file_; }
    [[nodiscard]] int32_t GetProcessCount() const { return process_count_; }
    [[nodiscard]] bool IsAreaKind(uint16_t selector) const;

    // ---- Area objects and their windows: package_registry.cpp ----

    /// Answers a reference that no live object has.
    uint32_t RegisterObject(AreaRole role, IAreaObject& object);
    void UnregisterObject(uint32_t reference);
    [[nodiscard]] IAreaObject* FindObject(uint32_t reference) const;
    /// The references of all live objects with that role, in ascending order.
    [[nodiscard]] std::vector<uint32_t> ReferencesOf(AreaRole role) const;
    /// The form area to which somebody has last turned; null if they have left it.
    [[nodiscard]] IAreaObject* GetCurrentArea() const { return current_area_; }
    /// The form area that has the focus in its window. Null if none has.
    [[nodiscard]] IAreaObject* FindFocusedArea(const VWindow* window) const;

    /// The first form area in the window of that object, or in that window.
    [[nodiscard]] IAreaObject* FindFormAreaForObject(uint32_t reference) const;
    [[nodiscard]] IAreaObject* FindFormAreaForWindow(const VWindow* window) const;

    uint32_t SetWindowEntry(const VWindow* window, uint32_t value) { return window_entries_[window] = value; }
    [[nodiscard]] bool HasWindowEntry(const VWindow* window) const {
        return window_entries_.contains(window);
    }
    void RemoveWindowEntry(const VWindow* window) { window_entries_.erase(window); }

    // ---- Files in the host's preferences folder: package_files.cpp ----

    /// Opens the file if need be; null when that fails.
    [[nodiscard]] VMacResFile* GetPreferencesFile();
    /// Opens or creates the preferences file, and seeds it as the plug-in's 'XPRF' resource says.
    void OpenPreferences();

    /// The resource file that the areas of one kind share; null when it cannot be opened. Every success
    /// needs its release.
    [[nodiscard]] VMacResFile* AcquireKindResourceFile(uint16_t kind_id, std::wstring_view name);
    void ReleaseKindResourceFile(const VMacResFile* file);

protected:
    using NewArea = std::unique_ptr<IAreaObject>;

    /// `parameters` is an array of pointers to the arguments, `result` the address of the result slot.
    virtual void DoCommand(int32_t selector, void* parameters, void* result) = 0;
    virtual void Deinit() {}

    // The factories of the area objects. Without an object the host's event is dropped.
    virtual NewArea DoCreatePlugIn(int32_t /*kind*/, AreaParameters&) { return nullptr; }
    virtual NewArea DoCreateDesignPlugIn(int32_t /*kind*/, AreaParameters&) { return nullptr; }
    virtual NewArea DoCreateOutputPlugIn(int32_t /*kind*/, AreaParameters&) { return nullptr; }
    virtual NewArea DoCreatePrintingPlugIn(int32_t /*kind*/, AreaParameters&) { return nullptr; }
    /// 0 for none.
    [[nodiscard]] virtual int16_t GetPlugInToolIconID(int32_t /*kind*/) const { return 0; }

    // The host's other events.
    virtual void DoProcessStart() {}
    virtual void DoProcessEnd() {}
    virtual void DoHostSignal(uint32_t /*value*/) {}
    virtual void DoCloseSignal(uint32_t /*value*/) {}
    virtual void DidCloseAreas(int32_t /*count*/) {}
    virtual void PrepareHostData(HostDataRecord /*record*/, int64_t /*word*/) {}
    virtual void AcceptHostData(HostDataRecord /*record*/, int64_t /*word*/) {}
    virtual bool ProvideHostData(uint32_t /*index*/, uint16_t /*argument*/, int64_t& /*word*/,
                                 uint32_t& /*value*/) {
        return false;
    }

private:
    struct KindFile {
        std::unique_ptr<VMacResFile> file;
        int32_t use_count;
    };

    void ReadIdentity();
    void ReadAreaKinds();
    void HandleSystemSelector(Selector selector, void* parameters, void* result);
    void ExchangeHostData(Selector selector, HostDataRecord& record, int64_t& word);
    void CloseOffScreenAreas();

    // Area events: package_area_events.cpp
    void DispatchAreaEvent(int32_t kind, AreaParameters& parameters);
    NewArea CreateArea(AreaRole role, int32_t kind, AreaParameters& parameters);
    void OpenArea(AreaRole role, int32_t kind, AreaParameters& parameters);
    bool Deliver(AreaParameters& parameters);
    void CloseArea(AreaParameters& parameters);
    void SendToPlugIn(IAreaObject& area, AreaParameters& parameters);
    void TrackCurrentArea(IAreaObject& area, const AreaParameters& parameters);

    VResourceFile& resource_file_;
    int32_t resource_id_ = 0;
    std::wstring name_;
    std::vector<uint16_t> area_kinds_;
    int32_t process_count_ = 0;

    std::map<uint32_t, IAreaObject*> objects_;
    IAreaObject* current_area_ = nullptr;
    std::map<const VWindow*, uint32_t> window_entries_;

    std::map<uint16_t, KindFile> kind_files_;
    std::unique_ptr<VMacResFile> preferences_;
};

/// Exists while the plug-in runs.
extern VPackage* gPackage;

}  // namespace oldpack
