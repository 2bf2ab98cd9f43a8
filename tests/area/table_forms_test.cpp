// The area in the host's form editor, in lists, in a record's form and in printed forms.

#include "abi/mac_layer/form_printing.h"
#include "core/scope_exit.h"
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "devhost/services/folders.h"
#include "devhost/table_forms/form_printing.h"
#include "devhost/table_forms/form_views.h"
#include "devhost/table_forms/passive_area.h"
#include "devhost/table_forms/record_window.h"
#include "documents/templates/area_template.h"
#include "forms/area/design_plug_in.h"
#include "graphics/graphics.h"
#include "host/package/package.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sort_records.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "sheet/view/display_options.h"
#include "support/canvas.h"
#include "support/dialog_test.h"
#include "support/printer_defaults.h"
#include "support/sample_database.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "values/arrays/string_array.h"
#include "values/numbers.h"

namespace {

using devhost::PassiveArea;
using Use = PassiveArea::Use;
using enum tsDisplayOption;

// Drives an area through a fake host and checks what reaches the database, the canvas and the
// dialogs. A test opens the area either as a PassiveArea in one use, with events sent by hand, or
// through a RecordWindow, which stores and loads the sheet as the form turns from record to
// record. Dialogs are scripted with Expect before the call that opens them. The tests share one
// form description, whose stored data the properties dialog edits, and one database, whose current
// record all open windows follow.
class TableForms : public DialogTest {
protected:
    // The order is top, left, bottom, right, so the area is 100 high and 300 wide and starts 20
    // from the left.
    static constexpr HostRect kBounds = {10, 20, 110, 320};

    // Runs after the locals of the test are gone, so that an area still registered under one of
    // these roles was left behind by the test. The port goes first, while the canvas whose device
    // context it was made from still exists.
    ~TableForms() override {
        mac::DisposePort(port_);
        for (const AreaRole role :
             {AreaRole::kDesign, AreaRole::kOutput, AreaRole::kPrinting, AreaRole::kOffScreen}) {
            EXPECT_EQ(gPackage->ReferencesOf(role).size(), 0u);
        }
    }

    // The braces construct the area directly in the caller's variable, so no copy with the same
    // reference ever exists. The area keeps using port_ and form_, and must be gone before the
    // fixture is.
    PassiveArea Open(Use use) { return {TestHost(), use, form_, port_, kBounds}; }
    devhost::Visit& ExpectProperties() { return Expect(L"TSAdvancedProperties"); }
    // Opens a design area only for the length of the dialog. The block in form_ is handed over to
    // be edited in place, so whatever OK stores is there for the next call or for a running form.
    // Queue the dialog with ExpectProperties() first.
    void EditProperties() { Open(Use::kDesign).EditProperties(form_.stored_data); }

    /// Saves a sheet with the current record.
    void SaveRows(int32_t count) {
        // Nothing here saves explicitly. The sheet goes into the record's field when the window is
        // destroyed at the end of the function.
        devhost::RecordWindow record(TestHost(), form_);
        tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
        // Cells are given as column, then row, so this fills column 1 downwards. With a count of 0
        // nothing is entered and the sheet stays as it was loaded.
        for (int32_t row = 1; row <= count; ++row)
            sheet.SetCellValue({1, row}, std::make_unique<VText>(L"row"));
    }

