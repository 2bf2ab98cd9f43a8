// The life of the real DLL under the dev host.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "abi/area_event.h"
#include "devhost/services/alerts.h"
#include "devhost/services/folders.h"
#include "support/test_host.h"

namespace {

using Bytes = std::string;

// Loads the real plug-in into a test host and takes it through starts, stops and refusals. After
// each the tests ask whether it is announced, whether a call gets through to it and what alerts a
// user has seen. Resources are damaged in a copy, which `UseResources` puts in place before the
// next start. Several tests end with a start that succeeds, to show that a refusal leaves nothing
// behind that would hinder it.
class StartUp : public testing::Test {
protected:
    std::vector<std::wstring> TakeAlerts() { return host_.Get<devhost::Alerts>().TakeShown(); }

    /// Whether a call reaches the package, which alone knows its icon.
    bool Dispatches() {
        EventRecord event = MakeAreaEvent(AreaEvent::kGetToolIcon);
        AreaParameters parameters = {&event, nullptr, nullptr, nullptr};
        plug_in_.Call(1, &parameters);
        // The message stays 0 unless the running package writes its icon there.
        return event.message != 0;
    }

    static Bytes ReadResources() {
        // A file that cannot be opened gives empty bytes, not an error.
        std::ifstream file(std::filesystem::path(devhost::ProgramFolder() + L"Tessera.rsr"),
                           std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    void UseResources(const Bytes& bytes) {
        const std::wstring path = host_.Get<devhost::Folders>().RunFolder() + L"Changed.rsr";
        // The unnamed stream is closed at the end of this statement, so the file is complete
        // before the plug-in gets its path. Each call overwrites the same file.
        std::ofstream(std::filesystem::path(path), std::ios::binary) << bytes;
        plug_in_.Library().resource_path = path;
    }

    // Declared first and so destroyed last: it checks for leaks only after the host and the
    // plug-in have gone. `plug_in_` refers into `host_` and has to come after it.
    HostLeakCheck leaks_;
    devhost::Host host_{devhost::PlugInLibrary::Load(devhost::ProgramFolder() + L"Tessera.dll")};
    devhost::PlugIn& plug_in_ = host_.GetPlugIn();
};

TEST_F(StartUp, StartsStopsAndStartsAgainWithNothingLeftBehind) {
    // The third round repeats the first, so an ordinary start is also tried after a server's.
    for (const auto& [start, stop] : {std::pair{Selector::kStart, Selector::kStop},
                                      {Selector::kStartServer, Selector::kStopServer},
                                      {Selector::kStart, Selector::kStop}}) {
        SCOPED_TRACE(static_cast<int>(start));
        // Checks each round by itself, so a leak is reported with the selector that caused it.
        const HostLeakCheck leaks;
        EXPECT_FALSE(Dispatches());
        ASSERT_TRUE(plug_in_.Start(start));
        EXPECT_TRUE(plug_in_.IsAnnounced());
        EXPECT_EQ(plug_in_.SupportedVersion(), 0xF0031200);
        EXPECT_TRUE(Dispatches());
        plug_in_.Stop(stop);
        EXPECT_FALSE(plug_in_.IsRunning());
        EXPECT_FALSE(plug_in_.IsAnnounced());
    }
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(StartUp, RefusesAnOldHostAndTellsOnlyAUser) {
    // 1650 is the last version refused, and 1651 below the first accepted. A server has no user
    // before it, so it gets the refusal without an alert.
    plug_in_.Identity().version = 1650;
    EXPECT_FALSE(plug_in_.Start(Selector::kStartServer));
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_FALSE(plug_in_.Start());
    EXPECT_EQ(TakeAlerts(), std::vector<std::wstring>{L"Tessera needs a newer version of Orbis."});
    EXPECT_FALSE(Dispatches());
    // A host may also stop what has refused to start, and the same plug-in can start afterwards.
    plug_in_.Stop();
    EXPECT_FALSE(plug_in_.IsAnnounced());

    plug_in_.Identity().version = 1651;
    EXPECT_TRUE(plug_in_.Start());
}

TEST_F(StartUp, RefusesNewerResources) {
    // The length is given because the bytes contain zeros, at the first of which the literal would
    // otherwise end.
    const Bytes version("\0\0\0\x04\x06\x73\0\0", 8);
    Bytes resources = ReadResources();
    const size_t place = resources.find(version);
    ASSERT_NE(place, Bytes::npos);
    // Raises the last byte of the version from 0 to 1, the smallest step that makes the resources
    // newer.
    resources[place + version.size() - 1] = 1;
    UseResources(resources);

    EXPECT_FALSE(plug_in_.Start());
    EXPECT_FALSE(Dispatches());
    const auto alerts = TakeAlerts();
    ASSERT_EQ(alerts.size(), 1u);
    EXPECT_NE(alerts[0].find(L"resource file"), std::wstring::npos);
}

TEST_F(StartUp, SurvivesADamagedResourceFile) {
    const Bytes intact = ReadResources();
    std::vector<Bytes> damaged = {"", intact.substr(0, 100), intact.substr(0, intact.size() - 50)};
    // The header, the data, and the map at the end.
    for (size_t place :
         {size_t{0}, size_t{4}, size_t{12}, size_t{256}, intact.size() / 2, intact.size() - 200}) {
        // Overwrites 40 bytes with as many others, so the file keeps its size and only its
        // contents are wrong.
        damaged.push_back(Bytes(intact).replace(place, 40, 40, '\xFF'));
    }
    for (const Bytes& resources : damaged) {
        const HostLeakCheck leaks;
        UseResources(resources);
        // The result is not checked, as some damage may not prevent a start. What counts is that
        // nothing crashes or leaks.
        plug_in_.Start();
        plug_in_.Stop();
    }
    UseResources(intact);
    EXPECT_TRUE(plug_in_.Start());
    EXPECT_TRUE(Dispatches());
}

TEST_F(StartUp, ReleasesTheSpellCheckerOnce) {
    // Laid out as the plug-in expects an object with a function table: the pointer to the table
    // comes first.
    struct Checker {
        void (**functions)(Checker*);
        int releases;
    };
    void (*functions[11])(Checker*) = {};
    // Only the function that releases is there. The others are null, so a call to one of them
    // would crash the test.
    functions[10] = [](Checker* checker) { ++checker->releases; };
    Checker checker = {functions, 0};
    const WideServiceSpy offer(Service::kGetSpellChecker,
                               [&](auto& record) { record.main.handle = &checker; });

    ASSERT_TRUE(plug_in_.Start());
    plug_in_.Stop();
    // Sends the stop once more. A plug-in that kept the pointer after releasing it would count to
    // 2.
    plug_in_.Call(Selector::kStop);
    EXPECT_EQ(checker.releases, 1);
}

TEST_F(StartUp, AnExceptionDuringTheStartIsARefusal) {
    for (Service service : {Service::kGetDesignResFile, Service::kGetHostToken}) {
        SCOPED_TRACE(static_cast<int>(service));
        // The spy lives for one round, so the start after the loop gets both services again.
        const ServiceSpy failing(service, [](auto&) { throw std::bad_alloc(); });
        EXPECT_FALSE(plug_in_.Start());
        plug_in_.Stop();
        EXPECT_FALSE(plug_in_.IsAnnounced());
    }
    EXPECT_TRUE(plug_in_.Start());
}

}  // namespace
