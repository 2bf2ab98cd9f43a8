// Whatever a person has typed is still in the sheet, on the clipboard or one Undo away, after any command,
// key and drag of a person, and any change of the host's data.

#include <filesystem>
#include <map>
#include <set>

#include "core/is_one_of.h"
#include "devhost/database/values.h"
#include "devhost/forms/forms.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/person/absent_person.h"
#include "devhost/person/scripted_person.h"
#include "devhost/services/alerts.h"
#include "devhost/services/methods.h"
#include "dialogs/search/search_settings.h"
#include "model/cells/cell_names.h"
#include "robustness/persons_step.h"
#include "robustness/scripted_area.h"
#include "robustness/shorter_steps.h"
#include "sheet/area_command.h"
#include "sheet/content/sheet_document.h"
#include "sheet/controls/cell_control.h"
#include "sheet/controls/control_cell.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/cell_text_edit.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/shared_state.h"
#include "sheet/undo/undo_manager.h"
#include "support/sample_database.h"
#include "support/scripted_pointer.h"
#include "text/controls/field_control.h"
#include "views/grid/a1_notation.h"

namespace {

using Numbers = std::set<int>;

/// The numbers of what has been typed that the text holds.
void FindTyped(std::wstring_view text, Numbers& found) {
    for (size_t start = 0; (start = text.find_first_of(L"0123456789", start)) != text.npos;) {
        const size_t end = std::min(text.find_first_not_of(L"0123456789", start), text.size());
        const std::wstring digits(text.substr(start, end - start));
        const bool is_text = start > 0 && text[start - 1] == L't' && end < text.size() && text[end] == L'x';
        if (is_text && digits.size() < 6) found.insert(std::stoi(digits));
        // Two that were typed one after the other are one number.
        for (size_t at = 0; digits.size() % 7 == 0 && at < digits.size(); at += 7) {
            if (digits.compare(at, 2, L"77") == 0) found.insert(std::stoi(digits.substr(at + 2, 5)));
        }
        start = end;
    }
}

/// Where things that were typed are now.
struct Look {
    /// In cells of the sheet's own, with their rows. A row of the linked range counts from its first.
    std::map<int, std::set<int>> rows;
    std::map<tsCellPosition, std::wstring> texts;
    Numbers in_editor;
    Numbers in_host;

    [[nodiscard]] Numbers All() const {
        Numbers all = in_editor;
        all.insert(in_host.begin(), in_host.end());
        for (const auto& entry : rows) all.insert(entry.first);
        return all;
    }
};

Numbers Without(Numbers numbers, const Numbers& others) {
    std::erase_if(numbers, [&](int number) { return others.contains(number); });
    return numbers;
}

template <typename Character>
bool HoldsNumber(std::span<const uint8_t> bytes, int number) {
    const std::string text = std::to_string(number);
    const std::basic_string<Character> wanted(text.begin(), text.end());
    const auto* pattern = reinterpret_cast<const uint8_t*>(wanted.data());
    return !std::ranges::search(bytes, std::span(pattern, wanted.size() * sizeof(Character))).empty();
}

/// As a text or, in copied cells, as a number of either byte order.
bool IsOnClipboard(int number) {
    const double real = 7'700'000 + number;
    std::array<uint8_t, sizeof real> stored;
    std::memcpy(stored.data(), &real, sizeof real);
    std::array<uint8_t, sizeof real> swapped;
    std::ranges::reverse_copy(stored, swapped.begin());
    devhost::Pasteboard& clipboard = TestHost().Get<devhost::Pasteboards>().Clipboard();
    return std::ranges::any_of(clipboard.Types(), [&](const std::wstring& type) {
        const auto data = clipboard.Get(type).value_or(devhost::Pasteboard::Bytes());
        return HoldsNumber<char>(data, number) || HoldsNumber<wchar_t>(data, number) ||
               !std::ranges::search(data, stored).empty() || !std::ranges::search(data, swapped).empty();
    });
}

/// Acts on whatever dialog opens, and writes down what it did as a line of the script.
class RandomAnswers {
public:
    RandomAnswers(Case& current, std::string& script) : current_(current), script_(script) {
        devhost::Forms& forms = TestHost().Get<devhost::Forms>();
        for (const std::wstring& name : FormNames()) {
            devhost::Visit& visit = forms.Expect(name);
            for (size_t more = current_.Below(4); more > 0; --more)
                visit.Then([this](devhost::Form& form) { ActOn(form); });
            visit.Then([this](devhost::Form& form) { Accept(form); });
        }
    }
    RandomAnswers(const RandomAnswers&) = delete;
    RandomAnswers& operator=(const RandomAnswers&) = delete;
    ~RandomAnswers() {
        TestHost().Get<devhost::Forms>().GiveUpExpected();
        std::string lines;
        for (const auto& [form, actions] : done_) lines += "AnswerForm \"" + form + "\"" + actions + "\n";
        script_.insert(script_.rfind("Choose "), lines);
    }

private:
    static const std::vector<std::wstring>& FormNames() {
        static std::vector<std::wstring> names;
        if (!names.empty()) return names;
        for (const auto& file : std::filesystem::directory_iterator(devhost::ProgramFolder() + L"Forms"))
            names.push_back(file.path().stem().wstring());
        return names;
    }

