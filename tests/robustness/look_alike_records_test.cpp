// Undo in a linked list whose records look alike, while the host's methods sort, change and delete them. The
// host has no lasting number for a record; this test has one, but judges by the records' contents, as nobody
// can tell two of the same content apart.

#include <algorithm>
#include <map>
#include <set>

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "model/host_refusals.h"
#include "robustness/cases.h"
#include "sheet/editing/paste_text.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/shared_state.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "views/grid/a1_notation.h"

namespace {

using devhost::Value;

/// The first three are linked to columns A to C.
enum Field : int16_t { kName = 1, kPrice, kReady, kStamp };
constexpr int16_t kLinkedFields = 3;

using Content = std::vector<std::wstring>;
/// By the records' lasting numbers.
using Contents = std::map<int32_t, Content>;

std::multiset<Content> WithoutNumbers(const Contents& contents) {
    std::multiset<Content> records;
    for (const auto& [number, content] : contents) records.insert(content);
    return records;
}

std::wstring TextOf(const Value& value) {
    return devhost::IsText(value.Kind()) ? value.AsText() : std::to_wstring(value.AsLong());
}

class LookAlikes {
public:
    explicit LookAlikes(Case& current) : current_(current) {
        for (size_t count = 2 + current_.Below(5); count > 0; --count) Add();
        std::vector<tsRecordSource> sources;
        for (int16_t field = 1; field <= kLinkedFields; ++field) sources.push_back({{1, field}, {}});
        sheet_->Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    }
    ~LookAlikes() { services_.AddWide(Service::kSetFieldValue, std::move(store_)); }

    void Run() {
        for (size_t count = 1 + current_.Below(2); count > 0; --count) {
            Paste();
            if (current_.OneIn(2)) ChangeList();
        }
        method_ = {.sorts = method_.sorts && !has_changed_records_ && current_.OneIn(2)};
        while (!steps_.empty() && UndoStep()) {
            if (current_.OneIn(3)) ChangeList();
        }
    }

    /// Steps that were undone whole, and that were refused wholly or in part.
    [[nodiscard]] int32_t CountWhole() const { return whole_; }
    [[nodiscard]] int32_t CountRefused() const { return refused_; }

private:
    /// After the sheet has gone.
    struct CleanHost {
        ~CleanHost() { TestHost().Get<devhost::Database>().Clear(); }
    };
    /// What the host's method does as a record is saved.
    struct Method {
        bool sorts = false;
        bool deletes = false;
        bool returns = false;  ///< To the row of the saved record, whatever stands there by then.
        bool stamps = false;
        bool renames = false;
        bool rounds = false;

        [[nodiscard]] bool ChangesRecord() const { return stamps || renames || rounds; }
    };
    struct Entry {
        int32_t record;
        int16_t field;
        std::wstring former;
    };

    // ---- The host ----

    [[nodiscard]] Value NewValue(int16_t field) {
        switch (field) {
            case kName: return Value::Text(current_.OneIn(2) ? L"a" : L"b");
            case kPrice: return Value::Real(1.0 + static_cast<double>(current_.Below(3)));
            case kReady: return Value::Time(current_.OneIn(2) ? 60 : 120);
            default: return Value::Long(0);
        }
    }

    void Add() {
        items_.AddRecord({NewValue(kName), NewValue(kPrice), NewValue(kReady), NewValue(kStamp)});
        numbers_.push_back(++last_number_);
        history_[last_number_].insert(Read()[last_number_]);
    }

    void Delete(int32_t position) {
        const int32_t number = NumberAt(position);
        items_.Goto(position);
        items_.DeleteRecord();
        std::erase(numbers_, number);
    }

    void Sort() {
        items_.Reorder(TestHost().Get<devhost::Database>().SortedPositions(1, {{{1, sort_field_}, true}}));
    }

    void Save() {
        NoteHistory();
        if (method_.stamps) items_.Set(kStamp, Value::Long(++last_stamp_));
        if (method_.renames) items_.Set(kName, Value::Text(L"x"));
        if (method_.rounds && items_.Get(kPrice).AsReal() > 2) items_.Set(kPrice, Value::Real(2));
        items_.Save();
        NoteHistory();
        const int32_t saved = items_.Position();
        if (method_.sorts) Sort();
        if (method_.deletes && items_.SelectionSize() > 2) {
            const int32_t position = items_.Position();
            Delete(method_.returns ? position : position == 1 ? 2 : 1);
            if (current_.OneIn(2)) items_.Goto(std::max(position - 1, 1));
        }
        if (method_.returns) items_.Goto(saved);
    }

