/*
 * Moves text between the program's strings and the two forms that the host uses: host texts of
 * wide characters, which host services create, replace and dispose, and handles of Mac Roman
 * bytes, which are sized and filled here. The methods for parameters and results find a host text
 * in the plug-in's parameter array and then use the same conversions as the rest. A host service
 * can refuse, and then the answer carries no value.
 */
#include <algorithm>

#include "abi/mac_layer/memory.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr uint16_t kFirstVersionWithTextCodes = 4384;
constexpr int32_t kMaxTextHandleLength = 31999;

/// Runs a service that reads zero-terminated characters.
bool CallWithCharacters(Service service, WideServiceRecord& record, std::wstring_view characters) {
    // The copy adds the closing zero that a string view does not promise. It has to live until the
    // call is over, as the record holds only its address.
    std::wstring terminated(characters);
    record.main.handle = terminated.data();
    return CallHost(service, record);
}

// Compares up to the first zero only, since the host reads no further: for "ab", a zero and "cd",
// a host text of "ab" counts as equal.
bool Holds(const HostText& host_text, std::wstring_view characters) {
    VText held;
    VEngine::HostTextToString(host_text, held);
    return held.View() == characters.substr(0, characters.find(L'\0'));
}

HostText& TextParameter(void* const* parameters, int index) {
    return *static_cast<HostText*>(parameters[index]);
}

}  // namespace

VAnswer<HostText> VEngine::NewHostText(const VStringView& text) {
    return NewHostTextFromChars(text);
}

VAnswer<HostText> VEngine::NewHostTextFromChars(std::wstring_view characters) {
    constexpr int32_t kNoAnswer = -1;
    WideServiceRecord record = {.host_text = {.length = kNoAnswer}};
    CallWithCharacters(Service::kNewHostText, record, characters);
    // An untouched -1 means that the host gave no text, while a length of 0 is a valid empty one.
    if (record.host_text.length == kNoAnswer) return std::nullopt;
    return HostText{record.host_text};
}

VAnswer<OSType> VEngine::SetHostText(HostText& host_text, const VStringView& text) {
    WideServiceRecord record;
    record.host_text = host_text;
    const bool is_answered = CallWithCharacters(Service::kSetHostText, record, text);
    // A call reported as failed still counts as done if the text in the record reads as wanted. On
    // a real refusal the caller's text stays as it was.
    if (!is_answered && !Holds(record.host_text, text)) return std::nullopt;
    host_text = record.host_text;
    return GetHostVersion() < kFirstVersionWithTextCodes ? kTextCodeUnknown
                                                         : static_cast<OSType>(record.main.param1);
}

void VEngine::DisposeHostText(const HostText& host_text) {
    WideServiceRecord record;
    record.host_text = host_text;
    CallHost(Service::kDisposeHostText, record);
}

void VEngine::HostTextToString(const HostText& host_text, VString& text) {
    if (host_text.length < 1 || !host_text.chars) {
        text.Clear();
    } else {
        text.FromUniCString(host_text.chars);
    }
}

void VEngine::StringToTextHandle(const VStringView& text, HostTextHandle& record) {
    // A character takes at most two bytes.
    std::string bytes(std::min<int64_t>(2 * int64_t{text.GetLength()}, kMaxTextHandleLength), '\0');
    // The buffer starts at the upper bound, so 20000 characters get 31999 bytes rather than 40000,
    // and then shrinks to what the conversion wrote.
    bytes.resize(VText(text.View()).ToChars(bytes, CharSet::kMac));

    const auto size = static_cast<uint32_t>(bytes.size());
    if (record.handle) {
        mac::SetHandleSize(record.handle, size);
    } else {
        record.handle = mac::NewHandle(size);
    }
    // Goes by the real size of the handle, so if it could not grow, the text is cut short instead
    // of running past its end.
    record.length = record.handle ? bytes.copy(*record.handle, mac::GetHandleSize(record.handle)) : 0;
}

void VEngine::TextHandleToString(VString& text, const HostTextHandle& record) {
    if (!record.handle) return text.Clear();
    const mac::HandleLock bytes(record.handle);
    FromMacRoman(
        {reinterpret_cast<const char*>(bytes.Data()), std::min(uint32_t{record.length}, bytes.Size())}, text);
}

void VEngine::DisposeTextHandle(HostTextHandle& record) {
    if (record.handle) mac::DisposeHandle(record.handle);
    // Clearing the record makes a second disposal harmless and lets StringToTextHandle start with
    // a new handle.
    record = {};
}

void VEngine::GetTextParameter(VString& text, void* const* parameters, int index) {
    HostTextToString(TextParameter(parameters, index), text);
}

VAnswer<OSType> VEngine::SetTextParameter(const VStringView& text, void* const* parameters, int index) {
    return SetHostText(TextParameter(parameters, index), text);
}

VAnswer<OSType> VEngine::SetTextResult(const VStringView& text, void* const* parameters) {
    const VAnswer<OSType> code = SetTextParameter(text, parameters, 0);
    // A refusal passes through unchanged, and a code other than the two Unicode ones becomes
    // kTextCodeUnknown.
    if (code.IsRefused() || *code == kTextCodeUnicode0 || *code == kTextCodeUnicode1) return code;
    return kTextCodeUnknown;
}

}  // namespace oldpack
