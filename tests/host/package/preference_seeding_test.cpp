/*
 * Copies listed resources from a source file into a preferences file and checks what is replaced
 * and what is kept. Seed writes a list with a stamp into the source and runs SeedPreferences on
 * it. Contents then shows resources 1 to 5 as one character each: 's' from the source, 'u' from
 * the user, '-' for missing.
 */
#include "host/package/preference_seeding.h"

#include <gtest/gtest.h>

#include "core/framework.h"
#include "devhost/services/folders.h"
#include "files/resources/mac_res_file.h"
#include "support/test_host.h"

namespace {

constexpr OSType kWhole = FourCC("ALL ");
constexpr OSType kRanged = FourCC("SOME");

class PreferenceSeeding : public testing::Test {
protected:
    PreferenceSeeding() {
        source_.SetOneFileOnly(true);
        preferences_.SetOneFileOnly(true);
        for (int16_t id : {1, 2, 3}) {
            Put(source_, kWhole, id, 's');
            Put(source_, kRanged, id, 's');
        }
    }

    // The name of the running test is part of the path, so tests do not find each other's files.
    // It is static because the members below call it while the fixture is still being built.
    static std::wstring PathOf(const wchar_t* role) {
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        return TestHost().Get<devhost::Folders>().RunFolder() + role + std::wstring(test.begin(), test.end());
    }

    static void Put(VMacResFile& file, OSType type, int16_t id, uint8_t content) {
        file.AddResource(type, id, {}, {&content, 1});
    }

    void Seed(uint32_t stamp, int16_t count = 2) {
#pragma pack(push, 2)
        // The list is stored byte for byte, so it must have no gaps: 4 + 2 + 2 * 8 = 22 bytes.
        // With default packing, two bytes of padding after the count would shift the ranges.
        const struct {
            uint32_t stamp;
            int16_t count;
            struct {
                // The range from -1 to 0 stands for the whole type. The other one covers 2 to 9,
                // more than the source holds.
                OSType type;
                int16_t first, last;
            } ranges[2];
        } list = {stamp, count, {{kWhole, -1, 0}, {kRanged, 2, 9}}};
#pragma pack(pop)
        // Type and id are the same in each call, so a second Seed replaces the list.
        source_.AddResource(FourCC("XPRF"), 1, L"Name",
                            {reinterpret_cast<const uint8_t*>(&list), sizeof list});
        SeedPreferences(source_, preferences_, L"Name");
    }

    /// The contents of the resources 1 to 5.
    std::string Contents(OSType type) {
        std::string contents;
        for (int16_t id = 1; id <= 5; ++id) {
            const VLockedResource resource(preferences_, type, id);
            contents += resource ? resource.Bytes()[0] : '-';
        }
        return contents;
    }

    VMacResFile source_{PathOf(L"source"), VMacResFile::IfMissing::kCreate};
    VMacResFile preferences_{PathOf(L"preferences"), VMacResFile::IfMissing::kCreate};
};

TEST_F(PreferenceSeeding, ANewStampReplacesOnlyWhatIsListed) {
    Seed(1);
    // Resource 1 of the ranged type is in the source but outside the range, so it is not copied.
    EXPECT_EQ(Contents(kWhole) + Contents(kRanged), "sss---ss--");

    for (int16_t id : {1, 2, 5}) {
        Put(preferences_, kWhole, id, 'u');
        Put(preferences_, kRanged, id, 'u');
    }
    Seed(1);
    // The stamp is known already, so nothing is copied, not even over the user's changes.
    EXPECT_EQ(Contents(kWhole) + Contents(kRanged), "uus-uuus-u");
    Seed(2);
    // For a whole type the user's extra resource 5 goes away. In a range only what the source has
    // is replaced: 5 lies within 2 to 9 but stays, and 1 lies outside.
    EXPECT_EQ(Contents(kWhole) + Contents(kRanged), "sss--uss-u");
    EXPECT_EQ(preferences_.CountResources(FourCC("XPRF")), 1);
}

TEST_F(PreferenceSeeding, ACountBeyondTheListIsCut) {
    // The count promises far more ranges than the data holds. Reading has to end with the data,
    // and the two real ranges still work.
    Seed(1, INT16_MAX);
    EXPECT_EQ(Contents(kRanged), "-ss--");
}

}  // namespace
