/*
 * Puts text on a scrap and reads it back, both through PutText and as raw bytes of the text
 * flavour. A second scrap that refuses all data shows that PutText reports a failure.
 */
#include <gtest/gtest.h>

#include "graphics/pictures/pict_data.h"
#include "host/scrap/clip_scrap.h"

namespace oldpack {
namespace {

// Offers nothing and accepts nothing, so the shared code of VScrap runs without the clipboard.
class RefusingScrap : public VScrap {
    int32_t UpdateAvailableFlavors() override { return 0; }
    VAnswer<bool> HasFlavorNamed(const VStringView&) override { return false; }
    uint32_t GetDataSizeNamed(const VStringView&) override { return 0; }
    VOwnedHandle GetDataNamed(const VStringView&) override { return VOwnedHandle(); }
    bool PutDataNamed(const VStringView&, std::span<const uint8_t>) override { return false; }
    std::unique_ptr<VImageData> GetPicture() override { return nullptr; }
};

TEST(Scrap, NewTextHasTheFormOfTheFlavour) {
    VClipScrap scrap;
    scrap.Clear();
    // No text gives null, which differs from an empty text: putting an empty one succeeds.
    EXPECT_EQ(scrap.NewText(), nullptr);
    EXPECT_TRUE(scrap.PutText(VText()));
    scrap.Clear();
    // A Cyrillic letter has no place in Mac Roman, so it survives only if the text is stored as
    // Unicode.
    EXPECT_TRUE(scrap.PutText(VText(L"\u0416")));
    EXPECT_NE(dynamic_cast<VText*>(scrap.NewText().get()), nullptr);
    EXPECT_EQ(VStringView(scrap.GetText().value()).View(), L"\u0416");

    scrap.Clear();
    // Byte 0x8E is an e with acute accent in Mac Roman, so bytes of this flavour must be converted
    // and not merely widened.
    scrap.PutData(kTextFlavor, std::vector<uint8_t>{'a', 0x8E});
    EXPECT_EQ(VStringView(scrap.GetText().value()).View(), L"a\u00E9");
    EXPECT_FALSE(RefusingScrap().PutText(VText(L"x")));
}

}  // namespace
}  // namespace oldpack
