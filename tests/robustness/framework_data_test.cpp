// Damaged pictures and resource files: each is used or refused, and nothing is left behind.

#include "files/resources/fork_res_file.h"
#include "files/resources/mac_res_file.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/pict_bytes.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "graphics/shapes/icon.h"
#include "robustness/scripted_area.h"
#include "robustness/watchdog.h"
#include "support/canvas.h"
#include "support/scratch_folder.h"
#include "support/test_host.h"
#include "support/test_resources.h"
#include "values/streams/ptr_stream.h"
#include "views/commands/command.h"
#include "views/commands/command_mgr.h"
#include "views/commands/shortcut.h"

namespace {

// Damages the saved forms of one small metafile. A copy that loads must also save to something,
// and is then converted and drawn with random settings.
TEST(Damaged, Pictures) {
    const auto metafile = MakeSmallMetafile();
    const Bytes emf = Written([&](VStream& stream) { metafile->SaveToStream(stream); });
    const Bytes pict = Written([&](VStream& stream) { VPictData(*metafile).SaveToStream(stream); });
    Canvas canvas(32, 32);
    // Declared after the canvas and the samples, so it is destroyed before them and they exist for
    // its whole life.
    const HostLeakCheck leaks;
    RunCases(1000, [&](Case& current) {
        const ImageKind kind =
            current.OneOf(std::array{ImageKind::kEmf, ImageKind::kPict, ImageKind::kHostPicture});
        current.Note("kind " + std::to_string(static_cast<int>(kind)));
        // Host pictures are fed the damaged PICT bytes too. PICT numbers are big-endian, which
        // `Mutate` is told.
        const Bytes bytes =
            kind == ImageKind::kEmf ? Mutate(emf, current) : Mutate(pict, current, ByteOrder::kBigEndian);
        VPtrStream stream(bytes);
        stream.OpenReading();
        std::unique_ptr<VImageData> data = NewImageDataOfKind(kind);
        // A refusal is a good outcome. It ends this case only, as the return leaves the lambda and
        // not the test.
        if (data->LoadFromStream(stream) != kNoError) return;

        EXPECT_FALSE(Written([&](VStream& copy) { data->SaveToStream(copy); }).empty());
        // What GDI makes of a metafile's numbers is its own affair; only the frame is ours to use.
        constexpr size_t kFrameEnd = sizeof(uint32_t) + offsetof(ENHMETAHEADER, dSignature);
        // Drawing goes on only if the bytes from the frame's end onwards are unchanged.
        // `dSignature` lies 40 bytes into the header, and with the 4 bytes ahead of it the
        // comparison starts at 44. The `min` keeps the start inside a copy that was cut shorter,
        // which then differs in length.
        if (kind == ImageKind::kEmf &&
            !std::equal(emf.begin() + kFrameEnd, emf.end(), bytes.begin() + std::min(kFrameEnd, bytes.size()),
                        bytes.end()))
            return;
        // Only the conversion and the search matter here, not the answer. It has to come before
        // the next line, which moves the data away.
        VPictData(*data).ContainsQuickTime();
        VPicture picture(std::move(data));
        picture.SetSize(24, 24);
        picture.SetDrawMode(static_cast<PictureDrawMode>(1 + current.Below(6)));
        picture.SetDrawOption(current.OneIn(2) ? PictureDrawOption::kOpaque
                                               : PictureDrawOption::kTransparent);
        canvas.DrawPicture(picture);
    });
}

TEST(Damaged, MetafilesAreRefusedBeforeGdiPlaysThem) {
    const Bytes sound = VEmfData(*MakeSmallMetafile()).GetBits();
    const auto first_record = LoadScalar<uint32_t>(&sound[offsetof(EMR, nSize)]);
    // Each entry is a record's type, its size in bytes, then its content. A size of 0 would keep a
    // reader that steps by size on the spot; the second selects an object by an enormous index;
    // the third has 28 bytes, all used up by its fixed fields, yet claims 0x10000000 points.
    const std::vector<uint32_t> records[] = {
        {EMR_SAVEDC, 0},
        {EMR_SELECTOBJECT, 12, 0x7FFFFFFF},
        {EMR_POLYGON16, 28, 0, 0, 0, 0, 0x10000000},
    };
    for (const auto& record : records) {
        Bytes bytes = sound;
        const auto* words = reinterpret_cast<const uint8_t*>(record.data());
        // The header is itself the first record, so its size is the offset at which the second
        // begins.
        bytes.insert(bytes.begin() + first_record, words, words + record.size() * sizeof(uint32_t));
        const auto size = static_cast<uint32_t>(bytes.size());
        // The total is brought up to date, so that a wrong length isn't what gets the metafile
        // refused.
        std::memcpy(&bytes[offsetof(ENHMETAHEADER, nBytes)], &size, sizeof size);
        EXPECT_FALSE(VEmfData(bytes).HasData()) << record[0];
    }
    EXPECT_TRUE(VEmfData(sound).HasData());
}

TEST(Damaged, MetafileOfAVastFrameIsNeverRenderedWhole) {
    Bytes bytes = VEmfData(*MakeSmallMetafile()).GetBits();
    // The frame is measured in hundredths of a millimetre: 800,000 of them make 8,000 mm.
    constexpr RECTL kEightMetresSquare = {0, 0, 800000, 800000};
    std::memcpy(&bytes[offsetof(ENHMETAHEADER, rclFrame)], &kEightMetresSquare, sizeof(RECTL));
    VPicture tiles(bytes, ImageKind::kEmf);
    tiles.SetDrawMode(PictureDrawMode::kTiled);
    Watchdog().Run([&] {
        EXPECT_FALSE(VPictData(*tiles.GetData()).HasData());
        Canvas(32, 32).DrawPicture(tiles);
    });
}

// `UseResources` asks for these IDs and for the name "List", and the group "Members" matches the
// name of the second 'XCOM', so change them together.
constexpr char kResources[] = R"(
    resource 'STR#' 1 name="List" { "One"; "Two" }
    resource 'STR ' 1 "Single"
    resource 'cicn' 1 { color "r" 0xCC2222; "#r"; "o." }
    resource 'XCOM' 1 { command 3 ":1,2"; group 20 "Members" }
    resource 'XCOM' 2 name="Members" { command 4 "Member" }
    resource 'XKEY' 1 { key 3 "X" with=control }
)";

