#pragma once

#include <cstdint>
#include <span>

#include "abi/database.h"
#include "abi/reports.h"
#include "core/object.h"
#include "values/strings/string_view.h"

struct ServiceRecord;

namespace oldpack {

/// A report that the host computes over the current selection of a table. Design, LoadFromData or the first
/// AddField make the host's side of it; until then the settings do nothing.
class VEngineReport : public VObject {
public:
    explicit VEngineReport(int16_t table = 0) : table_(table) {}
    VEngineReport(const VEngineReport&) = delete;
    VEngineReport& operator=(const VEngineReport&) = delete;
    ~VEngineReport() override { Release(); }

    [[nodiscard]] int16_t GetTable() const { return table_; }
    void SetTable(int16_t table) { table_ = table; }

    /// Lets the user lay the report out; false when that gives none.
    bool Design();
    /// Replaces the report with one that a document has stored.
    bool LoadFromData(std::span<const uint8_t> data);
    /// Adds a column. The host gives `option` its meaning.
    [[nodiscard]] bool AddField(HostField field, bool groups, bool option);

    void ShowElement(int32_t element, bool shown);
    /// `operation` is 0 to 4; any other asks for no statistic.
    void SetStatistic(int32_t column, int32_t level, int32_t operation);
    void SetTitle(int32_t column, int32_t level, const VStringView& title);
    void SetRepeat(int32_t column, bool repeats);

    /// The computed report, as SYLK. False, with `text` unchanged, when the host gives none.
    [[nodiscard]] bool GetReportData(VString& text) const;

private:
    void SetProperty(ReportProperty property, ServiceRecord record);
    void Release();

    int16_t table_;
    void* report_ = nullptr;
};

}  // namespace oldpack
