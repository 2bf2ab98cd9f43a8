/*
 * Starts and stops the framework's services from one table of function pairs. A shared count of
 * started stages drives both directions, so stopping covers just what was started, and repeated
 * calls do no work twice.
 */
#include "plugin/framework_startup.h"

#include <utility>

#include "core/memory/memory_manager.h"
#include "files/fs/file_kind_table.h"
#include "files/resources/resource_manager.h"
#include "graphics/graphics.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "text/controls/text_controls.h"
#include "text/shared_text_edit.h"
#include "values/intl/intl_root.h"
#include "views/views.h"

namespace oldpack {
namespace {

/// One of the framework's services: how it starts and how it stops.
struct Stage {
    void (*start)(const StartupRecord& startup);
    void (*stop)();
};

void Announce(bool starting) {
    ServiceRecord record = {.flag = starting};
    CallHost(Service::kAnnouncePlugIn, record);
}

// The entries are set before the host is told of the start; DisconnectFromHost mirrors this and
// clears them only after its announcement.
void ConnectToHost(const StartupRecord& startup) {
    SetHostEntries(startup.main_entry, startup.wide_entry);
    Announce(true);
}

void DisconnectFromHost() {
    Announce(false);
    SetHostEntries(nullptr, nullptr);
}

// Uses the engine, the system and the international root, so its stage must stay behind those that
// set them up.
void PrepareSystem(const StartupRecord&) {
    gFileKinds.Load(gEngine->GetResourceChain());
    gIntlRoot->Activate();
    gSystem->BuildFontNameLists();
}

// Taking the function as a template argument gives a plain function pointer that fits
// Stage::start.
template <void (*kStart)()>
void WithoutRecord(const StartupRecord&) {
    kStart();
}

/// The services start in this order and stop in the opposite one.
constexpr Stage kStages[] = {
    {ConnectToHost, DisconnectFromHost},
    {WithoutRecord<StartMemoryManagers>, StopMemoryManagers},
    {[](const StartupRecord&) { VMacResMgr::Get(); }, VMacResMgr::Dispose},
    {[](const StartupRecord&) { InitIntl(); }, DeinitIntl},
    {[](const StartupRecord& startup) { gEngine = new VEngine(startup); },
     [] { delete std::exchange(gEngine, nullptr); }},
    {[](const StartupRecord&) { gSystem = new VSystem; }, [] { delete std::exchange(gSystem, nullptr); }},
    {PrepareSystem, [] { gFileKinds.Clear(); }},
    {WithoutRecord<InitGraphics>, TermGraphics},
    {WithoutRecord<StartViews>, StopViews},
    {[](const StartupRecord&) { gClipScrap = new VClipScrap; },
     [] { delete std::exchange(gClipScrap, nullptr); }},
    {WithoutRecord<StartTextControls>, StopTextEditing},
};

// Also the index of the next stage to start.
size_t gStartedStages = 0;

}  // namespace

// The count rises only after a start returns. If the stage at index 4 throws, the count stays 4:
// DeinitFramework then stops indices 3 to 0, while another call here would retry index 4.
void InitFramework(const StartupRecord& startup) {
    for (; gStartedStages < std::size(kStages); ++gStartedStages) kStages[gStartedStages].start(startup);
}

// Does nothing when no stage has started, so it may be called before the first InitFramework.
void DeinitFramework() {
    while (gStartedStages > 0) kStages[--gStartedStages].stop();
}

}  // namespace oldpack
