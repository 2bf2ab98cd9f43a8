/*
 * Draws a small flag from its various carriers, such as bitmap pictures of several depths,
 * metafiles, recordings and pictures held by the host engine, and compares the pixels that land on
 * a canvas. The canvas is blue, so a dot in the rows means untouched background and the white of
 * the flag counts as ink. Other tests look into the bytes of a recording or copy a bitmap.
 */
#include <gtest/gtest.h>

#include "core/byte_order.h"
#include "graphics/gdi/blending.h"
#include "graphics/gdi/gdi_objects.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine.h"
#include "sample_pictures.h"

namespace oldpack {
namespace {

using Mode = PictureDrawMode;

std::unique_ptr<VImageData> HostPictureOf(std::span<const uint8_t> bytes) {
    return std::make_unique<CKIT_VPictureData>(gEngine->NewPicture(bytes), true);
}

TEST(PictureDrawing, EachModePlacesThePictureInItsFrame) {
    // The frame is {10, 20, 200, 200} on the device. Centering gives 10 + (200 - 100) / 2 = 60 and
    // 20 + (200 - 50) / 2 = 95. Fitting doubles the size to 200 by 100, and centering that moves
    // it down by 50 to 70. The unknown mode 9 falls back to the top left.
    const std::pair<Mode, VRect> cases[] = {
        {Mode::kTopLeft, {10, 20, 100, 50}},      {Mode::kCentered, {60, 95, 100, 50}},
        {Mode::kFit, {10, 20, 200, 100}},         {Mode::kStretch, {10, 20, 200, 200}},
        {Mode::kFitCentered, {10, 70, 200, 100}}, {Mode{9}, {10, 20, 100, 50}},
    };
    VPicture own(FlagPict({100, 50}));
    VPicture hosts(HostPictureOf(FlagMetafile({100, 50})->GetBits()));
    for (const auto& [mode, place] : cases) {
        for (VPicture* picture : {&own, &hosts}) {
            Canvas canvas(240, 240, kBlueRGB);
            const StOrigin origin(canvas, 10, 0);
            picture->SetBoundsFrom({0, 20, 200, 200});
            picture->SetDrawMode(mode);
            canvas.DrawPicture(*picture);
            EXPECT_EQ(canvas.Ink(), place)
                << static_cast<int>(mode) << (picture == &own ? " own" : " host's");
        }
    }
}

TEST(PictureDrawing, ALargePictureIsClippedToItsFrameAndTheClipComesBack) {
    VPicture picture(FlagMetafile({300, 300}));
    picture.SetBoundsFrom({5, 5, 20, 10});
    picture.SetDrawMode(Mode::kCentered);
    Canvas canvas(40, 40, kBlueRGB);
    canvas.DrawPicture(picture);
    EXPECT_EQ(canvas.Ink(), picture.Bounds());
    // The frame shows columns 140 to 159 of the picture, and the flag's red left half ends at 150,
    // so 10 by 10 pixels are red.
    EXPECT_EQ(canvas.Count(kRedRGB), 100);
    EXPECT_EQ(canvas.GetClipBounds(), VRect(0, 0, 40, 40));
}

TEST(PictureDrawing, TilesKeepTheirPhaseInAFrameTooLargeToWalk) {
    VPicture picture(FlagPict({4, 2}));
    // Column 0 of the canvas lies 40,000,001 pixels into the frame, which is column 1 of a tile 4
    // wide, so the row reads r, o, o, r. Likewise the canvas starts with the tile's second row,
    // and the frame ends above row 3. Visiting each tile would take about 4 * 10^14 steps.
    picture.SetBoundsFrom({-40'000'001, -40'000'001, 80'000'000, 40'000'004});
    picture.SetDrawMode(Mode::kTiled);
    Canvas canvas(8, 4, kBlueRGB);
    canvas.DrawPicture(picture);
    EXPECT_EQ(canvas.Rows(), (Drawing{"########", "roorroor", "########", "........"}));
}

TEST(PictureDrawing, SmallTilesFillALargeFrameWithoutASeam) {
    VPicture picture(FlagPict({6, 4}));
    picture.SetBoundsFrom({3, 2, 1300, 700});
    picture.SetDrawMode(Mode::kTiled);
    Canvas canvas(1310, 710, kBlueRGB);
    canvas.DrawPicture(picture);
    EXPECT_EQ(canvas.Ink(), picture.Bounds());
    for (int32_t y = 2; y < 702; y += 4) {
        // 1300 is no multiple of 6, so the cut tile at the right end is left out of the
        // comparison. The 700 rows hold 175 whole tiles.
        for (int32_t x = 3; x + 6 <= 1303; x += 6)
            ASSERT_EQ(canvas.Count(kRedRGB, {x, y, 6, 4}), canvas.Count(kRedRGB, {3, 2, 6, 4}))
                << x << ' ' << y;
    }
}

TEST(PictureDrawing, WhiteIsTransparentWithAndWithoutTheBlendingLibrary) {
    VPicture picture(FlagPict({4, 2}));
    picture.SetPosition(1, 0);
    picture.SetDrawOption(PictureDrawOption::kTransparent);
    // TermBlending comes first, so the library is initialized again when the test ends.
    for (const auto switch_library : {TermBlending, InitBlending}) {
        switch_library();
        Canvas canvas(6, 2, kBlueRGB);
        canvas.DrawPicture(picture);
        EXPECT_EQ(canvas.Rows(), (Drawing{".rr...", ".####."}));
    }
}

TEST(PictureDrawing, EveryFormAndDepthShowsTheSamePixels) {
    constexpr VExtent kSize = {300, 6};
    Canvas expected(kSize.width, kSize.height, kBlueRGB);
    PaintFlag(expected, kSize);

    std::unique_ptr<VImageData> forms[] = {
        FlagPict(kSize, 8),
        FlagPict(kSize, 16),
        FlagPict(kSize, 24),
        FlagPict(kSize, 32),
        FlagMetafile(kSize),
        std::make_unique<VPictData>(*FlagMetafile(kSize)),
        HostPictureOf(BytesOf(FlagPict(kSize)->GetHandle())),
    };
    for (std::unique_ptr<VImageData>& form : forms) {
        SCOPED_TRACE(&form - forms);
        // Asked before the move below, which leaves form empty.
        EXPECT_EQ(form->GetSize(), kSize);
        Canvas canvas(kSize.width, kSize.height, kBlueRGB);
        canvas.DrawPicture(VPicture(std::move(form)));
        EXPECT_EQ(canvas.Rows(), expected.Rows());
    }
}

TEST(PictureDrawing, ARecordingLargerThanTheScreenKeepsItsFarCorner) {
    VPictureRecorder recorder(nullptr, {0, 0, 5000, 5000});
    EXPECT_TRUE(recorder.IsRectVisible({4990, 4990, 10, 10}));
    VPicture flag(FlagPict({10, 10}));
    flag.SetPosition(4980, 4980);
    recorder.DrawPicture(flag);
    const std::unique_ptr<VPicture> recording = recorder.GetPicture();
    // GetPicture has already ended the recording, so nothing is left to return.
    EXPECT_EQ(recorder.EndRecording(), nullptr);

    Canvas canvas(40, 40, kBlueRGB);
    recording->SetPosition(-4970, -4970);
    canvas.DrawPicture(*recording);
    // The flag lands at 4980 - 4970 = 10. Its red part is 5 by 9 pixels, or 45, and the tolerance
    // leaves room for rounding during playback.
    EXPECT_NEAR(canvas.Count(kRedRGB), 45, 15);
}

TEST(PictureDrawing, ARecordingGivesAwayNothingBehindTheNamesOfItsFonts) {
    VPictureRecorder recorder(nullptr, {0, 0, 50, 20});
    recorder.DrawTextBox(L"Total", HorizontalAlign::kLeft, VerticalAlign::kTop, {0, 0, 50, 20},
                         TextFit::kWrap);
    const std::vector<uint8_t> bits = recorder.GetPictureData()->GetBits();
    int fonts = 0;
    EMR record = {};
    // Each metafile record starts with its type and its size in bytes, and the size leads to the
    // next one. Records are copied out because a byte buffer promises no alignment for them.
    for (size_t start = 0; start < bits.size(); start += record.nSize) {
        std::memcpy(&record, &bits[start], sizeof record);
        EMREXTCREATEFONTINDIRECTW font = {};
        if (record.iType != EMR_EXTCREATEFONTINDIRECTW || record.nSize != sizeof font) continue;
        std::memcpy(&font, &bits[start], sizeof font);
        // The names sit in arrays of fixed length. After the first zero only zeros may follow, or
        // leftover memory would be stored with the recording.
        for (const std::wstring_view name : {std::wstring_view(font.elfw.elfLogFont.lfFaceName, LF_FACESIZE),
                                             std::wstring_view(font.elfw.elfFullName, LF_FULLFACESIZE),
                                             std::wstring_view(font.elfw.elfStyle, LF_FACESIZE)})
            EXPECT_EQ(name.find_first_not_of(L'\0', name.find(L'\0')), std::wstring_view::npos);
        ++fonts;
    }
    // Without a font record the loop would have compared nothing.
    EXPECT_GT(fonts, 0);
}

TEST(PictureDrawing, TheLayerRecordsAMetafileAsThePainterDoes) {
    const auto draw = [](VEngine::PictRecorder recorder, VExtent size) {
        const mac::OwnedHandle handle = VEngine::PictureDataToHandle(*FlagMetafile(size), recorder);
        const mac::HandleLock bytes(handle.get());
        EXPECT_EQ(LoadScalar<uint16_t>(bytes.Data()), bytes.Size());
        Canvas canvas(size.width + 2, size.height + 2, kBlueRGB);
        canvas.DrawPicture(VPicture(std::make_unique<VPictData>(bytes.Bytes())));
        // Two blank canvases would be equal as well, so some red is required.
        EXPECT_GT(canvas.Count(kRedRGB), 0);
        return canvas.Rows();
    };
    for (const VExtent size : {VExtent{9, 4}, VExtent{100, 5}}) {
        EXPECT_EQ(draw(VEngine::PictRecorder::kEmulationLayer, size),
                  draw(VEngine::PictRecorder::kPainter, size));
    }
}

TEST(PictureDrawing, ACopiedBitmapHasTheSamePixels) {
    const std::array<uint32_t, 2> pixels = {0x112233, 0x445566};
    const OwnedGdiObject<HBITMAP> bitmap(::CreateBitmap(2, 1, 1, 32, pixels.data()));
    // Filled with zeros, so that a failed copy cannot pass. The temporary bitmap below lives until
    // the end of the statement that reads it.
    std::array<uint32_t, 2> copied = {};
    ::GetBitmapBits(CopyBitmap(bitmap.get()).get(), sizeof copied, copied.data());
    EXPECT_EQ(copied, pixels);
    EXPECT_EQ(CopyBitmap(nullptr), nullptr);
}

}  // namespace
}  // namespace oldpack
