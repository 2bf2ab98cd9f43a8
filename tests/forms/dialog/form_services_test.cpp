/*
 * Checks the requests a dialog passes to the host for its form and the objects in it: plain
 * services, values of several kinds, limits, pictures, menus and the window itself. Some tests
 * look at the record that arrives at the host, others write a value and read it back. Objects can
 * be filled and read before the form is opened; what needs an open window is done in a step queued
 * with Expect, as Run does not return before the form is closed.
 */
#include "devhost/forms/form_window.h"
#include "forms/dialog/dial_orbis.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/picture.h"
#include "host/scrap/clip_scrap.h"
#include "support/dialog_test.h"
#include "support/host_calls.h"
#include "support/pointer_driver.h"
#include "support/test_resources.h"
#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"

using namespace oldpack;
using devhost::Form;

namespace {

constexpr std::string_view kDesign = R"(
form 300 200 "Objects"
list    arRows    12 12  90 80
edit    vNumber  112 12  90 21
picture vPicture  12 99  40 20
picture vCopy     60 99  40 20
button  bMenu    112 99  75 23 "Menu"
)";

class ObjectDialog : public VDialOrbis {
public:
    ObjectDialog() : VDialOrbis(nullptr, "Objects") {}

    // The codes in the order in which Notify received them.
    std::vector<int32_t> commands;

private:
    bool Notify(VObject*, int32_t code, VNoticeArgument) override {
        commands.push_back(code);
        return true;
    }
};

class FormServices : public DialogTest {
protected:
    FormServices() { forms_.AddDesign(L"Objects", kDesign); }

    // Declared before the dialog and therefore destroyed after it, when the dialog has released
    // what it holds.
    HostLeakCheck leaks_;
    ObjectDialog dialog_;
};

// Each entry holds a service, a call and the record that the call has to send. Negative arguments
// show whether the sign survives the way into the record, and where a call returns something, its
// result is checked inside the lambda.
TEST_F(FormServices, WhatOnlyTheHostUnderstandsIsPassedOn) {
    VDialOrbis& d = dialog_;
    const auto for_form = [&](ServiceRecord record = {}) {
        record.param1 = d.GetForm();
        return record;
    };
    // Adds the object's name and then, through for_form, the form's number. The record is taken by
    // value, so an entry names only the fields that are special to it.
    const auto for_object = [&](ServiceRecord record = {}) {
        SetPlainText(record.short_text, "vName");
        return for_form(record);
    };
    const CountedText255 text = devhost::ToCounted(L"\u00E9");
    // Any address will do, as long as it can be recognised in the record.
    void* const address = &d;
    ExpectSent<ServiceRecord>({
        {Service::kObject224, [&] { d.ObjectService224("vName", true); }, for_object({.param4 = 911})},
        {Service::kObject225, [&] { d.ObjectService225("vName", 2, 3, false); },
         for_object({.table = 2, .param2 = 3})},
        {Service::kObject241, [&] { d.ObjectService241("vName", address, -3); },
         for_object({.handle = address, .param2 = -3})},
        {Service::kObject245, [&] { d.ObjectService245("vName"); }, for_object()},
        {Service::kObject247, [&] { d.ObjectService247("vName", -2, address); },
         for_object({.handle = address, .param2 = -2})},
        {Service::kObject329, [&] { d.ObjectService329("vName", L"\u00E9"); }, for_object({.name = text})},
        {Service::kObject398, [&] { EXPECT_EQ(d.ObjectService398("vName", 2, 3), 12); },
         for_object({.param2 = 3, .long_value = 2})},
        {Service::kObject399, [&] { EXPECT_EQ(d.ObjectService399("vName", 2.5, 3), 12); },
         for_object({.param2 = 3, .real = 2.5})},
        {Service::kObject406, [&] { d.ObjectService406("vName", 2, -3); },
         for_object({.param2 = 2, .param3 = -3})},
        {Service::kObject428, [&] { d.ObjectService428("vName", -2, 3); },
         for_object({.param2 = -2, .param3 = 3})},
        {Service::kObject447, [&] { EXPECT_EQ(d.ObjectService447("vName"), 7); }, for_object()},
        {Service::kObject528, [&] { EXPECT_EQ(d.ObjectService528("vName"), 12); }, for_object()},
        {Service::kObject529, [&] { d.ObjectService529("vName", -2); }, for_object({.param2 = -2})},
        {Service::kObject587, [&] { d.ObjectService587("vName"); }, for_object()},
        {Service::kObject588,
         [&] {
             d.ObjectService588("vName", 2, {31, 12, 2026});
         },
         for_object({.param2 = 2, .date = {31, 12, 2026}})},
        {Service::kObject589, [&] { d.ObjectService589("vName"); }, for_object()},
        {Service::kObject590, [&] { d.ObjectService590("vName", -2, 3); },
         for_object({.param2 = -2, .data_flag = 3})},
        {Service::kObject594, [&] { EXPECT_EQ(d.ObjectService594("vName", 2), 13); },
         for_object({.param2 = 2})},
        {Service::kForm215, [&] { EXPECT_EQ(d.FormService215(), 12); }, for_form()},
        {Service::kForm216, [&] { d.FormService216(-2); }, for_form({.param2 = -2})},
        {Service::kForm394, [&] { d.FormService394(true); }, for_form({.param2 = 1})},
        {Service::kForm395, [&] { d.FormService395(true); }, for_form({.param2 = 1})},
        {Service::kForm396,
         [&] {
             // Four different numbers, so results in the wrong order would show.
             EXPECT_EQ(d.FormService396(), (std::array{11, 12, 13, 14}));
         },
         for_form()},
        {Service::kGetFormUserData, [&] { EXPECT_EQ(d.GetFormUserData(), ParamAddress<void>(12)); },
         for_form()},
        {Service::kForm405, [&] { EXPECT_EQ(d.FormService405().View(), L"text"); }, for_form()},
        {Service::kSetFormNumbers, [&] { d.SetFormNumbers(-2, 3); }, for_form({.param2 = -2, .param3 = 3})},
        {Service::kSetFormNumbers, [&] { d.ClearFormNumbers(); }, for_form()},
    });
    // This service has a wide record: the text comes first, the object's name second, and the
    // argument false is sent as flag 1.
    ExpectSent<WideServiceRecord>({
        {Service::kObject340,
         [&] { d.ObjectService340("vName", false, L"\x0416"); },
         {.first_text = L"\x0416", .second_text = L"vName", .main = {.flag = 1, .param1 = d.GetForm()}}},
    });
}

