/*
 * Runs VDesignResFile against spies that stand in for the host's design services, so that each
 * test can supply the answers and count the calls. A service record carries data both ways: the
 * spy's lambda fills in a handle, a table number or an error, and the file turns these into its
 * return values. The tests cover a file without a design, opening and closing, the balance of
 * fetches and releases, and the error of an update.
 */
#include "files/resources/design_res_file.h"

#include "devhost/services/design_resources.h"
#include "files/files_fixture.h"
#include "support/test_host.h"

namespace oldpack {
namespace {

constexpr OSType kData = FourCC("DOCK");

TEST(DesignResFile, WithoutADesignTheHostIsNotAsked) {
    // The spy watches this one service, so it proves that both lookups below return without a
    // request. The changing calls are judged by their results alone.
    const ServiceSpy asked(Service::kGetDesignResource, [](ServiceRecord&) { ADD_FAILURE(); });
    VDesignResFile file(VDesignResFile::kNoDesign, 0);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.GetResource(kData, 1), nullptr);
    EXPECT_EQ(file.GetResourceIDForName(kData, L"name"), 0);
    EXPECT_EQ(file.AddResource(kData, 1, {}, BytesOf("a")), kNoResourceID);
    EXPECT_FALSE(file.RemoveAllResources(kData));
    EXPECT_EQ(file.UpdateFile(), kErrorNoResFile);
}

TEST(DesignResFile, AFileThatTheHostOpensIsClosedInTheEnd) {
    // Both ways of opening get the same answer. The table number 7 has to come back in the record
    // of the later close.
    const auto answer = [](ServiceRecord& record) {
        record.table = 7;
        record.field = mac::kNoResFile;
    };
    const ServiceSpy open(Service::kOpenDesignResFile, answer);
    const ServiceSpy open_with_values(Service::kOpenDesignResFileWithValues, answer);
    const ServiceSpy close(Service::kCloseDesignResFile, [](ServiceRecord&) {});
    { const VDesignResFile file(1234); }
    { const VDesignResFile file(1234, 5, 6); }
    EXPECT_EQ(open.Calls().size(), 1u);
    ASSERT_EQ(open_with_values.Calls().size(), 1u);
    EXPECT_EQ(open_with_values.Calls()[0].param2, 6u);
    // Each file lived in a scope of its own, so both closes have happened by now. The assertion
    // guards the index in the next line.
    ASSERT_EQ(close.Calls().size(), 2u);
    EXPECT_EQ(close.Calls()[1].table, 7);
}

TEST(DesignResFile, AHandleThatTheHostFlagsGetsOneExtraRelease) {
    // Declared before the spies and the file, so it outlives them; the lambda captures it by
    // reference and hands out the same handle on each request.
    const mac::OwnedHandle resource(mac::NewHandle(1));
    const ServiceSpy get(Service::kGetDesignResource, [&](ServiceRecord& record) {
        record.handle = resource.get();
        record.flag = 0;
    });
    const ServiceSpy extra_release(Service::kReleaseTrackedDesignResource);
    VDesignResFile file(devhost::DesignResources::kDesign, mac::kNoResFile);

    // Without a flag pointer, a fetch and its release cause no extra release.
    file.ReleaseResource(file.GetResource(kData, 1));
    EXPECT_EQ(extra_release.Calls().size(), 0u);
    bool flag = true;
    file.GetResource(kData, 1, &flag);
    // The handle has now been fetched twice with a flag, yet this release sends one extra release,
    // not two. The next fetch and its release by ID bring the total to two, so both ways of
    // releasing take part.
    file.ReleaseResource(file.GetResource(kData, 1, &flag));
    EXPECT_EQ(extra_release.Calls().size(), 1u);
    file.GetResource(kData, 1, &flag);
    file.ReleaseResourceByID(kData, 1);
    EXPECT_EQ(extra_release.Calls().size(), 2u);
}

TEST(DesignResFile, AResourceThatIsAskedAboutIsFetchedAndReleased) {
    const mac::OwnedHandle resource(mac::NewHandle(1));
    const ServiceSpy get(Service::kGetDesignResource,
                         [&](ServiceRecord& record) { record.handle = resource.get(); });
    const ServiceSpy release(Service::kReleaseDesignResource, [](ServiceRecord&) {});
    // The file is a temporary, so it is gone before the calls are counted. One fetch matched by
    // one release means that the query leaves nothing held.
    EXPECT_TRUE(VDesignResFile(devhost::DesignResources::kDesign, mac::kNoResFile).ResourceExists(kData, 1));
    EXPECT_EQ(get.Calls().size(), 1u);
    EXPECT_EQ(release.Calls().size(), 1u);
}

TEST(DesignResFile, Service415IsSentWithoutAFile) {
    const ServiceSpy spy(Service::kDesignResource415);
    // Needs no file object because the function is static. The wide name reaches the record as
    // narrow text.
    VDesignResFile::SendService415(kData, -3, L"name");
    ASSERT_EQ(spy.Calls().size(), 1u);
    EXPECT_EQ(spy.Calls()[0].name.View(), "name");
}

TEST(DesignResFile, UpdatingReportsTheHostsError) {
    const ServiceSpy update(Service::kUpdateDesignResFile, [](ServiceRecord& record) { record.error = -34; });
    // The host's error code comes back unchanged as the result of the update.
    EXPECT_EQ(VDesignResFile(devhost::DesignResources::kDesign, mac::kNoResFile).UpdateFile(), -34);
}

}  // namespace
}  // namespace oldpack