    SampleDatabase database_;
    devhost::TableForm form_;
    Canvas canvas_{400, 200};
    // Has to be declared after canvas_, because members are initialized in the order of their
    // declaration and this one needs the canvas's device context.
    mac::Port port_ = mac::NewDevicePort(canvas_.GetDC());
};

TEST_F(TableForms, TheEditorsLabelTellsWhetherTheAreaHasItsField) {
    // The new table becomes number 3. Its Sheet_ has the default kind, which is not a BLOB,
    // whereas table 1 has the proper field and table 2 has no field of that name.
    database_->AddTable(L"Texts", {{L"Sheet_"}});
    const std::tuple<int16_t, std::wstring_view, bool> cases[] = {{1, L"saved in the field Sheet_", false},
                                                                  {2, L"there is no BLOB field Sheet_", true},
                                                                  {3, L"Sheet_ is not a BLOB field", true}};
    for (const auto& [table, remark, warns] : cases) {
        SCOPED_TRACE(table);
        form_.table = table;
        PassiveArea area = Open(Use::kDesign);
        // A design area is looked up in the package as a VDesignPlugIn. It has no entry in the
        // shared state, as the last check of the loop confirms, so FindArea would not find it.
        auto& design = dynamic_cast<VDesignPlugIn&>(*gPackage->FindObject(area.Reference()));
        const std::wstring label = design.ComposeLabel(*gResourceChainFile, design.GetFieldStatus());
        EXPECT_TRUE(label.starts_with(L"Sheet: ") && label.ends_with(remark)) << label;
        canvas_.Clear();
        area.DrawDesign(canvas_.GetDC());
        // The warning is told by its colour: red pixels may appear only for the two tables without
        // a usable field. The canvas is cleared before each drawing, else red from table 2 would
        // still count later.
        EXPECT_EQ(canvas_.Count(kRedRGB) > 0, warns);
        EXPECT_GE(canvas_.Ink().left, kBounds.left);
        EXPECT_FALSE(tsSharedState::FindArea(area.Reference()));
    }
}

TEST_F(TableForms, TheDesignersChoicesReachTheRunningForm) {
    // Each click on bProperties opens a properties dialog and uses up one of the two expectations
    // that follow, in this order. The second dialog therefore starts with what the first one
    // stored.
    Expect(L"HostFormEditor").Screenshot().Click(L"bProperties").Click(L"bProperties").Click(L"bClose");
    ExpectProperties()
        .Then(IsDisabled(L"bDelete"))
        .Click(L"cb32")
        .Type(L"cb22", L"55")
        .Click(L"cb1")
        .Then(IsDisabled(L"cb3"))
        .Screenshot(L"Properties1")
        .Choose(L"vOnglet", 2)
        .Choose(L"_tsPop15", 3)
        .Screenshot(L"Properties2")
        .Choose(L"vOnglet", 3)
        .Click(L"rbSelectMode4")
        .Click(L"cbDragMode4")
        .Click(L"cbDragMode7")
        .Then(ShowsValue(L"cbDragMode0", 0))
        .Type(L"vDropSignature", L"invoice")
        .Click(L"bAddDrop")
        .Type(L"vDropSignature", L"invoice")
        .Click(L"bAddDrop")
        .Type(L"vDropSignature", L"Inv@")  // Which OK adds.
        .Screenshot(L"Properties3")
        .Choose(L"vOnglet", 4)
        .Click(L"cbTrigger42")
        .Click(L"cbTriggerSaisie")
        .Click(L"cbTrigger15")
        .Screenshot(L"Properties4")
        .Choose(L"vOnglet", 5)
        .Type(L"cb17", L"59")
        .Screenshot(L"Properties5")
        .Choose(L"vOnglet", 6)
        .Then([](devhost::Form& form) { EXPECT_FALSE(form.At(L"bDefault").visible); })
        .Click(L"bOK");
    // The second visit proves that the choices were stored and read again. It presses bDefault on
    // page 5 only, and what was chosen on other pages has to survive that: the running form below
    // still has the row header width 55 and the selection mode 4.
    ExpectProperties()
        .Then(ShowsValue(L"rbSelectMode4", 1))
        .Then(ShowsValue(L"cbDragMode7", 1))
        .Then(ShowsValue(L"cbTrigger42", 0))
        .Then(ShowsValue(L"cbTrigger43", 1))
        .Then(ShowsValue(L"_tsPop15", 3))
        .Choose(L"vOnglet", 5)
        .Click(L"bDefault")
        .Click(L"bOK");
    RunFormEditor(TestHost(), form_);

    // The form is opened only after the editor has closed, so the options can have come from
    // nowhere but the stored block.
    devhost::RecordWindow record(TestHost(), form_);
    tsPlugIn& area = *tsPlugIn::Find(record.Window().Reference());
    EXPECT_TRUE(area.ApplyStoredOptions());
    // The drag sources are a set of bits, one for each box by its number: boxes 4 and 7 were
    // clicked, which gives 16 + 128.
    constexpr std::pair<tsDisplayOption, int32_t> kExpected[] = {
        {kVerticalGridLines, 0}, {kHorizontalGridLines, 1}, {kRowHeaderWidth, 55},
        {kSelectionShown, 0},    {kEnterAction, 2},         {kReturnKeyMode, 2},
        {kSelectionMode, 4},     {kDragSources, 128 + 16},  {kAllowedActions, 651},
        {kEditStartActions, 0},  {kDragStartActions, 520},  {kColumnSeparator, 9}};
    for (const auto& [option, value] : kExpected) {
        EXPECT_EQ(GetDisplayOption(*area.GetSheet(), option), value) << static_cast<int32_t>(option);
    }
    VArrayString signatures;
    area.GetSignatures(tsPlugIn::Signatures::kDrop, signatures);
    // Three texts were typed, but invoice was added twice and is kept once. The last one was never
    // added with the button, and OK took it along. The array counts from 1.
    ASSERT_EQ(signatures.GetCount(), 2);
    EXPECT_EQ(signatures.GetText(1), L"invoice");
    EXPECT_EQ(signatures.GetText(2), L"Inv@");
}

TEST_F(TableForms, OnlyAWholeBlockIsShownAndCancelHandsBackAnyBlock) {
    // The click turns cb26 off, away from its default. The box thereby tells later whether a block
    // has been read, which shows 0, or refused in favour of the defaults, which shows 1.
    ExpectProperties().Click(L"cb26").Click(L"bOK");
    EditProperties();
    const std::vector<uint8_t> good = form_.stored_data;
    // These are byte offsets into the stored block of 208 bytes. If its layout changes, the size
    // check stops the test before the wrong bytes are altered.
    constexpr size_t kVersion = 4, kSecondGroup = 92, kSignatureCount = 152;
    ASSERT_EQ(good.size(), 208u);

    std::vector blocks(5, good);
    // Reverses the bytes of each 4-byte word, as in a block from a machine with the other byte
    // order. The block must still be read in full. The steps of 4 end exactly at the end, since
    // 208 is 52 words.
    for (auto word = blocks[0].begin(); word != blocks[0].end(); word += 4) std::reverse(word, word + 4);
    blocks[1][kVersion] = 1;
    blocks[2][kSecondGroup] = '9';
    // Alters the highest byte of a little-endian count, which makes it more than two thousand
    // million. A reader must compare the count with the size of the block before it relies on it.
    blocks[3][kSignatureCount + 3] = 0x7F;
    // One byte short is enough for the block to be refused as a whole.
    blocks[4].pop_back();
    for (const std::vector<uint8_t>& block : blocks) {
        form_.stored_data = block;
        // Only the block with the reversed bytes shows the stored 0. The four damaged ones show
        // the default 1, even where just one byte differs.
        ExpectProperties().Then(ShowsValue(L"cb26", &block != &blocks[0])).Escape();
        EditProperties();
        // Escape has to return the very bytes that came in, also those of a block that could not
        // be read and of one in the other byte order. Merely looking at the properties must not
        // convert or reset them.
        EXPECT_EQ(form_.stored_data, block);
    }
}

TEST_F(TableForms, AnOpenAreaInTheEditorTakesTheSameQuestions) {
    PassiveArea area = Open(Use::kDesign);
    EXPECT_EQ(AnswerOf(area.Send(AreaEvent::kOpenDesignQueryData)), AreaAnswer::kHasProperties);
    AreaCreationRecord record;
    ExpectProperties().Click(L"bOK");
    // The answer comes in two parts: the modifiers say that there is data, and the record receives
    // the data with its size.
    EXPECT_EQ(area.Send(AreaEvent::kOpenDesignEditProperties, &record).modifiers, kAreaHasData);
    EXPECT_GT(record.data_size, 0);
    // The data in the record belongs to the area that made it, so the host hands it back with this
    // event once it is done with it.
    area.Send(AreaEvent::kOpenDesignReleaseData, record.data);
    // Older hosts have an area made for each drawing.
    EXPECT_EQ(AnswerOf(area.Send(AreaEvent::kDesignDraw)), AreaAnswer::kDrawn);
    EXPECT_FALSE(canvas_.Ink().IsEmpty());
}

TEST_F(TableForms, DeletingLeavesAnEmptyBlockIfTheDesignerConfirms) {
    ExpectProperties().Click(L"bOK");
    EditProperties();
    int questions = 0;
    auto& confirm = TestHost().Get<devhost::Alerts>().GetUser().confirm;
    // Says no to the first question and yes to the second. The first click on bDelete thus leaves
    // the dialog open with everything in place, and only the second one deletes.
    confirm = [&](const std::wstring&) { return ++questions == 2; };
    ExpectProperties().Click(L"bDelete").Click(L"bDelete");
    EditProperties();
    // The lambda refers to a local variable, and the host's alerts are used by other tests as
    // well, so it must be taken out before this test returns.
    confirm = nullptr;
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 2u);
    // The length has to be given, because the literal contains zero bytes and the string would
    // otherwise end at the first of them.
    EXPECT_EQ(std::string(form_.stored_data.begin(), form_.stored_data.end()),
              std::string("CDST\0\0\1\0LLUN\x10\0\0\0", 16));
    // An empty block is a valid block, and the dialog opens with it. It counts as nothing to
    // delete, so the button is disabled, as it is for a form that never had any properties.
    ExpectProperties().Then(IsDisabled(L"bDelete")).Escape();
    EditProperties();
}

