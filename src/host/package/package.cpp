/*
 * Takes the host's calls by selector and sends them to the system handler, to an area or to a
 * command. The constructor settles what later calls rely on: it answers the host's interface
 * version, then reads from the resource file the plug-in's identity and the selectors that are
 * area kinds. DispatchCall chooses the route and restores the layer's context when the call ends.
 */
#include "host/package/package.h"

#include <algorithm>

#include "abi/mac_layer/system.h"
#include "core/byte_reader.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"

namespace oldpack {
namespace {

constexpr OSType kIdentityResource = FourCC("OBNX");

/// The plug-in's answers to the host's interface versions, newest first. The first releases of a version
/// count only from a certain revision on.
struct InterfaceLevel {
    int16_t first_version;
    // From this version on the revision no longer matters; between first_version and here,
    // first_revision decides.
    int16_t first_version_of_any_revision;
    uint16_t first_revision;
    uint32_t answer;
};

constexpr InterfaceLevel kInterfaceLevels[] = {
    {0x1200, 0x1210, 3, 0xF0031200},
    {0x1170, 0x1180, 2, 0xF0021170},
};
constexpr int16_t kFirstAnsweredVersion = 0x600;
constexpr uint32_t kBasicInterface = 0x660;
constexpr uint16_t kRevisionMask = 0x0FFF;

uint32_t SupportedInterface(int16_t version, uint16_t revision) {
    for (const InterfaceLevel& level : kInterfaceLevels) {
        // The first level that the version reaches decides, so the newest has to stand first.
        // Version 0x1205 with revision 3 gets 0xF0031200; with revision 2 it gets kBasicInterface
        // and is not tried against the 0x1170 level.
        if (version < level.first_version) continue;
        const bool qualifies =
            version >= level.first_version_of_any_revision || revision >= level.first_revision;
        return qualifies ? level.answer : kBasicInterface;
    }
    return kBasicInterface;
}

class StLayerContext {
public:
    StLayerContext() = default;
    StLayerContext(const StLayerContext&) = delete;
    StLayerContext& operator=(const StLayerContext&) = delete;
    ~StLayerContext() { mac::RestoreContext(saved_); }

private:
    mac::Context saved_ = mac::SaveContext();
};

}  // namespace

VPackage* gPackage = nullptr;

VPackage::VPackage(StartupRecord& startup) : resource_file_(gEngine->GetResourceChain()) {
    // For a version below the limit, supported_version is left as it came. The mask drops the top
    // four bits of the revision, so 0x8003 counts as 3.
    if (startup.interface_version >= kFirstAnsweredVersion) {
        startup.supported_version =
            SupportedInterface(startup.interface_version, startup.revision & kRevisionMask);
    }
    // ReadAreaKinds finds its string list by resource_id_, so the identity has to be read first.
    ReadIdentity();
    ReadAreaKinds();
}

VPackage::~VPackage() = default;

void VPackage::ReadIdentity() {
    constexpr size_t kResourceIDOffset = 8;
    const int16_t id = resource_file_.GetIndResourceID(kIdentityResource, 1);
    name_ = resource_file_.GetResourceName(kIdentityResource, id);

    const VLockedResource identity(resource_file_, kIdentityResource, id);
    VByteReader reader(identity.Bytes(), ByteOrder::kNative);
    reader.Seek(kResourceIDOffset);
    const uint16_t stated_id = reader.U16();
    // A resource too short for the stated number leaves the reader in error, and the resource's
    // own ID is used.
    resource_id_ = reader.Ok() ? stated_id : id;
}

void VPackage::ReadAreaKinds() {
    uint16_t selector = 0;
    for (const std::wstring& name : resource_file_.GetStringList(static_cast<int16_t>(resource_id_))) {
        // An empty name ends the list. The names Alpha, _Beta and %Gamma give the area kinds 2 and
        // 3, since selectors count all names from 1. They are added in rising order, which the
        // binary search in IsAreaKind needs.
        if (name.empty()) break;
        ++selector;
        if (name.front() == L'_' || name.front() == L'%') area_kinds_.push_back(selector);
    }
}

bool VPackage::IsAreaKind(uint16_t selector) const {
    return std::ranges::binary_search(area_kinds_, selector);
}

void VPackage::DispatchCall(int32_t selector, void* parameters, void* result) {
    const StLayerContext context;
    // Tested first, because the cast to 16 bits in the next test would turn -1 into 65535.
    if (selector < 0) {
        HandleSystemSelector(static_cast<Selector>(selector), parameters, result);
    } else if (IsAreaKind(static_cast<uint16_t>(selector))) {
        DispatchAreaEvent(selector, *static_cast<AreaParameters*>(parameters));
    } else {
        DoCommand(selector, parameters, result);
    }
}

void VPackage::HandleSystemSelector(Selector selector, void* parameters, void* result) {
    const auto signal = static_cast<uint32_t>(AddressParam(parameters));
    switch (selector) {
        case Selector::kStart:
        case Selector::kStartServer:
            OpenPreferences();
            Init();
            break;
        case Selector::kStop:
        case Selector::kStopServer: Deinit(); break;
        case Selector::kProcessStart:
            // The count changes after the hook in both cases: DoProcessStart does not yet find the
            // new process in it, and DoProcessEnd still finds the one that ends.
            DoProcessStart();
            ++process_count_;
            break;
        case Selector::kProcessEnd:
            DoProcessEnd();
            --process_count_;
            break;
        case Selector::kHostSignal: DoHostSignal(signal); break;
        case Selector::kCloseSignal:
            DoCloseSignal(signal);
            if (signal == kCloseAllAreas) CloseOffScreenAreas();
            break;
        case Selector::kProvideHostData:
        case Selector::kAcceptHostData:
        case Selector::kPrepareHostData:
            ExchangeHostData(selector, *static_cast<HostDataRecord*>(parameters),
                             *static_cast<int64_t*>(result));
            break;
    }
}

void VPackage::ExchangeHostData(Selector selector, HostDataRecord& record, int64_t& word) {
    if (selector == Selector::kProvideHostData) {
        // Kept in locals until the outcome is known, so that a refusal answers zeros even if
        // ProvideHostData has already set something.
        int64_t provided_word = 0;
        uint32_t value = 0;
        const bool provided = ProvideHostData(record.index, record.argument, provided_word, value);
        record.value = provided ? value : 0;
        word = provided ? provided_word : 0;
        return;
    }
    if (selector == Selector::kPrepareHostData) PrepareHostData(record, word);
    AcceptHostData(record, word);
}

void VPackage::CloseOffScreenAreas() {
    int32_t count = 0;
    for (const uint32_t reference : ReferencesOf(AreaRole::kOffScreen)) {
        // Closing one area may have closed another.
        if (IAreaObject* area = FindObject(reference)) {
            // The area may delete itself here, so the pointer is not used afterwards. Areas that
            // vanish along with it are not counted.
            area->Dispose();
            ++count;
        }
    }
    if (count > 0) DidCloseAreas(count);
}

}  // namespace oldpack
