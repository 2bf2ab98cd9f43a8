#include "plugin/entry_point.h"

#include "core/byte_reader.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_moment.h"
#include "host/engine/incoming_call.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "plugin/framework_startup.h"
#include "plugin/tessera_package.h"
#include "text/spell_checker.h"

namespace {

constexpr uint16_t kOldestHostVersion = 1651;
constexpr uint32_t kNewestResourceVersion = 0x6730000;

/// Resources without a version pass.
bool AreResourcesTooNew() {
    const VLockedResource version(*gEngine->GetResFile(), FourCC("xVER"),
                                  static_cast<int16_t>(gPackage->GetResourceID()));
    return VByteReader(version.Bytes(), ByteOrder::kNative).U32() > kNewestResourceVersion;
}

void DeletePackage() {
    // Areas and files reach the package through the global while it is being destroyed.
    delete gPackage;
    gPackage = nullptr;
}

/// The host takes its spell checker back before anything else ends.
void Stop() {
    VNLSAPISpellChecker::Shutdown();
    DeletePackage();
    DeinitFramework();
}

/// Leaves the framework running, but no package, when the plug-in refuses.
void Start(Selector selector, StartupRecord& startup) {
    const auto refuse = [&](tsMessage reason) {
        if (selector != Selector::kStart) return;
        VSystem::AlertResourceString(gEngine->GetResourceChain(), kMessageList, static_cast<int16_t>(reason));
    };
    // An earlier start may have been refused, and never stopped.
    Stop();
    InitFramework(startup);
    gSpellChecker = static_cast<IHostSpellChecker*>(gEngine->GetSpellChecker());
    if (gEngine->GetHostVersion() < kOldestHostVersion) return refuse(tsMessage::kHostTooOld);

    gPackage = new tsPackage(startup);
    gPackage->Init();
    if (AreResourcesTooNew()) {
        refuse(tsMessage::kResourcesTooNew);
        DeletePackage();
    }
}

}  // namespace

extern "C" void OrbisPackex(int32_t selector, void* parameters, void** data, void* result) noexcept {
    BeginHostMoment();
    const StHostCall call;
    const auto request = static_cast<Selector>(selector);
    if (!*data && (request == Selector::kStart || request == Selector::kStartServer)) {
        if (!Attempt([&] { Start(request, *static_cast<StartupRecord*>(parameters)); })) DeletePackage();
        *data = gPackage;
    }
    if (gPackage && *data == gPackage) Attempt([&] { gPackage->DispatchCall(selector, parameters, result); });
    if (request == Selector::kStop || request == Selector::kStopServer) {
        *data = nullptr;
        Attempt(Stop);
    }
}