TEST_F(TableForms, InAListTheAreaShowsNothingAndLeavesTheFieldAlone) {
    SaveRows(1);
    // Taken before the area is opened, so that the comparison below would notice if the list's
    // area answered the store event by writing its own empty sheet over the saved one.
    const std::vector<uint8_t> saved = database_.Products().Get(SampleDatabase::kSheet.field).AsBytes();
    PassiveArea area = Open(Use::kOutput);
    area.Send(AreaEvent::kUpdate);
    area.Send(AreaEvent::kStoreDocument);
    EXPECT_TRUE(canvas_.Ink().IsEmpty());
    EXPECT_EQ(database_.Products().Get(SampleDatabase::kSheet.field).AsBytes(), saved);
    EXPECT_EQ(AnswerOf(area.Send(AreaEvent::kIsFocusable)), AreaAnswer::kNotFocusable);
    EXPECT_EQ(uint16_t{area.Send(AreaEvent::kMouseDown).modifiers}, 112);

    // The area opened above is still alive and is one of the six references. The others go with
    // the five records of the sample.
    Expect(L"HostList")
        .Then([](devhost::Form&) { EXPECT_EQ(gPackage->ReferencesOf(AreaRole::kOutput).size(), 6u); })
        .Screenshot()
        .Escape();
    RunRecordList(TestHost(), form_);
}

TEST_F(TableForms, TheRecordsFormSavesEachSheetWithItsRecord) {
    SaveRows(1);
    devhost::RecordWindow record(TestHost(), form_);
    // One sheet object serves all records of the window and only its contents are exchanged, so
    // this reference stays good across Goto and AddRecord.
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    sheet.SetCellValue({2, 1}, std::make_unique<VText>(L"later"));
    record.Goto(2);
    // Record 2 has no sheet yet. The cell must be empty and not keep the row of record 1.
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"");
    record.AddRecord();
    // The sample has five records, so the new one is the sixth and is current at once.
    EXPECT_EQ(database_.Products().Position(), 6);
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"new"));
    record.Goto(1);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"row");
    EXPECT_EQ(sheet.GetCellText({2, 1}), L"later");
    record.Goto(6);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"new");
}

// The form would save the sheet, and all else that it holds, with whatever record is current by then.
TEST_F(TableForms, TheSheetNeverMovesTheRecordUnderItsOwnForm) {
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    // Column 1 shows the price of one record in each row. Row 1 is therefore the form's own
    // record, while work on row 3 would need the table to go to record 3.
    sheet.Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kPrice, {}}}));
    devhost::Table& products = database_.Products();
    EXPECT_FALSE(products.settings.idle);
    // The refusal must not depend on the host's setting: what is tried below is turned down in
    // both rounds. Only the entry in row 1 succeeds, because it needs no move to another record.
    for (const bool host_allows_it : {false, true}) {
        SCOPED_TRACE(host_allows_it);
        products.settings.idle = host_allows_it;
        sheet.SetCurrentCell({1, 3}, ScrollIntoView::kNo, RedrawMode::kNone);
        sheet.Editor().StartEditingCurrentCell(tsEditStart::kWithContent);
        sheet.Editor().CancelEntry();
        EXPECT_FALSE(sheet.SetCellValue({1, 3}, std::make_unique<VReal>(5)));
        EXPECT_FALSE(SortRecords(sheet, 1, true, tsLinkedSortMode::kSort));
        Expect(L"TSImportFields").Then(IsDisabled(L"bSearch")).Then(IsDisabled(L"bSort")).Escape();
        sheet.GetArea()->ExecuteAreaCommand(nullptr, area_command::kImportFields);
        EXPECT_EQ(products.Position(), 1);
        EXPECT_TRUE(sheet.SetCellValue({1, 1}, std::make_unique<VReal>(5)));
    }
}

// Each sign by which the sheet knows its record may change alone.
TEST_F(TableForms, ARecordIsKnownAgainUnderANewNameAndInANewPlace) {
    devhost::Table& products = database_.Products();
    // The three signs are the record's name, its place in the selection and the contents of its
    // sheet field. Each function changes one of them and leaves the record current.
    const std::function<void()> changes[] = {
        [&] { products.Set(SampleDatabase::kName.field, devhost::Value::Text(L"renamed")); },
        [&] {
            products.Reorder({2, 1, 3, 4, 5});
            products.Goto(2);
        },
        [&] { products.Set(SampleDatabase::kSheet.field, devhost::Value::Blob(std::vector<uint8_t>(9))); },
    };
    auto& confirm = TestHost().Get<devhost::Alerts>().GetUser().confirm;
    confirm = [](const std::wstring&) { return true; };
    for (const auto& change : changes) {
        SCOPED_TRACE(&change - changes);
        devhost::RecordWindow record(TestHost(), form_);
        tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
        // The text carries the number of the round, so that a sheet saved in an earlier round
        // cannot pass for the one typed now.
        const std::wstring typed = L"typed before change " + std::to_wstring(&change - changes);
        sheet.SetCellValue({1, 1}, std::make_unique<VText>(typed));
        change();
        // Read after the change, because the second function moves the record from place 1 to
        // place 2, where it stays for the last round.
        const int32_t position = products.Position();
        record.Goto(position + 1);
        EXPECT_EQ(sheet.GetCellText({1, 1}), L"");
        record.Goto(position);
        EXPECT_EQ(sheet.GetCellText({1, 1}), typed);
    }
    confirm = nullptr;
    // One question in all three rounds together. The other changes must go through without asking.
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
}

