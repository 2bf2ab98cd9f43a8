/*
 * Answers the questions that values put to their surroundings, by passing them to the system
 * object, the engine, a host service or a resource file. The objects behind gSystem and gEngine
 * may not exist yet, so the functions that use them test the pointer on each call and otherwise
 * fall back on a fixed answer, an empty result or no action. Borrowed handles are given back here,
 * while conversion tables go back through a second call by the borrower.
 */
#include "values/host_services.h"

#include <utility>

#include "abi/keyboard_settings.h"
#include "abi/mac_layer/resources.h"
#include "core/memory/handle_bytes.h"
#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "host/engine/host_moment.h"
#include "host/system/system.h"
#include "values/hour.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr int32_t kYearsPerCentury = 100;

}  // namespace

const LocaleSettings& GetLocaleSettings() {
    // Static because the function returns a reference, which has to outlive the call.
    static const LocaleSettings kEnglish = {.morning_designator = L" AM", .evening_designator = L" PM"};
    return gSystem ? gSystem->Locale() : kEnglish;
}

void GetBooleanWord(VString& word, bool flag) {
    if (gSystem) {
        gSystem->GetBooleanWord(word, flag);
    } else {
        word.FromString(flag ? L"True" : L"False");
    }
}

DateAndTime GetLocalDateAndTime() {
    // One reading supplies both parts, so a call around midnight cannot pair the old date with the
    // new time. 13:05:09 becomes 47109 seconds.
    const LocalDateTime now = VSystem::GetDateTime();
    return {{static_cast<int16_t>(now.day), static_cast<int16_t>(now.month), static_cast<int16_t>(now.year)},
            SecondsOfTime(now.hour, now.minute, now.second)};
}

const TextRoutines* GetHostTextRoutines() {
    static TextRoutines routines;
    static uint64_t start = 0;
    // When HostStart gives another value than at the last call, the routines kept from before are
    // dropped and asked for again. While none are present, each call asks anew.
    if (std::exchange(start, HostStart()) != HostStart()) routines = {};
    if (!routines.present) CallHost(Service::kGetTextRoutines, AddressParam(&routines));
    return routines.present ? &routines : nullptr;
}

int32_t HostTextToTime(const VString& text) {
    return gEngine ? gEngine->TextToTime(text) : 0;
}

int16_t ExpandTwoDigitYear(int16_t year) {
    const auto [pivot, century] = gEngine ? gEngine->GetDefaultCentury() : DefaultCentury{};
    // With pivot 30 and century 19, year 29 gives 2029 and year 30 gives 1930. A pivot of 0 means
    // the current century, so in 2024 year 5 gives 2005.
    const int64_t centuries = pivot == 0 ? GetLocalDateAndTime().date.year / kYearsPerCentury
                                         : int64_t{century} + (year < pivot ? 1 : 0);
    return static_cast<int16_t>(centuries * kYearsPerCentury + year);
}

std::optional<ConversionTables> BorrowConversionTables(int32_t script_group) {
    ConversionTables tables;
    ServiceRecord record;
    record.handle = &tables;
    record.param1 = script_group;
    // A set that lacks one of the four tables counts as none, so callers need not test the
    // pointers singly.
    const bool complete = CallHost(Service::kGetConversionTables, record) && tables.mac_to_uni &&
                          tables.uni_to_mac && tables.uni_to_ansi && tables.ansi_to_uni;
    return complete ? std::optional(tables) : std::nullopt;
}

void ReturnConversionTables(int32_t script_group) {
    CallHost(Service::kReleaseConversionTables, script_group);
}

void ReadHostKeyboardSettings(const std::function<void(const KeyboardBlock&)>& read) {
    HostHandle handle = nullptr;
    if (!gEngine || gEngine->GetKeyboardSettingsData(handle) != 0 || !handle) return;
    // The lock lasts only for this statement and has ended before the handle is released. A block
    // that is too short is not read, but is still released.
    if (const mac::HandleLock block(handle); block.Size() >= sizeof(KeyboardBlock)) {
        read(*reinterpret_cast<const KeyboardBlock*>(block.Data()));
    }
    gEngine->ReleaseKeyboardSettingsData(handle);
}

void RegisterKeyboardSettings(void* settings) {
    if (gEngine) gEngine->RegisterKeyboardSettings(settings);
}

std::vector<uint8_t> ReadChainResource(OSType type, int16_t id) {
    const mac::Handle resource = mac::GetResource(type, id);
    if (!resource) return {};
    // The bytes must be copied before the release, after which the handle is no longer ours.
    std::vector<uint8_t> bytes = CopyOfBytes(resource);
    mac::ReleaseResource(resource);
    return bytes;
}

std::vector<uint8_t> ReadPlugInResource(OSType type, int16_t id) {
    VResourceFile_base* file = gEngine ? gEngine->GetResFile() : nullptr;
    // The chain is used only when no file is open, not when an open file lacks the resource.
    if (!file) return ReadChainResource(type, id);
    VLockedResource resource(*file, type, id);
    resource.KeepLoaded();
    return {resource.Bytes().begin(), resource.Bytes().end()};
}

}  // namespace oldpack
