// Every command and key that a person has, on a sheet with locked and hidden cells, frozen titles, notes
// beside and below a linked list, and a text at the sheet's edge. Whoever adds a command need not think of
// any of these here: it is tried like the others.

#include <array>
#include <functional>
#include <set>
#include <sstream>

#include "abi/command_table.h"
#include "commands/dispatcher.h"
#include "core/is_one_of.h"
#include "devhost/services/variables.h"
#include "host/engine/engine.h"
#include "model/cells/cell_names.h"
#include "model/language_error.h"
#include "model/styles/display_format.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/paste_text.h"
#include "sheet/gate/locks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/bound_cell.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/printing/sheet_printing.h"
#include "support/area_dialog_test.h"
#include "support/sample_database.h"
#include "support/saved_document.h"
#include "views/grid/a1_notation.h"
#include "views/input/key_switch.h"

namespace {

using namespace area_command;
using devhost::Value;

constexpr const wchar_t* kName = L"Rate";
// The name of a host variable, and the text that is entered in the cell above the one showing it.
// The text could turn the variable into another kind: 90210 reads as a number, while the postal
// code is a text.
constexpr std::pair<const wchar_t*, const wchar_t*> kBound[] = {
    {L"post", L"90210"}, {L"price", L"30"}, {L"due", L"3/6/2026"}, {L"start", L"9:30"}, {L"file", L"5"}};
// Each note ends with the value of the linked record beside it, which is how
// AreNotesBesideTheirRecords tells whether they have been parted.
constexpr const wchar_t* kNotes[] = {L"note 11", L"note 22", L"note 33"};

/// Commands that open files or the host's own dialogs, print, or leave the sheet alone by their nature.
bool IsOutOfScope(CommandID command) {
    // The numbers between the host's Edit commands and the sheet's own are left out. Both ends,
    // kSelectAll and kAlignment, are tried.
    return command == 0 || (command > command_id::kSelectAll && command < kAlignment) ||
           (command >= kNewDocument && command <= kExport) || (command >= kPageSetup && command <= kPrint) ||
           command == kImportReport || command == kPastePictureField || command == kLinkRecords;
}

/// What they are there for: a program that locks cells for good forbids them.
bool TakesLocksOff(CommandID command) {
    return command == kUnlockCells || command == kShowContents || command == kCellStyle ||
           command == kDefaultStyles || command == kUnfreezePanes;
}

// The fixture notes what an untouched sheet guards and holds, and the tests compare against that.
// A Trial is one sheet in an area of its own. A test makes a new one for each attempt, so no
// command meets what another has left. The usual path is to select, announce the dialogs, run the
// command, forget the dialogs that did not open, and then look at the cells.
class EveryWayToEdit : public DialogTest {
protected:
    /// One sheet, whose last undo step is the entry of a cell that the program has locked since.
    class Trial {
    public:
        // The order matters. Texts are entered before the locks that would keep them out, the free
        // text is copied so that Paste has something to paste, and E4 is entered last, so that
        // Undo has a locked cell to change.
        Trial() {
            sheet_.SetColumnCount(12);
            sheet_.SetRowCount(14);
            // The list fills column B from row 3. Its three records reach row 5, with the notes
            // beside them in column C.
            sheet_.Links().AttachColumns(3, 0, {std::make_shared<tsLinkedArrayColumn>(2, VText(L"sizes"))});
            for (int32_t row = 0; row < 3; ++row) Enter({3, 3 + row}, kNotes[row]);
            for (const auto& [cell, text] : std::initializer_list<std::pair<const wchar_t*, const wchar_t*>>{
                     {L"A1", L"title one"},
                     {L"E1", L"title two"},
                     {L"C8", L"below the notes"},
                     {L"B9", L"below the list"},
                     {L"H9", L"free text"},
                     {L"F4", L"hidden text"},
                     {L"J12", L"more locked text"},
                     {L"E5", L"=\"locked \"&\"result\""},
                     {L"E4", L"draft"}})
                Enter(At(cell), text);
            Enter(sheet_.GetGridEnd(), L"text at the edge");
            SelectRange(Block(L"H9"));
            CopySelection(sheet_);
            sheet_.AddCellName(At(L"E4"), VText(kName));
            // Replaces the "draft" entered above. Undo would bring that back, although the cell is
            // locked from the next line on.
            Enter(At(L"E4"), L"locked text");
            sheet_.ApplyStyle(Block(L"E4:E5"), {.locked = tsFlag::kOn});
            sheet_.ApplyStyle(Block(L"I11:L13"), {.locked = tsFlag::kOn});
            sheet_.ApplyStyle(Block(L"F4"), {.hidden = tsFlag::kOn});
            FreezeTitles();
        }