// A renamed copy of the record would be just so, with the same sheet. It must not get this one.
TEST_F(TableForms, ARecordUnderANewNameInANewPlaceIsInDoubtAndHasNotGone) {
    SaveRows(1);
    devhost::RecordWindow record(TestHost(), form_);
    tsSharedState::FindSheet(record.Window().Reference())
        ->SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    devhost::Table& products = database_.Products();
    // Two of the signs change here, the name and the place. Either alone would still identify the
    // record, but both together do not, so the sheet is offered for a file instead of being
    // stored.
    products.Set(SampleDatabase::kName.field, devhost::Value::Text(L"renamed"));
    EXPECT_TRUE(products.Save());
    products.Reorder({2, 1, 3, 4, 5});
    products.Goto(2);
    Expect(L"TSDirtyDocument")
        .Then(ShowsText(L"vPrompt",
                        L"\"Sheet\" is not stored in its record, and is lost when you go on. Do you "
                        L"want to save it in a file?"))
        .Click(L"b2");
    record.Goto(3);
}

// As when a search for doubles has left all of them. That neither record has a sheet yet proves nothing, nor
// that both have a copy of one.
TEST_F(TableForms, ASheetGoesIntoNoRecordThatAProgramFindsBeneathTheForm) {
    devhost::Table& products = database_.Products();
    const auto enter = [](devhost::RecordWindow& record, const wchar_t* text) {
        tsSharedState::FindSheet(record.Window().Reference())
            ->SetCellValue({1, 1}, std::make_unique<VText>(text));
    };
    for (const bool have_copies : {false, true}) {
        SCOPED_TRACE(have_copies);
        // The second round first gives every product the same stored sheet. The inner window must
        // be closed before the field is read, since only closing it stores the sheet. The loop
        // ends when Goto returns false after the last record.
        if (have_copies) {
            {
                devhost::RecordWindow record(TestHost(), form_);
                enter(record, L"copy");
            }
            products.Save();
            const devhost::Value copy = products.Get(SampleDatabase::kSheet.field);
            for (int32_t position = 1; products.Goto(position); ++position) {
                products.Set(SampleDatabase::kSheet.field, copy);
                products.Save();
            }
        }
        // With Desk alone selected, it is the record at position 1 when the window opens.
        // SelectAll then puts another product at that position, beneath a form that still holds
        // the sheet for Desk.
        products.Select([](const devhost::Record& product) { return product[0].AsText() == L"Desk"; });
        const std::vector<uint8_t> former = products.Get(SampleDatabase::kSheet.field).AsBytes();
        EXPECT_EQ(former.empty(), !have_copies);
        devhost::RecordWindow record(TestHost(), form_);
        enter(record, L"typed");
        products.SelectAll();
        TestHost().Get<devhost::Links>().Notify();
        Expect(L"TSDirtyDocument").Click(L"b2");
        record.Goto(2);
        // The typed sheet must be in none of the products: the field is empty everywhere in the
        // first round and holds the old copy in the second. Field numbers start at 1 and the
        // values of a record at 0, hence the subtraction.
        for (const devhost::Record& product : products.Records())
            EXPECT_EQ(product[SampleDatabase::kSheet.field - 1].AsBytes(), former);
    }
}

// The host tells of a search only after the event in which a method has made it.
TEST_F(TableForms, ASheetGoesIntoNoRecordThatAMethodFindsAsItHearsOfTheEntry) {
    devhost::Table& products = database_.Products();
    const auto select = [&](const wchar_t* name) {
        products.Select([&](const devhost::Record& product) { return product[0].AsText() == name; });
    };
    // The search finds another record in the first round and the same one in the second. Only the
    // first may keep the sheet from being stored.
    for (const wchar_t* found : {L"Lamp", L"Desk"}) {
        SCOPED_TRACE(found);
        select(L"Desk");
        devhost::RecordWindow record(TestHost(), form_);
        tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
        // The search runs inside the event for the changed cell, which is in the middle of the
        // form's turn to the next record. The comma discards the result of select and returns an
        // empty value to the host.
        const RecordingMethod search(L"Search", [&] { return select(found), devhost::Value(); });
        sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), VText(search.Name()));
        // The entry is left open in the editor. Goto ends it, and only then does the method hear
        // of the change and make its search.
        sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        sheet.Editor().GetEditBox()->ReplaceText(L"typed", TextScope::kWholeText);
        const bool is_found_again = found == std::wstring(L"Desk");
        if (!is_found_again) Expect(L"TSDirtyDocument").Click(L"b2");
        record.Goto(1);
        // Position 1 belongs to the product that was found. For Lamp that is a record without a
        // sheet, for Desk the record that has just received the entry.
        EXPECT_EQ(sheet.GetCellText({1, 1}), is_found_again ? L"typed" : L"");
    }
}

// What is still open in an editor has been saved with its record.
TEST_F(TableForms, NobodyGetsBackAnEntryThatIsSavedAsTheFormTurns) {
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    ASSERT_TRUE(sheet.SetFieldCell({2, 2}, SampleDatabase::kPrice));
    sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
    sheet.Editor().GetEditBox()->ReplaceText(L"typed", TextScope::kWholeText);
    // From here the test plays the host's part when a form turns: store, save, go to the next
    // record, load. The store event also takes in the entry that is still open.
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    EXPECT_TRUE(database_.Products().Save());
    sheet.SetModified();  // The host reports that the bound cell shows another record.
    database_.Products().Goto(2);
    record.Window().Area().Send(AreaEvent::kLoadDocument);
    // The sheet was marked as modified after it had been stored, by the bound cell alone. Nothing
    // is unsaved, so nobody may be asked.
    EXPECT_TRUE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
    record.Goto(1);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"typed");
}

