/*
 * Keeps one dev host for the whole test program, built in `SetUp` and destroyed in `TearDown`
 * rather than with the program's static objects.
 */
#include "support/environment.h"

#include <optional>

#include "devhost/services/folders.h"
#include "files/resources/swap_resource.h"
#include "plugin/entry_point.h"
#include "support/test_host.h"

namespace {

std::optional<devhost::Host> gHost;

/// A dev host running the plug-in that is linked into the test program.
class TestEnvironment : public testing::Environment {
    void SetUp() override {
        gHost.emplace(devhost::PlugInLibrary{.entry = OrbisPackex,
                                             .swap_resource = SwapRsrcProc,
                                             .resource_path = devhost::ProgramFolder() + L"Tessera.rsr"});
        auto& folders = gHost->Get<devhost::Folders>();
        folders.SetDatabaseFolder(folders.RunFolder());
        ASSERT_TRUE(gHost->GetPlugIn().Start()) << "The plug-in refused to start.";
    }

    void TearDown() override { gHost.reset(); }
};

}  // namespace

testing::Environment* NewTestEnvironment() {
    // GoogleTest deletes an environment that has been registered with it.
    return new TestEnvironment;
}

devhost::Host& TestHost() {
    // Valid only between `SetUp` and `TearDown`: outside them the optional is empty, and to
    // dereference it is undefined.
    return *gHost;
}