        void SelectRange(const tsRange& range, SelectionChange change = SelectionChange::kReplace) {
            // The current cell is taken from the part of the range below the frozen titles. For
            // column E this is E2, not the title in E1.
            const tsCellPosition current = tsLocks(sheet_).WithoutTitles(range).TopLeft();
            sheet_.SetSelection(range, change, current, RedrawMode::kNone);
            // Run asks whether a command is enabled, and without this it would get the answer for
            // the former selection.
            area_->UpdateCommands();
        }
        void Run(CommandID command) {
            // A disabled command is passed over, as a person could not choose it. The sheet then
            // stays as it was, which the tests have to allow for.
            if (area_->IsCommandEnabled(command)) area_->ExecuteAreaCommand(nullptr, command, 0);
            // A command may leave a cell open for typing. Its text counts only once it is stored.
            sheet_.StoreEntry();
        }
        /// As a method of the host does for one of its own menus.
        void RunFromHostsMenu(CommandID command) {
            // The arguments are handed over by address, so both variables must live until the call
            // returns. Nothing asks here whether the command is enabled: the command itself has to
            // refuse what a lock forbids.
            auto area = static_cast<int32_t>(area_->GetAreaReference());
            int32_t number = command;
            void* arguments[] = {&area, &number};
            DispatchCommand(CommandNumber("RunAreaCommand"), arguments, nullptr);
            sheet_.StoreEntry();
        }
        void Press(const std::vector<VKeySwitch>& keys) {
            for (VKeySwitch key : keys) sheet_.KeyDown(key);
            sheet_.StoreEntry();
        }
        /// Not through the area, as from the host's own menu.
        void Edit(CommandID command) { sheet_.Notify(nullptr, command); }
        // Goes straight to the undo manager, so it does not depend on the Undo command being
        // enabled.
        void Undo() { sheet_.UndoMgr().Undo(); }
        void TakeLocksOff() {
            // Sets both flags to off instead of unset, as an unset flag would let the default
            // style decide.
            sheet_.ApplyStyle(tsRange::WholeSheet(), {.locked = tsFlag::kOff, .hidden = tsFlag::kOff});
            sheet_.SetFrozen(false);
        }
        void FreezeTitles() {
            sheet_.SetFrozen(true);
            sheet_.SetFreezeOption(true);
            // One frozen row, which is why GetGuarded takes the cells of row 1 for titles.
            sheet_.Settings().frozen[Axis::kRows].count = 1;
        }
        void LockAll() { sheet_.ApplyStyle(tsRange::WholeSheet(), {.locked = tsFlag::kOn}); }
        void ForbidToTakeLocksOff() {
            for (CommandID command = 0; command <= kLast; ++command) {
                if (::TakesLocksOff(command)) sheet_.SetAreaCommandAllowed(command, false);
            }
        }
        /// A program does, whatever is selected.
        void HideRows(int32_t first, int32_t last) {
            for (int32_t row = first; row <= last; ++row)
                sheet_.ShowLine(Axis::kRows, row, false, tsFrozenLayout::kUpdate);
        }
        /// Which only a program can do.
        void LeaveDefaultLockUnset() {
            tsCellStyle style = sheet_.Styles().default_cell;
            // Neither locked nor open, the third state of the flag. The style is changed in a copy
            // and then set as a whole.
            style.locked = tsFlag::kNotSet;
            sheet_.SetStyleSheetStyle(kStyleIdDefaultCell, style);
        }
        /// As in a form that others fill in.
        void LockAllBut(const tsRange& range) {
            tsCellStyle style = sheet_.Styles().default_cell;
            // The default locks and hides what has no style of its own, so the range below must
            // have both flags set to off, not merely left unset.
            style.locked = style.hidden = tsFlag::kOn;
            sheet_.SetStyleSheetStyle(kStyleIdDefaultCell, style);
            sheet_.ApplyStyle(range, {.locked = tsFlag::kOff, .hidden = tsFlag::kOff});
        }
        [[nodiscard]] bool IsOpen(tsCellPosition cell) const {
            const tsCellStyle style = sheet_.GetCellStyle(cell);
            // Both flags must be off. A flag that is not set does not count as open.
            return style.locked == tsFlag::kOff && style.hidden == tsFlag::kOff;
        }
        /// With more to select from before, and a cell selected where that is allowed.
        void Limit(SelectionKind mode) {
            // The saved selection and the print area are made while the whole sheet may still be
            // selected. A command that brings one of them back would then select more than the
            // mode allows.
            SelectRange(tsRange::WholeSheet());
            sheet_.SaveSelection();
            sheet_.Printing().SetPrintAreaFromSelection();
            sheet_.Options().selection_mode = mode;
            if (mode == SelectionKind::kNothing) {
                sheet_.DeselectAll(kNoCell, RedrawMode::kNone);
            } else {
                SelectRange(Block(L"H9"));
            }
        }
        /// All of the document, what is selected, and what Undo and Redo would do next.
        [[nodiscard]] std::wstring GetState() {
            std::wstringstream state;
            state << sheet_.GetUndoText() << L", " << sheet_.GetRedoText() << L"; ";
            const tsCellPosition current = sheet_.GetCurrentCell();
            state << MakeCellName(current) << L" in";
            for (const tsRange& range : sheet_.GetSelection())
                state << L' ' << MakeCellName(range.TopLeft()) << L':' << MakeCellName(range.BottomRight());
            for (const auto& [cell, text] : GetTexts()) state << L", " << MakeCellName(cell) << L' ' << text;
            const Bytes document = Body(Saved(sheet_));
            state << L"; "
                  << std::hash<std::string_view>()(
                         {reinterpret_cast<const char*>(document.data()), document.size()});
            return state.str();
        }
        /// Single cells of each kind that show the host's data, below what these could become.
        void BindCells() {
            // The locks go first, as the entries below need open cells.
            TakeLocksOff();
            // Starts in column H: "90210" goes to H7 and the variable post to H8. The column is
            // advanced in the second call, so the last pair ends in L7 and L8.
            for (int32_t column = 8; const auto& [name, above] : kBound) {
                Enter({column, 7}, above);
                sheet_.SetVariableCell({column++, 8}, VText(name));
            }
            // The next step to undo is then the one that the test itself makes.
            sheet_.UndoMgr().Clear();
        }
        void Copy(std::wstring_view range) {
            SelectRange(Block(range));
            CopySelection(sheet_);
        }
        [[nodiscard]] std::vector<std::wstring> GetBindings() {
            std::vector<std::wstring> bindings;
            for (const tsBoundCell* bound : sheet_.Links().GetBoundCells())
                bindings.push_back(bound->GetLinkName().ToWide());
            // Sorted, so that a change in the order of the bound cells alone does not count as a
            // difference.
            std::ranges::sort(bindings);
            return bindings;
        }
        [[nodiscard]] SelectionKind GetSelected() const { return sheet_.ClassifySelection(); }
        tsPlugIn& Area() { return *area_; }