TEST_F(FormServices, AListOfTextsHasTwentyItems) {
    TextListRecord sent;
    // This service passes a TextListRecord under the type of a ServiceRecord. The spy copies it
    // during the call, because the record need not exist any longer when the checks run.
    const ServiceSpy host(Service::kSendTextList,
                          [&](ServiceRecord& record) { sent = reinterpret_cast<TextListRecord&>(record); });
    const std::string long_text(60, 'x');
    // Of the 25 texts 20 are sent, and of the 60 characters in each text 41. With true as the
    // first argument, the first item gets style 3 and the second stays at 0.
    dialog_.SendTextList(true, std::vector<std::string_view>(25, long_text));
    EXPECT_EQ(int64_t{sent.form}, dialog_.GetForm());
    EXPECT_EQ(sent.count, 20);
    EXPECT_EQ(std::pair(sent.items[0].style, sent.items[1].style), std::pair(uint8_t{3}, uint8_t{0}));
    EXPECT_EQ(sent.items[19].text.View(), std::string(41, 'x'));
}

TEST_F(FormServices, ObjectsHoldValuesOfEveryKind) {
    VArrayLong longs;
    // 70000 does not fit into 16 bits, so a value cut to a short would be noticed.
    longs.SetLongs(std::array{-5, 70000});
    dialog_.SetArrayLongs("arRows", longs);
    EXPECT_EQ(dialog_.GetArrayElementLong("arRows", 2), 70000);
    VArrayReal reals;
    reals.SetReals(std::array{0.5});
    dialog_.SetArrayReals("arRows", reals);
    // The reals replace the longs as a whole: the size falls from 2 to 1.
    EXPECT_EQ(dialog_.GetArraySize("arRows"), 1);
    EXPECT_EQ(dialog_.GetArrayElementReal("arRows", 1), 0.5);

    // 300 times a Cyrillic letter: neither the 255 characters of a counted text nor a Western code
    // page could hold it.
    const std::wstring long_text(300, L'\x0416');
    dialog_.SetArrayUnicodeTexts("arRows", VArrayString{L"a", long_text});
    EXPECT_EQ(dialog_.GetArrayElementUnicodeText("arRows", 2).View(), long_text);
    dialog_.SetArrayElementPString("arRows", 1, devhost::ToCounted(L"\u00E9"));
    EXPECT_EQ(dialog_.GetArrayElementPString("arRows", 1).View(), devhost::ToCounted(L"\u00E9").View());

    const DateRecord date = {31, 12, 2026};
    dialog_.SetObjectDate("vNumber", date);
    EXPECT_EQ(dialog_.GetObjectDate("vNumber"), date);
    dialog_.SetObjectLongValue("vNumber", -70000);
    EXPECT_EQ(dialog_.GetObjectLongValue("vNumber"), -70000);
    dialog_.SetObjectPString("vNumber", devhost::ToCounted(L"\u00E9"));
    EXPECT_EQ(dialog_.GetObjectText("vNumber").View(), L"\u00E9");
    dialog_.ClearObjectText("vNumber");
    EXPECT_TRUE(dialog_.GetObjectText("vNumber").IsEmpty());
    dialog_.SetObjectLongText("vNumber", long_text);
    dialog_.ClearObjectLongText("vNumber");
    EXPECT_TRUE(dialog_.GetObjectLongText("vNumber").IsEmpty());
}

