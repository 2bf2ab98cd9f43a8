/*
 * Builds a tiny colour icon in memory and checks how it is drawn, stretched, recorded as a picture
 * and looked up, and that damaged records give an empty icon. IconRecord lays out the header, the
 * mask, the one-bit image, the colour table and the pixels in that order; its callback can spoil
 * the header first.
 */
#include "graphics/shapes/icon.h"

#include <gtest/gtest.h>

#include "abi/color_icon.h"
#include "core/byte_writer.h"
#include "files/resources/mac_res_file.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine.h"
#include "support/canvas.h"

namespace oldpack {
namespace {

/// 3 x 2 at four bits a pixel: "r#." over "o#r", whose two black pixels are the one-bit image.
std::vector<uint8_t> IconRecord(void (*change)(WideColorIconHeader&) = nullptr) {
    const HostRect bounds = {0, 0, 2, 3};
    WideColorIconHeader header = {};
    // Three pixels of four bits need 12 bits, so a row takes 2 bytes. The one-bit mask and image
    // below need 1.
    header.pixels = {0, kPixMapFlag | 2, bounds};
    header.format.component_count = 1;
    header.format.component_size = 4;
    header.mask = header.image = {0, 1, bounds};
    if (change) change(header);

    VByteWriter out(ByteOrder::kNative);
    out.Bytes({reinterpret_cast<const uint8_t*>(&header), sizeof header});
    // Two rows of the mask, 110 and 111, then two of the image, 010 each.
    for (const uint8_t bits : {0xC0, 0xE0, 0x40, 0x40}) out.U8(bits);
    // The fourth word is the highest index, so 1 means two entries. The second is for index 300,
    // which four bits cannot reach; index 1 therefore has no colour of its own and shows as black.
    for (const uint16_t word : {0, 0, 0, 1, /* red */ 3, 0xFFFF, 0, 0, /* no entry */ 300, 1, 1, 1})
        out.U16(word);
    for (const uint8_t pixels : {0x31, 0x00, 0x01, 0x30}) out.U8(pixels);
    return out.Take();
}

TEST(Icon, DrawsInEachMode) {
    const std::pair<IconMode, Drawing> cases[] = {
        {IconMode::kNormal, {".r#..", ".o#r.", "....."}},
        {IconMode::kGrayed, {"..?..", "..?..", "....."}},
        {IconMode::kEmbossed, {"..?..", "..?o.", "...o."}},
        {IconMode::kWhite, {"..o..", "..o..", "....."}},
    };
    VIcon icon(IconRecord());
    // Moved right by one, the image's black column lands in column 2, where the grayed and white
    // forms appear. The embossed form adds white one pixel to the right and below.
    icon.SetPosition(1, 0);
    for (const auto& [mode, drawing] : cases) {
        SCOPED_TRACE(static_cast<int>(mode));
        Canvas canvas(5, 3, kBlueRGB);
        canvas.DrawIcon(icon, mode);
        EXPECT_EQ(canvas.Rows(), drawing);
        if (mode == IconMode::kGrayed) {
            EXPECT_EQ(canvas.At(2, 0), canvas.GetLookRGB(LookColor::kShadow));
        }
    }
}

TEST(Icon, IsStretchedByTheZoomAndRecordedOnItsBackground) {
    VIcon icon(IconRecord());
    icon.SetPosition(3, 4);
    Canvas canvas(20, 20, kBlueRGB);
    canvas.PushZoom(2, 2);
    canvas.DrawIcon(icon);
    // The zoom doubles the position, 3 and 4, as well as the size of 3 by 2.
    EXPECT_EQ(canvas.Ink(), VRect(6, 8, 6, 4));

    Canvas played(3, 2);
    played.DrawPicture(*icon.MakePicture(kGreenRGB));
    // The pixel outside the mask takes the green background, and the icon's position does not
    // shift the picture.
    EXPECT_EQ(played.Rows(), (Drawing{"r#g", ".#r"}));
}

TEST(Icon, DamagedRecordsGiveAnEmptyIcon) {
    const std::vector<uint8_t> whole = IconRecord();
    // Every shorter piece of the record must be refused, wherever the cut falls.
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(VIcon(std::span(whole).first(size)).HasData());

    void (*const damages[])(WideColorIconHeader&) = {
        [](WideColorIconHeader& header) { header.mask.bounds.bottom = -5; },
        [](WideColorIconHeader& header) { header.image.row_bytes = 0x7FFF; },
        [](WideColorIconHeader& header) { header.pixels.bounds.right = 0x7FFF; },
        [](WideColorIconHeader& header) { header.format.component_size = 3; },
        [](WideColorIconHeader& header) { header.format.component_count = 3; },
    };
    for (const auto damage : damages) {
        SCOPED_TRACE(&damage - damages);
        const VIcon icon(IconRecord(damage));
        EXPECT_TRUE(icon.IsEmpty());
        Canvas canvas(4, 4, kBlueRGB);
        // An empty icon can still be drawn and leaves no mark.
        canvas.DrawIcon(icon);
        EXPECT_EQ(canvas.Ink(), VRect());
    }
}

TEST(Icon, IsFoundInThePlugInsResourcesByNameAndByNumber) {
    const VIcon by_name(nullptr, L"GrowWin95");
    EXPECT_EQ(by_name.Bounds(), VRect(0, 0, 16, 16));
    EXPECT_EQ(VIcon(nullptr, by_name.GetResourceID()).Bounds(), by_name.Bounds());
    EXPECT_EQ(VIcon(gEngine->GetResFile(), L"GrowWin95").Bounds(), by_name.Bounds())
        << "through the emulation layer";
    // A name that is not found gives kNoResource, whereas a number is kept as it was given.
    EXPECT_EQ(VIcon(nullptr, L"No such icon").GetResourceID(), VIcon::kNoResource);
    EXPECT_EQ(VIcon(nullptr, 31999).GetResourceID(), 31999);

    Canvas canvas(16, 16);
    canvas.DrawGrowBox(0, 0);
    EXPECT_EQ(canvas.At(0, 0), canvas.GetLookRGB(LookColor::kGrowBox));
    EXPECT_EQ(canvas.At(14, 4), MakeRGB(128, 128, 128));
}

}  // namespace
}  // namespace oldpack
