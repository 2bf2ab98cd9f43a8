#pragma once

#include <memory>

#include "views/windows/message.h"
#include "views/windows/window.h"

namespace oldpack {

class VToolBar;

/// Shows the copy of a floating bar, and passes the copy's notices to the bar itself.
///
/// The window's events come in the process of the dock view's floater task. Commands must run in the bar's
/// own process, so they wait here until the bar takes them in its idle time.
class VToolBarWindow : public VWindow {
public:
    explicit VToolBarWindow(VToolBar& model);

    [[nodiscard]] VToolBar* GetBar() const { return model_; }
    [[nodiscard]] static bool IsForwardedCode(int32_t code);
    /// The notice that waits for its reply, or null.
    [[nodiscard]] std::shared_ptr<VMessage> TakePendingMessage() { return std::move(pending_); }
    /// Ends the wait of a notice, and runs no more commands.
    void Disconnect() { connected_ = false; }

    [[nodiscard]] const VShortcut* FindShortcut(CommandID id) const override;
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    bool DispatchClick(VClic& click) override;

private:
    [[nodiscard]] bool MustCarry(int32_t code) const;
    bool Carry(VObject* sender, int32_t code, VNoticeArgument argument);

    VWeakRef<VToolBar> model_;
    std::shared_ptr<VMessage> pending_;
    bool carrying_ = false;
    bool connected_ = true;
};

}  // namespace oldpack
