/*
 * Looks up commands and methods by name or number, evaluates expressions in the host's language
 * and checks variable names. Names travel in text fields of the record, and expressions as a
 * HostText made for the call. Host values are turned into framework values before they are
 * disposed of.
 */
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"
#include "host/engine/host_call.h"
#include "values/value.h"

namespace oldpack {
namespace {

/// Tells the host that any kind of result will do.
constexpr HostKind kAnyKind{0xFF};
// Stands both for a name without a usable pair of braces and for braces whose content has no
// value.
constexpr int32_t kNoIndex = -1;

int16_t NumberOf(Service service, const VStringView& name) {
    WideServiceRecord record;
    ToTextField(name, record.first_text);
    CallHost(service, record);
    return static_cast<int16_t>(record.main.param1);
}

std::wstring NameOf(Service service, int16_t number) {
    WideServiceRecord record;
    record.main.integer_value = number;
    CallHost(service, record);
    return FromTextField(record.second_text);
}

}  // namespace

int16_t VEngine::FindCommandByName(const VStringView& name) {
    return NumberOf(Service::kFindCommand, name);
}

int16_t VEngine::FindMethodByName(const VStringView& name) {
    return NumberOf(Service::kFindMethod, name);
}

std::wstring VEngine::GetCommandName(int16_t number) {
    return NameOf(Service::kGetCommandName, number);
}

std::wstring VEngine::GetMethodName(int16_t number) {
    return NameOf(Service::kGetMethodName, number);
}

std::unique_ptr<VValue> VEngine::EvaluateHostExpression(const VStringView& text) {
    const VAnswer<HostText> statement = NewHostText(text);
    if (statement.IsRefused()) return nullptr;
    HostValue result(kAnyKind);
    WideServiceRecord record = {.host_text = *statement, .main = {.param1 = AddressParam(&result)}};
    const bool succeeded = CallHost(Service::kEvaluateText, record);
    // The statement goes before the success check, so that both outcomes free it.
    DisposeHostText(*statement);
    if (!succeeded) return nullptr;

    std::unique_ptr<VValue> value = NewValueFromHostValue(result);
    DisposeHostValue(result);
    // A null pointer is kept for failure. An expression that ran but gave nothing the framework
    // can hold yields an empty value marked as null.
    if (!value) {
        value = std::make_unique<VEmpty>();
        value->SetNull(true);
    }
    return value;
}

int32_t VEngine::ExtractBracedIndex(VString& name, bool cut) {
    const VText text = TextOf(name);
    const size_t open = text.View().find(L'{');
    const size_t close = text.View().find(L'}');
    // A missing opening brace is npos, the largest size_t, so the second test catches it as well
    // as a closing brace that comes first.
    if (close == std::wstring_view::npos || close < open) return kNoIndex;

    // The content is evaluated rather than read as digits. In "items{12}" the braces are at 5 and
    // 8, so the 2 characters from 6 are taken; a cut then drops 4 of the 9 characters and leaves
    // "items".
    const auto value = VEngineObject(text.View().substr(open + 1, close - open - 1)).GetValue();
    if (cut) name.FromString(text.View().substr(0, text.View().size() - (close - open + 1)));
    return value ? value->GetLong() : kNoIndex;
}

bool VEngine::CheckVariableName(VString& name, VariableScope scope) {
    const VText given = TextOf(name);
    ServiceRecord record = RecordFor(ParseVariableScope(given.View(), scope));
    if (!CallHost(Service::kCheckVariableName, record)) return false;
    // The name is replaced by the record's form only when the host accepts it.
    FromMacRoman(record.name.View(), name);
    return true;
}

}  // namespace oldpack
