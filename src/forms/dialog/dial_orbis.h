#pragma once

#include <exception>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "forms/area/area_dialog.h"
#include "forms/dialog/host_form.h"
#include "forms/dialog/object_name.h"
#include "views/commands/command_mgr.h"
#include "views/commands/command_owner.h"
#include "views/commands/shortcut.h"

namespace oldpack {

class VMenu;
class VPlugIn;

/// Where in an object the mouse was, and with which keys.
struct VFormClick {
    VPoint where;
    bool control = false;
    bool command = false;
    bool option = false;
};

/// Something dragged over, or dropped on, an object.
struct VFormDrop {
    VPoint where;
    int32_t value_a = 0;
    int32_t value_b = 0;
    HostForm source_form = 0;
    int16_t source_page = 0;
    VObjectName source_name;
};

enum class VFormStyle { kModal = 1, kMovableModal, kPlainBox, kShadowBox, kDocument, kFloating, kPalette };

/// The base of every dialog: a form that the host designs, shows and runs.
///
/// A dialog overrides hooks. It fills its form in `PrepareDialog`, sets the objects' states in `InitDialog`,
/// follows the user in `HandleObjectEvent` and acts in `ApplyDialog`:
///
///     tsColRowSizeDialog dialog(size, standard, axis);
///     if (dialog.Run()) Resize(dialog.GetValue());
class VDialOrbis : public VHostForm, public ICommandOwner, public IAreaDialog {
public:
    static constexpr OSType kKind = FourCC("DLOR");
    /// The button that confirms a dialog.
    static constexpr Name kConfirmButton = "bOK";

    // ---- Running: dial_orbis.cpp ----

    /// The owner, which may be null, is deactivated while the dialog runs.
    VDialOrbis(ICommandOwner* owner, std::string_view form_name, void* host_pointer = nullptr,
               int32_t host_number = 0, bool host_flag = false);
    ~VDialOrbis() override;

    /// Null unless the form belongs to a dialog that is alive.
    [[nodiscard]] static VDialOrbis* FindDialog(HostForm form);
    [[nodiscard]] virtual OSType GetKind() const { return kKind; }

    /// Runs the dialog to its end, and answers whether the user accepted it.
    bool Run(uint32_t host_number = 0, FormMode mode = FormMode::kModal, bool keep_form = false);
    /// `AcceptDialog` and `CancelDialog` end the dialog after the present step.
    void AcceptDialog() { End(true); }
    void CancelDialog() { End(false); }

    // ---- Without a loop of its own: dialog_modeless.cpp ----

    /// For a dialog made with `new`, which from then on deletes itself when it closes. After false it is
    /// still the caller's.
    bool OpenModeless(uint32_t process, bool floating);
    void CloseModeless() { CloseAndDelete(Service::kCloseModelessForm); }
    void CloseModelessKeepingForm() { CloseAndDelete(Service::kCloseFormKeepingIt); }

    // ---- The window, commands and menus: dialog_window.cpp ----

    virtual void ShowForm(bool show);
    void SelectForm();
    /// Sets the window's style. Has no effect once the form is open.
    void SetWindowStyle(VFormStyle style, bool size_box, bool zoom_box, bool open_flag);
    /// -1 keeps a side as it is.
    void SetWindowSize(int32_t width, int32_t height);
    /// Nothing without a window.
    [[nodiscard]] std::optional<VExtent> GetWindowSize() const;
    /// The client area on the screen. Without a window, where the form is to open.
    void SetWindowFrame(const VRect& frame);
    VRect GetWindowFrame();
    /// Without a title the window has that of the form's design.
    void SetWindowTitle(const VStringView& title);

    void LoadCommands(VResourceFile_base& file, int16_t list) { commands_.LoadCommands(file, list); }
    VCommand* CreateCommand(CommandID id, const VStringView& title) {
        return commands_.AddCommand(id, title);
    }
    void DeleteCommand(CommandID id) { commands_.DeleteCommand(id); }
    void LoadShortcuts(VResourceFile_base& file, int16_t id) { shortcuts_ = LoadShortcutList(file, id); }
    /// `where` is within the object or, without a name, within the window.
    void PopUpMenu(VResourceFile_base& file, int16_t menu_id, VPoint where, Name object, bool small_font);
    void TrackMenuAt(VMenu& menu, VPoint where, Name object, bool small_font);

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override { return commands_.GetCommand(id); }
    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override {
        return shortcuts_.FindByCommand(id);
    }
    bool Notify(VObject* /*sender*/, int32_t /*code*/, VNoticeArgument = {}) override { return false; }
    VPainter* BeginDraw() override { return nullptr; }
    void EndDraw() override {}
    [[nodiscard]] mac::Port GetPort() const override { return window_; }
    [[nodiscard]] HWND GetNativeWindow() const override { return mac::GetPortWindow(window_); }

    // ---- Plug-in areas on the form: dialog_areas.cpp ----

    /// Before the form opens: makes an object an area, by default one that `CreateAreaObject` makes.
    void AttachArea(Name name, FormAreaProc procedure = nullptr, void* options = nullptr);
    /// Gives the area a reference, and answers it.
    uint32_t RegisterAreaObject(std::unique_ptr<VPlugIn> area);
    bool DoAreaCommand(VObject* sender, CommandID command, VNoticeArgument argument) override;