    void Note(const devhost::Form& form, const std::wstring& action) {
        const std::string name = devhost::Encode(form.Name(), devhost::Encoding::kUtf8);
        if (done_.empty() || done_.back().first != name) done_.emplace_back(name, "");
        current_.Note("# in " + name + ": " + devhost::Encode(action, devhost::Encoding::kUtf8));
        done_.back().second += " \"" + devhost::Encode(action, devhost::Encoding::kUtf8) + "\"";
    }

    void ActOn(devhost::Form& form) {
        std::vector<devhost::FormObject*> usable;
        for (devhost::FormObject& object : form.Objects()) {
            if (form.IsUsable(object) && !object.is_read_only && !object.name.empty() && !object.cancels &&
                !object.accepts)
                usable.push_back(&object);
        }
        if (usable.empty()) return;
        using enum devhost::ObjectKind;
        devhost::FormObject& object = *current_.OneOf(usable);
        if (object.kind == kEdit) {
            const wchar_t* const texts[] = {L"1", L"2", L"5", L"A1", L"t1x", L"ka"};
            const std::wstring text = current_.OneOf(texts);
            Note(form, object.name + L"=" + text);
            form.Focus(object);
            form.Type(object, text);
        } else if (object.kind == kList || object.kind == kPopUp) {
            if (object.elements.empty()) return;
            const size_t element = current_.Below(object.elements.size());
            Note(form, object.name + L"#" + object.elements[element].text);
            form.Choose(object, static_cast<int32_t>(element) + 1);
        } else if (object.kind == kButton || object.kind == kCheck || object.kind == kRadio) {
            Note(form, object.name);
            form.Click(object);
        }
    }

    void Accept(devhost::Form& form) {
        for (devhost::FormObject& object : form.Objects()) {
            if (object.kind != devhost::ObjectKind::kButton || !object.is_default || !form.IsUsable(object))
                continue;
            Note(form, object.name);
            return form.Click(object);
        }
    }

    Case& current_;
    std::string& script_;
    std::vector<std::pair<std::string, std::string>> done_;
};

/// A sheet, the person who works in it, and what becomes of what is typed.
class Trial {
public:
    explicit Trial(Case& current) : current_(current) {
        for (const Service service : TestHost().Services().GetServices())
            TestHost().Services().Refuse(service, 0);
        area_.Variable(L"area") = area_.Variable(L"s");
        TestHost().Get<devhost::Pasteboards>().Clipboard().Clear();
        tsSearchSettings::ClearStored();
        area_.Window().Area().Focus();
    }
    Trial(const Trial&) = delete;
    Trial& operator=(const Trial&) = delete;

