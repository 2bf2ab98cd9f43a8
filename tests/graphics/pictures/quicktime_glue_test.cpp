/*
 * Checks the extraction of JPEG data from PICT files, the progress dialog, and what the picture
 * functions answer when no media services are there. PictFileOf builds files with embedded
 * compressed pictures, ScratchFolder keeps them on disk, and the tests compare the returned errors
 * with the files that are left.
 */
#include "graphics/pictures/quicktime_glue.h"

#include <gtest/gtest.h>

#include "abi/pict_format.h"
#include "core/byte_writer.h"
#include "files/fs/file.h"
#include "graphics/pictures/quicktime_data.h"
#include "sample_pictures.h"
#include "support/scratch_folder.h"

namespace oldpack {
namespace {

// The opening bytes of a JPEG stream. Contents that lack them, such as "another codec", are not
// extracted.
const std::string kJpeg = "\xFF\xD8\xFF\xE0";

/// A PICT file with a compressed picture for each of the texts, which follows its description.
Bytes PictFileOf(std::initializer_list<std::string> contents, uint32_t claimed_beyond = 0) {
    constexpr uint32_t kDescriptionSize = 100;
    VByteWriter file;
    file.Zeros(kPictFileHeaderSize + kPictHeaderSize);
    for (const std::string& data : contents) {
        file.Write(PictOpcode::kDefaultHighlight);
        file.Write(PictOpcode::kCompressedQuickTime);
        // The length covers the description and the data but not the padding: "none" gives 100 + 4
        // = 104. A claim beyond that changes only this number, so the length then points past the
        // end of the file.
        file.U32(kDescriptionSize + data.size() + claimed_beyond);
        file.Zeros(kDescriptionSize);
        file.Chars(data);
        // Opcodes start at even offsets. The large sample has 200,005 bytes and needs one byte of
        // padding.
        file.Align(2);
    }
    file.Write(PictOpcode::kEndOfPicture);
    return file.Take();
}

TEST(QuickTimeGlue, ExtractsTheJpegDataOfAPictFile) {
    const ScratchFolder scratch;
    const std::string large = kJpeg + std::string(200'001, 'a');
    VFile file(scratch.Write(L"photo.pct", PictFileOf({large, "another codec", kJpeg + "b"})));
    // Source and target are the same file, yet the result carries the .jpg extension and the .pct
    // file is gone. The two JPEG parts are joined in their order.
    EXPECT_EQ(QTConvertToJPEG(file, file, 512, true), kNoError);
    EXPECT_EQ(scratch.Names(), std::vector<std::wstring>{L"photo.jpg"});
    EXPECT_TRUE(scratch.Read(L"photo.jpg") == large + kJpeg + "b");
}

TEST(QuickTimeGlue, AFailedConversionLeavesTheFileAlone) {
    const ScratchFolder scratch;
    // No JPEG data, a length that runs past the end, and a file too short for its headers.
    for (const Bytes& bytes : {PictFileOf({"none"}), PictFileOf({kJpeg}, 0x7FFF0000), Bytes(3)}) {
        VFile file(scratch.Write(L"photo.pct", bytes));
        EXPECT_EQ(QTConvertToJPEG(file, file, 512, false), kErrorMediaFile);
        EXPECT_EQ(scratch.Read(L"photo.pct"), std::string(bytes.begin(), bytes.end()));
    }
    // The source is still the three-byte file of the last round. The good picture already in the
    // target must not pass for its result.
    VFile source(scratch.Path(L"photo.pct"));
    VFile stale(scratch.Write(L"stale.pct", PictFileOf({kJpeg})));
    EXPECT_EQ(QTConvertToJPEG(source, stale, 512, false), kErrorMediaFile);
}

TEST(QuickTimeGlue, TheUserCancelsInTheProgressDialog) {
    constexpr auto kMessage = QTProgressMessage::kConverting;
    // A text set for one message must not show under another: kConverting still has its own below.
    QTSetProgressText(QTProgressMessage::kExtracting, L"Saving");
    QTProgress(QTProgressPhase::kOpen, 0, QTProgressMessage::kExtracting);
    EXPECT_NE(::FindWindowExW(::FindWindowW(L"MacLayerProgress", nullptr), nullptr, L"STATIC", L"Saving"),
              nullptr);
    QTProgress(QTProgressPhase::kClose, 0, QTProgressMessage::kExtracting);

    EXPECT_EQ(QTProgress(QTProgressPhase::kOpen, 0, kMessage), kNoError);
    const HWND dialog = ::FindWindowW(L"MacLayerProgress", nullptr);
    EXPECT_NE(::FindWindowExW(dialog, nullptr, L"STATIC", L"Converting the picture…"), nullptr);
    ::PostMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
    // The click is only queued by the post. The update has to see it handled before it reports the
    // cancellation, and the dialog is gone by then without a kClose call.
    EXPECT_EQ(QTProgress(QTProgressPhase::kUpdate, 30'000, kMessage), kErrorMediaCancelled);
    EXPECT_FALSE(::IsWindow(dialog));
}

TEST(QuickTimeGlue, WithoutMediaServicesNothingIsConverted) {
    VPictData picture = *FlagPict({8, 8});
    VQTimeData media;
    media.SetFromImage(picture);
    EXPECT_FALSE(media.HasData());
    // The picture held a flag until here; a conversion that fails drops it and records the error.
    picture.SetFromTypedData(Bytes(20), ImageKind::kJpeg);
    EXPECT_FALSE(picture.HasData());
    EXPECT_EQ(picture.GetLastError(), kErrorPictureConversion);

    const ScratchFolder scratch;
    VFile file(scratch.Write(L"photo.pct", PictFileOf({kJpeg})));
    EXPECT_FALSE(VPictData(file).HasData());
    EXPECT_FALSE(VEmfData(file).HasData());
    const mac::OwnedHandle pict = FlagPict({8, 8})->CopyToLayerHandle();
    EXPECT_EQ(QTExportPicture(pict.get(), file, {}), kErrorMediaMemory);
    EXPECT_TRUE(QTListComponents(FourCC("grip")).empty());
    EXPECT_EQ(QTChooseFile(), nullptr);
}

}  // namespace
}  // namespace oldpack