    // ---- What the host calls ----

    static int32_t HandleFormEvent(HostForm form, EventRecord* event, const CountedText255* object,
                                   FormEvent number);
    static void HandleFormAreaEvent(uint32_t* reference, const CountedText255* object, HostRect* bounds,
                                    EventRecord* event);
    static bool HandleModelessEvent(HostForm form, void* event_data);

protected:
    // ---- Hooks. Those with a number in their name stand for the FormEvent of that number. ----

    /// Called before the form opens, and `InitDialog` right after. False ends the dialog, not accepted.
    virtual bool PrepareDialog() { return true; }
    virtual bool InitDialog() { return true; }
    /// Called when the user has clicked an object or changed its value.
    virtual void HandleObjectEvent(const VObjectName&, int16_t /*page*/) {}
    /// Before the event of `kConfirmButton`: takes what has been typed or chosen but not added yet, as the
    /// form's Add button would. False, after the person has been told why, keeps the dialog open.
    virtual bool TakeEntry() { return true; }
    /// Whether the dialog may be accepted; false keeps it running.
    virtual bool CanAccept(const VObjectName&, int16_t /*page*/) { return true; }
    virtual bool CanCancel(const VObjectName&, int16_t /*page*/) { return true; }
    /// Acts on what the user chose. Called after an accepted run, while the form can still be read.
    virtual void ApplyDialog() {}
    /// Called at the end of every run.
    virtual void ExitDialog() {}
    virtual void ModelessClosing() {}
    [[nodiscard]] virtual bool StaysOpen() const { return false; }
    virtual std::unique_ptr<VPlugIn> CreateAreaObject(const VObjectName&, AreaParameters&);

    virtual void DoLoseFocus(const VObjectName&, int16_t /*page*/) {}
    virtual void DoGainFocus(const VObjectName&, int16_t /*page*/) {}
    virtual void DoDataChange(const VObjectName& name, int16_t page) { HandleObjectEvent(name, page); }
    virtual void DoKeystroke(const VObjectName&, int16_t /*page*/, const VKeySwitch&) {}
    virtual void DoAfterKeystroke(const VObjectName&, int16_t /*page*/, const VKeySwitch&) {}
    virtual void DoClick(const VObjectName&, int16_t /*page*/, const VFormClick&) {}
    virtual void DoDoubleClick(const VObjectName&, int16_t /*page*/, VPoint) {}
    virtual bool CanDrop(const VObjectName&, int16_t /*page*/, const VFormDrop&) { return true; }
    virtual void DoDrop(const VObjectName&, int16_t /*page*/, const VFormDrop&) {}

    virtual void DoUndo() {}
    virtual void DoCut() {}
    virtual void DoCopy() {}
    virtual void DoPaste() {}
    virtual void DoClear() {}
    virtual void DoSelectAll() {}

    virtual void DoFormEvent10() {}
    virtual void DoFormEvent11() {}
    virtual void DoFormEvent12() {}
    virtual void DoFormEvent27(int16_t /*page*/) {}
    virtual void DoFormEvent29(int16_t /*page*/) {}
    virtual void DoObjectEvent31(const VObjectName&, int16_t /*page*/) {}
    virtual void DoObjectEvent45(const VObjectName&, int16_t /*page*/) {}
    virtual void DoPointEvent25(const VObjectName&, int16_t /*page*/, const VFormClick&) {}
    virtual bool AcceptsPointEvent46(const VObjectName&, int16_t /*page*/, VPoint) { return true; }

private:
    static bool RunModelessStep(HostForm form, void* event_data);
    static void TakeAreaEvent(uint32_t* reference, const CountedText255& object, HostRect* bounds,
                              EventRecord& event);
    struct AreaDisposer {
        void operator()(VPlugIn* area) const;
    };

    // dial_orbis.cpp
    bool OpenForm(FormMode mode, int16_t standard_window_kind);
    bool OpenAndLoop(FormMode mode);
    void TakeStep(const ServiceRecord& step, bool names_object);
    void End(bool accepted);

    // dialog_events.cpp. These answer whether the call-back is to answer 1.
    bool Dispatch(FormEvent number, const EventRecord& event, const VObjectName& name, int16_t page);
    bool DispatchClick(FormEvent number, const EventRecord& event, const VObjectName& name, int16_t page);
    bool DispatchDrag(FormEvent number, int16_t page);
    bool DispatchMenu(int64_t message);
    [[nodiscard]] VPoint WithinObject(const VObjectName& name, HostPoint in_window) const;

    void CloseAndDelete(Service service);
    [[nodiscard]] static VDialOrbis* FindDialogOfArea(uint32_t reference);

    ICommandOwner* owner_;
    std::string form_name_;
    std::wstring title_;
    std::optional<int16_t> window_kind_;
    VRect frame_;
    mac::Port window_ = nullptr;
    bool open_flag_ = true;
    bool running_ = false;
    bool accepted_ = false;
    bool hidden_ = false;
    bool closing_ = false;
    /// The exception that a hook has thrown while the host was running a step. It ends the dialog once the
    /// host's step has returned.
    std::exception_ptr step_failure_;
    VCommandMgr commands_;
    VShortcutList shortcuts_;
    std::map<uint32_t, std::unique_ptr<VPlugIn, AreaDisposer>> areas_;
};

}  // namespace oldpack