    /// Every command that a menu of the area has, but for those that move or hide the menus, put another
    /// document in place, or change the sheets that are opened later.
    [[nodiscard]] std::vector<int32_t> Commands() {
        static std::vector<int32_t> commands;
        if (!commands.empty()) return commands;
        constexpr CommandID kExcluded[] = {command_id::kToggleExpansion, area_command::kShowMenuBar,
                                           area_command::kNewDocument, area_command::kOpenDocument,
                                           area_command::kTemplates};
        tsPlugIn& area = area_.Window().PlugIn();
        for (int32_t number = 1; number <= area_command::kLast; ++number) {
            if (!IsOneOf(number, kExcluded) && area.FindCommand(number) && person_.User().Offers(number))
                commands.push_back(number);
        }
        return commands;
    }

    /// Answers what is wrong, or nothing.
    std::string Take(PersonsStep& step) {
        Look before = LookAround();
        const tsCellPosition cell{step.column, step.row};
        const Numbers typed =
            step.typed > 0 && IsShown(cell) && MayTypeInto(cell) ? Numbers{step.typed} : Numbers();
        if (step.edits_entry) before.in_editor.clear();
        before.in_editor.insert(typed.begin(), typed.end());
        const tsCellPosition current_cell = Sheet().GetCurrentCell();
        const tsCellPosition edited = step.typed > 0 ? cell : current_cell;
        if (drops_entries_ && dynamic_cast<const tsCellField*>(Sheet().GetCellData(edited)))
            before.in_editor.clear();
        // What is typed into a control is a step of its own as well.
        const bool was_typing = Sheet().IsEditing() || FocusedControl();
        const auto document = OpenDocument();
        has_method_ |= step.sets_method;
        drops_entries_ |= step.drops_entries;
        if (step.clock) clock_ = step.clock;
        TakeAlerts();
        answers_ = {};
        // A person clicks the cells that they select. Else the keys would go into a control or a field of a
        // bar that was clicked before.
        if (step.script.starts_with("EndEditing") && !Sheet().IsEditing()) Sheet().RequestFocus();
        {
            std::optional<RandomAnswers> answers;
            if (std::exchange(step.answers_dialogs, false)) answers.emplace(current_, step.script);
            area_.Try(step.script);
            if (!step.path.empty()) Drag(step);
            // Methods hear of some changes only then.
            if (area_.IsOpen()) area_.Window().Send(AreaEvent::kIdle);
            Tick();
        }
        if (step.sets_method) WatchMethod(step.script.find("\nDelete") != step.script.npos);
        TestHost().Get<devhost::Forms>().GiveUpExpected();
        TestHost().Get<devhost::Forms>().TakeReports();
        const std::wstring alerts = TakeAlerts();
        if (!area_.IsOpen()) return "The area is closed.";
        if (OpenDocument() != document) stored_ = LookAround().All();
        if (step.undone > 0) return UndoAndRedo(step.undone);
        // A double click selects a word, which is then typed over.
        if (step.edits_if_staying && Sheet().GetCurrentCell() == current_cell) before.in_editor.clear();
        // A record's sheet that the host does not take can be saved in a file, and nobody has answered.
        if (alerts.find(L"TSDirtyDocument") != alerts.npos) return {};
        // What the person has typed over cannot be undone once the record's sheet has been opened again.
        if ((step.typed > 0 || was_typing) && OpenDocument() != document)
            before = {.in_editor = step.typed > 0 ? typed : before.in_editor};
        // A method may have locked the cell as the person came to it, have led on to one that is locked, or
        // have pushed it into its own column.
        const bool is_in_way = Sheet().GetCurrentCell().column >= PersonsSteps::kProgramsColumn ||
                               alerts == MessageText(tsMessage::kCellsAreLocked);
        if (has_method_ && step.typed > 0 && (is_in_way || !MayTypeInto(cell)))
            before.in_editor.erase(step.typed);
        return Judge(step, before, was_typing, alerts);
    }

private:
    static constexpr char kUndoKey = 'Z';
    static constexpr char kRedoKey = 'Y';

