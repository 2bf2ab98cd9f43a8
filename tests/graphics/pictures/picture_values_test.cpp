/*
 * Checks that picture values keep their bytes, sizes and errors when they are stored, loaded,
 * cloned, converted or damaged. Bytes travel in a circle: Written collects what a callback puts
 * into a stream, Stored does so for a whole value, and Reading opens such bytes for loading.
 * SizeAndZeros forges input whose announced length need not match what follows. The samples are
 * small flags, so that results can be compared by size, by bytes or by the pixels they leave on a
 * canvas.
 */
#include <gtest/gtest.h>

#include "core/byte_reader.h"
#include "core/byte_writer.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/picture.h"
#include "graphics/pictures/quicktime_data.h"
#include "graphics/pictures/wmf_data.h"
#include "host/engine/engine.h"
#include "sample_pictures.h"
#include "support/test_resources.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

// The handle is declared before the stream that writes through its variable, so it is destroyed
// after it. The bytes are taken only once CloseWriting has succeeded; a callback's own errors do
// not come back, so a test that cares about them has to check them inside the callback.
template <class Write>
Bytes Written(Write write) {
    VOwnedHandle handle;
    VHandleStream stream(handle.Variable());
    stream.OpenWriting();
    write(stream);
    EXPECT_EQ(stream.CloseWriting(), kNoError);
    return BytesOf(handle.Get());
}

// With the default format the value's kinds come ahead of its data, which lets GetValue find the
// right class later. A format of 0 leaves them out.
Bytes Stored(const VValue& value, OSType format = kFormatWithKind) {
    return Written([&](VStream& stream) { value.SaveToStream(stream, format); });
}

// The size is written as given, even when it disagrees with the zeros: (65, 64) announces one byte
// more than there is.
Bytes SizeAndZeros(int32_t size, size_t zeros) {
    VByteWriter out(ByteOrder::kNative);
    out.I32(size);
    out.Zeros(zeros);
    return out.Take();
}

// Closing in the destructor also covers a test that an ASSERT ends early.
struct Reading : VPtrStream {
    explicit Reading(const Bytes& bytes) : VPtrStream(bytes) { OpenReading(); }
    ~Reading() override { CloseReading(); }
};

TEST(PictureValues, ComeBackFromAStreamAndFromCloningAsTheyWere) {
    // Empty values stand beside filled ones, because having no data must survive the trip as well.
    const std::unique_ptr<VImageData> values[] = {
        FlagPict({30, 20}),
        FlagMetafile({30, 20}),
        std::make_unique<VPictData>(),
        std::make_unique<VEmfData>(),
        std::make_unique<VQTimeData>(),
        std::make_unique<CKIT_VPictureData>(gEngine->NewPicture(FlagMetafile({30, 20})->GetBits()), true),
    };
    for (const std::unique_ptr<VImageData>& value : values) {
        // The index of the value in the array; this works only because the loop variable is a
        // reference to the element itself.
        SCOPED_TRACE(&value - values);
        const Bytes stored = Stored(*value);
        Reading stream(stored);
        const std::unique_ptr<VValue> loaded = stream.GetValue();
        ASSERT_TRUE(loaded);
        // Loading has to consume exactly what saving wrote, or the next value in a shared stream
        // would be read from the wrong place.
        EXPECT_EQ(stream.GetRemaining(), 0u);
        EXPECT_EQ(static_cast<VImageData&>(*loaded).GetSize(), value->GetSize());
        EXPECT_EQ(Stored(*loaded), stored);
        EXPECT_EQ(Stored(*value->Clone()), stored);
    }
}

// Three native 32-bit numbers take the first 12 bytes: two kinds and the size of the rest. Then
// the order changes, and the words are a zero, the rectangle as top, left, bottom and right, and
// the version opcode. A width of 300 is 0x012C, which would show as 0x2C01 if its bytes were
// swapped.
TEST(PictureValues, APictIsStoredBigEndianAfterItsKindsAndSize) {
    const Bytes stored = Stored(*FlagPict({300, 2}));
    VByteReader reader(stored, ByteOrder::kNative);
    EXPECT_EQ(reader.I32(), 10);
    EXPECT_EQ(reader.I32(), 1);
    EXPECT_EQ(reader.U32(), stored.size() - 12);
    reader.SetOrder(ByteOrder::kBigEndian);
    for (const uint16_t word : {0, 0, 0, 2, 300, 0x0011, 0x02FF}) EXPECT_EQ(reader.U16(), word);
    // Without kinds, an empty picture is just its size of zero, four bytes long.
    EXPECT_EQ(Stored(VPictData(), 0), Bytes(4));
}

