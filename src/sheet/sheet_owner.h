#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "forms/area/plug_in.h"
#include "host/plugin_strings.h"
#include "model/cells/range.h"
#include "sheet/area_command.h"
#include "sheet/content_flags.h"
#include "sheet/turn.h"

class tsCallback;
class tsPicture;
class tsTessera;

/// The area that shows a sheet, as far as the sheet knows it. Whatever needs a dialog, the sheet asks of
/// this.
class tsSheetOwner : public VPlugIn {
public:
    using VPlugIn::VPlugIn;

    /// Null before the content is made.
    [[nodiscard]] tsTessera* GetSheet() const;
    tsSheetOwner* AsSheetArea() override { return this; }
    /// Whether a language command has not ended yet. It may be waiting for a person.
    [[nodiscard]] bool IsBusy() const { return turn_->IsUnderWay(tsActor::kProgram); }
    /// Who acts on the area now. Its sheet has the same.
    [[nodiscard]] const std::shared_ptr<tsTurn>& Turn() const { return turn_; }

    // Area commands.

    /// True when a host method or a built-in routine took the command. `sender` may be null.
    MAY_RUN_HOST virtual bool ExecuteAreaCommand(VObject* sender, CommandID command,
                                                 int32_t parameter = 0) = 0;
    /// Whether a host method takes the command's place now: never when a program runs the command.
    [[nodiscard]] virtual bool HasCommandCallback(CommandID command) const = 0;
    /// Notes that the commands' states are out of date.
    virtual void RequestCommandUpdate() = 0;
    /// Shows or hides one of `area_bar`, if the area has it, and lays the bars out.
    virtual void ShowBar(int16_t bar, bool show) = 0;
    /// Shows or hides the menu bar and its companion, and lays the bars out.
    virtual void ShowMenuToolBar(bool show) = 0;

    // The user.

    /// Lets the user choose the parts of the cells to act on. Nothing when the user cancels.
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<tsContentFlags> AskContentFlags(tsMessage prompt) = 0;
    /// Lets the user choose one of the host's tables. Nothing when the user cancels.
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<int16_t> AskTable(int16_t offered) = 0;
    /// Lets the user change a floating picture of the sheet, which may be gone afterwards.
    MAY_RUN_HOST virtual void EditPicture(tsPicture& picture) = 0;

    // The host.

    /// Has a call-back run after the present event, or after the first later one that finds the area not
    /// busy.
    virtual void QueueCallback(std::unique_ptr<tsCallback> callback) = 0;
    /// Runs the queued call-backs now, unless the area is busy.
    MAY_RUN_HOST virtual void RunQueuedCallbacks() = 0;
    /// Has the host hear at idle time, once the button is up, of a context click in a cell, or in a header,
    /// which has 0 for its other line.
    virtual void NoteContextClick(tsCellPosition cell) = 0;
    virtual void SetHostOptionWord(uint32_t word) = 0;
    /// The options that the host keeps for the area; 0 when it gives none.
    [[nodiscard]] virtual uint32_t GetHostOptionWord() const = 0;
    /// Whether the host lets drags start in the area.
    [[nodiscard]] virtual bool IsDraggable() const = 0;
    /// Applies what the form's designer chose for the area. Answers whether all groups of options were found.
    virtual bool ApplyStoredOptions() = 0;

private:
    const std::shared_ptr<tsTurn> turn_ = std::make_shared<tsTurn>();
};

/// Makes it somebody's turn in an area, and keeps that alive, for a scope. Turns nest. While one of a
/// program's is under way, the area puts off redrawing and queued call-backs.
class StTurn {
public:
    StTurn(tsSheetOwner& area, tsActor actor)
        : use_(area), turn_(*area.Turn()), actor_(actor), former_(std::exchange(turn_.actor_, actor)) {
        ++turn_.DepthOf(actor);
    }
    StTurn(const StTurn&) = delete;
    StTurn& operator=(const StTurn&) = delete;
    ~StTurn() {
        --turn_.DepthOf(actor_);
        turn_.actor_ = former_;
    }

private:
    VPlugIn::Use use_;
    tsTurn& turn_;
    tsActor actor_;
    tsActor former_;
};