    [[nodiscard]] static tsTessera& Sheet() {
        return *tsSharedState::FindSheet(ScriptedArea::Variable(L"area").AsLong());
    }

    /// Until something else has come into its cell.
    void Tick() {
        if (!clock_ || !area_.IsOpen()) return;
        const tsCellData* cell = Sheet().GetCellData(*clock_);
        if (ticks_ > 0 && !(cell && cell->PeekNumber() == ticks_)) return;
        area_.Try("SetCellReal $area " + std::to_string(clock_->column) + " " + std::to_string(clock_->row) +
                  " " + std::to_string(++ticks_));
    }

    /// A menu that opens is cancelled.
    void Drag(const PersonsStep& step) {
        person_.Act([&](devhost::AreaUser& user) {
            devhost::MenuUser menu(user.Window().Handle(), [] { return L""; });
            menu.Choose([&] { ScriptedPointer::Drag(user, step.path, step.modifiers); });
        });
    }

    /// Notes what the program's method itself deletes or overwrites.
    void WatchMethod(bool deletes_cells) {
        devhost::Methods& methods = TestHost().Get<devhost::Methods>();
        const devhost::Methods::Body answer = methods.BodyOf(methods.NumberOf(L"Answer"));
        methods.Define(L"Answer", [=, this](const std::vector<devhost::Value>& arguments) {
            answers_.has_deleted_cells |= deletes_cells;
            const Numbers before = LookAround().All();
            devhost::Value result = answer(arguments);
            answers_.taken.merge(Without(before, LookAround().All()));
            return result;
        });
    }

    /// The area and its present document, of which each area counts its own.
    [[nodiscard]] static std::pair<int32_t, uint32_t> OpenDocument() {
        return {ScriptedArea::Variable(L"area").AsLong(), Sheet().Document().serial_number};
    }

    /// From a hidden cell, the person comes to another one first, which may take nothing.
    [[nodiscard]] static bool IsShown(tsCellPosition cell) {
        return std::ranges::all_of(kBothAxes, [&](Axis axis) {
            return Sheet().Lines(axis).SkipHidden(cell[axis], 1) == cell[axis];
        });
    }

    /// Elsewhere, typing does nothing, or the host's data takes what suits it.
    [[nodiscard]] static bool MayTypeInto(tsCellPosition cell) {
        return cell.column <= Sheet().GetColumnCount() && cell.row <= Sheet().GetRowCount() &&
               !Sheet().IsLinkedCell(cell) && !ControlOf(Sheet().GetCellData(cell)) &&
               tsEditGate(Sheet(), tsActor::kPerson).WhyNotEnter({tsRange::OfCell(cell)}) ==
                   tsObstacle::kNone;
    }

    [[nodiscard]] std::wstring EditedText() const {
        tsSheetEditor& editor = Sheet().Editor();
        if (tsEditBox* box = editor.GetEditBox()) return box->GetText();
        if (tsFrameTextEdit* entry = editor.GetActiveTextEditor()) return entry->GetText();
        const VFieldControl* control = FocusedControl();
        return control && control->HasTypedText() ? control->GetField()->GetText() : L"";
    }

    /// Null if there is none.
    [[nodiscard]] static const VFieldControl* FocusedControl() {
        const VFrame* focus = Sheet().GetFocusFrame();
        const bool is_in_cell = focus && dynamic_cast<const tsCellControl*>(focus->GetParent());
        return is_in_cell ? dynamic_cast<const VFieldControl*>(focus) : nullptr;
    }

