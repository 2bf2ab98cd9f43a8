// What a person enters in linked arrays gets into the elements that they mean, and Undo finds these again,
// while the program fills and sorts the arrays.

#include <algorithm>
#include <array>

#include "devhost/database/links.h"
#include "devhost/person/absent_person.h"
#include "devhost/person/area_user.h"
#include "devhost/services/alerts.h"
#include "robustness/cases.h"
#include "robustness/scripted_area.h"
#include "sheet/tessera.h"
#include "support/test_host.h"

namespace {

using devhost::Value;

/// Texts, whole numbers and reals.
constexpr std::array kArrays{L"names", L"counts", L"prices"};
// Parallel to kArrays: the same index stands for an array's name, its kind and its place in an
// Element.
constexpr std::array kKinds{HostKind::kTextArray, HostKind::kLongArray, HostKind::kRealArray};

/// What the arrays hold at one place. No value comes twice, so that each tells its element.
using Element = std::array<int32_t, kArrays.size()>;
using Elements = std::vector<Element>;

// One value that is replaced by another. The element is named by the value it had and not by its
// row, since sorting may move it at any time.
struct Change {
    size_t column;
    int32_t from;
    int32_t to;
};
using Step = std::vector<Change>;

// Answers nullptr if the value is gone. The pointer leads into `elements`, so it lasts until that
// list grows, shrinks or is sorted.
Element* Find(Elements& elements, size_t column, int32_t value) {
    const auto found =
        std::ranges::find(elements, value, [column](const Element& element) { return element[column]; });
    return found == elements.end() ? nullptr : &*found;
}

// Plays both the program that owns the arrays and the person who edits them in the sheet. `done_`
// and `undone_` mirror what the sheet should be able to undo and redo, and Judge() compares the
// arrays after each step of the person.
class ArrayUser {
public:
    explicit ArrayUser(Case& current) : current_(current) {
        // Two to seven elements, which fill the rows from 1 on in the sheet's columns 1 to 3.
        Elements elements(2 + current_.Below(6));
        for (Element& element : elements) element = NewElement();
        Write(elements);
        area_.Run(R"(InsertArrayColumns $s 1 1 ["names" "counts" "prices"])");
        area_.Window().Area().Focus();
        // Whenever somebody comes to another cell.
        if (current_.OneIn(2)) area_.Run(R"(SetEventMethod $s 8 "SortArrays")");
    }

    /// False once the person has been told of something that could not be done. Its step may be missing.
    bool TakeStep() {
        switch (current_.Below(6)) {
            case 0: return ChangeArrays(/*may_delete=*/true), true;
            case 1:
            case 2: return Type();
            case 3: return Paste();
            // Two draws in six come here, and a third of these redo. The step moves from one list
            // to the other, as it does in the sheet.
            default: return current_.OneIn(3) ? Run('Y', undone_, done_) : Run('Z', done_, undone_);
        }
    }

private:
    // ---- The program ----

    [[nodiscard]] Element NewElement() {
        Element element;
        for (int32_t& value : element) value = NewValue();
        return element;
    }
    // 7919 and 9000 have no common factor, so 9000 calls pass before a value comes again: 8919,
    // 7838, 6757 and so on. All have four digits, so the texts sort like the numbers, and Type()
    // can split them after the first digit.
    [[nodiscard]] int32_t NewValue() { return 1000 + ++last_value_ * 7919 % 9000; }

    static void Write(const Elements& elements) {
        for (size_t column = 0; column < kArrays.size(); ++column) {
            std::vector<Value> values;
            for (const Element& element : elements) values.push_back(Value::Long(element[column]));
            if (column == 0)
                std::ranges::transform(values, values.begin(), [](const Value& value) {
                    return Value::Text(std::to_wstring(value.AsLong()));
                });
            ScriptedArea::Variable(kArrays[column]) = Value::Array(kKinds[column], values);
        }
    }
    // Turns the three arrays back into elements. The first one gives the count, so the others must
    // be at least as long, as Write() leaves them.
    [[nodiscard]] static Elements Read() {
        Elements elements(ScriptedArea::Variable(kArrays[0]).Size());
        for (size_t column = 0; column < kArrays.size(); ++column) {
            const std::vector<Value> values = ScriptedArea::Variable(kArrays[column]).Items();
            for (size_t place = 0; place < elements.size(); ++place)
                elements[place][column] =
                    column == 0 ? std::stoi(values[place].AsText()) : values[place].AsLong();
        }
        return elements;
    }
    void ChangeArrays(bool may_delete) {
        Elements elements = Read();
        if (current_.OneIn(3)) elements.push_back(NewElement());
        // At least two elements stay. Type() forbids deleting, so that the element whose entry is
        // under way may move but not go.
        if (may_delete && elements.size() > 2 && current_.OneIn(3)) elements.erase(elements.begin());
        sorted_column_ = current_.Below(kArrays.size());
        Write(elements);
        Sort();
        Settle();
        Note("the program changes them");
    }
    // Also runs as the method SortArrays, when the sheet calls it for its event. It changes the
    // arrays without telling the sheet, which hears of that at the next Settle().
    void Sort() const {
        Elements elements = Read();
        std::ranges::sort(elements, {}, [this](const Element& element) { return element[sorted_column_]; });
        Write(elements);
    }

