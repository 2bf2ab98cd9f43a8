// What a person types beside the host's records stays beside them, in the document in which it was typed,
// whatever the host has and answers meanwhile.

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "abi/host_array.h"
#include "devhost/database/links.h"
#include "devhost/person/area_user.h"
#include "devhost/table_forms/record_window.h"
#include "host/engine/engine.h"
#include "robustness/cases.h"
#include "robustness/scripted_area.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "sheet/undo/undo_manager.h"
#include "support/sample_database.h"

namespace {

using devhost::Value;

// Row 1 holds the heading, and the linked rows begin below it. The notes stand in column 3, beside
// the two linked columns.
constexpr int32_t kFirstRow = 2;
constexpr int32_t kNoteColumn = 3;
constexpr int32_t kMostRecords = 6;
constexpr int32_t kDocuments = 3;

/// What a document has to show beside its linked columns.
struct Notes {
    /// One for each linked row, which may be blank.
    std::vector<std::wstring> texts;
    /// How many of the rows have a record.
    int32_t filled = 0;

    /// The one way in which the host can delete rows: it has fewer records, and nothing stands in the last
    /// rows.
    void Fit(int32_t records) {
        while (std::ssize(texts) > records && texts.back().empty()) texts.pop_back();
        // A note keeps its own row and those above it. With the texts "a", "", "b", "" and one
        // record, the last row goes, "b" stays in the third, and `filled` becomes 1.
        Open(records);
    }
    /// A document opens with all its rows.
    void Open(int32_t records) {
        // This never shortens the list, so there are at least as many texts as filled rows.
        // DeleteWaitingRow() relies on that when it subtracts.
        texts.resize(std::max<size_t>(texts.size(), records));
        filled = records;
    }
};

/// The form of [Products]. Its documents show an array, or the numbers of [Suppliers] with their squares.
class LinkedForm {
public:
    explicit LinkedForm(Case& current) : current_(current) {
        for (int32_t number = 3; number <= kMostRecords; ++number)
            Suppliers().AddRecord({Value::Long(number)});
        Variable(L"list") = Value::RealArray({1, 2, 3});
        // The scripts work on the area in the record window, not on the off-screen one that
        // `scripts_` brings along.
        Variable(L"s") = Value::Long(static_cast<int32_t>(window_.Window().Reference()));
        for (page_ = 1; page_ <= kDocuments; ++page_) {
            window_.Goto(page_);
            Do(ShowsArray() ? R"(InsertArrayColumns $s 1 2 ["list"])"
                            : R"(InsertFieldColumns $s 1 2 2 [2 0] [1 1] ["" "Square"])");
            Do(R"(SetCellText $s 3 1 "heading")");
            // The rows are counted before the mark "end" is set, as EndRow() depends on them: with
            // three records it goes into row 5.
            Present().Fit(*CountRecords());
            Do("SetCellText $s 3 " + std::to_string(EndRow()) + R"( "end")");
        }
        // The loop leaves `page_` one past the last document, where `notes_` has no entry.
        page_ = kDocuments;
        // From now on the columns come from documents, which are restricted.
        Do(R"(SetSheetProperty $s $Restricted 1
              SetAllowedMethods $s ["Square"])");
        TurnPage();
    }

    void TakeStep() {
        using Step = void (LinkedForm::*)();
        // Steps that are listed twice are drawn twice as often.
        static constexpr Step kSteps[] = {
            &LinkedForm::ChangeRecords,    &LinkedForm::ChangeRecords,  &LinkedForm::TypeNote,
            &LinkedForm::TypeNote,         &LinkedForm::TurnPage,       &LinkedForm::Reopen,
            &LinkedForm::UndoAndRedo,      &LinkedForm::ConvertAndUndo, &LinkedForm::UnlinkAndUndo,
            &LinkedForm::DeleteWaitingRow, &LinkedForm::TickClock};
        (this->*current_.OneOf(kSteps))();
        Check();
    }

private:
    static Value& Variable(std::wstring_view name) { return ScriptedArea::Variable(name); }
    [[nodiscard]] devhost::Table& Suppliers() const {
        return *database_->FindTable(SampleDatabase::kSuppliers);
    }
    [[nodiscard]] tsTessera& Sheet() { return *tsSharedState::FindSheet(window_.Window().Reference()); }
    [[nodiscard]] Notes& Present() { return notes_[page_ - 1]; }
    [[nodiscard]] bool ShowsArray() const { return page_ % 2 == 1; }
    [[nodiscard]] int32_t EndRow() { return kFirstRow + static_cast<int32_t>(Present().texts.size()); }

