// Bound cells of order lines that look alike, in two windows, while the host's program finds, sorts, adds and
// deletes lines of the same table at any moment. What somebody enters is in the line for which they typed it,
// or they are told; and an Undo changes no other.

#include <algorithm>
#include <array>
#include <map>

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "robustness/cases.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "support/test_area.h"
#include "support/test_host.h"

namespace {

using devhost::Value;

/// The fields of a record, each bound to the cell of column A in the row of its number. The order is the
/// table's only index.
enum Field : int16_t { kOrder = 1, kArticle, kPieces, kTotal };
// The fields that Type draws from, 1 to 3. The total is left out because a method writes it.
constexpr int16_t kTypedFields = 3;

using Line = std::array<std::wstring, kTotal>;
/// By the lines' lasting numbers.
using Lines = std::map<int32_t, Line>;

// One case: a table, two windows bound to its current line, and a memory of what was entered.
// TakeStep makes one random move. After a person's move, the table is read again, and Check
// reports a changed field that the move does not explain. Lines are followed by lasting numbers,
// since their positions shift and their contents may be equal.
class OrderDesks {
public:
    // The members, windows included, exist before this body runs, so the 2 to 5 first lines are
    // added to a table that the windows already know.
    explicit OrderDesks(Case& current) : current_(current) {
        for (size_t count = 2 + current_.Below(4); count > 0; --count) AddLine();
        for (const SheetWindow& window : windows_) {
            for (int16_t field = kOrder; field <= kTotal; ++field)
                window.Sheet().SetFieldCell({1, field}, {1, field});
            // Whatever the binding left to be undone is dropped, so that a first Ctrl+Z cannot
            // take back the setup instead of an entry.
            window.Sheet().UndoMgr().Clear();
            if (works_out_total_)
                window.Sheet().HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged),
                                                      VText(total_.Name()));
            window.Sheet().HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kKeyDown),
                                                  VText(key_.Name()));
        }
    }
    // Runs while the windows still exist. They are destroyed right after it, being declared near
    // the end.
    ~OrderDesks() {
        // Nobody keeps them.
        for (const SheetWindow& window : windows_) window.Sheet().SetModified(false);
        // The alerts belong to the host, which outlasts this object, so what is still shown must
        // not count in the next case.
        alerts_.TakeShown();
    }

    // Of eight draws, three type, two undo or redo (one in four of these is a redo) and three let
    // the program act.
    void TakeStep() {
        SheetWindow& window = windows_[current_.Below(windows_.size())];
        window.Area().Focus();
        switch (current_.Below(8)) {
            case 0:
            case 1:
            case 2: return Type(window);
            case 3:
            case 4: return TakeBack(window, current_.OneIn(4) ? 'Y' : 'Z');
            default: return ActAsProgram();
        }
    }

