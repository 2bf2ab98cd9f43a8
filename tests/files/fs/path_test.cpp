/*
 * Follows paths from plain text to real items: splitting and lengthening path strings, choosing an
 * extension by kind, remembering what exists, and turning paths into alias handles and Mac
 * locations and back. The later tests also look at access rights through the Win32 security calls.
 * GetPathString gives the path without its extension, while GetSystemPath gives the one that
 * reaches the disk, so the two differ for most files here.
 */
#include "files/files_fixture.h"
#include "files/fs/file.h"
#include "files/fs/folder.h"
#include "files/fs/mac_location.h"
#include "files/fs/path_record.h"
#include "files/fs/path_text.h"
#include "files/fs/security.h"

namespace oldpack {
namespace {

using PathTest = FilesFixture;

TEST(PathText, TakesPathsApart) {
    EXPECT_EQ(GetNameFromPath(LR"(C:\a\b\)", {.strip_trailing_separator = true}), L"b");
    EXPECT_EQ(GetNameFromPath(LR"(C:\a\b.c.txt)", {.drop_extension = true}), L"b.c");
    // A bare name without a folder keeps its extension.
    EXPECT_EQ(GetNameFromPath(L"name.txt", {.drop_extension = true}), L"name.txt");
    EXPECT_EQ(GetParentPathText(LR"(C:\a\b\)"), LR"(C:\a)");
    // A root is its own parent, so a loop that climbs upwards must check for a path that no longer
    // changes.
    EXPECT_EQ(GetParentPathText(LR"(C:\)"), LR"(C:\)");
    EXPECT_EQ(GetFolderPathFromPath(L"name"), L"");
    EXPECT_EQ(GetExtensionFromPath(LR"(C:\dir.x\file)"), L"");
}

TEST(PathText, PrefixesOnlyLongPathsAndRefusesOnesThatWouldBeCut) {
    const std::wstring deep(250, L'd');
    EXPECT_EQ(MakeWin32Path(LR"(C:\a\..\b)"), LR"(C:\b)");
    EXPECT_EQ(MakeWin32Path(LR"(C:\)" + deep), LR"(\\?\C:\)" + deep);
    EXPECT_EQ(MakeWin32Path(LR"(\\server\share\)" + deep), LR"(\\?\UNC\server\share\)" + deep);
    // The length of 6 keeps the null character inside the text. Win32 would stop there and reach
    // C:\a, a different item, so the result is empty.
    EXPECT_EQ(MakeWin32Path(std::wstring_view(L"C:\\a\0b", 6)), L"");
}

TEST_F(PathTest, TheKindDecidesTheExtensionUnlessItIsKept) {
    // Without a given kind, the type comes from the extension, which then keeps its spelling: .txt
    // stays in lower case, whereas a given kind supplies its own .TES.
    const VFile unknown(LR"(C:\a\b.v1.txt)");
    EXPECT_EQ(unknown.GetPathString(), LR"(C:\a\b.v1)");
    EXPECT_EQ(unknown.GetSystemPath(), LR"(C:\a\b.v1.txt)");
    EXPECT_EQ(unknown.GetType(), kTextKind);
    EXPECT_EQ(unknown.GetName(), L"b.v1");
    EXPECT_EQ(unknown.GetNameWithExtension(), L"b.v1.txt");
    EXPECT_EQ(unknown.GetParent()->GetPathString(), LR"(C:\a\)");

    EXPECT_EQ(VFile(LR"(C:\b.txt)", kSheetKind).GetSystemPath(), LR"(C:\b.TES)");
    // kBareKind has an empty extension in the fixture, so the old one goes and nothing takes its
    // place.
    EXPECT_EQ(VFile(LR"(C:\b.txt)", kBareKind).GetSystemPath(), LR"(C:\b)");
    // Without the whole name, it would be the file of "b.2026-11" as well.
    EXPECT_EQ(VFile(LR"(C:\b.2026-12)", kSheetKind).GetSystemPath(), LR"(C:\b.2026-12.TES)");
    EXPECT_EQ(VFile(LR"(C:\b.txt)", kSheetKind, 0, VFile::Extension::kKeep).GetSystemPath(), LR"(C:\b.txt)");
}

TEST_F(PathTest, ExistenceIsRememberedUntilReset) {
    VFile file(scratch_.Write(L"a.txt"));
    EXPECT_TRUE(file.Exists());
    EXPECT_TRUE(VFolder(scratch_.Path(L"a.txt")).ExistsAsOtherKind());
    // Deletes through a copy, so the first object does not learn of it and goes on giving its
    // remembered answer until it is reset.
    ASSERT_EQ(VFile(file).Delete(), kNoError);
    EXPECT_TRUE(file.Exists());
    file.ResetState();
    EXPECT_FALSE(file.Exists());
}

TEST_F(PathTest, ARelativePathBecomesAFullOneOnceFound) {
    scratch_.Write(L"a.txt");
    VFolder folder(scratch_.Path());
    // Changes the current folder of the whole process, which RestoreCurrent has to undo before the
    // scratch folder can be removed.
    ASSERT_EQ(folder.MakeCurrentSaving(), kNoError);
    VFolder current;
    EXPECT_EQ(current.SetToCurrent(), kNoError);
    EXPECT_EQ(current.GetPathString(), folder.GetPathString());
    VFile file(L"a.txt");
    // The kind takes off .TES and adds nothing, which leaves a.txt.
    VFile bare(L"a.txt.TES", kBareKind);
    // Asking while the scratch folder is current is what fixes the full path. Both objects must
    // therefore still name the scratch file after the current folder has changed back.
    EXPECT_TRUE(file.Exists());
    EXPECT_TRUE(bare.Exists());
    EXPECT_EQ(folder.RestoreCurrent(), kNoError);
    EXPECT_EQ(file.GetSystemPath(), scratch_.Path(L"a.txt"));
    EXPECT_EQ(bare.GetSystemPath(), scratch_.Path(L"a.txt"));
    EXPECT_NE(VFolder::GetCurrentFolder()->GetPathString(), scratch_.Path());
}

TEST_F(PathTest, LongAndNonAnsiPathsReachTheirOwnItem) {
    // Three levels of 100 characters exceed MAX_PATH, and the letters fall outside the Western
    // ANSI code page.
    const std::wstring level(100, L'ж');
    const auto folder = VFolder::CreatePath(scratch_.Path(level + L"\\" + level + L"\\" + level));
    ASSERT_TRUE(folder);
    // In code page 932 the second byte of this character equals a backslash, so a detour through
    // ANSI text could split the name.
    VFile file(*folder, L"表.txt");
    ASSERT_EQ(file.Create(VFile::IfExists::kFail), kNoError);
    file.Close();
    EXPECT_EQ(file.Rename(L"計.txt"), kNoError);
    EXPECT_EQ(folder->ListNames(VFolder::Items::kAll), Names{L"計"});
    EXPECT_EQ(VFolder(scratch_.Path(level)).DeleteAll(), kNoError);
    EXPECT_EQ(scratch_.Names(), Names{});
}

TEST_F(PathTest, AnAliasHandleNamesTheSameItem) {
    // The handle carries the path and whether it is a folder. Nothing is created at C:\b.TES, so
    // the way back does not depend on the item, and bytes too short to be an alias give null.
    const std::unique_ptr<VPath> file =
        ResolveAliasHandle(MakeAliasHandle(VFile(LR"(C:\b)", kSheetKind)).Get());
    EXPECT_FALSE(file->IsFolder());
    EXPECT_EQ(file->GetSystemPath(), LR"(C:\b.TES)");
    EXPECT_TRUE(ResolveAliasHandle(MakeAliasHandle(VFolder(LR"(C:\a)")).Get())->IsFolder());
    EXPECT_FALSE(ResolveAliasHandle(VOwnedHandle::FromBytes(BytesOf("abc")).Get()));
}

TEST_F(PathTest, EveryoneMayReadWriteAndReplaceButNotTakeControl) {
    VFile file(scratch_.Write(L"shared.txt"));
    ASSERT_EQ(file.GrantAccessToEveryone(), kNoError);
    EXPECT_TRUE(file.CanWrite());
    EXPECT_FALSE(VFile(scratch_.Path(L"missing")).CanWrite());

    std::vector<uint8_t> descriptor(4096);
    DWORD size = 0;
    ASSERT_TRUE(::GetFileSecurityW(file.GetSystemPath().c_str(), DACL_SECURITY_INFORMATION, descriptor.data(),
                                   descriptor.size(), &size));
    BOOL present = FALSE, defaulted = FALSE;
    ACL* acl = nullptr;
    ASSERT_TRUE(::GetSecurityDescriptorDacl(descriptor.data(), &present, &acl, &defaulted));
    DWORD rights = 0;
    ACCESS_ALLOWED_ACE* entry = nullptr;
    // GetAce fails once the index passes the last entry, which ends the loop. The rights are
    // combined because Everyone may have more than one entry.
    for (DWORD index = 0; ::GetAce(acl, index, reinterpret_cast<void**>(&entry)); ++index) {
        if (::IsWellKnownSid(&entry->SidStart, WinWorldSid)) rights |= entry->Mask;
    }
    // DELETE belongs here because replacing a file removes the old one, which the right to write
    // data does not cover.
    constexpr DWORD kNeeded = FILE_READ_DATA | FILE_WRITE_DATA | DELETE;
    EXPECT_EQ(rights & kNeeded, kNeeded);
    // Either of these rights would let any user change the permissions themselves.
    EXPECT_EQ(rights & (WRITE_DAC | WRITE_OWNER), 0u);
}

TEST(AccessControlList, PutsDeniedEntriesFirst) {
    VAccessControlList list;
    // An unknown account adds no entry, so the list stays empty and builds no ACL.
    EXPECT_FALSE(list.AddAllowed(GetAccountSid(L"no such account"), GENERIC_READ));
    EXPECT_EQ(list.BuildAcl(), nullptr);
    list.AddAllowed(GetWellKnownSid(WellKnownAccount::kEveryone), GENERIC_READ);
    // The ACL header takes 8 bytes and the entry 20: 4 for its header, 4 for the mask and 12 for
    // the SID of Everyone, which has one subauthority.
    EXPECT_EQ(list.BuildAcl()->AclSize, 28);
    list.AddDenied(GetWellKnownSid(WellKnownAccount::kGuests), GENERIC_WRITE);
    ACE_HEADER* first = nullptr;
    // Windows reads entries in order and stops once the wanted rights are granted, so a denial
    // behind an allowing entry could come too late. The denied entry was added last but must be
    // built first.
    ASSERT_TRUE(::GetAce(list.BuildAcl(), 0, reinterpret_cast<void**>(&first)));
    EXPECT_EQ(first->AceType, ACCESS_DENIED_ACE_TYPE);
}

TEST(SecurityAttributes, KeepTheirOwnerAndGroup) {
    VSecurityAttributes security;
    // An empty SID is refused.
    EXPECT_FALSE(security.SetOwner({}));
    EXPECT_TRUE(security.SetOwner(GetWellKnownSid(WellKnownAccount::kCreatorOwner)));
    EXPECT_TRUE(security.SetGroup(GetWellKnownSid(WellKnownAccount::kCreatorGroup)));
    void* const descriptor = security.GetAttributes().lpSecurityDescriptor;
    PSID owner = nullptr, group = nullptr;
    BOOL defaulted = TRUE;
    // The call returns a pointer into the descriptor and not a copy, so security must outlive the
    // checks on owner and group.
    EXPECT_TRUE(::GetSecurityDescriptorOwner(descriptor, &owner, &defaulted));
    EXPECT_TRUE(::IsWellKnownSid(owner, WinCreatorOwnerSid));
    EXPECT_TRUE(::GetSecurityDescriptorGroup(descriptor, &group, &defaulted));
    EXPECT_TRUE(::IsWellKnownSid(group, WinCreatorGroupSid));
}

TEST_F(PathTest, AMacLocationLeadsBackToItsPath) {
    const std::wstring path = scratch_.Path(L"\u00E9t\u00E9.txt");
    // The file itself does not exist; its folder does, and that is enough for a location. A
    // missing folder gives none further down.
    const auto location = GetMacLocation(VFile(path));
    ASSERT_TRUE(location);
    EXPECT_EQ(GetPathOfMacLocation(*location), path);
    // A file's location holds the number of its parent folder, and a folder's location holds its
    // own, so these two agree.
    EXPECT_EQ(int64_t{location->folder}, int64_t{GetMacLocation(VFolder(scratch_.Path()))->folder});
    EXPECT_NE(int64_t{location->folder}, int64_t{GetMacLocation(VFolder(L"C:\\"))->folder});

    EXPECT_FALSE(GetMacLocation(VFolder(scratch_.Path(L"missing"))));
    // The location can carry a name with an accented e, but not this character, so there is no
    // result instead of an altered name.
    EXPECT_FALSE(GetMacLocation(VFile(scratch_.Path(L"\u8868.txt"))));
    // A location that belongs to no known folder gives an empty path.
    EXPECT_EQ(GetPathOfMacLocation({.volume = -3, .folder = 1000, .name = {}}), L"");
}

}  // namespace
}  // namespace oldpack
