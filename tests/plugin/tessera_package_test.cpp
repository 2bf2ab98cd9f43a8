/*
 * Checks what the plug-in takes from its host and what it keeps from one run to the next. The
 * tests talk to one shared test host. Some restart the plug-in to begin with a fresh state or to
 * see what outlasts a run, and those that change the host or the preferences put them back for the
 * tests after them. The rest look at resources, paths and the files that areas of one kind share.
 */
#include "plugin/tessera_package.h"

#include <gtest/gtest.h>

#include "area/sheet_area.h"
#include "devhost/services/folders.h"
#include "devhost/spelling/spelling.h"
#include "documents/document_path.h"
#include "files/fs/file.h"
#include "files/resources/mac_res_file.h"
#include "model/host_syntax.h"
#include "support/test_host.h"
#include "values/strings/text.h"

namespace {

TEST(TesseraPackage, TakesTheHostsKeywords) {
    EXPECT_EQ(gHostSyntax.interprocess_prefix, L"\u25CA");
    EXPECT_EQ(
        gHostSyntax.table_open + gHostSyntax.table_close + gHostSyntax.index_open + gHostSyntax.index_close,
        L"[]{}");
}

// A type that neither `SwapRsrcProc` nor the package knows would look like a missing resource.
TEST(TesseraPackage, EveryResourceOfItsFileLoads) {
    const std::vector<OSType> types = gResourceChainFile->GetResourceTypes();
    // Without this, a file that gives no types would pass, as the loops below would have nothing
    // to try.
    ASSERT_FALSE(types.empty());
    for (const OSType type : types) {
        for (const int16_t id : gResourceChainFile->GetResourceIDs(type)) {
            EXPECT_TRUE(VLockedResource(*gResourceChainFile, type, id))
                << std::hex << type << std::dec << ' ' << id;
        }
    }
}

TEST(TesseraPackage, AnswersItsToolIcon) {
    // One event serves both calls. Its message must still be 0 after the first, which shows that
    // the 604 comes from the second.
    EventRecord event = MakeAreaEvent(AreaEvent::kGetToolIcon);
    AreaParameters parameters = {&event, nullptr, nullptr, nullptr};
    // Only the low 16 bits make a selector an area kind, but the whole of it names the kind.
    TestHost().GetPlugIn().Call(0x10000 + kSheetAreaKind, &parameters);
    EXPECT_EQ(int64_t{event.message}, 0);
    TestHost().GetPlugIn().Call(kSheetAreaKind, &parameters);
    EXPECT_EQ(int64_t{event.message}, 604);
    EXPECT_EQ(uint32_t{event.when}, 12552u);
}

// The routines are addresses in the host, which may be another one by the next start.
TEST(TesseraPackage, AsksForTheHostsTextRoutinesWithEachStart) {
    const auto shown = [] {
        VText text;
        text.FromHourFormatted(60, 1);
        return text.ToWide();
    };
    EXPECT_NE(shown(), L"");
    const RestartedPlugIn restarted;
    // Refuses the request once. Routines kept from the former start would still give a text here,
    // and a refusal that is remembered would leave the next text empty too.
    TestHost().Services().Refuse(Service::kGetTextRoutines, 1);
    EXPECT_EQ(shown(), L"");
    EXPECT_NE(shown(), L"");
}

TEST(TesseraPackage, OutlivesTheHostsSpellChecker) {
    auto& spelling = TestHost().Get<devhost::Spelling>();
    bool was_alive = false;
    spelling.when_released = [&] { was_alive = gPackage != nullptr; };
    RestartedPlugIn::Restart({});
    // The handler refers to a local variable, so it must be gone before the test returns.
    spelling.when_released = nullptr;
    EXPECT_TRUE(was_alive);
}

TEST(TesseraPackage, ResolvesPathsAgainstTheHostsFolder) {
    const auto& folders = TestHost().Get<devhost::Folders>();
    const std::wstring absolute = folders.PreferencesFolder() + L"a.TES";
    std::wstring slashed = absolute;
    std::ranges::replace(slashed, L'\\', L'/');
    EXPECT_EQ(ResolveDocumentPath(absolute), absolute);
    // A path that is already absolute comes back letter for letter, its slashes included.
    EXPECT_EQ(ResolveDocumentPath(slashed), slashed);
    EXPECT_EQ(ResolveDocumentPath(L"a.TES"), folders.DatabaseFolder() + L"a.TES");
    // The folder need not exist: the path is put together without looking for it.
    EXPECT_EQ(ResolveDocumentPath(L"no such\\a.TES"), folders.DatabaseFolder() + L"no such\\a.TES");
}

TEST(TesseraPackage, APathStaysRelativeWhenTheHostCannotSpellItsFolder) {
    auto& folders = TestHost().Get<devhost::Folders>();
    const std::wstring former = folders.DatabaseFolder();
    // The first name has a character that the host cannot spell, the second makes the folder's
    // path too long. Both are added to the former folder, not to one another.
    for (const std::wstring& name : {std::wstring(L"表"), std::wstring(250, L'd')}) {
        folders.SetDatabaseFolder(former + name + L'\\');
        EXPECT_EQ(ResolveDocumentPath(L"a.TES"), L"a.TES");
    }
    // The host outlives this test, and others resolve paths against its folder.
    folders.SetDatabaseFolder(former);
}

TEST(TesseraPackage, OnlyTheChoiceToConvertOutlastsARun) {
    // Starts a new run, so that areas made by earlier tests do not count in the title's number.
    const RestartedPlugIn fresh;
    EXPECT_TRUE(tsSharedState::Get().MustAskBeforeConverting());
    EXPECT_EQ(tsSharedState::Get().MakeNewAreaTitle(), L"Untitled 1");
    tsSharedState::Get().Options().default_columns = 3;
    tsSharedState::Get().Options().default_rows = 4;
    tsSharedState::Get().RememberToConvert();

    RestartedPlugIn::Restart({});
    // The 3 columns and 4 rows set above belong to the run that has ended.
    EXPECT_FALSE(tsSharedState::Get().GetDefaultGridSize());
    EXPECT_FALSE(tsSharedState::Get().MustAskBeforeConverting());
    // The choice is kept in the preferences file. Left there, it would answer the question for
    // later runs, and the next test would find a second type.
    gPackage->GetPreferencesFile()->RemoveAllResources(FourCC("COCD"));
}

TEST(TesseraPackage, ThePreferencesHoldNothingOfThePlugInsOwnFile) {
    VMacResFile& preferences = *gPackage->GetPreferencesFile();
    // The whole list is compared, so a resource of the plug-in's own file that was written here by
    // mistake shows as another type.
    EXPECT_EQ(preferences.GetResourceTypes(), std::vector{FourCC("XPRF")});
    const std::wstring folder = TestHost().Get<devhost::Folders>().PreferencesFolder();
    EXPECT_TRUE(VFile(folder + L"Tessera Prefs v14.RSR").Exists());
}

TEST(TesseraPackage, AreasOfAKindShareOneFileUntilTheLastRelease) {
    const HostLeakCheck leaks;
    VMacResFile* file = gPackage->AcquireKindResourceFile(7, L"Kind");
    ASSERT_NE(file, nullptr);
    EXPECT_EQ(gPackage->AcquireKindResourceFile(7, L"Kind"), file);
    gPackage->ReleaseKindResourceFile(file);
    // The file was acquired twice and released once, so it must still be open for this.
    file->AddResource(FourCC("DOCK"), 1, {}, {});
    gPackage->ReleaseKindResourceFile(file);

    file = gPackage->AcquireKindResourceFile(7, L"Kind");
    // The last release closed the file. Finding the resource again shows that it was written by
    // then.
    EXPECT_TRUE(file->ResourceExists(FourCC("DOCK"), 1));
    gPackage->ReleaseKindResourceFile(file);
    EXPECT_EQ(gPackage->AcquireKindResourceFile(8, L"No\\Such"), nullptr);
}

}  // namespace