        /// Where all is, and what is locked or hidden there.
        [[nodiscard]] std::vector<std::wstring> GetCells() {
            std::vector<std::wstring> cells;
            for (const auto& [cell, text] : GetTexts())
                cells.push_back(MakeCellName(cell) + (IsOpen(cell) ? L" " : L" guarded: ") + text);
            // For example "E4 guarded: locked text", so a cell that moves, changes or loses its
            // lock shows in a comparison.
            return cells;
        }
        /// What the locked, hidden and frozen cells hold.
        [[nodiscard]] std::multiset<std::wstring> GetGuarded() {
            // Leaves out where the cells are: one that moves along with its lock is still guarded.
            // A cell may count several times. E4 gives "locked: locked text" and, for its name,
            // "Ratelocked text".
            std::multiset<std::wstring> guarded;
            for (const auto& [cell, text] : GetTexts()) {
                const tsCellStyle style = sheet_.GetCellStyle(cell);
                if (style.locked == tsFlag::kOn) guarded.insert(L"locked: " + text);
                if (style.hidden == tsFlag::kOn) guarded.insert(L"hidden: " + text);
                if (cell.row == 1) guarded.insert(L"title: " + text);
                // The name has to stay with its text. If it passes to another cell, this entry is
                // missing or has other words.
                if (sheet_.CellNames().FindCellByName(VText(kName)) == cell) guarded.insert(kName + text);
            }
            return guarded;
        }
        /// All that was typed and can be seen.
        [[nodiscard]] std::multiset<std::wstring> GetTyped() {
            // A multiset counts equal texts. A second copy does no harm, but two cells that become
            // one are noticed.
            std::multiset<std::wstring> typed;
            for (const auto& [cell, text] : GetTexts()) typed.insert(text);
            return typed;
        }
        [[nodiscard]] bool AreNotesBesideTheirRecords() {
            for (const auto& [cell, text] : GetTexts()) {
                const tsCellPosition record{sheet_.GetLinkedExtent().left, cell.row};
                // For "note 22" the part from the fifth character on is "22", which must be the
                // record in the same row. Notes in rows without a record are not judged.
                if (text.starts_with(L"note ") && sheet_.IsLinkedCell(record) &&
                    text.substr(5) != sheet_.GetCellText(record).ToWide())
                    return false;
            }
            return true;
        }

