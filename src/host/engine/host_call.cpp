/*
 * Passes service records to the host's main or wide entry and turns the error word that comes back
 * into success or failure. A CallHost that finds its entry goes through Run, which raises the
 * moment around services that may change host data and puts the current call number back.
 * SetHostEntries has to come first: without an entry, the error word becomes kNoHost. The other
 * functions fill records from plug-in values and take texts, arrays and data sizes out of answers.
 */
#include "host/engine/host_call.h"

#include <algorithm>

#include "abi/mac_layer/memory.h"
#include "core/is_one_of.h"
#include "core/memory/memory_reserve.h"
#include "host/engine/engine.h"
#include "host/engine/host_moment.h"
#include "host/engine/incoming_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

constexpr int16_t kNoHost = -1;

MainServiceEntry gMainEntry = nullptr;
WideServiceEntry gWideEntry = nullptr;
uint64_t gMoment = 0;
uint64_t gStart = 0;
uint64_t gCurrentCall = 0;
uint64_t gCallCount = 0;

/// The services with which values of the host are read, among those that neither run its code nor store data.
constexpr bool OnlyReads(Service service) {
    using enum Service;
    return IsOneOf(service,
                   {kSelectionToArrays, kComputeFieldValue, kGetSelectedRecordNumber, kGotoSelectedRecord,
                    kClearLinkChange, kCountRecordsInSelection, kDescribeField, kGetProcessVariable,
                    kGetInterprocessVariable, kGetVariableDirect, kHandleOperation, kDisposeHostValue});
}

/// The service may call the plug-in, which makes moments of its own, and give other processes a turn.
template <typename Entry, typename Record>
void Run(Entry entry, Service service, Record& record) {
    // The moment rises on both sides of the entry: before it, so that a nested call does not take
    // earlier readings for current ones, and after it, so that readings made during the service do
    // not outlive it.
    const bool changes_moment = !OnlyReads(service);
    if (changes_moment) BeginHostMoment();
    // A nested call, or one in another process that gets its turn, may leave another number here,
    // so the caller's own is put back once the entry returns.
    const uint64_t call = gCurrentCall;
    entry(static_cast<int16_t>(service), &record);
    gCurrentCall = call;
    if (changes_moment) BeginHostMoment();
}

/// Where nobody reads the error word, only a record that has come back as it was has not been answered.
void RunForAnswer(Service service, ServiceRecord& record) {
    ServiceRecord sent = record;
    Run(gMainEntry, service, record);
    // Levels the error words so that the comparison sees just the rest of the record. With 5 in
    // the error word, a record changed in one other byte ends with 0, while one that is otherwise
    // unchanged keeps the 5.
    sent.error = record.error;
    if (std::memcmp(&sent, &record, sizeof sent) != 0) record.error = 0;
}

void RunForAnswer(Service service, WideServiceRecord& record) {
    WideServiceRecord sent = record;
    Run(gWideEntry, service, record);
    sent.main.error = record.main.error;
    if (std::memcmp(&sent, &record, sizeof sent) != 0) record.main.error = 0;
}

}  // namespace

uint64_t HostMoment() {
    return gMoment;
}

void BeginHostMoment() {
    ++gMoment;
}

uint64_t HostStart() {
    return gStart;
}

// outer_ is declared before number_, so it takes the old current number before the new one
// replaces it. Numbers start at 1, which leaves 0 to mean no call.
StHostCall::StHostCall() : outer_(gCurrentCall), number_(++gCallCount) {
    gCurrentCall = number_;
    VMemoryReserve::Renew();
}

StHostCall::~StHostCall() {
    // With processes taking turns, the outer call may have ended first; its number is then not
    // restored. An outer_ of 0 matches no listed call and gives 0 as well.
    gCurrentCall = IsUnderWay(outer_) ? outer_ : 0;
}

void PrepareForExceptions() {
    static DWORD prepared_thread = 0;
    const DWORD thread = ::GetCurrentThreadId();
    if (std::exchange(prepared_thread, thread) == thread) return;
    [[maybe_unused]] const volatile int exceptions = std::uncaught_exceptions();
}

