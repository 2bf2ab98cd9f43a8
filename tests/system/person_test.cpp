#include "devhost/person/person.h"

#include "devhost/services/alerts.h"
#include "devhost/window/area_window.h"
#include "support/dialog_user.h"
#include "system/command_fixture.h"

namespace {

class Person : public CommandTest {};

// The alert would be lost behind a record's form, which would then take no notice of the person.
TEST_F(Person, AnAlertBelongsToTheWindowInUse) {
    const devhost::AreaWindow main(host_, L"Main");
    devhost::AskPerson(host_);
    const devhost::AreaWindow record(host_, L"Record");
    HWND owner = nullptr;
    const DialogUser user = {[&](HWND dialog) {
        owner = ::GetWindow(dialog, GW_OWNER);
        Press(IDOK)(dialog);
    }};
    host_.Get<devhost::Alerts>().Alert(L"The file could not be opened.");
    EXPECT_EQ(owner, record.Handle());
}

}  // namespace
