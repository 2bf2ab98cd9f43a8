/*
 * Compares the fields of a service record with what the service expects, and describes the first
 * one that does not fit; an empty string means that no fault was found. Two tables map a service
 * to byte offsets and forms, one for each type of record, and the overloads of `FindBadArgument`
 * choose between them. `FindFault` then walks the service's arguments in table order and lets
 * `HasForm` judge the bytes at each offset. A service without rules passes that walk. Windows,
 * handles, texts and pictures are looked up in the present state, so an answer holds for the
 * moment of the call.
 */
#include "devhost/argument_checks.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <unordered_map>
#include <vector>

#include "abi/mac_layer/memory.h"
#include "abi/mac_layer/ports.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"
#include "devhost/services/pictures.h"

namespace devhost {
namespace {

enum class Form : uint8_t {
    kWindow,       ///< The port of a window.
    kHandle,       ///< A handle of the emulation layer.
    kText,         ///< A text that the host has made, as the host last answered it.
    kPicture,      ///< Of the host.
    kValue,        ///< The address of a record of a kind that exists.
    kCountedName,  ///< A length byte, then that many characters.
    kPlainName,    ///< Zero-terminated.
    kWideName,     ///< Zero-terminated, in UTF-16.
    kAddress,      ///< Of a record, a buffer or characters.
    kExactly,      ///< A number that the host expects, such as the size of a buffer.
};

// The names are indexed by the value of the form, so a new form needs its name at the same place
// in this list.
constexpr std::string_view NameOf(Form form) {
    constexpr std::string_view kNames[] = {
        "window's port", "live handle", "live host text", "live picture", "host value",
        "counted name",  "plain name",  "wide name",      "address",      "expected number"};
    return kNames[static_cast<size_t>(form)];
}

/// The offsets are written out, so that a field that moves in the shared headers does not move here too.
struct Argument {
    uint16_t offset;
    Form form;
    bool may_be_missing = false;
    // Read only for `Form::kExactly`.
    int32_t expected = 0;
};

// Each service of a rule gets all of the rule's arguments.
struct Rule {
    std::vector<Service> services;
    std::vector<Argument> arguments;
};

using Rules = std::unordered_map<Service, std::vector<Argument>>;

constexpr bool kOptional = true;

Rules ByService(const std::vector<Rule>& rules) {
    Rules by_service;
    for (const Rule& rule : rules) {
        for (const Service service : rule.services) {
            // Appends, as a service may stand in several rules: `kOpenForm` gets an address at
            // 0x11C from one rule and a plain name at 0x00A from another, and is checked for both.
            auto& arguments = by_service[service];
            arguments.insert(arguments.end(), rule.arguments.begin(), rule.arguments.end());
        }
    }
    return by_service;
}

const Rules& MainRules() {
    using enum Service;
    // Built on the first call and then shared. One offset can mean different things: 0x10A holds a
    // window's port for `kMoveWindow`, but a handle for `kExecuteExpression`.
    static const Rules rules = ByService({
        {{kRegisterWindow, kSetWindowOption, kGetWindowOption, kResetWindowState, kGetWindowState,
          kAnnounceWindow, kMoveWindow, kSizeWindow},
         {{0x10A, Form::kWindow}}},
        {{kGetWindowValue}, {{0x10A, Form::kWindow, kOptional}}},
        {{kGetFormOfWindow}, {{0x11C, Form::kWindow}}},
        {{kExecuteExpression, kSwapExpression}, {{0x10A, Form::kHandle}}},
        {{kSetObjectPicture, kSetElementPicture}, {{0x10A, Form::kHandle, kOptional}}},
        {{kWaitNextEvent, kGetNextEvent, kOfferEvent}, {{0x10A, Form::kAddress}}},
        {{kGetAreaRect}, {{0x10A, Form::kAddress}}},
        {{kGetObjectRect, kSetObjectRect, kOpenForm}, {{0x11C, Form::kAddress}}},
        {{kGetPreferencesFolder}, {{0x124, Form::kAddress}, {0x12C, Form::kExactly, false, 260}}},
        {{kDescribeHostFile}, {{0x124, Form::kAddress}, {0x12C, Form::kExactly, false, 512}}},
        {{kGiveFocus, kTouchVariableWithText, kFindField, kCheckVariableName, kGetPointerByName,
          kLinkVariable, kVariableChanged, kVariable514},
         {{0x00A, Form::kCountedName}}},
        {{kOpenForm}, {{0x00A, Form::kPlainName}}},
        {{kEnableObject,          kGetObjectValue,   kSetObjectValue,
          kGetObjectReal,         kSetObjectReal,    kSetObjectText,
          kSetObjectPicture,      kGetObjectRect,    kSetObjectDate,
          kGetObjectDate,         kSetObjectPresent, kSetObjectEnterable,
          kSetObjectMinimum,      kSetObjectMaximum, kSetObjectThreeState,
          kSetObjectLongText,     kSetObjectFormat,  kShowObject,
          kSetObjectLong,         kGetObjectLong,    kGotoObject,
          kSetObjectRect,         kGetElementReal,   kGetElementLong,
          kFillArrayFromResource, kSetElementText,   kClearLongArray,
          kSetElementLong,        kCountElements,    kDeleteElements,
          kSetElementPicture,     kClearRealArray,   kSetElementReal,
          kShowFieldList,         kReleaseFieldList, kSelectFieldInList,
          kGetFieldListSelection, kCountListItems,   kAttachArea},
         {{0x14A, Form::kPlainName}}},
    });
    return rules;
}

const Rules& WideRules() {
    using enum Service;
    // Offsets here count from the start of a `WideServiceRecord`. A service can have rules in both
    // tables, as `kSetObjectLongText` does, and the type of the record decides which ones apply.
    static const Rules rules = ByService({
        {{kNewHostText, kSetHostText}, {{0x552, Form::kAddress}}},
        {{kSetHostText, kDisposeHostText}, {{0x400, Form::kText, kOptional}}},
        {{kCompileExpression, kEditFormula, kFinishEditFormula, kShowHelpTip, kOpenUrl, kChooseColor,
          kSetObjectLongText, kSetElementLongText},
         {{0x400, Form::kText}}},
        {{kGetProcessVariable, kSetProcessVariable, kGetInterprocessVariable, kSetInterprocessVariable,
          kGetVariableDirect},
         {{0x552, Form::kValue}}},
        {{kGetScrapTypes, kGetObjectHostValue}, {{0x552, Form::kValue}}},
        {{kDisposeHostValue, kReleaseHostValue}, {{0x430, Form::kValue}}},
        {{kEvaluateExpression}, {{0x552, Form::kHandle}, {0x55C, Form::kValue}}},
        {{kEvaluateText}, {{0x400, Form::kText}, {0x55C, Form::kAddress}}},
        {{kRunMethod}, {{0x552, Form::kHandle}}},
        {{kGetExpressionText}, {{0x55C, Form::kHandle}}},
        {{kSelectionToArrays}, {{0x552, Form::kAddress}}},
        {{kDisposePicture, kCopyPicture, kDuplicatePicture, kGetPictureStreamData, kSetPictureStreamData,
          kGetPictureFieldData, kSetPictureFieldData, kGetPictureTypedData, kGetPictureSize, kDrawPicture,
          kGetPictureData, kPutScrapPicture},
         {{0x428, Form::kPicture, kOptional}}},
        {{kGetObjectHostValue, kGetObjectText, kSetObjectText, kSetObjectLongText, kGetObjectLongText,
          kGetElementText, kClearTextArray, kSetElementText, kClearLongTextArray, kSetElementLongText,
          kGetElementLongText, kFindElement},
         {{0x200, Form::kWideName}}},
    });
    return rules;
}

template <typename T>
T Load(std::span<const uint8_t> bytes, size_t offset) {
    // Copied byte by byte because the offsets need not suit the type's alignment: 0x10A is 266,
    // which is no multiple of 8. The caller must see to it that the whole field lies within the
    // bytes.
    T field;
    std::memcpy(&field, bytes.data() + offset, sizeof field);
    return field;
}

/// Windows maps nothing into the first 64 KiB.
bool IsAddress(const void* address) {
    return reinterpret_cast<uintptr_t>(address) >= 0x10000;
}

bool IsHostValue(const void* address) {
    constexpr uint8_t kLastKind = 34;
    // The first byte is the kind, and is read only once the address test has passed, so a small
    // number such as 5 is turned down without being followed. Kinds 0 to 34 pass.
    return IsAddress(address) && *static_cast<const uint8_t*>(address) <= kLastKind;
}

bool IsLiveText(std::span<const uint8_t> record) {
    HostText text;
    std::memcpy(&text, record.data(), sizeof text);
    // Asks for the text as it is now and compares the whole structure, so a copy that was taken
    // before the text changed its place or length fails, as does one whose characters are gone.
    const HostText present = Refreshed(text);
    return present.chars && std::memcmp(&present, &text, sizeof text) == 0;
}

/// Whether the field begins with the length of its text. The first character of a plain text would announce
/// more characters than there are.
bool IsCountedName(std::span<const uint8_t> field) {
    // Needs 256 bytes, as the count may be 255. A plain "Name" starts with 78, the code of its N,
    // and a zero turns up within the next 78 bytes, so it fails. With a 4 in front it passes, and
    // so does a count of 0.
    const auto characters = field.subspan(1, field[0]);
    return std::ranges::find(characters, 0) == characters.end();
}

/// Whether the field is a text that ends with a zero, without its length in front.
bool IsPlainName(std::span<const uint8_t> field) {
    // A count below 32 in front fails the first test, and so does an empty name. The zero must
    // come within the bytes given, which `HasForm` limits to 80.
    return field[0] >= ' ' && std::ranges::find(field, 0) != field.end();
}

bool IsWideName(std::span<const uint8_t> field) {
    // Looks at the first character alone: an empty name fails, and so does one that begins with a
    // control character.
    return Load<wchar_t>(field, 0) >= L' ';
}

bool IsMissing(std::span<const uint8_t> field) {
    // Tests eight bytes whatever the form, which for a host text is just the start of its
    // structure.
    return Load<uint64_t>(field, 0) == 0;
}

bool HasForm(std::span<const uint8_t> field, const Argument& argument) {
    // Loaded on demand, since the name forms and the expected number are not addresses.
    const auto address = [&] { return Load<void*>(field, 0); };
    switch (argument.form) {
        case Form::kWindow: return mac::GetPortWindow(static_cast<mac::Port>(address())) != nullptr;
        case Form::kHandle: return mac::IsLiveHandle(static_cast<mac::Handle>(address()));
        case Form::kText: return IsLiveText(field);
        case Form::kPicture:
            return Host::Current().Get<Pictures>().Exists(static_cast<HostPicture>(address()));
        case Form::kValue: return IsHostValue(address());
        case Form::kAddress: return IsAddress(address());
        // A length byte and up to 255 characters. The record must reach that far beyond the
        // offset.
        case Form::kCountedName: return IsCountedName(field.first(256));
        case Form::kPlainName: return IsPlainName(field.first(80));
        case Form::kWideName: return IsWideName(field);
        case Form::kExactly: return Load<int32_t>(field, 0) == argument.expected;
    }
    return false;
}

std::string FindFault(Service service, std::span<const uint8_t> record, const Rules& rules) {
    const auto found = rules.find(service);
    if (found == rules.end()) return {};
    for (const Argument& argument : found->second) {
        // Runs to the end of the record, so that each form can take as many bytes as it needs.
        const auto field = record.subspan(argument.offset);
        if (argument.may_be_missing && IsMissing(field)) continue;
        if (!HasForm(field, argument)) {
            // The offset comes out in decimal: `kMoveWindow` with a port that has no window gives
            // "no window's port at offset 266", which is 0x10A in the table.
            return "no " + std::string(NameOf(argument.form)) + " at offset " +
                   std::to_string(argument.offset);
        }
    }
    return {};
}

template <typename Record>
std::span<const uint8_t> BytesOf(const Record& record) {
    return {reinterpret_cast<const uint8_t*>(&record), sizeof record};
}

}  // namespace

std::string FindBadArgument(Service service, const ServiceRecord& record) {
    return FindFault(service, BytesOf(record), MainRules());
}

std::string FindBadArgument(Service service, const WideServiceRecord& record) {
    // Both texts are tested for every service, even one without rules, and ahead of the table. A
    // text that fills its array without a zero is reported here.
    for (const auto& text : {std::span(record.first_text), std::span(record.second_text)}) {
        if (std::ranges::find(text, L'\0') == text.end()) return "a text without an end";
    }
    return FindFault(service, BytesOf(record), WideRules());
}

}  // namespace devhost
