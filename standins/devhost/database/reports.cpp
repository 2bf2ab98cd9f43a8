/*
 * Answers the services with which a caller creates, designs, changes and runs reports. Reports
 * live in a map whose keys are the handles given out, and the services for an existing report look
 * it up through Given first. Settings gather in the Report, and RunReport reads them together with
 * the database once the data is asked for.
 */
#include "devhost/database/reports.h"

#include "abi/mac_layer/memory.h"
#include "abi/reports.h"
#include "devhost/database/services.h"
#include "devhost/encoding.h"
#include "devhost/host.h"

namespace devhost {
namespace {

// For showing and hiding, param2 is a line number and is taken without a range check. For the
// column properties it counts columns from 1: with 3 columns, 1 to 3 pass, while 0 and 4 fail the
// record.
void SetProperty(Report& report, ServiceRecord& record) {
    const auto property = static_cast<ReportProperty>(record.param1);
    const auto number = static_cast<int32_t>(record.param2);
    if (property == ReportProperty::kShow) {
        report.hidden_lines.erase(number);
    } else if (property == ReportProperty::kHide) {
        report.hidden_lines.insert(number);
    } else if (FailUnless(number >= 1 && number <= std::ssize(report.columns), record)) {
        Report::Column& column = report.columns[number - 1];
        if (property == ReportProperty::kStatistic) column.statistics = record.param4;
        if (property == ReportProperty::kTitle) column.title = Decode(record.name);
        if (property == ReportProperty::kRepeat) column.repeats = record.param3 != 0;
    }
}

// Replaces the columns, so a table of 3 fields gives columns for fields 1, 2 and 3. A missing
// table returns before the old columns are cleared.
bool ListEveryField(Report& report, const Table* table) {
    if (!table) return false;
    report.columns.clear();
    for (int16_t field = 1; field <= table->CountFields(); ++field)
        report.columns.push_back({{report.table, field}});
    return true;
}

}  // namespace

Reports::Reports(Host& host) : database_(host.Get<Database>()) {}

void Reports::AddServices(ServiceTable& services) {
    services.Add(Service::kNewReport,
                 [this](ServiceRecord& record) { record.handle = Keep({record.table}); });
    services.Add(Service::kDesignReport, [this](ServiceRecord& record) { Design(record); });
    services.Add(Service::kDisposeReport, [this](ServiceRecord& record) {
        if (Given(record)) reports_.erase(static_cast<void*>(record.handle));
    });
    services.Add(Service::kLoadReport, [](ServiceRecord& record) {
        record.handle = nullptr;
        record.error = kServiceFailed;
    });
    services.Add(Service::kAddReportField, [this](ServiceRecord& record) {
        if (Report* report = Given(record)) report->columns.push_back({FieldOf(record), record.flag != 0});
    });
    services.Add(Service::kSetReportProperty, [this](ServiceRecord& record) {
        if (Report* report = Given(record)) SetProperty(*report, record);
    });
    services.Add(Service::kGetReportData, [this](ServiceRecord& record) {
        const Report* report = Given(record);
        const std::optional<std::string> data = report ? RunReport(*report, database_) : std::nullopt;
        record.param1 = AddressParam(
            data ? mac::NewHandleFromData(data->data(), static_cast<uint32_t>(data->size())) : nullptr);
    });
}

// The key is a running number turned into a pointer, not a real address. It starts at 1 and is not
// reused after a disposal, so an old handle cannot reach a newer report.
void* Reports::Keep(Report report) {
    return reports_.emplace(ParamAddress<void>(++last_number_), std::move(report)).first->first;
}

Report* Reports::Given(ServiceRecord& record) {
    const auto found = reports_.find(static_cast<void*>(record.handle));
    return FailUnless(found != reports_.end(), record) ? &found->second : nullptr;
}

void Reports::Design(ServiceRecord& record) {
    Report* existing = record.handle ? Given(record) : nullptr;
    // The design works on a copy, so cancelling leaves the kept report as it was.
    Report report = existing ? *existing : Report();
    report.table = record.table;
    if (!(design ? design(report) : ListEveryField(report, database_.FindTable(report.table)))) {
        record.handle = nullptr;
    } else if (existing) {
        *existing = std::move(report);
    } else {
        record.handle = Keep(std::move(report));
    }
}

}  // namespace devhost