// Else whichever form is left last would replace the other one's sheet in silence.
TEST_F(TableForms, APersonChoosesBetweenTwoFormsThatHaveChangedOneSheet) {
    const auto type = [](devhost::RecordWindow& record, const wchar_t* text) {
        tsSharedState::FindSheet(record.Window().Reference())
            ->SetCellValue({1, 1}, std::make_unique<VText>(text));
    };
    // Serves both as the answer to the question and as the mark of the round. The first round
    // keeps the other form's sheet, the second replaces it.
    bool replaces = false;
    int questions = 0;
    auto& confirm = TestHost().Get<devhost::Alerts>().GetUser().confirm;
    confirm = [&](const std::wstring&) { return ++questions, replaces; };
    // In the first round the second form stores its text on closing, the answer is no, and record
    // 1 keeps \"second\". In the next round the second form stores \"third\", the answer is yes,
    // and \"first\" takes its place. That makes one question a round.
    for (const wchar_t* left : {L"second", L"first"}) {
        devhost::RecordWindow first(TestHost(), form_);
        type(first, L"first");
        {
            devhost::RecordWindow second(TestHost(), form_);
            type(second, replaces ? L"third" : L"second");
        }
        // What is not stored can be kept in a file.
        if (!replaces) Expect(L"TSDirtyDocument").Click(L"b2");
        first.Goto(2);
        first.Goto(1);
        EXPECT_EQ(tsSharedState::FindSheet(first.Window().Reference())->GetCellText({1, 1}), left);
        replaces = true;
    }
    EXPECT_EQ(questions, 2);
    confirm = nullptr;
    TestHost().Get<devhost::Alerts>().TakeShown();
}

// The answer was meant for the record that the question was about.
TEST_F(TableForms, AProgramThatGoesToAnotherRecordDuringTheQuestionLosesNoSheetThere) {
    const auto type = [](devhost::RecordWindow& record, const wchar_t* text) {
        tsSharedState::FindSheet(record.Window().Reference())
            ->SetCellValue({1, 1}, std::make_unique<VText>(text));
    };
    devhost::Table& products = database_.Products();
    auto& confirm = TestHost().Get<devhost::Alerts>().GetUser().confirm;
    // Moves the table to record 2 while the question about record 1 is open, and then agrees to
    // the replacement. The yes must not be applied to the record that is current by then.
    confirm = [&](const std::wstring&) { return products.Goto(2), true; };
    {
        devhost::RecordWindow first(TestHost(), form_);
        type(first, L"first");
        {
            devhost::RecordWindow second(TestHost(), form_);
            type(second, L"second");
        }
        Expect(L"TSDirtyDocument").Click(L"b2");
        first.Goto(3);
    }
    confirm = nullptr;
    TestHost().Get<devhost::Alerts>().TakeShown();
    products.Goto(2);
    // Record 2 was never shown in a form with a sheet of its own, so anything in its field would
    // be the sheet that was typed for record 1.
    EXPECT_TRUE(products.Get(SampleDatabase::kSheet.field).AsBytes().empty());
}

// Goes through adding, renaming, copying and leafing, partly with two forms on one record, and
// ends with no alert shown. The steps build on each other: records 6 and 7 are made here and used
// further down.
TEST_F(TableForms, ARecordsSheetAsksNothingInOrdinaryWork) {
    const auto type = [](devhost::RecordWindow& record, const wchar_t* text) {
        tsSharedState::FindSheet(record.Window().Reference())
            ->SetCellValue({1, 1}, std::make_unique<VText>(text));
    };
    const auto shown = [](devhost::RecordWindow& record) {
        return tsSharedState::FindSheet(record.Window().Reference())->GetCellText({1, 1}).ToWide();
    };
    devhost::Table& products = database_.Products();
    const auto rename = [&](const wchar_t* name) {
        products.Set(SampleDatabase::kName.field, devhost::Value::Text(name));
    };
    {
        devhost::RecordWindow record(TestHost(), form_);
        record.AddRecord();
        rename(L"Stool");
        type(record, L"stool");
        // The program saves the record before the area is told to store its sheet. The field is
        // then changed in a record that is already saved, and renamed and typed in again, all
        // without a question.
        EXPECT_TRUE(products.Save());
        record.Window().Area().Send(AreaEvent::kStoreDocument);
        rename(L"Bar stool");
        type(record, L"bar stool");

        // The copy gets the sheet as it was last stored. \"bar stool\" is still only in the open
        // window at that moment, so record 7 shows \"stool\".
        devhost::Record copy = products.Records().back();
        copy[SampleDatabase::kSheet.field - 1] = products.Get(SampleDatabase::kSheet.field);
        products.AddRecord(copy);
        record.Goto(7);
        EXPECT_EQ(shown(record), L"stool");
        rename(L"Copy");
        type(record, L"copy");
        record.Goto(6);
        EXPECT_EQ(shown(record), L"bar stool");
        {
            // The first form shows the same record but has no changes since it loaded it. It may
            // therefore take over what the second form stores, and shows it after leaving the
            // record and coming back.
            devhost::RecordWindow second(TestHost(), form_);
            type(second, L"typed in the second form");
        }
        record.Goto(7);
        EXPECT_EQ(shown(record), L"copy");
        record.Goto(6);
        EXPECT_EQ(shown(record), L"typed in the second form");

        // A second form that has only shown the record stores nothing that the first has to ask about,
        // whether it is closed after somebody has typed in the first, or before.
        for (const int32_t position : {2, 3}) {
            record.Goto(position);
            if (position == 2) type(record, L"typed in the first form");
            { const devhost::RecordWindow second(TestHost(), form_); }
            if (position == 3) type(record, L"typed in the first form");
            record.Goto(6);
            record.Goto(position);
            EXPECT_EQ(shown(record), L"typed in the first form");
        }

        // To have saved a sheet in a file as well keeps it from no record, whatever the first form does.
        record.Goto(4);
        type(record, L"typed in the first form");
        {
            devhost::RecordWindow second(TestHost(), form_);
            // Both windows work on one table, so this also moves the record beneath the first
            // form.
            second.Goto(5);
            type(second, L"saved in a file");
            // Leaves the sheet as saving it to a file does: unmodified, although its record does
            // not have it yet. Closing the window has to store it all the same.
            tsSharedState::FindSheet(second.Window().Reference())->SetModified(false);
        }
        // Brings back the record of the first form before that form turns, since the second one
        // has left the table at record 5.
        products.Goto(4);
        record.Goto(5);
        EXPECT_EQ(shown(record), L"saved in a file");
        record.Goto(6);
    }
    EXPECT_TRUE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
}