    private:
        void Enter(tsCellPosition cell, std::wstring_view text) {
            SelectRange(tsRange::OfCell(cell));
            PasteText(sheet_, text);
        }
        [[nodiscard]] std::vector<std::pair<tsCellPosition, std::wstring>> GetTexts() {
            std::vector<std::pair<tsCellPosition, std::wstring>> texts;
            for (const auto [cell, data] : sheet_.AllCells()) {
                // Linked cells show the host's data, not what a person typed, and would blur the
                // comparison.
                if (data->IsEmpty() || sheet_.IsLinkedCell(cell)) continue;
                const std::unique_ptr<VValue> content = sheet_.GetCellContentValue(cell);
                if (content) texts.emplace_back(cell, TextToEdit(*content).ToWide());
            }
            return texts;
        }

        OffScreenArea area_;
        // Must stay below the area, since members are initialized in the order of their
        // declaration and this one refers into it.
        tsTessera& sheet_ = area_.Sheet();
    };

    EveryWayToEdit() {
        // The variables must be there before the first trial, which links its list to sizes.
        variables_.Set(L"sizes", Value::RealArray({11, 22, 33}));
        variables_.Set(L"more", Value::RealArray({1, 2, 3}));
        variables_.Set(L"total", Value::Real(66));
        // Each question is answered with yes, so that a warning alone does not protect the cells.
        alerts_.GetUser().confirm = [](const std::wstring&) { return true; };
        // What to compare with is read from a sheet that no command has touched, so it follows
        // from whatever the constructor of Trial enters.
        Trial untouched;
        guarded_ = untouched.GetGuarded();
        typed_ = untouched.GetTyped();
    }
    ~EveryWayToEdit() override {
        // The variables and the alerts belong to the host, which the next test uses too.
        alerts_.GetUser() = {};
        alerts_.TakeShown();
        variables_.Clear();
    }

    /// Announces the dialogs, each confirmed with what would do the most damage.
    void ExpectDialogs(const wchar_t* direction) {
        for (const wchar_t* form : {L"TSClipBoard", L"TSSort"}) Expect(form).Click(L"bOK");
        for (const wchar_t* form : {L"TSInsertCells", L"TSDeleteCells"})
            Expect(form).Click(direction).Click(L"bOK");
        // Most of the texts contain "text", the locked and hidden ones too, so replacing it
        // throughout would change them if nothing held it back.
        Expect(L"TSReplace")
            .Type(L"vToFind", L"text")
            .Type(L"vReplaceBy", L"nothing")
            .Click(L"r2")
            .Click(L"bReplaceAll")
            .Escape();
        Expect(L"TSLinkedCells").Click(L"t2").Type(L"vVarName", L"total").Click(L"bAdd").Click(L"bOK");
        Expect(L"TSLinkedColumns").Type(L"vVarName", L"more").Click(L"bAdd").Click(L"bOK");
        // Gives the name of E4 to whatever cell is selected, which would take it from the locked
        // one.
        Expect(L"TSCellName").Type(L"vName", kName).Click(L"bOK").Escape();
        // Two rows and two columns would cut off nearly all that has been entered.
        Expect(L"TSPrefs").Type(L"vRowCount", L"2").Type(L"vColCount", L"2").Click(L"bOK");
    }
    void ForgetDialogs() {
        forms_.GiveUpExpected();
        forms_.TakeReports();
    }

    using Act = std::function<void(Trial&)>;
    using Texts = std::multiset<std::wstring>;

    /// Acts on many selections, each in a new sheet, which `judge` gets then.
    void ForEachSelection(const Act& act, const Act& judge) {
        // In turn: a locked cell, a hidden one, a title, a note, a free cell, a block partly
        // within the locked one, a block around the locked and hidden cells, the list with its
        // notes, a row, a column and the whole sheet.
        for (const tsRange& range :
             {Block(L"E4"), Block(L"F4"), Block(L"E1"), Block(L"C4"), Block(L"H9"), Block(L"J10:K13"),
              Block(L"D2:G8"), Block(L"A3:D5"), tsRange::OfLines(Axis::kRows, 4, 4),
              tsRange::OfLines(Axis::kColumns, 5, 5), tsRange::WholeSheet()}) {
            for (const bool and_another : {false, true}) {
                // A second range is added to the five single cells and to one block. With the
                // eleven plain selections this makes 17 trials for an act.
                if (and_another && !range.IsSingleCell() && range != Block(L"D2:G8")) continue;
                std::wstringstream name;
                name << range.left << L',' << range.top << L" to " << range.right << L',' << range.bottom;
                SCOPED_TRACE(testing::PrintToString(name.str()) + (and_another ? " and another" : ""));
                Trial trial;
                trial.SelectRange(range);
                if (and_another) trial.SelectRange(Block(L"H11"), SelectionChange::kAdd);
                // The direction changes with the second range, so that single cells and the block
                // are tried both ways.
                ExpectDialogs(and_another ? L"r2" : L"r1");
                act(trial);
                ForgetDialogs();
                judge(trial);
            }
        }
    }