    // The host reports the changed arrays first, and the idle event then gives the area its turn
    // to act on that.
    void Settle() {
        TestHost().Get<devhost::Links>().Notify();
        area_.Window().Send(AreaEvent::kIdle);
    }
    void Note(const std::string& event) {
        std::string line = event + ':';
        for (const Element& element : Read()) {
            for (const int32_t value : element) line += ' ' + std::to_string(value);
            line += ';';
        }
        current_.Note(line);
    }

    // ---- The person ----

    /// Goes to a cell, and answers the elements that are there and below then.
    [[nodiscard]] Elements GoTo(size_t column) {
        const auto row = static_cast<int32_t>(1 + current_.Below(Read().size()));
        const tsCellPosition cell{static_cast<int32_t>(column) + 1, row};
        area_.Sheet().SetSelection(tsRange::OfCell(cell), SelectionChange::kReplace, cell, RedrawMode::kNone);
        // Going to the cell may have made the program sort the arrays, so the elements are read
        // after this. With five elements and row 3, the answer is the last three in their new
        // order.
        Settle();
        const Elements elements = Read();
        return {elements.begin() + row - 1, elements.end()};
    }

    bool Type() {
        const size_t column = current_.Below(kArrays.size());
        // Taken before the first key, since this is the value that the person sees and means to
        // replace.
        const int32_t present = GoTo(column).front()[column];
        const int32_t value = NewValue();
        const std::wstring text = std::to_wstring(value);
        user_.Type(text.substr(0, 1));
        // The entry is open with one digit in it while the program adds to the arrays or sorts
        // them anew. The rest must still reach the element that was meant, not the one now in that
        // row.
        if (current_.OneIn(3)) ChangeArrays(/*may_delete=*/false);
        const Elements before = Read();
        user_.Type(text.substr(1) + L'\r');
        // A new entry leaves nothing to redo.
        undone_.clear();
        return Judge("typed", before, {{column, present, value}}, done_);
    }
    bool Paste() {
        const size_t column = current_.Below(kArrays.size());
        std::string text;
        Step step;
        // One line of text for each element from the cell down to the end, so the pasted text does
        // not reach beyond the arrays.
        for (const Element& element : GoTo(column)) {
            step.push_back({column, element[column], NewValue()});
            text += std::to_string(step.back().to) + "\\r";
        }
        const Elements before = Read();
        area_.Run("SetClipboardText \"" + text + '"');
        user_.Press('V', kEventCommandKey);
        undone_.clear();
        return Judge("pasted", before, step, done_);
    }
    /// Undoes or redoes the last step of `from`.
    bool Run(char key, std::vector<Step>& from, std::vector<Step>& to) {
        if (from.empty()) return true;
        Step step = std::move(from.back());
        from.pop_back();
        // A step that put 7838 in place of 8919 is now expected to put 8919 in place of 7838.
        // Judge() stores it in this form in the other list, and the next run turns it round again.
        for (Change& change : step) std::swap(change.from, change.to);
        const Elements before = Read();
        user_.Press(key, kEventCommandKey);
        return Judge(std::string("pressed Ctrl+") + key, before, step, to);
    }

    /// What was meant for an element is in that, or else the person knows, and no other has changed. `to`
    /// gets the step that takes it back.
    bool Judge(const std::string& event, Elements expected, const Step& step, std::vector<Step>& to) {
        Settle();
        // Takes the alerts away as well, so that the next step is judged by its own.
        const bool is_told = !TestHost().Get<devhost::Alerts>().TakeShown().empty();
        Note(event + (is_told ? " and told" : ""));
        Elements elements = Read();
        for (const Change& change : step) {
            Element* element = Find(expected, change.column, change.from);
            EXPECT_TRUE(element || is_told);
            // If the person was told, each change may have happened or not, and the arrays
            // themselves show which. Without an alert, all of them must have happened.
            if (element && (!is_told || Find(elements, change.column, change.to)))
                (*element)[change.column] = change.to;
        }
        // The order belongs to the program, so both sides are sorted and the elements are compared
        // as whole records. A value that got into the wrong record still shows.
        std::ranges::sort(expected);
        std::ranges::sort(elements);
        EXPECT_EQ(elements, expected);
        to.push_back(step);
        return !is_told;
    }

    Case& current_;
    ScriptedArea area_;
    const RecordingMethod method_{L"SortArrays", [this] {
                                      Sort();
                                      return Value();
                                  }};
    devhost::AreaUser user_{TestHost(), area_.Window()};
    const devhost::AbsentPerson nobody_{TestHost()};
    int32_t last_value_ = 0;
    size_t sorted_column_ = 0;
    std::vector<Step> done_;
    std::vector<Step> undone_;
};

TEST(LinkedArrays, GetWhatAPersonEntersIntoTheElementsThatTheyMean) {
    constexpr int kSteps = 20;
    RunCases(8, [](Case& current) {
        ArrayUser user(current);
        // An alert ends the case, since the lists may no longer match what the sheet can undo.
        for (int step = 0; step < kSteps && !testing::Test::HasFailure() && user.TakeStep(); ++step) {
        }
    });
}

}  // namespace
