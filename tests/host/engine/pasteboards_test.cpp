/*
 * These tests drive gEngine against the host set up by the test support: data is put on a
 * pasteboard by type, and pictures pass between metafile, PICT and the host's own form. The last
 * test leaves gEngine out and works on the real Windows clipboard through
 * devhost::WindowsClipboard. Locals that own handles or pictures sit in inner scopes or are
 * disposed by hand, because the leak checks and the picture count at the end expect everything to
 * be given back.
 */
#include "devhost/pasteboards/pasteboards.h"

#include <gtest/gtest.h>

#include "core/byte_order.h"
#include "core/framework.h"
#include "core/memory/handle_bytes.h"
#include "devhost/pasteboards/windows_clipboard.h"
#include "devhost/services/pictures.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/pict_data.h"
#include "host/engine/engine.h"
#include "host/scrap/clip_scrap.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"

namespace {

using Bytes = std::vector<uint8_t>;
using devhost::Pasteboard;

constexpr VExtent kPictureSize = {40, 20};

// The picture data is handed over to the caller, since the recorder itself ends with this
// function.
std::unique_ptr<VEmfData> NewMetafile() {
    VPictureRecorder recorder(nullptr, {0, 0, kPictureSize.width, kPictureSize.height}, true);
    recorder.PaintRect({2, 2, 10, 10});
    return recorder.GetPictureData();
}

TEST(HostPasteboards, KeepDataByTypeUntilCleared) {
    const HostLeakCheck leaks;
    const HostPasteboard clipboard = gEngine->GetClipboardRef();
    // The address of this local names the drag pasteboard, so the same address has to go to
    // ForgetDrag below.
    int drag = 0;
    EXPECT_TRUE(gEngine->ClearScrap(clipboard));
    EXPECT_TRUE(gEngine->PutScrapData(clipboard, L"TESS", Bytes(10, 1)));
    // An empty block still counts as an entry: reading it below gives a handle that is not null,
    // and the type list has two members.
    EXPECT_TRUE(gEngine->PutScrapData(clipboard, L"TEXT", {}));
    // The fallback is true so that a query without an answer fails here instead of passing for "no
    // data".
    EXPECT_FALSE(gEngine->ScrapHasData(gEngine->GetDragPasteboard(&drag), L"TESS").Or(true));
    TestHost().Get<devhost::Pasteboards>().ForgetDrag(&drag);

    EXPECT_EQ(gClipScrap->GetDataSize(FourCC("TESS")), 10u);
    EXPECT_EQ(gEngine->GetScrapData(clipboard, L"TESS").Size(), 10u);
    EXPECT_NE(gEngine->GetScrapData(clipboard, L"TEXT").Get(), nullptr);
    VArrayString types;
    EXPECT_TRUE(gEngine->GetScrapTypes(clipboard, types));
    EXPECT_EQ(types.GetCount(), 2);

    EXPECT_TRUE(gEngine->ClearScrap(clipboard));
    EXPECT_EQ(gEngine->GetScrapData(clipboard, L"TESS").Get(), nullptr);
    EXPECT_FALSE(gEngine->PutScrapData(nullptr, L"TESS", {}));
}

TEST(HostPictures, EveryFormOfPictureBecomesAResultAndOnlyTheHostsOwnAScrap) {
    const HostLeakCheck leaks;
    devhost::Pictures& pictures = TestHost().Get<devhost::Pictures>();
    // Taken first and compared at the end, so the test does not depend on how many pictures the
    // host already holds.
    const size_t count = pictures.Count();
    const HostPasteboard clipboard = gEngine->GetClipboardRef();
    {
        const auto metafile = NewMetafile();
        const VPictData pict(*metafile);
        const VPictData cut;  // what a cell holds after a person has cut its picture
        const CKIT_VPictureData kept(*gEngine->PictureToHostPicture(metafile.get()), true);
        // The list covers a metafile, a PICT, a host picture, a value without data and a null
        // pointer. The last two must still give a result that can be read, with a width of 0
        // instead of about 40.
        for (const VImageData* picture :
             std::initializer_list<const VImageData*>{metafile.get(), &pict, &kept, &cut, nullptr}) {
            HostPicture result = nullptr;
            gEngine->SetPictureResult(result, picture);
            void* const parameters[] = {&result};
            const auto copy = gEngine->GetPictureParameter(parameters, 0);
            ASSERT_NE(copy, nullptr);
            EXPECT_NEAR(copy->GetWidth(), picture && picture->HasData() ? kPictureSize.width : 0, 1);
            VText type;
            // Reading the bytes through the parameter list and reading them from the result itself
            // must agree.
            EXPECT_EQ(CopyOfBytes(gEngine->GetPictureParameterData(parameters, 0).get()),
                      CopyOfBytes(gEngine->GetPictureTypedData(result, type).get()));
            // Without this, every round would leave one picture behind and the final count would
            // be too high.
            gEngine->DisposePicture(result);
        }

        EXPECT_FALSE(gEngine->PutScrapPicture(clipboard, pict));
        EXPECT_TRUE(gEngine->PutScrapPicture(clipboard, kept));
        EXPECT_EQ(gEngine->GetScrapPicture(clipboard)->GetSize(), kept.GetSize());
    }
    gEngine->ClearScrap(clipboard);
    EXPECT_EQ(gEngine->GetScrapPicture(clipboard), nullptr);
    EXPECT_EQ(pictures.Count(), count);
}

TEST(HostPictures, ARecordingEndsAsOne) {
    VPictureRecorder recorder(nullptr, {0, 0, kPictureSize.width, kPictureSize.height}, true);
    recorder.PaintRect({2, 2, 10, 10});
    const CKIT_VPictureData picture(gEngine->RecordingToHostPicture(recorder), true);
    EXPECT_NEAR(picture.GetWidth(), kPictureSize.width, 1);
    // The conversion above has used up the recording, so a second one finds nothing to convert.
    EXPECT_EQ(VEngine::RecordingToPictureHandle(recorder), nullptr);
}

// A converted metafile has its six zero bytes at the end included in the reported size, and its
// first word holds the low 16 bits of that size. A PICT that is merely copied reports its size
// without them, so its handle is six bytes larger than the number given.
TEST(HostPictures, AMetafilesPictHandleCountsItsTrailer) {
    const auto metafile = NewMetafile();
    const PictBytes converted = VEngine::PictureValueToHandle(*metafile, true);
    const mac::HandleLock bytes(converted.handle.get());
    ASSERT_EQ(bytes.Size(), converted.size);
    EXPECT_EQ(LoadScalar<uint16_t>(bytes.Data()), static_cast<uint16_t>(bytes.Size()));
    EXPECT_EQ(Bytes(bytes.Bytes().end() - 6, bytes.Bytes().end()), Bytes(6));

    const PictBytes copied = VEngine::PictureValueToHandle(VPictData(*metafile), true);
    EXPECT_EQ(mac::GetHandleSize(copied.handle.get()), copied.size + 6);
    EXPECT_EQ(mac::GetHandleSize(VEngine::NewPictureDataHandleWithTrailer(VPictData(*metafile)).get()),
              copied.size + 6);
}

TEST(HostPictures, BytesSentAsAHostPictureHaveABigEndianHead) {
    const VPictData pict(*NewMetafile());
    Bytes sent;
    // The handler copies the bytes before it disposes of the picture, because it is the one that
    // releases what was sent.
    const WideServiceSpy host(Service::kPicture668, [&](WideServiceRecord& record) {
        sent = CopyOfBytes(gEngine->GetPictureData(record.picture).get());
        gEngine->DisposePicture(record.picture);
    });
    gEngine->PictureService668(&pict, L"", L"");
    const Bytes own = CopyOfBytes(VEngine::PictureDataToHandle(pict).get());
    ASSERT_GE(sent.size(), own.size());
    // The 16-bit word at offset 8 is swapped on its way out: own bytes 14 00 would be sent as 00
    // 14. The two bytes after it keep their order.
    EXPECT_EQ(std::pair(sent[8], sent[9]), std::pair(own[9], own[8]));
    EXPECT_EQ(std::pair(sent[10], sent[11]), std::pair(own[10], own[11]));
}

/// Drops what only the host understands, as if another program had made the copy.
void KeepOnlyStandardText() {
    ASSERT_TRUE(::OpenClipboard(nullptr));
    // This handle belongs to the clipboard and becomes invalid with EmptyClipboard, so the text is
    // copied out first and the handle is not freed.
    const HANDLE given = ::GetClipboardData(CF_UNICODETEXT);
    const std::wstring text = static_cast<const wchar_t*>(::GlobalLock(given));
    ::GlobalUnlock(given);
    // A lone return was written as a return and line feed, while the pair already in the text was
    // not doubled.
    EXPECT_EQ(text, L"a\r\nb\r\n\u00E9");

    // The extra zeroed character ends the string, as the copy below writes none. SetClipboardData
    // needs movable memory and takes it over, so it is not freed here.
    const HGLOBAL copy = ::GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, (text.size() + 1) * sizeof(wchar_t));
    text.copy(static_cast<wchar_t*>(::GlobalLock(copy)), text.size());
    ::GlobalUnlock(copy);
    ::EmptyClipboard();
    ::SetClipboardData(CF_UNICODETEXT, copy);
    ::CloseClipboard();
}