// The dates give way to the numbers 10 and 20, and these are then cleared, so typing 5 and 5000
// meets no limit. A maximum still in force would bring 5000 down to 20.
TEST_F(FormServices, LimitsHoldUntilTheyAreCleared) {
    const ServiceSpy minimums(Service::kSetObjectMinimum), maximums(Service::kSetObjectMaximum);
    dialog_.SetObjectMinimumDate("vNumber", {1, 2, 2026});
    dialog_.SetObjectMaximumDate("vNumber", {3, 4, 2026});
    // For a date limit, param2 is 4 and the limit itself travels in the record's date field.
    EXPECT_EQ(int64_t{minimums.Calls().at(0).param2}, 4);
    EXPECT_EQ(DateRecord{maximums.Calls().at(0).date}, (DateRecord{3, 4, 2026}));

    dialog_.SetObjectMinimum("vNumber", 10);
    dialog_.SetObjectMaximum("vNumber", 20);
    dialog_.ClearObjectMinimum("vNumber");
    dialog_.ClearObjectMaximum("vNumber", false);
    Expect(L"Objects").Type(L"vNumber", L"5").Type(L"vNumber", L"5000").Escape();
    dialog_.Run();
    EXPECT_EQ(dialog_.GetObjectReal("vNumber"), 5000);
}

TEST_F(FormServices, PicturesComeFromRecordingsHoldersResourcesAndTheClipboard) {
    VPictureRecorder recorder(nullptr, {0, 0, 40, 20}, true);
    recorder.PaintRect({0, 0, 40, 20});
    dialog_.SetObjectPictureFromRecording("vPicture", recorder);
    Expect(L"Objects")
        .Then([&](Form&) {
            const std::unique_ptr<VPicture> picture = dialog_.GetObjectPicture("vPicture");
            // Inside a lambda, ASSERT_TRUE leaves this step only. The script still goes on to
            // Escape, so Run comes to its end after a failure.
            ASSERT_TRUE(picture);
            EXPECT_EQ(picture->GetData()->GetSize(), (VExtent{40, 20}));
            // An object without a picture, here the list, gives null and not an empty picture.
            EXPECT_FALSE(dialog_.GetObjectPicture("arRows"));
        })
        .Escape();
    dialog_.Run();

    // Looks the form up anew in each call and copies the bytes, so each check sees what the host
    // holds at that moment.
    const auto bytes_of = [&](std::wstring_view name) {
        return forms_.Find(dialog_.GetForm())->At(name).picture;
    };
    VPictureRecorder second(nullptr, {0, 0, 10, 10}, true);
    second.PaintRect({0, 0, 10, 10});
    dialog_.SetObjectPictureFromHolder("vCopy", VPicture(second.GetPictureData()));
    EXPECT_FALSE(bytes_of(L"vCopy").empty());

    TestResources resources("resource 'PICT' 5 { u8 1 2 3 }");
    // The three bytes of the resource followed by the six zeros that the dialog adds.
    const std::vector<uint8_t> with_trailer = {1, 2, 3, 0, 0, 0, 0, 0, 0};
    dialog_.SetObjectPictureFromResource("vCopy", &resources, 5);
    EXPECT_EQ(bytes_of(L"vCopy"), with_trailer);
    // A resource that is not there empties the object; the earlier picture does not stay.
    dialog_.SetObjectPictureFromResource("vCopy", &resources, 6);
    EXPECT_TRUE(bytes_of(L"vCopy").empty());

    gClipScrap->Clear();
    // An empty clipboard is reported as false. A single byte under the picture flavor is enough
    // for true, so the content need not be a complete picture.
    EXPECT_FALSE(dialog_.SetObjectPictureFromClipboard("vCopy"));
    gClipScrap->PutData(kPictureFlavor, std::vector<uint8_t>{4});
    EXPECT_TRUE(dialog_.SetObjectPictureFromClipboard("vCopy"));
    EXPECT_EQ(bytes_of(L"vCopy"), (std::vector<uint8_t>{4, 0, 0, 0, 0, 0, 0}));

    // The bytes are compared during the request itself, under a lock that lasts as long as the
    // spy's function.
    const ServiceSpy host(Service::kSetElementPicture, [&](ServiceRecord& record) {
        const mac::HandleLock sent(static_cast<mac::Handle>(record.handle));
        EXPECT_TRUE(std::ranges::equal(sent.Bytes(), with_trailer));
    });
    dialog_.SetElementPictureFromResource("arRows", 2, &resources, 5);
    EXPECT_EQ(int64_t{host.Calls().at(0).param2}, 2);
}

