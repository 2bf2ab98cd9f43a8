// A method that the host runs where nobody expects one, as it does something else for the plug-in. It takes
// away what the plug-in was about to go on with, which the address checks see.

#include "devhost/services/variables.h"
#include "documents/document_file.h"
#include "robustness/scripted_area.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "support/dialog_test.h"
#include "support/sample_database.h"
#include "support/scratch_folder.h"

namespace {

/// Has the host run a script once, during the first such service in the scope.
class MethodDuring {
public:
    // `Add` hands back the handler that it replaces, and the new one calls that first, so the
    // service has done its own work before the script runs.
    MethodDuring(Service service, ScriptedArea& area, const char* script) : service_(service) {
        own_ = devhost::Host::Current().Services().Add(service, [=, this, &area](ServiceRecord& record) {
            own_(record);
            // The flag is set before the script starts, so a script that leads to the same service
            // again does not run itself a second time.
            if (!std::exchange(has_run_, true)) area.Run(script);
        });
    }
    // The installed handler holds `this`, so a copy would leave the host calling into the wrong
    // object.
    MethodDuring(const MethodDuring&) = delete;
    MethodDuring& operator=(const MethodDuring&) = delete;
    // Puts the former handler back before the object goes away. It also fails the test if the
    // service was not used in the scope, as the script would then have tested nothing.
    ~MethodDuring() {
        devhost::Host::Current().Services().Add(service_, std::move(own_));
        EXPECT_TRUE(has_run_);
    }

private:
    Service service_;
    devhost::ServiceTable::Handler own_;
    bool has_run_ = false;
};

class AnUnexpectedMethod : public DialogTest {
protected:
    const SampleDatabase database_;
    ScriptedArea area_;
};

// The question came only once, though the file could not be written.
TEST_F(AnUnexpectedMethod, MayRenameTheAreaAsAForcedCloseAsksWhetherToSave) {
    // Two questions are expected. The script changes the title during the first, and a file is put
    // into the same subfolder during the second, before the area has to report that it closed.
    const ScratchFolder folder;
    AdoptDocumentFile(area_.Sheet(), std::make_unique<VFile>(folder.Path(L"Later\\Stock.tes")));
    area_.Sheet().SetModified();
    Expect(L"TSDirtyDocument")
        .Then([&](devhost::Form&) { area_.Run("SetAreaTitle $s \"Another title\""); })
        .Click(L"b0");
    Expect(L"TSDirtyDocument").Then([&](devhost::Form&) { folder.Write(L"Later\\Other.tes"); }).Click(L"b0");
    EXPECT_TRUE(area_.Window().Area().Close(true));
}

// Removes the linked columns while the host is still going to the record that the arrow key asked
// for. The test has no expectation of its own: `MethodDuring` checks that the service came, and
// the rest is left to the address checks.
TEST_F(AnUnexpectedMethod, MayUnlinkTheListAsAPersonGoesToARecord) {
    area_.Run("LinkFields $s 1 [1 1] [1 2] [\"\" \"\"]\nSelectCell $s 1 1 0");
    area_.Window().Show();
    area_.Window().Settle();
    const MethodDuring method(Service::kGotoSelectedRecord, area_, "RemoveLinkedColumns $s 1 9");
    area_.Window().PressKey(VK_DOWN);
}

TEST_F(AnUnexpectedMethod, MayOpenAnotherDocumentAsTheRecordOfABoundCellIsSaved) {
    // The blob is taken while the sheet is still empty, before the link and the bound cell exist.
    // Opening it during the save therefore takes both of them away.
    area_.Run(R"(other = DocumentToBlob $s
                 found = GotoRecord "Products" 1
                 LinkFields $s 1 [1] [1] [""]
                 SetCellField $s 5 1 1 2)");
    const MethodDuring method(Service::kSaveRecord, area_, "BlobToDocument $s $other");
    area_.Try("SetCellReal $s 5 1 12");
}

TEST_F(AnUnexpectedMethod, MayTakeThatOfAnEventAwayAsTheHostHearsOfChanges) {
    // The method for event 8 is removed while the host hears of changes, so a name or callback
    // that was fetched earlier may be gone when the move is reported.
    const RecordingMethod moved(L"Moved");
    area_.Run("SetEventMethod $s 8 \"Moved\"");
    const MethodDuring method(Service::kSignalChanges, area_, "SetEventMethod $s 8 \"\"");
    area_.Run("SetCurrentCell $s 3 3");
}

TEST_F(AnUnexpectedMethod, MayOpenAnotherDocumentAsTheIndexOfAnArrayIsWorkedOut) {
    bool is_due = false;
    area_.Run("other = DocumentToBlob $s");
    // Works as the index in `rows{Index}`. When armed, it also fills `list` and replaces the
    // document whose links are asking for the index.
    const RecordingMethod method(L"Index", [&] {
        if (std::exchange(is_due, false)) {
            ScriptedArea::Variable(L"list") = devhost::Value::RealArray({1, 2, 3});
            area_.Run("BlobToDocument $s $other");
        }
        return devhost::Value::Real(1);
    });
    ScriptedArea::Variable(L"list") = devhost::Value::RealArray({});
    area_.Sheet().Links().AttachColumns(1, 0,
                                        {std::make_shared<tsLinkedArrayColumn>(1, L"rows{Index}"),
                                         std::make_shared<tsLinkedArrayColumn>(2, L"list")});
    // Armed after the columns are attached, so that an index worked out while attaching does not
    // replace the document too early.
    is_due = true;
    area_.Sheet().Links().RefreshIfDue();
    // The method clears the flag, so this shows that the refresh did ask for the index.
    EXPECT_FALSE(is_due);
}

}  // namespace