// A total, say, that the host is about to save.
TEST_F(TableForms, TheMethodThatHearsOfTheLastEntryFillsInTheRecordBeforeTheFormTurns) {
    devhost::Table& products = database_.Products();
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    const auto type = [&](const wchar_t* text) {
        sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        sheet.Editor().GetEditBox()->ReplaceText(text, TextScope::kWholeText);
    };
    bool closes = false;
    const RecordingMethod method(L"Total", [&] {
        // Without a number in the cell the price becomes 0. The sheet has to be read before the
        // area is closed below, because it belongs to that area.
        products.Set(SampleDatabase::kPrice.field,
                     devhost::Value::Real(sheet.GetCellNumber(sheet.GetCurrentCell()).value_or(0)));
        if (closes) record.Window().Area().Close(true);
        return devhost::Value();
    });
    sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), VText(method.Name()));
    type(L"12");
    // The program may save the record while somebody is typing.
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    EXPECT_EQ(products.Get(SampleDatabase::kPrice.field).AsReal(), 12);
    type(L"125");
    record.Goto(2);
    // The entry was still open when the form turned. Its method must have run before the host
    // saved record 1, or the price would still be 12.
    EXPECT_EQ(products.Selected(1)[SampleDatabase::kPrice.field - 1].AsReal(), 125);
    // From now on the method closes the very area whose event it is handling. The price must still
    // reach record 2, and the window has no reference afterwards.
    closes = true;
    type(L"34");
    record.Goto(3);
    EXPECT_EQ(products.Selected(2)[SampleDatabase::kPrice.field - 1].AsReal(), 34);
    EXPECT_EQ(record.Window().Reference(), 0u);
}

// The record's field would take the sheet, and the host then drop that without a word.
TEST_F(TableForms, ASheetInALockedRecordIsNotTakenForSaved) {
    devhost::Table& products = database_.Products();
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    products.SetLocked(true);
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    Expect(L"TSDirtyDocument").Click(L"b2");
    // The store has to notice the lock and ask, and the sheet must go on counting as unsaved. Only
    // for that reason does the first Goto after unlocking still write it.
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    products.SetLocked(false);
    record.Goto(2);
    record.Goto(1);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"typed");
}

// The person has answered that it shall be saved in a file. A method for that may save the record instead,
// and the record then got the new sheet.
TEST_F(TableForms, ARecordsSheetIsReplacedOnlyOnceItIsInAFile) {
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    // The sheet counts as unmodified, but its record does not have it. The new document must ask
    // nevertheless.
    sheet.SetModified(false);
    // With the command forbidden, the answer to save the sheet leads to no file, so the new
    // document may not replace it.
    sheet.SetAreaCommandAllowed(area_command::kSave, false);
    Expect(L"TSDirtyDocument").Click(L"b0");
    sheet.GetArea()->ExecuteAreaCommand(nullptr, area_command::kNewDocument);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"typed");
}

// Else the area's template would serve only those that nobody has leafed through.
TEST_F(TableForms, ARecordThatSomebodyHasOnlyLookedAtGetsNoSheet) {
    devhost::Table& products = database_.Products();
    {
        devhost::RecordWindow record(TestHost(), form_);
        record.Window().Show();
        record.Window().Pump();
        // Selecting a cell changes the state of the sheet but not its contents, and so must not be
        // a reason to store it.
        tsSharedState::FindSheet(record.Window().Reference())
            ->SelectCell({2, 3}, SelectionChange::kReplace, {2, 3}, RedrawMode::kNow);
        record.Goto(2);
        record.Window().Pump();
    }
    for (const int32_t position : {1, 2}) {
        products.Goto(position);
        EXPECT_TRUE(products.Get(SampleDatabase::kSheet.field).AsBytes().empty()) << position;
    }
}

TEST_F(TableForms, ARecordsSheetShowsWhatTheRecordHoldsNow) {
    devhost::Table& products = database_.Products();
    devhost::RecordWindow record(TestHost(), form_);
    tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
    sheet.SetCellValue({1, 1}, std::make_unique<VText>(L"=[Products]Name"));
    sheet.SetCellValue({1, 2}, std::make_unique<VText>(L"=[Products]Price*2"));
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"Lamp");
    record.Window().Area().Send(AreaEvent::kStoreDocument);
    // The copy has the same sheet with the same formulas but another name. If the results saved
    // with the sheet were shown, the cell would still say Lamp.
    devhost::Record copy = products.Records().front();
    copy[SampleDatabase::kName.field - 1] = devhost::Value::Text(L"Copy");
    copy[SampleDatabase::kSheet.field - 1] = products.Get(SampleDatabase::kSheet.field);
    products.AddRecord(copy);
    record.Goto(6);
    EXPECT_EQ(sheet.GetCellText({1, 1}), L"Copy");
    products.Set(SampleDatabase::kPrice.field, devhost::Value::Real(50));
    EXPECT_TRUE(products.Save());
    // The printed area reads the sheet from the field and calculates it again with the current
    // price: 50 * 2 = 100.
    const PassiveArea printed = Open(Use::kPrinting);
    EXPECT_EQ(tsSharedState::FindSheet(printed.Reference())->GetCellText({1, 2}), L"100");
}