    [[nodiscard]] Look LookAround() const {
        Look look;
        const std::shared_ptr<tsLinkedRange> range = Sheet().Links().GetRange();
        for (const auto [position, data] : Sheet().AllCells()) {
            if (data->ShowsHostData()) continue;
            Numbers typed;
            const std::wstring text = data->GetEditText(Sheet(), position).value_or(VText()).ToWide();
            FindTyped(text, typed);
            if (!typed.empty()) look.texts[position] = text;
            const bool is_linked_row =
                range && position.row >= range->GetFirstRow() && position.row <= range->GetLastRow();
            for (const int number : typed)
                look.rows[number].insert(is_linked_row ? position.row - range->GetFirstRow() : -1);
        }
        // The host's cells take only what suits them.
        const tsCellData* edited = Sheet().GetContent(Sheet().GetCurrentCell());
        if (!edited || !edited->ShowsHostData()) FindTyped(EditedText(), look.in_editor);
        const auto find_in_host = [&](const devhost::Value& value) {
            FindTyped(value.AsText(), look.in_host);
            if (devhost::IsNumber(value)) FindTyped(std::to_wstring(value.AsLong()), look.in_host);
        };
        for (const wchar_t* name : {L"ka", L"kb", L"kc"}) {
            find_in_host(ScriptedArea::Variable(name).Element(0));
            std::ranges::for_each(ScriptedArea::Variable(name).Items(), find_in_host);
        }
        find_in_host(ScriptedArea::Variable(L"p"));
        const devhost::Table& products = database_.Products();
        const devhost::Record* current =
            products.Position() > 0 ? &products.Selected(products.Position()) : nullptr;
        for (const devhost::Record& record : products.Records()) {
            for (size_t field = 0; field < record.size(); ++field) {
                // Not all of the current record may have been saved.
                find_in_host(&record == current ? products.Get(static_cast<int16_t>(field + 1))
                                                : record[field]);
            }
        }
        return look;
    }

    /// What a program writes there, no person can undo.
    [[nodiscard]] static Numbers FindLocked(const Look& look) {
        Numbers locked;
        for (const auto& [cell, text] : look.texts) {
            if (!MayTypeInto(cell)) FindTyped(text, locked);
        }
        return locked;
    }

