#pragma once

#include <cstdint>

#include "abi/mac_layer/ports.h"
#include "abi/win32.h"
#include "views/commands/command_id.h"
#include "views/frames/notice.h"

namespace oldpack {

class VCommand;
class VObject;
class VPainter;
class VShortcut;

/// A link of the chain along which controls and menus find their commands and send them: a frame,
/// a menu, a menu bar or a dialog. Each link answers itself or asks the next.
class ICommandOwner {
public:
    /// The command, or the shortcut for it; null when nobody has one.
    [[nodiscard]] virtual VCommand* FindCommand(CommandID id) const = 0;
    [[nodiscard]] virtual const VShortcut* FindShortcut(CommandID id) const = 0;

    /// Sends a command number or a `notice` code up the chain. False when nobody handles it.
    /// An override passes on the codes that it does not handle.
    virtual bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) = 0;

    /// A painter for drawing outside an update, or null: there is none, or it is in use. Only a
    /// call that answered a painter is matched by `EndDraw`; `VDrawScope` sees to that.
    virtual VPainter* BeginDraw() = 0;
    virtual void EndDraw() = 0;

    [[nodiscard]] virtual mac::Port GetPort() const = 0;
    [[nodiscard]] virtual HWND GetNativeWindow() const = 0;

protected:
    ~ICommandOwner() = default;
};

/// Holds an owner's painter for a scope: `if (VDrawScope painter{frame}) painter->...`.
class VDrawScope {
public:
    explicit VDrawScope(ICommandOwner& owner) : owner_(owner), painter_(owner.BeginDraw()) {}
    VDrawScope(const VDrawScope&) = delete;
    VDrawScope& operator=(const VDrawScope&) = delete;
    ~VDrawScope() {
        if (painter_) owner_.EndDraw();
    }

    explicit operator bool() const { return painter_ != nullptr; }
    [[nodiscard]] VPainter* Get() const { return painter_; }
    VPainter& operator*() const { return *painter_; }
    VPainter* operator->() const { return painter_; }

private:
    ICommandOwner& owner_;
    VPainter* painter_;
};

}  // namespace oldpack