    // Both sides must be sorted, as multisets are. A text that occurs twice in the second must
    // occur twice in the first.
    static bool Includes(const Texts& all, const Texts& some) { return std::ranges::includes(all, some); }

    void ExpectNothingIsLost(const Act& act) {
        ForEachSelection(act, [this](Trial& trial) {
            // Guarded cells are judged before anything is undone. That Undo could bring them back
            // is no excuse.
            EXPECT_TRUE(Includes(trial.GetGuarded(), guarded_)) << testing::PrintToString(trial.GetGuarded());
            EXPECT_TRUE(trial.AreNotesBesideTheirRecords());
            // What was typed in open cells may be gone, as after Clear, provided that a single
            // Undo brings it back.
            if (Includes(trial.GetTyped(), typed_)) return;
            trial.Undo();
            EXPECT_TRUE(Includes(trial.GetTyped(), typed_)) << testing::PrintToString(trial.GetTyped());
        });
    }

    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
    Texts guarded_;
    Texts typed_;
};

TEST_F(EveryWayToEdit, KeepsWhatAPersonMayNotChange) {
    for (CommandID command = 0; command <= kLast; ++command) {
        if (IsOutOfScope(command) || TakesLocksOff(command)) continue;
        SCOPED_TRACE(command);
        ExpectNothingIsLost([command](Trial& trial) { trial.Run(command); });
    }
    const VKeySwitch x(L'x', key::kNone);
    const VKeySwitch enter(0, key::kReturn);
    for (const KeyCode code : {key::kDelete, key::kBackspace, key::kEnter}) {
        SCOPED_TRACE(code);
        // The first key may empty the cells or open one for typing. The letter and Return then try
        // to put something in their place.
        ExpectNothingIsLost([&](Trial& trial) { trial.Press({VKeySwitch(0, code), x, enter}); });
    }
    ExpectNothingIsLost([&](Trial& trial) { trial.Press({x, enter}); });
}

/// A program is free of the first two, and its locks are not undone. It cannot run the others.
bool DiffersForAProgram(CommandID command) {
    return command == command_id::kSelectAll || command == command_id::kUndo ||
           (command >= kHideContents && command <= kUnlockCells) ||
           IsOneOf(command, {kAlignment, kNumberFormat, kDisplayFormat});
}

// The host's data keep their kinds, or a postal code becomes a number and then takes no other code.
TEST_F(EveryWayToEdit, CanBeUndoneInCellsThatShowTheHostsData) {
    // The variables are shared by all trials, and a command may write to them through the cells,
    // so they are set anew for each.
    const auto reset = [this] {
        constexpr uint8_t kBytes[] = {1, 2, 3};
        variables_.Set(L"post", Value::Text(L"LS1 4AB"));
        variables_.Set(L"price", Value::Real(24.5));
        variables_.Set(L"due", Value::Date({5, 3, 2024}));
        variables_.Set(L"start", Value::Time(60));
        variables_.Set(L"file", Value::Blob(kBytes));
    };
    // The bytes are compared along with the kind, since a value can change while its kind stays.
    const auto host_data = [this] {
        std::vector<std::pair<HostKind, std::string>> data;
        for (const auto& [name, above] : kBound)
            data.emplace_back(variables_.At(name).Kind(),
                              BytesOf(gEngine->GetVariableValue(VText(name), VariableScope::kProcess).get()));
        return data;
    };
    const auto kinds = [](const auto& data) {
        std::vector<HostKind> all;
        for (const auto& [kind, bytes] : data) all.push_back(kind);
        return all;
    };
    const auto try_on = [&](const char* name, const tsRange& selected, const wchar_t* copied,
                            const Act& act) {
        SCOPED_TRACE(testing::PrintToString(selected) + name + testing::PrintToString(copied));
        reset();
        Trial trial;
        trial.BindCells();
        trial.Copy(copied);
        trial.SelectRange(selected);
        // Taken three times: before the act, after it, and again after Undo and Redo. The
        // variables are part of it, so Undo must restore the host's data as well as the cells.
        const auto state = [&] { return std::tuple(trial.GetCells(), trial.GetBindings(), host_data()); };
        const auto before = state();
        ExpectDialogs(L"r2");
        act(trial);
        ForgetDialogs();
        const auto after = state();
        // Checked before Undo, as the kinds must hold even while the change stands.
        EXPECT_EQ(kinds(std::get<2>(after)), kinds(std::get<2>(before)));
        // An act that has changed nothing has left no step to take back.
        if (after == before) return;
        trial.Undo();
        EXPECT_EQ(state(), before);
        trial.Edit(command_id::kRedo);
        // Redo must lead to exactly the same state, the host's data included.
        EXPECT_EQ(state(), after);
    };
    // The bound cells with the texts above them, with the row below, alone, a single one, their
    // whole row, and a whole column through one of them.
    const tsRange ranges[] = {Block(L"H7:L8"),
                              Block(L"H8:L9"),
                              Block(L"H8:L8"),
                              Block(L"H8"),
                              tsRange::OfLines(Axis::kRows, 8, 8),
                              tsRange::OfLines(Axis::kColumns, 9, 9)};
    for (CommandID command = 0; command <= kLast; ++command) {
        if (IsOutOfScope(command) || DiffersForAProgram(command)) continue;
        const bool pastes = command == command_id::kPaste || command == kPasteSpecial;
        for (const tsRange& range : ranges) {
            // Texts, bound cells, one free text and an empty cell. Pasting the empty one would
            // clear the host's data.
            for (const wchar_t* copied : {L"H7:L7", L"H8:L8", L"H9", L"A14"}) {
                // Other commands do not depend on what was copied, so one round is enough for
                // them. Comparing as a view compares the letters, where two pointers would compare
                // addresses.
                if (!pastes && copied != std::wstring_view(L"H9")) continue;
                SCOPED_TRACE(command);
                try_on("menu", range, copied, [&](Trial& trial) { trial.Run(command); });
                try_on("host's menu", range, copied, [&](Trial& trial) { trial.RunFromHostsMenu(command); });
            }
        }
    }
    try_on("move", Block(L"H7:L7"), L"H9", [](Trial& trial) {
        // A move takes its target from the range added last, here the start of the bound cells,
        // which the texts from row 7 would then overwrite.
        trial.SelectRange(Block(L"H8"), SelectionChange::kAdd);
        trial.Run(kMoveCells);
    });
    for (const KeyCode key : {key::kDelete, key::kBackspace, key::kEnter}) {
        try_on("keys", Block(L"H8:L8"), L"H9", [&](Trial& trial) {
            trial.Press({VKeySwitch(0, key), VKeySwitch(L'7', key::kNone), VKeySwitch(0, key::kReturn)});
        });
    }
}

// For typing as for Delete and Fill.
TEST_F(EveryWayToEdit, TakesALockThatIsNotSetForOne) {
    // Typing, Delete and Fill Down. The last would copy the empty H8 over the free text in H9.
    for (const Act& act : {Act([](Trial& trial) { trial.Press({VKeySwitch(L'x', key::kNone)}); }),
                           Act([](Trial& trial) { trial.Press({VKeySwitch(0, key::kDelete)}); }),
                           Act([](Trial& trial) { trial.Run(kFillDown); })}) {
        Trial trial;
        trial.LeaveDefaultLockUnset();
        trial.SelectRange(Block(L"H8:H9"));
        act(trial);
        // Once more with the single cell, as a block and a cell may be refused in different
        // places.
        trial.SelectRange(Block(L"H9"));
        act(trial);
        // Equal, not merely included: the typed x must not have got in either.
        EXPECT_EQ(trial.GetTyped(), typed_);
    }
}

// Whoever cuts, moves or restyles what they have entered in a form could not enter it again, nor correct it.
TEST_F(EveryWayToEdit, LeavesOpenCellsOpen) {
    for (CommandID command = 0; command <= kLast; ++command) {
        // These two close cells by their purpose. The commands that take locks off are tried,
        // since they must not close one.
        if (IsOutOfScope(command) || command == kLockCells || command == kHideContents) continue;
        for (const bool is_block : {false, true}) {
            Trial trial;
            // Seven open cells in a sheet that is otherwise locked and hidden. Whatever H9 gets
            // from outside them would close it.
            trial.LockAllBut(Block(L"H8:H14"));
            trial.SelectRange(is_block ? Block(L"H8:H9") : Block(L"H9"));
            // The target lies within the open cells too, so the move can go ahead and leave H9
            // behind.
            if (command == kMoveCells) trial.SelectRange(Block(L"H12"), SelectionChange::kAdd);
            ExpectDialogs(L"r2");
            trial.Run(command);
            ForgetDialogs();
            EXPECT_TRUE(trial.IsOpen(At(L"H9"))) << command;
            trial.Undo();
            // Undo restores styles as well, and must not put back a closed one.
            EXPECT_TRUE(trial.IsOpen(At(L"H9"))) << command;
        }
    }
}

TEST_F(EveryWayToEdit, SelectsNoMoreThanAPersonMay) {
    for (const SelectionKind mode : {SelectionKind::kNothing, SelectionKind::kOneCell}) {
        for (CommandID command = 0; command <= kLast; ++command) {
            // Selecting the print area is out of scope elsewhere, but here it could select the
            // whole sheet, which Limit has made the print area.
            if (IsOutOfScope(command) && command != kSelectPrintArea) continue;
            Trial trial;
            trial.Limit(mode);
            ExpectDialogs(L"r1");
            // This dialog can select the cells that it finds, and "text" is in several of them.
            Expect(L"TSSearch").Type(L"vToFind", L"text").Click(L"r2").Click(L"bSelect").Escape();
            trial.Run(command);
            ForgetDialogs();
            EXPECT_EQ(trial.GetSelected(), mode) << command;
        }
        // The host's own Edit commands once more, sent to the sheet directly and so without asking
        // whether they are enabled.
        for (CommandID command = command_id::kUndo; command <= command_id::kSelectAll; ++command) {
            Trial trial;
            trial.Limit(mode);
            ExpectDialogs(L"r1");
            trial.Edit(command);
            ForgetDialogs();
            EXPECT_EQ(trial.GetSelected(), mode) << command;
        }
        Trial trial;
        trial.Limit(mode);
        // Control and End move to another cell, which must not select one where nothing may be
        // selected.
        trial.Press({VKeySwitch(0, key::kEnd, {.control = true})});
        EXPECT_EQ(trial.GetSelected(), mode);
    }
}

// Most hosts hide this sheet's menus, and run its commands from their own. Only locks do not stop them.
TEST_F(EveryWayToEdit, DoesTheSameFromTheHostsMenu) {
    // A sheet to compare on: its name for the message, the selection, and what is done to it
    // afterwards. The functions capture nothing, so a plain pointer can hold them.
    struct Sheet {
        const char* name;
        tsRange selected;
        void (*prepare)(Trial&);
    };
    const auto open = [](Trial& trial) { trial.TakeLocksOff(); };
    const auto freeze = [](Trial& trial) { trial.TakeLocksOff(), trial.FreezeTitles(); };
    // Hides the rows of the selection, which is why the range is selected before a sheet is
    // prepared.
    const auto hide = [](Trial& trial) { trial.TakeLocksOff(), trial.Run(kHideRows); };
    const auto hide_by_program = [](Trial& trial) { trial.TakeLocksOff(), trial.HideRows(8, 10); };
    const Sheet sheets[] = {
        {"open", Block(L"H9"), open},
        {"open, with a row selected", tsRange::OfLines(Axis::kRows, 9, 9), open},
        {"titled, with a column selected", tsRange::OfLines(Axis::kColumns, 8, 8), freeze},
        {"linked", Block(L"A3:D5"), open},
        {"linked down to its last record", Block(L"B5:B7"), open},
        {"locked", Block(L"J10:K13"), [](Trial&) {}},
        {"hidden by Hide Rows", Block(L"H8:J10"), hide},
        {"hidden by a program", Block(L"H9"), hide_by_program},
        {"hidden in part", Block(L"H9:J13"), hide_by_program},
    };
    for (CommandID command = 0; command <= kLast; ++command) {
        if (IsOutOfScope(command) || DiffersForAProgram(command)) continue;
        for (const auto& [name, selected, prepare] : sheets) {
            std::wstring before;
            // Index 0 holds the run from the sheet's own menu, index 1 the one from the host's.
            // Each has three states: after the command, after Undo and after Redo.
            std::array<std::vector<std::wstring>, 2> states;
            for (const bool is_hosts : {false, true}) {
                Trial trial;
                trial.SelectRange(selected);
                prepare(trial);
                // The preparation may have changed the locks, and with them the commands that are
                // enabled.
                trial.Area().UpdateCommands();
                before = trial.GetState();
                ExpectDialogs(L"r2");
                is_hosts ? trial.RunFromHostsMenu(command) : trial.Run(command);
                ForgetDialogs();
                states[is_hosts].push_back(trial.GetState());
                for (const CommandID back : {command_id::kUndo, command_id::kRedo}) {
                    trial.Edit(back);
                    states[is_hosts].push_back(trial.GetState());
                }
            }
            // Replace only passes over locked cells.
            const bool is_stopped = states[0].front() == before || command == kReplaceAgain;
            if (is_stopped && name == std::string_view("locked")) continue;
            EXPECT_EQ(testing::PrintToString(states[1]), testing::PrintToString(states[0]))
                << command << " on a sheet that is " << name;
        }
    }
}

// What the host's menu has done is the person's own step, and half of it would be worse than none. What has
// been locked since stays.
TEST_F(EveryWayToEdit, TakesBackWhatTheHostsMenuHasDonePastALock) {
    // A block partly within the locked cells, and the single locked cell with the name.
    for (const tsRange& selected : {Block(L"J10:K13"), Block(L"E4")}) {
        for (CommandID command = 0; command <= kLast; ++command) {
            if (IsOutOfScope(command) || DiffersForAProgram(command) || command == kStyleSheet) continue;
            SCOPED_TRACE(command);
            Trial trial;
            trial.SelectRange(selected);
            if (command == kMoveCells) trial.SelectRange(Block(L"H12"), SelectionChange::kAdd);
            // With the unlocking commands forbidden the locks are there for good. Undo must still
            // take back a step that went past them.
            trial.ForbidToTakeLocksOff();
            const std::vector<std::wstring> before = trial.GetCells();
            ExpectDialogs(L"r2");
            trial.RunFromHostsMenu(command);
            ForgetDialogs();
            const std::vector<std::wstring> after = trial.GetCells();
            // Nothing was changed, so an Undo would reach an older step.
            if (after == before) continue;
            trial.Undo();
            EXPECT_EQ(trial.GetCells(), before);
            trial.Edit(command_id::kRedo);
            EXPECT_EQ(trial.GetCells(), after);
            if (!IsOneOf(command, {kMoveCells, kSortDescending, kInsertCells, kDeleteCells})) continue;
            // Redo has just put the step back, so there is one to undo. With every cell locked
            // since, Undo must leave texts and locks as they are, not take back half of them.
            trial.LockAll();
            const std::vector<std::wstring> locked = trial.GetCells();
            trial.Undo();
            EXPECT_EQ(trial.GetCells(), locked);
        }
    }
}

// Whoever has opened it: they are told, and locks hold.
TEST_F(EveryWayToEdit, HasAPersonInADialogOfTheHostsMenu) {
    Trial trial;
    Expect(L"TSSearch").Type(L"vToFind", L"nowhere").Click(L"bReplace").Escape();
    trial.RunFromHostsMenu(kFind);
    // Exactly one alert: the person is told that nothing was found, although the host's menu
    // opened the dialog.
    EXPECT_EQ(alerts_.TakeShown().size(), 1u);
    trial.SelectRange(Block(L"J12"));
    ExpectDialogs(L"r1");
    // The selected cell is locked and contains "text", which the announced dialog replaces.
    trial.RunFromHostsMenu(kReplace);
    EXPECT_TRUE(Includes(trial.GetGuarded(), guarded_));
    ForgetDialogs();
    Expect(L"TSColRowSize").Type(L"vValue", L"").Click(L"bOK");
    trial.RunFromHostsMenu(kColumnWidth);
    // The width was left empty and the dialog confirmed. The host's OK variable must say so.
    EXPECT_TRUE(variables_.At(L"OK").AsLong() != 0);
}

// Else the first test could not fail.
TEST_F(EveryWayToEdit, ChangesAnythingForAProgram) {
    // The sheet's own commands are converted one by one, as the elements of the list must have a
    // single type.
    for (const CommandID command :
         {command_id::kUndo, command_id::kCut, command_id::kPaste, command_id::kClear, CommandID{kMoveCells},
          CommandID{kSortAscending}, CommandID{kFillDown}, CommandID{kDeleteCells},
          CommandID{kConvertToValues}, CommandID{kStyleSheet}, CommandID{kClearFormulas},
          CommandID{kClearStyles}, CommandID{kClearAll}}) {
        bool changes = false;
        const auto run = [command](Trial& trial) {
            // Makes the program the one who acts until the function is left, also when the command
            // throws. The judging afterwards is outside of it.
            const StTurn program(trial.Area(), tsActor::kProgram);
            try {
                trial.Run(command);
            } catch (const tsLanguageError&) {  // Of linked rows, from which a program is kept too.
            }
        };
        ForEachSelection(run,
                         [&](Trial& trial) { changes = changes || !Includes(trial.GetGuarded(), guarded_); });
        EXPECT_TRUE(changes) << command;
    }
}

}  // namespace
