// Damaged pictures: each is used or refused, and nothing is left behind.

#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "graphics/shapes/figures.h"
#include "graphics/shapes/region.h"
#include "robustness/scripted_area.h"
#include "robustness/watchdog.h"
#include "sheet/printing/range_picture.h"
#include "support/canvas.h"
#include "support/test_host.h"
#include "values/streams/ptr_stream.h"

namespace {

/// Lines, shapes, a text, a region and a bitmap.
std::unique_ptr<VImageData> MakeDrawing() {
    const VRect bounds(0, 0, 16, 16);
    VPictureRecorder recorder(nullptr, bounds, true);
    recorder.DrawBentLine(0, 0, 9, 3, 2, 8);
    recorder.FrameAndPaintOval(VOval(bounds));
    recorder.DrawTextInRect(VText(L"Text"), HorizontalAlign::kLeft, VerticalAlign::kTop, bounds, false);
    recorder.PaintRegion(VRegion(VRect{1, 1, 4, 4}));
    recorder.PaintCheckerRect({8, 8, 4, 4});
    // The source is 2 by 2 pixels and the target 4 by 4, so the record holds a bitmap that has to
    // be stretched.
    Canvas(2, 2, kRedRGB).CopyBits({0, 0, 2, 2}, recorder, {4, 4, 4, 4}, TransferMode::kCopy);
    return recorder.GetPictureData();
}

/// What other programs record, and the painter does not.
std::unique_ptr<VImageData> MakeForeignDrawing() {
    constexpr RECT kFrame = {0, 0, 500, 500};
    constexpr POINT kPoints[] = {{0, 0}, {9, 1}, {3, 12}, {14, 14}};
    // Two polygons of two points use up the four points of `kPoints`. PolyBezier below reads the
    // same four as a start, two control points and an end.
    constexpr INT kCounts[] = {2, 2};
    constexpr LOGBRUSH kHatching = {BS_HATCHED, kBlueRGB, HS_CROSS};
    // Serves twice: as the lengths of the pen's dashes and gaps, and as the pixels of the bitmap.
    // Two pixels of 32 bits take 8 bytes, just what two DWORDs hold, so neither this nor
    // `kTwoPixels` can change alone.
    constexpr DWORD kDashes[] = {3, 2};
    constexpr XFORM kSlant = {1, 0.25, 0, 1, 0, 0};
    constexpr BITMAPINFO kTwoPixels = {{sizeof(BITMAPINFOHEADER), 2, 1, 1, 32}};
    // The frame is in hundredths of a millimetre, so 500 by 500 is a square of 5 mm.
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, &kFrame, nullptr);
    ::SetMapMode(dc, MM_ANISOTROPIC);
    ::SetWindowExtEx(dc, 16, 16, nullptr);
    ::SetViewportExtEx(dc, 20, 20, nullptr);
    ::StretchDIBits(dc, 0, 0, 4, 4, 0, 0, 2, 1, kDashes, &kTwoPixels, DIB_RGB_COLORS, SRCCOPY);
    ::SetDIBitsToDevice(dc, 4, 4, 2, 1, 0, 0, 0, 1, kDashes, &kTwoPixels, DIB_RGB_COLORS);
    ::SetGraphicsMode(dc, GM_ADVANCED);
    ::SetWorldTransform(dc, &kSlant);
    // A hatched brush needs a geometric pen, and PS_USERSTYLE takes its two lengths from
    // `kDashes`.
    const HPEN pen = ::ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE, 2, &kHatching, 2, kDashes);
    ::SelectObject(dc, pen);
    ::PolyPolygon(dc, kPoints, kCounts, 2);
    ::Pie(dc, 0, 0, 9, 9, 0, 0, 9, 0);
    ::BeginPath(dc);
    ::PolyBezier(dc, kPoints, 4);
    ::LineTo(dc, 5, 5);
    ::EndPath(dc);
    ::StrokeAndFillPath(dc);
    // The pen is still selected into the context, so it is deleted only after this call has closed
    // that.
    auto drawing = std::make_unique<VEmfData>(::CloseEnhMetaFile(dc), true);
    ::DeleteObject(pen);
    return drawing;
}

// Gives the bytes in the form that LoadFromStream reads, so that the samples are damaged just as
// they are stored.
Bytes Stored(const VImageData& data) {
    return Written([&](VStream& stream) { data.SaveToStream(stream); });
}