TEST(PictureValues, ImpossibleSizesAreErrorsAndLeaveNoData) {
    // A negative size, a huge one, one that is a byte too long, and one that is fully present but
    // too small for the header of either format. The values hold a flag beforehand, so the check
    // for no data shows that a failed load also discards the old picture.
    for (const Bytes& damaged :
         {SizeAndZeros(-1, 64), SizeAndZeros(INT32_MAX, 64), SizeAndZeros(65, 64), SizeAndZeros(9, 9)}) {
        const std::unique_ptr<VImageData> values[] = {FlagPict({8, 8}), FlagMetafile({8, 8})};
        for (const std::unique_ptr<VImageData>& value : values) {
            Reading stream(damaged);
            EXPECT_NE(value->LoadFromStream(stream), kNoError);
            EXPECT_FALSE(value->HasData());
        }
    }
    // A host picture behaves differently: after a failed load it still has its former width of 8.
    CKIT_VPictureData hosts(gEngine->NewPicture(FlagMetafile({8, 8})->GetBits()), true);
    const Bytes cut = SizeAndZeros(65, 64);
    Reading stream(cut);
    EXPECT_EQ(hosts.LoadFromStream(stream), kErrorEndOfStream);
    EXPECT_EQ(hosts.GetWidth(), 8);
}

TEST(PictureValues, AQuickTimePictureIsPassedOverAndRefused) {
    // The size takes 4 of the 28 bytes and the announced 20 are skipped, so 4 remain. The refused
    // picture thus leaves the stream at whatever follows it.
    const Bytes stored = SizeAndZeros(20, 24);
    Reading stream(stored);
    EXPECT_EQ(VQTimeData().LoadFromStream(stream), kErrorNotSupported);
    EXPECT_EQ(stream.GetRemaining(), 4u);
}

TEST(PictureValues, AHostPictureWithoutBytesIsNeitherStoredNorCloned) {
    const CKIT_VPictureData unknown(nullptr, false);
    // Not even the kinds may be written before the failure is noticed, since a reader would then
    // expect a picture after them.
    EXPECT_EQ(Written([&](VStream& stream) {
                  EXPECT_EQ(unknown.SaveToStream(stream, kFormatWithKind), kErrorNoMemory);
              }),
              Bytes());
    EXPECT_EQ(unknown.Clone(), nullptr);
}

TEST(PictureValues, TravelAsHexadecimalText) {
    const std::unique_ptr<VPictData> pict = FlagPict({9, 3});
    Bytes text = Written([&](VStream& stream) { pict->SaveAsHex(stream); });
    // These 28 digits are 14 bytes: a zero word, the rectangle with bottom 3 and right 9, and the
    // version opcode, all big-endian.
    EXPECT_EQ(std::string(text.begin(), text.begin() + 28), "00000000000000030009001102FF");

    VPictData loaded;
    {
        // Text that ends without its closing brace is refused as a whole, though all the digits
        // are there.
        Reading unterminated(text);
        loaded.LoadFromHex(unterminated, '}', HexHeader::kBigEndian);
        EXPECT_FALSE(loaded.HasData());
    }
    // The line break before the brace must be skipped and not taken for digits.
    text.insert(text.end(), {'\r', '\n', '}'});
    Reading stream(text);
    loaded.LoadFromHex(stream, '}', HexHeader::kBigEndian);
    EXPECT_EQ(BytesOf(loaded.GetHandle()), BytesOf(pict->GetHandle()));

    // A Windows metafile begins with type 1 and a header size of 9 words, both little-endian. An
    // enhanced one begins with the 32-bit record type 1, hence 01000000 below.
    const auto starts_as_wmf = [](const Bytes& hex) {
        return std::string(hex.begin(), hex.end()).starts_with("01000900");
    };
    EXPECT_TRUE(starts_as_wmf(Written([&](VStream& out) { VWmfData(*pict).SaveAsHex(out); })));
    const Bytes enhanced = Written([&](VStream& out) { FlagMetafile({9, 3})->SaveAsHex(out); });
    EXPECT_EQ(std::string(enhanced.begin(), enhanced.begin() + 8), "01000000");
    EXPECT_TRUE(starts_as_wmf(Written([&](VStream& out) { FlagMetafile({9, 3})->SaveAsWmfHex(out); })));
}

TEST(PictureValues, AWindowsMetafileBecomesAnEnhancedOne) {
    Bytes text = Written([&](VStream& stream) { FlagMetafile({30, 20})->SaveAsWmfHex(stream); });
    text.push_back('}');
    Reading stream(text);
    VEmfData metafile;
    metafile.SetFromWmfBits(BytesOf(stream.GetHex('}').Get()), {1000, 500});
    Canvas canvas(40, 40, kBlueRGB);
    canvas.DrawPicture(VPicture(std::make_unique<VEmfData>(metafile)));
    EXPECT_EQ(canvas.Ink(), VRect(0, 0, 30, 20));
    // Eighteen zero bytes are as long as a Windows metafile header but describe none. The metafile
    // set before is gone afterwards.
    metafile.SetFromWmfBits(Bytes(18), {1000, 500});
    EXPECT_FALSE(metafile.HasData());
}

