/*
 * Pins down how engine methods translate their arguments into host service records and which part
 * of the answer they return. ExpectSent takes a table of rows, each with a service, a call to make
 * and the record that the call should send; one table covers the ordinary records and another the
 * wide ones, which contain an ordinary record as main. The later tests use spies where the answer
 * sits somewhere special or where texts and data travel in handles, and they check who has to free
 * them.
 */
#include "abi/mac_layer/windows.h"
#include "files/fs/folder.h"
#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "support/host_calls.h"
#include "values/strings/text.h"

using namespace oldpack;

namespace {

TEST(PassedOnServices, ArgumentsAndAnswersHaveTheirFields) {
    VEngine& e = *gEngine;
    // The accented letter lies outside ASCII, so a name sent without conversion to the host's
    // counted text would not match.
    const CountedText255 name = ToCountedText(L"\u00E9");
    // The engine's own address serves as a recognisable pointer. The rows check that it arrives
    // unchanged.
    void* const address = &e;
    // ParamAddress turns a number into a pointer value for comparison. The same helper expresses
    // the rows in which a plain number travels in the handle field.
    void* const answered = ParamAddress<void>(16);
    // Built ahead of the table because its short text needs a call to Assign, which cannot stand
    // among the designated initialisers.
    ServiceRecord touch = {.name = name, .param1 = 2};
    touch.short_text.Assign("b");
    // TimeToText, GetHostFilePathAlt and GetService137Name each write their answer here in turn.
    // The rows capture it by reference, so it must exist before the table.
    VText text;
    // The engine is expected to pass this caller's event record straight to the host, so its
    // address is what the row compares.
    EventRecord event;
    // GetWindowOption is called with the system window of this port, but the record must carry the
    // port itself. It therefore has to stay alive until the table has run.
    const mac::Port window = mac::NewWindow({}, mac::WindowVariant::kPlainBox, false, false, nullptr);
    // Fields not named in a row keep their defaults in the expected record. The numbers differ so
    // that swapped arguments show up. RequestService441(2, 3, -4, 5) puts 3 and -4 into param1 and
    // param2, whereas RequestService441Alt(2, 3, -4, 5, 6) puts them into param3 and param4 and
    // leaves the flag unset. A leading "<>" is removed from variable names before they are sent,
    // and GiveFocus then sets param1 to 1.
    ExpectSent<ServiceRecord>({
        {Service::kTable1, [&] { e.CallTableService1(2); }, {.table = 2}},
        {Service::kTable3, [&] { e.CallTableFlagService3(2, true, false); }, {.table = 2, .flag = 1}},
        {Service::kTable4, [&] { e.CallTableFlagService4(2, false, true); }, {.table = 2, .second_flag = 1}},
        {Service::kTable43, [&] { e.CallTableService43(2); }, {.table = 2}},
        {Service::kTable44, [&] { e.CallTableService44(2); }, {.table = 2}},
        {Service::kAskForSort, [&] { e.SortSelection(2); }, {.table = 2}},
        {Service::kAskForQuery, [&] { e.QuerySelection(2); }, {.table = 2}},
        {Service::kHandleOperation,
         [&] { EXPECT_EQ(e.NewHostHandle(3), answered); },
         {.param1 = static_cast<int64_t>(HandleOperation::kNewHostHandle), .param2 = 3}},
        {Service::kGetPrinterDC, [&] { EXPECT_TRUE(e.IsHostPrinting()); }},
        {Service::kField36,
         [&] {
             EXPECT_EQ(e.CallFieldService36({2, 3}), 11);
         },
         {.table = 2, .field = 3}},
        {Service::kField412,
         [&] {
             // The answer is 7 here but 11 for service 36, so the two methods read different
             // places of the record.
             EXPECT_EQ(e.CallFieldService412({2, 3}), 7);
         },
         {.table = 2, .field = 3}},
        {Service::kField413,
         [&] {
             e.CallFieldService413({2, 3});
         },
         {.table = 2, .field = 3}},
        {Service::kGetFieldId,
         [&] {
             // The number -4 goes out in the pointer-sized handle field, and its sign must survive
             // the conversion.
             EXPECT_EQ(e.GetFieldId({2, 3}, -4), 15);
         },
         {.table = 2, .field = 3, .handle = ParamAddress<void>(-4)}},
        {Service::kGetFieldFromId, [&] { EXPECT_EQ(e.GetFieldFromId(-2).value, 16); }, {.long_value = -2}},
        {Service::kGetFieldLink,
         [&] {
             // Two separate numbers of the answer are joined into one field: 11 as the table and
             // 12 as the field.
             EXPECT_EQ(e.GetFieldLink({2, 3}).target, (HostField{11, 12}));
         },
         {.table = 2, .field = 3}},
        {Service::kVariable514,
         [&] { e.VariableService514(2, L"<>\u00E9", VariableScope::kFromName); },
         {.name = name, .param1 = 2}},
        {Service::kGiveFocus, [&] { e.GiveFocus(L"<>\u00E9"); }, {.name = name, .param1 = 1}},
        {Service::kTouchVariableWithText, [&] { e.TouchVariableWithText(2, L"\u00E9", L"b"); }, touch},
        {Service::kGetWindowValue, [&] { EXPECT_EQ(e.GetFrontWindowValue(true), 11); }, {.param2 = 1}},
        {Service::kGetWindowOption,
         [&] { EXPECT_EQ(e.GetWindowOption(mac::GetPortWindow(window)), 7); },
         {.handle = window}},
        {Service::kSetHostBar, [&] { e.SetHostBar(2); }, {.param1 = 2}},
        {Service::kGetShownFormPage, [&] { EXPECT_EQ(e.GetShownFormPage(), 11); }},
        {Service::kSingle107, [&] { e.CallService107(); }},
        {Service::kSingle108, [&] { e.CallService108(); }},
        {Service::kSingle142, [&] { e.CallService142(L"\u00E9"); }, {.name = name, .param1 = -1}},
        {Service::kSingle147, [&] { e.CallService147(); }},
        {Service::kSingle148, [&] { e.CallService148(); }},
        {Service::kSingle149, [&] { EXPECT_TRUE(e.CallService149()); }},
        {Service::kSingle152, [&] { e.CallService152(L"\u00E9"); }, {.name = name, .param1 = -1}},
        {Service::kSingle181, [&] { e.CallService181(address); }, {.handle = address}},
        {Service::kSingle183, [&] { e.CallService183(address); }, {.handle = address}},
        {Service::kSingle255, [&] { EXPECT_EQ(e.CallService255(-2), 12); }, {.param1 = -2}},
        {Service::kSingle400, [&] { EXPECT_EQ(e.CallService400(), 11); }},
        {Service::kSingle426, [&] { EXPECT_EQ(e.CallService426(), 14); }},
        {Service::kSingle432, [&] { EXPECT_EQ(e.CallService432(), 11); }},
        {Service::kSingle443,
         [&] { EXPECT_EQ(e.CallService443(ServiceForm::kFirst, 2, 3, 4), 0); },
         {.param1 = FourCC("FRM1"), .param2 = 2, .param3 = 3, .param4 = 4}},
        {Service::kSingle444, [&] { e.CallService444(ServiceForm::kSecond); }, {.param1 = FourCC("FRM2")}},
        {Service::kRequest184, [&] { EXPECT_EQ(e.CallService184(), answered); }},
        {Service::kRequest165, [&] { e.RequestService165(address, -2); }, {.handle = address, .param1 = -2}},
        {Service::kRequest441,
         [&] { EXPECT_EQ(e.RequestService441(2, 3, -4, 5), 15); },
         {.flag = 1, .handle = ParamAddress<void>(2), .param1 = 3, .param2 = -4, .param3 = 5}},
        {Service::kRequest441,
         [&] { EXPECT_EQ(e.RequestService441Alt(2, 3, -4, 5, 6), 15); },
         {.handle = ParamAddress<void>(2), .param1 = 5, .param2 = 6, .param3 = 3, .param4 = -4}},
        {Service::kQueryUSID,
         [&] { EXPECT_EQ(e.QueryUSID(2).value, 13); },
         {.param1 = FourCC("USID"), .param3 = 2}},
        {Service::kValueToText,
         [&] { e.TimeToText(61, 2, text); },
         {.param1 = 11, .param2 = 2, .long_value = 61}},
        {Service::kGetNextEvent,
         [&] { EXPECT_TRUE(e.GetNextHostEvent(-1, event, 2)); },
         {.handle = &event, .param1 = -1, .param2 = 2}},
        {Service::kGetKeyboardSettings, [&] { EXPECT_EQ(e.GetRegisteredKeyboardSettings(), answered); }},
        {Service::kRegisterKeyboardSettings,
         [&] { EXPECT_EQ(e.RegisterKeyboardSettings(address), 0); },
         {.handle = address}},
        {Service::kSignalProcess, [&] { e.SignalProcess(5); }, {.param1 = 5}},
        {Service::kUpdateArea, [&] { e.UpdateArea(2); }, {.handle = ParamAddress<void>(2)}},
        {Service::kGetFolderOfKind,
         [&] { EXPECT_EQ(e.GetFolderOfKind(-2, 3)->GetName(), L"text"); },
         {.param1 = -2, .param2 = 3}},
        {Service::kGetHostFilePathAlt, [&] { e.GetHostFilePathAlt(text); }},
        {Service::kDescribeHostFile, [&] { e.GetService137Name(text); }},
    });
    // The rows run before this line, so the text is what the last of them, GetService137Name, left
    // behind.
    EXPECT_EQ(text, L"text");
    mac::DisposePort(window);

    // Here texts are wide, so a Cyrillic letter can be sent as it is. Several methods share one
    // service and are told apart by param1: ObjectBoxOp1 and ObjectBoxOp2 send 1 and 2, while
    // showing and restoring the cursor send 3 and 4.
    ExpectSent<WideServiceRecord>({
        {Service::kSingle402,
         [&] { EXPECT_EQ(e.CallService402(address, -2, L"\x0416"), 11); },
         {.first_text = L"\x0416", .main = {.handle = address, .param4 = -2}}},
        {Service::kSingle403, [&] { e.CallService403(text); }},
        {Service::kSingle663,
         [&] { e.Service663(address, answered); },
         {.pointer = address, .second_pointer = answered}},
        {Service::kObjectBox,
         [&] { EXPECT_EQ(e.ObjectBoxOp1(3), answered); },
         {.main = {.param1 = 1, .param2 = 3, .param3 = FourCC("OBOX")}}},
        {Service::kObjectBox,
         [&] { EXPECT_EQ(e.ObjectBoxOp2(3), answered); },
         {.main = {.param1 = 2, .param2 = 3, .param3 = FourCC("OBOX")}}},
        {Service::kSetPrinterName, [&] { e.SetCurrentPrinterName(L"\x0416"); }, {.first_text = L"\x0416"}},
        {Service::kPasteboard658,
         [&] { EXPECT_TRUE(e.CallService658(2, address)); },
         {.pointer = ParamAddress<void>(2), .second_pointer = address}},
        {Service::kCursorOperation, [&] { e.ShowHostCursor(true); }, {.main = {.param1 = 3, .param3 = 1}}},
        {Service::kCursorOperation, [&] { e.RestoreHostCursor(); }, {.main = {.param1 = 4}}},
        {Service::kPasteboard659,
         [&] { EXPECT_TRUE(e.CallService659(static_cast<HostPasteboard>(address))); },
         {.pointer = address}},
        {Service::kGetPasteboardValue,
         [&] { EXPECT_EQ(e.GetPasteboardValue(static_cast<HostPasteboard>(address)), 12); },
         {.pointer = address}},
        {Service::kSetPasteboardValue,
         [&] { EXPECT_TRUE(e.SetPasteboardValue(static_cast<HostPasteboard>(address), -2)); },
         {.pointer = address, .main = {.param2 = -2}}},
        {Service::kGetFieldValueEx,
         [&] {
             // The host's answer of 15 comes back wrapped in an object, so it is read through
             // GetHour instead of being compared directly.
             EXPECT_EQ(e.GetFieldValueEx({2, 3}, -4, 5)->GetHour(), 15);
         },
         {.main = {.table = 2, .field = 3, .param1 = -4, .param2 = 5}}},
        {Service::kGetLocalizedText,
         [&] { EXPECT_TRUE(e.GetPlugInStringListItem(2, 3, text)); },
         {.main = {.param1 = FourCC("PLUG"), .param2 = FourCC("STR#"), .param3 = 2, .param4 = 3}}},
    });
}

TEST(PassedOnServices, SomeAnswersAreInAPlaceOfTheirOwn) {
    std::array<uint8_t, 36> block = {1, 2};
    // The host answers with the address of a 36-byte block instead of filling the record, and the
    // method must return the bytes found there.
    const ServiceSpy file(Service::kDescribeHostFile, [&](auto& record) { record.handle = &block; });
    EXPECT_EQ(gEngine->GetService137Block(), block);
    // In this call the engine supplies the address and the host writes a signed 16-bit number
    // through it. The -5 shows that the sign is kept.
    const WideServiceSpy keyboard(Service::kGetKeyboardState,
                                  [](auto& record) { *static_cast<int16_t*>(record.main.handle) = -5; });
    EXPECT_EQ(gEngine->UpdateKeyboardFromHost(), -5);
}

TEST(PassedOnServices, TextsGoAsHostTexts) {
    // Declared first and so destroyed last, after the picture and the spies below have released
    // what they hold.
    const HostLeakCheck leaks;
    std::wstring received;
    // One handler serves both services and collects the texts in the order of the calls. The 11 it
    // stores becomes the result of PictureService668.
    const auto take_text = [&](WideServiceRecord& record) {
        received += devhost::TextOf(record.host_text);
        received += record.second_text;
        record.main.long_value = 11;
    };
    const WideServiceSpy links(Service::kOpenUrl, take_text), pictures(Service::kPicture668, take_text);
    gEngine->OpenURL(L"\x0416", true, true);
    EXPECT_EQ(int64_t{links.Calls().at(0).main.param1}, FourCC("URL "));

    const CKIT_VPictureData picture(gEngine->NewPicture(), true);
    EXPECT_EQ(gEngine->PictureService668(&picture, L"a", L"b"), 11);
    EXPECT_EQ(HostPicture{pictures.Calls().at(0).picture}, picture.GetHandle());
    // A null picture gives -1 without reaching the host; otherwise "ab" would appear twice in the
    // collected text.
    EXPECT_EQ(gEngine->PictureService668(nullptr, L"a", L"b"), -1);
    // The literal is split because a hexadecimal escape takes in as many hex digits as follow, and
    // "a" and "b" are hex digits too.
    EXPECT_EQ(received,
              L"\x0416"
              L"ab");
}

TEST(PassedOnServices, DataGoAsAHandle) {
    const HostLeakCheck leaks;
    const std::vector<uint8_t> data = {1, 2, 3};
    int64_t size = 0;
    const auto take_data = [&](ServiceRecord& record) {
        // The size is measured during the call, while the handle is certain to exist. The lock
        // only borrows it, leaving the engine to free it afterwards.
        const mac::HandleLock sent(static_cast<mac::Handle>(record.handle));
        size = sent.Size();
        record.param3 = 11;
        record.short_text.Assign("text");
    };
    {
        const ServiceSpy first(Service::kSingle150, take_data), second(Service::kSingle151, take_data);
        EXPECT_EQ(gEngine->SendDataService150(2, 3, data), 11);
        // The spy keeps the record as it was sent, so param3 is still 5 here and not the 11 that
        // the handler wrote over it.
        EXPECT_EQ(int64_t{first.Calls().at(0).param3}, 5);
        VText answer;
        gEngine->SendDataService151Clear(2, 3, data, answer);
        EXPECT_EQ(answer, L"text");
        EXPECT_EQ(size, 3);
    }

    // Only two kinds of record carry data, which the host takes over.
    const ServiceSpy host(Service::kSingle106, [&](ServiceRecord& record) {
        // For this service the handler plays the host's part and becomes the owner, so the handle
        // is freed when the handler returns. Without that, the data would remain as a leak.
        const mac::OwnedHandle taken(static_cast<mac::Handle>(record.handle));
        size = mac::GetHandleSize(taken.get());
    });
    Record106 record = {.kind = 3};
    EXPECT_EQ(gEngine->SendRecord106(record, data, true), 0);
    EXPECT_EQ(size, 3);
    // The engine remembers the record it sent last, and the comparison is made with the caller's
    // copy.
    EXPECT_TRUE(VEngine::IsSameRecord106(gEngine->LastRecord106(), record));
    record.kind = 2;
    gEngine->SendRecord106(record, data, true);
    // For kind 2 the same data are passed in, yet no handle may go out with the record.
    EXPECT_EQ(host.Calls().at(1).handle, nullptr);
}

}  // namespace
