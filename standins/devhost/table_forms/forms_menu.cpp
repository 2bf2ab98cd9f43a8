#include "devhost/table_forms/forms_menu.h"

#include "abi/mac_layer/system.h"
#include "devhost/database/table.h"
#include "devhost/table_forms/form_views.h"
#include "devhost/table_forms/record_window.h"

namespace devhost {
namespace {

/// Runs the form in a window of its own. The main window cannot be used meanwhile, so nothing else moves the
/// current record.
void RunRecordForm(Host& host, const TableForm& form, const AreaWindow& main) {
    const HWND other = main.Handle();
    ::EnableWindow(other, FALSE);
    {
        RecordWindow record(host, form);
        // The main window owns the form's, so that a click on it does not cover the form.
        ::SetWindowLongPtrW(record.Window().Handle(), GWLP_HWNDPARENT, reinterpret_cast<LONG_PTR>(other));
        // The form's window serves the main window's companion, which would otherwise get no keys.
        record.Window().SetCompanion(main.Companion());
        record.Window().Run();
    }
    mac::SetMainWindow(other);
    ::EnableWindow(other, TRUE);
    ::SetForegroundWindow(other);
}

}  // namespace

void AddFormsMenu(Host& host, AreaWindow& window) {
    constexpr wchar_t kMenu[] = L"F&orms";
    const auto form = std::make_shared<TableForm>();
    window.Menus().Add(kMenu, {L"Form &Editor...", [&host, form] { RunFormEditor(host, *form); }});
    window.Menus().Add(kMenu, {L"&List of Records...", [&host, form] { RunRecordList(host, *form); }});
    window.Menus().Add(kMenu,
                       {L"&Record Form...", [&host, form, &window] { RunRecordForm(host, *form, window); },
                        [&host, form] { return form->GetTable(host).Position() != 0; }});
    window.Menus().Add(kMenu, {});
    window.Menus().Add(kMenu, {L"&New Record", [&host, form] {
                                   Table& table = form->GetTable(host);
                                   table.Save();
                                   table.AddRecord({});
                                   table.Goto(table.SelectionSize());
                               }});
}

}  // namespace devhost