    void Do(const std::string& script) {
        current_.Note(script);
        scripts_.Run(script);
    }

    /// Nothing while the host cannot tell.
    [[nodiscard]] std::optional<int32_t> CountRecords() {
        // No answer differs from zero records. It comes while the variable `list` holds a text,
        // and then the callers leave the rows as they are.
        if (!ShowsArray()) return Suppliers().SelectionSize();
        if (!IsHostArray(Variable(L"list").Kind())) return std::nullopt;
        return Variable(L"list").Size();
    }
    [[nodiscard]] std::wstring ValueOf(int32_t record) {
        // Blank for rows that wait without a record, and for all rows while the host cannot tell.
        if (record > CountRecords().value_or(0)) return {};
        return std::to_wstring(ShowsArray() ? std::lround(Variable(L"list").Element(record).AsReal())
                                            : Suppliers().Selected(record)[0].AsLong());
    }

    void Refresh() {
        // The sheet learns of new records in two ways, by a report of the host or by a command of
        // the program, and both must leave the same rows.
        const bool is_reported = current_.OneIn(2);
        if (is_reported) {
            TestHost().Get<devhost::Links>().Notify();
            Sheet().Links().RefreshIfDue();
        } else {
            Do("RefreshLinkedRange $s");
        }
        if (const auto count = CountRecords()) Present().Fit(*count);
        // The host reports nothing that is as it was.
        if (is_reported) NoteBlankRows();
    }
    void Opened() {
        // While the host cannot tell, no row counts as filled, but the texts remain. With a count,
        // rows may be added, and none are dropped as in Fit().
        Present().filled = 0;
        if (const auto count = CountRecords()) Present().Open(*count);
    }

    void ChangeRecords() {
        ReplaceRecords();
        // The host may report this only when another document is open.
        if (current_.OneIn(3)) return TurnPage();
        Refresh();
    }
    void ReplaceRecords() {
        // Up to six numbers from 1 on, or none, and in half of the cases counted down. Four
        // records then read 4, 3, 2, 1 in the array, while the selection of suppliers takes the
        // numbers up to 4.
        std::vector<double> numbers(current_.Below(kMostRecords + 1));
        std::iota(numbers.begin(), numbers.end(), 1);
        if (current_.OneIn(2)) std::ranges::reverse(numbers);
        current_.Note("# the host has " + std::to_string(numbers.size()) + " records");
        Variable(L"list") = current_.OneIn(4) ? Value::Text(L"no array") : Value::RealArray(numbers);
        Suppliers().Select(
            [&](const devhost::Record& record) { return record[0].AsLong() <= std::ssize(numbers); });
    }

    void TypeNote() {
        if (Present().texts.empty()) return;
        const size_t place = current_.Below(Present().texts.size());
        const std::string note = "note " + std::to_string(++note_count_);
        // The text is noted before it is entered. Fit() below then finds the row in use and keeps
        // it, as the sheet must do for an entry that has only begun.
        const std::wstring text = Present().texts[place] = {note.begin(), note.end()};
        const std::string row = std::to_string(kFirstRow + place);
        if (current_.OneIn(2)) return Do("SetCellText $s 3 " + row + " \"" + note + '"');
        Do("SelectCell $s 3 " + row + " 0");
        user_.Type(text.substr(0, 3));
        // The records change when three letters have been typed, and the rest of the note must
        // still go into the same row.
        ReplaceRecords();
        Do("RefreshLinkedRange $s");
        if (const auto count = CountRecords()) Present().Fit(*count);
        user_.Type(text.substr(3) + L'\r');
    }
    // Writes outside the linked columns and the notes, which gives the sheet changes to undo that
    // no note depends on.
    void TickClock() { Do("SetCellReal $s 5 1 " + std::to_string(++ticks_)); }
    void TurnPage() {
        page_ = 1 + static_cast<int32_t>(current_.Below(kDocuments));
        current_.Note("# to page " + std::to_string(page_));
        window_.Goto(page_);
        Opened();
    }
    void Reopen() {
        Do("saved = DocumentToBlob $s \n BlobToDocument $s $saved");
        Opened();
    }

