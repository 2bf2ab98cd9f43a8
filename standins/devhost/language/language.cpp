#include "devhost/language/language.h"

#include "devhost/database/values.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"
#include "devhost/language/compiled_expression.h"
#include "devhost/language/expression.h"

namespace devhost {
namespace {

using Arguments = std::vector<Value>;

std::wstring FirstText(const Arguments& arguments) {
    return arguments.empty() ? std::wstring() : DisplayText(arguments.front());
}

Methods::Body CaseCommand(decltype(::CharUpperBuffW)* convert) {
    return [convert](const Arguments& arguments) {
        std::wstring text = FirstText(arguments);
        convert(text.data(), static_cast<DWORD>(text.size()));
        return Value::Text(text);
    };
}

SYSTEMTIME Now() {
    SYSTEMTIME now;
    ::GetLocalTime(&now);
    return now;
}

void AddNameServices(ServiceTable& services, const Methods& methods, Service find, Service name) {
    services.AddWide(
        find, [&](WideServiceRecord& record) { record.main.param1 = methods.NumberOf(record.first_text); });
    services.AddWide(name, [&](WideServiceRecord& record) {
        ToTextField(methods.NameOf(record.main.integer_value), record.second_text);
    });
}

}  // namespace

Language::Language(Host& host) : host_(host), commands_(host) {
    DefineCommands();
}

void Language::DefineCommands() {
    commands_.Define(L"True", [](const Arguments&) { return Value::Boolean(true); });
    commands_.Define(L"False", [](const Arguments&) { return Value::Boolean(false); });
    commands_.Define(L"Uppercase", CaseCommand(::CharUpperBuffW));
    commands_.Define(L"Lowercase", CaseCommand(::CharLowerBuffW));
    commands_.Define(L"Length", [](const Arguments& arguments) {
        return Value::Long(static_cast<int32_t>(FirstText(arguments).size()));
    });
    commands_.Define(L"String", [](const Arguments& arguments) { return Value::Text(FirstText(arguments)); });
    commands_.Define(L"Current date", [](const Arguments&) {
        const SYSTEMTIME now = Now();
        return Value::Date({static_cast<int16_t>(now.wDay), static_cast<int16_t>(now.wMonth),
                            static_cast<int16_t>(now.wYear)});
    });
    commands_.Define(L"Current time", [](const Arguments&) {
        const SYSTEMTIME now = Now();
        return Value::Time((now.wHour * 60 + now.wMinute) * 60 + now.wSecond);
    });
}

void Language::AddServices(ServiceTable& services) {
    AddNameServices(services, commands_, Service::kFindCommand, Service::kGetCommandName);
    AddNameServices(services, host_.Get<Methods>(), Service::kFindMethod, Service::kGetMethodName);
    services.Add(Service::kCheckVariableName,
                 [](ServiceRecord& record) { FailUnless(!record.name.View().empty(), record); });
    AddExpressionServices(services);
}

void Language::AddExpressionServices(ServiceTable& services) {
    using Record = WideServiceRecord;
    services.AddWide(Service::kEvaluateText, [this](Record& record) {
        Evaluate(std::wstring(TextOf(record.host_text)), record.main);
    });
    services.AddWide(Service::kCompileExpression, [this](Record& record) {
        const std::wstring_view text = TextOf(record.host_text);
        if (!FailUnless(IsStatement(text, host_), record.main)) return;
        record.main.param1 = AddressParam(NewCompiledExpression(text));
    });
    services.AddWide(Service::kGetExpressionText, [](Record& record) {
        record.host_text = NewText(TextOfCompiled(ParamAddress<void>(record.main.param1)));
    });
    services.AddWide(Service::kEvaluateExpression,
                     [this](Record& record) { Evaluate(TextOfCompiled(record.main.handle), record.main); });
    services.Add(Service::kExecuteExpression, [this](ServiceRecord& record) {
        FailUnless(RunStatement(TextOfCompiled(record.handle), host_).has_value(), record);
    });
    // UTF-8 has no byte order.
    services.Add(Service::kSwapExpression, [](ServiceRecord&) {});
}

void Language::Evaluate(const std::wstring& text, ServiceRecord& record) {
    std::optional<Value> value = RunStatement(text, host_);
    if (FailUnless(value.has_value(), record)) *ParamAddress<HostValue>(record.param1) = value->Release();
}

}  // namespace devhost
