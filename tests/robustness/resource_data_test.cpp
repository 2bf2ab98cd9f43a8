// Damaged resource files: each is used or refused, and nothing is left behind.

#include "files/dialogs/file_filter.h"
#include "files/fs/file_kind_table.h"
#include "files/resources/fork_res_file.h"
#include "files/resources/mac_res_file.h"
#include "graphics/shapes/icon.h"
#include "robustness/mutation.h"
#include "support/scratch_folder.h"
#include "support/test_host.h"
#include "support/test_resources.h"
#include "support/test_window.h"
#include "views/commands/command.h"
#include "views/menus/text_menu.h"

namespace {

// The resources lead to one another, so damage to one reaches the readers of the next: menu 1
// opens menu 2, bar 1 holds both buttons and the check box, and the group in XCOM 1 has the name
// of XCOM 2. UseResources and BuildInterface ask for some of them by these ids.
constexpr char kResources[] = R"(
    resource 'STR#' 1 name="List" { "One"; "Two" }
    resource 'STR ' 1 "Single"
    resource 'cicn' 1 { color "r" 0xCC2222; "#r"; "o." }
    resource 'XCOM' 1 { command 3 ":1,2"; group 20 "Members" }
    resource 'XCOM' 2 name="Members" { command 4 "Member" }
    resource 'XKEY' 1 { key 3 "X" with=control }
    resource 'XMNU' 1 title="Edit" command=3 { text 3 "Cut" icon=1 flags=checkable; name 4; line; submenu 20 2 }
    resource 'XMNU' 2 { text 4 ":1,1"; colors 3 "Colour"; patterns 3 "Pattern" }
    resource 'XBUT' 1 command=3 title="Cut" icon=1 flags=toggle
    resource 'XBUT' 2 command=4 icon=1 width=22 height=22 flags=icon_set
    resource 'XIC#' 1 { u16 1 1 1 1 }
    resource 'XCHK' 1 command=3 title="Grid" flags=tri_state
    resource 'XTXT' 1 command=3 width=40 height=18 column_width=20
    resource 'XBAR' 1 side=top flags=shown|movable { button 1; separator; group 20; button 2; gap; item 'XCHK' 1 }
    resource 'XBAR' 2 side=left flags=shown { item 'XTXT' 1 }
    resource 'XDOK' 1 { bar 1; bar 2 }
    resource 'FMAP' 1 { kind 'SYLK' mac_type='TEXT' extension="SLK" }
    resource 'FGET' 1 title="Open" default=1 { entry "Documents" 'TESS' 'TESM' }
    resource 'FPUT' 1 title="Save" default=1 { entry "Text" 'TEXT' creator='TSDC' main_kind='WTXT' }
)";

struct DrawableArea : TestArea {
    using TestArea::DrawSubFrames;
};

void BuildInterface(VResourceFile_base& file, Canvas& canvas) {
    DrawableArea area;
    area.SetSize(canvas.GetOffscreenWidth(), canvas.GetOffscreenHeight(), RedrawMode::kNone);
    // Commands and shortcuts are in place before the bars load, whose buttons name a command by
    // its number.
    area.commands.LoadCommands(file, 1);
    area.shortcuts = LoadShortcutList(file, 1);
    area.LoadFromResource(canvas, file, 1);
    area.DrawSubFrames(canvas, area.GetLook());
    VTextMenu menu(&area, 0, &file, 1);
    menu.DrawMenu(canvas, menu.GetMenuSize(canvas));
}

void UseResources(VResourceFile_base& file, Canvas& canvas) {
    // A file that was refused is done with here. For the others the results are dropped: the test
    // is that reading, locking and drawing get through whatever the damage.
    if (!file.IsOpen()) return;
    for (const OSType type : file.GetResourceTypes()) {
        file.GetResourceNames(type);
        // The temporary unlocks the resource at the end of the statement, so the loop holds one at
        // a time.
        for (const int16_t id : file.GetResourceIDs(type)) VLockedResource(file, type, id);
    }
    // These ids are those of kResources. Damage may have changed an id or a type, so the readers
    // also meet resources that are not there.
    file.GetStringList(1);
    file.GetString(1, 0);
    file.GetNamedString(L"List", 2);
    canvas.DrawIcon(VIcon(&file, 1));
    VFileKindTable().Load(file);
    VGetFileDialogFilter(file, 1);
    VPutFileDialogFilter(file, 1);
    BuildInterface(file, canvas);
}

void ChangeResources(VResourceFile_rw& file) {
    // Callers come here after UseResources without asking whether the file is open, so these calls
    // also meet a file that was refused.
    file.RemoveResourceByID(kStringResource, 1);
    file.AddResource(kStringResource, 2, L"Added", Bytes{1, 'a'});
    file.UpdateFile();
}

TEST(Damaged, ResourceFiles) {
    const Corpus files({{"file", CompileResources(kResources), ByteOrder::kBigEndian}});
    const ScratchFolder folder;
    Canvas canvas(120, 60);
    // Made after the samples, the folder and the canvas, and gone before them, so that what they
    // hold from the host is not counted as left behind.
    const HostLeakCheck leaks;
    RunCases(300, [&](Case& current) {
        const std::wstring path = folder.Write(L"Damaged.rsr", files.Damage(current).bytes);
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
    // The block starts empty and is filled by the file, so it is declared first and outlives it.
    // UpdateFile writes what was added and therefore comes before the bytes are copied.
    const VOwnedHandle block(gMemoryMgr->NewHandle(0));
    VMemResFile file(block.Get(), VMemResFile::Content::kStartEmpty);
    for (const OSType type : source.GetResourceTypes()) {
        for (const int16_t id : source.GetResourceIDs(type))
            file.AddResource(type, id, source.GetResourceName(type, id),
                             VLockedResource(source, type, id).Bytes());
    }
    file.UpdateFile();
    const VHandleLock lock(block.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

TEST(Damaged, ResourceBlocks) {
    const Corpus blocks({{"block", MakeResourceBlock()}});
    Canvas canvas(120, 60);
    RunCases(500, [&](Case& current) {
        // Declared before the file, which works on this block until it is destroyed.
        const VOwnedHandle block = VOwnedHandle::FromBytes(blocks.Damage(current).bytes);
        VMemResFile file(block.Get(), VMemResFile::Content::kRead);
        UseResources(file, canvas);
        ChangeResources(file);
    });
}

}  // namespace