    [[nodiscard]] std::string Judge(const PersonsStep& step, const Look& before, bool was_typing,
                                    const std::wstring& alerts) {
        const Look after = LookAround();
        // The sheet may still hold a part of an open entry that the person has changed since.
        if (step.edits_entry && Sheet().IsEditing()) changed_.merge(Without(entry_, after.in_editor));
        entry_.merge(Without(after.in_editor, before.All()));
        if (!Sheet().IsEditing()) entry_.clear();
        Numbers lost = Without(Without(before.All(), after.All()), changed_);
        // A program may do with its own data what it likes, and a refusal of the host is told.
        if (step.is_hosts || drops_entries_ || !alerts.empty()) lost = Without(lost, before.in_host);
        // An entry that cannot be stored is given back in the alert.
        Numbers given_back;
        FindTyped(alerts, given_back);
        lost = Without(lost, given_back);
        // Nor is what a program replaces a person's own if it has come with the document.
        if (step.is_hosts || has_method_) lost = Without(lost, stored_);
        if (step.is_hosts) lost = Without(lost, FindLocked(before));
        std::erase_if(lost, IsOnClipboard);
        // A method that deletes the line of an entry may have filed it elsewhere: the two go back together.
        if (answers_.has_deleted_cells)
            std::erase_if(lost, [&](int number) {
                return before.in_editor.contains(number) && answers_.taken.contains(number);
            });
        if (step.is_hosts && !step.moves_cells) {
            for (const auto& [number, rows] : before.rows) {
                // Of several copies, one may have been under an open entry, which is stored now.
                const auto now = after.rows.find(number);
                if (now != after.rows.end() && !std::ranges::includes(rows, now->second))
                    return Names({number}) + " has changed its row.";
            }
        }
        if (lost.empty()) return {};

        // An entry that was not finished is a step of its own, also one in a control. A field in a bar has an
        // Undo of its own.
        Sheet().StoreEntry();
        Sheet().RequestFocus();
        area_.Window().Send(AreaEvent::kIdle);
        const Look stored = LookAround();
        FindTyped(TakeAlerts(), given_back);
        lost = Without(Without(lost, stored.All()), given_back);
        if (lost.empty()) return {};
        // Where a program moves cells with recording off, what an entry had replaced there is out of reach.
        for (const char* move : {"39 0\nInsertCells", "39 0\nSortByKey"}) {
            if (step.script.find(move) != std::string::npos) return {};
        }
        answers_ = {};
        // What a program writes over an entry is one as well, and two if it ends another amid that.
        const int programs = !step.is_hosts ? 0 : step.typed > 0 ? 2 : 1;
        // To hide or show lines is a step for each part of the selection.
        const int parts = std::max(1, static_cast<int>(Sheet().GetSelection().size()));
        // Each click on a button of the dialog that replaces is a step too, and so is a formula up to a click
        // beside the cells.
        int more = 0;
        for (const std::string_view part : {"\"bReplace", "TypeText \"&\""}) {
            for (size_t at = 0; (at = step.script.find(part, at)) != std::string::npos; ++at) ++more;
        }
        const int most = parts + more + (was_typing ? 1 : 0) + (has_method_ ? 1 : 0) + programs +
                         (step.typed > 0 ? 1 : 0) + (clock_ ? 1 : 0);
        // What an Undo has taken back is a Redo away.
        Press(kUndoKey, Press(kRedoKey, most, &lost), &lost);
        if (lost.empty()) return {};
        const int undone = Press(kUndoKey, most, &lost);
        // A step whose record is not current waits for it, and one whose cells are locked for their key.
        const std::wstring why = lost.empty() ? L"" : TakeAlerts();
        if (why.find(L"changed since then") != why.npos ||
            why.find(MessageText(tsMessage::kCellsAreLocked)) != why.npos)
            return {};
        if (!lost.empty())
            return Names(lost) + (undone == 0 ? " cannot be undone." : " is not back after Undo.");
        if (answers_.has_deleted_cells) return {};
        TakeAlerts();
        Press(kRedoKey, undone);
        // The clock has written again where an Undo had emptied its cell.
        if (clock_ && stored.texts.contains(*clock_)) FindTyped(stored.texts.at(*clock_), answers_.taken);
        const Numbers unlike = Without(Without(stored.All(), LookAround().All()), answers_.taken);
        return unlike.empty() || !TakeAlerts().empty() ? "" : Names(unlike) + " is gone after Undo and Redo.";
    }

    /// What the person has been told since this was last asked.
    std::wstring TakeAlerts() {
        NoteAlerts();
        return std::exchange(alerts_, {});
    }
    /// Before a method runs, which drops those that the person has seen.
    void NoteAlerts() {
        alerts_ += devhost::Decode(area_.TakeAlerts(), devhost::Encoding::kUtf8);
        for (const std::wstring& alert : TestHost().Get<devhost::Alerts>().TakeShown()) alerts_ += alert;
    }

    [[nodiscard]] std::string UndoAndRedo(int steps) {
        const Look before = LookAround();
        const auto list_end = [] {
            const std::shared_ptr<tsLinkedRange> range = Sheet().Links().GetRange();
            return range ? range->GetLastRow() : 0;
        };
        const int32_t end_before = list_end();
        TakeAlerts();
        answers_ = {};
        const int undone = Press(kUndoKey, steps);
        // A list that comes back has the records of today, which push on what is below.
        const bool has_list_come = end_before == 0 && list_end() > 0;
        Press(kRedoKey, undone);
        if (has_list_come) return {};
        // A step waits while locks or the host's data stand in its way.
        if (!TakeAlerts().empty()) return {};
        if (answers_.has_deleted_cells) return {};
        const Look after = LookAround();
        // A method may have added records meanwhile, which push on what stands below them.
        if (has_method_) return Names(Without(Without(before.All(), after.All()), answers_.taken));
        // Rows that the list had lost may stay in it once a step has used them, and push on what is below.
        const int32_t growth = list_end() - end_before;
        for (const auto& [cell, text] : before.texts) {
            const int32_t row = cell.row > end_before ? cell.row + growth : cell.row;
            const auto now = after.texts.find({cell.column, row});
            if (now == after.texts.end() || now->second != text)
                return devhost::Encode(
                    text + L" is not back in " + MakeCellName(cell) + L" after Undo and Redo.",
                    devhost::Encoding::kUtf8);
        }
        return {};
    }