TEST(PictureValues, AMetafileHoldsWhatItsRecordsAnnounce) {
    const HDC dc = ::CreateEnhMetaFileW(nullptr, nullptr, nullptr, nullptr);
    TRIVERTEX corners[] = {{.Red = 0xFF00}, {.x = 8, .y = 8}};
    GRADIENT_RECT gradient = {0, 1};
    ::GdiGradientFill(dc, corners, std::size(corners), &gradient, 1, GRADIENT_FILL_RECT_H);
    const HENHMETAFILE metafile = ::CloseEnhMetaFile(dc);
    // The first call asks only for the size, the second fills the buffer.
    Bytes bits(::GetEnhMetaFileBits(metafile, 0, nullptr));
    ::GetEnhMetaFileBits(metafile, static_cast<UINT>(bits.size()), bits.data());
    ::DeleteEnhMetaFile(metafile);
    // The untouched bytes must be accepted, or the refusals below would prove nothing about the
    // counts.
    ASSERT_TRUE(VEmfData(bits).HasData());
    size_t record = 0;
    // Each record gives its own length, which leads to the next. Should the gradient be missing,
    // at() throws at the end of the bytes and stops the walk.
    while (reinterpret_cast<const EMR&>(bits.at(record)).iType != EMR_GRADIENTFILL)
        record += reinterpret_cast<const EMR&>(bits[record]).nSize;

    // Places of a count within the record. The pen's lies in a structure that starts right after
    // cbBits, hence the added DWORD.
    const std::pair<DWORD, size_t> counts[] = {
        {EMR_GRADIENTFILL, offsetof(EMRGRADIENTFILL, nVer)},
        {EMR_GRADIENTFILL, offsetof(EMRGRADIENTFILL, nTri)},
        {EMR_EXTCREATEPEN,
         offsetof(EMREXTCREATEPEN, cbBits) + sizeof(DWORD) + offsetof(EXTLOGPEN32, elpNumEntries)}};
    for (const auto& [type, count] : counts) {
        Bytes damaged = bits;
        reinterpret_cast<EMR&>(damaged[record]).iType = type;
        // The gradient has 2 corners and 1 rectangle, so 256 entries reach far beyond the record.
        reinterpret_cast<DWORD&>(damaged.at(record + count)) = 0x100;
        EXPECT_FALSE(VEmfData(damaged).HasData()) << type;
    }
}

TEST(Picture, HasTheSizeOfItsDataWhereverTheyComeFrom) {
    // A resource's header is in native order, as the emulation layer hands it out: 3 by 2.
    TestResources resources("resource 'PICT' 5 name=\"Logo\" { u8 0 0  0 0  0 0  2 0  3 0 }");
    EXPECT_EQ(VPicture(resources, 5).Bounds(), VRect(0, 0, 3, 2));
    EXPECT_EQ(VPicture(resources, L"Logo").Bounds(), VRect(0, 0, 3, 2));
    EXPECT_EQ(VPicture(resources, 6).GetData(), nullptr);

    // The kind given by the caller must fit the bytes: the same bits give a picture as kEmf and
    // none as kWmf.
    const Bytes bits = FlagMetafile({30, 20})->GetBits();
    EXPECT_EQ(VPicture(bits, ImageKind::kEmf).Bounds(), VRect(0, 0, 30, 20));
    EXPECT_EQ(VPicture(bits, ImageKind::kWmf).GetData(), nullptr);
}

TEST(PictureValues, AHostPictureCanBeHandedOver) {
    CKIT_VPictureData value(gEngine->NewPicture(FlagMetafile({8, 8})->GetBits()), true);
    // Detaching empties the giver, whose width becomes 0, so the picture has one holder at a time.
    const CKIT_VPictureData taker(value.DetachHandle(), true);
    EXPECT_EQ(taker.GetWidth(), 8);
    EXPECT_EQ(value.GetWidth(), 0);
}

TEST(PictureValues, AnIconIsDrawnOnWhite) {
    VOffscreenPainter painter(40, 32);
    const std::unique_ptr<VPictData> picture = painter.IconToPICT(::LoadIconW(nullptr, IDI_ERROR));
    ASSERT_TRUE(picture);
    // On a blue canvas, a white corner can only have come from the picture itself.
    Canvas canvas(40, 32, kBlueRGB);
    canvas.DrawPicture(VPicture(std::make_unique<VPictData>(*picture)));
    EXPECT_EQ(canvas.At(0, 0), kWhiteRGB);
    EXPECT_NE(canvas.At(4, 16), kWhiteRGB);
    EXPECT_EQ(painter.IconToPICT(nullptr), nullptr);
}

TEST(PictureValues, NewDataDropTheCachedMetafile) {
    const std::unique_ptr<VPictData> pict = FlagPict({30, 20});
    // This call fills the cache; without it the later sizes would not show that new data replace a
    // cached metafile.
    EXPECT_EQ(pict->GetCachedMetafile().GetSize(), (VExtent{30, 20}));
    pict->SetFromImage(*FlagPict({12, 8}));
    // Setting a picture from itself must not release the data before they are read.
    pict->SetFromImage(*pict);
    EXPECT_EQ(pict->GetCachedMetafile().GetSize(), (VExtent{12, 8}));
    pict->SetFromTypedData(Bytes(20), ImageKind::kJpeg);
    EXPECT_FALSE(pict->GetCachedMetafile().HasData());
    EXPECT_EQ(pict->GetLastError(), kErrorPictureConversion);
}

}  // namespace
}  // namespace oldpack
