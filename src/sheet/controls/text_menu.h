#pragma once

#include <span>

#include "core/framework.h"
#include "values/strings/text.h"
#include "views/menus/text_menu.h"

/// A menu of plain texts, which keeps the one that is chosen. `tsColumnTextPopup` opens it.
class tsTextMenu final : public VTextMenu {
public:
    /// The first text that equals `checked` has a check mark.
    tsTextMenu(ICommandOwner* owner, std::span<const VText> texts, const VString& checked);

    /// The text that has been chosen; empty without a choice.
    [[nodiscard]] const VText& GetChosenText() const { return chosen_; }

    /// All entries share one command.
    [[nodiscard]] VCommand* FindCommand(CommandID) const override { return command_.get(); }
    void SelectItem(MenuItemNumber number) override;

private:
    std::unique_ptr<VCommand> command_;
    VText chosen_;
};