uint64_t StHostCall::GetCurrent() {
    return gCurrentCall;
}

bool StHostCall::IsUnderWay(uint64_t number) {
    return std::ranges::find(GetListed(), number, &StHostCall::number_) != GetListed().end();
}

void SetHostEntries(MainServiceEntry main_entry, WideServiceEntry wide_entry) {
    ++gStart;
    gMainEntry = main_entry;
    gWideEntry = wide_entry;
}

bool CallHost(Service service, ServiceRecord& record) {
    if (gMainEntry) {
        TellsFailure(service) ? Run(gMainEntry, service, record) : RunForAnswer(service, record);
    } else {
        record.error = kNoHost;
    }
    return record.error == 0;
}

bool CallHost(Service service, WideServiceRecord& record) {
    if (gWideEntry) {
        TellsFailure(service) ? Run(gWideEntry, service, record) : RunForAnswer(service, record);
    } else {
        record.main.error = kNoHost;
    }
    return record.main.error == 0;
}

ServiceRecord CallHost(Service service, int64_t param1, int64_t param2) {
    ServiceRecord record = {.param1 = param1, .param2 = param2};
    CallHost(service, record);
    return record;
}

CountedText255 ToCountedText(const VStringView& text) {
    CountedText255 counted = {};
    VText(text.View()).ToPString(counted.bytes);
    return counted;
}

CountedText255 ToCountedName(const VStringView& name) {
    return ToCountedText(name.View().substr(0, name.View().find(L'\0')));
}

void FromMacRoman(std::string_view characters, VString& text) {
    text.Clear();
    text.AppendBytes(characters, CharSet::kMac);
}

void ToTextField(const VStringView& text, wchar_t (&field)[256]) {
    // copy returns the number of characters written, which is where the terminator belongs: a text
    // of 300 characters fills places 0 to 253, and the zero goes to 254.
    field[text.View().copy(field, WideServiceRecord::kMaxTextLength)] = L'\0';
}

void FromTextField(const wchar_t (&field)[256], VString& text) {
    text.FromString(std::wstring_view(FromTextField(field)));
}

std::wstring FromTextField(const wchar_t (&field)[256]) {
    return {std::begin(field), std::find(std::begin(field), std::end(field), L'\0')};
}

bool TakeHostText(Service service, WideServiceRecord& record, VString& text) {
    if (!CallHost(service, record)) return false;
    const HostText answer = record.host_text;
    VEngine::HostTextToString(answer, text);
    gEngine->DisposeHostText(answer);
    return true;
}

void TakeTextArray(HostValue& array, VArrayString& texts) {
    VText text;
    for (int32_t i = 1; VEngine::IsTextArrayKind(array) && i <= VEngine::GetArraySize(array); ++i) {
        VEngine::GetArrayElementText(array, i, text);
        texts.AppendText(text);
    }
    gEngine->DisposeHostValue(array);
}

uint32_t SizeOfData(const ServiceRecord& answer) {
    if (!answer.data_handle) return 0;
    const uint32_t whole = mac::GetHandleSize(answer.data_handle);
    // The answer has room for 16 bits of the size: with more data, a host gives the low ones or kWholeHandle.
    const auto low_bits = static_cast<uint16_t>(answer.data_size);
    // For a handle of 70000 bytes the low 16 bits are 4464, so an answer of 4464 means all 70000.
    // For a handle of 200 bytes, an answer of 100 gives 100 and one of 300 gives 200, as the
    // result must not pass the end of the handle.
    if (answer.data_size == kWholeHandle || low_bits == static_cast<uint16_t>(whole)) return whole;
    return std::min<uint32_t>(low_bits, whole);
}

ServiceRecord RecordFor(HostField field, HostVariant variant) {
    return {.table = field.table,
            .field = field.field,
            .param4 = variant == HostVariant::kAlternate ? kServiceVariant : 0};
}

ServiceRecord RecordFor(const ScopedName& variable) {
    return {.flag = variable.scope == VariableScope::kInterprocess, .name = ToCountedName(variable.name)};
}

}  // namespace oldpack