    void ChangeList() {
        const size_t change = current_.Below(6);
        if (change == 4) {
            items_.SelectAll();
        } else if (change == 5) {
            const size_t one = current_.Below(numbers_.size());
            items_.Select([&](const devhost::Record& record) {
                return &record == &items_.Records()[one] || current_.OneIn(2);
            });
        } else if (change == 0) {
            Add();
        } else if (change == 1 && items_.SelectionSize() > 2) {
            Delete(1 + static_cast<int32_t>(current_.Below(items_.SelectionSize())));
        } else {
            sort_field_ = static_cast<int16_t>(1 + current_.Below(kLinkedFields));
            Sort();
        }
        has_list_changed_ = true;
        host_links_.Notify();
        NoteRecords("the list changes");
    }

    // ---- What is known of its records ----

    [[nodiscard]] int32_t NumberAt(int32_t position) const {
        return numbers_[&items_.Selected(position) - items_.Records().data()];
    }

    [[nodiscard]] Contents Read() const {
        Contents contents;
        for (size_t index = 0; index < numbers_.size(); ++index) {
            for (const Value& value : items_.Records()[index])
                contents[numbers_[index]].push_back(TextOf(value));
        }
        return contents;
    }

    /// What the current record is, and what it is about to be.
    void NoteHistory() {
        const int32_t number = NumberAt(items_.Position());
        Content content;
        for (int16_t field = kName; field <= kStamp; ++field) content.push_back(TextOf(items_.Get(field)));
        history_[number].insert({std::move(content), Read()[number]});
    }

    /// Whether a record that has left the list was ever like another one, which may then be taken for it.
    [[nodiscard]] bool HadDouble(int32_t former, const Contents& present) const {
        const auto is_same = [&](const Content& content) { return history_.at(former).contains(content); };
        return std::ranges::any_of(present, is_same, &Contents::value_type::second) ||
               std::ranges::any_of(history_, [&](const auto& record) {
                   return record.first != former && std::ranges::any_of(record.second, is_same);
               });
    }

    /// Whether the record was ever like one that has left the list: as a block was pasted, each may have been
    /// taken for the other.
    [[nodiscard]] bool WasLikeOneThatLeft(int32_t number, const std::set<int32_t>& selected) const {
        return std::ranges::any_of(history_, [&](const auto& record) {
            return !selected.contains(record.first) &&
                   std::ranges::any_of(record.second, [&](const Content& content) {
                       return history_.at(number).contains(content);
                   });
        });
    }

    void NoteRecords(const std::string& event) {
        std::string line = event + ':';
        const Contents contents = Read();
        for (int32_t position = 1; position <= items_.SelectionSize(); ++position) {
            line += " #" + std::to_string(NumberAt(position));
            for (const std::wstring& value : contents.at(NumberAt(position)))
                line += ' ' + std::string(value.begin(), value.end());
            line += ';';
        }
        current_.Note(line);
    }

    // ---- The person ----

