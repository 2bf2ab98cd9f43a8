#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "core/listed_scope.h"
#include "sheet/content/cell_moves.h"

class tsCellData;
class tsTessera;

/// The contents that an Undo or a Redo puts back. The host hears of them when all are back, as its method may
/// read the others, or save the document and open it again.
///
/// A method that hears of an article fills in its price. It must not do so over the price that has just come
/// back with the article, which nobody could get again. Nor over one that has stayed, as the history keeps
/// nothing of the answer. So what it writes over those is left out. It may correct the cell that it hears of,
/// fill blank ones that the step has not changed, and replace what a program has written beside the step: a
/// total that leaves no record is as the last answer has left it.
///
/// What comes back fits the rest of the sheet unless a program has changed cells meanwhile that no Undo takes
/// back. Then a total may be wrong, and the method may write over all but what a person had entered.
class StPutBackCells : public StListed<StPutBackCells> {
public:
    explicit StPutBackCells(tsTessera& sheet) : sheet_(sheet), moves_(std::make_shared<StCellMoves>(sheet)) {}

    /// False when the host has to hear of the cell at once.
    [[nodiscard]] static bool Add(const tsTessera& sheet, tsCellPosition cell);
    /// Who has made the record that puts back the next ones.
    void SetPersons(bool is_persons) { is_persons_ = is_persons; }
    /// Whether the cell is to keep what it holds from what a method is about to write in answer.
    [[nodiscard]] static bool Keep(const tsTessera& sheet, tsCellPosition cell);
    /// The same for a command that can be undone. If it writes over something older than the history, the
    /// next Undo brings that back: it may be a person's.
    [[nodiscard]] static bool KeepOrRecord(tsTessera& sheet, tsCellPosition cell, tsCellData* content);
    /// Has the host hear of the cells once the step is in the history again, and the linked lists have their
    /// present rows.
    void TellHostLater();

private:
    [[nodiscard]] static StPutBackCells* Find(const tsTessera& sheet);
    /// Those that a method is answering. Null for none.
    [[nodiscard]] static StPutBackCells* FindAnswered(const tsTessera& sheet);
    /// Its methods may close the sheet or open another document.
    void TellHost();
    [[nodiscard]] bool MayReplace(tsCellPosition cell);
    /// The cells that somebody has written into, and whether they hold what a person has entered.
    [[nodiscard]] std::map<tsCellPosition, bool>& Written();

    struct Added {
        tsCellPosition cell;
        size_t move_count;  ///< The moves before that.
        bool is_persons;
    };

    tsTessera& sheet_;
    std::shared_ptr<const StCellMoves> moves_;
    std::vector<Added> added_;
    std::set<tsCellPosition> cells_;    ///< Where they are as the host begins to hear of them.
    std::set<tsCellPosition> persons_;  ///< Those among them that a person had changed.
    bool is_persons_ = false;
    tsCellPosition told_ = kNoCell;  ///< The one of which the host hears now.
    bool fit_together_ = true;
    /// Those over which the method may write then. Found when it first does.
    std::optional<std::set<tsCellPosition>> replaceable_;
    /// Found like the others.
    std::optional<std::map<tsCellPosition, bool>> written_;
};