// Being refused is a good end for a damaged picture. One that loads must also survive being saved,
// converted and drawn in a random mode.
TEST(Damaged, Pictures) {
    const std::vector<Sample> samples = {
        {"metafile of a line", Stored(*MakeSmallMetafile())},
        {"metafile of a drawing", Stored(*MakeDrawing())},
        {"foreign metafile", Stored(*MakeForeignDrawing())},
        {"direct PICT", Stored(VPictData(*MakeSmallMetafile())), ByteOrder::kBigEndian},
        {"indexed PICT", Stored(*VOffscreenPainter(12, 4, 1).GetPICTData()), ByteOrder::kBigEndian}};
    const Corpus pictures(samples);
    // Sound drawings have to be accepted from their bare bits. If they were refused, so would be
    // their damaged copies, and the cases below would pass without drawing anything.
    for (const auto& drawing : {MakeDrawing(), MakeForeignDrawing()})
        ASSERT_TRUE(VEmfData(VEmfData(*drawing).GetBits()).HasData());
    Canvas canvas(32, 32);
    // Made after the samples and the canvas, which last for the whole test, and before the cases,
    // whose pictures are gone when it ends. Being the last local, it is also the first to be
    // destroyed.
    const HostLeakCheck leaks;
    RunCases(1000, [&](Case& current) {
        const auto [index, bytes] = pictures.Damage(current);
        // The kind is told by the end of the sample's name: a new PICT sample whose name ends
        // otherwise would be loaded as an EMF.
        const ImageKind own_kind = samples[index].name.ends_with("PICT") ? ImageKind::kPict : ImageKind::kEmf;
        std::unique_ptr<VImageData> data =
            NewImageDataOfKind(current.OneIn(3) ? ImageKind::kHostPicture : own_kind);
        VPtrStream stream(bytes);
        stream.OpenReading();
        if (data->LoadFromStream(stream) != kNoError) return;

        EXPECT_FALSE(Stored(*data).empty());
        if (current.OneIn(4)) VPictData(*data).ContainsQuickTime();
        VPicture picture(std::move(data));
        picture.SetSize(24, 24);
        // The modes are numbered from 1, so this gives 1 to 6.
        picture.SetDrawMode(static_cast<PictureDrawMode>(1 + current.Below(6)));
        picture.SetDrawOption(current.OneIn(2) ? PictureDrawOption::kOpaque
                                               : PictureDrawOption::kTransparent);
        canvas.DrawPicture(picture);
    });
}

TEST(Damaged, MetafilesAreRefusedBeforeGdiPlaysThem) {
    const Bytes sound = VEmfData(*MakeSmallMetafile()).GetBits();
    // The header is itself a record and starts at 0, so its size is also the place where the next
    // record begins.
    const auto first_record = LoadScalar<uint32_t>(&sound[offsetof(EMR, nSize)]);
    // Each row starts with a type and a size in bytes, as an EMR does, and then breaks a rule. The
    // polygon's 28 bytes end with its count, which promises 0x10000000 points. The region has 32
    // bytes of data, enough for its header, yet counts 500 rectangles. A size of 0 would keep a
    // reader on the same record for ever.
    const std::vector<uint32_t> records[] = {
        {EMR_SAVEDC, 0},
        {EMR_SELECTOBJECT, 12, 0x7FFFFFFF},
        {EMR_POLYGON16, 28, 0, 0, 0, 0, 0x10000000},
        {EMR_POLYPOLYLINE16, 36, 0, 0, 0, 0, 1, 0, 500},
        {EMR_EXTTEXTOUTW, 76, 0, 0, 0, 0, 1, 0, 0, 0, 0, 4, 0x7FFF0000, 0, 0, 0, 0, 0, 0},
        {EMR_POLYTEXTOUTW, 8},
        {EMR_PAINTRGN, 60, 0, 0, 0, 0, 32, 32, 1, 500, 0, 0, 0, 0, 0},
        {EMR_CREATEMONOBRUSH, 44, 0, 0, 32, 12, 44, 0, 12, 0x01000100, 0x00200001},
        {EMR_CREATEBRUSHINDIRECT, 24, 0, BS_DIBPATTERNPT, 0, 0x1234},
    };
    for (const auto& record : records) {
        Bytes bytes = sound;
        const auto* words = reinterpret_cast<const uint8_t*>(record.data());
        bytes.insert(bytes.begin() + first_record, words, words + record.size() * sizeof(uint32_t));
        const auto size = static_cast<uint32_t>(bytes.size());
        // The header has to state the new length. Otherwise the metafile could be refused for its
        // length alone, and the record would go untested.
        std::memcpy(&bytes[offsetof(ENHMETAHEADER, nBytes)], &size, sizeof size);
        EXPECT_FALSE(VEmfData(bytes).HasData()) << record[0];
    }
    // Shows that the refusals above are due to the inserted records, and not to the metafile
    // around them.
    EXPECT_TRUE(VEmfData(sound).HasData());
}