    void UndoAndRedo() {
        int steps = 0;
        // Goes back as far as the sheet can and then forward by the same number of steps, so the
        // notes have to be as they were. Blank rows alone may have been added.
        for (; Sheet().UndoMgr().CanUndo(); ++steps) Do("RunAreaCommand $s $Undo");
        for (; steps > 0; --steps) Do("RunAreaCommand $s $Redo");
        NoteBlankRows();
    }
    /// Rows in which something stood may be left until the next count.
    void NoteBlankRows() {
        // Takes in the blank rows that the sheet has above "end". The limit ends the loop even if
        // that mark has gone.
        for (int32_t left = 0; left < kMostRecords && Text(kNoteColumn, EndRow()).empty(); ++left)
            Present().texts.emplace_back();
    }
    void ConvertAndUndo() { ChangeAndUndo("RunAreaCommand $s $ConvertToValues"); }
    void UnlinkAndUndo() { ChangeAndUndo("SelectColumns $s 1 1 0 \n RunAreaCommand $s $DeleteCells"); }
    /// Without links, the host has nothing to report.
    void ChangeAndUndo(const std::string& unlink) {
        Do(unlink);
        Do("RunAreaCommand $s $Undo");
        // Records may have changed without a report while no link was there, so the sheet is
        // brought up to date after undoing.
        Refresh();
    }
    void DeleteWaitingRow() {
        std::vector<std::wstring>& texts = Present().texts;
        const size_t filled = Present().filled;
        // While the host cannot tell, each row may have a record.
        if (texts.size() == filled || !CountRecords()) return;
        // Picks a row past those that have records. With five texts and three records that is
        // place 3 or 4, which is row 5 or 6.
        const size_t place = filled + current_.Below(texts.size() - filled);
        Do("DeleteRows $s " + std::to_string(kFirstRow + place) + " 1");
        // Undoing brings the row back with its text, so the notes stay as they are.
        if (current_.OneIn(2)) return Do("RunAreaCommand $s $Undo");
        texts.erase(texts.begin() + static_cast<std::ptrdiff_t>(place));
    }

    [[nodiscard]] std::wstring Text(int32_t column, int32_t row) {
        return Sheet().GetCellText({column, row}).ToWide();
    }
    // The two marks show a row too many or too few, and the loop shows a note that has slipped to
    // another record.
    void Check() {
        EXPECT_EQ(Text(kNoteColumn, 1), L"heading");
        EXPECT_EQ(Text(kNoteColumn, EndRow()), L"end");
        for (int32_t record = 1; record <= std::ssize(Present().texts); ++record) {
            const int32_t row = kFirstRow - 1 + record;
            EXPECT_EQ(Text(kNoteColumn, row), Present().texts[record - 1]) << row;
            EXPECT_EQ(Text(1, row), ValueOf(record)) << row;
        }
    }

    Case& current_;
    const SampleDatabase database_;
    const RecordingMethod squares_{L"Square", [] {
                                       Value& array = Variable(L"__TS_XR__");
                                       // The elements count from 1, and each gets the square of
                                       // its index: 1, 4, 9 and so on.
                                       for (int32_t index = 1; index <= array.Size(); ++index)
                                           VEngine::SetArrayElementReal(array.Record(), index, index * index);
                                       return Value();
                                   }};
    ScriptedArea scripts_{ScriptedArea::OffScreen{}};
    devhost::RecordWindow window_{TestHost(), {}};
    devhost::AreaUser user_{TestHost(), window_.Window()};
    Notes notes_[kDocuments];
    int32_t page_ = 1;
    int note_count_ = 0;
    int ticks_ = 0;
};

TEST(LinkedRows, KeepWhatIsTypedBesideThem) {
    constexpr int kSteps = 30;
    RunCases(15, [](Case& current) {
        LinkedForm form(current);
        for (int step = 0; step < kSteps && !testing::Test::HasFailure(); ++step) form.TakeStep();
    });
}

}  // namespace
