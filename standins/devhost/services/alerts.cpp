#include "devhost/services/alerts.h"

#include "devhost/encoding.h"
#include "devhost/host_texts.h"
#include "devhost/language/compiled_expression.h"
#include "devhost/service_table.h"

namespace devhost {
namespace {

CountedText255& CountedAt(int64_t address) {
    return *ParamAddress<CountedText255>(address);
}

std::wstring GivenText(const WideServiceRecord& record) {
    return std::wstring(TextOf(record.host_text));
}

}  // namespace

void Alerts::AddServices(ServiceTable& services) {
    AddMessageServices(services);
    AddEditorServices(services);
}

void Alerts::Alert(std::wstring text) {
    const std::wstring message = Show(std::move(text));
    if (user_.alert) user_.alert(message);
}

void Alerts::AddMessageServices(ServiceTable& services) {
    services.Add(Service::kAlert, [this](ServiceRecord& record) { Alert(Decode(CountedAt(record.param1))); });
    services.AddWide(Service::kConfirm, [this](WideServiceRecord& record) {
        const std::wstring question = Show(record.first_text);
        record.main.param2 = user_.confirm && user_.confirm(question);
    });
    services.Add(Service::kRequest, [this](ServiceRecord& record) {
        const std::wstring question = Show(Decode(CountedAt(record.param1)));
        CountedText255& value = CountedAt(record.param2);
        const auto answer = user_.request ? user_.request(question, Decode(value)) : std::nullopt;
        if (answer) value = ToCounted(*answer);
        record.flag = answer.has_value();
    });
    services.AddWide(Service::kShowHelpTip, [this](WideServiceRecord& record) {
        if (user_.show_tip) user_.show_tip(GivenText(record), *ParamAddress<HostRect>(record.main.param1));
    });
    services.AddWide(Service::kOpenUrl, [this](WideServiceRecord& record) {
        if (user_.open_url) user_.open_url(GivenText(record));
    });
}

void Alerts::AddEditorServices(ServiceTable& services) {
    services.AddWide(Service::kEditFormula, [this](WideServiceRecord& record) {
        const int16_t table = record.main.table;
        const auto formula = user_.edit_formula ? user_.edit_formula(GivenText(record), table) : std::nullopt;
        record.main.param1 = formula ? AddressParam(NewCompiledExpression(*formula)) : 0;
    });
    services.AddWide(Service::kFinishEditFormula, [](WideServiceRecord& record) {
        SetText(record.host_text, TextOfCompiled(ParamAddress<void>(record.main.param1)));
    });
    services.AddWide(Service::kChooseColor, [this](WideServiceRecord& record) {
        const auto offered = static_cast<uint32_t>(record.main.long_value);
        const auto color = user_.choose_color ? user_.choose_color(offered) : std::nullopt;
        record.main.long_value = static_cast<int32_t>(color.value_or(offered));
        if (!color) record.main.error = kServiceFailed;
    });
}

std::wstring Alerts::Show(std::wstring text) {
    return shown_.emplace_back(std::move(text));
}

}  // namespace devhost