// On paper, an open area of that name is another record's, and often there is none.
TEST_F(TableForms, APrintedSheetKeepsWhatItHasReadOfTheOtherAreaOfItsForm) {
    devhost::Table& quotations = database_->AddTable(L"Quotations", {{L"Name"},
                                                                     {L"Rate", HostKind::kReal},
                                                                     {L"Sheet_", HostKind::kBlob},
                                                                     {L"Summary_", HostKind::kBlob}});
    for (const auto& [name, rate] : {std::pair{L"Lamp", 2}, {L"Desk", 3}})
        quotations.AddRecord({devhost::Value::Text(name), devhost::Value::Real(rate)});
    const int16_t table = database_->CountTables();
    form_ = {.table = table, .other_areas = {L"Summary"}};
    // Describes Summary as the only area of its form, so that it can be printed without an area
    // Sheet beside it.
    const devhost::TableForm summaries{.table = table, .object_name = L"Summary"};
    // Moves the table to the record and leaves it there. A caller with an open window has to go
    // back to that window's record before the window closes.
    const auto printed = [&](int32_t record) {
        quotations.Goto(record);
        const PassiveArea area(TestHost(), Use::kPrinting, summaries, port_, kBounds);
        tsTessera& sheet = *tsSharedState::FindSheet(area.Reference());
        return sheet.GetCellText({1, 1}).ToWide() + L" " + sheet.GetCellText({1, 2}).ToWide();
    };
    {
        devhost::RecordWindow record(TestHost(), form_);
        tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
        tsTessera& summary = *tsSharedState::FindSheet(record.OtherArea(0).Reference());
        const auto shown = [&] { return summary.GetCellText({1, 1}); };
        for (const auto& [position, number] : {std::pair{1, 42}, {2, 77}}) {
            record.Goto(position);
            summary.SetCellValue({1, 1}, std::make_unique<VText>(L"=Sheet.A1"));
            ASSERT_TRUE(summary.SetFieldCell({2, 2}, {table, 2}));
            summary.SetCellValue({1, 2}, std::make_unique<VText>(L"=Sheet.A1*B2"));
            sheet.SetCellValue({1, 1}, std::make_unique<VReal>(number));
            // The result does not matter, but reading the cell has the formula calculated while
            // the area Sheet still shows this record. The summary is then saved with that value.
            std::ignore = summary.GetCellText({1, 2});
        }
        record.Goto(1);
        EXPECT_EQ(shown(), L"42");
        record.Goto(2);
        EXPECT_EQ(shown(), L"77");
        // The open form is on record 2, where Sheet.A1 is 77. The printed summary of record 1 must
        // keep its own 42, multiplied by the rate of its record: 42 * 2 = 84.
        EXPECT_EQ(printed(1), L"42 84");
        quotations.Goto(2);
    }
    // Now no area named Sheet is open at all, and the values saved with each summary have to do:
    // 42 * 2 = 84 and 77 * 3 = 231.
    EXPECT_EQ(printed(1), L"42 84");
    EXPECT_EQ(printed(2), L"77 231");
}

// When no record is current any more, the host does not tell which one was deleted. What was typed for
// another one must not go with it in silence.
TEST_F(TableForms, ASheetIsNotDroppedUnaskedBecauseSomeRecordWasDeleted) {
    devhost::Table& products = database_.Products();
    devhost::RecordWindow record(TestHost(), form_);
    // First another record is deleted, then the one the sheet belongs to. The host reports both in
    // the same way, so both have to lead to the question.
    for (const int32_t deleted : {5, 1}) {
        record.Goto(1);
        tsSharedState::FindSheet(record.Window().Reference())
            ->SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
        products.Goto(deleted);
        ASSERT_TRUE(products.DeleteRecord());
        Expect(L"TSDirtyDocument").Click(L"b2");
        record.Goto(2);
    }
    // A sheet that nobody has changed goes without a question.
    products.DeleteRecord();
    record.Goto(1);
}

// The host goes on to the next record, however the sheet of this one has failed to be saved.
TEST_F(TableForms, ASheetIsNotDroppedUnaskedForWantOfMemory) {
    devhost::RecordWindow record(TestHost(), form_);
    record.Goto(1);
    tsSharedState::FindSheet(record.Window().Reference())
        ->SetCellValue({1, 1}, std::make_unique<VText>(L"typed"));
    // Makes each attempt to write a field run out of memory. As it is declared after the window it
    // is destroyed first, and the window closes with the service working again.
    const WideServiceSpy failing(Service::kSetFieldValue, [](auto&) { throw std::bad_alloc(); });
    Expect(L"TSDirtyDocument").Click(L"b2");
    record.Goto(2);
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
}

TEST_F(TableForms, APrintedAreaTakesItsRowsBandByBandInPoints) {
    SaveRows(10);
    PassiveArea area = Open(Use::kPrinting);
    tsTessera* sheet = tsSharedState::FindSheet(area.Reference());
    ASSERT_TRUE(sheet);
    // Without headers the height depends on the rows alone, which is what points_for reckons with.
    sheet->Printing().Settings().print_headers = false;
    // Turns pixels into points at 96 to 72, that is by 3/4, and rounds up. Rows of 160 pixels
    // together give (166 * 3 + 3) / 4 = 125 points, the 6 being a fixed addition to the rows.
    const auto points_for = [&](int32_t rows) {
        return ((sheet->GetRowTop(rows + 1, Zoom::kUnzoomed) - sheet->GetRowTop(1, Zoom::kUnzoomed) + 6) * 3 +
                3) /
               4;
    };
    const auto height = [&] { return int64_t{area.Send(AreaEvent::kPrintHeight).message}; };

    // The second round shows that kPrintStart begins again with the first row, although only four
    // of the ten had been printed.
    for (int round = 0; round < 2; ++round) {
        SCOPED_TRACE(round);
        EXPECT_EQ(AnswerOf(area.Send(AreaEvent::kPrintStart)), AreaAnswer::kPrints);
        EXPECT_EQ(height(), points_for(10));
        canvas_.Clear();
        mac::SetPrintingOffset(port_, {100, 0});
        // The frame has room for four rows. The band prints those, and the height asked for next
        // covers the remaining six.
        area.SetBounds({30, 30, static_cast<int16_t>(30 + points_for(4)), 200});
        area.Send(AreaEvent::kPrintBand);
        EXPECT_EQ(height(), points_for(6));
        // 30 points are 40 pixels, and the printing offset moves the drawing 100 pixels to the
        // right only. The frame thus starts at 140 and 40, and the ink a little inside it.
        EXPECT_NEAR(canvas_.Ink().left, 145, 5);
        EXPECT_NEAR(canvas_.Ink().top, 45, 5);
    }

    // The host ends while the form is still open.
    tsPlugIn::Find(area.Reference())->Dispose();
    EXPECT_FALSE(tsSharedState::FindArea(area.Reference()));
    EXPECT_EQ(height(), points_for(6));
}

