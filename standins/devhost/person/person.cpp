/*
 * Connects the host's questions to message boxes, dialogs and menus. AskPerson installs callbacks
 * in the services, which run later, when a service has something to ask. They keep references to
 * the host or its database, so both must outlive them.
 */
#include "devhost/person/person.h"

#include <commdlg.h>

#include <array>
#include <memory>

#include "abi/mac_layer/system.h"
#include "devhost/database/database.h"
#include "devhost/database/reports.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/person/editors.h"
#include "devhost/person/help_tag.h"
#include "devhost/services/alerts.h"
#include "devhost/spelling/spelling.h"
#include "devhost/spelling/spelling_prompt.h"
#include "devhost/window/modal_scope.h"

namespace devhost {
namespace {

constexpr wchar_t kTitle[] = L"Tessera";

/// The window that a person was using, such as a record's form, or a dialog of it: a question that belonged
/// to another could be lost behind it, and would leave it enabled.
HWND WindowInUse() {
    // A window without pop-ups is answered itself, so the main window then owns the question.
    return ::GetLastActivePopup(mac::GetMainWindowRecord()->window);
}

/// Under X, the window manager gives the keyboard back to the owner of a message in its own time. A dialog
/// that ended before that would leave no window with the keyboard.
void AwaitWindowManager() {
    // Ten steps of 10 ms hold up each message's answer by about a tenth of a second.
    constexpr int kSteps = 10;
    constexpr DWORD kMilliseconds = 10;
    for (int step = 0; step < kSteps; ++step) {
        MSG message;  // None is taken, but what the window manager has sent takes effect.
        ::PeekMessageW(&message, nullptr, WM_APP, WM_APP, PM_NOREMOVE);
        ::Sleep(kMilliseconds);
    }
}

int ShowMessage(const std::wstring& text, UINT kind) {
    const HWND owner = WindowInUse();
    // The optional lets the scope end before the wait below; a plain local would last until the
    // return.
    std::optional<ModalScope> modal(owner);
    const int answer = ::MessageBoxW(owner, text.c_str(), kTitle, kind);
    modal.reset();
    AwaitWindowManager();
    return answer;
}

std::optional<uint32_t> AskForColor(HWND owner, uint32_t offered) {
    // The dialog writes the person's custom colours back here, and being static they are offered
    // again next time.
    static std::array<COLORREF, 16> custom_colors = {};
    CHOOSECOLORW dialog = {.lStructSize = sizeof dialog,
                           .hwndOwner = owner,
                           .rgbResult = offered & RGB(255, 255, 255),
                           .lpCustColors = custom_colors.data(),
                           .Flags = CC_RGBINIT | CC_FULLOPEN};
    const ModalScope modal(owner);
    // A cancelled dialog and one that failed to open both end here.
    if (!::ChooseColorW(&dialog)) return std::nullopt;
    return dialog.rgbResult;
}

void AppendFields(HMENU menu, const Table& table, int16_t number, std::vector<HostField>& choices) {
    for (int16_t field = 1; field <= table.CountFields(); ++field) {
        // The identifier is the count after the push, so the first field gets 1 and zero stays
        // free for no choice. All submenus share the vector: after a table of three fields, the
        // next table starts at 4.
        choices.push_back({number, field});
        ::AppendMenuW(menu, MF_STRING, choices.size(), table.FindField(field)->name.c_str());
    }
}

HostField AskForField(HWND owner, Database& database, POINT where, int16_t only_table) {
    const HMENU menu = ::CreatePopupMenu();
    std::vector<HostField> choices;
    for (int16_t number = 1; number <= database.CountTables(); ++number) {
        const Table& table = *database.FindTable(number);
        // A table asked for by number has its fields directly in the menu, even if it isn't
        // listable. With zero, each listable table gets a submenu.
        if (number == only_table) AppendFields(menu, table, number, choices);
        if (only_table != 0 || !table.settings.listable) continue;
        const HMENU fields = ::CreatePopupMenu();
        AppendFields(fields, table, number, choices);
        ::AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(fields), table.Name().c_str());
    }
    // TPM_RETURNCMD makes the result the chosen identifier instead of posting a command, and zero
    // if the menu was dismissed. Destroying the menu afterwards frees its submenus too.
    const int choice =
        ::TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, where.x, where.y, 0, owner, nullptr);
    ::DestroyMenu(menu);
    // Identifier 4 stands for choices[3].
    return choice > 0 ? choices[choice - 1] : HostField{};
}

void AnswerAlerts(Host& host) {
    User& user = host.Get<Alerts>().GetUser();
    user.alert = [](const std::wstring& message) { ShowMessage(message, MB_OK | MB_ICONWARNING); };
    user.confirm = [](const std::wstring& question) {
        return ShowMessage(question, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    };
    user.request = std::bind_front(RequestText, std::ref(host));
    user.edit_formula = [&host](const std::wstring& formula, int16_t) { return EditFormula(host, formula); };
    // The owner is looked up when the question comes, not when the callback is installed, as the
    // window in use changes.
    user.choose_color = [](uint32_t color) { return AskForColor(WindowInUse(), color); };
    // The callback owns the help tag, which lives until the last copy of the callback is gone.
    user.show_tip = std::bind_front(&HelpTag::Show, std::make_shared<HelpTag>());
}

void AnswerDatabase(Host& host) {
    Database& database = host.Get<Database>();
    database.user.choose_field = [&database](POINT where, int16_t table) {
        return AskForField(WindowInUse(), database, where, table);
    };
    database.user.query = std::bind_front(EditQuery, std::ref(host));
    database.user.sort = std::bind_front(EditSort, std::ref(host));
    host.Get<Reports>().design = std::bind_front(EditReport, std::ref(host));
}

}  // namespace

void AskPerson(Host& host) {
    AnswerAlerts(host);
    AnswerDatabase(host);
    host.Get<Spelling>().prompt = std::bind_front(AskSpelling, std::ref(host));
    host.Get<Forms>().SetUserPresent(true);
}

}  // namespace devhost