private:
    // Clears the database when it is destroyed. As a member declared before the table reference,
    // the methods and the windows, it goes after them, so no window outlives the table that it
    // shows.
    struct CleanHost {
        ~CleanHost() { TestHost().Get<devhost::Database>().Clear(); }
    };
    // One change from `former` to `entered`. An Undo must turn `entered` into `former` again, and
    // a redo the reverse; TakeBack looks for either pattern.
    struct Entry {
        int32_t line;
        int16_t field;
        std::wstring former;
        std::wstring entered;
        Line left = {};  ///< All that the line has held since then.
    };

    // ---- The host ----

    [[nodiscard]] std::wstring NewText(int16_t field) {
        // So few different values make lines with equal contents likely, which is what the test
        // needs.
        if (field == kArticle) return current_.OneIn(2) ? L"Lamp" : L"Desk";
        return std::to_wstring(1 + current_.Below(3));
    }
    void AddLine() {
        lines_.AddRecord({Value::Long(std::stoi(NewText(kOrder))), Value::Text(NewText(kArticle)),
                          Value::Long(std::stoi(NewText(kPieces))), Value::Real(1)});
        // Kept in step with the table's records: index i here is the number of record i. Numbers
        // start at 1 and are not given out again after a deletion.
        numbers_.push_back(++last_number_);
    }
    [[nodiscard]] int32_t NumberAt(int32_t position) const {
        // The position counts from 1 in the selection, in its present order. The address of the
        // selected record, less that of the first record, gives its index in the table, and so its
        // number.
        return numbers_[&lines_.Selected(position) - lines_.Records().data()];
    }
    // 0 means that no line is current; it matches none of the numbers.
    [[nodiscard]] int32_t Current() const { return lines_.Position() == 0 ? 0 : NumberAt(lines_.Position()); }
    [[nodiscard]] bool IsSelected(int32_t line) const {
        for (int32_t position = 1; position <= lines_.SelectionSize(); ++position) {
            if (NumberAt(position) == line) return true;
        }
        return false;
    }
    static std::wstring TextOf(const Value& value) {
        return devhost::IsText(value.Kind()) ? value.AsText() : std::to_wstring(value.AsLong());
    }
    /// With what is not saved yet, or without it.
    [[nodiscard]] Lines Read(bool has_unsaved = true) const {
        Lines all;
        for (size_t index = 0; index < numbers_.size(); ++index) {
            // Values set in the current line may not have reached its record yet, so they are read
            // through the table's Get. With `has_unsaved` false, or without a current line, the
            // records alone are read.
            const bool is_current = has_unsaved && numbers_[index] == Current();
            for (int16_t field = kOrder; field <= kTotal; ++field)
                all[numbers_[index]][field - 1] =
                    TextOf(is_current ? lines_.Get(field) : lines_.Records()[index][field - 1]);
        }
        return all;
    }

    // Does something and tells the windows at once. The key method in Type calls Act alone, so
    // that the windows are still unaware of it when the entry is stored.
    void ActAsProgram() {
        Act();
        TestHost().Get<devhost::Links>().Notify();
    }
    /// Does something at the desk, which saves what it leaves.
    void Act() {
        lines_.Save();
        // 0 searches, 1 selects all, 2 sorts, 3 adds and 4 deletes. 5 just goes to another line,
        // as does 4 when it may not delete.
        const size_t act = current_.Below(6);
        if (act == 0) {
            const std::wstring article = NewText(kArticle);
            lines_.Select(
                [&](const devhost::Record& line) { return line[kArticle - 1].AsText() == article; });
        } else if (act == 1) {
            lines_.SelectAll();
        } else if (act == 2) {
            const auto field = static_cast<int16_t>(1 + current_.Below(kTotal));
            lines_.Reorder(
                TestHost().Get<devhost::Database>().SortedPositions(1, {{{1, field}, current_.OneIn(2)}}));
        } else if (act == 3) {
            AddLine();
        } else if (act == 4 && lines_.SelectionSize() > 1 && lines_.Position() > 0) {
            // The number must go first: after the deletion, Current would no longer find the
            // deleted line. More than one line has to be selected, so the table does not run
            // empty.
            std::erase(numbers_, Current());
            lines_.DeleteRecord();
        }
        // A search for lamps among nothing but desks finds no line. Selecting all again gives the
        // draw below at least one position to choose from.
        if (lines_.SelectionSize() == 0) lines_.SelectAll();
        if (act > 3 || current_.OneIn(2))
            lines_.Goto(1 + static_cast<int32_t>(current_.Below(lines_.SelectionSize())));
        Note("program " + std::to_string(act));
    }

    void Note(const std::string& act) {
        std::string line = act + ", then in " + std::to_string(Current()) + ':';
        for (const auto& [number, content] : Read()) {
            line += " #" + std::to_string(number);
            for (const std::wstring& text : content) line += ' ' + std::string(text.begin(), text.end());
        }
        current_.Note(line);
    }

    // ---- The person ----

    void Type(SheetWindow& window) {
        // Types over one field of the current line, perhaps while the program acts, then presses
        // Enter. The entry must be in the line that it was meant for, or an alert must have been
        // shown.
        const auto field = static_cast<int16_t>(1 + current_.Below(kTypedFields));
        tsTessera& sheet = window.Sheet();
        int32_t line = Current();
        if (line == 0) return;
        const Lines before = Read();
        Entry entry{line, field, before.at(line)[field - 1], NewText(field)};
        sheet.SetCurrentCell({1, field}, ScrollIntoView::kNo, RedrawMode::kNone);
        sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        sheet.Editor().GetEditBox()->ReplaceText(entry.entered, TextScope::kWholeText);
        while (current_.OneIn(3)) ActAsProgram();
        // Alerts from before Enter are dropped, so that the last check counts just those that
        // follow it.
        alerts_.TakeShown();
        Lines then;
        // Called by the key method during the key press below. `then` is read after the program's
        // last act, so that the program's own changes are not blamed on the entry.
        hears_key_ = [&] {
            bool is_unheard = false;
            for (; current_.OneIn(4); is_unheard = true) Act();
            then = Read();
            // Nobody can tell another of the same content from one that was deleted or left out by a search,
            // nor from one with which it has changed places unheard.
            const bool may_be_another = is_unheard || !IsSelected(line);
            // If #2 held "1 Lamp 2 1" and was deleted, and the current #4 holds the same, the
            // entry is expected in #4 from here on.
            if (may_be_another && Current() != 0 && then.at(Current()) == before.at(line))
                entry.line = line = Current();
        };
        window.PressKey(VK_RETURN);
        // The function refers to locals of this call, so it must not outlive them.
        hears_key_ = nullptr;
        TestHost().Get<devhost::Links>().Notify();
        Note("typed " + std::string(entry.entered.begin(), entry.entered.end()) + " over " +
             std::to_string(field) + " of " + std::to_string(line));
        const Lines now = Read();
        if (now.contains(line)) entry.left = now.at(line);
        entries_.push_back(entry);
        Check(then, now, [&](int32_t number, int16_t changed) { return number == line && changed == field; });
        // Three outcomes pass: the line holds the text, the text equals what was there before, or
        // an alert has appeared since Enter was pressed.
        const bool is_stored = now.contains(line) && now.at(line)[field - 1] == entry.entered;
        const bool says_something = entry.entered != entry.former;
        EXPECT_TRUE(is_stored || !says_something || alerts_.HasShown()) << "lost without a word";
    }

    // Presses Ctrl with Z or Y and lets a field change just where a remembered entry explains it.
    // A key that changes nothing passes too.
    void TakeBack(SheetWindow& window, UINT key) {
        const Lines before = Read();
        const Lines saved = Read(false);
        window.PressKey(key, kEventCommandKey);
        TestHost().Get<devhost::Links>().Notify();
        Note(key == 'Z' ? "undone" : "redone");
        const Lines now = Read();
        Check(before, now, [&](int32_t number, int16_t field) {
            const std::wstring& former = before.at(number)[field - 1];
            const std::wstring& present = now.at(number)[field - 1];
            const auto found = std::ranges::find_if(entries_, [&](const Entry& entry) {
                // Nobody can tell two of the same content apart, nor one from another that was deleted.
                const bool is_it =
                    entry.line == number || entry.left == before.at(number) || entry.left == now.at(number) ||
                    entry.left == saved.at(number) ||
                    (before.contains(entry.line) && before.at(entry.line) == before.at(number));
                // With an entry from "2" to "3", a field that goes from "3" to "2" fits as undone,
                // and from "2" to "3" as redone.
                return is_it && entry.field == field &&
                       ((entry.entered == former && entry.former == present) ||
                        (entry.former == former && entry.entered == present));
            });
            if (found == entries_.end()) return false;
            // From now on the entry is that line's, as it is now.
            entries_.push_back({number, field, found->former, found->entered, now.at(number)});
            return true;
        });
    }

    /// The total is worked out from each entry, and follows it.
    void Check(const Lines& before, const Lines& now,
               const std::function<bool(int32_t number, int16_t field)>& may_change) {
        // Lines that are gone are not compared. Each line in `now` must also be in `before`, or
        // at() throws.
        for (const auto& [number, line] : now) {
            for (int16_t field = kOrder; field < kTotal; ++field) {
                if (line[field - 1] == before.at(number)[field - 1]) continue;
                EXPECT_TRUE(may_change(number, field)) << "in a wrong line: #" << number;
            }
        }
    }

    Case& current_;
    const CleanHost clean_;
    // The order of these members matters: the table is made after `clean_`, and the methods before
    // the windows that call them by name.
    devhost::Table& lines_ = TestHost().Get<devhost::Database>().AddTable(
        L"Lines", {{.name = L"Order", .type = HostKind::kLong, .indexed = true},
                   {.name = L"Article"},
                   {.name = L"Pieces", .type = HostKind::kLong},
                   {.name = L"Total", .type = HostKind::kReal}});
    devhost::Alerts& alerts_ = TestHost().Get<devhost::Alerts>();
    std::vector<int32_t> numbers_;  ///< Of the table's records.
    int32_t last_number_ = 0;
    const bool works_out_total_ = current_.OneIn(2);
    const RecordingMethod total_{L"Total", [this] {
                                     // 3 pieces make a total of 30.
                                     lines_.Set(kTotal, Value::Real(10 * lines_.Get(kPieces).AsLong()));
                                     return Value();
                                 }};
    std::function<void()> hears_key_;
    /// The host tells only afterwards of what it has found and sorted.
    const RecordingMethod key_{L"Key", [this] {
                                   // Empty except while Type presses Enter, so the keys of
                                   // TakeBack pass without an act of the program.
                                   if (hears_key_) hears_key_();
                                   return Value();
                               }};
    std::array<SheetWindow, 2> windows_;
    std::vector<Entry> entries_;
};

TEST(OrderDesks, EnterAndTakeBackInTheLineThatWasMeant) {
    constexpr int kSteps = 40;
    RunCases(10, [](Case& current) {
        OrderDesks desks(current);
        // A failure ends the steps, so that the last noted ones lead up to it.
        for (int step = 0; step < kSteps && !testing::Test::HasFailure(); ++step) desks.TakeStep();
    });
}

}  // namespace