// A sheet has more pixels on a screen with a higher resolution, and the host's page as many points as before.
TEST_F(TableForms, APrintedAreaLiesInItsFrameOnEveryScreen) {
    SaveRows(3);
    // Keeps the former value in the lambda and puts it back however the test ends, since the
    // resolution is a global that other tests read too.
    const ScopeExit restore([dpi = gScreenDpiX] { gScreenDpiX = dpi; });
    for (const int32_t dpi : {96, 144, 192}) {
        gScreenDpiX = dpi;
        PassiveArea area = Open(Use::kPrinting);
        // 60 points from the left and 30 from the top are 80 and 40 pixels on the canvas. The
        // expected values are the same for all three resolutions.
        area.SetBounds({30, 60, 130, 260});
        canvas_.Clear();
        area.Send(AreaEvent::kPrintStart);
        area.Send(AreaEvent::kPrintHeight);
        area.Send(AreaEvent::kPrintBand);
        EXPECT_NEAR(canvas_.Ink().left, 80, 5) << dpi;
        EXPECT_NEAR(canvas_.Ink().top, 40, 5) << dpi;
    }
}

// The form shows its template for such a record.
TEST_F(TableForms, ARecordWithoutASheetIsPrintedWithTheFormsTemplate) {
    const ScratchFolder folder;
    devhost::Folders& folders = TestHost().Get<devhost::Folders>();
    // Declared after the scratch folder and so run before that is destroyed. The host never has a
    // database folder that no longer exists.
    const ScopeExit restore([&, former = folders.DatabaseFolder()] { folders.SetDatabaseFolder(former); });
    folders.SetDatabaseFolder(folder.Path());
    TestSheet sheet;
    // Each template has its own name in A1, which shows below which of the two was loaded.
    for (const wchar_t* name : {L"Sheet_", L"Tessera_"}) {
        sheet.Enter(L"A1", name);
        ASSERT_TRUE(SaveTemplate(*sheet, name));
    }
    // Table 1 has the field but no sheet in it, and table 2 has no such field. Both get the
    // template of the area's own name.
    for (const int16_t table : {1, 2}) {
        form_.table = table;
        PassiveArea area = Open(Use::kPrinting);
        EXPECT_EQ(tsSharedState::FindSheet(area.Reference())->GetCellText({1, 1}), L"Sheet_") << table;
    }

    // The template would pass for the sheet that the host withholds, and a letter ask for what has been paid.
    form_.table = 1;
    SaveRows(1);
    TestHost().Services().Refuse(Service::kGetFieldValue, 1);
    PassiveArea area = Open(Use::kPrinting);
    // A refused read is not the same as an empty field. The sheet stays empty and the user is
    // told, though a template of the right name is there.
    EXPECT_EQ(tsSharedState::FindSheet(area.Reference())->GetCellText({1, 1}), L"");
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown().size(), 1u);
}

TEST_F(TableForms, TheHeadersOfAPrintedAreaKeepTheirSizeAtAnyZoom) {
    SaveRows(1);
    PassiveArea area = Open(Use::kPrinting);
    tsTessera* sheet = tsSharedState::FindSheet(area.Reference());
    ASSERT_TRUE(sheet);
    sheet->Printing().Settings().print_headers = true;
    // Runs the events in the order in which a page is printed. The canvas is cleared just before
    // the band, so that the ink measured is that of the band alone.
    const auto ink = [&] {
        area.Send(AreaEvent::kPrintStart);
        area.Send(AreaEvent::kPrintHeight);
        canvas_.Clear();
        area.Send(AreaEvent::kPrintBand);
        return canvas_.Ink();
    };
    const VRect before = ink();
    sheet->SetZoom(200);
    // The margins around the titles do not grow with the zoom.
    EXPECT_NEAR(ink().width, before.width, 6);
    EXPECT_NEAR(ink().height, before.height, 6);
}

TEST_F(TableForms, AFormIsPrintedOnAsManyPagesAsItsSheetNeeds) {
    const PrinterDefaults defaults;
    const ScratchFolder folder;
    // The empty sheet has to come first, because the rows saved in the second round stay in the
    // record.
    for (const auto& [rows, pages] : {std::pair{0, 1}, {80, 2}}) {
        SaveRows(rows);
        PrintForm(TestHost(), form_, folder.Path(L"form.ps"));
        // The number of pages is read from the page comment that a PostScript document carries.
        EXPECT_NE(folder.Read(L"form.ps").find("%%Pages: " + std::to_string(pages)), std::string::npos);
        PrintFormToPicture(TestHost(), form_, folder.Path(std::to_wstring(rows) + L".png"));
    }
    EXPECT_GT(folder.Read(L"80.png").size(), folder.Read(L"0.png").size());
}

// A blank page would not help a row that no page has room for.
TEST_F(TableForms, AFormIsPrintedWithoutTheFootOfATooTallRow) {
    const PrinterDefaults defaults;
    const ScratchFolder folder;
    SaveRows(3);
    {
        devhost::RecordWindow record(TestHost(), form_);
        tsTessera& sheet = *tsSharedState::FindSheet(record.Window().Reference());
        std::wstring clauses;
        // The carriage return separates the lines within the cell.
        for (int32_t line = 0; line < 150; ++line) clauses += L"clause\r";
        sheet.SetCellValue({1, 2}, std::make_unique<VText>(clauses));
        sheet.ResizeLine(Axis::kRows, 2, 2500);
    }
    PrintForm(TestHost(), form_, folder.Path(L"form.ps"));
    // Three rows take three pages. The part of row 2 that does not fit is left out instead of
    // getting a page of its own, and nobody is alerted to it.
    EXPECT_NE(folder.Read(L"form.ps").find("%%Pages: 3"), std::string::npos);
    EXPECT_TRUE(TestHost().Get<devhost::Alerts>().TakeShown().empty());
}

}  // namespace
