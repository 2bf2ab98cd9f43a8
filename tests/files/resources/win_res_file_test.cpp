/*
 * Reads the resources of a Windows module through VWinResFile, by index, name, type and ID, and
 * checks that a file which failed to open finds nothing. The module read here is a sample that
 * lies in the dev host's program folder.
 */
#include "files/resources/win_res_file.h"

#include "core/memory/memory_manager.h"
#include "devhost/plug_in_library.h"
#include "files/files_fixture.h"

namespace oldpack {
namespace {

constexpr OSType kData = FourCC("DATA");

TEST(WinResFile, ReadsTheResourcesOfAModule) {
    VWinResFile file(devhost::ProgramFolder() + L"sample_module.dll");
    ASSERT_TRUE(file.IsOpen());
    const auto read = [&](VResourceHandle resource) {
        return TextOfBytes(VLockedResource(file, resource).Bytes());
    };

    EXPECT_EQ(file.GetResourceNames(kData), (Names{L"GREETING", L"#128"}));
    bool flag = false;
    EXPECT_EQ(read(file.GetIndResource(kData, 1, &flag)), "hello");
    EXPECT_FALSE(flag);
    EXPECT_EQ(read(file.GetNamedResource(kData, L"#128", &flag)), "numbered");
    EXPECT_TRUE(flag);
    // Indexes start at 1, so 3 is one past the two resources.
    EXPECT_EQ(file.GetIndResource(kData, 3), nullptr);
    // The name #128 finds the resource, but the ID 128 does not.
    EXPECT_EQ(file.GetResource(kData, 128), nullptr);

    const std::vector<OSType> types = file.GetResourceTypes();
    EXPECT_EQ(std::ranges::count(types, FourCC("1ABC")), 1);
    for (const OSType type : types) EXPECT_GT(file.CountResources(type), 0) << type;
    const VResourceHandle resource = file.GetResourceByNameOrID(FourCC("1ABC"), L"Other");
    // What DetachResource returns is owned by the caller and freed in this line, yet the same
    // resource can still be read from the file in the next one.
    EXPECT_EQ(TextOfBytes(VHandleLock(VOwnedHandle(file.DetachResource(resource))).Bytes()), "digit");
    EXPECT_EQ(read(resource), "digit");
}

TEST(WinResFile, WithoutAModuleFindsNothing) {
    VWinResFile file(L"C:\\no such module.dll");
    EXPECT_FALSE(file.IsOpen());
    // To Windows, a null module is the program itself, which has the dev host's dialogs.
    constexpr OSType kDialog = 5;
    EXPECT_EQ(file.GetNamedResource(kDialog, L"#6701"), nullptr);
    EXPECT_EQ(file.CountResources(kDialog), 0);
    EXPECT_TRUE(file.GetResourceTypes().empty());
}

}  // namespace
}  // namespace oldpack
