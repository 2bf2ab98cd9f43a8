/*
 * These tests cover the engine's remaining services: dialogs, text comparison, processes,
 * printing, areas, drags, stored data, resource files and folders. Most calls go through gEngine
 * to the test host, whose own objects are then asked what arrived. Where the host's usual answer
 * is not enough, a spy writes another one into the service record; a spy without a handler only
 * watches. Host state outlasts a single test, so several tests clear what they left behind.
 */
#include <gtest/gtest.h>

#include "core/framework.h"
#include "devhost/language/compiled_expression.h"
#include "devhost/services/alerts.h"
#include "devhost/services/areas.h"
#include "devhost/services/folders.h"
#include "devhost/services/processes.h"
#include "devhost/services/storage.h"
#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"

namespace {

using Texts = std::vector<std::wstring>;

// The alerts belong to the host and are shared between tests. Texts left from before are dropped
// at the start, and the functions that play the user are reset at the end, or they would answer in
// later tests.
class HostDialogs : public testing::Test {
protected:
    void SetUp() override { alerts_.TakeShown(); }
    void TearDown() override { alerts_.GetUser() = {}; }

    HostLeakCheck leaks_;
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
};

TEST_F(HostDialogs, LongTextsAreCutToTheirFields) {
    const std::wstring text(300, L'\u00E9');
    gEngine->Alert(text);
    EXPECT_FALSE(gEngine->Confirm(text));
    // Both texts have 300 characters; an alert keeps 255 of them and a confirmation 254.
    EXPECT_EQ(alerts_.TakeShown(), (Texts{text.substr(0, 255), text.substr(0, 254)}));
}

TEST_F(HostDialogs, AnEmptyItemShowsNothing) {
    constexpr int16_t kUnusedItem = 999;
    // This user agrees to everything, so a refusal below can only mean that the question was never
    // asked. Item 28 has a text and shows the difference.
    alerts_.GetUser().confirm = [](const auto&) { return true; };
    gEngine->AlertResourceString(gEngine->GetResourceChain(), kMessageList, kUnusedItem);
    EXPECT_FALSE(gEngine->ConfirmResourceString(gEngine->GetResourceChain(), kMessageList, kUnusedItem));
    EXPECT_TRUE(alerts_.TakeShown().empty());
    EXPECT_TRUE(gEngine->ConfirmResourceString(gEngine->GetResourceChain(), kMessageList, 28));
}

TEST_F(HostDialogs, AnswersCountOnlyWhenAccepted) {
    VText value(L"old");
    // Without a user function both dialogs count as cancelled, and the value must stay as it was.
    EXPECT_FALSE(gEngine->Request(L"Name?", value));
    EXPECT_FALSE(gEngine->EditFormula(value, 1));
    EXPECT_EQ(value, L"old");

    alerts_.GetUser().request = [](const auto&, const std::wstring& offered) { return offered + L"+"; };
    alerts_.GetUser().edit_formula = [](const std::wstring& formula, int16_t) { return formula + L"*"; };
    // The old value is offered, so the user's answer is "old+". Without this option the offered
    // text is empty, which is why the last request gives just "+".
    EXPECT_TRUE(gEngine->Request(L"Name?", value, {.offer_value = true}));
    // The edited text is written back to the value, and the compiled formula is returned in a
    // handle that the caller has to release.
    const mac::OwnedHandle formula(gEngine->EditFormula(value, 1));
    EXPECT_EQ(devhost::TextOfCompiled(formula.get()), L"old+*");
    EXPECT_EQ(value, L"old+*");
    EXPECT_TRUE(gEngine->Request(L"Name?", value));
    EXPECT_EQ(value, L"+");
}

// Case is ignored and the @ stands for any ending, on either side. Texts that do not match are
// still ordered, so "b" against "a@" gives 1.
TEST(HostServices, EitherTextMayHoldTheWildcard) {
    const std::tuple<const char*, const char*, int> cases[] = {
        {"abc", "ABC", 0}, {"abc", "ab@", 0}, {"ab@", "abc", 0}, {"b", "a@", 1},
        {"a@", "b", -1},   {"b@", "a", 1},    {"a", "b", -1},
    };
    for (const auto& [first, second, order] : cases) {
        EXPECT_EQ(gEngine->CompareTexts(first, second), order) << first << " " << second;
    }
}

// Lives outside the test because the task captures nothing.
std::string gTrace;

TEST(HostServices, ProcessesTakeTurns) {
    const auto& processes = TestHost().Get<devhost::Processes>();
    // The task stops after each letter, first by yielding and then by suspending itself, so the
    // trace shows how far it got at every turn.
    const auto task = [] {
        gTrace += 'a';
        gEngine->Yield(0);
        gTrace += 'b';
        gEngine->SuspendProcess(gEngine->GetCurrentProcess());
        gTrace += 'c';
        gEngine->FinishProcess();
    };
    const WideServiceSpy started(Service::kNewProcess);
    const int32_t process = gEngine->NewProcess(task, L"Task", 4096, /*is_local=*/true);
    // A local process has a dollar sign put before its name, and its stack size is sent as a
    // negative number.
    EXPECT_EQ(processes.NameOf(process), L"$Task");
    EXPECT_EQ(int64_t{started.Calls().at(0).main.param3}, -4096);

    gEngine->Yield(1);
    EXPECT_EQ(gTrace, "a");
    gEngine->Yield(3);
    EXPECT_EQ(gTrace, "ab");
    // The task suspended itself after "b", so giving up more time would not be enough; it has to
    // be woken first.
    gEngine->WakeProcess(process);
    gEngine->DelayProcess(1);
    EXPECT_EQ(gTrace, "abc");
    // A finished process has no name any more.
    EXPECT_EQ(processes.NameOf(process), L"");
}

TEST(HostServices, APrintJobIsOpenedOnce) {
    const auto answer = [](bool open) {
        const auto [granted, same_process] = gEngine->OpenHostPrintJob(open);
        return std::pair(granted, same_process);
    };
    // Asking with false tests whether a job could be opened and leaves none open, so the next call
    // still succeeds. Once a job is open, both forms are refused and say that this process holds
    // it.
    EXPECT_EQ(answer(false), std::pair(true, false));
    EXPECT_EQ(answer(true), std::pair(true, false));
    EXPECT_EQ(answer(true), std::pair(false, true));
    EXPECT_EQ(answer(false), std::pair(false, true));
    gEngine->CloseHostPrintJob();

    // With this answer from the host, the job is granted although it is reported as belonging to
    // the same process.
    const ServiceSpy host_job(Service::kOpenPrintJob, [](auto& record) { record.param4 = FourCC("PJOB"); });
    EXPECT_EQ(answer(true), std::pair(true, true));
}

TEST(HostServices, AnAreaKeepsTwoLists) {
    constexpr uint32_t kArea = 0x20000001;
    const HostLeakCheck leaks;
    EXPECT_TRUE(gEngine->SetAreaFirstList(kArea, {L"a", L"\u00E9"}));
    EXPECT_TRUE(gEngine->SetAreaSecondList(kArea, {L"c"}));
    // The old entry must be replaced, not added to.
    VArrayString list = {L"stale"};
    EXPECT_TRUE(gEngine->GetAreaFirstList(kArea, list));
    ASSERT_EQ(list.GetCount(), 2);
    EXPECT_EQ(list.GetText(2), L"\u00E9");
    TestHost().Get<devhost::Areas>().Forget(kArea);
}

TEST(HostServices, TheHostHasRoomToDescribeAnArea) {
    const ServiceSpy host(Service::kGetAreaRect, [](auto& record) {
        // The engine passes a zeroed buffer in which the host may write 42 bytes, more than a
        // rectangle takes up. Filling it with ones gives each 16-bit side the value 0x0101.
        auto* bytes = static_cast<uint8_t*>(record.handle);
        EXPECT_EQ(std::count(bytes, bytes + 42, 0), 42);
        std::fill_n(bytes, 42, 1);
    });
    EXPECT_EQ(gEngine->GetAreaRect(1)->right, 0x0101);
}

TEST(HostServices, ADragAnswersWhatTheHostLeaves) {
    DragAnswer left = {};
    left.back() = 9;
    // Without a spy the drag gives nothing. Afterwards the host answers with the address of this
    // local, so it has to outlive both drags.
    EXPECT_FALSE(gEngine->StartDragWithRect({}, {}));
    const ServiceSpy drag(Service::kStartDrag, [&](auto& record) { record.param1 = AddressParam(&left); });
    EXPECT_EQ(gEngine->StartDragWithRect({.x = 3, .y = 4, .argument = 5, .mode = 6}, {}), left);
    // Kept as a copy of the first call, because the drag with a region below adds another.
    const ServiceRecord sent = drag.Calls().at(0);
    EXPECT_EQ(AddressParam(sent.handle), FourCC("MREC"));
    EXPECT_EQ(gEngine->StartDragWithRegion({}, nullptr), left);
    EXPECT_EQ((std::array<int64_t, 4>{sent.param3, sent.param4, sent.param2, sent.long_value}),
              (std::array<int64_t, 4>{3, 4, 5, 6}));
}

TEST(HostServices, StoredDataAreTriedOnceMoreWithTheExtension) {
    const HostLeakCheck leaks;
    const std::vector<uint8_t> stored = {1, 2, 3};
    std::vector<uint8_t> read;
    const WideServiceSpy reads(Service::kReadHostData);
    EXPECT_FALSE(gEngine->ReadHostData(read, L"Budget", FourCC("TESS"), 0));
    // The name is tried as given and then once more with an extension.
    EXPECT_EQ(reads.Calls().size(), 2u);

    // Stored under the full name, so a plain query for "Budget" finds nothing while reading
    // succeeds on its second try. The extension has the first three letters of the type.
    EXPECT_TRUE(gEngine->WriteHostData(stored, L"Budget.TES", FourCC("TESS"), 0));
    EXPECT_FALSE(*gEngine->HostDataExists(L"Budget"));
    EXPECT_TRUE(gEngine->ReadHostData(read, L"Budget", FourCC("TESS"), 0));
    EXPECT_EQ(read, stored);
    // Named blocks would stay in the host and could be found by later tests.
    TestHost().Get<devhost::Storage>().NamedBlocks().clear();
}

TEST(HostServices, PackageDataNeedAHostWithStorage) {
    const std::vector<uint8_t> data = {1, 2, 3};
    const mac::OwnedHandle handle(mac::NewHandleFromData(data.data(), 3));
    // The same call fails here and succeeds after the restart, so the difference lies in the
    // storage the host offers.
    EXPECT_FALSE(gEngine->SavePackageData(1, 2, handle.get(), 0));

    const RestartedPlugIn plug_in({.has_storage = true});
    EXPECT_TRUE(gEngine->SavePackageData(1, 2, handle.get(), 0));
    EXPECT_EQ(gEngine->LoadPackageData(1, 2), data);
    // Both numbers form the key, so another second number finds nothing.
    EXPECT_FALSE(gEngine->LoadPackageData(1, 3));
}

TEST(HostServices, TheHostOpensAndClosesItsResourceFile) {
    EXPECT_EQ(gEngine->OpenHostResFile(), nullptr);
    const ServiceSpy host(Service::kHostResFile, [](auto& record) {
        // The flag is set when the file is to be opened. The spy then lends the plug-in's own
        // resource file, and answers 0 on closing.
        record.param1 = record.flag ? gEngine->GetResFile()->GetRefNum() : 0;
    });
    const VMacResFile* file = gEngine->OpenHostResFile();
    ASSERT_TRUE(file && file->IsOpen());
    gEngine->CloseHostResFile();
    EXPECT_EQ(host.Calls().size(), 2u);
    // Closing tells the host, which makes the second call, but leaves the file itself open.
    EXPECT_TRUE(gEngine->GetResFile()->IsOpen());
}

TEST(HostServices, FoldersComeFromTheHost) {
    const auto& folders = TestHost().Get<devhost::Folders>();
    EXPECT_EQ(gEngine->GetPreferencesFolder()->GetPathString(), folders.PreferencesFolder());
    VText folder;
    gEngine->GetHostFolder(folder);
    EXPECT_EQ(folder.View(), folders.DatabaseFolder());

    EXPECT_EQ(gEngine->GetFileOfKind()->GetParent()->GetPathString(), folders.DatabaseFolder());

    const ServiceSpy bare_name(Service::kGetHostFilePath,
                               [](auto& record) { record.name.Assign("Bare.db"); });
    gEngine->GetHostFolder(folder);
    EXPECT_TRUE(folder.IsEmpty());
}

}  // namespace