TEST_F(FormServices, AMenuOfADialogSendsItsCommands) {
    TestResources resources(R"(
        resource 'XCOM' 1 { command 3 "Cut"; command 4 "Copy"; command 10 "Menu" }
        resource 'XKEY' 1 { key 4 "C" with=control }
        resource 'XMNU' 1 command=10 { name 5; name 4 }
    )");
    // Commands must exist before the menu is opened: its entry 5 is not in XCOM and comes from
    // CreateCommand, which refuses a number that is already taken. Shortcuts are looked up by
    // command number, so 4 has one and the new 5 has none.
    dialog_.LoadCommands(resources, 1);
    dialog_.LoadShortcuts(resources, 1);
    EXPECT_TRUE(dialog_.CreateCommand(5, L"Paste"));
    EXPECT_FALSE(dialog_.CreateCommand(5, L"Twice"));
    dialog_.DeleteCommand(3);
    EXPECT_FALSE(dialog_.FindCommand(3));
    EXPECT_TRUE(dialog_.FindShortcut(4));
    EXPECT_FALSE(dialog_.FindShortcut(5));

    Expect(L"Objects")
        .Then([&](Form& form) {
            form.Window()->Show(false);
            const VRect window = dialog_.GetWindowFrame();
            const VRect button = dialog_.GetObjectRect("bMenu");
            // The menu opens directly below bMenu, which is at 112 99 and 23 high. The point is
            // therefore 112 + 30 = 142 to the right of the window's corner and 99 + 23 + 12 = 134
            // below it, just inside the first entry.
            const VPoint first_entry = {window.left + button.left + 30, window.top + button.Bottom() + 12};
            bool is_open = false;
            PointerDriver().Wait(0).MoveTo(first_entry).Click().Run([&] {
                // The driver may call this function again, so the exchange lets only the first
                // call open the menu.
                if (!std::exchange(is_open, true))
                    dialog_.PopUpMenu(resources, 1, {0, button.height}, "bMenu", false);
            });
        })
        .Escape();
    dialog_.Run();
    // XMNU names 5 before 4, so the click on the first entry sends 5, and it is sent once.
    EXPECT_EQ(dialog_.commands, std::vector<int32_t>{5});
}

TEST_F(FormServices, TheWindowCanBePlacedAndSizedWhileOpen) {
    // Before the form is open there is no size, and the result is empty.
    EXPECT_FALSE(dialog_.GetWindowSize());
    dialog_.SetWindowStyle(VFormStyle::kFloating, true, false, true);
    const ServiceSpy opens(Service::kOpenForm);
    Expect(L"Objects")
        .Then([&](Form&) {
            dialog_.SetWindowStyle(VFormStyle::kModal, false, false, true);
            dialog_.SetWindowFrame({60, 70, 310, 220});
            EXPECT_EQ(dialog_.GetWindowFrame(), VRect(60, 70, 310, 220));
            // The -1 leaves the width at 310, and only the height goes from 220 to 180.
            dialog_.SetWindowSize(-1, 180);
            EXPECT_EQ(dialog_.GetWindowSize(), (VExtent{310, 180}));
            dialog_.SetObjectRect("bMenu", {5, 6, 70, 20});
            EXPECT_EQ(dialog_.GetObjectRect("bMenu"), VRect(5, 6, 70, 20));
            dialog_.SetWindowTitle(L"\x0416");
            dialog_.SelectForm();
            wchar_t title[8] = {};
            ::GetWindowTextW(dialog_.GetNativeWindow(), title, std::size(title));
            EXPECT_STREQ(title, L"\x0416");
        })
        .Escape();
    dialog_.Run();
    // This request was made with the style set before Run; the change to modal came when the form
    // was already open.
    EXPECT_EQ(int64_t{opens.Calls().at(0).param3}, 726);
}

}  // namespace
