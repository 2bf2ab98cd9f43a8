/*
 * Checks spelling in cells, in text frames and through the checker itself, with a scripted prompt
 * in place of the user. The prompt notes the word, runs whatever the test wants to happen while it
 * is open, and returns the correction. Most of the risk lies in that middle step: the focus, the
 * cell, its row or the edit itself can change before the answer comes back. Cell tests type into
 * the edit box and then store or cancel, as storing is what starts the check.
 */
#include "devhost/spelling/spelling.h"

#include "devhost/forms/forms.h"
#include "devhost/spelling/spelling_prompt.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/shared_state.h"
#include "sheet/undo/undo_manager.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "text/spell_checker.h"
#include "values/arrays/string_array.h"

namespace {

using Words = std::vector<std::wstring>;

class Spelling : public testing::Test {
protected:
    Spelling() {
        host_.prompt = [this](const std::wstring& word) {
            // The word is noted before the callback runs, so a test can compare `asked_.back()`
            // with what is selected at that moment. Any word other than "teh" is answered with
            // "total".
            asked_.push_back(word);
            if (while_asking_) while_asking_();
            return word == L"teh" ? L"the" : L"total";
        };
    }
    // The test host outlives the fixture, and the prompt captures `this`, so it must be removed
    // here.
    ~Spelling() override { host_.prompt = nullptr; }

    devhost::Spelling& host_ = TestHost().Get<devhost::Spelling>();
    Words asked_;
    std::function<void()> while_asking_;
};

class CellSpelling : public Spelling {
protected:
    CellSpelling() {
        tsCellStyle style;
        style.spell_check = tsFlag::kOn;
        // Just cell {1, 1} gets the style; a test moves to {2, 1} to have a cell without spell
        // checking.
        sheet_.ApplyStyle({1, 1, 1, 1}, style);
        sheet_.Settings().ask_to_save = 0;
        window_.Show();
        window_.Settle();
    }

    void Type(std::wstring_view text) {
        sheet_.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        sheet_.Editor().GetEditBox()->ReplaceText(text, TextScope::kWholeText);
    }
    std::wstring Finish() {
        sheet_.StoreEntry();
        return GetShownEntry();
    }
    std::wstring Cancel() {
        sheet_.Editor().CancelEntry();
        return GetShownEntry();
    }
    std::wstring GetShownEntry() {
        // Both ways of ending an entry must close the editor, even if the prompt interfered. The
        // text returned is that of the current cell.
        EXPECT_FALSE(sheet_.IsEditing());
        return std::wstring(sheet_.GetCellText(sheet_.GetCurrentCell()).View());
    }