void UseResources(VResourceFile_base& file, Canvas& canvas) {
    if (!file.IsOpen()) return;
    for (const OSType type : file.GetResourceTypes()) {
        file.GetResourceNames(type);
        // The temporary lock is released at the end of the statement, before the next resource is
        // loaded.
        for (const int16_t id : file.GetResourceIDs(type)) VLockedResource(file, type, id);
    }
    // From here on the IDs are fixed, so resources that the damage has removed or renamed are
    // asked for as well.
    file.GetStringList(1);
    file.GetString(1, 0);
    file.GetNamedString(L"List", 2);
    canvas.DrawIcon(VIcon(&file, 1));
    std::ignore = LoadCommandList(file, 1);
    std::ignore = LoadShortcutList(file, 1);
}

// Has no check of `IsOpen`, unlike `UseResources`, so the callers below also run it on a file that
// was refused. The added bytes are a Pascal string: length 1, then "a".
void ChangeResources(VResourceFile_rw& file) {
    file.RemoveResourceByID(kStringResource, 1);
    file.AddResource(kStringResource, 2, L"Added", Bytes{1, 'a'});
    file.UpdateFile();
}

TEST(Damaged, ResourceFiles) {
    const Bytes sound = CompileResources(kResources);
    const ScratchFolder folder;
    Canvas canvas(8, 8);
    const HostLeakCheck leaks;
    RunCases(300, [&](Case& current) {
        // The cases share one file name. The file object is local to its case, so it is gone
        // before the next one writes.
        const std::wstring path = folder.Write(L"Damaged.rsr", Mutate(sound, current, ByteOrder::kBigEndian));
        if (current.OneIn(2)) {
            VMacResFile_resmgr file(path);
            return UseResources(file, canvas);
        }
        VMacResFile file(path, VMacResFile::IfMissing::kFail);
        UseResources(file, canvas);
        ChangeResources(file);
    });
}

Bytes MakeResourceBlock() {
    TestResources source(kResources);
    const VOwnedHandle block(gMemoryMgr->NewHandle(0));
    VMemResFile file(block.Get(), VMemResFile::Content::kStartEmpty);
    for (const OSType type : source.GetResourceTypes()) {
        for (const int16_t id : source.GetResourceIDs(type))
            file.AddResource(type, id, source.GetResourceName(type, id),
                             VLockedResource(source, type, id).Bytes());
    }
    // The block starts with size 0, so the file has to be written out before the block is locked
    // and copied. The copy is needed because the block is freed on return.
    file.UpdateFile();
    const VHandleLock lock(block.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

TEST(Damaged, ResourceBlocks) {
    const Bytes sound = MakeResourceBlock();
    Canvas canvas(8, 8);
    RunCases(1000, [&](Case& current) {
        const Bytes bytes = Mutate(sound, current);
        const VOwnedHandle block(gMemoryMgr->NewHandle(static_cast<int32_t>(bytes.size())));
        // The lock lasts only for this statement, so the block is unlocked again before the file
        // takes it over.
        std::ranges::copy(bytes, VHandleLock(block.Get()).Bytes().begin());
        VMemResFile file(block.Get(), VMemResFile::Content::kRead);
        UseResources(file, canvas);
        ChangeResources(file);
    });
}

}  // namespace