    void Paste() {
        method_ = {.sorts = current_.OneIn(2), .deletes = current_.OneIn(8), .returns = current_.OneIn(3)};
        // A record that is changed and moved at once is taken for one that was as this was to be.
        if (!method_.sorts && !method_.deletes) {
            method_.stamps = current_.OneIn(3);
            method_.renames = current_.OneIn(5);
            method_.rounds = current_.OneIn(5);
        }
        sort_field_ = static_cast<int16_t>(1 + current_.Below(kLinkedFields));
        NoteRecords("before");

        const auto column = static_cast<int16_t>(1 + current_.Below(kLinkedFields));
        const auto row = static_cast<int32_t>(1 + current_.Below(items_.SelectionSize()));
        const int16_t last_column = current_.OneIn(3) ? kLinkedFields : column;
        const int32_t last_row = current_.OneIn(3) ? items_.SelectionSize() : row;
        std::wstring text;
        const Contents before = Read();
        Contents expected = before;
        std::map<std::wstring, std::pair<int32_t, int16_t>> places;  // The record and field of each cell.
        for (int32_t line = row; line <= last_row; ++line) {
            for (int16_t field = column; field <= last_column; ++field) {
                const std::wstring value = TextOf(NewValue(field));
                expected[NumberAt(line)][field - 1] = value;
                places[MakeCellName({field, line})] = {NumberAt(line), field};
                text += field == kReady ? L"0:0" + std::to_wstring(std::stoi(value) / 60) + L":00" : value;
                text += field == last_column ? L'\r' : L'\t';
            }
        }
        entries_.clear();
        is_pasting_ = true;
        sheet_.Select(tsRange::OfCell({column, row}));
        PasteText(*sheet_, text);
        is_pasting_ = false;
        host_links_.Notify();
        // What is in doubt is not stored, but named.
        const std::wstring not_stored = tsSharedState::Get().LostEntries().Take();
        for (const auto& [cell, place] : places) {
            const auto& [number, field] = place;
            if (not_stored.find(cell + L':') == std::wstring::npos) continue;
            expected[number][field - 1] = before.at(number)[field - 1];
            current_.Note("not stored: " + std::string(cell.begin(), cell.end()));
        }

        // Two that were doubles no longer are, so that an older step may go either way.
        const std::multiset<Content> records = WithoutNumbers(before);
        const bool ends_doubles = has_list_changed_ && std::ranges::any_of(entries_, [&](const Entry& entry) {
                                      return records.count(before.at(entry.record)) > 1;
                                  });
        if (ends_doubles || method_.ChangesRecord()) steps_.clear();
        has_changed_records_ |= method_.ChangesRecord();
        has_list_changed_ = method_.sorts || method_.deletes;
        steps_.push_back(std::move(entries_));
        std::ranges::replace(text, L'\r', L'/');
        std::ranges::replace(text, L'\t', L' ');
        NoteRecords("pasted " + std::string(text.begin(), text.end()) + " at column " +
                    std::to_string(column) + ", row " + std::to_string(row));
        if (!method_.deletes && !method_.ChangesRecord()) {
            EXPECT_EQ(WithoutNumbers(Read()), WithoutNumbers(expected));
        }
    }

    /// False when there is no more to learn from this case.
    bool UndoStep() {
        const std::vector<Entry> step = std::move(steps_.back());
        steps_.pop_back();
        const Contents before = Read();
        // Deleted, or not among those that a search has found.
        std::set<int32_t> selected;
        for (int32_t position = 1; position <= items_.SelectionSize(); ++position)
            selected.insert(NumberAt(position));
        const auto is_left_out = [&](const Entry& entry) { return !selected.contains(entry.record); };
        const bool is_any_left_out = std::ranges::any_of(step, is_left_out);
        // What a method has changed in a record does not tell it from others.
        if (step.empty() || (is_any_left_out && has_changed_records_) ||
            std::ranges::any_of(step, [&](const Entry& entry) {
                return is_left_out(entry) ? HadDouble(entry.record, before)
                                          : WasLikeOneThatLeft(entry.record, selected);
            })) {
            return false;
        }
        const StHostRefusals refusals;
        undone_ = step;
        is_undoing_ = true;
        sheet_->UndoMgr().Undo();
        is_undoing_ = false;
        host_links_.Notify();
        NoteRecords(refusals.Any() ? "undone in part" : "undone");
        ++(refusals.Any() ? refused_ : whole_);
        if (testing::Test::HasFailure() || refusals.Any()) return false;

        Contents expected = before;
        for (size_t index = step.size(); index-- > 0;) {
            const Entry& entry = step[index];
            if (!is_left_out(entry)) expected[entry.record][entry.field - 1] = entry.former;
        }
        EXPECT_EQ(WithoutNumbers(Read()), WithoutNumbers(expected));
        if (testing::Test::HasFailure()) return false;
        Renumber(std::move(expected));
        return is_any_left_out || !current_.OneIn(3) || RedoStep(before);
    }

