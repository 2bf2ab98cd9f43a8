/*
 * Checks how an extension is cut from a name and how the global table maps between kinds, Mac
 * types and extensions. The lookups rest on the kinds that FilesFixture loads, where TEXT and COMA
 * share one Mac type and COMA alone is flagged.
 */
#include "files/files_fixture.h"

namespace oldpack {
namespace {

using FileKindTableTest = FilesFixture;

TEST(ExtensionCode, StartsAtTheLastDot) {
    const std::pair<std::wstring_view, std::wstring_view> cases[] = {
        {L"report.txt", L"TXT"}, {L"a.b", L"B"}, {L"a.b.c", L"C"},   {L"page.html", L"HTML"},
        {L"plain", L""},         {L"dot.", L""}, {LR"(a.b\c)", L""}, {L"a.toolong", L""},
    };
    for (const auto& [name, extension] : cases)
        EXPECT_EQ(GetExtensionText(GetNameExtension(name)), extension);
}

TEST_F(FileKindTableTest, TranslatesBetweenKindsTypesAndExtensions) {
    EXPECT_EQ(gFileKinds.GetExtensionForKind(kSheetKind), FourCC("TES\0"));
    EXPECT_EQ(gFileKinds.GetKindForExtension(FourCC("TXT\0")), kTextKind);
    EXPECT_EQ(gFileKinds.GetExtensionForKind(kAnyFileKind), kAnyFileKind);
    EXPECT_EQ(gFileKinds.GetMacTypeForKind(FourCC("none")), 0u);

    EXPECT_EQ(gFileKinds.GetKindForMacType(kTextKind, false), kTextKind);
    // The flag picks between the two kinds of type TEXT and outranks the name: a.csv still gives
    // kTextKind when the flag is false.
    EXPECT_EQ(gFileKinds.GetKindForMacType(kTextKind, true), kCommaKind);
    EXPECT_EQ(gFileKinds.GetKindForMacType(kSheetKind, true), 0u);
    EXPECT_EQ(gFileKinds.GetKindForMacType(kTextKind, true, L"a.csv"), kCommaKind);
    EXPECT_EQ(gFileKinds.GetKindForMacType(kTextKind, false, L"a.csv"), kTextKind);
}

TEST_F(FileKindTableTest, MadeUpKindsAreNumberedAndNeverCollide) {
    const OSType first = gFileKinds.AddKindForExtension(FourCC("abc "));
    const OSType second = gFileKinds.AddKindForMacType(FourCC("WXYZ"));
    EXPECT_EQ(first, FourCC("\b6  "));
    EXPECT_EQ(gFileKinds.GetKindForExtension(FourCC("ABC\0")), first);
    gFileKinds.RemoveFileKind(first);
    EXPECT_FALSE(gFileKinds.IsKnownKind(first));
    // With first removed the table is one entry shorter, so a number taken from its size would
    // give second's code again.
    EXPECT_NE(gFileKinds.AddKindForExtension(FourCC("def ")), second);
    // kTextKind is the second kind in the fixture's resource, and adding it again gives 2 although
    // the extension differs.
    EXPECT_EQ(gFileKinds.AddFileKind(kTextKind, FourCC("x   "), 0), 2);
}

}  // namespace
}  // namespace oldpack
