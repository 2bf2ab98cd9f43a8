// Tests that each record keeps its own sheet, whatever happens between two records: other forms, locks,
// copies, refusals.

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/forms/forms.h"
#include "devhost/services/alerts.h"
#include "devhost/table_forms/passive_area.h"
#include "devhost/table_forms/record_window.h"
#include "robustness/cases.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/shared_state.h"
#include "support/test_area.h"
#include "support/test_host.h"

namespace {

using devhost::Value;

// Fields count from 1 in the order of the columns given to AddTable, whereas a Record is indexed
// from 0; hence the [kNumber - 1] wherever a record is read directly.
enum Field : int16_t { kNumber = 1, kName, kSheet, kSummary };
constexpr tsCellPosition kNote{1, 1};
constexpr tsCellPosition kNameOfRecord{1, 2};

/// The form of [Quotations], whose area "Summary" reads the note in "Sheet". Somebody types notes, and
/// knows what each record has to show: what was stored there last without a word to the contrary.
class QuotationDesk {
public:
    explicit QuotationDesk(Case& current) : current_(current) {
        TestHost().Get<devhost::Alerts>().GetUser().confirm = [this](const std::wstring&) {
            return current_.OneIn(2);
        };
        for (int count = 0; count < 3; ++count) AddRecord();
        window_.emplace(TestHost(), form_);
        // Each of the three records gets both formulas while it is current. The turn to the next
        // one has to save them, which is why is_changed_ is set by hand; those of the third stay
        // unsaved until a later step turns. The host's method is attached after the loop, so it
        // renames and sorts nothing during the set-up.
        for (int32_t position = 1; position <= table_.SelectionSize(); ++position) {
            Leave(position);
            Enter(Sheet(), kNameOfRecord, L"=[Quotations]Name");
            Enter(Summary(), kNote, L"=Sheet.A1");
            is_changed_ = true;
        }
        Sheet().HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged),
                                       VText(answer_.Name()));
    }
    // The order matters. Closing the window can still save or ask, for which it needs the table
    // and the prepared answers. The confirm function holds this desk and has to go before it does,
    // and Clear takes away the table that table_ refers to.
    ~QuotationDesk() {
        Answering([&] { window_.reset(); });
        TestHost().Get<devhost::Alerts>().GetUser().confirm = nullptr;
        TestHost().Get<devhost::Database>().Clear();
    }

    void TakeStep() {
        using Step = void (QuotationDesk::*)();
        // Entries that stand more than once are drawn more often: typing and turning have three
        // chances each in 17, the others one.
        static constexpr Step kSteps[] = {
            &QuotationDesk::Type,         &QuotationDesk::Type,        &QuotationDesk::Type,
            &QuotationDesk::Turn,         &QuotationDesk::Turn,        &QuotationDesk::Turn,
            &QuotationDesk::Cancel,       &QuotationDesk::Duplicate,   &QuotationDesk::Delete,
            &QuotationDesk::Add,          &QuotationDesk::Rename,      &QuotationDesk::LockOrUnlock,
            &QuotationDesk::BeRefused,    &QuotationDesk::Print,       &QuotationDesk::LetColleagueType,
            &QuotationDesk::LeaveBeneath, &QuotationDesk::SortBeneath,
        };
        (this->*current_.OneOf(kSteps))();
    }
    void TurnToEachRecord() {
        for (int32_t position = 1; position <= table_.SelectionSize(); ++position) Leave(position);
    }