    SheetWindow window_;
    tsTessera& sheet_ = window_.Sheet();
};

// Four cases pass without a prompt: a cancelled entry, a value set directly, an edit stored
// unchanged, and a changed text in a cell without the style.
TEST_F(CellSpelling, OnlyAChangedTextThatIsStoredInSuchACellIsChecked) {
    Type(L"teh");
    EXPECT_EQ(Cancel(), L"");
    sheet_.SetCellValue({1, 1}, std::make_unique<VText>(L"teh"));
    sheet_.Editor().StartEditingCurrentCell(tsEditStart::kWithContent);
    EXPECT_EQ(Finish(), L"teh");
    sheet_.SetCurrentCell({2, 1}, ScrollIntoView::kNo, RedrawMode::kNone);
    Type(L"teh");
    EXPECT_EQ(Finish(), L"teh");
    EXPECT_EQ(asked_, Words());
}

TEST_F(CellSpelling, TheEditOutlastsThePromptsTakingTheFocus) {
    while_asking_ = [&] {
        window_.Area().Activate(false);
        window_.Send(AreaEvent::kGiveUpFocus);
        window_.Area().Activate(true);
    };
    Type(L"teh net, totl");
    EXPECT_EQ(Finish(), L"the net, total");

    // The same is repeated through the entry editor. `asked_` is not cleared in between, so the
    // final list holds two words from each round, in text order.
    tsInputEditor* entry = sheet_.Editor().GetEntryEditor();
    ASSERT_TRUE(entry && entry->RequestFocus());
    entry->ReplaceText(L"a totl of teh day", TextScope::kWholeText);
    EXPECT_EQ(Finish(), L"a total of the day");
    EXPECT_EQ(asked_, (Words{L"teh", L"totl", L"totl", L"teh"}));
}

// Another process of the host may run while the prompt is open.
TEST_F(CellSpelling, TheEntryReplacesWhatAProgramWritesMeanwhile) {
    while_asking_ = [&] {
        const StTurn busy(window_.PlugIn(), tsActor::kProgram);
        sheet_.SetCellValue({1, 1}, std::make_unique<VText>(L"new"));
    };
    Type(L"teh day");
    EXPECT_EQ(Finish(), L"the day");
    sheet_.UndoMgr().Undo();
    // Undo brings back "new" and not the empty cell from before typing, so the undo step has to
    // take the content as it is when the entry is stored.
    EXPECT_EQ(sheet_.GetCellText({1, 1}).View(), L"new");
}

TEST_F(CellSpelling, TheEntryIsGivenBackIfAProgramDeletesItsRowMeanwhile) {
    while_asking_ = [&] {
        const StTurn busy(window_.PlugIn(), tsActor::kProgram);
        DeleteLinesAsEdit(sheet_, {Axis::kRows, 1, 1});
    };
    Type(L"teh day");
    EXPECT_EQ(Finish(), L"");
    // With its row gone the entry has no cell to go to, so it is kept among the lost entries, as
    // typed and without the correction.
    EXPECT_EQ(tsSharedState::Get().LostEntries().Take(), L"teh day");
}

TEST_F(CellSpelling, TheEditMayBeDiscardedMeanwhile) {
    while_asking_ = [&] { sheet_.Editor().CancelEntry(); };
    Type(L"teh totl");
    EXPECT_EQ(Finish(), L"");
}

TEST_F(CellSpelling, TheHostsFormOffersAlternatives) {
    // Replaces the fixture's scripted prompt by the real form, so `asked_` stays empty here.
    // `std::ref` passes the host itself instead of a copy.
    host_.prompt = std::bind_front(devhost::AskSpelling, std::ref(TestHost()));
    devhost::Forms& forms = TestHost().Get<devhost::Forms>();
    forms.Expect(L"HostSpelling").Choose(L"vAlternatives", L"Receive").Click(L"bChange");
    forms.Expect(L"HostSpelling").Click(L"bSkip");
    // Escape at "totl" ends the whole check, so "amont" gets no form although it is misspelled
    // too. Skipping "teh" before that left the check running.
    forms.Expect(L"HostSpelling").Escape();
    Type(L"Recieve teh totl amont");
    EXPECT_EQ(Finish(), L"Receive teh totl amont");
    EXPECT_EQ(forms.TakeReports(), Words());
}

TEST_F(Spelling, AFrameCountsInCharactersAndShowsTheWord) {
    VFrameTextEdit frame(nullptr, text_option::kEnabled, VRect(0, 0, 200, 20));
    // With 16-bit `wchar_t` the second symbol takes two units, so "totl" starts at index 5.
    // Counting code points would give 4 and select " tot", which the comparison in the prompt
    // would reveal.
    frame.SetText(L"\u20AC \U0001F4B6 totl teh");
    while_asking_ = [&] {
        EXPECT_EQ(frame.GetText(frame.GetSelection()), asked_.back());
        EXPECT_TRUE(frame.GetOption(text_option::kKeepSelectionVisible));
    };
    // Without a component the check must do nothing and leave the frame unmodified. The pointer is
    // global, so it is put back before the second check.
    IHostSpellChecker* component = std::exchange(gSpellChecker, nullptr);
    frame.CheckSpelling();
    gSpellChecker = component;
    EXPECT_FALSE(frame.IsModified());

    frame.CheckSpelling();
    EXPECT_EQ(frame.GetText(), L"\u20AC \U0001F4B6 total the");
    EXPECT_TRUE(frame.IsModified());
    EXPECT_FALSE(frame.GetOption(text_option::kKeepSelectionVisible));
}

TEST_F(Spelling, ATextIsAlsoCheckedWithoutAskingTheUser) {
    struct Text final : VNLSAPISpellCheckerCom {
        const std::wstring words = L"the qwzx";

        // `last` is exclusive: the eight characters give {0, 8}, and the range 0 to 3 covers "the"
        // alone. That range passes, while the whole text fails until "qwzx" is ignored.
        Bounds GetTextBounds() const override { return {0, static_cast<uint32_t>(words.size())}; }
        std::wstring GetText(Bounds bounds) const override {
            return words.substr(bounds.first, bounds.last - bounds.first);
        }
        bool ReplaceText(std::wstring_view, Bounds) override { return false; }
    } text;
    VNLSAPISpellChecker checker(&text);
    EXPECT_TRUE(checker.CheckRange(0, 3));
    EXPECT_FALSE(checker.CheckAll());
    checker.IgnoreWord(L"qwzx", false);
    EXPECT_TRUE(checker.CheckAll());
    EXPECT_FALSE(checker.SetOption(1) || checker.CallOption(1, 2, 3) != 0);
    EXPECT_TRUE(asked_.empty());
}

// The host's component calls the text, and an exception would end the host.
TEST_F(Spelling, ATextThatFailsKeepsItsWord) {
    struct Text final : VNLSAPISpellCheckerCom {
        Bounds GetTextBounds() const override { return {0, 3}; }
        std::wstring GetText(Bounds) const override { return L"teh"; }
        bool ReplaceText(std::wstring_view, Bounds) override { throw std::bad_alloc(); }
    } text;
    VNLSAPISpellChecker(&text).Check();
    // One entry shows that the failed replacement neither escapes from `Check` nor makes it ask
    // for the same word again.
    EXPECT_EQ(asked_, Words{L"teh"});
}

TEST_F(Spelling, ASecondCheckIsRefusedAndLeavesTheFirstAttached) {
    VFrameTextEdit frame(nullptr, text_option::kEnabled, VRect(0, 0, 200, 20));
    frame.SetText(L"teh totl");
    // Starts a check from inside the prompt of the first. Were it accepted, it would prompt again
    // and nest without end; refused, it lets the outer check go on to "totl".
    while_asking_ = [&] { frame.CheckSpelling(); };
    frame.CheckSpelling();
    EXPECT_EQ(frame.GetText(), L"the total");

    // Learning a word and asking for suggestions need no text, so the checker is made with a null
    // one.
    VNLSAPISpellChecker checker(nullptr);
    checker.LearnWord(L"ottoman", false);
    VArrayString suggestions;
    checker.GetSuggestions(L"otoman", suggestions, false);
    ASSERT_EQ(suggestions.GetCount(), 1);
    EXPECT_EQ(suggestions.GetText(1).View(), L"ottoman");
}

}  // namespace