TEST(WindowsClipboard, SharesTextsAndPicturesWithOtherPrograms) {
    devhost::WindowsClipboard clipboard;
    ASSERT_TRUE(clipboard.Clear());
    ASSERT_TRUE(clipboard.PutText(L"a\rb\r\n\u00E9"));
    ASSERT_TRUE(clipboard.Put(L"TESS", {}));
    ASSERT_TRUE(clipboard.Put(Pasteboard::kPicture, NewMetafile()->GetBits()));
    // While the host's own data is still there, the text comes back with its line ends exactly as
    // given.
    EXPECT_EQ(clipboard.GetText(), L"a\rb\r\n\u00E9");
    EXPECT_EQ(clipboard.Get(L"TESS"), Bytes());
    EXPECT_TRUE(::IsClipboardFormatAvailable(CF_ENHMETAFILE));

    KeepOnlyStandardText();
    EXPECT_EQ(clipboard.Types(), (std::vector<std::wstring>{L"TEXT", L"utxt"}));
    // From the standard text alone the two kinds of line end can't be told apart, so each pair
    // becomes a single return.
    EXPECT_EQ(clipboard.GetText(), L"a\rb\r\u00E9");
    // 0x8E is the accented e in Mac Roman.
    EXPECT_EQ(clipboard.Get(Pasteboard::kMacText), (Bytes{'a', '\r', 'b', '\r', 0x8E}));
}

}  // namespace