private:
    [[nodiscard]] tsTessera& Sheet() { return *tsSharedState::FindSheet(window_->Window().Reference()); }
    [[nodiscard]] tsTessera& Summary() {
        return *tsSharedState::FindSheet(window_->OtherArea(0).Reference());
    }
    [[nodiscard]] int32_t Number() const { return table_.Get(kNumber).AsLong(); }
    [[nodiscard]] int32_t AnyPosition() {
        return 1 + static_cast<int32_t>(current_.Below(table_.SelectionSize()));
    }
    static void Enter(tsTessera& sheet, tsCellPosition cell, std::wstring_view text) {
        sheet.SetCellValue(cell, std::make_unique<VText>(text));
    }
    static std::wstring Text(tsTessera& sheet, tsCellPosition cell) {
        return sheet.GetCellText(cell).ToWide();
    }
    std::wstring NewNote(const char* author) {
        // The count goes up with each note, so no two notes of a case are alike and an old one
        // cannot pass for its successor, as in "typed 1" and "colleague's 2".
        const std::string note = author + (' ' + std::to_string(++note_count_));
        current_.Note(note + " in record " + std::to_string(Number()));
        return {note.begin(), note.end()};
    }

    /// Whether the person is offered a file meanwhile, which they decline.
    bool Answering(const std::function<void()>& act) {
        // Four dialogs are prepared for, and those that do not turn up are reported after
        // GiveUpExpected. One question leaves three reports, fewer than four, so the result is
        // true; without a question there are four and it is false. Older reports are taken out
        // first, or they would spoil the count.
        constexpr size_t kMost = 4;
        auto& forms = TestHost().Get<devhost::Forms>();
        forms.TakeReports();
        for (size_t count = 0; count < kMost; ++count) forms.Expect(L"TSDirtyDocument").Click(L"b2");
        act();
        forms.GiveUpExpected();
        for (const std::wstring& text : TestHost().Get<devhost::Alerts>().TakeShown())
            current_.Note("told: " + std::string(text.begin(), text.end()));
        const bool is_offered_file = forms.TakeReports().size() < kMost;
        if (is_offered_file) current_.Note("offered a file");
        return is_offered_file;
    }

    /// The form saves its record and shows another one.
    void Leave(int32_t position) {
        current_.Note("to record " + std::to_string(table_.Selected(position)[kNumber - 1].AsLong()));
        // This and the number are read before the turn, since afterwards the table may have
        // another current record.
        const bool is_saved = !table_.IsReadOnly() && table_.Position() != 0;
        const int32_t former = Number();
        is_turning_ = true;
        const bool is_offered_file = Answering([&] { window_->Goto(position); });
        is_turning_ = false;
        // Computed after the turn, because Answer may have sorted during it and set
        // has_left_beneath_.
        const bool may_fail = !is_saved || has_left_beneath_ || has_colleague_typed_;
        if (is_changed_) {
            // A question is an error if the record could simply be saved. Silence is an error if
            // it could not: with a locked table and a new note is_saved is false, so the file has
            // to be offered.
            EXPECT_TRUE(may_fail || !is_offered_file) << "asked in ordinary work";
            EXPECT_TRUE(is_offered_file || (is_saved && !has_left_beneath_)) << "lost without a word";
        }
        // What was stored reaches saved_ in two stages. With "typed 1" saved and "typed 2" in the
        // sheet, a turn without a question makes both in_field_ and saved_ "typed 2"; if the
        // person declines the file, in_field_ stays "typed 1" and that is what counts as saved.
        if (is_changed_ && !is_offered_file) in_field_ = shown_;
        if (is_saved && !has_left_beneath_) saved_[former] = in_field_;
        // The summary is of what the sheet showed.
        if (is_offered_file || has_colleague_typed_) {
            unsure_.insert(former);
        } else if (is_saved && !has_left_beneath_) {
            unsure_.erase(former);
        }
        // The form still has what it could not save.
        if (!is_saved && !has_left_beneath_ && Number() == former) saved_in_form_ = in_field_;
        Loaded();
    }
    void Load() {
        window_->Window().Area().Send(AreaEvent::kLoadDocument);
        window_->OtherArea(0).Send(AreaEvent::kLoadDocument);
    }
    void Loaded() {
        // Select in LeaveBeneath leaves a single record selected. All are selected again before
        // anything is compared, since FindAll loads the sheets afresh.
        if (table_.SelectionSize() < std::ssize(table_.Records())) FindAll();
        is_changed_ = has_left_beneath_ = has_colleague_typed_ = false;
        // saved_in_form_ applies to one load and is emptied here. A record that saved_ does not
        // know yet gets an empty note, which is what a new record has to show.
        shown_ = in_field_ = std::exchange(saved_in_form_, std::nullopt).value_or(saved_[Number()]);
        EXPECT_EQ(Text(Sheet(), kNote), shown_) << "record " << Number();
        const std::wstring name = Text(Sheet(), kNameOfRecord);
        EXPECT_TRUE(name.empty() || name == table_.Get(kName).AsText()) << "record " << Number();
        if (Summary().GetCellData(kNote) && !shown_.empty()) {
            EXPECT_EQ(Text(Summary(), kNote), shown_) << "record " << Number();
        }
    }

    void Type() {
        if (has_left_beneath_) return;
        shown_ = NewNote("typed");
        is_changed_ = true;
        // Ends an entry that an earlier call left open in the edit box, so that it cannot be
        // written over the new note later.
        Sheet().Editor().FinishEntry();
        if (current_.OneIn(2)) return Enter(Sheet(), kNote, shown_);
        // Without a Return.
        Sheet().SetCurrentCell(kNote, ScrollIntoView::kNo, RedrawMode::kNone);
        Sheet().Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        Sheet().Editor().GetEditBox()->ReplaceText(shown_, TextScope::kWholeText);
    }
    void Turn() { Leave(AnyPosition()); }
    void Cancel() {
        current_.Note("cancelled");
        const int32_t position = std::max(table_.Position(), 1);
        // Going to 0 and back makes the host forget the fields that were set but not saved, so
        // Loaded expects the note in saved_, and in_field_ is dropped. Position 0 stands for no
        // current record, hence at least 1.
        table_.Goto(0);
        table_.Goto(position);
        Answering([&] { Load(); });
        Loaded();
    }

    void AddRecord(devhost::Record record = {Value(), Value::Text(L"new")}) {
        // Numbers go up and are not used again after a deletion, so a new or duplicated record
        // never finds an old entry in saved_ or unsure_.
        record[kNumber - 1] = Value::Long(++last_number_);
        table_.AddRecord(std::move(record));
    }
    void Add() {
        // The form saves its record before it makes a new one.
        Turn();
        AddRecord();
        Leave(table_.SelectionSize());
    }
    void Duplicate() {
        Turn();
        const int32_t original = Number();
        AddRecord(table_.Selected(table_.Position()));
        current_.Note("duplicated as " + std::to_string(last_number_));
        // The copy has the original's stored sheet and summary, so it is expected to show the same
        // note, and it inherits the doubt about the summary.
        saved_[last_number_] = saved_[original];
        if (unsure_.contains(original)) unsure_.insert(last_number_);
        Leave(table_.SelectionSize());
    }
    void Delete() {
        if (table_.SelectionSize() < 3 || table_.Position() == 0) return;
        current_.Note("deleted " + std::to_string(Number()));
        table_.DeleteRecord();
        Turn();
    }
    void Rename() { table_.Set(kName, Value::Text(L"name " + std::to_wstring(current_.Below(4)))); }
    void LockOrUnlock() {
        const bool is_locked = current_.OneIn(2);
        current_.Note(is_locked ? "locked" : "unlocked");
        table_.SetLocked(is_locked);
    }

    /// While the program saves the record.
    void BeRefused() {
        if (has_left_beneath_) return;
        constexpr Service kAsked[] = {Service::kSetFieldValue, Service::kGetFieldValue,
                                      Service::kDescribeField, Service::kGetSelectedRecordNumber,
                                      Service::kIsTableReadOnly};
        const Service refused = current_.OneOf(kAsked);
        current_.Note("stored while the host refuses " + std::to_string(static_cast<int>(refused)));
        TestHost().Services().Refuse(refused, current_.OneIn(2) ? 1 : 100);
        const bool is_offered_file =
            Answering([&] { window_->Window().Area().Send(AreaEvent::kStoreDocument); });
        TestHost().Services().Refuse(refused, 0);
        // After a question the note still counts as changed, and the next turn has to save it or
        // ask again. Without one it is in the field but not in saved_, because a turn saves the
        // record, and Cancel may yet drop it.
        if (!is_changed_ || is_offered_file) return;
        in_field_ = shown_;
        is_changed_ = false;
    }
    void LetColleagueType() {
        if (has_left_beneath_ || is_changed_ || table_.IsReadOnly() || table_.Position() == 0) return;
        // Somebody who is still typing there is asked, as they turn, whose note is to stay.
        if (Sheet().Editor().IsOpen()) return;
        const std::wstring note = NewNote("colleague's");
        Answering([&] {
            devhost::RecordWindow other(TestHost(), form_);
            Enter(*tsSharedState::FindSheet(other.Window().Reference()), kNote, note);
        });
        table_.settings.idle = false;
        has_colleague_typed_ = true;
        // shown_ keeps the older note. If nothing more is typed, the next turn leaves the
        // colleague's note in place; if something is, that turn may save it over the colleague's
        // or ask, as has_colleague_typed_ permits both.
        saved_[Number()] = in_field_ = note;
    }
    /// A program makes another record current, or finds one, and the host forgets what has not been saved.
    void LeaveBeneath() {
        const int32_t position = AnyPosition();
        if (position == table_.Position() || table_.Position() == 0 || has_left_beneath_) return;
        const int32_t number = table_.Selected(position)[kNumber - 1].AsLong();
        current_.Note("a program goes to " + std::to_string(number));
        table_.Goto(position);
        // In half the cases the move is also a search, which narrows the selection to the one
        // record.
        if (current_.OneIn(2))
            table_.Select(
                [&](const devhost::Record& record) { return record[kNumber - 1].AsLong() == number; });
        has_left_beneath_ = true;
    }
    /// As a search for doubles does. Another record is in the first place then.
    void SortBeneath() {
        Sort();
        TestHost().Get<devhost::Links>().Notify();
    }
    void Sort() {
        if (table_.SelectionSize() < 2 || table_.Position() == 0 || has_left_beneath_) return;
        const int32_t number = Number();
        std::vector<int32_t> order(table_.SelectionSize());
        std::iota(order.begin(), order.end(), 1);
        // Rotates by 1 to n - 1 places, so the first place gets a different record. With three
        // records a shift of 1 gives 2, 3, 1. If the second record was current, it would come
        // first and stay current, so nothing is reordered then.
        std::ranges::rotate(order, order.begin() + 1 + current_.Below(order.size() - 1));
        if (table_.Selected(order.front())[kNumber - 1].AsLong() == number) return;
        table_.Reorder(order);
        current_.Note("a program sorts, and goes to " + std::to_string(Number()));
        has_left_beneath_ = true;
    }
    /// The host's method, as it hears of what was still open while the form turns.
    void Answer() {
        if (!is_turning_) return;
        current_.Note("the method answers");
        // Of the four outcomes 0 sorts, 1 renames, 2 renames and saves, and 3 does nothing.
        const size_t act = current_.Below(4);
        if (act == 0) return Sort();
        if (act < 3) Rename();
        if (act == 2) table_.Save();
    }
    void FindAll() {
        // The number is kept because SelectAll may make another record current. The loop below
        // ends only because that record is in the table.
        const int32_t number = Number();
        table_.SelectAll();
        while (Number() != number) table_.Goto(table_.Position() + 1);
        Answering([&] { Load(); });
    }
    void Print() {
        // Everything is settled first, since the table then moves without the window and the
        // passive area reads what the record has stored. The position is put back at the end for
        // the window, which was not turned.
        Turn();
        const int32_t position = table_.Position();
        table_.Goto(AnyPosition());
        current_.Note("printed " + std::to_string(Number()));
        if (!table_.Get(kSummary).AsBytes().empty() && !unsure_.contains(Number()) &&
            !saved_[Number()].empty()) {
            const devhost::PassiveArea area(TestHost(), devhost::PassiveArea::Use::kPrinting,
                                            {.object_name = L"Summary"}, mac::GetDefaultPort(), {});
            EXPECT_EQ(Text(*tsSharedState::FindSheet(area.Reference()), kNote), saved_[Number()]);
        }
        table_.Goto(position);
    }

    // Stays before table_, whose initializer already draws from it.
    Case& current_;
    const devhost::TableForm form_{.other_areas = {L"Summary"}};
    devhost::Table& table_ = TestHost().Get<devhost::Database>().AddTable(
        L"Quotations", {{.name = L"Number", .type = HostKind::kLong, .indexed = true},
                        {.name = L"Name", .indexed = current_.OneIn(2)},
                        {L"Sheet_", HostKind::kBlob},
                        {L"Summary_", HostKind::kBlob}});
    const RecordingMethod answer_{L"Answer", [this] { return Answer(), Value(); }};
    std::optional<devhost::RecordWindow> window_;
    int32_t last_number_ = 0;
    int note_count_ = 0;

    std::map<int32_t, std::wstring> saved_;  ///< The note of each record, by its number.
    std::set<int32_t> unsure_;               ///< Records whose summaries may be of a note that was not saved.
    std::wstring in_field_;                  ///< The record's, which is not saved yet.
    std::optional<std::wstring> saved_in_form_;
    std::wstring shown_;
    bool is_changed_ = false;  ///< What shows has not been stored.
    bool is_turning_ = false;
    // The table has moved away from the record whose sheet is shown. Until the next turn, typing,
    // refusals and further departures are left out.
    bool has_left_beneath_ = false;
    bool has_colleague_typed_ = false;
};

TEST(RecordForms, KeepEachSheetInItsRecord) {
    constexpr int kSteps = 40;
    RunCases(15, [](Case& current) {
        QuotationDesk desk(current);
        // The steps stop at the first failure, so the notes of the case end with the step that
        // failed.
        for (int step = 0; step < kSteps && !testing::Test::HasFailure(); ++step) desk.TakeStep();
        if (!testing::Test::HasFailure()) desk.TurnToEachRecord();
    });
}

}  // namespace