    /// With Ctrl, so many times, or until each of the missing numbers has come back. Answers how often.
    int Press(char key, int most, Numbers* missing = nullptr) {
        tsUndoMgr& undo = Sheet().UndoMgr();
        int times = 0;
        while (times < most && !(missing && missing->empty()) &&
               (key == kUndoKey ? undo.CanUndo() : undo.CanRedo())) {
            person_.User().Press(key, kEventCommandKey);
            ++times;
            NoteAlerts();
            // A row in which the clock has written since is not deleted again.
            if (!missing) continue;
            *missing = Without(Without(*missing, LookAround().All()), answers_.taken);
            Tick();
        }
        return times;
    }

    [[nodiscard]] static std::string Names(const Numbers& numbers) {
        std::string names;
        for (const int number : numbers) names += (names.empty() ? "" : ", ") + std::to_string(number);
        return names;
    }

    Case& current_;
    bool has_method_ = false;
    bool drops_entries_ = false;
    std::optional<tsCellPosition> clock_;
    int ticks_ = 0;
    std::wstring alerts_;
    Numbers stored_;   ///< Which the document had when it was opened last.
    Numbers entry_;    ///< Which somebody has typed into the entry that is open.
    Numbers changed_;  ///< Which they have taken out of one.
    /// What the method does while steps are undone or redone is its decision, even to what an Undo has just
    /// brought back. In a cell that it has deleted, nothing can be done again.
    struct {
        Numbers taken;
        bool has_deleted_cells = false;
    } answers_;
    const SampleDatabase database_;
    ScriptedArea area_;
    const ScriptedPointer pointer_;
    devhost::ScriptedPerson person_{TestHost(), area_.Window()};
    const devhost::AbsentPerson nobody_{TestHost()};
};

/// Leaves out steps, and lines of the scene, while the fault remains.
std::string Shorten(std::vector<PersonsStep> steps, std::string fault) {
    const auto replay = [](const std::vector<PersonsStep>& fewer) {
        Case current(0, 0);
        Trial trial(current);
        return Replay(trial, fewer);
    };
    LeaveOutSteps(steps, fault, 1, replay);
    // What can be undone of the scene is left out line by line; a method is left whole.
    const std::string scene = steps.front().script;
    for (size_t end = scene.size(), start = end; !steps.front().sets_method && start != 0; end = start - 1) {
        start = scene.rfind('\n', end - 1) + 1;
        std::vector<PersonsStep> shorter = steps;
        if (scene.compare(start, 22, "SetAreaOption $area 39") == 0) continue;
        shorter.front().script.erase(start, end + 1 - start);
        KeepIfFaulty(shorter, steps, fault, replay);
    }
    std::string script = "# " + fault + "\n";
    for (const PersonsStep& step : steps) script += step.script + "\n";
    return script;
}

TEST(TypedContent, IsInTheSheetOrOnTheClipboardOrOneUndoAway) {
    constexpr int kSteps = 15;
    std::vector<PersonsStep> steps;
    std::string fault;
    RunCases(8, [&](Case& current) {
        Trial trial(current);
        const std::vector<int32_t> commands = trial.Commands();
        PersonsSteps maker(current, commands);
        steps = {maker.MakeScene()};
        for (int typed = 0; typed < 6; ++typed) steps.push_back(maker.Type());
        for (int step = 0; step < kSteps; ++step) steps.push_back(maker.Make());
        for (size_t done = 0; done < steps.size() && fault.empty(); ++done) {
            current.Note(steps[done].script);
            fault = trial.Take(steps[done]);
            if (!fault.empty()) steps.resize(done + 1);
        }
        EXPECT_EQ(fault, "");
    });
    if (!fault.empty()) std::printf("%s", Shorten(steps, fault).c_str());
}

}  // namespace