    /// An Undo puts a value back into its own record, or into one that holds the same.
    void CheckUndone(const Contents& contents, int32_t number, int16_t field) {
        const std::wstring value = TextOf(items_.Get(field));
        const auto find = [&](const auto& is_record) {
            return std::ranges::find_if(undone_, [&](const Entry& entry) {
                return entry.field == field && entry.former == value && is_record(entry.record);
            });
        };
        auto found = find([&](int32_t record) { return record == number; });
        if (found == undone_.end()) {
            found = find([&](int32_t record) {
                return contents.contains(record) && contents.at(record) == contents.at(number);
            });
        }
        if (found == undone_.end()) {
            ADD_FAILURE() << "into a wrong record: #" << number;
            return;
        }
        // From now on, each stands for the other.
        const int32_t other = found->record;
        undone_.erase(found);
        for (Entry& entry : undone_) {
            if (entry.record == other || entry.record == number)
                entry.record = entry.record == other ? number : other;
        }
    }

    /// And undoes it again.
    bool RedoStep(const Contents& entered) {
        if (current_.OneIn(2)) {
            sort_field_ = static_cast<int16_t>(1 + current_.Below(kLinkedFields));
            Sort();
            host_links_.Notify();
            NoteRecords("sorted");
        }
        const Contents undone = Read();
        for (const bool is_redo : {true, false}) {
            const StHostRefusals refusals;
            is_redo ? sheet_->UndoMgr().Redo() : sheet_->UndoMgr().Undo();
            host_links_.Notify();
            NoteRecords(is_redo ? "redone" : "undone");
            if (refusals.Any()) return false;
            EXPECT_EQ(WithoutNumbers(Read()), WithoutNumbers(is_redo ? entered : undone));
            if (testing::Test::HasFailure()) return false;
        }
        Renumber(undone);
        return true;
    }

    /// One of two doubles may have been taken for the other.
    void Renumber(Contents expected) {
        const Contents present = Read();
        std::vector<int32_t*> others;
        for (int32_t& number : numbers_) {
            if (present.at(number) != expected.at(number)) {
                others.push_back(&number);
            } else {
                expected.erase(number);
            }
        }
        for (int32_t* number : others) {
            const auto same = std::ranges::find(expected, present.at(*number), &Contents::value_type::second);
            *number = same->first;
            expected.erase(same);
        }
    }

    Case& current_;
    CleanHost clean_;
    devhost::ServiceTable& services_ = TestHost().Services();
    devhost::Links& host_links_ = TestHost().Get<devhost::Links>();
    devhost::Table& items_ = TestHost().Get<devhost::Database>().AddTable(
        L"Items", {{L"Name", HostKind::kText, !current_.OneIn(4)},
                   {L"Price", HostKind::kReal},
                   {L"Ready", HostKind::kTime},
                   {L"Stamp", HostKind::kLong}});
    std::vector<int32_t> numbers_;  ///< In the order of `items_.Records()`.
    std::map<int32_t, std::set<Content>> history_;
    int32_t last_number_ = 0;
    int32_t last_stamp_ = 0;
    int32_t whole_ = 0;
    int32_t refused_ = 0;

    Method method_;
    int16_t sort_field_ = kName;
    bool has_changed_records_ = false;
    bool has_list_changed_ = false;  ///< Since the last entry.
    bool is_pasting_ = false;
    bool is_undoing_ = false;
    std::vector<Entry> undone_;  ///< What is yet to be put back.
    std::vector<Entry> entries_;
    std::vector<std::vector<Entry>> steps_;

    const ServiceSpy save_{Service::kSaveRecord, [this](ServiceRecord&) { Save(); }};
    devhost::ServiceTable::WideHandler store_ =
        services_.AddWide(Service::kSetFieldValue, [this](WideServiceRecord& record) {
            const int16_t field = record.main.field;
            if (is_pasting_)
                entries_.push_back({NumberAt(items_.Position()), field, TextOf(items_.Get(field))});
            const Contents contents = Read();
            store_(record);
            if (is_undoing_) CheckUndone(contents, NumberAt(items_.Position()), field);
        });
    TestSheet sheet_;
};

// Where nobody can tell them apart, nothing is written, and the person is told. That is to stay rare.
TEST(LookAlikeRecords, GetBackWhatWasReplacedInThem) {
    int32_t whole = 0;
    int32_t refused = 0;
    RunCases(500, [&](Case& current) {
        LookAlikes records(current);
        records.Run();
        whole += records.CountWhole();
        refused += records.CountRefused();
    });
    EXPECT_GT(whole, 3 * refused) << refused << " steps were refused";
}

}  // namespace