/// Sets a number in the first record of a type.
VPicture WithNumber(const VImageData& metafile, uint32_t type, size_t offset, uint32_t number) {
    Bytes bytes = VEmfData(metafile).GetBits();
    size_t record = 0;
    // Goes from record to record by their sizes, starting with the header, so EMR_HEADER is found
    // at once. The type has to occur in the metafile, since nothing else ends the search.
    while (LoadScalar<uint32_t>(&bytes[record]) != type)
        record += LoadScalar<uint32_t>(&bytes[record + offsetof(EMR, nSize)]);
    std::memcpy(&bytes[record + offset], &number, sizeof number);
    return {bytes, ImageKind::kEmf};
}

TEST(Damaged, MetafilesArePlayedWithoutTheirVastFigures) {
    const VPicture pictures[] = {
        WithNumber(*MakeSmallMetafile(), EMR_HEADER, offsetof(ENHMETAHEADER, szlMillimeters.cx), 0x7E000000),
        WithNumber(*MakeDrawing(), EMR_CREATEPEN, offsetof(EMRCREATEPEN, lopn.lopnWidth), 0xFF0000),
        WithNumber(*MakeDrawing(), EMR_ELLIPSE, offsetof(EMRELLIPSE, rclBox.bottom), 0x8000000),
        WithNumber(*MakeForeignDrawing(), EMR_STRETCHDIBITS, offsetof(EMRSTRETCHDIBITS, cxSrc), 0x7FF00000)};
    for (const VPicture& picture : pictures) {
        // Unlike the records of the test before, these are well formed and accepted, so it is the
        // drawing that has to cope with their numbers.
        ASSERT_TRUE(picture.GetData()->HasData());
        // Nothing is read from the canvas: what counts is that the drawing comes to an end.
        Watchdog().Run([&] { Canvas(32, 32).DrawPicture(picture); });
    }
}

TEST(Damaged, ARegionMayBeFilledWithABrushOfTheSystem) {
    constexpr RECT kFrame = {0, 0, 500, 500};
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, &kFrame, nullptr);
    const HBRUSH red = ::CreateSolidBrush(kRedRGB);
    const VRegion region(VRect{0, 0, 16, 16});
    ::FillRgn(dc, region.GetHandle(), red);
    ::FrameRgn(dc, region.GetHandle(), red, 2, 2);
    const VEmfData drawing(::CloseEnhMetaFile(dc), true);
    ::DeleteObject(red);
    // Both records have their brush at the same offset, so that of EMRFILLRGN serves for
    // EMR_FRAMERGN too.
    for (const uint32_t type : {EMR_FILLRGN, EMR_FRAMERGN}) {
        Canvas canvas(32, 32);
        // The flag marks the number as that of a stock object, and not as an index into the
        // metafile's own table of handles.
        canvas.DrawPicture(WithNumber(drawing, type, offsetof(EMRFILLRGN, ihBrush),
                                      ENHMETA_STOCK_OBJECT | static_cast<uint32_t>(BLACK_BRUSH)));
        // The region was recorded in red, so black can only come from the brush put in its place.
        EXPECT_GT(canvas.Count(0), 0) << type;
    }
}

TEST(Damaged, MetafileOfAVastFrameIsNeverRenderedWhole) {
    Bytes bytes = VEmfData(*MakeSmallMetafile()).GetBits();
    // In hundredths of a millimetre: 800000 of them are 8000 mm.
    constexpr RECTL kEightMetresSquare = {0, 0, 800000, 800000};
    std::memcpy(&bytes[offsetof(ENHMETAHEADER, rclFrame)], &kEightMetresSquare, sizeof(RECTL));
    VPicture tiles(bytes, ImageKind::kEmf);
    tiles.SetDrawMode(PictureDrawMode::kTiled);
    Watchdog().Run([&] {
        EXPECT_FALSE(VPictData(*tiles.GetData()).HasData());
        Canvas(32, 32).DrawPicture(tiles);
    });
}

TEST(RangePicture, PassesOverLinesOfNoSize) {
    constexpr int32_t kRows = 268'435'455;
    const TestSheet sheet;
    const VExtent one_cell = GetRangePicture(*sheet, Block(L"A1"))->GetSize();
    sheet->SetLineCount(Axis::kRows, kRows);
    // Read before the next line sets the default to 0, and needed again for the one row that keeps
    // a height.
    const int32_t height = sheet->Lines(Axis::kRows).GetSize(0, Zoom::kUnzoomed);
    sheet->SetLineSize(Axis::kRows, 0, 0);
    sheet->SetLineSize(Axis::kRows, kRows - 1, height);
    // A single row has a height, so the whole column is as large as the one cell measured at
    // first. Visiting every one of its 268,435,455 rows would take far too long.
    Watchdog().Run([&] { EXPECT_EQ(GetRangePicture(*sheet, {1, 1, 1, kRows})->GetSize(), one_cell); });
}

}  // namespace
