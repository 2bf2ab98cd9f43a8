#include "files/dialogs/file_filter.h"

#include "files/dialogs/dialog_texts.h"
#include "files/files_fixture.h"

namespace oldpack {
namespace {

using namespace std::string_literals;

class FileFilterTest : public FilesFixture {
protected:
    VMacResFile resources_{scratch_.WriteResources(L"a.RSR", R"(
        resource 'STR#' 1 { "Pick one" }
        resource 'FGET' 1 title=":1,1" default=2 flags=multiple_selection {
            entry "Many" 'TESS' 'COMA' 'NEW!'
            entry "Tables" 'TEXT' 'COMA'
            entry "Text" 'TEXT'
            entry "All" '????'
        }
        resource 'FPUT' 1 {
            entry "Text" 'TEXT' creator='ABCD' main_kind='WTXT'
            entry "Other" 'NEW!'
        })"),
                           VMacResFile::IfMissing::kFail};
};

TEST_F(FileFilterTest, ReadsTheOpenDialogsResource) {
    {
        const VGetFileDialogFilter filter(resources_, 1);
        EXPECT_EQ(filter.Options().title, L"Pick one");
        EXPECT_TRUE(filter.Options().multiple_selection);
        EXPECT_FALSE(filter.Options().keep_links);
        EXPECT_EQ(filter.GetChosenMainKind(), kTextKind);
        EXPECT_EQ(filter.GetFilter(4)->GetMainKind(), kAnyFileKind);
        EXPECT_EQ(filter.GetFilter(1)->GetKinds().back(), gFileKinds.GetKindForMacType(FourCC("NEW!")));
        EXPECT_EQ(BuildOpenTypeList(filter),
                  L"Many (*.tes;*.csv)\0*.tes;*.csv\0Tables (*.txt;*.csv)\0*.txt;*.csv\0"
                  L"Text (*.txt)\0*.txt\0All (*.*)\0*.*\0\0"s);
    }
    EXPECT_EQ(gFileKinds.GetKindForMacType(FourCC("NEW!")), 0u);
    EXPECT_TRUE(gFileKinds.IsKnownKind(kCommaKind));
}

TEST_F(FileFilterTest, ReadsTheSaveDialogsResource) {
    const VPutFileDialogFilter filter(resources_, 1);
    EXPECT_EQ(filter.GetChosenMainKind(), FourCC("WTXT"));
    EXPECT_EQ(filter.GetChosenKind(), kTextKind);
    EXPECT_EQ(filter.GetChosenCreator(), FourCC("ABCD"));
    EXPECT_EQ(BuildSaveTypeList(filter), L"Text (*.txt)\0*.txt\0Other (*.*)\0*.*\0\0"s);
    EXPECT_EQ(BuildSaveTypeList(VPutFileDialogFilter(resources_, 2)), L"");
}

TEST_F(FileFilterTest, KeepsTheFlagsThatTheDialogsDoNotUse) {
    VLockedResource resource(resources_, VGetFileDialogFilter::kResourceType, 1);
    resource.KeepLoaded();
    resource.Bytes()[0] = 0x93;
    EXPECT_EQ(VGetFileDialogFilter(resources_, 1, VFileDialogFilter::Force::kYes).Options().stored_open_flags,
              0x21);
    EXPECT_EQ(VPutFileDialogFilter(resources_, 1).Options().stored_save_flags, 0);
    EXPECT_EQ(VPutFileDialogFilter(resources_, 2).Options().stored_save_flags, 0x04);
}

TEST_F(FileFilterTest, AcceptsTheKindsThatACallerAdds) {
    VFileDialogFilter filter;
    EXPECT_FALSE(filter.HasAcceptedKinds());
    filter.AddAcceptedKind(kTextKind);
    EXPECT_TRUE(filter.HasAcceptedKinds() && filter.IsKindAccepted(kTextKind));
    EXPECT_FALSE(filter.IsKindAccepted(kSheetKind));
    filter.Options().accepts_any_kind = true;
    EXPECT_TRUE(filter.IsKindAccepted(kSheetKind));
}

TEST_F(FileFilterTest, ATruncatedResourceGivesItsWholeEntries) {
    resources_.SetResourceSize(resources_.GetResource(VGetFileDialogFilter::kResourceType, 1), 100);
    EXPECT_EQ(VGetFileDialogFilter(resources_, 1).GetFilters().size(), 1u);
}

TEST_F(FileFilterTest, SelectsTheEntryThatFitsAKindBest) {
    VGetFileDialogFilter filter(resources_, 1);
    const std::pair<OSType, int32_t> steps[] = {
        {kTextKind, 2}, {kSheetKind, 1}, {kCommaKind, 1}, {kTextKind, 3}, {kCommaKind, 1}, {kBareKind, 2},
    };
    for (const auto& [kind, entry] : steps) {
        filter.SelectFilterForKind(kind);
        EXPECT_EQ(filter.GetChosenEntry(), entry);
    }
}

TEST_F(FileFilterTest, MakesEntriesFromExtensions) {
    const VFileDialogFilter::NamedType entries[] = {
        {L"Known", FourCC("csv ")}, {L"New", FourCC(".log")}, {L"All", kAnyFileKind}};
    const VGetFileDialogFilter filter(entries, VFileDialogFilter::TypeMeaning::kExtension);
    EXPECT_EQ(filter.GetChosenKind(), kCommaKind);
    EXPECT_EQ(VPutFileDialogFilter(entries, VFileDialogFilter::TypeMeaning::kExtension, FourCC("ABCD"))
                  .GetChosenCreator(),
              FourCC("ABCD"));
    EXPECT_EQ(BuildOpenTypeList(filter), L"Known (*.csv)\0*.csv\0New (*.log)\0*.log\0All (*.*)\0*.*\0\0"s);
}

TEST_F(FileFilterTest, NamesGetTheExtensionOfTheirKind) {
    EXPECT_EQ(ProposeSaveName(L"", kTextKind), L"*.TXT");
    EXPECT_EQ(ProposeSaveName(L"a.TXT", kTextKind), L"a.TXT");
    EXPECT_EQ(ProposeSaveName(L"a", kBareKind), L"a.*");
    EXPECT_EQ(FileNameFromTitle(L"Sales: 1/2027"), L"Sales- 1-2027");
    EXPECT_EQ(ChangeNameExtension(L"report.v2.txt", kCommaKind), L"report.v2.csv");
    EXPECT_EQ(CompleteSavePath(L"report.txt", kTextKind), L"report.TXT");
    EXPECT_EQ(CompleteSavePath(L"report.v2", kTextKind), L"report.v2.TXT");
    EXPECT_EQ(GetKindFromFileName(L"report.v2.csv"), kCommaKind);
    EXPECT_EQ(GetKindFromFileName(L"report.fives"), 0u);
    EXPECT_EQ(gFileKinds.GetExtensionForKind(GetKindFromFileName(L"a.new")), FourCC("NEW\0"));
}

TEST_F(FileFilterTest, SplitsASelectionOfSeveralFiles) {
    const std::wstring first = scratch_.Write(L"in\\a.txt");
    const std::wstring folder = scratch_.Path(L"in");
    EXPECT_EQ(SplitOpenSelection(first + L"\0junk"s, folder.size() + 1), Names{first});
    EXPECT_EQ(SplitOpenSelection(folder + L"\0a.txt\0C:\\b.txt\0\0"s, folder.size() + 1),
              (Names{first, L"C:\\b.txt"}));
}

}  // namespace
}  // namespace oldpack
